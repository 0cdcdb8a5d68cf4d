/*
 * Turns the words of a command into stock orders, cancellations, replacements and batches. Each
 * command fills a request from its words or from a listed order, shows the description to
 * Session::Confirm, sends through the stock service and hands the outcome to Session::Report.
 * Confirm and Report throw, so the steps after them run only on a yes or a success. The table at
 * the end ties the names to the functions.
 */
#include <fstream>
#include <stdexcept>

#include "drivers/trade/Command.h"
#include "drivers/trade/Console.h"
#include "drivers/trade/Session.h"
#include "platform/text/Convert.h"
#include "trade/Account.h"
#include "trade/StockBiz.h"
#include "trade/TradeData.h"
#include "trade/WithdrawAndEntrust.h"
#include "trade/feedora/Feedora.h"
#include "trade/model/AccountLists.h"
#include "trade/model/BatchRequests.h"
#include "trade/model/Catalogue.h"
#include "trade/model/EntrustSide.h"
#include "trade/model/ExchangeType.h"
#include "trade/model/RequestNumbers.h"
#include "trade/model/StockLists.h"
#include "trade/model/StockRequests.h"

namespace {

// A side other than EntrustSide_Buy is told as a sale. The name is a parameter because an order
// being filled takes it from the security, while a listed one brings its own. Example: buy 000001
// 平安银行 (Shenzhen) 11.000 x 300.
CString Describe(const IDataItem& order, const CString& name) {
    CString text;
    text.Format("%s %s %s (%s) %s x %s", order.GetInt("entrust_bs") == EntrustSide_Buy ? "buy" : "sell",
                order.GetString("stock_code"), name, ExchangeName(order.GetString("exchange_type")),
                order.GetString("entrust_price"), order.GetString("entrust_amount"));
    return text;
}

CString Describe(const IDataItem& listed) {
    return Describe(listed, listed.GetString("stock_name"));
}

// A single order and a row of a batch have the same setters. `words`: code, price, amount. Returns what it will be.
template <class Order>
CString Fill(Session& session, Order& order, int side, const Words& words) {
    // The numbers are read before the code is looked up, since that lookup may wait for seconds.
    order.SetEntrustPrice(Price(words[1]));
    order.SetEntrustAmount(WholeNumber(words[2]));
    const StockUserInfo security = session.FindSecurity(words[0]);
    const CString exchange = ExchangeTypeOfMarket(security.key.type);
    const IStockAccountList* accounts = session.Account().GetTradeDataCore()->GetStockAccountList();
    // Without a list or an account for this exchange the request goes on with an empty stock
    // account.
    const IStockAccountItem* shareholder = accounts ? accounts->FindByExchangeType(exchange) : nullptr;
    order.SetExchangeType(exchange);
    order.SetStockAccount(shareholder ? shareholder->GetStockAccount() : CString());
    order.SetStockCode(words[0]);
    order.SetEntrustBs(side);
    order.SetEntrustProp("0");
    // Described from the filled order and not from the words, so the question shows what will be
    // sent.
    return Describe(order, security.name);
}

template <int side>
void Order(Session& session, const Words& words) {
    const auto order = RequestAs<IReqStockEntrust>(session.Stocks().CreateRequest(Request_StockEntrust));
    // Fill runs first, as the argument of Confirm; the same request is then sent unchanged.
    session.Confirm(Fill(session, *order, side, words));
    session.Report(session.Stocks().Entrust(order.get()), *order);
}

void Cancel(Session& session, const Words& words) {
    const auto request = RequestAs<IReqStockWithDraw>(session.Stocks().CreateRequest(Request_StockWithDraw));
    // A copy, so the exchange, the account and the date stay those of the order that was shown,
    // however long the answer takes.
    const CDataItem order = session.FindOrder(words[0]);
    request->SetEntrustNoField(order.GetEntrustNo());
    request->SetExchangeType(order.GetString("exchange_type"));
    request->SetStockAccount(order.GetString("stock_account"));
    request->SetString("init_date", order.GetString("init_date"));  // the yes may come after a night
    session.Confirm("cancel " + words[0] + ": " + Describe(order));
    session.Report(session.Stocks().WithDraw(request.get()), *request);
}

void Replace(Session& session, const Words& words) {
    // Called for its exception: an account that trades no stocks is turned away before an order is
    // looked up.
    session.Stocks();
    const CDataItem old = session.FindOrder(words[0]);
    CWithdrawAndEntrust record;
    // The record starts as the old order and then gets the new price and amount, so `old` can
    // still be shown beside it.
    record.CopyFrom(&old);
    record.SetDouble("entrust_price", Price(words[1]));
    record.SetInt64("entrust_amount", WholeNumber(words[2]));
    session.Confirm("replace " + words[0] + ": " + Describe(old) + " by " + Describe(record));
    session.Report(session.Stocks().WithDrawAndEntrust(&record), record);
    // Reached only after a success. If 300 of 1000 were dealt before the cancellation, 700 are
    // ordered again and this says so.
    if (record.GetInt("new_entrust_amount") < record.GetEntrustAmount())
        console::Print("only " + record.GetString("new_entrust_amount") + " could be ordered again");
}

// Reads the whole file before anything is sent: one bad line throws and the batch is dropped. A
// file that cannot be opened yields no lines and ends in the same error as an empty one.
CString ReadBatch(Session& session, const CString& path, IStockBatchEntrustList& rows) {
    CString all;
    std::ifstream file(text::GbkToUtf8(path.Str()));
    std::string line;
    // Blank lines are skipped but counted, so the number in the message is that of the line in the
    // file.
    for (int number = 1; std::getline(file, line); ++number) {
        const Words words = SplitWords(line);
        if (words.empty())
            continue;
        if (words.size() != 4 || (words[0] != "buy" && words[0] != "sell"))
            throw std::runtime_error("line " + std::to_string(number) + " is not: buy|sell CODE PRICE AMOUNT");
        all += Fill(session, *rows.AddNew(), words[0] == "buy" ? EntrustSide_Buy : EntrustSide_Sell,
                    {words.begin() + 1, words.end()}) +
               "\n";
    }
    if (!rows.GetCount())
        throw std::runtime_error("no orders in " + path.Str());
    return all;
}

void Batch(Session& session, const Words& words) {
    const auto batch = RequestAs<IReqStockBatchEntrust>(session.Stocks().CreateRequest(Request_BatchEntrust));
    // The list belongs to the batch; the rows added to it are what BatchEntrust sends.
    IStockBatchEntrustList& rows = *batch->GetEntrustList();
    const CString all = ReadBatch(session, words[0], rows);
    batch->SetSeperate(1);
    session.Confirm(all + std::to_string(rows.GetCount()).c_str() + " orders");

    session.Stocks().BatchEntrust(batch.get());
    // Printed before Report, which throws if a row was refused, so the numbers of the accepted
    // orders are still seen.
    console::PrintTable(&rows,
                        {"entrust_no", "stock_code", "entrust_bs", "entrust_price", "entrust_amount", "error_info"});
    CString sum;
    sum.Format("%d of %d accepted", batch->GetSuccessNum(), rows.GetCount());
    batch->SetResultText((sum + " " + batch->GetResultText()).Trim());
    // Only a full count is a success: 1 of 2 accepted is reported as a failure, though one order
    // was placed.
    session.Report(batch->GetSuccessNum() == rows.GetCount(), *batch);
}

const Commands commands{
    {"buy", "CODE PRICE AMOUNT", "", Order<EntrustSide_Buy>},
    {"sell", "CODE PRICE AMOUNT", "", Order<EntrustSide_Sell>},
    {"cancel", "NO", "", Cancel},
    {"replace", "NO PRICE AMOUNT", "cancels, then orders at most what was cancelled", Replace},
    {"batch", "FILE", "each line: buy|sell CODE PRICE AMOUNT", Batch},
};

}  // namespace
