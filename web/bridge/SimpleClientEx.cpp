/*
 * Extends the simple client for browser dialogs: it offers the page further functions and turns
 * each call of one into an operation of the dialog. One table serves both ends, since GetSettings
 * publishes its names and OnCall looks the called name up in it. Names that the table lacks go on
 * to the base class. The client also puts two account values into the page's local storage and
 * reports a failed load to the dialog.
 */
#include "web/bridge/SimpleClientEx.h"

#include <map>

#include "helpers/window/OwnPages.h"
#include "outside/identra/LoginAccount.h"
#include "web/bridge/WindowFunctions.h"
#include "web/dialogs/CefDlgBase.h"

namespace {

// Holds only a reference to the values, so it must not outlive the call that made it. Reading past
// the end gives an empty text or 0, which lets the operations below take short calls.
struct Arguments {
    const web::Values& all;
    std::string Text(size_t index) const { return ArgumentAt(all, index).Text().Str(); }
    int Int(size_t index) const { return ArgumentAt(all, index).Int(); }
};

using Operation = void (*)(CCefDlgBase& dialog, Arguments arguments);

// A new message needs only an entry here, as both its publication and its dispatch read this map.
// The lambdas capture nothing, which is what lets them convert to the plain function pointer
// Operation.
const std::map<CString, Operation>& PageMessages() {
    static const std::map<CString, Operation> messages{
        {"changeCode_msg",
         [](auto& dialog, auto a) {
             // Unlike the other messages, this one is dropped unless it has exactly two arguments.
             if (a.all.size() == 2)
                 dialog.OpenCodeByType(a.Text(0), a.Int(1));
         }},
        {"OpenMyFavorShare_msg", [](auto& dialog, auto) { dialog.OpenSelfStockReport(); }},
        {"goToSelfStock_msg", [](auto& dialog, auto) { dialog.OpenSelfStockLayout(); }},
        {"OpenQuotes_msg", [](auto& dialog, auto) { dialog.OpenStockAndInfo(); }},
        {"OpenVideo_msg", [](auto& dialog, auto a) { dialog.OpenVideo(a.Text(0)); }},
        {"SetModuleName_msg", [](auto& dialog, auto a) { dialog.SetModuleName(a.Text(0)); }},
        {"SetPolicyContent_msg", [](auto& dialog, auto a) { dialog.SetPolicyContent(a.Text(0)); }},
        {"OpenZhiBoDlg_msg", [](auto& dialog, auto a) { dialog.OpenLiveWindow(a.Text(0), a.Text(1)); }},
        {"CloseZhiBoDlg_msg", [](auto& dialog, auto) { dialog.ClosePage(); }},
        {"MaxOrMinZhiBoDlg_msg", [](auto& dialog, auto a) { dialog.MaxOrMinWindow(a.Int(0)); }},
        {"ReturnZhiBo_msg", [](auto& dialog, auto a) { dialog.ReturnToQuote(a.Text(0)); }},
        {"CloseCefDlg_msg", [](auto& dialog, auto) { dialog.ClosePage(); }},
        {"returnHome_msg", [](auto& dialog, auto) { dialog.ReturnHome(); }},
        {"updateS1FinalSignStatus_msg", [](auto& dialog, auto) { dialog.UpdateSignStatus(); }},
        {"closeAndOpen_msg", [](auto& dialog, auto a) { dialog.CloseAndOpenQuoteBrowser(a.Text(0)); }},
        {"questionnaireDlg_msg", [](auto& dialog, auto) { dialog.OpenQuestionnaire(); }},
        {"OpenMyself_msg", [](auto& dialog, auto a) { dialog.OpenPagePopup(a.Text(0), a.Text(1)); }},
        {"showhtml_msg", [](auto& dialog, auto a) { dialog.ShowDetailPage(a.Text(0)); }},
        {"goToAdPop_msg", [](auto& dialog, auto a) { dialog.OpenQuoteBrowserPage(a.Text(0)); }},
        {"ChangeCodeEx_msg", [](auto& dialog, auto a) { dialog.OpenCodeByMarket(a.Text(0), a.Int(1), a.Int(2)); }},
        {"openCode_msg", [](auto& dialog, auto a) { dialog.OpenCode(a.Text(0), a.Text(1), a.Int(2)); }},
    };
    return messages;
}

// Key and value both become script literals. The closing semicolon lets several of these
// statements be joined into one script.
CString StoreInPage(const char* key, const CString& value) {
    return "localStorage.setItem(" + ScriptLiteral(key) + ", " + ScriptLiteral(value) + ");";
}

}  // namespace

CSimpleClientEx::CSimpleClientEx(CCefDlgBase& dialog, COLORREF background)
    : CSimpleClient(dialog, background), m_dialog(dialog) {}

web::PageSettings CSimpleClientEx::GetSettings() const {
    // The base settings come first, so the window functions and the background stay and the
    // messages are added to them.
    web::PageSettings settings = CSimpleClient::GetSettings();
    for (const auto& [name, operation] : PageMessages())
        settings.functions.push_back(name);
    ILoginAccount* account = ILoginAccount::instance();
    // The values are read when the browser is created, which Load does just once until Close. A
    // later change of the account does not reach the script of a browser that already exists.
    settings.script = StoreInPage("queryUserPrivilegeIndex", account->GetUserPrivilegeIndex()) +
                      StoreInPage("queryUserPrivilegeModelForHomePagePc", account->GetUserPrivilegeModel());
    return settings;
}

// The leading comma continues a list of fields that the caller has begun.
CString CSimpleClientEx::MoreOfPageChange() const {
    return m_reloadOnShow ? R"(,"reload":true)" : R"(,"reload":false)";
}

// A window without a close box must not hold the user when its page does not come.
void CSimpleClientEx::OnLoadFailed(const CString& reason, int status) {
    // The base class records the failure, on which its later decision to load again depends.
    CSimpleClient::OnLoadFailed(reason, status);
    m_dialog.ShowSystemMenu(TRUE);
}

void CSimpleClientEx::OnMayClose() {
    m_dialog.SetBrowserClosed();
}

web::Value CSimpleClientEx::OnCall(const CString& function, const web::Values& arguments) {
    const auto message = PageMessages().find(function);
    if (message == PageMessages().end())
        return CSimpleClient::OnCall(function, arguments);
    // The operations give no result, so the page gets an empty value. Nothing of this object is
    // used after the call.
    message->second(m_dialog, {arguments});
    return {};
}
