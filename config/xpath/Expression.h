#pragma once

#include <stdexcept>
#include <string>
#include <vector>

#include "config/xpath/Tokens.h"

namespace TinyXPath {

struct syntax_error : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Too many attempts: the expression is too long or too deep.
struct syntax_overflow : std::exception {};

struct expression;

struct step {
    enum test_kind { named, any_name, any_node, text_nodes, comments, instructions, self, parent };

    bool anywhere_below = false;  // "//" stands before it
    token_kind axis = axis_child;
    test_kind test = named;
    std::string name;
    std::vector<expression> predicates;
};

struct expression {
    enum form { text_value, number_value, negation, operation, call, relative_path, absolute_path, unsupported };

    form kind = unsupported;
    token_kind op = end_of_text;  // of an operation
    std::string text;             // value, or name of the function called
    std::vector<expression> parts;
    std::vector<step> steps;
};

// The longest expression at the start of the text; what follows it is ignored. Differs from XPath 1.0 in some ways
// that settings paths rely on:
// - "and", "=", "<" and "*" (with their kin) take one operator each, so a predicate holds at most one "and";
// - a predicate that cannot be read is left out, and so is all that follows it.
expression decode(const char* text);

}  // namespace TinyXPath
