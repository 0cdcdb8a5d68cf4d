#pragma once

#include <tinyxml.h>

#include <string>
#include <unordered_set>
#include <variant>
#include <vector>

namespace TinyXPath {

// Nodes and attributes in the order in which they were found, each once.
class xpath_node_set {
public:
    struct entry {
        const TiXmlNode* node = nullptr;  // null for an attribute
        const TiXmlAttribute* attribute = nullptr;

        std::string value() const { return node ? node->Value() : attribute->Value(); }
        std::string name() const { return node ? node->Value() : attribute->Name(); }
    };

    void add(const TiXmlNode* node) {
        if (m_seen.insert(node).second)
            m_entries.push_back({node, nullptr});
    }
    void add(const TiXmlAttribute* attribute) {
        if (m_seen.insert(attribute).second)
            m_entries.push_back({nullptr, attribute});
    }
    void add(const xpath_node_set& other);

    bool empty() const { return m_entries.empty(); }
    size_t size() const { return m_entries.size(); }
    auto begin() const { return m_entries.begin(); }
    auto end() const { return m_entries.end(); }

    // The entry that stands first in the document below `root`.
    entry first_in_document(const TiXmlNode* root) const;

private:
    std::vector<entry> m_entries;
    std::unordered_set<const void*> m_seen;
};

// A boolean, a GBK text, an integer, a number or a node set. The base node orders node sets.
class xpath_value {
public:
    xpath_value(bool value) : m_value(value) {}
    xpath_value(std::string value) : m_value(std::move(value)) {}
    xpath_value(int value) : m_value(value) {}
    xpath_value(double value) : m_value(value) {}
    xpath_value(xpath_node_set value, const TiXmlNode* base) : m_value(std::move(value)), m_base(base) {}

    bool is_boolean() const { return std::holds_alternative<bool>(m_value); }
    bool is_string() const { return std::holds_alternative<std::string>(m_value); }
    bool is_integer() const { return std::holds_alternative<int>(m_value); }
    bool is_number() const { return std::holds_alternative<double>(m_value); }
    const xpath_node_set* node_set() const { return std::get_if<xpath_node_set>(&m_value); }

    bool to_boolean() const;
    std::string to_string() const;
    int to_integer() const;
    double to_number() const;

private:
    std::variant<bool, std::string, int, double, xpath_node_set> m_value;
    const TiXmlNode* m_base = nullptr;
};

}  // namespace TinyXPath
