#pragma once

#include <string>
#include <vector>

namespace TinyXPath {

enum token_kind {
    end_of_text,
    unknown,
    slash,
    double_slash,
    at,
    dot,
    double_dot,
    colon,
    axis_mark,  // "::"
    dollar,
    open_paren,
    close_paren,
    open_bracket,
    close_bracket,
    comma,
    bar,
    star,
    plus,
    minus,
    equal,
    not_equal,
    less,
    less_equal,
    greater,
    greater_equal,
    ncname,
    number,
    literal,
    op_or,
    op_and,
    op_mod,
    op_div,
    axis_ancestor,
    axis_ancestor_or_self,
    axis_attribute,
    axis_child,
    axis_descendant,
    axis_descendant_or_self,
    axis_following,
    axis_following_sibling,
    axis_namespace,
    axis_parent,
    axis_preceding,
    axis_preceding_sibling,
    axis_self,
    type_processing_instruction,
    type_comment,
    type_node,
    type_text,
};

struct token {
    token_kind kind;
    std::string text;  // of names, numbers and literals (without their quotes)
};

// Never fails: what no expression may hold becomes an unknown token. Ends with end_of_text.
std::vector<token> lex(const char* text);

}  // namespace TinyXPath
