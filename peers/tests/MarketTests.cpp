/*
 * Checks the simulated market in memory, without a server. The fixture builds one Market for the
 * suite and moves its quotes back to the same moment before each test; the test that declares and
 * delists builds Markets of its own. Where a number can be reached in several ways, as through
 * snapshot, trades, minutes and day bars, the ways are compared with each other. Price adjustment,
 * trading hours, ranking and clock parsing follow.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "peers/market/Market.h"
#include "peers/market/Ranking.h"

using namespace peers;

class MarketData : public testing::Test {
protected:
    static constexpr Moment c_now{20240619, 10 * 3600 + 30 * 60 + 20, 0};
    static void SetUpTestSuite() { s_market = new Market(c_now); }
    static void TearDownTestSuite() { delete s_market; }
    // TradingHasHours leaves the shared quotes on another day, so without this move the results of
    // other tests would depend on the order in which they run.
    void SetUp() override { market.quotes.MoveTo(c_now); }
    static int Find(const char* text) { return s_market->securities.Find(text); }

    static Market* s_market;
    // Bound when gtest constructs the fixture object of a test, which happens after
    // SetUpTestSuite, so the pointer is already set.
    Market& market = *s_market;
};

Market* MarketData::s_market;

TEST_F(MarketData, HasTheNamedSecurities) {
    const std::pair<const char*, const char*> names[] = {{"600000.SH", u8"浦发银行"},
                                                         {"000001.SH", u8"上证指数"},
                                                         {"000001.SZ", u8"平安银行"},
                                                         {"300750.SZ", u8"宁德时代"},
                                                         {"510050.SH", u8"50ETF"}};
    for (const auto& [code, name] : names) {
        ASSERT_GE(Find(code), 0) << code;
        EXPECT_EQ(market.securities[Find(code)].name, name);
    }
    EXPECT_GT(market.securities.All().size(), 4000u);
    for (const int list : {999001, 999006, 999008, 999011, 999012, 999017, 999022, 999028, 801001, 300})
        EXPECT_TRUE(market.securities.List(list)) << list;
}

TEST(FullMarket, HasAsManySecuritiesAsTheRealOne) {
    const Securities securities(MarketSize::Full);
    std::map<Kind, int> counts;
    std::set<std::string> stocks;
    for (const Security& one : securities.All()) {
        ++counts[one.kind];
        if (one.kind == Kind::Stock)
            stocks.insert(one.name);
    }
    EXPECT_NEAR(counts[Kind::Stock], 5500, 50);
    EXPECT_GE(securities.Category(101002).size(), 500u);
    EXPECT_NEAR(counts[Kind::Block], 600, 10);
    EXPECT_NEAR(counts[Kind::Bond], 20000, 200);
    EXPECT_EQ(static_cast<int>(stocks.size()), counts[Kind::Stock]) << "no two of one name";
}

TEST_F(MarketData, SnapshotMinutesTradesAndBarsTellTheSame) {
    for (const char* code : {"600000.SH", "688981.SH", "510050.SH", "113001.SH", "000001.SH", "801001.BK"}) {
        SCOPED_TRACE(code);
        const int security = Find(code);
        const Quote& quote = market.quotes.WithSides(security);
        // Two day bars up to now: the first is the previous trading day, whose close must be the
        // quote's preClose, the second is today as far as it has gone.
        const std::vector<Bar> days = market.prices.Bars(security, Period::Day, Adjust::None, {.count = 2}, c_now);
        ASSERT_EQ(days.size(), 2u);
        EXPECT_EQ(days[1].date, 20240619);
        EXPECT_DOUBLE_EQ(days[0].close, quote.preClose);
        EXPECT_DOUBLE_EQ(days[1].open, quote.open);
        EXPECT_DOUBLE_EQ(days[1].high, quote.high);
        EXPECT_DOUBLE_EQ(days[1].low, quote.low);
        EXPECT_DOUBLE_EQ(days[1].close, quote.latest);
        EXPECT_EQ(days[1].volume, quote.volume);
        EXPECT_NEAR(days[1].amount, quote.amount, quote.amount * 1e-9);

        uint64_t traded = 0, bought = 0, minutes = 0;
        for (const Trade& trade : market.quotes.TradesOf(security)) {
            traded += trade.volume;
            // Direction 1 counts as outer volume; a trade of any other direction falls to inner,
            // so that the two add up to the whole volume.
            bought += trade.direction == 1 ? trade.volume : 0;
        }
        EXPECT_EQ(traded, quote.volume);
        EXPECT_EQ(bought, quote.outer);
        EXPECT_EQ(traded - bought, quote.inner);
        // Five bars reach from 930 over 945, 1000 and 1015 to 1030, the whole day so far; with a
        // smaller count the sum would miss the first trades.
        const std::vector<Bar> quarters =
            market.prices.Bars(security, Period::Minute15, Adjust::None, {.count = 5}, c_now);
        for (const Bar& bar : quarters)
            minutes += bar.volume;
        EXPECT_EQ(minutes, quote.volume);
        EXPECT_EQ(quarters.front().time, 930);
        EXPECT_EQ(quarters.back().time, 1030);
        uint64_t drawn = 0;
        for (const Bar& point : market.prices.ChartPoints(security, c_now.date, c_now))
            drawn += point.volume;
        EXPECT_EQ(drawn, quote.volume);
    }
    // A finished day has 241 points: 121 from 930 to 1130 (index 0 to 120) and 120 from 1301 to
    // 1500 (index 121 to 240).
    const std::vector<Bar> day = market.prices.ChartPoints(Find("600000.SH"), 20240618, c_now);
    ASSERT_EQ(day.size(), 241u);
    for (const auto& [index, time] : {std::pair(0, 930), {120, 1130}, {121, 1301}, {240, 1500}})
        EXPECT_EQ(day[static_cast<size_t>(index)].time, time);
}

TEST_F(MarketData, IsTheSameAtEveryRun) {
    Market other(c_now);
    other.quotes.MoveTo(c_now);
    for (const char* code : {"600000.SH", "300750.SZ", "000001.SH"}) {
        EXPECT_EQ(other.quotes.Of(other.securities.Find(code)).latest, market.quotes.Of(Find(code)).latest);
        EXPECT_EQ(other.quotes.Of(other.securities.Find(code)).volume, market.quotes.Of(Find(code)).volume);
    }
}

TEST_F(MarketData, StaysWithinTheLimitsOfADay) {
    const int security = Find("603001.SH");
    const std::vector<Bar> days = market.prices.Bars(security, Period::Day, Adjust::Forward, {.count = 1500}, c_now);
    EXPECT_GT(days.size(), 300u);
    for (size_t i = 1; i < days.size(); ++i) {
        const double before = days[i - 1].close;
        // Ten percent plus two cents of room for rounded prices: after a close of 10, a move of
        // 0.102 still passes.
        EXPECT_LE(std::abs(days[i].close / before - 1), 0.1 + 0.02 / before) << days[i].date;
        EXPECT_TRUE(days[i].low <= std::min(days[i].open, days[i].close) &&
                    days[i].high >= std::max(days[i].open, days[i].close));
        EXPECT_LT(days[i - 1].date, days[i].date);
    }
}

TEST_F(MarketData, AnExRightDayFallsByTheDividendUnlessAdjusted) {
    const int security = Find("600519.SH");
    const ExRight event = market.prices.ExRightsOf(security).back();
    const auto gap = [&](Adjust adjust) {
        const std::vector<Bar> days =
            market.prices.Bars(security, Period::Day, adjust, {.end = event.date, .count = 2}, c_now);
        return days[0].close - days[1].open;
    };
    // A bonus would scale prices as well as shift them, and the differences below would no longer
    // equal the dividend.
    EXPECT_EQ(event.bonus, 0);
    // For a close of 100, a dividend of 2 and an opening at 97, the raw gap is 3; forward
    // adjustment lowers the close to 98 and leaves 1, so the two differ by the dividend. Backward
    // adjustment raises the later day instead, to the same gap.
    EXPECT_NEAR(gap(Adjust::None) - gap(Adjust::Forward), event.dividend, 0.011);
    EXPECT_NEAR(gap(Adjust::Backward), gap(Adjust::Forward), 0.011);
}

TEST_F(MarketData, WhatIsDeclaredHoldsFromItsDayOn) {
    const std::vector<Security>& all = market.securities.All();
    const auto isAtALoss = [](const Security& one) { return one.kind == Kind::Stock && one.earnings < 0; };
    const auto atALoss = static_cast<int>(std::find_if(all.begin(), all.end(), isAtALoss) - all.begin());
    for (const int security : {Find("600000.SH"), Find("510300.SH"), atALoss}) {
        SCOPED_TRACE(all[static_cast<size_t>(security)].name);
        // Declare and Delist change the table, so each round has its own Market. Positions found
        // in the shared one are used in it too, which relies on both numbering their securities
        // alike.
        Market own(c_now);
        const double close = own.prices.PlanOf(security, 20240620).close;
        own.securities.Declare(security, {20240621, 0.3, 0.5});
        EXPECT_EQ(own.prices.PlanOf(security, 20240620).close, close);
        const double before = own.prices.PlanOf(security, 20240621).before;
        // With 0.5 in cash and 0.3 new shares per share, a close of 10 becomes (10 - 0.5) / 1.3 =
        // 7.31 after rounding.
        EXPECT_NEAR(before, (close - 0.5) / 1.3, 0.006);
        const auto lastClose = [&](Adjust adjust, int today) {
            return own.prices.Bars(security, Period::Day, adjust, {.end = 20240620, .count = 1}, {today, 57600})
                .back()
                .close;
        };
        EXPECT_EQ(lastClose(Adjust::None, 20240621), close);
        // Seen on the 20th, the event still lies ahead and must not touch the price; seen on the
        // 21st, it lowers the earlier close.
        EXPECT_EQ(lastClose(Adjust::Forward, 20240620), close);
        EXPECT_EQ(lastClose(Adjust::Forward, 20240621), before);
        own.securities.Delist(security);
        EXPECT_EQ(own.securities.Find(all[static_cast<size_t>(security)].Text()), -1);
    }
}

TEST_F(MarketData, ADaysMeanPriceLiesBetweenItsExtremes) {
    for (const Adjust adjust : {Adjust::None, Adjust::Forward, Adjust::Backward}) {
        for (const Bar& day : market.prices.Bars(Find("600519.SH"), Period::Day, adjust, {.count = 1500}, c_now)) {
            // Fails if prices are adjusted without amount or volume following them, and also for a
            // day without volume, where the division gives no finite number.
            const double mean = day.amount / static_cast<double>(day.volume);
            EXPECT_TRUE(mean > day.low - 0.01 && mean < day.high + 0.01) << day.date;
        }
    }
}

TEST_F(MarketData, TradingHasHours) {
    const int security = Find("688981.SH");
    const auto at = [&](int hour, int minute) -> const Quote& {
        market.quotes.MoveTo({20240619, hour * 3600 + minute * 60, 0});
        return market.quotes.Of(security);
    };
    EXPECT_EQ(at(9, 10).latest, 0);
    EXPECT_GT(at(9, 26).latest, 0);
    EXPECT_EQ(at(9, 26).volume, 0u);
    const uint64_t noon = at(11, 30).volume;
    EXPECT_EQ(at(12, 30).volume, noon);
    // Copied, not bound to the returned reference, because the next MoveTo may change the quote
    // behind it.
    const Quote close = at(15, 0);
    EXPECT_EQ(at(16, 0).volume, close.volume);
    EXPECT_GT(market.quotes.AfterHoursOf(security).volume, 0u);
    market.quotes.MoveTo({20240622, 12 * 3600, 0});  // a Saturday shows Friday's close
    EXPECT_EQ(market.quotes.Now().date, 20240621);
}

TEST_F(MarketData, RanksWithPages) {
    std::vector<int> stocks = *market.securities.List(999006);
    const auto rate = [this](int stock) { return market.quotes.Of(stock).changeRate; };
    Rank(market.securities, stocks, Order::Falling, rate);
    EXPECT_TRUE(std::ranges::is_sorted(stocks, std::greater<>(), rate));
    EXPECT_EQ(PageOf(stocks, 1, 20).front(), stocks[20]);
    EXPECT_EQ(PageOf(stocks, 0, 5000).size(), stocks.size());
    EXPECT_TRUE(PageOf(stocks, 1000, 20).empty());
    // NaN is neither less nor greater than anything, so the rates give no order here; 600000 must
    // come first whatever the previous ranking left there.
    Rank(market.securities, stocks, Order::Rising, [](int) { return NAN; });
    EXPECT_EQ(market.securities[stocks.front()].code, "600000");
}

TEST(ServerClock, ReadsItsBeginning) {
    Moment moment;
    EXPECT_TRUE(Clock::Parse("14:59:58", moment));
    EXPECT_EQ(moment.Stamp(), 20240619145958000u);
    EXPECT_TRUE(Clock::Parse("2024-06-20 09:14:50", moment));
    EXPECT_EQ(moment.Stamp(), 20240620091450000u);
    // Clock times are eight hours ahead of UTC: 09:14:50 is 01:14:50 UTC on the same day.
    EXPECT_EQ(Clock(moment).UnixMilliseconds() / 1000, 1718846090u);
    for (const char* wrong : {"", "10:00", "25:00:00", "2024-02-30 10:00:00", "10:00:00x"})
        EXPECT_FALSE(Clock::Parse(wrong, moment)) << wrong;
}
