/*
 * Runs a docked diagram view with a tool bar for choosing an activation group, and keeps its stock
 * in step with the other docked views of that group. A stock chosen here is announced through
 * NotifyCurStock; one announced by others arrives in OnLinkageMsg, which calls the base class
 * directly so that no announcement goes back. The group is loaded and saved under the panel's
 * name. ArrangeDockView splits the window between tool bar and page, both on a resize and when the
 * bar lays itself out.
 */
#include "diagram/holder/DiagramDockView.h"

#include "app/Verbs.h"
#include "config/DockMng.h"
#include "diagram/holder/DiagramLayer.h"
#include "diagram/holder/Services.h"
#include "helpers/window/BizDialog.h"
#include "outside/sharedon/LinkageParam.h"
#include "skin/Facette.h"

namespace {

constexpr UINT c_groupButton = 1000;

}  // namespace

// The bar's height may change with its layout, so the view divides its area anew afterwards.
void CQuoteWorkspaceToolBar::AdjustLayout() {
    CMFCToolBar::AdjustLayout();
    if (auto* view = dynamic_cast<CDiagramDockView*>(GetOwner()))
        view->ArrangeDockView();
}

BEGIN_MESSAGE_MAP(CDiagramDockView, CDiagramViewBase)
ON_WM_SIZE()
ON_WM_KEYDOWN()
ON_WM_SYSKEYDOWN()
ON_WM_MOUSEWHEEL()
ON_CBN_SELCHANGE(c_groupButton, OnGroupChosen)
END_MESSAGE_MAP()

BOOL CDiagramDockView::CreateView(CQXBizDialog* host, UINT id, const CString& layout, const common::CodeID& code) {
    // Only a window that can't be created is a failure. If nothing is found for the code, the view
    // stays without a layer and a stock but is still returned as created.
    if (!CreateWindowIn(host, id, WS_CLIPCHILDREN))
        return FALSE;
    if (const auto stock = PropertyOf(code)) {
        SwitchLayer(layout, *stock, FALSE);
        LoadStockList(*stock, TRUE);
        RequestStockData(*stock, TRUE);
    }
    return TRUE;
}

// The order matters: the panel's name is the key for the stored group, and the group must be known
// before the tool bar selects it in its box.
void CDiagramDockView::InitView() {
    RegisterLinkages({LINKAGE_STOCK});
    ILayoutPanel* panel = m_host->GetLayoutPanel();
    ILayoutWindow* layout = panel ? panel->GetLayoutWindow() : nullptr;
    m_panel = layout ? layout->GetPanelName() : "";
    if (IQxDockMng* settings = FindSettings(&IQXInterfaceMng::GetDockMng))
        m_activationGroup = settings->GetDockWndActiveGroup(m_panel, "");
    CreateToolBar(GetDlgCtrlID());
}

void CDiagramDockView::CreateToolBar(UINT id) {
    // A view without the bar remains usable, since PageRect and ArrangeDockView check for its
    // window.
    if (!m_toolBar.Create(this, WS_CHILD | WS_VISIBLE | CBRS_TOP | CBRS_GRIPPER | CBRS_HIDE_INPLACE, id))
        return;
    m_toolBar.SetOwner(this);
    constexpr DWORD frame = CBRS_GRIPPER | CBRS_BORDER_ANY | CBRS_SIZE_DYNAMIC;
    m_toolBar.SetPaneStyle((m_toolBar.GetPaneStyle() | CBRS_TOOLTIPS | CBRS_FLYBY) & ~frame);
    m_toolBar.SetLocked();
    m_toolBar.InsertSeparator();
    CMFCToolBarComboBoxButton groups(c_groupButton, -1, CBS_DROPDOWNLIST, 100);
    for (const char* group : {"未激活", "激活组1", "激活组2", "激活组3"})
        groups.AddItem(group);
    groups.SetCenterVert();
    // The position in the box is the group's number: 2 selects "激活组2". A negative value is shown
    // as 0, "未激活".
    groups.SelectItem(max(m_activationGroup, 0), FALSE);
    m_toolBar.InsertButton(groups);
    // InsertButton puts a copy into the bar, so the box's window is looked up there and not
    // through the local groups.
    Facette_SubclassWindow(::GetDlgItem(m_toolBar.m_hWnd, c_groupButton), "combobox.dark");
}

void CDiagramDockView::OnGroupChosen() {
    CMFCToolBarButton* button = m_toolBar.GetButton(m_toolBar.CommandToIndex(c_groupButton));
    // The cast relies on this command belonging to the combo box that CreateToolBar inserted.
    m_activationGroup = static_cast<CMFCToolBarComboBoxButton*>(button)->GetCurSel();
    if (IQxDockMng* settings = FindSettings(&IQXInterfaceMng::GetDockMng))
        settings->SetDockWndActiveGroup(m_panel, m_activationGroup, "");
}

CRect CDiagramDockView::PageRect() {
    CRect page = CDiagramViewBase::PageRect();
    // Limited to the bottom so that the height can't become negative: with a bottom of 20 and a
    // bar 28 high the page starts at 20 and is empty.
    if (::IsWindow(m_toolBar.GetSafeHwnd()))
        page.top = min<LONG>(page.top + m_toolBar.CalcFixedLayout(FALSE, TRUE).cy, page.bottom);
    return page;
}

void CDiagramDockView::ArrangeDockView() {
    // Sizes and layouts can be reported while the view or its bar does not exist yet.
    if (!::IsWindow(m_hWnd) || !::IsWindow(m_toolBar.GetSafeHwnd()))
        return;
    const CRect page = PageRect();
    // The bar takes everything above the page, so the two meet without a gap.
    m_toolBar.SetWindowPos(nullptr, 0, 0, page.Width(), page.top, SWP_NOZORDER | SWP_NOACTIVATE);
    if (m_pLayout)
        m_pLayout->SetLayerRect(page);
}

void CDiagramDockView::OnSize(UINT type, int cx, int cy) {
    CDiagramViewBase::OnSize(type, cx, cy);
    ArrangeDockView();
}

void CDiagramDockView::SetStockList(const CCodePropertyArray& list) {
    CDiagramViewBase::SetStockList(list);
    NotifyCurStock();
}

void CDiagramDockView::LoadStockList(const common::CodeProperty& stock, BOOL reload) {
    CDiagramViewBase::LoadStockList(stock, reload);
    NotifyCurStock();
}

common::CodeProperty CDiagramDockView::SelectStockAt(int index) {
    const common::CodeProperty selected = CDiagramViewBase::SelectStockAt(index);
    // An empty code means that there is no stock at this index, and then nothing is announced.
    if (!selected.code.code.empty())
        NotifyCurStock();
    return selected;
}

// A report hands over its list first and its chosen row then: the group must not stay with the list's first.
BOOL CDiagramDockView::SetCurStockIndex(int index, BOOL request) {
    if (!CDiagramViewBase::SetCurStockIndex(index, request))
        return FALSE;
    NotifyCurStock();
    return TRUE;
}

BOOL CDiagramDockView::SetCurStock(const common::CodeProperty& stock, BOOL request) {
    const int index = IndexOf(stock.code);
    // A stock that is not in the list gives FALSE and changes nothing. The announcement comes from
    // SetCurStockIndex, so it is not made a second time here.
    return index >= 0 && SetCurStockIndex(index, request);
}

void CDiagramDockView::OnLinkageMsg(CLinkageParam* event) {
    // The report of a group leads it and never follows.
    const bool follows = m_activationGroup > 0 && event->m_nMsgId == LINKAGE_STOCK &&
                         event->GetString("view_from") == "DiagramDockView" &&
                         event->GetInt("view_group") == m_activationGroup && m_pLayout &&
                         !IsCurrentLayer("DockDiagramReport");
    const auto stock = follows ? PropertyOf(event->GetCodeID()) : nullptr;
    // Skips a stock that is already shown, which includes the view's own announcement coming back.
    // Otherwise the list is reloaded only if the stock is not in it yet.
    if (!stock || stock->code == GetCurStock().code)
        return;
    // Announced again, the news would go round for ever.
    CDiagramViewBase::LoadStockList(*stock, IndexOf(stock->code) < 0);
    if (!GetCurStock().code.code.empty())
        RequestStockData(GetCurStock(), FALSE);
}

// The docked window has no use for keys: those of the main view lead back to it.
void CDiagramDockView::OnKeyDown(UINT key, UINT repeat, UINT flags) {
    // VK_PRIOR to VK_DOWN covers page up and down, end, home and the arrows. The key is sent as
    // decimal text, Escape for example as "27".
    if (key == VK_ESCAPE || key == VK_RETURN || (key >= VK_PRIOR && key <= VK_DOWN) || (key >= VK_F1 && key <= VK_F10))
        TellWindows(LINKAGE_KEY, {{"keydown_value", std::to_string(key)}});
    else
        CDiagramViewBase::OnKeyDown(key, repeat, flags);
}

// Windows reports F10 as a system key, so without this detour it would miss the range checked in
// OnKeyDown.
void CDiagramDockView::OnSysKeyDown(UINT key, UINT repeat, UINT flags) {
    if (key == VK_F10)
        OnKeyDown(key, repeat, flags);
    else
        CDiagramViewBase::OnSysKeyDown(key, repeat, flags);
}

BOOL CDiagramDockView::OnMouseWheel(UINT flags, short delta, CPoint point) {
    // Copied before anything moves, to compare type and market with those of the new stock further
    // down.
    const common::CodeID before = GetCurStock().code;
    if (CDiagramViewBase::OnMouseWheel(flags, delta, point) || !m_pLayout || before.code.empty())
        return TRUE;
    const int steps = m_wheel.Turn(delta);
    if (steps == 0)
        return TRUE;
    // Counts against the wheel: from row 5 one step selects row 4, and -1 selects row 6. Past
    // either end no stock comes back and the view stays as it is. A successful choice also reaches
    // the group, as SelectStockAt announces it.
    const common::CodeProperty stock = SelectStockAt(m_stocks.current - steps);
    if (stock.code.code.empty())
        return TRUE;
    RecordExposure(stock);
    // Within the same type and market the layer is kept and only the data is requested; otherwise
    // the layer is switched first, under the same layout name.
    if (stock.code.type != before.type || stock.code.market != before.market)
        SwitchLayer(m_pLayout->GetName(), stock, TRUE);
    RequestStockData(stock, FALSE);
    return TRUE;
}
