/*
 * Declares the main window, which is also the service through which modules reach panels, linkage
 * messages, timers and the five-quote window. Most state belongs to the window's own thread. Calls
 * from other threads go through the atomic handle, posted messages and the members under m_lock.
 * Closing passes from WindowProc through MayClose to OnClose, which repeats on a timer while a
 * dialog, menu or drag is open. The one-second tick keeps the title, the saved arrangement and the
 * record of the user's activity up to date.
 */
#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "app/CopyDataPort.h"
#include "app/FiveQuote.h"
#include "app/GuideDlg.h"
#include "app/MainWnd.h"
#include "app/NotifyMng.h"
#include "app/PanelInfo.h"
#include "app/TimerScheduler.h"
#include "platform/mfc/MdiFrame.h"

class CDockableView;
class CPanelHost;
class CValtriView;
class IQxQuoteSys;
class IWebpane;

// Private message numbers must differ within the window: WM_USER + 1, + 2 and + 100 are taken in
// the message map as well.
inline constexpr UINT WM_RESTART_WANTED = WM_USER + 101;
extern const UINT WM_CUSTOM_NOTIFY;  // registered as "CustomNotify"; wParam 1: close without a question

HICON GetEditionIcon();  // never freed
HICON GetSmallEditionIcon();

// The main window: pages in the middle, docking panes around them, and the service IMainWnd for all modules.
class CMainFrame : public CMDIFrameWndEx, public IMainWnd, public IDockablePaneMng {
public:
    CMainFrame();
    ~CMainFrame() override;

    static CMainFrame* Get();           // null before it is made and after its end
    // Looked up anew at each call, so callers test for null every time rather than keep the
    // pointer.
    static IQxQuoteSys* GetQuoteSys();  // the system's settings; null without the settings library
    static int GetEditionLayout();
    static void SaveAtOnce();    // from another thread, which waits: the display is gone
    static void RequestClose();  // from any thread, also while the program still starts

    BOOL LoadFrame(UINT id, DWORD style = WS_OVERLAPPEDWINDOW | FWS_ADDTOTITLE, CWnd* parent = nullptr,
                   CCreateContext* context = nullptr) override;
    // Saves the placement before the base class destroys the window.
    BOOL DestroyWindow() override;
    void RestorePlacement();  // from the last run; also tells ShowFirstTime how to show it
    void ShowFirstTime();
    // Sets the ready flag first, then fetches the F10 address, registers for HTTP results and asks
    // for the home page. The window must exist, since later results are posted to it.
    void StartAfterLogin();
    void ForceUpdate();

    // Panels
    int OpenPanel(const CString& panel, const CString& owner, int viewId, int show);
    int HidePanel(const CString& panel, const CString& owner, int viewId);
    int TogglePanelDocking(const CString& panel, const CString& owner, int viewId, bool maximise);
    int TogglePanelPopup(const CString& panel, const CString& owner);
    PanelKind GetPanelKind(const CString& panel);
    CWnd* FindWindowByName(const CString& name) const;
    BOOL CloseWindowByName(const CString& name);
    BOOL RenameInlineWindow(const CString& from, const CString& to);
    bool IsPanelWindow(HWND window) const;
    CString FindPanelAround(HWND window) const;  // its name; "": none
    void ResizePane(CDockableView* pane, int width, int height);
    void RestorePanes();  // where the user left them

    // IMainWnd
    int ShowPanel(const CString& panel, int mode, const CString& owner) override;
    BOOL ClosePanel(const CString& panel, const CString& owner) override;
    BOOL IsPanelShown(const CString& panel, const CString& owner) override;
    BOOL IsPanelVisible(const CString& panel, const CString& owner) override;
    BOOL IsPanelActive(const CString& panel, const CString& owner) override;
    BOOL IsPanelCreated(const CString& panel, const CString& owner) override;
    BOOL IsPanelPopup(const CString& panel, const CString& owner) override;
    int RegisterLinkage(int message, IBizWindow* listener) override;
    int UnregisterLinkage(int message, IBizWindow* listener) override;
    int SendLinkageMsg(int message, CLinkageParam* bag, int value, int post) override;
    int ExecuteMenuCommand(const CString& module, const CString& command, const CString& parameter) override;
    // The frame's own flag, not the zoomed state that Windows keeps for the window.
    BOOL IsFrameMaximized() override { return m_isMaximized; }
    void ToggleFrameMaximize() override;
    // Reads the atomic copy, so other threads may ask. Null until OnCreate has run and again after
    // OnDestroy; a caller must expect that.
    HWND GetMainHwnd() override { return m_handle; }
    HICON GetAppIcon() override { return GetEditionIcon(); }
    void OpenHomePage() override;
    CString GetVersionText() override;
    int AddFollowWindow(HWND window) override;
    void RemoveFollowWindow(HWND window) override;
    // 0 until StartAfterLogin begins, then 1. It is set before the home page is asked for, so 1
    // does not mean that a page is open.
    int IsFrameReady() override { return m_isReady; }
    // The listener is called about once a second, on the window's thread, with the seconds since
    // the first tick. Slow work in it holds up the whole window.
    int AddTickListener(IVQNotify* listener, int parameter) override;
    int RemoveTickListener(IVQNotify* listener) override;
    int AddClockTimer(ITimerCallback* callback, int hour, int minute, int second) override;
    int AddIntervalTimer(ITimerCallback* callback, int milliseconds) override;
    bool RemoveTimer(int timerId) override { return m_timers.RemoveTimer(timerId); }
    bool ReservedSlot25() override { return false; }
    void RestartApp(void*) override {}
    void SetF10BrowseInfo(const CString& code, int kind, const CString& ignored) override;
    BOOL IsF10BrowseVisible() override;
    void SetCurViewName(const CString& name) override { m_viewName = name; }
    CString GetCurViewName() override { return m_viewName; }
    void SetCurMenuName(const CString& name) override { m_menuName = name; }
    CString GetCurMenuName() override { return m_menuName; }
    // Only notes the wish for IsToolBarVisible to report; this call itself shows or hides nothing.
    void SetToolBarVisible(BOOL visible) override { m_hasToolBar = visible; }
    BOOL IsToolBarVisible() override { return m_hasToolBar; }
    void SetStatusBarVisible(BOOL visible) override { m_hasStatusBar = visible; }
    BOOL IsStatusBarVisible() override { return m_hasStatusBar; }
    void CreateFiveQuoteWnd() override { m_fiveQuote.Create(this); }
    void SetFiveQuoteWndSize(int cx, int cy) override { m_fiveQuote.SetSize(cx, cy); }
    void SetFiveQuoteWndPos(int x, int y) override { m_fiveQuote.SetPos(x, y); }
    void SetFiveQuoteViewName(const CString& view) override { m_fiveQuote.SetViewName(view); }
    void SetFiveQuoteViewFlag(const CString& view, int flag) override { m_fiveQuote.SetViewFlag(view, flag); }
    void ShowFiveQuoteWnd() override { m_fiveQuote.Show(); }
    void HideFiveQuoteWnd() override { m_fiveQuote.Hide(); }
    void CloseFiveQuoteWnd() override { m_fiveQuote.Close(); }
    // This and the field text below are queued under m_lock and applied later on the window's
    // thread. The five-quote calls above act on m_fiveQuote at once, in the caller's thread.
    void SetFiveQuoteParam(int parameter) override;
    void SetFiveQuoteFieldText(int field, const CString& text) override;
    void ShowGuideImages(const std::vector<CString>& files) override { m_guide.ShowOver(this, files); }

    // IDockablePaneMng
    int OpenDockPane(const CString& panel, int viewId) override;
    int CloseDockPane(int) override { return 1; }

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    BOOL PreTranslateMessage(MSG* message) override;
    // Stops WM_CLOSE before the message map sees it when MayClose says no. Other messages pass
    // unchanged.
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    virtual void OnCopyDataCode(const CString& code, int marketWord);

    afx_msg int OnCreate(CREATESTRUCT* create);
    afx_msg void OnDestroy();
    afx_msg void OnClose();
    afx_msg LRESULT OnPageClosing(WPARAM page, LPARAM);
    afx_msg LRESULT OnSetClosing(WPARAM, LPARAM);
    afx_msg LRESULT OnCustomNotify(WPARAM what, LPARAM);
    afx_msg LRESULT OnModuleWakeUp(WPARAM, LPARAM);
    afx_msg LRESULT OnFiveQuoteTexts(WPARAM, LPARAM);
    // Follows OnHttpCallback onto the window's thread, where the timer for the restart can be set.
    afx_msg LRESULT OnRestartWanted(WPARAM, LPARAM);
    // A request, not an order: it is dropped unless IsAtRest agrees.
    afx_msg LRESULT OnRestartDue(WPARAM, LPARAM);
    afx_msg void OnSysCommand(UINT command, LPARAM point);
    afx_msg void OnMove(int x, int y);
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnGetMinMaxInfo(MINMAXINFO* info);
    afx_msg void OnNcPaint();
    // Default hands the key straight to the window procedure beneath, so the base class's own key
    // handling is passed over. The same holds for OnChar.
    afx_msg void OnSysKeyDown(UINT, UINT, UINT) { Default(); }
    afx_msg void OnChar(UINT, UINT, UINT) { Default(); }
    afx_msg void OnTimer(UINT_PTR id);
    afx_msg void OnSettingChange(UINT what, LPCSTR section);
    afx_msg void OnActivate(UINT state, CWnd* other, BOOL minimized);
    afx_msg BOOL OnCopyData(CWnd* sender, COPYDATASTRUCT* data);
    afx_msg void OnAbout();
    // Posts WM_CLOSE with wParam 0, so leaving by the menu meets the same question as other ways
    // of closing.
    afx_msg void OnExit() { PostMessage(WM_CLOSE); }
    DECLARE_MESSAGE_MAP()

private:
    // The frame's own timers must stay below FIRST_MODULE_TIMER, where the numbers of the
    // scheduler begin.
    enum { TIMER_TICK = 1, TIMER_RESTART = 2, TIMER_CLOSE = 3, FIRST_MODULE_TIMER = 1000 };

    // What the frame knows of a panel that has a window. The pointers are plain ones: erasing an
    // entry destroys neither window nor host.
    struct PanelWindow {
        CWnd* window;
        CPanelHost* host;
        PanelKind kind;
        CString owner;
    };

    // Closing
    bool MayClose(WPARAM how);
    // True: go on closing. Also true, without a question, for an edition layout outside 1 to 3.
    bool ShowExitPrompt();
    bool EndWhatIsOpen();  // false: nothing is open
    void SavePlacement();

    // Size and place
    CRect FrameRect(bool workArea) const;
    void MaximizeFrame();
    void RestoreFrame();
    void PlaceF10Window(const CRect& around, int extraHeight);
    void FollowFrame(UINT type);
    void PlaceBrowsers(bool toolBar);
    static CString FillF10Address(const CString& address, const CString& code, int kind);

    void OnTick();
    void ShowQuoteLine();
    void SaveArrangement();
    void TellOfFileMishaps();
    // Runs on the thread of the request, so it may touch only the members under m_lock and the
    // atomic handle.
    void OnHttpCallback(int code, const CString& text);
    void StartReboot();
    void NoteUsersWork();
    // True after 30 minutes without the user's input, if no dialog, drag or running warning stands
    // against it.
    bool IsAtRest() const;
    void PostToolBar(const CString& button, const CString& option = "");
    void RunContextHelp();
    void OpenNewPage();
    void AddOpenExeBurialPoint(const char* kind);

    // Panels
    PanelInfo* DescribePanel(const CString& panel);  // tells the user when there is none
    const PanelWindow* Registered(const CString& name) const;
    CValtriView* CreatePanel(PanelInfo& panel, PanelKind kind, CValtriView* view, bool show);
    CValtriView* CreateInlineWindow(PanelInfo& panel, CValtriView* view, bool activate);
    CValtriView* CreatePopupWindow(PanelInfo& panel, CValtriView* view, bool show);
    CValtriView* CreateDockingWindow(PanelInfo& panel, CValtriView* view, bool show);
    void DockNewPane(CDockableView* pane, const PanelInfo& panel, DWORD side);
    void DockWholeEdge(CDockableView* pane, const CRect& rect, DWORD side);
    void ShowPaneWindow(CDockableView* pane, bool show);
    CValtriView* MoveView(PanelInfo& panel, PanelKind kind, bool show);
    void ActivatePage(const CString& name);
    void LeaveRecent(const CString& name);  // and goes back to the page before
    int OpenF10();
    void HideF10();
    int OpenFiveQuote();

    static std::atomic<bool> s_wasMade;
    // The window's handle for other threads, which must not read m_hWnd while the window comes or
    // goes.
    std::atomic<HWND> m_handle{nullptr};
    std::map<std::string, PanelWindow> m_panelWindows;  // by panel name
    std::vector<CString> m_recentPages;                 // the last one first
    int m_nextPaneId = 1000;
    int m_nextFixedPaneId = 999;

    bool m_isMaximized = false;      // by ToggleFrameMaximize
    bool m_wasZoomedBefore = false;  // then it covers the whole monitor
    // From WindowMinSize in the system configuration; 0 by 0 if that element is absent.
    CSize m_minimumSize{0, 0};
    int m_showCommand = SW_SHOWMAXIMIZED;
    std::atomic<int> m_isReady{0};
    // Set when the user has said yes, or by the message WM_USER + 2. From then on MayClose does
    // not ask again.
    bool m_isClosing = false;
    int m_closeTries = 0;

    std::mutex m_lock;  // of what other threads leave here
    // While it is set, further reports of an ended login are ignored, so several failing requests
    // lead to one restart.
    bool m_isRestartPending = false;
    CString m_restartText;
    // Pairs of field number and text in order of arrival; field -1 carries the number from
    // SetFiveQuoteParam. Not empty means that a message to fetch them was already posted.
    std::vector<std::pair<int, CString>> m_fiveQuoteTexts;

    BOOL m_hasToolBar = TRUE;
    BOOL m_hasStatusBar = TRUE;
    CString m_f10Template;
    CString m_f10Code;
    int m_f10Kind = 0;
    CString m_viewName;
    CString m_menuName;
    std::vector<HWND> m_followWindows;
    // In seconds; 0 means that there was no tick yet.
    int64_t m_firstTick = 0;
    uint64_t m_lastLook = 0,
             m_restsSince = 0;  // by SteadyClock; the user's last key or click, or the computer's waking
    // Only compared for being different, never for order, so a counter that wraps round does no
    // harm.
    unsigned m_lastInput = 0;
    // This and the two below hold what ShowQuoteLine showed last; a difference in one of them is
    // enough to repaint.
    int m_shownLineState = -1;
    CString m_shownTrouble;
    int m_shownRenewals = 0;
    CString m_savedPlacement;

    CNotifyMng m_notify;
    CTimerScheduler m_timers;
    CPanelInfoManager m_panels;
    CFiveQuote m_fiveQuote;
    CGuideDlg m_guide;
    // Lives from OnCreate to OnDestroy, because its callback holds a plain pointer to this frame.
    std::unique_ptr<CCopyDataPort> m_copyData;  // from other programs
};
