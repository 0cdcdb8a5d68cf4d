#pragma once

#include <vector>

#include "platform/text/CString.h"

class CCalcDataSource;
class CFormulaCalcItem;

// Gives a formula in calculation the lines of the others that it refers to.
class CIndexReferences {
public:
    struct Result {
        CFormulaCalcItem* item = nullptr;  // null: no such formula or bars, or the two refer to each other
        CCalcDataSource* source = nullptr;
    };
    virtual Result Calc(const CString& name, short period, const std::vector<double>& params) = 0;

protected:
    ~CIndexReferences() = default;
};
