/*
 * Stacks the choice of days, an optional ranking of blocks and a ranking of stocks. A chosen span
 * goes to the leading table; where there are blocks, the stocks wait until a block is announced.
 * The tool bar exists only once a region node with a window has been set, so each use tests for
 * it.
 */
#include "reports/funds/FundMonitorMng.h"

#include <algorithm>

#include "platform/text/Language.h"
#include "reports/PopupMenu.h"
#include "reports/funds/FilterSetting.h"
#include "reports/funds/FilterToolBar.h"

CDrawFundMonitorMng::CDrawFundMonitorMng() : CTablePair(m_blocks, m_stocks) {}

CDrawFundMonitorMng::~CDrawFundMonitorMng() = default;

int CDrawFundMonitorMng::Create(IDrawBaseParam* param) {
    // Has to be known before LeadingTable is called, which picks the table by it.
    m_hasBlocks = param && !param->GetString("codeBlock", "").IsEmpty();
    if (!CreateTables(param, {"defaultSortType", "HorScroll"}))
        return 0;
    LeadingTable().onAnswered = [this] {
        if (m_toolBar)
            m_toolBar->FinishProgress();
    };
    ApplyToolBarRange({FUND_TODAY, "", ""});
    return 1;
}

void CDrawFundMonitorMng::SetRegionNode(IRegionNode* node) {
    CTablePair::SetRegionNode(node);
    if (m_toolBar || !node || !node->GetHWnd())
        return;
    m_toolBar = std::make_unique<CQXFilterToolBar>([this](const FundSpan& span) { ApplyToolBarRange(span); });
    if (!m_toolBar->Create(CQXFilterToolBar::c_template, CWnd::FromHandle(node->GetHWnd())))
        m_toolBar.reset();
}

void CDrawFundMonitorMng::ApplyToolBarRange(const FundSpan& span) {
    // Before the blocks get their span, as a block announced during that call would otherwise come
    // ahead of the wait.
    if (m_hasBlocks)
        m_stocks.WaitForBlock();
    LeadingTable().ApplyDateRange(span);
}

BOOL CDrawFundMonitorMng::SetRect(CRect rect) {
    if (!CTablePair::SetRect(rect))
        return FALSE;
    const int top = std::min<int>(rect.top + CQXFilterToolBar::c_height, rect.bottom);
    // Of 350 pixels below the bar the blocks get 185 and the stocks 165. Without blocks, middle
    // equals top and their table gets no height.
    const int middle = m_hasBlocks ? top + static_cast<int>((rect.bottom - top) * 0.53) : top;
    if (m_toolBar)
        m_toolBar->MoveWindow(rect.left, rect.top, rect.Width(), top - rect.top);
    m_blocks.SetRect(CRect(rect.left, top, rect.right, middle));
    m_stocks.SetRect(CRect(rect.left, middle, rect.right, rect.bottom));
    return TRUE;
}

void CDrawFundMonitorMng::SetVisible(BOOL visible) {
    CTablePair::SetVisible(visible);
    if (m_toolBar)
        m_toolBar->ShowWindow(visible ? SW_SHOWNA : SW_HIDE);
}

void CDrawFundMonitorMng::OnTabSettingClick(CPoint point) {
    // Each number is a place in c_filterNames plus one; the menu has an order of its own.
    constexpr std::pair<int, const char*> entries[] = {{3, "去除新股"}, {2, "去除次新股"}, {1, "去除ST股"},
                                                       {4, "去除雷股"}, {6, "去除科创股"}, {5, "去除创业股"}};
    const HWND host = m_pRegionNode ? m_pRegionNode->GetHWnd() : nullptr;
    if (!::IsWindowVisible(host))
        return;
    std::map<std::string, bool> filters = LoadFilterSetting();
    CPopupMenu menu;
    for (const auto& [number, text] : entries)
        menu.Add(number, text, filters[c_filterNames[number - 1]] ? MF_CHECKED : 0);
    const int chosen = static_cast<int>(menu.TrackAt(host, CPoint(point.x - 80, point.y)));
    // The page may be destroyed while the menu is open, so no member is touched before this test.
    if (chosen < 1 || !IsLiveDiagram(this))
        return;
    // Only the stocks reload, since the query for blocks takes no filter condition.
    if (TellFailure({ToggleFilterSetting(chosen), text::InUsersCharacters("设置保存失败！").Str()}, host))
        m_stocks.ReloadData(true);
}
