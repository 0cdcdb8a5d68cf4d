/*
 * Draws the minute chart of an index in one of two modes, chosen by whether the layout names a
 * code. With a named code the chart keeps to that index, subscribes to its quote row and takes
 * part in the selection on the page; without one it follows the market index of the security
 * passed to SetCodeProperty. Both modes change the index through ShowIndex, which sets the code
 * and then requests data. Quote rows come in through onRealTimeQuoteTable and stay in m_row, from
 * which GetTitleItems works out latest, change and percent.
 */
#include "charts/intraday/FenshiMgr.h"

#include "charts/Log.h"
#include "charts/kline/TechKLineMgr.h"
#include "diagram/foundation/DiagramVerbs.h"
#include "diagram/foundation/QXCalculate.h"
#include "marketdata/ICodePropertyMng.h"

namespace {

// Rounds at the second decimal by way of whole hundredths: 12.3456 becomes 1235 and then 12.35.
double Hundredths(double value) {
    return static_cast<double>(CQXCalculate::Round(value * 100)) / 100;
}

CString Figure(double value, bool known, const char* unit = "") {
    CString text;
    text.Format("%.2f%s  ", value, unit);
    return known ? text : CString(" -  ");
}

}  // namespace

CFenshiMgr::CFenshiMgr(std::shared_ptr<IQuoteWrapper> quotes) : CDrawFenShi(normal, std::move(quotes)) {}

int CFenshiMgr::Create(IDrawBaseParam* param) {
    if (!m_panes.empty())
        return 0;
    // This has to come before IsFixed is asked, since that looks at m_layoutCode. With a null
    // param on a first call the code stays empty, IsFixed is false and param->GetInt is not
    // reached.
    if (param)
        param->GetCodeID(m_layoutCode);
    m_bSelected = IsFixed() && param->GetInt("selected", 0) > 0;
    return CDrawFenShi::Create(param);
}

// Beside a security there is little room: one value axis, and no times.
void CFenshiMgr::CreatePanes(IDrawBaseParam* param) {
    CDrawFenShi::CreatePanes(param);
    if (IsFixed())
        return;
    Main().ModifyStyle(GS_AXIS_RIGHT, GS_LEFT_MARGIN | GS_LEFT_TEXTS);
    m_panes.back()->ModifyStyle(GS_RIGHT_TEXTS, GS_LEFT_MARGIN | GS_LEFT_TEXTS);
    m_pBottom->SetVisible(FALSE);
}

// A page of named indexes may be opened without any security.
void CFenshiMgr::SetVisible(BOOL visible) {
    if (visible)
        ShowIndex(m_layoutCode);
    CDrawFenShi::SetVisible(visible);
}

// A region hands a diagram its own security back when the page has none: an index that is shown stays.
void CFenshiMgr::SetCodeProperty(const common::CodeProperty* code) {
    if (IsFixed())
        ShowIndex(m_layoutCode);
    else if (code && code->code != m_codeProperty.code)
        ShowIndex(common::MarketIndexOf(*code));
}

void CFenshiMgr::ShowIndex(const common::CodeID& code) {
    // The index already on show counts as nothing to do, so repeated calls cost no new request. A
    // code without a property leaves the chart as it is.
    const auto index = code == m_codeProperty.code ? nullptr : PropertyOf(code);
    if (!index)
        return;
    SetCode(*index);
    RequestData(true);
}

void CFenshiMgr::RequestData(bool again) {
    CDrawFenShi::RequestData(again);
    if (IsFixed() && HasCode() && !m_feed.IsOpen())
        m_feed.SubscribeQuote(m_codeProperty.code);
}

void CFenshiMgr::CancelData() {
    CDrawFenShi::CancelData();
    m_feed.Cancel();
}

void CFenshiMgr::onRealTimeQuoteTable(int, const common::Result& result, const std::vector<common::TableQuote>& rows) {
    if (!result.ok || rows.empty())
        return;
    m_row = rows.front();
    InvalidateRegion(nullptr, FALSE);
}

TitleItems CFenshiMgr::GetTitleItems() {
    TitleItems items{TitleItem(CString(m_codeProperty.name) + " ", CHART_HEAD_NAME)};
    if (!IsFixed()) {
        items.push_back(TitleItem(CString(m_codeProperty.code.code.c_str()) + " ", CHART_HEAD_CODE));
        return items;
    }
    // A missing price unit becomes 1, which keeps the divisions below defined. With unit 100,
    // latest 330050 and previous close 327000 the title reads 3300.50, 30.50 and 0.93%.
    const double unit = m_codeProperty.priceUnit > 0 ? m_codeProperty.priceUnit : 1;
    const double latest = m_row.latest, close = m_row.preClose;
    const bool compared = latest > 0 && close > 0;
    const double change = compared ? Hundredths((latest - close) / unit) : 0;
    const double percent = compared ? Hundredths((latest - close) / close * 100) : 0;
    // A percent of zero shows a dash even when both prices are known, while an unchanged price
    // shows 0.00. The sign of the change colours all three figures.
    for (const CString& text :
         {Figure(Hundredths(latest / unit), latest > 0), Figure(change, compared), Figure(percent, percent != 0, "%")})
        items.push_back(TitleItem(text, ColorOfChange(change)));
    return items;
}

int CFenshiMgr::GetStockList(common::CodeProperty* current, CCodePropertyArray&) {
    if (!m_bSelected || !current || !HasCode())
        return 0;
    *current = m_codeProperty;
    return 1;
}

int CFenshiMgr::MouseDown(UINT, CPoint point, qxRefMouseMsg*) {
    if (!m_rect.PtInRect(point))
        return 0;
    // The selection does not change here: the notification carries this diagram's id, and
    // OnLayoutNotify compares it with its own.
    if (IsFixed() && m_pRegionNode) {
        CDrawBaseParam param;
        param.SetInt("this_addr", GetDiagramId());
        m_pRegionNode->SendLayoutNotify(LAYOUT_SELECTION_TAKEN, &param);
    }
    return 1;
}

int CFenshiMgr::OnKey(UINT key, UINT, UINT) {
    if (key != VK_RETURN || !m_bSelected)
        return 0;
    OpenSecurity(m_pRegionNode, m_layoutCode, "", false);
    return 1;
}

void CFenshiMgr::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    switch (id) {
        case LAYOUT_SETTINGS_CHANGED:
            ReloadSettings();
            break;
        case LAYOUT_QUOTES_RESET:
            g_logger.Info("[REINIT]重新初始化请求首页指数数据");
            m_row = {};
            ClearData();
            ShowIndex(m_layoutCode);
            // ShowIndex returns early when the index is still the same, so the cleared chart needs
            // this request of its own.
            if (m_bVisible)
                RequestData(true);
            break;
        case LAYOUT_SELECTION_TAKEN:
            if (IsFixed() && param)
                SetSelected(param->GetInt("this_addr", 0) == GetDiagramId());
            break;
        case LAYOUT_TOOLBAR_COMMAND:
            if (m_bSelected && param)
                PostOpenPageOfButton(m_pRegionNode, m_layoutCode, param->GetString("id", ""));
            break;
    }
}
