/*
 * Parses a formula's text into a CVariableTable of statements, each with an operator tree and
 * flags. Compile resets the state of the last run and then reads statement by statement. Each
 * level of the grammar asks the next tighter one for operands, and Join and Finish build the
 * nodes. While a statement is parsed, its names and calls gather in m_constant and m_lookAhead
 * whatever Register will turn into flags. Names are looked up in the table as it grows, so a
 * statement sees just those before it. The source has to be set before Compile, and Detach gives
 * the table away once.
 */
#include "formula/compiler/FormulaCompiler.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>

#include "formula/compiler/FunctionTable.h"
#include "formula/engine/PeriodCodes.h"

namespace {

// Trees are walked by functions that call themselves, so an imported text must not make them as deep as it likes.
constexpr int MAX_NESTING = 200;
// Nesting alone does not bound the height: 1+1+1 and so on runs in the loop of ParseBinary without
// nesting, yet each operator puts one more node on top of the tree.
constexpr int MAX_HEIGHT = 1000;

bool IsStyle(const CNodePtr& node) {
    return node->op == OP_STYLE;
}

// A tree that gives a number for each bar: no list, style or text outside the arguments of a call.
bool IsValueTree(const COperateNodeElement* node) {
    // An empty child counts as good because OP_NOT has no left and OP_ABSOLUTE no right one. The
    // arguments of a call are not looked at, since texts and styles may stand there.
    if (!node || node->op == OP_CALL)
        return true;
    if (node->op == OP_COMMA || node->op == OP_STYLE || node->op == OP_STRING)
        return false;
    return IsValueTree(node->left.get()) && IsValueTree(node->right.get());
}

// A value, perhaps with styles behind it.
bool IsOutputValue(const COperateNodeElement* node) {
    // X,S1,S2 with two styles is the tree ((X,S1),S2): the loop drops S2, then S1, and X is left
    // to be judged. A style alone is no value and fails.
    while (node->op == OP_COMMA && IsStyle(node->right))
        node = node->left.get();
    return IsValueTree(node);
}

// Lists lean to the left: the last item is the right child of the top.
void CollectArguments(CNodePtr list, CNodeArgs& args) {
    // For (A,B,C) the tree is ((A,B),C), so the loop gathers C and B, the line behind it adds A,
    // and the reversal restores A, B, C.
    while (list->op == OP_COMMA) {
        args.push_back(std::move(list->right));
        list = std::move(list->left);
    }
    args.push_back(std::move(list));
    // This turns round the whole vector, so it has to be empty on entry; items already in it would
    // end up behind the new ones.
    std::reverse(args.begin(), args.end());
}

CNodePtr MakeLeaf(int op, const CString& text) {
    auto node = std::make_unique<COperateNodeElement>(op);
    node->element.text = text;
    return node;
}

CNodePtr MakeNumber(double value) {
    auto node = std::make_unique<COperateNodeElement>(OP_NUMBER);
    node->element.value = value;
    return node;
}

// The error of a call that would never have figures; 0 for a good one.
int FaultInCall(const CFormulaStore& library, const CString& name, const CString& line, const CString& period) {
    // The test for servers comes first so that such a formula gets its own error. A missing
    // formula, one without compiled statements, a line it does not have and a period that is not
    // recognised all give ERROR_REFERENCE.
    const CIndexFormula* formula = library.FindReferred(name, INDEX_TECHNICAL);
    if (formula && formula->IsOfServers())
        return ERROR_OF_SERVERS;
    const CVariableTable* lines = formula ? formula->GetCompiled().get() : nullptr;
    return lines && lines->FindCalled(line) && PeriodOfReference(period, PERIOD_DAY) ? 0 : ERROR_REFERENCE;
}

bool IsTradingSignal(const CString& name) {
    return std::any_of(std::begin(TRADING_SIGNALS), std::end(TRADING_SIGNALS),
                       [&name](const char* signal) { return name == signal; });
}

}  // namespace

CFormulaCompiler& CFormulaCompiler::SetIndexType(int type) {
    m_indexType = type;
    return *this;
}

// Just the pointer is kept, so the parameters must outlive the last Compile. With null, the source
// knows no parameter names.
CFormulaCompiler& CFormulaCompiler::SetParams(const CIndexParams* params) {
    m_params = params;
    return *this;
}

// The store is not copied either and must live as long as Compile may be called.
CFormulaCompiler& CFormulaCompiler::SetLibrary(const CFormulaStore& store) {
    m_library = &store;
    return *this;
}

void CFormulaCompiler::SetSource(const CString& source) {
    m_scan.SetSource(source);
}

// Everything gathered by an earlier run is cleared first, so the same object can compile again,
// with the same source or another.
bool CFormulaCompiler::Compile() {
    m_scan.Restart();
    m_error.reset();
    m_table.reset();
    m_constant = true;
    m_lookAhead = false;
    m_nesting = 0;
    m_repeatedCalls.Clear();
    ParseStatementList();
    // The levels simply stop at text they cannot use. For "1 2" the statement 1 is registered and
    // the parse halts before the 2; without this test the rest would be dropped silently.
    if (m_scan.GetPosition() < m_scan.GetLength())
        Fail(ERROR_UNKNOWN_TEXT, m_scan.GetPosition(), m_scan.GetLength());
    return !m_error;
}

const CFormulaError* CFormulaCompiler::GetLastError() const {
    return m_error ? &*m_error : nullptr;
}

// The table is moved out, so a second call gives null until the next Compile.
std::shared_ptr<const CVariableTable> CFormulaCompiler::Detach() {
    return m_error ? nullptr : std::move(m_table);
}

// The first error stays because the outer levels report their own while they return, and the
// innermost one is the most exact. The null result lets callers fail and return in one line.
CNodePtr CFormulaCompiler::Fail(int id, int start, int end) {
    if (!m_error)
        m_error = CFormulaError{id, start, end};
    return nullptr;
}

bool CFormulaCompiler::SkipBlanks() {
    if (m_scan.SkipBlanks())
        return true;
    Fail(ERROR_COMMENT, m_scan.GetPosition(), m_scan.GetLength());
    return false;
}

// Sets the height from both children and the arguments of a call, which hang beside them and are
// walked as well. It relies on their heights being set already, so trees have to be built from the
// bottom up. A height of 1000 passes, 1001 is refused.
CNodePtr CFormulaCompiler::Finish(CNodePtr node) {
    const auto heightOf = [](const CNodePtr& child) { return child ? child->height : 0; };
    int below = std::max(heightOf(node->left), heightOf(node->right));
    for (const CNodePtr& arg : node->element.args)
        below = std::max(below, heightOf(arg));
    node->height = below + 1;
    if (node->height > MAX_HEIGHT)
        return Fail(ERROR_SYNTAX, m_scan.GetPosition(), m_scan.GetLength());
    return node;
}

CNodePtr CFormulaCompiler::Join(int op, CNodePtr left, CNodePtr right) {
    auto node = std::make_unique<COperateNodeElement>(op);
    node->left = std::move(left);
    node->right = std::move(right);
    return Finish(std::move(node));
}

void CFormulaCompiler::Register(const CString& name, DWORD flags, CNodePtr value) {
    // This has to come before the move below, after which value is empty.
    m_repeatedCalls.Add(*value);
    auto statement = std::make_unique<CVariableExpression>();
    statement->root = std::move(value);
    statement->flags = flags;
    if (m_constant)
        statement->flags |= STATEMENT_CONSTANT;
    if (m_lookAhead)
        statement->flags |= STATEMENT_LOOK_AHEAD;
    // Both marks belong to one statement. Without the reset, one call of a series function would
    // deny STATEMENT_CONSTANT to all statements behind it.
    m_constant = true;
    m_lookAhead = false;
    if (!m_table)
        m_table = std::make_shared<CVariableTable>();
    m_table->Add(name, std::move(statement));
}

void CFormulaCompiler::ParseStatementList() {
    for (;;) {
        const int start = m_scan.GetPosition();
        // No node does not mean the end: a definition has registered itself and returns none
        // either. That is why the error is tested separately below.
        if (CNodePtr bare = ParseStatement())
            RegisterBareExpression(std::move(bare), start);
        if (m_error || !SkipBlanks() || m_scan.Peek() != ';')
            return;
        // A semicolon at the very end is fine: the next round finds no text, and the levels return
        // no node without an error.
        m_scan.Skip(1);
    }
}

void CFormulaCompiler::RegisterBareExpression(CNodePtr value, int start) {
    // A list such as 1,2 parses well but is refused here, as its last item is no style.
    if (!IsOutputValue(value.get())) {
        Fail(ERROR_SYNTAX, start, m_scan.GetPosition());
    } else if (m_indexType == INDEX_TRADING) {
        Fail(ERROR_TRADING_NAME, start, m_scan.GetPosition());
    } else {
        Register("", STATEMENT_OUTPUT, std::move(value));
    }
}

// Whether a statement is a definition shows only behind its first list. ParseName has by then seen
// the colon and returned an OP_NEW_NAME leaf instead of looking for a known name.
CNodePtr CFormulaCompiler::ParseStatement() {
    const int start = m_scan.GetPosition();
    CNodePtr list = ParseList();
    if (!list || !SkipBlanks())
        return nullptr;
    if (m_scan.Peek() != ':')
        return list;
    const bool assigns = m_scan.Peek(1) == '=';
    m_scan.Skip(assigns ? 2 : 1);
    ParseDefinition(std::move(list), start, assigns ? STATEMENT_ASSIGNMENT : STATEMENT_OUTPUT);
    return nullptr;
}

void CFormulaCompiler::ParseDefinition(CNodePtr name, int start, int kind) {
    const bool assigns = kind == STATEMENT_ASSIGNMENT;
    // Anything but a single new name lands here, such as (X):5 with a known X.
    if (name->op != OP_NEW_NAME) {
        Fail(assigns ? ERROR_ASSIGN_LEFT : ERROR_OUTPUT_LEFT, start, m_scan.GetPosition());
        return;
    }
    CNodePtr value = ParseList();
    if (!value) {
        Fail(assigns ? ERROR_ASSIGN_RIGHT : ERROR_OUTPUT_RIGHT, m_scan.GetPosition(), m_scan.GetLength());
        return;
    }
    const CString text = name->element.text;
    if (!IsOutputValue(value.get())) {
        // Only outputs of a trading formula must bear the name of a signal; intermediate results
        // assigned with := may be called anything.
        Fail(ERROR_SYNTAX, start, m_scan.GetPosition());
    } else if (m_indexType == INDEX_TRADING && !assigns && !IsTradingSignal(text)) {
        Fail(ERROR_TRADING_NAME, start, m_scan.GetPosition());
    } else {
        Register(text, kind, std::move(value));
    }
}

// Behind a style only further styles may follow, except among the arguments of a call.
CNodePtr CFormulaCompiler::ParseItems(bool arguments) {
    if (ShouldStop())
        return nullptr;
    const bool bracketFirst = m_scan.Peek() == '(';
    CNodePtr list = ParseDisjunction();
    if (!list)
        return nullptr;
    // Guards just the lists that begin with a style. X,S1,X passes here and is refused later by
    // IsOutputValue, because its last item is no style.
    const bool stylesOnly = !arguments && IsStyle(list);
    for (;;) {
        if (!SkipBlanks())
            return nullptr;
        if (m_scan.Peek() != ',')
            return list;
        const int previousEnd = m_scan.GetPosition();
        m_scan.Skip(1);
        const int start = m_scan.GetPosition();
        CNodePtr item = ParseDisjunction();
        if (!item)
            return Fail(ERROR_COMMA_RIGHT, start, m_scan.GetLength());
        // If the text began with a bracket, not even a further style may follow: S1,S2 is
        // accepted, (S1),S2 is not.
        if (stylesOnly && (bracketFirst || !IsStyle(item)))
            return Fail(ERROR_STYLE_ORDER, previousEnd, m_scan.GetPosition());
        list = Join(OP_COMMA, std::move(list), std::move(item));
        if (!list)
            return nullptr;
    }
}

// All operators with two operands bind to the left: 2^3^2 is (2^3)^2.
template <class FindOperator>
CNodePtr CFormulaCompiler::ParseBinary(Level operand, FindOperator findOperator) {
    // With 10-4-3 the loop first makes 10-4 the new left side and then subtracts 3, which gives 3
    // and not 9. An operator with op 0 stands for none found, and the text is then left to the
    // looser level.
    if (ShouldStop())
        return nullptr;
    CNodePtr left = (this->*operand)();
    while (left) {
        if (!SkipBlanks())
            return nullptr;
        const Operator found = findOperator();
        if (found.op == 0)
            return left;
        m_scan.Skip(found.length);
        const int start = m_scan.GetPosition();
        CNodePtr right = (this->*operand)();
        // This error sticks only when the text ends behind the operator, as in "C+". In all other
        // cases the operand has already recorded its own error, and Fail keeps that one.
        if (!right)
            return Fail(found.missing, start, m_scan.GetLength());
        left = Join(found.op, std::move(left), std::move(right));
    }
    return nullptr;
}

CNodePtr CFormulaCompiler::ParseDisjunction() {
    return ParseBinary(&CFormulaCompiler::ParseConjunction, [this]() -> Operator {
        // A single bar has to be left alone, since it closes an absolute value. A double one is
        // taken as the operator even there: |A||B| is read as |A OR B|.
        if ((m_scan.Peek() == '|' && m_scan.Peek(1) == '|') || m_scan.IsWord("OR"))
            return {OP_OR, 2, ERROR_OR_RIGHT};
        return {};
    });
}

// Binds tighter than OR, so A OR B AND C is A OR (B AND C).
CNodePtr CFormulaCompiler::ParseConjunction() {
    return ParseBinary(&CFormulaCompiler::ParseComparison, [this]() -> Operator {
        if (m_scan.Peek() == '&' && m_scan.Peek(1) == '&')
            return {OP_AND, 2, ERROR_AND_RIGHT};
        if (m_scan.IsWord("AND"))
            return {OP_AND, 3, ERROR_AND_RIGHT};
        return {};
    });
}

CNodePtr CFormulaCompiler::ParseComparison() {
    return ParseBinary(&CFormulaCompiler::ParseSum, [this]() -> Operator {
        // The second character decides first, otherwise <= would be taken as < and leave = in
        // front of the operand. Chains are not ranges: 10<C<20 is (10<C)<20.
        const char next = m_scan.Peek(1);
        switch (m_scan.Peek()) {
            case '<':
                if (next == '=')
                    return {OP_LESS_EQUAL, 2, ERROR_COMPARE_RIGHT};
                if (next == '>')
                    return {OP_NOT_EQUAL, 2, ERROR_COMPARE_RIGHT};
                return {OP_LESS, 1, ERROR_COMPARE_RIGHT};
            case '>':
                return next == '=' ? Operator{OP_GREATER_EQUAL, 2, ERROR_COMPARE_RIGHT}
                                   : Operator{OP_GREATER, 1, ERROR_COMPARE_RIGHT};
            case '=':
                return {OP_EQUAL, next == '=' ? 2 : 1, ERROR_COMPARE_RIGHT};
            case '!':
                // An exclamation mark without = is no operator between operands; it belongs to
                // ParseNegation.
                return next == '=' ? Operator{OP_NOT_EQUAL, 2, ERROR_COMPARE_RIGHT} : Operator{};
            default:
                return {};
        }
    });
}

CNodePtr CFormulaCompiler::ParseSum() {
    return ParseBinary(&CFormulaCompiler::ParseProduct, [this]() -> Operator {
        if (m_scan.Peek() == '+')
            return {OP_ADD, 1, ERROR_ADD_RIGHT};
        if (m_scan.Peek() == '-')
            return {OP_SUBTRACT, 1, ERROR_SUBTRACT_RIGHT};
        return {};
    });
}

CNodePtr CFormulaCompiler::ParseProduct() {
    return ParseBinary(&CFormulaCompiler::ParsePower, [this]() -> Operator {
        if (m_scan.Peek() == '*')
            return {OP_MULTIPLY, 1, ERROR_MULTIPLY_RIGHT};
        if (m_scan.Peek() == '/')
            return {OP_DIVIDE, 1, ERROR_DIVIDE_RIGHT};
        return {};
    });
}

CNodePtr CFormulaCompiler::ParsePower() {
    // The operands may bear a sign or a mark of negation themselves: 2^-1 works, and !A^B is
    // (!A)^B.
    return ParseBinary(&CFormulaCompiler::ParseNegation, [this]() -> Operator {
        return m_scan.Peek() == '^' ? Operator{OP_POWER, 1, ERROR_POWER_RIGHT} : Operator{};
    });
}

// Everything that nests comes through here.
CNodePtr CFormulaCompiler::ParseNegation() {
    if (ShouldStop() || !SkipBlanks())
        return nullptr;
    // Brackets, signs, bars, arguments and ! each lead back here, one level deeper. 199 brackets
    // around a number make 200 levels and pass; one more is refused before the stack can run out.
    if (m_nesting >= MAX_NESTING)
        return Fail(ERROR_SYNTAX, m_scan.GetPosition(), m_scan.GetLength());
    ++m_nesting;
    CNodePtr node;
    if (m_scan.Peek() == '!') {
        m_scan.Skip(1);
        const int start = m_scan.GetPosition();
        CNodePtr operand = ParseNegation();
        node = operand ? Join(OP_NOT, nullptr, std::move(operand)) : Fail(ERROR_NOT_RIGHT, start, m_scan.GetLength());
    } else {
        node = ParseUnary();
    }
    // There must be no return between the increment and this line, or the count would stay too
    // high for the rest of the source.
    --m_nesting;
    return node;
}

CNodePtr CFormulaCompiler::ParseUnary() {
    if (ShouldStop())
        return nullptr;
    if (m_scan.IsSign())
        return ParseSigned();
    // A doubled bar is not the start of two absolute values; it falls through and ends as unknown
    // text.
    if (m_scan.Peek() == '|' && m_scan.Peek(1) != '|')
        return ParseAbsolute();
    if (m_scan.Peek() == '(')
        return ParseGroup(false);
    if (m_scan.Peek() == '"')
        return ParseReference();
    CNodePtr operand = ParseOperand();
    // If the operand has failed with an error of its own, this call changes nothing. Otherwise no
    // operand begins here, and the one character in the way is reported.
    if (!operand)
        Fail(ERROR_UNKNOWN_TEXT, m_scan.GetPosition(), m_scan.GetPosition() + 1);
    return operand;
}

// The sign binds looser than "^": -2^2 is -(2^2).
CNodePtr CFormulaCompiler::ParseSigned() {
    m_scan.Skip(1);
    // For -2^2 this takes 2^2 whole, and the product with -1 gives -4. In -A*B it takes just A,
    // and the product level multiplies the result by B.
    CNodePtr operand = ParsePower();
    if (!operand)
        return Fail(ERROR_SUBTRACT_RIGHT, m_scan.GetPosition(), m_scan.GetLength());
    return Join(OP_MULTIPLY, MakeNumber(-1), std::move(operand));
}

CNodePtr CFormulaCompiler::ParseAbsolute() {
    m_scan.Skip(1);
    CNodePtr operand = ParseDisjunction();
    if (operand && !SkipBlanks())
        return nullptr;
    if (!operand || m_scan.Peek() != '|')
        return Fail(ERROR_ABSOLUTE_RIGHT, m_scan.GetPosition(), m_scan.GetLength());
    m_scan.Skip(1);
    return Join(OP_ABSOLUTE, std::move(operand), nullptr);
}

// Brackets leave no node behind; the shape of the tree alone keeps the grouping. A list in them is
// returned as it is, so (1,2)+3 gets past here and fails later in IsValueTree.
CNodePtr CFormulaCompiler::ParseGroup(bool arguments) {
    m_scan.Skip(1);
    CNodePtr list = ParseItems(arguments);
    if (list && !SkipBlanks())
        return nullptr;
    if (!list || m_scan.Peek() != ')')
        return Fail(ERROR_GROUP_RIGHT, m_scan.GetPosition(), m_scan.GetLength());
    m_scan.Skip(1);
    return list;
}

CNodePtr CFormulaCompiler::ParseOperand() {
    if (m_scan.Peek() >= '0' && m_scan.Peek() <= '9')
        return ParseNumber();
    if (m_scan.Peek() == '\'')
        return ParseString();
    return ParseName();
}

CNodePtr CFormulaCompiler::ParseNumber() {
    const int start = m_scan.GetPosition();
    const CString digits = m_scan.TakeNumber();
    double value = 0;
    const char* text = digits.GetString();
    // from_chars leaves the value untouched when the number does not fit a double, so a number of
    // 400 digits would otherwise count as 0.
    if (std::from_chars(text, text + digits.GetLength(), value).ec == std::errc::result_out_of_range)
        value = HUGE_VAL;
    if (!SkipBlanks())
        return nullptr;
    // Catches definitions such as 5:C, whose name begins with a digit.
    if (m_scan.Peek() == ':')
        return Fail(ERROR_NAME_DIGIT, start, m_scan.GetPosition());
    return MakeNumber(value);
}

CNodePtr CFormulaCompiler::ParseString() {
    CString text;
    if (!m_scan.TakeQuoted('\'', text))
        return Fail(ERROR_STRING, m_scan.GetPosition(), m_scan.GetPosition());
    return MakeLeaf(OP_STRING, text);
}

// The order of the tests settles what a name means: a colour, a new name before a colon, an
// earlier statement, a parameter, and last a function. A parameter therefore hides a function of
// the same name.
CNodePtr CFormulaCompiler::ParseName() {
    const int start = m_scan.GetPosition();
    const CString name = m_scan.TakeName();
    if (name.IsEmpty())
        return nullptr;
    // In the place of an operand these words mean that the left side is missing, as in "AND C".
    // The length tells the two apart.
    if (name.CompareNoCase("AND") == 0 || name.CompareNoCase("OR") == 0)
        return Fail(name.GetLength() == 3 ? ERROR_AND_LEFT : ERROR_OR_LEFT, start, m_scan.GetPosition());
    if (!SkipBlanks())
        return nullptr;
    // A function whose name happens to be COLOR and six more characters goes before the literal.
    // COLOR alone is sent there too and ends in ERROR_COLOR, as it has no digits.
    if (name.Left(5) == "COLOR" && (name.GetLength() == 5 || name.GetLength() == 11) &&
        (name == "COLOR" || !CFunctionTable::Get().Find(name)))
        return ParseColorLiteral(name, start);
    if (m_scan.Peek() == ':')
        return ParseNewName(name, start);
    // The statement being parsed is not in the table yet, so A:A+1 does not find itself. One that
    // uses a statement without STATEMENT_CONSTANT loses the mark as well.
    if (const CVariableExpression* statement = m_table ? m_table->Lookup(name) : nullptr) {
        m_constant = m_constant && statement->HasFlag(STATEMENT_CONSTANT);
        return MakeLeaf(OP_VARIABLE, name);
    }
    if (m_params && m_params->Lookup(name))
        return MakeLeaf(OP_PARAMETER, name);
    if (const CFunctionDef* function = CFunctionTable::Get().Find(name))
        return ParseCall(*function, start);
    return Fail(ERROR_UNKNOWN_NAME, start, m_scan.GetPosition());
}

// Refusing names already in use keeps the lookup in ParseName unambiguous: a later use could
// otherwise mean either of two things.
CNodePtr CFormulaCompiler::ParseNewName(const CString& name, int start) {
    if (m_table && m_table->Lookup(name))
        return Fail(ERROR_NAME_TWICE, start, m_scan.GetPosition());
    if (m_params && m_params->Lookup(name))
        return Fail(ERROR_NAME_PARAMETER, start, m_scan.GetPosition());
    if (CFunctionTable::Get().Find(name))
        return Fail(ERROR_NAME_FUNCTION, start, m_scan.GetPosition());
    return MakeLeaf(OP_NEW_NAME, name);
}

// COLOR and six hexadecimal digits: a call of COLOR with their value.
CNodePtr CFormulaCompiler::ParseColorLiteral(const CString& name, int start) {
    const CString digits = name.Mid(5);
    char* end = nullptr;
    const unsigned long value = std::strtoul(digits, &end, 16);
    // All characters must be digits: COLOR0000FF gives 255, while in COLORGG0000 the conversion
    // stops at the first G and the name is refused.
    if (digits.IsEmpty() || *end != 0)
        return Fail(ERROR_COLOR, start, m_scan.GetPosition());
    CNodePtr node = MakeLeaf(OP_STYLE, "COLOR");
    node->element.function = CFunctionTable::Get().Find("COLOR");
    node->element.args.push_back(MakeNumber(static_cast<double>(value)));
    return node;
}

// Without a bracket the call has no arguments, which is a success. Empty brackets are not the
// same: the list in them needs at least one item.
bool CFormulaCompiler::ParseArguments(CNodeArgs& args) {
    if (m_scan.Peek() != '(')
        return true;
    CNodePtr group = ParseGroup(true);
    if (!group)
        return false;
    CollectArguments(std::move(group), args);
    return true;
}

CNodePtr CFormulaCompiler::ParseCall(const CFunctionDef& function, int start) {
    CNodePtr node = MakeLeaf(function.HasCategory(CATEGORY_STYLE) ? OP_STYLE : OP_CALL, function.name);
    node->element.function = &function;
    CNodeArgs& args = node->element.args;
    if (!ParseArguments(args))
        return nullptr;
    const int count = static_cast<int>(args.size());
    // The parameter count is exact, or a minimum with CATEGORY_AT_LEAST. With a count of 3, two
    // arguments always fail, three always pass, and five pass only with that category.
    const bool enough = function.HasCategory(CATEGORY_AT_LEAST) && count > function.paramCount;
    if (count != function.paramCount && !enough)
        return Fail(ERROR_ARGUMENTS, start, m_scan.GetPosition());

    // The arguments have been parsed by now and have left their own marks, so these lines may only
    // add to them and never set them back.
    m_constant = m_constant && !function.HasCategory(CATEGORY_SERIES);
    m_lookAhead = m_lookAhead || function.HasCategory(CATEGORY_LOOK_AHEAD);
    // The first statement is registered only after its calls are parsed, so the table may not
    // exist yet. The data kinds are kept for the whole formula, not for one statement.
    if (!m_table)
        m_table = std::make_shared<CVariableTable>();
    if (function.HasCategory(CATEGORY_MARKET_INDEX | CATEGORY_DYNAMIC))
        m_table->AddDataKinds(4);
    else if (function.HasCategory(CATEGORY_FINANCE))
        m_table->AddDataKinds(2);
    return Finish(std::move(node));
}

// "FORMULA.LINE#PERIOD"(numbers): the line of another formula; without a period that of the chart.
CNodePtr CFormulaCompiler::ParseReference() {
    const int start = m_scan.GetPosition();
    CString text;
    if (!m_scan.TakeQuoted('"', text))
        return Fail(ERROR_REFERENCE, start, m_scan.GetLength());
    text.MakeUpper();
    // "macd.dif#week" becomes MACD.DIF#WEEK with the hash at 8 and the point at 4: formula MACD,
    // line DIF, period WEEK. Without a point, the whole path is the line and the formula's name is
    // empty.
    const int hash = text.Find('#');
    const CString period = hash > 0 ? text.Mid(hash + 1) : CString("DEFAULT");
    const CString path = hash > 0 ? text.Left(hash) : text;
    const int point = path.Find('.');
    const CString line = path.Mid(point + 1);
    CNodePtr node = MakeLeaf(OP_REFERENCE, point > 0 ? path.Left(point) : CString());
    // Checked before the arguments are read, so that the reported range covers just the quoted
    // text. Without a library nothing is checked here.
    if (const int fault = m_library ? FaultInCall(*m_library, node->element.text, line, period) : 0)
        return Fail(fault, start, m_scan.GetPosition());
    CNodeArgs& args = node->element.args;
    // The numbers need a vector of their own, because CollectArguments reverses all it is given.
    // In the node, the line comes first, the period second and the numbers behind them.
    CNodeArgs numbers;
    if (!SkipBlanks() || !ParseArguments(numbers))
        return nullptr;
    args.push_back(MakeLeaf(OP_STRING, line));
    args.push_back(MakeLeaf(OP_STRING, period));
    for (CNodePtr& number : numbers) {
        // Only plain numbers pass. A signed one is already a product with -1, so -5 is refused
        // like any other expression.
        if (number->op != OP_NUMBER)
            return Fail(ERROR_ARGUMENTS, start, m_scan.GetPosition());
        args.push_back(std::move(number));
    }
    return node;
}
