// Mouse, keys and the field in which a name is changed.
#include <cstdlib>
#include <utility>

#include "platform/user/controls/ListView.h"

namespace controls {

LRESULT ListView::HandleInput(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    const POINT at = PointOf(lParam);
    const auto tellClick = [&](UINT code) {
        UINT flags;
        int column = 0;
        const int row = HitTest(at, flags, &column);
        NMITEMACTIVATE notice = ItemNotice(at, row, column);
        return SendNotice(code, notice.hdr);
    };
    switch (message) {
        case WM_CREATE:
            m_header =
                CreateWindowEx(0, WC_HEADER, "", WS_CHILD | HDS_HORZ | (Style() & LVS_NOSORTHEADER ? 0 : HDS_BUTTONS),
                               0, 0, 0, 0, m_window, nullptr, nullptr, nullptr);
            MeasureRows();
            LayOut();
            return 0;
        case WM_DESTROY:
            DeleteAll();
            break;
        case WM_SIZE: {
            MeasureRows();
            LayOut();
            break;
        }
        case WM_STYLECHANGED:
            LayOut();
            break;
        case WM_NOTIFY: {
            auto& notice = *reinterpret_cast<NMHEADER*>(lParam);
            if (notice.hdr.hwndFrom == m_header)
                return FromHeader(notice);
            break;
        }
        case WM_COMMAND:
            m_label.Command(wParam, lParam);
            return 0;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            SendNotice(message == WM_SETFOCUS ? NM_SETFOCUS : NM_KILLFOCUS);
            Redraw();
            return 0;
        case WM_LBUTTONDOWN:
            Press(at, wParam, false);
            return 0;
        case WM_RBUTTONDOWN:
            Press(at, wParam, true);
            return 0;
        case WM_LBUTTONDBLCLK: {
            const LRESULT result = tellClick(NM_DBLCLK);
            UINT flags;
            if (HitTest(at, flags) >= 0)
                tellClick(LVN_ITEMACTIVATE);
            return result;
        }
        case WM_RBUTTONDBLCLK:
            tellClick(NM_RDBLCLK);
            return 0;
        case WM_MOUSEMOVE:
            if (m_pressed && m_pressedRow >= 0 &&
                (std::abs(at.x - m_pressedAt.x) > 4 || std::abs(at.y - m_pressedAt.y) > 4)) {
                m_pressed = false;
                if (GetCapture() == m_window)
                    ReleaseCapture();
                NMITEMACTIVATE notice = ItemNotice(m_pressedAt, m_pressedRow, 0);
                SendNotice(LVN_BEGINDRAG, notice.hdr);
            }
            break;
        case WM_LBUTTONUP: {
            UINT flags;
            const int row = HitTest(at, flags);
            const bool checks = HasChecks() && flags == LVHT_ONITEMSTATEICON && row == m_pressedRow;
            Release();
            tellClick(NM_CLICK);
            if (checks && Has(row))
                ToggleCheck(row);
            return 0;
        }
        case WM_RBUTTONUP:
            if (!tellClick(NM_RCLICK)) {
                POINT screen = at;
                ClientToScreen(m_window, &screen);
                SendMessage(m_window, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(m_window),
                            MAKELPARAM(screen.x, screen.y));
            }
            return 0;
        case WM_CAPTURECHANGED:
            m_pressed = false;
            return 0;
        case WM_KEYDOWN: {
            NMLVKEYDOWN notice{{}, static_cast<WORD>(wParam), 0};
            if (!SendNotice(LVN_KEYDOWN, notice.hdr))
                PressKey(static_cast<int>(wParam));
            return 0;
        }
        case WM_CHAR:
            if (const auto found = RowAfterTyping(static_cast<char>(wParam), m_focus)) {
                SelectOnly(*found);
                SetFocusRow(*found);
            }
            return 0;
        default:
            break;
    }
    handled = false;
    return 0;
}

void ListView::Press(POINT at, WPARAM keys, bool right) {
    m_label.Close(true);
    if (!HasFocus())
        SetFocus(m_window);
    UINT flags;
    const int row = HitTest(at, flags);
    m_pressedRow = row;
    m_narrowsLater = false;
    if (row >= 0 && flags == LVHT_ONITEMSTATEICON && HasChecks() && !right) {
        SetFocusRow(row);
        return;
    }
    const bool single = Style() & LVS_SINGLESEL;
    if (row < 0) {
        if (!(keys & (MK_CONTROL | MK_SHIFT)))
            SelectOnly(-1);
        return;
    }
    if (keys & MK_SHIFT && !single && m_mark >= 0)
        SelectRange(m_mark, row);
    else if (keys & MK_CONTROL && !single)
        SetState(row, At(row).state ^ LVIS_SELECTED, LVIS_SELECTED);
    else if (!(At(row).state & LVIS_SELECTED))
        SelectOnly(row);
    else
        m_narrowsLater = !right;
    if (!(keys & MK_SHIFT))
        m_mark = row;
    SetFocusRow(row);
    if (right)
        return;
    m_pressed = true;
    m_pressedAt = at;
    SetCapture(m_window);
}

void ListView::Release() {
    if (std::exchange(m_pressed, false) && m_narrowsLater)
        SelectOnly(m_pressedRow);
    if (GetCapture() == m_window)
        ReleaseCapture();
}

void ListView::PressKey(int key) {
    switch (key) {
        case VK_LEFT:
            ScrollTo(m_top, m_left - 12);
            return;
        case VK_RIGHT:
            ScrollTo(m_top, m_left + 12);
            return;
        case VK_SPACE:
            if (!Has(m_focus))
                return;
            if (HasChecks())
                ToggleCheck(m_focus);
            else
                SetState(m_focus, LVIS_SELECTED, LVIS_SELECTED);
            return;
        case VK_RETURN: {
            NMITEMACTIVATE notice = ItemNotice({0, 0}, m_focus, 0);
            SendNotice(NM_RETURN);
            if (Has(m_focus))
                SendNotice(LVN_ITEMACTIVATE, notice.hdr);
            return;
        }
        case VK_F2:
            EditLabel(m_focus);
            return;
        default:
            break;
    }
    const int to = RowAfterKey(key, m_focus).value_or(-1);
    if (to < 0)
        return;
    const bool shift = GetKeyState(VK_SHIFT) < 0 && !(Style() & LVS_SINGLESEL);
    if (shift && m_mark >= 0) {
        SelectRange(m_mark, to);
    } else if (GetKeyState(VK_CONTROL) >= 0) {
        SelectOnly(to);
        m_mark = to;
    }
    SetFocusRow(to);
}

HWND ListView::EditLabel(int row) {
    if (!(Style() & LVS_EDITLABELS) || !Has(row))
        return nullptr;
    ShowRow(row);
    NMLVDISPINFO begin{};
    begin.item.iItem = row;
    begin.item.lParam = At(row).data;
    if (SendNotice(LVN_BEGINLABELEDIT, begin.hdr))
        return nullptr;
    return m_label.Open(m_window, LabelRect(row), CellOf(row, 0).text, Font(), [this, row](const std::string* text) {
        NMLVDISPINFO end{};
        end.item.iItem = row;
        end.item.mask = text ? LVIF_TEXT : 0;
        end.item.pszText = text ? const_cast<char*>(text->c_str()) : nullptr;
        end.item.lParam = Has(row) ? At(row).data : 0;
        if (SendNotice(LVN_ENDLABELEDIT, end.hdr) && text && Has(row))
            Store(end.item);
    });
}

}  // namespace controls
