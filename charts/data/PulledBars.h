#pragma once

#include <cstdint>

class CDrawBase;
class CManagerBase;

// The bars of a chart while the mouse pulls them sideways. One is held by its time, so they stay under the pointer when
// others come meanwhile, and when it turns back from beyond the first or the last one. The chart may go before.
class CPulledBars {
public:
    CPulledBars(CManagerBase& chart, int x);
    ~CPulledBars();
    void PullTo(int x);

private:
    CManagerBase& m_chart;
    CDrawBase* const m_diagram;
    const int m_start;
    uint64_t m_held = 0;
};
