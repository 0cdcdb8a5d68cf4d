// Nobody is logged in here: this account takes the place of the real one. Servers played on this machine accept it.
// The market data library has to find it, so it is visible.
#pragma GCC visibility push(default)
#include "outside/identra/LoginAccount.h"
#pragma GCC visibility pop

namespace {

class DriverAccount : public ILoginAccount {
public:
    common::Result Login(const CString&, const CString&, const int*, LoginAccountInfo*) override { return {}; }
    common::Result GetAccountInfo(LoginAccountInfo& info) override {
        info.userId = "driver";
        return {};
    }
    common::Result SaveLoginInput(const CString&, const CString&, const CString&, bool) override { return {}; }
    std::string GetQuoteToken(bool) override { return std::string(32, '0'); }
    void GetAccountKey(std::string& key) override { key = "driver"; }
    CString GetValue(const CString& address) override { return address; }
    CString GetUserPrivilegeIndex() override { return ""; }
    CString GetUserPrivilegeModel() override { return ""; }
    CString GetLogoUrl() override { return ""; }
    bool IsGuideNeeded() override { return false; }
    void SetGray(bool) override {}
    bool IsGray() override { return false; }
};

}  // namespace

ILoginAccount* ILoginAccount::instance() {
    static DriverAccount account;
    return &account;
}
