#pragma once

#include "config/xpath/Expression.h"
#include "config/xpath/Value.h"

namespace TinyXPath {

// Adds what the step's axis and test select from one node. `top` is never selected by looking upwards.
void select(const step& what, const TiXmlNode* from, const TiXmlNode* top, xpath_node_set& out);

// The node and the elements below it. Texts and comments count only as first child.
void add_tree(const TiXmlNode* node, std::vector<const TiXmlNode*>& out);

}  // namespace TinyXPath
