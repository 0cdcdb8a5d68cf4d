// Stacking, scrolling and painting the content.
#include <algorithm>

#include "controls/VadevOvavur.h"
#include "controls/report/Painter.h"
#include "controls/small/Common.h"

namespace {

constexpr int c_scrollStep = 16;  // pixels for one position of a bar
constexpr int c_freeRestarts = 4;

int StepsRoundedUp(int pixels) {
    return (pixels + c_scrollStep - 1) / c_scrollStep;
}

int Limited(int position, int content, int view) {
    return max(0, min(position, content - view));
}

void SetUpBar(CScrollBar& bar, int shown, int content, int view, int position) {
    SCROLLINFO info{sizeof info, SIF_ALL};
    info.nMax = StepsRoundedUp(content) - 1;
    info.nPage = StepsRoundedUp(view);
    info.nPos = position / c_scrollStep;
    if (shown)
        bar.SetScrollInfo(&info);
    bar.ShowWindow(shown ? SW_SHOWNA : SW_HIDE);
}

// In pixels. The message has only 16 bits for the steps, and the last whole step may stop short of the end.
int ThumbPosition(CScrollBar& bar, UINT told) {
    SCROLLINFO info{sizeof info};
    const bool isTracked = bar.GetScrollInfo(&info, SIF_ALL) && LOWORD(info.nTrackPos) == LOWORD(told);
    const int steps = isTracked ? info.nTrackPos : LOWORD(told);
    const bool isLast = steps > 0 && steps > info.nMax - static_cast<int>(info.nPage);
    return (steps + isLast) * c_scrollStep;
}

int Scrolled(int position, CScrollBar& bar, UINT code, UINT thumb, int page) {
    switch (code) {
        case SB_LINEUP:
            return position - c_scrollStep;
        case SB_LINEDOWN:
            return position + c_scrollStep;
        case SB_PAGEUP:
            return position - page;
        case SB_PAGEDOWN:
            return position + page;
        case SB_THUMBTRACK:
            return ThumbPosition(bar, thumb);
        default:
            return position;
    }
}

}  // namespace

// One message stands for a whole burst of changes.
void CVadevOvavur::ReLayoutGrid() {
    if (m_hWnd && m_nPendingLayouts++ == 0)
        PostMessage(WM_ZR_RELAYOUT);
}

LRESULT CVadevOvavur::OnReLayout(WPARAM, LPARAM) {
    if (std::exchange(m_nPendingLayouts, 0) > 0)
        ReLayoutGridImp();
    return 0;
}

void CVadevOvavur::OnSize(UINT, int, int) {
    m_textCalcer.Reset();
    SetRecalcForEveryGrid();
    ReLayoutGrid();
}

void CVadevOvavur::SetRecalcForEveryGrid() {
    for (int sub = c_mainGrid; sub < GetSubFormCount(); ++sub)
        FormAt(sub)->SetAllRecalc(TRUE);
}

void CVadevOvavur::ReLayoutGridImp() {
    if (!m_view.m_hWnd || !m_vScrollBar.m_hWnd || !m_hScrollBar.m_hWnd)
        return;
    const CSize client = controls::ClientRectOf(*this).Size();
    // A bar takes room and so changes what it was needed for. Where that goes round in a circle, the bars stay.
    for (int restarts = 0;; ++restarts) {
        const CSize room(client.cx - (m_bVScrollShown ? m_cxVScroll : 0),
                         client.cy - (m_bHScrollShown ? m_cyHScroll : 0));
        if (!SwitchOneBar(MeasureContent(CClientDC(this), room), restarts < c_freeRestarts))
            break;
    }
    m_nHScrollPos = Limited(m_nHScrollPos, m_nContentWidth, m_nViewWidth);
    m_nVScrollPos = Limited(m_nVScrollPos, m_nContentHeight, m_nViewHeight);
    SetUpBar(m_hScrollBar, m_bHScrollShown, m_nContentWidth, m_nViewWidth, m_nHScrollPos);
    SetUpBar(m_vScrollBar, m_bVScrollShown, m_nContentHeight, m_nViewHeight, m_nVScrollPos);
    if (m_bScrollToSelection)
        AdjustSelectedRow();
    PlaceWindows();
    CGdiObjCache::Instance().Trim();
}

// `room` is for header and view together.
CSize CVadevOvavur::MeasureContent(HDC dc, CSize room) {
    m_nViewWidth = max<int>(room.cx, 0);
    CalcHeader(dc);
    m_nViewHeight = max<int>(room.cy - m_nHeaderHeight, 0);
    CSize content(0, 0);
    for (int sub = c_mainGrid; sub < GetSubFormCount(); ++sub) {
        CSubForm& form = *FormAt(sub);
        form.OffsetObject(content.cy - form.m_rcForm.top);
        if (form.ShouldRecalc())
            form.CalcFormSize(dc, m_globalInfo, m_columns, {m_nViewWidth, m_nViewHeight}, {0, content.cy}, sub, this);
        content = CSize(max<int>(content.cx, form.m_rcForm.Width()), form.m_rcForm.bottom);
    }
    m_nContentWidth = max<int>(content.cx, m_nViewWidth);
    m_nContentHeight = max<int>(content.cy, m_nViewHeight);
    return content;
}

// False: both bars are as the content needs them.
bool CVadevOvavur::SwitchOneBar(CSize content, bool mayHide) {
    const int vertical = content.cy > m_nViewHeight || (m_bVScrollShown && !mayHide);
    const int horizontal = content.cx > m_nViewWidth || (m_bHScrollShown && !mayHide);
    const bool verticalAppears = vertical && !m_bVScrollShown;
    if (horizontal != m_bHScrollShown && !verticalAppears) {
        m_bHScrollShown = horizontal, m_nHScrollPos = 0;
        return true;
    }
    if (vertical == m_bVScrollShown)
        return false;
    m_bVScrollShown = vertical, m_nVScrollPos = 0;
    SetRecalcForEveryGrid();
    return true;
}

void CVadevOvavur::PlaceWindows() {
    const CRect corner = Corner();
    if (m_bHScrollShown)
        m_hScrollBar.MoveWindow(0, corner.top, m_nViewWidth, m_cyHScroll);
    if (m_bVScrollShown)
        m_vScrollBar.MoveWindow(corner.left, 0, m_cxVScroll, m_bHScrollShown ? corner.top : corner.bottom);
    m_view.MoveWindow(0, m_nHeaderHeight, m_nViewWidth, m_nViewHeight, FALSE);
    m_view.Invalidate();
    InvalidateHeader();
}

void CVadevOvavur::ScrollDownTo(int position) {
    m_nVScrollPos = Limited(position, m_nContentHeight, m_nViewHeight);
    m_vScrollBar.SetScrollPos(StepsRoundedUp(m_nVScrollPos));
    m_view.Invalidate();
}

void CVadevOvavur::OnVScroll(UINT code, UINT position, CScrollBar* bar) {
    if (bar != &m_vScrollBar)
        return;
    ScrollDownTo(Scrolled(m_nVScrollPos, *bar, code, position, m_nViewHeight));
    m_view.SetFocus();
}

void CVadevOvavur::OnHScroll(UINT code, UINT position, CScrollBar* bar) {
    if (bar != &m_hScrollBar)
        return;
    m_nHScrollPos = Limited(Scrolled(m_nHScrollPos, *bar, code, position, m_nViewWidth), m_nContentWidth, m_nViewWidth);
    bar->SetScrollPos(m_nHScrollPos / c_scrollStep);
    InvalidateHeader();
    m_view.Invalidate();
    m_view.SetFocus();
}

void CVadevOvavur::DrawView(HDC dc) {
    const report::Painter restoresOrigin(dc);
    SetViewportOrgEx(dc, -m_nHScrollPos, -m_nVScrollPos, nullptr);
    DrawContent(dc, CRect(CPoint(m_nHScrollPos, m_nVScrollPos), CSize(m_nViewWidth, m_nViewHeight)));
}

void CVadevOvavur::DrawContent(HDC dc, CRect visible) {
    Enter2ColorMode();
    report::Painter(dc).Fill(visible, m_globalInfo.clrReportBg);
    for (int sub = c_mainGrid; sub < GetSubFormCount(); ++sub) {
        CSubForm& form = *FormAt(sub);
        if (m_globalInfo.b2ColorMode)
            form.Enter2ColorMode(m_globalInfo.clr2ColorModeFront, m_globalInfo.clr2COlorModeBg);
        form.Draw(dc, m_globalInfo, m_columns, &visible, sub);
        form.Leave2ColorMode();
    }
    Leave2ColorMode();
}

// Changes nothing unless the report is in two-colour mode.
void CVadevOvavur::Enter2ColorMode() {
    REPORT_GLOBALINFO& info = m_globalInfo;
    if (m_twoColorDepth++ > 0 || !info.b2ColorMode)
        return;
    for (COLORREF* color : {&info.clrReportBg, &info.clrHeaderBgLight, &info.clrHeaderBgNormal, &info.clrCellBg,
                            &info.clrCellBgEx, &info.clrSelectedFontColor})
        m_savedColors.Replace(*color, info.clr2COlorModeBg);
    for (COLORREF* color : {&info.clrHeaderBgDark, &info.clrHeaderFont, &info.clrCellFont, &info.clrGridLine,
                            &info.clrSelectedBgColor, &info.clrSubFormTitleFont, &info.clrSubFormTitleLine})
        m_savedColors.Replace(*color, info.clr2ColorModeFront);
    for (GRID_COLUMN& column : m_columns) {
        m_savedColors.Replace(column.clrHeaderFont, info.clr2ColorModeFront);
        m_savedColors.Replace(column.clrCellFont, info.clr2ColorModeFront);
    }
}

void CVadevOvavur::Leave2ColorMode() {
    if (m_twoColorDepth > 0 && --m_twoColorDepth == 0)
        m_savedColors.Restore();
}
