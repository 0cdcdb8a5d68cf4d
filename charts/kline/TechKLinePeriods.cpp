// Another period, and the other kind of chart.
#include "charts/kline/TechKLineMgr.h"

namespace {

constexpr UINT c_pageMessage = 10003;

CString PeriodName(short period) {
    switch (period) {
        case PERIOD_TICK:
            return "Tick线";
        case PERIOD_MINUTE1:
            return "1分";
        case PERIOD_MINUTE5:
            return "5分";
        case PERIOD_MINUTE15:
            return "15分";
        case PERIOD_MINUTE30:
            return "30分";
        case PERIOD_MINUTE60:
            return "60分";
        case PERIOD_MINUTE120:
            return "120分";
        case PERIOD_DAY:
            return "日K";
        case PERIOD_WEEK:
            return "周K";
        case PERIOD_MONTH:
            return "月K";
        case PERIOD_QUARTER:
            return "季K";
        case PERIOD_YEAR:
            return "年K";
        case PERIOD_CUSTOM:
            return "多日线";
        default:
            return "K线图";
    }
}

}  // namespace

void CTechKLineMgr::PostChartKind(short kind) {
    if (!m_pRegionNode)
        return;
    CDrawBaseParam param;
    param.SetInt("diagram_msg_id", LAYOUT_CHART_KIND);
    param.SetInt("tech_type", kind);
    m_pRegionNode->PostDiagramMsg(c_pageMessage, &param, "", "", "public_owner", 1);
}

void CTechKLineMgr::PostOpenLayout(const CString& layout, int value) {
    if (!m_pRegionNode)
        return;
    CDrawBaseParam param;
    param.SetString("diagram_layout_name", layout);
    param.SetInt("diagram_msg_id", LAYOUT_COMPOSITION);
    param.SetCodeID(m_codeProperty.code);
    param.SetInt("diagram_no_req_stocklist", 1);
    param.SetInt("int", value);
    m_pRegionNode->PostDiagramMsg(c_pageMessage, &param, "", "", "public_owner", 1);
}

// From minutes the page goes to bars of that period, and its other diagrams with it.
void CTechKLineMgr::SwitchPeriod(short period, int flag) {
    LogAction("分时K线", m_nTechType == CHART_FENSHI ? CString("分时") : PeriodName(period));
    if (period == PERIOD_CUSTOM && m_pBottom && !m_pBottom->ChooseCustomPeriod(false)) {
        SyncPeriodItem();
        return;
    }
    if (m_nTechType == CHART_FENSHI)
        PostChartKind(static_cast<short>(PeriodToTechType(period) | CHART_KLINE));
    else
        ChangePeriod(period, flag || period == PERIOD_CUSTOM);
}

int CTechKLineMgr::ChangePeriod(short period, BOOL force) {
    if (!force && period == m_nPeriod)
        return -1;
    ClearMoveTip();
    if (m_nTechType == CHART_KLINE && (period == PERIOD_TICK) != (m_nPeriod == PERIOD_TICK))
        ShowTicksAlone(period == PERIOD_TICK);
    {
        const std::lock_guard lock(m_mtxData);
        m_nPeriod = period;
        m_kline.Clear();
        if (m_nTechType == CHART_KLINE) {
            SetVisibleRange(0, 0, 0);
            m_bAtLastBar = true;
        }
        if (m_pBottom)
            m_pBottom->SetPeriod(period);
        ResetCursor();
    }
    SetLayerParam();
    UpdateToolBar();
    NotifyCostPeriod();
    if (!m_codeProperty.code.code.empty())
        requestData(m_codeProperty, true);
    InvalidateRect({});
    return 0;
}

// Single trades are a line of prices alone, without indicators.
void CTechKLineMgr::ShowTicksAlone(bool alone) {
    const std::lock_guard lock(m_mtxData);
    const PanePtr main = GetMainPane();
    if (!main)
        return;
    RestoreMaximisedPanes();
    for (const PanePtr& pane : GetPaneList()) {
        if (pane != main)
            pane->SetVisible(!alone);
    }
    if (m_pPaneLayout) {
        m_pPaneLayout->SetMainPaneAlone(alone);
        m_pPaneLayout->LayoutPanes(GetPaneArea());
    }
}

int CTechKLineMgr::SwitchTechType() {
    const bool known = !(m_nTechType == CHART_KLINE ? m_listFenshiPanes : m_listKLinePanes).empty();
    ShowOtherKind();
    if (!m_codeProperty.code.code.empty())
        requestData(m_codeProperty, true);
    return known;
}

// Each kind keeps its panes and their places. What it held is on the screen at once, until its data comes anew: nothing
// was pushed to it meanwhile.
void CTechKLineMgr::ShowOtherKind() {
    SaveLayoutIfChanged();
    ClearMoveTip();
    CancelAllRequests();
    int held = 0;
    {
        const std::lock_guard lock(m_mtxData);
        m_pDragPane.reset();
        m_nTechType = m_nTechType == CHART_KLINE ? CHART_FENSHI : CHART_KLINE;
        std::swap(m_pPaneLayout, m_pHiddenLayout);
        ResetCursor();
        held = m_nTechType == CHART_KLINE ? m_kline.GetCount() : m_fenshi.GetPointCount();
        SetVisibleRange(0, held, held);
        m_bAtLastBar = true;
    }
    SetLayerParam();
    ReCreate(nullptr);
    if (m_nTechType == CHART_KLINE)
        m_nRequestCount = max(m_nRequestCount, held);  // the older bars that the user has fetched stay
    UpdateToolBar();
    RebuildTemplateMenu();
}
