#pragma once

#include <memory>
#include <vector>

#include "common/Kline.h"
#include "helpers/quotes/ChartPeriod.h"
#include "outside/sharedon/ChinaTime.h"

// Places without a bar have no date.
inline bool IsRealBar(const common::KlineBar& bar) {
    return bar.time >= china::DATE_UNIT;
}

bool IsSameBar(uint64_t last, uint64_t time, short period, const CustomPeriod& custom);
// The same period replaces the last bar, a later one is added, an older one ignored (false).
bool JoinPushedBar(std::vector<common::KlineBar>& bars, const common::KlineBar& bar, short period,
                   const CustomPeriod& custom);

// The bars of a chart, oldest first, and how wide they are drawn. The bars are shared and never change.
class CKLineData {
public:
    using Bars = std::vector<common::KlineBar>;

    const Bars& GetBars() const { return *m_bars; }
    std::shared_ptr<const Bars> ShareBars() const { return m_bars; }
    int GetCount() const { return static_cast<int>(m_bars->size()); }
    const common::KlineBar* GetBar(int index) const {  // null outside
        return index >= 0 && index < GetCount() ? &(*m_bars)[index] : nullptr;
    }

    void Clear() { m_bars = std::make_shared<const Bars>(); }
    void SetBars(std::shared_ptr<const Bars> bars) { m_bars = std::move(bars); }
    void TakeBars(Bars& bars) { m_bars = std::make_shared<const Bars>(std::move(bars)); }

    float GetBarWidth() const;                             // pixels from bar to bar
    float ZoomStep(bool zoomIn, bool withShapes = false);  // circles and crosses need some room
    void ResetZoom() { m_nWidthIndex = c_startWidth; }

    int m_nAdjust = 1;  // of prices: 0 none, 1 forward, 2 backward

private:
    static constexpr int c_startWidth = 7;

    std::shared_ptr<const Bars> m_bars = std::make_shared<const Bars>();
    int m_nWidthIndex = c_startWidth;
};
