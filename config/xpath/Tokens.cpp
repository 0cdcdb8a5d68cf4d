/*
 * Cuts the text of an expression into tokens, byte by byte and in one pass. lex chooses a reader
 * by the first character; each reader moves the shared pointer past what it took, which keeps the
 * loop going forward. Names are checked against the keywords here, without regard to what stands
 * around them.
 */
#include "config/xpath/Tokens.h"

#include <cstring>
#include <string_view>

namespace TinyXPath {
namespace {

struct Word {
    std::string_view text;
    token_kind kind;
};

// Keywords wherever they stand, so elements of these names can never be found by name.
constexpr Word keywords[] = {
    {"or", op_or},
    {"and", op_and},
    {"mod", op_mod},
    {"div", op_div},
    {"ancestor", axis_ancestor},
    {"ancestor-or-self", axis_ancestor_or_self},
    {"attribute", axis_attribute},
    {"child", axis_child},
    {"descendant", axis_descendant},
    {"descendant-or-self", axis_descendant_or_self},
    {"following", axis_following},
    {"following-sibling", axis_following_sibling},
    {"namespace", axis_namespace},
    {"parent", axis_parent},
    {"preceding", axis_preceding},
    {"preceding-sibling", axis_preceding_sibling},
    {"self", axis_self},
    {"processing-instruction", type_processing_instruction},
    {"comment", type_comment},
    {"node", type_node},
};

constexpr Word signs[] = {
    // the longer ones first
    {"//", double_slash}, {"::", axis_mark},  {"!=", not_equal}, {"<=", less_equal},  {">=", greater_equal},
    {"/", slash},         {"@", at},          {"-", minus},      {":", colon},        {"$", dollar},
    {"(", open_paren},    {")", close_paren}, {"*", star},       {"+", plus},         {",", comma},
    {"<", less},          {">", greater},     {"=", equal},      {"[", open_bracket}, {"]", close_bracket},
    {"|", bar},
};

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

bool IsLetter(char c) {
    // Where char is signed, bytes from 0x80 up are negative, so the range checks need the unsigned
    // value.
    const auto byte = static_cast<unsigned char>(c);
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (byte >= 0xC0 && byte != 0xD7 && byte != 0xF7);
}

// Points and hyphens belong to names, so "a-b" is one name and a subtraction needs a space before
// the minus: "a - b".
bool GoesOnName(char c) {
    return IsDigit(c) || IsLetter(c) || c == '\xB7' || c == '.' || c == '-' || c == '_';
}

token ReadName(const char*& at) {
    const char* start = at;
    while (GoesOnName(*at))
        ++at;
    const std::string name(start, at);
    // Unlike the keywords, "text" is special only directly before a parenthesis, so elements of
    // that name can still be found.
    if (name == "text" && *at == '(')
        return {type_text, name};
    for (const Word& word : keywords) {
        if (word.text == name)
            return {word.kind, name};
    }
    return {ncname, name};
}

token ReadNumber(const char*& at) {
    const char* start = at;
    bool point = false;
    // A second point ends the number: "1.2.3" gives "1.2" and ".3".
    for (; IsDigit(*at) || (*at == '.' && !point); ++at)
        point |= *at == '.';
    return {number, std::string(start, at)};
}

token ReadSign(const char*& at) {
    if (*at == '.') {
        // In "..5" the second point belongs to the number, which leaves a single dot and ".5".
        const bool two = at[1] == '.' && !IsDigit(at[2]);
        at += two ? 2 : 1;
        return {two ? double_dot : dot, ""};
    }
    // The first match wins, so "//" must be tried before "/".
    for (const Word& sign : signs) {
        if (std::strncmp(at, sign.text.data(), sign.text.size()) == 0) {
            at += sign.text.size();
            return {sign.kind, ""};
        }
    }
    ++at;
    return {unknown, ""};
}

}  // namespace

std::vector<token> lex(const char* at) {
    std::vector<token> tokens;
    while (*at) {
        // strchr would also find the terminating zero, but the loop condition keeps it away from
        // here.
        if (std::strchr(" \t\r\n", *at)) {
            ++at;
        } else if (IsLetter(*at) || *at == '_') {
            tokens.push_back(ReadName(at));
        } else if (IsDigit(*at) || (*at == '.' && IsDigit(at[1]))) {
            tokens.push_back(ReadNumber(at));
        } else if (*at == '"' || *at == '\'') {
            const char* end = std::strchr(at + 1, *at);
            if (!end)
                break;  // an unfinished literal counts for nothing
            tokens.push_back({literal, std::string(at + 1, end)});
            at = end + 1;
        } else {
            tokens.push_back(ReadSign(at));
        }
    }
    tokens.push_back({end_of_text, ""});
    return tokens;
}

}  // namespace TinyXPath
