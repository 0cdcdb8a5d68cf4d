#include "trade/data/QueryLine.h"

#include <cstdlib>

#include "platform/system/Clock.h"
#include "trade/Account.h"
#include "trade/BizEngine.h"
#include "trade/BusinessLogic.h"
#include "trade/Orderix.h"
#include "trade/channel/Core.h"
#include "trade/channel/Helpers.h"

namespace {

constexpr int c_defaultPageSize = 1000;

class CAccountQueryLine : public IQueryLine {
public:
    explicit CAccountQueryLine(IAccount* account) : m_account(account) {}

    // The logic is looked up each time: it is made after the data core, and ends before it.
    int Execute(ICommQuery* query) override {
        if (!IsOnline() && m_account->IsReconnectSuppressed())
            return 0;
        IOrderixObj* orderix = GetOrderix();
        ITradeBizEngine* engine = orderix ? orderix->GetTradeBizEngine() : nullptr;
        IBusinessLogic* logic = engine ? engine->GetBusinessLogic(m_account) : nullptr;
        return logic ? logic->Execute(query) : 0;
    }
    // The accounts of one login share its line and its password.
    void GiveUp() override {
        IAccountMng& accounts = *GetOrderix()->GetAccountMng();
        const int line = m_account->GetConnectHandle();
        for (int i = 0; i < accounts.GetAccountCount(AccountType_Trade); ++i) {
            IAccount& account = *accounts.GetAccountAt(i, AccountType_Trade);
            if (!account.IsLoggedIn() || account.GetConnectHandle() != line)
                continue;
            account.SetLoggedIn(0);
            account.ForceOffline(1);
        }
    }
    void Forget(IVQNotify* target) override { m_account->RemoveTradingCallback(target); }
    bool IsOnline() override { return IsAccountOnline(*m_account); }
    int GetConnectHandle() override { return m_account->GetConnectHandle(); }
    int GetPageSize() override {
        const int rows = std::atoi(m_account->GetRecordValues()["request_num"]);
        return rows > 0 ? rows : c_defaultPageSize;
    }
    DWORD Now() override { return GetTickCount(); }

private:
    IAccount* const m_account;
};

}  // namespace

std::unique_ptr<IQueryLine> QueryLineOf(IAccount* account) {
    return std::make_unique<CAccountQueryLine>(account);
}
