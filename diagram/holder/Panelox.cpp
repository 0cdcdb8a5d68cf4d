// What the plug-in manager calls.
#include "diagram/holder/Panelox.h"

#include <cstring>

#include "diagram/holder/Advertisements.h"
#include "diagram/holder/DiagramFactory.h"
#include "diagram/holder/DiagramRegistry.h"
#include "diagram/holder/DialogHisToolBar.h"
#include "diagram/holder/DlgPanelox.h"
#include "diagram/holder/LayerFactory.h"
#include "diagram/holder/LayoutDocuments.h"
#include "diagram/holder/MenuCommands.h"
#include "diagram/holder/Pages.h"
#include "diagram/holder/Services.h"
#include "skin/Facette.h"

// C linkage keeps the plain name and default visibility exports it, so the plug-in manager can
// look the function up by name.
#define ENTRY extern "C" __attribute__((visibility("default")))

namespace {

CWinApp thePaneloxApp("Panelox");

// Writes when an entry point begins and ends.
class CTrace {
public:
    // Whether to write is decided once, so BEGIN and END come as a pair even if the log level
    // changes in between. The name is kept as a pointer and must outlive the object; the callers
    // pass literals.
    explicit CTrace(const char* function, const CString& text = "")
        : m_function(function), m_writes(theLog.IsEnabledFor(c_level)), m_start(theLog.GetTickCount()) {
        if (m_writes)
            theLog.FormatLog(c_level, "%s ", "BEGIN:%s", m_function, text);
    }
    ~CTrace() {
        // END carries the ticks that the call took.
        if (m_writes)
            theLog.FormatLog(c_level, "%s ", "END:%d", m_function, theLog.GetTickCount() - m_start);
    }

private:
    static constexpr int c_level = 5000;
    const char* m_function;
    bool m_writes;
    unsigned m_start;
};

class CDiagramPages : public IDiagramPages {
public:
    static CDiagramPages& Get() {
        // Initialising a local static is thread-safe, so the first caller may be on any thread.
        // The object is never deleted.
        static CDiagramPages& pages = *new CDiagramPages;
        return pages;
    }
    bool HasPage(const char* page) override { return m_pages.contains(page); }

private:
    // Read once at construction and constant afterwards, so HasPage needs no lock. Modules
    // installed later do not show up before a restart.
    const std::set<std::string> m_pages = ListPages();
};

}  // namespace

ENTRY int InitEntity() {
    CTrace trace("InitEntity");
    Facette_LoadSkinResourceFromFolder("skin\\KZRSkins");
    return 1;
}

ENTRY int UninitEntity() {
    CTrace trace("UninitEntity");
    // Layers go first, because their destructors still destroy windows. The diagram factory and
    // the skin follow, as closing windows may still use them.
    CDiagramLayerFactory::Get().Close();
    ClearDiagramRegistry();
    CDiagramFactory::Get().Close();
    UnstallFacette();
    return 1;
}

ENTRY int OnFrameNotify(int code) {
    CString text;
    text.Format("%d", code);
    CTrace trace("OnFrameNotify", text);
    constexpr int frameDestroyed = 1;
    // The other codes are just traced. UninitEntity clears the registry too, so clearing twice has
    // to be possible.
    if (code == frameDestroyed)
        ClearDiagramRegistry();
    return 1;
}

ENTRY void* GetServiceObject(const char* name, void*) {
    // The names come without the "Panelox." that callers of FindService write. The cast to the
    // interface matters: the caller gets a void* and can turn it back only into exactly that type.
    if (!strcmp(name, "DiagramFactory"))
        return static_cast<IDiagramFactory*>(&CDiagramFactory::Get());
    if (!strcmp(name, "DiagramPages"))
        return static_cast<IDiagramPages*>(&CDiagramPages::Get());
    if (!strcmp(name, "DiagramLayerFactory"))
        return static_cast<IDiagramLayerFactory*>(&CDiagramLayerFactory::Get());
    return nullptr;
}

ENTRY IBizWindow* GetEntityInstance(const char* name, HWND parent) {
    const CString entity = name;
    // A handle that is no window becomes a null parent.
    CWnd* const parentWindow = ::IsWindow(parent) ? CWnd::FromHandle(parent) : nullptr;
    if (entity == "WndPanelox") {
        // Made with the default autoDelete, unlike the window of CDiagramLayerNode: once created,
        // it is handed to the manager and not deleted here.
        auto* window = new CDlgPanelox;
        if (window->Create(parentWindow)) {
            window->ShowWindow(SW_SHOW);
            return window;
        }
        // Create failed, so nobody else has the object and it is deleted here.
        delete window;
    } else if (entity == "WndHisToolBar") {
        auto* window = new CDialogHisToolBar;
        if (window->Create(parentWindow)) {
            window->ShowWindow(SW_SHOW);
            return window;
        }
        delete window;
    } else if (entity == "NewUserDlg") {
        ShowNewUserPicture();
    } else if (entity == "AdPopDlg") {
        ShowAdvertisements();
    }
    // Also the answer for the two pop-ups, which are shown but give the manager no window to hold.
    return nullptr;
}

ENTRY void OnMenuMessage(const char* command, const char* param) {
    RunMenuCommand(command, param);
}

ENTRY BOOL DLLPreTranslateMsg(MSG* message) {
    return thePaneloxApp.PreTranslateMessage(message);
}
