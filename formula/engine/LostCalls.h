#pragma once

#include <set>

#include "formula/model/FormulaStore.h"

// Whether a line lives from a formula, or a line of one, that is gone: straight or by way of others. It has no figures.
class CLostCalls {
public:
    explicit CLostCalls(CFormulaStore& store) : m_store(store) {}

    bool AreIn(const CVariableTable& formula, const CVariableExpression* line);

private:
    bool AreIn(const CVariableTable& formula, const COperateNodeElement* node);

    CFormulaStore& m_store;
    std::set<const CVariableExpression*> m_seen;
};
