/*
 * Runs a client core beside a played broker through days of stock orders and tells whether the two
 * agree. Begin logs in and sets m_account and m_stocks, on which the methods that use an account
 * rely; Restart replaces both. Orders go out through the stock logic, while fills go to the broker
 * by Command, so the client has to learn of them by pushes or loads. AwaitAgreement reads the
 * broker's side once and holds the client's lists against it until Difference finds nothing.
 * Limits and clock are shared by the tests, so the destructor puts them back.
 */
#include "trade/logic/tests/StockDay.h"

#include <set>
#include <sstream>

#include "outside/hostora/FindService.h"
#include "outside/sharedon/TimeLimits.h"
#include "trade/QuotePackets.h"
#include "trade/feedora/Feedora.h"
#include "trade/logic/base/LogicLimits.h"
#include "trade/logic/base/TradeDay.h"
#include "trade/model/AccountLists.h"
#include "trade/model/RequestNumbers.h"

namespace {

const char* ExchangeOf(const char* code) {
    return code[0] == '0' ? "2" : "1";
}

}  // namespace

StockDay::StockDay() {
    // Set in the constructor because SetUp already logs in under these limits. Members not named
    // here take their defaults.
    logicLimits = {.start = 0, .pushPass = 20, .renewal = 20, .calendar = 50, .cancellation = 60000};
    Command("broker anew");
    Command("broker match 0");
}

StockDay::~StockDay() {
    logicLimits = {};
    tradeClock = CTime::GetCurrentTime;
    TimeLimits::Get().gatewayAnswer = TimeLimits().gatewayAnswer.load();
    Command("broker well");
    Command("broker anew");
}

bool StockDay::Begin(const char* account, const char* site) {
    m_account = LogIn(account, site);
    m_stocks = Engine().GetStockBiz(m_account);
    // An empty list looks the same before and after its load, so a changed list id is the sign
    // that orders and deals have arrived. The ids have to be read before the pumping starts.
    const int noOrders = Data().GetStockEntrustList()->GetListId(), noDeals = Data().GetStockDealList()->GetListId();
    return m_account->IsLoggedIn() && PumpUntil([&] {
               return Data().GetFundList()->GetCount() && Data().GetStockEntrustList()->GetListId() != noOrders &&
                      Data().GetStockDealList()->GetListId() != noDeals;
           });
}

void StockDay::Restart() {
    Accounts().RemoveAccount(m_account);
    ASSERT_TRUE(Begin("10001", "1"));
}

void StockDay::Let(Meanwhile meanwhile, const std::vector<std::string>& commands) {
    if (meanwhile == Meanwhile::BrokenLine) {
        // Closed before it is dropped, else the client could be back before the commands have run.
        Command("gateway close");
        Command("gateway drop");
        ASSERT_TRUE(PumpUntil([&] { return !m_account->GetConnectHandle(); }));
    }
    for (const std::string& command : commands)
        ASSERT_EQ(Command(command), "ok") << command;
    // Comes after the commands, so the new login finds their results already in place and gets
    // them by its first loads.
    if (meanwhile == Meanwhile::Restart)
        Restart();
    Command("gateway open");
    ASSERT_TRUE(AwaitOnline());
}

void StockDay::PassNight(Meanwhile meanwhile) {
    // Takes the present clock by value and adds a day to it, so nights add up: two calls put the
    // client two days ahead.
    tradeClock = [now = tradeClock] { return now() + CTimeSpan(1, 0, 0, 0); };
    Let(meanwhile, {"broker next-day"});
}

// The login state alone may lag behind a drop, so the answer to a real query decides; the pump
// tries again until one succeeds.
bool StockDay::AwaitOnline() const {
    return PumpUntil([&] {
        return m_account->IsLoggedIn() && !m_account->IsLoggingIn() &&
               m_stocks->Execute(RequestAs<ICommQuery>(NewRequest(Request_QueryFund)).get());
    });
}

double StockDay::PriceOf(const char* code) {
    StockUserInfo info;
    FindService<IQXDSEngine>("Feedora.QXDSEngine")->QueryCodeInfo(code, 6, c_stockMarket, &info, 0);
    // Prices come as scaled integers: with a priceScale of 100, a preClose of 800 is 8.00. The
    // cast makes this a division of doubles, which keeps the cents.
    return double(info.preClose) / info.priceScale;
}

Held<IReqStockEntrust> StockDay::NewOrder(int side, int amount, const char* code) const {
    auto order = RequestAs<IReqStockEntrust>(m_stocks->CreateRequest(Request_StockEntrust));
    order->SetExchangeType(ExchangeOf(code));
    order->SetStockAccount(code[0] == '0' ? "S10001" : "A10001");
    order->SetStockCode(code);
    order->SetEntrustBs(side);
    order->SetEntrustPrice(PriceOf(code));
    order->SetEntrustAmount(amount);
    order->SetEntrustProp("0");
    return order;
}

// Returns once the order is in the client's list, so a test may use Listed(number) at once. An
// empty number skips the wait and fails the expectation, but the calling test runs on.
std::string StockDay::Place(int side, int amount, const char* code) {
    const auto order = NewOrder(side, amount, code);
    EXPECT_TRUE(m_stocks->Entrust(order.get())) << order->GetResultText();
    const std::string number = order->GetEntrustNo().Str();
    EXPECT_TRUE(!number.empty() && PumpUntil([&] { return Listed(number) != nullptr; }));
    return number;
}

void StockDay::AddRow(IReqStockBatchEntrust& batch, int64_t amount, const char* code) {
    IStockBatchEntrustItem* row = batch.GetEntrustList()->AddNew();
    row->SetExchangeType("1");
    row->SetStockAccount("A10001");
    row->SetStockCode(code);
    row->SetEntrustBs(c_buy);
    row->SetEntrustPrice(PriceOf("600000"));
    row->SetEntrustAmount(amount);
    row->SetEntrustProp("0");
}

// The amount is that of this one fill and adds to earlier ones. The price is 8.00 whatever the
// order's own.
void StockDay::Fill(const std::string& number, int amount) {
    EXPECT_EQ(Command("broker fill " + number + " " + std::to_string(amount) + " 8.00"), "ok");
}

// Orders are parted by ';' and their values by ','. Pieces without exactly nine values are passed
// over, also one whose last value is empty, as getline then yields eight. The map is sorted by
// number as text.
Book StockDay::BrokersBook() {
    Book book;
    std::istringstream orders(Command("broker orders"));
    for (std::string order; std::getline(orders, order, ';');) {
        std::istringstream values(order);
        std::vector<std::string> v;
        for (std::string value; std::getline(values, value, ',');)
            v.push_back(value);
        if (v.size() == 9)
            book[v[7]] = {v[0], v[2], v[6], std::stoi(v[3]), std::stoi(v[5]), std::stoi(v[8])};
    }
    return book;
}

IStockEntrustItem* StockDay::Listed(const std::string& number) const {
    return Data().GetStockEntrustList()->FindIf(
        [&](const IDataItem& row) { return row.GetEntrustNo() == number.c_str(); });
}

IStockHoldItem* StockDay::Holding(const char* code) const {
    return dynamic_cast<IStockHoldItem*>(Data().GetStockHoldList()->FindItem("stock_code", code));
}

std::string StockDay::Difference(const Book& book, IDataList& holds, IDataList& capital) const {
    std::map<std::string, int> dealt;
    const IStockDealList& deals = *Data().GetStockDealList();
    for (int i = 0; i < deals.GetCount(); ++i)
        dealt[deals.GetAt(i)->GetEntrustNo().Str()] += deals.GetAt(i)->GetBusinessAmount();

    const IStockEntrustList& orders = *Data().GetStockEntrustList();
    std::set<std::string> seen;
    for (int i = 0; i < orders.GetCount(); ++i) {
        const IStockEntrustItem& row = *orders.GetAt(i);
        const std::string number = row.GetEntrustNo().Str();
        const auto booked = book.find(number);
        // insert fails for a number met before, so this catches both a row the broker does not
        // know and a second row for one it does.
        if (booked == book.end() || !seen.insert(number).second)
            return "order " + number + " is listed too often";
        const BookedOrder& order = booked->second;
        if (row.GetEntrustStatus().Str() != order.status || row.GetBusinessAmount() != order.dealt ||
            row.GetEntrustAmount() != order.amount)
            return "order " + number + " is listed as " + row.GetEntrustStatus().Str() + ", not " + order.status;
        // An order without deals enters the map here with 0, which matches an untouched order.
        if (dealt[number] != order.dealt)
            return "the deals of order " + number + " differ";
    }
    // The rows seen are distinct and all in the book by now, so a smaller count means missing
    // orders.
    if (seen.size() != book.size())
        return std::to_string(book.size() - seen.size()) + " orders are not listed";

    for (int i = 0; i < holds.GetCount(); ++i) {
        const IDataItem& real = *holds.GetAt(i);
        const IStockHoldItem* held = Holding(real.GetString("stock_code"));
        if (!held || held->GetCurrentAmount() != real.GetLong("current_amount") ||
            held->GetEnableAmount() != real.GetLong("enable_amount"))
            return "holding " + real.GetString("stock_code").Str() + " differs";
    }
    const IFundItem* money = Data().GetFundList()->GetAt(0);
    return money && money->GetEnableBalance() == capital.GetAt(0)->GetDouble("enable_balance") ? "" : "capital differs";
}

std::string StockDay::AwaitAgreement() {
    const auto holds = RequestAs<ICommQuery>(NewRequest(Request_QueryStockHold));
    const auto capital = RequestAs<ICommQuery>(NewRequest(Request_QueryFund));
    if (!AwaitOnline() || !m_stocks->Execute(holds.get()) || !m_stocks->Execute(capital.get()))
        return "the broker cannot be asked";
    // Holdings, capital and book are read once, so nothing may change at the broker during the
    // wait. It ends after at most 600 looks with PumpFor(50) before each, 30000 in all.
    const Book book = BrokersBook();
    std::string difference;
    for (int looks = 0; looks < 600; ++looks) {
        PumpFor(50);
        difference = Difference(book, *holds->GetAnswerList(), *capital->GetAnswerList());
        if (difference.empty())
            break;
    }
    return difference;
}
