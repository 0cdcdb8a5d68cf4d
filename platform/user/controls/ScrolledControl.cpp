#include "platform/user/controls/ScrolledControl.h"

#include <climits>

#include "platform/text/Gbk.h"

namespace controls {

constexpr int c_rowsPerNotch = 3, c_sideStep = 12;
constexpr DWORD c_typingPause = 1000;

int PositionAfterScroll(HWND window, int bar, WPARAM wParam, int position, int line, int page) {
    switch (LOWORD(wParam)) {
        case SB_LINEUP:
            return position - line;
        case SB_LINEDOWN:
            return position + line;
        case SB_PAGEUP:
            return position - page;
        case SB_PAGEDOWN:
            return position + page;
        case SB_TOP:
            return 0;
        case SB_BOTTOM:
            return INT_MAX;
        case SB_THUMBTRACK:
        case SB_THUMBPOSITION: {
            // The message has room for 16 bits only; one that a program made up does not come from the bar.
            SCROLLINFO info{sizeof(SCROLLINFO), SIF_TRACKPOS, 0, 0, 0, 0, 0};
            GetScrollInfo(window, bar, &info);
            return LOWORD(info.nTrackPos) == HIWORD(wParam) ? info.nTrackPos : HIWORD(wParam);
        }
        default:
            return position;
    }
}

LRESULT ScrolledControl::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | DLGC_WANTCHARS;
        case WM_VSCROLL:
            ScrollTo(PositionAfterScroll(m_window, SB_VERT, wParam, m_top, 1, max(1, VisibleRows() - 1)));
            return 0;
        case WM_HSCROLL:
            ScrollTo(m_top, PositionAfterScroll(m_window, SB_HORZ, wParam, m_left, c_sideStep, Client().right));
            return 0;
        case WM_MOUSEWHEEL:
            ScrollTo(m_top - m_wheel.Turn(static_cast<short>(HIWORD(wParam)), c_rowsPerNotch));
            return 0;
        default:
            return Control::Handle(message, wParam, lParam);
    }
}

void ScrolledControl::SetBar(int bar) {
    if (!HasBar(bar))
        return;
    const bool rows = bar == SB_VERT;
    const SCROLLINFO info{sizeof(SCROLLINFO),
                          SIF_RANGE | SIF_PAGE | SIF_POS | (KeepsBars() ? SIF_DISABLENOSCROLL : 0),
                          0,
                          max(0, (rows ? RowCount() : m_width) - 1),
                          static_cast<UINT>(max<int>(1, rows ? RowCount() - LastTop() : Client().right)),
                          rows ? m_top : m_left,
                          0};
    SetScrollInfo(m_window, bar, &info, TRUE);
}

// A bar that comes or goes changes the window's size, which leads here again.
void ScrolledControl::FitView() {
    m_top = std::clamp(m_top, 0, LastTop());
    m_left = std::clamp(m_left, 0, LastLeft());
    SetBar(SB_VERT);
    SetBar(SB_HORZ);
    Redraw();
}

void ScrolledControl::ScrollTo(int top, int left) {
    top = std::clamp(top, 0, LastTop());
    left = std::clamp(left, 0, LastLeft());
    if (top == m_top && left == m_left)
        return;
    m_top = top;
    m_left = left;
    FitView();
    Scrolled();
}

void ScrolledControl::ShowRow(int row) {
    if (row >= 0 && row < RowCount())
        ScrollTo(std::clamp(m_top, TopFor(row), row));
}

std::optional<int> ScrolledControl::RowAfterKey(int key, int row) {
    const int page = max(1, VisibleRows() - 1);
    const std::pair<int, int> moves[] = {{VK_UP, row - 1},      {VK_DOWN, row + 1}, {VK_PRIOR, row - page},
                                         {VK_NEXT, row + page}, {VK_HOME, 0},       {VK_END, INT_MAX}};
    for (const auto& [moving, to] : moves) {
        if (key == moving && RowCount())
            return std::clamp(to, 0, RowCount() - 1);
    }
    return std::nullopt;
}

// One character goes on to the next such row, more of them narrow the choice.
std::optional<int> ScrolledControl::RowAfterTyping(char byte, int row) {
    const auto now = static_cast<DWORD>(GetMessageTime());
    if (now - m_typedAt > c_typingPause)
        m_typed.clear();
    if (static_cast<unsigned char>(byte) <= ' ')
        return std::nullopt;
    m_typedAt = now;
    m_typed += byte;
    if (text::CharCount(m_typed + "\xA1") == text::CharCount(m_typed))
        return std::nullopt;  // half a character
    const int found = RowStartingWith(m_typed, text::CharCount(m_typed) == 1 ? row : row - 1);
    return found < 0 ? std::nullopt : std::optional(found);
}

}  // namespace controls
