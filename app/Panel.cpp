#include "app/Panel.h"

#include <algorithm>
#include <utility>

#include "platform/mfc/Frame.h"

// --- The splitter ----------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CQXSplitterWnd, CSplitterWnd)
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONDOWN()
ON_WM_SETCURSOR()
ON_WM_SIZE()
END_MESSAGE_MAP()

CQXSplitterWnd::CQXSplitterWnd() {
    m_cxSplitter = m_cySplitter = 1;
    m_cxSplitterGap = m_cySplitterGap = 1;
    m_cxBorder = m_cyBorder = 0;
    m_cxBorderShare = m_cyBorderShare = 0;
}

BOOL CQXSplitterWnd::CreateSplit(bool sideBySide, CWnd* parent, const CRuntimeClass* pane) {
    m_sideBySide = sideBySide;
    m_creating = true;
    BOOL created = CreateStatic(parent, sideBySide ? 1 : 2, sideBySide ? 2 : 1);
    for (int i = 0; created && i < 2; i++)
        created = CreateView(sideBySide ? 0 : i, sideBySide ? i : 0, pane, CSize(0, 0), nullptr);
    m_creating = false;
    return created;
}

void CQXSplitterWnd::SizeSplit(const CRect& rect, int first, int second) {
    if (m_creating || !m_hWnd || rect.IsRectEmpty() || m_nRows == 0 || m_nCols == 0)
        return;
    const int whole = m_sideBySide ? rect.Width() : rect.Height();
    int size = whole / 2;
    if (first > 0 || second > 0)
        size = std::clamp(first != 0 ? first : whole - second, 0, whole);
    if (m_sideBySide && m_nCols == 1) {
        SetColumnInfo(0, whole, 0);  // the other one is hidden
    } else if (m_sideBySide) {
        SetColumnInfo(0, size, 0);
        SetColumnInfo(1, whole - size, 0);
    } else {
        SetRowInfo(0, size, 0);
        SetRowInfo(1, whole - size, 0);
    }
    if (m_sideBySide)
        SetRowInfo(0, rect.Height(), 0);
    else
        SetColumnInfo(0, rect.Width(), 0);
    MoveWindow(&rect);
    RecalcLayout();
}

// Without a parent frame the one with the focus is active.
CWnd* CQXSplitterWnd::GetActivePane(int* row, int* column) {
    CFrameWnd* frame = GetParentFrame();
    CWnd* view = frame ? frame->GetActiveView() : nullptr;
    if (!view)
        view = GetFocus();
    return view && IsChildPane(view, row, column) ? view : nullptr;
}

void CQXSplitterWnd::ToggleColumn(int column) {
    if (m_hiddenColumn == -1 && m_nCols > 1)
        HideColumn(column);
    else if (m_hiddenColumn == column)
        ShowColumn();
}

void CQXSplitterWnd::HideColumn(int column) {
    int row = 0, active = 0;
    if (GetActivePane(&row, &active) && active == column)
        SetActivePane(row, column + 1 < m_nCols ? column + 1 : 0);
    m_hiddenColumn = column;
    for (row = 0; row < m_nRows; row++) {
        CWnd* pane = GetPane(row, column);
        pane->ShowWindow(SW_HIDE);
        pane->SetDlgCtrlID(0);  // its number may be taken for a moment
        for (int right = column + 1; right < m_nCols; right++)
            GetPane(row, right)->SetDlgCtrlID(IdFromRowCol(row, right - 1));
        pane->SetDlgCtrlID(IdFromRowCol(row, m_nCols - 1));
    }
    std::rotate(m_pColInfo.begin() + column, m_pColInfo.begin() + column + 1, m_pColInfo.begin() + m_nCols);
    m_nCols--;
    CRect area;
    GetClientRect(&area);
    if (m_nCols == 1)
        SetColumnInfo(0, area.Width(), 0);
    RecalcLayout();
}

void CQXSplitterWnd::ShowColumn() {
    const int column = std::exchange(m_hiddenColumn, -1);
    m_nCols++;
    for (int row = 0; row < m_nRows; row++) {
        CWnd* pane = GetPane(row, m_nCols - 1);
        pane->SetDlgCtrlID(0);
        for (int right = m_nCols - 2; right >= column; right--)
            GetPane(row, right)->SetDlgCtrlID(IdFromRowCol(row, right + 1));
        pane->SetDlgCtrlID(IdFromRowCol(row, column));
        pane->ShowWindow(SW_SHOWNA);
    }
    std::rotate(m_pColInfo.begin() + column, m_pColInfo.begin() + m_nCols - 1, m_pColInfo.begin() + m_nCols);
    CRect area;
    GetClientRect(&area);
    const int shown = std::min(m_pColInfo[column].nIdealSize, area.Width());
    SetColumnInfo(column, shown, 0);
    SetColumnInfo(1 - column, area.Width() - shown, 0);
    RecalcLayout();
}

void CQXSplitterWnd::TrackRowSize(int y, int row) {
    const int before = m_pRowInfo[row].nIdealSize;
    const int below = row + 1 < m_nRows ? m_pRowInfo[row + 1].nIdealSize : 0;
    CSplitterWnd::TrackRowSize(y, row);
    if (row + 1 < m_nRows)
        m_pRowInfo[row + 1].nIdealSize = below - (m_pRowInfo[row].nIdealSize - before);
}

void CQXSplitterWnd::OnDrawSplitter(CDC* dc, ESplitType type, const CRect& rect) {
    if (!dc)
        InvalidateRect(&rect);
    else if (type != splitBorder)
        dc->FillSolidRect(&rect, RGB(155, 155, 155));
}

void CQXSplitterWnd::OnMouseMove(UINT, CPoint point) {
    if (m_draggable)
        CSplitterWnd::OnMouseMove(0, point);
}

void CQXSplitterWnd::OnLButtonDown(UINT keys, CPoint point) {
    if (m_draggable && !m_bTracking)
        CSplitterWnd::OnLButtonDown(keys, point);
}

BOOL CQXSplitterWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message) {
    return m_draggable ? CSplitterWnd::OnSetCursor(window, hitTest, message)
                       : CWnd::OnSetCursor(window, hitTest, message);
}

// --- Tabs and their pages --------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CQXTabCtrl, CMFCTabCtrl)
ON_WM_RBUTTONUP()
END_MESSAGE_MAP()

void CQXTabCtrl::OnRButtonUp(UINT, CPoint point) {
    TabMenuRequest request{1, point.x, point.y};
    if (CWnd* parent = GetParent())
        parent->SendMessage(WM_TAB_MENU, 0, reinterpret_cast<LPARAM>(&request));
}

BEGIN_MESSAGE_MAP(CQXPanel, CView)
ON_WM_SIZE()
ON_WM_MOUSEACTIVATE()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

BOOL CQXPanel::CreateIn(CWnd* tabs) {
    return Create(nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), tabs, AFX_IDW_PANE_FIRST);
}

void CQXPanel::Attach(HWND window) {
    if (!IsWindow(window))
        return;
    m_hosted = window;
    CRect area;
    GetClientRect(&area);
    OnSize(0, area.Width(), area.Height());
}

void CQXPanel::OnSize(UINT, int cx, int cy) {
    ::SetWindowPos(m_hosted, nullptr, 0, 0, cx, cy, SWP_NOACTIVATE | SWP_NOZORDER);
}
