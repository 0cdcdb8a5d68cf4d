#include <algorithm>
#include <utility>

#include "platform/text/Gbk.h"
#include "platform/user/Looks.h"
#include "platform/user/controls/Arrows.h"

namespace controls {
namespace {

constexpr int c_arrows = 34;  // room of the two buttons that move the strip

struct Tab {
    std::string text;
    int image = -1;
    LPARAM data = 0;
    bool marked = false;
    RECT rect{0, 0, 0, 0};
};

class Tabs : public Control {
public:
    using Control::Control;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;
    void FontChanged() override { LayOut(); }

private:
    LRESULT HandleItems(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    bool Has(WPARAM index) const { return index < m_tabs.size(); }
    int Count() const { return static_cast<int>(m_tabs.size()); }
    // All measures are as if the tabs lay in a row. Upright ones are turned over the diagonal: below is at the right.
    bool IsVertical() const { return Style() & TCS_VERTICAL; }
    bool IsBottom() const { return Style() & TCS_BOTTOM; }
    RECT Turned(RECT rect) const { return IsVertical() ? RECT{rect.top, rect.left, rect.bottom, rect.right} : rect; }
    POINT Turned(POINT at) const { return IsVertical() ? POINT{at.y, at.x} : at; }
    bool IsButtons() const { return Style() & TCS_BUTTONS; }
    int StripHeight() const { return m_rows * m_height + (IsButtons() ? 3 : 2); }

    void LayOut();
    int HitTest(POINT point, UINT* flags = nullptr) const;
    RECT Arrows() const;
    void PlaceArrows();
    void Select(int index, bool byUser);
    void ScrollStrip(int tabs);
    void Store(Tab& tab, const TCITEM& item);
    void DrawTab(HDC dc, int index);
    RECT DrawShape(HDC dc, int index) const;

    std::vector<Tab> m_tabs;
    HIMAGELIST m_images = nullptr;
    HWND m_tips = nullptr;
    HWND m_arrows = nullptr;  // made when the tabs first do not fit
    int m_selected = -1;
    int m_hotTab = -1;
    int m_first = 0;  // leftmost tab of a strip that is too long
    int m_rows = 1;
    int m_height = 20;
    SIZE m_fixed{0, 0};
    SIZE m_padding{12, 5};
    int m_narrowest = 0;
    bool m_tooLong = false;
};

LRESULT Tabs::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    bool handled = false;
    if (const LRESULT result = HandleItems(message, wParam, lParam, handled); handled)
        return result;
    switch (message) {
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS;
        case WM_SIZE:
            LayOut();
            break;
        case WM_NCHITTEST: {
            // The controls on the page are its neighbours and lie below it: they get their clicks.
            POINT at = PointOf(lParam);
            ScreenToClient(m_window, &at);
            at = Turned(at);
            const RECT client = Turned(Client());
            const bool onStrip = IsBottom() ? at.y >= client.bottom - StripHeight() : at.y < StripHeight();
            return onStrip || IsButtons() ? HTCLIENT : HTTRANSPARENT;
        }
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            Redraw();
            return 0;
        case WM_LBUTTONDOWN: {
            const int index = HitTest(PointOf(lParam));
            if (!(Style() & TCS_FOCUSNEVER) && (index == m_selected || Style() & TCS_FOCUSONBUTTONDOWN))
                SetFocus(m_window);
            if (index >= 0)
                Select(index, true);
            return 0;
        }
        case WM_NOTIFY:
            if (const int step = StepOfArrows(m_arrows, lParam)) {
                ScrollStrip(IsVertical() ? -step : step);
                return TRUE;
            }
            break;
        case WM_LBUTTONUP:
            SendNotice(NM_CLICK);
            return 0;
        case WM_RBUTTONUP:
            SendNotice(NM_RCLICK);
            break;
        case WM_MOUSEMOVE:
        case WM_MOUSELEAVE: {
            const int hot = message == WM_MOUSEMOVE ? HitTest(PointOf(lParam)) : -1;
            if (hot != m_hotTab) {
                m_hotTab = hot;
                Redraw();
            }
            break;
        }
        case WM_KEYDOWN: {
            const int step = wParam == VK_RIGHT || wParam == VK_DOWN ? 1
                             : wParam == VK_LEFT || wParam == VK_UP  ? -1
                                                                     : 0;
            if (step && Has(static_cast<WPARAM>(m_selected + step)))
                Select(m_selected + step, true);
            return 0;
        }
        default:
            break;
    }
    return Control::Handle(message, wParam, lParam);
}

LRESULT Tabs::HandleItems(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    switch (message) {
        case TCM_INSERTITEM: {
            const int index = std::clamp(static_cast<int>(wParam), 0, Count());
            Tab tab;
            Store(tab, *reinterpret_cast<const TCITEM*>(lParam));
            m_tabs.insert(m_tabs.begin() + index, std::move(tab));
            if (m_selected < 0)
                m_selected = 0;
            else if (index <= m_selected)
                ++m_selected;
            LayOut();
            return index;
        }
        case TCM_DELETEITEM:
            if (!Has(wParam))
                return FALSE;
            m_tabs.erase(m_tabs.begin() + static_cast<int>(wParam));
            if (static_cast<int>(wParam) == m_selected)
                m_selected = -1;
            else if (static_cast<int>(wParam) < m_selected)
                --m_selected;
            LayOut();
            return TRUE;
        case TCM_DELETEALLITEMS:
            m_tabs.clear();
            m_selected = -1;
            LayOut();
            return TRUE;
        case TCM_SETITEM:
            if (!Has(wParam))
                return FALSE;
            Store(m_tabs[wParam], *reinterpret_cast<const TCITEM*>(lParam));
            LayOut();
            return TRUE;
        case TCM_GETITEM: {
            if (!Has(wParam))
                return FALSE;
            auto& item = *reinterpret_cast<TCITEM*>(lParam);
            const Tab& tab = m_tabs[wParam];
            if (item.mask & TCIF_TEXT && item.pszText && item.cchTextMax > 0)
                text::Copy(item.pszText, static_cast<size_t>(item.cchTextMax), tab.text);
            if (item.mask & TCIF_IMAGE)
                item.iImage = tab.image;
            if (item.mask & TCIF_PARAM)
                item.lParam = tab.data;
            return TRUE;
        }
        case TCM_GETITEMCOUNT:
            return Count();
        case TCM_GETCURSEL:
        case TCM_GETCURFOCUS:
            return m_selected;
        case TCM_SETCURSEL: {
            const int before = m_selected;
            Select(static_cast<int>(wParam), false);
            return before;
        }
        case TCM_SETCURFOCUS:
            Select(static_cast<int>(wParam), true);
            return 0;
        case TCM_GETITEMRECT:
            if (!Has(wParam))
                return FALSE;
            *reinterpret_cast<RECT*>(lParam) = Turned(m_tabs[wParam].rect);
            return TRUE;
        case TCM_HITTEST: {
            auto& hit = *reinterpret_cast<TCHITTESTINFO*>(lParam);
            return HitTest(hit.pt, &hit.flags);
        }
        case TCM_ADJUSTRECT: {
            // Between the whole control and the room for a page.
            RECT rect = Turned(*reinterpret_cast<RECT*>(lParam));
            const int sign = wParam ? -1 : 1;
            rect.left += 4 * sign;
            rect.right -= 4 * sign;
            (IsBottom() ? rect.bottom : rect.top) += (IsBottom() ? -1 : 1) * sign * (StripHeight() + 2);
            (IsBottom() ? rect.top : rect.bottom) += (IsBottom() ? 1 : -1) * sign * 4;
            *reinterpret_cast<RECT*>(lParam) = Turned(rect);
            return 0;
        }
        case TCM_SETITEMSIZE: {
            const LRESULT before = MAKELRESULT(m_fixed.cx, m_height);
            m_fixed = {LOWORD(static_cast<DWORD_PTR>(lParam)), HIWORD(static_cast<DWORD_PTR>(lParam))};
            LayOut();
            return before;
        }
        case TCM_SETPADDING:
            m_padding = {LOWORD(static_cast<DWORD_PTR>(lParam)), HIWORD(static_cast<DWORD_PTR>(lParam))};
            LayOut();
            return 0;
        case TCM_SETMINTABWIDTH: {
            const int before = std::exchange(m_narrowest, static_cast<int>(lParam));
            LayOut();
            return before;
        }
        case TCM_GETROWCOUNT:
            return m_rows;
        case TCM_SETIMAGELIST: {
            const HIMAGELIST before = std::exchange(m_images, reinterpret_cast<HIMAGELIST>(lParam));
            LayOut();
            return reinterpret_cast<LRESULT>(before);
        }
        case TCM_GETIMAGELIST:
            return reinterpret_cast<LRESULT>(m_images);
        case TCM_SETTOOLTIPS:
            m_tips = reinterpret_cast<HWND>(wParam);
            return 0;
        case TCM_GETTOOLTIPS:
            return reinterpret_cast<LRESULT>(m_tips);
        case TCM_HIGHLIGHTITEM:
            if (!Has(wParam))
                return FALSE;
            m_tabs[wParam].marked = LOWORD(static_cast<DWORD_PTR>(lParam));
            Redraw();
            return TRUE;
        default:
            break;
    }
    handled = false;
    return 0;
}

void Tabs::Store(Tab& tab, const TCITEM& item) {
    if (item.mask & TCIF_TEXT)
        tab.text = item.pszText ? item.pszText : "";
    if (item.mask & TCIF_IMAGE)
        tab.image = item.iImage;
    if (item.mask & TCIF_PARAM)
        tab.data = item.lParam;
}

void Tabs::LayOut() {
    const RECT client = Turned(Client());
    const Measure dc(*this);
    int imageWidth = 0, imageHeight = 0;
    if (m_images)
        ImageList_GetIconSize(m_images, &imageWidth, &imageHeight);
    m_height = m_fixed.cy ? static_cast<int>(m_fixed.cy) : max(dc.LineHeight(), imageHeight) + 2 * m_padding.cy + 2;
    const bool severalRows = Style() & TCS_MULTILINE;
    int x = 2, row = 0;
    for (Tab& tab : m_tabs) {
        int width = dc.Width(tab.text) + 2 * static_cast<int>(m_padding.cx) + (tab.image >= 0 ? imageWidth + 4 : 0);
        if (Style() & TCS_FIXEDWIDTH && m_fixed.cx)
            width = static_cast<int>(m_fixed.cx);
        width = max(width, m_narrowest);
        if (severalRows && x > 2 && x + width > client.right) {
            x = 2;
            ++row;
        }
        tab.rect = {x, row * m_height, x + width, (row + 1) * m_height};
        x += width + (IsButtons() ? 3 : 0);
    }
    m_rows = row + 1;
    m_tooLong = !severalRows && x > client.right;
    m_first = m_tooLong ? std::clamp(m_first, 0, max(0, Count() - 1)) : 0;
    const int shift = m_tooLong && m_first ? m_tabs[static_cast<size_t>(m_first)].rect.left - 2 : 0;
    const int top = IsBottom() ? client.bottom - StripHeight() : 2;
    for (Tab& tab : m_tabs)
        OffsetRect(&tab.rect, -shift, top);
    PlaceArrows();
    Redraw();
}

void Tabs::PlaceArrows() {
    if (m_tooLong && !m_arrows)
        m_arrows = MakeArrows(m_window, IsVertical() ? 0 : UDS_HORZ);
    if (!m_arrows)
        return;
    const RECT place = Turned(Arrows());
    MoveWindow(m_arrows, place.left, place.top, place.right - place.left, place.bottom - place.top, TRUE);
    ShowWindow(m_arrows, m_tooLong ? SW_SHOWNA : SW_HIDE);
}

RECT Tabs::Arrows() const {
    const RECT client = Turned(Client());
    const int top = IsBottom() ? client.bottom - m_height : 2;
    return {client.right - c_arrows, top, client.right, top + min(m_height, 17)};
}

int Tabs::HitTest(POINT point, UINT* flags) const {
    if (flags)
        *flags = TCHT_NOWHERE;
    point = Turned(point);
    const RECT arrows = Arrows();
    if (m_tooLong && PtInRect(&arrows, point))
        return -1;
    for (int i = m_first; i < Count(); ++i) {
        if (!PtInRect(&m_tabs[static_cast<size_t>(i)].rect, point))
            continue;
        if (flags)
            *flags = TCHT_ONITEM;
        return i;
    }
    return -1;
}

void Tabs::Select(int index, bool byUser) {
    if (index == m_selected || index < -1 || index >= Count())
        return;
    if (byUser && SendNotice(TCN_SELCHANGING))
        return;
    m_selected = index;
    if (m_tooLong && index >= 0) {
        while (index > m_first && m_tabs[static_cast<size_t>(index)].rect.right > Arrows().left) {
            ++m_first;
            LayOut();
        }
        if (index < m_first) {
            m_first = index;
            LayOut();
        }
    }
    Redraw();
    if (byUser)
        SendNotice(TCN_SELCHANGE);
}

void Tabs::ScrollStrip(int tabs) {
    if (tabs > 0 && !m_tabs.empty() && m_tabs.back().rect.right <= Arrows().left)
        return;
    m_first = std::clamp(m_first + tabs, 0, max(0, Count() - 1));
    LayOut();
}

void Tabs::Paint(HDC dc) {
    const RECT client = Client();
    FillRect(dc, &client, AskColors(dc, WM_CTLCOLORSTATIC));
    SetBkMode(dc, TRANSPARENT);
    if (!IsButtons()) {
        // The page: its frame is broken where the chosen tab stands.
        RECT page = Turned(client);
        (IsBottom() ? page.bottom : page.top) += IsBottom() ? 1 - StripHeight() : StripHeight() - 1;
        FillColor(dc, Turned(page), GetSysColor(COLOR_WINDOW));
        FrameColor(dc, Turned(page), RGB(217, 217, 217));
    }
    const int saved = SaveDC(dc);
    if (const RECT room = Turned(RECT{0, 0, Arrows().left, Turned(client).bottom}); m_tooLong)
        IntersectClipRect(dc, 0, 0, room.right, room.bottom);
    for (int i = m_first; i < Count(); ++i) {
        if (i != m_selected)
            DrawTab(dc, i);
    }
    if (m_selected >= m_first)
        DrawTab(dc, m_selected);
    RestoreDC(dc, saved);
}

void Tabs::DrawTab(HDC dc, int index) {
    const Tab& tab = m_tabs[static_cast<size_t>(index)];
    const bool selected = index == m_selected;
    RECT rect = Turned(tab.rect);
    if (Style() & TCS_OWNERDRAWFIXED) {
        DRAWITEMSTRUCT item{ODT_TAB,
                            static_cast<UINT>(GetDlgCtrlID(m_window)),
                            static_cast<UINT>(index),
                            ODA_DRAWENTIRE,
                            selected ? ODS_SELECTED : 0,
                            m_window,
                            dc,
                            rect,
                            static_cast<ULONG_PTR>(tab.data)};
        SendMessage(GetParent(m_window), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
        return;
    }
    if (IsButtons()) {
        DrawFrameControl(dc, &rect, DFC_BUTTON,
                         DFCS_BUTTONPUSH | (selected ? DFCS_PUSHED : 0) | (index == m_hotTab ? DFCS_HOT : 0));
    } else {
        rect = DrawShape(dc, index);
    }
    const COLORREF color = SetTextColor(dc, GetSysColor(COLOR_BTNTEXT));
    if (tab.marked || !IsEnabled())
        SetTextColor(dc, IsEnabled() ? c_frameHot : GetSysColor(COLOR_GRAYTEXT));
    SIZE image{0, 0};
    if (int width, height; m_images && tab.image >= 0 && ImageList_GetIconSize(m_images, &width, &height))
        image = {width, height};
    const POINT place = DrawTabText(dc, Style(), rect, tab.text, image);
    if (image.cx)
        ImageList_Draw(m_images, tab.image, dc, place.x, place.y, ILD_TRANSPARENT);
    SetTextColor(dc, color);
    if (!selected || !HasFocus())
        return;
    InflateRect(&rect, -3, -3);
    DrawFocusRect(dc, &rect);
}

// Answers the room inside it.
RECT Tabs::DrawShape(HDC dc, int index) const {
    const bool selected = index == m_selected;
    RECT rect = m_tabs[static_cast<size_t>(index)].rect;
    if (selected) {
        InflateRect(&rect, 2, 0);
        (IsBottom() ? rect.top : rect.bottom) += IsBottom() ? -1 : 1;  // over the frame of the page
    } else {
        (IsBottom() ? rect.bottom : rect.top) += IsBottom() ? -2 : 2;
    }
    FillColor(dc, Turned(rect),
              selected            ? GetSysColor(COLOR_WINDOW)
              : index == m_hotTab ? RGB(216, 234, 249)
                                  : GetSysColor(COLOR_BTNFACE));
    FrameColor(dc, Turned(rect), RGB(217, 217, 217));
    if (const int open = IsBottom() ? rect.top : rect.bottom - 1; selected)
        FillColor(dc, Turned(RECT{rect.left + 1, open, rect.right - 1, open + 1}), GetSysColor(COLOR_WINDOW));
    return Turned(rect);
}

}  // namespace
}  // namespace controls

POINT DrawTabText(HDC dc, DWORD style, const RECT& tab, const std::string& text, SIZE image) {
    RECT needed{0, 0, 0, 0};
    DrawText(dc, text.c_str(), -1, &needed, DT_SINGLELINE | DT_CALCRECT);
    const int width = tab.right - tab.left, height = tab.bottom - tab.top;
    if (!(style & TCS_VERTICAL)) {
        const int room = image.cx ? image.cx + 4 : 0, left = tab.left + (width - needed.right - room) / 2;
        RECT area{left + room, tab.top + 1, tab.right, tab.bottom};
        DrawText(dc, text.c_str(), -1, &area, DT_SINGLELINE | DT_VCENTER);
        return {left, tab.top + (height - image.cy) / 2};
    }
    // At the right the text runs downwards, at the left upwards; the picture stands before it.
    const bool runsDown = style & TCS_RIGHT;
    const int room = image.cy ? image.cy + 4 : 0, spare = (height - needed.right - room) / 2;
    const int left = tab.left + (width - needed.bottom) / 2;
    LOGFONT turned{};
    GetObject(GetCurrentObject(dc, OBJ_FONT), sizeof(turned), &turned);
    turned.lfEscapement = turned.lfOrientation = runsDown ? -900 : 900;
    const HGDIOBJ before = SelectObject(dc, CreateFontIndirect(&turned));
    TextOut(dc, runsDown ? left + needed.bottom : left, runsDown ? tab.top + spare + room : tab.bottom - spare - room,
            text.data(), static_cast<int>(text.size()));
    DeleteObject(SelectObject(dc, before));
    return {tab.left + (width - image.cx) / 2, runsDown ? tab.top + spare : tab.bottom - spare - image.cy};
}

void user::RegisterTabs() {
    controls::Register<controls::Tabs>(WC_TABCONTROL);
}
