/*
 * Tests how CDynaInfoCache turns raw quotes and ticks into formula values, and when it and its bar
 * feed ask the quote wrapper for data anew. A fake wrapper takes the place of a server: it hands
 * out ids, returns canned data at once and logs the ids of bar subscriptions and of some
 * cancellations. The tests set that data, call the cache and compare both values and logs. The
 * logs are compared as text, so the order of calls within a test matters.
 */
#include <gtest/gtest.h>

#include "formula/model/OperateNode.h"
#include "formula/service/DynaInfoCache.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/TimeHelper.h"

namespace {

// A wrapper that has one quote, and counts who asks.
struct Wrapper : IQuoteWrapper {
    // Ids run 10, 11, 12 in the order of asking, so an id in a log tells which request it belongs
    // to.
    int newRequestID() override { return next++; }
    common::Result Done() { return {}; }
    common::Result requestKlineData(int, const common::KlineRequest&) override { return Done(); }
    common::Result cancelKlineData(int id) override { return cancelled += "k" + std::to_string(id) + " ", Done(); }
    common::Result requestTimeShareData(int, const common::TimeShareRequest&) override { return Done(); }
    common::Result requestHisTimeShareData(int, const HisTimeShareRequest&) override { return Done(); }
    common::Result cancelTimeShareData(int) override { return Done(); }
    common::Result requestDealTickData(int, const common::TimeShareRequest&) override { return Done(); }
    common::Result cancelDealTickData(int id) override { return cancelled += "t" + std::to_string(id) + " ", Done(); }
    common::Result requestCallAuctionData(int, const common::TimeShareRequest&) override { return Done(); }
    common::Result cancelCallAuctionData(int) override { return Done(); }
    common::Result requestShortTermData(int, const common::ShortTermRequest&) override { return Done(); }
    common::Result cancelShortTermData(int) override { return Done(); }
    // A repeated id in this log shows that the feed kept its subscription, a new one that it asked
    // afresh.
    std::vector<common::KlineBar> subscribeKlineData(int id, const common::KlineRequest&) override {
        barIds += std::to_string(id) + " ";
        return std::vector<common::KlineBar>(bars);
    }
    std::vector<common::TableQuote> subscribeQuoteTableBatch(int, const common::RTableQuoteSubscribe& table) override {
        // Looks at the first code only, so the table must hold one; another security gets an empty
        // list, which plays a missing quote.
        return table.codes[0].code == "600000" ? std::vector{quote} : std::vector<common::TableQuote>();
    }
    common::DealTick subscribeDealTick(int, const common::TimeShareRequest&) override { return tick; }
    common::Result requestQuoteTable(int, const QuoteTableRequest&) override { return Done(); }
    common::Result requestAfterHoursQuote(int, const QuoteTableRequest&) override { return Done(); }
    common::Result cancelQuoteTable(int id) override { return cancelled += "q" + std::to_string(id) + " ", Done(); }
    common::Result cancelAfterHoursQuote(int) override { return Done(); }
    TableQuoteEx getTableQuote(const common::CodeID&) override { return {}; }
    common::Result requestHisQuoteData(int, const common::CostDistributionRequest&) override { return Done(); }
    common::Result cancelHisQuoteData(int) override { return Done(); }

    int next = 10;
    int bars = 1;
    common::TableQuote quote;
    common::DealTick tick;
    std::string barIds;
    std::string cancelled;
};

TEST(DynaInfo, ReadsTheLatestQuote) {
    const auto wrapper = std::make_shared<Wrapper>();
    wrapper->quote.latest = 12340;
    // Divided by the lot size of 10 this gives the 25 expected below.
    wrapper->quote.lastVolume = 250;
    wrapper->quote.changeRate = 5;
    wrapper->quote.turnoverRate = 2;
    wrapper->quote.orderDiff = -1762;
    wrapper->quote.sellPrice[4] = 13000;
    wrapper->tick.direction = 2;
    wrapper->quote.quoteTime = 20240102100000000;
    common::CodeProperty code;
    code.code.code = "600000";
    code.lotSize = 10;
    {
        CDynaInfoCache cache(wrapper);
        // Holding this handle keeps requests 10 and 11 open through the reads below.
        const std::shared_ptr<void> followed = cache.FollowDynaInfo(code.code);
        EXPECT_DOUBLE_EQ(cache.GetDynaValue(code, 7), 12.34);
        EXPECT_EQ(cache.GetDynaValue(code, 9), 25);
        EXPECT_EQ(cache.GetDynaValue(code, 16), -1762) << "lots, as in the tables";
        EXPECT_DOUBLE_EQ(cache.GetDynaValue(code, 37), 0.02) << "a rate, whatever the lot";
        EXPECT_DOUBLE_EQ(cache.GetDynaValue(code, 14), 0.05);
        EXPECT_EQ(cache.GetDynaValue(code, 60), 13);
        EXPECT_EQ(cache.GetDynaValue(code, 40), 2);
        EXPECT_EQ(cache.GetDynaValue(code, 0), 30);
        EXPECT_EQ(cache.GetDynaValue(code, 2), NO_VALUE);
        // Nobody holds a handle for this code, so the read opens requests 12 and 13 and cancels
        // them again, while 10 and 11 stay.
        code.code.code = "000001";
        EXPECT_EQ(cache.GetDynaValue(code, 7), NO_VALUE) << "no quote, not that of another security";
        EXPECT_EQ(wrapper->cancelled, "q12 t13 ") << "nobody follows that one";
    }
    EXPECT_EQ(wrapper->cancelled, "q12 t13 q10 t11 ");
}

TEST(DynaInfo, AnIndexOfTheExtendedMarketComesWithPlainPrices) {
    const auto wrapper = std::make_shared<Wrapper>();
    common::CodeProperty code;
    wrapper->quote.code = code.code = {common::TYPE_INDEX, common::MARKET_EX, "600000"};
    wrapper->quote.latest = 1234.5;
    // Field 7 turned 12340 into 12.34 above; for this type and market it must hand on the price
    // undivided.
    EXPECT_DOUBLE_EQ(CDynaInfoCache(wrapper).GetDynaValue(code, 7), 1234.5);
}

TEST(DynaInfo, AsksAgainForBarsThatTheLastRequestLacks) {
    const auto wrapper = std::make_shared<Wrapper>();
    CDynaInfoCache cache(wrapper);
    const std::unique_ptr<IBarFeed> feed = cache.CreateBarFeed();
    common::KlineRequest request;
    request.begin = 20240102000000000;
    feed->GetBars(request);
    feed->GetBars(request);
    // An earlier begin reaches back past what request 10 covers, hence id 11.
    request.begin = 20230102000000000;
    feed->GetBars(request);
    // From here on the wrapper returns no bars, and an empty answer must not lead to another
    // request.
    wrapper->bars = 0;
    feed->GetBars(request);
    EXPECT_EQ(wrapper->barIds, "10 10 11 11 ") << "bars that are long in coming are not subscribed anew";
    request.end = 20240103000000000;
    feed->GetBars(request);
    // An end at the present goes beyond that of request 12 and needs 13; moving it one more day on
    // keeps 13.
    request.end = TimeHelper::getServerDateTime();
    feed->GetBars(request);
    request.end += china::DATE_UNIT;
    feed->GetBars(request);
    EXPECT_EQ(wrapper->barIds, "10 10 11 11 12 13 13 ") << "those up to now go on by themselves";
    request.begin = 0;
    // 200 bars open request 14, 100 are contained in it, and 300 are more than it covers and need
    // 15.
    for (const int count : {200, 100, 300}) {
        request.count = count;
        feed->GetBars(request);
    }
    EXPECT_EQ(wrapper->barIds, "10 10 11 11 12 13 13 14 14 15 ") << "so many of the newest";
}

}  // namespace
