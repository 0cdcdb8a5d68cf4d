/*
 * Turns mouse presses, arrow keys and a repeat timer into steps of a number, and shows that number
 * in a buddy window if the style asks for it. Press, the timer and key messages go through Step,
 * which reads the number with Value, lets the parent refuse or change the step, stores the result
 * with SetValue and then tells the parent by a scroll message. A held arrow lives in m_pressed
 * from Press to Release, and the repeat timer and mouse capture belong to it. RegisterUpDown has
 * to run before a window of this class can be made.
 */
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <utility>

#include "platform/user/controls/Arrows.h"

namespace controls {
namespace {

constexpr UINT_PTR c_repeatTimer = 1;
constexpr int c_width = 17;

// Two arrows beside an edit, their buddy, which shows the value.
class UpDown : public Control {
public:
    using Control::Control;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    bool IsHorizontal() const { return Style() & UDS_HORZ; }
    RECT Arrow(bool up) const;
    int Value() const;
    void SetValue(int value);
    void SetBuddy(HWND buddy);
    void Step(bool up);
    void Press(POINT at);
    void Release();

    HWND m_buddy = nullptr;
    int m_lower = 100;  // as long as nobody says otherwise, up means less
    int m_upper = 0;
    int m_value = 0;
    int m_base = 10;
    int m_pressed = 0;  // 1 up, -1 down
    DWORD m_pressedAt = 0;
    // Seconds held and the step from then on, in rising order of seconds. The list is not empty,
    // since UDM_SETACCEL refuses a count of 0.
    std::vector<UDACCEL> m_pace{{0, 1}, {2, 5}, {5, 20}};
};

LRESULT UpDown::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_CREATE:
            if (Style() & UDS_AUTOBUDDY)
                SetBuddy(GetWindow(m_window, GW_HWNDPREV));
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            Press(PointOf(lParam));
            return 0;
        case WM_KEYDOWN:
            // Restarts the clock with the key message, so Step finds 0 seconds held and a
            // repeating key does not speed up as a held arrow does.
            m_pressedAt = static_cast<DWORD>(GetMessageTime());
            if (IsEnabled() && (wParam == VK_UP || wParam == VK_DOWN))
                Step(wParam == VK_UP);
            return 0;
        case WM_TIMER: {
            if (wParam != c_repeatTimer)
                break;
            // Press started the timer with 400 ms; setting the same id again replaces it, so later
            // steps come 60 ms apart.
            SetTimer(m_window, c_repeatTimer, 60, nullptr);
            POINT at;
            GetCursorPos(&at);
            ScreenToClient(m_window, &at);
            const RECT arrow = Arrow(m_pressed > 0);
            if (PtInRect(&arrow, at))
                Step(m_pressed > 0);
            return 0;
        }
        case WM_LBUTTONUP:
            // Release is not called here: giving up the capture sends WM_CAPTURECHANGED, which
            // calls it, so a capture lost to another window ends the press the same way.
            if (m_pressed)
                ReleaseCapture();
            return 0;
        case WM_CAPTURECHANGED:
            Release();
            return 0;
        case UDM_SETBUDDY: {
            const HWND before = m_buddy;
            SetBuddy(reinterpret_cast<HWND>(wParam));
            return reinterpret_cast<LRESULT>(before);
        }
        case UDM_GETBUDDY:
            return reinterpret_cast<LRESULT>(m_buddy);
        case UDM_SETRANGE:
            // The upper end is in the low word, and both are signed 16-bit numbers: a high word of
            // 0xFFFF makes the lower end -1.
            m_upper = static_cast<short>(LOWORD(static_cast<DWORD_PTR>(lParam)));
            m_lower = static_cast<short>(HIWORD(static_cast<DWORD_PTR>(lParam)));
            return 0;
        case UDM_GETRANGE:
            return MAKELRESULT(m_upper, m_lower);
        case UDM_SETRANGE32:
            m_lower = static_cast<int>(wParam);
            m_upper = static_cast<int>(lParam);
            return 0;
        case UDM_GETRANGE32:
            if (wParam)
                *reinterpret_cast<int*>(wParam) = m_lower;
            if (lParam)
                *reinterpret_cast<int*>(lParam) = m_upper;
            return 0;
        case UDM_SETPOS:
        case UDM_SETPOS32: {
            const int before = Value();
            SetValue(message == UDM_SETPOS ? static_cast<short>(lParam) : static_cast<int>(lParam));
            return before;
        }
        case UDM_GETPOS:
            return MAKELRESULT(Value(), 0);
        case UDM_GETPOS32:
            if (lParam)
                *reinterpret_cast<BOOL*>(lParam) = FALSE;
            return Value();
        case UDM_SETACCEL: {
            const auto* const pace = reinterpret_cast<const UDACCEL*>(lParam);
            if (!wParam || !pace)
                return FALSE;
            m_pace.assign(pace, pace + wParam);
            return TRUE;
        }
        case UDM_GETACCEL:
            // Copies no more than the caller has room for but returns the full count, so a call
            // with wParam 0 learns how much room is needed.
            std::copy_n(m_pace.begin(), min<size_t>(wParam, m_pace.size()), reinterpret_cast<UDACCEL*>(lParam));
            return static_cast<LRESULT>(m_pace.size());
        case UDM_SETBASE:
            return std::exchange(m_base, static_cast<int>(wParam));
        case UDM_GETBASE:
            return m_base;
        default:
            break;
    }
    return Control::Handle(message, wParam, lParam);
}

// The halves meet without a gap, and an odd pixel goes to the later one: with a height of 25, up
// has rows 0 to 11 and down 12 to 24. Horizontally, up is the right half.
RECT UpDown::Arrow(bool up) const {
    const RECT rect = Client();
    if (IsHorizontal())
        return up ? RECT{rect.right / 2, 0, rect.right, rect.bottom} : RECT{0, 0, rect.right / 2, rect.bottom};
    return up ? RECT{0, 0, rect.right, rect.bottom / 2} : RECT{0, rect.bottom / 2, rect.right, rect.bottom};
}

// What the user wrote into the edit counts.
int UpDown::Value() const {
    if (!m_buddy || !(Style() & UDS_SETBUDDYINT))
        return m_value;
    char text[32] = "";
    GetWindowText(m_buddy, text, sizeof(text));
    std::string digits = text;
    // strtol would stop at a comma, so "1,234" has to become "1234" first. If it finds no number,
    // m_value stands. The result may lie outside the range; SetValue does the clamping.
    std::erase(digits, ',');
    char* end = nullptr;
    const long value = std::strtol(digits.c_str(), &end, m_base);
    return end == digits.c_str() ? m_value : static_cast<int>(value);
}

void UpDown::SetValue(int value) {
    m_value = std::clamp(value, min(m_lower, m_upper), max(m_lower, m_upper));
    if (!m_buddy || !(Style() & UDS_SETBUDDYINT))
        return;
    char text[32];
    std::snprintf(text, sizeof(text), m_base == 16 ? "0x%04X" : "%d", static_cast<unsigned>(m_value));
    SetWindowText(m_buddy, text);
}

// The arrows stand inside the place that the edit had.
void UpDown::SetBuddy(HWND buddy) {
    RemoveProp(m_buddy, c_arrowsProperty);
    m_buddy = buddy;
    if (Style() & UDS_ARROWKEYS)
        SetProp(buddy, c_arrowsProperty, m_window);
    if (!IsWindow(buddy) || !(Style() & (UDS_ALIGNLEFT | UDS_ALIGNRIGHT)))
        return;
    RECT rect;
    GetWindowRect(buddy, &rect);
    // SetWindowPos takes a child's place in its parent's coordinates, so the buddy is expected to
    // share this window's parent. An edit from 0 to 80, aligned right, shrinks to 0 to 63, and the
    // arrows take 63 to 80.
    MapWindowPoints(nullptr, GetParent(m_window), reinterpret_cast<POINT*>(&rect), 2);
    const bool left = Style() & UDS_ALIGNLEFT;
    const int height = rect.bottom - rect.top;
    SetWindowPos(buddy, nullptr, rect.left + (left ? c_width : 0), rect.top, rect.right - rect.left - c_width, height,
                 SWP_NOZORDER | SWP_NOACTIVATE);
    SetWindowPos(m_window, nullptr, left ? rect.left : rect.right - c_width, rect.top, c_width, height,
                 SWP_NOZORDER | SWP_NOACTIVATE);
}

void UpDown::Step(bool up) {
    // The unsigned difference stays right when the tick count wraps. Below, the last entry reached
    // wins: after 3 seconds the initial m_pace gives steps of 5.
    const DWORD held = (static_cast<DWORD>(GetMessageTime()) - m_pressedAt) / 1000;
    int delta = 1;
    for (const UDACCEL& pace : m_pace) {
        if (held >= pace.nSec)
            delta = static_cast<int>(pace.nInc);
    }
    const int from = Value();
    // Up adds when the upper end is not below the lower one and subtracts otherwise: with the
    // initial range of 100 to 0, up from 5 gives 4.
    const int direction = up == (m_upper >= m_lower) ? 1 : -1;
    NMUPDOWN notice{{}, from, direction * delta};
    // A nonzero answer cancels the step. The parent may also rewrite iDelta, so the new value is
    // computed from the notice and not from delta.
    if (SendNotice(UDN_DELTAPOS, notice.hdr))
        return;
    const int low = min(m_lower, m_upper), high = max(m_lower, m_upper);
    int to = from + notice.iDelta;
    // Wrapping goes to the far end and drops the rest: in 0 to 9, a step of 5 from 8 gives 0, not
    // 3. Without UDS_WRAP, SetValue stops at the end.
    if (Style() & UDS_WRAP && to > high)
        to = low;
    else if (Style() & UDS_WRAP && to < low)
        to = high;
    SetValue(to);
    SendMessage(GetParent(m_window), IsHorizontal() ? WM_HSCROLL : WM_VSCROLL, MAKEWPARAM(SB_THUMBPOSITION, m_value),
                reinterpret_cast<LPARAM>(m_window));
}

void UpDown::Press(POINT at) {
    const RECT up = Arrow(true);
    m_pressed = PtInRect(&up, at) ? 1 : -1;
    m_pressedAt = static_cast<DWORD>(GetMessageTime());
    if (m_buddy)
        SetFocus(m_buddy);
    SetCapture(m_window);
    SetTimer(m_window, c_repeatTimer, 400, nullptr);
    Redraw();
    // Comes last because it calls into the parent, which may take the capture away; Release then
    // undoes a press that is fully set up.
    Step(m_pressed > 0);
}

void UpDown::Release() {
    KillTimer(m_window, c_repeatTimer);
    m_pressed = 0;
    Redraw();
    SendMessage(GetParent(m_window), IsHorizontal() ? WM_HSCROLL : WM_VSCROLL, MAKEWPARAM(SB_ENDSCROLL, m_value),
                reinterpret_cast<LPARAM>(m_window));
}

void UpDown::Paint(HDC dc) {
    const RECT rect = Client();
    for (const bool up : {true, false}) {
        RECT arrow = Arrow(up);
        const UINT kind = IsHorizontal() ? (up ? DFCS_SCROLLRIGHT : DFCS_SCROLLLEFT)
                          : up           ? DFCS_SCROLLUP
                                         : DFCS_SCROLLDOWN;
        const UINT state = (IsEnabled() ? 0 : DFCS_INACTIVE) | (m_pressed == (up ? 1 : -1) ? DFCS_PUSHED : 0);
        DrawFrameControl(dc, &arrow, DFC_SCROLL, kind | state);
    }
    FrameColor(dc, rect, c_frame);
}

}  // namespace
}  // namespace controls

void user::RegisterUpDown() {
    controls::Register<controls::UpDown>(UPDOWN_CLASS);
}
