#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "formula/model/OperateNode.h"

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

    // The last value of each period that a call has met. Where each day is calculated alone, it knows the earlier ones
    // by these.
    using PeriodEnds = std::vector<std::pair<uint64_t, double>>;
    virtual PeriodEnds& EndsOf(CFormulaCalcItem& caller, const CNodeArgs& call) = 0;

protected:
    ~CIndexReferences() = default;
};
