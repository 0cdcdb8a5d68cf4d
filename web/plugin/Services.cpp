/*
 * Moves the client's windows by linkage messages and prepares addresses for pages. ResolveAddress
 * makes an address whole first; WithToken and WithH5Version then add their parameter through
 * WithQuery. A missing main window gives null, and missing settings give an empty base.
 */
#include "web/plugin/Services.h"

#include "config/UrlMng.h"
#include "helpers/window/OwnPages.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/mfc/Wnd.h"

CWnd* MainFrame() {
    IMainWnd* main = MainWnd();
    return main ? CWnd::FromHandle(main->GetMainHwnd()) : nullptr;
}

void GoHome() {
    TellWindows(LINKAGE_TOOL_BUTTON, {{"toolbar_id", "home"}, {"toolbar_option", ""}, {"toolbar_name", ""}},
                Delivery::Queued, "Button");
}

bool OpenStockAndInfoPage() {
    return TellWindows(LINKAGE_OPEN_LAYOUT, {{"diagram_layout_name", "StockAndInfo"}});
}

CString ResolveAddress(const CString& option) {
    if (!IsWebPage(option))
        return "";
    if (IsWebAddress(option))
        return option;
    IUrlMng* addresses = FindSettings(&IQXInterfaceMng::GetUrlMng);
    const CString base = addresses ? addresses->GetWebUrlText("Base") : "";
    CString address = option;
    // With base B, "{Base}/x" becomes B/x by replacement; in a bare "x" nothing is replaced, so it
    // is joined to B/x.
    return address.Replace("{Base}", base) > 0 ? address : base + "/" + option;
}

CString WithQuery(const CString& address, const char* name, const CString& value) {
    CUrl url(address.Str());
    url.setQuery(name, value.Str());
    return url.toString();
}

CString WithToken(const CString& address) {
    LoginAccountInfo account;
    ILoginAccount::instance()->GetAccountInfo(account);
    // Any other address comes back unchanged, so the token stays out of it.
    return IsOwnSafeAddress(address.Str()) ? WithQuery(address, "token", account.token) : address;
}

CString WithH5Version(const CString& address) {
    const CString version = IVersionDefine::instance()->GetH5Version();
    return version.IsEmpty() ? address : WithQuery(address, "apph5version", version);
}
