/*
 * Follows a line through its variables and its references to other formulas until one leads to a
 * formula or line that is gone. The two methods call each other and lock the store anew at each
 * line, so its lock has to be recursive.
 */
#include "formula/engine/LostCalls.h"

#include <algorithm>

bool CLostCalls::AreIn(const CVariableTable& formula, const CVariableExpression* line) {
    const std::lock_guard lock(m_store);
    // A line met before counts as not lost; otherwise lines that name each other in a circle would
    // never end.
    return line && m_seen.insert(line).second && AreIn(formula, line->root.get());
}

bool CLostCalls::AreIn(const CVariableTable& formula, const COperateNodeElement* node) {
    if (!node)
        return false;
    if (node->op == OP_VARIABLE)
        return AreIn(formula, formula.Lookup(node->element.text));
    if (node->op == OP_REFERENCE) {
        const CIndexFormula* called = m_store.FindReferred(node->element.text, INDEX_TECHNICAL);
        const CVariableTable* lines = called ? called->GetCompiled().get() : nullptr;
        // A formula that is there but has no compiled table does not count as gone.
        if (!lines)
            return !called;
        const CVariableExpression* line = lines->FindCalled(node->element.args[0]->element.text);
        return !line || AreIn(*lines, line);
    }
    return AreIn(formula, node->left.get()) || AreIn(formula, node->right.get()) ||
           std::ranges::any_of(node->element.args, [&](const CNodePtr& arg) { return AreIn(formula, arg.get()); });
}
