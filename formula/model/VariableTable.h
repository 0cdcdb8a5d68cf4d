#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "formula/model/OperateNode.h"
#include "platform/Types.h"

enum StatementFlag : DWORD {
    STATEMENT_UNNAMED = 0x1,  // its name is its number
    STATEMENT_ASSIGNMENT = 0x2,
    STATEMENT_OUTPUT = 0x4,    // a line that the chart draws
    STATEMENT_CONSTANT = 0x8,  // a bar's value depends on that bar alone
    STATEMENT_LOOK_AHEAD = 0x4000,
};

// One statement of a formula.
struct CVariableExpression {
    CString name;
    CNodePtr root;
    DWORD flags = 0;

    bool HasFlag(DWORD bits) const { return (flags & bits) != 0; }
};

// The compiled form of one formula: its statements in the order of the source.
class CVariableTable {
public:
    // An empty name becomes the statement's number. False when the name is taken.
    bool Add(const CString& name, std::unique_ptr<CVariableExpression> statement);
    const CVariableExpression* Lookup(const CString& name) const;
    // The line that other formulas call by that name. Their texts have come in capitals, whatever was written.
    const CVariableExpression* FindCalled(const CString& name) const;
    int GetCount() const { return static_cast<int>(m_statements.size()); }
    const CVariableExpression* GetAt(int index) const;

    void AddDataKinds(DWORD bits) { m_dataKinds |= bits; }
    DWORD GetDataKinds() const { return m_dataKinds; }

private:
    std::vector<std::unique_ptr<CVariableExpression>> m_statements;
    std::unordered_map<CString, const CVariableExpression*> m_byName;
    DWORD m_dataKinds = 0;  // 2 finance reports, 4 live quotes or the market's index
};
