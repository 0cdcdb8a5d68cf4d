#pragma once

#include <string>
#include <unordered_map>

#include "formula/model/OperateNode.h"

// Finds calls that a formula makes more than once with the same arguments, such as the two LLV(LOW,9) of a stochastic
// line, so that they are calculated once. Variables keep their value for the whole formula, so they compare by name.
class CRepeatedCalls {
public:
    // To be called for every tree of a formula; the nodes must stay where they are.
    void Add(COperateNodeElement& tree) { Number(tree); }
    void Clear() { *this = {}; }

private:
    struct Seen {
        int number;
        COperateNodeElement* first;
    };
    int Number(COperateNodeElement& node);  // equal trees have equal numbers

    std::unordered_map<std::string, Seen> m_seen;
};
