/*
 * Turns the JSON of analysis answers into records. Both lists go through a map keyed by the cut
 * time, which sorts them and leaves the last of several rows with one time; the distribution is a
 * single record with its time uncut.
 */
#include "marketdata/information/AnalysisRecords.h"

#include <map>

#include "marketdata/information/BarTime.h"
#include "outside/sharedon/JsonReader.h"

// Cuts the time down to a multiple of `unit`: with c_minuteUnit a time ending in 093045123 ends in
// 093000000 afterwards. A time that is not positive becomes 0.
static uint64_t timeOf(const Json::Value& record, uint64_t unit) {
    const long long time = JsonInt64(record, "time");
    return time > 0 ? static_cast<uint64_t>(time) / unit * unit : 0;
}

static bool isTradingMinute(uint64_t time) {
    // Hour and minute as one number, 9:30 being 930. Values such as 960 are no clock times, and
    // 1300 is left out while 1130 and 1500 count.
    const uint64_t minute = time % china::DATE_UNIT / c_minuteUnit;
    return minute % 100 < 60 && ((minute >= 930 && minute <= 1130) || (minute >= 1301 && minute <= 1500));
}

template <class Record>
static std::vector<Record> inOrder(const std::map<uint64_t, Record>& byTime) {
    std::vector<Record> records;
    for (const auto& [time, record] : byTime)
        records.push_back(record);
    return records;
}

common::DistributionOfFluctuations readDistribution(const Json::Value& data) {
    common::DistributionOfFluctuations record;
    record.time = timeOf(data, 1);
    record.riseTotal = JsonInt(data, "riseTotal");
    record.fallTotal = JsonInt(data, "fallTotal");
    for (const Json::Value& band : JsonMember(data, "bands"))
        record.bands.push_back(JsonInt(band));
    return record;
}

std::vector<common::TrendOfFluctuations> readTrend(const Json::Value& data) {
    std::map<uint64_t, common::TrendOfFluctuations> minutes;
    for (const Json::Value& row : data) {
        const uint64_t time = timeOf(row, c_minuteUnit);
        if (isTradingMinute(time)) {
            minutes[time] = {time, JsonInt(row, "limitUpCount"), JsonInt(row, "limitDownCount"),
                             JsonInt(row, "nonFlatLimitUpCount")};
        }
    }
    return inOrder(minutes);
}

std::vector<common::StrengthAnalysis> readStrength(const Json::Value& data) {
    std::map<uint64_t, common::StrengthAnalysis> days;
    for (const Json::Value& row : data) {
        // A row without a usable time gives 0 and is skipped.
        if (const uint64_t time = timeOf(row, china::DATE_UNIT))
            days[time] = {time, JsonInt(row, "threeDayLimitUpCount"), JsonInt(row, "threeDayLimitDownCount")};
    }
    return inOrder(days);
}
