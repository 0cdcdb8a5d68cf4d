#include "charts/composition/MultiStockPeriodMgr.h"

#include <set>
#include <utility>

#include "charts/commands/ChartCommands.h"
#include "charts/data/PeriodName.h"
#include "charts/data/Texts.h"
#include "config/KLineTab.h"
#include "config/QuoteConfig.h"
#include "diagram/foundation/DiagramVerbs.h"
#include "platform/user/User.h"

namespace {

constexpr int c_left = 1;
constexpr int c_periodItem = 0, c_modeItem = 1, c_firstGridItem = 2;
constexpr int c_stocksMode = 256, c_periodsMode = 512;
constexpr UINT_PTR c_timerBase = 0x20000000;  // far from the timers of the view

IQxKLineTab* KLineTab() {
    IQXInterfaceMng* settings = ChartSettings();
    return settings ? settings->GetKLineTab() : nullptr;
}

int ConfiguredGridSize() {
    IQxKLineTab* tab = KLineTab();
    return tab ? tab->GetMultiStockPeriodBase() : 2;
}

std::set<short> OfferedPeriods() {
    std::set<short> periods;
    CPtrArray items;
    if (IQxKLineTab* tab = KLineTab())
        tab->GetPeriodMenu(&items);
    for (int i = 0; i < items.GetSize(); ++i)
        periods.insert(CommandToPeriod(static_cast<PeriodMenuItem*>(items[i])->id));
    return periods;
}

MenuListStruct Entry(int item, int command, const CString& text, WORD flags = 0) {
    MenuListStruct entry;
    entry.Set(item, command, text, 0, 0, ENTRY_CHOOSABLE | flags);
    return entry;
}

}  // namespace

CMultiStockPeriodMgr::CMultiStockPeriodMgr(QuoteSource quotes) : m_stocks(quotes), m_periods(quotes) {
    m_stocks.SetParentDiagram(this);
    m_periods.SetParentDiagram(this);
}

int CMultiStockPeriodMgr::Create(IDrawBaseParam* param) {
    if (param && param->GetString("Composition", "") == "multiperiod")
        m_bShowsStocks = false;
    FollowGridSetting();
    if (!std::exchange(m_bToolBarBuilt, true))
        BuildToolBar();
    return Shown().Create(param);
}

void CMultiStockPeriodMgr::FollowGridSetting() {
    const int size = ConfiguredGridSize();
    if (std::exchange(m_nGridSetting, size) != size)
        m_stocks.ApplyGridSize(size);
}

void CMultiStockPeriodMgr::ChooseGridSize(int size) {
    m_stocks.ApplyGridSize(size);
    if (IQxKLineTab* tab = KLineTab()) {
        tab->SetMultiStockPeriodBase(size);
        m_nGridSetting = size;
    }
}

void CMultiStockPeriodMgr::BuildToolBar() {
    constexpr DWORD c_menu = 0x20, c_staysPressed = 0x400;
    m_toolBar.SetToolBarNotify(this);
    m_nToolBarHeight = m_toolBar.GetHeight();

    const std::set<short> offered = OfferedPeriods();
    CMenuListArray periods, modes;
    periods.Add(Entry(c_periodItem, CMD_MINUTES, ChartText(c_intradayChartText), ENTRY_SEPARATOR));
    for (const auto& [command, period] : c_periodCommands) {
        if (period != PERIOD_CUSTOM && offered.contains(period))
            periods.Add(
                Entry(c_periodItem, command, PeriodName(period), period == PERIOD_MINUTE120 ? ENTRY_SEPARATOR : 0));
    }
    m_toolBar.Add(c_menu, 0, periods, c_left, ChartText(c_switchPeriodText), TRUE);
    modes.Add(Entry(c_modeItem, CMD_COMPOSITION, ChartText(c_compositionText), ENTRY_TICKED));
    modes.Add(Entry(c_modeItem, CMD_SEVERAL_STOCKS, ChartText(c_severalCodesText)));
    modes.Add(Entry(c_modeItem, CMD_SEVERAL_PERIODS, ChartText(c_severalPeriodsText)));
    m_toolBar.Add(c_menu, 0, modes, c_left, ChartText(c_switchCompositionText), TRUE);
    for (int i = 0; i < 3; ++i) {
        const MenuListStruct entry = Entry(c_firstGridItem + i, grid4 + i, std::to_string((i + 2) * (i + 2)).c_str());
        m_toolBar.Add(c_staysPressed, 0, &entry, c_left, ChartText(c_fourChartsText + i), TRUE);
    }
    UpdateToolBar();
}

void CMultiStockPeriodMgr::UpdateToolBar() {
    if (m_pRegionNode)
        m_pRegionNode->SetLayerParam("Caption", ChartText(m_bShowsStocks ? c_severalCodesText : c_severalPeriodsText));
    m_toolBar.SetSelectedItem(c_modeItem, m_bShowsStocks ? CMD_SEVERAL_STOCKS : CMD_SEVERAL_PERIODS, c_left);
    for (int i = 0; i < 3; ++i) {
        m_toolBar.SetToolBarItemVisible(c_firstGridItem + i, m_bShowsStocks, c_left);
        m_toolBar.SetSelectedToolBarItem(c_firstGridItem + i, m_stocks.GetGridSize() == i + 2, c_left);
    }
    const bool showsMinutes = Shown().GetKind() == CHART_FENSHI;
    m_toolBar.SetSelectedItem(c_periodItem, showsMinutes ? CMD_MINUTES : PeriodCommand(Shown().GetPeriod()), c_left);
    const bool isIndex = !m_bShowsStocks && m_periods.GetCodeProperty()->code.type == common::TYPE_INDEX;
    m_toolBar.ModifyItemStyle(c_periodItem, CMD_TICKS, isIndex ? ENTRY_GREYED : 0, isIndex ? 0 : ENTRY_GREYED, c_left);
}

void CMultiStockPeriodMgr::SetRegionNode(IRegionNode* node) {
    StopPageTimer();
    m_stocks.SetRegionNode(node);
    m_periods.SetRegionNode(node);
    CDrawBase::SetRegionNode(node);
    m_toolBar.SetParentWnd(node ? node->GetHWnd() : nullptr);
}

BOOL CMultiStockPeriodMgr::SetRect(CRect rect) {
    if (rect.IsRectEmpty())
        return FALSE;
    CDrawBase::SetRect(rect);
    m_toolBar.SetRect({rect.left, rect.top, rect.right, rect.top + m_nToolBarHeight});
    rect.top += m_nToolBarHeight;
    return Shown().SetRect(rect);
}

void CMultiStockPeriodMgr::SetVisible(BOOL visible) {
    if (!visible)
        StopPageTimer();
    CDrawBase::SetVisible(visible);
    Shown().SetVisible(visible);
}

void CMultiStockPeriodMgr::SetCodeProperty(const common::CodeProperty* code) {
    if (!code || code->code.code.empty())
        return;
    CDrawBase::SetCodeProperty(code);
    Shown().SetCodeProperty(code);
    UpdateToolBar();
}

common::CodeProperty CMultiStockPeriodMgr::GetCurrentCode() {
    common::CodeProperty code = m_bShowsStocks ? m_codeProperty : *m_periods.GetCodeProperty();
    if (m_bShowsStocks)
        m_stocks.GetActiveCode(code);
    return code;
}

int CMultiStockPeriodMgr::GetStockList(common::CodeProperty* current, CCodePropertyArray&) {
    if (!current)
        return 0;
    if (m_bShowsStocks)
        return m_stocks.GetActiveCode(*current);
    *current = GetCurrentCode();
    return 1;
}

int CMultiStockPeriodMgr::GetRequestData(IRequestCollector* collector, const common::CodeProperty* code, BOOL force) {
    return Shown().GetRequestData(collector, code, force);
}

void CMultiStockPeriodMgr::ShowComposition(bool stocks, const common::CodeProperty& code) {
    if (stocks == m_bShowsStocks)
        return;
    StopPageTimer();
    Shown().SetVisible(FALSE);
    m_bShowsStocks = stocks;
    Shown().Create(nullptr);
    SetRect(m_rect);
    SetCodeProperty(&code);
    Shown().SetVisible(m_bVisible);
}

int CMultiStockPeriodMgr::OnMessage(UINT message, LPARAM value) {
    const int handled = Shown().OnMessage(message, value);
    UpdateToolBar();
    return handled;
}

void CMultiStockPeriodMgr::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    if (id == LAYOUT_COMPOSITION && param) {
        const int mode = param->GetInt("int", 0) & 0xF00;
        if (mode == c_stocksMode)
            FollowGridSetting();
        if (mode == c_stocksMode || mode == c_periodsMode)
            ShowComposition(mode == c_stocksMode, common::CodeProperty(m_codeProperty));
        Shown().OnLayoutNotify(id, param);
        UpdateToolBar();
    } else if (id == LAYOUT_TOOLBAR_COMMAND && param) {
        return PostOpenPageOfButton(m_pRegionNode, GetCurrentCode().code, param->GetString("id", ""));
    } else if (id == LAYOUT_SETTINGS_CHANGED || id == LAYOUT_PAGE_LEFT) {
        m_stocks.OnLayoutNotify(id, param);
        m_periods.OnLayoutNotify(id, param);
        if (id == LAYOUT_SETTINGS_CHANGED) {
            FollowGridSetting();
            UpdateToolBar();
        }
    }
    InvalidateRegion(nullptr, FALSE);
}

void CMultiStockPeriodMgr::OnItemClick(MenuListStruct*, CDrawToolBarItem*, CDrawToolBarItem* item) {
    if (MenuListStruct entry; item && item->GetMenuItem(entry))
        OnMenuCommand(entry.nID);
}

void CMultiStockPeriodMgr::OnMenuCommand(int command) {
    constexpr const char* c_pages[] = {"FenShiChart", "TechAnalysis", "F10Info", "DealDetail", "PriceBook"};
    if (command >= 1 && command <= std::ssize(c_pages))
        return OpenSecurity(m_pRegionNode, GetCurrentCode().code, c_pages[command - 1], false);
    if (command == CMD_MINUTES)
        Shown().SetKind(CHART_FENSHI, PERIOD_DAY);
    else if (command == CMD_COMPOSITION)
        PostToHost(m_pRegionNode, LINKAGE_BACK);
    else if (command == CMD_SEVERAL_STOCKS || command == CMD_SEVERAL_PERIODS)
        ShowComposition(command == CMD_SEVERAL_STOCKS, GetCurrentCode());
    else if (command >= grid4 && command <= grid16)
        ChooseGridSize(command - grid4 + 2);
    else if (short period = 0; PeriodOfCommand(command, period))
        Shown().SetKind(CHART_KLINE, period);
    UpdateToolBar();
    InvalidateRegion(nullptr, FALSE);
}

int CMultiStockPeriodMgr::OnHideChanged(int hidden) {
    m_nToolBarHeight = hidden ? 0 : m_toolBar.GetHeight();
    SetRect(m_rect);
    InvalidateRegion(nullptr, FALSE);
    return m_nToolBarHeight;
}

int CMultiStockPeriodMgr::MouseDown(UINT flags, CPoint point, qxRefMouseMsg* extra) {
    if (m_toolBar.MouseDown(flags, point))
        return 1;
    const IDrawBase* self = this;
    const int handled = Shown().MouseDown(flags, point, extra);
    if (IsLiveDiagram(self))  // the menu of a cell may have changed its period
        UpdateToolBar();
    return handled;
}

int CMultiStockPeriodMgr::MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg* extra) {
    return m_toolBar.MouseDBDown(flags, point) ? 1 : Shown().MouseDBDown(flags, point, extra);
}

// What is lit in a chart goes out when the pointer comes onto the tool bar.
int CMultiStockPeriodMgr::MouseMove(UINT flags, CPoint point, qxRefMouseMsg* extra) {
    const bool isOnBar = m_toolBar.MouseMove(flags, point);
    const int handled = Shown().MouseMove(flags, isOnBar ? CPoint(-1, -1) : point, extra);
    return isOnBar ? 1 : handled;
}

int CMultiStockPeriodMgr::OnMouseWheel(UINT flags, short delta, CPoint point) {
    if (!m_bShowsStocks)
        return 0;
    StartPageTimer();
    return m_stocks.OnMouseWheel(flags, delta, point);
}

// The names change at once; data are asked for when the user has stopped leafing.
void CMultiStockPeriodMgr::StartPageTimer() {
    constexpr UINT c_quiet = 200;
    StopPageTimer();
    m_timerWindow = m_pRegionNode ? m_pRegionNode->GetHWnd() : nullptr;
    if (m_timerWindow)
        SetTimer(m_timerWindow, c_timerBase + GetDiagramId(), c_quiet, OnPageTimer);
}

void CMultiStockPeriodMgr::StopPageTimer() {
    if (m_timerWindow)
        KillTimer(std::exchange(m_timerWindow, nullptr), c_timerBase + GetDiagramId());
}

void CMultiStockPeriodMgr::OnPageTimer(HWND window, UINT, UINT_PTR id, DWORD) {
    KillTimer(window, id);
    auto* page = dynamic_cast<CMultiStockPeriodMgr*>(FindDiagram(static_cast<int>(id - c_timerBase)));
    if (page && std::exchange(page->m_timerWindow, nullptr))
        page->Shown().RequestAllData(false);
}

int CMultiStockPeriodMgr::OnKey(UINT key, UINT repeat, UINT flags) {
    if (key == VK_PRIOR || key == VK_NEXT) {
        if (!m_bShowsStocks)
            return 0;
        StartPageTimer();
        m_stocks.TurnPage(key == VK_NEXT);
        return 1;
    }
    const int handled = Shown().OnKey(key, repeat, flags);
    if (key == VK_F5) {
        UpdateToolBar();
        InvalidateRegion(nullptr, FALSE);
    }
    return handled;
}

int CMultiStockPeriodMgr::Draw(CDC* dc) {
    const int result = Shown().Draw(dc);
    m_toolBar.Draw(dc);
    return result;
}

int CMultiStockPeriodMgr::DrawOverlay(CDC* dc) {
    m_toolBar.DrawTop(dc);
    return 0;
}
