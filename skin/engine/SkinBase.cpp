#include "skin/engine/SkinBase.h"

#include <mutex>
#include <set>

#include "platform/system/Thread.h"
#include "platform/user/Answers.h"
#include "platform/user/CommonControls.h"
#include "platform/user/Looks.h"
#include "skin/Facette.h"

namespace skin {
namespace {

constexpr const char* c_property = "FACETTE_PROC";
constexpr UINT_PTR c_animationTimer = 11202;

std::mutex g_lock;
std::set<HWND> g_windows;

}  // namespace

CSkinBase::CSkinBase(HWND window) : m_window(window), m_pointer(c_nowhere) {
    SetProp(window, c_property, this);
    m_program =
        reinterpret_cast<WNDPROC>(Trampoline_SetWindowLongA(window, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(Entry)));
    const std::lock_guard guard(g_lock);
    g_windows.insert(window);
}

CSkinBase* CSkinBase::Of(HWND window) {
    if (!window || GetWindowThreadProcessId(window, nullptr) != GetCurrentThreadId())
        return nullptr;
    return static_cast<CSkinBase*>(GetProp(window, c_property));
}

std::vector<HWND> CSkinBase::AllWindows() {
    const std::lock_guard guard(g_lock);
    return {g_windows.begin(), g_windows.end()};
}

void CSkinBase::Detach() {
    m_isGone = true;
    Trampoline_SetWindowLongA(m_window, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(m_program));
    RemoveProp(m_window, c_property);
    const std::lock_guard guard(g_lock);
    g_windows.erase(m_window);
}

void CSkinBase::Leave() {
    SetToolTipText({});
    KillTimer(m_window, c_animationTimer);
    Detach();
    RemoveSkin();
    RedrawWindow(m_window, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME);
    if (!m_running)
        delete this;
}

LRESULT CSkinBase::Entry(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* const self = static_cast<CSkinBase*>(GetProp(window, c_property));
    if (!self)
        return DefWindowProc(window, message, wParam, lParam);
    ++self->m_running;
    const LRESULT result = self->Handle(message, wParam, lParam);
    if (message == WM_NCDESTROY && !self->m_isGone) {
        self->SetToolTipText({});
        self->Detach();
    }
    if (--self->m_running == 0 && self->m_isGone)
        delete self;
    return result;
}

LRESULT CSkinBase::Program(UINT message, WPARAM wParam, LPARAM lParam) const {
    return IsWindow(m_window) ? CallWindowProc(m_program, m_window, message, wParam, lParam) : 0;
}

void CSkinBase::SetElement(CSkinElement element, std::string name) {
    if (!element.layout.MovesWindow() && m_element.layout.isPrograms)
        element.layout = m_element.layout;
    if (element.Has("toolTip") || m_element.Has("toolTip"))
        SetToolTipText(element.Text("toolTip"));
    m_element = std::move(element);
    m_name = std::move(name);
    m_items = DirectUI_Base(m_element.items);
    ApplyLayout();
    ApplySkin();
    RedrawWindow(m_window, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME);
}

void CSkinBase::ApplyLayout() {
    RECT room;
    if (!m_element.layout.MovesWindow() || !(Style() & WS_CHILD) || !GetClientRect(GetParent(m_window), &room) ||
        IsRectEmpty(&room))
        return;
    const RECT place = m_element.layout.In(room);
    MoveWindow(m_window, place.left, place.top, WidthOf(place), HeightOf(place), TRUE);
}

HFONT CSkinBase::Font() const {
    if (const HFONT chosen = m_font ? *m_font : m_element.Font())
        return chosen;
    const auto own = reinterpret_cast<HFONT>(Ask(WM_GETFONT));
    return own ? own : static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT));
}

void CSkinBase::SetToolTipText(const std::string& text) {
    if (m_toolTip)
        DestroyWindow(m_toolTip);
    m_toolTip = nullptr;
    if (text.empty())
        return;
    m_toolTip = CreateWindowEx(0, TOOLTIPS_CLASS, "", WS_POPUP | TTS_ALWAYSTIP, 0, 0, 0, 0, m_window, nullptr, nullptr,
                               nullptr);
    TOOLINFO tool{sizeof(tool), TTF_IDISHWND, m_window, reinterpret_cast<UINT_PTR>(m_window)};
    tool.lpszText = const_cast<char*>(text.c_str());
    SendMessage(m_toolTip, TTM_ADDTOOL, 0, Address(&tool));
}

// A tip that is popped comes again with the next move.
void CSkinBase::TellToolTip(UINT message, WPARAM wParam, LPARAM lParam) const {
    if (message == WM_MOUSELEAVE || message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK)
        SendMessage(m_toolTip, TTM_POP, 0, 0);
    if (message != WM_MOUSEMOVE || wParam & MK_LBUTTON)
        return;
    MSG relayed{m_window, message, wParam, lParam};
    GetCursorPos(&relayed.pt);
    SendMessage(m_toolTip, TTM_RELAYEVENT, 0, Address(&relayed));
}

void CSkinBase::RepaintAfter(UINT milliseconds) {
    const DWORD due = GetTickCount() + milliseconds;
    if (m_repaintAt && static_cast<int32_t>(due - *m_repaintAt) >= 0)
        return;
    m_repaintAt = due;
    SetTimer(m_window, c_animationTimer, milliseconds, NextFrame);
}

void CSkinBase::NextFrame(HWND window, UINT, UINT_PTR timer, DWORD) {
    KillTimer(window, timer);
    if (CSkinBase* skin = Of(window)) {
        skin->m_repaintAt.reset();
        skin->Invalidate();
    }
}

RECT CSkinBase::Client() const {
    RECT client{};
    GetClientRect(m_window, &client);
    return client;
}

CSkinBase::State CSkinBase::CurrentState() const {
    return !IsEnabled() ? DISABLED : IsPressed() ? DOWN : m_isHot ? OVER : HasFocus() ? FOCUSED : NORMAL;
}

unsigned CSkinBase::StateBits(State state) {
    constexpr unsigned c_bits[] = {STATE_NORMAL, STATE_OVER, STATE_DOWN, STATE_DISABLED, STATE_NORMAL};
    return c_bits[state];
}

COLORREF CSkinBase::TextColor(const char* name, std::optional<COLORREF> programs) const {
    return programs && m_element.id == m_element.kind ? *programs : m_element.Color(name);
}

void CSkinBase::PostClick(const char* id) const {
    const HWND receiver = m_element.kind == "window" ? m_window : GetParent(m_window);
    PostMessage(receiver, WM_SKIN_CLICK, reinterpret_cast<WPARAM>(m_window), Address(id));
}

void CSkinBase::TellPainted(WPARAM wParam, LPARAM lParam) const {
    if (IsWindowVisible(m_window))
        SendMessage(m_window, WM_SKIN_NCPAINTED, wParam, lParam);
}

LRESULT CSkinBase::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (m_toolTip)
        TellToolTip(message, wParam, lParam);
    switch (message) {
        case WM_PAINT:
        case WM_PRINTCLIENT:
            if (!Paints())
                break;
            PaintInto(reinterpret_cast<HDC>(wParam));
            return 0;
        case WM_ERASEBKGND:
            if (Paints())
                return TRUE;
            break;
        case WM_SETFOCUS:
            m_cameByKey = IsKeyboardInUse();
            break;
        case WM_MOUSEMOVE:
            MovePointer(Contains(Client(), PointOf(lParam)), PointOf(lParam));
            break;
        case WM_MOUSELEAVE:
            MovePointer(false, c_nowhere);
            break;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            if (!m_items.OnLButtonDown(PointOf(lParam)))
                break;
            Invalidate();
            return 0;
        case WM_LBUTTONUP:
            if (const char* clicked = m_items.OnLButtonUp(PointOf(lParam))) {
                PostClick(clicked);
                Invalidate();
                return 0;
            }
            break;
        case WM_SETCURSOR:
            if (reinterpret_cast<HWND>(wParam) == m_window && LOWORD(lParam) == HTCLIENT && ChooseCursor())
                return TRUE;
            break;
        default:
            break;
    }
    return Program(message, wParam, lParam);
}

// The layer shows a picture only when all of it is painted, so nothing needs a buffer.
void CSkinBase::PaintInto(HDC given) {
    PAINTSTRUCT paint;
    if (const HDC dc = given ? given : BeginPaint(m_window, &paint)) {
        const SavedDC saved(dc);
        SelectObject(dc, Font());
        SetBkMode(dc, TRANSPARENT);
        Paint(dc, Client());
    }
    if (!given)
        EndPaint(m_window, &paint);
}

void CSkinBase::MovePointer(bool isInside, POINT at) {
    if (isInside) {
        TRACKMOUSEEVENT track{sizeof(track), TME_LEAVE, m_window, 0};
        TrackMouseEvent(&track);
    }
    const bool crossed = isInside != m_isHot;
    m_isHot = isInside;
    m_pointer = at;
    if (m_items.OnMouseMove(at) || (crossed && Paints()))
        Invalidate();
    PointerChanged();
}

bool CSkinBase::ChooseCursor() const {
    POINT at;
    GetCursorPos(&at);
    ScreenToClient(m_window, &at);
    const DirectUI_Base* item = m_items.EventItemAt(at);
    const HCURSOR cursor = item && item->Cursor() ? item->Cursor() : m_cursor ? m_cursor : m_element.Cursor();
    if (cursor)
        SetCursor(cursor);
    return cursor;
}

}  // namespace skin
