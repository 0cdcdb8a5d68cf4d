/*
 * Merges pushed news about orders into the account's order list. AddAutoPush parks pushes by order
 * and starts a timer; DoProcessEntrustData then finds each order's row and applies dealt amount
 * and status, forward only. Where a push leaves doubt or no row is found, TrackEntrust asks the
 * broker for the row, and OnVQNotify hands the answer to JoinRow. Changes go through Report, which
 * keeps a copy in m_sinceList; OnNewList replays those copies, because a freshly loaded list can
 * be older than they are.
 */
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

// Counted before it is compared: news without a row survives ten passes and is dropped in the
// eleventh.
constexpr int c_mostAttempts = 11;
constexpr size_t c_mostFetches = 20;  // of single rows in one pass; for more the whole list is cheaper

// With these the push tells how much has dealt.
bool TellsDealt(int status) {
    return status == EntrustStatus_CancellingRest || status == EntrustStatus_PartlyCancelled ||
           status == EntrustStatus_PartlyDealt || status == EntrustStatus_Dealt;
}

// Two partial fills have the same status: the amount tells which is the later.
std::pair<int, int64_t> Progress(const IDataItem& row) {
    return {GetEntrustStatusRank(row.GetString("entrust_status")[0]), row.GetInt64("business_amount")};
}

// Key of m_tracked and also the query's user key, by which the answer finds its entry. The day is
// not part of it.
CString NameOf(const StockOrderKey& key) {
    CString name;
    name.Format("%s-%s-%s", key.entrustNo, key.exchangeType, key.tradeUnit);
    return name;
}

// Numbers repeat between days, and not every broker tells the day.
bool AreOfTwoOrders(const IDataItem& a, const IDataItem& b) {
    const CString mark = a.GetString(c_orderMarkField), other = b.GetString(c_orderMarkField);
    return !mark.IsEmpty() && !other.IsEmpty() && mark != other;
}

// An order can deal up to its end, whatever status tells of that.
bool TakeDealt(const IDataItem& push, IStockEntrustItem& row) {
    const int dealt = push.GetInt("business_amount");
    if (dealt <= row.GetBusinessAmount())
        return false;
    row.SetBusinessAmount(dealt);
    if (const CString price = push.GetString("business_price"); !price.IsEmpty())
        row.SetBusinessPrice(price);
    return true;
}

// Known: the push adds nothing to the row's status. Moved: the row has taken the new status.
// Unclear: the push cannot settle it, and the row must be fetched.
enum class Course { Known, Moved, Unclear };

Course TakeStatus(const IDataItem& push, IStockEntrustItem& row) {
    const CString pushed = push.GetString("entrust_status"), digit = pushed.IsEmpty() ? CString("2") : pushed;
    const int status = EntrustStatusOf(digit), former = EntrustStatusOf(row.GetEntrustStatus());
    orderixLog.Debug("性能 EntrustNo:%s, status:%s", push.GetEntrustNo(), digit);
    if (HasEnded(former) || status < EntrustStatus_ToReport)
        return Course::Known;
    // For a plain cancellation an amount of "0" is a full answer, since the order may have dealt
    // nothing; there only an empty field counts as lacking.
    const bool lacksDealt = TellsDealt(status)
                                ? push.GetInt("business_amount") <= 0
                                : status == EntrustStatus_Cancelled && push.GetString("business_amount").IsEmpty();
    const bool isOfCancellation =
        status != former && !HasEnded(status) && (IsCancelling(status) || IsCancelling(former));
    if (lacksDealt || isOfCancellation)
        return Course::Unclear;
    // Equal rank is no move either: a second partial fill changes the row through TakeDealt alone.
    if (GetEntrustStatusRank(digit[0]) <= GetEntrustStatusRank(row.GetEntrustStatus()[0]))
        return Course::Known;
    row.SetEntrustStatus(digit);
    return Course::Moved;
}

}  // namespace

StockOrderKey StockOrderKey::Of(const IDataItem& row) {
    return {row.GetEntrustNo(), row.GetString("exchange_type"), row.GetString("trade_unit"),
            row.GetString("init_date")};
}

// Looser than the comparison that orders the maps: a push with a day and one without it are two
// entries there, yet both can match the same row.
bool StockOrderKey::Matches(const IDataItem& row) const {
    const auto fits = [](const CString& a, const CString& b) { return a.IsEmpty() || b.IsEmpty() || a == b; };
    return row.GetEntrustNo() == entrustNo && fits(exchangeType, row.GetString("exchange_type")) &&
           fits(tradeUnit, row.GetString("trade_unit")) && fits(date, row.GetString("init_date"));
}

// An answer still on its way must not reach an object that is gone.
CStockOrderTracker::~CStockOrderTracker() {
    m_logic.RemoveNotifyCallback(this);
}

// Parked pushes stay, so the next pass still applies them; BeginDay drops those as well.
void CStockOrderTracker::Forget() {
    m_logic.RemoveNotifyCallback(this);
    m_tracked.clear();
    m_sinceList.clear();
}

void CStockOrderTracker::BeginDay() {
    Forget();
    m_mapAutoPush.clear();
}

IStockEntrustItem* CStockOrderTracker::FindEntrustRow(const StockOrderKey& key) const {
    const IStockEntrustList* orders = m_logic.Data().GetStockEntrustList();
    return orders ? orders->FindIf([&](const IDataItem& row) { return key.Matches(row); }) : nullptr;
}

void CStockOrderTracker::AddAutoPush(const CStockAutoPushItem& push) {
    const LogScope scope(orderixLog, "CStockOrderTracker::AddAutoPush");
    if (push.IsEntrustType2())
        return;
    orderixLog.Debug("EntrustNo:%s, status:%s", push.GetEntrustNo(), push.GetString("entrust_status"));
    if (push.GetEntrustNo().IsEmpty())
        return;
    const StockOrderKey key = StockOrderKey::Of(push);
    News& news = m_mapAutoPush[key];
    // The entry stays even with its pushes dropped, and isUnclear makes the pass fetch the row.
    if (key.date.IsEmpty() && !FindEntrustRow(key))
        news.ForgetPushes();
    else
        news.pushes.push_back(push);
    // Now: a list of orders may bring the same news before the next pass, which then finds nothing to report.
    ReloadWhatIsBound(push);
    // A running timer is left alone, or a steady stream of pushes would put the pass off for ever.
    if (!m_pass.IsRunning())
        m_pass.Start(logicLimits.pushPass, [this] { DoProcessEntrustData(); });
}

// A list of many pages is as old as its first page.
void CStockOrderTracker::OnNewList() {
    // Replayed like pushes, so what the new list already knows has no effect. The map is emptied
    // first because Report fills it again.
    for (const auto& [key, row] : std::exchange(m_sinceList, {}))
        m_mapAutoPush[key].pushes.push_back(row);
    if (!m_mapAutoPush.empty())
        m_pass.Start(0, [this] { DoProcessEntrustData(); });
}

void CStockOrderTracker::DoProcessEntrustData() {
    const LogScope scope(orderixLog, "CStockOrderTracker::DoProcessEntrustData", "性能 m_mapAutoPush.size()=%d",
                         int(m_mapAutoPush.size()));
    // Keeps the list, and with it the row pointers in byNumber, alive while listeners are
    // notified.
    const Held<IStockEntrustList> orders = Share(m_logic.Data().GetStockEntrustList());
    std::multimap<CString, IStockEntrustItem*> byNumber;
    for (int i = 0; orders && i < orders->GetCount(); ++i) {
        if (IStockEntrustItem* row = orders->GetAt(i))
            byNumber.emplace(row->GetEntrustNo(), row);
    }

    std::vector<StockOrderKey> toFetch;
    // Taken out as a whole, so that news to be tried again goes into a fresh map and not into the
    // one being walked.
    for (auto& [key, news] : std::exchange(m_mapAutoPush, {})) {
        auto [row, end] = byNumber.equal_range(key.entrustNo);
        while (row != end && !key.Matches(*row->second))
            ++row;
        if (row != end) {
            // A fetch under way was asked before this news was applied, so its answer may be too
            // old: true has it repeated.
            if (const auto tracked = m_tracked.find(NameOf(key)); tracked != m_tracked.end())
                tracked->second = true;
            if (!ProcessEntrustData(news, *row->second) || news.isUnclear)
                toFetch.push_back(key);
        } else if (++news.attempts < c_mostAttempts) {  // ordered elsewhere, or ours with the answer lost
            if (key.date.IsEmpty())
                news.ForgetPushes();
            toFetch.push_back(key);
            m_mapAutoPush.try_emplace(key, news);
        }
    }
    // With 20 orders to fetch, 20 single queries go out; with 21, the three lists are loaded
    // instead.
    if (toFetch.size() > c_mostFetches) {
        for (const int kind : {TradeData_StockEntrust, TradeData_Fund, TradeData_StockHold})
            Reload(kind);
    } else {
        for (const StockOrderKey& key : toFetch)
            TrackEntrust(key);
    }
    if (!m_mapAutoPush.empty())
        m_pass.Start(logicLimits.pushPass, [this] { DoProcessEntrustData(); });
}

// Applies the parked pushes in turn but reports the row once. A push marked as another order's is
// skipped and forces a fetch.
bool CStockOrderTracker::ProcessEntrustData(const News& news, IStockEntrustItem& row) {
    bool isClear = true, isAnothers = false, hasChanged = false;
    for (const CStockAutoPushItem& push : news.pushes) {
        if (AreOfTwoOrders(push, row)) {
            isAnothers = true;
            continue;
        }
        hasChanged |= TakeDealt(push, row);
        const Course course = TakeStatus(push, row);
        hasChanged |= course == Course::Moved;
        isClear &= course != Course::Unclear;
    }
    const CString status = row.GetEntrustStatus();
    if (hasChanged) {
        orderixLog.Debug("NotifyChange EntrustNo:%s, status:%s, num:%d, price:%s", row.GetEntrustNo(), status,
                         row.GetBusinessAmount(), row.GetBusinessPrice());
        Report(row, false);
    }
    // Once the order has ended, an unclear push no longer matters.
    if (!isAnothers && (isClear || HasEnded(EntrustStatusOf(status))))
        return true;
    orderixLog.Info("性能 发起异步委托查询");
    return false;
}

void CStockOrderTracker::TrackEntrust(const StockOrderKey& key) {
    const CString name = NameOf(key);
    if (const auto tracked = m_tracked.find(name); tracked != m_tracked.end()) {
        tracked->second = true;
        return;
    }
    auto query = m_logic.MakeRequest<IReqQueryStockEntrust>(Request_QueryStockEntrust);
    query->SetUserKey(name);
    query->SetEntrustNo(key.entrustNo);
    query->SetString("locate_entrust_no", key.entrustNo);
    query->SetString("trade_unit", key.tradeUnit);
    query->SetExchangeType(key.exchangeType);
    // Noted only if the query went out; otherwise the entry would keep later calls from asking.
    if (m_logic.Ask(std::move(query), *this))
        m_tracked[name] = false;
}

void CStockOrderTracker::OnVQNotify(int, LPARAM request) {
    const LogScope scope(orderixLog, "CStockOrderTracker::OnVQNotify", "性能 收到 TRADE_STOCK_QUERYENTRUST");
    const auto query = RequestAs<ICommQuery>(RequestOfNotify(request));
    // Taken out before TrackEntrust is called below, which would otherwise find the entry and
    // merely mark it.
    const auto tracked = m_tracked.extract(query->GetUserKey());
    const auto* rows = dynamic_cast<IStockEntrustList*>(query->GetAnswerList());
    if (!query->GetResult() || !rows)
        return Reload(TradeData_StockEntrust);  // no push may follow that would ask again
    if (tracked && tracked.mapped())
        TrackEntrust(StockOrderKey::Of(*query));
    // An answer of no rows or of several does not say which is meant, so the list stays as it is.
    if (rows->GetCount() == 1)
        JoinRow(*rows->GetAt(0));
}

// A row not yet listed goes to the top. An answer that is behind the listed row is dropped, unless
// the marks show two different orders: then the fetched one takes the row over.
void CStockOrderTracker::JoinRow(const IStockEntrustItem& fetched) {
    IStockEntrustList* orders = m_logic.Data().GetStockEntrustList();
    if (!orders)
        return;
    IStockEntrustItem* row = FindEntrustRow(StockOrderKey::Of(fetched));
    const bool added = !row;
    if (added)
        orders->InsertAt(0, row = orders->NewItem());
    else if (!AreOfTwoOrders(fetched, *row) && Progress(fetched) < Progress(*row))
        return;
    row->CopyFrom(&fetched);
    Report(*row, added);
}

// The copy is made before the notification, so it is there even if a listener brings in a new
// list.
void CStockOrderTracker::Report(IStockEntrustItem& row, bool added) {
    m_sinceList[StockOrderKey::Of(row)].CopyFrom(&row);
    const int status = EntrustStatusOf(row.GetEntrustStatus());
    if (added || (HasEnded(status) && status != EntrustStatus_Dealt))
        ReloadWhatIsBound(row);
    m_logic.Data().NotifyItem(&row, !added, TradeData_StockEntrust);
}

// An order binds money or shares, and frees them when it ends unfilled. Of fills the deals' pushes tell.
void CStockOrderTracker::ReloadWhatIsBound(const IDataItem& order) {
    Reload(TradeData_Fund);
    if (order.GetInt("entrust_bs") != EntrustSide_Buy)
        Reload(TradeData_StockHold);
}

// Offline nothing is asked for, and nothing is remembered to be asked later.
void CStockOrderTracker::Reload(int kind) {
    if (m_logic.IsOnline())
        m_logic.Data().RequestData(kind, 0);
}
