/*
 * Turns the days reported by a quote service into marks below the bars of those days. Recalculate
 * drives it: it subscribes when the host's security has changed and rebuilds the lines when the
 * bars or the days are new. Answers come back through a relay and the pane's mailbox to TakeDates,
 * which stores them and asks for a repaint. Two members hold the state: m_nRequestId is -1 while
 * nothing is subscribed, and an empty m_bars means that the lines are out of date.
 */
#include "charts/panes/DrawTechLinePLMR.h"

#include <set>
#include <utility>

#include "formula/Calcora.h"
#include "outside/sharedon/ChinaTime.h"

// The service may hold it longer than the pane lives.
class CDrawTechLinePLMR::Relay final : public common::PLMRQuoteCallBacker {
public:
    explicit Relay(CDrawTechLinePLMR& pane) : m_pane(&pane), m_address(pane.m_mailbox.GetAddress()) {}
    void onPLMRQuoteData(int id, const common::Result& result, const std::vector<int>& days) override {
        // The days are captured by value, because the reference belongs to the caller and the task
        // may run after this call has returned.
        if (result.ok)
            m_address.Post([pane = m_pane, id, days] { pane->TakeDates(id, days); });
    }

private:
    CDrawTechLinePLMR* const m_pane;
    const CMailbox::Address m_address;
};

CDrawTechLinePLMR::CDrawTechLinePLMR(CManagerBase* host, IRegionNode* region, float barWidth, IPLMRQuote* quotes)
    : CDrawTechLine(host, region, barWidth), m_pQuote(quotes) {
    SetOverlay(1);
    SetIndexProperty(PROPERTY_MAIN_CHART | PROPERTY_SYSTEM);
}

CDrawTechLinePLMR::~CDrawTechLinePLMR() {
    // Must come before release(), as it still calls the service. The pane gives up the quotes
    // object it was constructed with.
    Unsubscribe();
    m_pQuote->release();
}

void CDrawTechLinePLMR::Subscribe() {
    Unsubscribe();
    m_code = m_pManager->GetCodeProperty()->code;
    if (m_code.code.empty())
        return;
    const int id = m_pQuote->generateRequestID();
    // The number is kept only on success; at -1, Recalculate tries again once the bars have
    // changed.
    if (m_pQuote->subscribe(id, {m_code, std::make_shared<Relay>(*this)}).ok)
        m_nRequestId = id;
}

void CDrawTechLinePLMR::TakeDates(int id, const std::vector<int>& days) {
    // An answer to an earlier request may still arrive after a change of security. If 7 comes
    // while 8 is current, it is dropped.
    if (id != m_nRequestId)
        return;
    m_dates = days;
    // Forces a rebuild in the next Recalculate although the bars are the same.
    m_bars.reset();
    m_pManager->InvalidateRect({});
}

void CDrawTechLinePLMR::Unsubscribe() {
    m_dates.clear();
    m_bars.reset();
    // The number is back at -1 before the service is called, so a second Unsubscribe does not
    // cancel twice.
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
    // Compares the shared pointers, not the contents. Subscribe has emptied m_bars, so marks of
    // the former security are replaced even before new days arrive.
    if (bars == m_bars)
        return;
    m_bars = bars;
    BuildSignalLines();
}

// Every bar of such a day, also on charts of minutes.
void CDrawTechLinePLMR::BuildSignalLines() {
    constexpr double c_belowBar = 0.9;  // of the lowest price
    constexpr BYTE c_icon = 0;  // an arrow up to the bar
    const CKLineData::Bars& bars = *m_bars;
    // At least 1, to keep the division below sound: a low of 2000 with a unit of 100 puts the mark
    // at 18.
    const double unit = max(m_pManager->GetCodeProperty()->priceUnit, 1.0);
    const std::set<int> dates(m_dates.begin(), m_dates.end());
    m_lines.clear();
    // An item has a single kind, so text and icon need a line each, with equal values.
    for (const BYTE kind : {ITEM_TEXT, ITEM_ICON}) {
        CTechLineData& line = *m_lines.emplace_back(std::make_unique<CTechLineData>());
        line.flags |= TECHLINE_OUTPUT | TECHLINE_ITEMS;
        line.AllocValues(static_cast<int>(bars.size()));
        for (size_t i = 0; i < bars.size(); ++i) {
            if (!dates.count(static_cast<int>(bars[i].time / china::DATE_UNIT)))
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
