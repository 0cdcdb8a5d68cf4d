// Further securities over the prices: the index of the market, that of the industry, and stocks that the user picks.
#include <algorithm>
#include <set>

#include "charts/data/Texts.h"
#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/DrawTStockTrendAdd.h"
#include "charts/panes/TechKLineImpAdd.h"
#include "marketdata/ICodePropertyMng.h"
#include "platform/text/Language.h"
#include "platform/user/User.h"

namespace {

// This is both the limit of overlays and the number of colours that are tried, so a free colour is
// found for each one that is let in.
constexpr int c_mostOverlays = 8;

// Null for a pane of another kind. The callers use the result unchecked, so they may pass only
// overlaid securities.
OverlaidSecurity* OverlayOf(const PanePtr& pane) {
    return dynamic_cast<OverlaidSecurity*>(pane.get());
}

// The indexes have colours of their own, unless a stock has taken one already.
int FreeColor(const PaneList& overlays, int mode) {
    std::set<int> used;
    for (const PanePtr& pane : overlays)
        used.insert(OverlayOf(pane)->m_nColor);
    // An index starts from its mode as colour, a stock from 0; if that is taken, the numbers are
    // tried from 0 upwards. With 0 and 1 in use, a stock gets 2.
    int color = mode == OVERLAY_STOCK ? 0 : mode;
    for (int i = 0; i < c_mostOverlays && used.count(color); ++i)
        color = i;
    return color;
}

}  // namespace

PanePtr CTechKLineMgr::FindOverlay(int mode) {
    const PaneList overlays = Panes().Collect(PANE_OVERLAY_STOCK);
    const auto found = std::find_if(overlays.begin(), overlays.end(),
                                    [mode](const PanePtr& pane) { return OverlayOf(pane)->m_nMode == mode; });
    return found == overlays.end() ? PanePtr() : *found;
}

// True means that the user has been told and the caller must stop. On the minutes m_nPeriod does
// not matter.
bool CTechKLineMgr::RefuseOverlays() {
    if (!ShowsBars() || m_nPeriod != PERIOD_TICK)
        return false;
    MessageBox(GetHWnd(), ChartText(c_noOverlayOnTicksText), "提示", MB_OK | MB_ICONINFORMATION);
    return true;
}

// Chosen again, it goes.
int CTechKLineMgr::AddOverlayCode(const common::CodeID& code, bool toggle, int mode, CString* why) {
    // Removing an overlay or changing its mode counts as done too. Without a main pane the result
    // is 0, so callers test for more than 0.
    constexpr int c_done = 16, c_refused = -1;
    const PaneList overlays = Panes().Collect(PANE_OVERLAY_STOCK);
    for (const PanePtr& pane : overlays) {
        // Only with toggle is a security that is already overlaid looked for.
        if (!toggle || pane->GetCodeProperty()->code != code)
            continue;
        // A stock that is already there as an index stays as it is, while an index takes over the
        // pane of a stock, which keeps its colour.
        if (OverlayOf(pane)->m_nMode == mode)
            RemovePane(pane);
        else if (mode != OVERLAY_STOCK)
            OverlayOf(pane)->m_nMode = mode;
        return c_done;
    }
    const bool isOwn = code == m_codeProperty.code;
    if (isOwn || overlays.size() >= c_mostOverlays) {
        // Only these two refusals fill in a reason; the one for ticks shows its own message.
        if (why)
            *why = isOwn ? text::InUsersCharacters("图上的品种不能叠加到自身。")
                         : text::InUsersCharacters("最多叠加%d个品种。", c_mostOverlays);
        return c_refused;
    }
    if (RefuseOverlays())
        return c_refused;
    // For a code that is not known, the code itself serves as the name.
    common::CodeProperty property{.code = code, .name = code.code};
    if (const auto known = PropertyOf(code))
        property = *known;
    const PanePtr main = GetMainPane();
    if (!main)
        return 0;
    PanePtr pane;
    // Overlaid bars take the bar width of the main pane, and minutes its capacity, so that both
    // lie on the same columns. Prices of different height can share one axis only as percentages.
    if (ShowsBars()) {
        pane = std::make_shared<CTechKLineImpAdd>(this, GetRegionNode(), main->GetBarWidth());
        SetScaleMode(SCALE_PERCENT);
    } else {
        pane = std::make_shared<CDrawTStockTrendAdd>(this, GetRegionNode());
        pane->SetBarCount(main->GetBarCapacity());
    }
    pane->SetCodeProperty(&property);
    *OverlayOf(pane) = {mode, FreeColor(overlays, mode)};
    Panes().AddOverMain(pane);
    Changed();
    return c_done;
}

void CTechKLineMgr::AddOverlay(const common::CodeProperty& code, int mode, CString* why) {
    if (code.code.code.empty() || AddOverlayCode(code.code, true, mode, why) <= 0)
        return;
    // This also runs after a removal, since that counts as done, and it covers the overlays that
    // were there before.
    GetMainPane()->SetChartStyle(KLINE_CANDLE);
    for (const PanePtr& pane : Panes().Collect(PANE_OVERLAY_STOCK))
        pane->SetChartStyle(KLINE_CANDLE);
}

void CTechKLineMgr::OverlayRelatedIndex(bool toggle, CString* why) {
    // A lead code gets no index over it, and an index that is not known is passed over silently.
    const auto index = IsLeadCode(nullptr, false) ? nullptr : PropertyOf(MarketIndexOf(m_codeProperty));
    if (index)
        AddOverlayCode(index->code, toggle, OVERLAY_MARKET, why);
}

void CTechKLineMgr::RemoveAllOverlays() {
    // The collected list is a copy, so panes can be removed while it is walked.
    const PaneList overlays = Panes().Collect(PANE_OVERLAY_STOCK);
    for (const PanePtr& pane : overlays)
        RemovePane(pane);
}

// The indexes that the settings ask for, of stocks only. The review of a past day has none.
void CTechKLineMgr::ApplyOverlaySettings(CString* why) {
    IQxKLineTab* tab = GetKLineTab();
    const bool stock = m_variant != historyRecall && m_codeProperty.code.type == common::TYPE_STOCK &&
                       !m_codeProperty.code.code.empty();
    // On ticks nothing is overlaid now; the flag makes ChangePeriod call this again once the
    // period is another one.
    m_bOverlaysDue = GetPeriodType() == PERIOD_TICK;
    for (const int mode : {OVERLAY_MARKET, OVERLAY_INDUSTRY}) {
        if (!GetMainPane() || m_bOverlaysDue)
            break;
        const PanePtr pane = FindOverlay(mode);
        const bool wanted = stock && tab && tab->GetMarketIndustryDisplay(mode);
        const auto index =
            wanted ? PropertyOf(mode == OVERLAY_MARKET ? MarketIndexOf(m_codeProperty) : m_codeProperty.industryBlock)
                   : nullptr;
        // An overlay that is there only gets the new security and keeps its place and colour.
        // AddOverlay also turns the chart to candles, which OverlayRelatedIndex does not.
        if (!index)
            RemovePane(pane);
        else if (pane)
            pane->SetCodeProperty(index.get());
        else if (mode == OVERLAY_MARKET)
            OverlayRelatedIndex(true, why);
        else
            AddOverlay(*index, OVERLAY_INDUSTRY, why);
    }
    Changed();
}
