// The one road of every request to the broker, and of its answer back into the request.
#include "trade/Account.h"
#include "trade/Orderix.h"
#include "trade/channel/Core.h"
#include "trade/channel/Texts.h"
#include "trade/logic/base/BusinessLogicBase.h"
#include "trade/logic/base/LogicLimits.h"
#include "trade/logic/base/OrderMark.h"
#include "trade/model/Catalogue.h"
#include "trade/model/RequestNumbers.h"

namespace {

constexpr int c_syncSeconds = 30;
constexpr int c_finishedEvent = 257;
constexpr int c_redirectError = 301;

// What is at stake when a request stays without an answer.
enum class Stake { Nothing, Order, Transfer, Setting };

// Many orders in one request. They run as queries, for each has its own row in the answer.
bool HasRowPerOrder(int requestNo) {
    return requestNo == Request_BatchWithDraw || requestNo == Request_BatchChunk || requestNo == Request_CombineEntrust;
}

Stake StakeOf(int requestNo, CBusinessLogic::RunAs runAs) {
    if (runAs == CBusinessLogic::AsQuery)
        return HasRowPerOrder(requestNo) || requestNo == Request_CombineWithDraw ? Stake::Order : Stake::Nothing;
    switch (requestNo) {
        case Request_BankTransfer:
        case Request_BankTransferDirection3:
        case Request_FuturesPreWithdrawal:
            return Stake::Transfer;
        case Request_ChangePassword:
        case Request_ModifyUserInfo:
        case Request_SetCostPrice:
        case Request_ChangeFuturesPassword:
        // At the service of conditional orders: another state, a suggestion, the account, a parameter.
        case 818035:
        case 818038:
        case 818042:
        case 818043:
            return Stake::Setting;
        default:
            return Stake::Order;
    }
}

// A change of a setting and a cancellation bring no number back: some brokers accept them without a row.
bool NeedsRow(Stake stake, int requestNo) {
    return stake != Stake::Setting && !IsCancellation(requestNo);
}

const char* DoubtText(Stake stake) {
    if (stake == Stake::Setting)
        return "操作结果未知，请核对！";
    return stake == Stake::Transfer ? "转账结果未知，请核对资金，切勿重复操作！" : c_orderInDoubtText;
}

int Finish(IBaseParam& request, int result, const CString& code, const CString& text) {
    request.SetResult(result);
    request.SetResultCode(code);
    request.SetResultText(text);
    return result;
}

// The row that speaks for the answer. Of many orders, one that was refused does not undo the others.
IDataItem* DecidingRow(IDataList* rows, int requestNo) {
    for (int i = 0; rows && HasRowPerOrder(requestNo) && i < rows->GetCount(); ++i) {
        if (IDataItem* row = rows->GetAt(i); row && !row->GetErrorNo())
            return row;
    }
    return rows ? rows->GetAt(0) : nullptr;
}

void TakeOrderAnswer(IDataItem& row, IReqParam& order, int requestNo) {
    order.SetEntrustNo(row.GetEntrustNo());
    order.SetSerialNo(row.GetSerialNo());
    order.SetReportNo(row.GetString("report_no"));
    order.SetEntrustTime(row.GetString("entrust_time"));
    std::vector<const char*> fields{"direct_no", "scheme_no"};
    const bool hasAmount = !row.GetString("enable_return_amount").IsEmpty();  // else the request's own stays
    if (hasAmount && (requestNo == 60091 || requestNo == 60092))
        fields.push_back("enable_return_amount");
    if (requestNo == Request_BatchEntrust) {
        fields.insert(fields.end(), {"entrust_result", "entrustno_result", "reportno_result", "seatno_result",
                                     "entrusttime_result", "entrust_errinfo_str", "batch_no", "success_num"});
    }
    for (const char* field : fields)
        order.SetString(field, row.GetString(field));
}

}  // namespace

int CBusinessLogic::DoRequest(IBaseParam* request, int requestNo, RunAs runAs) {
    if (!request)
        return 0;
    // Before all else: whatever becomes of this call, the request used again is another order.
    const Stake stake = StakeOf(requestNo, runAs);
    const CString mark = stake == Stake::Order || stake == Stake::Transfer ? TakeOrderMark(*request) : CString();
    if (!m_alive)
        return Finish(*request, 0, "", TradeText(c_textNoChannel));

    ITrading* trading = NewTrading(1);
    trading->SetRequestNo(requestNo);
    trading->SetAccount(m_account);
    for (int i = 0; i < request->GetFieldCount(); ++i)
        trading->SetRecordValue(request->GetNameAt(i), request->GetValueAt(i));
    if (!mark.IsEmpty())
        trading->SetRecordValue(c_orderMarkField, mark);
    if (requestNo == Request_OperatorLogin)
        trading->SetValue("accept_redirect", "1");

    // Nothing of an earlier run may read as this one's answer.
    if (auto* query = dynamic_cast<ICommQuery*>(request))
        query->TakeAnswerList();
    if (auto* order = dynamic_cast<IReqParam*>(request))
        order->SetEntrustNo("");

    if (!request->IsSync())
        return SendAsync(*trading, *request, runAs);
    const int result = Evaluate(*trading, *request, runAs, trading->SendSync(c_syncSeconds));
    trading->Release();
    return result;
}

int CBusinessLogic::SendAsync(ITrading& trading, IBaseParam& request, RunAs runAs) {
    trading.SetUserObject(&request);
    trading.SetUserFlag(runAs);
    Finish(request, 1, "", "");
    if (request.GetNotifyWnd())
        trading.GetNotifyMng()->AddListener(request.GetNotifyWnd(), c_finishedEvent, request.GetNotifyParam());
    else
        trading.GetNotifyMng()->AddCallback(request.GetNotifyCallback(), c_finishedEvent, request.GetNotifyParam());
    if (!trading.SendAsync(this)) {
        Finish(request, 0, "", trading.GetErrorInfo());
        trading.Release();
        return 0;
    }
    trading.AddRef();
    m_underWay.insert(&trading);
    return 1;
}

int CBusinessLogic::Evaluate(ITrading& trading, IBaseParam& request, RunAs runAs, bool answered) {
    const int requestNo = trading.GetRequestNo();
    const Stake stake = StakeOf(requestNo, runAs);
    if (stake != Stake::Nothing && trading.IsInDoubt() && (!answered || NeedsRow(stake, requestNo))) {
        orderixLog.Error("request %d is in doubt", requestNo);
        if (stake != Stake::Setting)
            NoteDoubt();
        return Finish(request, 0, c_inDoubtCode, DoubtText(stake));
    }
    if (!answered)
        return Finish(request, 0, "", trading.GetErrorInfo());

    IDataItem* row = DecidingRow(trading.GetAnswerList(), requestNo);
    const int error = row ? row->GetErrorNo() : 0;
    const CString code = row ? std::to_string(error) : "";
    const CString text = row && (error || runAs == AsOrder) ? row->GetErrorInfo() : CString();
    if (stake == Stake::Order && row && !error)
        FollowDay(*row);
    if (stake == Stake::Transfer && !error && IsOnline())
        ReloadOrderLists();  // no push tells of the money
    if (stake == Stake::Setting && !error)
        FollowPassword(request);
    if (error == c_redirectError && requestNo == Request_OperatorLogin)
        FollowRedirect(trading);
    if (runAs == AsOrder) {
        if (auto* order = dynamic_cast<IReqParam*>(&request); order && row && !error)
            TakeOrderAnswer(*row, *order, requestNo);
    } else if (auto* query = dynamic_cast<ICommQuery*>(&request)) {
        if (!error || !request.IsSync() || HasRowPerOrder(requestNo)) {
            IDataList* rows = trading.DetachAnswerList();
            query->SetAnswerList(rows ? rows : NewAnswerList(requestNo));  // some brokers send no record without rows
        }
    }
    // A broker's own number must not read as ours for "not known".
    return Finish(request, !error, code == c_inDoubtCode ? CString("-1") : code, text);
}

// The accounts of one login share its line and its password, and each request tells that.
void CBusinessLogic::FollowPassword(const IBaseParam& change) {
    const CString former = change.GetString("old_password"), next = change.GetString("new_password");
    IAccountMng& accounts = *GetOrderix()->GetAccountMng();
    for (int i = 0; !next.IsEmpty() && i < accounts.GetAccountCount(AccountType_Trade); ++i) {
        IAccount& account = *accounts.GetAccountAt(i, AccountType_Trade);
        if (account.GetConnectHandle() == m_account->GetConnectHandle() && account.GetPassword() == former)
            account.SetPassword(next);
    }
}

// The new line's certificate is checked like that of every other.
void CBusinessLogic::FollowRedirect(ITrading& trading) {
    if (trading.GetUnitString("access_redirect") != "1")
        return;
    m_account->SetRedirected(1);
    m_account->RedirectChannel(trading.GetUnitString("jyjr"));
}

// Only the lists after a new login are sure to show what a lost line has brought. The reload is posted: the line's
// loss is told first, and no listener runs inside the order's call.
void CBusinessLogic::NoteDoubt() {
    m_reloadAfterLogin = true;
    PostToUi([this, alive = std::weak_ptr(m_alive)] {
        if (alive.expired())
            return;
        if (IsOnline())
            ReloadOrderLists();
        LookAgain(logicLimits.lookAgain);
    });
}

// A slow broker can take the order after its lists were loaded, and the user would think that it has not.
void CBusinessLogic::LookAgain(int pause) {
    m_lookAgain.Start(pause, [this, pause] {
        if (IsOnline())
            ReloadOrderLists();
        if (pause < logicLimits.lookAgain * 27)
            LookAgain(pause * 3);
    });
}

void CBusinessLogic::OnTradingResult(ITrading* trading, int) {
    if (!m_underWay.erase(trading))
        return;
    auto& request = *static_cast<IBaseParam*>(trading->GetUserObject());
    Evaluate(*trading, request, RunAs(trading->GetUserFlag()), trading->GetAnswerStatus());
    OnRequestFinished(*trading, request);
    trading->Release();
}

void CBusinessLogic::OnRequestFinished(ITrading& trading, IBaseParam& request) {
    if (request.GetResult() && trading.GetUserFlag() == AsOrder)
        OnOrderAccepted(trading.GetRequestNo(), request);
    if (!trading.GetNotifyMng()->FireEvent(c_finishedEvent, NotifyValueOf(&request)))
        request.Release(1);
}
