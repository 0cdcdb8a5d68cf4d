// Open-ended funds.
#include <stdexcept>

#include "drivers/trade/Command.h"
#include "drivers/trade/Console.h"
#include "drivers/trade/Session.h"
#include "trade/BizEngine.h"
#include "trade/FundBiz.h"
#include "trade/Orderix.h"
#include "trade/model/Catalogue.h"
#include "trade/model/FundLists.h"
#include "trade/model/FundRequests.h"

namespace {

// The first two also serve as template arguments of Order, and c_queryFunds is the one number that
// Ask sends by a call of its own.
constexpr int c_buy = 30001, c_redeem = 30002, c_queryOrders = 30100, c_queryHoldings = 30101, c_queryFunds = 30102;

IFundBiz& Funds(Session& session) {
    IFundBiz* funds = session.Core().GetTradeBizEngine()->GetFundBiz(&session.Account());
    if (!funds)
        throw std::runtime_error("this account trades no funds");
    return *funds;
}

// Makes one query and returns its rows. The list is taken out of the query, not just read, because
// the query is freed on return while the caller still needs the rows. A failure throws with the
// query's own result text.
Held<IDataList> Ask(Session& session, int requestNo) {
    IFundBiz& funds = Funds(session);
    const auto query = RequestAs<ICommQuery>(funds.CreateRequest(requestNo));
    if (!(requestNo == c_queryFunds ? funds.QueryFundInfo(query.get()) : funds.Execute(query.get())))
        throw std::runtime_error(query->GetResultText().Str());
    return query->TakeAnswerList();
}

// The request number is fixed at compile time and picks both the request and the branch: a
// purchase is given in yuan, a redemption in shares.
template <int requestNo>
void Order(Session& session, const Words& words) {
    // The order needs the fund's company and charge type, which the user does not type, so the
    // fund list is asked for first; an unknown code stops here, before an order is made. `fund`
    // points into this list, which therefore has to stay alive as long as `fund` is read.
    const Held<IDataList> all = Ask(session, c_queryFunds);
    const IDataItem* fund = all->FindItem("fund_code", words[0]);
    if (!fund)
        throw std::runtime_error("not found: " + words[0].Str());
    IFundBiz& funds = Funds(session);
    const auto order = RequestAs<IReqFundEntrust>(funds.CreateRequest(requestNo));
    order->SetFundCompany(fund->GetString("fund_company"));
    order->SetFundCode(words[0]);
    order->SetChargeType(fund->GetString("charge_type"));
    const CString what = words[0] + " " + fund->GetString("fund_name") + ": ";
    if (requestNo == c_buy) {
        // Price takes fractions, so 100.5 is accepted, both here and for shares below.
        order->SetBalance(Price(words[1]));
        // The figure is read back from the order, so the question shows what the request carries.
        // Confirm has to come before the sending call, as it throws when the answer is no.
        session.Confirm("buy " + what + order->GetString("balance") + " yuan");
        session.Report(funds.FundEntrust30001(order.get()), *order);
    } else {
        order->SetAmount(Price(words[1]));
        session.Confirm("redeem " + what + order->GetString("amount") + " shares");
        session.Report(funds.FundEntrust30002(order.get()), *order);
    }
}

void List(Session& session, const Words&) {
    // The temporary holder lives to the end of the statement, so the rows are still there while
    // the table is printed.
    console::PrintTable(Ask(session, c_queryFunds).get(), {"fund_code", "fund_name", "nav", "fund_risklevel_name"});
}

void Holdings(Session& session, const Words&) {
    const Held<IDataList> rows = Ask(session, c_queryHoldings);
    for (int i = 0; i < rows->GetCount(); ++i) {  // brokers have two names for the shares
        // The shares found by GetEnableShares are written back under one column name, which the
        // table below can then use for each broker. Rows of another type stay as they came.
        if (auto* holding = dynamic_cast<IFundHoldItem*>(rows->GetAt(i)))
            holding->SetString("enable_shares", holding->GetEnableShares());
    }
    console::PrintTable(rows.get(), {"fund_code", "fund_name", "current_share", "enable_shares"});
}

void Orders(Session& session, const Words&) {
    console::PrintTable(Ask(session, c_queryOrders).get(),
                        {"allotno", "fund_code", "business_name", "balance", "amount", "entrust_status"});
}

const Commands commands{
    {"fund list", "", "the open-ended funds", List},
    {"fund holdings", "", "", Holdings},
    {"fund orders", "", "", Orders},
    {"fund buy", "CODE YUAN", "", Order<c_buy>},
    {"fund redeem", "CODE SHARES", "", Order<c_redeem>},
};

}  // namespace
