#pragma once

#include "config/xpath/Expression.h"
#include "config/xpath/Value.h"

namespace TinyXPath {

struct execution_error : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Evaluates expressions from one node. "//" searches the node's siblings and what lies below the node, no more.
class xpath_processor {
public:
    explicit xpath_processor(const TiXmlNode* base);  // throws when the node has no parent

    xpath_value evaluate(const expression& what);  // throws execution_error

private:
    struct place {  // the element that a predicate looks at
        const TiXmlElement* element = nullptr;
        bool named = false;  // places are counted among elements of its name
    };

    xpath_value Operation(const expression& what);
    xpath_value Call(const expression& what);
    xpath_value TextCall(const std::string& name, const std::vector<xpath_value>& arguments);
    xpath_node_set Path(const expression& what);
    xpath_node_set Step(const step& what, const std::vector<const TiXmlNode*>& from);
    bool Passes(const TiXmlElement* element, const step& what);
    int Position() const;
    int Last() const;

    const TiXmlNode* m_base;
    place m_context;
};

// What the expression selects; nothing for a value and for any error.
xpath_node_set xpath_nodes(const TiXmlNode* base, const char* text);

// The first of them; null when it is an attribute. Children of the base node's parent come first, then deeper ones,
// whatever their order in the document.
const TiXmlNode* xpath_first_node(const TiXmlNode* base, const char* text);

}  // namespace TinyXPath
