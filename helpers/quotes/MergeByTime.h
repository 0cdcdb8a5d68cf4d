#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

// Both ascend by time. The inserted records replace all that `base` has between their first and their last time.
template <class Record>
void MergeByTime(std::vector<Record>& base, const std::vector<Record>& inserted) {
    if (inserted.empty())
        return;
    const auto first = std::lower_bound(base.begin(), base.end(), inserted.front().time,
                                        [](const Record& record, uint64_t time) { return record.time < time; });
    const auto last = std::upper_bound(first, base.end(), inserted.back().time,
                                       [](uint64_t time, const Record& record) { return time < record.time; });
    base.insert(base.erase(first, last), inserted.begin(), inserted.end());
}

// A push of the same time is a newer state of the last record; an older one is dropped.
template <class Record>
void ReplaceOrAppendNewer(std::vector<Record>& kept, const Record& record) {
    if (kept.empty() || record.time > kept.back().time)
        kept.push_back(record);
    else if (record.time == kept.back().time)
        kept.back() = record;
}
