#include "tools/warnings/IndicatorRound.h"

#include "diagram/foundation/TechLineData.h"
#include "formula/engine/CalcSeries.h"
#include "helpers/quotes/ChartPeriod.h"
#include "outside/sharedon/TimeHelper.h"
#include "tools/core/Services.h"

namespace {

constexpr int c_barCount = 500;  // enough for a year's average, and for smoothed lines to settle

ICalcoraMng* Formulas() {
    return FindService<ICalcoraMng>("Calcora.CalcoraMng");
}

common::KlineRequest DayBarsOf(const common::CodeID& code) {
    long date = 0, time = 0;
    TimeHelper::getServerTime(date, time);
    common::KlineRequest request;
    request.code = code;
    request.period = PeriodToKlineType(PERIOD_DAY);
    request.end = date * 1000000000ull + time;
    request.count = c_barCount;
    return request;
}

}  // namespace

CIndicatorRound::CIndicatorRound(const std::set<IndicatorKey>& wanted) {
    ICalcoraMng* formulas = Formulas();
    for (const IndicatorKey& key : wanted) {
        const auto security = tools::FindSecurity(key.code);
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
            CCalcSeries values;
            calculator->Calc(key.formula, INDEX_TECHNICAL);
            if (calculator->GetLineData(key.formula, key.line, &values) && values.Count() > 0 &&
                values.Has(values.Count() - 1))
                m_values[key] = values[values.Count() - 1];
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
    std::vector<CTechLineData*> records;
    for (CTechLineData& line : lines)
        records.push_back(&line);
    calculator->GetLineInfo(formula, INDEX_TECHNICAL, &records);
    formulas->ReleaseFormulaCalc(calculator);
    std::vector<CString> names;
    for (const CTechLineData& line : lines) {
        if (!line.name.IsEmpty())
            names.push_back(line.name);
    }
    return names;
}
