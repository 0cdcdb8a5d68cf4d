#include "tools/warnings/IndicatorRound.h"

#include <optional>

#include "diagram/foundation/TechLineData.h"
#include "helpers/quotes/ChartPeriod.h"
#include "outside/sharedon/TimeHelper.h"
#include "tools/core/Services.h"

namespace {

constexpr int c_barCount = 500;  // enough for a year's average, and for smoothed lines to settle

ICalcoraMng* Formulas() {
    return FindService<ICalcoraMng>("Calcora.CalcoraMng");
}

common::KlineRequest DayBarsOf(const common::CodeID& code) {
    common::KlineRequest request;
    request.code = code;
    request.period = PeriodToKlineType(PERIOD_DAY);
    request.end = TimeHelper::getServerDateTime();
    request.count = c_barCount;
    return request;
}

std::vector<CTechLineData*> AddressesOf(std::vector<CTechLineData>& lines) {
    std::vector<CTechLineData*> records;
    for (CTechLineData& line : lines)
        records.push_back(&line);
    return records;
}

// Lines go by the names that the chart shows, not by their statements': MA5 is the average of five days, not the fifth.
std::optional<double> NewestValueOf(IFormulaCalc& calculator, const IndicatorKey& key) {
    constexpr unsigned short c_close = 6;
    const int bars = static_cast<int>(calculator.GetSeries(c_close).size());
    std::vector<CTechLineData> lines(calculator.GetLineCount(key.formula, INDEX_TECHNICAL));
    for (CTechLineData& line : lines)
        line.AllocValues(bars);
    std::vector<CTechLineData*> records = AddressesOf(lines);
    if (bars == 0 || !calculator.GetDrawData(key.formula, INDEX_TECHNICAL, &records))
        return std::nullopt;
    for (const CTechLineData& line : lines) {
        if (line.name == key.line && line.values.back().value != INVALID_VALUE)
            return line.values.back().value;
    }
    return std::nullopt;
}

}  // namespace

CIndicatorRound::CIndicatorRound(const std::set<IndicatorKey>& wanted) {
    ICalcoraMng* formulas = Formulas();
    for (const IndicatorKey& key : wanted) {
        const auto security = PropertyOf(key.code);
        if (!formulas || !security)
            continue;
        if (!m_calculators.contains(key.code)) {
            IFormulaCalc* calculator = formulas->CreateFormulaCalc(nullptr);
            if (!calculator)
                continue;
            calculator->SetCodeInfo(*security, PERIOD_DAY, 0);
            m_calculators[key.code] = calculator;
        }
        m_calculators[key.code]->AddIndex(key.formula, INDEX_TECHNICAL, {});
        m_wanted.insert(key);
    }
}

void CIndicatorRound::Calculate() {
    for (const auto& [code, calculator] : m_calculators) {
        if (m_isAbandoned || !calculator->PrepareData(DayBarsOf(code)))
            continue;
        for (const IndicatorKey& key : m_wanted) {
            if (key.code != code || m_isAbandoned)
                continue;
            if (const std::optional<double> value = NewestValueOf(*calculator, key))
                m_values[key] = *value;
        }
    }
    m_isCalculated = true;
}

IndicatorValues CIndicatorRound::Finish() {
    if (ICalcoraMng* formulas = Formulas()) {
        for (const auto& [code, calculator] : m_calculators)
            formulas->ReleaseFormulaCalc(calculator);
    }
    m_calculators.clear();
    return m_values;
}

std::vector<CString> LineNamesOf(const CString& formula) {
    ICalcoraMng* formulas = Formulas();
    IFormulaCalc* calculator = formulas ? formulas->CreateFormulaCalc(nullptr) : nullptr;
    if (!calculator)
        return {};
    calculator->AddIndex(formula, INDEX_TECHNICAL, {});
    std::vector<CTechLineData> lines(calculator->GetLineCount(formula, INDEX_TECHNICAL));
    std::vector<CTechLineData*> records = AddressesOf(lines);
    calculator->GetLineInfo(formula, INDEX_TECHNICAL, &records);
    formulas->ReleaseFormulaCalc(calculator);
    std::vector<CString> names;
    for (const CTechLineData& line : lines) {
        if (line.flags & TECHLINE_OUTPUT && !line.name.IsEmpty())
            names.push_back(line.name);
    }
    return names;
}
