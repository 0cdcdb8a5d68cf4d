#include "charts/data/VisiblePart.h"

#include <algorithm>

void VisiblePart::Fit(int room) {
    if (room <= 0)
        return;
    first = std::max(std::min(last, count) - room, oldest);
    last = std::min(first + room, count);
}

bool VisiblePart::Scroll(int bars, int room) {
    const int wanted = std::min(first + bars, count - 1);
    first = std::max(wanted, oldest);
    last = std::min(first + room, count);
    return wanted >= oldest;
}

void VisiblePart::Follow(const CKLineData::Bars& before, const CKLineData::Bars& now, int oldestNow, int room) {
    const auto moved = [&](int index) {
        if (index < 0 || index >= static_cast<int>(before.size()) || now.empty())
            return index;
        const auto found = std::ranges::lower_bound(now, before[index].time, {}, &common::KlineBar::time);
        return static_cast<int>(std::min(found, now.end() - 1) - now.begin());
    };
    const bool atNewest = IsAtNewest();
    count = static_cast<int>(now.size());
    oldest = std::min(oldestNow, count);
    last = atNewest ? count : moved(last - 1) + 1;
    first = std::min(oldest, last);
    cursor = moved(cursor);
    markFirst = moved(markFirst);
    markLast = moved(markLast);
    Fit(room);
}
