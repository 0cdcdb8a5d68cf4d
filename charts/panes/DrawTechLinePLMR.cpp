#include "charts/panes/DrawTechLinePLMR.h"

#include "charts/kline/TechKLineMgr.h"

// Stands between the service's threads and the pane, which may be closed at any time.
class CDrawTechLinePLMR::Relay : public common::PLMRQuoteCallBacker {
public:
    explicit Relay(CDrawTechLinePLMR* owner) : m_owner(owner) {}
    void Release() {
        const std::lock_guard lock(m_lock);
        m_owner = nullptr;
    }
    void onPLMRQuoteData(int id, const common::Result& result, const std::vector<int>& dates) override {
        const std::lock_guard lock(m_lock);
        if (m_owner && result.ok && id == m_owner->m_nRequestId)
            m_owner->TakeDates(id, dates);
    }

private:
    std::mutex m_lock;
    CDrawTechLinePLMR* m_owner;
};

CDrawTechLinePLMR::CDrawTechLinePLMR(CTechKLineMgr* owner, IRegionNode* region, float barWidth, IPLMRQuote* quotes)
    : CDrawTechLine(owner, region, barWidth),
      m_pOwner(owner),
      m_pQuote(quotes),
      m_pRelay(std::make_shared<Relay>(this)) {
    SetOverlay(1);
    SetIndexProperty(PROPERTY_MAIN_CHART | PROPERTY_SYSTEM);
}

CDrawTechLinePLMR::~CDrawTechLinePLMR() {
    m_pRelay->Release();
    Unsubscribe();
    m_pQuote->release();
}

void CDrawTechLinePLMR::Subscribe() {
    Unsubscribe();
    m_code = m_pOwner->GetCodeProperty()->code;
    m_setSignalDates.clear();
    if (m_code.code.empty())
        return;
    const int id = m_pQuote->generateRequestID();
    m_nRequestId = id;  // before the request goes out: its answer may be faster than the call
    if (!m_pQuote->subscribe(id, {m_code, m_pRelay}).ok)
        m_nRequestId = -1;
}

void CDrawTechLinePLMR::Unsubscribe() {
    if (const int id = m_nRequestId.exchange(-1); id >= 0)
        m_pQuote->unsubscribe(id);
}

void CDrawTechLinePLMR::SetVisible(BOOL visible) {
    CDrawTechLine::SetVisible(visible);
    if (!visible)
        Unsubscribe();
    else if (!m_code.code.empty())
        Subscribe();
}

void CDrawTechLinePLMR::Recalculate() {
    if (!IsVisible())
        return;
    if (m_nRequestId < 0 || m_code != m_pOwner->GetCodeProperty()->code)
        Subscribe();
    BuildSignalLines();
}

void CDrawTechLinePLMR::TakeDates(int id, const std::vector<int>& dates) {
    m_pOwner->PostPaneWork(weak_from_this(), [this, id, dates](CTechKLineImp&) {
        if (id != m_nRequestId)
            return;
        m_setSignalDates = {dates.begin(), dates.end()};
        BuildSignalLines();
    });
}

// Every bar of such a day, also on charts of minutes.
void CDrawTechLinePLMR::BuildSignalLines() {
    constexpr uint64_t c_dateUnit = 1000000000;
    constexpr double c_belowBar = 0.9;  // of the lowest price
    constexpr BYTE c_icon = 3;
    const CKLineData::Bars& bars = m_pOwner->GetKLineData()->GetBars();
    const double unit = max(m_pOwner->GetCodeProperty()->priceUnit, 1.0);
    TechLines lines;
    for (const BYTE kind : {ITEM_TEXT, ITEM_ICON}) {
        CTechLineData& line = *lines.emplace_back(std::make_unique<CTechLineData>());
        line.flags |= TECHLINE_OUTPUT | TECHLINE_ITEMS;
        line.AllocValues(static_cast<int>(bars.size()));
        for (size_t i = 0; i < bars.size(); ++i) {
            if (!m_setSignalDates.count(static_cast<int>(bars[i].time / c_dateUnit)))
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
    SetLines(std::move(lines), {});
}
