/*
 * Sends the basket trades of an account and follows their orders. Send stores the lines' orders in
 * one transaction, then hands them to the broker as a batch and takes the outcome of each row.
 * Later pushes come through ApplyEntrustPush, which recounts the line and lets the rest of an
 * order that ended short wait again. OnOrdersChanged then counts the progress, shows the gathered
 * notices, tells the listeners and starts a delayed save. A negative id marks a trade that has not
 * been stored yet.
 */
#include "trade/logic/basket/BasketTradeEntrustMng.h"

#include <utility>

#include "trade/Account.h"
#include "trade/StockBiz.h"
#include "trade/channel/Core.h"
#include "trade/channel/Helpers.h"
#include "trade/logic/base/Amounts.h"
#include "trade/logic/base/OrderMark.h"
#include "trade/logic/basket/BasketLocalStore.h"
#include "trade/logic/portfolio/Neighbours.h"
#include "trade/logic/portfolio/Pricing.h"
#include "trade/model/BatchRequests.h"
#include "trade/model/Catalogue.h"
#include "trade/model/RequestNumbers.h"
#include "trade/model/StockLists.h"

namespace {

constexpr int c_restCutText = 12122;

void FillEntrustRow(IStockBatchEntrustItem& row, const CTradeOrder& order) {
    row.SetExchangeType(order.GetExchangeType());
    row.SetStockCode(order.GetStockCode());
    row.SetStockName(order.GetStockName());
    row.SetEntrustPrice(order.GetEntrustPrice());
    row.SetEntrustAmount(order.GetEntrustAmount());
    row.SetEntrustBs(order.GetEntrustBS());
    row.SetStockAccount(order.GetTradeUnit());
    row.SetEntrustProp(order.GetEntrustProp());
    row.SetEntrustType("0");
    row.SetInt("ProcessID", order.GetProcessID());
}

// What the need still lacks if all hanging orders are dealt. With a need of 1000, 350 dealt and
// nothing hanging it is 650; it is 0 where more is dealt and hangs than is needed.
int64_t RestOf(const CTradeLine& line) {
    return std::max<int64_t>(line.GetNeedEntrustAmount() - line.GetBusinessAmount() - line.GetHangAmount(), 0);
}

// What is dealt, hangs and waits.
int64_t TotalOf(const CTradeLine& line) {
    return line.GetBusinessAmount() + line.GetHangAmount() + line.GetWaitEntrustAmount();
}

// Less than the need is typed, too, unless it was reckoned: the next odd fill can complete what was cut to whole hands.
bool HasTypedAmount(const CTradeLine& line) {
    const int64_t total = TotalOf(line), need = line.GetNeedEntrustAmount();
    return total > need || (total < need && total != line.GetTotalNeedEntrustAmount());
}

// A list can be older than the last push. Also an order that has ended may still learn of a deal before.
bool HasNews(const IStockEntrustItem& row, const CTradeOrder& order) {
    const CString status = row.GetEntrustStatus(), former = order.GetEntrustStatus();
    // Pairs compare the dealt amount first and the rank of the status second. A row with 300 dealt
    // is old news once 350 are known, whatever its status.
    const std::pair news(row.GetInt64("business_amount"), GetEntrustStatusRank(status[0]));
    const std::pair known(order.GetBusinessAmount(), GetEntrustStatusRank(former[0]));
    return news > known || (news == known && status != former);
}

}  // namespace

bool CBasketTradeEntrustMng::Init() {
    IBasketProcessList records;
    bool loaded = m_store.LoadProcessItems(TodayYmd(), records);
    // A trade that cannot be loaded makes the result false, but the others are still loaded and
    // followed.
    for (const IBasketProcessItem* record : records)
        loaded &= LoadTrade(*record);
    Listen();
    ITradeDataCore* data = m_account.GetTradeDataCore();
    if (records.GetCount() && m_account.IsLoggedIn() && !data->GetListLine(TradeData_StockEntrust))
        data->RequestData(TradeData_StockEntrust, 0);
    return loaded;
}

bool CBasketTradeEntrustMng::LoadTrade(const IBasketProcessItem& record) {
    const int id = record.GetTradeID();
    CBasketTradeEntrustData& trade = AsBasket(*AddTrade(id));
    trade.GetProcessItem() = record;
    if (!m_store.LoadProcessDetails(id, trade.GetProcessDetailList()) ||
        !m_store.LoadEntrustDetails(id, trade.GetEntrustDetailList())) {
        // The base's method, not the override in this class: that one would also delete the
        // trade's rows from the database, and a failed read must not cost the stored orders.
        CTradeTracking::RemoveEntrust(id);
        return false;
    }
    for (CTradeLine* line : trade.GetProcessDetailList()) {
        trade.CountLine(*line);
        trade.ReadHolding(*line);
    }
    return true;
}

bool CBasketTradeEntrustMng::SaveTrade(CBasketTradeEntrustData& trade) {
    IBasketProcessItem& record = trade.GetProcessItem();
    record.SetTradeDate(TodayYmd());
    record.SetTradeTime(NowHms());
    return m_store.AddProcessItem(record) && m_store.AddProcessDetails(record, trade.GetProcessDetailList());
}

bool CBasketTradeEntrustMng::StoreOrders(CBasketTradeEntrustData& trade, const Lines& lines, const CString& tradeUnit,
                                         const CString& mark, Orders& orders) {
    const int formerId = trade.Id();
    // Counted anew at each send, so that a line left out before and sent now is included. Between
    // sends CountProgress can only lower this number.
    trade.GetProcessItem().SetEntrustCount(trade.LinesToFinish());
    const bool stored = m_store.Transaction([&] {
        if (formerId < 0 && !SaveTrade(trade))
            return false;
        for (CTradeLine* line : lines) {
            // What is typed is from then on all that the line needs. Beside an open order it may stand in its place.
            if (formerId < 0 || HasTypedAmount(*line)) {
                // With 100 dealt, nothing hanging and 200 typed, the need becomes 300. With 1000
                // hanging and another 1000 typed it becomes 1000 and not 2000, so the end of the
                // first order does not make its amount wait again.
                line->SetNeedEntrustAmount(line->GetBusinessAmount() +
                                           std::max(line->GetHangAmount(), line->GetWaitEntrustAmount()));
                if (line->GetTotalNeedEntrustAmount() != line->GetNeedEntrustAmount())
                    line->SetTotalNeedEntrustAmount(-1);  // no amount, not even 0, equals what was reckoned before
            }
            // The mark of each order is made of the batch's mark and the row's place, counted from
            // 0 before the order is added.
            orders.push_back(&trade.NoteOrder(*line, tradeUnit, BatchRowMark(mark, static_cast<int>(orders.size()))));
            trade.NoteChange(line->GetProcessID());
            if (!m_store.AddEntrustDetail(*orders.back()))
                return false;
        }
        return trade.SaveChanges(m_store);
    });
    // SaveTrade can give the trade its stored id within the transaction. The former id is put back
    // in any case: after a failure the trade is still unsent, and after a success MoveTrade makes
    // the change from the old id to the new one.
    const int storedId = trade.Id();
    trade.SetId(formerId);
    if (stored)
        MoveTrade(trade, storedId);
    return stored;
}

void CBasketTradeEntrustMng::SetEntrustParam(int id, int kind, double value) {
    CTradeTracking::SetEntrustParam(id, kind, value);
    if (const auto trade = Find(id); trade && trade->IsSent()) {
        trade->NoteNewRule();
        SaveChangesLater();
    }
}

int CBasketTradeEntrustMng::Send(IStockBiz& stocks, CPricedTrade& priced, const Lines& lines,
                                 const CString& tradeUnit) {
    CBasketTradeEntrustData& trade = AsBasket(priced);
    const bool isFirst = trade.Id() < 0;
    // The program has run over night: the next start moves this trade into the history, and its orders would be lost.
    if (!isFirst && trade.GetProcessItem().GetTradeDate() != TodayYmd())
        return RefuseLines(lines, "不是当日的篮子委托，本笔未发送！");

    const CString mark = NewOrderMark();
    Orders orders;
    if (!StoreOrders(trade, lines, tradeUnit, mark, orders)) {
        // The orders noted so far exist only in memory now. They are taken back, or they would
        // count as hanging though they were never sent.
        for (CTradeOrder* order : orders)
            trade.TakeBack(*order);
        return RefuseLines(lines, "篮子委托无法保存，本笔未发送！");
    }
    if (isFirst)
        NotifyListeners(PortfolioCode_TradeSent, &trade.GetProcessItem());
    // A listener may have removed the trade while it was told of the sending. Then its orders must
    // not go out.
    if (FindTrade(trade.Id()).get() != &trade)
        return RefuseLines(lines, "篮子委托已删除，本笔未发送！");

    const auto request = RequestAs<IReqStockBatchEntrust>(stocks.CreateRequest(Request_BatchEntrust));
    request->SetString(c_orderMarkField, mark);
    IStockBatchEntrustList& rows = *request->GetEntrustList();
    for (const CTradeOrder* order : orders)
        FillEntrustRow(*rows.AddNew(), *order);
    const int result = stocks.BatchEntrust(request.get());

    // The answers stand in the rows of the request itself. They are collected in the sequence of
    // `orders`, so each outcome belongs to the order at the same place.
    std::vector<Outcome> outcomes;
    for (int i = 0; i < rows.GetCount(); ++i) {
        const IStockBatchEntrustItem& row = *rows.GetAt(i);
        outcomes.push_back({row.GetEntrustNo(), row.GetErrorInfo(), row.GetInt("init_date")});
    }
    // StoreOrders has marked these lines already, but a save since then would have cleared the
    // marks, and the outcomes still have to be stored.
    for (const CTradeOrder* order : orders)
        trade.NoteChange(order->GetProcessID());
    TakeOutcomes(trade, orders, outcomes);
    OnOrdersChanged(trade);
    // Not left to the timer that OnOrdersChanged has started: the numbers the broker gave should
    // be on disk before Send returns.
    SaveChanges();
    return result;
}

bool CBasketTradeEntrustMng::WithdrawEntrust(int id) {
    const Trade trade = FindTrade(id);
    IStockBiz* stocks = StockBizOf(m_account);
    if (!trade || !stocks || id < 0 || trade->Orders().empty())
        return false;
    const auto request = RequestAs<IReqStockBatchWithDraw>(stocks->CreateRequest(Request_BatchWithDraw));
    bool leavesDoubt = false;
    for (const CTradeOrder* order : trade->Orders()) {
        if (order->GetTradeDate() != TodayYmd())  // its number is another order's today
            continue;
        // Orders in doubt are looked at before the test for cancelable ones, so the user hears of
        // them even if no row is added for them.
        leavesDoubt |= order->IsInDoubt();
        if (order->IsCancelable() && !HasAnothersNumber(*order))
            request->AddWithdrawRow(order->GetExchangeType(), order->GetTradeUnit(), order->GetEntrustNo());
    }
    const CString tradeUnit = trade->GetProcessItem().GetTradeUnit();
    const bool sent = ReportWithdrawal(stocks->BatchWithDraw(request.get()) == 1, " 篮子", tradeUnit);
    if (leavesDoubt)
        ShowTradeMessage(c_orderInDoubtText, tradeUnit);
    return sent;
}

bool CBasketTradeEntrustMng::RemoveEntrust(int id) {
    // The rows go first. If they cannot be deleted, the trade stays in memory, too, and does not
    // come back as a surprise at the next start.
    if (id > 0 && !m_store.Transaction([&] { return m_store.DeleteTrade(id); }))
        return false;
    return CTradeTracking::RemoveEntrust(id);
}

bool CBasketTradeEntrustMng::ApplyEntrustPush(CPricedTrade& trade, CTradeOrder& order, const IStockEntrustItem& row) {
    const bool hasNews = HasNews(row, order);
    // An order in doubt goes on even without news: the row shows that the broker has it, and
    // brings the number and date that it lacks.
    if (!hasNews && !order.IsInDoubt())
        return false;
    order.SetEntrustNo(row.GetEntrustNo());
    order.SetBrokersDate(row.GetInt("init_date"));
    if (hasNews) {
        order.SetBusinessPrice(row.GetDouble("business_price"));
        order.SetBusinessAmount(row.GetInt64("business_amount"));
        order.SetBusinessBalance(order.GetBusinessAmount() * order.GetBusinessPrice());
        order.SetEntrustStatus(row.GetEntrustStatus());
    }
    // An order of 1000 that ends as cancelled with 300 dealt has 700 cancelled.
    if (IsCancelled(order.StatusNumber()))
        order.SetCancelAmount(std::max<int64_t>(order.GetEntrustAmount() - order.GetBusinessAmount(), 0));
    ApplyDeal(AsBasket(trade), order);
    return true;
}

void CBasketTradeEntrustMng::ApplyDeal(CBasketTradeEntrustData& trade, const CTradeOrder& order) {
    trade.NoteChange(order.GetProcessID());
    CTradeLine* line = trade.FindProcessDetail(order.GetProcessID());
    if (!line)
        return;
    trade.CountLine(*line);
    trade.ReadHolding(*line);
    // Only an order that ended short gives something back. While it is open its rest hangs, and a
    // fully dealt one has none.
    if (!order.IsFinished() || order.StatusNumber() == EntrustStatus_Dealt)
        return;
    const int64_t rest = RestOf(*line);
    const int64_t whole = RoundBuyAmount(rest, HandOf(line->GetStockCode(), line->GetExchangeType()));
    // A purchase waits in whole hands: of a need of 1000 with 350 dealt, 650 are left, and with
    // hands of 100 shares 600 wait.
    if (order.GetEntrustBS() == EntrustSide_Buy)
        return SetWaiting(trade, *line, whole);
    // A sale waits with its whole rest at first. If that is odd, fresh holdings are requested, and
    // OnNewHoldings settles how much of it can be ordered.
    SetWaiting(trade, *line, rest);
    if (rest != whole && IsAccountOnline(m_account))
        m_account.GetTradeDataCore()->RequestData(TradeData_StockHold, 0);
}

void CBasketTradeEntrustMng::SetWaiting(CBasketTradeEntrustData& trade, CTradeLine& line, int64_t amount) {
    line.SetWaitEntrustAmount(amount);
    // Noted so that HasTypedAmount can later tell this reckoned total from one that the user has
    // entered.
    line.SetTotalNeedEntrustAmount(TotalOf(line));
    // The notice is only queued here. OnOrdersChanged shows it once the orders are counted.
    if (amount < RestOf(line)) {
        CString notice;
        notice.Format(TradeText(c_restCutText), line.GetStockName());
        m_notices.emplace_back(notice, trade.GetProcessItem().GetTradeUnit());
    }
}

// How much of a sale's odd rest can be ordered depends on the holding, which is known only now: the list at the
// cancellation still counted the shares as bound.
void CBasketTradeEntrustMng::OnNewHoldings() {
    for (const Trade& priced : Trades()) {
        CBasketTradeEntrustData& trade = AsBasket(*priced);
        if (!trade.IsSent() || trade.GetProcessItem().GetTradeDate() != TodayYmd())
            continue;
        bool hasChanged = false;
        for (CTradeLine* line : trade.GetProcessDetailList()) {
            // Purchases, lines with nothing waiting and typed amounts are left alone. Only a
            // reckoned sale is fitted to the new holdings.
            if (line->GetWaitEntrustAmount() <= 0 || DirectionOf(trade.GetProcessItem(), *line) != EntrustSide_Sell ||
                HasTypedAmount(*line))
                continue;
            trade.ReadHolding(*line);
            // A rest of 955 stays whole if 1955 shares can be sold, but becomes 905 if there are
            // 1005: the odd part has to be the one that the holding ends in.
            const int64_t amount = RoundSaleRest(RestOf(*line), line->GetEnableSellAmount(),
                                                 HandOf(line->GetStockCode(), line->GetExchangeType()));
            if (amount == line->GetWaitEntrustAmount())
                continue;
            SetWaiting(trade, *line, amount);
            trade.NoteChange(line->GetProcessID());
            hasChanged = true;
        }
        if (hasChanged)
            OnOrdersChanged(trade);
    }
}

// A change that cannot be stored goes with the next one. After a restart the order list tells it again.
void CBasketTradeEntrustMng::SaveChanges() {
    for (const Trade& priced : Trades()) {
        CBasketTradeEntrustData& trade = AsBasket(*priced);
        // Each trade has a transaction of its own, so one that fails does not hold up the others.
        // Its marks stay until a commit succeeds.
        if (trade.Id() > 0 && trade.HasUnsavedChanges() &&
            m_store.Transaction([&] { return trade.SaveChanges(m_store); }))
            trade.NoteSaved();
    }
}

// Pushes come by the dozen, and each commit waits for the disk.
void CBasketTradeEntrustMng::SaveChangesLater() {
    if (!m_saving.IsRunning())
        m_saving.Start(0, [this] { SaveChanges(); });
}

void CBasketTradeEntrustMng::OnOrdersChanged(CPricedTrade& priced) {
    CBasketTradeEntrustData& trade = AsBasket(priced);
    trade.CountProgress();
    SaveChangesLater();
    // The list is emptied before the first message is shown, so a nested call during a message
    // does not show the same notices again.
    for (const auto& [notice, tradeUnit] : std::exchange(m_notices, {}))
        ShowTradeMessage(notice, tradeUnit);
    // A line can be gone by now, hence the test for null. The progress of the whole trade is told
    // last, after its lines.
    for (const int processId : trade.TakeUntoldLines()) {
        if (const CTradeLine* line = trade.FindProcessDetail(processId))
            NotifyListeners(PortfolioCode_LineDealt, line);
    }
    NotifyListeners(PortfolioCode_Progress, &trade.GetProcessItem());
}
