#include <algorithm>
#include <cstring>
#include <utility>

#include "platform/text/Gbk.h"
#include "platform/user/controls/Control.h"

namespace controls {
namespace {

constexpr UINT_PTR c_showTimer = 1, c_hideTimer = 2, c_watchTimer = 3;
constexpr int c_rim = 4;
constexpr int c_usualWidest = 600;
constexpr UINT c_format = DT_EXPANDTABS | DT_NOPREFIX | DT_WORDBREAK | DT_EDITCONTROL | DT_EXTERNALLEADING;
constexpr int c_tail = 12;  // height of a balloon's tip

class ToolTips;
// Those of this thread that hear of the mouse by themselves (TTF_SUBCLASS).
thread_local std::vector<ToolTips*> t_listening;
thread_local HHOOK t_hook = nullptr;

// The small window with an explanation. Tools are windows or rectangles in them.
class ToolTips : public Control {
public:
    explicit ToolTips(HWND window) : Control(window) {}
    ~ToolTips() override { StopListening(); }

    void Hear(const MSG& message);

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    struct Tool {
        TOOLINFO info{};
        std::string text;
        bool asks = false;  // the text comes from the parent each time
    };

    LRESULT HandleTools(UINT message, LPARAM lParam, bool& handled);
    LRESULT HandleShow(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);

    Tool* Find(const TOOLINFO& info);
    Tool* ToolAt(HWND window, POINT client);
    static void Take(Tool& tool, const TOOLINFO& info);
    static void Give(const Tool& tool, TOOLINFO& info);
    std::string TextOf(const Tool& tool) const;
    bool IsBalloon() const { return Style() & TTS_BALLOON; }

    void Listen();
    void StopListening();
    void Over(Tool* tool);
    void Show(POINT screen);
    void Hide();
    // Not again before the pointer has left the tool.
    void Dismiss() {
        const bool hadTool = m_hasTool;
        Hide();
        m_hasTool = hadTool;
        if (hadTool)
            SetTimer(m_window, c_watchTimer, 500, nullptr);
    }
    bool HasPointerLeft() const;
    SIZE TextSize() const;

    std::vector<Tool> m_tools;
    Tool m_now;  // a copy: the list may change while it is shown
    bool m_hasTool = false;
    bool m_active = true;
    bool m_tracking = false;
    POINT m_trackPoint{0, 0};
    std::string m_text, m_title;
    int m_widest = -1;
    int m_initial = 500, m_autoPop = 5000, m_reshow = 100;
    RECT m_margin{0, 0, 0, 0};
    bool m_tailUp = false;
    COLORREF m_back = GetSysColor(COLOR_INFOBK), m_color = GetSysColor(COLOR_INFOTEXT);
};

LRESULT HearMouse(int code, WPARAM wParam, LPARAM lParam) {
    if (code == HC_ACTION) {
        const auto& mouse = *reinterpret_cast<const MOUSEHOOKSTRUCT*>(lParam);
        const MSG message{mouse.hwnd, static_cast<UINT>(wParam), 0, 0, 0, mouse.pt};
        const std::vector<ToolTips*> listening = t_listening;
        for (ToolTips* tips : listening)
            tips->Hear(message);
    }
    return CallNextHookEx(t_hook, code, wParam, lParam);
}

void ToolTips::Listen() {
    if (std::find(t_listening.begin(), t_listening.end(), this) != t_listening.end())
        return;
    t_listening.push_back(this);
    if (!t_hook)
        t_hook = SetWindowsHookEx(WH_MOUSE, HearMouse, nullptr, GetWindowThreadProcessId(m_window, nullptr));
}

void ToolTips::StopListening() {
    std::erase(t_listening, this);
    if (t_listening.empty() && t_hook)
        UnhookWindowsHookEx(std::exchange(t_hook, nullptr));
}

LRESULT ToolTips::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    bool handled = false;
    if (const LRESULT result = HandleTools(message, lParam, handled); handled)
        return result;
    if (const LRESULT result = HandleShow(message, wParam, lParam, handled); handled)
        return result;
    return Control::Handle(message, wParam, lParam);
}

LRESULT ToolTips::HandleTools(UINT message, LPARAM lParam, bool& handled) {
    handled = true;
    auto* const info = reinterpret_cast<TOOLINFO*>(lParam);
    switch (message) {
        case TTM_ADDTOOL: {
            Tool tool;
            Take(tool, *info);
            m_tools.push_back(std::move(tool));
            if (info->uFlags & TTF_SUBCLASS)
                Listen();
            return TRUE;
        }
        case TTM_DELTOOL: {
            if (m_hasTool && m_now.info.hwnd == info->hwnd && m_now.info.uId == info->uId)
                Hide();
            std::erase_if(m_tools,
                          [&](const Tool& tool) { return tool.info.hwnd == info->hwnd && tool.info.uId == info->uId; });
            return 0;
        }
        case TTM_NEWTOOLRECT:
            if (Tool* const tool = Find(*info))
                tool->info.rect = info->rect;
            return 0;
        case TTM_SETTOOLINFO:
        case TTM_UPDATETIPTEXT: {
            Tool* const tool = Find(*info);
            if (!tool)
                return 0;
            if (message == TTM_UPDATETIPTEXT) {
                const TOOLINFO before = tool->info;
                Take(*tool, *info);
                tool->info.uFlags = before.uFlags;
                tool->info.rect = before.rect;
            } else {
                Take(*tool, *info);
            }
            if (m_hasTool && m_now.info.hwnd == info->hwnd && m_now.info.uId == info->uId) {
                m_now = *tool;
                if (IsWindowVisible(m_window))
                    Show(m_trackPoint);
            }
            return 0;
        }
        case TTM_GETTOOLINFO:
        case TTM_GETTEXT: {
            const Tool* const tool = Find(*info);
            if (!tool)
                return FALSE;
            if (message == TTM_GETTOOLINFO)
                Give(*tool, *info);
            else if (info->lpszText)
                text::Copy(info->lpszText, 80, tool->text);
            return TRUE;
        }
        case TTM_GETCURRENTTOOL:
            if (info && m_hasTool)
                Give(m_now, *info);
            return m_hasTool;
        case TTM_GETTOOLCOUNT:
            return static_cast<LRESULT>(m_tools.size());
        default:
            break;
    }
    handled = false;
    return 0;
}

LRESULT ToolTips::HandleShow(UINT message, WPARAM wParam, LPARAM lParam, bool& handled) {
    handled = true;
    switch (message) {
        case WM_NCHITTEST:
            return HTTRANSPARENT;
        case WM_MOUSEACTIVATE:
            return MA_NOACTIVATE;
        case TTM_RELAYEVENT:
            Hear(*reinterpret_cast<const MSG*>(lParam));
            return 0;
        case TTM_ACTIVATE:
            m_active = wParam;
            if (!m_active)
                Hide();
            return 0;
        case TTM_POP:
            Hide();
            return 0;
        case TTM_TRACKPOSITION:
            m_trackPoint = PointOf(lParam);
            if (m_tracking)
                Show(m_trackPoint);
            return 0;
        case TTM_TRACKACTIVATE: {
            m_tracking = wParam;
            Tool* const tool = wParam && lParam ? Find(*reinterpret_cast<const TOOLINFO*>(lParam)) : nullptr;
            if (!tool) {
                Hide();
                return 0;
            }
            m_now = *tool;
            m_hasTool = true;
            Show(m_trackPoint);
            return 0;
        }
        case TTM_SETDELAYTIME: {
            const int time = static_cast<short>(lParam);
            if (wParam == TTDT_AUTOMATIC) {
                m_initial = time < 0 ? 500 : time;
                m_autoPop = m_initial * 10;
                m_reshow = m_initial / 5;
            } else {
                (wParam == TTDT_INITIAL ? m_initial : wParam == TTDT_AUTOPOP ? m_autoPop : m_reshow) = time;
            }
            return 0;
        }
        case TTM_GETDELAYTIME:
            return wParam == TTDT_AUTOPOP ? m_autoPop : wParam == TTDT_RESHOW ? m_reshow : m_initial;
        case TTM_SETMAXTIPWIDTH:
            return std::exchange(m_widest, static_cast<int>(lParam));
        case TTM_GETMAXTIPWIDTH:
            return m_widest;
        case TTM_SETMARGIN:
            m_margin = *reinterpret_cast<const RECT*>(lParam);
            return 0;
        case TTM_SETTITLE:
            m_title = controls::TextOf(lParam);
            return TRUE;
        case TTM_SETTIPBKCOLOR:
            m_back = static_cast<COLORREF>(wParam);
            return 0;
        case TTM_SETTIPTEXTCOLOR:
            m_color = static_cast<COLORREF>(wParam);
            return 0;
        case TTM_GETTIPBKCOLOR:
            return m_back;
        case TTM_GETTIPTEXTCOLOR:
            return m_color;
        case WM_TIMER:
            if (HasPointerLeft()) {
                Hide();
            } else if (wParam == c_showTimer) {
                POINT at;
                GetCursorPos(&at);
                KillTimer(m_window, c_showTimer);
                Show(at);
            } else if (wParam == c_hideTimer) {
                Dismiss();
            }
            return 0;
        default:
            break;
    }
    handled = false;
    return 0;
}

void ToolTips::Take(Tool& tool, const TOOLINFO& info) {
    tool.info = info;
    tool.asks = info.lpszText == LPSTR_TEXTCALLBACK;
    tool.text = tool.asks || IS_INTRESOURCE(info.lpszText) ? "" : info.lpszText;
    tool.info.lpszText = nullptr;
}

void ToolTips::Give(const Tool& tool, TOOLINFO& info) {
    const LPSTR text = info.lpszText;
    info = tool.info;
    info.lpszText = text;
    if (text)
        text::Copy(text, 80, tool.text);
}

ToolTips::Tool* ToolTips::Find(const TOOLINFO& info) {
    const auto found = std::find_if(m_tools.begin(), m_tools.end(), [&](const Tool& tool) {
        return tool.info.hwnd == info.hwnd && tool.info.uId == info.uId;
    });
    return found == m_tools.end() ? nullptr : &*found;
}

ToolTips::Tool* ToolTips::ToolAt(HWND window, POINT client) {
    for (Tool& tool : m_tools) {
        if (tool.info.uFlags & TTF_IDISHWND ? reinterpret_cast<HWND>(tool.info.uId) == window
                                            : tool.info.hwnd == window && PtInRect(&tool.info.rect, client))
            return &tool;
    }
    return nullptr;
}

std::string ToolTips::TextOf(const Tool& tool) const {
    if (!tool.asks)
        return tool.text;
    NMTTDISPINFO ask{};
    ask.hdr = {m_window, tool.info.uId, TTN_GETDISPINFO};
    ask.lpszText = ask.szText;
    ask.uFlags = tool.info.uFlags;
    ask.lParam = tool.info.lParam;
    SendMessage(tool.info.hwnd, WM_NOTIFY, ask.hdr.idFrom, reinterpret_cast<LPARAM>(&ask));
    return ask.lpszText && !IS_INTRESOURCE(ask.lpszText) ? ask.lpszText : "";
}

void ToolTips::Hear(const MSG& message) {
    if (m_tracking || !m_active)
        return;
    if (message.message == WM_MOUSEMOVE || message.message == WM_NCMOUSEMOVE) {
        POINT client = message.pt;
        ScreenToClient(message.hwnd, &client);
        Over(ToolAt(message.hwnd, client));
    } else if (message.message >= WM_LBUTTONDOWN && message.message <= WM_MOUSELAST) {
        Dismiss();
    }
}

void ToolTips::Over(Tool* tool) {
    if (!tool) {
        Hide();
        return;
    }
    if (m_hasTool && m_now.info.hwnd == tool->info.hwnd && m_now.info.uId == tool->info.uId)
        return;
    const bool wasShown = IsWindowVisible(m_window);
    Hide();
    m_now = *tool;
    m_hasTool = true;
    SetTimer(m_window, c_showTimer, static_cast<UINT>(wasShown ? m_reshow : m_initial), nullptr);
}

SIZE ToolTips::TextSize() const {
    const Measure dc(*this);
    RECT area{0, 0, m_widest > 0 ? m_widest : c_usualWidest, 0};
    DrawText(dc, m_text.data(), static_cast<int>(m_text.size()), &area, DT_CALCRECT | c_format);
    SIZE size{area.right, area.bottom};
    if (!m_title.empty()) {
        size.cx = max<LONG>(size.cx, dc.Width(m_title) + 2);
        size.cy += dc.LineHeight() + 4;
    }
    return size;
}

void ToolTips::Show(POINT screen) {
    if (!m_hasTool)
        return;
    m_trackPoint = screen;
    m_text = TextOf(m_now);
    if (m_text.empty()) {
        Dismiss();
        return;
    }
    const SIZE text = TextSize();
    const int width = text.cx + 2 * c_rim + m_margin.left + m_margin.right + (IsBalloon() ? 8 : 0);
    const int body = text.cy + 2 * c_rim + m_margin.top + m_margin.bottom + (IsBalloon() ? 6 : 0);
    const int height = body + (IsBalloon() ? c_tail : 0);
    MONITORINFO monitor{};
    monitor.cbSize = sizeof(monitor);
    GetMonitorInfo(MonitorFromPoint(screen, MONITOR_DEFAULTTONEAREST), &monitor);
    const RECT& work = monitor.rcWork;
    POINT at = screen;
    if (IsBalloon()) {
        m_tailUp = screen.y - height < work.top;
        at = {screen.x - 16, m_tailUp ? screen.y : screen.y - height};
    } else if (!(m_tracking && m_now.info.uFlags & TTF_ABSOLUTE)) {
        at.y += 20;
        if (at.y + height > work.bottom)
            at.y = screen.y - height - 4;
    }
    at.x = std::clamp<int>(at.x, work.left, max<int>(work.left, work.right - width));
    if (IsBalloon()) {
        const int top = m_tailUp ? c_tail : 0;
        const int tip = std::clamp<int>(screen.x - at.x, 8, width - 20);
        const POINT tail[3] = {{tip, m_tailUp ? 0 : height},
                               {tip, m_tailUp ? top + 1 : body - 1},
                               {tip + 12, m_tailUp ? top + 1 : body - 1}};
        const HRGN shape = CreateRoundRectRgn(0, top, width, top + body, 8, 8);
        const HRGN tipShape = CreatePolygonRgn(tail, 3, WINDING);
        CombineRgn(shape, shape, tipShape, RGN_OR);
        DeleteObject(tipShape);
        SetWindowRgn(m_window, shape, FALSE);
    }
    SetWindowPos(m_window, HWND_TOPMOST, at.x, at.y, width, height, SWP_NOACTIVATE);
    if (!IsWindowVisible(m_window)) {
        NMHDR notice{m_window, m_now.info.uId, TTN_SHOW};
        SendMessage(m_now.info.hwnd, WM_NOTIFY, notice.idFrom, reinterpret_cast<LPARAM>(&notice));
        ShowWindow(m_window, SW_SHOWNOACTIVATE);
    }
    Redraw();
    if (m_tracking)
        return;
    SetTimer(m_window, c_hideTimer, static_cast<UINT>(m_autoPop), nullptr);
    SetTimer(m_window, c_watchTimer, 100, nullptr);
}

// When it leaves the window, nothing tells.
bool ToolTips::HasPointerLeft() const {
    POINT at;
    GetCursorPos(&at);
    const HWND under = WindowFromPoint(at);
    return under != m_now.info.hwnd && !IsChild(m_now.info.hwnd, under);
}

void ToolTips::Hide() {
    for (const UINT_PTR timer : {c_showTimer, c_hideTimer, c_watchTimer})
        KillTimer(m_window, timer);
    m_hasTool = false;
    if (!IsWindowVisible(m_window))
        return;
    NMHDR notice{m_window, m_now.info.uId, TTN_POP};
    SendMessage(m_now.info.hwnd, WM_NOTIFY, notice.idFrom, reinterpret_cast<LPARAM>(&notice));
    ShowWindow(m_window, SW_HIDE);
}

void ToolTips::Paint(HDC dc) {
    const RECT client = Client();
    FillColor(dc, client, m_back);
    RECT area = client;
    if (IsBalloon()) {
        const HRGN shape = CreateRectRgn(0, 0, 0, 0);
        const HBRUSH rim = CreateSolidBrush(RGB(118, 118, 118));
        GetWindowRgn(m_window, shape);
        FrameRgn(dc, shape, rim, 1, 1);
        DeleteObject(rim);
        DeleteObject(shape);
        (m_tailUp ? area.top : area.bottom) += m_tailUp ? c_tail : -c_tail;
        InflateRect(&area, -4, -3);
    } else {
        FrameColor(dc, client, RGB(118, 118, 118));
    }
    InflateRect(&area, -c_rim, -c_rim);
    area.left += m_margin.left;
    area.top += m_margin.top;
    SetTextColor(dc, m_color);
    if (!m_title.empty()) {
        DrawText(dc, m_title.data(), static_cast<int>(m_title.size()), &area, DT_SINGLELINE | DT_NOPREFIX);
        area.left += 1;  // written twice, a pixel apart: bold in every font
        DrawText(dc, m_title.data(), static_cast<int>(m_title.size()), &area, DT_SINGLELINE | DT_NOPREFIX);
        area.left -= 1;
        area.top += Measure(*this).LineHeight() + 4;
    }
    DrawText(dc, m_text.data(), static_cast<int>(m_text.size()), &area, DT_NOCLIP | c_format);
}

}  // namespace
}  // namespace controls

void user::RegisterToolTips() {
    controls::Register<controls::ToolTips>(TOOLTIPS_CLASS, CS_SAVEBITS);
}
