#include "login/LoginPages.h"

#include "config/Communication.h"
#include "config/QuoteSys.h"
#include "login/DlgBrowser.h"
#include "login/DlgCefPop.h"
#include "login/Services.h"
#include "outside/sharedon/Url.h"

namespace {

// The addresses as the first successful look into the settings found them.
const TucConfigInfo* Addresses() {
    static TucConfigInfo addresses;
    static bool isLoaded = false;
    IQxQuoteSys* settings = isLoaded ? nullptr : services::QuoteSys();
    if (settings)
        isLoaded = settings->GetTucConfig(&addresses) != 0;
    return isLoaded ? &addresses : nullptr;
}

template <class Window>
void Open(const std::string& address, const char* caption) {
    if (address.empty())
        return;
    Window window;
    window.m_url = address;
    window.m_caption = caption;
    window.DoModal();
}

void OpenForAccount(const std::string& address, const CString& account) {
    CUrl url(address);
    url.setQuery("account", account.Str());
    if (!address.empty())
        Open<CDlgCefPop>(url.toString(), "修改账号");
}

}  // namespace

void pages::ShowAgreement() {
    if (IQxQuoteSys* settings = services::QuoteSys())
        Open<CDlgBrowser>(settings->GetProtectUrl().Str(), "隐私协议");
}

void pages::FindPassword(int clientType) {
    const TucConfigInfo* addresses = Addresses();
    CUrl url(addresses ? addresses->findPwdUrl : "");
    if (clientType && !url.hasQuery("client_type"))
        url.setQuery("client_type", std::to_string(clientType));
    if (addresses && !addresses->findPwdUrl.empty())
        Open<CDlgCefPop>(url.toString(), "修改密码");
}

void pages::FindAccount() {
    IQxCommunication* settings = services::Communication();
    CStringArray accounts;
    if (settings)
        settings->GetRegisterAccount(&accounts);
    if (const TucConfigInfo* addresses = Addresses())
        OpenForAccount(addresses->findAccUrl, accounts.IsEmpty() ? CString() : accounts[0]);
}

void pages::CorrectAccount(const CString& account) {
    if (const TucConfigInfo* addresses = Addresses())
        OpenForAccount(addresses->findAccCmpUrl, account);
}

void pages::Register() {
    if (const TucConfigInfo* addresses = Addresses())
        Open<CDlgCefPop>(addresses->unused, "账号注册");
}
