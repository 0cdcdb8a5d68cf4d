/*
 * Gives every node of a formula's trees a number such that equal subtrees get the same one, and
 * marks repeated calls with it. The map outlives a single tree, so calls in different lines are
 * matched too. It keeps pointers to nodes and must be cleared before those go away.
 */
#include "formula/compiler/RepeatedCalls.h"

#include <string_view>

#include "formula/model/FunctionDef.h"

namespace {

template <class Value>
void Append(std::string& key, const Value& value) {
    // Fixed-width raw bytes need no separator, but a type with padding could make equal values
    // differ.
    key.append(reinterpret_cast<const char*>(&value), sizeof value);
}

// Drawings and styles leave more than a series behind, and RAND gives something new each time.
bool CanShare(const COperateNodeElement& node) {
    const CFunctionDef* function = node.element.function;
    // The operation is checked first, so function is used only for calls.
    return node.op == OP_CALL && !node.element.args.empty() && !function->HasCategory(CATEGORY_DRAWING) &&
           std::string_view(function->name) != "RAND";
}

}  // namespace

int CRepeatedCalls::Number(COperateNodeElement& node) {
    std::string key;
    Append(key, node.op);
    Append(key, node.element.value);
    // Zero stands for a missing child, as real numbers start at 1.
    Append(key, node.left ? Number(*node.left) : 0);
    Append(key, node.right ? Number(*node.right) : 0);
    for (const CNodePtr& arg : node.element.args)
        Append(key, Number(*arg));
    key += node.element.text.Str();

    // Taken after the children are numbered, since they enlarge the map. For LLV(LOW,9) LOW gets
    // 1, 9 gets 2 and the call 3; a second LLV(LOW,9) finds the same keys, and both calls are
    // marked 3.
    const int next = static_cast<int>(m_seen.size()) + 1;
    const auto [found, isNew] = m_seen.try_emplace(key, Seen{next, &node});
    const Seen& seen = found->second;
    if (!isNew && CanShare(node)) {
        seen.first->repeated = seen.number;
        node.repeated = seen.number;
    }
    return seen.number;
}
