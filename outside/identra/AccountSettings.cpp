#include "outside/identra/AccountSettings.h"

#include <atomic>

#include "config/Communication.h"
#include "config/QuoteConfig.h"
#include "config/QuoteSys.h"
#include "config/UrlMng.h"
#include "outside/hostora/FindService.h"

namespace {

class ProgramSettings : public AccountSettings {
public:
    Addresses GetAddresses() override {
        IQXInterfaceMng* settings = Service();
        IQxQuoteSys* system = settings ? settings->GetQuoteSys() : nullptr;
        if (!system)
            return {};
        TucConfigInfo center;
        system->GetTucConfig(&center);
        Addresses addresses{center.loginUrl,
                            center.authCodeLoginUrl,
                            center.authorityUrl,
                            center.quoteTokenUrl,
                            center.product,
                            system->GetEventUrl().Str(),
                            system->GetAddUserLogUrl().Str(),
                            {}};
        if (IUrlMng* urls = settings->GetUrlMng())
            addresses.contest = urls->GetWebUrlText("STOCKCONTEST_ACTIVITY_URL");
        return addresses;
    }

    StoredLogins Load() override {
        StoredLogins logins;
        IQxCommunication* store = Store();
        if (!store)
            return logins;
        CStringArray texts;
        store->GetRegisterAccount(&texts);
        for (INT_PTR i = 0; i + 3 < texts.GetSize(); i += 4)
            logins.accounts.push_back({texts[i], texts[i + 1], texts[i + 2], texts[i + 3]});
        store->GetLastLoginAccount(logins.lastAccount);
        store->GetLastCodeLoginName(logins.lastPhone);
        logins.rememberPassword = store->GetSavePwd() != 0;
        return logins;
    }

    void Save(const StoredLogins& logins) override {
        IQxCommunication* store = Store();
        if (!store)
            return;
        CStringArray texts;
        for (const StoredLogin& login : logins.accounts) {
            for (const CString& text : {login.name, login.password, login.passwordHash, login.nickName})
                texts.Add(text);
        }
        const int autoLogin = store->GetAutoLogin();
        store->SetRegisterAccounts(&texts, static_cast<int>(logins.accounts.size()));  // wipes all that follows
        store->SetLastLoginAccount(logins.lastAccount);
        store->SetLastCodeLoginName(logins.lastPhone);
        store->SetSavePwd(logins.rememberPassword);
        store->SetAutoLogin(autoLogin);
        store->Save();
    }

private:
    static IQXInterfaceMng* Service() { return FindService<IQXInterfaceMng>("Settara.QuoteConfig"); }
    static IQxCommunication* Store() {
        IQXInterfaceMng* settings = Service();
        return settings ? settings->GetCommunication() : nullptr;
    }
};

constinit std::atomic<AccountSettings*> replaced{nullptr};

}  // namespace

AccountSettings& AccountSettings::Get() {
    static ProgramSettings& settings = *new ProgramSettings;
    AccountSettings* other = replaced;
    return other ? *other : settings;
}

void AccountSettings::Replace(AccountSettings* settings) {
    replaced = settings;
}
