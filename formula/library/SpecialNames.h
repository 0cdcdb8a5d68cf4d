#pragma once

#include "formula/engine/FormulaCalcItem.h"

// Lines whose shown names carry a parameter's value, by formula and index type. From the editor's settings.
class CSpecialNames {
public:
    CSpecialNames();
    CSpecialNameIndex Find(const CString& name, int indexType) const;

private:
    std::map<CString, CSpecialNameIndex> m_names;  // by FormatIndexKey
};
