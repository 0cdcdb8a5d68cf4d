#pragma once

#include <limits>
#include <memory>
#include <vector>

#include "platform/text/CString.h"

struct CFunctionDef;
struct COperateNodeElement;

// A bar or a number that is not there.
inline constexpr double NO_VALUE = std::numeric_limits<double>::max();

using CNodePtr = std::unique_ptr<COperateNodeElement>;
using CNodeArgs = std::vector<CNodePtr>;

// What a node of a formula's tree does.
enum FormulaOperation {
    OP_NUMBER = 1,
    OP_NEW_NAME = 2,  // left of ":" and ":="; never part of a finished tree
    OP_VARIABLE = 3,
    OP_PARAMETER = 4,
    OP_CALL = 5,
    OP_STYLE = 6,  // a line style or a colour
    OP_STRING = 7,
    OP_NOT = 8,  // operand at the right
    OP_POWER = 9,
    OP_MULTIPLY = 10,
    OP_DIVIDE = 11,
    OP_ADD = 12,
    OP_SUBTRACT = 13,
    OP_ABSOLUTE = 14,  // operand at the left
    OP_LESS = 15,
    OP_GREATER = 16,
    OP_EQUAL = 17,
    OP_LESS_EQUAL = 18,
    OP_GREATER_EQUAL = 19,
    OP_NOT_EQUAL = 20,
    OP_AND = 21,
    OP_OR = 22,
    OP_COMMA = 25,      // a value or an inner comma at the left, a style at the right
    OP_REFERENCE = 27,  // a line of another formula
};

// What a leaf or a call carries besides its operation.
struct CNodeElementDataBase {
    double value = NO_VALUE;                 // of a number
    CString text;                            // of a name, a string, a referenced formula
    const CFunctionDef* function = nullptr;  // of a call or a style
    CNodeArgs args;                          // in the order of the source
};

// One node of a compiled expression. A finished tree never changes, so everybody who evaluates it shares it.
struct COperateNodeElement {
    explicit COperateNodeElement(int operation) : op(operation) {}

    CNodePtr left;
    CNodePtr right;
    int op = 0;
    int height = 1;    // of the tree below, this node included
    int repeated = 0;  // not 0: the formula holds the same call again, under the same number
    CNodeElementDataBase element;
};
