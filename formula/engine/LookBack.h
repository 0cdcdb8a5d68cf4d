#pragma once

#include <map>
#include <set>

#include "formula/model/FormulaStore.h"

// How far back the bars lie that have a say in a formula's figures, read from its text and its parameters. A chart
// holds some bars before those that it shows. For some formulas these are too few: sums over all bars, counts from the
// first one, very long averages. Their figures would change with every zoom.
class CLookBack {
public:
    explicit CLookBack(CFormulaStore& store) : m_store(store) {}

    // The periods of which it takes more than charts hold: `period`, in which it is calculated, or others that it
    // names.
    std::set<short> FindLong(const CIndexFormula& formula, short period);

private:
    struct Text;  // a formula that is being read

    double Of(const COperateNodeElement* node, Text& text);
    double OfVariable(const CString& name, Text& text);
    double OfCall(const CNodeElementDataBase& call, Text& text);
    double OfReference(const CNodeElementDataBase& reference, short present);
    double OfTable(Text& text);

    CFormulaStore& m_store;
    std::map<std::tuple<CString, short, std::vector<double>>, double> m_references;  // by formula, period, parameters
    std::set<short> m_long;
};
