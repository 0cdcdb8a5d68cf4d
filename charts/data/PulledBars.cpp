#include "charts/data/PulledBars.h"

#include <algorithm>

#include "charts/data/ManagerBase.h"
#include "diagram/foundation/DrawBase.h"

CPulledBars::CPulledBars(CManagerBase& chart, int x)
    : m_chart(chart), m_diagram(dynamic_cast<CDrawBase*>(&chart)), m_start(x) {
    int first = 0, last = 0;
    chart.GetVisibleRange(&first, &last);
    m_held = chart.GetBarTime(first);
    chart.HoldBars(true);
}

CPulledBars::~CPulledBars() {
    if (CDrawBase::IsLiveDiagram(m_diagram))
        m_chart.HoldBars(false);
}

void CPulledBars::PullTo(int x) {
    if (!CDrawBase::IsLiveDiagram(m_diagram))
        return;
    const CKLineData& data = *m_chart.GetKLineData();
    const CKLineData::Bars& bars = data.GetBars();
    int first = 0, last = 0;
    m_chart.GetVisibleRange(&first, &last);
    const auto held = std::ranges::lower_bound(bars, m_held, {}, &common::KlineBar::time) - bars.begin();
    const float pulled = static_cast<float>(held - first) * data.GetBarWidth();
    m_chart.ScrollByPixels(static_cast<int>(static_cast<float>(x - m_start) - pulled));
}
