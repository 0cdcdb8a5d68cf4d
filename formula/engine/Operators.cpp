/*
 * Works out one node of a formula's tree for all bars at once. CalcOperation chooses by the node's
 * op; operands are calculated through the item or read from lines that it already holds, and the
 * figures go into `result`. The binary operators share one loop, in which a bar that lacks either
 * operand gets no value. Results of repeated calls are kept in the item, and lines of other
 * formulas are fitted to the own bars by their time. An operand that fails makes the whole node
 * fail.
 */
#include "formula/engine/Operators.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "formula/engine/CalcDataSource.h"
#include "formula/engine/FormulaCalcItem.h"
#include "formula/engine/IndexReferences.h"
#include "formula/engine/PeriodCodes.h"
#include "formula/model/FormulaText.h"
#include "formula/model/FunctionDef.h"

namespace {

// A number or a parameter: the same at every bar.
std::optional<double> ConstantOf(const COperateNodeElement& node, const CFormulaCalcItem& item) {
    if (node.op == OP_NUMBER)
        return node.element.value;
    return node.op == OP_PARAMETER ? std::optional(item.GetParamValue(node.element.text)) : std::nullopt;
}

// An earlier line is read where it stands; anything else is computed into `room`.
const CCalcSeries* SeriesOf(const COperateNodeElement& node, CFormulaCalcItem& item, CCalcDataInfo& room) {
    if (node.op == OP_VARIABLE)
        return item.GetLineResult(node.element.text);
    // The pointer leads into `room` or into the item's own line, so `room` has to outlive it.
    // CalcBinary compares it with the address of its room to learn whether the values may be
    // overwritten.
    return item.CalcNode(node, room) ? &room : nullptr;
}

// Without a branch, and with steps that the compiler knows, several bars are worked out at once. The result may take the
// place of an operand.
template <int aStep, int bStep, class Function>
void CalcBars(const double* a, const double* b, std::vector<double>& values, Function function) {
    double* const results = values.data();
    const int count = static_cast<int>(values.size());
#pragma GCC ivdep
    for (int i = 0; i < count; ++i) {
        // With step 0 a constant is read from index 0 at every bar: CLOSE * 2 has the steps 1 and
        // 0. The function also runs on NO_VALUE, and what it makes of that is dropped in the next
        // line.
        const double x = a[aStep * i], y = b[bStep * i], result = function(x, y);
        results[i] = (x != NO_VALUE) & (y != NO_VALUE) ? result : NO_VALUE;
    }
}

template <class Function>
bool CalcBinary(const COperateNodeElement& node, CFormulaCalcItem& item, CCalcDataInfo& result, Function function) {
    if (!node.left || !node.right)
        return false;
    CCalcDataInfo leftRoom;
    CCalcDataInfo rightRoom;
    const std::optional<double> rightNumber = ConstantOf(*node.right, item);
    // Of two constants, as in 2 * 3, only the right one stays a number and the left is calculated
    // as a series. So there is at least one series, and CalcBars needs no form with two steps of
    // 0.
    const std::optional<double> leftNumber = rightNumber ? std::nullopt : ConstantOf(*node.left, item);
    const CCalcSeries* left = leftNumber ? nullptr : SeriesOf(*node.left, item, leftRoom);
    if (!left && !leftNumber)
        return false;
    const CCalcSeries* right = rightNumber ? nullptr : SeriesOf(*node.right, item, rightRoom);
    if (!right && !rightNumber)
        return false;
    // A constant counts as long as the item has bars. Series of different lengths are refused, for
    // the loop would read past the end of the shorter one.
    const int count = left ? left->Count() : item.GetBarCount();
    if (count != (right ? right->Count() : item.GetBarCount()))
        return false;

    // These pointers are taken before TakeValues and used after it. That works because the buffer
    // itself is handed on, and because the resize to the length it already has does not move it.
    const double* a = left ? left->Values().data() : &*leftNumber;
    const double* b = right ? right->Values().data() : &*rightNumber;
    // The result takes the place of an operand that nobody else needs.
    std::vector<double> values = (left == &leftRoom ? leftRoom : rightRoom).TakeValues();
    // When neither room was used, as with an earlier line and a number, the vector comes from the
    // empty rightRoom and gets its memory here. The earlier line stays as it is.
    values.resize(count);
    if (!left)
        CalcBars<0, 1>(a, b, values, function);
    else if (!right)
        CalcBars<1, 0>(a, b, values, function);
    else
        CalcBars<1, 1>(a, b, values, function);
    // Only the values are replaced, not the whole object: beside a comma the other side may
    // already have put its style into `result`.
    static_cast<CCalcSeries&>(result) = std::move(values);
    return true;
}

template <class Function>
bool CalcUnary(const CNodePtr& operand, CFormulaCalcItem& item, CCalcDataInfo& result, Function function) {
    CCalcDataInfo value;
    if (!operand || !item.CalcNode(*operand, value))
        return false;
    const int count = value.Count();
    result.Reset(count);
    for (int i = 0; i < count; ++i) {
        // Here the function does not see bars without a value; they keep what Reset gave them.
        if (value.Has(i))
            result[i] = function(value[i]);
    }
    return true;
}

bool CalcCall(const COperateNodeElement& node, CFormulaCalcItem& item, CCalcDataInfo& result) {
    const CNodeElementDataBase& element = node.element;
    // 0 marks a call that has no place among the repeated ones, so it is calculated straight away.
    if (node.repeated == 0)
        return element.function->Call(item, element.args, result);
    CCalcSeries& known = item.GetRepeated(node.repeated);
    // An empty series means that nobody has calculated this call yet. A failed call stores
    // nothing, so the next node with the same number tries again. The reference is held while the
    // function runs, and its arguments may ask for other numbers, so it must stay valid meanwhile.
    if (known.Count() == 0) {
        if (!element.function->Call(item, element.args, result))
            return false;
        known = result;
        return true;
    }
    static_cast<CCalcSeries&>(result) = known;
    return true;
}

bool CalcVariable(const COperateNodeElement& node, CFormulaCalcItem& item, CCalcDataInfo& result) {
    const CCalcDataInfo* line = item.GetLineResult(node.element.text);
    if (!line)
        return false;
    static_cast<CCalcSeries&>(result) = *line;  // how that line is drawn is its own affair
    return true;
}

// The bars of the other formula's period that hold this security's bars; of shorter ones the last that each holds.
void TakeMatchingBars(const CCalcDataSource& own, const CCalcDataSource& other, const CCalcSeries& line,
                      CCalcSeries& result) {
    // With the same source, bar i is bar i on both sides, and no times need to be compared.
    if (&own == &other) {
        for (int i = 0; i < std::min(result.Count(), line.Count()); ++i)
            result.CopyBar(i, line, i);
        return;
    }
    int cursor = 0;
    for (int i = 0; i < result.Count(); ++i) {
        // The cursor is carried from bar to bar, so the loop has to run forward. Several bars may
        // take the same one: the days of a week all get the figure of that week's bar. Bars
        // without a match keep what Reset gave them.
        if (MatchBarTime(own, i, other, cursor) && cursor < line.Count())
            result.CopyBar(i, line, cursor);
    }
}

bool CalcReference(const COperateNodeElement& node, CFormulaCalcItem& item, CCalcDataInfo& result) {
    const CNodeArgs& args = node.element.args;
    const CString& lineName = args[0]->element.text;
    CCalcDataSource& own = item.GetSource();
    const std::optional<short> period = PeriodOfReference(args[1]->element.text, own.GetPeriod());
    if (!period)
        return false;
    std::vector<double> params;
    // The first two arguments are the names of the line and the period; the parameters begin at
    // index 2.
    for (size_t i = 2; i < args.size(); ++i)
        params.push_back(args[i]->element.value);
    const CIndexReferences::Result other = item.GetReferences().Calc(node.element.text, *period, params);
    if (!other.item)
        return false;
    result.Reset(own.GetBarCount());
    // The table is held here so that `called`, which points into it, stays alive until the line
    // has been read.
    const std::shared_ptr<const CVariableTable> table = other.item->GetFormula().GetCompiled();
    const CVariableExpression* called = table ? table->FindCalled(lineName) : nullptr;
    if (const CCalcDataInfo* line = called ? other.item->GetLineResult(called->name) : nullptr)
        TakeMatchingBars(own, *other.source, *line, result);
    // A line that is not found is no failure: the result has the right length but no bars were
    // copied into it.
    return true;
}

}  // namespace

bool CalcOperation(const COperateNodeElement& node, CFormulaCalcItem& item, CCalcDataInfo& result) {
    // Each lambda has a type of its own, so each operator gets its own copy of the loop in
    // CalcBars, with the function known to the compiler.
    const auto binary = [&](auto function) { return CalcBinary(node, item, result, function); };
    const CNodeElementDataBase& element = node.element;
    switch (node.op) {
        case OP_NUMBER:
            result.Fill(item.GetBarCount(), element.value);
            return true;
        case OP_VARIABLE:
            return CalcVariable(node, item, result);
        case OP_PARAMETER:
            result.Fill(item.GetBarCount(), item.GetParamValue(element.text));
            return true;
        case OP_CALL:
            return CalcCall(node, item, result);
        case OP_STYLE:
            return element.function->Call(item, element.args, result);
        case OP_NOT:
            // The operand of "!" hangs on the right of its node, that of the absolute value on the
            // left.
            return CalcUnary(node.right, item, result, [](double x) { return x == 0 ? 1.0 : 0.0; });
        case OP_ABSOLUTE:
            return CalcUnary(node.left, item, result, [](double x) { return std::abs(x); });
        case OP_POWER:
            return binary([](double a, double b) { return std::pow(a, b); });
        case OP_MULTIPLY:
            return binary([](double a, double b) { return a * b; });
        case OP_DIVIDE:
            // Division by 0 leaves the bar without a value, so that no infinity gets into later
            // lines.
            return binary([](double a, double b) { return b == 0 ? NO_VALUE : a / b; });
        case OP_ADD:
            return binary([](double a, double b) { return a + b; });
        case OP_SUBTRACT:
            return binary([](double a, double b) { return a - b; });
        case OP_LESS:
            // Smaller is greater with the operands swapped, and "at least" below is "at most"
            // swapped, so each pair follows the same rule for close numbers.
            return binary([](double a, double b) { return IsGreater(b, a) ? 1.0 : 0.0; });
        case OP_GREATER:
            return binary([](double a, double b) { return IsGreater(a, b) ? 1.0 : 0.0; });
        case OP_EQUAL:
            return binary([](double a, double b) { return IsNoise(std::abs(a - b), b) ? 1.0 : 0.0; });
        case OP_LESS_EQUAL:
            return binary([](double a, double b) { return IsAtMost(a, b) ? 1.0 : 0.0; });
        case OP_GREATER_EQUAL:
            return binary([](double a, double b) { return IsAtMost(b, a) ? 1.0 : 0.0; });
        case OP_NOT_EQUAL:
            return binary([](double a, double b) { return Counts(std::abs(a - b), b) ? 1.0 : 0.0; });
        case OP_AND:  // like OR and "!" it asks for exactly 0
            return binary([](double a, double b) { return a != 0 && b != 0 ? 1.0 : 0.0; });
        case OP_OR:
            // A bar that lacks one operand has no value even if the other would settle it: 1 OR
            // nothing is nothing, not 1.
            return binary([](double a, double b) { return a != 0 || b != 0 ? 1.0 : 0.0; });
        case OP_COMMA:  // a style sets no values and a value no style, so each keeps the other's work
            return node.left && node.right && item.CalcNode(*node.right, result) && item.CalcNode(*node.left, result);
        case OP_REFERENCE:
            return CalcReference(node, item, result);
        default:
            return false;
    }
}
