// What it answers to.
#include "platform/user/controls/ListView.h"

#include <algorithm>
#include <utility>

#include "platform/text/Gbk.h"
#include "platform/user/Looks.h"

namespace controls {

// Tries the groups in a fixed order and stops at the first that claims the message. The flag
// `handled` carries that claim because 0 is also a valid result. Rows and columns come before the
// pending layout, so a run of LVM_INSERTITEM passes without laying out each time; HandleView and
// HandleInput come after it, since they work with positions on the screen. A new message that
// needs up-to-date geometry belongs in one of those two. What nobody claims goes to
// ScrolledControl.
LRESULT ListView::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    bool handled = false;
    // The call runs in the initialiser, so `handled` already has its new value when the condition
    // after the semicolon reads it.
    if (const LRESULT result = HandleRows(message, wParam, lParam, handled); handled)
        return result;
    if (const LRESULT result = HandleColumns(message, wParam, lParam, handled); handled)
        return result;
    if (m_layoutDue)
        LayOut();
    if (const LRESULT result = HandleView(message, wParam, lParam, handled); handled)
        return result;
    if (const LRESULT result = HandleInput(message, wParam, lParam, handled); handled)
        return result;
    return ScrolledControl::Handle(message, wParam, lParam);
}

// Claims the message in advance; a case that returns leaves the claim standing, and only the way
// through `default` withdraws it at the end. A new case must therefore return, not break.
LRESULT ListView::HandleRows(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    const int row = static_cast<int>(wParam);
    switch (message) {
        case LVM_INSERTITEM:
            return Insert(*reinterpret_cast<const LVITEM*>(lParam));
        case LVM_SETITEM:
            return Store(*reinterpret_cast<const LVITEM*>(lParam));
        case LVM_GETITEM:
            return Give(*reinterpret_cast<LVITEM*>(lParam));
        case LVM_DELETEITEM:
            return Delete(row);
        case LVM_DELETEALLITEMS:
            DeleteAll();
            return TRUE;
        case LVM_GETITEMCOUNT:
            return Count();
        case LVM_SETITEMCOUNT:
            // In a virtual list the count is all that is given: the entries in m_rows are blank
            // and serve to hold each row's state and to make Count() right. For an ordinary list
            // the message changes nothing and still answers TRUE.
            if (IsVirtual()) {
                m_rows.resize(wParam);
                // Shrinking may cut off the row with the focus. With the focus on row 7 and a new
                // count of 5, Has(7) is false and the focus becomes -1, none.
                if (!Has(m_focus))
                    m_focus = -1;
                Changed();
            }
            return TRUE;
        case LVM_SETITEMTEXT: {
            // Works on a copy, because the caller's structure is const and only its text and
            // iSubItem count here: the row comes from wParam, and the mask is narrowed so that
            // Store leaves other fields alone.
            LVITEM item = *reinterpret_cast<const LVITEM*>(lParam);
            item.mask = LVIF_TEXT;
            item.iItem = row;
            return Store(item);
        }
        case LVM_GETITEMTEXT: {
            auto& item = *reinterpret_cast<LVITEM*>(lParam);
            // Without a row, a buffer or room in it, the answer is 0 and the buffer stays
            // untouched.
            if (!Has(row) || !item.pszText || item.cchTextMax <= 0)
                return 0;
            text::Copy(item.pszText, static_cast<size_t>(item.cchTextMax), CellOf(row, item.iSubItem).text);
            // Counts what arrived in the caller's buffer, not the length of the cell's own text.
            return static_cast<LRESULT>(std::char_traits<char>::length(item.pszText));
        }
        case LVM_SETITEMSTATE: {
            const auto& item = *reinterpret_cast<const LVITEM*>(lParam);
            // A negative row means every row. The index is checked no further here, so SetState
            // receives one beyond the end as it is.
            if (row >= 0)
                return SetState(row, item.state, item.stateMask);
            for (int i = 0; i < Count(); ++i)
                SetState(i, item.state, item.stateMask);
            return TRUE;
        }
        case LVM_GETITEMSTATE:
            return Has(row) ? At(row).state & static_cast<UINT>(lParam) : 0;
        // Counted anew by walking all rows, so the cost grows with the list; no running total has
        // to be kept in step with Row::state.
        case LVM_GETSELECTEDCOUNT:
            return std::count_if(m_rows.begin(), m_rows.end(),
                                 [](const Row& one) { return one.state & LVIS_SELECTED; });
        case LVM_GETNEXTITEM:
            return Next(row, LOWORD(static_cast<DWORD_PTR>(lParam)));
        case LVM_FINDITEM:
            return FindRow(row, *reinterpret_cast<const LVFINDINFO*>(lParam));
        // Both messages bring the compare function in lParam and the caller's own value for it in
        // wParam. They differ in the last argument: LVM_SORTITEMSEX compares by row index,
        // LVM_SORTITEMS by the rows' data. A virtual list refuses, as the order of its rows
        // belongs to the parent.
        case LVM_SORTITEMS:
        case LVM_SORTITEMSEX:
            if (IsVirtual())
                return FALSE;
            Sort(reinterpret_cast<PFNLVCOMPARE>(lParam), static_cast<LPARAM>(wParam), message == LVM_SORTITEMSEX);
            return TRUE;
        case LVM_GETSELECTIONMARK:
            return m_mark;
        case LVM_SETSELECTIONMARK:
            return std::exchange(m_mark, static_cast<int>(lParam));
        case LVM_EDITLABEL:
            return reinterpret_cast<LRESULT>(EditLabel(row));
        case LVM_GETEDITCONTROL:
            return reinterpret_cast<LRESULT>(m_label.Window());
        default:
            break;
    }
    handled = false;
    return 0;
}

// The header control owns the columns: width, title, format and order live there and are asked for
// each time. This method translates between LVCOLUMN and HDITEM and keeps Row::cells in step,
// because a cell is found by its column's index.
LRESULT ListView::HandleColumns(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    const int column = static_cast<int>(wParam);
    switch (message) {
        case LVM_INSERTCOLUMN:
        case LVM_SETCOLUMN: {
            const auto& from = *reinterpret_cast<const LVCOLUMN*>(lParam);
            HDITEM item{};
            // Only fields the caller marked are passed on, so LVM_SETCOLUMN leaves the others as
            // they were. Insertion sends the format in any case, so that a new column gets
            // HDF_STRING and shows its title even if no format was given.
            item.mask = (from.mask & LVCF_WIDTH ? HDI_WIDTH : 0) | (from.mask & LVCF_TEXT ? HDI_TEXT : 0) |
                        (from.mask & LVCF_IMAGE ? HDI_IMAGE : 0) | (from.mask & LVCF_ORDER ? HDI_ORDER : 0) |
                        (from.mask & LVCF_FMT || message == LVM_INSERTCOLUMN ? HDI_FORMAT : 0);
            item.cxy = from.cx;
            item.pszText = from.pszText;
            item.iImage = from.iImage;
            item.iOrder = from.iOrder;
            // The bits let through have the same values in LVCFMT_ and HDF_ constants, so they can
            // be copied without a table. The mask keeps out list flags that mean something else to
            // a header.
            item.fmt =
                HDF_STRING |
                (from.mask & LVCF_FMT ? from.fmt & (LVCFMT_JUSTIFYMASK | LVCFMT_IMAGE | LVCFMT_BITMAP_ON_RIGHT) : 0);
            if (message == LVM_SETCOLUMN)
                return AskHeader(HDM_SETITEM, wParam, reinterpret_cast<LPARAM>(&item));
            // The cells follow the index the header answers with, not the one asked for, since a
            // header appends when the index lies past its end.
            const int index = static_cast<int>(AskHeader(HDM_INSERTITEM, wParam, reinterpret_cast<LPARAM>(&item)));
            for (Row& row : m_rows) {
                // A row may hold fewer cells than there are columns. Inserting at 1 moves cells 1
                // and 2 of a three-cell row to 2 and 3, while a row with one cell (1 > 1 is false)
                // needs no change.
                if (static_cast<int>(row.cells.size()) > index)
                    row.cells.insert(row.cells.begin() + index, Cell());
            }
            LayOut();
            return index;
        }
        case LVM_GETCOLUMN: {
            auto& to = *reinterpret_cast<LVCOLUMN*>(lParam);
            HDITEM item{};
            // Width, format, image and order are fetched and written back whatever the caller's
            // mask says. The text is asked for only on request, because it needs the caller's
            // buffer.
            item.mask = HDI_WIDTH | HDI_FORMAT | HDI_IMAGE | HDI_ORDER | (to.mask & LVCF_TEXT ? HDI_TEXT : 0);
            item.pszText = to.pszText;
            item.cchTextMax = to.cchTextMax;
            if (!AskHeader(HDM_GETITEM, wParam, reinterpret_cast<LPARAM>(&item)))
                return FALSE;
            to.cx = item.cxy;
            to.fmt = item.fmt & (LVCFMT_JUSTIFYMASK | LVCFMT_IMAGE | LVCFMT_BITMAP_ON_RIGHT);
            to.iImage = item.iImage;
            to.iOrder = item.iOrder;
            to.iSubItem = column;
            return TRUE;
        }
        case LVM_DELETECOLUMN:
            // The header goes first: if it refuses, the cells stay as they are and still match its
            // columns.
            if (!AskHeader(HDM_DELETEITEM, wParam))
                return FALSE;
            for (Row& row : m_rows) {
                if (column < static_cast<int>(row.cells.size()))
                    row.cells.erase(row.cells.begin() + column);
            }
            LayOut();
            return TRUE;
        case LVM_GETCOLUMNWIDTH: {
            HDITEM item{};
            item.mask = HDI_WIDTH;
            AskHeader(HDM_GETITEM, wParam, reinterpret_cast<LPARAM>(&item));
            return item.cxy;
        }
        case LVM_SETCOLUMNWIDTH: {
            HDITEM item{};
            item.mask = HDI_WIDTH;
            // The cast to short restores the sign of a width sent as a 16-bit value: 0xFFFF
            // becomes -1, which is LVSCW_AUTOSIZE. ColumnWidthFor turns such codes into pixels.
            item.cxy = ColumnWidthFor(column, static_cast<short>(lParam));
            return AskHeader(HDM_SETITEM, wParam, reinterpret_cast<LPARAM>(&item));
        }
        case LVM_SETLEASTROWHEIGHT:
            m_leastRowHeight = static_cast<int>(wParam);
            MeasureRows();
            LayOut();
            return TRUE;
        case LVM_GETHEADER:
            return reinterpret_cast<LRESULT>(m_header);
        case LVM_GETCOLUMNORDERARRAY:
            return AskHeader(HDM_GETORDERARRAY, wParam, lParam);
        case LVM_SETCOLUMNORDERARRAY: {
            // A new order moves cells sideways but leaves the sum of the widths alone, so a
            // repaint is enough and no layout follows.
            const LRESULT done = AskHeader(HDM_SETORDERARRAY, wParam, lParam);
            Redraw();
            return done;
        }
        default:
            break;
    }
    handled = false;
    return 0;
}

LRESULT ListView::HandleView(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    const int row = static_cast<int>(wParam);
    const auto setColor = [&](COLORREF& color) {
        color = static_cast<COLORREF>(lParam);
        Redraw();
        return TRUE;
    };
    switch (message) {
        case LVM_SETBKCOLOR:
            return setColor(m_back);
        case LVM_GETBKCOLOR:
            return m_back;
        case LVM_SETTEXTCOLOR:
            return setColor(m_textColor);
        case LVM_GETTEXTCOLOR:
            return m_textColor;
        case LVM_SETTEXTBKCOLOR:
            return setColor(m_textBack);
        case LVM_GETTEXTBKCOLOR:
            return m_textBack;
        case LVM_SETIMAGELIST: {
            // Must precede the indexing below: m_images has two entries, for LVSIL_NORMAL (0) and
            // LVSIL_SMALL (1), and LVSIL_STATE (2) goes to m_states instead. The previous list is
            // handed back, not destroyed.
            if (wParam > 2)
                return 0;
            const auto images = reinterpret_cast<HIMAGELIST>(lParam);
            const HIMAGELIST before =
                wParam == LVSIL_STATE ? m_states.Set(images) : std::exchange(m_images[wParam], images);
            MeasureRows();
            LayOut();
            return reinterpret_cast<LRESULT>(before);
        }
        case LVM_GETIMAGELIST:
            if (wParam == LVSIL_STATE)
                return reinterpret_cast<LRESULT>(m_states.Get(HasChecks()));
            return wParam > 2 ? 0 : reinterpret_cast<LRESULT>(m_images[wParam]);
        case LVM_SETEXTENDEDLISTVIEWSTYLE: {
            const DWORD before = m_extended;
            // wParam selects the bits to change, and 0 means all of them. With 0x21 set, mask 0x04
            // and value 0x04 give 0x25; mask 0 and value 0x04 leave just 0x04.
            m_extended = wParam ? (m_extended & ~static_cast<DWORD>(wParam)) |
                                      (static_cast<DWORD>(lParam) & static_cast<DWORD>(wParam))
                                : static_cast<DWORD>(lParam);
            // Only when check boxes are newly switched on does each row get state image 1, the
            // empty box. Sending the style again keeps the ticks already made.
            if (m_extended & ~before & LVS_EX_CHECKBOXES) {
                for (Row& one : m_rows)
                    one.state = (one.state & ~LVIS_STATEIMAGEMASK) | INDEXTOSTATEIMAGEMASK(1);
            }
            const LONG_PTR header = GetWindowLong(m_header, GWL_STYLE) & ~LONG_PTR{HDS_DRAGDROP};
            SetWindowLong(m_header, GWL_STYLE, header | (m_extended & LVS_EX_HEADERDRAGDROP ? HDS_DRAGDROP : 0));
            Redraw();
            return before;
        }
        case LVM_GETEXTENDEDLISTVIEWSTYLE:
            return m_extended;
        case LVM_GETITEMRECT: {
            auto& rect = *reinterpret_cast<RECT*>(lParam);
            // The caller puts the wanted part into `left`, so it has to be read before the
            // rectangle is overwritten.
            const int part = rect.left;
            if (!Has(row))
                return FALSE;
            rect = PartRect(row, 0, part);
            return TRUE;
        }
        case LVM_GETSUBITEMRECT: {
            auto& rect = *reinterpret_cast<RECT*>(lParam);
            // Here two inputs share the rectangle with the result: the column arrives in `top` and
            // the part in `left`.
            const int column = rect.top;
            const int part = rect.left;
            if (!Has(row))
                return FALSE;
            rect = PartRect(row, column, part);
            return TRUE;
        }
        case LVM_HITTEST:
        case LVM_SUBITEMHITTEST: {
            auto& hit = *reinterpret_cast<LVHITTESTINFO*>(lParam);
            // LVM_HITTEST passes no column pointer, so iSubItem stays 0 for it; the other message
            // lets HitTest fill it in.
            hit.iSubItem = 0;
            return hit.iItem = HitTest(hit.pt, hit.flags, message == LVM_SUBITEMHITTEST ? &hit.iSubItem : nullptr);
        }
        case LVM_ENSUREVISIBLE:
            ShowRow(row);
            return Has(row);
        case LVM_SCROLL:
            // The vertical distance comes in pixels but m_top counts rows, so only whole rows
            // move: at a row height of 18, 40 pixels scroll 2 rows and 10 scroll none. The
            // horizontal distance stays in pixels.
            ScrollTo(m_top + static_cast<int>(lParam) / m_rowHeight, m_left + static_cast<int>(wParam));
            return TRUE;
        case LVM_REDRAWITEMS:
        case LVM_UPDATE:
            Redraw();
            return TRUE;
        case LVM_GETTOPINDEX:
            return m_top;
        case LVM_GETCOUNTPERPAGE:
            return VisibleRows();
        case LVM_GETSTRINGWIDTH:
            return Measure(*this).Width(TextOf(lParam));
        case LVM_SETHOTITEM:
            Redraw();
            return std::exchange(m_hotRow, row);
        case LVM_GETHOTITEM:
            return m_hotRow;
        case LVM_SETTOOLTIPS:
            return reinterpret_cast<LRESULT>(std::exchange(m_tips, reinterpret_cast<HWND>(wParam)));
        case LVM_GETTOOLTIPS:
            return reinterpret_cast<LRESULT>(m_tips);
        default:
            break;
    }
    handled = false;
    return 0;
}

// Acts on the header's notice first and then passes it on to the list's parent, whose answer
// becomes the result. The parent thus hears of header events although the header is not its own
// child.
LRESULT ListView::FromHeader(NMHEADER& notice) {
    switch (notice.hdr.code) {
        case HDN_ITEMCHANGED:
            LayOut();
            break;
        case HDN_ENDDRAG:
            Redraw();
            break;
        case HDN_ITEMCLICK: {
            NMLISTVIEW click{};
            // A click on a column belongs to no row, hence -1; the column travels in iSubItem.
            click.iItem = -1;
            click.iSubItem = notice.iItem;
            SendNotice(LVN_COLUMNCLICK, click.hdr);
            break;
        }
        case HDN_DIVIDERDBLCLICK:
            // Goes through the list's own message, so a double click on a divider and a program's
            // request for LVSCW_AUTOSIZE end in the same code.
            SendMessage(m_window, LVM_SETCOLUMNWIDTH, static_cast<WPARAM>(notice.iItem), LVSCW_AUTOSIZE);
            break;
        default:
            break;
    }
    return SendMessage(GetParent(m_window), WM_NOTIFY, notice.hdr.idFrom, reinterpret_cast<LPARAM>(&notice));
}

}  // namespace controls

void user::RegisterListView() {
    controls::Register<controls::ListView>(WC_LISTVIEW);
}
