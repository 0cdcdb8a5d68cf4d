#pragma once

#include <vector>

#include "common/Kline.h"

class CManagerBase;

// Places without a bar have no date.
inline bool IsRealBar(const common::KlineBar& bar) {
    return bar.time >= 1000000000;
}

// The bars of a chart, oldest first, and how wide they are drawn. The owner guards it: bars change on the task thread.
class CKLineData {
public:
    using Bars = std::vector<common::KlineBar>;

    void SetHost(CManagerBase* host) { m_pHost = host; }
    const Bars& GetBars() const { return m_bars; }
    int GetCount() const { return static_cast<int>(m_bars.size()); }
    const common::KlineBar* GetBar(int index) const {  // null outside
        return index >= 0 && index < GetCount() ? &m_bars[index] : nullptr;
    }

    void Clear() { m_bars.clear(); }
    void TakeBars(Bars& bars) { m_bars.swap(bars); }  // the old ones are handed back
    // Joins a pushed bar: the same period replaces the last bar, a later one is added, an older one ignored (false).
    bool UpdateRealTimeBar(const common::KlineBar& bar);
    bool IsSameBar(uint64_t last, uint64_t time, short period) const;

    float GetBarWidth() const;  // pixels from bar to bar
    float ZoomStep(bool zoomIn);
    void ResetZoom() { m_nWidthIndex = c_startWidth; }
    bool IsSmallestWidth() const { return m_nWidthIndex == 0; }

    // Whether the bars cover a request already: enough of them, or back to the day when trading began.
    bool HasEnoughBars(int count, const common::TermInfo& period, uint64_t begin) const;

    int m_nAdjust = 1;  // of prices: 0 none, 1 forward, 2 backward

private:
    static constexpr int c_startWidth = 7;

    Bars m_bars;
    int m_nWidthIndex = c_startWidth;
    CManagerBase* m_pHost = nullptr;
};
