// The report's windows and what it holds.
#include "controls/VadevOvavur.h"

#include <algorithm>

#include "controls/report/Painter.h"

namespace {

constexpr DWORD c_child = WS_CHILD | WS_VISIBLE;

LPCSTR WindowClass() {
    return AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(nullptr, IDC_ARROW));
}

}  // namespace

IMPLEMENT_DYNAMIC(CReportView, CWnd)

BEGIN_MESSAGE_MAP(CReportView, CWnd)
ON_WM_ERASEBKGND()
ON_WM_MOUSEWHEEL()
ON_WM_LBUTTONDOWN()
ON_WM_RBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
END_MESSAGE_MAP()

BOOL CReportView::CreateView(CVadevOvavur* report, const RECT& rect) {
    if (m_hWnd)
        return FALSE;
    m_pReport = report;
    return Create(WindowClass(), "Inner Grid", c_child | WS_TABSTOP, rect, report, 0);
}

BOOL CReportView::OnEraseBkgnd(CDC* dc) {
    if (!m_pReport)
        return FALSE;
    m_pReport->Enter2ColorMode();
    report::PaintOffScreen(*dc, m_pReport->m_nViewWidth, m_pReport->m_nViewHeight, [&](HDC memory) {
        m_pReport->DrawView(memory);
        DrawFrame(memory);
    });
    m_pReport->Leave2ColorMode();
    CGdiObjCache::Instance().Trim();
    return TRUE;
}

void CReportView::DrawFrame(HDC dc) {
    const REPORT_GLOBALINFO& info = m_pReport->m_globalInfo;
    const int height = m_pReport->m_nViewHeight;
    report::Painter painter(dc);
    painter.UsePen(info.clrGridLine);
    painter.Outline({0, info.bHeaderVisible ? -1 : 0, m_pReport->m_nViewWidth, height});
    if (m_bShowDragLine)
        painter.Fill({m_nDragLineX - 1, 0, m_nDragLineX + 2, height - 1}, RGB(0, 0, 0));
}

BOOL CReportView::OnMouseWheel(UINT, short delta, CPoint) {
    constexpr int c_pixelsPerNotch = 60;
    m_pReport->ScrollDownTo(m_pReport->m_nVScrollPos - m_wheel.Turn(delta, c_pixelsPerNotch));
    return TRUE;
}

void CReportView::OnLButtonDown(UINT, CPoint point) {
    SetFocus();
    m_pReport->OnLButtonDownView(point);
}

void CReportView::OnRButtonDown(UINT, CPoint point) {
    SetFocus();
    m_pReport->OnRButtonDownView(point);
}

void CReportView::OnLButtonDblClk(UINT, CPoint point) {
    m_pReport->OnLButtonDbClkView(point);
}

IMPLEMENT_DYNAMIC(CVadevOvavur, CWnd)

BEGIN_MESSAGE_MAP(CVadevOvavur, CWnd)
ON_MESSAGE(WM_ZR_RELAYOUT, OnReLayout)
ON_WM_SIZE()
ON_WM_ERASEBKGND()
ON_WM_SETFOCUS()
ON_WM_VSCROLL()
ON_WM_HSCROLL()
ON_WM_MOUSEWHEEL()
ON_WM_SETCURSOR()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_LBUTTONUP()
ON_WM_CAPTURECHANGED()
ON_COMMAND(ID_ZR_COPYROW, OnCopyRow)
ON_COMMAND(ID_ZR_COPYCELL, OnCopyCell)
END_MESSAGE_MAP()

CVadevOvavur::CVadevOvavur()
    : m_cxVScroll(GetSystemMetrics(SM_CXVSCROLL)), m_cyHScroll(GetSystemMetrics(SM_CYHSCROLL)) {
    m_mainGrid.m_pHostReport = this;
    m_mainGrid.EnableTitleVisible(FALSE);
}

// Over the header and the scroll bars.
BOOL CVadevOvavur::OnMouseWheel(UINT keys, short delta, CPoint point) {
    return static_cast<BOOL>(m_view.SendMessage(WM_MOUSEWHEEL, MAKEWPARAM(keys, delta), MAKELPARAM(point.x, point.y)));
}

CVadevOvavur::~CVadevOvavur() {
    if (m_hWnd)
        DestroyWindow();
}

int CVadevOvavur::CreateControl(WORD id, CWnd* parent, const RECT* rect, int visible) {
    if (m_hWnd)
        return FALSE;
    m_nPendingLayouts = 0;  // a request to a former window never arrives
    if (!Create(WindowClass(), "Report Grid Control", WS_CHILD | WS_TABSTOP | (visible ? WS_VISIBLE : 0), *rect, parent,
                0))
        return FALSE;
    m_vScrollBar.Create(WS_CHILD | SBS_VERT, CRect(0, 0, 10, 10), this, 0);
    m_hScrollBar.Create(WS_CHILD | SBS_HORZ, CRect(0, 0, 10, 10), this, 0);
    m_view.CreateView(this, CRect(100, 100, 400, 200));
    if (!m_menu.GetSafeHmenu()) {
        m_menu.CreatePopupMenu();
        m_menu.AppendMenu(MF_STRING, ID_ZR_COPYROW, "复制整行(&R)");
        m_menu.AppendMenu(MF_STRING, ID_ZR_COPYCELL, "复制单元格(&C)");
    }
    m_nCtrlID = id;
    SetRecalcForEveryGrid();
    ReLayoutGrid();
    return TRUE;
}

void CVadevOvavur::OnSetFocus(CWnd*) {
    if (m_view.m_hWnd)
        m_view.SetFocus();
}

void CVadevOvavur::InitColumns(const GRID_COLUMN* columns, int count) {
    EndDrag();
    m_nEdgeColumn = m_nHotHeaderColumn = -1;
    m_columns = columns && count > 0 ? ReportColumns(columns, columns + count) : ReportColumns();
    ClearSortState();
    SetRecalcForEveryGrid();
    ReLayoutGrid();
}

void CVadevOvavur::SetGlobalInfo(const REPORT_GLOBALINFO* info) {
    m_globalInfo = *info;
    SetRecalcForEveryGrid();
    ReLayoutGrid();
}

int CVadevOvavur::GetColumnIndexByName(const char* name) const {
    const auto found = std::ranges::find(m_columns, CString(name), &GRID_COLUMN::strText);
    return found == m_columns.end() ? -1 : static_cast<int>(found - m_columns.begin());
}

int CVadevOvavur::CalcTextHeight(HDC dc, const char* text, RECT* rect, UINT format) {
    return m_textCalcer.CalcTextHeight(dc, text, rect, format);
}

CSubForm* CVadevOvavur::FormAt(int sub) {
    return sub == c_mainGrid ? &m_mainGrid : GetSubForm(sub);
}

CDataGrid* CVadevOvavur::GetSubGridByIndex(int sub) {
    CSubForm* form = FormAt(sub);
    return form && form->GetSubType() == SUBFORM_DATA_GRID ? static_cast<CDataGrid*>(form) : nullptr;
}

int CVadevOvavur::GetRowCount(int sub) {
    const CDataGrid* grid = GetSubGridByIndex(sub);
    return grid ? grid->GetRowCount() : 0;
}

CDataGridRow* CVadevOvavur::GetRow(int row, int sub) {
    CDataGrid* grid = GetSubGridByIndex(sub);
    return grid ? grid->GetRow(row) : nullptr;
}

void CVadevOvavur::PushRow(const CDataGridRow& row, int sub) {
    InsertRow(GetRowCount(sub), row, sub);
}

void CVadevOvavur::PushRows(const char** texts, int rowCount, int columnCount, int sub) {
    if (CDataGrid* grid = GetSubGridByIndex(sub))
        grid->PushRows(texts, rowCount, columnCount);
}

void CVadevOvavur::InsertRow(int index, const CDataGridRow& row, int sub) {
    if (CDataGrid* grid = GetSubGridByIndex(sub))
        grid->InsertRow(index, row);
}

int CVadevOvavur::RemoveRow(int row, int sub, CDataGridRow* out) {
    CDataGrid* grid = GetSubGridByIndex(sub);
    return grid && grid->RemoveRow(row, out);
}

int CVadevOvavur::PopRow(int sub, CDataGridRow* out) {
    return RemoveRow(GetRowCount(sub) - 1, sub, out);
}

int CVadevOvavur::ClearRows(int sub) {
    CDataGrid* grid = GetSubGridByIndex(sub);
    return grid ? grid->ClearRows() : 0;
}

CSubForm* CVadevOvavur::GetSubForm(int index) {
    return index >= 0 && index < GetSubFormCount() ? m_subForms[index].get() : nullptr;
}

CSubForm* CVadevOvavur::GetSubForm(const char* title) {
    const auto found = std::ranges::find_if(m_subForms, [&](const auto& form) { return form->m_strTitle == title; });
    return found == m_subForms.end() ? nullptr : found->get();
}

void CVadevOvavur::SubFormsWillChange() {
    ClearSortState();
    ClearSelectState();
    // A selection that stays keeps its index, and may so pass to another grid.
    if (m_nSelRow >= 0)
        SetRecalcForEveryGrid();
    ReLayoutGrid();
}

void CVadevOvavur::InsertSubForm(int index, const CSubForm& form) {
    SubFormsWillChange();
    CSubForm& stored = **m_subForms.emplace(m_subForms.begin() + std::clamp(index, 0, GetSubFormCount()), form.Clone());
    stored.m_pHostReport = this;
    stored.ReHost();
    stored.SetAllRecalc(TRUE);
}

int CVadevOvavur::RemoveSubForm(int index, CSubForm* out) {
    if (!GetSubForm(index))
        return FALSE;
    SubFormsWillChange();
    if (out)
        *out = *m_subForms[index];
    m_subForms.erase(m_subForms.begin() + index);
    return TRUE;
}

int CVadevOvavur::ClearSubForms() {
    const int count = GetSubFormCount();
    SubFormsWillChange();
    m_subForms.clear();
    return count;
}
