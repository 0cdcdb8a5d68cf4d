/*
 * Checks the data behind the charts without a window: axis and value scales, bars joined from
 * pushes, the minutes and call auction of a day, clock offsets and the server's special
 * indicators. The minute tests share one fixture that sets the server clock and calls InitData
 * before records are fed in, so a test that edits the code property calls InitData again. Times
 * travel as YYYYMMDDHHMMSSmmm in one integer, and small helpers build them from shorter clocks.
 * Expected figures are written out by hand, so each can be traced back to the records above it.
 */
#include "BuildFolders.h"
#include "charts/data/AxisScale.h"
#include "charts/data/SpecialIndicators.h"
#include "charts/tests/ChartFixture.h"
#include "outside/sharedon/TimeHelper.h"
#include "platform/system/Files.h"
#include "platform/text/Convert.h"

namespace {

// CalcAxisScale takes high and low by reference and may move them, so both are made anew for each
// pair. Even a negative height must give one tick, and a range of 0 must come back with high above
// low, so that a span to divide by remains.
TEST(AxisScale, StaysUsableForEveryHeightAndRange) {
    for (const int height : {-5, 0, 1, 29, 30, 31, 59, 300, 900, 5000}) {
        for (const double range : {0.0, 0.001, 1.0, 2340.0, 1e12}) {
            double high = 10000 + range, low = 10000;
            const AxisTicks ticks = CalcAxisScale(height, high, low);
            EXPECT_GE(ticks.count, 1) << height << " " << range;
            EXPECT_GE(ticks.step, 0);
            EXPECT_GT(high, low);
        }
    }
}

// The range grows by 1 % of the price to each side: 10 * 0.01 = 0.1.
TEST(AxisScale, WidensAFlatRangeAroundItsPrice) {
    double high = 10, low = 10;
    CalcAxisScale(300, high, low);
    EXPECT_DOUBLE_EQ(high, 10.1);
    EXPECT_DOUBLE_EQ(low, 9.9);
}

// PixelOf counts from the low end: 1000 is 0 and 4000 is the full 400. A round trip loses what
// rounding to a pixel loses; a pixel is worth 7.5 in the plain mode (3000 / 400), so 15 allows two
// of them.
TEST(ValueScale, ValuesAndPixelsAgreeInEveryMode) {
    for (const int mode : {SCALE_PLAIN, SCALE_LOG10, SCALE_LOG}) {
        const ValueScale scale{1000, 4000, 400, mode};
        EXPECT_EQ(scale.PixelOf(1000), 0);
        EXPECT_EQ(scale.PixelOf(4000), 400);
        EXPECT_NEAR(scale.ValueAt(scale.PixelOf(2000)), 2000, 15);
    }
    // 2000 is the geometric middle of 1000 and 4000 (log 2 / log 4 = 1/2) and so lies at 200 of
    // 400; a plain scale would put it at 133.
    EXPECT_EQ((ValueScale{1000, 4000, 400, SCALE_LOG10}.PixelOf(2000)), 200);
    // Zero has no logarithm, yet it must give a pixel far below the picture.
    EXPECT_LT((ValueScale{1000, 4000, 400, SCALE_LOG10}.PixelOf(0)), -1000);
    // 1e300 on a span of 1e-9 is far beyond an int, so the result has to be limited before it
    // becomes a pixel.
    EXPECT_LE((ValueScale{0, 1e-9, 400, SCALE_PLAIN}.PixelOf(1e300)), 100000);
}

struct SameBarCase {
    short period;
    uint64_t last, pushed;  // YYYYMMDDHHMM
    size_t bars;            // afterwards
};

class PushedBar : public testing::TestWithParam<SameBarCase> {};

TEST_P(PushedBar, ExtendsItsPeriodOrBeginsTheNext) {
    // Five more digits turn YYYYMMDDHHMM into the bars' YYYYMMDDHHMMSSmmm.
    common::KlineBar first{GetParam().last * 100000, 1, 1, 1, 1, 1, 1, 0}, pushed = first;
    pushed.time = GetParam().pushed * 100000;
    pushed.close = 2;
    CKLineData::Bars bars = {first};
    // A push that is earlier than the last bar and adds none is dropped, and the close stays 1.
    // Otherwise the last bar ends with the pushed close of 2, whether it was extended or has just
    // begun.
    const bool older = pushed.time < first.time && GetParam().bars == 1;
    JoinPushedBar(bars, pushed, GetParam().period, {});
    ASSERT_EQ(bars.size(), GetParam().bars);
    EXPECT_EQ(bars.back().close, older ? 1 : 2);
}

// A five-minute bar of 09:35 still takes 09:39, and 09:40 begins the next. The longer periods
// follow the calendar and not a number of days: Sunday 7 January belongs to the week of Monday the
// 1st, but from Friday the 5th to Monday the 8th a new week begins.
INSTANTIATE_TEST_SUITE_P(, PushedBar,
                         testing::Values(SameBarCase{PERIOD_MINUTE1, 202401050931, 202401050931, 1},
                                         SameBarCase{PERIOD_MINUTE1, 202401050931, 202401050932, 2},
                                         SameBarCase{PERIOD_MINUTE5, 202401050935, 202401050939, 1},
                                         SameBarCase{PERIOD_MINUTE5, 202401050935, 202401050940, 2},
                                         SameBarCase{PERIOD_MINUTE5, 202401050935, 202401050931, 1},  // older
                                         SameBarCase{PERIOD_DAY, 202401050000, 202401051500, 1},
                                         SameBarCase{PERIOD_DAY, 202401050000, 202401080000, 2},
                                         SameBarCase{PERIOD_WEEK, 202401010000, 202401070000, 1},
                                         SameBarCase{PERIOD_WEEK, 202401050000, 202401080000, 2},
                                         SameBarCase{PERIOD_MONTH, 202401050000, 202401310000, 1},
                                         SameBarCase{PERIOD_QUARTER, 202401050000, 202403290000, 1},
                                         SameBarCase{PERIOD_QUARTER, 202403290000, 202404010000, 2},
                                         SameBarCase{PERIOD_YEAR, 202401050000, 202412310000, 1},
                                         SameBarCase{PERIOD_YEAR, 202412310000, 202501020000, 2}));

TEST(KLineData, ZoomsBetweenItsSmallestAndLargestWidth) {
    CKLineData data;
    EXPECT_EQ(data.GetBarWidth(), 7);
    // Thirty steps reach past either end, so the loops check the limits and not the size of one
    // step.
    for (int i = 0; i < 30; ++i)
        data.ZoomStep(true);
    EXPECT_EQ(data.GetBarWidth(), 80);
    for (int i = 0; i < 30; ++i)
        data.ZoomStep(false);
    EXPECT_FLOAT_EQ(data.GetBarWidth(), 0.15f);
}

TEST(KLineData, CirclesAndCrossesNeedThreePixels) {
    CKLineData data;
    // With the second argument set, zooming out ends at 3 instead of 0.15.
    for (int i = 0; i < 30; ++i)
        data.ZoomStep(false, true);
    EXPECT_EQ(data.GetBarWidth(), 3);
}

// Takes HHMM and YYYYMMDD; the ull factors keep the products in 64 bits. The trailing 12000 is the
// close of the day before. It differs from the host's 12300, so a result shows from which of the
// two it came.
common::TimeSharePoint Minute(int time, double price, uint64_t volume = 100, int date = 20240105) {
    return {date * 1000000000ull + time * 100000ull, price, volume, price, volume * price / 1000, 0, 12000};
}

class MinutesOfADay : public testing::Test {
protected:
    MinutesOfADay() {
        TimeHelper::initServerTime(TimeHelper::getMillisecondTime(20240108100000000));  // days later
        data.InitData(host.m_code, POINTS_PER_DAY, true);
    }
    // Must stand before data, which is bound to an object of this host and is initialised after
    // it.
    ChartHost host;
    CFenshiData& data = *host.GetFenshiData();
};

TEST_F(MinutesOfADay, FillAMinuteWithoutATrade) {
    data.UpdataTreadEx({Minute(930, 12100), Minute(931, 12110)}, 0);
    // The record of 09:34 comes right after 09:31. The two minutes between are filled with the
    // last price, 12110, and no volume, so five points stand from 09:30 to 09:34.
    EXPECT_TRUE(data.UpdateMinuteData(Minute(934, 12130)));
    EXPECT_EQ(data.GetPointCount(), 5);
    EXPECT_EQ(data.GetPrices()[3].price, 12110);
    EXPECT_EQ(data.GetVolumes()[3], 0u);
    EXPECT_EQ(data.GetPrices()[4].price, 12130);
}

TEST_F(MinutesOfADay, TakeNothingFromOutsideTheHours) {
    // 12:00 lies in the noon break. The day has 121 points from 09:30 to 11:30 and 120 from 13:01
    // to 15:00, so a single record at 15:00 makes 241.
    for (const int time : {800, 929, 1200, 1501, 2300})
        EXPECT_FALSE(data.UpdateMinuteData(Minute(time, 12100))) << time;
    EXPECT_EQ(data.GetPointCount(), 0);
    EXPECT_TRUE(data.UpdateMinuteData(Minute(1500, 12100)));
    EXPECT_EQ(data.GetPointCount(), 241);
}

TEST_F(MinutesOfADay, PricesOfSinglePrecisionKeepTheirLastDigit) {
    // 1003.999939 is the single-precision number just below 1004. It must be rounded to the
    // nearest whole price unit, since cutting it off would give 1003, and 1008.999939 would be
    // shown as 1.008.
    host.m_code.preClose = 1003.999939;
    host.m_code.decimals = 3;
    data.InitData(host.m_code, POINTS_PER_DAY, true);
    EXPECT_EQ(data.GetPreClose(0), 1004) << "also before the first trade";
    EXPECT_EQ(host.CManagerBase::GetPreClose(), 1004);
    data.UpdateMinuteData(Minute(930, 1008.999939));
    EXPECT_EQ(data.GetLastPriceText().Trim(), "1.009");
}

TEST_F(MinutesOfADay, BlocksHaveTheAverageOfAllTheirTrades) {
    host.m_code.code.market = common::MARKET_BK;
    data.InitData(host.m_code, POINTS_PER_DAY, true);
    // The volumes are equal, so the average of 10000, 15000 and 20000 is 15000. The past day below
    // reaches the same figure from 10000 and 20000.
    data.UpdateMinuteData(Minute(930, 10000, 100));
    data.UpdateMinuteData(Minute(931, 15000, 100));
    data.UpdateMinuteData(Minute(931, 20000, 100));  // the same minute once more
    EXPECT_EQ(data.GetAverages()[1], 15000);

    data.SetDayCount(2);
    data.UpdateHisTrend(1, 20240104, {Minute(930, 10000, 100, 20240104), Minute(931, 20000, 100, 20240104)});
    EXPECT_EQ(data.GetAverages()[1], 15000) << "on a past day the same way";
}

// The first argument of UpdateHisTrend counts back from the newest day: 2 is the oldest of three
// and lands in front. A price of 0 is no trade, so 11500 is carried from 09:30 through the last
// point of 4 January.
TEST_F(MinutesOfADay, EarlierDaysComeInAnyOrderAndStandBeforeTheNewest) {
    data.SetDayCount(3);
    data.UpdateHisTrend(2, 20240103, {Minute(930, 11000, 1, 20240103)});
    data.UpdataTreadEx({Minute(930, 12000)}, 2);
    data.UpdateHisTrend(1, 20240104, {Minute(930, 11500, 1, 20240104), Minute(931, 0, 1, 20240104)});
    EXPECT_EQ(data.GetPointCount(), 2 * POINTS_PER_DAY + 1);
    EXPECT_EQ(data.GetPrices()[0].price, 11000);
    EXPECT_EQ(data.GetPrices()[POINTS_PER_DAY].price, 11500);
    EXPECT_EQ(data.GetPrices()[2 * POINTS_PER_DAY - 1].price, 11500) << "no trade until the close";
    EXPECT_EQ(data.GetPrices()[2 * POINTS_PER_DAY].price, 12000);
    EXPECT_EQ(data.GetDayText(POINTS_PER_DAY), "2024 01-04");
    data.DropOldestDay();
    EXPECT_EQ(data.GetPrices()[0].price, 11500);
    EXPECT_EQ(data.GetDayText(0), "2024 01-04");
}

TEST_F(MinutesOfADay, ANewDayBeginsAnew) {
    data.UpdateMinuteData(Minute(1500, 12100));
    // With a day count of 1 the first record of a later date clears the 241 points and leaves one.
    // A record of the former day that comes afterwards is refused.
    EXPECT_TRUE(data.UpdateMinuteData(Minute(930, 12200, 100, 20240108)));
    EXPECT_EQ(data.GetPointCount(), 1);
    EXPECT_FALSE(data.UpdateMinuteData(Minute(1500, 12100)));
}

TEST_F(MinutesOfADay, ADayWithoutATradeHasItsDate) {
    data.SetDayCount(2);
    // The dates are given newest first, but offset 0 is the oldest day on the chart. So the day
    // without data is 4 January, and FillBars still gives it a bar from the 12000 that came with
    // the record of the 5th.
    data.SetDates({20240105, 20240104});
    data.UpdateMinuteData(Minute(930, 12100));
    EXPECT_EQ(host.GetTimeText(0, nullptr, TIME_CLOCK), CTime(2024, 1, 4, 9, 30, 0));
    EXPECT_FALSE(data.HasDay(1));
    data.FillBars();
    EXPECT_EQ(data.m_bars.GetBar(0)->close, 12000) << "the close before the first trade";
}

TEST_F(MinutesOfADay, OvernightEveryDayMovesBack) {
    data.SetDayCount(2);
    data.UpdateHisTrend(1, 20240104, {Minute(930, 11500, 1, 20240104)});
    data.UpdateMinuteData(Minute(930, 12100));
    // A record of 8 January pushes the 4th out and moves the 5th to the front. It is for 09:31, so
    // 09:30 is filled with no amount, which makes two points. Its own former close is 0, so the
    // last price of the 5th, 12100, takes that place.
    common::TimeSharePoint next = Minute(931, 12200, 100, 20240108);
    next.preClose = 0;
    EXPECT_TRUE(data.UpdateMinuteData(next));
    EXPECT_EQ(data.GetPointCount(), POINTS_PER_DAY + 2);
    EXPECT_EQ(data.GetPrices()[0].price, 12100);
    EXPECT_EQ(data.GetDayDate(1), 20240105);
    EXPECT_EQ(data.GetPrices()[POINTS_PER_DAY].price, 12100) << "the close of the day before";
    EXPECT_EQ(data.GetAmounts()[POINTS_PER_DAY], 0);
    EXPECT_EQ(data.GetPreClose(0), 12100);
}

TEST_F(MinutesOfADay, CallAuctionKeepsTheLastRecordOfAMinute) {
    const auto at = [](int time, double price) {
        // The clock here is HHMMSS, so the factor is 1000.
        return common::CallAuctionItem{20240105000000000ull + time * 1000ull, price, 7, 0, 0, 0};
    };
    // Place 0 is 09:15 and place 10 is 09:25, eleven in all. A minute without a record keeps the
    // price before it: 12030 stands from place 1 to 4, and 12040 from 5 to the end.
    EXPECT_EQ(data.LoadCallAuction({at(91530, 12010), at(91550, 12020), at(91600, 12030), at(92000, 12040)}), 11);
    const std::vector<MinutePrice>& prices = data.GetCallAuctionPrices();
    EXPECT_EQ(prices[1].price, 12030);  // 09:15:50 and 09:16:00 both end the first minute
    EXPECT_EQ(prices[4].price, 12030);
    EXPECT_EQ(prices[5].price, 12040);
    EXPECT_EQ(prices[10].price, 12040);
}

// The client's clock may be behind, and a record of a full minute ends the minute before it.
TEST_F(MinutesOfADay, CallAuctionIsTheSameLiveAndFromTheHistory) {
    std::vector<common::CallAuctionItem> items;
    // The volume is the record's own clock, and the prices differ as well, so a mismatch shows
    // which record was kept.
    for (const int time : {91500, 91510, 91550, 91600, 91610, 91650, 92010})
        items.push_back({20240105000000000ull + time * 1000ull, 12000.0 + time % 1000, uint64_t(time), 0, 0, 0});
    for (const common::CallAuctionItem& item : items) {
        // The clock is set one second behind each record before it is applied, so a minute must be
        // chosen by the record's time and not by the client's.
        TimeHelper::initServerTime(TimeHelper::getMillisecondTime(item.time) - 1000);
        data.ApplyCallAuctionRecord(item);
    }
    CFenshiData later;
    later.InitData(host.m_code, POINTS_PER_DAY, true);
    later.LoadCallAuction(items);
    EXPECT_EQ(data.GetCallAuctionCount(), later.GetCallAuctionCount());
    // The last record, 09:20:10, ends at 09:21, which is place 6; comparing seven places covers
    // all records.
    for (int i = 0; i < 7; ++i)
        EXPECT_EQ(data.GetCallAuctionPrices()[i].price, later.GetCallAuctionPrices()[i].price) << i;
    EXPECT_EQ(data.GetCallAuctionVolumes(), later.GetCallAuctionVolumes());
    EXPECT_EQ(data.GetCallAuctionVolumes()[1], 91600u);
}

TEST_F(MinutesOfADay, WithoutARecordThereIsNoCallAuction) {
    // The dates say 5 January while the record is of the 4th, so it must not be spread over the
    // auction of the new day.
    data.SetDates({20240105});
    data.LoadCallAuction({{20240104092000000, 12010, 7, 0, 0, 0}});  // what the servers have before 9:15
    data.UpdataTreadEx({Minute(930, 12100), Minute(931, 12110)}, 0);
    EXPECT_LE(data.GetCallAuctionCount(), 1);
}

TEST(TradingDay, OffsetsClocksAndTextsAgree) {
    ChartHost host;
    host.SetTradingDate(20240105);
    // Clocks outside the hours are moved to the nearest edge, except before the opening, which is
    // -1. 12:15 falls back on 11:30 (120), so 121 is 13:01. With TIME_CLOCK_AT_CLOSE even 235,
    // which is 14:55, reads as 15:00.
    EXPECT_EQ(host.ClockToOffset(90000, true), -1);
    EXPECT_EQ(host.ClockToOffset(93000, true), 0);
    EXPECT_EQ(host.ClockToOffset(121500, true), 120);
    EXPECT_EQ(host.ClockToOffset(150000, true), 240);
    EXPECT_EQ(host.ClockToOffset(180000, true), 240);
    CString text;
    host.GetTimeText(121, &text, TIME_CLOCK);
    EXPECT_EQ(text, "13:01");
    host.GetTimeText(235, &text, TIME_CLOCK_AT_CLOSE);
    EXPECT_EQ(text, "15:00");
    host.GetTimeText(0, &text, TIME_DATE_CLOCK);
    EXPECT_EQ(text, "01/05-09:30");
}

TEST(SpecialIndicators, DrawWhatTheServerSends) {
    IndicatorSeries series;
    series.lines = {{"支撑", "0,255,0", true, 0, true, 1}, {"快线", "", true, 3, true, 1}};
    series.bars.resize(3);
    for (int i = 0; i < 3; ++i)
        series.bars[i].values = {{"支撑", 10.0 + i}, {"快线", i == 1 ? HUGE_VAL : 5.0 + i}};
    series.bars[0].signals.texts = {{10, "支撑", ""}};
    series.bars[2].signals.texts = {{12, "支撑", ""}};
    series.bars[0].signals.kColors = {{"255,0,0", 0}};

    // The first line brings its own color and the second takes one from the list. HUGE_VAL stands
    // for a missing value and becomes INVALID_VALUE. The bar color given at bar 0 holds for the
    // bars after it, so all three are RGB(255, 0, 0), which is 255.
    const TechLines plain = ParseSpecialIndexStyle("趋势彩带", series, {0x112233});
    ASSERT_GE(plain.size(), 2u);
    EXPECT_EQ(plain[0]->values[0].value, 10);
    EXPECT_EQ(plain[0]->pen.color, RGB(0, 255, 0));
    EXPECT_EQ(plain[1]->pen.color, 0x112233u);
    EXPECT_EQ(plain[1]->values[1].value, INVALID_VALUE);
    EXPECT_TRUE(plain[1]->flags & TECHLINE_DOTS);
    const auto colors =
        std::find_if(plain.begin(), plain.end(), [](const auto& line) { return line->flags == TECHLINE_KLINE_COLORS; });
    ASSERT_NE(colors, plain.end());
    EXPECT_EQ((*colors)->colors, (std::vector<int>{255, 255, 255}));

    series.bars.emplace_back();  // a push brings none
    const TechLines levels = ParseSpecialIndexStyle("压力支撑", series, {});
    for (const int bar : {0, 3})
        EXPECT_EQ(levels[0]->values[bar].value, 12) << "runs level at its newest value";
    const CTechLineData& names = *levels.back();
    for (const int bar : {0, 1, 2, 3})
        EXPECT_EQ(names.values[bar].item != nullptr, bar == 3) << "the name stands once, at the end of the line";
    EXPECT_EQ(SpecialIndicatorId("MACD"), 0);
}

TEST(SpecialIndicators, CanAllBeChosenFromTheLibrary) {
    const std::string library = files::Read(VELMORA_SOURCE_DIR "/formula/resources/FormulaIndex.xml");
    int count = 0;
    // Ids without a name are gaps and are skipped; the count at the end keeps the test from
    // passing on empty names alone. Names are in GBK and the library is searched in UTF-8.
    for (int id = 1; id <= 18; ++id) {
        const CString name = SpecialIndicatorName(id);
        if (name.IsEmpty())
            continue;
        ++count;
        EXPECT_NE(library.find("name=\"" + text::GbkToUtf8(name.Str()) + "\""), std::string::npos) << name;
    }
    EXPECT_EQ(count, 15);
}

}  // namespace
