/*
 * Moves a window of visible bars over an array that can grow at both ends. Fit rebuilds the window
 * from its right edge; ReturnTo, called after it, records an edge that Fit has pushed to the
 * right, so that the next Fit counts from there again. Follow translates the indexes by bar time
 * and then runs Fit.
 */
#include "charts/data/VisiblePart.h"

#include <algorithm>

void VisiblePart::Fit(int room) {
    if (room <= 0)
        return;
    const bool returns = last == fillsUpTo;
    // With oldest 100, last 150 and room 80 the window becomes 100 to 180; after ReturnTo(150) a
    // later Fit counts back from 150 instead.
    first = std::max(std::min(returns ? edgeThen : last, count) - room, oldest);
    last = std::min(first + room, count);
    fillsUpTo = returns && last > edgeThen ? last : -1;
}

bool VisiblePart::ReturnTo(int edge) {
    if (last == fillsUpTo)  // from farther back
        return true;
    // With oldest at 0 there are no older bars to wait for.
    if (last <= edge || oldest == 0)
        return false;
    edgeThen = edge;
    fillsUpTo = last;
    return true;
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
    const auto timeOf = [](const CKLineData::Bars& bars, int index) {
        return index < static_cast<int>(bars.size()) ? bars[index].time : 0;
    };
    const bool olderCame = oldestNow == 0 || timeOf(now, oldestNow) < timeOf(before, oldest);  // not only a push
    // Taken before count, first and last change, since they describe the old array.
    const bool returns = last == fillsUpTo, atNewest = IsAtNewest(), isPulled = isHeld && !(atNewest && Size() >= room);
    const int edge = moved(edgeThen - 1) + 1, held = moved(first);
    count = static_cast<int>(now.size());
    oldest = std::min(oldestNow, count);
    last = returns && olderCame ? edge : atNewest ? count : moved(last - 1) + 1;
    // This start stands when room is 0, because Fit then leaves early.
    first = std::min(oldest, last);
    cursor = moved(cursor);
    markFirst = moved(markFirst);
    markLast = moved(markLast);
    fillsUpTo = -1;
    Fit(room);
    if (isPulled) {
        first = std::clamp(held, oldest, count);
        last = std::min(first + room, count);
    } else if (returns && !olderCame) {
        ReturnTo(edge);
    }
}
