/*
 * Ties CWnd objects to window handles, creates and destroys windows, and holds the longer helpers
 * for style, text, family, place and controls. A window made through CreateEx is caught by a
 * thread hook while it is being created: CreationHook names the waiting object, OnHook hands it
 * the new handle, and TakeMessages registers it and replaces the window procedure. SubclassWindow
 * takes a window that already exists by the same last step. The state they share is the window map
 * and, for each thread, t_waiting. The handle in an object and its entry in the map have to change
 * together, which Attach and Detach see to.
 */
#include "platform/mfc/Wnd.h"

#include <mutex>
#include <set>
#include <utility>

#include "platform/mfc/App.h"
#include "platform/mfc/CreationHook.h"
#include "platform/mfc/Frame.h"
#include "platform/mfc/Menu.h"
#include "platform/mfc/WindowMap.h"
#include "platform/system/Thread.h"

IMPLEMENT_DYNCREATE(CWnd, CCmdTarget)

const CWnd CWnd::wndTop(HWND_TOP), CWnd::wndBottom(HWND_BOTTOM), CWnd::wndTopMost(HWND_TOPMOST),
    CWnd::wndNoTopMost(HWND_NOTOPMOST);

CWnd::~CWnd() {
    if (m_hWnd && window_map::Find(m_hWnd) == this)
        CWnd::DestroyWindow();
}

// --- Objects and windows ---------------------------------------------------------------------------------------------

CWnd* CWnd::FromHandle(HWND window) {
    if (!window)
        return nullptr;
    CWnd* object = window_map::Find(window);
    return object ? object : window_map::StandIn(window);
}

CWnd* CWnd::FromHandlePermanent(HWND window) {
    return window ? window_map::Find(window) : nullptr;
}

BOOL CWnd::Attach(HWND window) {
    // One object for a window and one window for an object: a second Attach on either side is
    // refused.
    if (!window || m_hWnd || window_map::Find(window))
        return FALSE;
    // Add takes its key from m_hWnd, so this comes first.
    m_hWnd = window;
    window_map::Add(this);
    return TRUE;
}

HWND CWnd::Detach() {
    // Remove looks the entry up by m_hWnd, so the handle is cleared only afterwards. The window
    // procedure stays as it is; UnsubclassWindow is the one that puts it back.
    const HWND window = m_hWnd;
    if (window)
        window_map::Remove(this);
    m_hWnd = nullptr;
    return window;
}

// The result of Attach is not looked at, so the caller has to see to it that the object has no
// window and the window no object. PreSubclassWindow runs with m_hWnd set but with the old
// procedure still in place.
void CWnd::TakeMessages(HWND window) {
    Attach(window);
    PreSubclassWindow();
    m_pfnSuper =
        reinterpret_cast<WNDPROC>(::SetWindowLong(window, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(&CWnd::ObjectProc)));
}

BOOL CWnd::SubclassWindow(HWND window) {
    if (!IsWindow(window) || m_hWnd || window_map::Find(window))
        return FALSE;
    TakeMessages(window);
    return TRUE;
}

BOOL CWnd::SubclassDlgItem(UINT id, CWnd* parent) {
    // A missing control gives a null handle, which SubclassWindow refuses.
    return SubclassWindow(::GetDlgItem(parent->m_hWnd, static_cast<int>(id)));
}

// The old procedure goes back while m_hWnd still names the window, as Detach clears it. The window
// lives on and belongs to the caller.
HWND CWnd::UnsubclassWindow() {
    ::SetWindowLong(m_hWnd, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(m_pfnSuper));
    m_pfnSuper = nullptr;
    return Detach();
}

// --- Creation --------------------------------------------------------------------------------------------------------

static thread_local CWnd* t_waiting = nullptr;

// Creations can nest, as when a handler makes child windows, so the object that waited before is
// kept and comes back at the end. The hook is installed at the first creation in each thread and
// stays for the later ones.
CreationHook::CreationHook(CWnd* object) : m_object(object), m_before(std::exchange(t_waiting, object)) {
    thread_local const HHOOK hook = SetWindowsHookEx(WH_CBT, OnHook, nullptr, GetCurrentThreadId());
    (void)hook;
    object->m_isCreating = TRUE;
}

// Writes to the object, so it must still exist when the creation is over, even when that failed.
// Restoring t_waiting also drops an object whose window never reached the hook.
CreationHook::~CreationHook() {
    t_waiting = m_before;
    m_object->m_isCreating = FALSE;
}

LRESULT CreationHook::OnHook(int code, WPARAM wParam, LPARAM lParam) {
    // The hook runs before the window gets WM_NCCREATE. The waiting object is cleared before it
    // takes the window, or further windows made during the creation would go to it too.
    if (code == HCBT_CREATEWND && t_waiting)
        std::exchange(t_waiting, nullptr)->TakeMessages(reinterpret_cast<HWND>(wParam));
    return CallNextHookEx(nullptr, code, wParam, lParam);
}

// A class that is already known counts as success and keeps the settings it was first registered
// with.
BOOL AfxRegisterClass(WNDCLASS* windowClass) {
    WNDCLASS known;
    return GetClassInfo(windowClass->hInstance, windowClass->lpszClassName, &known) || RegisterClass(windowClass);
}

LPCSTR AfxRegisterWndClass(UINT style, HCURSOR cursor, HBRUSH background, HICON icon) {
    static std::mutex lock;
    static std::set<std::string> names;

    CString name;
    // Equal arguments give equal names and so share one class. The style CS_HREDRAW | CS_VREDRAW,
    // which is 3, gives a name that starts with "Afx:3:".
    name.Format("Afx:%x:%p:%p:%p", style, static_cast<void*>(cursor), static_cast<void*>(background),
                static_cast<void*>(icon));
    std::lock_guard guard(lock);
    // Entries of a set do not move and this one lasts as long as the program, so callers may keep
    // the pointer. After a failed registration the name stays in the set, and the next call tries
    // to register it again.
    const char* kept = names.insert(name.Str()).first->c_str();
    WNDCLASS windowClass{style, ::DefWindowProc, 0, 0, nullptr, icon, cursor, background, nullptr, kept};
    return AfxRegisterClass(&windowClass) ? kept : nullptr;
}

BOOL CWnd::PreCreateWindow(CREATESTRUCT& create) {
    // Without a class name the window gets a general class, registered on first need. FALSE makes
    // CreateEx give up before a window exists.
    if (!create.lpszClass) {
        WNDCLASS plain{CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW, ::DefWindowProc, 0,       0,       nullptr, nullptr,
                       LoadCursor(nullptr, IDC_ARROW),       nullptr,         nullptr, "AfxWnd"};
        if (!AfxRegisterClass(&plain))
            return FALSE;
        create.lpszClass = "AfxWnd";
    }
    return TRUE;
}

BOOL CWnd::Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent, UINT id,
                  CCreateContext* context) {
    return CreateEx(0, className, text, style | WS_CHILD, rect, parent, id, context);
}

BOOL CWnd::CreateEx(DWORD exStyle, LPCSTR className, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent, UINT id,
                    LPVOID param) {
    // Turns the edges into a size: 10, 10, 110, 60 becomes a window of 100 by 50 at 10, 10. The
    // number of a child travels in the menu argument.
    return CreateEx(exStyle, className, text, style, rect.left, rect.top, rect.right - rect.left,
                    rect.bottom - rect.top, parent ? parent->m_hWnd : nullptr,
                    reinterpret_cast<HMENU>(static_cast<UINT_PTR>(id)), param);
}

BOOL CWnd::CreateEx(DWORD exStyle, LPCSTR className, LPCSTR text, DWORD style, int x, int y, int width, int height,
                    HWND parent, HMENU menuOrId, LPVOID param) {
    // CREATESTRUCT lists its fields in the opposite order to the arguments: height before width
    // and y before x.
    CREATESTRUCT create{param, nullptr,   menuOrId, parent, height, width, y, x, static_cast<LONG>(style),
                        text,  className, exStyle};
    if (m_hWnd || !PreCreateWindow(create))
        return FALSE;
    CreationHook hook(this);
    const HWND window = ::CreateWindowEx(create.dwExStyle, create.lpszClass, create.lpszName,
                                         static_cast<DWORD>(create.style), create.x, create.y, create.cx, create.cy,
                                         create.hwndParent, create.hMenu, create.hInstance, create.lpCreateParams);
    // Success means that the object still holds the very window that was made, not just that there
    // is one.
    return window && m_hWnd == window;
}

BOOL CWnd::DestroyWindow() {
    const HWND window = m_hWnd;
    if (!window)
        return FALSE;
    // The object may delete itself while its window ends. Afterwards its address is therefore only
    // compared with the map entry, and its members are touched only if that entry is still there.
    const bool isOwn = window_map::Find(window) == this;
    const BOOL destroyed = ::DestroyWindow(window);
    // An object that was only attached hears nothing of the end.
    if (isOwn && window_map::Find(window) == this)
        Detach();
    return destroyed;
}

// --- Style, text, font -----------------------------------------------------------------------------------------------

static BOOL ChangeStyle(HWND window, int which, DWORD remove, DWORD add, UINT flags) {
    const auto style = static_cast<DWORD>(::GetWindowLong(window, which));
    // A bit in both remove and add ends up set. When nothing changes, nothing is written and the
    // flags have no effect either.
    const DWORD changed = (style & ~remove) | add;
    if (changed == style)
        return FALSE;
    ::SetWindowLong(window, which, static_cast<LONG_PTR>(changed));
    if (flags)
        ::SetWindowPos(window, nullptr, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | flags);
    return TRUE;
}

BOOL CWnd::ModifyStyle(DWORD remove, DWORD add, UINT flags) {
    return ChangeStyle(m_hWnd, GWL_STYLE, remove, add, flags);
}
BOOL CWnd::ModifyStyleEx(DWORD remove, DWORD add, UINT flags) {
    return ChangeStyle(m_hWnd, GWL_EXSTYLE, remove, add, flags);
}

void CWnd::GetWindowText(CString& text) const {
    // One more than the length for the closing zero. The length may be reported too high, so the
    // buffer is then cut to the count really copied.
    std::string buffer(static_cast<size_t>(GetWindowTextLength()) + 1, '\0');
    buffer.resize(static_cast<size_t>(::GetWindowText(m_hWnd, buffer.data(), static_cast<int>(buffer.size()))));
    text = buffer;
}

int CWnd::GetDlgItemText(int id, CString& text) const {
    // Emptied first, so that a missing control gives an empty text and 0.
    text.Empty();
    if (const CWnd* item = GetDlgItem(id))
        item->GetWindowText(text);
    return text.GetLength();
}

void CWnd::SetFont(CFont* font, BOOL redraw) {
    SendMessage(WM_SETFONT, reinterpret_cast<WPARAM>(font ? font->m_hObject : nullptr), redraw);
}
CFont* CWnd::GetFont() const {
    return CFont::FromHandle(reinterpret_cast<HFONT>(SendMessage(WM_GETFONT)));
}
HICON CWnd::SetIcon(HICON icon, BOOL big) {
    return reinterpret_cast<HICON>(SendMessage(WM_SETICON, big, reinterpret_cast<LPARAM>(icon)));
}
HICON CWnd::GetIcon(BOOL big) const {
    return reinterpret_cast<HICON>(SendMessage(WM_GETICON, big));
}

// --- Family ----------------------------------------------------------------------------------------------------------

static HWND ParentOrOwner(HWND window) {
    // GetParent names an owner only for pop-ups, so for windows that are no children the owner is
    // asked for directly.
    return ::GetWindowLong(window, GWL_STYLE) & WS_CHILD ? ::GetParent(window) : ::GetWindow(window, GW_OWNER);
}

CWnd* CWnd::GetOwner() const {
    return m_hWndOwner ? FromHandle(m_hWndOwner) : GetParent();
}
CWnd* CWnd::GetParentOwner() const {
    return FromHandle(ParentOrOwner(m_hWnd));
}

CWnd* CWnd::GetTopLevelParent() const {
    // Climbs through parents and owners alike: from a button to its dialog, and on to the window
    // that owns the dialog.
    HWND top = m_hWnd;
    while (const HWND next = ParentOrOwner(top))
        top = next;
    return FromHandle(top);
}

CWnd* CWnd::GetTopLevelOwner() const {
    // Follows owners only, so a child window, which has none, is its own answer.
    HWND top = m_hWnd;
    while (const HWND next = ::GetWindow(top, GW_OWNER))
        top = next;
    return FromHandle(top);
}

CFrameWnd* CWnd::GetParentFrame() const {
    for (HWND parent = ::GetParent(m_hWnd); parent; parent = ::GetParent(parent)) {
        if (auto* frame = DYNAMIC_DOWNCAST(CFrameWnd, FromHandlePermanent(parent)))
            return frame;
    }
    return nullptr;
}

CFrameWnd* CWnd::GetTopLevelFrame() const {
    // Starts with this window if it is a frame itself, and goes on to the outermost one. Null if
    // there is no frame.
    CFrameWnd* frame = DYNAMIC_DOWNCAST(CFrameWnd, this);
    if (!frame)
        frame = GetParentFrame();
    while (frame) {
        CFrameWnd* above = frame->GetParentFrame();
        if (!above)
            break;
        frame = above;
    }
    return frame;
}

CWnd* CWnd::GetDescendantWindow(int id, BOOL onlyWithObject) const {
    for (HWND child = ::GetTopWindow(m_hWnd); child; child = ::GetWindow(child, GW_HWNDNEXT)) {
        // A child is tested before its own children, and these before its next sibling; the first
        // hit in that order wins when a number occurs twice.
        if (::GetDlgCtrlID(child) == id && (!onlyWithObject || FromHandlePermanent(child)))
            return FromHandle(child);
        if (CWnd* below = FromHandle(child)->GetDescendantWindow(id, onlyWithObject))
            return below;
    }
    return nullptr;
}

void CWnd::SendMessageToDescendants(UINT message, WPARAM wParam, LPARAM lParam, BOOL deep) {
    for (HWND child = ::GetTopWindow(m_hWnd); child;) {
        // Read before the message is sent, since the child may destroy itself while handling it.
        const HWND next = ::GetWindow(child, GW_HWNDNEXT);
        ::SendMessage(child, message, wParam, lParam);
        if (deep && IsWindow(child))
            FromHandle(child)->SendMessageToDescendants(message, wParam, lParam, TRUE);
        child = next;
    }
}

// --- Place -----------------------------------------------------------------------------------------------------------

void CWnd::CenterWindow(CWnd* over) {
    const bool isChild = (GetStyle() & WS_CHILD) != 0;
    HWND center = over ? over->m_hWnd : isChild ? ::GetParent(m_hWnd) : ::GetWindow(m_hWnd, GW_OWNER);
    // An owner that is hidden or minimized is no use as a center, so the work area of the monitor
    // takes its place.
    if (!isChild && center && (!::IsWindowVisible(center) || ::IsIconic(center)))
        center = nullptr;

    CRect rect, area, limits;
    GetWindowRect(&rect);
    // A child is placed in the client coordinates of its parent, any other window in screen
    // coordinates.
    if (isChild) {
        ::GetClientRect(::GetParent(m_hWnd), &limits);
        ::GetClientRect(center, &area);
        ::MapWindowPoints(center, ::GetParent(m_hWnd), reinterpret_cast<POINT*>(&area), 2);
    } else {
        MONITORINFO monitor{sizeof(MONITORINFO), {}, {}, 0};
        GetMonitorInfo(MonitorFromWindow(center ? center : m_hWnd, MONITOR_DEFAULTTONEAREST), &monitor);
        limits = monitor.rcWork;
        area = limits;
        if (center)
            ::GetWindowRect(center, &area);
    }
    CSize size = rect.Size();
    if (!isChild && GetStyle() & WS_THICKFRAME)
        size = {min(size.cx, limits.Width()), min(size.cy, limits.Height())};
    // Centered first, then pushed back into the limits. An area of 100 to 500 and a width of 200
    // give 200. With limits of 0 to 1000 and a width of 1200 the outer max gives 0, so the left
    // and top edges stay in view.
    const int x = max<int>(limits.left, min<int>((area.left + area.right - size.cx) / 2, limits.right - size.cx));
    const int y = max<int>(limits.top, min<int>((area.top + area.bottom - size.cy) / 2, limits.bottom - size.cy));
    SetWindowPos(nullptr, x, y, size.cx, size.cy, SWP_NOZORDER | SWP_NOACTIVATE);
}

// Grows the client rect by the borders and caption of the present styles; a menu bar is not
// counted.
void CWnd::CalcWindowRect(RECT* clientRect, UINT) {
    AdjustWindowRectEx(clientRect, GetStyle(), FALSE, GetExStyle());
}

BOOL CWnd::GetWindowPlacement(WINDOWPLACEMENT* placement) const {
    placement->length = sizeof(WINDOWPLACEMENT);
    return ::GetWindowPlacement(m_hWnd, placement);
}

// --- Menus, scroll bars, controls ------------------------------------------------------------------------------------

CMenu* CWnd::GetMenu() const {
    return CMenu::FromHandle(::GetMenu(m_hWnd));
}
BOOL CWnd::SetMenu(CMenu* menu) {
    return ::SetMenu(m_hWnd, menu ? menu->m_hMenu : nullptr);
}
CMenu* CWnd::GetSystemMenu(BOOL revert) const {
    return CMenu::FromHandle(::GetSystemMenu(m_hWnd, revert));
}

BOOL CWnd::GetScrollInfo(int bar, SCROLLINFO* info, UINT mask) {
    info->cbSize = sizeof(SCROLLINFO);
    info->fMask = mask;
    return ::GetScrollInfo(m_hWnd, bar, info);
}

// The caller chooses the fields through fMask. The system call returns a position, where 0 is no
// failure, so its result is not passed on.
BOOL CWnd::SetScrollInfo(int bar, SCROLLINFO* info, BOOL redraw) {
    info->cbSize = sizeof(SCROLLINFO);
    ::SetScrollInfo(m_hWnd, bar, info, redraw);
    return TRUE;
}

int CWnd::GetScrollLimit(int bar) {
    SCROLLINFO info{};
    if (!GetScrollInfo(bar, &info, SIF_PAGE | SIF_RANGE))
        return 0;
    // A range of 0 to 99 with a page of 10 ends at 90. Without a page size the limit is nMax
    // itself.
    return info.nMax - max(static_cast<int>(info.nPage) - 1, 0);
}

int CWnd::GetCheckedRadioButton(int first, int last) const {
    // The numbers of the group have to follow one another without a gap.
    for (int id = first; id <= last; id++) {
        if (IsDlgButtonChecked(id))
            return id;
    }
    return 0;
}

CWnd* CWnd::GetNextDlgTabItem(CWnd* control, BOOL previous) const {
    return FromHandle(::GetNextDlgTabItem(m_hWnd, control ? control->m_hWnd : nullptr, previous));
}
CWnd* CWnd::GetNextDlgGroupItem(CWnd* control, BOOL previous) const {
    return FromHandle(::GetNextDlgGroupItem(m_hWnd, control ? control->m_hWnd : nullptr, previous));
}
