#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <utility>

#include "formula/Calcora.h"

using IndicatorKey = std::pair<CString, CString>;  // a formula and one of its statements

// Finds today's values of some indicator lines, with prices adjusted as on the chart. Only Calculate may run on another
// thread than that of the user interface, which must never wait for it: the formula service sends window messages. The
// past bars that it has fetched are kept while it exists, also for the next round.
class CIndicatorRound {
public:
    using Wanted = std::map<common::CodeID, std::set<IndicatorKey>>;
    struct Found {
        bool isAnswered = false;                // the bars came
        std::map<IndicatorKey, double> values;  // missing where there is no bar of that day
    };
    using Results = std::map<common::CodeID, Found>;

    explicit CIndicatorRound(Wanted wanted);

    void Calculate();  // waits for the servers
    Results Take();    // what was found since the last call
    bool IsOver();     // all is calculated and taken
    void Abandon() { m_isAbandoned = true; }
    bool IsAbandoned() const { return m_isAbandoned; }
    int Date() const { return m_date; }

private:
    Found Find(const common::CodeID& code, const std::set<IndicatorKey>& keys);

    const Wanted m_wanted;
    const std::shared_ptr<IFormulaCalc> m_calculator;
    const int m_adjustment, m_date;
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
