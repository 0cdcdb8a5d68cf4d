#pragma once

#include <memory>
#include <optional>

#include "formula/compiler/FormulaError.h"
#include "formula/compiler/FormulaScanner.h"
#include "formula/compiler/RepeatedCalls.h"
#include "formula/model/FormulaStore.h"
#include "formula/model/IndexFormula.h"

// Turns the source of one formula into its statements: recursive descent, a function for each level of the grammar,
// from the loosest (statements) to the tightest (operands). A function returns no node when nothing is there or an
// error was recorded; the first error ends the parse.
class CFormulaCompiler {
public:
    CFormulaCompiler& SetIndexType(int type);
    CFormulaCompiler& SetParams(const CIndexParams* params);  // its names are known to the source
    // With a library: references to formulas or lines that it does not have, to unknown periods, and to formulas that
    // the servers calculate are refused. They would have no figures, and a text in double quotes is such a reference.
    CFormulaCompiler& SetLibrary(const CFormulaStore& store);
    void SetSource(const CString& source);

    bool Compile();
    const CFormulaError* GetLastError() const;  // the first one of the last Compile, null when there was none
    // After a successful Compile; null when the source holds no statement.
    std::shared_ptr<const CVariableTable> Detach();

private:
    struct Operator {
        int op;
        int length;
        int missing;  // the error when its right side is missing
    };
    using Level = CNodePtr (CFormulaCompiler::*)();

    void ParseStatementList();
    CNodePtr ParseStatement();  // a bare expression comes back, a definition is registered
    void ParseDefinition(CNodePtr name, int start, int kind);  // kind: the statement's flag
    void RegisterBareExpression(CNodePtr value, int start);
    CNodePtr ParseList() { return ParseItems(false); }
    CNodePtr ParseItems(bool arguments);
    CNodePtr ParseDisjunction();
    CNodePtr ParseConjunction();
    CNodePtr ParseComparison();
    CNodePtr ParseSum();
    CNodePtr ParseProduct();
    CNodePtr ParsePower();
    CNodePtr ParseNegation();
    CNodePtr ParseUnary();
    CNodePtr ParseSigned();
    CNodePtr ParseAbsolute();
    CNodePtr ParseGroup(bool arguments);
    CNodePtr ParseOperand();
    CNodePtr ParseNumber();
    CNodePtr ParseString();
    CNodePtr ParseName();
    CNodePtr ParseNewName(const CString& name, int start);
    CNodePtr ParseColorLiteral(const CString& name, int start);
    CNodePtr ParseCall(const CFunctionDef& function, int start);
    CNodePtr ParseReference();
    bool ParseArguments(CNodeArgs& args);

    template <class FindOperator>
    CNodePtr ParseBinary(Level operand, FindOperator findOperator);

    bool ShouldStop() const { return m_error || m_scan.AtEnd(); }
    bool SkipBlanks();  // false: an open comment
    CNodePtr Fail(int id, int start, int end);
    CNodePtr Join(int op, CNodePtr left, CNodePtr right);
    CNodePtr Finish(CNodePtr node);  // refuses trees that would be too deep to walk
    void Register(const CString& name, DWORD flags, CNodePtr value);

    CFormulaScanner m_scan;
    const CIndexParams* m_params = nullptr;
    const CFormulaStore* m_library = nullptr;
    int m_indexType = INDEX_TECHNICAL;
    std::optional<CFormulaError> m_error;
    std::shared_ptr<CVariableTable> m_table;
    bool m_constant = true;    // of the statement being parsed
    bool m_lookAhead = false;  // the same
    int m_nesting = 0;
    CRepeatedCalls m_repeatedCalls;
};
