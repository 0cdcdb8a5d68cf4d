#include "charts/panes/DrawTechLinePLMR.h"

#include <mutex>
#include <set>
#include <utility>

#include "charts/series/Mailbox.h"
#include "formula/Calcora.h"

// Stands between the service's threads and the pane, which may be closed at any time.
class CDrawTechLinePLMR::Relay : public common::PLMRQuoteCallBacker {
public:
    Relay(CManagerBase* host, int id) : m_host(host), m_id(id) {}
    void Release() {
        const std::lock_guard lock(m_lock);
        m_host = nullptr;
    }
    void onPLMRQuoteData(int id, const common::Result& result, const std::vector<int>& days) override {
        const std::lock_guard lock(m_lock);
        if (!m_host || !result.ok || id != m_id)
            return;
        dates.Put(std::make_shared<const std::vector<int>>(days));
        m_host->InvalidateRect({});
    }

    CNewestValue<std::vector<int>> dates;

private:
    std::mutex m_lock;
    CManagerBase* m_host;
    const int m_id;
};

CDrawTechLinePLMR::CDrawTechLinePLMR(CManagerBase* host, IRegionNode* region, float barWidth, IPLMRQuote* quotes)
    : CDrawTechLine(host, region, barWidth), m_pQuote(quotes) {
    SetOverlay(1);
    SetIndexProperty(PROPERTY_MAIN_CHART | PROPERTY_SYSTEM);
}

CDrawTechLinePLMR::~CDrawTechLinePLMR() {
    Unsubscribe();
    m_pQuote->release();
}

void CDrawTechLinePLMR::Subscribe() {
    Unsubscribe();
    m_code = m_pManager->GetCodeProperty()->code;
    if (m_code.code.empty())
        return;
    const int id = m_pQuote->generateRequestID();
    m_pRelay = std::make_shared<Relay>(m_pManager, id);
    if (m_pQuote->subscribe(id, {m_code, m_pRelay}).ok)
        m_nRequestId = id;
}

void CDrawTechLinePLMR::Unsubscribe() {
    if (m_pRelay)
        std::exchange(m_pRelay, nullptr)->Release();
    if (m_nRequestId >= 0)
        m_pQuote->unsubscribe(std::exchange(m_nRequestId, -1));
}

void CDrawTechLinePLMR::SetVisible(BOOL visible) {
    CDrawTechLine::SetVisible(visible);
    if (!visible)
        Unsubscribe();
    else if (!m_code.code.empty())
        Subscribe();
}

// A subscription that failed is tried again with the next bars.
void CDrawTechLinePLMR::Recalculate() {
    if (!IsVisible())
        return;
    const auto bars = m_pManager->GetKLineData()->ShareBars();
    if (m_code != m_pManager->GetCodeProperty()->code || (m_nRequestId < 0 && bars != m_bars))
        Subscribe();
    const auto dates = m_pRelay ? m_pRelay->dates.Get() : nullptr;
    if (bars == m_bars && dates == m_dates)
        return;
    m_bars = bars;
    m_dates = dates;
    BuildSignalLines();
}

// Every bar of such a day, also on charts of minutes.
void CDrawTechLinePLMR::BuildSignalLines() {
    constexpr uint64_t c_dateUnit = 1000000000;
    constexpr double c_belowBar = 0.9;  // of the lowest price
    constexpr BYTE c_icon = 3;
    const CKLineData::Bars& bars = *m_bars;
    const double unit = max(m_pManager->GetCodeProperty()->priceUnit, 1.0);
    const std::set<int> dates = m_dates ? std::set<int>(m_dates->begin(), m_dates->end()) : std::set<int>();
    m_lines.clear();
    for (const BYTE kind : {ITEM_TEXT, ITEM_ICON}) {
        CTechLineData& line = *m_lines.emplace_back(std::make_unique<CTechLineData>());
        line.flags |= TECHLINE_OUTPUT | TECHLINE_ITEMS;
        line.AllocValues(static_cast<int>(bars.size()));
        for (size_t i = 0; i < bars.size(); ++i) {
            if (!dates.count(static_cast<int>(bars[i].time / c_dateUnit)))
                continue;
            line.values[i].value = bars[i].low * c_belowBar / unit;
            line.values[i].item = std::make_unique<DrawingItem>();
            line.values[i].item->kind = kind;
            if (kind == ITEM_TEXT)
                line.values[i].item->text = "加";
            else
                line.values[i].item->byte1 = c_icon;
        }
    }
}
