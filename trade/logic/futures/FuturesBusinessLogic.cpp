#include "trade/logic/futures/FuturesBusinessLogic.h"

#include "config/TradeConfig.h"
#include "trade/Account.h"
#include "trade/TradeData.h"
#include "trade/logic/futures/FuturesAutoPushLogic.h"
#include "trade/model/AccountRequests.h"
#include "trade/model/RequestNumbers.h"
#include "trade/model/StockRequests.h"

namespace {

constexpr int c_queryEntrustAlt = 40104;
constexpr int c_queryDealAlt = 40106;

bool IsForSecurities(const IDataItem& account) {
    const CString assets = account.GetString("asset_prop");
    return assets == "0" || assets == "7" || assets == "8";
}

}  // namespace

CFuturesBusinessLogic::CFuturesBusinessLogic()
    : m_handle([this](int kind, IDataItem& order) {
          if (kind == c_futuresOrder)
              OnEntrustAccepted(order);
      }) {}

CFuturesBusinessLogic::~CFuturesBusinessLogic() = default;

int CFuturesBusinessLogic::QueryStockAccount(IReqQueryStockAccount* query) {
    if (!query)
        return 0;
    return CachedQuery(*query, Request_QueryTradeCodes, query->IsSync() && !query->GetRefresh(), m_stockAccounts);
}

void CFuturesBusinessLogic::LoadTradeCodes() {
    if (IsOnline())
        QueryStockAccount(MakeRequest<IReqQueryStockAccount>(Request_QueryTradeCodes).get());
    for (int i = m_stockAccounts ? m_stockAccounts->GetCount() - 1 : -1; i >= 0; --i) {
        if (!m_stockAccounts->GetAt(i) || IsForSecurities(*m_stockAccounts->GetAt(i)))
            m_stockAccounts->RemoveAt(i);
    }
    Data().SetFutuAccountList(m_stockAccounts.get());
}

int CFuturesBusinessLogic::StartTimer() {
    LoadTradeCodes();
    return CBusinessLogic::StartTimer();
}

CFuturesAutoPushLogic& CFuturesBusinessLogic::PushLogic() {
    if (!m_pushLogic)
        m_pushLogic = std::make_shared<CFuturesAutoPushLogic>(*this);
    return *m_pushLogic;
}

void CFuturesBusinessLogic::StartPush() {
    PushLogic().Start();
}

void CFuturesBusinessLogic::StopPush() {
    if (m_pushLogic)
        m_pushLogic->Stop();
}

void CFuturesBusinessLogic::SetPushSwitch(bool on) {
    PushLogic().SetPushSwitch(on);
}

void CFuturesBusinessLogic::OnOrderAccepted(int requestNo, IBaseParam& order) {
    if (requestNo != Request_FuturesEntrust)
        return;
    NoteAccepted(order);
    OnEntrustAccepted(order);
}

void CFuturesBusinessLogic::NoteAccepted(const IDataItem& order) {
    if (!order.GetEntrustNo().IsEmpty())
        m_unlisted.emplace(order.GetEntrustNo(), order.GetString("futu_exch_type"));
    ForgetListedOrders();
}

void CFuturesBusinessLogic::ForgetListedOrders() {
    std::erase_if(m_unlisted, [&](const auto& order) {
        return m_pushLogic && m_pushLogic->FindEntrust(order.first, order.second);
    });
}

void CFuturesBusinessLogic::OnEntrustAccepted(const IDataItem& order) {
    if (!m_pushLogic)
        return;
    m_pushLogic->Query(Request_QueryFuturesFund);
    m_pushLogic->TrackEntrust(order.GetEntrustNo(), order.GetString("futu_exch_type"));
}

void CFuturesBusinessLogic::BeginDay() {
    m_unlisted.clear();
    if (m_pushLogic)
        m_pushLogic->BeginDay();
    CBusinessLogic::BeginDay();
}

void CFuturesBusinessLogic::ReloadOrderLists() {
    if (m_pushLogic)
        m_pushLogic->QueryAll();
}

IFuturesContractInfoList* CFuturesBusinessLogic::GetContractList() {
    return m_pushLogic ? m_pushLogic->GetContractList() : nullptr;
}

int CFuturesBusinessLogic::QueryContractInfo(ICommQuery* query) {
    if (!query)
        return 0;
    const TradeAccountConfig& config = *Account().GetAccountConfig();
    if (config.isUseLocal && !m_contracts) {
        m_contracts.reset(new CFuturesContractInfoList);
        m_contracts->LoadContracts(&config.contracts);
    }
    const bool useCache = config.isUseLocal || (query->IsSync() && !query->GetRefresh());
    const int result = CachedQuery(*query, Request_QueryFuturesContractInfo, useCache, m_contracts);
    if (m_contracts)
        m_contracts->SetMatchMode(config.codeMatchType);
    return result;
}

int CFuturesBusinessLogic::QueryHold(ICommQuery* query) {
    return DoRequest(query, Request_QueryFuturesHold, AsQuery);
}

int CFuturesBusinessLogic::QueryEntrust(ICommQuery* query) {
    return DoRequest(query, Request_QueryFuturesEntrust, AsQuery);
}

int CFuturesBusinessLogic::QueryEntrustAlt(ICommQuery* query) {
    return DoRequest(query, c_queryEntrustAlt, AsQuery);
}

int CFuturesBusinessLogic::QueryDeal(ICommQuery* query) {
    return DoRequest(query, Request_QueryFuturesDeal, AsQuery);
}

int CFuturesBusinessLogic::QueryDealAlt(ICommQuery* query) {
    return DoRequest(query, c_queryDealAlt, AsQuery);
}

int CFuturesBusinessLogic::QueryBill(ICommQuery* query) {
    return DoRequest(query, Request_QueryFuturesBill, AsQuery);
}
