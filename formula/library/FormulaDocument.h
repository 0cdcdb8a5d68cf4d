#pragma once

#include <memory>
#include <vector>

#include "config/core/ConfigBase.h"
#include "formula/library/IndexTypeData.h"
#include "formula/model/IndexFormula.h"

// Formulas in a settings document: IndexType, then FormulaType where the type has groups, then IndexItem. The built-in
// library, the user's file and exchanged files have this form.
class CFormulaDocument {
public:
    CFormulaDocument(CConfigBase& document, const std::vector<CIndexTypeData>& types)
        : m_document(document), m_types(types) {}

    static std::vector<CIndexTypeData> ReadTypes(CConfigBase& document, int layer);
    // In the order of the document, not compiled.
    static std::vector<std::shared_ptr<CIndexFormula>> ReadFormulas(CConfigBase& document, int layer);

    // These change the user's layer. Of a built-in formula only name and parameters are written, unless `full`.
    // A formula of that name and type is replaced. False for a type that the library does not have.
    bool Write(const CIndexFormula& formula, bool full);
    bool Remove(const CString& name, int indexType);

private:
    TiXmlElement* GroupOf(const CIndexFormula& formula);

    CConfigBase& m_document;
    const std::vector<CIndexTypeData>& m_types;
};
