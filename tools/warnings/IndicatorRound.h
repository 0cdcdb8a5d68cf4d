#pragma once

#include <atomic>
#include <map>
#include <mutex>
#include <optional>
#include <set>
#include <tuple>

#include "formula/Calcora.h"

// One line of an indicator over the day bars of one security.
struct IndicatorKey {
    common::CodeID code;
    CString formula, statement;

    bool operator<(const IndicatorKey& other) const {
        return std::tie(code, formula, statement) < std::tie(other.code, other.formula, other.statement);
    }
};

// Finds today's values of some indicator lines, with prices adjusted as on the chart. Only Calculate may run on another
// thread than that of the user interface, which must never wait for it: the formula service sends window messages.
class CIndicatorRound {
public:
    struct Results {
        int date = 0;
        std::map<common::CodeID, bool> asked;   // whether the bars came
        std::map<IndicatorKey, double> values;  // missing where there is no bar of that day
    };

    explicit CIndicatorRound(std::set<IndicatorKey> wanted);

    void Calculate();  // waits for the servers
    Results Take();    // what was found since the last call
    void Abandon() { m_isAbandoned = true; }
    bool IsAbandoned() const { return m_isAbandoned; }
    bool IsCalculated() const { return m_isCalculated; }
    void Finish();  // when calculated

private:
    using Keys = std::set<IndicatorKey>;
    void CalculateFor(const common::CodeID& code, Keys::const_iterator begin, Keys::const_iterator end);

    const Keys m_wanted;
    IFormulaCalc* m_calculator = nullptr;
    int m_adjustment = 0;
    const int m_date;
    std::mutex m_lock;
    Results m_results;
    std::atomic<bool> m_isAbandoned{false}, m_isCalculated{false};
};

struct IndicatorLine {
    CString name;       // as the chart shows it
    CString statement;  // what it is in the formula, whatever the parameters are
    bool isOutput = false;
};

// The named ones; nothing while there are no formulas at all.
std::optional<std::vector<IndicatorLine>> LinesOf(const CString& formula);
