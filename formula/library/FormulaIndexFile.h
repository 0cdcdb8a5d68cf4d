#pragma once

#include <map>

#include "formula/library/FormulaDocument.h"
#include "formula/model/FormulaStore.h"

// The library on disk: built-in formulas, and the user's own ones with his parameter values for the built-in ones.
class CFormulaIndexFile {
public:
    explicit CFormulaIndexFile(CFormulaStore& store);  // fills the store with compiled formulas, sorted by name

    // The user's formulas whose names are those of built-in ones by now: they have got others.
    struct Renamed {
        CString oldName;
        std::shared_ptr<const CIndexFormula> formula;
    };
    const std::vector<Renamed>& GetRenamed() const { return m_renamed; }
    const std::vector<CIndexTypeData>& GetTypes() const { return m_types; }
    // The user's file is written at once.
    void SaveIndexItem(const CIndexFormula& formula);
    void UpdateIndexItem(const CString& oldName, const CIndexFormula& formula);
    void DeleteIndexItem(const CIndexFormula& formula);
    // The user's formulas that call this one go on doing so.
    void FollowNewName(CFormulaStore& store, const CString& oldName, const CString& newName);

private:
    using Formulas = std::map<std::pair<int, CString>, std::shared_ptr<CIndexFormula>>;  // by index type and name

    void Load(CFormulaStore& store);
    void GiveNewNames(const std::vector<std::shared_ptr<CIndexFormula>>& nameless, Formulas& formulas);
    void SaveFile();

    CConfigBase m_document;
    std::vector<CIndexTypeData> m_types;
    std::vector<Renamed> m_renamed;
};

// False when the source does not compile; the formula then has no lines.
bool CompileFormula(CIndexFormula& formula);
