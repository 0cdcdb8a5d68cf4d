/*
 * Sends prepared trades to the broker as batches and follows each batch by its number. Send notes
 * one order for each line, puts the legs in the same sequence, hands out the outcomes and moves
 * the trade from its negative id to the batch number. When the answer is lost, ApplyEntrustPush
 * notes the number that an order row tells, and OnOrdersChanged makes the move later. Numbers come
 * again on other days, so a trade found by number is checked against the date or removed before
 * the number is used anew.
 */
#include "trade/logic/combine/CombineTradeEntrustMng.h"

#include "trade/Account.h"
#include "trade/StockBiz.h"
#include "trade/logic/base/OrderMark.h"
#include "trade/logic/combine/CombineGateway.h"
#include "trade/logic/portfolio/Neighbours.h"
#include "trade/model/Catalogue.h"
#include "trade/model/CombineRequests.h"
#include "trade/model/RequestNumbers.h"
#include "trade/model/StockLists.h"

namespace {

void FillLeg(ISecuClobEntrustItem& leg, const CTradeOrder& order, const CString& branch) {
    leg.SetTradeUnit(order.GetTradeUnit());
    leg.SetExchangeType(order.GetExchangeType());
    leg.SetStockCode(order.GetStockCode());
    leg.SetEntrustBs(order.GetEntrustBS());
    leg.SetEntrustAmount(order.GetEntrustAmount());
    leg.SetEntrustPrice(order.GetEntrustPrice());
    leg.SetEntrustType("0");
    leg.SetPtEntrustProp(order.GetEntrustProp());
    leg.SetCashgroupProp("0");
    leg.SetPtEntrustReference("0");
    leg.SetBranchNo(branch);
}

}  // namespace

CCombineTradeEntrustMng::CCombineTradeEntrustMng(IAccount& account, CCombineGateway& gateway)
    : CTradeTracking(account, InfoType_Combination), m_gateway(gateway) {
    Listen();
}

int CCombineTradeEntrustMng::Send(IStockBiz& stocks, CPricedTrade& priced, const Lines& lines,
                                  const CString& tradeUnit) {
    CCombineTradeEntrustData& trade = AsCombination(priced);
    ICombineProcessItem& record = trade.GetProcessItem();
    // A first send asks for a new batch with number 0, a later one adds to its own: id -3 sends 0,
    // id 57 sends 57.
    const bool isFirst = trade.Id() < 0;
    // The rest would become a second batch, and the trade can follow only one.
    if (isFirst && trade.IsSent())
        return RefuseLines(lines, "前一批委托结果未知，本笔未发送！");
    // Proves that the batch is still today's, and brings the order count up to date before the new
    // legs are added to it.
    if (!isFirst && !trade.RefreshProcess())
        return RefuseLines(lines, "当日没有该组合委托批次，本笔未发送！");

    const auto request = RequestAs<IReqCombineEntrust>(stocks.CreateRequest(Request_CombineEntrust));
    ISecuClobEntrustList& legs = *request->GetCombineEntrustItem()->GetSecuClobList();
    const CString mark = NewOrderMark();
    Orders orders;
    // Orders and legs share their index, which is how the outcomes find their orders below. The
    // suffix is that index as well: mark M gives M.0, M.1 and so on.
    for (CTradeLine* line : lines) {
        orders.push_back(&trade.NoteOrder(*line, tradeUnit, mark + "." + std::to_string(orders.size()).c_str()));
        FillLeg(*legs.AddNew(), *orders.back(), m_account.GetBranchNo());
    }
    // Counted before the answer: 5 orders and 3 legs make 8. TakeBack lowers the count again by
    // one for each order it takes back.
    record.SetEntrustCount(record.GetEntrustCount() + legs.GetCount());
    request->SetString(c_orderMarkField, mark);
    request->SetBatchNo(isFirst ? 0 : trade.Id());
    request->SetCombiNo(record.GetCombiNo());
    request->SetFutuClobList(nullptr);
    if (!request->SetSecuClobList(&legs)) {
        // Nothing has gone out yet, so every noted order can be given a plain refusal.
        TakeOutcomes(trade, orders, std::vector(orders.size(), Outcome{"", "委托内容含有逗号或分号，本笔未发送！"}));
        return 0;
    }

    int batchNo = 0;
    const int result = stocks.CombineEntrust(request.get(), batchNo);
    // Only a clear refusal proves that no order was taken. In all other cases a leg without an
    // answer is in doubt: with three legs and two answers after a success, the third may still be
    // on its way.
    const bool noneTaken = !result && request->GetResultCode() != c_inDoubtCode;
    const IDataList* answers = request->GetAnswerList();
    std::vector<Outcome> outcomes;
    for (int i = 0; i < legs.GetCount(); ++i) {
        if (answers && answers->GetAt(i))
            outcomes.push_back({legs.GetAt(i)->GetEntrustNo(), legs.GetAt(i)->GetErrorInfo()});
        else
            outcomes.push_back({noneTaken ? "" : c_inDoubtPrefix, request->GetResultText()});
    }
    TakeOutcomes(trade, orders, outcomes);
    // Without a batch number the trade keeps its present id. If an order in doubt turns up later,
    // OnOrdersChanged can still move it.
    if (!result || batchNo <= 0)
        return result;
    // The number has to be free before this trade takes it.
    if (isFirst && FindTrade(batchNo))  // of another day
        RemoveEntrust(batchNo);
    if (isFirst)
        MoveTrade(trade, batchNo);
    // After the move, because RefreshProcess refuses a trade that still has its negative id.
    Refresh(trade);
    if (isFirst)
        NotifyListeners(PortfolioCode_TradeSent, &record);
    return result;
}

void CCombineTradeEntrustMng::TakeBack(CPricedTrade& trade, CTradeOrder& order) {
    // The broker's own count may have replaced ours in the meantime, so the result is kept from
    // falling below 0.
    trade.GetProcessItem().SetEntrustCount(std::max(trade.GetProcessItem().GetEntrustCount() - 1, 0));
    trade.TakeBack(order);
}

// Only an order in doubt learns anything here; true means that it changed. A row with a batch
// number also tells where a prepared trade belongs, but the move waits for OnOrdersChanged.
bool CCombineTradeEntrustMng::ApplyEntrustPush(CPricedTrade& trade, CTradeOrder& order, const IStockEntrustItem& row) {
    if (!order.IsInDoubt())
        return false;
    order.SetEntrustNo(row.GetEntrustNo());
    if (trade.Id() < 0 && row.GetInt("batch_no") > 0)
        m_toldBatches[trade.Id()] = {row.GetInt("batch_no"), row.GetEntrustDate()};
    return true;
}

void CCombineTradeEntrustMng::OnOrdersChanged(CPricedTrade& trade) {
    // Taken out of the map, so a told batch is acted on once. Without one, only the figures of the
    // lines can have changed.
    const auto told = m_toldBatches.extract(trade.Id());
    if (!told)
        return TellLines(trade);
    // A refresh may have filed the batch meanwhile. That one gives way, unless it has sent something itself.
    const int batchNo = told.mapped().number;
    const Trade filed = FindBatch(batchNo, told.mapped().date);
    // Both trades cannot have the number. The filed one has orders to follow, so the prepared one
    // ends here and must not be touched afterwards.
    if (filed && !filed->Orders().empty()) {
        RemoveEntrust(trade.Id());
        return;
    }
    if (filed)
        RemoveEntrust(filed->Id());
    MoveTrade(trade, batchNo);
    TellLines(trade);
    NotifyListeners(PortfolioCode_TradeSent, &trade.GetProcessItem());
}

// Null means that the number is free, either because nobody had it or because the trade of another
// day has just been removed.
CTradeTracking::Trade CCombineTradeEntrustMng::FindBatch(int number, int date) {
    const Trade trade = FindTrade(number);
    if (!trade || AsCombination(*trade).IsBatchOf(date))
        return trade;
    RemoveEntrust(number);
    return nullptr;
}

void CCombineTradeEntrustMng::Refresh(CCombineTradeEntrustData& trade) {
    // A batch that was only listed has no lines and gets none here; they are read when its line
    // list is asked for.
    if (trade.RefreshProcess() && trade.LineAt(0) && trade.RefreshLines())
        TellLines(trade);
}

void CCombineTradeEntrustMng::TellLines(CPricedTrade& trade) {
    for (int i = 0; const CTradeLine* line = trade.LineAt(i); ++i)
        NotifyListeners(PortfolioCode_LineDealt, line);
}

bool CCombineTradeEntrustMng::WithdrawEntrust(int id) {
    const auto trade = Find(id);
    IStockBiz* stocks = StockBizOf(m_account);
    if (!trade || !stocks || id < 0)
        return false;
    const ICombineProcessItem& record = trade->GetProcessItem();
    // With 5 of 5 orders done there is nothing to withdraw and the broker is not asked. An order
    // in doubt goes on regardless, since the count may not tell the truth about it.
    if (record.GetEntrustCount() == record.GetValueProgress() &&
        std::ranges::none_of(trade->Orders(), &CTradeOrder::IsInDoubt))
        return false;
    // The request names the batch by number alone, so it must be certain that the number still
    // means this batch.
    if (!trade->RefreshProcess())
        return ReportWithdrawal(false, " 组合投资", record.GetTradeUnit());
    const auto request = RequestAs<IReqCombineWithDraw>(stocks->CreateRequest(Request_CombineWithDraw));
    request->SetBatchNo(id);
    const bool sent = stocks->CombineWithDraw(request.get()) == 1;
    if (sent)
        Refresh(*trade);
    return ReportWithdrawal(sent, " 组合投资", record.GetTradeUnit());
}

// The caller owns the returned list. It is empty, not null, when there are no batches or the
// broker does not answer.
ICombineProcessList* CCombineTradeEntrustMng::GetProcessList(const CString& combiNo, bool refresh) {
    auto* records = new CCombineProcessList;
    for (const Trade& trade : Trades()) {
        const ICombineProcessItem& record = AsCombination(*trade).GetProcessItem();
        // Prepared trades have negative ids and are left out. With `refresh` nothing is collected
        // here, which leads on to the query.
        if (!refresh && trade->Id() > 0 && record.GetCombiNo() == combiNo)
            records->AddCopy(record);
    }
    // One known batch is enough to skip the broker, so batches sent from elsewhere appear only
    // with `refresh`.
    if (records->GetCount())
        return records;
    ICombineProcessList queried;
    m_gateway.QueryProcess(combiNo, 0, queried);
    for (const ICombineProcessItem* row : queried) {
        const Trade known = FindBatch(row->GetTradeID(), row->GetTradeDate());
        // A known trade keeps its lines and orders and only takes the new progress; an unknown
        // batch becomes a trade without lines.
        CCombineTradeEntrustData& trade = AsCombination(*(known ? known : AddTrade(row->GetTradeID())));
        trade.TakeProgress(*row);
        records->AddCopy(trade.GetProcessItem());
    }
    return records;
}

void CCombineTradeEntrustMng::NotifyDetailChange(const ICombineDetailItem& constituent, DetailChange kind) {
    // Sent trades keep the lines they were sent with; only prepared ones follow the combination.
    for (const Trade& trade : UnsentTrades(constituent.GetCombineID()))
        AsCombination(*trade).OnDetailChange(constituent, kind);
}
