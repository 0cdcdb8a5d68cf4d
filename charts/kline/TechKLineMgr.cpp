/*
 * Builds the page of the diagram, keeps it in step with its settings while it is shown or hidden,
 * and takes it down. Create lets UpdateParam choose kind and period, then ReCreate loads the
 * panes, makes the bars around them and lays everything out. Bars and minutes each have a pane
 * set, and Panes() gives the one for the kind shown. Changes to the page end in Changed, which
 * stores the panes, renews the wish given to m_series and asks for a repaint. The object has to
 * end through Release, which cuts the callbacks before it deletes.
 */
#include "charts/kline/TechKLineMgr.h"

#include "charts/commands/ChartInput.h"
#include "charts/commands/ChartToolBar.h"
#include "charts/panes/DrawTStockTrend.h"
#include "outside/sharedon/PerformanceTesting.h"

CTechKLineMgr::CTechKLineMgr(Variant variant, std::shared_ptr<IQuoteWrapper> quotes)
    : m_variant(variant), m_series(std::move(quotes), [this] { InvalidateRegion(nullptr, FALSE); }) {
    m_bVisible = TRUE;
    // The other variants start with the intraday chart, until UpdateParam names a kind.
    if (variant == simple)
        m_nTechType = CHART_KLINE;
    if (variant == historyRecall)
        m_bCallAuctionShown = false;
    else if (variant != simple)
        m_pToolBar = std::make_unique<CChartToolBar>(*this);
    m_drawTip.SetDelayShowTime(1000);
    CreateFormulaCalc(this);
    // Comes last, because the manager can call from its own thread as soon as it knows this
    // object, and the members must be ready by then.
    ISelfBlockManager::instance()->registerCallBacker(this);
}

// A drag or a menu that it ends may still hold panes: they give their formulas back now.
CTechKLineMgr::~CTechKLineMgr() {
    for (const CPaneSet* set : {&m_barPanes, &m_minutePanes}) {
        for (const PanePtr& pane : set->GetEvery())
            pane->SetIndicatorName({});
    }
}

// First nothing reaches the diagram any more: a derived class is gone before the destructor here runs.
int CTechKLineMgr::Release() {
    ISelfBlockManager::instance()->unregisterCallBacker(this);
    m_series.Stop();
    m_barPanes.ShowAdvisory(false);
    // The diagram has to come from new, and nothing may touch a member after this line.
    delete this;
    return 0;
}

int CTechKLineMgr::Create(IDrawBaseParam* param) {
    const CPerformanceTesting testing("CTechKLineMgr::Create");
    // Has to precede ReCreate: as long as there is no bottom bar, it merely stores the kind and
    // the period that ReCreate builds with.
    UpdateParam(param);
    ReCreate(param);
    return 1;
}

int CTechKLineMgr::UpdateParam(IDrawBaseParam* param) {
    if (param) {
        m_bIsBlock = param->GetInt("IsBlock", 0) != 0;
        const int techType = param->GetInt("tech_type", 0), type = techType & 15;
        const bool known = type == CHART_FENSHI || type == CHART_KLINE;
        // Once the bottom bar exists, another kind means a real switch of a running chart. Before
        // that, the values are just stored, and a type without period bits keeps the period that
        // was set.
        if (known && m_pBottom && type != m_nTechType) {
            ShowOtherKind();
        } else if (known && !m_pBottom) {
            m_nTechType = static_cast<short>(type);
            m_nPeriod = techType & ~15 ? TechTypeToPeriod(techType & ~15) : m_nPeriod;
            ForgetData();
        }
        if (m_pToolBar)
            m_pToolBar->SetDisplay(param->GetString("tool_bar_display", ""));
    }
    SetLayerParam();
    return 1;
}

// So that the page opens with the same chart again.
void CTechKLineMgr::SetLayerParam() {
    if (m_pRegionNode)
        m_pRegionNode->SetLayerParam("Candora", std::to_string(GetTechType()).c_str());
}

bool CTechKLineMgr::IsOutdated() {
    return m_variant != dova && m_codeProperty.code.market != common::MARKET_EX && Panes().IsOutdated();
}

void CTechKLineMgr::LoadPanes() {
    // The scale means different things: the width of a bar for bars, the number of points in the
    // day for minutes.
    const float scale = ShowsBars() ? m_kline.GetBarWidth() : float(m_fenshi.GetTotalPoints());
    if (IsOutdated())
        Panes().Renew(scale);
    Panes().Load(m_variant == dova, scale);
    FitPanesToPeriod();
}

void CTechKLineMgr::ReCreate(IDrawBaseParam*) {
    const CPerformanceTesting testing("CTechKLineMgr::ReCreate");
    LoadPanes();
    if (ShowsBars()) {
        ChartOptionFlags |= OPTION_VALUE_GRID;
        // The count can grow but does not shrink: with 300 set and room for 420 it becomes 420,
        // with room for 200 it stays 300. LoadPanes must have provided a main pane by now.
        m_nRequestCount = max(m_nRequestCount, GetMainPane()->GetMaxBarCount());
    } else {
        m_drawTools.ClosePalette();
    }
    // The bottom bar also marks the first run: the tool bar is built along with it, and later
    // calls leave both in place.
    if (!m_pBottom) {
        m_pBottom = std::make_unique<CDrawBottom>(this, m_pRegionNode);
        m_pBottom->SetPeriod(m_nPeriod);
        m_nToolBarHeight = m_pToolBar ? m_pToolBar->Build() : 0;
    }
    m_pBottom->SetVisible(ShowsBars());
    if (m_variant == simple)
        m_pBottom->SetPeriodLabel(CDrawBottom::withoutMenu);
    if (m_pTab) {
        m_pTab->ReLoadCfg();
    } else if (m_variant == normal || m_variant == dova) {
        m_pTab = std::make_unique<CTechKLineTab>(this);
        m_nTabHeight = m_pTab->GetHeight();
    }
    // Waits until the heights of the tool bar and the tabs have been set above.
    RecalcLayout();
    ApplyOverlaySettings();
}

// The panes of a history recall and of the extended market are not the user's. Of all others only those in sight are
// stored: what waits behind them may be older than what the settings have.
void CTechKLineMgr::Changed() {
    // Clearing the flags before SaveIfChanged keeps these panes out of the stored settings.
    if (m_variant == historyRecall || m_codeProperty.code.market == common::MARKET_EX)
        m_barPanes.m_bChanged = m_minutePanes.m_bChanged = false;
    if (m_bVisible)
        Panes().SaveIfChanged();
    m_series.Show(MakeWish());
    if (m_pToolBar)
        m_pToolBar->MarkStale();
    InvalidateRect({});
}

// On the manager's thread.
void CTechKLineMgr::onSelfBlockChanged() {
    // This object has no lock, so a call from another thread does no more than mark the tool bar
    // and ask for a repaint.
    if (m_pToolBar)
        m_pToolBar->MarkStale();
    InvalidateRegion(nullptr, FALSE);
}

void CTechKLineMgr::SetRegionNode(IRegionNode* node) {
    for (const CPaneSet* set : {&m_barPanes, &m_minutePanes}) {
        for (const PanePtr& pane : set->GetEvery())
            pane->SetRegionNode(node);
    }
    if (m_pBottom)
        m_pBottom->SetRegionNode(node);
    CDrawBase::SetRegionNode(node);  // waits for a repaint that another thread has begun
    if (m_pToolBar)
        m_pToolBar->SetParentWnd(GetHWnd());
}

void CTechKLineMgr::SetVisible(BOOL visible) {
    CDrawBase::SetVisible(visible);
    // Settings may have changed while the diagram was hidden, so its panes are compared with them
    // on return and loaded anew if they differ.
    if (visible && IsOutdated()) {
        LoadPanes();
        RecalcLayout();
        Changed();
    }
    m_drawTools.FollowChart(visible);
    if (!visible && GetVariant() == historyRecall)
        Leave();  // no other page follows it: its window is closed
}

void CTechKLineMgr::Leave() {
    m_drawTools.Abandon();
    m_series.Cancel();
    ClearMoveTip();
    m_hisTrend.Hide();
    m_timeStatistics.Hide();
    ShowCrossCursor(false);
    ResetCursor();
}

// Changed in their dialog or by another chart.
void CTechKLineMgr::ReloadSettings() {
    // Forced, because an edited custom period still has the same number, and the change would not
    // show from that alone.
    if (m_pBottom && m_pBottom->ReloadCustomPeriod() && m_nPeriod == PERIOD_CUSTOM)
        ChangePeriod(PERIOD_CUSTOM, TRUE);
    if (m_pTab)
        m_pTab->ReLoadCfg();
    ReloadColorFontIfModified();
    // Read now but used near the end, so that the request is made with all settings in place.
    const bool lead = RefreshLeadSetting();
    LoadSettings();
    if (m_variant == historyRecall)
        SetCallAuctionShown(false);
    m_drawTools.FollowSettings();
    for (const PanePtr& pane : m_barPanes.GetEvery())
        pane->LoadSettings();
    // The cast gives null for a missing main pane or one of another type, and the ruler is then
    // skipped.
    if (auto* trend = dynamic_cast<CDrawTStockTrend*>(m_minutePanes.GetMain().get()))
        trend->LoadLimitRuler();
    RecalcLayout();
    if (lead && !ShowsBars())
        requestData(true);
    Changed();
}

int CTechKLineMgr::CollapseToolBar(bool collapse) {
    // Collapsing sets the height for the layout to 0 and keeps the tool bar itself, so expanding
    // just asks it for its height again.
    m_nToolBarHeight = collapse || !m_pToolBar ? 0 : m_pToolBar->GetHeight();
    RecalcLayout();
    InvalidateRect({});
    return 0;
}

int CTechKLineMgr::OnKey(UINT key, UINT repeat, UINT flags) {
    return OnChartKey(*this, key, repeat, flags);
}

int CTechKLineMgr::OnMessage(UINT message, LPARAM value) {
    return OnWizardMessage(*this, message, value);
}

void CTechKLineMgr::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    OnPageMessage(*this, id, param);
}
