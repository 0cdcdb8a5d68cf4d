/*
 * Holds the constant table of built-in functions: a row gives category flags, name, number of
 * arguments and the handler that calculates it. Lookup by name uses a hash index built on first
 * use, while listing, prefix search and the keyword text walk the array, since their order is that
 * of the rows. Short forms are rows of their own, such as C beside CLOSE with the same handler.
 * INDEXADV and INDEXDEC have a null handler, so a name that is found cannot always be calculated.
 * Colours have blue in the high byte, as in a Windows COLORREF: COLORRED is 0x0000FF.
 */
#include "formula/compiler/FunctionTable.h"

#include <iterator>
#include <unordered_map>

#include "formula/functions/Averages.h"
#include "formula/functions/Conditions.h"
#include "formula/functions/CostDistribution.h"
#include "formula/functions/Counts.h"
#include "formula/functions/Drawing.h"
#include "formula/functions/Extremes.h"
#include "formula/functions/Handlers.h"
#include "formula/functions/Mathematics.h"
#include "formula/functions/Periods.h"
#include "formula/functions/Quotes.h"
#include "formula/functions/Statistics.h"
#include "formula/functions/StopAndReverse.h"
#include "formula/functions/ZigZag.h"

namespace {

using handlers::EachBar;
using handlers::Series;

// Categories are flags joined by OR, so one row can belong to several. This pair is the base of
// the next five sets, and a flag added here reaches all their rows. DRAWNULL, RANGE and REVERSE
// carry the bare CATEGORY_REFERENCE and would not follow such a change.
constexpr DWORD REFERENCE = CATEGORY_REFERENCE | CATEGORY_SERIES;
// For functions such as BARSNEXT and REFX, whose value at a bar depends on bars after it. Such a
// value can still change when new bars arrive, so a new function of this kind needs the flag too.
constexpr DWORD REFERENCE_AHEAD = REFERENCE | CATEGORY_LOOK_AHEAD;
// For functions that take a number of bars among their arguments, as N in MA(X,N) and COUNT(X,N).
// The flag does not say which argument that is.
constexpr DWORD WINDOW = REFERENCE | CATEGORY_WINDOW;
// Adds the zero-is-all flag for rows such as HHV, LLV and SUM. MA, COUNT and REF stay with plain
// WINDOW, so the two sets must not be merged. LAST takes the same flag, but on top of
// LOGIC_WINDOW.
constexpr DWORD WINDOW_OR_ALL = WINDOW | CATEGORY_ZERO_IS_ALL;
// For the averages that carry their previous result forward, such as EMA and SMA. They have a
// length or weight as argument but not the window flag, because old bars fade out instead of
// dropping out after N bars. The SAR rows add the same flag to INDICATOR.
constexpr DWORD SMOOTHING = REFERENCE | CATEGORY_SMOOTHING;
// For functions such as BARSCOUNT, SUMBARS and TOTALBARSCOUNT, which have no fixed number of bars
// to look back on. Rows of other categories, such as TESTSKIP and DRAWLINE, add the flag
// themselves.
constexpr DWORD FROM_FIRST = REFERENCE | CATEGORY_FROM_FIRST;
// For CROSS, and with one more flag for TESTSKIP. NOT and the IF family use the bare
// CATEGORY_LOGIC instead: they choose or invert within a single bar and need no neighbouring one.
constexpr DWORD LOGIC = CATEGORY_LOGIC | CATEGORY_SERIES;
// Conditions over a number of bars, such as EXIST(X,N) and EVERY(X,N).
constexpr DWORD LOGIC_WINDOW = LOGIC | CATEGORY_WINDOW;
// Includes the window flag from the start, unlike REFERENCE and LOGIC, as the rows that use it,
// from AVEDEV to COVAR, are all calculated over a number of bars.
constexpr DWORD STATISTICS = CATEGORY_STATISTICS | CATEGORY_SERIES | CATEGORY_WINDOW;
// The common part of the indicator rows. What sets them apart is added in the row: CATEGORY_SHARES
// for COST and the WINNER family, CATEGORY_MONEY_FLOW for CAPAMO, CATEGORY_VALUATION for
// VALUEMULTI.
constexpr DWORD INDICATOR = CATEGORY_INDICATOR | CATEGORY_SERIES;
// For ZIG, PEAK, TROUGH and their BARS forms. A turning point is known only after the price has
// moved away from it, hence the look-ahead flag; the turns follow from one another, hence the one
// for the first bar.
constexpr DWORD TURNS = INDICATOR | CATEGORY_LOOK_AHEAD | CATEGORY_FROM_FIRST;
// For the rows from FROMOPEN to DYNAINFO. Some pass a fixed field number as template argument, as
// BUYVOL does with 23, and others take theirs as an argument of the formula.
constexpr DWORD DYNAMIC = CATEGORY_DYNAMIC | CATEGORY_SERIES;

// COLOR takes its number from the digits behind the word. INDEXADV and INDEXDEC have no source.
const CFunctionDef FUNCTIONS[] = {
    {CATEGORY_QUOTE, "OPEN", 0, quotes::Series<QUOTE_OPEN>},
    {CATEGORY_QUOTE, "O", 0, quotes::Series<QUOTE_OPEN>},
    {CATEGORY_QUOTE, "HIGH", 0, quotes::Series<QUOTE_HIGH>},
    {CATEGORY_QUOTE, "H", 0, quotes::Series<QUOTE_HIGH>},
    {CATEGORY_QUOTE, "LOW", 0, quotes::Series<QUOTE_LOW>},
    {CATEGORY_QUOTE, "L", 0, quotes::Series<QUOTE_LOW>},
    {CATEGORY_QUOTE, "CLOSE", 0, quotes::Series<QUOTE_CLOSE>},
    {CATEGORY_QUOTE, "C", 0, quotes::Series<QUOTE_CLOSE>},
    {CATEGORY_QUOTE, "VOL", 0, quotes::Series<QUOTE_VOLUME>},
    {CATEGORY_QUOTE, "V", 0, quotes::Series<QUOTE_VOLUME>},
    {CATEGORY_QUOTE, "AMOUNT", 0, quotes::Series<QUOTE_AMOUNT>},
    {CATEGORY_QUOTE, "DDX", 0, quotes::Series<QUOTE_DDX>},
    {CATEGORY_QUOTE, "DDY", 0, quotes::Series<QUOTE_DDY>},
    {CATEGORY_QUOTE, "DDZ", 0, quotes::Series<QUOTE_DDZ>},
    {CATEGORY_TIME, "PERIOD", 0, quotes::Period},
    {CATEGORY_TIME, "DATE", 0, quotes::TimePart<QUOTE_DATE, quotes::FormulaDate>},
    {CATEGORY_TIME, "DAY", 0, quotes::TimePart<QUOTE_DATE, quotes::Digits<1, 100>>},
    {CATEGORY_TIME, "HOUR", 0, quotes::TimePart<QUOTE_TIME, quotes::Digits<10000, 100>>},
    {CATEGORY_TIME, "MINUTE", 0, quotes::TimePart<QUOTE_TIME, quotes::Digits<100, 100>>},
    {CATEGORY_TIME, "MONTH", 0, quotes::TimePart<QUOTE_DATE, quotes::Digits<100, 100>>},
    {CATEGORY_TIME, "TIME", 0, quotes::TimePart<QUOTE_TIME, quotes::Digits<1, 1000000>>},
    {CATEGORY_TIME, "YEAR", 0, quotes::TimePart<QUOTE_DATE, quotes::Digits<10000, 10000>>},
    {CATEGORY_TIME, "WEEKDAY", 0, quotes::TimePart<QUOTE_DATE, quotes::Weekday>},
    {CATEGORY_REFERENCE, "DRAWNULL", 0, quotes::DrawNull},
    {REFERENCE_AHEAD, "BACKSET", 2, Series<CalcBACKSET>},
    {FROM_FIRST, "BARSCOUNT", 1, Series<CalcBARSCOUNT>},
    {FROM_FIRST, "BARSTATUS", 0, quotes::BarStatus},
    {FROM_FIRST, "BARSSINCE", 1, Series<CalcBARSSINCE>},
    {WINDOW, "BARSSINCEN", 2, Series<CalcBARSSINCEN>},
    {FROM_FIRST, "BARSLAST", 1, Series<CalcBARSLAST>},
    {FROM_FIRST, "BARSLASTCOUNT", 1, Series<CalcBARSLASTCOUNT>},
    {REFERENCE_AHEAD, "BARSNEXT", 1, Series<CalcBARSNEXT>},
    {REFERENCE_AHEAD, "CURRBARSCOUNT", 0, quotes::CurrBarsCount},
    {WINDOW, "COUNT", 2, Series<CalcCOUNT>},
    {REFERENCE, "CONST", 1, quotes::Const},
    {SMOOTHING, "DMA", 2, Series<CalcDMA>},
    {SMOOTHING, "EMA", 2, Series<CalcEMA>},
    {WINDOW_OR_ALL, "HHV", 2, Series<CalcHHV>},
    {WINDOW_OR_ALL, "HHVBARS", 2, Series<CalcHHVBARS>},
    {WINDOW_OR_ALL, "HOD", 2, Series<CalcHOD>},
    {REFERENCE, "ISLASTBAR", 0, quotes::IsLastBar},
    {WINDOW_OR_ALL, "LLV", 2, Series<CalcLLV>},
    {WINDOW_OR_ALL, "LLVBARS", 2, Series<CalcLLVBARS>},
    {WINDOW_OR_ALL, "LOD", 2, Series<CalcLOD>},
    {FROM_FIRST, "LOWRANGE", 1, Series<CalcLOWRANGE>},
    {WINDOW, "MA", 2, Series<CalcMA>},
    {SMOOTHING, "MEMA", 2, Series<CalcMEMA>},
    {SMOOTHING, "EXPMEMA", 2, Series<CalcEXPMEMA>},
    {WINDOW_OR_ALL, "MULAR", 2, Series<CalcMULAR>},
    {CATEGORY_REFERENCE, "RANGE", 3, EachBar<math::Range>},
    {FROM_FIRST, "REFDATE", 2, Series<CalcREFDATE>},
    {WINDOW, "REFV", 2, Series<CalcREFV>},
    {REFERENCE_AHEAD, "REFXV", 2, Series<CalcREFXV>},
    {REFERENCE_AHEAD, "REFX", 2, Series<CalcREFX>},
    {WINDOW, "REF", 2, Series<CalcREF>},
    {FROM_FIRST, "REFCR", 3, CalcREFCR},
    {CATEGORY_REFERENCE, "REVERSE", 1, EachBar<math::Reverse>},
    {SMOOTHING, "SMA", 3, Series<CalcSMA>},
    {FROM_FIRST, "SUMBARS", 2, Series<CalcSUMBARS>},
    {WINDOW_OR_ALL, "SUM", 2, Series<CalcSUM>},
    {REFERENCE_AHEAD, "FILTERX", 2, Series<CalcFILTERX>},
    {FROM_FIRST, "FILTER", 2, Series<CalcFILTER>},
    {WINDOW, "FINDHIGHBARS", 4, Series<CalcFINDHIGHBARS>},
    {WINDOW, "FINDHIGH", 4, Series<CalcFINDHIGH>},
    {WINDOW, "FINDLOWBARS", 4, Series<CalcFINDLOWBARS>},
    {WINDOW, "FINDLOW", 4, Series<CalcFINDLOW>},
    {REFERENCE, "TFILT", 5, Series<CalcTFILT>},
    {FROM_FIRST, "TFILTER", 3, Series<CalcTFILTER>},
    {SMOOTHING, "TMA", 3, Series<CalcTMA>},
    {FROM_FIRST, "TOPRANGE", 1, Series<CalcTOPRANGE>},
    {FROM_FIRST, "TOTALBARSCOUNT", 0, quotes::TotalBarsCount},
    {REFERENCE_AHEAD | CATEGORY_WINDOW, "WMA", 2, Series<CalcWMA>},
    {WINDOW, "XMA", 2, Series<CalcXMA>},
    {LOGIC, "CROSS", 2, Series<CalcCROSS>},
    {LOGIC_WINDOW, "LONGCROSS", 3, Series<CalcLONGCROSS>},
    {LOGIC_WINDOW, "UPNDAY", 2, Series<CalcUPNDAY>},
    {LOGIC_WINDOW, "DOWNNDAY", 2, Series<CalcDOWNNDAY>},
    {LOGIC_WINDOW, "NDAY", 3, Series<CalcNDAY>},
    {LOGIC_WINDOW, "EXIST", 2, Series<CalcEXIST>},
    {LOGIC_WINDOW, "EVERY", 2, Series<CalcEVERY>},
    {LOGIC_WINDOW | CATEGORY_ZERO_IS_ALL, "LAST", 3, Series<CalcLAST>},
    {LOGIC | CATEGORY_FROM_FIRST, "TESTSKIP", 1, quotes::TestSkip},
    {CATEGORY_LOGIC, "NOT", 1, EachBar<math::Not>},
    {CATEGORY_LOGIC, "IFC", 3, Series<CalcIF>},
    {CATEGORY_LOGIC, "IF", 3, Series<CalcIF>},
    {CATEGORY_LOGIC, "IFF", 3, Series<CalcIF>},
    {CATEGORY_LOGIC, "IFN", 3, Series<CalcIF>},
    {CATEGORY_MATH, "ABS", 1, EachBar<math::Abs>},
    {CATEGORY_MATH, "ACOS", 1, EachBar<math::Acos>},
    {CATEGORY_MATH, "ASIN", 1, EachBar<math::Asin>},
    {CATEGORY_MATH, "ATAN", 1, EachBar<math::Atan>},
    {CATEGORY_MATH, "BETWEEN", 3, EachBar<math::Between>},
    {CATEGORY_MATH, "CEILING", 1, EachBar<math::Ceiling>},
    {CATEGORY_MATH, "COS", 1, EachBar<math::Cos>},
    {CATEGORY_MATH, "EXP", 1, EachBar<math::Exp>},
    {CATEGORY_MATH, "FLOOR", 1, EachBar<math::Floor>},
    {CATEGORY_MATH, "FRACPART", 1, EachBar<math::FracPart>},
    {CATEGORY_MATH, "INTPART", 1, EachBar<math::IntPart>},
    {CATEGORY_MATH, "LN", 1, EachBar<math::Ln>},
    {CATEGORY_MATH, "LOG", 1, EachBar<math::Log>},
    {CATEGORY_MATH, "MAX", 2, EachBar<math::Max>},
    {CATEGORY_MATH, "MAX6", 6, EachBar<math::Max6>},
    {CATEGORY_MATH, "MIN", 2, EachBar<math::Min>},
    {CATEGORY_MATH, "MIN6", 6, EachBar<math::Min6>},
    {CATEGORY_MATH, "MOD", 2, EachBar<math::Mod>},
    {CATEGORY_MATH, "POW", 2, EachBar<math::Pow>},
    {CATEGORY_MATH, "RAND", 1, EachBar<math::Rand>},
    {CATEGORY_MATH, "ROUND", 1, EachBar<math::Round>},
    {CATEGORY_MATH, "SIGN", 1, EachBar<math::Sign>},
    {CATEGORY_MATH, "SIN", 1, EachBar<math::Sin>},
    {CATEGORY_MATH, "SQRT", 1, EachBar<math::Sqrt>},
    {CATEGORY_MATH, "TAN", 1, EachBar<math::Tan>},
    {STATISTICS, "AVEDEV", 2, Series<CalcAVEDEV>},
    {STATISTICS, "DEVSQ", 2, Series<CalcDEVSQ>},
    {STATISTICS, "FORCAST", 2, Series<CalcFORCAST>},
    {STATISTICS, "SLOPE", 2, Series<CalcSLOPE>},
    {STATISTICS, "STD", 2, Series<CalcSTD>},
    {STATISTICS, "STDP", 2, Series<CalcSTDP>},
    {STATISTICS, "VAR", 2, Series<CalcVAR>},
    {STATISTICS, "VARP", 2, Series<CalcVARP>},
    {STATISTICS, "COVAR", 3, Series<CalcCOVAR>},
    {CATEGORY_MARKET_INDEX, "INDEXADV", 0, nullptr},
    {CATEGORY_MARKET_INDEX, "INDEXA", 0, quotes::MarketIndex<QUOTE_AMOUNT>},
    {CATEGORY_MARKET_INDEX, "INDEXC", 0, quotes::MarketIndex<QUOTE_CLOSE>},
    {CATEGORY_MARKET_INDEX, "INDEXDEC", 0, nullptr},
    {CATEGORY_MARKET_INDEX, "INDEXH", 0, quotes::MarketIndex<QUOTE_HIGH>},
    {CATEGORY_MARKET_INDEX, "INDEXL", 0, quotes::MarketIndex<QUOTE_LOW>},
    {CATEGORY_MARKET_INDEX, "INDEXO", 0, quotes::MarketIndex<QUOTE_OPEN>},
    {CATEGORY_MARKET_INDEX, "INDEXV", 0, quotes::MarketIndex<QUOTE_VOLUME>},
    {INDICATOR | CATEGORY_SHARES, "COST", 1, Series<CalcCOST>},
    {TURNS, "PEAK", 3, Series<CalcPEAK>},
    {TURNS, "PEAKBARS", 3, Series<CalcPEAKBARS>},
    {INDICATOR | CATEGORY_SMOOTHING, "SAR", 3, Series<CalcSAR>},
    {INDICATOR | CATEGORY_SMOOTHING, "SARTDX", 3, Series<CalcSARTDX>},
    {INDICATOR | CATEGORY_SMOOTHING, "SARTURN", 3, Series<CalcSARTURN>},
    {TURNS, "TROUGH", 3, Series<CalcTROUGH>},
    {TURNS, "TROUGHBARS", 3, Series<CalcTROUGHBARS>},
    {INDICATOR | CATEGORY_SHARES | CATEGORY_FROM_FIRST, "WINNER", 1, Series<CalcProfitShare>},
    {INDICATOR | CATEGORY_SHARES | CATEGORY_WINDOW, "LWINNER", 2, Series<CalcRecentProfitShare>},
    {INDICATOR | CATEGORY_SHARES | CATEGORY_FROM_FIRST, "PWINNER", 2, Series<CalcOlderProfitShare>},
    {TURNS, "ZIG", 2, Series<CalcZIG>},
    {INDICATOR | CATEGORY_MONEY_FLOW, "CAPAMO", 2, quotes::MoneyFlow},
    {INDICATOR | CATEGORY_VALUATION, "VALUEMULTI", 1, quotes::Valuation},
    {INDICATOR | CATEGORY_PROFIT_RATIO, "HLBL", 0, quotes::ProfitRatio},
    {CATEGORY_FINANCE, "CAPITAL", 0, quotes::Capital},
    {CATEGORY_FINANCE, "FINANCE", 1, Series<quotes::CalcFINANCE>},
    {DYNAMIC, "FROMOPEN", 0, quotes::DynaInfo<0>},
    {DYNAMIC, "BUYVOL", 0, quotes::DynaInfo<23>},
    {DYNAMIC, "SELLVOL", 0, quotes::DynaInfo<22>},
    {DYNAMIC, "BIDVOL", 1, Series<quotes::CalcBIDVOL>},
    {DYNAMIC, "BIDPRICE", 1, Series<quotes::CalcBIDPRICE>},
    {DYNAMIC, "ASKVOL", 1, Series<quotes::CalcASKVOL>},
    {DYNAMIC, "ASKPRICE", 1, Series<quotes::CalcASKPRICE>},
    {DYNAMIC, "DYNAINFO", 1, Series<quotes::CalcDYNAINFO>},
    {CATEGORY_DRAWING, "DRAWICON", 3, drawing::DrawIcon},
    {CATEGORY_DRAWING, "DRAWKLINE", 4, drawing::DrawKLine},
    {CATEGORY_DRAWING | CATEGORY_FROM_FIRST, "DRAWLINE", 5, drawing::DrawLine},
    {CATEGORY_DRAWING, "DRAWTEXT", 3, drawing::DrawText},
    {CATEGORY_DRAWING, "POLYLINE", 2, drawing::PolyLine},
    {CATEGORY_DRAWING, "DRAWGBK", 2, drawing::DrawBackground},
    {CATEGORY_DRAWING, "DRAWGBKLAST", 2, drawing::DrawBackgroundLast},
    {CATEGORY_DRAWING, "STICKLINE", 5, drawing::StickLine},
    {CATEGORY_DRAWING | CATEGORY_FROM_FIRST, "SETMAINKCOLOR", 4, drawing::SetMainKColor},
    {CATEGORY_STYLE, "STRIP", 3, drawing::Strip},
    {CATEGORY_STYLE, "COLOR", 0, drawing::ColorNumber},
    {CATEGORY_STYLE, "RGB", 3, drawing::ColorParts},
    {CATEGORY_STYLE, "COLORBLACK", 0, drawing::Color<0x000000>},
    {CATEGORY_STYLE, "COLORBLUE", 0, drawing::Color<0xFF0000>},
    {CATEGORY_STYLE, "COLORGREEN", 0, drawing::Color<0x00FF00>},
    {CATEGORY_STYLE, "COLORCYAN", 0, drawing::Color<0xFFFF00>},
    {CATEGORY_STYLE, "COLORRED", 0, drawing::Color<0x0000FF>},
    {CATEGORY_STYLE, "COLORMAGENTA", 0, drawing::Color<0xFF00FF>},
    {CATEGORY_STYLE, "COLORBROWN", 0, drawing::Color<0x008080>},
    {CATEGORY_STYLE, "COLORLIGRAY", 0, drawing::Color<0xC0C0C0>},
    {CATEGORY_STYLE, "COLORGRAY", 0, drawing::Color<0x808080>},
    {CATEGORY_STYLE, "COLORLIBLUE", 0, drawing::Color<0xC0C000>},
    {CATEGORY_STYLE, "COLORLIGREEN", 0, drawing::Color<0x40C040>},
    {CATEGORY_STYLE, "COLORLICYAN", 0, drawing::Color<0x808000>},
    {CATEGORY_STYLE, "COLORLIRED", 0, drawing::Color<0x8080FF>},
    {CATEGORY_STYLE, "COLORLIMAGENTA", 0, drawing::Color<0x8000FF>},
    {CATEGORY_STYLE, "COLORYELLOW", 0, drawing::Color<0x00FFFF>},
    {CATEGORY_STYLE, "COLORWHITE", 0, drawing::Color<0xFFFFFF>},
    {CATEGORY_STYLE, "LINETHICK", 0, drawing::Width<1>},
    {CATEGORY_STYLE, "LINETHICK1", 0, drawing::Width<1>},
    {CATEGORY_STYLE, "LINETHICK2", 0, drawing::Width<2>},
    {CATEGORY_STYLE, "LINETHICK3", 0, drawing::Width<3>},
    {CATEGORY_STYLE, "LINETHICK4", 0, drawing::Width<4>},
    {CATEGORY_STYLE, "LINETHICK5", 0, drawing::Width<5>},
    {CATEGORY_STYLE, "LINETHICK6", 0, drawing::Width<6>},
    {CATEGORY_STYLE, "LINETHICK7", 0, drawing::Width<7>},
    {CATEGORY_STYLE, "LINETHICK8", 0, drawing::Width<8>},
    {CATEGORY_STYLE, "LINETHICK9", 0, drawing::Width<9>},
    {CATEGORY_STYLE, "STICK", 0, drawing::Style<LINE_STICK>},
    {CATEGORY_STYLE, "COLORSTICK", 0, drawing::Style<LINE_COLOR_STICK>},
    {CATEGORY_STYLE, "VOLSTICK", 0, drawing::Style<LINE_VOL_STICK>},
    {CATEGORY_STYLE, "LINESTICK", 0, drawing::Style<LINE_LINE_STICK>},
    {CATEGORY_STYLE, "DDESTICK", 0, drawing::Style<LINE_DDE_STICK>},
    {CATEGORY_STYLE, "CROSSDOT", 0, drawing::Style<LINE_CROSS_DOT>},
    {CATEGORY_STYLE, "CIRCLEDOT", 0, drawing::Style<LINE_CIRCLE_DOT>},
    {CATEGORY_STYLE, "POINTDOT", 0, drawing::Style<LINE_POINT_DOT>},
    {CATEGORY_STYLE, "DOTLINE", 0, drawing::Style<LINE_DOTS>},
    {CATEGORY_STYLE, "NOTDRAWTEXT", 0, drawing::Style<LINE_NO_TEXT>},
    {CATEGORY_STYLE, "NOTDRAWLINE", 0, drawing::Style<LINE_NO_LINE>},
};

// The index from name to row. It is reached through a function so that it is built at the first
// lookup, whatever the order in which the program's static objects are initialized.
const std::unordered_map<std::string_view, const CFunctionDef*>& ByName() {
    // The language guarantees that this initialization runs once, even if several threads arrive
    // together. Afterwards the map is only read, so lookups need no lock.
    static const auto byName = [] {
        std::unordered_map<std::string_view, const CFunctionDef*> names;
        // The keys are views of the names in the rows, not copies, which works because the names
        // are literals and live as long as the program. If a name stood in two rows, emplace would
        // keep the first and the second could not be found by name.
        for (const CFunctionDef& function : FUNCTIONS)
            names.emplace(function.name, &function);
        return names;
    }();
    return byName;
}

void AppendWord(CString& words, const char* word) {
    // Puts the blank between words only, never at the start: MA and then SUM give "MA SUM".
    if (!words.IsEmpty())
        words += " ";
    words += word;
}

}  // namespace

const CFunctionTable& CFunctionTable::Get() {
    // The object has no data of its own; the rows and the index are outside it. Pointers to rows
    // therefore stay valid until the program ends, which compiled formulas rely on.
    static const CFunctionTable table;
    return table;
}

const CFunctionDef* CFunctionTable::Find(const CString& name) const {
    // The names in the table are upper case and the comparison is exact, so "close" is not found
    // and a caller that accepts any case must convert first. The trading signals are not in the
    // table and give null as well.
    const auto found = ByName().find(name.Str());
    return found == ByName().end() ? nullptr : found->second;
}

int CFunctionTable::GetCount() const {
    // Counts rows, not distinct functions: OPEN and O count as two.
    return static_cast<int>(std::size(FUNCTIONS));
}

const CFunctionDef* CFunctionTable::GetAt(int index) const {
    // An index outside the table gives null instead of reading past the array, also for a negative
    // one.
    return index >= 0 && index < GetCount() ? &FUNCTIONS[index] : nullptr;
}

bool CFunctionTable::MatchPrefix(const CString& typed, CString& names) const {
    // Works on a copy, as the caller's text is constant. Upper case is enough to ignore case,
    // because the table has no lower-case names.
    CString prefix = typed;
    prefix.MakeUpper();
    CString found;
    // Goes through all rows, as a hash index cannot search by prefix and has no order. "hh"
    // becomes "HH" and gives "HHV HHVBARS", in the order of the table.
    for (const CFunctionDef& function : FUNCTIONS) {
        if (std::string_view(function.name).starts_with(prefix.Str()))
            AppendWord(found, function.name);
    }
    // The result is collected in a variable of its own, so the caller's list stays as it was when
    // nothing matches.
    if (found.IsEmpty())
        return false;
    names = found;
    return true;
}

CString CFunctionTable::GetKeywords() const {
    CString words;
    // The signals come first and from their own list, because they are names of output lines and
    // not functions with a handler.
    for (const char* signal : TRADING_SIGNALS)
        AppendWord(words, signal);
    for (const CFunctionDef& function : FUNCTIONS)
        AppendWord(words, function.name);
    return words;
}
