#include "trade/data/TradeDataCore.h"

#include <algorithm>
#include <utility>

#include "trade/data/StockEntrustMng.h"
#include "trade/model/Catalogue.h"
#include "trade/model/RequestNumbers.h"

namespace {

constexpr StandingQuery c_standingQueries[] = {
    {TradeData_Fund, Request_QueryFund, 1000, true},
    {TradeData_StockHold, Request_QueryStockHold, 1000, true},
    {TradeData_StockEntrust, Request_QueryStockEntrust, 1000, true},
    {TradeData_StockDeal, Request_QueryStockDeal, 1000, true},
    {TradeData_GatexWorkFlow, Request_GatexWorkFlow, 60000, false},
    {TradeData_StockEntrustEx, Request_QueryStockEntrustEx, 1000, true},
    {TradeData_StockDealEx, Request_QueryStockDealEx, 1000, false},
    {TradeData_FuturesContractInfo, Request_QueryFuturesContractInfo, 1000, false},
    {TradeData_GatexMainQuery, Request_GatexMainQuery, 0, false},
};

constexpr int c_deliveryOrder[] = {
    TradeData_Fund,           TradeData_StockHold,   TradeData_StockEntrust,        TradeData_StockDeal,
    TradeData_Kind16,         TradeData_Kind32,      TradeData_FuturesFund,         TradeData_FuturesEntrust,
    TradeData_FuturesHold,    TradeData_FuturesDeal, TradeData_FuturesContractInfo, TradeData_GatexMainQuery,
    TradeData_StockEntrustEx, TradeData_StockDealEx, TradeData_GatexWorkFlow,
};

constexpr int c_handedInKinds = TradeData_Kind16 | TradeData_Kind32 | TradeData_FuturesFund | TradeData_FuturesEntrust |
                                TradeData_FuturesHold | TradeData_FuturesDeal;
constexpr int c_entrustKinds = TradeData_StockEntrust | TradeData_StockEntrustEx;
// What pushes write into these is told only once. Holdings change with each quote, and the next one mends them.
constexpr int c_pushedKinds = TradeData_StockEntrust | TradeData_StockDeal;

bool IsOneKind(int bits) {
    return std::ranges::count(c_deliveryOrder, bits) > 0;
}

}  // namespace

CTradeDataCore::CTradeDataCore(IAccount* account) : CTradeDataCore(account, QueryLineOf(account)) {}

CTradeDataCore::CTradeDataCore(IAccount* account, std::unique_ptr<IQueryLine> line)
    : m_account(account), m_line(std::move(line)) {}

CTradeDataCore::~CTradeDataCore() = default;

void CTradeDataCore::Destroy() {
    delete this;
}

CTradeDataMng* CTradeDataCore::ManagerOf(int kind) {
    const StandingQuery* query = std::ranges::find(c_standingQueries, kind, &StandingQuery::kind);
    if (query == std::end(c_standingQueries))
        return nullptr;
    std::unique_ptr<CTradeDataMng>& manager = m_managers[kind];
    if (!manager && (kind & c_entrustKinds))
        manager = std::make_unique<CTradeStockEntrustMng>(*query, *this, *m_line);
    else if (!manager)
        manager = std::make_unique<CTradeDataMng>(*query, *this, *m_line);
    return manager.get();
}

IDataList* CTradeDataCore::ListOf(int kind) {
    if (const CTradeDataMng* manager = ManagerOf(kind))
        return manager->GetList();
    const auto found = m_handedIn.find(kind);
    return found == m_handedIn.end() ? nullptr : found->second.get();
}

int CTradeDataCore::RequestData(int kind, int synchronous) {
    CTradeDataMng* manager = ManagerOf(kind);
    return manager ? manager->Refresh(synchronous) : 0;
}

int CTradeDataCore::GetListLine(int kind) {
    const CTradeDataMng* manager = ManagerOf(kind);
    return manager ? manager->GetListLine() : 0;
}

uint64_t CTradeDataCore::GetListTime(int kind) {
    const CTradeDataMng* manager = ManagerOf(kind);
    return manager ? manager->GetListTime() : 0;
}

void CTradeDataCore::ForgetRows(int kind) {
    if (CTradeDataMng* manager = ManagerOf(kind))
        return manager->ForgetRows();
    const int requestNo = kind == TradeData_FuturesEntrust ? Request_QueryFuturesEntrust : Request_QueryFuturesDeal;
    if (ListOf(kind))
        m_forgotten[kind].push_back(std::exchange(m_handedIn[kind], Held<IDataList>(NewAnswerList(requestNo))));
}

IStockEntrustMng* CTradeDataCore::GetStockEntrustMng() {
    return dynamic_cast<IStockEntrustMng*>(ManagerOf(TradeData_StockEntrust));
}

bool CTradeDataCore::IsListening(ITradeDataCallBack* listener) const {
    return std::ranges::count(m_listeners, listener) > 0;
}

// Walks a copy: listeners come and go while they are told.
template <class Tell>
void CTradeDataCore::TellListeners(Tell tell) {
    for (ITradeDataCallBack* listener : std::vector(m_listeners)) {
        if (IsListening(listener))
            tell(listener);
    }
}

void CTradeDataCore::AddCallBack(ITradeDataCallBack* listener) {
    if (!listener || listener->GetDataMask() == 0)
        return;
    if (!IsListening(listener))
        m_listeners.push_back(listener);
    DeliverData(TradeData_All, listener);
}

// Its mask is not asked for: it may be half destroyed, or want nothing any more.
void CTradeDataCore::RemoveCallBack(ITradeDataCallBack* listener) {
    std::erase(m_listeners, listener);
}

void CTradeDataCore::DeliverData(int mask, ITradeDataCallBack* listener) {
    const int wanted = listener ? mask & listener->GetDataMask() : 0;
    const bool registered = IsListening(listener);
    for (const int kind : c_deliveryOrder) {
        if (registered && !IsListening(listener))
            return;
        if (const Held<IDataList> list = Share(wanted & kind ? ListOf(kind) : nullptr))
            listener->OnDataList(list.get(), kind, m_account);
    }
}

void CTradeDataCore::NotifyAll(int mask) {
    TellListeners([&](ITradeDataCallBack* listener) { DeliverData(mask, listener); });
}

void CTradeDataCore::NotifyItem(IDataItem* item, int updated, int kind) {
    if (IsOneKind(kind) && (kind & c_pushedKinds))
        ManagerOf(kind)->OnItemChanged();
    const Held<IDataList> owner = Share(ListOf(kind));  // a listener may have the list replaced
    TellListeners([&](ITradeDataCallBack* listener) {
        const int wanted = kind & listener->GetDataMask();
        if (IsOneKind(wanted) && (!(wanted & c_handedInKinds) || ListOf(wanted)))
            listener->OnDataItem(item, updated, wanted, m_account);
    });
}

void CTradeDataCore::HandIn(int kind, IDataList* list) {
    // Listeners that are not yet told still point into the former list.
    const Held<IDataList> former = std::exchange(m_handedIn[kind], Held<IDataList>(list));
    const auto forgotten = std::exchange(m_forgotten[kind], {});
    TellListeners([&](ITradeDataCallBack* listener) {
        if (listener->GetDataMask() & kind)
            listener->OnDataList(Share(ListOf(kind)).get(), kind, m_account);
    });
}

CString CTradeDataCore::FindAccountValue(const CString& listName, const CString& resultField, const CString& matchValue,
                                         const CString& matchField) {
    const IStockAccountList* accounts = listName == "StockAccountList"    ? GetStockAccountList()
                                        : listName == "FutuAccountList"   ? GetFutuAccountList()
                                        : listName == "CreditAccountList" ? GetCreditAccountList()
                                                                          : nullptr;
    if (!accounts || resultField.IsEmpty() || matchField.IsEmpty())
        return {};
    const IDataItem* found =
        accounts->FindIf([&](const IDataItem& item) { return item.GetString(matchField) == matchValue; });
    return found ? found->GetString(resultField) : CString();
}
