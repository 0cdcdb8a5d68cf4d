// The menu bar's plug-in: entry points and services.
#include <cstring>

#include "app/MainWnd.h"
#include "bars/ToolBar.h"
#include "bars/menu/MenuFrame.h"
#include "bars/menu/Services.h"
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

// The services "Navrail.ToolBar" and "Navrail.MenuBar". There is no tool bar below the menus: it counts as hidden.
class CQXMenuMng : public IToolBar, public IMenuBar {
public:
    BOOL IsCreated(const char*, int) override { return FALSE; }
    BOOL IsCreated2(int) override { return FALSE; }
    void HideToolBar() override {}
    void ShowToolBar() override {}
    int IsToolBarShown() override { return 0; }
    void SelectButton(const char*) override {}
    void RefreshButtons() override {}
    int IsAutoHide() override { return 0; }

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
    static CDlgMenuBar* Bar() {
        CDlgMenuFrame* frame = CDlgMenuFrame::GetLive();
        return frame ? frame->GetMenuBar() : nullptr;
    }
};

CQXMenuMng g_services;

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

NAVRAIL_EXPORT void OnMenuMessage(const char* command, const char*) {
    IMainWnd* mainWnd = services::MainWnd();
    if (!command || std::strcmp(command, "Navrail.StatusBar") != 0 || !mainWnd)
        return;
    const bool visible = mainWnd->IsPanelVisible("status_bar", "public_owner");
    mainWnd->ShowPanel("status_bar", visible ? 3 : 1, "public_owner");
}
