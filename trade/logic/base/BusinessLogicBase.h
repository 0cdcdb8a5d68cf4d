#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "trade/BusinessLogic.h"
#include "trade/Trading.h"
#include "trade/channel/UiThread.h"
#include "trade/logic/base/TradeDay.h"
#include "trade/model/AccountLists.h"
#include "trade/model/Catalogue.h"

class ITradeDataCore;
class IWithdrawAndEntrust;

// What the business logic of all kinds shares; above all the one door through which requests leave. It lives on the UI
// thread. Only a login runs its synchronous query from the account's thread, and that touches nothing but the account.
class CBusinessLogic : public CInterface, public virtual IBusinessLogic, public ITradingAsyncCallBack {
public:
    enum RunAs { AsOrder = 0, AsQuery = 1 };

    void SetAccount(IAccount* account) override;
    int Execute(ICommQuery* query) override;
    int ExecuteEx(ICommQuery* query) override { return Execute(query); }
    int ExecuteQuery(ICommQuery* query) override { return Execute(query); }
    IBaseParam* CreateRequest(int requestNo) override;
    int QueryStockAccount(IReqQueryStockAccount* query) override;
    int QueryBank(IReqQueryBank* query) override;
    int QueryUserInfo(IReqQueryUserInfo* query) override;
    int BankStockTransfer(IReqBankStockTransfer* request) override;
    int ChangePassword(IReqChangePassword* request) override;
    int ModifyUserInfo(IReqModifyUserInfo* request) override;
    void RemoveNotifyWindow(HWND window) override;
    void RemoveNotifyCallback(IVQNotify* callback) override;
    int StartTimer() override;
    IDataList* CreateDataList() override;
    void AllocateEntrustAmount(IStockAccountList* accounts, int64_t total, int unit, int divisor, int mode,
                               const CString& capField, bool distributeRest) override;

    // Sends the request once and never again. An order gets a mark; without an answer it is in doubt. After 1 for a
    // request with a notify target, that request is no longer the caller's and must not be touched.
    int DoRequest(IBaseParam* request, int requestNo, RunAs runAs);

    template <class Request>
    Held<Request> MakeRequest(int requestNo) {
        return RequestAs<Request>(CreateRequest(requestNo));
    }
    // For what keeps the lists current: the target owns the query once it is told. Without a line nothing is sent, and
    // no login is brought about.
    bool Ask(Held<ICommQuery> query, IVQNotify& target);

    IAccount& Account() const { return *m_account; }
    ITradeDataCore& Data() const { return *m_data; }
    bool IsOnline() const;
    IStockAccountList* GetStockAccountList() const { return m_stockAccounts.get(); }
    IWithdrawAndEntrust* FindWithdrawAndEntrust(const CString& entrustNo) const;

    bool IsPast(const IDataItem& news) const { return m_day.IsPast(news); }  // of an earlier day than others
    void FollowDay(const IDataItem& news);   // of an accepted order, or pushed: before it is taken for today's
    void LearnDay(const IDataList* orders);  // that have just been loaded

protected:
    ~CBusinessLogic() override;

    virtual void OnStartTimer() {}
    virtual void OnOrderAccepted(int /*requestNo*/, IBaseParam& /*order*/) {}  // an asynchronous one
    virtual void ReloadOrderLists();  // those that tell what has become of an order
    void NoteDoubt();
    // Drops what is known of orders and deals, and loads all lists. It tells no listener: an order may be under way.
    virtual void BeginDay();

    // DoRequest as an order. When that succeeds while the caller waits, the result text becomes the trade text with
    // that number around `value`.
    enum ShowText { Always, IfConfirmed };  // confirmed: the value is not empty
    int DoOrder(IBaseParam* request, int requestNo, int textId, CString (*value)(IBaseParam&), ShowText show);
    int DoOrder(IBaseParam* request, int requestNo, CString text, CString (*value)(IBaseParam&), ShowText show);
    static CString EntrustNoOf(IBaseParam& request) { return request.GetEntrustNo(); }
    static CString SerialNoOf(IBaseParam& request) { return request.GetSerialNo(); }
    static CString DirectNoOf(IBaseParam& request) { return request.GetString("direct_no"); }

    // Answers from the cache when `useCache`; else asks, and keeps the answer of a synchronous query.
    template <class List>
    int CachedQuery(ICommQuery& query, int requestNo, bool useCache, Held<List>& cache);

    struct Replacement {
        std::function<int(IBaseParam& result)> cancel;  // this and `order` leave their result in the record
        std::function<void()> askForOrder;              // has the old order's row fetched
        // From the old order's row. Nothing while it is open or unknown, 0 when it has ended without a cancellation.
        std::function<std::optional<int64_t>()> cancelledAmount;
        std::function<int64_t(int64_t rest)> orderableRest;  // of what was cancelled; none: all of it
        std::function<int(int64_t amount, IBaseParam& result)> order;
    };
    // Serves messages while it waits, so this object may be gone when it returns.
    int CancelAndReplace(IWithdrawAndEntrust& record, const Replacement& steps);
    static int PassResult(int result, IBaseParam& request, IBaseParam& to);

    bool m_pushMode = false;
    CTradeDay m_day;
    Held<IStockAccountList> m_stockAccounts;

private:
    void OnTradingResult(ITrading* trading, int requestNo) override;
    int SendAsync(ITrading& trading, IBaseParam& request, RunAs runAs);
    int Evaluate(ITrading& trading, IBaseParam& request, RunAs runAs, bool answered);
    void LookAgain(int pause);
    void FollowPassword(const IBaseParam& change);
    void FollowRedirect(ITrading& trading);
    void OnRequestFinished(ITrading& trading, IBaseParam& request);
    void OnTimer();
    void WatchCalendar();

    IAccount* m_account = nullptr;
    ITradeDataCore* m_data = nullptr;
    Held<IBankList> m_banks;
    Held<IUserInfoList> m_userInfo;
    std::vector<IWithdrawAndEntrust*> m_replacing;
    std::set<ITrading*> m_underWay;  // each with a reference
    bool m_reloadAfterLogin = false;
    COneShotTimer m_startTimer, m_calendar, m_lookAgain;
    std::shared_ptr<const bool> m_alive = std::make_shared<const bool>(true);  // who calls out watches it
};

template <class List>
int CBusinessLogic::CachedQuery(ICommQuery& query, int requestNo, bool useCache, Held<List>& cache) {
    if (useCache && cache) {
        query.TakeAnswerList();
        query.SetAnswerList(Share(cache.get()).release());
        query.SetResult(1);
        return 1;
    }
    const bool waits = query.IsSync();
    if (!DoRequest(&query, requestNo, AsQuery))
        return 0;
    if (!waits)
        return 1;
    cache = Share(dynamic_cast<List*>(query.GetAnswerList()));
    return cache != nullptr;
}
