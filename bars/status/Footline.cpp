// The status bar's plug-in: what the plug-in manager calls.
#include "bars/status/DialogCommStatus.h"
#include "bars/status/StatuBar.h"
#include "marketdata/IConnectServer.h"
#include "outside/sharedon/ThreadPool.h"
#include "skin/Facette.h"

#define ENTRY extern "C" __attribute__((visibility("default")))

ENTRY int InitEntity() {
    Facette_LoadSkinResourceFromFolder("skin\\KZRSkins");
    return 1;
}

ENTRY int UninitEntity() {
    UnstallFacette();
    return 1;
}

ENTRY IBizWindow* GetEntityInstance(const char* name, HWND parent) {
    if (CString(name) != "WndStatusBar")
        return nullptr;
    auto bar = std::make_unique<CStatuBar>();
    // Until release() the unique_ptr owns the bar, so a failed Create deletes it. A parent that is
    // not a live window is treated as none.
    if (!bar->Create(CStatuBar::IDD, ::IsWindow(parent) ? CWnd::FromHandle(parent) : nullptr))
        return nullptr;
    bar->ShowWindow(SW_SHOWNA);
    return bar.release();
}

ENTRY void OnMenuMessage(const char* name, const char*) {
    // The status dialog is modal and holds the caller until it closes, while reconnecting is
    // handed to the thread pool so that the caller need not wait. Other commands are ignored.
    const CString command = name;
    if (command == "Footline.SysStatus")
        CDialogCommStatus(nullptr).DoModal();
    else if (command == "Footline.ReloadServer")
        CThreadPool::instance()->addTask([] { IConnectServer::instance()->reconnect(); });
}
