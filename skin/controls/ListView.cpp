#include "skin/controls/ListView.h"

#include "platform/user/Looks.h"
#include "skin/engine/Dispatch.h"
#include "skin/engine/Ground.h"

namespace skin {
namespace {

constexpr int c_checkRoom = 18, c_cellMargin = 6;
constexpr size_t c_longestText = 1024;

// The same bits for columns and for the items of a header.
UINT Alignment(int format) {
    const int justify = format & HDF_JUSTIFYMASK;
    return justify == HDF_RIGHT ? DT_RIGHT : justify == HDF_CENTER ? DT_CENTER : DT_LEFT;
}

}  // namespace

// A list that its program gave a ground of its own keeps its own rows.
bool CSkinListCtrlSB::DrawsItems() const {
    return CSkinItems::DrawsItems() && (Style() & (LVS_TYPEMASK | LVS_OWNERDRAWFIXED)) == LVS_REPORT &&
           static_cast<COLORREF>(Ask(LVM_GETBKCOLOR)) == GetSysColor(COLOR_WINDOW);
}

void CSkinListCtrlSB::ApplySkin() {
    CSkinItems::ApplySkin();
    SubclassByClassName(Header(), m_element.Text("headSkinLabel"));
    Ask(LVM_SETLEASTROWHEIGHT, CSkinItems::DrawsItems() ? m_element.Number("itemHeight", 20) : 0);
}

void CSkinListCtrlSB::RemoveSkin() {
    if (CSkinBase* header = Of(Header()))
        header->Leave();
    Ask(LVM_SETLEASTROWHEIGHT);
    CSkinItems::RemoveSkin();
}

LRESULT CSkinListCtrlSB::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const LRESULT result = CSkinItems::Handle(message, wParam, lParam);
    if (message == LVM_INSERTITEM)
        ItemInserted(result);
    else if (message == LVM_DELETEITEM && result)
        ItemDeleted(static_cast<int>(wParam));
    else if (message == LVM_DELETEALLITEMS)
        m_entries.clear();
    return result;
}

ItemKey CSkinListCtrlSB::ItemAt(POINT at) const {
    LVHITTESTINFO hit{at, 0, -1, 0};
    return Ask(LVM_SUBITEMHITTEST, 0, Address(&hit)) < 0 ? ItemKey() : ItemKey{hit.iItem, hit.iSubItem};
}

RECT CSkinListCtrlSB::CellRect(int column, const RECT& row) const {
    RECT head;
    if (!SendMessage(Header(), HDM_GETITEMRECT, column, Address(&head)))
        return row;
    return {row.left + head.left, row.top, row.left + head.right, row.bottom};
}

void CSkinListCtrlSB::Paint(HDC dc, const RECT& client) {
    if (IsWindowVisible(Header()))
        Exclude(dc, RectIn(Header(), m_window));
    NMLVCUSTOMDRAW draw{{{}, 0, dc, client}};
    const LRESULT answer = AskParent(draw.nmcd, CDDS_PREPAINT);
    if (answer & CDRF_SKIPDEFAULT)
        return;
    PaintBackground(dc, client, {});
    RECT row{};
    for (int i = max<int>(Ask(LVM_GETTOPINDEX), 0); i < Ask(LVM_GETITEMCOUNT) && row.bottom < client.bottom; ++i) {
        row.left = LVIR_BOUNDS;
        Ask(LVM_GETITEMRECT, i, Address(&row));
        if (const RECT line{0, row.top, client.right, row.bottom}; RectVisible(dc, &line))
            DrawRow(dc, i, row, answer & CDRF_NOTIFYITEMDRAW);
    }
    if (answer & CDRF_NOTIFYPOSTPAINT)
        AskParent(draw.nmcd, CDDS_POSTPAINT);
}

void CSkinListCtrlSB::DrawGrid(HDC dc, const RECT& row) const {
    const COLORREF color = m_element.Shade("gridColor", m_element.Color("borderColor"));
    Fill(dc, {0, row.bottom - 1, Client().right, row.bottom}, color);
    for (int column = 0; column < SendMessage(Header(), HDM_GETITEMCOUNT, 0, 0); ++column) {
        const int x = CellRect(column, row).right;
        Fill(dc, {x - 1, row.top, x, row.bottom}, color);
    }
}

void CSkinListCtrlSB::DrawRow(HDC dc, int index, const RECT& row, bool asksParent) {
    LVITEM item{LVIF_STATE | LVIF_PARAM, index, 0, 0, LVIS_SELECTED | LVIS_DROPHILITED};
    Ask(LVM_GETITEM, 0, Address(&item));
    const bool isSelected = item.state & (LVIS_SELECTED | LVIS_DROPHILITED);
    const SavedDC saved(dc);
    PaintRow(dc, {0, row.top, Client().right, row.bottom}, {0, row.top, row.right, row.bottom}, index, isSelected);

    NMLVCUSTOMDRAW draw{{{}, 0, dc, row, static_cast<DWORD_PTR>(index), isSelected ? CDIS_SELECTED : 0, item.lParam},
                        RowTextColor(index, isSelected),
                        CLR_DEFAULT,
                        0};
    const LRESULT answer = asksParent ? AskParent(draw.nmcd, CDDS_ITEMPREPAINT) : CDRF_DODEFAULT;
    const int columns = answer & CDRF_SKIPDEFAULT ? 0 : max<int>(SendMessage(Header(), HDM_GETITEMCOUNT, 0, 0), 1);
    for (int column = 0; column < columns; ++column) {
        const RECT rect = CellRect(column, row);
        NMLVCUSTOMDRAW cell = draw;
        cell.nmcd.rc = rect;
        cell.iSubItem = column;
        const LRESULT cellAnswer =
            answer & CDRF_NOTIFYSUBITEMDRAW ? AskParent(cell.nmcd, CDDS_ITEMPREPAINT | CDDS_SUBITEM) : CDRF_DODEFAULT;
        if (cellAnswer & CDRF_SKIPDEFAULT)
            continue;
        const bool isMarked = isSelected && cell.nmcd.uItemState & CDIS_SELECTED;  // the parent may take a cell out
        if (!isMarked && cell.clrTextBk != CLR_DEFAULT && cell.clrTextBk != CLR_NONE)
            Fill(dc, rect, cell.clrTextBk);
        else if (isMarked != isSelected)
            Fill(dc, rect, GetSysColor(COLOR_WINDOW));
        {
            const SavedDC inCell(dc, rect);
            if (!DrawDrawItem(dc, {index, column}, rect))
                DrawCell(dc, {index, column}, rect,
                         cell.clrText == CLR_DEFAULT ? RowTextColor(index, isMarked) : cell.clrText);
            DrawProgress(dc, {index, column}, rect);
        }
        if (cellAnswer & CDRF_NOTIFYPOSTPAINT)
            AskParent(cell.nmcd, CDDS_ITEMPOSTPAINT | CDDS_SUBITEM);
    }
    if (Ask(LVM_GETEXTENDEDLISTVIEWSTYLE) & LVS_EX_GRIDLINES)
        DrawGrid(dc, row);
    if (answer & CDRF_NOTIFYPOSTPAINT)
        AskParent(draw.nmcd, CDDS_ITEMPOSTPAINT);
}

void CSkinListCtrlSB::DrawCell(HDC dc, ItemKey key, RECT cell, COLORREF color) {
    char text[c_longestText] = "";
    LVITEM item{LVIF_TEXT | LVIF_IMAGE | LVIF_STATE,
                static_cast<int>(key.item),
                key.column,
                0,
                LVIS_STATEIMAGEMASK,
                text,
                sizeof(text),
                -1};
    Ask(LVM_GETITEM, 0, Address(&item));
    const LRESULT extended = Ask(LVM_GETEXTENDEDLISTVIEWSTYLE);
    if (key.column == 0 && extended & LVS_EX_CHECKBOXES) {
        DrawCheckBox(dc, cell.left + 3, cell, item.state);
        cell.left += c_checkRoom;
    }
    const auto drawImage = [&](HIMAGELIST images, int index) {
        if (const int width = DrawListImage(dc, images, index, cell.left + 2, cell))
            cell.left += width + 2;
    };
    if (key.column == 0 && !(extended & LVS_EX_CHECKBOXES))
        drawImage(reinterpret_cast<HIMAGELIST>(Ask(LVM_GETIMAGELIST, LVSIL_STATE)),
                  static_cast<int>(item.state >> 12) - 1);
    if (key.column == 0 || extended & LVS_EX_SUBITEMIMAGES)
        drawImage(reinterpret_cast<HIMAGELIST>(Ask(LVM_GETIMAGELIST, LVSIL_SMALL)), item.iImage);
    drawImage(m_images, ImageIndexOf(key));
    LVCOLUMN column{LVCF_FMT};
    Ask(LVM_GETCOLUMN, key.column, Address(&column));
    Write(dc, item.pszText, Inset(cell, c_cellMargin, 0), c_cellText | Alignment(column.fmt), color);
}

LRESULT CSkinHeaderSB::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const LRESULT result = CSkinItems::Handle(message, wParam, lParam);
    if (message == HDM_LAYOUT && m_element.Number("itemHeight") > 0 && !(Style() & HDS_HIDDEN)) {
        const auto& layout = *reinterpret_cast<HDLAYOUT*>(lParam);
        layout.pwpos->cy = m_element.Number("itemHeight");
        layout.prc->top = layout.pwpos->y + layout.pwpos->cy;
    } else if (message == HDM_INSERTITEM) {
        ItemInserted(result);
    } else if (message == HDM_DELETEITEM && result) {
        ItemDeleted(static_cast<int>(wParam));
    }
    return result;
}

ItemKey CSkinHeaderSB::ItemAt(POINT at) const {
    HDHITTESTINFO hit{at, 0, -1};
    Ask(HDM_HITTEST, 0, Address(&hit));
    return {hit.flags & HHT_ONHEADER ? hit.iItem : -1};
}

void CSkinHeaderSB::Paint(HDC dc, const RECT& client) {
    const Picture normal = m_element.Image("itemBackgroundNormalImage"), separator = m_element.Image("imageSeparator");
    const RECT edges = m_element.Rect("border9grid", 5);
    Fill(dc, client, GroundColor(m_window).value_or(GetSysColor(COLOR_BTNFACE)));
    normal.Draw9Grid(dc, client, edges);
    RECT rect;
    for (int i = 0; Ask(HDM_GETITEMRECT, i, Address(&rect)); ++i) {
        if (IsRectEmpty(&rect))
            continue;
        const bool reacts = IsHotItem(i) && Style() & HDS_BUTTONS;
        const std::string state = !reacts ? "Normal" : IsPressed() ? "Down" : "Over";
        m_element.Image("itemBackground" + state + "Image").Or(normal).Draw9Grid(dc, rect, edges);
        if (!DrawDrawItem(dc, {i}, rect))
            DrawContent(dc, i, rect,
                        IsEnabled() ? m_element.Color("itemText" + state + "Color") : GetSysColor(COLOR_GRAYTEXT));
        DrawProgress(dc, {i}, rect);
        separator.DrawCentered(dc, {rect.right - separator.Width(), rect.top, rect.right, rect.bottom});
    }
}

void CSkinHeaderSB::DrawContent(HDC dc, int index, const RECT& rect, COLORREF color) const {
    char text[256] = "";
    HDITEM item{HDI_TEXT | HDI_FORMAT | HDI_IMAGE | HDI_LPARAM, 0, text, nullptr, sizeof(text)};
    Ask(HDM_GETITEM, index, Address(&item));
    if (item.fmt & HDF_OWNERDRAW) {
        DRAWITEMSTRUCT draw{ODT_HEADER,
                            static_cast<UINT>(GetDlgCtrlID(m_window)),
                            static_cast<UINT>(index),
                            ODA_DRAWENTIRE,
                            0,
                            m_window,
                            dc,
                            rect,
                            static_cast<ULONG_PTR>(item.lParam)};
        SendMessage(GetParent(m_window), WM_DRAWITEM, draw.CtlID, Address(&draw));
        return;
    }
    RECT area = Inset(rect, c_cellMargin, 0);
    const auto images = item.fmt & HDF_IMAGE ? reinterpret_cast<HIMAGELIST>(Ask(HDM_GETIMAGELIST)) : nullptr;
    if (const int width = DrawListImage(dc, images, item.iImage, area.left, area))
        area.left += width + 6;
    if (item.fmt & (HDF_SORTUP | HDF_SORTDOWN)) {
        const int x = area.right - 4, top = (area.top + area.bottom) / 2 - 2;
        for (int i = 0; i < 4; ++i) {
            const int y = top + (item.fmt & HDF_SORTUP ? i : 3 - i);
            Fill(dc, {x - i, y, x + i + 1, y + 1}, GetSysColor(COLOR_HIGHLIGHT));
        }
        area.right -= 10;
    }
    Write(dc, text, area, c_cellText | Alignment(item.fmt), color);
}

}  // namespace skin
