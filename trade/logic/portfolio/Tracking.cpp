/*
 * Keeps an account's trades by id, sends the lines of a trade that still wait, and matches the
 * broker's order rows to the orders noted for them. A send goes from SendEntrust through
 * SendableLines to the derived class's Send, which hands its results to TakeOutcomes or
 * RefuseLines; Report then tells the user. These steps share the tally in m_sending, which lives
 * just as long as the send. Rows come in through OnDataList and OnDataItem once Listen was called,
 * and meet in OnRows: holdings go to the trades, order rows to OnEntrustRows, which updates orders
 * or takes back those proved missing.
 */
#include "trade/logic/portfolio/Tracking.h"

#include <algorithm>
#include <cstdlib>

#include "trade/Account.h"
#include "trade/BusinessLogic.h"
#include "trade/Orderix.h"
#include "trade/channel/AccountImpl.h"
#include "trade/channel/Core.h"
#include "trade/logic/base/OrderMark.h"
#include "trade/logic/portfolio/Neighbours.h"
#include "trade/logic/portfolio/Pricing.h"
#include "trade/model/StockLists.h"

namespace {

constexpr int c_nothingToSendText = 12038;
// Filled in Report with the total, the accepted count and the finished c_failedText, in that
// order; the placeholders of the text must agree.
constexpr int c_summaryText = 12039;
constexpr int c_failedText = 12040;
constexpr int c_withdrawnText = 12120;
constexpr int c_notWithdrawnText = 12121;

// Numbers repeat between days, exchanges and trade units. Callers name a unit by its shareholder account too.
bool IsRowOf(const CTradeOrder& order, const IStockEntrustItem& row) {
    // A date or a mark speaks against the row only when both sides have one. An order in doubt
    // needs no more than that, while a numbered one must also agree in stock code and, if it names
    // a unit, in unit or shareholder account.
    const CString unit = order.GetTradeUnit(), mark = row.GetString(c_orderMarkField);
    const int date = row.GetInt("init_date");
    if (date && order.GetBrokersDate() && date != order.GetBrokersDate())
        return false;
    if (!mark.IsEmpty() && !order.GetMark().IsEmpty() && mark != order.GetMark())
        return false;
    return order.IsInDoubt() || (row.GetStockCode() == order.GetStockCode() &&
                                 (unit.IsEmpty() || unit == row.GetTradeUnit() || unit == row.GetStockAccount()));
}

bool IsOfSameContent(const CTradeOrder& order, const IStockEntrustItem& row) {
    return row.GetStockCode() == order.GetStockCode() && row.GetEntrustBs() == order.GetEntrustBS() &&
           row.GetEntrustAmount() == order.GetEntrustAmount();
}

}  // namespace

CTradeTracking::~CTradeTracking() {
    UnregisterTradeDataCallBack(m_registered, this);
}

// Not done in the constructor, where the virtual functions that rows lead to are not yet those of
// the derived class.
void CTradeTracking::Listen() {
    RegisterTradeDataCallBack(m_registered, m_account.GetTradeDataCore(), this);
}

CTradeTracking::Trade CTradeTracking::FindTrade(int id) const {
    const auto found = m_trades.find(id);
    return found == m_trades.end() ? nullptr : found->second;
}

std::vector<CTradeTracking::Trade> CTradeTracking::Trades() const {
    std::vector<Trade> trades;
    // The copied pointers let a caller go on looping while trades are moved or removed in the map.
    for (const auto& [id, trade] : m_trades)
        trades.push_back(trade);
    return trades;
}

std::vector<CTradeTracking::Trade> CTradeTracking::UnsentTrades(int portfolioId) const {
    std::vector<Trade> trades = Trades();
    std::erase_if(trades, [&](const Trade& trade) {
        return trade->IsSent() || trade->GetProcessItem().GetPortfolioID() != portfolioId;
    });
    return trades;
}

CTradeTracking::Trade CTradeTracking::AddTrade(int id) {
    const Trade trade = m_trades[id] = NewTrade();
    trade->InitQuote();
    trade->SetId(id);
    trade->GetProcessItem().SetFundAccount(m_account.GetFundAccount());
    return trade;
}

void CTradeTracking::MoveTrade(CPricedTrade& trade, int id) {
    // Holds the trade while the map drops its own pointer; without it the erase could destroy the
    // object whose id is set below.
    const Trade moved = trade.shared_from_this();
    m_trades.erase(trade.Id());
    m_trades[id] = moved;
    trade.SetId(id);
}

CTradeTracking::Trade CTradeTracking::Prepare(int& id, int portfolioId, const CString& name, const CString& tradeUnit) {
    Trade trade = FindTrade(id);
    // New trades count down from -1, so the second one gets -2. An unknown id that the caller
    // passed in is overwritten.
    if (!trade)
        trade = AddTrade(id = --m_lastTemporaryId);
    if (trade->IsSent())
        return nullptr;
    trade->GetProcessItem().SetTradeUnit(tradeUnit);
    trade->GetProcessItem().SetPortfolioID(portfolioId);
    trade->GetProcessItem().SetPortfolioName(name);
    return trade;
}

bool CTradeTracking::RemoveEntrust(int id) {
    // Told before the erase, while FindTrade still answers for the id. An unknown id is announced
    // too, and then gives false.
    NotifyListeners(PortfolioCode_TradeRemoved, id);
    return m_trades.erase(id);
}

CTradeTracking::Lines CTradeTracking::SendableLines(CPricedTrade& trade, std::vector<CString>& unsendable) {
    Lines lines;
    for (int i = 0; CTradeLine* line = trade.LineAt(i); ++i) {
        if (line->GetWaitEntrustAmount() <= 0)
            continue;
        // A line without a side or a positive price becomes a failure text and keeps waiting,
        // while the other lines still go out. A line with nothing waiting is passed over without a
        // word.
        const int direction = DirectionOf(trade.GetProcessItem(), *line);
        if (direction != EntrustSide_Buy && direction != EntrustSide_Sell)
            unsendable.push_back(line->GetStockCode() + "没有买卖方向，本笔未发送！");
        else if (!(line->GetEntrustPrice() > 0))
            unsendable.push_back(line->GetStockCode() + "没有委托价格，本笔未发送！");
        else
            lines.push_back(line);
    }
    return lines;
}

void CTradeTracking::SetEntrustParam(int id, int kind, double value) {
    if (const Trade trade = FindTrade(id))
        trade->SetEntrustParam(kind, value);
}

int CTradeTracking::SendEntrust(const CString& tradeUnit, int& id) {
    // This pointer keeps the trade alive to the end, even if it is removed from the map during the
    // send.
    const Trade trade = FindTrade(id);
    IStockBiz* stocks = StockBizOf(m_account);
    // m_sending is also the guard against a second send begun inside the first: that one gets 0
    // and shows no message.
    if (!trade || !stocks || m_sending)
        return 0;
    m_sending = std::make_unique<Sending>();
    const Lines lines = SendableLines(*trade, m_sending->failures);
    const int result = lines.empty() ? 0 : Send(*stocks, *trade, lines, tradeUnit);
    // Read again, since the send can have moved the trade to another id with MoveTrade.
    id = trade->Id();
    // Must come before the reset, as it reads the tally. It also runs when no line could be sent,
    // to show why.
    Report(tradeUnit);
    m_sending.reset();
    return result;
}

void CTradeTracking::TakeOutcomes(CPricedTrade& trade, const Orders& orders, const std::vector<Outcome>& outcomes) {
    // Outcomes belong to orders by position, so there must be one for each order, in the same
    // order.
    for (size_t i = 0; i < orders.size(); ++i) {
        CTradeOrder& order = *orders[i];
        const Outcome& outcome = outcomes[i];
        // The prefix is tested first, as such a text is no number. What is neither in doubt nor a
        // positive number counts as refused, an empty text included, since atoll makes 0 of it.
        if (outcome.entrustNo.Find(c_inDoubtPrefix) == 0) {
            // Read only now: the send itself may have made the line.
            order.SetConnectHandle(m_account.GetConnectHandle());
            ++m_sending->inDoubt;
        } else if (std::atoll(outcome.entrustNo) > 0) {
            // From here on the order's rows are found by this number and no longer by the mark.
            order.SetEntrustNo(outcome.entrustNo);
            order.SetBrokersDate(outcome.brokersDate);
            ++m_sending->accepted;
        } else {
            m_sending->failures.push_back(order.GetStockCode() + outcome.reason);
            TakeBack(trade, order);
        }
    }
}

// For a send that fails as a whole: each line counts as one failure, so that the total in Report
// still includes it.
int CTradeTracking::RefuseLines(const Lines& lines, const char* reason) {
    for (const CTradeLine* line : lines)
        m_sending->failures.push_back(line->GetStockCode() + reason);
    return 0;
}

void CTradeTracking::Report(const CString& tradeUnit) const {
    const int failed = static_cast<int>(m_sending->failures.size());
    // With 5 accepted, 1 in doubt and 2 failures the summary tells of 8 in all and 5 accepted, and
    // adds the text for 2 failed. The one in doubt gets a message of its own at the end.
    const int all = m_sending->accepted + m_sending->inDoubt + failed;
    if (!all)
        return ShowTradeMessage(TradeText(c_nothingToSendText), tradeUnit);
    for (const CString& failure : m_sending->failures)
        ShowTradeMessage(failure, tradeUnit);
    CString failures, summary;
    if (failed)
        failures.Format(TradeText(c_failedText), failed);
    summary.Format(TradeText(c_summaryText), all, m_sending->accepted, failures);
    ShowTradeMessage(summary, tradeUnit);
    if (m_sending->inDoubt)
        ShowTradeMessage(c_orderInDoubtText, tradeUnit);
}

void CTradeTracking::ShowTradeMessage(const CString& text, const CString& tradeUnit) const {
    if (IInfoCenter* center = GetOrderix() ? GetOrderix()->GetInfoCenter() : nullptr)
        center->AddAccountInfo(m_infoType, 2, text, tradeUnit, 1);
}

bool CTradeTracking::ReportWithdrawal(bool sent, const char* what, const CString& tradeUnit) const {
    CString text;
    text.Format(TradeText(sent ? c_withdrawnText : c_notWithdrawnText), what);
    ShowTradeMessage(text, tradeUnit);
    return sent;
}

void CTradeTracking::OnDataList(IDataList* list, int kind, IAccount* account) {
    std::vector<const IDataItem*> rows;
    for (int i = 0; list && i < list->GetCount(); ++i)
        rows.push_back(list->GetAt(i));
    // A null list is not a whole one, but an empty list is: it can prove that an order in doubt
    // never arrived.
    OnRows(rows, kind, account, list != nullptr);
}

void CTradeTracking::OnDataItem(IDataItem* item, int, int kind, IAccount* account) {
    OnRows({item}, kind, account, false);
}

void CTradeTracking::OnRows(const std::vector<const IDataItem*>& rows, int kind, IAccount* account, bool isWhole) {
    // Accounts are compared by fund account, not by pointer.
    if (!account || account->GetFundAccount() != m_account.GetFundAccount())
        return;
    if (kind == TradeData_StockEntrust)
        return OnEntrustRows(rows, isWhole);
    // Just a single pushed row is handed on as the change; for a whole list each trade gets null
    // instead.
    const IDataItem* changed = isWhole || rows.empty() ? nullptr : rows.front();
    for (const Trade& trade : Trades())
        trade->UpdateHoldings(dynamic_cast<const IStockHoldItem*>(changed));
    if (isWhole)
        OnNewHoldings();
}

// The broker answers a login only when all that the line before has brought is done. On the order's own line it may
// still be under way. And where the next day has begun in the evening, the list no longer tells of this day's orders.
bool CTradeTracking::IsProvedMissing(const CTradeOrder& order) const {
    if (static_cast<CAccount&>(m_account).GetBrokersDate() > order.GetTradeDate())
        return false;
    const int line = m_account.GetTradeDataCore()->GetListLine(TradeData_StockEntrust);
    return line && line != order.GetConnectHandle() && line == m_account.GetConnectHandle();
}

// Some brokers tell no marks: a row without one can be the order's, unless it is another order's.
bool CTradeTracking::CanBeAmong(const RowsByNumber& rows, const CTradeOrder& order) const {
    // Rows without a mark are filed under the bare prefix, so this range holds just those.
    const auto [first, end] = rows.equal_range(c_inDoubtPrefix);
    return std::any_of(first, end,
                       [&](const auto& one) { return IsOfSameContent(order, *one.second) && !IsKnown(*one.second); });
}

bool CTradeTracking::IsKnown(const IStockEntrustItem& row) const {
    const auto isIts = [&, today = TodayYmd()](const CTradeOrder* order) {
        return order->GetEntrustNo() == row.GetEntrustNo() && order->GetTradeDate() == today && IsRowOf(*order, row);
    };
    return std::ranges::any_of(m_trades,
                               [&](const auto& entry) { return std::ranges::any_of(entry.second->Orders(), isIts); });
}

// So it can be from the evening on, when the next day's numbers have begun.
bool CTradeTracking::HasAnothersNumber(const CTradeOrder& order) const {
    const IStockEntrustList* rows = m_account.GetTradeDataCore()->GetStockEntrustList();
    bool isAnothers = false;
    for (int i = 0; rows && i < rows->GetCount(); ++i) {
        const IStockEntrustItem& row = *rows->GetAt(i);
        // Another exchange may use the same number, so such a row says nothing about this order.
        if (row.GetEntrustNo() != order.GetEntrustNo() || row.GetExchangeType() != order.GetExchangeType())
            continue;
        // One row of its own settles it, even after a stranger's row with the same number was met.
        if (IsRowOf(order, row))
            return false;
        isAnothers = true;
    }
    // Reached when the list has no row of the order, or there is no list. A later broker's date is
    // then enough for a yes; an order without a date needs a stranger's row.
    const int date = order.GetBrokersDate();
    return isAnothers || (date && static_cast<CAccount&>(m_account).GetBrokersDate() > date);
}

void CTradeTracking::OnEntrustRows(const std::vector<const IDataItem*>& rows, bool isWhole) {
    // A listener that serves messages in the middle of a send must not have its orders judged: they have not left yet.
    const bool judges = isWhole && !m_sending;
    RowsByNumber byNumber;
    for (const IDataItem* item : rows) {
        // Each row with a positive number is filed twice. One with number 57 and mark A1 is found
        // under "57" and under the prefix followed by A1, so one lookup serves numbered orders and
        // those in doubt.
        if (const auto* row = dynamic_cast<const IStockEntrustItem*>(item); row && row->GetInt64("entrust_no") > 0) {
            byNumber.emplace(row->GetEntrustNo(), row);
            byNumber.emplace(c_inDoubtPrefix + row->GetString(c_orderMarkField), row);
        }
    }
    const int today = TodayYmd();
    std::vector<Trade> changed;
    for (const Trade& trade : Trades()) {
        bool hasChanged = false;
        for (CTradeOrder* order : trade->Orders()) {
            if (order->GetTradeDate() != today)  // the list and its numbers are today's
                continue;
            const auto [first, end] = byNumber.equal_range(order->GetEntrustNo());
            // Several rows can share a key, so IsRowOf picks among them. With none fitting, the
            // result is the end of this range, not of the map.
            const auto row = std::find_if(first, end, [&](const auto& one) { return IsRowOf(*order, *one.second); });
            if (row != end) {
                // The |= still applies the row when an earlier order has already changed the
                // trade; a || would skip it.
                hasChanged |= ApplyEntrustPush(*trade, *order, *row->second);
            } else if (judges && order->IsInDoubt() && IsProvedMissing(*order) && !CanBeAmong(byNumber, *order)) {
                TakeBack(*trade, *order);
                hasChanged = true;
            }
        }
        if (hasChanged)
            changed.push_back(trade);
    }
    // Told after all orders are dealt with, once for each trade. An earlier call may have removed
    // a trade from the map, hence the check that it is still there under its id.
    for (const Trade& trade : changed) {
        if (FindTrade(trade->Id()) == trade)
            OnOrdersChanged(*trade);
    }
}
