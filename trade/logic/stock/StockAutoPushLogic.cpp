#include "trade/logic/stock/StockAutoPushLogic.h"

#include <map>
#include <utility>

#include "config/TradeConfig.h"
#include "outside/journa/LogScope.h"
#include "trade/InfoCenter.h"
#include "trade/Orderix.h"
#include "trade/channel/Core.h"
#include "trade/logic/portfolio/Neighbours.h"
#include "trade/logic/stock/StockBusinessLogic.h"
#include "trade/model/EntrustSide.h"
#include "trade/model/RequestNumbers.h"
#include "trade/model/StockRequests.h"

namespace {

constexpr int c_pushPacket = 5;
constexpr int c_directAuditText = 13001;
constexpr int c_productAuditText = 13002;
constexpr int c_longestName = 32;

enum PushFunction { Push_Order = 1000, Push_Deal = 1001, Push_Audit = 2000, Push_AuditFlag = 2001 };

bool SameIn(const IDataItem& a, const IDataItem& b, std::initializer_list<const char*> fields) {
    return std::ranges::all_of(fields, [&](const char* field) { return a.GetString(field) == b.GetString(field); });
}

}  // namespace

CStockAutoPushLogic::CStockAutoPushLogic(CStockBusinessLogic& logic)
    : m_logic(logic),
      m_data(logic.Data()),
      m_applies(logic.Account().GetAccountConfig()->push),
      m_orders(logic),
      m_valuer(m_data),
      m_subscription(
          logic.Account(), Request_StockAutoPush, [this](IDataList& answer) { OnPush(answer); }, [this] { Start(); }) {}

CStockAutoPushLogic::~CStockAutoPushLogic() {
    m_data.RemoveCallBack(this);
    m_logic.RemoveNotifyCallback(this);
}

TradeFields CStockAutoPushLogic::BuildAccountLists() const {
    const IStockAccountList* accounts = m_logic.GetStockAccountList();
    const auto joined = [&](const char* field) {
        CString text;
        for (int i = 0; accounts && i < accounts->GetCount(); ++i)
            text += (i ? "|" : "") + accounts->GetAt(i)->GetString(field);
        return text;
    };
    return {{"stockaccount", joined("stock_account")},
            {"exchangetype", joined("exchange_type")},
            {"tradeunit", joined("trade_unit")},
            {"businesstype", "0"}};
}

// The subscription goes first: the lists then hold all that no push will tell.
void CStockAutoPushLogic::Start() {
    m_orders.Forget();
    m_dealsSinceList.clear();
    m_logic.LoadStockAccounts();
    m_subscription.Start({.units = BuildAccountLists()});
    if (!m_logic.GetStockAccountList())
        m_subscription.NoteGap();
    m_data.AddCallBack(this);
    for (const int requestNo : m_logic.Account().GetAccountConfig()->pushInit)
        Subscribe(requestNo);
    if (m_logic.Account().GetRoleType())
        Subscribe(Request_GatexMainQuery);
}

void CStockAutoPushLogic::Stop() {
    if (!m_subscription.IsActive())
        return;
    TradeFields units = BuildAccountLists();
    units["subscribeflag"] = "2";
    m_subscription.Stop({.units = units});
    m_logic.RemoveNotifyCallback(this);
    m_orders.Forget();
}

void CStockAutoPushLogic::BeginDay() {
    m_orders.BeginDay();
    m_dealsSinceList.clear();
    if (m_logic.Account().GetRoleType())
        Subscribe(Request_GatexMainQuery);
}

void CStockAutoPushLogic::Subscribe(int requestNo) {
    static const std::map<int, int> kinds{{Request_QueryFund, TradeData_Fund},
                                          {Request_QueryStockHold, TradeData_StockHold},
                                          {Request_QueryStockEntrust, TradeData_StockEntrust},
                                          {Request_QueryStockDeal, TradeData_StockDeal},
                                          {Request_GatexMainQuery, TradeData_GatexMainQuery}};
    if (!m_logic.IsOnline())
        return;
    if (const auto kind = kinds.find(requestNo); kind != kinds.end())
        m_data.RequestData(kind->second, 0);
    else if (auto query = m_logic.MakeRequest<ICommQuery>(requestNo))
        m_logic.Ask(std::move(query), *this);
}

int CStockAutoPushLogic::GetDataMask() {
    const int own = TradeData_StockHold | TradeData_StockEntrust | TradeData_StockDeal;
    return m_logic.Account().GetRoleType() ? own | TradeData_GatexMainQuery : own;
}

void CStockAutoPushLogic::OnDataList(IDataList* list, int kind, IAccount*) {
    if (kind == TradeData_StockEntrust) {
        m_logic.LearnDay(list);
        m_orders.OnNewList();
    } else if (kind == TradeData_StockHold) {
        m_valuer.OnNewHoldings();
    } else if (kind == TradeData_StockDeal) {
        for (const CStockAutoPushItem& deal : std::exchange(m_dealsSinceList, {}))
            OnDealPush(deal);
    }
}

void CStockAutoPushLogic::OnEntrustAccepted(const IDataItem& order) {
    Subscribe(Request_QueryFund);
    const CString stockAccount = order.GetString("stock_account");
    const CString unit = stockAccount.IsEmpty() ? order.GetString("trade_unit") : m_logic.TradeUnitOf(stockAccount);
    const CString exchange = order.GetString("exchange_type");
    m_orders.TrackEntrust({order.GetEntrustNo(), exchange, unit});
    if (order.GetInt("entrust_bs") != EntrustSide_Sell)
        return;
    auto query = m_logic.MakeRequest<IReqQueryStockHold>(Request_QueryStockHold);
    query->SetStockCode(order.GetString("stock_code"));
    query->SetExchangeType(exchange);
    query->SetStockAccount(stockAccount.IsEmpty() ? unit : stockAccount);
    query->SetString("trade_unit", unit);
    query->SetNotifyParam(HoldListId());
    m_logic.Ask(std::move(query), *this);
}

void CStockAutoPushLogic::OnVQNotify(int holdListId, LPARAM request) {
    const auto query = RequestAs<ICommQuery>(RequestOfNotify(request));
    if (query->GetRequestNo() != Request_QueryStockHold)
        return;
    const LogScope scope(orderixLog, "CStockAutoPushLogic::OnVQNotify", "性能 收到 TRADE_STOCK_QUERYHOLD");
    const auto* rows = dynamic_cast<IStockHoldList*>(query->GetAnswerList());
    // Of a row and a list that came meanwhile, nobody can tell which is the newer.
    if (!query->GetResult() || !rows || holdListId != HoldListId())
        Subscribe(Request_QueryStockHold);
    else if (rows->GetCount() == 1)
        JoinHold(*rows->GetAt(0));
}

int CStockAutoPushLogic::HoldListId() const {
    const IStockHoldList* holds = m_data.GetStockHoldList();
    return holds ? holds->GetListId() : 0;
}

void CStockAutoPushLogic::JoinHold(const IStockHoldItem& fetched) {
    IStockHoldList* holds = m_data.GetStockHoldList();
    if (!holds)
        return;
    IStockHoldItem* row = holds->FindIf([&](const IStockHoldItem& held) {
        return SameIn(held, fetched, {"stock_code", "exchange_type"}) &&
               (fetched.GetTradeUnit().IsEmpty() || held.GetTradeUnit() == fetched.GetTradeUnit());
    });
    const bool updated = row;
    if (!row)
        holds->InsertAt(0, row = holds->NewItem());
    row->CopyFrom(&fetched);
    m_data.NotifyItem(row, updated, TradeData_StockHold);
    m_valuer.OnNewHoldings();
}

void CStockAutoPushLogic::OnPush(IDataList& answer) {
    const LogScope scope(orderixLog, "CStockAutoPushLogic::OnVQNotify", "性能 收到股票主推消息 TRADE_STOCK_AUTOPUSH");
    const auto* pushes = dynamic_cast<CStockAutoPushList*>(&answer);
    if (!pushes || pushes->GetPacketType() != c_pushPacket)
        return;
    if (!pushes->GetCount())
        m_subscription.NoteGap();
    for (int i = 0; i < pushes->GetCount(); ++i) {
        const CStockAutoPushItem& push = *pushes->GetAt(i);
        if (pushes->GetPushFunction() == Push_Order || pushes->GetPushFunction() == Push_Deal)
            m_logic.FollowDay(push);
        switch (pushes->GetPushFunction()) {
            case Push_Order:
                if (m_applies)
                    m_orders.AddAutoPush(push);
                break;
            case Push_Deal:
                if (m_applies)
                    OnDealPush(push);
                Subscribe(Request_QueryStockHold);
                Subscribe(Request_QueryFund);
                break;
            case Push_Audit:
                OnAuditPush(push);
                break;
            case Push_AuditFlag:
                OnAuditFlagPush(push);
                break;
        }
    }
}

void CStockAutoPushLogic::OnDealPush(const IDataItem& push) {
    IStockDealList* deals = m_data.GetStockDealList();
    if (!deals || push.GetInt("real_status") || push.GetInt("real_type"))
        return;
    if (m_logic.IsPast(push))  // late; its number can be that of today's deal
        return Subscribe(Request_QueryStockDeal);
    const auto same = [&](const IDataItem& deal) {
        return SameIn(deal, push, {"business_no", "exchange_type", "stock_code"});
    };
    if (deals->FindIf(same))
        return;
    IStockDealItem* deal = deals->NewItem();
    deal->CopyFrom(&push);
    // The same digits can name another bond at the other exchange.
    StockUserInfo security;
    LookupSecurity(deal->GetStockCode(), push.GetString("exchange_type"), security);
    if (!security.name.IsEmpty())
        deal->SetStockName(security.name.Left(c_longestName));
    deals->InsertAt(0, deal);
    m_dealsSinceList.emplace_back().CopyFrom(&push);
    m_data.NotifyItem(deal, 0, TradeData_StockDeal);
}

void CStockAutoPushLogic::OnAuditPush(const IDataItem& push) {
    if (const CString status = push.GetString("prod_audit_status").Trim(); !status.IsEmpty())
        return TellAudit(c_productAuditText, "prod_audit_status", status, push);
    const char* field = push.GetString("direct_status").IsEmpty() ? "audit_status" : "direct_status";
    const CString status = push.GetString(field).Trim();
    if (status.IsEmpty())
        return;
    Subscribe(Request_GatexMainQuery);
    const IStockEntrustList* directs = m_data.GetGatexMainQueryList();
    const IDataItem* known = directs ? directs->FindItem("direct_no", push.GetString("direct_no")) : nullptr;
    if (!known || known->GetString("audit_status").CompareNoCase(status))
        TellAudit(c_directAuditText, "audit_status", status, push);
}

void CStockAutoPushLogic::TellAudit(int textId, const char* table, const CString& status, const IDataItem& push) {
    ITradeConfig* config = m_logic.Account().GetTradeConfig();
    const CString shown = config ? config->GetCodeText(table, status) : CString();
    CString message;
    message.Format(TradeText(textId), push.GetString("direct_no"), shown.IsEmpty() ? status : shown);
    GetOrderix()->GetInfoCenter()->AddAccountInfo(InfoType_Notice, 2, message, push.GetString("trade_unit"), 1);
}

void CStockAutoPushLogic::OnAuditFlagPush(const IDataItem& push) {
    const IStockAccountList* accounts = m_logic.GetStockAccountList();
    for (int i = 0; accounts && i < accounts->GetCount(); ++i) {
        if (IStockAccountItem* account = accounts->GetAt(i); account && SameIn(*account, push, {"prod_account"}))
            account->SetAuditFlag(push.GetString("audit_flag"));
    }
}
