/*
 * Feeds past trades, minutes and bars by hand into the windows that look back, and compares the
 * figures they show. The answers are sent under the number of the request they belong to, so the
 * tests can also check what was asked for and what is shown before the data come. Where the work
 * ends later, they wait for a text to change. The windows are the statistics of an interval, the
 * review of one day and the choice of a period, and some cases check the calculation underneath
 * directly.
 */
#include "charts/intraday/FenShiStatisticDlg.h"
#include "charts/intraday/HisTrendWindow.h"
#include "charts/intraday/MultiDayLineDlg.h"
#include "charts/intraday/TimeStatisticsWindow.h"
#include "charts/tests/MadeUpFormulas.h"
#include "charts/tests/SmallChartsFixture.h"
#include "outside/sharedon/TimeHelper.h"

namespace {

// The clock is written as hours, minutes and seconds in digits, so 95859 becomes
// 20240617095859000, with three digits for the milliseconds. The ull keeps the sum in 64 bits.
common::DealTick Deal(int clock, double price, double volume, int direction) {
    return {20240617 * china::DATE_UNIT + clock * 1000ull, 0, price, volume, 1, direction};
}

CString TextOf(CWnd* window, int id) {
    CString text;
    window->GetDlgItemText(id, text);
    return text;
}

TEST(BigNumbers, ReadWithUnitsAndCommas) {
    // Rounding may carry into the next unit: 99999960 is 9,999.996万 and reads 1亿. One less than
    // 1e11 still reads 1,000亿, though, and 千亿 begins at 1e11 itself.
    const std::pair<double, const char*> cases[] = {{0, "0"},         {1234.5, "1,234.50"},     {9999, "9,999"},
                                                    {99999, "10万"},  {99999999999, "1,000亿"}, {1e11, "1千亿"},
                                                    {99999960, "1亿"}};
    for (const auto& [value, text] : cases)
        EXPECT_EQ(FormatBigNumber(value), text);
}

TEST(IntervalDialog, AnalysesTheTradesOfItsMinutesWhenTheyCome) {
    const auto quotes = std::make_shared<CellQuotes>();
    CFenShiStatisticDlg dialog(Stock("600000", "浦东银行"), CTime(2024, 6, 17, 10, 0, 0), CTime(2024, 6, 17, 10, 5, 0),
                               {.open = 10, .high = 10, .low = 10, .volume = 160000}, nullptr, quotes);
    ASSERT_TRUE(dialog.Create(CFenShiStatisticDlg::IDD));
    // The minute of 10:00 begins at 9:59:00, so the first and last deals, each one second outside,
    // do not count and five remain. Volumes are shown in hundreds: 500, 499 and 600 give the outer
    // 1,599, in which the deal of direction 2 counts in full.
    std::vector deals{Deal(95859, 10000, 70000, 0), Deal(95900, 10000, 50000, 0), Deal(100100, 10010, 49900, 0),
                      Deal(100200, 9990, 3e9, 1),   Deal(100300, 9990, 3e9, 1),   Deal(100500, 10000, 60000, 2),
                      Deal(100501, 10000, 70000, 1)};
    // The figures are on one of several child windows, so the page is found by a control that it
    // must contain.
    CWnd* page = dialog.GetWindow(GW_CHILD);
    while (page && !page->GetDlgItem(CStatisticDataDlg::c_dealsId))
        page = page->GetWindow(GW_HWNDNEXT);
    ASSERT_TRUE(page);
    EXPECT_EQ(TextOf(page, CStatisticDataDlg::c_outerId), "-");
    quotes->minutes.at(quotes->lastId)->onHistoryDealTick(quotes->lastId, {}, deals);
    ASSERT_TRUE(hand::WaitUntil([&] { return TextOf(page, CStatisticDataDlg::c_dealsId) == "5个"; }, 20000));
    // The limit is 500 at first: the deal of 500 is large and the one of 499 is not. The deal of
    // 600 has direction 2 and counts as neither a large buy nor a large sell.
    EXPECT_EQ(TextOf(page, CStatisticDataDlg::c_largeBuysId), "500[1个]");
    EXPECT_EQ(TextOf(page, CStatisticDataDlg::c_largeSellsId), "6,000万[2个]");
    EXPECT_EQ(TextOf(page, CStatisticDataDlg::c_outerId), "1,599");
    EXPECT_EQ(TextOf(page, CStatisticDataDlg::c_volumeId), "1,600");
    EXPECT_EQ(TextOf(page, CStatisticDataDlg::c_highId), "10.01") << "no minute ended there";
    EXPECT_EQ(TextOf(page, CStatisticDataDlg::c_lowId), "9.99");
    EXPECT_EQ(TextOf(page, CStatisticDataDlg::c_amplitudeId), "0.20%");

    // With the limit at 499 the second buy is large too, which gives 500 + 499 = 999 in two deals,
    // without asking for the trades again.
    dialog.SetDlgItemInt(CFenShiStatisticDlg::c_thresholdId, 499);
    dialog.SendMessage(WM_COMMAND, CFenShiStatisticDlg::c_applyId);
    EXPECT_EQ(TextOf(page, CStatisticDataDlg::c_largeBuysId), "999[2个]");
    dialog.DestroyWindow();
}

TEST(DayReview, ShowsFiguresOnlyOfItsOwnDay) {
    const auto quotes = std::make_shared<CellQuotes>();
    CHisTrendWindow window([](bool) {}, quotes);
    ASSERT_TRUE(window.Create(CHisTrendWindow::IDD));
    const auto value = [&](int row) { return CString(window.UpdateTable().GetRows().at(row).value).Trim(); };
    const common::CodeProperty stock = Stock("600000", "浦东银行");
    window.SetDate(stock, 20240614);
    // The same day once more must not ask again: the first call made two requests, 1 for the
    // minutes and 2 for the bars.
    window.SetDate(stock, 20240614);
    ASSERT_EQ(quotes->lastId, 2);
    EXPECT_EQ(quotes->days.at(1), 20240614);
    quotes->Answer(2, {Bar(20240614, 10100, 10600, 9900, 10500)});
    // The bars alone are not enough; the figures stay empty until the minutes are there too.
    EXPECT_EQ(value(3), "");
    quotes->Send(1, MinutesAt(20240614, 241, 10500, 10000));
    ASSERT_TRUE(hand::WaitUntil([&] { return value(3) == "10.50"; }, 20000));
    // Both ratios refer to the previous close of 10000 that came with the minutes: 10500 is 5%
    // above it, and the span from 9900 to 10600 is 7% of it.
    EXPECT_EQ(value(9), "5.00%");
    EXPECT_EQ(value(10), "7.00%");
    // It has stood open over several nights: the newest bars are no longer its own.
    quotes->Answer(2, {Bar(20240618, 10100, 10600, 9900, 10400), Bar(20240619, 10100, 10600, 9900, 10300)});
    // The new bars do not contain the 14th, so the window has to ask a third time and may not show
    // the figures of another day.
    ASSERT_TRUE(hand::WaitUntil([&] { return quotes->klines.contains(3); }, 5000));
    quotes->Answer(3, {Bar(20240613, 10100, 10600, 9900, 10000), Bar(20240614, 10100, 10600, 9900, 10550)});
    EXPECT_TRUE(hand::WaitUntil([&] { return value(3) == "10.55"; }, 5000));
    window.SetDate(stock, 20240613);
    // The figures of the 14th have to go at once, before anything has arrived for the 13th.
    EXPECT_EQ(value(3), "");
}

TEST(DayReviewTable, ShowsNoFigureThatNobodyTells) {
    common::CodeProperty security = Stock("000001", "上证指数");
    common::KlineBar bar = Bar(20240614, 10100, 10600, 9900, 10500);
    // The amount divided by the volume is 2000 / 100 = 20.00. That is shown as the average for the
    // stock and not for the index or the bond.
    bar.volume = 100, bar.amount = 2000;
    const std::tuple<int, const char*, const char*> cases[] = {{common::TYPE_STOCK, "600000", "20.00"},
                                                               {common::TYPE_INDEX, "000001", "-"},
                                                               {common::TYPE_BOND, "204001", "-"}};
    for (const auto& [type, code, average] : cases) {
        security.code = {type, common::MARKET_SH, code};
        CDrawHisTrendRTable table;
        table.SetDayData(security, &bar, 10000, 20240614);
        EXPECT_EQ(CString(table.GetRows().at(7).value).Trim(), average);
        EXPECT_EQ(table.GetRows().at(11).value, " -") << "turnover";
    }
}

TEST(DayReview, OfANewSecurityShowsAllButItsChange) {
    // The clock is set to the 17th, so the 14th is a past day and the stock's present previous
    // close does not belong to it.
    TimeHelper::initServerTime(TimeHelper::getMillisecondTime(20240617100000000));
    const auto quotes = std::make_shared<CellQuotes>();
    CHisTrendWindow window([](bool) {}, quotes);
    ASSERT_TRUE(window.Create(CHisTrendWindow::IDD));
    const auto value = [&](int row) { return CString(window.UpdateTable().GetRows().at(row).value).Trim(); };
    common::CodeProperty stock = Stock("688999", "新股");
    stock.preClose = 12000;  // of today, when the day is looked at
    window.SetDate(stock, 20240614);
    quotes->Answer(2, {Bar(20240614, 10100, 10600, 9900, 10500)});
    quotes->Send(1, MinutesAt(20240614, 241, 10500, 0));
    ASSERT_TRUE(hand::WaitUntil([&] { return value(3) == "10.50"; }, 20000));
    // Nobody tells the close before the 14th: the minutes bring 0 and there is no earlier bar.
    // Taking today's 12.00 would show a fall of 12.5%, so the rows that need it have a dash.
    for (const auto& [row, text] : {std::pair(1, "10.10"), {2, "10.60"}, {5, "1"}, {8, "-"}, {9, "-"}, {10, "-"}})
        EXPECT_EQ(value(row), text) << row;
}

using IntervalOfBars = KLineDiagram;

// A date control sends no notice when a program sets its value, so the notice that a user's choice
// would cause is sent by hand.
void PickDay(CWnd& window, int id, WORD year, WORD month, WORD day) {
    SYSTEMTIME time{.wYear = year, .wMonth = month, .wDay = day};
    CWnd* picker = window.GetDlgItem(id);
    picker->SendMessage(DTM_SETSYSTEMTIME, GDT_VALID, reinterpret_cast<LPARAM>(&time));
    NMHDR changed{picker->m_hWnd, static_cast<UINT_PTR>(id), DTN_DATETIMECHANGE};
    window.SendMessage(WM_NOTIFY, id, reinterpret_cast<LPARAM>(&changed));
}

TEST_F(IntervalOfBars, APickedDayThatIsNotLoadedYetWaitsForItsBars) {
    using Window = CTimeStatisticsWindow;
    const CKLineData::Bars all = WanderingBars(900);
    HostWindow host({900, 600});
    host.Show(diagram);
    // The chart gets just as many of the newest bars as it asked for, which leaves the earlier
    // ones out for the picked day to need.
    quotes->Answer(quotes->lastId, {all.end() - quotes->klines.at(quotes->lastId).count, all.end()});
    Settle();
    diagram->ShowStatisticsOf(Visible().first, Visible().second - 1);
    CWnd* window = CWnd::FromHandle(FindWindow(nullptr, "时段统计"));
    ASSERT_TRUE(window);
    PickDay(*window, Window::c_startId, 2019, 1, 9);
    EXPECT_EQ(TextOf(window, Window::c_changeRatioId), "") << "of a shorter interval";
    quotes->Answer(quotes->lastId, all);
    Settle();
    // The first bar on or after the picked day. From there to the newest bar is the number the
    // window must show once the earlier bars are in.
    const auto first = std::ranges::lower_bound(all, 20190109000000000, {}, &common::KlineBar::time);
    CString count;
    count.Format("共%d组数据", static_cast<int>(all.end() - first));
    EXPECT_EQ(TextOf(window, Window::c_countId), count);
    diagram->SetRegionNode(nullptr);
}

TEST_F(IntervalOfBars, MinutesFromBeforeALongSuspensionAreThereAtOnceAndAgain) {
    using Window = CTimeStatisticsWindow;
    HostWindow host({900, 600});
    host.Show(diagram);
    diagram->ChangePeriod(PERIOD_MINUTE1, TRUE);
    const int asked = quotes->lastId;
    // The bars are days apart although the chart shows minutes, which makes gaps like those of a
    // suspension.
    quotes->Answer(asked, WanderingBars(21));
    Settle();
    diagram->ShowStatisticsOf(0, 20);
    CWnd* window = CWnd::FromHandle(FindWindow(nullptr, "时段统计"));
    ASSERT_TRUE(window);
    PickDay(*window, Window::c_endId, 2019, 1, 9);
    EXPECT_EQ(TextOf(window, Window::c_countId), "共5组数据");
    PickDay(*window, Window::c_startId, 2019, 1, 8);
    EXPECT_EQ(TextOf(window, Window::c_countId), "共2组数据");
    // From the 3rd to the 9th there are five weekdays with a bar, and from the 8th there were two.
    // The counts are right without an answer in between, and no new request is made.
    PickDay(*window, Window::c_startId, 2019, 1, 3);
    EXPECT_EQ(TextOf(window, Window::c_countId), "共5组数据");
    EXPECT_EQ(quotes->lastId, asked);
    diagram->SetRegionNode(nullptr);
}

TEST_F(IntervalOfBars, DatesOnAChartOfMinutesMeanWholeDays) {
    using Window = CTimeStatisticsWindow;
    HostWindow host({900, 600});
    host.Show(diagram);
    diagram->ChangePeriod(PERIOD_MINUTE60, TRUE);
    CKLineData::Bars bars;
    for (const uint64_t date : {20240617, 20240618, 20240619}) {
        for (const uint64_t clock : {1030, 1130, 1400, 1500})
            bars.push_back({date * china::DATE_UNIT + clock * 100000, 1, 1, 1, 1, 1, 1, 0});
    }
    const int asked = quotes->lastId;
    quotes->Answer(asked, bars);
    Settle();
    // The interval begins and ends within a day, at 11:30 on the 17th and 11:30 on the 19th. A
    // picked date has to widen both ends to whole days.
    diagram->ShowStatisticsOf(1, 9);
    CWnd* window = CWnd::FromHandle(FindWindow(nullptr, "时段统计"));
    ASSERT_TRUE(window);
    // With four bars a day, the end moved to the 18th gives two days and 8 bars, the start moved
    // to the 18th gives 4, the end back on the 19th gives 8, and the start back on the 17th gives
    // 12.
    const struct {
        int field, key;
        const char* count;
    } steps[] = {{Window::c_endId, VK_DOWN, "共8组数据"},
                 {Window::c_startId, VK_UP, "共4组数据"},
                 {Window::c_endId, VK_UP, "共8组数据"},
                 {Window::c_startId, VK_DOWN, "共12组数据"}};
    for (const auto& [field, key, count] : steps) {
        window->GetDlgItem(field)->SetFocus();
        for (const int pressed : {VK_RIGHT, VK_RIGHT, key})  // to the day of the month
            hand::Key(pressed);
        EXPECT_EQ(TextOf(window, Window::c_countId), count);
    }
    EXPECT_EQ(quotes->lastId, asked) << "all bars are there";
    diagram->SetRegionNode(nullptr);
}

// The bars begin on Wednesday, 2 January 2019.
TEST_F(IntervalOfBars, APickedWeekendLeavesOutTheMondayAfterIt) {
    using Window = CTimeStatisticsWindow;
    Answer(30);
    Window window(*diagram);
    ASSERT_TRUE(window.Create(Window::IDD));
    window.SetTimeRange(diagram->GetTimeByIndex(0), diagram->GetTimeByIndex(20));
    PickDay(window, Window::c_endId, 2019, 1, 13);
    PickDay(window, Window::c_startId, 2019, 1, 5);
    // The 5th and the 13th are days of a weekend, so the bars from Monday the 7th to Friday the
    // 11th remain. Taking the next bar after the picked end would add the 14th.
    EXPECT_EQ(TextOf(&window, Window::c_countId), "共5组数据");
    EXPECT_EQ(diagram->GetSelectedInterval(), std::pair(2, 6));
    // From the 12th to the 13th there is no bar at all, and the window says so instead of falling
    // back on a neighbour.
    PickDay(window, Window::c_startId, 2019, 1, 12);
    EXPECT_EQ(TextOf(&window, Window::c_countId), "没有数据");
}

// What is paid for a piece is always the same.
TEST_F(IntervalOfBars, TheAverageOfARateLiesAmongItsBars) {
    common::CodeProperty repo = Stock("131810", "R-001", common::TYPE_BOND);
    repo.code.market = common::MARKET_SZ;
    Show(repo);
    CKLineData::Bars bars{Bar(20240105, 1800, 1900, 1700, 1800, 300), Bar(20240108, 1800, 2000, 1800, 2000, 100)};
    for (common::KlineBar& bar : bars)
        bar.amount = 100. * bar.volume;
    quotes->Answer(quotes->lastId, bars);
    Settle();
    IntervalStatistics values;
    ASSERT_TRUE(diagram->CalcIntervalStatistics(0, 1, values));
    EXPECT_DOUBLE_EQ(values.average, 1.85);
    EXPECT_DOUBLE_EQ(values.meanOfBars, 1.9);

    diagram->FollowChartKind(CHART_FENSHI);
    const uint64_t open = 20240108093000000;
    // The same rates and volumes as two minutes of one day, 100000 being one minute in the digits
    // of the time. The average has to come out the same there.
    diagram->GetFenshiData()->UpdataTreadEx(
        {{open, 1800, 300, 1800, 30000, 0, 1800}, {open + 100000, 2000, 100, 1850, 10000, 0, 1800}}, 0);
    ASSERT_TRUE(diagram->CalcIntervalStatistics(0, 1, values));
    EXPECT_DOUBLE_EQ(values.average, 1.85);
}

TEST_F(IntervalOfBars, AChangeThatRoundsToZeroHasNoSign) {
    // The fall is 10 in 400000, or 0.0025%, which rounds to zero. Printing the rounded number as
    // it is would leave a minus before it.
    quotes->Answer(quotes->lastId,
                   {Bar(20240614, 400000, 400000, 400000, 400000), Bar(20240617, 400000, 400000, 399990, 399990)});
    Settle();
    CTimeStatisticsWindow window(*diagram);
    ASSERT_TRUE(window.Create(CTimeStatisticsWindow::IDD));
    IntervalStatistics values;
    ASSERT_TRUE(diagram->CalcIntervalStatistics(1, 1, values));
    window.FillValues(values);
    EXPECT_EQ(TextOf(&window, CTimeStatisticsWindow::c_changeRatioId), "0.00%");
}

TEST_F(IntervalOfBars, APriceThatIsAdjustedBelowZeroChangesAsWell) {
    quotes->Answer(quotes->lastId, {Bar(20240614, -500, -500, -500, -500), Bar(20240617, 700, 700, 700, 700)});
    Settle();
    IntervalStatistics values;
    // The interval is one bar, so its change is measured from the close before it: from -0.5 to
    // 0.7 is 1.2. A ratio to a negative price would mean nothing, so it stays 0.
    ASSERT_TRUE(diagram->CalcIntervalStatistics(1, 1, values));
    EXPECT_DOUBLE_EQ(values.change, 1.2);
    EXPECT_EQ(values.changeRatio, 0);
}

TEST(CustomPeriodDialog, StoresOnlyWhatIsInRange) {
    struct Host : ChartHost {
        IQxKLineTab* GetKLineTab() override { return &tabs; }
        MadeUpTabs tabs;
    } host;
    CMultiDayLineDlg dialog(host, {CustomPeriod::minutes, 2});
    // DoModal does not return while the dialog is open, so the typing is arranged beforehand. The
    // empty text and 241 must leave both the dialog open and the old 2 in place, or the 7 after
    // them could not be entered.
    hand::Meanwhile([&] {
        for (const char* typed : {"", "241", "7"}) {
            dialog.SetDlgItemText(CMultiDayLineDlg::c_countId, typed);
            dialog.SendMessage(WM_COMMAND, IDOK);
            EXPECT_EQ(dialog.m_period.count, typed[0] == '7' ? 7 : 2);
            EXPECT_TRUE(typed[0] == '7' || FindWindow(TOOLTIPS_CLASS, nullptr)) << "it says why";
        }
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    hand::Settle();
    // The accepted period has to reach the host's tabs as well, not just the dialog's own field.
    EXPECT_EQ(std::pair(host.tabs.period.unit, host.tabs.period.count), std::pair(int(CustomPeriod::minutes), 7));
}

}  // namespace
