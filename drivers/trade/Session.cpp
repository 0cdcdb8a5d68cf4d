/*
 * Finds what a command needs before it acts, and settles what came of it afterwards. The lookups
 * of stocks and orders go through Account, which throws unless an account is current and has been
 * named, so a command stops there before it sends. Confirm then puts the question and throws
 * unless the answer is yes. Report comes last: it prints the outcome or throws it, notes doubt for
 * the exit code, and ends the login when the password was refused.
 */
#include "drivers/trade/Session.h"

#include <map>
#include <stdexcept>

#include "drivers/trade/Console.h"
#include "marketdata/IQuoteLine.h"
#include "outside/hostora/FindService.h"
#include "trade/Account.h"
#include "trade/BizEngine.h"
#include "trade/BusinessLogic.h"
#include "trade/Orderix.h"
#include "trade/QuotePackets.h"
#include "trade/TradeData.h"
#include "trade/feedora/Feedora.h"
#include "trade/model/Request.h"
#include "trade/model/StockLists.h"

CString ExchangeName(const CString& exchangeType) {
    static const std::map<CString, const char*> c_names{
        {"1", "Shanghai"}, {"D", "Shanghai"},          {"2", "Shenzhen"},
        {"H", "Shenzhen"}, {"9", "Shenzhen"},          {"F1", "Zhengzhou"},
        {"F2", "Dalian"},  {"F3", "Shanghai Futures"}, {"F4", "Financial Futures"}};
    const auto found = c_names.find(exchangeType);
    // A type that is not in the table comes back as it is, so the caller still has something to
    // show.
    return found == c_names.end() ? exchangeType : CString(found->second);
}

IAccount& Session::Account() const {
    IAccount* account = m_core.GetAccountMng()->GetCurrentAccount(AccountType_Trade);
    if (!account)
        throw std::runtime_error("no account is logged in");
    if (!m_isAccountNamed)
        throw std::runtime_error("name an account first: accounts ACCOUNT");
    return *account;
}

IStockBiz& Session::Stocks() const {
    IStockBiz* stocks = m_core.GetTradeBizEngine()->GetStockBiz(&Account());
    if (!stocks)
        throw std::runtime_error("this account trades no stocks");
    return *stocks;
}

StockUserInfo Session::FindSecurity(const CString& code) const {
    constexpr int c_codeTablesCome = 5000;
    IQXDSEngine* engine = FindService<IQXDSEngine>("Feedora.QXDSEngine");
    StockUserInfo info;
    // Called only once the null test below has passed. The first look costs no wait; after a miss
    // it is repeated for up to 5 s, as the code tables may still be on their way.
    const auto found = [&] { return engine->QueryCodeInfo(code, code.GetLength(), c_stockMarket, &info, 0) != 0; };
    if (!engine || !(found() || console::WaitUntil(found, c_codeTablesCome)))
        throw std::runtime_error("not found: " + code.Str());
    return info;
}

CDataItem Session::FindOrder(const CString& number) const {
    ITradeDataCore& data = *Account().GetTradeDataCore();
    // An order placed a moment ago may not be listed yet, so a miss asks for the list again and
    // waits up to 3 s.
    const auto find = [&] { return data.GetStockEntrustList()->FindItem("entrust_no", number); };
    if (!find()) {
        data.RequestData(TradeData_StockEntrust, 0);
        if (!console::WaitUntil([&] { return find() != nullptr; }, 3000))
            throw std::runtime_error("no such order: " + number.Str());
    }
    CDataItem order;
    // Looked up afresh, so that the copy is taken from the list as it stands after the wait.
    order.CopyFrom(find());
    return order;
}

std::string Session::SteerServers(const std::string& line) const {
    if (!m_steer)
        throw std::runtime_error("only with --play");
    return m_steer(line);
}

// Every request carries the password, and after a few wrong ones the broker locks the account. The accounts of one login
// share it.
void Session::EndLogin() {
    IAccountMng& accounts = *m_core.GetAccountMng();
    const int line = Account().GetConnectHandle();
    // Only accounts on the same connection go offline; those of other logins keep working.
    for (int i = 0; i < accounts.GetAccountCount(AccountType_Trade); ++i) {
        IAccount& account = *accounts.GetAccountAt(i, AccountType_Trade);
        if (account.GetConnectHandle() == line) {
            account.SetLoggedIn(0);
            account.ForceOffline(1);
        }
    }
}

void Session::Confirm(const CString& what) const {
    // Comes before the question, so that nobody says yes to a request that would not go out.
    if (!Account().IsLoggedIn() && Account().IsReconnectSuppressed())
        throw std::runtime_error("this account is offline: log in first");
    const CString question =
        "account " + Account().GetFundAccount() + " at site " + Account().GetSiteId() + ":\n" + what;
    if (!m_yes)
        console::DropTypedAhead();
    console::Print(m_yes ? question : question + " [y/n]");
    // The ending is tested first: a program told to stop neither waits for an answer nor sends by
    // way of m_yes.
    if (console::IsEnding() || (!m_yes && console::ReadLine() != "y"))
        throw std::runtime_error("not sent");
}

void Session::Report(int result, const IBaseParam& request) {
    console::DropTypedAhead();
    const CString code = request.GetResultCode(), text = request.GetResultText();
    // Doubt is tested before failure, because such an order may have reached the broker: it throws
    // whatever `result` says. A plain failure whose text mentions the password ends the login.
    if (code == c_inDoubtCode)
        NoteDoubt();
    else if (!result && !code.IsEmpty() && text.Find("密码") >= 0)
        EndLogin();
    if (!result || code == c_inDoubtCode)
        throw std::runtime_error((code.IsEmpty() ? text : code + "\t" + text).Str());
    console::Print(text.IsEmpty() ? CString("ok") : text);
}

void Session::TellMissingQuotes() const {
    if (Account().GetCategory() != TradeCategory_Futures && IQuoteLine::instance()->get().broken)
        console::PrintError("no quotes come: prices may be out of date, and stop-loss tasks see none");
}
