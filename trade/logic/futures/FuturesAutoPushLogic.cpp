/*
 * Keeps the futures lists of an account up to date from pushes, with queries where a push does not
 * tell enough. Start subscribes and then loads the holdings, orders, deals and funds; OnPush
 * applies each push to its order and its deal and asks again for holdings and funds after a fill.
 * An order that is unknown or unclear is queried by itself, and m_tracked remembers such queries
 * until their answers come. The answers are joined to the same list that the pushes change, so
 * either may come first.
 */
#include "trade/logic/futures/FuturesAutoPushLogic.h"

#include "config/TradeConfig.h"
#include "trade/data/TradeDataMng.h"
#include "trade/logic/futures/FuturesBusinessLogic.h"
#include "trade/logic/futures/FuturesPushRows.h"
#include "trade/model/FuturesRequests.h"
#include "trade/model/RequestNumbers.h"

namespace {

constexpr int c_pushPacket = 5;
constexpr DWORD c_pause = 100;  // between two loads of a list: a burst of fills costs few

// Loads one of the lists that the data core does not fetch itself, and hands it in.
template <class List>
class CListLoader final : public CTradeDataMng {
public:
    using HandIn = void (ITradeDataCore::*)(List*);

    CListLoader(int kind, int requestNo, HandIn handIn, ITradeDataCore& core, IQueryLine& line)
        : CTradeDataMng({kind, requestNo, c_pause, false}, core, line), m_handIn(handIn) {}

private:
    // The data core gets a share of its own, and the loader keeps its list. A list of another type
    // arrives there as null.
    void OnLoaded() override { (Core().*m_handIn)(Share(dynamic_cast<List*>(GetList())).release()); }

    const HandIn m_handIn;
};

// What either side leaves empty fits.
bool Fits(const IDataItem& row, const char* field, const CString& value) {
    const CString own = row.GetString(field);
    return own.IsEmpty() || value.IsEmpty() || own == value;
}

// Numbers of orders and of deals repeat between exchanges.
bool IsOfExchange(const IDataItem& row, const CString& exchange) {
    return Fits(row, "futu_exch_type", exchange);
}

// Number 12 at exchange F1 becomes 12-F1. Orders under query and deals already pushed are both
// filed this way.
CString KeyOf(const CString& number, const CString& exchange) {
    return number + "-" + exchange;
}

}  // namespace

// The subscription may call Start itself, so Start has to be fit to run more than once.
CFuturesAutoPushLogic::CFuturesAutoPushLogic(CFuturesBusinessLogic& logic)
    : m_logic(logic),
      m_data(logic.Data()),
      m_applies(logic.Account().GetAccountConfig()->push),
      m_line(QueryLineOf(&logic.Account())),
      m_valuer(m_data),
      m_subscription(
          logic.Account(), Request_FuturesAutoPush, [this](IDataList& answer) { OnPush(answer); },
          [this] { Start(); }) {
    // The list type is deduced from the setter, so a loader cannot be paired with the wrong one.
    // Loaders are filed by request number, and looking up a number that is not added here throws.
    const auto add = [this]<class List>(int kind, int requestNo, void (ITradeDataCore::*handIn)(List*)) {
        m_loaders[requestNo] = std::make_unique<CListLoader<List>>(kind, requestNo, handIn, m_data, *m_line);
    };
    add(TradeData_FuturesHold, Request_QueryFuturesHold, &ITradeDataCore::SetFuturesHoldList);
    add(TradeData_FuturesEntrust, Request_QueryFuturesEntrust, &ITradeDataCore::SetFuturesEntrustList);
    add(TradeData_FuturesDeal, Request_QueryFuturesDeal, &ITradeDataCore::SetFuturesDealList);
    add(TradeData_FuturesFund, Request_QueryFuturesFund, &ITradeDataCore::SetFuturesFundList);
}

// Neither the data core nor the business logic may call back into an object that is gone.
CFuturesAutoPushLogic::~CFuturesAutoPushLogic() {
    m_data.RemoveCallBack(this);
    m_logic.RemoveNotifyCallback(this);
}

CPushSubscription::Fields CFuturesAutoPushLogic::SubscriptionFields() const {
    CPushSubscription::Fields fields{.units = {{"businesstype", "1"}}, .record = {{"pack_type", "0"}}};
    const IStockAccountList* tradeCodes = m_logic.GetStockAccountList();
    CString units;
    // Units are joined as in A|B. If there are none, the field is left out rather than sent empty.
    for (int i = 0; tradeCodes && i < tradeCodes->GetCount(); ++i)
        units += (i ? "|" : "") + tradeCodes->GetAt(i)->GetTradeUnit();
    if (!units.IsEmpty())
        fields.units["trade_unit"] = units;
    return fields;
}

// The subscription goes first: the lists then hold all that no push will tell.
void CFuturesAutoPushLogic::Start() {
    // What an earlier start was waiting for no longer counts, and its deals may be pushed once
    // more.
    m_logic.RemoveNotifyCallback(this);
    m_tracked.clear();
    m_pushedDeals.clear();
    // Must come before the subscription, whose fields name the units of these trade codes.
    m_logic.LoadTradeCodes();
    m_subscription.Start(SubscriptionFields());
    // Without trade codes the subscription named no units, so pushes may be missing.
    if (!m_logic.GetStockAccountList())
        m_subscription.NoteGap();
    m_data.AddCallBack(this);
    // Contracts outlast a new start and are loaded just when none are held.
    if (!m_contracts)
        LoadContracts();
    QueryAll();
}

// Without an active subscription there is nothing to do. The units are named again when it is
// ended, and answers still on their way are no longer listened for.
void CFuturesAutoPushLogic::Stop() {
    if (!m_subscription.IsActive())
        return;
    CPushSubscription::Fields fields = SubscriptionFields();
    fields.units["packettype"] = "2";
    fields.units["subscribeflag"] = "1";
    m_subscription.Stop(fields);
    m_logic.RemoveNotifyCallback(this);
    m_tracked.clear();
}

// Orders and deals belong to one day, and their numbers may come again on the next. Both the
// loader and the data core must forget them, while holdings and funds stay.
void CFuturesAutoPushLogic::BeginDay() {
    m_logic.RemoveNotifyCallback(this);
    m_tracked.clear();
    m_pushedDeals.clear();
    for (const auto& [kind, requestNo] : {std::pair(TradeData_FuturesEntrust, Request_QueryFuturesEntrust),
                                          {TradeData_FuturesDeal, Request_QueryFuturesDeal}}) {
        m_loaders.at(requestNo)->ForgetRows();
        m_data.ForgetRows(kind);
    }
}

// A local list is there when the query returns and is set at once. Otherwise the data core is
// asked, and the list comes later through OnDataList.
void CFuturesAutoPushLogic::LoadContracts() {
    if (m_logic.Account().GetAccountConfig()->isUseLocal) {
        const auto query = m_logic.MakeRequest<ICommQuery>(Request_QueryFuturesContractInfo);
        m_logic.QueryContractInfo(query.get());
        SetContracts(query->GetAnswerList());
    } else if (m_logic.IsOnline()) {
        m_data.RequestData(TradeData_FuturesContractInfo, 0);
    }
}

void CFuturesAutoPushLogic::SetContracts(IDataList* list) {
    m_contracts = Share(dynamic_cast<IFuturesContractInfoList*>(list));
    if (m_contracts)
        m_contracts->SetMatchMode(m_logic.Account().GetAccountConfig()->codeMatchType);
    // The valuer gets a plain pointer to the list held here, so it must be told of each change,
    // even when the new list is null.
    m_valuer.SetContracts(m_contracts.get());
}

void CFuturesAutoPushLogic::OnDataList(IDataList* list, int kind, IAccount*) {
    if (kind == TradeData_FuturesHold)
        m_valuer.SubscribeHoldQuotes();
    else if (kind == TradeData_FuturesEntrust)
        m_logic.LearnDay(list);
    else if (kind == TradeData_FuturesContractInfo)
        SetContracts(list);
}

void CFuturesAutoPushLogic::Query(int requestNo) {
    if (m_logic.IsOnline())
        m_loaders.at(requestNo)->Refresh(0);
}

void CFuturesAutoPushLogic::QueryAll() {
    for (const auto& [requestNo, loader] : m_loaders)
        Query(requestNo);
}

IFuturesContractInfoItem* CFuturesAutoPushLogic::FindContract(const CString& code) const {
    if (!m_contracts || code.IsEmpty())
        return nullptr;
    // A row with exactly this code wins over one that fits by the match mode.
    auto* own = dynamic_cast<IFuturesContractInfoItem*>(m_contracts->FindItem("contract_code", code));
    return own ? own : m_contracts->FindContract(code);
}

IFuturesContractInfoItem* CFuturesAutoPushLogic::FindContractInUnit(const CString& code,
                                                                    const CString& tradeUnit) const {
    // Finds the contract first and then its row in the unit by the contract's own code, so a code
    // that fits by the match mode alone works here too.
    const IFuturesContractInfoItem* any = FindContract(code);
    if (!any)
        return nullptr;
    return m_contracts->FindIf([&](const IFuturesContractInfoItem& row) {
        return !row.GetContractCode().CompareNoCase(any->GetContractCode()) &&
               !row.GetString("trade_unit").CompareNoCase(tradeUnit);
    });
}

// Prefers the code for this hedge type and otherwise gives the last one of the exchange; null
// means that the exchange has none.
IStockAccountItem* CFuturesAutoPushLogic::FindTradeCode(const CString& exchange, int hedgeType) const {
    const IStockAccountList* tradeCodes = m_logic.GetStockAccountList();
    IStockAccountItem* last = nullptr;
    for (int i = 0; tradeCodes && i < tradeCodes->GetCount(); ++i) {
        IStockAccountItem* row = tradeCodes->GetAt(i);
        if (!row || row->GetString("futu_exch_type") != exchange)
            continue;
        if (row->GetHedgeType() == hedgeType)
            return row;
        last = row;
    }
    return last;
}

IFuturesEntrustItem* CFuturesAutoPushLogic::FindEntrust(const CString& entrustNo, const CString& exchange,
                                                        const CString& date) const {
    const IFuturesEntrustList* orders = m_data.GetFuturesEntrustList();
    if (!orders)
        return nullptr;
    return orders->FindIf([&](const IDataItem& row) {
        return row.GetEntrustNo() == entrustNo && IsOfExchange(row, exchange) && Fits(row, "init_date", date);
    });
}

void CFuturesAutoPushLogic::OnPush(IDataList& answer) {
    const auto* pushes = dynamic_cast<CFuturesAutoPushList*>(&answer);
    if (!m_applies || !pushes || pushes->GetPacketType() != c_pushPacket)
        return;
    // A push without rows tells that something happened but not what.
    if (!pushes->GetCount())
        m_subscription.NoteGap();
    for (int i = 0; i < pushes->GetCount(); ++i) {
        const CFuturesAutoPushItem& push = *pushes->GetAt(i);
        m_logic.FollowDay(push);
        if (m_logic.IsPast(push)) {  // late; its numbers can be those of today's order and deal
            QueryAll();
            continue;
        }
        // The order is brought up to date before its deal is added, so whoever is told of the deal
        // finds the order already changed.
        ApplyPushedEntrust(push);
        ApplyPushedDeal(push);
        if (push.GetBusinessAmount() > 0) {
            Query(Request_QueryFuturesHold);
            Query(Request_QueryFuturesFund);
        }
    }
}

void CFuturesAutoPushLogic::ApplyPushedEntrust(const CFuturesAutoPushItem& push) {
    const CString exchange = ExchangeOfPush(push);
    // Recorded before any return below, so a deal that is pushed twice is new just once, even if
    // its order was unknown the first time. A push without a deal number brings no new deal.
    const bool isNewDeal =
        !push.GetBusinessId().IsEmpty() && m_pushedDeals.insert(KeyOf(push.GetBusinessId(), exchange)).second;
    // The answer under way may have been written before this push, so the order must be asked for
    // once more when it comes.
    if (const auto tracked = m_tracked.find(KeyOf(push.GetEntrustNo(), exchange)); tracked != m_tracked.end())
        tracked->second = true;
    IFuturesEntrustItem* order = FindEntrust(push.GetEntrustNo(), exchange, push.GetString("init_date"));
    // The order is not in the list, or the push does not say enough to advance it, so the broker
    // is asked instead.
    if (!order || (IsDealPush(push) && push.GetInt("total_bg_amount") == 0))
        return TrackEntrust(push.GetEntrustNo(), exchange);
    if (IsOfCancellation(*order, push))
        TrackEntrust(push.GetEntrustNo(), exchange);
    // Listeners hear of the order only if the push has changed it; a repeated push stays silent.
    if (AdvanceEntrust(*order, push, isNewDeal))
        ReportEntrust(*order, false);
}

void CFuturesAutoPushLogic::ApplyPushedDeal(const CFuturesAutoPushItem& push) {
    if (!IsDealPush(push) || (push.GetBusinessAmount() < 1 && push.GetWithdrawAmount() < 1))
        return;
    // A deal can be pushed before the first list has come and must not be lost.
    if (!m_data.GetFuturesDealList())
        m_data.SetFuturesDealList(new CFuturesDealList);
    IFuturesDealList& deals = *m_data.GetFuturesDealList();
    const auto same = [number = push.GetBusinessId(), exchange = ExchangeOfPush(push)](const IFuturesDealItem& deal) {
        return deal.GetFutuBusinessNo() == number && IsOfExchange(deal, exchange);
    };
    // The loaded list may already hold the deal, as both ways lead to the same rows.
    if (deals.FindIf(same))
        return;
    IFuturesDealItem* deal = deals.NewItem();
    FillDeal(*deal, push);
    deals.InsertAt(0, deal);
    m_loaders.at(Request_QueryFuturesDeal)->OnItemChanged();
    m_data.NotifyItem(deal, 0, TradeData_FuturesDeal);
}

Held<ICommQuery> CFuturesAutoPushLogic::NewEntrustQuery(const CString& entrustNo, const CString& exchange) const {
    auto query = m_logic.MakeRequest<IReqQueryFuturesEntrust>(Request_QueryFuturesEntrust);
    query->SetEntrustNo(entrustNo);
    query->SetString("locate_entrust_no", entrustNo);
    query->SetExchangeType(exchange);
    return query;
}

// One order has at most one query under way. The first push asks and files the order with false; a
// second one meanwhile sets true. The answer then leads to one more query, filed with false again,
// and the chain ends when no push comes in between. If asking fails nothing is filed, so the next
// push tries again.
void CFuturesAutoPushLogic::TrackEntrust(const CString& entrustNo, const CString& exchange) {
    if (entrustNo.IsEmpty())
        return;
    const CString key = KeyOf(entrustNo, exchange);
    if (const auto tracked = m_tracked.find(key); tracked != m_tracked.end()) {
        tracked->second = true;
        return;
    }
    auto query = NewEntrustQuery(entrustNo, exchange);
    query->SetUserKey(key);
    if (m_logic.Ask(std::move(query), *this))
        m_tracked[key] = false;
}

void CFuturesAutoPushLogic::OnVQNotify(int, LPARAM request) {
    const auto query = RequestAs<ICommQuery>(RequestOfNotify(request));
    // Taken out before TrackEntrust is called below, which would otherwise find the entry and just
    // mark it instead of asking.
    const auto tracked = m_tracked.extract(query->GetUserKey());
    const auto* rows = dynamic_cast<IFuturesEntrustList*>(query->GetAnswerList());
    if (!query->GetResult() || !rows)
        return Query(Request_QueryFuturesEntrust);  // no push may follow that would ask again
    if (tracked && tracked.mapped())
        TrackEntrust(query->GetString("entrust_no"), query->GetString("exchange_type"));
    for (int i = 0; i < rows->GetCount(); ++i)
        JoinEntrust(*rows->GetAt(i));
}

void CFuturesAutoPushLogic::JoinEntrust(const IFuturesEntrustItem& fetched) {
    if (!m_data.GetFuturesEntrustList())
        m_data.SetFuturesEntrustList(new CfuturesEntrustList);
    IFuturesEntrustList& orders = *m_data.GetFuturesEntrustList();
    IFuturesEntrustItem* order =
        FindEntrust(fetched.GetEntrustNo(), fetched.GetFutuExchType(), fetched.GetString("init_date"));
    const bool added = !order;
    if (added)
        orders.InsertAt(0, order = orders.NewItem());
    else if (IsFurther(*order, fetched))
        return;
    order->CopyFrom(&fetched);
    ReportEntrust(*order, added);
}

void CFuturesAutoPushLogic::ReportEntrust(IFuturesEntrustItem& order, bool added) {
    m_loaders.at(Request_QueryFuturesEntrust)->OnItemChanged();
    // An order binds margin or hands, and frees them when it ends.
    if (added || !order.IsCancelable()) {
        Query(Request_QueryFuturesFund);
        Query(Request_QueryFuturesHold);
    }
    // The second value is 0 for a new row, as with a pushed deal, and 1 for a changed one.
    m_data.NotifyItem(&order, !added, TradeData_FuturesEntrust);
}
