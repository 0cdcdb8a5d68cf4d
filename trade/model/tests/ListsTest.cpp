/*
 * Checks how items keep named text fields, how lists own, copy and search their items, and how the
 * stock, futures, price band and arbitrage lists work out answers from those fields. Most cases
 * build their data from short texts with Row and Rows, call a method, and compare its result or
 * the text that Text gives back. The cases share no state. Those about ownership count living
 * objects, or keep a list longer than the object that made it.
 */
#include <gtest/gtest.h>

#include <stdexcept>

#include "trade/model/AccountLists.h"
#include "trade/model/ArbitrageData.h"
#include "trade/model/ArbitragePortfolios.h"
#include "trade/model/ArbitrageStrategies.h"
#include "trade/model/ExchangeType.h"
#include "trade/model/FundLists.h"
#include "trade/model/FuturesLists.h"
#include "trade/model/PrependOrders.h"
#include "trade/model/PriceSteps.h"
#include "trade/model/StockLists.h"
#include "trade/model/tests/Rows.h"

namespace {

// AddField lets a name occur twice, while setting and reading by name reach the first match only.
// Setting "Entrust_No" therefore changes the existing entrust_no and keeps its spelling.
TEST(DataItem, NamesMatchInAnyCaseAndTheFirstOfTwoCounts) {
    auto item = Row<CDataItem>("entrust_no=1 a=1 a=2");
    item.SetString("Entrust_No", "7");
    EXPECT_EQ(Text(item), "entrust_no=7 a=1 a=2");
    EXPECT_EQ(item.GetInt("A"), 1);

    // CopyTo sets the fields one by one and leaves others alone: b stays, and the second a
    // overwrites the first, which leaves a=2.
    auto target = Row<CDataItem>("b=3");
    item.CopyTo(&target);
    EXPECT_EQ(Text(target), "b=3 entrust_no=7 a=2");
    // Copying from an empty item or from itself changes nothing, so the count stays 3. Any other
    // source replaces the contents, and b is gone.
    const CDataItem empty;
    target.CopyFrom(&empty);
    target.CopyFrom(&target);
    EXPECT_EQ(target.GetFieldCount(), 3);
    target.CopyFrom(&item);
    EXPECT_EQ(Text(target), "entrust_no=7 a=2");

    // RemoveHead takes a position, not a number of fields: 1 removes the first a and leaves
    // entrust_no in front. A position past the end throws.
    item.RemoveHead(1);
    item.RemoveField("A");
    EXPECT_EQ(Text(item), "entrust_no=7");
    item.RemoveHead(0);
    EXPECT_THROW(item.RemoveHead(0), std::invalid_argument);
}

// Reading stops at the first character that doesn't fit, so "12abc" is 12 and "abc" is 0. The
// default 7 is for empty text or an absent name only. An int stops at its limit: 5000000000 reads
// as 2147483647, while the double keeps it.
TEST(DataItem, NumbersReadAsFarAsTheyGoAndOnlyNoTextGivesTheDefault) {
    const struct {
        const char* text;
        int whole;
        double real;
    } cases[] = {{"", 7, 7},        {"abc", 0, 0},           {"12abc", 12, 12},
                 {" +1.5", 1, 1.5}, {"-300.00", -300, -300}, {"5000000000", 2147483647, 5e9}};
    for (const auto& one : cases) {
        CDataItem item;
        item.SetString("n", one.text);
        EXPECT_EQ(item.GetInt("n", 7), one.whole) << one.text;
        EXPECT_EQ(item.GetDouble("n", 7), one.real) << one.text;
        EXPECT_EQ(item.GetInt64("absent", 7), 7);
    }
}

struct CountedItem : CDataItem {
    // The pre-increment yields the caller's own int, so the member refers to that counter and not
    // to a copy. The counter must outlive the item.
    explicit CountedItem(int& alive) : alive(++alive) {}
    ~CountedItem() override { --alive; }
    int& alive;
};

TEST(DataList, OwnsItsItemsUntilTheyAreDetached) {
    int alive = 0;
    Held<IDataList> list(new CDataList), other(new CDataList);
    EXPECT_GT(other->GetListId(), list->GetListId());
    // Inserting past the end fills the gap with null slots: position 2 of an empty list makes
    // three slots.
    list->InsertAt(2, new CountedItem(alive));
    EXPECT_EQ(list->GetCount(), 3);
    EXPECT_EQ(list->GetAt(1), nullptr);
    // SetAt deletes the item it replaces, which is why one of the two is left alive. It doesn't
    // lengthen the list, so position 3 of three throws.
    list->SetAt(2, new CountedItem(alive));
    EXPECT_THROW(list->SetAt(3, nullptr), std::invalid_argument);
    EXPECT_EQ(alive, 1);

    // With 0 the pointers themselves are appended, and for a moment both lists own the same item.
    // DetachAll makes the first list forget it without deleting; otherwise it would be deleted
    // twice. The item then lives until the last reference to the second list goes.
    other->AppendList(list.get(), 0);
    list->DetachAll();
    list = Share(other.get());
    other.reset();
    EXPECT_EQ(alive, 1);
    list.reset();
    EXPECT_EQ(alive, 0);
}

// Keys are compared whole: 60000 is dropped although 600000 begins with it, and so is a row
// without the field. The rows keep their own order, not that of the keys.
TEST(DataList, KeepsOnlyWholeKeys) {
    auto list = Rows<CDataList>({"c=000001", "c=60000", "x=1", "c=600000"});
    list->KeepOnlyKeys("c", "600000,000001");
    EXPECT_EQ(Text(*list), "c=000001|c=600000");
}

// The clone of a holdings list is a plain list whose items are still holdings, with repeated names
// intact. The futures order list and the fund list below keep their list class as well.
TEST(DataList, CopiesAreOfTheListsItemClass) {
    auto holds = Rows<CStockHoldList>({"a=1 a=2"});
    const Held<IDataList> clone(holds->Clone());
    EXPECT_EQ(Text(*clone), "a=1 a=2");
    EXPECT_TRUE(dynamic_cast<IStockHoldItem*>(clone->GetAt(0)));
    EXPECT_FALSE(dynamic_cast<IStockHoldList*>(clone.get()));

    // With 1 the items are copied into the receiving list's item class, so the source may be a
    // temporary. A plain item given to Add is not taken over: position 2 is null even through the
    // untyped interface.
    holds->AppendList(Rows<CDataList>({"b=1"}).get(), 1);
    holds->Add(new CDataItem);
    EXPECT_TRUE(holds->GetAt(1));
    EXPECT_FALSE(static_cast<IDataList&>(*holds).GetAt(2));

    EXPECT_TRUE(dynamic_cast<IFuturesEntrustList*>(Held<IDataList>(Rows<CfuturesEntrustList>({})->Clone()).get()));
    EXPECT_TRUE(dynamic_cast<IFundInfoList*>(Held<IDataList>(Rows<CFundInfoList>({})->Clone()).get()));
}

// Neither account of exchange 1 is the main one, so the later row wins. For D the flagged row wins
// over the later one, and the type matches in any case.
TEST(StockLists, AnExchangesAccountIsItsMainOneElseItsLast) {
    auto accounts = Rows<CStockAccountList>(
        {"exchange_type=1", "exchange_type=D main_flag=1", "exchange_type=1", "exchange_type=D"});
    EXPECT_EQ(accounts->FindByExchangeType("1"), accounts->GetAt(2));
    EXPECT_EQ(accounts->FindByExchangeType("d"), accounts->GetAt(1));
    EXPECT_EQ(accounts->FindByExchangeType("2"), nullptr);
}

// An empty market_value falls back to asset_stock, 12.5, but "0" is a value and stands. Type 0
// finds nothing; it doesn't mean the first row.
TEST(StockLists, CapitalOfAnotherCurrencyIsNoAnswer) {
    auto capital =
        Rows<CFundList>({"money_type=1 market_value= asset_stock=12.5", "money_type=2 market_value=0 asset_stock=9"});
    EXPECT_EQ(capital->FindByMoneyType(0), nullptr);
    EXPECT_EQ(capital->FindByMoneyType(1)->GetMarketValue(), 12.5);
    EXPECT_EQ(capital->FindByMoneyType(2)->GetMarketValue(), 0);
}

// The two markets differ at status 3 alone. A cancel_flag in the row overrides the status, as in
// the last check, where status 2 with flag 0 can't be cancelled.
TEST(Entrusts, StatusDecidesWhatCanBeCancelledUnlessTheBrokerSaysSo) {
    const struct {
        int status;
        bool stock, futures;
    } cases[] = {{0, true, true},   {2, true, true}, {3, false, true},  {4, true, true},  {5, false, false},
                 {6, false, false}, {7, true, true}, {8, false, false}, {9, false, false}};
    for (const auto& one : cases) {
        const std::string status = std::to_string(one.status);
        EXPECT_EQ(Row<CStockEntrustItem>("entrust_status=" + status).IsCancelable(), one.stock) << status;
        EXPECT_EQ(Row<CFuturesEntrustItem>("entrust_status=" + status).IsCancelable(), one.futures) << status;
        auto stock = Row<CStockEntrustItem>("cancel_flag=1");
        auto futures = Row<CFuturesEntrustItem>("cancel_flag=1");
        // Setting a status makes the flag that came with the row count no longer, otherwise an
        // order changed to status 5 would still look cancellable.
        stock.SetEntrustStatus(status);
        futures.SetEntrustStatus(one.status);
        EXPECT_EQ(stock.IsCancelable(), one.stock) << status;
        EXPECT_EQ(futures.IsCancelable(), one.futures) << status;
    }
    EXPECT_FALSE(Row<CStockEntrustItem>("entrust_status=2 cancel_flag=0").IsCancelable());
}

// Trailing zeros don't count as decimals: 0.2000 has one, and is 2 units. 0.29 times 100 falls
// just below 29 in a double, so cutting off the fraction would give 28. Unreadable text gives 0
// units, which a caller must check before dividing.
TEST(FuturesLists, APriceStepLosesNoUnit) {
    const struct {
        std::string step;
        int decimals, units;
    } cases[] = {{"0.2000", 1, 2}, {"0.05", 2, 5}, {"0.29", 2, 29}, {"10", 0, 10}, {"10.0", 0, 10}, {"x", 0, 0}};
    for (const auto& one : cases) {
        auto contracts = Rows<CFuturesContractInfoList>({"futu_price_step=" + one.step});
        EXPECT_EQ(contracts->GetAt(0)->GetPriceDecimals(), one.decimals) << one.step;
        EXPECT_EQ(contracts->GetAt(0)->GetPriceStepUnits(), one.units) << one.step;
    }
}

TEST(FuturesLists, ContractsAreFoundByCodeOrForAllMonths) {
    auto contracts = Rows<CFuturesContractInfoList>({});
    const IFuturesContractInfoList::Rows rows = {{{"Code", "IF2009"}}, {{"Code", "IF----"}, {"AmountPerHand", "300"}}};
    // The result 1 reports success and is no row count, as both rows are found below.
    EXPECT_EQ(contracts->LoadContracts(&rows), 1);
    EXPECT_EQ(contracts->LoadContracts(nullptr), 0);
    EXPECT_EQ(contracts->FindContract("if2009"), contracts->GetAt(0));
    // In mode 2 the search for IF2009 reaches the row for all months, IF----, whose size is 300.
    contracts->SetMatchMode(2);
    EXPECT_EQ(contracts->FindContract("IF2009")->GetAmountPerHand(), 300);
    EXPECT_EQ(contracts->FindContract(""), nullptr);
}

// The empty driect gives way to futures_direction, but a with_draw_amount of 0 is text and hides
// the 5. With no direction at all the answer is 1.
TEST(FuturesLists, ASecondNameCountsOnlyWhenTheFirstHasNoText) {
    const auto push = Row<CFuturesAutoPushItem>("driect= futures_direction=2 with_draw_amount=0 withdraw_amount=5");
    EXPECT_EQ(push.GetDirection(), 2);
    EXPECT_EQ(push.GetWithdrawAmount(), 0);
    EXPECT_EQ(CFuturesAutoPushItem().GetDirection(), 1);
}

// 1000 / (2 * 10) is 50. A missing hand size counts as 1, and an amount of 0 gives 0 instead of a
// division by zero.
TEST(FuturesLists, AveragePriceCountsHandsAndTheirSize) {
    const auto price = [](const char* fields) {
        return Row<CFuturesEntrustItem>(fields).GetAverageBusinessPrice().Str();
    };
    EXPECT_EQ(price("business_balance=1000 business_amount=2 amount_per_hand=10"), "50.0000");
    EXPECT_EQ(price("business_balance=1000 business_amount=2"), "500.0000");
    EXPECT_EQ(price("business_balance=1000 business_amount=0"), "0.0000");
}

// A price of 10 ends one band and begins the next; the flag picks the upper one. A price outside
// all bands gets the step 0.001.
TEST(PriceSteps, TheBorderBelongsToTheBandOneIsGoingInto) {
    auto bands = Rows<CHKPriceStepList>(
        {"begin_price=0 end_price=10 step_price=0.01", "begin_price=10 end_price=20 step_price=0.02"});
    EXPECT_EQ(bands->GetPriceStep(10, false), 0.01);
    EXPECT_EQ(bands->GetPriceStep(10, true), 0.02);
    EXPECT_EQ(bands->GetPriceStep(25, true), 0.001);
}

// Parameter names, unlike field names, must match in case: expiry_day is not taken for EXPIRY_DAY,
// so its value 1 is ignored and the default 365 is given.
TEST(PrependOrders, ParametersThatTheServiceLacksHaveDefaults) {
    auto params = Rows<CPrependOrderConfigParamList>(
        {"param_name=expiry_day param_value=1", "param_name=ENTRUST_PRICE_OFFSET param_value=2"});
    EXPECT_EQ(params->GetExpiryDay().Str(), "365");
    EXPECT_EQ(params->GetEntrustPriceOffset().Str(), "2");
}

// Some digits don't change the answer: 0x11102 gives D as 0x1102 does, and 0x1212 gives H as
// 0x1202 does.
TEST(ExchangeType, FollowsMarketAndKind) {
    const std::pair<unsigned, const char*> cases[] = {{0x1101, "1"}, {0x1102, "D"},  {0x1201, "2"},
                                                      {0x1202, "H"}, {0x1205, "9"},  {0x1302, "1"},
                                                      {0x2202, "1"}, {0x11102, "D"}, {0x1212, "H"}};
    for (const auto& [market, type] : cases)
        EXPECT_EQ(ExchangeTypeOfMarket(market).Str(), type) << market;
}

TEST(Arbitrage, OwnersRemoveOnlyTheFirstMatchOfTheirLists) {
    Held<ITradeArbitrageData> factory(new CTradeArbitrageData);
    const Held<IPortfolioList> portfolios(factory->NewPortfolioList());
    const Held<IStrategyList> strategies(factory->NewStrategyList());
    // The lists must work after the object that made them is gone.
    factory.reset();

    IPortfolioItem* portfolio = portfolios->AddNew();
    // Removing from a portfolio without codes must not create the list. PeekCodeList shows that it
    // is still null, while GetCodeList makes it on first use.
    portfolio->RemoveCode("a");
    EXPECT_EQ(portfolio->PeekCodeList(), nullptr);
    for (const char* code : {"a", "b", "a"})
        portfolio->GetCodeList()->AddNew()->SetCode(code);
    // Codes match in exact case, so "B" removes nothing, and "a" takes only the first of the two.
    portfolio->RemoveCode("B");
    portfolio->RemoveCode("a");
    EXPECT_EQ(Text(*portfolio->PeekCodeList()), "portfolio_code=b|portfolio_code=a");

    IStrategyItem* strategy = strategies->AddNew();
    for (int id : {5, 3, 5})
        strategy->GetConditionList()->AddNew()->SetId(id);
    strategy->RemoveCondition(7);
    strategy->RemoveCondition(5);
    // The extra reference keeps the conditions alive when RemoveAll drops the strategy that owned
    // them.
    const Held<IConditionList> kept = Share(strategy->GetConditionList());
    strategies->RemoveAll();
    EXPECT_EQ(Text(*kept), "condition_id=3|condition_id=5");
}

}  // namespace
