/*
 * Tests the views for distribution, trend and strength through what a user sees of them: tips,
 * series, axis and the text about trouble. The made-up service keeps the callback of the newest
 * request, and a test answers through it with the number of the request it means. Tests call
 * hand::Settle between an answer and a look at the view, and TipAtRightEdge does this itself. The
 * strength takes its range from the server's time, so its tests set the clock before they create
 * the view.
 */
#include <gmock/gmock.h>

#include "charts/analysis/market/DrawMarketAnalysis.h"
#include "charts/analysis/market/DrawMarketDistribution.h"
#include "charts/analysis/market/DrawMarketTrend.h"
#include "charts/tests/ChartFixture.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TradeCalendar.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"

using testing::ElementsAre;

namespace {

// Keeps the newest request; the test answers it.
struct Service : IMarketAnalysisWrapper {
    // Each request adds one to open and each cancel takes one away, so a view that is gone must
    // leave 0. No request is refused here.
    common::Result Keep(CallBacker who) { return callback = std::move(who), ++open, common::Result(); }
    common::Result Drop() { return --open, common::Result(); }

    void cancelAll() override { ADD_FAILURE() << "ends the pushes of the other views"; }
    int newRequestID() override { return ++id; }
    Trouble getTrouble(int) override { return trouble; }
    common::Result requestDistributionOfFluctuations(int, uint64_t, CallBacker who) override { return Keep(who); }
    common::Result requestTrendOfFluctuations(int, uint64_t, CallBacker who) override { return Keep(who); }
    common::Result requestStrengthAnalysis(int, uint64_t start, uint64_t end, CallBacker who) override {
        range = {start, end};
        return Keep(who);
    }
    common::Result cancelDistributionOfFluctuations(int) override { return Drop(); }
    common::Result cancelTrendOfFluctuations(int) override { return Drop(); }
    common::Result cancelStrengthAnalysis(int) override { return Drop(); }

    int id = 0, open = 0;
    std::pair<uint64_t, uint64_t> range;
    Trouble trouble = Trouble::none;
    CallBacker callback;
};

constexpr uint64_t At(uint64_t date, uint64_t clock = 0) {
    // At(20240105, 1500) is 20240105150000000: the date, hour and minute, then five digits for
    // seconds and milliseconds.
    return date * 1000000000 + clock * 100000;
}

void SetClock(uint64_t time) {
    TimeHelper::initServerTime(TimeHelper::getMillisecondTime(time));
}

std::vector<CString> TipAtRightEdge(CDrawMarketAnalysisBase& view) {
    hand::Settle();
    view.SetRect({0, 0, 600, 300});
    // Two pixels beyond the end of the plot the last column or point still has to answer.
    view.MouseMove(0, {view.GetAxis().GetSeriesRect().right + 2, 150}, nullptr);
    return view.GetTipLines();
}

}  // namespace

TEST(MarketViews, OnlyTheOpenRequestIsHeardAndTheLastColumnHasATip) {
    const auto service = std::make_shared<Service>();
    auto view = std::make_unique<CDrawMarketDistribution>(service);
    std::vector<int> bands(21, 250);
    // A value of its own for the last band, so the tip shows which column was hit.
    bands.back() = 7;
    view->OnDateChanged(nullptr, 20240104);
    view->OnDateChanged(nullptr, 20240105);
    service->callback->onDistributionOfFluctuations(2, {}, {At(20240105, 1500), 1, 2, bands});
    // Answers request 1, which the second date replaced. Its later time must not help it: the tip
    // stays at 7 and does not become 9.
    service->callback->onDistributionOfFluctuations(1, {}, {At(20240106, 1500), 1, 2, {9}});
    EXPECT_THAT(TipAtRightEdge(*view), ElementsAre("区间股票数量:7"));
    EXPECT_EQ(view->GetAxis().GetYLimit(), 400);

    // The view ends right after an answer, before Settle has run, so whatever the answer left
    // waiting has to do without it.
    service->callback->onDistributionOfFluctuations(2, {}, {});
    view.reset();
    hand::Settle();
    EXPECT_EQ(service->open, 0);
}

TEST(MarketViews, InANarrowWindowNoColumnOrFigureCoversAnother) {
    constexpr COLORREF colors[] = {RGB(255, 0, 0), RGB(0, 255, 0), RGB(0, 0, 255)};
    constexpr int c_slot = 21;
    chartlet::CAxis axis({.hasSlots = true});
    axis.SetXAsixByLabels(std::vector<chartlet::AxisLabel>(std::size(colors)));
    axis.SetYAsixByLimitValue(0, 2000, 4);
    axis.SetRect({0, 0, 400, 200});
    // The first rectangle shows how much of the width the axis takes besides its series. That
    // margin is kept here, and the series get 3 * 21 = 63 pixels.
    axis.SetRect({0, 0, 400 - axis.GetSeriesRect().Width() + c_slot * int(std::size(colors)), 200});
    CFont font;
    font.CreateFont(12, 0, 0, 0, FW_NORMAL, 0, 0, 0, DEFAULT_CHARSET, 0, 0, CLEARTYPE_QUALITY, FF_SWISS, "Arial");
    // Paints the columns and counts the pixels that have exactly the colour of one of them.
    const auto inkOf = [&](int column, std::vector<double> values) {
        Canvas canvas(400, 200);
        canvas.DC()->SelectObject(&font);
        canvas.DC()->SetBkMode(TRANSPARENT);
        chartlet::DrawColumns(canvas.DC(), axis, {"", 0, values}, [&](int index) { return colors[index]; });
        return canvas.CountOf(colors[column], {0, 0, 400, 200});
    };
    // The first values put a high column between two low ones, the second put three figures side
    // by side at almost the same height.
    for (const std::vector<double>& values : {std::vector<double>{1040, 1600, 1040}, {1600, 1590, 1610}}) {
        for (int column = 0; column < 3; ++column) {
            // NAN leaves a column out. The column painted alone gives the full count of its
            // pixels, and anything drawn over it by a neighbour would make the other count
            // smaller.
            std::vector<double> alone(3, NAN);
            alone[column] = values[column];
            EXPECT_EQ(inkOf(column, values), inkOf(column, alone)) << values[0] << " " << column;
        }
    }
}

TEST(MarketViews, TrendPointsStandAtTheirOwnMinutes) {
    const auto service = std::make_shared<Service>();
    CDrawMarketTrend view(service);
    view.OnDateChanged(nullptr, 20240105);
    service->callback->onHistoryTrendOfFluctuations(1, {},
                                                    {{At(20240105, 931), 5, 1, 2}, {At(20240105, 1130), 41, 1, 2}});
    // The second point has the minute of the first and replaces it, which turns the 1 into a 3.
    // The third is a minute older than the newest and is ignored, so 99 appears nowhere.
    for (const common::TrendOfFluctuations& point : {common::TrendOfFluctuations{At(20240105, 1302), 8, 1, 2},
                                                     {At(20240105, 1302), 8, 3, 2},
                                                     {At(20240105, 1301), 99, 0, 0}})
        service->callback->onRealTimeTrendOfFluctuations(1, {}, point);
    EXPECT_THAT(TipAtRightEdge(view), ElementsAre("13:02", "涨停:8", "跌停:3", "非一字涨停:2"));
    // With 09:30 at index 0, 09:31 is 1 and 11:30 is 120. Minutes without a record repeat the one
    // before: 119 still has the 5, and 121, after the midday break, has the 41.
    EXPECT_EQ(view.GetSeries()[0].GetValue(119), 5);
    EXPECT_EQ(view.GetSeries()[0].GetValue(121), 41);
    EXPECT_EQ(view.GetAxis().GetYLimit(), 50);

    // A live record of a later day opens that day, though the view was set to the 5th.
    service->callback->onRealTimeTrendOfFluctuations(1, {}, {At(20240108, 930), 2, 0, 0});
    EXPECT_THAT(TipAtRightEdge(view), ElementsAre("09:30", "涨停:2", "跌停:0", "非一字涨停:0"));
}

TEST(MarketViews, TheTrendsAxisIsDividedIntoWholeCounts) {
    const auto service = std::make_shared<Service>();
    CDrawMarketTrend view(service);
    view.OnDateChanged(nullptr, 20240105);
    for (const auto& [most, step] : {std::pair(7, 2), {20, 5}, {21, 6}, {37, 10}, {41, 10}}) {
        common::TrendOfFluctuations point{At(20240105, 931)};
        point.limitUpCount = most;
        service->callback->onHistoryTrendOfFluctuations(1, {}, {point});
        hand::Settle();
        // There is one step fewer than there are labels. For 41 the limit is 50 with six labels,
        // so 50 / 5 = 10.
        EXPECT_EQ(view.GetAxis().GetYLimit() / (view.GetAxis().GetYLabelCount() - 1), step) << most;
    }
}

TEST(MarketViews, ABreakIsShownAndTheDayIsAskedForAgain) {
    const auto service = std::make_shared<Service>();
    CDrawMarketTrend view(service);
    view.SetVisible(TRUE);
    view.GetRequestData(nullptr, nullptr, TRUE);
    view.OnDateChanged(nullptr, 20240105);
    const int asked = service->id;
    // Without trouble nothing new is asked for, or every call would start another request.
    view.KeepUp();
    EXPECT_EQ(service->id, asked);

    service->trouble = Service::Trouble::lineBroken;
    view.KeepUp();
    EXPECT_EQ(view.GetTroubleText(), "连接已断开");
    // One more number but still one open request: the broken one was cancelled and not left beside
    // the new one.
    EXPECT_EQ(std::pair(service->id, service->open), std::pair(asked + 1, 1));

    service->trouble = Service::Trouble::none;
    service->callback->onHistoryTrendOfFluctuations(service->id, {}, {{At(20240105, 931), 5, 1, 2}});
    hand::Settle();
    EXPECT_EQ(view.GetTroubleText(), "");
    EXPECT_EQ(view.GetSeries()[0].GetValue(1), 5);
}

TEST(MarketViews, StrengthFollowsItsLastDayAndRefusesAnEmptyRange) {
    const auto service = std::make_shared<Service>();
    SetClock(At(20240204, 1000));  // a month after the first day
    CDrawMarketAnalysis view(service);
    view.Create(nullptr);
    view.GetRequestData(nullptr, nullptr, TRUE);
    service->callback->onHistoryStrengthAnalysis(1, {}, {{At(20240104), 150, 1}, {At(20240105), 20, 2}});
    // The first record has the date of the last day and replaces its 20 by 21, the second adds a
    // day, and the third is older than the newest day and is dropped.
    for (const common::StrengthAnalysis& day :
         {common::StrengthAnalysis{At(20240105), 21, 2}, {At(20240108), 30, 3}, {At(20240105), 999, 0}})
        service->callback->onRealTimeStrengthAnalysis(1, {}, day);
    EXPECT_THAT(TipAtRightEdge(view), ElementsAre("2024-01-08", "3日涨停数:30", "3日跌停数:3"));
    EXPECT_THAT(view.GetSeries()[0].values, ElementsAre(150, 21, 30));

    // The range starts on this very day, so ending it here would leave nothing in it, and no
    // second request goes out.
    view.OnDateChanged(nullptr, 20240104);
    EXPECT_EQ(service->id, 1);
}

TEST(MarketViews, OnlyTheUserEndsTheStrengthBeforeToday) {
    const auto service = std::make_shared<Service>();
    SetClock(At(20240105, 800));
    CDrawMarketAnalysis view(service);
    view.Create(nullptr);
    // Hides the view and shows it again, which makes it ask anew, and returns the range it asked
    // for.
    const auto comeBack = [&] {
        for (const bool visible : {false, true})
            view.SetVisible(visible);
        view.GetRequestData(nullptr, nullptr, TRUE);
        return service->range;
    };
    comeBack();
    service->callback->onHistoryStrengthAnalysis(service->id, {}, {{At(20240103), 150, 1}, {At(20240104), 20, 2}});
    EXPECT_THAT(TipAtRightEdge(view), ElementsAre("2024-01-04", "3日涨停数:20", "3日跌停数:2"));
    // The history ended on the 4th, but that must not become the end of the range, which is still
    // today.
    EXPECT_EQ(comeBack(), std::pair(At(20231205), At(20240105)));
    view.OnDateChanged(nullptr, 20240103);
    // An end chosen by the user stays, and the start does not move with it.
    EXPECT_EQ(comeBack(), std::pair(At(20231205), At(20240103)));
    view.OnDateChanged(nullptr, 20240105);
    SetClock(At(20240108, 800));
    // Choosing today on the 5th let the end follow the clock again, so on the 8th both ends have
    // moved.
    EXPECT_EQ(comeBack(), std::pair(At(20231208), At(20240108)));
}

TEST(MarketViews, LeftOpenOverNightTheRangeOfTheStrengthMovesOnAsAWhole) {
    const auto service = std::make_shared<Service>();
    SetClock(At(20240104, 1000));
    CDrawMarketAnalysis view(service);
    view.Create(nullptr);
    view.SetVisible(TRUE);
    view.GetRequestData(nullptr, nullptr, TRUE);
    EXPECT_EQ(service->range, std::pair(At(20231204), At(20240104)));
    SetClock(At(20240105, 1000));
    view.KeepUp();
    // Start and end move by a day together, so the range stays one month long.
    EXPECT_EQ(service->range, std::pair(At(20231205), At(20240105)));
    common::ITradeCalendar::instance()->setHolidays({20240105});  // nobody had announced it
    view.KeepUp();
    // The calendar is shared, so the holiday is removed at once; the range to check is already
    // stored in the service. Its end has gone back to the 4th while the start stayed.
    common::ITradeCalendar::instance()->setHolidays({});
    EXPECT_EQ(service->range, std::pair(At(20231205), At(20240104)));
}
