/*
 * Evaluates the function calls of an expression. Call checks the name and the number of arguments
 * against a table, evaluates the arguments from left to right and picks a branch by name.
 * Functions that need only their arguments come first and work without a current element; the
 * others read the element in m_context, which a predicate may have set.
 */
#include <cmath>
#include <cstdlib>

#include "config/xpath/Processor.h"

namespace TinyXPath {
namespace {

using Values = std::vector<xpath_value>;

struct Signature {
    const char* name;
    size_t least;
    size_t most;
};

// The branches index their arguments without a check and rely on these counts. A name added here
// with arguments but without a branch would reach TextCall and be joined like concat.
constexpr Signature functions[] = {
    {"ceiling", 1, 1},       {"concat", 1, SIZE_MAX},
    {"contains", 2, 2},      {"count", 1, SIZE_MAX},
    {"false", 0, 0},         {"floor", 1, 1},
    {"last", 0, 0},          {"name", 0, 1},
    {"not", 1, 1},           {"normalize-space", 1, 1},
    {"position", 0, 0},      {"starts-with", 2, 2},
    {"string-length", 1, 1}, {"substring", 2, 3},
    {"sum", 1, 1},           {"text", 0, 0},
    {"translate", 3, 3},     {"true", 0, 0},
};

void CheckCall(const std::string& name, size_t count) {
    for (const Signature& known : functions) {
        if (name == known.name && count >= known.least && count <= known.most)
            return;
    }
    throw execution_error("an unknown function or a wrong number of arguments");
}

// Only a real is rounded: ceiling(2.1) is 3. A string or a node set gives 0, even one that reads
// as a number.
int Rounded(const xpath_value& value, double (*round)(double)) {
    if (value.is_number())
        return xpath_value(round(value.to_number())).to_integer();
    return value.is_string() || value.node_set() ? 0 : value.to_integer();
}

xpath_value Sum(const xpath_value& value) {
    if (!value.node_set())
        throw execution_error("only a node set has a sum");
    double sum = 0;
    // Both totals are kept because a point may turn up as late as the last entry: "1" and "2" give
    // the integer 3, "1" and "2.5" the real 3.5. An empty set gives the integer 0.
    int whole = 0;
    bool real = false;
    for (const auto& entry : *value.node_set()) {
        const std::string text = entry.value();
        real |= text.find('.') != std::string::npos;
        sum += std::atof(text.c_str());
        whole += std::atoi(text.c_str());
    }
    return real ? xpath_value(sum) : xpath_value(whole);
}

std::string NormalizeSpace(const std::string& text) {
    std::string out;
    for (char c : text) {
        // Only spaces and tabs count. A run adds one space, and none at the start, so at most one
        // is left to cut at the end: "  a   b " becomes "a b".
        if (c != ' ' && c != '\t')
            out += c;
        else if (!out.empty() && out.back() != ' ')
            out += ' ';
    }
    if (out.ends_with(' '))
        out.pop_back();
    return out;
}

std::string Substring(const Values& arguments) {
    const std::string text = arguments[0].to_string();
    const int start = arguments[1].to_integer();
    const int length = arguments.size() > 2 ? arguments[2].to_integer() : static_cast<int>(text.size());
    // Places start at 1, so substring("abcde", 2, 3) is "bcd". A negative length must not reach
    // substr, where it would turn into a huge size; a length past the end is cut by substr itself.
    if (start < 1 || start > static_cast<int>(text.size()) || length < 0)
        return "";
    return text.substr(start - 1, length);
}

std::string Translate(const std::string& text, const std::string& from, const std::string& to) {
    std::string out;
    for (char c : text) {
        // The first place in from decides when a character stands there twice. One without a
        // counterpart in to is dropped: translate("abc", "ab", "x") is "xc".
        const size_t place = from.find(c);
        if (place == std::string::npos)
            out += c;
        else if (place < to.size())
            out += to[place];
    }
    return out;
}

// Joins the direct text children only; texts inside child elements are left out.
std::string OwnTexts(const TiXmlElement* element) {
    std::string out;
    for (const TiXmlNode* child = element->FirstChild(); child; child = child->NextSibling()) {
        if (child->ToText())
            out += child->ValueStr();
    }
    return out;
}

}  // namespace

xpath_value xpath_processor::Call(const expression& what) {
    CheckCall(what.text, what.parts.size());
    Values arguments;
    for (const expression& part : what.parts)
        arguments.push_back(evaluate(part));
    const std::string& name = what.text;

    if (name == "true" || name == "false")
        return name == "true";
    if (name == "not")
        return !arguments[0].to_boolean();
    if (name == "ceiling")
        return Rounded(arguments[0], std::ceil);
    if (name == "floor")
        return Rounded(arguments[0], std::floor);
    // Further arguments are evaluated, but only the first is counted.
    if (name == "count")
        return arguments[0].node_set() ? static_cast<int>(arguments[0].node_set()->size()) : 0;
    if (name == "sum")
        return Sum(arguments[0]);
    if (name == "name" && arguments.size() == 1) {
        const xpath_node_set* set = arguments[0].node_set();
        return set && !set->empty() ? set->begin()->name() : std::string();
    }
    // The names held back here may come without arguments, and TextCall reads arguments[0] at
    // once.
    if (name != "last" && name != "position" && name != "name" && name != "text")
        return TextCall(name, arguments);

    if (!m_context.element)
        throw execution_error("a function without an element to look at");
    if (name == "last")
        return Last();
    if (name == "position")
        return Position();
    return name == "name" ? m_context.element->ValueStr() : OwnTexts(m_context.element);
}

// Texts are taken byte by byte.
xpath_value xpath_processor::TextCall(const std::string& name, const Values& arguments) {
    const std::string text = arguments[0].to_string();
    if (name == "contains")
        return text.find(arguments[1].to_string()) != std::string::npos;
    if (name == "starts-with")
        return text.starts_with(arguments[1].to_string());
    if (name == "string-length")
        return static_cast<int>(text.size());
    if (name == "normalize-space")
        return NormalizeSpace(text);
    if (name == "substring")
        return Substring(arguments);
    if (name == "translate")
        return Translate(text, arguments[1].to_string(), arguments[2].to_string());
    // Only concat is left at this point.
    std::string joined;
    for (const xpath_value& argument : arguments)
        joined += argument.to_string();
    return joined;
}

}  // namespace TinyXPath
