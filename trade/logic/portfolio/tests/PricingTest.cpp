/*
 * Pins down how prices, amounts and list order are reckoned, with tables of inputs and expected
 * results. The price and amount cases fill plain records and call the rules directly, without an
 * account or a broker. A failed row of the two large tables is named by its index.
 */
#include "trade/logic/portfolio/Pricing.h"

#include <gtest/gtest.h>

#include "trade/Basket.h"
#include "trade/Combine.h"
#include "trade/logic/base/Amounts.h"

namespace {

constexpr int c_buy = EntrustSide_Buy, c_sell = EntrustSide_Sell, c_ticks = c_offsetInTicks;

TEST(PortfolioPrice, FollowsRuleOffsetAndLimits) {
    QuoteBlock quote{.last = 10000};
    // Buy levels run from 9990 down to 9950 and sell levels from 10010 up to 10050, so the
    // expected price shows which level a type has picked.
    for (int level = 0; level < 5; ++level) {
        quote.buy[level].price = 9990 - 10 * level;
        quote.sell[level].price = 10010 + 10 * level;
    }
    const StockUserInfo stock{
        .preClose = 9900, .upperLimit = 10890, .lowerLimit = 8910, .priceScale = 1000, .decimals = 2};
    // With scale 1000 and two decimals a tick is 10 units. An offset of 1.9 ticks counts as 1,
    // giving 10010; 2 percent on 10000 gives 10200; 0.55 percent gives 10055, cut to 10050.
    // Offsets too large, even 1e30, end at the limits 10890 and 8910. Type 11 takes the limit
    // itself and ignores the offset, and the unknown type 99 takes the last price.
    const struct {
        int type, side, unit;
        double offset;
        int price;
    } cases[] = {{0, c_buy, 0, 0, 10050},       {4, c_buy, 0, 0, 10010},    {6, c_buy, 0, 0, 9990},
                 {10, c_buy, 0, 0, 9950},       {11, c_buy, 0, -5, 10890},  {11, c_sell, 0, 0, 8910},
                 {12, c_buy, 0, 0, 9990},       {12, c_sell, 0, 0, 10010},  {12, 0, 0, 0, 10000},
                 {13, c_buy, 0, 0, 10010},      {99, c_buy, 0, 0, 10000},   {5, c_buy, c_ticks, 1.9, 10010},
                 {5, c_sell, c_ticks, 2, 9980}, {5, c_buy, 0, 2, 10200},    {5, c_sell, 0, 2, 9800},
                 {5, c_buy, 0, 0.5, 10050},     {5, c_buy, 0, 0.55, 10050}, {5, c_buy, 0, 1e30, 10890},
                 {5, c_sell, 0, 200, 8910}};
    CTradeRecord trade;
    for (const auto& one : cases) {
        trade.SetPriceType(one.type);
        trade.SetPricePYUnit(one.unit);
        trade.SetPricePY(one.offset);
        EXPECT_EQ(WholePriceOf(trade, one.side, quote, stock), one.price) << "case " << &one - cases;
    }

    trade.SetPricePYUnit(c_ticks);
    trade.SetPricePY(3);
    // The quote is empty, so 3 ticks are added to the previous close: 9900 + 30.
    EXPECT_EQ(WholePriceOf(trade, c_buy, {}, stock), 9930) << "from the previous close";
    EXPECT_EQ(WholePriceOf(trade, c_buy, {}, {.lowerLimit = 8910, .priceScale = 1000, .decimals = 2}), 0)
        << "neither an offset nor a limit makes a price";
}

TEST(PortfolioAmount, IsWholeHandsAndNoMoreThanIsHeld) {
    constexpr int c_stock = 0x1101, c_bond = 0x1103;
    // Buys are cut to whole hands and reduced by what is held: 100000 * 0.25 / 10 is 2500, less
    // 300 held leaves 2200. A sale may include the odd rest of the holding but not split it: of
    // 1250 held, 380 becomes 350 while 330 becomes 300. The case of 0.29 at 2.9 must give the full
    // 10000, though floating point can land just below it and lose a hand.
    const struct {
        int side, market;
        int64_t pieces;
        double share, price;  // share 0: by copies, each of one unit
        int64_t held, amount;
    } cases[] = {{c_buy, c_stock, 1250, 0, 0, 0, 1200},     {c_buy, c_stock, 1000, 0, 0, 1300, 0},
                 {c_buy, c_bond, 35, 0, 0, 0, 30},          {c_sell, c_stock, 1280, 0, 0, 1250, 1250},
                 {c_sell, c_stock, 1250, 0, 0, 1250, 1250}, {c_sell, c_stock, 50, 0, 0, 50, 50},
                 {c_sell, c_stock, 380, 0, 0, 1250, 350},   {c_sell, c_stock, 330, 0, 0, 1250, 300},
                 {c_sell, c_stock, -100, 0, 0, 1250, 0},    {c_buy, c_stock, 100000, 0.25, 10, 300, 2200},
                 {c_buy, c_stock, 100000, 0.25, 0, 0, 0},   {c_buy, c_stock, 100000, 0.29, 2.9, 0, 10000},
                 {c_buy, c_bond, 10000, 0.5, 101, 0, 40}};
    for (const auto& one : cases) {
        CTradeRecord trade;
        trade.SetEntrustPiece(one.pieces);
        trade.SetUseHold(1);
        CTradeLine line;
        line.SetEntrustBS(one.side);
        line.SetExchangeType(one.market);
        line.SetPieceAmount(1);
        line.SetAbsRatio(one.share);
        line.SetEntrustPrice(one.price);
        line.SetEnableSellAmount(one.held);
        EXPECT_EQ(AmountOf(trade, line, one.share > 0, one.held), one.amount) << "case " << &one - cases;
    }
}

TEST(PortfolioAmount, OfMoneyLentIsNotReckonedByItsRate) {
    CTradeRecord trade;
    trade.SetEntrustPiece(100000);
    CTradeLine line;
    line.SetEntrustBS(c_buy);
    line.SetExchangeType(0x1103);
    line.SetStockCode("204001");
    line.SetAbsRatio(0.2);
    line.SetEntrustPrice(1.835);
    // The share is 20000 of money, and at 100 for each piece that makes 200. Divided by the rate
    // 1.835 it would come to more than 10000.
    EXPECT_EQ(AmountOf(trade, line, true, 0), 200);
}

TEST(PortfolioAmount, OfASaleOnTheStarMarketIsAtLeast200OrAllThatIsHeld) {
    // From 200 on single shares count, so 201 stays 201. Below 200 a sale is allowed only if it
    // empties the holding: 150 of 150 goes, 199 of 350 gives 0.
    const struct {
        int64_t wanted, sellable, sold;
    } cases[] = {{250, 1000, 250}, {201, 201, 201}, {199, 350, 0}, {200, 350, 200}, {150, 150, 150}};
    for (const auto& [wanted, sellable, sold] : cases) {
        EXPECT_EQ(RoundSellAmount(wanted, sellable, c_singleShares), sold) << wanted;
        EXPECT_EQ(RoundSaleRest(wanted, sellable, c_singleShares), sold) << wanted;
    }
}

TEST(PortfolioLists, SortByExactKeysAndRatesAsNumbers) {
    ICombineProcessDetailList lines;
    for (const char* rate : {"10.00%", "-1.50%", "2.10%"})
        lines.AddCopy({})->SetRiseDownRate(rate);
    // The key differs in case, so nothing is sorted and the first line added stays first.
    lines.Sort("risedownrate", 0);
    EXPECT_EQ(lines.GetAt(0)->GetRiseDownRate(), "10.00%");
    lines.Sort("RiseDownRate", 0);
    // Compared as text, "10.00%" would stand in the middle.
    EXPECT_EQ(lines.GetAt(1)->GetRiseDownRate(), "2.10%");
    // 1 sorts downwards, so the negative rate comes last.
    lines.Sort("RiseDownRate", 1);
    EXPECT_EQ(lines.GetAt(2)->GetRiseDownRate(), "-1.50%");
}

}  // namespace
