/*
 * Holds a formula's statements in source order, with an index by name beside them. The index
 * points into statements the list owns; each lies in its own allocation, so the pointers stay good
 * as the list grows.
 */
#include "formula/model/VariableTable.h"

#include <algorithm>

bool CVariableTable::Add(const CString& name, std::unique_ptr<CVariableExpression> statement) {
    if (!statement)
        return false;
    statement->name = name;
    if (name.IsEmpty()) {
        // An unnamed statement added after two others is called 3.
        statement->name.Format("%d", GetCount() + 1);
        statement->flags |= STATEMENT_UNNAMED;
    }
    // Entered in the index first, so a taken name leaves the list unchanged; the refused statement
    // is destroyed.
    if (!m_byName.emplace(statement->name, statement.get()).second)
        return false;
    m_statements.push_back(std::move(statement));
    return true;
}

const CVariableExpression* CVariableTable::Lookup(const CString& name) const {
    const auto found = m_byName.find(name);
    return found == m_byName.end() ? nullptr : found->second;
}

const CVariableExpression* CVariableTable::FindCalled(const CString& name) const {
    // The exact spelling goes first, since ma and MA may both exist. Otherwise the first match in
    // source order is taken.
    if (const CVariableExpression* same = Lookup(name))
        return same;
    const auto found =
        std::ranges::find_if(m_statements, [&name](const auto& one) { return one->name.CompareNoCase(name) == 0; });
    return found == m_statements.end() ? nullptr : found->get();
}

const CVariableExpression* CVariableTable::GetAt(int index) const {
    return index >= 0 && index < GetCount() ? m_statements[index].get() : nullptr;
}
