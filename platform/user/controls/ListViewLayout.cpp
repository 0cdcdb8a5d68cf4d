// Where everything is.
#include "platform/user/controls/ListView.h"

namespace controls {

void ListView::FontChanged() {
    if (m_header)
        SendMessage(m_header, WM_SETFONT, reinterpret_cast<WPARAM>(Font()), FALSE);
    MeasureRows();
    LayOut();
}

void ListView::MeasureRows() {
    int width = 0, height = 0;
    if (m_images[LVSIL_SMALL])
        ImageList_GetIconSize(m_images[LVSIL_SMALL], &width, &height);
    m_rowHeight = max(max(Measure(*this).LineHeight() + 6, height + 2), m_leastRowHeight);
    if (!(Style() & LVS_OWNERDRAWFIXED))
        return;
    MEASUREITEMSTRUCT measure{
        ODT_LISTVIEW, static_cast<UINT>(GetDlgCtrlID(m_window)), 0, 0, static_cast<UINT>(m_rowHeight), 0};
    SendMessage(GetParent(m_window), WM_MEASUREITEM, measure.CtlID, reinterpret_cast<LPARAM>(&measure));
    m_rowHeight = max(1, static_cast<int>(measure.itemHeight));
}

int ListView::HeaderHeight() const {
    if (!IsReport() || Style() & LVS_NOCOLUMNHEADER)
        return 0;
    RECT room{0, 0, 100, 100};
    WINDOWPOS place{};
    HDLAYOUT layout{&room, &place};
    AskHeader(HDM_LAYOUT, 0, reinterpret_cast<LPARAM>(&layout));
    return place.cy;
}

int ListView::VisibleRows() const {
    return max(1, static_cast<int>(Client().bottom - HeaderHeight()) / m_rowHeight);
}

void ListView::LayOut() {
    m_layoutDue = false;
    if (!m_header)
        return;
    const int columns = ColumnCount();
    m_width = 0;
    for (int i = 0; i < columns; ++i) {
        RECT rect;
        AskHeader(HDM_GETITEMRECT, static_cast<WPARAM>(i), reinterpret_cast<LPARAM>(&rect));
        m_width = max<int>(m_width, rect.right);
    }
    FitView();
    PlaceHeader();
}

void ListView::PlaceHeader() {
    const int height = HeaderHeight();
    SetWindowPos(m_header, nullptr, -m_left, 0, Client().right + m_left, height,
                 SWP_NOZORDER | SWP_NOACTIVATE | (height ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
}

void ListView::Scrolled() {
    m_label.Close(true);
    PlaceHeader();
}

RECT ListView::RowRect(int row) const {
    const int top = HeaderHeight() + (row - m_top) * m_rowHeight;
    return {-m_left, top, max<int>(m_width, 0) - m_left, top + m_rowHeight};
}

RECT ListView::CellRect(int row, int column) const {
    RECT head{};
    AskHeader(HDM_GETITEMRECT, static_cast<WPARAM>(column), reinterpret_cast<LPARAM>(&head));
    const RECT line = RowRect(row);
    return {head.left - m_left, line.top, head.right - m_left, line.bottom};
}

RECT ListView::IconRect(int row, int column) {
    RECT rect = CellRect(row, column);
    rect.left += column ? 0 : StateWidth();
    int width = 0, height = 0;
    const bool hasPicture = m_images[LVSIL_SMALL] && CellOf(row, column).image >= 0 &&
                            ImageList_GetIconSize(m_images[LVSIL_SMALL], &width, &height);
    rect.right = rect.left + (hasPicture ? width + 2 : 0);
    return rect;
}

RECT ListView::LabelRect(int row, int column) {
    RECT rect = CellRect(row, column);
    rect.left = IconRect(row, column).right;
    return rect;
}

RECT ListView::PartRect(int row, int column, int part) {
    if (part == LVIR_ICON)
        return IconRect(row, column);
    if (column)
        return CellRect(row, column);
    return part == LVIR_BOUNDS ? RowRect(row) : LabelRect(row);
}

int ListView::HitTest(POINT point, UINT& flags, int* column) {
    flags = LVHT_NOWHERE;
    const RECT client = Client();
    if (!PtInRect(&client, point) || point.y < HeaderHeight()) {
        flags = point.y < HeaderHeight()   ? LVHT_ABOVE
                : point.y >= client.bottom ? LVHT_BELOW
                : point.x < 0              ? LVHT_TOLEFT
                                           : LVHT_TORIGHT;
        return -1;
    }
    const int row = m_top + (point.y - HeaderHeight()) / m_rowHeight;
    if (!Has(row))
        return -1;
    const int columns = ColumnCount();
    for (int i = 0; i < columns; ++i) {
        const RECT cell = CellRect(row, i);
        if (!PtInRect(&cell, point))
            continue;
        if (column)
            *column = i;
        // Only the first column counts, unless whole rows are chosen.
        if (i && !column && !(m_extended & LVS_EX_FULLROWSELECT))
            return -1;
        const RECT icon = IconRect(row, i);
        flags = point.x < icon.left ? LVHT_ONITEMSTATEICON : point.x < icon.right ? LVHT_ONITEMICON : LVHT_ONITEMLABEL;
        return row;
    }
    return -1;
}

int ListView::ColumnWidthFor(int column, int how) {
    if (how != LVSCW_AUTOSIZE && how != LVSCW_AUTOSIZE_USEHEADER)
        return how;
    const Measure dc(*this);
    int width = 0;
    if (how == LVSCW_AUTOSIZE_USEHEADER) {
        char title[256] = "";
        HDITEM item{};
        item.mask = HDI_TEXT;
        item.pszText = title;
        item.cchTextMax = sizeof(title);
        AskHeader(HDM_GETITEM, static_cast<WPARAM>(column), reinterpret_cast<LPARAM>(&item));
        width = dc.Width(title) + 16;
        // The last column takes what is left.
        if (column == ColumnCount() - 1)
            width = max<int>(width, Client().right - CellRect(0, column).left - m_left);
    }
    const int last = IsVirtual() ? min(Count(), m_top + VisibleRows() + 1) : Count();
    for (int row = IsVirtual() ? m_top : 0; row < last; ++row) {
        const Shown shown = CellOf(row, column);
        int iconWidth = 0, height = 0;
        if (shown.image >= 0 && m_images[LVSIL_SMALL])
            ImageList_GetIconSize(m_images[LVSIL_SMALL], &iconWidth, &height);
        width = max(width, dc.Width(shown.text) + iconWidth + 14 + (column == 0 ? StateWidth() : 0));
    }
    return width;
}

}  // namespace controls
