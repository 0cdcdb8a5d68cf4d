/*
 * Draws and measures the lines of an owner-drawn list box whose backgrounds form a colour scale.
 * LineColor works out a step from its number alone and holds no state, so the cost diagram can use
 * the same colours for its bars. DrawItem picks the base colour by m_nScale, and MeasureItem gives
 * the height for the wrapped text.
 */
#include "charts/analysis/QXListBox.h"

#include "platform/mfc/Dc.h"
#include "platform/mfc/GdiObjects.h"
#include "platform/user/User.h"

// The list receives its own selection change and repaints as a whole, which also removes the frame
// from the line selected before.
BEGIN_MESSAGE_MAP(CQXListBox, CListBox)
ON_CONTROL_REFLECT(LBN_SELCHANGE, OnSelChange)
END_MESSAGE_MAP()

COLORREF CQXListBox::LineColor(int scale, int line, COLORREF base) {
    constexpr int c_step = 28, c_last = 9;
    if (line == c_last)
        return RGB(GetRValue(base), 255, 0);
    if (scale == warm)
        return RGB(GetRValue(base), c_step * line, GetBValue(base));
    return RGB(GetRValue(base), c_step * line + c_step, 227 - c_step * line);
}

void CQXListBox::DrawItem(DRAWITEMSTRUCT* item) {
    const int line = static_cast<int>(item->itemID);
    // An empty list is drawn with an itemID of -1, for which there is no text to fetch.
    if (line < 0 || line >= GetCount())
        return;
    CString text;
    GetText(line, text);
    CDC& dc = *CDC::FromHandle(item->hDC);
    CRect rect = item->rcItem;
    dc.FillSolidRect(&rect, LineColor(m_nScale, line, m_nScale == warm ? m_clrWarm : m_clrCool));
    if (item->itemState & ODS_SELECTED)
        dc.Draw3dRect(&rect, 0, 0);
    dc.DrawText(text, &rect, DT_VCENTER | DT_SINGLELINE);
}

void CQXListBox::MeasureItem(MEASUREITEMSTRUCT* item) {
    const int line = static_cast<int>(item->itemID);
    if (line < 0 || line >= GetCount())
        return;
    CString text;
    CRect rect;
    GetText(line, text);
    // The rectangle supplies the width to wrap at. DT_CALCRECT then draws nothing and returns the
    // height needed.
    GetItemRect(line, &rect);
    CClientDC dc(this);
    item->itemHeight = dc.DrawText(text, &rect, DT_CALCRECT | DT_WORDBREAK);
}
