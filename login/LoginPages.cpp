/*
 * Opens web pages in modal windows, so each call returns after its window has closed. Most
 * addresses come from the settings through Addresses, which keeps them after the first success;
 * the agreement's address is asked for on each call. WithValue adds a query parameter where a page
 * needs one, and Open drops a page whose address is empty.
 */
#include "login/LoginPages.h"

#include "config/Communication.h"
#include "config/QuoteSys.h"
#include "login/DlgBrowser.h"
#include "login/DlgCefPop.h"
#include "login/Services.h"
#include "outside/sharedon/Url.h"
#include "platform/text/Convert.h"

namespace {

// The addresses as the first successful look into the settings found them.
const TucConfigInfo* Addresses() {
    static TucConfigInfo addresses;
    static bool isLoaded = false;
    // After a success the settings are not asked again. A failure is not remembered, so the next
    // call tries once more.
    IQxQuoteSys* settings = isLoaded ? nullptr : services::QuoteSys();
    if (settings)
        isLoaded = settings->GetTucConfig(&addresses) != 0;
    return isLoaded ? &addresses : nullptr;
}

// Adds one query parameter: "/find" becomes "/find?client_type=3", and "/find?a=1" becomes
// "/find?a=1&client_type=3". An empty address stays empty, so that Open can still recognise it.
std::string WithValue(const std::string& address, const char* name, const std::string& value) {
    if (address.empty())
        return address;
    const char* separator = address.find('?') == std::string::npos ? "?" : "&";
    // The value is converted to UTF-8 before the encoding, because the percent codes stand for its
    // bytes.
    return address + separator + name + "=" + CUrlOperator::encode(text::GbkToUtf8(value));
}

template <class Window>
void Open(const std::string& address, const char* caption) {
    if (address.empty())
        return;
    Window window;
    window.m_address = address;
    window.m_caption = caption;
    window.DoModal();
}

}  // namespace

void pages::ShowAgreement() {
    if (IQxQuoteSys* settings = services::QuoteSys())
        Open<CDlgBrowser>(settings->GetProtectUrl().Str(), "隐私协议");
}

void pages::FindPassword(int clientType) {
    const TucConfigInfo* addresses = Addresses();
    if (!addresses)
        return;
    const std::string& address = addresses->findPwdUrl;
    // An address that already names a client_type keeps its own, so the parameter is not sent
    // twice.
    const bool isTold = !clientType || address.find("client_type") != std::string::npos;
    Open<CDlgCefPop>(isTold ? address : WithValue(address, "client_type", std::to_string(clientType)), "修改密码");
}

void pages::FindAccount() {
    CStringArray accounts;
    if (IQxCommunication* settings = services::Communication())
        settings->GetRegisterAccount(&accounts);
    // The first registered account is taken; with none, the parameter is sent with an empty value.
    const CString account = accounts.IsEmpty() ? CString() : accounts[0];
    if (const TucConfigInfo* addresses = Addresses())
        Open<CDlgCefPop>(WithValue(addresses->findAccUrl, "account", account.Str()), "修改账号");
}

void pages::CorrectAccount(const CString& account) {
    if (const TucConfigInfo* addresses = Addresses())
        Open<CDlgCefPop>(WithValue(addresses->findAccCmpUrl, "account", account.Str()), "修改账号");
}

void pages::Register() {
    if (const TucConfigInfo* addresses = Addresses())
        Open<CDlgCefPop>(addresses->unused, "账号注册");
}
