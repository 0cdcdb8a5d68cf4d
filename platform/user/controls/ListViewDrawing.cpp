/*
 * Paints the list and lets the parent take part through NM_CUSTOMDRAW or WM_DRAWITEM. Paint fills
 * the background, then calls DrawRow for the rows in sight, which lays down the marks of each cell
 * and leaves pictures and text to DrawCell. At each stage the parent's answer decides whether it
 * is asked at the next, finer one. The parent may run any code while it is asked, so a row is
 * checked again before it is read afterwards.
 */
#include "platform/user/Looks.h"
#include "platform/user/controls/ListView.h"

namespace controls {

constexpr COLORREF c_selected = RGB(204, 232, 255), c_selectedRim = RGB(153, 209, 255);

// One question to the parent. `text` and `back` go out as proposals and come back as its choice;
// the CDRF_ flags it answers with are returned for the caller to act on.
LRESULT ListView::AskDraw(HDC dc, DWORD stage, int row, int column, const RECT& rect, COLORREF& text, COLORREF& back,
                          UINT* state) {
    NMLVCUSTOMDRAW draw{};
    draw.nmcd.dwDrawStage = stage;
    draw.nmcd.hdc = dc;
    draw.nmcd.rc = rect;
    // Stages that concern the whole control pass row -1. The item number is then 0, and Has(-1)
    // keeps row data and state out of the notice.
    draw.nmcd.dwItemSpec = static_cast<DWORD_PTR>(max(0, row));
    if (Has(row)) {
        draw.nmcd.lItemlParam = At(row).data;
        draw.nmcd.uItemState =
            (At(row).state & LVIS_SELECTED ? CDIS_SELECTED : 0) | (row == m_focus && HasFocus() ? CDIS_FOCUS : 0);
    }
    draw.clrText = text;
    draw.clrTextBk = back;
    draw.iSubItem = column;
    const LRESULT answer = SendNotice(NM_CUSTOMDRAW, draw.nmcd.hdr);
    // CLR_DEFAULT asks for the list's own colour, so it is resolved here. The background is passed
    // back as it is, and DrawRow tests it for that value.
    text = draw.clrText != CLR_DEFAULT ? draw.clrText : IsEnabled() ? m_textColor : GetSysColor(COLOR_GRAYTEXT);
    back = draw.clrTextBk;
    // Masking means the parent can take marks away but never add them. A bit that was not sent,
    // such as CDIS_SELECTED for an unselected row, is cleared as well.
    if (state)
        *state &= draw.nmcd.uItemState;
    return answer;
}

void ListView::Paint(HDC dc) {
    const RECT client = Client();
    COLORREF text = m_textColor, back = m_textBack;
    const LRESULT answer = AskDraw(dc, CDDS_PREPAINT, -1, 0, client, text, back);
    if (answer & CDRF_SKIPDEFAULT)
        return;
    if (m_back != CLR_NONE)
        FillColor(dc, client, m_back);
    else
        SendMessage(GetParent(m_window), WM_ERASEBKGND, reinterpret_cast<WPARAM>(dc), 0);
    // One row more than fits, for the one cut off at the bottom. With m_top 5, 10 visible rows and
    // 100 in all, rows 5 to 15 are drawn.
    const int last = min(Count(), m_top + VisibleRows() + 1);
    for (int row = m_top; row < last; ++row) {
        const RECT rect = RowRect(row);
        // Rows outside the area to be repainted are skipped, which also saves asking the parent
        // for their texts.
        if (RectVisible(dc, &rect))
            DrawRow(dc, row, answer & CDRF_NOTIFYITEMDRAW);
    }
    if (m_extended & LVS_EX_GRIDLINES && IsReport()) {
        // Lines take the last pixel of each row and go on below the last one: a header of 20 and a
        // height of 18 put them at 37, 55 and so on. They come after the rows, whose fills would
        // cover them.
        for (int y = HeaderHeight() + m_rowHeight - 1; y < client.bottom; y += m_rowHeight)
            FillColor(dc, {0, y, client.right, y + 1}, c_line);
        const int columns = ColumnCount();
        for (int i = 0; i < columns; ++i) {
            const int x = static_cast<int>(CellRect(0, i).right) - 1;
            FillColor(dc, {x, HeaderHeight(), x + 1, client.bottom}, c_line);
        }
    }
    if (answer & CDRF_NOTIFYPOSTPAINT)
        AskDraw(dc, CDDS_POSTPAINT, -1, 0, client, text, back);
}

void ListView::DrawRow(HDC dc, int row, bool asks) {
    const RECT rect = RowRect(row);
    const bool selected = At(row).state & LVIS_SELECTED;
    // The parent draws the whole row here, so neither custom draw nor DrawCell is involved. A drop
    // target is reported as selected.
    if (Style() & LVS_OWNERDRAWFIXED) {
        DRAWITEMSTRUCT item{ODT_LISTVIEW,
                            static_cast<UINT>(GetDlgCtrlID(m_window)),
                            static_cast<UINT>(row),
                            ODA_DRAWENTIRE,
                            (At(row).state & (LVIS_SELECTED | LVIS_DROPHILITED) ? ODS_SELECTED : 0) |
                                (row == m_focus && HasFocus() ? ODS_FOCUS : 0),
                            m_window,
                            dc,
                            rect,
                            static_cast<ULONG_PTR>(At(row).data)};
        SendMessage(GetParent(m_window), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
        return;
    }
    // A parent may select a font or colours into the device context during its notice; saving it
    // keeps these from reaching the next row.
    const int saved = SaveDC(dc);
    COLORREF text = IsEnabled() ? m_textColor : GetSysColor(COLOR_GRAYTEXT), back = m_textBack;
    // Both marks start out allowed. If the parent is not asked they stay so, and the row's real
    // state alone decides.
    UINT state = CDIS_SELECTED | CDIS_FOCUS;
    const LRESULT answer = asks ? AskDraw(dc, CDDS_ITEMPREPAINT, row, 0, rect, text, back, &state) : CDRF_DODEFAULT;
    if (!(answer & CDRF_SKIPDEFAULT) && Has(row)) {
        const bool shown = selected && (HasFocus() || Style() & LVS_SHOWSELALWAYS);
        const bool isTarget = At(row).state & LVIS_DROPHILITED;
        RECT marked = rect;
        if (!(m_extended & LVS_EX_FULLROWSELECT))
            marked = LabelRect(row);
        // Without columns the loop still runs once, with the whole row as its cell.
        const int columns = max(1, ColumnCount());
        for (int column = 0; column < columns; ++column) {
            const RECT cell = ColumnCount() ? CellRect(row, column) : rect;
            // Each cell starts from the row's answer, so a colour set for the row reaches all
            // cells, while one set for a cell ends with it.
            COLORREF cellText = text, cellBack = back;
            UINT cellState = state;
            const LRESULT cellAnswer =
                answer & CDRF_NOTIFYSUBITEMDRAW
                    ? AskDraw(dc, CDDS_ITEMPREPAINT | CDDS_SUBITEM, row, column, cell, cellText, cellBack, &cellState)
                    : CDRF_DODEFAULT;
            if (cellAnswer & CDRF_SKIPDEFAULT)
                continue;
            if (cellBack != CLR_NONE && cellBack != CLR_DEFAULT && cellBack != m_back)
                FillColor(dc, cell, cellBack);
            RECT part;
            // The mark may span several cells, and each paints only its own share, after its
            // background and before its text.
            if (shown && cellState & CDIS_SELECTED && IntersectRect(&part, &cell, &marked))
                FillColor(dc, part, HasFocus() ? c_selected : c_quietRow);
            if (isTarget && IntersectRect(&part, &cell, &marked))
                FillColor(dc, part, c_selectedRim);
            else if (row == m_hotRow && !shown && IntersectRect(&part, &cell, &marked))
                FillColor(dc, part, c_hotRow);
            if (Has(row))
                DrawCell(dc, row, column, cell, cellText);
            if (cellAnswer & CDRF_NOTIFYPOSTPAINT)
                AskDraw(dc, CDDS_ITEMPOSTPAINT | CDDS_SUBITEM, row, column, cell, cellText, cellBack);
        }
        if (shown && state & CDIS_FOCUS && HasFocus() && row == m_focus)
            FrameColor(dc, marked, c_selectedRim);
    }
    // Asked before the state is restored, so the parent still finds what it selected for this row.
    if (answer & CDRF_NOTIFYPOSTPAINT)
        AskDraw(dc, CDDS_ITEMPOSTPAINT, row, 0, rect, text, back);
    RestoreDC(dc, saved);
}

// `rect` is a copy whose left edge moves on past each part drawn. In column 0 with a state width
// of 18 and a picture 16 wide, it goes from 0 to 18 and then 36, and the text starts at 40.
void ListView::DrawCell(HDC dc, int row, int column, RECT rect, COLORREF color) {
    const Shown shown = CellOf(row, column);
    if (column == 0 && StateWidth()) {
        const int saved = SaveDC(dc);
        // Keeps the picture of a narrow column from spilling into its neighbour; RestoreDC lifts
        // the limit again.
        IntersectClipRect(dc, rect.left, rect.top, rect.right, rect.bottom);
        m_states.Draw(dc, HasChecks(), StateImageOf(row), {rect.left + 1, rect.top, rect.right, rect.bottom});
        RestoreDC(dc, saved);
        rect.left += StateWidth();
    }
    int width = 0, height = 0;
    if (shown.image >= 0 && m_images[LVSIL_SMALL] && ImageList_GetIconSize(m_images[LVSIL_SMALL], &width, &height)) {
        const int saved = SaveDC(dc);
        IntersectClipRect(dc, rect.left, rect.top, rect.right, rect.bottom);
        ImageList_Draw(m_images[LVSIL_SMALL], shown.image, dc, rect.left + 2, (rect.top + rect.bottom - height) / 2,
                       ILD_TRANSPARENT);
        RestoreDC(dc, saved);
        rect.left += width + 2;
    }
    HDITEM head{};
    head.mask = HDI_FORMAT;
    AskHeader(HDM_GETITEM, static_cast<WPARAM>(column), reinterpret_cast<LPARAM>(&head));
    // The first column is left-aligned whatever its format says. For others `head` was zeroed, so
    // a header that gives no answer also leads to left.
    const int justify = column ? head.fmt & LVCFMT_JUSTIFYMASK : LVCFMT_LEFT;
    const COLORREF old = SetTextColor(dc, color);
    RECT area{rect.left + (column ? 6 : 4), rect.top, rect.right - 6, rect.bottom};
    // The length is passed along, and DT_NOPREFIX shows an ampersand as itself instead of
    // underlining the next letter.
    DrawText(dc, shown.text.data(), static_cast<int>(shown.text.size()), &area,
             DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX |
                 (justify == LVCFMT_RIGHT    ? DT_RIGHT
                  : justify == LVCFMT_CENTER ? DT_CENTER
                                             : 0));
    SetTextColor(dc, old);
}

}  // namespace controls
