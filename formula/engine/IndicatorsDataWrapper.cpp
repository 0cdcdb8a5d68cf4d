#include "formula/engine/IndicatorsDataWrapper.h"

common::Result CIndicatorsDataWrapper::Fetch(IndicatorKind kind, const common::CodeID& code, int adjustKind,
                                             const IIndicators::Range& range, std::vector<IndicatorRecord>& records) {
    if (kind == INDICATOR_MONEY_FLOW)
        return m_service.getMoneyFlowData(code, range, records);
    if (kind == INDICATOR_VALUATION)
        return m_service.getValuationData(code, range, records);
    return m_service.getProfitRatioData(code, range, adjustKind, records);
}

common::Result CIndicatorsDataWrapper::GetRecords(IndicatorKind kind, const common::CodeID& code, int adjustKind,
                                                  uint64_t begin, uint64_t end, std::vector<IndicatorRecord>& records) {
    const std::lock_guard lock(m_lock);
    Records& known = m_records[{kind, code, adjustKind}];
    uint64_t fetchBegin = begin;
    uint64_t fetchEnd = end;
    if (!known.empty()) {
        const uint64_t first = known.begin()->first;
        const uint64_t last = known.rbegin()->first;
        if (begin >= first)
            fetchBegin = last;
        if (end <= last)
            fetchEnd = first;
    }
    common::Result result;
    const bool inside = !known.empty() && begin >= known.begin()->first && end < known.rbegin()->first;
    if (!inside) {
        std::vector<IndicatorRecord> fetched;
        result = Fetch(kind, code, adjustKind, {fetchBegin, fetchEnd}, fetched);
        for (IndicatorRecord& record : fetched) {
            if (result.ok)
                known[record.time] = std::move(record);
        }
    }
    records.clear();
    for (auto record = known.lower_bound(begin); record != known.end() && record->first <= end; ++record)
        records.push_back(record->second);
    return result;
}
