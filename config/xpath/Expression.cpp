/*
 * Turns the text of an expression into a tree by recursive descent over a token list. Each binary
 * level calls the next tighter one for its operands, from "or" down to unions and paths;
 * predicates and arguments lead back to the loosest level. The readers share one position, and a
 * failed reader leaves it where reading stopped, so a caller that wants to try another reading
 * must put it back itself. Forms that are read but cannot be evaluated become expressions of the
 * unsupported kind.
 */
#include "config/xpath/Expression.h"

#include <initializer_list>
#include <optional>

namespace TinyXPath {
namespace {

// Levels that merely pass through count too: a lone name costs 11 attempts from Expr down to Step.
// The limit also bounds how deep the readers, and the tree they build, can nest.
constexpr int most_attempts = 2000;  // settings paths need fewer than a hundred

using maybe = std::optional<expression>;

class token_syntax_decoder {
public:
    explicit token_syntax_decoder(std::vector<token> tokens) : m_tokens(std::move(tokens)) {}

    maybe Expr();

private:
    using level = maybe (token_syntax_decoder::*)();

    // Takes any number of operators and groups from the left: "5 - 2 - 1" becomes (5 - 2) - 1.
    maybe Chain(level operand, std::initializer_list<token_kind> operators);
    maybe Pair(level operand, std::initializer_list<token_kind> operators);
    maybe AndExpr() { return Pair(&token_syntax_decoder::EqualityExpr, {op_and}); }
    maybe EqualityExpr() { return Pair(&token_syntax_decoder::RelationalExpr, {equal, not_equal}); }
    maybe RelationalExpr() {
        return Pair(&token_syntax_decoder::AdditiveExpr, {less, less_equal, greater, greater_equal});
    }
    maybe AdditiveExpr() { return Chain(&token_syntax_decoder::MultiplicativeExpr, {plus, minus}); }
    // A star is a multiplication only here, after an operand; where an operand is due, NodeTest
    // reads the same token as a wildcard.
    maybe MultiplicativeExpr() { return Pair(&token_syntax_decoder::UnaryExpr, {star, op_div, op_mod}); }
    maybe UnaryExpr();
    maybe UnionExpr();
    maybe PathExpr();
    maybe FilterExpr();
    maybe FunctionCall();
    maybe LocationPath();
    bool Steps(std::vector<step>& steps, bool anywhereBelow);
    std::optional<step> Step();
    bool Axis(step& out);
    bool NodeTest(step& out);
    maybe Predicate();

    token_kind Kind(size_t ahead = 0) const {
        const size_t place = m_at + ahead;
        return place < m_tokens.size() ? m_tokens[place].kind : end_of_text;
    }
    bool Take(token_kind kind) {
        if (Kind() != kind)
            return false;
        ++m_at;
        return true;
    }
    bool AtOperator(std::initializer_list<token_kind> operators) const;
    void CountAttempt() {
        if (++m_attempts > most_attempts)
            throw syntax_overflow();
    }

    std::vector<token> m_tokens;
    size_t m_at = 0;
    size_t m_dropped = SIZE_MAX;  // where an unreadable predicate stopped: no operator may go on from there
    int m_attempts = 0;
};

bool token_syntax_decoder::AtOperator(std::initializer_list<token_kind> operators) const {
    // Predicate does not put the position back when it fails. In "a[b and c and d]" it stops at
    // the second "and", which the outer AndExpr would otherwise take as its own operator. With
    // this check only "a" is read.
    if (m_at == m_dropped)
        return false;
    for (token_kind kind : operators) {
        if (Kind() == kind)
            return true;
    }
    return false;
}

// The evaluation relies on this order: left in parts[0], right in parts[1].
expression Operation(token_kind op, expression left, expression right) {
    expression out;
    out.kind = expression::operation;
    out.op = op;
    out.parts.push_back(std::move(left));
    out.parts.push_back(std::move(right));
    return out;
}

// An operator without its right side spoils the whole expression.
maybe token_syntax_decoder::Chain(level operand, std::initializer_list<token_kind> operators) {
    CountAttempt();
    maybe left = (this->*operand)();
    while (left && AtOperator(operators)) {
        const token_kind op = m_tokens[m_at++].kind;
        maybe right = (this->*operand)();
        if (!right)
            return {};
        left = Operation(op, std::move(*left), std::move(*right));
    }
    return left;
}

// Leaves a second operator of its level in the list: "2 * 3 * 4" is read as 2 * 3.
maybe token_syntax_decoder::Pair(level operand, std::initializer_list<token_kind> operators) {
    CountAttempt();
    maybe left = (this->*operand)();
    if (!left || !AtOperator(operators))
        return left;
    const token_kind op = m_tokens[m_at++].kind;
    maybe right = (this->*operand)();
    if (!right)
        return {};
    return Operation(op, std::move(*left), std::move(*right));
}

maybe token_syntax_decoder::Expr() {
    return Chain(&token_syntax_decoder::AndExpr, {op_or});
}

maybe token_syntax_decoder::UnaryExpr() {
    CountAttempt();
    if (!Take(minus))
        return UnionExpr();
    // The operand is another unary expression, so "--5" nests two negations, and a minus covers a
    // whole union.
    maybe value = UnaryExpr();
    if (!value)
        return {};
    expression out;
    out.kind = expression::negation;
    out.parts.push_back(std::move(*value));
    return out;
}

maybe token_syntax_decoder::UnionExpr() {
    CountAttempt();
    maybe left = PathExpr();
    if (!left || !AtOperator({bar}))
        return left;
    ++m_at;
    // Groups from the right: "a | b | c" becomes a | (b | c).
    maybe right = UnionExpr();
    if (!right)
        return {};
    return Operation(bar, std::move(*left), std::move(*right));
}

maybe token_syntax_decoder::PathExpr() {
    const size_t start = m_at;
    // Calls are tried before paths, so a leading "text()" is a function call, while in "a/text()"
    // it is a node test.
    maybe filter = FilterExpr();
    if (!filter) {
        // FilterExpr may have taken tokens before failing: for a plain element name, FunctionCall
        // has already taken the name when it misses the parenthesis.
        m_at = start;
        return LocationPath();
    }
    if (Kind() != slash && Kind() != double_slash)
        return filter;
    // These steps are read only to get past them, so that outer levels can go on; the result is
    // unsupported and evaluate throws on it.
    std::vector<step> steps;
    const bool anywhere = m_tokens[m_at++].kind == double_slash;
    if (!Steps(steps, anywhere))
        return {};
    return expression{};
}

maybe token_syntax_decoder::FilterExpr() {
    CountAttempt();
    expression out;
    if (Kind() == literal || Kind() == number) {
        out.kind = Kind() == literal ? expression::text_value : expression::number_value;
        out.text = m_tokens[m_at++].text;
    } else if (Take(open_paren)) {
        maybe inner = Expr();
        if (!inner || !Take(close_paren))
            return {};
        out = std::move(*inner);
    } else if (Take(dollar)) {
        // The variable's name is not kept, and out stays unsupported.
        if (!Take(ncname))
            return {};
        if (Kind() == colon && Kind(1) == ncname)
            m_at += 2;
    } else {
        maybe call = FunctionCall();
        if (!call)
            return {};
        out = std::move(*call);
    }
    if (Kind() == open_bracket && Predicate())
        return expression{};
    return out;
}

maybe token_syntax_decoder::FunctionCall() {
    expression out;
    out.kind = expression::call;
    // Type tokens count as function names because lex marks "text" before a parenthesis as one.
    // The range check needs them to stand together in token_kind.
    if (Kind() != ncname && (Kind() < type_processing_instruction || Kind() > type_text))
        return {};
    out.text = m_tokens[m_at++].text;
    if (Kind() == colon && Kind(1) == ncname) {
        out.text += ":" + m_tokens[m_at + 1].text;
        m_at += 2;
    }
    if (!Take(open_paren))
        return {};
    if (Take(close_paren))
        return out;
    do {
        maybe argument = Expr();
        if (!argument)
            return {};
        out.parts.push_back(std::move(*argument));
    } while (Take(comma));
    if (!Take(close_paren))
        return {};
    return out;
}

maybe token_syntax_decoder::LocationPath() {
    CountAttempt();
    expression out;
    out.kind = expression::relative_path;
    if (Take(double_slash)) {
        out.kind = expression::absolute_path;
        if (!Steps(out.steps, true))
            return {};
    } else if (Take(slash)) {
        out.kind = expression::absolute_path;
        const size_t start = m_at;
        if (!Steps(out.steps, false)) {  // "/" alone
            // Steps keeps what it added before it failed, so the list must be emptied. Evaluating
            // a path without steps throws.
            out.steps.clear();
            m_at = start;
        }
    } else if (!Steps(out.steps, false)) {
        return {};
    }
    return out;
}

// The flag describes the separator before the first step; each later step gets it from the
// separator just taken. A separator with no readable step behind it makes the whole list fail.
bool token_syntax_decoder::Steps(std::vector<step>& steps, bool anywhereBelow) {
    while (true) {
        std::optional<step> next = Step();
        if (!next)
            return false;
        next->anywhere_below = anywhereBelow;
        steps.push_back(std::move(*next));
        if (m_at == m_dropped || (Kind() != slash && Kind() != double_slash))
            return true;
        anywhereBelow = m_tokens[m_at++].kind == double_slash;
    }
}

std::optional<step> token_syntax_decoder::Step() {
    CountAttempt();
    step out;
    // Both short forms return before predicates are looked for, so a bracket after them stays
    // unread.
    if (Take(dot)) {
        out.test = step::self;
        return out;
    }
    if (Take(double_dot)) {
        out.test = step::parent;
        return out;
    }
    if (!Axis(out) || !NodeTest(out))
        return {};
    while (Kind() == open_bracket) {
        maybe predicate = Predicate();
        if (!predicate) {
            // The step itself remains valid. The mark makes Steps and AtOperator stop here.
            m_dropped = m_at;
            break;
        }
        out.predicates.push_back(std::move(*predicate));
    }
    return out;
}

bool token_syntax_decoder::Axis(step& out) {
    if (Take(at)) {
        out.axis = axis_attribute;
        return true;
    }
    // Without an axis the step keeps its default, child. The range check needs the axis kinds to
    // stand together in token_kind, and an axis name without "::" fails the step.
    if (Kind() < axis_ancestor || Kind() > axis_self)
        return true;
    out.axis = m_tokens[m_at++].kind;
    return Take(axis_mark);
}

bool token_syntax_decoder::NodeTest(step& out) {
    if (Kind() >= type_processing_instruction && Kind() <= type_text) {
        switch (m_tokens[m_at++].kind) {
            case type_comment:
                out.test = step::comments;
                break;
            case type_node:
                out.test = step::any_node;
                break;
            case type_text:
                out.test = step::text_nodes;
                break;
            default:
                out.test = step::instructions;
        }
        if (!Take(open_paren))
            return false;
        // The literal is optional and is not kept, so it does not narrow the test.
        if (out.test == step::instructions)
            Take(literal);
        return Take(close_paren);
    }
    if (Take(star)) {
        out.test = step::any_name;
        return true;
    }
    if (Kind() != ncname)
        return false;
    out.name = m_tokens[m_at++].text;
    if (Kind() == colon && (Kind(1) == ncname || Kind(1) == star)) {
        out.name += ":" + (Kind(1) == star ? "*" : m_tokens[m_at + 1].text);
        m_at += 2;
    }
    return true;
}

maybe token_syntax_decoder::Predicate() {
    Take(open_bracket);
    maybe inner = Expr();
    if (!inner || !Take(close_bracket))
        return {};
    return inner;
}

}  // namespace

// The text must not be null. An expression that uses up its attempts ends in syntax_overflow,
// which is not a syntax_error, so catching the latter alone misses it.
expression decode(const char* text) {
    token_syntax_decoder decoder(lex(text));
    maybe out = decoder.Expr();
    if (!out)
        throw syntax_error("main level");
    return std::move(*out);
}

}  // namespace TinyXPath
