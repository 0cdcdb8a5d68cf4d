#include <algorithm>
#include <cstring>
#include <utility>

#include "platform/text/Gbk.h"
#include "platform/user/Looks.h"
#include "platform/user/controls/DropList.h"
#include "platform/user/controls/ScrolledControl.h"

namespace controls {
namespace {

struct Item {
    std::string text;
    ULONG_PTR data = 0;
    int height = 0;  // of its own; 0: m_itemHeight
    bool selected = false;
};

constexpr UINT_PTR c_scrollTimer = 1;

class ListBox : public ScrolledControl {
public:
    explicit ListBox(HWND window) : ScrolledControl(window) {}

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;
    void FontChanged() override;
    HWND Receiver() const override { return m_combo ? m_combo : GetParent(m_window); }
    int RowCount() override { return Count(); }
    int TopFor(int lastRow) override;
    int VisibleRows() const override;
    // The layer takes the style away while no bar is needed.
    bool HasBar(int bar) override { return bar == SB_VERT && (m_hasBar |= (Style() & WS_VSCROLL) != 0); }
    bool KeepsBars() const override { return Style() & LBS_DISABLENOSCROLL; }
    int RowStartingWith(const std::string& start, int row) override { return FindText(row, start, false); }

private:
    LRESULT HandleItems(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    LRESULT HandleSelection(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    LRESULT HandleInput(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    LRESULT HandleDropped(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);

    bool IsOwnerDrawn() const { return Style() & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE); }
    bool HasStrings() const { return !IsOwnerDrawn() || Style() & LBS_HASSTRINGS; }
    bool IsMulti() const { return Style() & (LBS_MULTIPLESEL | LBS_EXTENDEDSEL); }
    bool Has(WPARAM index) const { return index < m_items.size(); }
    int Count() const { return static_cast<int>(m_items.size()); }
    UINT ControlType() const { return m_combo ? ODT_COMBOBOX : ODT_LISTBOX; }

    int HeightOf(int index) const;
    RECT RectOf(int index) const;
    int ItemAt(POINT point) const;

    int Insert(int index, LPARAM value);
    int SortedPlace(LPARAM value) const;
    void MeasureItem(int index);
    void Removed(const Item& item, int index);
    int FindText(int after, const std::string& text, bool whole) const;

    void Choose(int index, bool shift, bool control);
    void SelectOnly(int index);
    void Tell(UINT code) {
        if (Style() & LBS_NOTIFY || m_combo)
            SendCommand(code);
    }
    void PressKey(int key);
    void MoveTo(int index);
    void RoundHeight();
    void DrawItem(HDC dc, int index, const RECT& rect, HBRUSH background);

    std::vector<Item> m_items;
    HWND m_combo = nullptr;
    int m_itemHeight = 14;
    int m_current = -1;  // the chosen item of a single list
    int m_caret = 0;     // the item with the focus
    int m_anchor = 0;
    int m_extent = 0;
    int m_tab = 0;
    bool m_hasBar = false;
    bool m_dragging = false;
};

LRESULT ListBox::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    bool handled = false;
    if (m_combo) {
        if (const LRESULT result = HandleDropped(message, wParam, lParam, handled); handled)
            return result;
    }
    if (const LRESULT result = HandleItems(message, wParam, lParam, handled); handled)
        return result;
    if (const LRESULT result = HandleSelection(message, wParam, lParam, handled); handled)
        return result;
    if (const LRESULT result = HandleInput(message, wParam, lParam, handled); handled)
        return result;
    return ScrolledControl::Handle(message, wParam, lParam);
}

LRESULT ListBox::HandleItems(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    switch (message) {
        case WM_CREATE:
            if (Style() & LBS_COMBOBOX)
                m_combo = static_cast<HWND>(reinterpret_cast<const CREATESTRUCT*>(lParam)->lpCreateParams);
            FontChanged();
            return 0;
        case WM_DESTROY:
            while (!m_items.empty()) {
                const Item last = m_items.back();
                m_items.pop_back();
                Removed(last, Count());
            }
            break;
        case LB_ADDSTRING:
            return Insert(Style() & LBS_SORT ? SortedPlace(lParam) : Count(), lParam);
        case LB_INSERTSTRING: {
            const int index = static_cast<int>(wParam);
            return index < -1 || index > Count() ? LB_ERR : Insert(index < 0 ? Count() : index, lParam);
        }
        case LB_DELETESTRING: {
            if (!Has(wParam))
                return LB_ERR;
            const int index = static_cast<int>(wParam);
            const Item item = m_items[wParam];
            m_items.erase(m_items.begin() + index);
            if (m_current == index)
                m_current = -1;
            else if (m_current > index)
                --m_current;
            m_caret = std::clamp(m_caret > index ? m_caret - 1 : m_caret, 0, max(0, Count() - 1));
            Removed(item, index);
            FitView();
            return Count();
        }
        case LB_RESETCONTENT: {
            const std::vector<Item> items = std::exchange(m_items, {});
            m_current = -1;
            m_top = m_caret = m_anchor = 0;
            for (size_t i = items.size(); i-- > 0;)
                Removed(items[i], static_cast<int>(i));
            FitView();
            return 0;
        }
        case LB_SETCOUNT:
            m_items.resize(wParam);
            FitView();
            return LB_OKAY;
        case LB_INITSTORAGE:
            m_items.reserve(m_items.size() + wParam);
            return static_cast<LRESULT>(m_items.capacity());
        case LB_GETCOUNT:
            return Count();
        case LB_GETTEXT:
            if (!Has(wParam))
                return LB_ERR;
            if (!HasStrings()) {
                std::memcpy(reinterpret_cast<void*>(lParam), &m_items[wParam].data, sizeof(ULONG_PTR));
                return sizeof(ULONG_PTR);
            }
            std::memcpy(reinterpret_cast<void*>(lParam), m_items[wParam].text.c_str(), m_items[wParam].text.size() + 1);
            return static_cast<LRESULT>(m_items[wParam].text.size());
        case LB_GETTEXTLEN:
            return !Has(wParam) ? LB_ERR
                                : static_cast<LRESULT>(HasStrings() ? m_items[wParam].text.size() : sizeof(ULONG_PTR));
        case LB_GETITEMDATA:
            return Has(wParam) ? static_cast<LRESULT>(m_items[wParam].data) : LB_ERR;
        case LB_SETITEMDATA:
            if (!Has(wParam))
                return LB_ERR;
            m_items[wParam].data = static_cast<ULONG_PTR>(lParam);
            return LB_OKAY;
        case LB_FINDSTRING:
            return FindText(static_cast<int>(wParam), TextOf(lParam), false);
        case LB_FINDSTRINGEXACT:
            return FindText(static_cast<int>(wParam), TextOf(lParam), true);
        case LB_GETITEMHEIGHT:
            return HeightOf(static_cast<int>(wParam));
        case LB_SETITEMHEIGHT:
            if (lParam <= 0 || lParam > 255)
                return LB_ERR;
            if (!(Style() & LBS_OWNERDRAWVARIABLE))
                m_itemHeight = static_cast<int>(lParam);
            else if (Has(wParam))
                m_items[wParam].height = static_cast<int>(lParam);
            FitView();
            return LB_OKAY;
        case LB_SETROWHEIGHT:
            if (!Has(wParam) || lParam < 0 || lParam > 255)
                return LB_ERR;
            if (std::exchange(m_items[wParam].height, static_cast<int>(lParam)) != lParam)
                FitView();
            return LB_OKAY;
        case LB_GETITEMRECT:
            *reinterpret_cast<RECT*>(lParam) = RectOf(static_cast<int>(wParam));
            return Has(wParam) ? LB_OKAY : LB_ERR;
        case LB_ITEMFROMPOINT: {
            const int index = ItemAt(PointOf(lParam));
            return index < 0 ? MAKELRESULT(max(0, Count() - 1), 1) : MAKELRESULT(index, 0);
        }
        case LB_GETTOPINDEX:
            return m_top;
        case LB_SETTOPINDEX:
            ScrollTo(static_cast<int>(wParam));
            return LB_OKAY;
        case LB_GETHORIZONTALEXTENT:
            return m_extent;
        case LB_SETHORIZONTALEXTENT:
            m_extent = static_cast<int>(wParam);
            return 0;
        case LB_SETTABSTOPS:
            // In quarters of an average letter.
            m_tab = wParam ? *reinterpret_cast<const int*>(lParam) * 6 / 4 : 0;
            return TRUE;
        default:
            break;
    }
    handled = false;
    return 0;
}

LRESULT ListBox::HandleSelection(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    const auto selected = [this] {
        return std::count_if(m_items.begin(), m_items.end(), [](const Item& item) { return item.selected; });
    };
    switch (message) {
        case LB_GETCURSEL:
            return IsMulti() ? m_caret : m_current;
        case LB_SETCURSEL: {
            const int index = static_cast<int>(wParam);
            if (IsMulti() || index < -1 || index >= Count())
                return LB_ERR;
            SelectOnly(index);
            return index < 0 ? LB_ERR : index;
        }
        case LB_SELECTSTRING: {
            const int index = FindText(static_cast<int>(wParam), TextOf(lParam), false);
            if (index >= 0)
                SelectOnly(index);
            return index;
        }
        case LB_GETSEL:
            return !Has(wParam) ? LB_ERR : IsMulti() ? m_items[wParam].selected : static_cast<int>(wParam) == m_current;
        case LB_SETSEL:
            if (!IsMulti() || (lParam != -1 && !Has(static_cast<WPARAM>(lParam))))
                return LB_ERR;
            for (int i = 0; i < Count(); ++i) {
                if (lParam == -1 || lParam == i)
                    m_items[static_cast<size_t>(i)].selected = wParam;
            }
            Redraw();
            return LB_OKAY;
        case LB_SELITEMRANGE:
        case LB_SELITEMRANGEEX: {
            if (!IsMulti())
                return LB_ERR;
            const bool plain = message == LB_SELITEMRANGE;
            const int first =
                plain ? LOWORD(static_cast<DWORD_PTR>(lParam)) : static_cast<int>(min<LPARAM>(wParam, lParam));
            const int last =
                plain ? HIWORD(static_cast<DWORD_PTR>(lParam)) : static_cast<int>(max<LPARAM>(wParam, lParam));
            const bool on = plain ? wParam != 0 : static_cast<LPARAM>(wParam) <= lParam;
            for (int i = max(0, first); i <= min(last, Count() - 1); ++i)
                m_items[static_cast<size_t>(i)].selected = on;
            Redraw();
            return LB_OKAY;
        }
        case LB_GETSELCOUNT:
            return IsMulti() ? selected() : LB_ERR;
        case LB_GETSELITEMS: {
            if (!IsMulti())
                return LB_ERR;
            auto* const to = reinterpret_cast<int*>(lParam);
            WPARAM given = 0;
            for (int i = 0; i < Count() && given < wParam; ++i) {
                if (m_items[static_cast<size_t>(i)].selected)
                    to[given++] = i;
            }
            return static_cast<LRESULT>(given);
        }
        case LB_GETCARETINDEX:
            return m_caret;
        case LB_SETCARETINDEX:
            if (!Has(wParam))
                return LB_ERR;
            m_caret = static_cast<int>(wParam);
            ShowRow(m_caret);
            Redraw();
            return LB_OKAY;
        case LB_GETANCHORINDEX:
            return m_anchor;
        case LB_SETANCHORINDEX:
            m_anchor = static_cast<int>(wParam);
            return LB_OKAY;
        default:
            break;
    }
    handled = false;
    return 0;
}

LRESULT ListBox::HandleInput(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    switch (message) {
        case WM_SIZE:
            RoundHeight();
            FitView();
            break;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            Tell(message == WM_SETFOCUS ? LBN_SETFOCUS : LBN_KILLFOCUS);
            Redraw();
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: {
            if (!HasFocus())
                SetFocus(m_window);
            const int index = ItemAt(PointOf(lParam));
            if (index < 0)
                return 0;
            if (message == WM_LBUTTONDBLCLK) {
                Tell(LBN_DBLCLK);
                return 0;
            }
            SetCapture(m_window);
            m_dragging = true;
            SetTimer(m_window, c_scrollTimer, 60, nullptr);
            Choose(index, wParam & MK_SHIFT, wParam & MK_CONTROL);
            return 0;
        }
        case WM_MOUSEMOVE: {
            const int index = m_dragging && !(Style() & LBS_MULTIPLESEL) ? ItemAt(PointOf(lParam)) : -1;
            if (index >= 0 && index != m_caret)
                Choose(index, Style() & LBS_EXTENDEDSEL, false);
            break;
        }
        case WM_TIMER:
            if (wParam == c_scrollTimer && m_dragging) {
                POINT at;
                GetCursorPos(&at);
                ScreenToClient(m_window, &at);
                const int step = at.y < 0 ? -1 : at.y >= Client().bottom ? 1 : 0;
                if (step && Has(static_cast<WPARAM>(m_caret + step)))
                    Choose(m_caret + step, Style() & LBS_EXTENDEDSEL, false);
                return 0;
            }
            break;
        case WM_LBUTTONUP:
            if (m_dragging) {
                ReleaseCapture();
                Tell(LBN_SELCHANGE);
            }
            return 0;
        case WM_CAPTURECHANGED:
            m_dragging = false;
            KillTimer(m_window, c_scrollTimer);
            return 0;
        case WM_KEYDOWN:
            PressKey(static_cast<int>(wParam));
            return 0;
        case WM_CHAR:
            if (const auto found = RowAfterTyping(static_cast<char>(wParam), IsMulti() ? m_caret : m_current))
                MoveTo(*found);
            return 0;
        default:
            break;
    }
    handled = false;
    return 0;
}

// The list of a combo box has the mouse to itself: the item under the pointer is chosen, a click takes it, a press
// outside closes the list.
LRESULT ListBox::HandleDropped(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    const POINT at = PointOf(lParam);
    switch (message) {
        case WM_MOUSEACTIVATE:
            return MA_NOACTIVATE;
        case WM_MOUSEMOVE: {
            const int index = ItemAt(at);
            if (index >= 0 && index != m_current)
                SelectOnly(index);
            return 0;
        }
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: {
            const RECT client = Client();
            if (PtInRect(&client, at))
                return 0;
            POINT screen = at;
            ClientToScreen(m_window, &screen);
            RECT window;
            GetWindowRect(m_window, &window);
            if (!PtInRect(&window, screen)) {
                SendMessage(m_combo, c_closeList, FALSE, 0);
                return 0;
            }
            // The scroll bar runs its own loop with its own capture.
            SendMessage(m_window, WM_NCLBUTTONDOWN, HTVSCROLL, MAKELPARAM(screen.x, screen.y));
            if (IsWindowVisible(m_window))
                SetCapture(m_window);
            return 0;
        }
        case WM_LBUTTONUP:
            if (ItemAt(at) >= 0)
                SendMessage(m_combo, c_closeList, TRUE, 0);
            return 0;
        case WM_CAPTURECHANGED:
        case WM_SETFOCUS:
            return 0;
        default:
            break;
    }
    handled = false;
    return 0;
}

void ListBox::FontChanged() {
    if (!IsOwnerDrawn()) {
        m_itemHeight = Measure(*this).LineHeight() + 2;
    } else if (!(Style() & LBS_OWNERDRAWVARIABLE)) {
        MEASUREITEMSTRUCT measure{
            ControlType(), static_cast<UINT>(GetDlgCtrlID(m_window)), 0, 0, static_cast<UINT>(m_itemHeight), 0};
        SendMessage(Receiver(), WM_MEASUREITEM, measure.CtlID, reinterpret_cast<LPARAM>(&measure));
        m_itemHeight = max<int>(1, static_cast<int>(measure.itemHeight));
    }
    FitView();
}

int ListBox::HeightOf(int index) const {
    const int own = Has(static_cast<WPARAM>(index)) ? m_items[static_cast<size_t>(index)].height : 0;
    return own ? own : m_itemHeight;
}

RECT ListBox::RectOf(int index) const {
    const RECT client = Client();
    int y = 0;
    for (int i = m_top; i < index; ++i)
        y += HeightOf(i);
    for (int i = index; i < m_top; ++i)
        y -= HeightOf(i);
    return {0, y, client.right, y + HeightOf(index)};
}

int ListBox::ItemAt(POINT point) const {
    const RECT client = Client();
    if (!PtInRect(&client, point))
        return -1;
    int y = 0;
    for (int i = m_top; i < Count(); ++i) {
        y += HeightOf(i);
        if (point.y < y)
            return i;
    }
    return -1;
}

int ListBox::VisibleRows() const {
    int room = Client().bottom;
    int count = 0;
    while (m_top + count < Count() && (room -= HeightOf(m_top + count)) >= 0)
        ++count;
    return max(1, count);
}

int ListBox::TopFor(int lastRow) {
    int room = Client().bottom - HeightOf(lastRow);
    int top = lastRow;
    while (top > 0 && room >= HeightOf(top - 1))
        room -= HeightOf(--top);
    return top;
}

int ListBox::Insert(int index, LPARAM value) {
    Item item;
    if (HasStrings())
        item.text = TextOf(value);
    else
        item.data = static_cast<ULONG_PTR>(value);
    m_items.insert(m_items.begin() + index, std::move(item));
    if (m_current >= index)
        ++m_current;
    if (Style() & LBS_OWNERDRAWVARIABLE)
        MeasureItem(index);
    FitView();
    return index;
}

int ListBox::SortedPlace(LPARAM value) const {
    int first = 0, last = Count();
    while (first < last) {
        const int middle = (first + last) / 2;
        const Item& item = m_items[static_cast<size_t>(middle)];
        int order;
        if (HasStrings()) {
            order = text::CompareNoCase(TextOf(value).c_str(), item.text.c_str());
        } else {
            COMPAREITEMSTRUCT compare{ControlType(),
                                      static_cast<UINT>(GetDlgCtrlID(m_window)),
                                      m_window,
                                      static_cast<UINT>(-1),
                                      static_cast<ULONG_PTR>(value),
                                      static_cast<UINT>(middle),
                                      item.data,
                                      0};
            order = static_cast<int>(
                SendMessage(Receiver(), WM_COMPAREITEM, compare.CtlID, reinterpret_cast<LPARAM>(&compare)));
        }
        (order < 0 ? last : first) = order < 0 ? middle : middle + 1;
    }
    return first;
}

void ListBox::MeasureItem(int index) {
    const ULONG_PTR data = m_items[static_cast<size_t>(index)].data;
    MEASUREITEMSTRUCT measure{ControlType(),
                              static_cast<UINT>(GetDlgCtrlID(m_window)),
                              static_cast<UINT>(index),
                              0,
                              static_cast<UINT>(m_itemHeight),
                              data};
    SendMessage(Receiver(), WM_MEASUREITEM, measure.CtlID, reinterpret_cast<LPARAM>(&measure));
    if (Has(static_cast<WPARAM>(index)))
        m_items[static_cast<size_t>(index)].height = max<int>(1, static_cast<int>(measure.itemHeight));
}

void ListBox::Removed(const Item& item, int index) {
    if (!IsOwnerDrawn() && !item.data)
        return;
    DELETEITEMSTRUCT removed{ControlType(), static_cast<UINT>(GetDlgCtrlID(m_window)), static_cast<UINT>(index),
                             m_window, item.data};
    SendMessage(Receiver(), WM_DELETEITEM, removed.CtlID, reinterpret_cast<LPARAM>(&removed));
}

// From the item after `after` on, all around.
int ListBox::FindText(int after, const std::string& wanted, bool whole) const {
    for (int i = 1; i <= Count(); ++i) {
        const int index = (max(-1, after) + i) % Count();
        const std::string& text = m_items[static_cast<size_t>(index)].text;
        if (text::EqualNoCase(whole ? std::string_view(text) : std::string_view(text).substr(0, wanted.size()), wanted))
            return index;
    }
    return LB_ERR;
}

void ListBox::SelectOnly(int index) {
    m_current = index;
    if (index >= 0) {
        m_caret = m_anchor = index;
        ShowRow(index);
    }
    Redraw();
}

void ListBox::Choose(int index, bool shift, bool control) {
    const DWORD style = Style();
    if (style & LBS_NOSEL)
        return;
    if (!IsMulti()) {
        SelectOnly(index);
        return;
    }
    Item& item = m_items[static_cast<size_t>(index)];
    if (style & LBS_MULTIPLESEL || control) {
        item.selected = !item.selected;
        m_anchor = index;
    } else {
        if (!shift)
            m_anchor = index;
        for (int i = 0; i < Count(); ++i)
            m_items[static_cast<size_t>(i)].selected = i >= min(index, m_anchor) && i <= max(index, m_anchor);
    }
    m_caret = index;
    ShowRow(index);
    Redraw();
}

void ListBox::PressKey(int key) {
    // The owner answers -2: it has done all; -1: as usual; else the item to go to.
    if (Style() & LBS_WANTKEYBOARDINPUT) {
        const LRESULT answer =
            SendMessage(Receiver(), WM_VKEYTOITEM, MAKEWPARAM(key, m_caret), reinterpret_cast<LPARAM>(m_window));
        if (Has(static_cast<WPARAM>(answer)))
            MoveTo(static_cast<int>(answer));
        if (answer != -1)
            return;
    }
    if (key == VK_SPACE && Style() & LBS_MULTIPLESEL && Count()) {
        Choose(m_caret, false, false);
        Tell(LBN_SELCHANGE);
        return;
    }
    const int from = m_current < 0 && !IsMulti() ? -1 : m_caret;
    const auto to = RowAfterKey(key == VK_LEFT ? VK_UP : key == VK_RIGHT ? VK_DOWN : key, from);
    if (to && *to != from)
        MoveTo(*to);
}

void ListBox::MoveTo(int index) {
    if (Style() & LBS_MULTIPLESEL) {
        m_caret = index;
        ShowRow(index);
        Redraw();
        return;
    }
    Choose(index, GetKeyState(VK_SHIFT) < 0, false);
    Tell(LBN_SELCHANGE);
}

// Only whole items are shown, unless the style allows a cut one.
void ListBox::RoundHeight() {
    if (Style() & (LBS_NOINTEGRALHEIGHT | LBS_OWNERDRAWVARIABLE))
        return;
    const int rest = Client().bottom % m_itemHeight;
    if (!rest || Client().bottom < m_itemHeight)
        return;
    RECT window;
    GetWindowRect(m_window, &window);
    SetWindowPos(m_window, nullptr, 0, 0, window.right - window.left, window.bottom - window.top - rest,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void ListBox::Paint(HDC dc) {
    const RECT client = Client();
    const HBRUSH background = AskColors(dc, WM_CTLCOLORLISTBOX);
    SetBkMode(dc, TRANSPARENT);
    int y = 0;
    for (int i = m_top; i < Count() && y < client.bottom; ++i) {
        const RECT rect{0, y, client.right, y + HeightOf(i)};
        if (RectVisible(dc, &rect))
            DrawItem(dc, i, rect, background);
        y = rect.bottom;
    }
    const RECT rest{0, y, client.right, client.bottom};
    FillRect(dc, &rest, background);
}

void ListBox::DrawItem(HDC dc, int index, const RECT& rect, HBRUSH background) {
    const Item& item = m_items[static_cast<size_t>(index)];
    const bool selected = IsMulti() ? item.selected : index == m_current;
    const bool focused = HasFocus() && index == m_caret;
    FillRect(dc, &rect, background);
    if (IsOwnerDrawn()) {
        DRAWITEMSTRUCT draw{ControlType(),
                            static_cast<UINT>(GetDlgCtrlID(m_window)),
                            static_cast<UINT>(index),
                            ODA_DRAWENTIRE,
                            0,
                            m_window,
                            dc,
                            rect,
                            item.data};
        draw.itemState = (selected ? ODS_SELECTED : 0) | (focused ? ODS_FOCUS : 0) | (IsEnabled() ? 0 : ODS_DISABLED);
        const int saved = SaveDC(dc);
        if (selected) {
            SetTextColor(dc, GetSysColor(COLOR_HIGHLIGHTTEXT));
            SetBkColor(dc, GetSysColor(COLOR_HIGHLIGHT));
        }
        SendMessage(Receiver(), WM_DRAWITEM, draw.CtlID, reinterpret_cast<LPARAM>(&draw));
        RestoreDC(dc, saved);
        return;
    }
    const COLORREF color = GetTextColor(dc);
    if (selected) {
        FillColor(dc, rect, GetSysColor(COLOR_HIGHLIGHT));
        SetTextColor(dc, GetSysColor(COLOR_HIGHLIGHTTEXT));
    } else if (!IsEnabled()) {
        SetTextColor(dc, GetSysColor(COLOR_GRAYTEXT));
    }
    TEXTMETRIC font{};
    GetTextMetrics(dc, &font);
    const int top = max(rect.top + 1, (rect.top + rect.bottom - font.tmHeight) / 2);
    TabbedTextOut(dc, rect.left + 3, top, item.text.data(), static_cast<int>(item.text.size()), m_tab ? 1 : 0, &m_tab,
                  rect.left + 3);
    SetTextColor(dc, color);
    if (focused && IsMulti())
        DrawFocusRect(dc, &rect);
}

}  // namespace
}  // namespace controls

void user::RegisterListBox() {
    controls::Register<controls::ListBox>("ListBox");
    controls::Register<controls::ListBox>("ComboLBox", CS_DBLCLKS | CS_SAVEBITS);
}
