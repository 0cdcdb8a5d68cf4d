// The lists of the current account's data core.
#include "drivers/trade/Lists.h"

#include <algorithm>
#include <array>

#include "config/TradeConfig.h"
#include "drivers/trade/Command.h"
#include "drivers/trade/Console.h"
#include "drivers/trade/Session.h"
#include "trade/Account.h"
#include "trade/TradeData.h"
#include "trade/model/AccountLists.h"
#include "trade/model/FuturesLists.h"
#include "trade/model/StockLists.h"

namespace {

// One list as the commands see it. The kind serves twice: List requests the rows by it, and
// Watcher finds the table for an incoming change by it.
struct Table {
    const char* name;
    int kind;
    IDataList* (*rows)(ITradeDataCore&);
    console::Columns columns;
};
using Tables = std::array<Table, 4>;

// Wraps a getter, given as a template argument, in a plain function, so that getters returning
// different list types fit the one pointer type in Table.
template <auto get>
IDataList* Rows(ITradeDataCore& data) {
    return (data.*get)();
}

// The order of the rows counts: List<0> to List<3> pick capital, holdings, orders and deals by
// position, here and in the futures tables alike.
const Tables c_stockTables{{
    {"capital",
     TradeData_Fund,
     Rows<&ITradeDataCore::GetFundList>,
     {"money_type", "current_balance", "enable_balance", "market_value", "total_asset"}},
    {"holdings",
     TradeData_StockHold,
     Rows<&ITradeDataCore::GetStockHoldList>,
     {"stock_code", "stock_name", "current_amount", "enable_amount", "cost_price", "last_price", "income_balance"}},
    {"orders",
     TradeData_StockEntrust,
     Rows<&ITradeDataCore::GetStockEntrustList>,
     {"entrust_no", "stock_code", "entrust_bs", "entrust_price", "entrust_amount", "entrust_status", "business_amount",
      "business_price"}},
    {"deals",
     TradeData_StockDeal,
     Rows<&ITradeDataCore::GetStockDealList>,
     {"business_no", "entrust_no", "stock_code", "stock_name", "entrust_bs", "business_price", "business_amount"}},
}};

const Tables c_futuresTables{{
    {"capital",
     TradeData_FuturesFund,
     Rows<&ITradeDataCore::GetFuturesFundList>,
     {"money_type", "current_balance", "enable_balance", "bail_balance", "hold_profit"}},
    {"holdings",
     TradeData_FuturesHold,
     Rows<&ITradeDataCore::GetFuturesHoldList>,
     {"contract_code", "entrust_bs", "enable_amount", "futu_last_price", "hold_profit"}},
    {"orders",
     TradeData_FuturesEntrust,
     Rows<&ITradeDataCore::GetFuturesEntrustList>,
     {"entrust_no", "contract_code", "entrust_bs", "futures_direction", "futu_entrust_price", "entrust_amount",
      "entrust_status", "business_amount"}},
    {"deals",
     TradeData_FuturesDeal,
     Rows<&ITradeDataCore::GetFuturesDealList>,
     {"futu_business_no", "entrust_no", "contract_code", "entrust_bs", "futu_business_price", "business_amount"}},
}};

const Tables& TablesOf(IAccount& account) {
    return account.GetCategory() == TradeCategory_Futures ? c_futuresTables : c_stockTables;
}

template <int index>
void List(Session& session, const Words&) {
    IAccount& account = session.Account();
    const Table& table = TablesOf(account)[index];
    if (!account.GetAccountConfig()->pushValue)  // nothing keeps it current
        account.GetTradeDataCore()->RequestData(table.kind, 1);
    console::PrintTable(table.rows(*account.GetTradeDataCore()), table.columns);
    if (!account.IsLoggedIn())
        console::PrintError("the account is offline: this may be out of date");
    // Futures holdings have a kind of their own, so this hint about quotes comes with stock
    // holdings only.
    if (table.kind == TradeData_StockHold)
        session.TellMissingQuotes();
}

// Prints what changes while it lives.
class Watcher final : ITradeDataCallBack {
public:
    // The flag is still false while AddCallBack runs, so whole lists handed over during the
    // registration are dropped by OnDataList and only later ones are printed.
    explicit Watcher(IAccount& account) : m_data(*account.GetTradeDataCore()), m_tables(TablesOf(account)) {
        m_data.AddCallBack(this);
        m_listening = true;
    }
    // The core was given a plain pointer to this object, so it must be withdrawn before the object
    // goes.
    ~Watcher() { m_data.RemoveCallBack(this); }

private:
    int GetDataMask() override { return TradeData_All; }
    void OnDataList(IDataList* list, int kind, IAccount* account) override {
        for (int i = 0; m_listening && list && i < list->GetCount(); ++i)
            OnDataItem(list->GetAt(i), 1, kind, account);
    }
    void OnDataItem(IDataItem* item, int, int kind, IAccount*) override {
        // The mask asks for every kind of data, so kinds outside the four tables arrive too and
        // are passed over here.
        const auto table = std::ranges::find(m_tables, kind, &Table::kind);
        // The inner parentheses matter: without them the tab, whose value is 9, would be added to
        // the name's pointer and move it nine characters on.
        if (item && table != m_tables.end())
            console::Print(table->name + ('\t' + console::RowText(*item, table->columns)));
    }

    ITradeDataCore& m_data;
    const Tables& m_tables;
    bool m_listening = false;
};

void Watch(Session& session, const Words& words) {
    const Watcher watcher(session.Account());
    // The cap of one day comes before the multiplication: 86400 * 1000 = 86400000 fits an int,
    // while a larger number of seconds might not.
    console::WaitUntil([] { return false; }, static_cast<int>(std::min<int64_t>(WholeNumber(words[0]), 86400) * 1000));
}

const Commands commands{
    {"capital", "", "", List<0>},
    {"holdings", "", "", List<1>},
    {"orders", "", "today's", List<2>},
    {"deals", "", "today's", List<3>},
    {"watch", "SECONDS", "changes of these four as they come", Watch},
};

}  // namespace

void AwaitFirstLists(IAccount& account) {
    constexpr int c_patience = 5000;
    // Without pushed values there is nothing to wait for, as List requests the rows each time.
    if (!account.GetAccountConfig()->pushValue)
        return;
    // A list that does not exist yet counts as id 0, so its arrival under another id is seen as a
    // change.
    const auto idOf = [&](const Table& table) {
        const IDataList* rows = table.rows(*account.GetTradeDataCore());
        return rows ? rows->GetListId() : 0;
    };
    const Tables& tables = TablesOf(account);
    std::array<int, 4> before;
    std::ranges::transform(tables, before.begin(), idOf);
    // With not_equal_to this holds once each of the four ids differs from its earlier value. From
    // 0, 0, 0, 0 to 3, 4, 0, 5 the third pair is still equal, so the wait goes on, for 5000 ms at
    // the longest. Running out of time is no error.
    console::WaitUntil([&] { return std::ranges::equal(tables, before, std::not_equal_to(), idOf); }, c_patience);
}
