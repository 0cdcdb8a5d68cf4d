/*
 * Keeps daily figures from a service and asks only for the days it lacks. Fetch may wait for the
 * service and fills m_known; GetRecords reads from it under the same lock, which is free during
 * the wait.
 */
#include "formula/engine/IndicatorsDataWrapper.h"

#include <algorithm>

#include "outside/sharedon/TimeLimits.h"

constexpr uint64_t ANSWER_LIFETIME = 60000, FAILURE_LIFETIME = 5000;  // milliseconds

common::Result CIndicatorsDataWrapper::Ask(const Question& question, std::vector<IndicatorRecord>& records) {
    const IIndicators::Range range(question.begin, question.end);
    if (question.kind == INDICATOR_MONEY_FLOW)
        return m_service.getMoneyFlowData(question.code, range, records);
    if (question.kind == INDICATOR_VALUATION)
        return m_service.getValuationData(question.code, range, records);
    return m_service.getProfitRatioData(question.code, range, question.adjustKind, records);
}

void CIndicatorsDataWrapper::Fetch(const Question& question, int bars) {
    const uint64_t now = SteadyClock::Now();
    Question missing = question;
    {
        const std::lock_guard lock(m_lock);
        Known& known = m_known[KeyOf(question)];
        if (bars == known.bars && now < known.goodUntil)
            return;
        known.bars = bars;
        // Set before the service is asked, so that a second caller with as many bars does not ask
        // again during the wait.
        known.goodUntil = now + ANSWER_LIFETIME;
        if (!known.records.empty()) {
            const uint64_t last = known.records.rbegin()->first;
            const bool hasBegin = question.begin >= known.begin, hasEnd = question.end < last;
            if (hasBegin && hasEnd)
                return;
            // The known days stay without a hole: with the 10th to the 20th known, a question for
            // the 15th to the 25th fetches from the 20th on, and one for the 2nd to the 5th
            // fetches up to the 10th.
            if (hasBegin)
                missing.begin = last;
            else if (hasEnd)
                missing.end = known.begin;
        }
    }
    std::vector<IndicatorRecord> fetched;
    const common::Result result = Ask(missing, fetched);
    const std::lock_guard lock(m_lock);
    Known& known = m_known[KeyOf(question)];
    if (!result.ok) {
        // Older records stay; the five seconds count from before the question.
        known.goodUntil = now + FAILURE_LIFETIME;
        return;
    }
    known.begin = std::min(known.begin, missing.begin);
    for (IndicatorRecord& record : fetched)
        known.records[record.time] = std::move(record);
}

std::vector<IndicatorRecord> CIndicatorsDataWrapper::GetRecords(const Question& question) {
    std::vector<IndicatorRecord> records;
    const std::lock_guard lock(m_lock);
    const auto& known = m_known[KeyOf(question)].records;
    // Both ends are included, and the records come in order of time.
    for (auto record = known.lower_bound(question.begin); record != known.end() && record->first <= question.end;
         ++record)
        records.push_back(record->second);
    return records;
}
