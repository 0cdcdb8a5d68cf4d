// What the plug-in manager calls.
#include <strings.h>

#include <cstring>

#include "config/QuoteSys.h"
#include "helpers/window/Background.h"
#include "marketdata/IMessages.h"
#include "outside/sharedon/CustomServiceHelper.h"
#include "skin/Facette.h"
#include "web/DlgCefPopMgr.h"
#include "web/diagrams/DrawQuoteBrowser.h"
#include "web/plugin/Services.h"
#include "web/plugin/WebpaneObj.h"
#include "web/sites/DialogSiteBrowse.h"
#include "web/sites/DialogValtriTool.h"
#include "web/sites/EmbedBrowserWnd.h"

// C linkage keeps the names unmangled and default visibility exports them, so they can be looked
// up by their plain names.
#define ENTRY extern "C" __attribute__((visibility("default")))

namespace {

class CWebpaneApp : public CWinApp {
public:
    CWebpaneApp() : CWinApp("Webpane") {}
};

CWebpaneApp g_app;

// They are there as long as the process: their windows may end after the module has heard of its end.
template <class Object>
Object& The() {
    // Made at the first call, one for each type, and deliberately not deleted: no destructor runs
    // at exit.
    static Object& object = *new Object;
    return object;
}

// A window that exists is returned as it is, whatever the parent. Without one a parent is needed,
// and null tells that none could be made.
IBizWindow* WithWindow(CQXBizDialog& dialog, UINT id, CWnd* parent) {
    if (dialog.GetSafeHwnd())
        return &dialog;
    if (!parent || !dialog.Create(id, parent))
        return nullptr;
    dialog.ShowWindow(SW_SHOW);
    return &dialog;
}

// Unlike WithWindow, this makes a new assistant at each call. The unique_ptr frees it if creation
// fails; after release() it lives until its window ends.
IBizWindow* MakeAssistant(CWnd* parent) {
    auto assistant = std::make_unique<CDialogValtriTool>();
    if (!assistant->Create(4003, parent))
        return nullptr;
    assistant->ShowWindow(SW_SHOW);
    return assistant.release();
}

// A service that is slow holds up no start.
void AskForQuestionnaire() {
    // The outer part does the slow asking and returns the step that shows the dialog, or null when
    // there is nothing to show.
    InBackground([]() -> std::function<void()> {
        bool present = false, closable = false;
        std::string address;
        IMessages::instance()->getQuestionnaire(&present, &address, &closable);
        if (!present)
            return nullptr;
        return [=]() mutable { CDlgCefPopMgr().ShowQuestionnaireDlg(address, closable); };
    });
}

void AskForAgreements() {
    InBackground([] {
        // The initialiser of data runs with the outer lambda, so the fetch is done in the
        // background and the inner one has only to show it.
        return [data = IMessages::instance()->getAgreementFrame()] { CDlgCefPopMgr().ShowAgreementFrame(data); };
    });
}

void OpenSite(const CString& site) {
    const CString address = ResolveAddress(site);
    if (address.IsEmpty())
        return;
    // Without settings, or with inside browsing switched off, the address is handed to Launch
    // instead of a tab.
    IQxQuoteSys* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    if (!settings || !settings->GetSupportInsideWebrowser()) {
        CustomServiceHelper::Launch(address);
        return;
    }
    // The panel comes first, because a tab needs the window as its parent; if there is still none,
    // the request is dropped.
    ShowPanel("quote_site_browse");
    CDialogSiteBrowse& sites = The<CDialogSiteBrowse>();
    if (!sites.GetSafeHwnd())
        return;
    sites.OpenAddress(address);
    sites.BringWindowToTop();
}

// Tells whether `name` is a beginning of `whole`, ignoring case; the shorter text is the second
// argument.
bool Begins(const char* whole, const char* name) {
    return strncasecmp(whole, name, strlen(name)) == 0;
}

}  // namespace

ENTRY int InitEntity() {
    Facette_LoadSkinResourceFromFolder("skin\\KZRSkins");
    return 1;
}

ENTRY int UninitEntity() {
    UnstallFacette();
    return 1;
}

ENTRY int OnFrameNotify(int code) {
    constexpr int c_frameClosing = 1;
    if (code == c_frameClosing)
        CDrawQuoteBrowser::CloseAllBrowsers();
    return 1;
}

ENTRY void* GetServiceObject(const char* name, void*) {
    // The cast to IWebpane comes before the pointer loses its type: a caller must turn the void*
    // back into exactly that interface.
    return name && strcmp(name, "MainInterface") == 0 ? static_cast<IWebpane*>(&The<CWebpaneObj>()) : nullptr;
}

// The first three names give a window. The two dialog names merely start a question in the
// background and return null, since their dialogs show themselves later.
ENTRY IBizWindow* GetEntityInstance(const char* name, HWND parentWindow) {
    const CString entity = name;
    CWnd* const parent = ::IsWindow(parentWindow) ? CWnd::FromHandle(parentWindow) : nullptr;
    if (entity == "WndSiteBrowse")
        return WithWindow(The<CDialogSiteBrowse>(), 4001, parent);
    if (entity == "EmbedBrowser")
        return WithWindow(The<CEmbedBrowserWnd>(), 4002, parent);
    if (entity == "WndValtriTool")
        return MakeAssistant(parent);
    if (entity == "QuestionnaireDlg")
        AskForQuestionnaire();
    else if (entity == "CCMDlg")
        AskForAgreements();
    return nullptr;
}

ENTRY IDrawBase* GetDiagramInstance(const char* name) {
    // The given name may be shortened: "Quote" fits both and gets the plain browser, as that is
    // tested first. "QuoteBrowserEx" is longer than "QuoteBrowser", fails here and reaches the
    // second test.
    if (name && Begins("QuoteBrowser", name))
        return new CDrawQuoteBrowser;
    return name && Begins("QuoteBrowserEx", name) ? new CDrawQuoteBrowserEx : nullptr;
}

ENTRY void OnMenuMessage(const char* name, const char* parameter) {
    const CString command = name, address = parameter;
    if (command == "Webpane.Web") {
        OpenSite(address);
    } else if (command == "Webpane.OpenEmbedBrowserDirect") {
        ShowPanel("embed_browser");
        // An empty address just shows the panel with the page it already has.
        if (!address.IsEmpty())
            The<CEmbedBrowserWnd>().Navigate(address);
    } else if (IMainWnd* main = command == "Webpane.EmbedBrowser" ? MainWnd() : nullptr) {
        // `main` is null for any other command, so unknown ones end here without effect.
        main->ClosePanel("quote_site_browse", "public_owner");
        ShowPanel("embed_browser");
    }
}

ENTRY BOOL DLLPreTranslateMsg(MSG* message) {
    return g_app.PreTranslateMessage(message);
}
