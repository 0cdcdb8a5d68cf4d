/*
 * Computes today's values of indicator lines by running day bars through the formula service. The
 * constructor registers the formulas and fixes the adjustment and date; Calculate then has Find
 * work through the securities one by one and stores each result under m_lock, from where Take
 * collects it on another thread. LinesOf stands apart: it lists the named lines of a formula
 * without needing bars.
 */
#include "tools/warnings/IndicatorRound.h"

#include <algorithm>
#include <utility>

#include "config/KLinePosition.h"
#include "diagram/foundation/TechLineData.h"
#include "helpers/quotes/ChartPeriod.h"
#include "outside/sharedon/TimeHelper.h"
#include "tools/core/Services.h"

namespace {

// Enough for a year's average, and for smoothed lines to settle. What needs more fetches it itself.
constexpr int c_barCount = 500;
constexpr unsigned short c_dates = 1;

ICalcoraMng* Formulas() {
    return FindService<ICalcoraMng>("Calcora.CalcoraMng");
}

// The calculator goes back to the service that made it. The service is looked up again at that
// moment, because it may no longer be there.
std::shared_ptr<IFormulaCalc> NewCalculator() {
    ICalcoraMng* formulas = Formulas();
    return {formulas ? formulas->CreateFormulaCalc(nullptr) : nullptr, [](IFormulaCalc* calculator) {
                if (ICalcoraMng* formulas = Formulas())
                    formulas->ReleaseFormulaCalc(calculator);
            }};
}

// Anything but 1 or 2 counts as 0, as does a missing chart setting.
int ChartAdjustment() {
    IQXKLinePosition* chart = FindSettings(&IQXInterfaceMng::GetKLinePosition);
    const int adjustment = chart ? chart->GetExrightType() : 0;
    return adjustment == 1 || adjustment == 2 ? adjustment : 0;
}

common::KlineRequest DayBarsOf(const common::CodeID& code, int adjustment) {
    common::KlineRequest request;
    request.code = code;
    request.period = PeriodToKlineType(PERIOD_DAY);
    request.end = TimeHelper::getServerDateTime();
    request.count = c_barCount;
    request.adjust = adjustment;
    request.attachIndicators = 0;
    return request;
}

// The pointers lead into the vector, so it must not grow or move while they are in use.
std::vector<CTechLineData*> AddressesOf(std::vector<CTechLineData>& lines) {
    std::vector<CTechLineData*> records;
    for (CTechLineData& line : lines)
        records.push_back(&line);
    return records;
}

// None at all when a server did not bring what the formula needs besides the bars.
std::vector<CTechLineData> Calculated(IFormulaCalc& calculator, const CString& formula, size_t bars) {
    // Every line gets room for one value per bar before the calculator is handed the pointers to
    // fill.
    std::vector<CTechLineData> lines(calculator.GetLineCount(formula, INDEX_TECHNICAL));
    for (CTechLineData& line : lines)
        line.AllocValues(static_cast<int>(bars));
    std::vector<CTechLineData*> records = AddressesOf(lines);
    if (!calculator.GetDrawData(formula, INDEX_TECHNICAL, &records))
        lines.clear();
    return lines;
}

}  // namespace

CIndicatorRound::CIndicatorRound(Wanted wanted)
    : m_wanted(std::move(wanted)),
      m_calculator(NewCalculator()),
      m_adjustment(ChartAdjustment()),
      m_date(TimeHelper::getServerDate()) {
    // Many securities may want the same formula; the set lets each be added once.
    std::set<CString> formulas;
    for (const auto& [code, keys] : m_wanted) {
        for (const auto& [formula, statement] : keys) {
            if (m_calculator && formulas.insert(formula).second)
                m_calculator->AddIndex(formula, INDEX_TECHNICAL, {});
        }
    }
}

void CIndicatorRound::Calculate() {
    for (const auto& [code, keys] : m_wanted) {
        // Abandoning takes effect between securities, not during one. Without a calculator the
        // round ends at once with no results.
        if (!m_calculator || m_isAbandoned)
            break;
        Found found = Find(code, keys);
        // Locked only for storing, so that Take never waits for a server.
        const std::lock_guard lock(m_lock);
        m_results[code] = std::move(found);
    }
    // Set after the last result is stored; any earlier, IsOver could answer true with a result
    // still to come.
    m_isCalculated = true;
}

CIndicatorRound::Found CIndicatorRound::Find(const common::CodeID& code, const std::set<IndicatorKey>& keys) {
    Found found;
    const auto security = PropertyOf(code);
    if (!security)
        return found;
    // One calculator serves all securities in turn, so it is reset before each.
    m_calculator->ResetAll();
    m_calculator->SetCodeInfo(*security, PERIOD_DAY, m_adjustment);
    found.isAnswered = m_calculator->PrepareData(DayBarsOf(code, m_adjustment));
    const std::vector<double> dates = found.isAnswered ? m_calculator->GetSeries(c_dates) : std::vector<double>();
    // The last bar must be today's. If it is older, as for a suspended stock, the security counts
    // as answered but has no values.
    if (dates.empty() || dates.back() != m_date)
        return found;
    std::vector<CTechLineData> lines;
    for (auto key = keys.begin(); key != keys.end(); ++key) {
        const auto& [formula, statement] = *key;
        // The keys are sorted by formula, so equal ones are neighbours and share one calculation:
        // (A,x), (A,y), (B,x) calculate twice.
        if (key == keys.begin() || formula != std::prev(key)->first)
            lines = Calculated(*m_calculator, formula, dates.size());
        // A formula that the calculator has but that yields no lines marks the whole security as
        // unanswered. One it does not have changes nothing, and values already found stay.
        found.isAnswered &= !lines.empty() || !m_calculator->HasIndex(formula);
        const auto line = std::ranges::find(lines, statement, &CTechLineData::statement);
        if (line != lines.end() && line->values.back().value != INVALID_VALUE)
            found.values[*key] = line->values.back().value;
    }
    return found;
}

CIndicatorRound::Results CIndicatorRound::Take() {
    const std::lock_guard lock(m_lock);
    // Leaves an empty map behind, so each result is handed out once.
    return std::exchange(m_results, {});
}

bool CIndicatorRound::IsOver() {
    const std::lock_guard lock(m_lock);
    return m_isCalculated && m_results.empty();
}

std::optional<std::vector<IndicatorLine>> LinesOf(const CString& formula) {
    const std::shared_ptr<IFormulaCalc> calculator = NewCalculator();
    if (!calculator)
        return std::nullopt;
    calculator->AddIndex(formula, INDEX_TECHNICAL, {});
    // No room for values is allocated, since only names, statements and flags are read.
    std::vector<CTechLineData> lines(calculator->GetLineCount(formula, INDEX_TECHNICAL));
    std::vector<CTechLineData*> records = AddressesOf(lines);
    calculator->GetLineInfo(formula, INDEX_TECHNICAL, &records);
    std::vector<IndicatorLine> named;
    for (const CTechLineData& line : lines) {
        if (!line.name.IsEmpty())
            named.push_back({line.name, line.statement, (line.flags & TECHLINE_OUTPUT) != 0});
    }
    return named;
}
