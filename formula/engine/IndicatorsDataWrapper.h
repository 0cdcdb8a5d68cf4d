#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <tuple>
#include <vector>

#include "common/CodeID.h"
#include "common/Result.h"
#include "marketdata/IIndicators.h"

// Figures of a day that the data center works out.
enum IndicatorKind {
    INDICATOR_MONEY_FLOW,    // 8: buying and selling amount of the largest to the smallest orders
    INDICATOR_VALUATION,     // 4: upper and lower line, the same for prices adjusted forward
    INDICATOR_PROFIT_RATIO,  // 1; depends on the price adjustment
};

// The days' figures of one calculator. What was fetched is kept, so that a longer range costs only what it adds; the
// last known day is fetched again.
class CIndicatorsDataWrapper {
public:
    explicit CIndicatorsDataWrapper(IIndicators& service) : m_service(service) {}

    struct Question {
        IndicatorKind kind;
        common::CodeID code;
        int adjustKind;
        uint64_t begin, end;  // days, with 17 digits
    };

    // Waits for the service. What it has answered is good for a minute unless the number of bars changes, also when
    // that was nothing; a failure is good for some seconds.
    void Fetch(const Question& question, int bars);
    std::vector<IndicatorRecord> GetRecords(const Question& question);  // that are there: never waits

private:
    using Key = std::tuple<IndicatorKind, common::CodeID, int>;
    struct Known {
        std::map<uint64_t, IndicatorRecord> records;
        uint64_t begin = UINT64_MAX;  // the first day that was asked for; its record may be missing
        int bars = -1;                // when they were asked for
        uint64_t goodUntil = 0;
    };

    static Key KeyOf(const Question& question) { return {question.kind, question.code, question.adjustKind}; }
    common::Result Ask(const Question& question, std::vector<IndicatorRecord>& records);

    IIndicators& m_service;
    std::mutex m_lock;  // not held while the service is waited for
    std::map<Key, Known> m_known;
};
