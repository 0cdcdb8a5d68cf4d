#pragma once

#include "formula/model/OperateNode.h"
#include "platform/Types.h"

class CCalcDataInfo;
class CFormulaCalcItem;

// Computes one call: evaluates the arguments as it needs them and fills the result. False: refused, no values.
using BuiltinHandler = bool (*)(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result);

// The low 16 bits are the group under which the help explains a function.
enum FunctionCategory : DWORD {
    CATEGORY_QUOTE = 0x2,
    CATEGORY_TIME = 0x4,
    CATEGORY_REFERENCE = 0x8,
    CATEGORY_LOGIC = 0x10,
    CATEGORY_MATH = 0x20,
    CATEGORY_STATISTICS = 0x40,
    CATEGORY_MARKET_INDEX = 0x80,
    CATEGORY_INDICATOR = 0x100,
    CATEGORY_FINANCE = 0x200,
    CATEGORY_DYNAMIC = 0x400,
    CATEGORY_DRAWING = 0x800,
    CATEGORY_STYLE = 0x1000,
    CATEGORY_LOOK_AHEAD = 0x4000,  // a bar's value may depend on later bars
    CATEGORY_AT_LEAST = 0x10000,   // takes more arguments than paramCount
    CATEGORY_SERIES = 0x20000,     // a bar's value depends on other bars
    // What is asked of servers besides the groups' own data.
    CATEGORY_SHARES = 0x40000,
    CATEGORY_MONEY_FLOW = 0x80000,
    CATEGORY_VALUATION = 0x100000,
    CATEGORY_PROFIT_RATIO = 0x200000,
    // How far back the bars lie that a value depends on.
    CATEGORY_WINDOW = 0x400000,       // as many as an argument says, mostly the last
    CATEGORY_ZERO_IS_ALL = 0x800000,  // to the first bar, when that is 0
    CATEGORY_SMOOTHING = 0x1000000,   // a value keeps a part of the one before
    CATEGORY_FROM_FIRST = 0x2000000,  // to the first bar, or as far as there is something to find
};

// One built-in function of the formula language.
struct CFunctionDef {
    DWORD category = 0;
    const char* name = "";
    int paramCount = 0;
    BuiltinHandler handler = nullptr;

    bool HasCategory(DWORD bits) const { return (category & bits) != 0; }
    bool Call(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) const {
        return handler && handler(item, args, result);
    }
};
