#include "trade/logic/stock/StockBusinessLogic.h"

#include "trade/TradeData.h"
#include "trade/WithdrawAndEntrust.h"
#include "trade/channel/Texts.h"
#include "trade/logic/base/Amounts.h"
#include "trade/logic/portfolio/Neighbours.h"
#include "trade/logic/stock/StockAutoPushLogic.h"
#include "trade/model/EntrustSide.h"
#include "trade/model/RequestNumbers.h"
#include "trade/model/StockRequests.h"

namespace {

constexpr int c_stockOrder = 1;  // what a biz handle's item is

// Kinds of IStockAccountItem::GetAssetProp.
constexpr int c_unnamedAssets = 0;
constexpr int c_ordinaryAssets = 1;
constexpr int c_creditAssets = 2;

template <class Test>
void KeepAccounts(IStockAccountList& accounts, Test keeps) {
    for (int i = accounts.GetCount() - 1; i >= 0; --i) {
        if (!accounts.GetAt(i) || !keeps(accounts.GetAt(i)->GetAssetProp()))
            accounts.RemoveAt(i);
    }
}

std::optional<int64_t> CancelledAmount(const IStockEntrustItem* order) {
    const int status = order ? EntrustStatusOf(order->GetEntrustStatus()) : EntrustStatus_None;
    if (!HasEnded(status))
        return std::nullopt;
    return IsCancelled(status) ? order->GetInt64("entrust_amount") - order->GetInt64("business_amount") : 0;
}

}  // namespace

CStockBusinessLogic::CStockBusinessLogic()
    : m_handle([this](int kind, IDataItem& order) {
          if (kind == c_stockOrder && m_pushLogic)
              m_pushLogic->OnEntrustAccepted(order);
      }) {}

CStockBusinessLogic::~CStockBusinessLogic() = default;

int CStockBusinessLogic::Entrust(IReqStockEntrust* request) {
    const bool waits = request && request->IsSync();
    const int requestNo = m_pushMode ? Request_PushModeEntrust : Request_StockEntrust;
    const int result = DoOrder(request, requestNo, c_textAccepted, EntrustNoOf, IfConfirmed);
    if (result && waits && m_pushMode)
        m_handle.Post(c_stockOrder, Held<IReqStockEntrust>(request->Clone()));
    return result;
}

void CStockBusinessLogic::OnOrderAccepted(int requestNo, IBaseParam& order) {
    if (requestNo == Request_PushModeEntrust && m_pushLogic)
        m_pushLogic->OnEntrustAccepted(order);
}

int CStockBusinessLogic::WithDraw(IReqStockWithDraw* request) {
    if (request && m_day.IsPast(*request)) {  // its number is another order's today
        request->SetResult(0);
        request->SetResultCode("");
        request->SetResultText("不是当日委托，未撤单！");
        return 0;
    }
    if (request)
        request->RemoveField("init_date");  // the broker takes the number alone
    return DoRequest(request, m_pushMode ? Request_PushModeWithDraw : Request_StockWithDraw, AsOrder);
}

int CStockBusinessLogic::WithDrawAndEntrust(IWithdrawAndEntrust* record) {
    if (!record)
        return 0;
    const StockOrderKey old{record->GetEntrustNo(), record->GetExchangeType(), TradeUnitOf(record->GetStockAccount()),
                            record->GetString("init_date")};
    return CancelAndReplace(
        *record,
        {.cancel = [&](IBaseParam& result) { return WithDrawOld(*record, result); },
         .askForOrder = [&] { PushLogic().Orders().TrackEntrust(old); },
         .cancelledAmount = [&] { return CancelledAmount(PushLogic().Orders().FindEntrustRow(old)); },
         .orderableRest = [&](int64_t rest) { return OrderableRest(PushLogic().Orders().FindEntrustRow(old), rest); },
         .order = [&](int64_t amount, IBaseParam& result) { return EntrustAfterWithDraw(*record, amount, result); }});
}

int CStockBusinessLogic::WithDrawOld(const IWithdrawAndEntrust& record, IBaseParam& result) {
    const auto request = MakeRequest<IReqStockWithDraw>(Request_StockWithDraw);
    request->SetEntrustNoField(record.GetEntrustNo());
    request->SetExchangeType(record.GetExchangeType());  // two exchanges can give the same number
    return PassResult(WithDraw(request.get()), *request, result);
}

// An order that has dealt an odd amount leaves a rest that no exchange takes. One that has dealt nothing was taken
// once.
int64_t CStockBusinessLogic::OrderableRest(const IStockEntrustItem* old, int64_t rest) {
    if (!old || !old->GetBusinessAmount())
        return rest;
    StockUserInfo security;
    LookupSecurity(old->GetStockCode(), old->GetExchangeType(), security);
    const int hand = HandOf(old->GetStockCode(), security.key.type);
    const int64_t whole = RoundBuyAmount(rest, hand);
    return rest != whole && old->GetInt("entrust_bs") == EntrustSide_Sell ? OrderableSale(*old, rest, hand) : whole;
}

// The list of holdings may still count the shares as bound, so the broker is asked.
int64_t CStockBusinessLogic::OrderableSale(const IStockEntrustItem& old, int64_t rest, int hand) {
    const auto query = MakeRequest<IReqQueryStockHold>(Request_QueryStockHold);
    query->SetStockCode(old.GetStockCode());
    query->SetExchangeType(old.GetExchangeType());
    query->SetStockAccount(old.GetStockAccount());
    query->SetString("trade_unit", old.GetTradeUnit());
    const IDataList* rows = Execute(query.get()) ? query->GetAnswerList() : nullptr;
    const IDataItem* held = rows ? rows->FindItem("stock_code", old.GetStockCode()) : nullptr;
    return held ? RoundSaleRest(rest, held->GetInt64("enable_amount"), hand) : RoundBuyAmount(rest, hand);
}

int CStockBusinessLogic::EntrustAfterWithDraw(const IWithdrawAndEntrust& record, int64_t amount, IBaseParam& result) {
    const auto request = MakeRequest<IReqStockEntrust>(Request_StockEntrust);
    request->SetExchangeType(record.GetExchangeType());
    request->SetStockAccount(record.GetStockAccount());
    request->SetStockCode(record.GetStockCode());
    request->SetEntrustBs(record.GetEntrustBs());
    request->SetString("entrust_price", record.GetEntrustPrice());
    request->SetEntrustPrice(request->GetDouble("entrust_price"));  // read with a point whatever the locale
    request->SetEntrustAmount(amount);
    request->SetEntrustProp(record.GetEntrustProp());
    const int accepted = Entrust(request.get());
    result.SetString("new_entrust_no", request->GetEntrustNo());
    return PassResult(accepted, *request, result);
}

int CStockBusinessLogic::QueryStockFundInfo(IReqQueryStockFundInfo* request) {
    return request ? CachedQuery(*request, 30304, request->IsSync(), m_stockFunds) : 0;
}

int CStockBusinessLogic::QueryHKPriceStep(IReqQueryHKPriceStep* request) {
    if (!request)
        return 0;
    return CachedQuery(*request, Request_QueryHKPriceStep, request->IsSync() && !request->GetRefresh(), m_priceSteps);
}

int CStockBusinessLogic::QueryCreditStockAccount(IReqQueryStockAccount* request) {
    if (!request || !CachedQuery(*request, Request_QueryStockAccount, request->IsSync(), m_creditAccounts))
        return 0;
    if (m_creditAccounts) {
        KeepAccounts(*m_creditAccounts, [](int assets) { return assets == c_creditAssets; });
        Data().SetCreditAccountList(m_creditAccounts.get());
    }
    return 1;
}

void CStockBusinessLogic::LoadStockAccounts() {
    if (IsOnline())
        QueryStockAccount(MakeRequest<IReqQueryStockAccount>(Request_QueryStockAccount).get());
    if (m_stockAccounts) {
        KeepAccounts(*m_stockAccounts,
                     [](int assets) { return assets == c_unnamedAssets || assets == c_ordinaryAssets; });
    }
    Data().SetStockAccountList(m_stockAccounts.get());
}

CString CStockBusinessLogic::TradeUnitOf(const CString& stockAccount) const {
    const IDataItem* row = m_stockAccounts ? m_stockAccounts->FindItem("stock_account", stockAccount) : nullptr;
    return row ? row->GetString("trade_unit") : stockAccount;
}

int CStockBusinessLogic::StartTimer() {
    LoadStockAccounts();
    return CBusinessLogic::StartTimer();
}

void CStockBusinessLogic::BeginDay() {
    for (const int kind : {TradeData_StockEntrust, TradeData_StockDeal})
        Data().ForgetRows(kind);
    if (m_pushLogic)
        m_pushLogic->BeginDay();
    CBusinessLogic::BeginDay();
}

CStockAutoPushLogic& CStockBusinessLogic::PushLogic() {
    if (!m_pushLogic)
        m_pushLogic = std::make_unique<CStockAutoPushLogic>(*this);
    return *m_pushLogic;
}

void CStockBusinessLogic::StartPush() {
    if (m_pushMode)
        PushLogic().Start();
}

void CStockBusinessLogic::StopPush() {
    if (m_pushMode)
        PushLogic().Stop();
}

void CStockBusinessLogic::SetPushSwitch(bool on) {
    PushLogic().SetPushSwitch(on);
}
