/*
 * Draws a row of column heads and lets the user resize, drag and click them. HandleItems answers
 * the HDM_ messages of the program, while Handle turns mouse messages into a press, then Drag and
 * Release. A column is named by its index in m_columns, and m_order alone decides where it stands,
 * so RectOf and everything built on it, such as HitTest and DrawColumn, follow that order. New
 * widths pass through SetWidth and new places through Store; for what the user drags, the receiver
 * of the notices can refuse or alter the value first.
 */
#include <algorithm>
#include <numeric>
#include <utility>

#include "platform/gdi/Smooth.h"
#include "platform/text/Gbk.h"
#include "platform/user/controls/Control.h"

namespace controls {
namespace {

constexpr int c_grip = 4;  // reach of a border to both sides

struct Column {
    std::string text;
    int width = 0;
    int format = HDF_LEFT | HDF_STRING;
    int image = -1;
    LPARAM data = 0;
};

// The column heads over a list.
class Header : public Control {
public:
    using Control::Control;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    LRESULT HandleItems(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    int Count() const { return static_cast<int>(m_columns.size()); }
    bool Has(WPARAM index) const { return index < m_columns.size(); }
    RECT RectOf(int index) const;
    int HitTest(POINT point, UINT& flags) const;
    void Store(int index, const HDITEM& item);
    // The result is the receiver's answer; for the notices that ask before something happens,
    // nonzero means refusal. The item is passed by pointer, so the caller sees values that the
    // receiver has changed in it.
    LRESULT Tell(UINT code, int index, HDITEM* item = nullptr) {
        NMHEADER notice{{}, index, 0, item};
        return SendNotice(code, notice.hdr);
    }
    void SetWidth(int index, int width);
    int ColumnNear(int x) const;
    void MoveColumn(int index, int onto);
    void Drag(POINT at);
    void Release(POINT at);
    void DrawColumn(HDC dc, int index);

    std::vector<Column> m_columns;
    // Holds each index of m_columns exactly once. Inserting, deleting and reordering must keep it
    // so, because its entries are used as indexes without a check.
    std::vector<int> m_order;  // columns from left to right
    HIMAGELIST m_images = nullptr;
    int m_tracked = -1;  // its border is being dragged
    int m_pressed = -1;
    // While a column is being moved, this is the one it would land on, not simply the one under
    // the mouse.
    int m_hotColumn = -1;
    // Mouse position and column width at the press; Drag measures from these.
    int m_startX = 0, m_startWidth = 0;
    bool m_moving = false;
};

LRESULT Header::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    bool handled = false;
    // The flag is needed because 0 is also a valid answer, for example the count of an empty
    // header.
    if (const LRESULT result = HandleItems(message, wParam, lParam, handled); handled)
        return result;
    UINT flags;
    switch (message) {
        case WM_SETCURSOR: {
            // The message carries no position, only the hit code in the low word of lParam, so the
            // place is asked for. Returning TRUE keeps the cursor from being set again by further
            // handling.
            POINT at;
            GetCursorPos(&at);
            ScreenToClient(m_window, &at);
            HitTest(at, flags);
            if (flags & HHT_ONDIVIDER && LOWORD(static_cast<DWORD_PTR>(lParam)) == HTCLIENT) {
                SetCursor(LoadCursor(nullptr, IDC_SIZEWE));
                return TRUE;
            }
            break;
        }
        case WM_LBUTTONDOWN: {
            const POINT at = PointOf(lParam);
            const int index = HitTest(at, flags);
            if (index < 0)
                return 0;
            // A press on a border starts a resize, which the receiver may refuse. Elsewhere the
            // column counts as pressed only if the style allows clicks or dragging. The capture
            // keeps mouse messages coming when the pointer leaves the window.
            if (flags & HHT_ONDIVIDER) {
                if (Tell(HDN_BEGINTRACK, index))
                    return 0;
                m_tracked = index;
                m_startWidth = m_columns[static_cast<size_t>(index)].width;
            } else if (Style() & (HDS_BUTTONS | HDS_DRAGDROP)) {
                m_pressed = index;
            }
            m_startX = at.x;
            SetCapture(m_window);
            Redraw();
            return 0;
        }
        case WM_LBUTTONDBLCLK: {
            const int index = HitTest(PointOf(lParam), flags);
            if (index >= 0)
                Tell(flags & HHT_ONDIVIDER ? HDN_DIVIDERDBLCLICK : HDN_ITEMDBLCLICK, index);
            return 0;
        }
        case WM_MOUSEMOVE:
            Drag(PointOf(lParam));
            break;
        case WM_MOUSELEAVE:
            m_hotColumn = -1;
            break;
        case WM_LBUTTONUP:
            Release(PointOf(lParam));
            return 0;
        case WM_RBUTTONUP:
            SendNotice(NM_RCLICK);
            break;
        // Losing the capture ends a drag without an end notice. A width already set by Drag stays,
        // since it is applied during the movement.
        case WM_CAPTURECHANGED:
            m_tracked = m_pressed = -1;
            m_moving = false;
            Redraw();
            return 0;
        default:
            break;
    }
    return Control::Handle(message, wParam, lParam);
}

LRESULT Header::HandleItems(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    switch (message) {
        case HDM_GETITEMCOUNT:
            return Count();
        case HDM_INSERTITEM: {
            // An index beyond the end appends, and a negative one inserts at the front.
            const int index = std::clamp(static_cast<int>(wParam), 0, Count());
            m_columns.insert(m_columns.begin() + index, Column());
            // The new column takes over its index, so the old ones from there on move up by one.
            // Inserting at 1 with the order {2, 0, 1} first gives {3, 0, 2} and then {3, 1, 0, 2}.
            for (int& column : m_order)
                column += column >= index;
            const auto& item = *reinterpret_cast<const HDITEM*>(lParam);
            m_order.insert(m_order.begin() + min(index, static_cast<int>(m_order.size())), index);
            Store(index, item);
            return index;
        }
        case HDM_DELETEITEM: {
            if (!Has(wParam))
                return FALSE;
            const int index = static_cast<int>(wParam);
            m_columns.erase(m_columns.begin() + index);
            std::erase(m_order, index);
            // Closes the gap in the numbering: deleting 0 from {2, 0, 1} leaves {2, 1}, which
            // becomes {1, 0}.
            for (int& column : m_order)
                column -= column > index;
            Redraw();
            return TRUE;
        }
        case HDM_SETITEM:
            if (!Has(wParam))
                return FALSE;
            Store(static_cast<int>(wParam), *reinterpret_cast<const HDITEM*>(lParam));
            return TRUE;
        case HDM_GETITEM: {
            if (!Has(wParam))
                return FALSE;
            auto& item = *reinterpret_cast<HDITEM*>(lParam);
            const Column& column = m_columns[wParam];
            if (item.mask & HDI_WIDTH)
                item.cxy = column.width;
            if (item.mask & HDI_TEXT && item.pszText && item.cchTextMax > 0)
                text::Copy(item.pszText, static_cast<size_t>(item.cchTextMax), column.text);
            if (item.mask & HDI_FORMAT)
                item.fmt = column.format;
            if (item.mask & HDI_IMAGE)
                item.iImage = column.image;
            if (item.mask & HDI_LPARAM)
                item.lParam = column.data;
            // The place is not stored with the column; it is where the index stands in m_order.
            if (item.mask & HDI_ORDER)
                item.iOrder = static_cast<int>(std::find(m_order.begin(), m_order.end(), static_cast<int>(wParam)) -
                                               m_order.begin());
            return TRUE;
        }
        case HDM_GETITEMRECT:
            if (!Has(wParam))
                return FALSE;
            *reinterpret_cast<RECT*>(lParam) = RectOf(static_cast<int>(wParam));
            return TRUE;
        case HDM_HITTEST: {
            auto& hit = *reinterpret_cast<HDHITTESTINFO*>(lParam);
            return hit.iItem = HitTest(hit.pt, hit.flags);
        }
        case HDM_LAYOUT: {
            auto& layout = *reinterpret_cast<HDLAYOUT*>(lParam);
            const int height = Style() & HDS_HIDDEN ? 0 : Measure(*this).LineHeight() + 10;
            // A copy, because the position needs the old top, while the caller's rectangle is then
            // shortened by the height of the header to leave the room below it. A hidden header
            // has height 0 and takes nothing away.
            const RECT room = *layout.prc;
            *layout.pwpos = {
                m_window, nullptr, room.left, room.top, room.right - room.left, height, SWP_NOZORDER | SWP_NOACTIVATE};
            layout.prc->top += height;
            return TRUE;
        }
        case HDM_SETIMAGELIST:
            Redraw();
            return reinterpret_cast<LRESULT>(std::exchange(m_images, reinterpret_cast<HIMAGELIST>(lParam)));
        case HDM_GETIMAGELIST:
            return reinterpret_cast<LRESULT>(m_images);
        case HDM_ORDERTOINDEX:
            // A place out of range is returned unchanged.
            return wParam < m_order.size() ? m_order[wParam] : static_cast<LRESULT>(wParam);
        case HDM_GETORDERARRAY:
            std::copy_n(m_order.begin(), min<size_t>(wParam, m_order.size()), reinterpret_cast<int*>(lParam));
            return TRUE;
        case HDM_SETORDERARRAY: {
            const auto* const order = reinterpret_cast<const int*>(lParam);
            // The order is accepted only if, once sorted, it equals 0, 1, 2 and so on up to the
            // last column. This refuses a wrong count, a duplicate and an unknown index alike: {1,
            // 1, 0} sorts to {0, 1, 1}, not {0, 1, 2}.
            std::vector<int> wanted(order, order + wParam), sorted = wanted, all(m_columns.size());
            std::sort(sorted.begin(), sorted.end());
            std::iota(all.begin(), all.end(), 0);
            if (sorted != all)
                return FALSE;
            m_order = wanted;
            Redraw();
            return TRUE;
        }
        default:
            break;
    }
    handled = false;
    return 0;
}

// Takes over only the fields named in the mask. The index must be valid; callers check it.
void Header::Store(int index, const HDITEM& item) {
    Column& column = m_columns[static_cast<size_t>(index)];
    // LPSTR_TEXTCALLBACK is a marker and not a readable string, so it must not be copied; it is
    // stored as empty text.
    if (item.mask & HDI_TEXT)
        column.text = item.pszText && item.pszText != LPSTR_TEXTCALLBACK ? item.pszText : "";
    if (item.mask & HDI_FORMAT)
        column.format = item.fmt;
    if (item.mask & HDI_IMAGE)
        column.image = item.iImage;
    if (item.mask & HDI_LPARAM)
        column.data = item.lParam;
    // The place counts after the column has been taken out: moving 0 to place 2 in {0, 1, 2}
    // leaves {1, 2} and then gives {1, 2, 0}. A place out of range leaves the order alone.
    if (item.mask & HDI_ORDER && item.iOrder >= 0 && item.iOrder < Count()) {
        std::erase(m_order, index);
        m_order.insert(m_order.begin() + item.iOrder, index);
    }
    if (item.mask & HDI_WIDTH)
        SetWidth(index, item.cxy);
    Redraw();
}

// Negative widths become 0, and an unchanged width sends no notices. Otherwise the receiver is
// asked first and told afterwards.
void Header::SetWidth(int index, int width) {
    Column& column = m_columns[static_cast<size_t>(index)];
    width = max(0, width);
    if (column.width == width)
        return;
    HDITEM item{};
    item.mask = HDI_WIDTH;
    item.cxy = width;
    if (Tell(HDN_ITEMCHANGING, index, &item))
        return;
    column.width = max(0, item.cxy);  // the receiver may have changed it
    Redraw();
    Tell(HDN_ITEMCHANGED, index, &item);
}

// Adds up the widths of the columns to the left. With widths {50, 20, 30} and the order {2, 0, 1},
// column 0 reaches from 30 to 80. An index that is not in the order gives an empty rectangle.
RECT Header::RectOf(int index) const {
    int x = 0;
    for (const int column : m_order) {
        const int width = m_columns[static_cast<size_t>(column)].width;
        if (column == index)
            return {x, 0, x + width, Client().bottom};
        x += width;
    }
    return {0, 0, 0, 0};
}

int Header::HitTest(POINT point, UINT& flags) const {
    flags = HHT_NOWHERE;
    // From the right: a column of no width can be opened again at its border.
    for (auto column = m_order.rbegin(); column != m_order.rend(); ++column) {
        const RECT rect = RectOf(*column);
        // The border is tested before the inside. If a last column of no width stands at 100, x =
        // 98 finds it and not its left neighbour, and HHT_ONDIVOPEN is set as well.
        if (point.x >= rect.right - c_grip && point.x < rect.right + c_grip) {
            flags = rect.left == rect.right ? HHT_ONDIVIDER | HHT_ONDIVOPEN : HHT_ONDIVIDER;
            return *column;
        }
        if (PtInRect(&rect, point)) {
            flags = HHT_ONHEADER;
            return *column;
        }
    }
    return -1;
}

// Unlike HitTest, this finds a column for any x as long as there is one: left of the row the first
// with a width, right of it the last in the order. Without columns it gives -1.
int Header::ColumnNear(int x) const {
    const auto found = std::ranges::find_if(m_order, [&](int column) { return max(x, 0) < RectOf(column).right; });
    return found != m_order.end() ? *found : m_order.empty() ? -1 : m_order.back();
}

// The receiver hears the new place first, and may change or refuse it.
void Header::MoveColumn(int index, int onto) {
    HDITEM item{};
    item.mask = HDI_ORDER;
    item.iOrder = static_cast<int>(std::ranges::find(m_order, onto) - m_order.begin());
    // The index is checked again after the notice, as the receiver may have removed columns
    // meanwhile. If the target was not found, the place equals the count, and Store ignores it
    // unless the receiver has set another.
    if (!Tell(HDN_ENDDRAG, index, &item) && Has(static_cast<WPARAM>(index)))
        Store(index, item);
}

void Header::Drag(POINT at) {
    UINT flags;
    if (m_tracked >= 0) {
        // Measured from the press and not from the last movement, so refused or altered steps do
        // not add up to an error. A width of 100 pressed at x = 200 becomes 70 at x = 170.
        const int width = max<int>(0, m_startWidth + at.x - m_startX);
        HDITEM item{};
        item.mask = HDI_WIDTH;
        item.cxy = width;
        if (!Tell(HDN_TRACK, m_tracked, &item))
            SetWidth(m_tracked, item.cxy);
        return;
    }
    if (m_pressed >= 0) {
        // More than 5 pixels are needed, so that a slightly unsteady click does not become a move.
        // After a refusal m_moving stays false, and the next movement asks again.
        if (!m_moving && Style() & HDS_DRAGDROP && std::abs(at.x - m_startX) > 5)
            m_moving = !Tell(HDN_BEGINDRAG, m_pressed);
        if (m_moving) {
            m_hotColumn = ColumnNear(at.x);
            Redraw();
        }
        return;
    }
    const int hot = HitTest(at, flags);
    if (hot != m_hotColumn) {
        m_hotColumn = hot;
        Redraw();
    }
}

void Header::Release(POINT at) {
    // The state is taken out before ReleaseCapture, which sends WM_CAPTURECHANGED at once; its
    // handler clears these fields, and the end of the drag would be lost.
    const int tracked = std::exchange(m_tracked, -1);
    const int pressed = std::exchange(m_pressed, -1);
    const bool moved = std::exchange(m_moving, false);
    if (GetCapture() == m_window)
        ReleaseCapture();
    Redraw();
    if (tracked >= 0) {
        Tell(HDN_ENDTRACK, tracked);
        return;
    }
    UINT flags;
    // A move never counts as a click. A click needs the button to come up over the column where it
    // went down.
    if (moved)
        MoveColumn(pressed, ColumnNear(at.x));
    else if (pressed >= 0 && Style() & HDS_BUTTONS && HitTest(at, flags) == pressed)
        Tell(HDN_ITEMCLICK, pressed);
}

void Header::Paint(HDC dc) {
    const RECT client = Client();
    FillColor(dc, client, GetSysColor(COLOR_WINDOW));
    FillColor(dc, {0, client.bottom - 1, client.right, client.bottom}, c_line);
    SetTextColor(dc, RGB(67, 67, 67));
    for (int i = 0; i < Count(); ++i)
        DrawColumn(dc, i);
}

void Header::DrawColumn(HDC dc, int index) {
    const Column& column = m_columns[static_cast<size_t>(index)];
    RECT rect = RectOf(index);
    if (!RectVisible(dc, &rect))
        return;
    // The parent draws such a column entirely; it gets the column's own data value and the pressed
    // state.
    if (column.format & HDF_OWNERDRAW) {
        DRAWITEMSTRUCT item{ODT_HEADER,
                            static_cast<UINT>(GetDlgCtrlID(m_window)),
                            static_cast<UINT>(index),
                            ODA_DRAWENTIRE,
                            index == m_pressed ? ODS_SELECTED : 0,
                            m_window,
                            dc,
                            rect,
                            static_cast<ULONG_PTR>(column.data)};
        SendMessage(GetParent(m_window), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
        return;
    }
    // The fill stops one pixel short at the right and bottom, which leaves the line drawn by Paint
    // along the bottom visible. Pressed wins over hot.
    if (index == m_pressed || index == m_hotColumn)
        FillColor(dc, {rect.left, rect.top, rect.right - 1, rect.bottom - 1},
                  index == m_pressed ? RGB(188, 220, 244) : RGB(217, 235, 249));
    FillColor(dc, {rect.right - 1, rect.top, rect.right, rect.bottom - 1}, c_line);
    RECT area{rect.left + 6, rect.top, rect.right - 6, rect.bottom};
    int width = 0, height = 0;
    if (m_images && column.format & HDF_IMAGE && column.image >= 0 &&
        ImageList_GetIconSize(m_images, &width, &height)) {
        ImageList_Draw(m_images, column.image, dc, area.left, (rect.bottom - height) / 2, ILD_TRANSPARENT);
        area.left += width + 4;
    }
    if (column.format & (HDF_SORTUP | HDF_SORTDOWN)) {
        // A small angle above the text.
        const double x = (rect.left + rect.right) / 2, up = column.format & HDF_SORTUP ? 1 : 0;
        // With up = 1 the middle point lies at y = 1 and the outer ones at 4.5, so the tip points
        // up; with up = 0 these heights are swapped.
        const gdi::SmoothPoint sign[3] = {{x - 3.5, 1 + 3.5 * up}, {x, 1 + 3.5 * (1 - up)}, {x + 3.5, 1 + 3.5 * up}};
        gdi::Smooth(dc).Polyline(sign, 3, gdi::ArgbFromColor(RGB(96, 96, 96)), 1.2);
    }
    // The alignment is a value within a mask and not a set of separate flags, so it is compared as
    // a whole.
    const int justify = column.format & HDF_JUSTIFYMASK;
    DrawLabel(dc, column.text, area,
              DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX |
                  (justify == HDF_RIGHT    ? DT_RIGHT
                   : justify == HDF_CENTER ? DT_CENTER
                                           : 0),
              IsEnabled());
}

}  // namespace
}  // namespace controls

void user::RegisterHeader() {
    controls::Register<controls::Header>(WC_HEADER);
}
