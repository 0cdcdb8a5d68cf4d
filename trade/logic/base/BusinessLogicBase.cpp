/*
 * Ties one account to its requests, its kept lists and its trading day. The typed queries and
 * orders pick a request number and end in DoRequest, unless a kept list answers a synchronous
 * query. A calendar timer and incoming rows watch for a new day and lead to BeginDay or straight
 * to ReloadOrderLists, which asks the account's data core for the lists again. SetAccount has to
 * come first, since IsOnline and StartTimer use the account unchecked.
 */
#include "trade/logic/base/BusinessLogicBase.h"

#include <utility>

#include "config/TradeConfig.h"
#include "trade/Account.h"
#include "trade/TradeData.h"
#include "trade/channel/AccountImpl.h"
#include "trade/channel/Core.h"
#include "trade/channel/Helpers.h"
#include "trade/logic/base/LogicLimits.h"
#include "trade/model/AccountRequests.h"
#include "trade/model/RequestNumbers.h"
#include "trade/model/StockRequests.h"

CBusinessLogic::~CBusinessLogic() {
    // From here on DoRequest refuses to send, so a listener told during the aborts below cannot
    // start another request through this object.
    m_alive.reset();
    while (!m_underWay.empty()) {
        ITrading* trading = *m_underWay.begin();
        // The extra reference keeps the object valid when Abort reports at once through
        // OnTradingResult, which erases the entry and drops the set's own reference. If the entry
        // is still there afterwards, the call below does the same, so each pass shortens the set.
        trading->AddRef();
        trading->Abort();
        if (m_underWay.contains(trading))  // it was closed before
            OnTradingResult(trading, trading->GetRequestNo());
        trading->Release();
    }
}

void CBusinessLogic::SetAccount(IAccount* account) {
    m_account = account;
    m_pushMode = account->GetAccountConfig()->pushValue != 0;
    m_data = account->GetTradeDataCore();
}

bool CBusinessLogic::IsOnline() const {
    return IsAccountOnline(*m_account);
}

IBaseParam* CBusinessLogic::CreateRequest(int requestNo) {
    return NewRequest(requestNo);
}

IDataList* CBusinessLogic::CreateDataList() {
    return new CDataList;
}

int CBusinessLogic::Execute(ICommQuery* query) {
    return query ? DoRequest(query, query->GetRequestNo(), AsQuery) : 0;
}

bool CBusinessLogic::Ask(Held<ICommQuery> query, IVQNotify& target) {
    query->SetNotifyCallback(&target);
    if (!IsOnline() || !Execute(query.get()))
        return false;
    // Only success takes the query out of Held; after a failure above it goes with Held, and the
    // caller has nothing to free.
    query.release();
    return true;
}

int CBusinessLogic::QueryStockAccount(IReqQueryStockAccount* query) {
    if (!query)
        return 0;
    return CachedQuery(*query, query->GetRequestNo(), query->IsSync() && !query->GetRefresh(), m_stockAccounts);
}

int CBusinessLogic::QueryBank(IReqQueryBank* query) {
    return query ? CachedQuery(*query, Request_QueryBank, query->IsSync(), m_banks) : 0;
}

int CBusinessLogic::QueryUserInfo(IReqQueryUserInfo* query) {
    return query ? CachedQuery(*query, Request_QueryUserInfo, query->IsSync() && !query->GetRefresh(), m_userInfo) : 0;
}

int CBusinessLogic::BankStockTransfer(IReqBankStockTransfer* request) {
    if (!request)
        return 0;
    const bool direction3 = request->GetString("transfer_direction") == "3";
    return DoRequest(request, direction3 ? Request_BankTransferDirection3 : Request_BankTransfer, AsOrder);
}

int CBusinessLogic::ChangePassword(IReqChangePassword* request) {
    const bool futures = m_account->GetCategory() == TradeCategory_Futures;
    return DoRequest(request, futures ? Request_ChangeFuturesPassword : Request_ChangePassword, AsOrder);
}

int CBusinessLogic::ModifyUserInfo(IReqModifyUserInfo* request) {
    // Dropped before sending, so that even a change whose result stays unknown makes the next
    // query ask the broker.
    m_userInfo.reset();
    return DoRequest(request, Request_ModifyUserInfo, AsOrder);
}

int CBusinessLogic::DoOrder(IBaseParam* request, int requestNo, int textId, CString (*value)(IBaseParam&),
                            ShowText show) {
    return DoOrder(request, requestNo, TradeText(textId), value, show);
}

int CBusinessLogic::DoOrder(IBaseParam* request, int requestNo, CString text, CString (*value)(IBaseParam&),
                            ShowText show) {
    // Read beforehand: after an accepted asynchronous call the request may already belong to its
    // target and be gone.
    const bool waits = request && request->IsSync();
    const int result = DoRequest(request, requestNo, AsOrder);
    if (!result || !waits)
        return result;
    const CString shown = value(*request);
    // With IfConfirmed an empty value leaves the answer's own text in place.
    if (show == Always || !shown.IsEmpty()) {
        text.Replace("%s", shown);
        request->SetResultText(text);
    }
    return result;
}

void CBusinessLogic::RemoveNotifyWindow(HWND window) {
    if (m_account)
        m_account->RemoveTradingListener(window);
}

void CBusinessLogic::RemoveNotifyCallback(IVQNotify* callback) {
    if (m_account)
        m_account->RemoveTradingCallback(callback);
}

int CBusinessLogic::StartTimer() {
    m_day.NoteLogin(static_cast<CAccount*>(m_account)->GetBrokersDate());
    WatchCalendar();
    m_startTimer.Start(logicLimits.start, [this] { OnTimer(); });
    if (m_account->GetRoleType())
        m_data->RequestData(TradeData_GatexWorkFlow, 1);
    return 1;
}

void CBusinessLogic::OnTimer() {
    if (!IsOnline())
        return;
    // Reading clears the flag, so it brings one reload; while offline, the return above leaves it
    // set for a later run.
    if (std::exchange(m_reloadAfterLogin, false))
        ReloadOrderLists();
    OnStartTimer();
}

// By looking again and again: an alarm rings hours late on a machine that has slept.
void CBusinessLogic::WatchCalendar() {
    m_calendar.Start(logicLimits.calendar, [this] {
        // Armed again before the work, because the timer fires once per start.
        WatchCalendar();
        if (m_day.FollowCalendar())
            BeginDay();
        else if (m_day.IsLookDue() && IsOnline())
            ReloadOrderLists();
    });
}

void CBusinessLogic::FollowDay(const IDataItem& news) {
    // Called first and on its own line, so that the news is judged after the calendar was
    // followed, and judged even when the date is new.
    const bool isNewDate = m_day.FollowCalendar();
    const CTradeDay::News kind = m_day.Judge(news);
    if (isNewDate || kind == CTradeDay::News::OfNewDay)
        BeginDay();
    else if (kind == CTradeDay::News::PerhapsOfNewDay && IsOnline())
        ReloadOrderLists();
}

void CBusinessLogic::LearnDay(const IDataList* orders) {
    for (int i = 0; orders && i < orders->GetCount(); ++i) {
        if (const IDataItem* order = orders->GetAt(i))
            m_day.Learn(*order);
    }
}

void CBusinessLogic::BeginDay() {
    if (IsOnline())
        ReloadOrderLists();
}

void CBusinessLogic::ReloadOrderLists() {
    for (const int kind : {TradeData_StockEntrust, TradeData_StockDeal, TradeData_Fund, TradeData_StockHold})
        m_data->RequestData(kind, 0);
}
