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

std::vector<CTechLineData*> AddressesOf(std::vector<CTechLineData>& lines) {
    std::vector<CTechLineData*> records;
    for (CTechLineData& line : lines)
        records.push_back(&line);
    return records;
}

// None at all when a server did not bring what the formula needs besides the bars.
std::vector<CTechLineData> Calculated(IFormulaCalc& calculator, const CString& formula, size_t bars) {
    std::vector<CTechLineData> lines(calculator.GetLineCount(formula, INDEX_TECHNICAL));
    for (CTechLineData& line : lines)
        line.AllocValues(static_cast<int>(bars));
    std::vector<CTechLineData*> records = AddressesOf(lines);
    if (!calculator.GetDrawData(formula, INDEX_TECHNICAL, &records))
        lines.clear();
    return lines;
}

}  // namespace

CIndicatorRound::CIndicatorRound(std::set<IndicatorKey> wanted)
    : m_wanted(std::move(wanted)), m_adjustment(ChartAdjustment()), m_date(TimeHelper::getServerDate()) {
    ICalcoraMng* formulas = Formulas();
    m_calculator = formulas ? formulas->CreateFormulaCalc(nullptr) : nullptr;
    std::set<CString> names;
    for (const IndicatorKey& key : m_wanted) {
        if (m_calculator && names.insert(key.formula).second)
            m_calculator->AddIndex(key.formula, INDEX_TECHNICAL, {});
    }
}

void CIndicatorRound::Calculate() {
    for (auto begin = m_wanted.begin(); m_calculator && begin != m_wanted.end() && !m_isAbandoned;) {
        const common::CodeID& code = begin->code;
        const auto end = std::find_if(begin, m_wanted.end(), [&](const IndicatorKey& key) { return key.code != code; });
        CalculateFor(code, begin, end);
        begin = end;
    }
    m_isCalculated = true;
}

void CIndicatorRound::CalculateFor(const common::CodeID& code, Keys::const_iterator begin, Keys::const_iterator end) {
    const auto security = PropertyOf(code);
    bool isAnswered = false;
    if (security) {
        m_calculator->ResetAll();
        m_calculator->SetCodeInfo(*security, PERIOD_DAY, m_adjustment);
        isAnswered = m_calculator->PrepareData(DayBarsOf(code, m_adjustment));
    }
    std::map<IndicatorKey, double> values;
    const std::vector<double> dates = isAnswered ? m_calculator->GetSeries(c_dates) : std::vector<double>();
    const bool isToday = !dates.empty() && dates.back() == m_date;
    std::vector<CTechLineData> lines;
    for (auto key = begin; isToday && key != end; ++key) {
        if (key == begin || key->formula != std::prev(key)->formula)
            lines = Calculated(*m_calculator, key->formula, dates.size());
        isAnswered &= !lines.empty() || !m_calculator->HasIndex(key->formula);
        const auto line = std::ranges::find(lines, key->statement, &CTechLineData::statement);
        if (line != lines.end() && line->values.back().value != INVALID_VALUE)
            values[*key] = line->values.back().value;
    }
    const std::lock_guard lock(m_lock);
    m_results.asked[code] = isAnswered;
    m_results.values.merge(values);
}

CIndicatorRound::Results CIndicatorRound::Take() {
    const std::lock_guard lock(m_lock);
    Results taken = std::exchange(m_results, {});
    taken.date = m_date;
    return taken;
}

void CIndicatorRound::Finish() {
    if (ICalcoraMng* formulas = Formulas(); formulas && m_calculator)
        formulas->ReleaseFormulaCalc(m_calculator);
    m_calculator = nullptr;
}

std::optional<std::vector<IndicatorLine>> LinesOf(const CString& formula) {
    ICalcoraMng* formulas = Formulas();
    IFormulaCalc* calculator = formulas ? formulas->CreateFormulaCalc(nullptr) : nullptr;
    if (!calculator)
        return std::nullopt;
    calculator->AddIndex(formula, INDEX_TECHNICAL, {});
    std::vector<CTechLineData> lines(calculator->GetLineCount(formula, INDEX_TECHNICAL));
    std::vector<CTechLineData*> records = AddressesOf(lines);
    calculator->GetLineInfo(formula, INDEX_TECHNICAL, &records);
    formulas->ReleaseFormulaCalc(calculator);
    std::vector<IndicatorLine> named;
    for (const CTechLineData& line : lines) {
        if (!line.name.IsEmpty())
            named.push_back({line.name, line.statement, (line.flags & TECHLINE_OUTPUT) != 0});
    }
    return named;
}
