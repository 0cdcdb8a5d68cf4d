#pragma once

#include <vector>

#include "outside/hostora/FindService.h"
#include "platform/Types.h"
#include "platform/text/CString.h"

class CLinkageParam;
class IMainWnd;

// A named set of settings that a layout hands to a window.
class IQXParam {
public:
    virtual CString GetString(const CString& key, const CString& absent) = 0;  // an empty text counts as present
    virtual int GetInt(const CString& key, int absent) = 0;                    // absent or empty: the default
    virtual double GetDouble(const CString& key, double absent) = 0;
    virtual CString GetXmlData() = 0;

protected:
    ~IQXParam() = default;
};

class ILayoutPanel;

// A window that a plug-in makes for a layout. It frees itself with its window.
class IBizWindow {
public:
    virtual HWND GetHwnd() = 0;
    virtual int Init(IMainWnd* mainWnd, ILayoutPanel* panel, IQXParam* param) = 0;
    virtual ILayoutPanel* GetLayoutPanel() = 0;

protected:
    ~IBizWindow() = default;
};

// The host that shows the layouts of one panel.
class ILayoutWindow {
public:
    // Target "." or "": this host; otherwise the caption of a child layout.
    virtual int OpenLayout(const CString& target, const CString& layout, const CString& owner, int activate,
                           int value) = 0;
    // Sizes the docking pane around the host; a width of 0 keeps the width.
    virtual int ResizeHost(int width, int height) = 0;
    virtual int RegisterLinkage(int message, IBizWindow* listener) = 0;
    virtual int UnregisterLinkage(int message, IBizWindow* listener) = 0;
    virtual CString GetWindowLayoutKey(IBizWindow* window) = 0;
    virtual int SendLinkageMsg(int message, CLinkageParam* bag, int value, int post) = 0;
    virtual int RegisterHotKey(int kind, int value1, int value2, IBizWindow* listener) = 0;
    virtual int UnregisterHotKey(int value1, int value2, IBizWindow* listener) = 0;
    virtual CString GetPanelName() = 0;  // of the panel around the host
    virtual int SetCaption(const CString& caption) = 0;

protected:
    ~ILayoutWindow() = default;
};

// The cell of a layout that holds a window.
class ILayoutPanel {
public:
    virtual ILayoutWindow* GetLayoutWindow() = 0;
    virtual int ActivateTab(IBizWindow* window) = 0;
    virtual void ToggleCell(int ignored) = 0;

protected:
    ~ILayoutPanel() = default;
};

class ITimerCallback {
public:
    virtual void OnSchedulerClosed() = 0;  // the main window ends while the timer still exists
    virtual void OnTimer(int timerId) = 0;

protected:
    ~ITimerCallback() = default;
};

// A callback listener of the notification manager: gets its registration parameter and the event's value.
// Tick listeners are called every second with the number of seconds since the first tick.
class IVQNotify {
public:
    virtual void OnVQNotify(int parameter, LPARAM value) = 0;

protected:
    ~IVQNotify() = default;
};

// The window messages that the main program sends to the windows of a layout.
inline constexpr UINT WM_LAYOUT_NOTIFY = 2024;   // wParam: what, lParam: value
inline constexpr UINT WM_LINKAGE_NOTIFY = 2025;  // wParam: CLinkageParam*, lParam: value
inline constexpr UINT WM_FRAME_NOTIFY = 33768;   // wParam: event, lParam: data

// What IMainWnd::ShowPanel does. The last four concern the pages between the bars, whatever the panel.
enum PanelMode {
    PanelMode_Open = 1,
    PanelMode_ToggleDocking = 2,  // docked <-> among the pages, then as large as can be
    PanelMode_Hide = 3,
    PanelMode_ToggleDockingAsIs = 4,
    PanelMode_TogglePopup = 5,
    PanelMode_ToolBarShown = 6,
    PanelMode_ToolBarHidden = 7,
    PanelMode_StatusBarShown = 8,
    PanelMode_StatusBarHidden = 9
};

// The main frame as every module sees it.
class IMainWnd {
public:
    virtual int ShowPanel(const CString& panel, int mode, const CString& owner) = 0;
    virtual BOOL ClosePanel(const CString& panel, const CString& owner) = 0;
    virtual BOOL IsPanelShown(const CString& panel, const CString& owner) = 0;
    virtual BOOL IsPanelVisible(const CString& panel, const CString& owner) = 0;
    virtual BOOL IsPanelActive(const CString& panel, const CString& owner) = 0;
    virtual BOOL IsPanelCreated(const CString& panel, const CString& owner) = 0;
    virtual BOOL IsPanelPopup(const CString& panel, const CString& owner) = 0;
    virtual int RegisterLinkage(int message, IBizWindow* listener) = 0;
    virtual int UnregisterLinkage(int message, IBizWindow* listener) = 0;
    // Sent bags stay the caller's; posted ones are copies, one for each listener. -1: nobody listens.
    virtual int SendLinkageMsg(int message, CLinkageParam* bag, int value, int post) = 0;
    virtual int ExecuteMenuCommand(const CString& module, const CString& command, const CString& parameter) = 0;
    virtual BOOL IsFrameMaximized() = 0;
    virtual void ToggleFrameMaximize() = 0;
    virtual HWND GetMainHwnd() = 0;
    virtual HICON GetAppIcon() = 0;
    virtual void OpenHomePage() = 0;
    virtual CString GetVersionText() = 0;
    virtual int AddFollowWindow(HWND window) = 0;
    virtual void RemoveFollowWindow(HWND window) = 0;
    virtual int IsFrameReady() = 0;
    virtual int AddTickListener(IVQNotify* listener, int parameter) = 0;
    virtual int RemoveTickListener(IVQNotify* listener) = 0;
    virtual int AddClockTimer(ITimerCallback* callback, int hour, int minute, int second) = 0;
    virtual int AddIntervalTimer(ITimerCallback* callback, int milliseconds) = 0;
    virtual bool RemoveTimer(int timerId) = 0;
    virtual bool ReservedSlot25() = 0;
    virtual void RestartApp(void* ignored) = 0;  // does nothing, and its callers rely on that
    virtual void SetF10BrowseInfo(const CString& code, int kind, const CString& ignored) = 0;
    virtual BOOL IsF10BrowseVisible() = 0;
    virtual void SetCurViewName(const CString& name) = 0;
    virtual CString GetCurViewName() = 0;
    virtual void SetCurMenuName(const CString& name) = 0;
    virtual CString GetCurMenuName() = 0;
    virtual void SetToolBarVisible(BOOL visible) = 0;
    virtual BOOL IsToolBarVisible() = 0;
    virtual void SetStatusBarVisible(BOOL visible) = 0;
    virtual BOOL IsStatusBarVisible() = 0;
    virtual void CreateFiveQuoteWnd() = 0;
    virtual void SetFiveQuoteWndSize(int cx, int cy) = 0;
    virtual void SetFiveQuoteWndPos(int x, int y) = 0;
    virtual void SetFiveQuoteViewName(const CString& view) = 0;
    virtual void SetFiveQuoteViewFlag(const CString& view, int flag) = 0;
    virtual void ShowFiveQuoteWnd() = 0;
    virtual void HideFiveQuoteWnd() = 0;
    virtual void CloseFiveQuoteWnd() = 0;
    virtual void SetFiveQuoteParam(int parameter) = 0;
    virtual void SetFiveQuoteFieldText(int field, const CString& text) = 0;  // from any thread
    virtual void ShowGuideImages(const std::vector<CString>& files) = 0;

protected:
    ~IMainWnd() = default;
};

// Null while there is none. Ask at each use.
inline IMainWnd* MainWnd() {
    return FindService<IMainWnd>("IMainWnd");
}

class IDockablePaneMng {
public:
    virtual int OpenDockPane(const CString& panel, int viewId) = 0;
    virtual int CloseDockPane(int viewId) = 0;

protected:
    ~IDockablePaneMng() = default;
};
