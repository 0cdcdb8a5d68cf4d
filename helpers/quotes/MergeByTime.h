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
