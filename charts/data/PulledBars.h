#pragma once

class CDrawBase;
class CManagerBase;

// The bars of a chart while the mouse pulls them sideways. They stay under the pointer, also when others come meanwhile
// or when it turns back from beyond the first or the last one. The chart may go before.
class CPulledBars {
public:
    CPulledBars(CManagerBase& chart, int x);
    ~CPulledBars();
    void PullTo(int x);

private:
    CManagerBase& m_chart;
    CDrawBase* const m_diagram;
    float m_pulledTo;  // less than a bar behind the pointer, or at an end of the bars
};
