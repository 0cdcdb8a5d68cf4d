#pragma once

#include <atomic>
#include <map>
#include <set>
#include <tuple>

#include "formula/Calcora.h"

// One line of an indicator over the day bars of one security.
struct IndicatorKey {
    common::CodeID code;
    CString formula, line;

    bool operator<(const IndicatorKey& other) const {
        return std::tie(code, formula, line) < std::tie(other.code, other.formula, other.line);
    }
};
using IndicatorValues = std::map<IndicatorKey, double>;

// Finds the last values of some indicator lines. Only Calculate may run on another thread than that of the user
// interface, which must never wait for it: the formula service sends window messages.
class CIndicatorRound {
public:
    explicit CIndicatorRound(const std::set<IndicatorKey>& wanted);

    void Calculate();  // waits for the servers
    void Abandon() { m_isAbandoned = true; }
    bool IsCalculated() const { return m_isCalculated; }
    IndicatorValues Finish();  // when calculated; lines without a value are missing

private:
    std::set<IndicatorKey> m_wanted;
    std::map<common::CodeID, IFormulaCalc*> m_calculators;
    IndicatorValues m_values;
    std::atomic<bool> m_isAbandoned{false}, m_isCalculated{false};
};

std::vector<CString> LineNamesOf(const CString& formula);
