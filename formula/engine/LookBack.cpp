#include "formula/engine/LookBack.h"

#include <algorithm>
#include <limits>
#include <string_view>

#include "formula/engine/PeriodCodes.h"
#include "formula/model/FunctionDef.h"

namespace {

constexpr double ALL = std::numeric_limits<double>::infinity();
constexpr double HELD_BY_CHARTS = 250;
constexpr size_t MAX_REFERENCES = 100;
constexpr int MAX_DEPTH = 12;  // of sums of numbers: nobody writes a length longer than that

bool IsComparison(int op) {
    return op >= OP_LESS && op <= OP_NOT_EQUAL;
}

bool CallsBarsCount(const CNodePtr& node) {
    return node && node->op == OP_CALL && std::string_view(node->element.function->name) == "BARSCOUNT";
}

}  // namespace

struct CLookBack::Text {
    std::shared_ptr<const CVariableTable> table;
    const CIndexParams& params;
    short period;
    std::map<CString, double> variables;

    // The number that an argument is at every bar; NO_VALUE when it may change.
    double NumberOf(const COperateNodeElement* node, int depth = 0) const {
        if (!node || depth > MAX_DEPTH)
            return NO_VALUE;
        if (node->op == OP_NUMBER)
            return node->element.value;
        if (node->op == OP_PARAMETER) {
            const CIndexParam* param = params.Lookup(node->element.text);
            return param ? param->value : NO_VALUE;
        }
        if (node->op == OP_VARIABLE) {
            const CVariableExpression* variable = table->Lookup(node->element.text);
            return variable ? NumberOf(variable->root.get(), depth + 1) : NO_VALUE;
        }
        if (node->op < OP_MULTIPLY || node->op > OP_SUBTRACT)
            return NO_VALUE;
        const double a = NumberOf(node->left.get(), depth + 1), b = NumberOf(node->right.get(), depth + 1);
        if (a == NO_VALUE || b == NO_VALUE)
            return NO_VALUE;
        return node->op == OP_MULTIPLY ? a * b : node->op == OP_DIVIDE ? a / b : node->op == OP_ADD ? a + b : a - b;
    }

    // How many bars a function looks at, its own included; 0 when it goes back to the first one.
    double LengthOf(const CNodeElementDataBase& call) const {
        const std::string_view name = call.function->name;
        const double last = NumberOf(call.args.back().get());
        if (!name.starts_with("FIND") && name != "LAST")
            return last;
        const double from = NumberOf(call.args[1].get());
        if (name == "LAST")
            return from == NO_VALUE || from < 1 ? from : from + 1;
        const double length = NumberOf(call.args[2].get());
        return from == NO_VALUE || length == NO_VALUE ? NO_VALUE : from + length;
    }

    // After so many bars a smoothed line has forgotten where it began, as far as anybody can see.
    double SettledAfter(const CNodeElementDataBase& call) const {
        constexpr double c_settled = 7;  // less than a thousandth is left
        const std::string_view name = call.function->name;
        if (name.starts_with("SAR")) {  // two that began apart agree when both have turned at the same bar
            const double window = NumberOf(call.args[0].get()), percent = NumberOf(call.args[2].get());
            return window == NO_VALUE || percent == NO_VALUE ? 0 : std::max(10 * window, 100 * c_settled / percent);
        }
        const double n = NumberOf(call.args[1].get()), m = call.args.size() > 2 ? NumberOf(call.args[2].get()) : 1;
        double share = 1;  // that a new value has in the line
        if (name == "DMA")
            share = n == NO_VALUE ? 0 : n;  // often that of the shares that changed hands: little
        else if (n == NO_VALUE || m == NO_VALUE)
            return 0;
        else if (name == "TMA")
            share = 1 - n;
        else
            share = name == "SMA" || name == "MEMA" ? m / n : 2 / (n + 1);
        return share > 0 ? c_settled / share : ALL;
    }
};

std::set<short> CLookBack::FindLong(const CIndexFormula& formula, short period) {
    Text text{formula.GetCompiled(), formula.GetParams(), period, {}};
    m_long.clear();
    OfTable(text);
    return m_long;
}

double CLookBack::OfTable(Text& text) {
    double most = 0;
    for (int i = 0; text.table && i < text.table->GetCount(); ++i)
        most = std::max(most, OfVariable(text.table->GetAt(i)->name, text));
    if (most > HELD_BY_CHARTS)
        m_long.insert(text.period);
    return most;
}

double CLookBack::OfVariable(const CString& name, Text& text) {
    const auto [known, isNew] = text.variables.try_emplace(name, 0);
    const CVariableExpression* variable = isNew ? text.table->Lookup(name) : nullptr;
    return variable ? known->second = Of(variable->root.get(), text) : known->second;
}

double CLookBack::Of(const COperateNodeElement* node, Text& text) {
    if (!node)
        return 0;
    if (node->op == OP_VARIABLE)
        return OfVariable(node->element.text, text);
    if (node->op == OP_CALL)
        return OfCall(node->element, text);
    if (node->op == OP_REFERENCE)
        return OfReference(node->element, text.period);
    // Whether there are so many bars at all: that guards the beginning of many averages.
    if (IsComparison(node->op) && (CallsBarsCount(node->left) || CallsBarsCount(node->right))) {
        const double count = text.NumberOf(CallsBarsCount(node->left) ? node->right.get() : node->left.get());
        if (count != NO_VALUE)
            return count;
    }
    return std::max(Of(node->left.get(), text), Of(node->right.get(), text));
}

double CLookBack::OfCall(const CNodeElementDataBase& call, Text& text) {
    const CFunctionDef& function = *call.function;
    double most = 0;
    for (const CNodePtr& arg : call.args)
        most = std::max(most, Of(arg.get(), text));
    // The minute chart has all days that REFCR can speak of there: it is no reason to begin each of them anew.
    if (text.period == PERIOD_MINUTE_POINTS && std::string_view(function.name) == "REFCR")
        return most;
    if (function.HasCategory(CATEGORY_FROM_FIRST))
        return ALL;
    if (function.HasCategory(CATEGORY_SMOOTHING))
        return most + text.SettledAfter(call);
    const double length = function.HasCategory(CATEGORY_WINDOW) ? text.LengthOf(call) : NO_VALUE;
    if (length == NO_VALUE)
        return most;
    if (length < 1)
        return function.HasCategory(CATEGORY_ZERO_IS_ALL) ? ALL : most;
    return most + length - 1;
}

// A line of another period brings its own bars: of ours it needs none.
double CLookBack::OfReference(const CNodeElementDataBase& reference, short present) {
    const std::optional<short> period = PeriodOfReference(reference.args[1]->element.text, present);
    if (!period)
        return 0;
    std::vector<double> values;
    for (size_t i = 2; i < reference.args.size(); ++i)
        values.push_back(reference.args[i]->element.value);
    if (m_references.size() >= MAX_REFERENCES)
        return 0;
    const auto [known, isNew] = m_references.try_emplace({reference.text, *period, values}, 0);
    double& reach = known->second;
    if (!isNew)
        return *period == present ? reach : 0;
    std::shared_ptr<CIndexFormula> formula;
    {
        const std::lock_guard lock(m_store);
        if (const CIndexFormula* found = m_store.FindReferred(reference.text, INDEX_TECHNICAL))
            formula = found->Clone();
    }
    if (!formula)
        return 0;
    formula->SetParamValues(values);
    Text text{formula->GetCompiled(), formula->GetParams(), *period, {}};
    reach = OfTable(text);
    return *period == present ? reach : 0;
}
