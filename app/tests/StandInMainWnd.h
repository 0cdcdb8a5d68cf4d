/*
 * Lets a test run a plug-in's window without the main program and read back as text what the
 * window asked for. One object plays all three interfaces and returns itself as the layout window,
 * so requests through either route end in the same notes. Several requests append an entry there,
 * which the test fetches with TakeNotes; the remaining methods give fixed answers and leave no
 * trace.
 */
#pragma once

#include <map>
#include <string>
#include <utility>

#include "app/MainWnd.h"
#include "outside/sharedon/LinkageParam.h"
#include "platform/user/User.h"

// The main program as the windows of plug-ins see it: notes panels, commands and messages.
class StandInMainWnd : public IMainWnd, public ILayoutWindow, public ILayoutPanel {
public:
    // Entries stand in the order of the calls, each closed by "; ", so a test can compare a whole
    // sequence with one string.
    std::string notes;
    // Holds one window for each message number, not owned. A test can look up the registered
    // window here and address it directly.
    std::map<int, IBizWindow*> listeners;
    // Handed out by GetMainHwnd; null until the test sets it.
    HWND window = nullptr;
    // Answers IsPanelVisible for every panel alike. IsPanelShown and IsPanelCreated stay TRUE
    // regardless.
    bool panelsVisible = true;

    // Returns the notes and empties them in one step, so the next check sees only what happened
    // since.
    std::string TakeNotes() { return std::exchange(notes, {}); }

    // The bag must not be null and stays the caller's: it is read here and neither kept nor
    // deleted. A bag with from=WndOne, posted as 5000, adds "post 5000 from=WndOne; ".
    int SendLinkageMsg(int message, CLinkageParam* bag, int, int post) override {
        notes += (post ? "post " : "send ") + std::to_string(message);
        CString key, value;
        // GetNextAssoc moves the position on and makes it null after the last pair. The pairs come
        // in the bag's own order, which a test with several keys has to allow for.
        for (POSITION position = bag->GetStartPosition(); position;) {
            bag->GetNextAssoc(position, key, value);
            notes += " " + key.Str() + "=" + value.Str();
        }
        notes += "; ";
        return 0;
    }
    // The third argument does not appear in the note, so a test cannot tell calls apart by it.
    int ShowPanel(const CString& panel, int mode, const CString&) override {
        notes += "panel " + panel.Str() + " " + std::to_string(mode) + "; ";
        return 1;
    }
    BOOL IsPanelVisible(const CString&, const CString&) override { return panelsVisible; }
    BOOL IsPanelActive(const CString&, const CString&) override { return TRUE; }
    HWND GetMainHwnd() override { return window; }
    int ExecuteMenuCommand(const CString& module, const CString& command, const CString& parameter) override {
        // The blank before the parameter stays when that is empty: "m.c ; ".
        notes += module.Str() + "." + command.Str() + " " + parameter.Str() + "; ";
        return 1;
    }
    // The comma operator stores the listener and then yields 1. A second window for the same
    // message replaces the first.
    int RegisterLinkage(int message, IBizWindow* listener) override { return listeners[message] = listener, 1; }
    // Goes by the message alone and returns how many entries were erased, 0 or 1.
    int UnregisterLinkage(int message, IBizWindow*) override { return static_cast<int>(listeners.erase(message)); }
    ILayoutWindow* GetLayoutWindow() override { return this; }
    CString GetWindowLayoutKey(IBizWindow*) override { return "[test]page"; }
    CString GetPanelName() override { return "dock_x"; }

    BOOL ClosePanel(const CString&, const CString&) override { return TRUE; }
    BOOL IsPanelShown(const CString&, const CString&) override { return TRUE; }
    BOOL IsPanelCreated(const CString&, const CString&) override { return TRUE; }
    BOOL IsPanelPopup(const CString&, const CString&) override { return FALSE; }
    BOOL IsFrameMaximized() override { return FALSE; }
    void ToggleFrameMaximize() override { notes += "maximize; "; }
    HICON GetAppIcon() override { return nullptr; }
    void OpenHomePage() override {}
    CString GetVersionText() override { return ""; }
    int AddFollowWindow(HWND) override { return 0; }
    void RemoveFollowWindow(HWND) override {}
    int IsFrameReady() override { return 1; }
    // Neither listeners nor timers are kept, so nothing ever ticks here; a test must call the
    // window's callbacks itself.
    int AddTickListener(IVQNotify*, int) override { return 0; }
    int RemoveTickListener(IVQNotify*) override { return 0; }
    int AddClockTimer(ITimerCallback*, int, int, int) override { return 0; }
    int AddIntervalTimer(ITimerCallback*, int) override { return 0; }
    bool RemoveTimer(int) override { return false; }
    bool ReservedSlot25() override { return false; }
    void RestartApp(void*) override {}
    void SetF10BrowseInfo(const CString&, int, const CString&) override {}
    BOOL IsF10BrowseVisible() override { return FALSE; }
    // Noted but not stored: GetCurViewName keeps returning an empty text.
    void SetCurViewName(const CString& name) override { notes += "view " + name.Str() + "; "; }
    CString GetCurViewName() override { return ""; }
    void SetCurMenuName(const CString&) override {}
    CString GetCurMenuName() override { return ""; }
    void SetToolBarVisible(BOOL) override {}
    BOOL IsToolBarVisible() override { return TRUE; }
    void SetStatusBarVisible(BOOL) override {}
    BOOL IsStatusBarVisible() override { return TRUE; }
    void CreateFiveQuoteWnd() override {}
    void SetFiveQuoteWndSize(int, int) override {}
    void SetFiveQuoteWndPos(int, int) override {}
    void SetFiveQuoteViewName(const CString&) override {}
    void SetFiveQuoteViewFlag(const CString&, int) override {}
    void ShowFiveQuoteWnd() override {}
    void HideFiveQuoteWnd() override {}
    void CloseFiveQuoteWnd() override {}
    void SetFiveQuoteParam(int) override {}
    void SetFiveQuoteFieldText(int, const CString&) override {}
    void ShowGuideImages(const std::vector<CString>&) override {}
    int OpenLayout(const CString&, const CString&, const CString&, int, int) override { return 0; }
    int ResizeHost(int, int) override { return 0; }
    int RegisterHotKey(int, int, int, IBizWindow*) override { return 0; }
    int UnregisterHotKey(int, int, IBizWindow*) override { return 0; }
    int SetCaption(const CString&) override { return 0; }
    int ActivateTab(IBizWindow*) override { return 0; }
    void ToggleCell(int) override {}
};
