/*
 * Lays out a grid of child windows, paints the bars between them and lets the mouse move those
 * bars. CreateStatic sets up the rows and columns, CreateView fills the cells, and RecalcLayout
 * turns the ideal sizes into current ones and moves the panes. Painting and hit testing both
 * derive the bars from those current sizes through GetHitRect. A drag changes nothing but the
 * tracker rectangle until StopTracking accepts it, writes one new ideal size and lays out again.
 */
#include "platform/mfc/Splitter.h"

#include <algorithm>

#include "platform/mfc/Frame.h"

IMPLEMENT_DYNAMIC(CSplitterWnd, CWnd)

BEGIN_MESSAGE_MAP(CSplitterWnd, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_SETCURSOR()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_KEYDOWN()
ON_WM_CAPTURECHANGED()
END_MESSAGE_MAP()

// --- Rows, columns and panes -----------------------------------------------------------------------------------------

BOOL CSplitterWnd::CreateStatic(CWnd* parent, int rows, int columns, DWORD style, UINT id) {
    // The tables must be filled before panes are created or sizes set, since those methods index
    // them without a check. The window starts with an empty rectangle, and panes get their places
    // once it has a real size.
    m_nRows = m_nMaxRows = rows;
    m_nCols = m_nMaxCols = columns;
    m_pRowInfo.assign(rows + 1, {});
    m_pColInfo.assign(columns + 1, {});
    return CWnd::Create(nullptr, nullptr, style | WS_CLIPCHILDREN, CRect(), parent, id);
}

// A cell takes one pane; a second call for it fails. The sizes belong to the whole column and row,
// so the view created last in a row decides its ideal height. row and column must lie within the
// counts given to CreateStatic, and viewClass must describe a CWnd.
BOOL CSplitterWnd::CreateView(int row, int column, const CRuntimeClass* viewClass, SIZE size, CCreateContext* context) {
    if (GetPane(row, column))
        return FALSE;
    m_pColInfo[column].nIdealSize = size.cx;
    m_pRowInfo[row].nIdealSize = size.cy;
    auto* view = static_cast<CWnd*>(viewClass->CreateObject());
    if (!view)
        return FALSE;
    if (view->Create(nullptr, nullptr, WS_CHILD | WS_VISIBLE, CRect(CPoint(), size), this, IdFromRowCol(row, column),
                     context))
        return TRUE;
    delete view;
    return FALSE;
}

void CSplitterWnd::GetRowInfo(int row, int& current, int& minimum) const {
    current = m_pRowInfo[row].nCurSize;
    minimum = m_pRowInfo[row].nMinSize;
}
// Stores the wish only; the panes move at the next RecalcLayout. SetColumnInfo works the same way.
void CSplitterWnd::SetRowInfo(int row, int ideal, int minimum) {
    m_pRowInfo[row].nIdealSize = ideal;
    m_pRowInfo[row].nMinSize = minimum;
}
void CSplitterWnd::GetColumnInfo(int column, int& current, int& minimum) const {
    current = m_pColInfo[column].nCurSize;
    minimum = m_pColInfo[column].nMinSize;
}
void CSplitterWnd::SetColumnInfo(int column, int ideal, int minimum) {
    m_pColInfo[column].nIdealSize = ideal;
    m_pColInfo[column].nMinSize = minimum;
}

CWnd* CSplitterWnd::GetPane(int row, int column) const {
    return GetDlgItem(IdFromRowCol(row, column));
}

// Climbs from the window to the direct child of the splitter, so a control deep inside a pane
// counts as that pane. Its id then gives the cell: an offset of 18 from the first pane id is row
// 1, column 2. Either output pointer may be null.
BOOL CSplitterWnd::IsChildPane(CWnd* window, int* row, int* column) const {
    HWND pane = window->m_hWnd;
    while (pane && ::GetParent(pane) != m_hWnd)
        pane = ::GetParent(pane);
    const int place = pane ? ::GetDlgCtrlID(pane) - static_cast<int>(AFX_IDW_PANE_FIRST) : -1;
    if (place < 0 || place / 16 >= m_nRows || place % 16 >= m_nCols)
        return FALSE;
    if (row)
        *row = place / 16;
    if (column)
        *column = place % 16;
    return TRUE;
}

// The answer may be a window inside the pane rather than the pane itself. Focus is asked only when
// the frame has no active view; an active view outside this splitter gives null.
CWnd* CSplitterWnd::GetActivePane(int* row, int* column) {
    const CFrameWnd* frame = GetParentFrame();
    CWnd* active = frame ? frame->GetActiveView() : nullptr;
    if (!active)
        active = GetFocus();
    return active && IsChildPane(active, row, column) ? active : nullptr;
}

void CSplitterWnd::SetActivePane(int row, int column, CWnd* window) {
    // A given window wins over row and column. Views go through the frame so that its active view,
    // which GetActivePane asks first, stays in step.
    CWnd* pane = window ? window : GetPane(row, column);
    CFrameWnd* frame = GetParentFrame();
    if (CView* view = DYNAMIC_DOWNCAST(CView, pane); frame && view)
        frame->SetActiveView(view);
    else if (pane)
        pane->SetFocus();
}

// --- Layout ----------------------------------------------------------------------------------------------------------

void CSplitterWnd::GetInsideRect(CRect& rect) const {
    GetClientRect(&rect);
    rect.DeflateRect(m_cxBorder, m_cyBorder);
}

// Everyone gets what he asked for while there is room; the last one gets the rest.
static void ShareOut(std::vector<CSplitterWnd::CRowColInfo>& lanes, int count, int length, int gap) {
    // The gaps are taken off first, even beside hidden lanes. With length 107, gap 7 and two
    // lanes, 100 is left: an ideal of 30 gets 30 and the last lane 70. If the first lane's minimum
    // is 40, it gets 0 and the last one all 100.
    int left = max(0, length - gap * (count - 1));
    for (int i = 0; i < count; i++) {
        CSplitterWnd::CRowColInfo& lane = lanes[i];
        lane.nCurSize = i == count - 1 ? left : std::clamp(lane.nIdealSize, 0, left);
        if (lane.nCurSize < lane.nMinSize)
            lane.nCurSize = 0;
        left -= lane.nCurSize;
    }
}

void CSplitterWnd::RecalcLayout() {
    if (!m_hWnd || m_pColInfo.empty())
        return;
    CRect inside;
    GetInsideRect(inside);
    ShareOut(m_pColInfo, m_nCols, inside.Width(), m_cxSplitterGap);
    ShareOut(m_pRowInfo, m_nRows, inside.Height(), m_cySplitterGap);
    // Each pane starts one gap after the end of the previous one: with the inside at 2, a first
    // column of 30 and a gap of 7, the second starts at 39. Empty cells keep their space.
    int top = inside.top;
    for (int row = 0; row < m_nRows; row++) {
        int left = inside.left;
        for (int column = 0; column < m_nCols; column++) {
            const int width = m_pColInfo[column].nCurSize;
            if (CWnd* pane = GetPane(row, column))
                pane->MoveWindow(left, top, width, m_pRowInfo[row].nCurSize);
            left += width + m_cxSplitterGap;
        }
        top += m_pRowInfo[row].nCurSize + m_cySplitterGap;
    }
    OnDrawSplitter(nullptr, splitBar, inside);
}

void CSplitterWnd::OnSize(UINT type, int cx, int cy) {
    CWnd::OnSize(type, cx, cy);
    // A minimized or empty window would shrink the lanes to 0, so the last layout is kept.
    if (type != SIZE_MINIMIZED && cx > 0 && cy > 0)
        RecalcLayout();
}

// --- Painting --------------------------------------------------------------------------------------------------------

void CSplitterWnd::OnPaint() {
    CPaintDC dc(this);
    CRect area;
    GetClientRect(&area);
    if (m_cxBorder && m_cyBorder)
        OnDrawSplitter(&dc, splitBorder, area);
    // Hit codes count on from the first bar of each direction, and there is one bar fewer than
    // there are lanes.
    int hit = vSplitterBar1;
    for (int i = 0; i < m_nRows - 1; i++, hit++) {
        GetHitRect(hit, area);
        OnDrawSplitter(&dc, splitBar, area);
    }
    hit = hSplitterBar1;
    for (int i = 0; i < m_nCols - 1; i++, hit++) {
        GetHitRect(hit, area);
        OnDrawSplitter(&dc, splitBar, area);
    }
}

void CSplitterWnd::OnDrawSplitter(CDC* dc, ESplitType type, const CRect& rect) {
    // Without a context the area is only marked for repainting, and the bars are drawn later from
    // OnPaint.
    if (!dc) {
        RedrawWindow(&rect, nullptr, RDW_INVALIDATE | RDW_NOCHILDREN);
        return;
    }
    if (type == splitBorder) {
        dc->Draw3dRect(&rect, GetSysColor(COLOR_BTNSHADOW), GetSysColor(COLOR_BTNHIGHLIGHT));
        return;
    }
    dc->FillSolidRect(&rect, GetSysColor(COLOR_BTNFACE));
}

// Over the panes too, which an ordinary context would leave out.
void CSplitterWnd::OnInvertTracker(const CRect& rect) {
    const HDC dc = ::GetDCEx(m_hWnd, nullptr, DCX_CACHE);
    ::InvertRect(dc, &rect);
    ::ReleaseDC(m_hWnd, dc);
}

// --- The bars under the mouse ----------------------------------------------------------------------------------------

void CSplitterWnd::GetHitRect(int hit, CRect& rect) {
    GetInsideRect(rect);
    // Row bars have 15 codes, from 101 to 115, matching the 16 rows or columns that a pane id can
    // tell apart.
    const bool isRow = hit >= vSplitterBar1 && hit < vSplitterBar1 + 15;
    const int index = hit - (isRow ? vSplitterBar1 : hSplitterBar1);
    const auto& lanes = isRow ? m_pRowInfo : m_pColInfo;
    const int gap = isRow ? m_cySplitterGap : m_cxSplitterGap;
    int start = isRow ? rect.top : rect.left;
    // Sums the lanes up to the one before the bar, with a gap ahead of each but the first. For
    // sizes 30 and 40 and gap 7, bar 1 starts 77 after the inside edge.
    for (int i = 0; i <= index; i++)
        start += lanes[i].nCurSize + (i ? gap : 0);
    if (isRow)
        rect.top = start, rect.bottom = start + gap;
    else
        rect.left = start, rect.right = start + gap;
}

// A bar of one pixel could hardly be taken: some pixels beside it count too.
int CSplitterWnd::HitTest(CPoint point) const {
    auto* self = const_cast<CSplitterWnd*>(this);
    CRect bar;
    for (int i = 0; i < m_nRows - 1; i++) {
        self->GetHitRect(vSplitterBar1 + i, bar);
        // A gap of 1 grows by (4 - 1) / 2 = 1 on both sides to 3 pixels; a gap of 7 stays as it
        // is. Where bars cross, the row bar wins because it is tested first.
        bar.InflateRect(0, max(0, (4 - bar.Height()) / 2));
        if (bar.PtInRect(point))
            return vSplitterBar1 + i;
    }
    for (int i = 0; i < m_nCols - 1; i++) {
        self->GetHitRect(hSplitterBar1 + i, bar);
        bar.InflateRect(max(0, (4 - bar.Width()) / 2), 0);
        if (bar.PtInRect(point))
            return hSplitterBar1 + i;
    }
    return noHit;
}

void CSplitterWnd::SetSplitCursor(int hit) {
    const LPCSTR shape = hit == noHit ? IDC_ARROW : hit < hSplitterBar1 ? IDC_SIZENS : IDC_SIZEWE;
    ::SetCursor(LoadCursor(nullptr, shape));
}

BOOL CSplitterWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message) {
    // OnMouseMove chooses it.
    return (hitTest == HTCLIENT && window == this) || CWnd::OnSetCursor(window, hitTest, message);
}

void CSplitterWnd::StartTracking(int hit) {
    if (hit == noHit || m_bTracking)
        return;
    GetInsideRect(m_rectLimit);
    GetHitRect(hit, m_rectTracker);
    m_bTracking = TRUE;
    m_htTrack = hit;
    // Capture keeps mouse moves coming when the pointer leaves the window, and focus brings Escape
    // and Return to OnKeyDown.
    SetCapture();
    SetFocus();
    OnInvertTracker(m_rectTracker);
    SetSplitCursor(hit);
}

void CSplitterWnd::StopTracking(BOOL accept) {
    if (!m_bTracking)
        return;
    // Must be cleared before ReleaseCapture, which sends WM_CAPTURECHANGED: OnCaptureChanged calls
    // back in here and has to find nothing to stop.
    m_bTracking = FALSE;
    // A pane may have painted over the line meanwhile, so it is not inverted back.
    RedrawWindow(&m_rectTracker, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    if (GetCapture() == this)
        ReleaseCapture();
    if (!accept)
        return;
    if (m_htTrack < hSplitterBar1)
        TrackRowSize(m_rectTracker.top, m_htTrack - vSplitterBar1);
    else
        TrackColumnSize(m_rectTracker.left, m_htTrack - hSplitterBar1);
    RecalcLayout();
}

// The bar below a row was left at this place.
void CSplitterWnd::TrackRowSize(int y, int row) {
    // The ideal size is the distance from the row's top to the bar. With the inside at 2, row 0 of
    // 50 and gap 7, row 1 starts at 59, so its bar left at 99 asks for 40.
    CRect inside;
    GetInsideRect(inside);
    int top = inside.top;
    for (int i = 0; i < row; i++)
        top += m_pRowInfo[i].nCurSize + m_cySplitterGap;
    m_pRowInfo[row].nIdealSize = max(0, y - top);
}

void CSplitterWnd::TrackColumnSize(int x, int column) {
    CRect inside;
    GetInsideRect(inside);
    int left = inside.left;
    for (int i = 0; i < column; i++)
        left += m_pColInfo[i].nCurSize + m_cxSplitterGap;
    m_pColInfo[column].nIdealSize = max(0, x - left);
}

void CSplitterWnd::OnMouseMove(UINT, CPoint point) {
    if (!m_bTracking) {
        SetSplitCursor(HitTest(point));
        return;
    }
    // The bar's leading edge follows the pointer but the whole bar stays inside the limits. The
    // inner max keeps the upper bound from falling below the lower one in a tiny window, which
    // std::clamp does not allow.
    CRect moved = m_rectTracker;
    if (m_htTrack < hSplitterBar1)
        moved.MoveToY(
            std::clamp<int>(point.y, m_rectLimit.top, max<int>(m_rectLimit.top, m_rectLimit.bottom - moved.Height())));
    else
        moved.MoveToX(
            std::clamp<int>(point.x, m_rectLimit.left, max<int>(m_rectLimit.left, m_rectLimit.right - moved.Width())));
    if (moved == m_rectTracker)
        return;
    // Inverting twice restores the pixels, so the first call removes the old line and the second
    // draws the new one.
    OnInvertTracker(m_rectTracker);
    m_rectTracker = moved;
    OnInvertTracker(m_rectTracker);
}

void CSplitterWnd::OnLButtonDown(UINT, CPoint point) {
    StartTracking(HitTest(point));
}
void CSplitterWnd::OnLButtonUp(UINT, CPoint) {
    StopTracking(TRUE);
}
// Losing the capture to another window cancels the drag and keeps the old sizes.
void CSplitterWnd::OnCaptureChanged(CWnd*) {
    StopTracking(FALSE);
}

void CSplitterWnd::OnKeyDown(UINT key, UINT repeat, UINT flags) {
    if (m_bTracking && (key == VK_ESCAPE || key == VK_RETURN))
        StopTracking(key == VK_RETURN);
    else
        CWnd::OnKeyDown(key, repeat, flags);
}

// --- What panes tell their parent goes on to the splitter's ----------------------------------------------------------

BOOL CSplitterWnd::OnCommand(WPARAM wParam, LPARAM lParam) {
    // The parent is asked only if the splitter did not handle the command itself.
    return CWnd::OnCommand(wParam, lParam) || GetParent()->SendMessage(WM_COMMAND, wParam, lParam) != 0;
}

BOOL CSplitterWnd::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) {
    // The parent's answer goes into result, and the notice counts as handled whatever that answer
    // is.
    if (CWnd::OnNotify(wParam, lParam, result))
        return TRUE;
    *result = GetParent()->SendMessage(WM_NOTIFY, wParam, lParam);
    return TRUE;
}
