#include "controls/QXButton.h"

#include "controls/small/Common.h"

using namespace controls;

BEGIN_MESSAGE_MAP(CQXButton, CButton)
ON_WM_MOUSEMOVE()
ON_WM_MOUSEHOVER()
ON_WM_MOUSELEAVE()
END_MESSAGE_MAP()

BOOL CQXButton::PreCreateWindow(CREATESTRUCT& create) {
    create.style = (create.style & ~BS_TYPEMASK) | BS_OWNERDRAW;
    return CButton::PreCreateWindow(create);
}

void CQXButton::OnMouseMove(UINT keys, CPoint point) {
    TRACKMOUSEEVENT request{sizeof request, TME_HOVER | TME_LEAVE, m_hWnd, 1};
    m_isTracking = m_isTracking || TrackMouseEvent(&request);
    CButton::OnMouseMove(keys, point);
}

void CQXButton::DrawItem(DRAWITEMSTRUCT* item) {
    CDC& dc = *CDC::FromHandle(item->hDC);
    const SavedDC saved(dc);
    CRect rect = item->rcItem;
    dc.SelectStockObject(BLACK_PEN);
    dc.RoundRect(rect, CPoint(5, 5));
    m_isLit = item->itemState & (ODS_FOCUS | ODS_SELECTED | ODS_DEFAULT);
    rect.DeflateRect(GetSystemMetrics(SM_CXEDGE), GetSystemMetrics(SM_CYEDGE));
    DoGradientFill(&dc, &rect);
    if (m_isHot || (item->itemState & ODS_FOCUS))
        DrawInsideBorder(&dc, &rect);

    if (CFont* font = GetFont())
        dc.SelectObject(font);
    dc.SetBkMode(TRANSPARENT);
    const auto write = [&](CRect place, COLORREF color) {
        dc.SetTextColor(color);
        dc.DrawText(TextOf(*this), &place, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS);
    };
    const bool isDisabled = item->itemState & ODS_DISABLED;
    if (isDisabled)
        write(rect + CSize(1, 1), GetSysColor(COLOR_BTNHIGHLIGHT));
    write(rect, isDisabled ? GetSysColor(COLOR_BTNSHADOW) : m_textColor);
}

void CQXButton::DoGradientFill(CDC* dc, CRect* rect) {
    const int greyFall = m_isHot ? 4 : 3, blueFall = !m_isLit ? 5 : m_isHot ? 3 : 4;
    for (int y = 0; rect->Height() > 0 && y <= rect->Height(); ++y) {
        const int step = y * 63 / rect->Height(), grey = 255 - step / greyFall;
        dc->FillSolidRect(rect->left, rect->top + y, rect->Width(), 1, RGB(grey, grey, 255 - step / blueFall));
    }
}

void CQXButton::DrawInsideBorder(CDC* dc, CRect* rect) {
    const auto line = [&](int width, COLORREF hot, COLORREF focused, CPoint from, CPoint to) {
        CPen pen(PS_INSIDEFRAME, width, m_isHot ? hot : focused);
        const SavedDC saved(*dc);
        dc->SelectObject(&pen);
        dc->MoveTo(from);
        dc->LineTo(to);
    };
    const auto [left, top, right, bottom] = RECT(*rect);
    line(3, RGB(250, 196, 88), RGB(153, 198, 252), {left, bottom - 1}, {left, top + 1});
    line(3, RGB(251, 202, 106), RGB(162, 189, 252), {right - 1, bottom - 1}, {right - 1, top});
    line(2, RGB(252, 210, 121), RGB(162, 201, 255), {left - 1, top}, {right - 1, top});
    line(2, RGB(229, 151, 0), RGB(162, 201, 255), {left, bottom}, {right - 1, bottom});
    if (!m_isHot)
        dc->DrawFocusRect(rect);
}
