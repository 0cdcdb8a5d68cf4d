#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

#include "app/QXParam.h"
#include "diagram/holder/DlgPanelox.h"
#include "diagram/holder/tests/trial/Trial.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "outside/sharedon/LinkageParam.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"

extern "C" IBizWindow* GetEntityInstance(const char* name, HWND parent);
extern "C" void* GetServiceObject(const char* name, void*);

// The main program as the holder's windows see it: notes panels and messages.
class StandInMainWnd : public IMainWnd, public ILayoutWindow, public ILayoutPanel {
public:
    std::string notes;
    std::map<int, IBizWindow*> listeners;
    HWND window = nullptr;
    bool panelsVisible = true;

    std::string TakeNotes() { return std::exchange(notes, {}); }

    int SendLinkageMsg(int message, CLinkageParam* bag, int, int post) override {
        notes += (post ? "post " : "send ") + std::to_string(message);
        CString key, value;
        for (POSITION position = bag->GetStartPosition(); position;) {
            bag->GetNextAssoc(position, key, value);
            notes += " " + key.Str() + "=" + value.Str();
        }
        notes += "; ";
        return 0;
    }
    int ShowPanel(const CString& panel, int mode, const CString&) override {
        notes += "panel " + panel.Str() + " " + std::to_string(mode) + "; ";
        return 1;
    }
    BOOL IsPanelVisible(const CString&, const CString&) override { return panelsVisible; }
    BOOL IsPanelActive(const CString&, const CString&) override { return TRUE; }
    HWND GetMainHwnd() override { return window; }
    int ExecuteMenuCommand(const CString& module, const CString& command, const CString& parameter) override {
        notes += module.Str() + "." + command.Str() + " " + parameter.Str() + "; ";
        return 1;
    }
    int RegisterLinkage(int message, IBizWindow* listener) override { return listeners[message] = listener, 1; }
    int UnregisterLinkage(int message, IBizWindow*) override { return static_cast<int>(listeners.erase(message)); }
    ILayoutWindow* GetLayoutWindow() override { return this; }
    CString GetWindowLayoutKey(IBizWindow*) override { return "[test]page"; }
    int GetHostControlId() override { return 77; }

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
    int AddTickListener(IVQNotify*, int) override { return 0; }
    int RemoveTickListener(IVQNotify*) override { return 0; }
    int AddClockTimer(ITimerCallback*, int, int, int) override { return 0; }
    int AddIntervalTimer(ITimerCallback*, int) override { return 0; }
    bool RemoveTimer(int) override { return false; }
    bool ReservedSlot25() override { return false; }
    void RestartApp(void*) override {}
    void SetF10BrowseInfo(const CString&, int, const CString&) override {}
    BOOL IsF10BrowseVisible() override { return FALSE; }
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

// An installation of its own whose modules are the built ones and the test module. One for the process, because the
// modules keep what they have read.
class TestProgram {
public:
    static TestProgram& Get() {
        static TestProgram& program = *new TestProgram;
        return program;
    }
    StandInMainWnd main;

private:
    TestProgram() {
        const std::filesystem::path root = m_installation.Folder();
        std::filesystem::copy(std::string(VELMORA_SOURCE_DIR) + "/install", root,
                              std::filesystem::copy_options::recursive);
        const auto bin = root / "bin";
        std::filesystem::create_directories(bin);
        for (const auto& module : std::filesystem::directory_iterator(std::string(VELMORA_INSTALLATION) + "/bin"))
            std::filesystem::create_symlink(module.path(), bin / module.path().filename());
        const std::string trial = std::string(VELMORA_INSTALLATION) + "/../tests/modules/Trial.so";
        std::filesystem::create_symlink(trial, bin / "Trial.so");
        setenv("VELMORA_BIN", bin.c_str(), 1);
        setenv("HOME", root.c_str(), 1);
        setenv("XDG_CONFIG_HOME", root.c_str(), 1);
        IModulePluginMgr::getInstance()->SetMainWnd(&main);
        std::atexit([] { Get().m_installation.~TemporaryInstallation(); });
    }
    TemporaryInstallation m_installation;
};

// A window of the holder in a frame, as a layout of the main program holds it.
class Stage : public testing::Test {
protected:
    Stage() : program(TestProgram::Get()) {
        frame.CreateEx(0, AfxRegisterWndClass(CS_DBLCLKS), "frame", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN,
                       CRect(0, 0, 600, 400), nullptr, 0);
        program.main.window = frame;
        trial::TakeNotes();
        program.main.TakeNotes();
    }
    ~Stage() override {
        Close();
        frame.DestroyWindow();
        EXPECT_EQ(trial::Living(), 0);
    }

    // The pages below default/Public. Read by the first view after all others are gone.
    void Pages(const std::string& pages, const std::string& rest = "") {
        const std::string text = "<?xml version=\"1.0\" encoding=\"UTF-8\"?><root><default><Public>" + pages +
                                 "</Public></default>" + rest + "</root>";
        for (const char* edition : {"", "_AMBREL", "_TESMIR", "_SORVANE", "_VALTRI", "_QUARRO", "_DRAVON"})
            files::Write(std::string("public/layout/diagram/DiagramLayout") + edition + ".xml", text);
    }

    CDiagramViewBase& Open(const char* viewClass, const char* layout) {
        params.SetString("ViewClassName", viewClass);
        params.SetString("LayoutName", layout);
        window = static_cast<CDlgPanelox*>(GetEntityInstance("WndPanelox", frame));
        window->MoveWindow(0, 0, 600, 400);
        window->Init(&program.main, &program.main, &params);
        hand::Settle();
        return *window->GetView();
    }
    void Close() {
        if (window)
            window->DestroyWindow();
        window = nullptr;
    }

    TestProgram& program;
    CWnd frame;
    CQXParam params;
    CDlgPanelox* window = nullptr;
};

inline std::string Diagram(const std::string& name, const std::string& more = "") {
    return "<Diagram caption=\"" + name + "\" location=\"Trial." + name + "\" " + more + "/>";
}

inline common::CodeProperty Stock(const std::string& code) {
    common::CodeProperty stock;
    stock.code = {common::TYPE_STOCK, common::MARKET_SH, code};
    return stock;
}
