/*
 * Evaluates an expression tree against an XML tree, starting from one base node. evaluate calls
 * itself for operands, while Path carries a node set from step to step: it gathers the start
 * nodes, lets Step select from them and filters the result through the predicates. Predicates go
 * back into evaluate with m_context set to the element under test, and Position, Last and relative
 * paths depend on it. Errors travel as exceptions up to xpath_nodes, which turns them into an
 * empty result.
 */
#include "config/xpath/Processor.h"

#include <cmath>
#include <cstdlib>

#include "config/xpath/Axes.h"

namespace TinyXPath {
namespace {

// One matching entry is enough. A boolean is compared with whether the set holds anything, so an
// empty set equals false and no string or number.
bool SameAsSet(const xpath_node_set& set, const xpath_value& other) {
    if (other.is_boolean())
        return !set.empty() == other.to_boolean();
    for (const auto& entry : set) {
        const std::string value = entry.value();
        if (other.is_string() ? value == other.to_string() : std::atoi(value.c_str()) == other.to_integer())
            return true;
    }
    return false;
}

bool Same(const xpath_value& a, const xpath_value& b) {
    if (a.node_set() && b.node_set())
        throw execution_error("two node sets are not compared");
    if (a.node_set())
        return SameAsSet(*a.node_set(), b);
    if (b.node_set())
        return SameAsSet(*b.node_set(), a);
    // The order of the cases matters: a boolean on either side turns both into booleans, and text
    // is compared as text only when both sides are strings. Otherwise both become numbers.
    if (a.is_boolean() || b.is_boolean())
        return a.to_boolean() == b.to_boolean();
    if (a.is_string() && b.is_string())
        return a.to_string() == b.to_string();
    return a.to_number() == b.to_number();
}

template <class Number>
bool Ordered(token_kind op, Number a, Number b) {
    switch (op) {
        case less:
            return a < b;
        case less_equal:
            return a <= b;
        case greater:
            return a > b;
        default:
            return a >= b;
    }
}

int Remainder(int a, int b) {
    if (b == 0)
        throw execution_error("remainder of a division by zero");
    // The remainder by -1 is 0 for any number, and computing it for the smallest int would
    // overflow.
    return b == -1 ? 0 : a % b;
}

xpath_value Compute(token_kind op, const xpath_value& a, const xpath_value& b) {
    if (op == op_div) {
        if (std::abs(b.to_number()) < 1e-6)
            throw execution_error("division by zero");
        // Division gives a real even for two integers: 6 div 4 is 1.5.
        return a.to_number() / b.to_number();
    }
    const bool real = a.is_number() || b.is_number();
    if (op == op_mod) {
        const int rest = Remainder(a.to_integer(), b.to_integer());
        return real ? xpath_value(static_cast<double>(rest)) : xpath_value(rest);
    }
    const double exact = op == plus    ? a.to_number() + b.to_number()
                         : op == minus ? a.to_number() - b.to_number()
                                       : a.to_number() * b.to_number();
    if (real)
        return exact;
    // Unsigned arithmetic wraps where signed overflow would be undefined: 2147483647 + 1 becomes
    // -2147483648.
    const auto left = static_cast<unsigned>(a.to_integer()), right = static_cast<unsigned>(b.to_integer());
    return static_cast<int>(op == plus ? left + right : op == minus ? left - right : left * right);
}

}  // namespace

xpath_processor::xpath_processor(const TiXmlNode* base) : m_base(base) {
    // The parent is needed because absolute paths start there.
    if (!base || !base->Parent())
        throw execution_error("the base node has no parent");
    // Null when the base is not an element. Relative paths then start from an empty set, and
    // functions that need an element throw.
    m_context.element = base->ToElement();
}

xpath_value xpath_processor::evaluate(const expression& what) {
    switch (what.kind) {
        case expression::text_value:
            return what.text;
        case expression::number_value:
            // The point decides the type: "2.0" is a real, "2" an integer.
            if (what.text.find('.') != std::string::npos)
                return std::atof(what.text.c_str());
            return std::atoi(what.text.c_str());
        case expression::negation: {
            const xpath_value value = evaluate(what.parts[0]);
            return value.is_number() ? xpath_value(-value.to_number()) : xpath_value(-value.to_integer());
        }
        case expression::operation:
            return Operation(what);
        case expression::call:
            return Call(what);
        case expression::relative_path:
        case expression::absolute_path:
            return {Path(what), m_base};
        default:
            throw execution_error("an expression that is not evaluated");
    }
}

xpath_value xpath_processor::Operation(const expression& what) {
    // Both sides are evaluated, the right one first, even if one would settle the result. An error
    // on either side therefore fails the whole: "1 or 1 div 0" throws.
    const xpath_value right = evaluate(what.parts[1]);
    const xpath_value left = evaluate(what.parts[0]);
    switch (what.op) {
        case op_or:
            return left.to_boolean() || right.to_boolean();
        case op_and:
            return left.to_boolean() && right.to_boolean();
        case equal:
            return Same(left, right);
        case not_equal:
            // A plain negation: for a set with the texts "1" and "2", != "1" is false, and for an
            // empty set it is true.
            return !Same(left, right);
        case bar: {
            if (!right.node_set())
                throw execution_error("a union needs node sets");
            xpath_node_set all = *right.node_set();
            // Only the right side has to be a node set; a left side of another type adds nothing.
            if (left.node_set())
                all.add(*left.node_set());
            return {std::move(all), m_base};
        }
        case less:
        case less_equal:
        case greater:
        case greater_equal:
            // One real makes both sides real, so 2 < 2.5 is not decided on integers.
            return left.is_number() || right.is_number() ? Ordered(what.op, left.to_number(), right.to_number())
                                                         : Ordered(what.op, left.to_integer(), right.to_integer());
        default:
            return Compute(what.op, left, right);
    }
}

xpath_node_set xpath_processor::Path(const expression& what) {
    if (what.steps.empty())
        throw execution_error("a path without a step");
    xpath_node_set found;
    if (what.kind == expression::absolute_path)
        found.add(m_base->Parent());
    else if (m_context.element)
        found.add(m_context.element);

    for (const step& next : what.steps) {
        std::vector<const TiXmlNode*> from;  // a node may stand here twice
        for (const auto& entry : found) {
            const bool top = entry.node == m_base->Parent();
            // add_tree already includes the node it starts from, so that node is pushed here only
            // when no tree is added for it. The top is pushed as well, to make the base's siblings
            // reachable, but the tree added for it starts at the base. Attributes have no node and
            // lead nowhere.
            if (entry.node && (top || !next.anywhere_below))
                from.push_back(entry.node);
            if (entry.node && next.anywhere_below)
                add_tree(top ? m_base : entry.node, from);
        }
        found = Step(next, from);
    }
    return found;
}

xpath_node_set xpath_processor::Step(const step& what, const std::vector<const TiXmlNode*>& from) {
    xpath_node_set found;
    for (const TiXmlNode* node : from)
        select(what, node, m_base->Parent(), found);
    if (what.predicates.empty())
        return found;
    xpath_node_set passed;
    for (const auto& entry : found) {
        // Predicates can hold only for elements, so attributes and texts are dropped as soon as a
        // step has one.
        const TiXmlElement* element = entry.node ? entry.node->ToElement() : nullptr;
        if (element && Passes(element, what))
            passed.add(element);
    }
    return passed;
}

bool xpath_processor::Passes(const TiXmlElement* element, const step& what) {
    // Predicates nest, as in "a[b[1]]", so the outer element must be back in place before
    // evaluation goes on.
    const place outer = m_context;
    m_context = {element, what.test == step::named};
    bool passes = true;
    for (const expression& predicate : what.predicates) {
        const xpath_value value = evaluate(predicate);
        // A numeric predicate asks for a position: "a[2]" means the second. Every predicate is
        // evaluated, even after one has failed, and positions are not renumbered between them.
        passes &= value.is_integer() || value.is_number() ? value.to_integer() == Position() : value.to_boolean();
    }
    m_context = outer;
    return passes;
}

// Counts among the siblings in the document, not in the selected set. With children a, b, a,
// "a[2]" finds the third child and "*[2]" finds b. Without a parent the result is -1.
int xpath_processor::Position() const {
    const TiXmlNode* parent = m_context.element->Parent();
    int position = 0;
    for (const TiXmlElement* at = parent ? parent->FirstChildElement() : nullptr; at; at = at->NextSiblingElement()) {
        if (!m_context.named || at->ValueStr() == m_context.element->ValueStr())
            ++position;
        if (at == m_context.element)
            return position;
    }
    return -1;
}

int xpath_processor::Last() const {
    int count = 0;
    const TiXmlNode* parent = m_context.element->Parent();
    for (const TiXmlElement* at = parent ? parent->FirstChildElement() : nullptr; at; at = at->NextSiblingElement())
        ++count;
    return count;
}

xpath_node_set xpath_nodes(const TiXmlNode* base, const char* text) {
    if (!base || !text)
        return {};
    try {
        // The processor lives for this one evaluation, so no context carries over to the next
        // call.
        const xpath_value value = xpath_processor(base).evaluate(decode(text));
        return value.node_set() ? *value.node_set() : xpath_node_set();
    } catch (const std::exception&) {
        return {};
    }
}

const TiXmlNode* xpath_first_node(const TiXmlNode* base, const char* text) {
    const xpath_node_set found = xpath_nodes(base, text);
    return found.empty() ? nullptr : found.begin()->node;
}

}  // namespace TinyXPath
