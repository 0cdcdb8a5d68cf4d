#pragma once

#include "formula/library/FormulaDocument.h"
#include "formula/model/FormulaStore.h"

// The library on disk: built-in formulas, and the user's own ones with his parameter values for the built-in ones.
class CFormulaIndexFile {
public:
    explicit CFormulaIndexFile(CFormulaStore& store);  // fills the store with compiled formulas, sorted by name

    const std::vector<CIndexTypeData>& GetTypes() const { return m_types; }
    // The user's file is written at once.
    void SaveIndexItem(const CIndexFormula& formula);
    void UpdateIndexItem(const CString& oldName, const CIndexFormula& formula);
    void DeleteIndexItem(const CIndexFormula& formula);

private:
    void Load(CFormulaStore& store);
    void SaveFile();

    CConfigBase m_document;
    std::vector<CIndexTypeData> m_types;
};

// False when the source does not compile; the formula then has no lines.
bool CompileFormula(CIndexFormula& formula);
