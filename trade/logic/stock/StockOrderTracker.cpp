#include "trade/logic/stock/StockOrderTracker.h"

#include <utility>

#include "outside/journa/LogScope.h"
#include "trade/TradeData.h"
#include "trade/channel/Core.h"
#include "trade/channel/Helpers.h"
#include "trade/logic/base/BusinessLogicBase.h"
#include "trade/logic/base/LogicLimits.h"
#include "trade/model/EntrustSide.h"
#include "trade/model/RequestNumbers.h"
#include "trade/model/StockRequests.h"

namespace {

constexpr int c_mostAttempts = 11;
constexpr size_t c_mostFetches = 20;  // of single rows in one pass; for more the whole list is cheaper

bool IsOneOf(const CString& status, const char* statuses) {
    return status.GetLength() == 1 && status.FindOneOf(statuses) == 0;
}

// Two partial fills have the same status: the amount tells which is the later.
std::pair<int, int64_t> Progress(const CString& status, const IDataItem& record) {
    return {GetEntrustStatusRank(status[0]), record.GetInt64("business_amount")};
}

std::pair<int, int64_t> Progress(const IDataItem& record) {
    return Progress(record.GetString("entrust_status"), record);
}

}  // namespace

StockOrderKey StockOrderKey::Of(const IDataItem& row) {
    return {row.GetEntrustNo(), row.GetString("exchange_type"), row.GetString("trade_unit")};
}

bool StockOrderKey::Matches(const IDataItem& row) const {
    const auto fits = [](const CString& a, const CString& b) { return a.IsEmpty() || b.IsEmpty() || a == b; };
    return row.GetEntrustNo() == entrustNo && fits(exchangeType, row.GetString("exchange_type")) &&
           fits(tradeUnit, row.GetString("trade_unit"));
}

CStockOrderTracker::~CStockOrderTracker() {
    m_logic.RemoveNotifyCallback(this);
}

void CStockOrderTracker::Forget() {
    m_logic.RemoveNotifyCallback(this);
    m_tracked.clear();
    m_sinceList.clear();
}

IStockEntrustItem* CStockOrderTracker::FindEntrustRow(const StockOrderKey& key) const {
    const IStockEntrustList* orders = m_logic.Data().GetStockEntrustList();
    return orders ? orders->FindIf([&](const IDataItem& row) { return key.Matches(row); }) : nullptr;
}

// Whole records, never mixed: the amount of an earlier fill must not pass for that of a cancellation.
void CStockOrderTracker::KeepFurther(NewsByOrder& all, const IDataItem& record) {
    const auto [place, isNew] = all.try_emplace(StockOrderKey::Of(record));
    if (isNew || Progress(record) > Progress(place->second.record))
        place->second.record.CopyFrom(&record);
}

void CStockOrderTracker::AddAutoPush(const CStockAutoPushItem& push) {
    const LogScope scope(orderixLog, "CStockOrderTracker::AddAutoPush");
    if (push.IsEntrustType2())
        return;
    orderixLog.Debug("EntrustNo:%s, status:%s", push.GetEntrustNo(), push.GetString("entrust_status"));
    if (push.GetEntrustNo().IsEmpty())
        return;
    KeepFurther(m_mapAutoPush, push);
    // Now: a list of orders may bring the same news before the next pass, which then finds nothing to report.
    ReloadWhatIsBound(push);
    if (!m_pass.IsRunning())
        m_pass.Start(logicLimits.pushPass, [this] { DoProcessEntrustData(); });
}

// A list of many pages is as old as its first page.
void CStockOrderTracker::OnNewList() {
    for (const auto& [key, news] : std::exchange(m_sinceList, {}))
        KeepFurther(m_mapAutoPush, news.record);
    if (!m_mapAutoPush.empty())
        m_pass.Start(0, [this] { DoProcessEntrustData(); });
}

void CStockOrderTracker::DoProcessEntrustData() {
    const LogScope scope(orderixLog, "CStockOrderTracker::DoProcessEntrustData", "性能 m_mapAutoPush.size()=%d",
                         int(m_mapAutoPush.size()));
    const Held<IStockEntrustList> orders = Share(m_logic.Data().GetStockEntrustList());
    std::multimap<CString, IStockEntrustItem*> byNumber;
    for (int i = 0; orders && i < orders->GetCount(); ++i) {
        if (IStockEntrustItem* row = orders->GetAt(i))
            byNumber.emplace(row->GetEntrustNo(), row);
    }

    std::vector<StockOrderKey> unknown;  // ordered elsewhere, or ours with the answer lost
    for (auto& [key, news] : std::exchange(m_mapAutoPush, {})) {
        auto [row, end] = byNumber.equal_range(key.entrustNo);
        while (row != end && !key.Matches(*row->second))
            ++row;
        if (row != end) {
            ProcessEntrustData(news.record, *row->second);
        } else if (++news.attempts < c_mostAttempts) {
            unknown.push_back(key);
            m_mapAutoPush.try_emplace(key, news);
        }
    }
    if (unknown.size() > c_mostFetches) {
        for (const int kind : {TradeData_StockEntrust, TradeData_Fund, TradeData_StockHold})
            Reload(kind);
    } else {
        for (const StockOrderKey& key : unknown)
            TrackEntrust(key);
    }
    if (!m_mapAutoPush.empty())
        m_pass.Start(logicLimits.pushPass, [this] { DoProcessEntrustData(); });
}

void CStockOrderTracker::ProcessEntrustData(const IDataItem& push, IStockEntrustItem& row) {
    const CString pushed = push.GetString("entrust_status");
    const CString status = pushed.IsEmpty() ? CString("2") : pushed;
    orderixLog.Debug("性能 EntrustNo:%s, status:%s", push.GetEntrustNo(), status);
    const int amount = push.GetInt("business_amount");
    const bool hasDealt = IsOneOf(status, "4578");
    const bool anotherFill = amount <= 0 && IsOneOf(status, "47") && status == row.GetEntrustStatus();
    if ((Progress(status, push) <= Progress(row) && !anotherFill) || (!hasDealt && !IsOneOf(status, "12369")))
        return;
    if (hasDealt && amount <= 0) {
        orderixLog.Info("性能 发起异步委托查询");
        return TrackEntrust(StockOrderKey::Of(push));
    }
    row.SetEntrustStatus(status);
    const CString price = push.GetString("business_price");
    if (hasDealt) {
        row.SetBusinessAmount(amount);
        if (!price.IsEmpty())
            row.SetBusinessPrice(price);
    }
    orderixLog.Debug("NotifyChange EntrustNo:%s, status:%s, num:%d, price:%s", push.GetEntrustNo(), status, amount,
                     price);
    Report(row, false);
}

void CStockOrderTracker::TrackEntrust(const StockOrderKey& key) {
    CString name;
    name.Format("%s-%s-%s", key.entrustNo, key.exchangeType, key.tradeUnit);
    if (m_tracked.contains(name))
        return;
    auto query = m_logic.MakeRequest<IReqQueryStockEntrust>(Request_QueryStockEntrust);
    query->SetUserKey(name);
    query->SetEntrustNo(key.entrustNo);
    query->SetString("locate_entrust_no", key.entrustNo);
    query->SetString("trade_unit", key.tradeUnit);
    query->SetExchangeType(key.exchangeType);
    if (m_logic.Ask(std::move(query), *this))
        m_tracked.insert(name);
}

void CStockOrderTracker::OnVQNotify(int, LPARAM request) {
    const LogScope scope(orderixLog, "CStockOrderTracker::OnVQNotify", "性能 收到 TRADE_STOCK_QUERYENTRUST");
    const auto query = RequestAs<ICommQuery>(RequestOfNotify(request));
    m_tracked.erase(query->GetUserKey());
    const auto* rows = dynamic_cast<IStockEntrustList*>(query->GetAnswerList());
    if (!query->GetResult() || !rows)
        Reload(TradeData_StockEntrust);  // no push may follow that would ask again
    else if (rows->GetCount() == 1)
        JoinRow(*rows->GetAt(0));
}

void CStockOrderTracker::JoinRow(const IStockEntrustItem& fetched) {
    IStockEntrustList* orders = m_logic.Data().GetStockEntrustList();
    if (!orders)
        return;
    IStockEntrustItem* row = FindEntrustRow(StockOrderKey::Of(fetched));
    const bool added = !row;
    if (added)
        orders->InsertAt(0, row = orders->NewItem());
    else if (Progress(fetched) < Progress(*row))
        return;
    row->CopyFrom(&fetched);
    Report(*row, added);
}

void CStockOrderTracker::Report(IStockEntrustItem& row, bool added) {
    KeepFurther(m_sinceList, row);
    if (added || IsOneOf(row.GetEntrustStatus(), "569"))
        ReloadWhatIsBound(row);
    m_logic.Data().NotifyItem(&row, !added, TradeData_StockEntrust);
}

// An order binds money or shares, and frees them when it ends unfilled. Of fills the deals' pushes tell.
void CStockOrderTracker::ReloadWhatIsBound(const IDataItem& order) {
    Reload(TradeData_Fund);
    if (order.GetInt("entrust_bs") != EntrustSide_Buy)
        Reload(TradeData_StockHold);
}

void CStockOrderTracker::Reload(int kind) {
    if (m_logic.IsOnline())
        m_logic.Data().RequestData(kind, 0);
}
