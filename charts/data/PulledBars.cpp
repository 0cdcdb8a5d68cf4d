/*
 * Holds a chart's bars from construction to destruction and scrolls them after the pointer. PullTo
 * and the destructor first check that the diagram still lives, since m_chart may dangle by then.
 */
#include "charts/data/PulledBars.h"

#include "charts/data/ManagerBase.h"
#include "diagram/foundation/DrawBase.h"

CPulledBars::CPulledBars(CManagerBase& chart, int x)
    : m_chart(chart), m_diagram(dynamic_cast<CDrawBase*>(&chart)), m_pulledTo(static_cast<float>(x)) {
    chart.HoldBars(true);
}

CPulledBars::~CPulledBars() {
    if (CDrawBase::IsLiveDiagram(m_diagram))
        m_chart.HoldBars(false);
}

void CPulledBars::PullTo(int x) {
    if (!CDrawBase::IsLiveDiagram(m_diagram))
        return;
    int before = 0, first = 0, last = 0;
    m_chart.GetVisibleRange(&before, &last);
    m_chart.ScrollByPixels(static_cast<int>(static_cast<float>(x) - m_pulledTo));
    m_chart.GetVisibleRange(&first, &last);
    // Moves on by the bars really scrolled: from first bar 100 to 98 at width 8 adds 16, and the
    // rest of the pull counts next time.
    m_pulledTo += static_cast<float>(before - first) * m_chart.GetKLineData()->GetBarWidth();
}
