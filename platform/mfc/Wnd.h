/*
 * Declares CWnd, which wraps a window handle in an object, and two helpers that register window
 * classes. A good part of the methods are thin calls to the system with m_hWnd, and handles that
 * come back are turned into objects by FromHandle. An object starts without a window and gets one
 * through creation, SubclassWindow or Attach; only the first two also route the messages of the
 * window to it. The virtual methods and the message handlers are the places where a derived class
 * steps in, and the handlers here fall back to the default handling.
 */
#pragma once

#include "platform/mfc/Command.h"
#include "platform/mfc/Dc.h"
#include "platform/text/CString.h"
#include "platform/user/User.h"

// Used here only by pointer, so names are enough. Code that works with one of these types has to
// include its header itself.
class CDataExchange;
class CFrameWnd;
class CMenu;
class CScrollBar;
struct CCreateContext;
struct TOOLINFO;

// A window as an object. An object owns its window: it is destroyed with it. Those that FromHandle makes only point
// to a window that has no object; they have the class of its control (CButton for "Button"), belong to the library
// and are good as long as the window.
class CWnd : public CCmdTarget {
    // Needs the default constructor. The type information is also what lets GetParentFrame pick
    // the frames out of the chain of parents.
    DECLARE_DYNCREATE(CWnd)

public:
    CWnd() = default;
    ~CWnd() override;
    // A copy would be a second object for the same window, while the map holds only one for each.
    CWnd(const CWnd&) = delete;
    CWnd& operator=(const CWnd&) = delete;

    // Set directly, it bypasses the window map: Find would not know the object and the destructor
    // would leave the window alone. Attach and Detach keep both in step.
    HWND m_hWnd = nullptr;

    HWND GetSafeHwnd() const { return m_hWnd; }
    // Lets an object be passed where the system wants a handle. A pointer to an object does not
    // convert.
    operator HWND() const { return m_hWnd; }
    // Compares windows, not objects: two objects without a window are equal as well.
    bool operator==(const CWnd& other) const { return m_hWnd == other.m_hWnd; }
    static CWnd* FromHandle(HWND window);
    static CWnd* FromHandlePermanent(HWND window);  // null when the window has no object of its own
    // FALSE if the handle is null, this object already has a window or the window already has an
    // object.
    BOOL Attach(HWND window);                       // without taking its messages
    HWND Detach();

    // Creation. PreCreateWindow sees and changes everything first; PreSubclassWindow runs before the first message.
    // An object whose window could not be made stays its creator's, also when it deletes itself otherwise.
    virtual BOOL Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent, UINT id,
                        CCreateContext* context = nullptr);
    // Both other ways of creation end here. It is not virtual, so an override of the form with a
    // rect is not asked when this one is called directly.
    BOOL CreateEx(DWORD exStyle, LPCSTR className, LPCSTR text, DWORD style, int x, int y, int width, int height,
                  HWND parent, HMENU menuOrId, LPVOID param = nullptr);
    // Create comes through here after adding WS_CHILD, and its context goes along as param, which
    // a handler finds in lpCreateParams.
    virtual BOOL CreateEx(DWORD exStyle, LPCSTR className, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent,
                          UINT id, LPVOID param = nullptr);
    // An object that deletes itself in PostNcDestroy is gone when this returns, so the caller must
    // not touch it any more.
    virtual BOOL DestroyWindow();
    // Puts this object under a window that exists, until it ends or is let go.
    BOOL SubclassWindow(HWND window);
    // The parent must not be null. FALSE if it has no control with this number.
    BOOL SubclassDlgItem(UINT id, CWnd* parent);
    // Belongs to SubclassWindow: puts the earlier procedure back and returns the handle, with the
    // window still alive.
    HWND UnsubclassWindow();

    // Style, text, font
    DWORD GetStyle() const { return static_cast<DWORD>(::GetWindowLong(m_hWnd, GWL_STYLE)); }
    DWORD GetExStyle() const { return static_cast<DWORD>(::GetWindowLong(m_hWnd, GWL_EXSTYLE)); }
    // With flags the frame is computed anew by SetWindowPos.
    BOOL ModifyStyle(DWORD remove, DWORD add, UINT flags = 0);
    // TRUE only if the style really changed. Some extended styles show only with SWP_FRAMECHANGED
    // in flags.
    BOOL ModifyStyleEx(DWORD remove, DWORD add, UINT flags = 0);
    void SetWindowText(LPCSTR text) { ::SetWindowText(m_hWnd, text); }
    // The size counts the closing zero, so a text that is too long is cut to size - 1 characters.
    int GetWindowText(LPSTR text, int size) const { return ::GetWindowText(m_hWnd, text, size); }
    void GetWindowText(CString& text) const;
    // Without the closing zero, and sometimes more than the text really has, so it serves to size
    // a buffer rather than to count.
    int GetWindowTextLength() const { return ::GetWindowTextLength(m_hWnd); }
    // The window does not take over the font, which has to exist for as long as the window uses
    // it. Null goes back to the system font.
    void SetFont(CFont* font, BOOL redraw = TRUE);
    CFont* GetFont() const;
    // Returns the icon that was set before, which the window does not destroy.
    HICON SetIcon(HICON icon, BOOL big);
    HICON GetIcon(BOOL big) const;
    int GetDlgCtrlID() const { return ::GetDlgCtrlID(m_hWnd); }
    // Returns the former number.
    int SetDlgCtrlID(int id) { return static_cast<int>(::SetWindowLong(m_hWnd, GWL_ID, id)); }

    // Family
    CWnd* GetParent() const { return FromHandle(::GetParent(m_hWnd)); }
    // Returns the former parent. The system does not change WS_CHILD along with it, so a window
    // that becomes a child or stops being one needs ModifyStyle too.
    CWnd* SetParent(CWnd* parent) { return FromHandle(::SetParent(m_hWnd, parent ? parent->m_hWnd : nullptr)); }
    CWnd* GetOwner() const;  // who gets the notices: the one set, else the parent
    // Known to this object only: the owner that the system keeps does not change, and
    // GetTopLevelOwner does not see this one. Null makes GetOwner answer with the parent again.
    void SetOwner(CWnd* owner) { m_hWndOwner = owner ? owner->m_hWnd : nullptr; }
    CFrameWnd* GetParentFrame() const;
    CFrameWnd* GetTopLevelFrame() const;
    CWnd* GetTopLevelParent() const;
    CWnd* GetTopLevelOwner() const;
    CWnd* GetParentOwner() const;
    // Answers with this window itself if it has no pop-up that was active.
    CWnd* GetLastActivePopup() const { return FromHandle(::GetLastActivePopup(m_hWnd)); }
    // The first child in the order of display, not a top-level window.
    CWnd* GetTopWindow() const { return FromHandle(::GetTopWindow(m_hWnd)); }
    CWnd* GetWindow(UINT relation) const { return FromHandle(::GetWindow(m_hWnd, relation)); }
    CWnd* GetNextWindow(UINT relation = GW_HWNDNEXT) const { return GetWindow(relation); }
    // Counts children at any depth, but not the window itself. Null gives FALSE.
    BOOL IsChild(const CWnd* window) const { return window && ::IsChild(m_hWnd, window->m_hWnd); }
    CWnd* GetDescendantWindow(int id, BOOL onlyWithObject = FALSE) const;
    void SendMessageToDescendants(UINT message, WPARAM wParam = 0, LPARAM lParam = 0, BOOL deep = TRUE);
    // Takes client coordinates and looks at direct children only. A point on no child gives this
    // window, one outside it gives null.
    CWnd* ChildWindowFromPoint(POINT point) const { return FromHandle(::ChildWindowFromPoint(m_hWnd, point)); }
    CWnd* ChildWindowFromPoint(POINT point, UINT flags) const {
        return FromHandle(::ChildWindowFromPointEx(m_hWnd, point, flags));
    }
    // Takes screen coordinates, unlike ChildWindowFromPoint.
    static CWnd* WindowFromPoint(POINT screenPoint) { return FromHandle(::WindowFromPoint(screenPoint)); }
    static CWnd* FindWindow(LPCSTR className, LPCSTR text) { return FromHandle(::FindWindow(className, text)); }
    static CWnd* GetDesktopWindow() { return FromHandle(::GetDesktopWindow()); }

    // Place, order, state
    void MoveWindow(int x, int y, int width, int height, BOOL repaint = TRUE) {
        ::MoveWindow(m_hWnd, x, y, width, height, repaint);
    }
    // Takes edges, not a size: 10, 10, 110, 60 makes a window of 100 by 50.
    void MoveWindow(const RECT* rect, BOOL repaint = TRUE) {
        MoveWindow(rect->left, rect->top, rect->right - rect->left, rect->bottom - rect->top, repaint);
    }
    // Null for `after` means the top of the order, the same as wndTop. To keep the order, pass
    // SWP_NOZORDER.
    BOOL SetWindowPos(const CWnd* after, int x, int y, int width, int height, UINT flags) {
        return ::SetWindowPos(m_hWnd, after ? after->m_hWnd : nullptr, x, y, width, height, flags);
    }
    // Not windows: their handles are the special values that SetWindowPos takes for a place in the
    // order. They are good only as its first argument.
    static const CWnd wndTop, wndBottom, wndTopMost, wndNoTopMost;
    void BringWindowToTop() { ::BringWindowToTop(m_hWnd); }
    void GetWindowRect(RECT* rect) const { ::GetWindowRect(m_hWnd, rect); }
    void GetClientRect(RECT* rect) const { ::GetClientRect(m_hWnd, rect); }
    void ClientToScreen(POINT* point) const { ::ClientToScreen(m_hWnd, point); }
    // A RECT is laid out as two points, and with a count of 2 the system converts them as one
    // rectangle, so left stays below right in mirrored windows too.
    void ClientToScreen(RECT* rect) const { ::MapWindowPoints(m_hWnd, nullptr, reinterpret_cast<POINT*>(rect), 2); }
    void ScreenToClient(POINT* point) const { ::ScreenToClient(m_hWnd, point); }
    void ScreenToClient(RECT* rect) const { ::MapWindowPoints(nullptr, m_hWnd, reinterpret_cast<POINT*>(rect), 2); }
    // Null for `to` means the screen.
    void MapWindowPoints(CWnd* to, POINT* points, UINT count) const {
        ::MapWindowPoints(m_hWnd, to ? to->m_hWnd : nullptr, points, count);
    }
    void MapWindowPoints(CWnd* to, RECT* rect) const { MapWindowPoints(to, reinterpret_cast<POINT*>(rect), 2); }
    void CenterWindow(CWnd* over = nullptr);  // null: over the owner, else the screen
    // Goes from the client area to the whole window. The version here ignores adjustType.
    virtual void CalcWindowRect(RECT* clientRect, UINT adjustType = 0);
    BOOL GetWindowPlacement(WINDOWPLACEMENT* placement) const;
    // The caller has to fill in length, which GetWindowPlacement does by itself.
    BOOL SetWindowPlacement(const WINDOWPLACEMENT* placement) { return ::SetWindowPlacement(m_hWnd, placement); }
    // After success the region belongs to the system: the caller must neither change nor delete
    // it.
    int SetWindowRgn(HRGN region, BOOL redraw) { return ::SetWindowRgn(m_hWnd, region, redraw); }
    // Works only on a window with WS_EX_LAYERED.
    BOOL SetLayeredWindowAttributes(COLORREF key, BYTE alpha, DWORD flags) {
        return ::SetLayeredWindowAttributes(m_hWnd, key, alpha, flags);
    }
    // The result tells whether the window was visible before, not whether the call worked. Without
    // a window nothing happens.
    BOOL ShowWindow(int command) { return m_hWnd ? ::ShowWindow(m_hWnd, command) : FALSE; }
    BOOL IsWindowVisible() const { return ::IsWindowVisible(m_hWnd); }
    BOOL IsWindowEnabled() const { return ::IsWindowEnabled(m_hWnd); }
    // Nonzero means that the window was disabled before.
    BOOL EnableWindow(BOOL enable = TRUE) { return ::EnableWindow(m_hWnd, enable); }
    BOOL IsIconic() const { return ::IsIconic(m_hWnd); }
    BOOL IsZoomed() const { return ::IsZoomed(m_hWnd); }
    BOOL FlashWindow(BOOL invert) { return ::FlashWindow(m_hWnd, invert); }

    // Painting
    CDC* BeginPaint(PAINTSTRUCT* paint) { return CDC::FromHandle(::BeginPaint(m_hWnd, paint)); }
    // Has to follow every BeginPaint, with the same structure; the context is no longer good
    // afterwards.
    void EndPaint(PAINTSTRUCT* paint) { ::EndPaint(m_hWnd, paint); }
    // Has to be given back with ReleaseDC, and so does the one from GetWindowDC, which covers the
    // frame as well.
    CDC* GetDC() { return CDC::FromHandle(::GetDC(m_hWnd)); }
    CDC* GetWindowDC() { return CDC::FromHandle(::GetWindowDC(m_hWnd)); }
    int ReleaseDC(CDC* dc) { return ::ReleaseDC(m_hWnd, dc->m_hDC); }
    void Invalidate(BOOL erase = TRUE) { ::InvalidateRect(m_hWnd, nullptr, erase); }
    void InvalidateRect(const RECT* rect, BOOL erase = TRUE) { ::InvalidateRect(m_hWnd, rect, erase); }
    void InvalidateRgn(CRgn* region, BOOL erase = TRUE) {
        ::InvalidateRgn(m_hWnd, region ? static_cast<HRGN>(*region) : nullptr, erase);
    }
    // Takes the area out of the pending paint; null stands for the whole client area.
    void ValidateRect(const RECT* rect) { ::ValidateRect(m_hWnd, rect); }
    void UpdateWindow() { ::UpdateWindow(m_hWnd); }
    // With the default flags the window is painted before this returns. Null for both rect and
    // region means the whole client area.
    BOOL RedrawWindow(const RECT* rect = nullptr, CRgn* region = nullptr,
                      UINT flags = RDW_INVALIDATE | RDW_UPDATENOW | RDW_ERASE) {
        return ::RedrawWindow(m_hWnd, rect, region ? static_cast<HRGN>(*region) : nullptr, flags);
    }
    // To be asked before BeginPaint, which clears the update area.
    BOOL GetUpdateRect(RECT* rect, BOOL erase = FALSE) { return ::GetUpdateRect(m_hWnd, rect, erase); }
    // The region must already exist, since the system only fills it.
    int GetUpdateRgn(CRgn* region, BOOL erase = FALSE) { return ::GetUpdateRgn(m_hWnd, *region, erase); }
    // Turning it on again paints nothing by itself: call Invalidate afterwards to show what
    // changed meanwhile.
    void SetRedraw(BOOL redraw = TRUE) { ::SendMessage(m_hWnd, WM_SETREDRAW, redraw, 0); }
    // Only one window in the system can be locked at a time, so this fails while another one is.
    BOOL LockWindowUpdate() { return ::LockWindowUpdate(m_hWnd); }
    // Null lifts the lock whichever window holds it.
    void UnlockWindowUpdate() { ::LockWindowUpdate(nullptr); }

    // Messages and timers
    LRESULT SendMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return ::SendMessage(m_hWnd, message, wParam, lParam);
    }
    // Returns before the message is handled, so whatever lParam points to must live until then.
    BOOL PostMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return ::PostMessage(m_hWnd, message, wParam, lParam);
    }
    // Without a procedure the ticks arrive in OnTimer. An id that is already running in this
    // window is replaced.
    UINT_PTR SetTimer(UINT_PTR id, UINT milliseconds, TIMERPROC procedure = nullptr) {
        return ::SetTimer(m_hWnd, id, milliseconds, procedure);
    }
    BOOL KillTimer(UINT_PTR id) { return ::KillTimer(m_hWnd, id); }
    // Runs its own message loop, so handlers of this program can run before it returns. The result
    // is the button that was chosen.
    int MessageBox(LPCSTR text, LPCSTR caption = nullptr, UINT type = MB_OK) {
        return ::MessageBox(m_hWnd, text, caption, type);
    }

    // Input
    CWnd* SetFocus() { return FromHandle(::SetFocus(m_hWnd)); }
    // Sees only the windows of the calling thread; null if none of them has the focus.
    static CWnd* GetFocus() { return FromHandle(::GetFocus()); }
    // Returns the window that had the capture before, not this one.
    CWnd* SetCapture() { return FromHandle(::SetCapture(m_hWnd)); }
    static CWnd* GetCapture() { return FromHandle(::GetCapture()); }
    CWnd* SetActiveWindow() { return FromHandle(::SetActiveWindow(m_hWnd)); }
    static CWnd* GetActiveWindow() { return FromHandle(::GetActiveWindow()); }
    BOOL SetForegroundWindow() { return ::SetForegroundWindow(m_hWnd); }
    static CWnd* GetForegroundWindow() { return FromHandle(::GetForegroundWindow()); }
    // The new caret is hidden until ShowCaret. There is one for each message queue, so it is
    // usually made when the focus comes and given up when it goes.
    void CreateSolidCaret(int width, int height) { ::CreateCaret(m_hWnd, nullptr, width, height); }
    void ShowCaret() { ::ShowCaret(m_hWnd); }
    // Calls add up: after two of them it takes two of ShowCaret.
    void HideCaret() { ::HideCaret(m_hWnd); }
    static void SetCaretPos(POINT point) { ::SetCaretPos(point.x, point.y); }
    // The clipboard stays closed to other windows until CloseClipboard is called.
    BOOL OpenClipboard() { return ::OpenClipboard(m_hWnd); }

    // Menus
    CMenu* GetMenu() const;
    // Null takes the menu away. The former menu is not destroyed.
    BOOL SetMenu(CMenu* menu);
    // TRUE puts the standard system menu back, and then there is no menu to return.
    CMenu* GetSystemMenu(BOOL revert) const;
    // Needed after a change to the menu bar of a window that is already shown.
    void DrawMenuBar() { ::DrawMenuBar(m_hWnd); }

    // Standard scroll bars
    int GetScrollPos(int bar) const { return ::GetScrollPos(m_hWnd, bar); }
    // Moves only the thumb and returns the former position; scrolling the content is up to the
    // caller.
    int SetScrollPos(int bar, int position, BOOL redraw = TRUE) {
        return ::SetScrollPos(m_hWnd, bar, position, redraw);
    }
    void GetScrollRange(int bar, int* minimum, int* maximum) const { ::GetScrollRange(m_hWnd, bar, minimum, maximum); }
    void SetScrollRange(int bar, int minimum, int maximum, BOOL redraw = TRUE) {
        ::SetScrollRange(m_hWnd, bar, minimum, maximum, redraw);
    }
    // Fills in cbSize and fMask by itself, so the structure may come in empty.
    BOOL GetScrollInfo(int bar, SCROLLINFO* info, UINT mask = SIF_ALL);
    BOOL SetScrollInfo(int bar, SCROLLINFO* info, BOOL redraw = TRUE);
    // With a page size this lies below the maximum by page - 1.
    int GetScrollLimit(int bar);  // the last position that can be reached
    void ShowScrollBar(UINT bar, BOOL show = TRUE) { ::ShowScrollBar(m_hWnd, static_cast<int>(bar), show); }
    BOOL EnableScrollBar(int bar, UINT arrows = ESB_ENABLE_BOTH) { return ::EnableScrollBar(m_hWnd, bar, arrows); }
    // Without a scroll rect the child windows move along. The uncovered part is invalidated, not
    // painted at once.
    void ScrollWindow(int dx, int dy, const RECT* scroll = nullptr, const RECT* clip = nullptr) {
        ::ScrollWindow(m_hWnd, dx, dy, scroll, clip);
    }

    // Controls by their number
    CWnd* GetDlgItem(int id) const { return FromHandle(::GetDlgItem(m_hWnd, id)); }
    void GetDlgItem(int id, HWND* window) const { *window = ::GetDlgItem(m_hWnd, id); }
    void SetDlgItemText(int id, LPCSTR text) { ::SetDlgItemText(m_hWnd, id, text); }
    int GetDlgItemText(int id, CString& text) const;
    int GetDlgItemText(int id, LPSTR text, int size) const {
        return static_cast<int>(::GetDlgItemText(m_hWnd, id, text, size));
    }
    void SetDlgItemInt(int id, UINT value, BOOL isSigned = TRUE) { ::SetDlgItemInt(m_hWnd, id, value, isSigned); }
    // A 0 may be the number or a failure; only translated tells them apart.
    UINT GetDlgItemInt(int id, BOOL* translated = nullptr, BOOL isSigned = TRUE) const {
        return ::GetDlgItemInt(m_hWnd, id, translated, isSigned);
    }
    LRESULT SendDlgItemMessage(int id, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
        return ::SendDlgItemMessage(m_hWnd, id, message, wParam, lParam);
    }
    void CheckDlgButton(int id, UINT check) { ::CheckDlgButton(m_hWnd, id, check); }
    // Besides 0 and 1 there is 2, for a button with three states that is undetermined.
    UINT IsDlgButtonChecked(int id) const { return ::IsDlgButtonChecked(m_hWnd, id); }
    // Clears every button from first to last except check, so the numbers of a group have to be
    // consecutive.
    void CheckRadioButton(int first, int last, int check) { ::CheckRadioButton(m_hWnd, first, last, check); }
    int GetCheckedRadioButton(int first, int last) const;  // 0: none
    CWnd* GetNextDlgTabItem(CWnd* control, BOOL previous = FALSE) const;
    CWnd* GetNextDlgGroupItem(CWnd* control, BOOL previous = FALSE) const;

    // Moves values between the controls and the members, as DoDataExchange lists them. FALSE: a value was refused.
    BOOL UpdateData(BOOL saveAndValidate = TRUE);

    // Tips for parts of this window: OnToolHitTest names the part, TTN_NEEDTEXT or its text says what to show.
    BOOL EnableToolTips(BOOL enable = TRUE);
    static void CancelToolTips();
    virtual INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const;

    // What a message passes: the target's window chain before it is dispatched, then WindowProc, the message map,
    // DefWindowProc, and last the procedure that this object was put upon.
    virtual BOOL PreTranslateMessage(MSG* message);
    virtual LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam);
    virtual BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result);
    virtual LRESULT DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam);
    // The default handling of the message that is being handled, with its first arguments.
    LRESULT Default();
    static const MSG* GetCurrentMessage();

    // Asks every window from the target upwards to `stop` (included) to take the message before it is dispatched.
    static BOOL WalkPreTranslateTree(HWND stop, MSG* message);

protected:
    // Runs for windows made through CreateEx, not for those taken by SubclassWindow. An override
    // may change the class, style or size; FALSE stops the creation.
    virtual BOOL PreCreateWindow(CREATESTRUCT& create);
    // Runs for created and for subclassed windows, with m_hWnd set. A window that is just being
    // created has not had WM_NCCREATE yet, so its control cannot be filled here.
    virtual void PreSubclassWindow() {}
    virtual void PostNcDestroy() {}  // the last message is through: an object may delete itself here
    virtual void DoDataExchange(CDataExchange*) {}
    virtual BOOL OnCommand(WPARAM wParam, LPARAM lParam);
    virtual BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result);
    // A message that this control sent to its parent comes back here first. TRUE: the parent does not get it.
    virtual BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result);

    // What happens when no derived class handles the message.
    afx_msg int OnCreate(CREATESTRUCT*) { return static_cast<int>(Default()); }
    // The arguments have no names because Default uses those the message came with. A derived
    // handler that passes on other values changes nothing by it; what a pointer points to can be
    // changed.
    afx_msg BOOL OnNcCreate(CREATESTRUCT*) { return static_cast<BOOL>(Default()); }
    afx_msg void OnDestroy() { Default(); }
    afx_msg void OnNcDestroy();
    afx_msg void OnClose() { Default(); }
    afx_msg void OnPaint() { Default(); }
    // Nonzero says that the background is done; otherwise BeginPaint reports in fErase that it is
    // still to be erased.
    afx_msg BOOL OnEraseBkgnd(CDC*) { return static_cast<BOOL>(Default()); }
    afx_msg void OnNcPaint() { Default(); }
    afx_msg void OnSize(UINT, int, int) { Default(); }
    afx_msg void OnMove(int, int) { Default(); }
    afx_msg void OnSizing(UINT, RECT*) { Default(); }
    afx_msg void OnMoving(UINT, RECT*) { Default(); }
    afx_msg void OnEnterSizeMove() { Default(); }
    afx_msg void OnExitSizeMove() { Default(); }
    // Can arrive before OnCreate, so a handler must not rely on what is set up there.
    afx_msg void OnGetMinMaxInfo(MINMAXINFO*) { Default(); }
    // Changes to the structure take effect, so a handler can still correct size and place here.
    afx_msg void OnWindowPosChanging(WINDOWPOS*) { Default(); }
    afx_msg void OnWindowPosChanged(WINDOWPOS*) { Default(); }
    afx_msg void OnNcCalcSize(BOOL, NCCALCSIZE_PARAMS*) { Default(); }
    // The point is in screen coordinates, as it is for the OnNc mouse handlers below.
    afx_msg LRESULT OnNcHitTest(CPoint) { return Default(); }
    afx_msg BOOL OnNcActivate(BOOL) { return static_cast<BOOL>(Default()); }
    afx_msg void OnShowWindow(BOOL, UINT) { Default(); }
    afx_msg void OnEnable(BOOL) { Default(); }
    afx_msg void OnActivate(UINT, CWnd*, BOOL) { Default(); }
    afx_msg void OnActivateApp(BOOL, DWORD) { Default(); }
    afx_msg void OnSetFocus(CWnd*) { Default(); }
    afx_msg void OnKillFocus(CWnd*) { Default(); }
    afx_msg void OnCaptureChanged(CWnd*) { Default(); }
    afx_msg void OnCancelMode() { Default(); }
    afx_msg void OnMDIActivate(BOOL, CWnd*, CWnd*) { Default(); }
    afx_msg void OnChildActivate() { Default(); }
    afx_msg void OnStyleChanged(int, STYLESTRUCT*) { Default(); }
    afx_msg void OnStyleChanging(int, STYLESTRUCT*) { Default(); }
    afx_msg void OnSettingChange(UINT, LPCSTR) { Default(); }
    afx_msg void OnSysColorChange() { Default(); }
    // FALSE objects to the end of the session.
    afx_msg BOOL OnQueryEndSession() { return static_cast<BOOL>(Default()); }
    afx_msg void OnEndSession(BOOL) { Default(); }
    afx_msg void OnTimer(UINT_PTR) { Default(); }
    afx_msg void OnSysCommand(UINT, LPARAM) { Default(); }
    afx_msg BOOL OnCopyData(CWnd*, COPYDATASTRUCT*) { return static_cast<BOOL>(Default()); }
    afx_msg HCURSOR OnQueryDragIcon() { return reinterpret_cast<HCURSOR>(Default()); }
    afx_msg void OnKeyDown(UINT, UINT, UINT) { Default(); }
    afx_msg void OnKeyUp(UINT, UINT, UINT) { Default(); }
    afx_msg void OnChar(UINT, UINT, UINT) { Default(); }
    afx_msg void OnSysKeyDown(UINT, UINT, UINT) { Default(); }
    afx_msg void OnSysKeyUp(UINT, UINT, UINT) { Default(); }
    afx_msg void OnSysChar(UINT, UINT, UINT) { Default(); }
    afx_msg UINT OnGetDlgCode() { return static_cast<UINT>(Default()); }
    afx_msg BOOL OnSetCursor(CWnd*, UINT, UINT) { return static_cast<BOOL>(Default()); }
    afx_msg int OnMouseActivate(CWnd*, UINT, UINT) { return static_cast<int>(Default()); }
    afx_msg void OnMouseMove(UINT, CPoint) { Default(); }
    // The point is in screen coordinates, unlike that of the other client mouse handlers.
    afx_msg BOOL OnMouseWheel(UINT, short, CPoint) { return static_cast<BOOL>(Default()); }
    afx_msg void OnMouseHover(UINT, CPoint) { Default(); }
    // Comes only after TrackMouseEvent asked for it, and once for each request.
    afx_msg void OnMouseLeave() { Default(); }
    afx_msg void OnLButtonDown(UINT, CPoint) { Default(); }
    afx_msg void OnLButtonUp(UINT, CPoint) { Default(); }
    afx_msg void OnLButtonDblClk(UINT, CPoint) { Default(); }
    afx_msg void OnRButtonDown(UINT, CPoint) { Default(); }
    afx_msg void OnRButtonUp(UINT, CPoint) { Default(); }
    afx_msg void OnRButtonDblClk(UINT, CPoint) { Default(); }
    afx_msg void OnMButtonDown(UINT, CPoint) { Default(); }
    afx_msg void OnMButtonUp(UINT, CPoint) { Default(); }
    afx_msg void OnMButtonDblClk(UINT, CPoint) { Default(); }
    afx_msg void OnNcMouseMove(UINT, CPoint) { Default(); }
    afx_msg void OnNcMouseLeave() { Default(); }
    afx_msg void OnNcLButtonDown(UINT, CPoint) { Default(); }
    afx_msg void OnNcLButtonUp(UINT, CPoint) { Default(); }
    afx_msg void OnNcLButtonDblClk(UINT, CPoint) { Default(); }
    afx_msg void OnNcRButtonDown(UINT, CPoint) { Default(); }
    afx_msg void OnNcRButtonUp(UINT, CPoint) { Default(); }
    afx_msg void OnNcRButtonDblClk(UINT, CPoint) { Default(); }
    // Scroll bars and other controls send messages of this kind to their parent, so this handler
    // and the draw, measure and color handlers go through ReflectOrDefault instead of Default.
    afx_msg void OnHScroll(UINT, UINT, CScrollBar*) { ReflectOrDefault(); }
    afx_msg void OnVScroll(UINT, UINT, CScrollBar*) { ReflectOrDefault(); }
    // The point is -1, -1 when the menu was called up from the keyboard.
    afx_msg void OnContextMenu(CWnd*, CPoint) { Default(); }
    afx_msg void OnInitMenu(CMenu*) { Default(); }
    afx_msg void OnInitMenuPopup(CMenu*, UINT, BOOL) { Default(); }
    afx_msg void OnMenuSelect(UINT, UINT, HMENU) { Default(); }
    afx_msg void OnDrawItem(int, DRAWITEMSTRUCT*) { ReflectOrDefault(); }
    afx_msg void OnMeasureItem(int, MEASUREITEMSTRUCT*) { ReflectOrDefault(); }
    // The brush is used after the handler returns, so it must not be a local object.
    afx_msg HBRUSH OnCtlColor(CDC*, CWnd*, UINT) { return reinterpret_cast<HBRUSH>(ReflectOrDefault()); }

    DECLARE_MESSAGE_MAP()

private:
    // The hook calls TakeMessages and sets m_isCreating.
    friend class CreationHook;

    // For the constants such as wndTop: sets the handle without entering the object in the window
    // map.
    explicit CWnd(HWND place) : m_hWnd(place) {}
    // Static, because the system calls a plain function and passes a handle rather than an object.
    static LRESULT ObjectProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    void TakeMessages(HWND window);
    LRESULT ReflectOrDefault();
    void RelayToTips(MSG* message);

    // A handle rather than an object, so GetOwner looks the object up anew each time.
    HWND m_hWndOwner = nullptr;
    // Set by TakeMessages and cleared by UnsubclassWindow.
    WNDPROC m_pfnSuper = nullptr;  // null: DefWindowProc
    // TRUE for as long as a CreationHook for this object lives.
    BOOL m_isCreating = FALSE;
    BOOL m_hasToolTips = FALSE;
};

// The window class of a frame or view without a class of its own: made once for each combination.
LPCSTR AfxRegisterWndClass(UINT style, HCURSOR cursor = nullptr, HBRUSH background = nullptr, HICON icon = nullptr);
// TRUE also when the name is already registered, whatever settings it has.
BOOL AfxRegisterClass(WNDCLASS* windowClass);
