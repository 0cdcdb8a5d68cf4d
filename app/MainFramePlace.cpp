/*
 * Saves and restores the place of the main window, handles its two stages of maximising and keeps
 * the windows that depend on it in step. RestorePlacement only notes how to show the window, and
 * ShowFirstTime does it later. m_isMaximized and m_wasZoomedBefore together tell whether a
 * maximised window covers the work area or the whole monitor; the size handlers correct both when
 * the desktop changes the state. Moves, sizes and tool bar changes lead to PlaceF10Window, which
 * does nothing until m_isReady is set.
 */
#include <algorithm>
#include <cctype>
#include <cstdio>

#include "app/CommandLine.h"
#include "app/Log.h"
#include "app/MainFrame.h"
#include "app/ObjectManager.h"
#include "bars/ToolBar.h"
#include "helpers/window/Monitor.h"
#include "marketdata/IQuoteLine.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/system/UserStore.h"
#include "web/Webpane.h"

// Size and place of the main window, and what follows it.

static constexpr int MENU_BAR = 31, TOOL_BAR = 56, STATUS_BAR = 70, LEFT_BAR = 24;

// --- From run to run -------------------------------------------------------------------------------------------------

static const char* StoreKey() {
    // An edition without a key saves nothing and reads empty text, so it starts maximised and
    // reopens no panes.
    switch (IVersionDefine::instance()->GetEdition()) {
        case 5:
            return "Velmora";
        case 6:
            return "Sorvane";
        case 7:
            return "valtri";
        case 8:
            return "Quarro";
        case 9:
            return "Dravon";
        default:
            return nullptr;
    }
}

void CMainFrame::SavePlacement() {
    const char* key = StoreKey();
    // Until the window is ready its place and panes are not the final ones and would overwrite
    // what was saved.
    if (!key || !m_isReady)
        return;
    WINDOWPLACEMENT placement{};
    placement.length = sizeof placement;
    GetWindowPlacement(&placement);
    // The normal rectangle is the restored one even while the window is maximised or minimised, so
    // the flag is stored beside it, as in 100,80,1300,880,1.
    const RECT& rect = placement.rcNormalPosition;
    const bool isZoomed = IsZoomed() || placement.flags & WPF_RESTORETOMAXIMIZED;  // the latter under a minimised one
    CString text;
    text.Format("%d,%d,%d,%d,%d", rect.left, rect.top, rect.right, rect.bottom, isZoomed ? 1 : 0);
    const CString panes = m_dockManager.SaveLayout();
    // Unchanged values are not written again. The memory is updated only after both writes
    // succeed, so a failed one is tried again at the next call.
    if (text + panes != m_savedPlacement && userstore::SetString(key, "WindowPlacement", text.Str()) &&
        userstore::SetString(key, "Panes", panes.Str()))
        m_savedPlacement = text + panes;
}

void CMainFrame::RestorePlacement() {
    const char* key = StoreKey();
    const std::string text = key ? userstore::GetString(key, "WindowPlacement") : "";
    WINDOWPLACEMENT placement{};
    placement.length = sizeof placement;
    RECT& rect = placement.rcNormalPosition;
    int isZoomed = 0;
    // Set before the checks, so each early return leaves a maximised start.
    m_showCommand = SW_SHOWMAXIMIZED;
    // All five numbers and a rectangle with some extent are required: 100,80,1300,880 yields four
    // and is refused, while 100,80,1300,880,0 starts in normal size.
    if (sscanf(text.c_str(), "%d,%d,%d,%d,%d", &rect.left, &rect.top, &rect.right, &rect.bottom, &isZoomed) != 5 ||
        rect.right <= rect.left || rect.bottom <= rect.top)
        return;
    // Gives the window its normal rectangle without showing it yet.
    placement.showCmd = SW_HIDE;
    SetWindowPlacement(&placement);
    if (!isZoomed)
        m_showCommand = SW_SHOWNORMAL;
}

void CMainFrame::RestorePanes() {
    const char* key = StoreKey();
    const std::string panes = key ? userstore::GetString(key, "Panes") : "";
    // The panes are opened first, so that RestoreLayout has windows to put in their places. A
    // panel that already has a window is left alone.
    for (const CString& name : CDockingManager::GetShownPanes(panes)) {
        const PanelInfo* panel = m_panels.Find(name);  // it may be gone from the installation
        if (panel && panel->HasPosition(PanelKind::Docking) && !Registered(name))
            OpenPanel(name, "public_owner", -1, 1);
    }
    if (!panes.empty() && !m_dockManager.RestoreLayout(panes))
        valtriLog.Error("the saved places of the panes cannot be read");
}

// --- Maximised -------------------------------------------------------------------------------------------------------

// What the window covers when it is maximised; it has no border then.
CRect CMainFrame::FrameRect(bool workArea) const {
    const MONITORINFO monitor = MonitorOf(m_hWnd);
    return workArea ? monitor.rcWork : monitor.rcMonitor;
}

void CMainFrame::ToggleFrameMaximize() {
    if (m_isMaximized)
        RestoreFrame();
    else
        MaximizeFrame();
}

// A normal window is maximised in the ordinary way. One that already is grows from the work area
// to the whole monitor, say from 1920 x 1040 to 1920 x 1080. m_wasZoomedBefore records which step
// was taken, so that RestoreFrame can undo the same one.
void CMainFrame::MaximizeFrame() {
    m_isMaximized = true;
    m_wasZoomedBefore = IsZoomed() != FALSE;
    if (!m_wasZoomedBefore) {
        PostMessage(WM_SYSCOMMAND, SC_MAXIMIZE);
        return;
    }
    const CRect rect = FrameRect(false);
    ::SetWindowPos(m_hWnd, HWND_TOP, rect.left, rect.top, rect.Width(), rect.Height(), SWP_SHOWWINDOW);
}

void CMainFrame::RestoreFrame() {
    m_isMaximized = false;
    if (!m_wasZoomedBefore) {
        PostMessage(WM_SYSCOMMAND, SC_RESTORE);
        return;
    }
    const CRect rect = FrameRect(true);
    ::SetWindowPos(m_hWnd, HWND_TOP, rect.left, rect.top, rect.Width(), rect.Height(), SWP_SHOWWINDOW);
    ShowWindow(SW_SHOWMAXIMIZED);  // beside panels, too, that only the desktop knows
}

void CMainFrame::OnGetMinMaxInfo(MINMAXINFO* info) {
    // The system's limit may be lower than the monitor, which would cut off the window when it
    // covers the whole screen.
    info->ptMaxTrackSize.y = max(info->ptMaxTrackSize.y, static_cast<LONG>(FrameRect(false).Height()));
    const CRect room = FrameRect(true);
    // The minimum never exceeds the work area: 1200 x 800 on a work area of 1024 x 728 becomes
    // 1024 x 728.
    info->ptMinTrackSize = {min<LONG>(m_minimumSize.cx, room.Width()), min<LONG>(m_minimumSize.cy, room.Height())};
    if (m_isMaximized && m_wasZoomedBefore) {  // also when it comes back from the task bar
        const CSize screen = FrameRect(false).Size();
        info->ptMaxPosition = {0, 0};
        info->ptMaxSize = {screen.cx, screen.cy};
    }
}

void CMainFrame::OnSysCommand(UINT command, LPARAM point) {
    // The system uses the low four bits itself, so 0xF122 has to count as SC_RESTORE, 0xF120.
    const UINT what = command & 0xFFF0;
    if (what == SC_RESTORE)
        AddOpenExeBurialPoint("2");
    // Coming back from the task bar keeps the maximised state. The flag must be right before the
    // base class acts, because the resulting size messages read it.
    if (what == SC_RESTORE && !IsIconic())
        m_isMaximized = false;
    CMDIFrameWndEx::OnSysCommand(command, point);
}

// As dark as the menu bar that stands in for a caption.
void CMainFrame::OnNcPaint() {
    CRect window, client;
    GetWindowRect(&window);
    GetClientRect(&client);
    ClientToScreen(&client);
    CWindowDC dc(this);
    // CWindowDC counts from the corner of the window, not of the screen: with the window at (100,
    // 80), a client corner at (108, 111) becomes (8, 31). Excluding that area leaves only the
    // frame to be filled.
    client -= window.TopLeft();
    dc.ExcludeClipRect(&client);
    dc.FillSolidRect(CRect({}, window.Size()), RGB(45, 48, 56));
}

// --- What follows ----------------------------------------------------------------------------------------------------

void CMainFrame::PlaceF10Window(const CRect& around, int extraHeight) {
    auto* browser = m_isReady ? CObjectManager::Get().Find<IWebpane>("Webpane.MainInterface") : nullptr;
    if (!browser)
        return;
    // Only the width and height of the rectangle count. With both bars, 1920 x 1040 and 15 extra
    // give top 87, width 1896 and height 1040 - 87 - 70 + 15 = 898.
    const int top = MENU_BAR + (m_hasToolBar ? TOOL_BAR : 0), bottom = m_hasStatusBar ? STATUS_BAR : 0;
    browser->MoveF10Window(0, LEFT_BAR, top, around.Width() - LEFT_BAR, around.Height() - top - bottom + extraHeight,
                           0);
}

void CMainFrame::OnMove(int x, int y) {
    CMDIFrameWndEx::OnMove(x, y);
    if (!m_isReady)
        return;
    if (auto* bar = CObjectManager::Get().Find<IToolBar>("Navrail.ToolBar"))
        bar->RefreshButtons();
    CRect rect;
    GetWindowRect(&rect);
    PlaceF10Window(rect, 0);
}

void CMainFrame::OnSize(UINT type, int cx, int cy) {
    IQuoteLine::instance()->setSeen(type != SIZE_MINIMIZED);  // all other windows go with this one
    if (type != SIZE_MINIMIZED)
        PlaceF10Window(CRect(0, 0, cx, cy), 15);
    FollowFrame(type);
    if (type == SIZE_RESTORED)
        m_isMaximized = false;  // also when the desktop restores it
    if (IsZoomed() && type != SIZE_MINIMIZED) {
        // Where work area and monitor are equal, the rectangle can't tell the two stages apart and
        // the flags stay as they are. Otherwise a window as large as the monitor sets both, and
        // one back at the work area clears both.
        const CRect wanted = FrameRect(true), screen = FrameRect(false);
        CRect rect;
        GetWindowRect(&rect);
        // The desktop, too, can let it fill the screen, and end that.
        if (wanted != screen && (rect == screen || (rect == wanted && m_wasZoomedBefore)))
            m_isMaximized = m_wasZoomedBefore = rect == screen;
        // Pulls an ordinarily maximised window to the work area. The size message this causes
        // finds equal sizes, so it does not repeat.
        if (!m_isMaximized && rect.Size() != wanted.Size())
            SetWindowPos(nullptr, wanted.left, wanted.top, wanted.Width(), wanted.Height(),
                         SWP_NOZORDER | SWP_NOACTIVATE);
    }
    CMDIFrameWndEx::OnSize(type, cx, cy);
    RecalcLayout();
}

void CMainFrame::FollowFrame(UINT type) {
    // Windows that closed since the last call are dropped first. The loop then runs over a copy,
    // because showing or hiding a window sends messages whose handlers may change the list.
    std::erase_if(m_followWindows, [](HWND window) { return !IsWindow(window); });
    for (const HWND window : std::vector(m_followWindows)) {
        if (type == SIZE_MINIMIZED) {
            ::ShowWindow(window, SW_HIDE);
            PostToolBar("refresh");
        } else if (type == SIZE_MAXIMIZED && IsZoomed()) {
            ::ShowWindow(window, SW_RESTORE);
        }
    }
}

// The tool bar came or went.
void CMainFrame::PlaceBrowsers(bool toolBar) {
    m_hasToolBar = toolBar;
    CRect rect;
    GetWindowRect(&rect);
    // The two heights differ by 56, the height of the tool bar.
    if (m_fiveQuote.IsVisible())
        m_fiveQuote.SetPos(rect.Width() - 312, toolBar ? 385 : 329);
    PlaceF10Window(rect, 0);
}

int CMainFrame::OpenF10() {
    m_fiveQuote.Hide();
    auto* browser = CObjectManager::Get().Find<IWebpane>("Webpane.MainInterface");
    if (!browser)
        return 1;
    CRect rect;
    GetWindowRect(&rect);
    // The order is create, place, show, then load, so the window appears in its final place.
    // Without the browser the result is still 1.
    browser->CreateF10Window(this, 0);
    PlaceF10Window(rect, 0);
    browser->ShowF10Window(TRUE);
    browser->OpenF10Code(FillF10Address(m_f10Template, m_f10Code, m_f10Kind));
    return 1;
}

void CMainFrame::HideF10() {
    auto* browser = m_isReady ? CObjectManager::Get().Find<IWebpane>("Webpane.MainInterface") : nullptr;
    if (browser)
        browser->ShowF10Window(FALSE);
}

int CMainFrame::OpenFiveQuote() {
    if (!m_fiveQuote.Create(this))
        return 0;
    CRect rect;
    GetWindowRect(&rect);
    m_fiveQuote.OpenAt(rect.Width() - 312, m_hasToolBar ? 385 : 329);
    return 1;
}

static std::string PercentEncoded(const CString& text) {
    std::string encoded;
    // The bytes are read as unsigned because isalnum does not accept negative values. Everything
    // but letters and digits is encoded: A-1 becomes A%2D1, and each code fills the four
    // characters with its closing zero.
    for (const unsigned char c : text.Str()) {
        char code[4];
        snprintf(code, sizeof code, "%%%02X", c);
        encoded += isalnum(c) ? std::string(1, static_cast<char>(c)) : code;
    }
    return encoded;
}

// The template comes from a settings file: one %s and one %d after it are filled in, nothing else is a format.
CString CMainFrame::FillF10Address(const CString& address, const CString& code, int kind) {
    std::string text = address.Str();
    const size_t codePlace = text.find("%s");
    size_t after = 0;
    if (codePlace != std::string::npos) {
        const std::string encoded = PercentEncoded(code);
        text.replace(codePlace, 2, encoded);
        // The search for %d starts behind the inserted code, so nothing in the code is taken for
        // the second mark. With A-1 and 3, c=%s&k=%d becomes c=A%2D1&k=3. A %d that stands before
        // %s stays as it is.
        after = codePlace + encoded.size();
    }
    const size_t kindPlace = text.find("%d", after);
    if (kindPlace != std::string::npos)
        text.replace(kindPlace, 2, std::to_string(kind));
    return text;
}

void CMainFrame::ShowFirstTime() {
    // A start with this switch leaves the window hidden, and then no page is given the focus below
    // either.
    ShowWindow(commandline::Get("Runbyzel") == "1" ? SW_HIDE : m_showCommand);
    UpdateWindow();
    // A page that took the focus while the window was hidden has lost it to a dialog since.
    CMDIChildWndEx* page = IsWindowVisible() && !IsChild(GetFocus()) ? MDIGetActive() : nullptr;
    if (page)
        page->SetFocus();
}
