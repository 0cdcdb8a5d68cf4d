// The menu bar's plug-in: entry points and services.
#include <strings.h>

#include <cstring>

#include "app/Verbs.h"
#include "bars/ToolBar.h"
#include "bars/left/LeftBar.h"
#include "bars/menu/MenuFrame.h"
#include "bars/menu/Services.h"
#include "config/FindSettings.h"
#include "config/QuoteSys.h"
#include "skin/Facette.h"

#define NAVRAIL_EXPORT extern "C" __attribute__((visibility("default")))

namespace {

class CNavrailApp : public CWinApp {
public:
    BOOL InitInstance() override {
        Facette_LoadSkinResourceFromFolder("skin\\KZRSkins");
        return TRUE;
    }
    int ExitInstance() override {
        UnstallFacette();
        return CWinApp::ExitInstance();
    }
};

CNavrailApp g_app;

// The services "Navrail.ToolBar" and "Navrail.MenuBar".
class CQXMenuMng : public IToolBar, public IMenuBar {
public:
    BOOL IsCreated(const char*, int) override { return IsCreated2(0); }
    BOOL IsCreated2(int) override { return Frame() && Frame()->HasToolBar(); }
    void HideToolBar() override { Apply(SW_HIDE); }
    void ShowToolBar() override { Apply(SW_SHOW); }
    int IsToolBarShown() override { return Frame() && Frame()->IsToolBarShown(); }
    void SelectButton(const char* name) override {
        if (CDlgToolBarEx* left = CLeftMenuBar::Get().GetWindow())
            left->MarkButton(name);
    }
    // The main window calls it when it moves. There is nothing to wait for: only this thread changes buttons.
    void RefreshButtons() override { CDlgMenuFrame::HideAutoToolBar(); }
    int IsAutoHide() override { return Frame() && Frame()->IsAutoHide(); }

    int SetItemState(const char* action, int state, const char* extra) override {
        CDlgMenuBar* bar = Bar();
        return bar ? bar->SetItemState(action, state, extra) : 0;
    }
    int GetItemState(const char* action, const char* extra) override {
        CMenuTopButton* top = nullptr;
        CMenuItem* item = nullptr;
        CDlgMenuBar* bar = Bar();
        return bar && bar->FindMenuItem(action, extra, &top, &item) ? item->check : 0;
    }
    void SelectMenu(int on) override {
        if (CDlgMenuBar* bar = Bar())
            bar->SetButtonPairState(on);
    }

private:
    static CDlgMenuFrame* Frame() { return CDlgMenuFrame::GetLive(); }
    static CDlgMenuBar* Bar() { return Frame() ? Frame()->GetMenuBar() : nullptr; }
    static void Apply(int mode) {
        if (Frame())
            Frame()->ApplyToolBarState(mode);
    }
};

CQXMenuMng g_services;

void ToggleStatusBar() {
    IMainWnd* mainWnd = MainWnd();
    if (!mainWnd)
        return;
    const bool show = !mainWnd->IsPanelVisible("status_bar", "public_owner");
    if (IQxQuoteSys* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys))
        settings->SetStatusBarShow(show);
    if (show)
        ShowPanel("status_bar");
    else
        HidePanel("status_bar");
}

}  // namespace

NAVRAIL_EXPORT int InitEntity() {
    return 1;
}
NAVRAIL_EXPORT int UninitEntity() {
    return 1;
}
NAVRAIL_EXPORT int OnFrameNotify(int) {
    return 1;
}

NAVRAIL_EXPORT IBizWindow* GetEntityInstance(const char* name, HWND parent) {
    if (!name || std::strcmp(name, "WndMenuFrame") != 0)
        return nullptr;
    CDlgMenuFrame* frame = CDlgMenuFrame::GetLive();
    if (!frame) {
        frame = new CDlgMenuFrame;
        if (!frame->Create(1001, CWnd::FromHandle(parent))) {
            delete frame;
            return nullptr;
        }
    }
    return frame;
}

NAVRAIL_EXPORT void* GetServiceObject(const char* name, void*) {
    if (name && std::strcmp(name, "ToolBar") == 0)
        return static_cast<IToolBar*>(&g_services);
    if (name && std::strcmp(name, "MenuBar") == 0)
        return static_cast<IMenuBar*>(&g_services);
    return nullptr;
}

// Any beginning of a name will do; of several the last one counts.
NAVRAIL_EXPORT IDrawBase* GetDiagramInstance(const char* name) {
    const auto begins = [name](const char* whole) { return name && strncasecmp(whole, name, strlen(name)) == 0; };
    if (begins("SelfBlockList"))
        return &CSelfBlockList::Get();
    if (begins("LeftUserInfo"))
        return &CLeftUserInfo::Get();
    return begins("LeftMenuBar") ? &CLeftMenuBar::Get() : nullptr;
}

NAVRAIL_EXPORT void OnMenuMessage(const char* name, const char*) {
    const CString command = name;
    CDlgMenuFrame* frame = CDlgMenuFrame::GetLive();
    if (command == "Navrail.StatusBar")
        ToggleStatusBar();
    else if (command == "Navrail.AutoToolBar" && frame)
        frame->ToggleAutoHide();
    else if (command == "Navrail.ToolBar" && frame && !frame->IsAutoHide())
        frame->ApplyToolBarState(frame->IsToolBarShown() ? SW_HIDE : SW_SHOW);
}
