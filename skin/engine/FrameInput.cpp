#include <utility>

#include "skin/engine/Frame.h"
#include "skin/engine/Menus.h"

// What the mouse does on a frame.
namespace skin {
namespace {

constexpr int HTSKINMENUBAR = 0x1201;
constexpr int c_rim = 4, c_corner = 14;           // where a window is sized at least: one pixel could not be hit
constexpr const char* c_immovable = "FACETTE_J";  // on a frame with a shadow

bool IsButton(WPARAM hit) {
    return hit == HTCLOSE || hit == HTMAXBUTTON || hit == HTMINBUTTON || hit == HTHELP;
}

}  // namespace

POINT CSkinWndSB::FromScreen(LPARAM screen) const {
    const RECT whole = RectIn(m_window, nullptr);
    return {GET_X_LPARAM(screen) - whole.left, GET_Y_LPARAM(screen) - whole.top};
}

POINT CSkinWndSB::FromClient(LPARAM client) const {
    const RECT whole = RectIn(m_window, m_window);
    return {GET_X_LPARAM(client) - whole.left, GET_Y_LPARAM(client) - whole.top};
}

int CSkinWndSB::HitEdges(POINT at) const {
    const RECT whole = WholeRect(m_window), borders = Borders();
    const RECT inside{max(borders.left, c_rim), max(borders.top, c_rim), whole.right - max(borders.right, c_rim),
                      whole.bottom - max(borders.bottom, c_rim)};
    if (IsMaximized() || !Contains(whole, at) || Contains(inside, at))
        return HTNOWHERE;
    const auto third = [](int place, int length, int first, int last) {
        return place < max(first, c_corner) ? 0 : place >= length - max(last, c_corner) ? 2 : 1;
    };
    constexpr int c_hits[3][3] = {
        {HTTOPLEFT, HTTOP, HTTOPRIGHT}, {HTLEFT, HTNOWHERE, HTRIGHT}, {HTBOTTOMLEFT, HTBOTTOM, HTBOTTOMRIGHT}};
    const int row = third(at.y, whole.bottom, borders.top, 2 * borders.bottom);
    const int reach = row == 2 ? 2 : 1;  // the lower corners are larger
    return c_hits[row][third(at.x, whole.right, reach * borders.left, reach * borders.right)];
}

// HTNOWHERE leaves it to the program.
int CSkinWndSB::HitTest(POINT at) {
    for (const Button& button : Buttons()) {
        if (Contains(button.rect, at))
            return button.isEnabled ? button.hit : HTBORDER;
    }
    const bool isOnIcon = CaptionHeight() && Contains(c_iconPlace, at) && Icon();
    if (const int edge = Style() & WS_THICKFRAME && !isOnIcon ? HitEdges(at) : HTNOWHERE; edge != HTNOWHERE)
        return edge;
    if (m_menuBar.ItemAt(at) >= 0)
        return HTSKINMENUBAR;
    if (!CaptionHeight() || !Contains({0, 0, WholeRect(m_window).right, TitleRect().bottom}, at))
        return HTNOWHERE;
    return Icon() && Style() & WS_SYSMENU && at.x < TitleRect().left ? HTSYSMENU : HTCAPTION;
}

void CSkinWndSB::Hover(int hit, POINT at) {
    const bool barChanged = m_menuBar.SetHot(hit == HTSKINMENUBAR ? m_menuBar.ItemAt(at) : -1);
    const int button = IsButton(hit) ? hit : HTNOWHERE;
    if (std::exchange(m_hot, button) != button || barChanged)
        RedrawButtons();
}

void CSkinWndSB::PressMenuBar(int item) {
    if (!m_menuBar.Press(item)) {
        m_menuBar.Open(item);
        return;
    }
    m_pressed = HTSKINMENUBAR;
    SetCapture(m_window);
    RedrawButtons();
}

void CSkinWndSB::ReleaseButton() {
    const int clicked = m_hot == m_pressed ? m_pressed : HTNOWHERE;
    ReleaseCapture();
    if (clicked == HTNOWHERE)
        return;
    const UINT command = clicked == HTCLOSE       ? SC_CLOSE
                         : clicked == HTHELP      ? SC_CONTEXTHELP
                         : clicked == HTMINBUTTON ? (IsIconic(m_window) ? SC_RESTORE : SC_MINIMIZE)
                         : IsZoomed(m_window)     ? SC_RESTORE
                                                  : SC_MAXIMIZE;
    SendMessage(m_window, WM_SYSCOMMAND, command, 0);
}

void CSkinWndSB::LimitSize(MINMAXINFO& info) const {
    if (const POINT least = m_element.Pair("sizeMin"); least.x && least.y)
        info.ptMinTrackSize = least;
    if (const POINT most = m_element.Pair("sizeMax"); most.x && most.y)
        info.ptMaxTrackSize = most;
    info.ptMinTrackSize.y = max<LONG>(info.ptMinTrackSize.y, CaptionHeight());
}

std::optional<LRESULT> CSkinWndSB::HandleInput(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_NCHITTEST:
            if (const int hit = HitTest(FromScreen(lParam)); hit != HTNOWHERE)
                return hit;
            break;
        case WM_NCMOUSEMOVE: {
            TRACKMOUSEEVENT track{sizeof(track), TME_LEAVE | TME_NONCLIENT, m_window, 0};
            TrackMouseEvent(&track);
            Hover(static_cast<int>(wParam), FromScreen(lParam));
            break;
        }
        case WM_NCMOUSELEAVE:
            if (m_pressed == HTNOWHERE)
                Hover(HTNOWHERE, {});
            break;
        case WM_NCLBUTTONDOWN:
        case WM_NCLBUTTONDBLCLK:
            if (wParam == HTSKINMENUBAR) {
                PressMenuBar(m_menuBar.ItemAt(FromScreen(lParam)));
                return 0;
            }
            if (wParam == HTCAPTION && m_shadow.IsOn() && Style() & WS_THICKFRAME && GetProp(m_window, c_immovable) &&
                message == WM_NCLBUTTONDOWN)
                return 0;
            if (!IsButton(wParam))
                break;
            m_hot = m_pressed = static_cast<int>(wParam);
            SetCapture(m_window);
            RedrawButtons();
            return 0;
        case WM_MOUSEMOVE: {
            if (m_pressed == HTNOWHERE)
                break;
            const POINT at = FromClient(lParam);
            const int hit = HitTest(at);
            Hover(hit == m_pressed ? hit : HTNOWHERE, at);
            return 0;
        }
        case WM_LBUTTONUP:
            if (m_pressed == HTNOWHERE)
                break;
            m_menuBar.Release(m_menuBar.ItemAt(FromClient(lParam)));
            ReleaseButton();
            return 0;
        case WM_CAPTURECHANGED:
            if (std::exchange(m_pressed, HTNOWHERE) != HTNOWHERE) {
                m_menuBar.Release(-1);
                Hover(HTNOWHERE, {});
            }
            break;
        case WM_SYSCOMMAND: {
            const UINT command = wParam & 0xFFF0;
            if (command == SC_KEYMENU && lParam != ' ' && !IsRectEmpty(&m_menuBar.Rect())) {
                m_menuBar.Open(m_menuBar.ItemOfKey(static_cast<char>(lParam)));
                return 0;
            }
            if (command != SC_KEYMENU && command != SC_MOUSEMENU)
                break;
        }
            [[fallthrough]];
        case WM_NCRBUTTONUP: {
            const SkinnedMenus skinned;  // the system menu
            return Program(message, wParam, lParam);
        }
        case WM_GETMINMAXINFO:
            Program(message, wParam, lParam);
            LimitSize(*reinterpret_cast<MINMAXINFO*>(lParam));
            return 0;
        default:
            break;
    }
    return std::nullopt;
}

}  // namespace skin
