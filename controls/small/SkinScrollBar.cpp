#include "controls/SkinScrollBar.h"

#include <algorithm>

#include "controls/small/Common.h"

using namespace controls;

static constexpr UINT_PTR c_repeatTimer = 100, c_delayTimer = 200;
static constexpr int c_shortestThumb = 6, c_thumbEnd = 3;
static constexpr UINT c_parts[] = {SB_LINEUP, SB_PAGEUP, SB_THUMBTRACK, SB_PAGEDOWN, SB_LINEDOWN};  // along the bar

BEGIN_MESSAGE_MAP(CSkinScrollBar, CScrollBar)
ON_WM_PAINT()
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
ON_WM_CAPTURECHANGED()
ON_WM_KEYDOWN()
ON_WM_TIMER()
ON_WM_MOUSELEAVE()
END_MESSAGE_MAP()

CRect CSkinScrollBar::SetBitmap(HBITMAP picture) {
    BITMAP size{};
    ::GetObject(picture, sizeof size, &size);
    m_picture = picture;
    m_side = size.bmWidth / 9;
    const CRect rect = RectInParent(*this);
    return {rect.TopLeft(), IsVertical() ? CSize(m_side, rect.Height()) : CSize(rect.Width(), m_side)};
}

CRect CSkinScrollBar::GetRect(UINT part) const {
    const int length = Along(ClientRectOf(*this).BottomRight());
    const int track = max(length - 2 * m_side, 0), arrow = track > 0 ? m_side : length / 2;
    int thumb = track, start = arrow;
    if (Travel() > 0) {
        thumb =
            track < c_shortestThumb
                ? 0
                : max(static_cast<int>(int64_t{track} * m_info.nPage / (m_info.nMax - m_info.nMin)), c_shortestThumb);
        start += static_cast<int>(int64_t{(m_pressed == SB_THUMBTRACK ? m_info.nTrackPos : m_info.nPos) - m_info.nMin} *
                                  (track - thumb) / Travel());
    }
    const int edges[] = {0, arrow, start, start + thumb, length - arrow, length, length};
    const auto index = std::ranges::find(c_parts, part) - c_parts;
    return IsVertical() ? CRect(0, edges[index], m_side, edges[index + 1])
                        : CRect(edges[index], 0, edges[index + 1], m_side);
}

UINT CSkinScrollBar::HitTest(CPoint point) const {
    if (Along(point) < 0)
        return c_noPart;
    return *std::find_if(c_parts, std::end(c_parts) - 1,
                         [&](UINT part) { return Along(point) < Along(GetRect(part).BottomRight()); });
}

CRect CSkinScrollBar::GetImageRect(UINT part, int state) const {
    const int column = part == SB_LINEDOWN                        ? 1
                       : part == SB_THUMBTRACK                    ? 2
                       : part == SB_PAGEUP || part == SB_PAGEDOWN ? 3
                                                                  : 0;
    return {CPoint((column + (IsVertical() ? 0 : 4)) * m_side, state * m_side), CSize(m_side, m_side)};
}

void CSkinScrollBar::TileBlt(CDC* dc, const RECT* rect, CDC* picture, const RECT* cell) {
    const CSize size = CRect(cell).Size();
    for (int y = rect->top; size.cx > 0 && size.cy > 0 && y < rect->bottom; y += size.cy) {
        for (int x = rect->left; x < rect->right; x += size.cx)
            dc->BitBlt(x, y, min(size.cx, rect->right - x), min(size.cy, rect->bottom - y), picture, cell->left,
                       cell->top, SRCCOPY);
    }
}

void CSkinScrollBar::DrawThumb(CDC* dc, const RECT* rect, CDC* picture, const RECT* cell) const {
    if (IsRectEmpty(rect))
        return;
    const CSize end = IsVertical() ? CSize(0, c_thumbEnd) : CSize(c_thumbEnd, 0);
    const CSize cap = IsVertical() ? CSize(m_side, c_thumbEnd) : CSize(c_thumbEnd, m_side);
    CRect middle(rect), middleCell(cell);
    middle.DeflateRect(end);
    middleCell.DeflateRect(end);
    TileBlt(dc, middle, picture, middleCell);
    dc->BitBlt(rect->left, rect->top, cap.cx, cap.cy, picture, cell->left, cell->top, SRCCOPY);
    dc->BitBlt(rect->right - cap.cx, rect->bottom - cap.cy, cap.cx, cap.cy, picture, cell->right - cap.cx,
               cell->bottom - cap.cy, SRCCOPY);
}

int CSkinScrollBar::StateOf(UINT part) const {
    const bool isUnder = GetRect(part).PtInRect(m_pointer);
    if (part == m_pressed)
        return isUnder || part == SB_THUMBTRACK ? 2 : 0;
    return isUnder && m_pressed == c_noPart ? 1 : 0;
}

void CSkinScrollBar::OnPaint() {
    CPaintDC dc(this);
    if (!m_picture)
        return;
    CDC picture;
    picture.CreateCompatibleDC(&dc);
    const SavedDC saved(picture);
    ::SelectObject(picture, m_picture);
    for (const UINT part : c_parts) {
        const CRect rect = GetRect(part), cell = GetImageRect(part, StateOf(part));
        if (part == SB_THUMBTRACK)
            DrawThumb(&dc, rect, &picture, cell);
        else if (part == SB_PAGEUP || part == SB_PAGEDOWN)
            TileBlt(&dc, rect, &picture, GetImageRect(part, 0));
        else
            ::StretchBlt(dc, rect.left, rect.top, rect.Width(), rect.Height(), picture, cell.left, cell.top, m_side,
                         m_side, SRCCOPY);
    }
    if (::GetFocus() == m_hWnd)
        dc.DrawFocusRect(GetRect(SB_THUMBTRACK));
}

static void CopyInfo(UINT mask, const SCROLLINFO& from, SCROLLINFO& to) {
    if (mask & SIF_PAGE)
        to.nPage = from.nPage;
    if (mask & SIF_POS)
        to.nPos = from.nPos;
    if (mask & SIF_RANGE)
        to.nMin = from.nMin, to.nMax = from.nMax;
}

LRESULT CSkinScrollBar::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    auto* info = reinterpret_cast<SCROLLINFO*>(lParam);
    if (message == SBM_SETSCROLLINFO) {
        CopyInfo(info->fMask, *info, m_info);
        m_info.nPos = std::clamp(m_info.nPos, m_info.nMin, m_info.nMin + Travel());
        if (wParam)
            Invalidate(FALSE);
    } else if (message == SBM_GETSCROLLINFO) {
        CopyInfo(info->fMask, m_info, *info);
        if (info->fMask & SIF_TRACKPOS)
            info->nTrackPos = m_info.nTrackPos;
    } else if (message == WM_SETFOCUS || message == WM_KILLFOCUS) {
        Invalidate(FALSE);
    } else if (message != WM_LBUTTONDBLCLK) {
        return CScrollBar::WindowProc(message, wParam, lParam);
    }
    return 1;
}

void CSkinScrollBar::Tell(UINT code, int position) {
    Invalidate(FALSE);
    GetParent()->SendMessage(IsVertical() ? WM_VSCROLL : WM_HSCROLL, MAKEWPARAM(code, position),
                             reinterpret_cast<LPARAM>(m_hWnd));
}

void CSkinScrollBar::OnLButtonDown(UINT, CPoint point) {
    SetCapture();
    m_pointer = m_dragStart = point;
    m_pressed = HitTest(point);
    if (m_pressed == SB_THUMBTRACK) {
        m_dragStartPosition = m_info.nTrackPos = m_info.nPos;
        return;
    }
    SetTimer(c_delayTimer, 500);
    Tell(m_pressed);
}

void CSkinScrollBar::OnTimer(UINT_PTR timer) {
    if (timer == c_delayTimer) {
        KillTimer(c_delayTimer);
        SetTimer(c_repeatTimer, 100);
    }
    if ((m_pressed == SB_LINEUP && m_info.nPos == m_info.nMin) ||
        (m_pressed == SB_LINEDOWN && m_info.nPos == m_info.nMax))
        KillTimer(c_repeatTimer);
    else if (GetRect(m_pressed).PtInRect(m_pointer))
        Tell(m_pressed);
}

void CSkinScrollBar::OnMouseMove(UINT, CPoint point) {
    TRACKMOUSEEVENT request{sizeof request, TME_LEAVE, m_hWnd, 0};
    TrackMouseEvent(&request);
    m_pointer = point;
    Invalidate(FALSE);
    if (m_pressed != SB_THUMBTRACK)
        return;
    const int free = Along(CPoint(GetRect(SB_PAGEUP).Size() + GetRect(SB_PAGEDOWN).Size()));
    const auto moved = free > 0 ? static_cast<int>(int64_t{Travel()} * (Along(point) - Along(m_dragStart)) / free) : 0;
    const int position = std::clamp(m_dragStartPosition + moved, m_info.nMin, m_info.nMin + Travel());
    if (std::exchange(m_info.nTrackPos, position) != position)
        Tell(SB_THUMBTRACK, position);
}

void CSkinScrollBar::OnMouseLeave() {
    m_pointer = CPoint(-1, -1);
    Invalidate(FALSE);
}

void CSkinScrollBar::OnLButtonUp(UINT, CPoint) {
    ReleaseCapture();
}

void CSkinScrollBar::OnCaptureChanged(CWnd* next) {
    if (next == this)
        return;
    KillTimer(c_delayTimer);
    KillTimer(c_repeatTimer);
    if (std::exchange(m_pressed, c_noPart) == SB_THUMBTRACK)
        Tell(SB_THUMBPOSITION, m_info.nTrackPos);
    m_info.nTrackPos = -1;
    Invalidate(FALSE);
}

void CSkinScrollBar::OnKeyDown(UINT key, UINT, UINT) {
    constexpr UINT c_codes[] = {SB_PAGEUP, SB_PAGEDOWN, SB_BOTTOM,   SB_TOP,
                                SB_LINEUP, SB_LINEUP,   SB_LINEDOWN, SB_LINEDOWN};
    if (key >= VK_PRIOR && key <= VK_DOWN)
        Tell(c_codes[key - VK_PRIOR]);
}
