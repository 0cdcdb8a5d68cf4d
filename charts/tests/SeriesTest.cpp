// The series of a chart and the visible part of its bars, without a page.
#include "charts/tests/MadeUpFormulas.h"
#include "outside/sharedon/TimeLimits.h"

namespace {

// The test framework builds this fixture anew for each test. A test hands wish to series by Ask or
// Show, plays the server through quotes, and reads the outcome from Latest.
class Series : public testing::Test {
protected:
    Series() {
        wish.number = 1;
        wish.data.code = Stock("600000", "浦东银行");
        wish.data.bars = 100;
        wish.calc = &formulas;
    }
    // Lets the chart tasks finish first, so that the snapshot follows from the last answer. It is
    // null until an answer or a refusal has come.
    std::shared_ptr<const ChartData> Latest() {
        FinishChartTasks();
        return series.Latest();
    }
    // Reads the first line of the indicator at the given places. The wish must name the indicator
    // and its lines must have come, because at() throws for a missing key and for an empty list of
    // lines.
    std::vector<double> ValuesOf(const char* indicator, std::vector<int> points) {
        const auto data = Latest();
        std::vector<double> values;
        for (const int point : points)
            values.push_back(data->formulas.at({INDEX_TECHNICAL, indicator}).lines->at(0)->values.at(point).value);
        return values;
    }
    // Two minutes, for each of which the servers computed a value.
    static common::HistoryMinutes Day(int date, double value) {
        common::HistoryMinutes day{{}, {}, date};
        IndicatorSeries& computed = day.indicators[13];
        computed.lines = {{"线", "", true, 0, true, 1}};
        for (int i = 0; i < 2; ++i) {
            day.points.push_back(Minute(date, i));
            computed.bars.push_back({{{"线", value + i}}, {}, 0});
        }
        return day;
    }
    static common::TimeSharePoint Minute(int date, int minute) {
        // The time is date and clock in decimal digits: 20240105 and minute 1 give
        // 20240105093100000. The minute is simply added to 930, so it must stay below 30. The ull
        // keeps the product from overflowing an int.
        return {date * 1000000000ull + (930 + minute) * 100000ull, 12000, 100, 12000, 1, 0, 12000};
    }

    MadeUpFormulas formulas;
    std::shared_ptr<Quotes> quotes = std::make_shared<Quotes>();
    ChartWish wish;
    // Declared last and so destroyed first, while the formulas whose address it got in the wish
    // still exist.
    CChartSeries series{quotes, [] {}};
};

// Asked with true, the series wants 251 bars more than the 100 of the wish. If all 351 come, the
// snapshot starts at 351 - 100 = 251 and the bars before that serve the formulas. If fewer come,
// the first day is among them, nothing is held back and first is 0.
TEST_F(Series, KeepsOlderBarsForTheFormulasUnlessTheFirstDayIsThere) {
    for (const auto& [came, first] : {std::pair(351, 251), {350, 0}, {20, 0}}) {
        series.Ask(wish, true);
        EXPECT_EQ(quotes->klines.at(quotes->lastId).count, 351u);
        quotes->Answer(quotes->lastId, WanderingBars(came));
        EXPECT_EQ(Latest()->first, first) << came;
    }
}

// Ask returns whether a request went out: not for the same wish while its answer is awaited, but
// again for 101 bars, and then the outdated request 1 is cancelled.
TEST_F(Series, AsksOnlyForWhatIsNotOnItsWay) {
    series.Show(wish);
    EXPECT_TRUE(quotes->klines.empty());
    EXPECT_TRUE(series.Ask(wish, false));
    EXPECT_FALSE(series.Ask(wish, false));
    ++wish.data.bars;
    EXPECT_TRUE(series.Ask(wish, false));
    EXPECT_EQ(quotes->cancelled, std::vector{1});
    EXPECT_FALSE(Latest()) << "nothing has come";
}

// They are five times the bytes of the bars.
TEST_F(Series, IndicatorsOfTheServersComeOnlyForTheSecurityThatShowsOne) {
    // Searches from the back, where the newest request is. The code must have been asked for
    // before, or asked would be the end, which must not be dereferenced.
    const auto attached = [this](const common::CodeID& code) {  // the last time
        const auto asked = std::ranges::find(quotes->klines.rbegin(), quotes->klines.rend(), code,
                                             [](const auto& request) { return request.second.code; });
        return asked->second.attachIndicators != 0;
    };
    const common::CodeProperty other = Stock("600001", "别的");
    series.Ask(wish, false);
    EXPECT_FALSE(attached(wish.data.code.code));
    wish.formulas = {{INDEX_TECHNICAL, "筹码温度"}};
    wish.overlays = {other};
    // Show has to request the bars of the main security again, now with indicators attached, and
    // those of the overlaid one without.
    series.Show(wish);
    EXPECT_TRUE(attached(wish.data.code.code));
    EXPECT_FALSE(attached(other.code));
}

// A reader may hold a snapshot while data arrive. The push replaces the bar of the same date, so a
// new snapshot has 2000 and an MA of 2, and the one held before keeps 1000 and 1.
TEST_F(Series, NeverChangesASnapshot) {
    wish.formulas = {{INDEX_TECHNICAL, "MA"}};
    series.Ask(wish, false);
    quotes->Answer(quotes->lastId, {Bar(20240105, 1, 1, 1, 1000)});
    const auto before = Latest();
    quotes->Push(quotes->lastId, Bar(20240105, 1, 1, 1, 2000));
    EXPECT_EQ(ValuesOf("MA", {0}), std::vector{2.});
    EXPECT_EQ(before->bars->back().close, 1000);
    EXPECT_EQ(before->formulas.begin()->second.lines->at(0)->values[0].value, 1);
}

// A request can fail at once, when Ask returns false, or later by a failed answer without bars.
// Both leave a snapshot marked as refused, and bars that come afterwards under the same id clear
// the mark.
TEST_F(Series, SaysWhenThereAreNoData) {
    quotes->refuse = true;
    EXPECT_FALSE(series.Ask(wish, false));
    EXPECT_TRUE(Latest()->refused);
    quotes->refuse = false;
    ++wish.number;
    series.Ask(wish, false);
    quotes->Answer(quotes->lastId, {}, {false, "", 1});
    EXPECT_EQ(Latest()->wish, 2);
    EXPECT_TRUE(Latest()->refused);
    quotes->Answer(quotes->lastId, WanderingBars(3));
    EXPECT_FALSE(Latest()->refused);
}

// While its server is silent, a formula has an entry with an empty list of lines, and the other
// formulas are already calculated.
TEST_F(Series, HoldsUpNoChartForAFormulaThatWaitsForItsServer) {
    const FormulaKey slow{INDEX_TECHNICAL, "CAPAMO"};
    formulas.slow = slow.name;
    wish.formulas = {slow, {INDEX_TECHNICAL, "MA"}};
    series.Ask(wish, false);
    quotes->Answer(quotes->lastId, {Bar(20240105, 1, 1, 1, 1000)});
    EXPECT_EQ(ValuesOf("MA", {0}), std::vector{1.});
    EXPECT_TRUE(Latest()->formulas.at(slow).lines->empty());
    formulas.server = true;
    ASSERT_TRUE(hand::WaitUntil([&] { return !Latest()->formulas.at(slow).lines->empty(); }));
    EXPECT_EQ(ValuesOf("CAPAMO", {0}), std::vector{1.});
}

// Each round gets lines for the last two bars of older, silences the server and then sends eight
// bars. The old lines may stay only if prices and adjustment are the same. The case that keeps
// them must come last, because the checks after the loop go on from its state.
TEST_F(Series, LinesMoveAlongWithTheirBarsWhileOlderOnesAreAwaited) {
    const FormulaKey slow{INDEX_TECHNICAL, "ZIG"};
    const CKLineData::Bars all = WanderingBars(9), older(all.begin(), all.end() - 1);
    formulas.slow = slow.name;
    wish.formulas = {slow};
    const struct {
        const char* change;
        CKLineData::Bars bars;
        int adjust;
        bool stay;
    } cases[] = {{"a dividend", WanderingBars(8, 11000), 0, false},
                 {"another adjustment", older, 1, false},
                 {"older bars", older, 0, true}};
    for (const auto& test : cases) {
        ++wish.number;
        wish.data.adjust = 0;
        formulas.server = true;
        series.Ask(wish, false);
        quotes->Answer(quotes->lastId, {older.begin() + 6, older.end()});
        ASSERT_TRUE(hand::WaitUntil([&] { return !Latest()->formulas.at(slow).lines->empty(); }));
        formulas.server = false;
        wish.data.adjust = test.adjust;
        series.Ask(wish, true);
        quotes->Answer(quotes->lastId, test.bars);
        ASSERT_EQ(!Latest()->formulas.at(slow).lines->empty(), test.stay) << test.change;
    }
    // The lines were calculated for two bars, which moved from places 0 and 1 to 6 and 7 when the
    // older ones came. Place 5 had no figure, and 6 keeps its own.
    const std::vector moved{INVALID_VALUE, all[6].close / 1000, INVALID_VALUE};  // no old figure for the newest bar
    EXPECT_EQ(ValuesOf("ZIG", {5, 6, 7}), moved);
    formulas.server = true;
    ASSERT_TRUE(hand::WaitUntil([&] { return ValuesOf("ZIG", {7})[0] != INVALID_VALUE; }));
    formulas.inVain = true;
    quotes->Push(quotes->lastId, all[7]);
    EXPECT_TRUE(hand::WaitUntil([&] { return ValuesOf("ZIG", {5, 6, 7})[2] == INVALID_VALUE; }));
    EXPECT_EQ(ValuesOf("ZIG", {6}), std::vector{all[6].close / 1000});
    formulas.asks = false;
    // This bar is new, where the push before repeated bar 7. It gets no figure, and the one of bar
    // 6 still stands.
    quotes->Push(quotes->lastId, all[8]);
    EXPECT_EQ(ValuesOf("ZIG", {6, 8}), (std::vector{all[6].close / 1000, INVALID_VALUE}));
}

TEST_F(Series, WhoPagesOnLeavesNoFormulaWaiting) {
    formulas.slow = "CAPAMO";
    wish.formulas = {{INDEX_TECHNICAL, "CAPAMO"}};
    series.Ask(wish, false);
    quotes->Answer(quotes->lastId, {Bar(20240105, 1, 1, 1, 1000)});
    // Lets the formula begin its wait before the next wish comes, since that wait is what the new
    // number has to end.
    FinishChartTasks();
    ++wish.number;
    series.Ask(wish, false);
    EXPECT_TRUE(hand::WaitUntil([&] { return formulas.calculations == 1; })) << "no server has answered";
}

TEST_F(Series, OnAThinLineFormulasAskWhenTheChartHasRested) {
    formulas.slow = "CAPAMO";
    formulas.server = true;
    wish.formulas = {{INDEX_TECHNICAL, "CAPAMO"}};
    series.Ask(wish, false);
    FinishChartTasks();
    // The answer comes 700 after the question, which makes the line a slow one. The formula is
    // then held back until more than 250 have passed since the bars came.
    SteadyClock::Advance(700);
    const uint64_t answered = SteadyClock::Now();
    quotes->Answer(quotes->lastId, {Bar(20240105, 1, 1, 1, 1000)});
    EXPECT_TRUE(hand::WaitUntil([&] { return formulas.calculations == 1; }));
    EXPECT_GT(SteadyClock::Now() - answered, 250u);
}

TEST_F(Series, AsksNoServerAgainForAChartThatWasLeft) {
    const FormulaKey slow{INDEX_TECHNICAL, "CAPAMO"};
    formulas.slow = slow.name;
    formulas.server = true;
    wish.formulas = {slow};
    series.Ask(wish, false);
    quotes->Answer(quotes->lastId, {Bar(20240105, 1, 1, 1, 1000)});
    ASSERT_TRUE(hand::WaitUntil([&] { return !Latest()->formulas.at(slow).lines->empty(); }));
    // The open chart comes first and proves that the stepped timers bring a calculation; otherwise
    // the silence after Cancel would mean nothing. That silence takes the whole limit to see,
    // hence 200 instead of 20000.
    for (const bool isLeft : {false, true}) {
        if (isLeft)
            series.Cancel();
        formulas.calculations = 0;
        hand::StepTimers(3000);
        EXPECT_EQ(hand::WaitUntil([&] { return formulas.calculations > 0; }, isLeft ? 200 : 20000), !isLeft);
    }
    hand::ReleaseTimers();
}

TEST_F(Series, LinesFollowAnotherSchemeOfColoursWithoutNewData) {
    const FormulaKey key{INDEX_TECHNICAL, "压力支撑"};
    wish.data.kind = CHART_FENSHI;
    wish.data.days = {20240105};
    wish.formulas = {key};
    wish.lineColors = {RGB(230, 230, 230)};
    series.Ask(wish, false);
    quotes->Send(quotes->lastId, Day(20240105, 50));
    EXPECT_EQ(Latest()->formulas.at(key).lines->at(0)->pen.color, RGB(230, 230, 230));
    wish.lineColors = {RGB(1, 2, 3)};
    series.Show(wish);
    EXPECT_EQ(Latest()->formulas.at(key).lines->at(0)->pen.color, RGB(1, 2, 3));
}

// Each day takes 241 places, the older day first, although the wish names the newer one first. The
// pushed minute 2 of the second day lands on 241 + 2 = 243, and place 2, which has no minute,
// holds INVALID_VALUE.
TEST_F(Series, PutsTheServersValuesUnderTheirMinuteAlsoAfterANight) {
    wish.data.kind = CHART_FENSHI;
    wish.data.days = {20240105, 20240104};
    wish.formulas = {{INDEX_TECHNICAL, "压力支撑"}};
    series.Ask(wish, false);
    const int id = quotes->lastId;
    quotes->Send(id, Day(20240104, 40));
    quotes->Send(id, Day(20240105, 50));
    quotes->Send(id, common::PushedMinute{Minute(20240105, 2), {{13, {{{"线", 99}}, {}, 0}}}});
    EXPECT_EQ(ValuesOf("压力支撑", {0, 1, 2, 241, 242, 243}), (std::vector<double>{40, 41, INVALID_VALUE, 50, 51, 99}));
    quotes->Send(id, Day(20240105, 50));
    // A later day pushes out the oldest: the 5th moves to place 0 and the 8th starts at 241.
    // GetDayDate counts the other way, with the newest day as 0.
    quotes->Send(id, Day(20240108, 80));
    EXPECT_EQ(ValuesOf("压力支撑", {0, 241}), (std::vector<double>{50, 80}));
    EXPECT_EQ(Latest()->minutes->GetDayDate(0), 20240108);
}

// Minutes are never adjusted. Those of a past day stand before the dividends since then.
TEST_F(Series, FormulasTakeOtherPeriodsWithThePricesOfTheMinutes) {
    wish.data.kind = CHART_FENSHI;
    for (const auto& [days, adjust] :
         {std::pair(std::vector<int>(), 1), {{20240105, 20240104}, 1}, {{20240104}, 0}, {{LastTradingDay()}, 1}}) {
        ++wish.number;
        wish.data.days = days;
        series.Ask(wish, false);
        for (const int day : days.empty() ? std::vector{20240105} : days)
            quotes->Send(quotes->lastId, Day(day, 40));
        Latest();
        EXPECT_EQ(formulas.adjust, adjust) << testing::PrintToString(days);
    }
}

TEST_F(KLineDiagram, TheRulerTakesItsLimitFromTheTableRow) {
    diagram->FollowChartKind(CHART_FENSHI);
    quotes->Send(quotes->lastId,
                 common::HistoryMinutes{{{20240105093000000, 10000, 1, 10000, 1, 0, 10000}}, {}, 20240105});
    const auto& [id, request] = *quotes->tables.rbegin();
    TableQuoteEx row;
    row.limitUpPrice = 12000;
    request.callback->onQuoteRTableQuoteEx(id, {}, {row});
    // A row without a limit must not wipe out the one before. With 12000 over a previous close of
    // 10000 the ruler ends at 2000 / 10000 = 0.2.
    request.callback->onQuoteRTableQuoteEx(id, {}, {TableQuoteEx()});
    Settle();
    EXPECT_NEAR(diagram->GetMaxChangeRatio(), 0.2, 1e-9);
}

// On a new morning it comes before the first minute, and after the chart was opened.
TEST_F(KLineDiagram, AnEmptyMinuteChartTakesThePreviousCloseFromTheTableRow) {
    diagram->FollowChartKind(CHART_FENSHI);
    quotes->Send(quotes->lastId, common::HistoryMinutes{{}, {}, 20240105});
    const auto& [id, request] = *quotes->tables.rbegin();
    TableQuoteEx row;
    row.preClose = 15000;
    request.callback->onQuoteRTableQuoteEx(id, {}, {row});
    Settle();
    EXPECT_EQ(diagram->GetPreClose(), 15000);
}

TEST_F(Series, TakesThePreviousCloseOfAnExtendedIndexWhichComesPlain) {
    wish.data.code.code = {common::TYPE_INDEX, common::MARKET_EX, "KSV002"};
    wish.data.kind = CHART_FENSHI;
    wish.data.limits = true;
    series.Ask(wish, false);
    quotes->Send(quotes->lastId, common::HistoryMinutes{{}, {}, 20240105});
    const auto& [id, request] = *quotes->tables.rbegin();
    TableQuoteEx row;
    row.code = wish.data.code.code;
    // Plain, whereas the 15000 of the test before was already in thousandths. The series has to
    // multiply by 1000, which gives 3012500.
    row.preClose = 3012.5;
    request.callback->onQuoteRTableQuoteEx(id, {}, {row});
    EXPECT_EQ(double(Latest()->minutes->GetCode().preClose), 3012500);
}

// last is not included, so a part at the newest bar ends at 60. Scrolling by -30 would give 10 to
// 20, but stops at the oldest bar with 20 to 30 and returns false. Scrolling by 100 leaves one bar
// in sight. Fit keeps last and moves first, 50 - 30 = 20, and extends last once first has reached
// the oldest.
TEST(VisiblePart, ScrollsAndFitsBetweenItsOldestAndNewestBar) {
    const struct {
        int scroll, room, first, last;
        bool done;
    } cases[] = {{-5, 10, 35, 45, true}, {-30, 10, 20, 30, false}, {100, 10, 59, 60, true},
                 {0, 30, 20, 50, true},  {0, 100, 20, 60, true},   {0, 4, 46, 50, true}};
    for (const auto& one : cases) {
        VisiblePart part{.first = 40, .last = 50, .count = 60, .oldest = 20};
        if (one.scroll) {
            EXPECT_EQ(part.Scroll(one.scroll, one.room), one.done);
        } else {
            part.Fit(one.room);
        }
        EXPECT_EQ(std::pair(part.first, part.last), std::pair(one.first, one.last)) << one.scroll << " " << one.room;
    }
}

// Place i of before is place i + 30 of all, so last goes from 50 to 80 and the cursor from 45 to
// 75. A part that ended at the newest bar goes from 69 to 100, not 99, and takes in the added bar.
TEST(VisiblePart, KeepsItsTimesWhenOtherBarsCome) {
    const CKLineData::Bars all = WanderingBars(100), before(all.begin() + 30, all.end() - 1);
    const struct { int last, lastThen; } cases[] = {{50, 80}, {69, 100}};  // at the newest bar it stays there
    for (const auto& [last, lastThen] : cases) {
        VisiblePart part{last - 10, last, 69, 5, 45, 41, 43};
        part.Follow(before, all, 5, 10);
        EXPECT_EQ((std::vector{part.first, part.last, part.cursor, part.markFirst, part.markLast}),
                  (std::vector{lastThen - 10, lastThen, 75, 71, 73}));
    }
}

}  // namespace
