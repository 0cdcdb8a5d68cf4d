#include "config/xpath/Axes.h"

#include "config/xpath/Processor.h"

namespace TinyXPath {
namespace {

class selection {
public:
    selection(const step& what, const TiXmlNode* top, xpath_node_set& out) : m_step(what), m_top(top), m_out(out) {}

    void From(const TiXmlNode* node);

private:
    bool Fits(const std::string& name) const { return m_step.test == step::any_name || m_step.name == name; }
    void Add(const TiXmlElement* element) {
        if (element && Fits(element->ValueStr()))
            m_out.add(element);
    }
    void AddChildren(const TiXmlNode* node) {
        for (const TiXmlElement* child = node->FirstChildElement(); child; child = child->NextSiblingElement())
            Add(child);
    }
    void AddBelow(const TiXmlNode* node) {
        for (const TiXmlElement* child = node->FirstChildElement(); child; child = child->NextSiblingElement()) {
            Add(child);
            AddBelow(child);
        }
    }
    void AddAncestors(const TiXmlNode* node) {
        for (node = node->Parent(); node && node != m_top; node = node->Parent())
            Add(node->ToElement());
    }
    void AddAttributes(const TiXmlElement* element) {
        for (const TiXmlAttribute* at = element ? element->FirstAttribute() : nullptr; at; at = at->Next()) {
            if (Fits(at->Name()))
                m_out.add(at);
        }
    }
    void AddLater(const TiXmlNode* node, bool withChildren) {
        for (const TiXmlElement* next = node->NextSiblingElement(); next; next = next->NextSiblingElement()) {
            Add(next);
            if (withChildren)
                AddChildren(next);
        }
    }
    void AddEarlier(const TiXmlNode* node, bool withChildren) {
        for (node = node->PreviousSibling(); node; node = node->PreviousSibling()) {
            Add(node->ToElement());
            if (withChildren)
                AddChildren(node);
        }
    }

    const step& m_step;
    const TiXmlNode* m_top;
    xpath_node_set& m_out;
};

void selection::From(const TiXmlNode* node) {
    const TiXmlElement* element = node->ToElement();
    switch (m_step.axis) {
        case axis_child:
            AddChildren(node);
            break;
        case axis_attribute:
            AddAttributes(element);
            break;
        case axis_parent:
            if (node->Parent() && Fits(node->Parent()->ValueStr()))
                m_out.add(node->Parent());
            break;
        case axis_ancestor_or_self:
            Add(element);
            [[fallthrough]];
        case axis_ancestor:
            AddAncestors(node);
            break;
        case axis_descendant_or_self:
            Add(element);
            [[fallthrough]];
        case axis_descendant:
            if (element)
                AddBelow(element);
            break;
        case axis_following:
            for (; node && node->ToElement(); node = node->Parent())
                AddLater(node, true);
            break;
        case axis_following_sibling:
            AddLater(node, false);
            break;
        case axis_preceding:
            AddEarlier(node, true);
            break;
        case axis_preceding_sibling:
            AddEarlier(node, false);
            break;
        case axis_self:
            Add(element);
            break;
        default:
            throw execution_error("an axis that is not evaluated");
    }
}

void AddNodes(const step& what, const TiXmlNode* from, xpath_node_set& out) {
    for (const TiXmlNode* child = from->FirstChild(); child; child = child->NextSibling()) {
        if (what.test == step::any_node || (what.test == step::text_nodes && child->ToText()) ||
            (what.test == step::comments && child->ToComment()) ||
            (what.test == step::instructions && child->ToUnknown()))
            out.add(child);
    }
}

}  // namespace

void select(const step& what, const TiXmlNode* from, const TiXmlNode* top, xpath_node_set& out) {
    if (what.test == step::self)
        out.add(from);
    else if (what.test == step::parent && from->Parent())
        out.add(from->Parent());
    else if (what.test == step::named || what.test == step::any_name)
        selection(what, top, out).From(from);
    else if (what.test != step::parent)
        AddNodes(what, from, out);
}

void add_tree(const TiXmlNode* node, std::vector<const TiXmlNode*>& out) {
    out.push_back(node);
    for (const TiXmlNode* child = node->FirstChild(); child; child = child->NextSibling()) {
        if (child == node->FirstChild() || child->ToElement())
            add_tree(child, out);
    }
}

}  // namespace TinyXPath
