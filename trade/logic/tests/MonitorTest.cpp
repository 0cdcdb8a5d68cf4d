#include <gmock/gmock.h>

#include <filesystem>

#include "outside/hostora/FindService.h"
#include "outside/sharedon/TimeHelper.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/user/User.h"
#include "trade/InfoCenter.h"
#include "trade/feedora/Feedora.h"
#include "trade/logic/base/LogicLimits.h"
#include "trade/logic/base/OrderMark.h"
#include "trade/logic/base/TradeDay.h"
#include "trade/logic/monitor/AccountProfitMonitor.h"
#include "trade/logic/tests/StockDay.h"
#include "trade/testing/SmallMainWnd.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr char c_bond[] = "019400";
constexpr char c_file[] = "User/10001/ProfitMonitor.dat";

// Ten of a bond are bought at 100, and their order has dealt.
class StopLoss : public StockDay, private IProfitMonitorListener {
protected:
    StopLoss() {
        tradeClock = [this] { return m_now; };
        tradeMilliseconds = [this] { return m_passed * 1000; };
        SetMarketTime(100000);
    }
    ~StopLoss() override {
        Monitor().RemoveListener(m_listener);
        Accounts().DropAll();
        tradeClock = CTime::GetCurrentTime;
        tradeMilliseconds = SteadyClock::Now;
        std::filesystem::remove_all(paths::Native(c_file));
        SetMarketTime(100000);
        for (const char* code : {c_bond, "000001", "000001.SH", "600000", "510300"})
            Command(std::string("price ") + code + " 0");
    }

    void SetUp() override {
        SetPrice(100);
        Begin();
        m_bought = Buy(c_bond, "1", 100, 10);
    }

    void Begin() {
        ASSERT_TRUE(StockDay::Begin("10001", "1"));
        m_listener = Monitor().AddListener(this);
    }
    void Restart() override {
        UninitEntity();
        InitEntity();
        Begin();
    }

    static ITradeProfitMonitor& Monitor() { return *GetOrderix()->GetTradeProfitMonitor(); }
    static void SetMarketTime(int hms) {
        TimeHelper::initServerTime(TimeHelper::getMillisecondTime(20240619000000000 + hms * uint64_t{1000}));
    }
    static void SetPrice(double price, const std::string& code = c_bond) {
        ASSERT_EQ(Command("price " + code + " " + std::to_string(price)), "ok");
    }

    std::string Buy(const char* code, const char* exchange, double price, int amount) {
        const auto order = NewOrder(c_buy, amount, code);
        order->SetExchangeType(exchange);
        order->SetStockAccount("");
        order->SetEntrustPrice(price);
        EXPECT_TRUE(m_stocks->Entrust(order.get())) << order->GetResultText();
        const std::string number = order->GetEntrustNo().Str();
        Command("broker fill " + number + " " + std::to_string(amount) + " " + std::to_string(price));
        EXPECT_TRUE(PumpUntil([&] { return Listed(number) && Listed(number)->GetEntrustStatus() == "8"; }));
        return number;
    }

    std::string Order(int amount, double price) {
        const auto order = NewOrder(c_buy, amount, c_bond);
        order->SetExchangeType("1");
        order->SetStockAccount("");
        order->SetEntrustPrice(price);
        EXPECT_TRUE(m_stocks->Entrust(order.get())) << order->GetResultText();
        const std::string number = order->GetEntrustNo().Str();
        EXPECT_TRUE(PumpUntil([&] { return Listed(number) != nullptr; }));
        return number;
    }

    static StockUserInfo InfoOf(const char* code) {
        StockUserInfo info;
        FindService<IQXDSEngine>("Feedora.QXDSEngine")->QueryCodeInfo(code, 6, c_stockMarket, &info, 0);
        return info;
    }

    int AddTask(const std::string& number, double percent = 1, double offset = 0.01) {
        const IStockEntrustItem& row = *Listed(number);
        const Held<ITradeMonitorItemParam> task(Monitor().NewItemParam());
        task->SetEntrustNo(number);
        task->SetExchangeType(row.GetExchangeType());
        task->SetTradeUnit(row.GetTradeUnit());
        task->SetStock(row.GetStockCode(), InfoOf(row.GetStockCode()).key.type);
        task->SetDirection(row.GetInt("entrust_bs"));
        task->SetAmount(9999);
        task->SetStopLossEnabled(true);
        task->SetStopLossOffset(MonitorOffset_Percent, percent);
        task->SetStopLossTriggerKind(MonitorPrice_Last);
        task->SetStopLossEntrustPrice(MonitorPrice_Last, offset);
        return Monitor().AddTask(m_account, task.get());
    }

    Held<ITradeProfitMonitorRecordGroup> Records() const {
        ITradeProfitMonitorRecordGroup* records = nullptr;
        EXPECT_EQ(Monitor().GetRecords(m_account, -1, records), 0);
        return Held<ITradeProfitMonitorRecordGroup>(records);
    }
    int State(int index = 0) const { return Records()->GetAt(index)->GetState(); }

    std::vector<std::string> Sales() const {  // "amount@price"
        std::vector<std::string> sales;
        for (const auto& [number, order] : BrokersBook()) {
            if (order.side == c_sell && PumpUntil([&] { return Listed(number) != nullptr; }))
                sales.push_back(std::to_string(order.amount) + "@" + Listed(number)->GetString("entrust_price").Str());
        }
        return sales;
    }

    static std::vector<int> SoldAmounts() {  // also while the broker's answers are late
        std::vector<int> amounts;
        for (const auto& [number, order] : BrokersBook()) {
            if (order.side == c_sell)
                amounts.push_back(order.amount);
        }
        return amounts;
    }

    bool AwaitTrigger(size_t count = 1) const {
        return PumpUntil([&] { return m_triggered.size() >= count; });
    }
    // Until the holding shows the price, and a little longer: then the monitor has had it too.
    void Show(double price, const char* code = c_bond) {
        SetPrice(price, code);
        ASSERT_TRUE(PumpUntil([&] { return std::abs(Holding(code)->GetLastPrice() - price) < 1e-6; }));
        PumpFor(300);
    }

    void Pass(int hours) {
        m_now += CTimeSpan(0, hours, 0, 0);
        m_passed += hours * 3600;
    }

    CTime m_now{2024, 6, 19, 7, 0, 0};  // the day before, by UTC
    uint64_t m_passed = 0;              // seconds, whatever the clock says
    std::string m_bought;
    std::vector<std::string> m_triggered;
    std::vector<std::pair<int, int>> m_listChanges;
    std::function<void()> m_onStates = [] {};

private:
    void OnTaskStatesChanged(IAccount*, const int*, const int*, int) override { m_onStates(); }
    void OnTaskListChanged(IAccount*, int taskId, int change) override { m_listChanges.emplace_back(taskId, change); }
    void OnTaskTriggered(IAccount*, int, const char* resultText) override { m_triggered.push_back(resultText); }

    int m_listener = 0;
};

TEST_F(StopLoss, SellsOnceOverReconnectionsAndDoubledQuotes) {
    Command("quote copies 2");
    Command("broker push twice");
    ASSERT_EQ(AddTask(m_bought), 1);
    EXPECT_EQ(State(), MonitorState_Monitoring);
    Show(99.01);
    Command("drop");
    ASSERT_TRUE(AwaitOnline());
    EXPECT_THAT(Sales(), IsEmpty());

    SetPrice(99);
    ASSERT_TRUE(AwaitTrigger());
    Command("drop");
    ASSERT_TRUE(AwaitOnline());
    Show(98);
    EXPECT_THAT(Sales(), ElementsAre("10@98.990"));
    const std::string answer = "委托成功，委托编号：" + BrokersBook().rbegin()->first;
    EXPECT_THAT(m_triggered, ElementsAre("执行买入止损成功，" + answer));
    EXPECT_EQ(GetOrderix()->GetInfoCenter()->GetAt(0)->GetContent(), CString(answer));
}

TEST_F(StopLoss, AfterABlockedWindowOnlyTheNewestPriceCounts) {
    AddTask(m_bought);
    Show(99.5);
    // Another sink tells, without the window's thread, that the engine has handed a price out.
    struct Witness : IFeedoraSink {
        int OnStatus(const FeedoraStatus*) override { return 1; }
        int OnDataArrive(const char* bytes, int length) override {
            for (const QuoteReplyRecord& record : ReadQuoteRecords(bytes, length))
                last = record.Stock().block.last;
            return 1;
        }
        std::atomic<int> last = 0;
    } witness;
    IQXDSEngine& engine = *FindService<IQXDSEngine>("Feedora.QXDSEngine");
    const int sink = engine.RegisterSink(&witness, 0, nullptr);
    for (const uint16_t type : {c_quoteSnapshot, c_quotePush}) {
        const std::string request = MakeQuoteRequest(type, {CodeInfo::FromText(0x1103, c_bond)});
        engine.SendRequest(sink, request.data(), int(request.size()), 0, 0);
    }
    const auto blockDuring = [&](std::initializer_list<int> prices) {
        for (const int price : prices) {
            SetPrice(price / 1000.0);
            for (int looks = 0; looks < 3000 && witness.last != price; ++looks)
                Sleep(10);
            EXPECT_EQ(witness.last, price);
        }
        Sleep(1000);
    };
    blockDuring({98800, 99400});
    PumpFor(300);
    EXPECT_THAT(Sales(), IsEmpty());
    blockDuring({98900, 98500, 98200});
    engine.UnregisterSink(sink);
    ASSERT_TRUE(AwaitTrigger());
    EXPECT_THAT(Sales(), ElementsAre("10@98.190"));
}

TEST_F(StopLoss, WaitsForALineThatIsComingBack) {
    AddTask(m_bought);
    Command("gateway close");
    Command("gateway drop");
    ASSERT_TRUE(PumpUntil([&] { return !m_account->GetConnectHandle(); }));
    Show(98.5);
    Show(98.2);
    EXPECT_EQ(State(), MonitorState_Monitoring);
    Command("gateway open");
    ASSERT_TRUE(AwaitTrigger());
    EXPECT_THAT(Sales(), ElementsAre("10@98.190"));
}

// It has no login of its own that could be under way.
TEST_F(StopLoss, OfASubAccountWaitsForTheMainAccountsLineUntilThatIsRefused) {
    IAccount* main = LogIn("30001", "3");
    for (int i = 0; i < Accounts().GetAccountCount(AccountType_Trade); ++i) {
        IAccount* account = Accounts().GetAccountAt(i, AccountType_Trade);
        if (account->GetParentAccountId() == main->GetAccountId() && account->GetCategory() != TradeCategory_Futures)
            m_account = account;
    }
    m_stocks = Engine().GetStockBiz(m_account);
    AddTask(Buy(c_bond, "1", 100, 20));
    AddTask(Buy(c_bond, "1", 100, 30), 3);
    Command("gateway close");
    Command("gateway drop");
    ASSERT_TRUE(PumpUntil([&] { return m_account->GetStatus() == AccountStatus_LoginFailed; }));
    SetPrice(98.5);
    PumpFor(500);
    EXPECT_EQ(State(), MonitorState_Monitoring);
    Command("gateway open");
    ASSERT_TRUE(AwaitTrigger());
    EXPECT_THAT(Sales(), ElementsAre("20@98.490"));

    Command("gateway refuse-login 101");
    Command("gateway drop");
    ASSERT_TRUE(PumpUntil([&] { return main->IsReconnectSuppressed(); }));
    SetPrice(96);
    ASSERT_TRUE(AwaitTrigger(2));
    EXPECT_THAT(m_triggered[1], HasSubstr("执行买入止损失败，"));
}

TEST_F(StopLoss, WaitsUntilItsExchangeTrades) {
    AddTask(m_bought);
    SetMarketTime(92900);
    Show(98);
    for (const int closed : {113000, 125900, 150000}) {
        EXPECT_EQ(State(), MonitorState_Monitoring) << "before " << closed;
        SetMarketTime(closed);
        PumpFor(500);
    }
    EXPECT_EQ(State(), MonitorState_Monitoring);
    SetMarketTime(130000);
    ASSERT_TRUE(AwaitTrigger());
    EXPECT_THAT(Sales(), ElementsAre("10@97.990"));
}

// More was bought than can be sold, or an odd amount has dealt; and the price is one cent from the day's limit.
TEST_F(StopLoss, SendsAnOrderThatTheExchangeTakes) {
    const struct {
        const char* code;
        int side, dealt, soldByHand, ordered;
    } cases[] = {{"600000", c_buy, 300, 850, 200}, {"000001", c_buy, 150, 0, 100}, {"510300", c_sell, 250, 0, 200}};
    for (const auto& one : cases) {
        const double price = PriceOf(one.code);
        SetPrice(price, one.code);
        const std::string number = Place(one.side, 300, one.code);
        Command("broker fill " + number + " " + std::to_string(one.dealt) + " " + std::to_string(price));
        if (one.dealt < 300)
            Command("broker cancel " + number);
        if (one.soldByHand)
            Place(c_sell, one.soldByHand, one.code);
        AddTask(number, 5, 0.055);
        ASSERT_EQ(AwaitAgreement(), "");
        const size_t orders = BrokersBook().size();
        const StockUserInfo info = InfoOf(one.code);
        const double limit = one.side == c_buy ? info.lowerLimit + 10 : info.upperLimit - 10;
        SetPrice(limit / info.priceScale, one.code);
        ASSERT_TRUE(AwaitTrigger(&one - cases + 1));
        ASSERT_EQ(BrokersBook().size(), orders + 1) << m_triggered.back();
        EXPECT_EQ(BrokersBook().rbegin()->second.amount, one.ordered) << one.code;
    }
}

TEST_F(StopLoss, TwoPurchasesThatFallTogetherSellWhatIsThere) {
    AddTask(Buy(c_bond, "1", 100, 40));
    AddTask(Buy(c_bond, "1", 100, 30));
    Command("broker place 10001 019400 sell 100 120");  // of 180
    ASSERT_TRUE(PumpUntil([&] { return Holding(c_bond)->GetEnableAmount() == 60; }));
    SetPrice(98);
    ASSERT_TRUE(AwaitTrigger(2));
    EXPECT_THAT(Sales(), ElementsAre("120@100.000", "40@97.990", "20@97.990"));
}

TEST_F(StopLoss, SellsAllOfAPurchaseThatDealsInTheFall) {
    const std::string number = Order(300, 100);
    AddTask(number);
    Show(98);
    Command("gateway late 300");
    Command("broker fill " + number + " 300 100");
    ASSERT_TRUE(AwaitTrigger());
    Command("gateway late 0");
    EXPECT_THAT(Sales(), ElementsAre("300@97.990"));
}

// No push has led to a new list, and the line goes down before the one comes that the task has asked for.
TEST_F(StopLoss, AsksForHoldingsThatAreOlderThanItsPurchaseAlsoOnANewLine) {
    const std::string number = Order(300, 100);
    AddTask(number);
    Show(98);
    Command("broker push late 60000");
    Command("broker fill " + number + " 300 100");
    Command("broker push late 0");
    Command("gateway late 500");
    Data().GetStockEntrustMng()->QueryEntrust(number.c_str(), "1", "");
    ASSERT_TRUE(PumpUntil([&] { return State() == MonitorState_Monitoring; }));
    PumpFor(300);
    Command("gateway close");
    Command("gateway drop");
    ASSERT_TRUE(PumpUntil([&] { return !m_account->GetConnectHandle(); }));
    SteadyClock::Advance(6000);
    logicLimits.start = 1000;
    Command("gateway late 0");
    Command("gateway open");
    ASSERT_TRUE(AwaitTrigger());
    EXPECT_THAT(Sales(), ElementsAre("300@97.990"));
}

TEST_F(StopLoss, SellsASecondPurchaseWhileTheSaleOfTheFirstIsOpen) {
    SetPrice(98);
    for (const int purchase : {1, 2}) {
        AddTask(Buy(c_bond, "1", 100, 300));
        ASSERT_TRUE(AwaitTrigger(purchase));
    }
    EXPECT_THAT(Sales(), ElementsAre("300@97.990", "300@97.990"));
}

TEST_F(StopLoss, WhatTheHoldingsTellOfAnUnansweredSaleCountsOnce) {
    AddTask(Buy(c_bond, "1", 100, 40));
    AddTask(Buy(c_bond, "1", 100, 30), 3);
    Command("broker place 10001 019400 sell 100 80");  // of 180
    ASSERT_TRUE(PumpUntil([&] { return Holding(c_bond)->GetEnableAmount() == 100; }));
    Command("gateway late 9000");
    SetPrice(98.5);
    ASSERT_TRUE(PumpUntil([&] { return BrokersBook().rbegin()->second.amount == 40; }));
    Command("gateway late 0");
    Data().RequestData(TradeData_StockHold, 0);
    ASSERT_TRUE(PumpUntil([&] { return Holding(c_bond)->GetEnableAmount() == 60; }));
    EXPECT_THAT(m_triggered, IsEmpty());
    SetPrice(96);
    EXPECT_TRUE(PumpUntil([] { return SoldAmounts().size() == 3; }, 4000)) << "it waits for newer holdings";
    ASSERT_TRUE(AwaitTrigger(2));
    EXPECT_THAT(Sales(), ElementsAre("80@100.000", "40@98.490", "30@95.990"));
}

// Only the answer is late: the holdings tell of the sale, and the client cannot know.
TEST_F(StopLoss, SellsAllOfAPurchaseThatDealsWhileAnotherSaleStaysUnanswered) {
    AddTask(Buy(c_bond, "1", 100, 300));
    const std::string number = Order(300, 100);
    AddTask(number);
    ASSERT_TRUE(PumpUntil([&] { return Holding(c_bond)->GetEnableAmount() == 410; }));
    Command("broker push late 60000");
    Command("gateway late 20000");
    SetPrice(98);
    ASSERT_TRUE(PumpUntil([&] { return SoldAmounts().size() == 1; }));
    Command("broker push late 0");
    Command("gateway late 0");
    Command("broker fill " + number + " 300 100");
    ASSERT_TRUE(PumpUntil([&] { return SoldAmounts().size() == 2; }));
    EXPECT_THAT(SoldAmounts(), ElementsAre(300, 300));
}

TEST_F(StopLoss, OfTwoTasksOnOnePurchaseOneSellsItAlsoAfterARestart) {
    AddTask(m_bought, 2);
    AddTask(m_bought, 1);
    SetPrice(97);
    ASSERT_TRUE(AwaitTrigger());
    Restart();
    EXPECT_THAT(Records()->GetAt(1)->GetResultText(), HasSubstr("另一个任务已触发"));
    Monitor().StartupAll(m_account);
    Show(96);
    EXPECT_THAT(Sales(), ElementsAre("10@96.990"));
}

TEST_F(StopLoss, ARefusedOrderLeavesTheLossToTheOtherTaskOnThePurchase) {
    AddTask(m_bought, 3);
    AddTask(m_bought, 1);
    Command("broker place 10001 019400 sell 100 110");  // binds all that is held
    ASSERT_TRUE(PumpUntil([&] { return !Holding(c_bond)->GetEnableAmount(); }));
    SetPrice(98);
    ASSERT_TRUE(AwaitTrigger());
    EXPECT_EQ(State(0), MonitorState_Monitoring);
    Command("broker cancel " + BrokersBook().rbegin()->first);
    SetPrice(96);
    ASSERT_TRUE(AwaitTrigger(2));
    EXPECT_EQ(BrokersBook().rbegin()->second.amount, 10);
}

TEST_F(StopLoss, AnOrderThatTheExchangeRejectsAfterwardsIsARefusedOne) {
    AddTask(m_bought, 3);
    AddTask(m_bought, 1);
    SetPrice(98);
    ASSERT_TRUE(AwaitTrigger());
    Command("broker reject " + BrokersBook().rbegin()->first);
    ASSERT_TRUE(AwaitTrigger(2));
    EXPECT_THAT(m_triggered[1], HasSubstr("执行买入止损失败，"));
    SetPrice(96);
    ASSERT_TRUE(AwaitTrigger(3));
    EXPECT_THAT(Sales(), ElementsAre("10@97.990", "10@95.990"));
}

// Of the 1400 only as many can be sold today as were held before: the holdings still tell that none is free.
TEST_F(StopLoss, WhatARejectedSaleHadBoundIsSoldByTheOtherTask) {
    constexpr char c_stock[] = "600000";
    const double price = PriceOf(c_stock);
    SetPrice(price, c_stock);
    const std::string number = Buy(c_stock, "1", price, 1400);
    AddTask(number, 3);
    AddTask(number, 1);
    SetPrice(price * 0.95, c_stock);
    ASSERT_TRUE(AwaitTrigger());
    ASSERT_TRUE(PumpUntil([&] { return !Holding(c_stock)->GetEnableAmount(); }));
    Command("gateway late 300");
    Command("broker reject " + BrokersBook().rbegin()->first);
    ASSERT_TRUE(AwaitTrigger(3));
    Command("gateway late 0");
    EXPECT_THAT(m_triggered[2], HasSubstr("执行买入止损成功，"));
    EXPECT_EQ(BrokersBook().rbegin()->second.amount, 1050);
}

TEST_F(StopLoss, BringsNoLoginAboutAfterAnotherTerminalTookOver) {
    AddTask(m_bought);
    Command("broker offline 10001");
    ASSERT_TRUE(PumpUntil([&] { return m_account->GetStatus() == AccountStatus_ForcedOffline; }));
    SetPrice(98);
    ASSERT_TRUE(AwaitTrigger());
    EXPECT_THAT(m_triggered[0], HasSubstr("执行买入止损失败，"));
    EXPECT_EQ(m_account->GetStatus(), AccountStatus_ForcedOffline);
    EXPECT_FALSE(m_account->IsLoggedIn() || m_account->IsLoggingIn());
    EXPECT_THAT(Sales(), IsEmpty());
}

TEST_F(StopLoss, AnOrderInDoubtIsCalledSoAndNeverRepeated) {
    AddTask(m_bought);
    Command("broker lose 1");
    SetPrice(98);
    ASSERT_TRUE(AwaitTrigger());
    ASSERT_TRUE(AwaitOnline());
    Monitor().StartupAll(m_account);
    Show(97);
    EXPECT_THAT(m_triggered, ElementsAre(c_orderInDoubtText));
    EXPECT_THAT(Sales(), ElementsAre("10@97.990"));
}

TEST_F(StopLoss, WhatCannotBeStoredIsNotSent) {
    AddTask(m_bought);
    ASSERT_TRUE(files::Delete(c_file) && files::MakeFolders(c_file));
    SetPrice(98);
    ASSERT_TRUE(AwaitTrigger());
    EXPECT_THAT(m_triggered[0], HasSubstr("委托未发送"));
    EXPECT_THAT(Sales(), IsEmpty());
    files::TakeUnsaved();
}

TEST_F(StopLoss, AfterARestartTasksStandStillAndAFiredOneStaysFinished) {
    AddTask(m_bought, 1);
    AddTask(Buy(c_bond, "1", 100, 20), 3);
    SetPrice(98);
    ASSERT_TRUE(AwaitTrigger());
    Pass(3);
    Restart();
    EXPECT_EQ(State(0), MonitorState_Finished | MonitorState_Stopped);
    EXPECT_EQ(State(1), MonitorState_Monitoring | MonitorState_Stopped);
    EXPECT_EQ(Records()->GetAt(0)->GetResultText(), m_triggered[0]);
    Show(96);
    EXPECT_THAT(Sales(), ElementsAre("10@97.990"));

    Monitor().StartupAll(m_account);
    ASSERT_TRUE(AwaitTrigger(2));
    EXPECT_THAT(Sales(), ElementsAre("10@97.990", "20@95.990"));
    EXPECT_EQ(AddTask(m_bought, 50), 3);
}

class StopLossOnAHardDay : public StopLoss, public testing::WithParamInterface<Meanwhile> {
protected:
    void Start() { Monitor().StartupAll(m_account); }  // tasks stand still after a restart
};
INSTANTIATE_TEST_SUITE_P(, StopLossOnAHardDay,
                         testing::Values(Meanwhile::Nothing, Meanwhile::Restart, Meanwhile::BrokenLine));

TEST_P(StopLossOnAHardDay, SellsWhatHasDealtOfAnOrderThatEndsAsCancelled) {
    Command("broker part-cancelled 0");
    const std::string number = Order(50, 99.5);
    AddTask(number);
    Let(GetParam(), {"broker fill " + number + " 20 99.5", "broker cancel " + number});
    Start();
    ASSERT_TRUE(PumpUntil([&] { return State() == MonitorState_Monitoring; }));
    SetPrice(98);
    ASSERT_TRUE(AwaitTrigger());
    Show(97);
    EXPECT_THAT(Sales(), ElementsAre("20@97.990"));
}

TEST_P(StopLossOnAHardDay, WaitsForTodaysOrderAndNotForYesterdaysOfTheSameNumber) {
    ASSERT_TRUE(PumpUntil([&] { return Listed(m_bought)->GetEntrustStatus() == "8"; }));
    PassNight(Meanwhile::Nothing);
    EXPECT_EQ(Order(30, 99), m_bought);
    AddTask(m_bought);
    Let(GetParam(), {});
    Start();
    Show(98.5);
    EXPECT_EQ(State(), MonitorState_AwaitingDeal);
    EXPECT_THAT(Sales(), IsEmpty());

    Let(GetParam(), {"broker fill " + m_bought + " 30 98.5"});
    Start();
    ASSERT_TRUE(PumpUntil([&] { return State() == MonitorState_Monitoring; }));
    SetPrice(97);
    ASSERT_TRUE(AwaitTrigger());
    Show(96);
    EXPECT_THAT(Sales(), ElementsAre("30@96.990"));
}

class StopLossAtASlowBroker : public StopLoss, public testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(, StopLossAtASlowBroker, testing::Values(1000, 9000));

// 110 are held before. The holdings that tell of the last purchase and of the other sales come more than 5 s after the
// last task has asked, or not at all while it waits.
TEST_P(StopLossAtASlowBroker, ThreePurchasesThatDealInTheFallAreSoldWhole) {
    const std::string numbers[] = {Order(300, 100), Order(300, 100), Order(300, 100)};
    for (const std::string& number : numbers)
        AddTask(number);
    Show(98);
    PumpFor(1500);
    Command("gateway late " + std::to_string(GetParam()));
    for (const std::string& number : numbers) {
        Command("broker fill " + number + " 300 100");
        PumpFor(400);
    }
    ASSERT_TRUE(PumpUntil([&] { return SoldAmounts().size() == 3; }));
    EXPECT_THAT(SoldAmounts(), ElementsAre(300, 300, 300));
}

TEST_F(StopLoss, TheSameNumberAtAnotherBrokerHasTasksOfItsOwn) {
    AddTask(m_bought);
    Accounts().RemoveAccount(m_account);
    ASSERT_TRUE(StockDay::Begin("10001", "5"));
    EXPECT_EQ(Records()->GetCount(), 0);
    EXPECT_EQ(AddTask(m_bought, 50), 1);
    Restart();
    ASSERT_EQ(Records()->GetCount(), 1);
    EXPECT_EQ(Records()->GetAt(0)->GetStopLossPrice(), 99000);
    files::Delete("User/10001-5/ProfitMonitor.dat");
}

TEST_F(StopLoss, TheIndexOfTheSameDigitsFiresNothingAndARefusalFinishesTheTask) {
    SetPrice(10.2, "000001");
    AddTask(Buy("000001", "2", 10.2, 100));
    Command("broker place 10001 000001 sell 10.2 2000");  // binds all that can be sold today
    ASSERT_TRUE(PumpUntil([&] { return !Holding("000001")->GetEnableAmount(); }));
    SetPrice(5, "000001.SH");
    Show(10.15, "000001");
    EXPECT_EQ(State(), MonitorState_Monitoring);
    SetPrice(10, "000001");
    ASSERT_TRUE(AwaitTrigger());
    EXPECT_EQ(m_triggered[0], "执行买入止损失败，可用股份不足");
    EXPECT_EQ(State(), MonitorState_Finished);
}

TEST_F(StopLoss, StoppedAndRemovedTasksSendNothing) {
    Monitor().Stop(m_account, AddTask(m_bought));
    Monitor().RemoveTask(m_account, AddTask(m_bought));
    Show(98);
    EXPECT_THAT(Sales(), IsEmpty());
    EXPECT_THAT(m_listChanges, ElementsAre(std::pair(1, 1), std::pair(2, 1), std::pair(2, -1)));
}

TEST_F(StopLoss, MidnightClearsTheTasks) {
    const auto ringAlarms = [] {
        for (int timer = 5000; timer > 0; --timer)  // downwards: not the one that is set meanwhile
            SendMessage(Host().MainWnd().GetMainHwnd(), WM_TIMER, timer, 0);
    };
    for (int night = 0; night < 2; ++night) {
        EXPECT_EQ(AddTask(m_bought), 1);
        Pass(24);
        ringAlarms();
        EXPECT_EQ(Records()->GetCount(), 0);
        EXPECT_EQ(m_listChanges.back(), std::pair(-1, -1));
        EXPECT_THAT(m_triggered.back(), HasSubstr("交易日已结束"));
    }
    AddTask(m_bought);
    Pass(24);  // asleep through the night: no alarm
    Show(98);
    EXPECT_THAT(Sales(), IsEmpty());
    Restart();
    EXPECT_EQ(Records()->GetCount(), 0);
}

TEST_F(StopLoss, ATaskOfAnEarlierDayEndsWithAWordWhenTheProgramStarts) {
    AddTask(m_bought);
    Command("broker next-day");
    Pass(24);
    Restart();
    EXPECT_EQ(Records()->GetCount(), 0);
    IInfoCenter& notices = *GetOrderix()->GetInfoCenter();
    ASSERT_GT(notices.GetCount(), 0);
    EXPECT_THAT(notices.GetAt(0)->GetContent().Str(), HasSubstr("交易日已结束"));
}

// It is the same trading day, and a new one begins when the broker says so.
TEST_F(StopLoss, ATaskOutlivesTheCorrectionOfTheComputersClock) {
    AddTask(m_bought);
    for (const int days : {1, -2, 1}) {
        m_now += CTimeSpan(days, 0, 0, 0);
        Show(99.5 + days * 0.1);
        ASSERT_EQ(Records()->GetCount(), 1) << days;
    }
    Pass(3);  // in the small hours a broker may still tell the day before
    m_now += CTimeSpan(1, 0, 0, 0);
    Restart();
    ASSERT_EQ(Records()->GetCount(), 1);
    Monitor().StartupAll(m_account);
    EXPECT_EQ(State(), MonitorState_Monitoring);
    Command("broker next-day");
    Place(c_buy, 100);
    EXPECT_EQ(Records()->GetCount(), 0);
    Show(98);
    EXPECT_THAT(m_triggered, ElementsAre(HasSubstr("交易日已结束")));
}

TEST_F(StopLoss, AListenerMayRemoveTheAccountWhileATaskFires) {
    AddTask(m_bought);
    AddTask(Buy(c_bond, "1", 100, 20));
    bool removed = false;
    m_onStates = [&] {
        Accounts().RemoveAccount(m_account);
        removed = true;
    };
    SetPrice(98);
    ASSERT_TRUE(PumpUntil([&] { return removed; }));
    Begin();
    EXPECT_STREQ(Records()->GetAt(0)->GetResultText(), c_orderInDoubtText);
    EXPECT_EQ(State(1), MonitorState_Monitoring | MonitorState_Stopped);
}

TEST_F(StopLoss, OnlyTheUserCanReadHisTasks) {
    AddTask(m_bought);
    const std::filesystem::path file = paths::Native(c_file);
    EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms(0600));
    std::filesystem::permissions(file, std::filesystem::perms(0644));
    Restart();
    EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms(0600));
}

TEST_F(StopLoss, ADamagedStoreGivesNoTasksAndAFuturesAccountGetsNone) {
    AddTask(m_bought);
    files::Write(c_file, files::Read(c_file).substr(0, 500));
    Restart();
    EXPECT_EQ(Records()->GetCount(), 0);
    EXPECT_EQ(files::TakeSetAside().size(), 1u);
    EXPECT_EQ(Monitor().AddTask(LogIn("20001", "2"), Held<ITradeMonitorItemParam>(Monitor().NewItemParam()).get()), -1);
}

}  // namespace
