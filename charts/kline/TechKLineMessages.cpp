// What the page and its other diagrams tell the K-line diagram.
#include "charts/kline/TechKLineMgr.h"
#include "formula/Calcora.h"

namespace {

// Beside those of every page.
enum ChartNotify : UINT {
    CHART_EXPRESSION = 10009,     // "express_name", "express_type", "express_style", "IsOpenExpress"
    CHART_SIMPLE_CODE = 40004,    // "code"
    CHART_SIMPLE_PERIOD = 40010,  // "period"
};

}  // namespace

// Each case of the switch returns, so the code after it sees just the ids that have no case, and
// it acts for the simple variant alone.
void CTechKLineMgr::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    switch (id) {
        case LAYOUT_CHART_KIND:
            if (param)
                FollowChartKind(param->GetInt("tech_type", 0));
            return;
        case LAYOUT_PAGE_LEFT:
            if (m_variant == historyRecall)
                return;
            CancelAllRequests();
            SaveLayoutIfChanged();
            ClearMoveTip();
            m_hisTrend.Hide();
            HideCrossCursor();
            return;
        case LAYOUT_COST_BIND:
            if (!param)
                return;
            // The number stored under "mouse_time" serves here as the id of a diagram. If none is
            // found, or it is not a cost distribution, the cast gives null and that is what gets
            // set.
            SetCostDistribution(dynamic_cast<ICostDistributionNotify*>(FindDiagram(param->GetInt("mouse_time", 0))));
            if (m_pCostNotify)
                m_pCostNotify->SetBarData(&m_kline);
            NotifyCostPeriod();
            NotifyMouseTime(m_ptLastMouse);
            return;
        case LAYOUT_TOOLBAR_COMMAND:
            // Compares the first eight characters, so "drawline" matches and so does any longer id
            // that begins with it.
            if (param && m_nTechType == CHART_KLINE && m_variant != historyRecall &&
                param->GetString("id", "").Left(8) == "drawline")
                ShowDrawToolPalette();
            return;
        case LAYOUT_HISTORY_DAY:
            if (param && m_variant == historyRecall)
                ShowDayOfHistory(param->GetInt("Date", 0), param->GetInt("Time", 0));
            return;
        case LAYOUT_SETTINGS_CHANGED:
            return ReloadSettings();
        case LAYOUT_SETTINGS_SAVED:
            if (param && param->GetString("file_name", "").CompareNoCase("callauctiontime.xml") == 0) {
                ApplyAuctionSetting();
                UpdateAuctionItems();
            }
            return;
        case LAYOUT_REDRAW_INTRADAY:
            if (m_variant != historyRecall && m_nTechType == CHART_FENSHI)
                InvalidateRect({});
            return;
        case LAYOUT_SELF_GROUPS_CHANGED:
            // A diagram skips the message that carries its own id. Without parameters the sender
            // is unknown, and the items are updated.
            if (!param || param->GetInt("message_from", 0) != GetDiagramId())
                UpdateSelfBlockItems();
            return;
        case CHART_EXPRESSION:
            if (param)
                OpenExpression(*param);
            return;
    }
    if (m_variant != simple || !param)
        return;
    common::CodeID code;
    param->GetCodeID(code);
    // Here a code message matters when its code is empty; one that names a security changes
    // nothing at this point.
    if (id == CHART_SIMPLE_CODE && code.code.empty())
        ShowNothing();
    else if (id == CHART_SIMPLE_PERIOD)
        ChangePeriodFromMenu(static_cast<short>(param->GetInt("period", 0)));
}

// The kind comes first: only bars have a period.
void CTechKLineMgr::FollowChartKind(int techType) {
    // The low four bits hold the kind and the bits above them the period: 0x23 splits into kind 3
    // and period part 0x20.
    const int kind = techType & 15;
    // A known kind counts as other when it differs from the one shown. An unknown one counts as
    // other too, unless techType is 0, which keeps the present kind.
    const bool other = kind == CHART_FENSHI || kind == CHART_KLINE ? kind != m_nTechType : techType != 0;
    short period = m_nPeriod;
    if (kind == CHART_KLINE && techType & ~15)
        period = TechTypeToPeriod(techType & ~15);
    // An index is not shown by ticks, so it falls back to days, whether the period came with the
    // message or was already set.
    if (period == PERIOD_TICK && m_codeProperty.code.type == common::TYPE_INDEX)
        period = PERIOD_DAY;
    if (other)
        ShowOtherKind();
    if (period == PERIOD_CUSTOM && m_pBottom)
        m_pBottom->ReloadCustomPeriod();
    if (ChangePeriod(period, FALSE) != 0 && other && !m_codeProperty.code.code.empty())
        requestData(m_codeProperty, true);
}

// Settings changed in their dialog or by another chart.
void CTechKLineMgr::ReloadSettings() {
    RebuildTemplateMenu();
    // The period keeps its number when its length is edited, so the change has to be forced.
    if (m_pBottom && m_pBottom->ReloadCustomPeriod() && m_nPeriod == PERIOD_CUSTOM)
        ChangePeriod(PERIOD_CUSTOM, TRUE);
    UpdateCustomPeriodText();
    if (m_pTab)
        m_pTab->ReLoadCfg();
    ReloadColorFontIfModified();
    // The result is kept until the end, so that the new request goes out after the other settings
    // have been loaded.
    const bool lead = RefreshLeadSetting();
    LoadSettings();
    // Follows LoadSettings, so that a history recall has the call auction off whatever was loaded.
    if (m_variant == historyRecall)
        SetCallAuctionShown(false);
    {
        const std::lock_guard lock(m_mtxData);
        // The braces copy the two lists, but the copies share their panes, so the settings reach
        // the real ones, including the views kept for maximising.
        for (const PaneList& panes : {m_listKLinePanes, m_listSavedKLinePanes}) {
            for (const PanePtr& pane : panes)
                pane->LoadSettings();
        }
    }
    RecalcLayout();
    ApplyAuctionSetting();
    UpdateAuctionItems();
    if (lead && m_nTechType == CHART_FENSHI)
        requestData(m_codeProperty, true);
    InvalidateRect({});
}

// An indicator that the user tries while he writes it.
void CTechKLineMgr::OpenExpression(IDrawBaseParam& param) {
    ExpPropery index;
    index.name = param.GetString("express_name", "");
    if (index.name.IsEmpty())
        return;
    index.indexType = static_cast<BYTE>(param.GetInt("express_type", 0));
    index.flags = param.GetInt("express_style", 0);
    // An indicator already in sight is just calculated again. One that is missing or hidden is
    // opened only if the message asks for it with "1".
    const PanePtr shown = FindPaneByIndicator(index.name);
    if (shown && shown->IsVisible())
        StartPaneFormulaUpdate(shown);
    else if (param.GetString("IsOpenExpress", "") == "1")
        SwitchIndicator(index, false);
    InvalidateRect({});
}

// Another day, or the same one up to another minute.
void CTechKLineMgr::ShowDayOfHistory(int date, int time) {
    // Going from 100000 to 103000 within one day asks for no new data; ShowMinutes then shows more
    // of what is held. The time has to be stored before that call, which cuts the minutes off at
    // it.
    if (date != m_nReviewDate) {
        m_nReviewDate = date;
        requestData(m_codeProperty, true);
    }
    m_nReviewTime = time;
    ShowMinutes();
    InvalidateRect({});
}

// A simple diagram whose list has no security selected.
void CTechKLineMgr::ShowNothing() {
    // Cancelled first, so that pushed data still on its way fails the check of its id and does not
    // fill the emptied chart.
    CancelAllRequests();
    ClearData();
    {
        const std::lock_guard lock(m_mtxData);
        // With an empty code, FollowChartKind makes no request either.
        m_codeProperty = {};
    }
    InvalidateRect({});
}
