// The lists keep themselves current.
#include "marketdata/IQuoteLine.h"
#include "trade/InfoCenter.h"
#include "trade/channel/AccountImpl.h"
#include "trade/logic/base/LogicLimits.h"
#include "trade/logic/base/TradeDay.h"
#include "trade/logic/stock/StockAutoPushLogic.h"
#include "trade/logic/stock/StockBusinessLogic.h"
#include "trade/logic/tests/StockDay.h"
#include "trade/model/RequestNumbers.h"

namespace {

using StockLists = StockDay;

std::string Text(double price) {
    CString text;
    text.Format("%.2f", price);
    return text.Str();
}

TEST_F(StockLists, EndAsTheBrokersHoweverThePushesCome) {
    for (const char* fault : {"broker well", "broker push late 300", "broker push twice", "broker push mixed"}) {
        SCOPED_TRACE(fault);
        const std::string partly = Place(c_buy, 1000), wholly = Place(c_sell, 200), cancelled = Place(c_buy, 500);
        // The fault starts after the three orders are listed, so it hits the fills and the
        // cancellation, not Place.
        Command(fault);
        for (const std::string& number : {partly, wholly, cancelled, partly, wholly}) {
            Fill(number, 100);
            PumpFor(30);  // some in the same pass, some not
        }
        Command("broker cancel " + cancelled);
        Command("broker place 10001 000001 sell " + Text(PriceOf("000001")) + " 100");  // from the user's phone
        EXPECT_EQ(AwaitAgreement(), "");
        EXPECT_EQ(Listed(partly)->GetBusinessAmount(), 200);
        Command("broker well");
    }
    // Each round leaves four orders, the phone's included, hence 16 after four rounds. In each,
    // 600000 gains 200 by partly and 100 by cancelled and loses the 200 of wholly: 100 more per
    // round, on top of 1050.
    EXPECT_EQ(BrokersBook().size(), 16u);
    EXPECT_EQ(Holding("600000")->GetCurrentAmount(), 1050 + 4 * 100);
}

TEST_F(StockLists, ManyOrdersComeInPagesAndAFillBetweenThePagesStays) {
    const std::string first = Place(c_buy, 100);
    // With the first one that makes 2500, the count at the end; a row lost or doubled where two
    // pages meet would show there or in the agreement.
    Command("broker old 2499");
    // The pages are asked for one after the other by this thread, so the fill comes behind the first page's snapshot.
    PumpFor(1100);  // the pause between two loads
    Data().RequestData(TradeData_StockEntrust, 0);
    ASSERT_TRUE(AwaitOnline());
    Fill(first, 100);
    EXPECT_EQ(AwaitAgreement(), "");
    EXPECT_EQ(Data().GetStockEntrustList()->GetCount(), 2500);
}

TEST_F(StockLists, WhatHappenedWhileTheLineWasDownIsThereAfterTheLogin) {
    const std::string number = Place(c_buy, 300);
    Command("gateway drop");
    Fill(number, 100);
    EXPECT_EQ(AwaitAgreement(), "");
    Fill(number, 200);
    EXPECT_EQ(AwaitAgreement(), "");
}

TEST_F(StockLists, SharesAreFreedAlsoWhenAListShowsTheCancellationBeforeItsPushIsApplied) {
    const std::string number = Place(c_sell, 500);
    ASSERT_EQ(AwaitAgreement(), "");
    PumpFor(2500);  // the loads that the order has brought about
    // Longer than the test waits, so the cancellation's push is not applied. The order list
    // requested below has to bring about the freeing of the 500 shares, which the agreement checks
    // as the enabled amount.
    logicLimits.pushPass = 600000;
    Command("broker cancel " + number);
    Data().RequestData(TradeData_StockEntrust, 0);
    EXPECT_EQ(AwaitAgreement(), "");
}

TEST_F(StockLists, TheDealsOfAnOrderInDoubtComeWithoutAPush) {
    ASSERT_EQ(AwaitAgreement(), "");
    m_stocks->SetPushSwitch(false);
    Command("broker broken 1");
    // Entrust and not Place, which expects success and a number. The broker has booked the order
    // all the same, so its number is taken from the book, where it is the first and only one.
    ASSERT_FALSE(m_stocks->Entrust(NewOrder(c_buy, 100).get()));
    Fill(BrokersBook().begin()->first, 100);
    EXPECT_EQ(AwaitAgreement(), "");
}

TEST_F(StockLists, ASubscriptionThatFailedIsRenewed) {
    const std::string number = Place(c_buy, 100);
    Command("gateway refuse-requests 1");
    m_stocks->StopPush();
    m_stocks->StartPush();
    // This failure shows that the gateway refuses at this point. The test does not call StartPush
    // again, so the logic has to renew the subscription itself.
    EXPECT_FALSE(m_stocks->Execute(RequestAs<ICommQuery>(NewRequest(Request_QueryFund)).get()));
    Command("gateway well");
    Fill(number, 100);
    EXPECT_EQ(AwaitAgreement(), "");
}

TEST_F(StockLists, PushesStopAndStartAgain) {
    const std::string number = Place(c_buy, 200);
    const std::pair<std::function<void()>, std::function<void()>> ways[] = {
        {[&] { m_stocks->StopPush(); }, [&] { m_stocks->StartPush(); }},
        {[&] { m_stocks->SetPushSwitch(false); }, [&] { m_stocks->SetPushSwitch(true), m_stocks->StartPush(); }}};
    for (const auto& [off, on] : ways) {
        ASSERT_EQ(AwaitAgreement(), "");
        const int deals = Data().GetStockDealList()->GetCount();
        off();
        // The answered query comes after the call that stops the pushes, so the fill is not sent
        // while that is still under way.
        ASSERT_TRUE(AwaitOnline());
        Fill(number, 100);
        ASSERT_TRUE(AwaitOnline());  // its answer comes behind any push
        PumpFor(100);
        EXPECT_EQ(Data().GetStockDealList()->GetCount(), deals);
        // The missed fill is caught up from here: the next round's first agreement sees it, and
        // after the second way the last line does. The order of 200 has room for one fill of 100
        // per way.
        on();
    }
    EXPECT_EQ(AwaitAgreement(), "");
}

TEST_F(StockLists, AFurtherFundAccountHasItsOwnPushesAfterABreakToo) {
    ASSERT_TRUE(Begin("50001", "5"));
    // The login of 50001 brings 50002 with it. Both members are turned to the further account, so
    // that the fixture's checks look at its lists.
    m_account = GetOrderix()->GetAccountMng()->FindAccount("50002", "5", AccountType_Trade);
    ASSERT_TRUE(m_account);
    m_stocks = GetOrderix()->GetTradeBizEngine()->GetStockBiz(m_account);
    for (int round = 0; round < 2; ++round) {
        ASSERT_EQ(AwaitAgreement(), "");
        Command("broker place 50002 600000 buy " + Text(PriceOf("600000")) + " 100");
        Fill(BrokersBook().rbegin()->first, 100);
        EXPECT_EQ(AwaitAgreement(), "");
        // Makes the second round run over a line that had to be set up again.
        Command("gateway drop");
    }
}

// Runs its tests with nothing in between, with a restart and with a broken line; GetParam goes to
// Let or PassNight.
class HardStockDay : public StockDay, public testing::WithParamInterface<Meanwhile> {
protected:
    // True means that the request to cancel was accepted, not that the order is cancelled: the
    // broker can hold it and refuse later.
    bool Cancel(const std::string& number) {
        const auto cancel = RequestAs<IReqStockWithDraw>(NewRequest(Request_StockWithDraw));
        cancel->SetEntrustNoField(number);
        return m_stocks->WithDraw(cancel.get());
    }
    // And it stays so when all news have been applied and the lists have been loaded again.
    std::string AwaitLastingAgreement() {
        const std::string difference = AwaitAgreement();
        Data().RequestData(TradeData_StockEntrust, 0);
        PumpFor(1500);
        return difference.empty() ? AwaitAgreement() : difference;
    }
};
INSTANTIATE_TEST_SUITE_P(, HardStockDay,
                         testing::Values(Meanwhile::Nothing, Meanwhile::Restart, Meanwhile::BrokenLine));

TEST_P(HardStockDay, AnOrderKeepsItsDealsThoughItEndsAsCancelled) {
    // With 0 a cancelled order ends as "6" even if it was partly filled; with 1 it would be "5".
    // So the 250 dealt must survive under the status of an order cancelled as a whole.
    Command("broker part-cancelled 0");
    logicLimits.pushPass = 300;  // the news of both come together
    const std::string number = Place(c_buy, 1000);
    Let(GetParam(), {"broker fill " + number + " 250 8.00", "broker cancel " + number});
    EXPECT_EQ(BrokersBook()[number].status, "6");
    EXPECT_EQ(AwaitLastingAgreement(), "");
}

TEST_P(HardStockDay, AnOrderIsOpenAgainWhenItsCancellationIsRefused) {
    Command("broker hold-cancels 1");
    const std::string whole = Place(c_sell, 300), partly = Place(c_buy, 1000);
    Fill(partly, 200);
    EXPECT_TRUE(Cancel(whole) && Cancel(partly));
    // Both cancellations are pending: "3" for the order without deals, "4" for the one with 200
    // dealt.
    EXPECT_EQ(BrokersBook()[whole].status + BrokersBook()[partly].status, "34");
    EXPECT_EQ(AwaitLastingAgreement(), "");
    Let(GetParam(), {"broker refuse-cancel " + whole, "broker refuse-cancel " + partly});
    EXPECT_EQ(AwaitLastingAgreement(), "");
    EXPECT_TRUE(Listed(whole)->IsCancelable() && Listed(partly)->IsCancelable());

    for (const char* fault : {"broker push twice", "broker push mixed", "broker push late 300"}) {
        SCOPED_TRACE(fault);
        Command(fault);
        EXPECT_TRUE(Cancel(whole) && Cancel(partly));
        Command("broker refuse-cancel " + whole);
        // One order is open again here while the other still waits, and the list has to show both
        // rightly.
        EXPECT_EQ(AwaitLastingAgreement(), "");
        Command("broker refuse-cancel " + partly);
        EXPECT_EQ(AwaitLastingAgreement(), "");
        Command("broker well");
    }
}

TEST_P(HardStockDay, AfterANightTheSameNumberIsAnotherOrder) {
    const std::string bought = Place(c_buy, 1000);
    Fill(bought, 100);
    ASSERT_EQ(AwaitAgreement(), "");
    PassNight(GetParam());
    EXPECT_EQ(AwaitLastingAgreement(), "");
    // 1150 are the 1050 held before and the 100 bought yesterday, which can be sold now. The
    // broker's numbers start again with the day, so the same one comes back.
    EXPECT_EQ(Place(c_sell, 1150), bought);
    EXPECT_EQ(AwaitLastingAgreement(), "");

    // A broker's day can begin while the client's goes on.
    Let(GetParam(), {"broker next-day", "broker place 10001 000001 sell " + Text(PriceOf("000001")) + " 100"});
    EXPECT_EQ(AwaitLastingAgreement(), "");
    Command("broker next-day");
    Place(c_buy, 100);
    // The day before, this number stood for an order in 000001; the row has to be today's.
    EXPECT_EQ(Listed(bought)->GetStockCode(), "600000");
    EXPECT_EQ(AwaitLastingAgreement(), "");
}

TEST_P(HardStockDay, WhatWasBoughtYesterdayCanBeSoldAlsoWhenTheBrokersDayBeginsAfterMidnight) {
    Fill(Place(c_buy, 100), 100);
    ASSERT_EQ(AwaitAgreement(), "");
    // The client's day changes while the broker's is still the old one, so what it loads now
    // cannot yet free the 100 bought.
    tradeClock = [] { return CTime::GetCurrentTime() + CTimeSpan(1, 0, 0, 0); };
    Let(GetParam(), {});
    PumpFor(1500);
    Command("broker next-day");
    // An hour further on, the client must have asked again by itself. The clock is set from the
    // real time, not added to the one before. The 1150 are 1050 and the 100 bought.
    tradeClock = [] { return CTime::GetCurrentTime() + CTimeSpan(1, 1, 0, 0); };
    EXPECT_TRUE(PumpUntil([&] { return Holding("600000")->GetEnableAmount() == 1150; }));
}

// The cancellation comes before today's order, or after it.
TEST_F(StockLists, YesterdaysLateCancellationLeavesTodaysOrderOfTheSameNumberAlsoWithoutDates) {
    Command("broker dateless 1");
    for (const bool comesFirst : {true, false}) {
        SCOPED_TRACE(comesFirst);
        logicLimits.pushPass = 20;
        PassNight(Meanwhile::Nothing);
        ASSERT_EQ(AwaitAgreement(), "");
        const std::string number = Place(c_buy, 1000);
        ASSERT_EQ(AwaitAgreement(), "");
        // The delay is meant for the cancellation's push alone: it is set back to 0 at once, and
        // that push arrives when the next day has begun.
        Command("broker push late 2500");
        Command("broker cancel " + number);
        Command("broker push late 0");
        PassNight(Meanwhile::Nothing);
        ASSERT_EQ(AwaitAgreement(), "");
        logicLimits.pushPass = 1500;
        // 2500 lets the late push in before today's order is placed; with 0 the order is there
        // first and the push meets it in the list. The 3500 below outlast the delay either way.
        PumpFor(comesFirst ? 2500 : 0);
        ASSERT_EQ(Place(c_buy, 500), number);
        PumpFor(3500);
        EXPECT_EQ(Listed(number)->GetEntrustStatus(), "2");
        EXPECT_EQ(AwaitAgreement(), "");
    }
}

TEST_F(StockLists, WithoutDatesTheFirstOrderAfterALoginLeavesTheOthersListed) {
    Command("broker dateless 1");
    const std::string number = Place(c_buy, 100);
    Let(Meanwhile::Restart, {});
    ASSERT_EQ(AwaitAgreement(), "");
    // Entrust and not Place: Place pumps until the order is listed, and a load in that time could
    // bring back a row that had been dropped.
    ASSERT_TRUE(m_stocks->Entrust(NewOrder(c_buy, 200).get()));
    EXPECT_TRUE(Listed(number));
    EXPECT_EQ(AwaitAgreement(), "");
}

TEST_F(StockLists, ALateDealOfYesterdayIsNotTakenForTodaysOfTheSameNumber) {
    const std::string number = Place(c_buy, 1000);
    Command("broker push late 500");
    Fill(number, 700);
    Command("broker next-day");
    ASSERT_TRUE(m_stocks->Entrust(NewOrder(c_buy, 1000).get()));
    // Yesterday's 700 arrive in this time. Counted for today's order they would make 1000 with the
    // 300 below, where the broker has 300.
    PumpFor(1500);
    Fill(number, 300);
    EXPECT_EQ(AwaitAgreement(), "");
}

// What the played broker never pushes.
class StockPushes : public StockDay {
protected:
    void SetUp() override {
        StockDay::SetUp();
        // A further push logic on the same business logic; Push feeds it directly, without the
        // gateway.
        m_logic = std::make_unique<CStockAutoPushLogic>(dynamic_cast<CStockBusinessLogic&>(*m_stocks));
    }

    void Push(int function, std::initializer_list<CNVData> fields) {
        const Held<CStockAutoPushList> list(new CStockAutoPushList);
        list->SetPacketType(5);
        list->SetPushFunction(function);
        CStockAutoPushItem* row = list->AddNew();
        // The broker's present date, so that the row passes as news of today.
        row->SetInt("init_date", static_cast<CAccount*>(m_account)->GetBrokersDate());
        for (const CNVData& field : fields)
            row->SetString(field.name, field.value);
        m_logic->OnPush(*list);
    }

    std::unique_ptr<CStockAutoPushLogic> m_logic;
};

TEST_F(StockPushes, AnOrderOfAnotherExchangeOrUnitWithTheSameNumberIsAnother) {
    const std::string number = Place(c_buy, 100), last = Place(c_buy, 100);
    Push(1000, {{"entrust_no", number}, {"exchange_type", "2"}, {"trade_unit", "10001"}, {"entrust_status", "6"}});
    Push(1000, {{"entrust_no", number}, {"exchange_type", "1"}, {"trade_unit", "10002"}, {"entrust_status", "6"}});
    Push(1000, {{"entrust_no", number}, {"exchange_type", "1"}, {"entrust_type", "2"}, {"entrust_status", "6"}});
    Push(1000, {{"entrust_no", last}, {"exchange_type", "1"}, {"entrust_status", "9"}});
    // This push was sent last and does match, so once it shows, the three before it have had their
    // turn, and the "2" below means that they were passed over.
    ASSERT_TRUE(PumpUntil([&] { return Listed(last)->GetEntrustStatus() == "9"; }));
    EXPECT_EQ(Listed(number)->GetEntrustStatus(), "2");
}

TEST_F(StockPushes, ACancellationWithoutItsAmountFetchesTheOrder) {
    m_stocks->SetPushSwitch(false);
    for (const bool isPart : {true, false}) {
        const std::string number = Place(c_buy, 1000), status = isPart ? "5" : "6";
        Command(std::string("broker part-cancelled ") + (isPart ? "1" : "0"));
        Fill(number, 400);
        Command("broker cancel " + number);
        // Leaves an amount of 100 in the list while the broker has 400. The next push has a final
        // status and no amount, so the 400 has to be fetched; the broker's own pushes are off.
        Push(1000, {{"entrust_no", number}, {"entrust_status", "7"}, {"business_amount", "100"}});
        Push(1000, {{"entrust_no", number}, {"entrust_status", status}});
        ASSERT_TRUE(PumpUntil([&] { return Listed(number)->GetEntrustStatus() == CString(status); }));
        EXPECT_EQ(Listed(number)->GetBusinessAmount(), 400);
    }
}

TEST_F(StockPushes, ADealBearsTheNameOfItsOwnExchange) {
    const struct {
        const char *exchange, *name;
    } cases[] = {{"2", "平安银行"}, {"1", "国债"}};  // in Shanghai the digits are an index, and no security
    for (const auto& [exchange, name] : cases) {
        Push(
            1001,
            {{"business_no", exchange}, {"exchange_type", exchange}, {"stock_code", "000001"}, {"stock_name", "国债"}});
        EXPECT_EQ(Data().GetStockDealList()->GetAt(0)->GetString("stock_name"), name);
    }
}

TEST_F(StockPushes, AuditsBecomeNoticesAndFlags) {
    // The status is trimmed, direct_status goes before audit_status, and the third push has no
    // status and makes no notice: two notices, the newest first.
    Push(2000, {{"direct_no", "7"}, {"prod_audit_status", " x "}, {"trade_unit", "U1"}});
    Push(2000, {{"direct_no", "8"}, {"direct_status", "y"}, {"audit_status", "z"}});
    Push(2000, {{"direct_no", "9"}});
    const IInfoCenter& notices = *GetOrderix()->GetInfoCenter();
    ASSERT_EQ(notices.GetCount(), 2);
    EXPECT_EQ(notices.GetAt(1)->GetContent(), "投资建议[7]x");
    EXPECT_EQ(notices.GetAt(1)->GetFundAccount(), "U1");
    EXPECT_EQ(notices.GetAt(0)->GetContent(), "指令[8]y");

    Push(2001, {{"prod_account", "10001"}, {"audit_flag", "1"}});
    EXPECT_TRUE(Data().GetStockAccountList()->GetAt(1)->GetAuditFlag());
}

TEST_F(StockLists, ProfitFollowsTheStockAndNotTheIndexOfTheSameDigits) {
    ASSERT_EQ(AwaitAgreement(), "");
    const int list = Data().GetStockHoldList()->GetListId();
    ASSERT_EQ(Command("price 000001.SH 3000"), "ok");
    for (const double change : {0.05, -0.10}) {
        const std::string price = Text(PriceOf("000001") + change);
        ASSERT_EQ(Command("price 000001.SZ " + price), "ok");
        EXPECT_TRUE(PumpUntil([&] { return Text(Holding("000001")->GetLastPrice()) == price; }));
        // 2000 shares at a cost of 10.5: a price of 10.60 would give 200.
        EXPECT_NEAR(Holding("000001")->GetIncomeBalance(), (std::stod(price) - 10.5) * 2000, 0.001);
    }
    EXPECT_EQ(Data().GetStockHoldList()->GetListId(), list);  // by quotes, not by asking the broker
    Command("price 000001.SH 0");
    Command("price 000001.SZ 0");
}

TEST_F(StockLists, ProfitIsThatOfAllSharesAlsoOfThoseBoughtToday) {
    const std::string number = Place(c_buy, 300);
    Fill(number, 300);
    ASSERT_EQ(AwaitAgreement(), "");
    EXPECT_EQ(std::atof(Listed(number)->GetBusinessPrice()), 8) << "as the broker filled it";
    const std::string price = Text(PriceOf("600000") + 0.05);
    ASSERT_EQ(Command("price 600000.SH " + price), "ok");
    EXPECT_TRUE(PumpUntil([&] { return Text(Holding("600000")->GetLastPrice()) == price; }));
    // The cost is read from the holding, as the 300 bought at 8.00 can change it; 1350 are the
    // 1050 held before and those 300.
    const double perShare = std::stod(price) - Holding("600000")->GetCostPrice();
    EXPECT_NEAR(Holding("600000")->GetIncomeBalance(), perShare * 1350, 0.001);
    Command("price 600000.SH 0");
}

TEST_F(StockLists, MoneyThatIsLentIsNotValuedByItsRate) {
    Fill(Place(c_buy, 10, "204001"), 10);
    ASSERT_EQ(AwaitAgreement(), "");
    const std::string told = Text(Holding("204001")->GetLastPrice()), price = Text(PriceOf("000001") + 0.05);
    ASSERT_EQ(Command("price 204001.SH 9.5") + Command("price 000001.SZ " + price), "okok");
    // Shows that quotes come through. The two commands above are operands of + and may run in
    // either order, so this alone does not prove that the 9.5 has come; the pause after it covers
    // that.
    ASSERT_TRUE(PumpUntil([&] { return Text(Holding("000001")->GetLastPrice()) == price; }));
    PumpFor(500);
    EXPECT_EQ(Text(Holding("204001")->GetLastPrice()), told);
    Command("price 204001.SH 0");
    Command("price 000001.SZ 0");
}

TEST_F(StockLists, WithoutQuotesTheBrokersNewPriceIsNotReplacedByTheLastQuote) {
    ASSERT_EQ(AwaitAgreement(), "");
    const std::string quoted = Text(PriceOf("000001") + 0.05), later = Text(PriceOf("000001") + 0.10);
    const auto shows = [&](const std::string& price) {
        return PumpUntil([&] { return Text(Holding("000001")->GetLastPrice()) == price; });
    };
    Command("price 000001.SZ " + quoted);
    ASSERT_TRUE(shows(quoted));
    // Both lines are closed before they are dropped, or the client could connect again. From then
    // on a new price can reach the holding by the broker's answer, not by a quote.
    for (const char* fault : {"quote close", "quote2 close", "quote drop", "quote2 drop"})
        ASSERT_EQ(Command(fault), "ok");
    ASSERT_TRUE(PumpUntil([] { return IQuoteLine::instance()->get().broken; }));
    Command("price 000001.SZ " + later);
    Data().RequestData(TradeData_StockHold, 0);
    EXPECT_TRUE(shows(later));
    // Time for a recalculation that would put the old quote back in place of the broker's price.
    PumpFor(1000);
    EXPECT_EQ(Text(Holding("000001")->GetLastPrice()), later);
    Command("quote open");
    Command("quote2 open");
    Command("price 000001.SZ 0");
}

}  // namespace
