/*
 * Turns an XPath value of one kind into another by trying the alternatives of the variant in turn;
 * what is left after the four scalars must be a node set. The conversions to numbers fall back on
 * to_string for texts and node sets, so a node set counts as the text of its first entry in
 * document order. That order comes from walking the tree below the base node, not from the order
 * of adding.
 */
#include "config/xpath/Value.h"

#include <cmath>
#include <cstdlib>

#include "platform/text/Format.h"

namespace TinyXPath {
namespace {

// Six decimals without the zeros at their end: 2.5, 3, -1.25.
std::string FormatNumber(double value) {
    // 100 becomes 100.000000, then "100." and at last 100: the point stops the erasing before it
    // reaches the zeros of the whole part.
    std::string text = text::FormatText("%f", {value});
    text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.'))
        text.pop_back();
    return text;
}

// Attributes stand behind their element and before its children.
bool FindFirst(const TiXmlNode* node, const std::unordered_set<const void*>& wanted, xpath_node_set::entry& found) {
    if (wanted.contains(node)) {
        found = {node, nullptr};
        return true;
    }
    if (const TiXmlElement* element = node->ToElement()) {
        for (const TiXmlAttribute* at = element->FirstAttribute(); at; at = at->Next()) {
            if (wanted.contains(at)) {
                found = {nullptr, at};
                return true;
            }
        }
    }
    for (const TiXmlNode* child = node->FirstChild(); child; child = child->NextSibling()) {
        if (FindFirst(child, wanted, found))
            return true;
    }
    return false;
}

}  // namespace

void xpath_node_set::add(const xpath_node_set& other) {
    for (const entry& item : other)
        item.node ? add(item.node) : add(item.attribute);
}

xpath_node_set::entry xpath_node_set::first_in_document(const TiXmlNode* root) const {
    // The set must not be empty, which to_string checks beforehand. If the walk meets none of the
    // entries below `root`, the one added first stays.
    entry found = m_entries.front();
    if (m_entries.size() > 1)
        FindFirst(root, m_seen, found);
    return found;
}

bool xpath_value::to_boolean() const {
    if (auto* value = std::get_if<bool>(&m_value))
        return *value;
    if (auto* text = std::get_if<std::string>(&m_value))
        return !text->empty();
    if (auto* value = std::get_if<int>(&m_value))
        return *value != 0;
    // NaN is unequal to 0, so it needs its own test to count as false.
    if (auto* value = std::get_if<double>(&m_value))
        return *value != 0 && !std::isnan(*value);
    return !node_set()->empty();
}

std::string xpath_value::to_string() const {
    if (auto* value = std::get_if<bool>(&m_value))
        return *value ? "true" : "false";
    if (auto* text = std::get_if<std::string>(&m_value))
        return *text;
    if (auto* value = std::get_if<int>(&m_value))
        return std::to_string(*value);
    if (auto* value = std::get_if<double>(&m_value))
        return FormatNumber(*value);
    return node_set()->empty() ? "" : node_set()->first_in_document(m_base).value();
}

int xpath_value::to_integer() const {
    if (is_boolean() || is_integer())
        return static_cast<int>(to_number());
    // Casting a double outside the range of int is undefined. NaN fails the comparison as well and
    // gives 0; 2.9 gives 2.
    if (auto* value = std::get_if<double>(&m_value))
        return std::abs(*value) < 2147483648.0 ? static_cast<int>(*value) : 0;
    return std::atoi(to_string().c_str());
}

double xpath_value::to_number() const {
    if (auto* value = std::get_if<bool>(&m_value))
        return *value;
    if (auto* value = std::get_if<int>(&m_value))
        return *value;
    if (auto* value = std::get_if<double>(&m_value))
        return *value;
    return std::atof(to_string().c_str());
}

}  // namespace TinyXPath
