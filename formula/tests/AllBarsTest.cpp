// Figures that begin with the first bar of all do not depend on how much of the past a chart holds.
#include <gmock/gmock.h>

#include <cmath>
#include <set>

#include "formula/compiler/FunctionTable.h"
#include "formula/engine/KeptBars.h"
#include "formula/engine/LookBack.h"
#include "formula/library/FormulaIndexFile.h"
#include "formula/model/FormulaText.h"
#include "formula/tests/FormulaFixture.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/TimeHelper.h"
#include "platform/system/WaitedWork.h"
#include "platform/testing/TemporaryInstallation.h"

namespace {

// Makes daily bars from 4 January 2010 on, one for each calendar day, weekends too, so a bar's
// number follows from its date: 1 January 2014 is bar 1458. The volumes run from 1000 to 1899 and
// repeat after 900 bars, since 7919 and 900 share no factor; V=1000 thus holds at bars 0, 900 and
// 1800.
std::vector<common::KlineBar> Days(int count) {
    std::vector<common::KlineBar> bars;
    long day = china::DaysFromDate(20100104);
    for (int i = 0; i < count; ++i) {
        // The open is the close of the bar before, which is still the last one here because the
        // new bar is pushed afterwards. The first bar has none before it and opens at 10.
        const double close = 10 + 3 * std::sin(i * 0.05) + std::cos(i * 1.3), open = i ? bars.back().close : 10;
        bars.push_back(Bar(china::DateFromDays(day++), open, std::max(open, close) + 0.1, std::min(open, close) - 0.1,
                           close, 1000 + i * 7919 % 900));
    }
    return bars;
}

// Makes 30 points for each date, 9:30 to 9:59. Up to there 930 + minute is a valid time without a
// carry into the next hour.
std::vector<common::KlineBar> Minutes(std::initializer_list<long> dates) {
    std::vector<common::KlineBar> points;
    for (const long date : dates) {
        for (int minute = 0; minute < 30; ++minute) {
            points.push_back(Bar(date, 1, 1, 1, 1, 100));
            points.back().time += (930 + minute) * 100000ull;
        }
    }
    return points;
}

// Stands in for the quote service. Each feed refers to the server itself, so when a test changes
// bars, the next request sees the change. Afterwards the test reads from sent and term how much
// was fetched and for which period.
struct Server : IQuoteDataProvider {
    struct Feed : IBarFeed {
        explicit Feed(Server& server) : server(server) {}
        // Sends what the server has from request.begin on, or without a begin the newest count
        // bars, fewer when there are not as many. Code and end of the request play no part. The
        // search needs the bars in order of time.
        std::vector<common::KlineBar> GetBars(const common::KlineRequest& request) override {
            server.term = request.period;
            const auto begin = request.begin
                                   ? std::ranges::lower_bound(server.bars, request.begin, {}, &common::KlineBar::time)
                                   : server.bars.end() - std::min<int64_t>(request.count, server.bars.size());
            const std::vector<common::KlineBar> sent(begin, server.bars.end());
            server.sent += sent.size();
            // A slow feed repeats its first answer that was not empty, whatever the server has got
            // since. As long as it holds nothing, it takes what the server has now.
            if (!server.isSlow || held.empty())
                held = sent;
            return held;
        }
        Server& server;
        std::vector<common::KlineBar> held;
    };
    bool GetFinanceData(const common::CodeID&, common::FinanceData* data) override {
        data->float_shares_A = 300000;
        return true;
    }
    double GetDynaValue(const common::CodeProperty&, int) override { return 0; }
    std::unique_ptr<IBarFeed> CreateBarFeed() override { return std::make_unique<Feed>(*this); }

    std::vector<common::KlineBar> bars;
    // Bars sent by the feeds together, also when a slow feed then returns its older ones instead.
    // Tests set it to 0 before the step they measure.
    size_t sent = 0;
    bool isSlow = false;  // who has bars waits long for newer ones
    common::TermInfo term;
};

class AllBars : public FormulaFixture {
protected:
    // Members are made before this body runs, so server exists already; the services and the tests
    // share the one object.
    AllBars() {
        m_services.quotes = server;
        m_code.code = {common::TYPE_STOCK, common::MARKET_SH, "600000"};
    }
    // A copy: changes that a test makes to the server's bars later do not reach a chart that has
    // these. count must not exceed the number of bars there are.
    std::vector<common::KlineBar> Newest(int count) const { return {server->bars.end() - count, server->bars.end()}; }
    // The figure of the newest bar, or NONE when the calculation gave no values.
    double Last(const CString& source, const std::vector<common::KlineBar>& bars, short period = PERIOD_DAY) {
        const CCalcSeries values = Calc(source, bars, period);
        EXPECT_EQ(values.Count(), static_cast<int>(bars.size())) << source;
        return values.Count() ? values[values.Count() - 1] : NONE;
    }

    const std::shared_ptr<Server> server = std::make_shared<Server>();
};

TEST_F(AllBars, FiguresAreTheSameHoweverFarAChartReachesBack) {
    server->bars = Days(2000);
    // Some of these sum from the first bar by a length of 0, once by way of a variable (N:=0).
    // Others have a length, such as 500, that goes beyond the shorter chart of 400 bars.
    for (const char* source :
         {"SUM(IF(C>REF(C,1),V,-V),0)", "100*MULAR(IF(V<REF(V,1),C/REF(C,1),1),0)", "TOTALBARSCOUNT", "BARSCOUNT(C)",
          "N:=0;SUM(V,N)", "HHV(H,0)", "BARSLAST(V=1000)", "MA(C,500)", "EMA(C,250)", "DMA(C,V/1000000)", "MA(C,5)",
          "WINNER(C)", "PWINNER(C,3)", "LWINNER(C,500)"}) {
        const double whole = Last(source, server->bars);
        // Without this check, NONE on both sides would pass for agreement below.
        EXPECT_NE(whole, NONE) << source;
        for (const int held : {400, 900})
            EXPECT_NEAR(Last(source, Newest(held)), whole, 1e-7 * std::abs(whole)) << source << " of " << held;
    }
    // The sum from the first bar stands in OTHER, so the need for older bars has to be found
    // through the reference.
    Define("OTHER", "A:SUM(V,0)");
    EXPECT_EQ(Last("\"OTHER.A\"", Newest(400)), Last("SUM(V,0)", server->bars)) << "by way of another formula";
}

// What a chart shows stands behind at least 250 other bars.
TEST_F(AllBars, EveryFunctionGivesTheSameWhereverAChartBegins) {
    // Bar 0 of the held chart is bar 1600 of the whole, 23 May 2014. DATE=1140101 is 1 January
    // 2014, bar 1458, so what hangs on it began 142 bars before the chart. DATE=1150319 is bar
    // 1900, number 300 of the chart, and lies in the part that is compared.
    server->bars = Days(2000);
    // The list is split at blanks, so a call must not contain one; TESTSKIP shows how a second
    // statement follows after a semicolon.
    constexpr char c_calls[] =
        "BACKSET(V<1020,3) BARSCOUNT(V<1020) BARSTATUS BARSSINCE(V<1020) BARSSINCEN(V<1002,600) "
        "BARSLAST(V=1000) BARSLASTCOUNT(V=1000) BARSNEXT(V<1020) CURRBARSCOUNT COUNT(V<1020,400) CONST(C) "
        "DMA(C,0.02) EMA(C,200) HHV(V,400) HHVBARS(V,400) HOD(V,400) ISLASTBAR LLV(V,400) LLVBARS(V,400) "
        "LOD(V,400) LOWRANGE(V) MA(C,400) MEMA(C,100) EXPMEMA(C,200) MULAR(V/1400,400) REFDATE(C,1100204) "
        "REFV(C,400) REFXV(C,3) REFX(C,3) REF(C,400) REFCR(C,2,'YEAR') SMA(C,100,1) SUMBARS(V,600000) "
        "SUM(V,400) FILTERX(V<1100,60) FILTER(V<1100,60) FINDHIGHBARS(V,300,100,1) FINDHIGH(V,300,100,1) "
        "FINDLOWBARS(V,300,100,1) FINDLOW(V,300,100,1) TFILT(C,20141101,0,20150301,0) "
        "TFILTER((DATE=1140101)+(DATE=1150319),0,0) TMA(C,0.99,0.01) TOPRANGE(V) TOTALBARSCOUNT WMA(C,400) "
        "XMA(C,600) CROSS(C,MA(C,5)) LONGCROSS(V,1001,400) UPNDAY(C,2) UPNDAY(BARSCOUNT(C),400) "
        "DOWNNDAY(CURRBARSCOUNT,400) NDAY(V,1001,400) EXIST(V=1000,400) EVERY(V>1001,400) LAST(V>0,400,2) "
        "LAST(DATE<>1140101,0,0) TESTSKIP(DATE<>1140101);C AVEDEV(C,400) DEVSQ(C,400) FORCAST(C,400) "
        "SLOPE(C,400) STD(C,400) STDP(C,400) VAR(C,400) VARP(C,400) COVAR(C,V,400) COST(50) PEAK(3,30,3) "
        "PEAKBARS(3,30,3) SAR(10,2,20) SAR(60,2,20) SARTDX(200,2,20) SARTURN(60,2,20) TROUGH(3,30,3) "
        "TROUGHBARS(3,30,3) ZIG(3,50) WINNER(C) LWINNER(C,400) PWINNER(C,3) DRAWICON(V<1100,C,1) "
        "DRAWKLINE(H,O,L,C) DRAWLINE((DATE=1140101)+(DATE>1150319),L,(DATE=1140101)+(DATE>1150319),L,0) "
        "DRAWTEXT(V<1100,C,'A') POLYLINE(V<1100,C) DRAWGBK(V<1100,COLORRED) DRAWGBKLAST(V>0,COLORRED) "
        "STICKLINE(V<1100,O,C,1,0) SETMAINKCOLOR(V=0,COLORRED,(DATE=1140101)+(DATE=1150319),COLORBLUE)";
    std::set<std::string> tried;
    for (const CString& call : SplitString(c_calls, " ")) {
        // Without a parenthesis find gives npos, and substr keeps the whole word, as for
        // TOTALBARSCOUNT.
        tried.insert(call.Str().substr(0, call.Str().find('(')));
        const CCalcSeries whole = Calc(call, server->bars), held = Calc(call, Newest(400));
        ASSERT_EQ(held.Count(), 400) << call;
        int others = 0;
        // Bar 250 of the chart is set against bar 1850 of the whole, and so on to the newest. A
        // difference of 0.2 percent passes, or of 0.002 for figures below 1, since exponential
        // averages keep a faint trace of where they began.
        for (int i = 250; i < 400; ++i)
            others += std::abs(held[i] - whole[i + 1600]) > 0.002 * std::max(1.0, std::abs(held[i]));
        EXPECT_EQ(others, 0) << call;
    }
    constexpr DWORD c_ofServers =
        CATEGORY_DYNAMIC | CATEGORY_MONEY_FLOW | CATEGORY_VALUATION | CATEGORY_PROFIT_RATIO | CATEGORY_MARKET_INDEX;
    // Runs until GetAt gives null. A series or drawing function outside the server categories must
    // be among the calls above, so whoever adds one to the table has to add a call too, or this
    // fails with its name.
    for (int i = 0; const CFunctionDef* function = CFunctionTable::Get().GetAt(i); ++i) {
        const bool isOfBars = function->HasCategory(CATEGORY_SERIES | CATEGORY_DRAWING);
        EXPECT_TRUE(!isOfBars || function->HasCategory(c_ofServers) || tried.contains(function->name))
            << function->name;
    }
}

TEST_F(AllBars, BarsThatHaveComeSinceCountToo) {
    server->bars = Days(1000);
    const std::vector<common::KlineBar> held = Newest(400);
    // The server now lacks the chart's last 10 bars. Its 600 bars before the chart and the chart's
    // 400 make 1000; the server's alone would be 990, and both added without regard to time 1390.
    server->bars.resize(990);
    EXPECT_EQ(Last("TOTALBARSCOUNT", held), 1000);
}

// Both formulas sum from the first bar and have to share one reading of 1000 bars; a reading for
// each would send 2000.
TEST_F(AllBars, APushReadsThemOnceForAllFormulas) {
    server->bars = Days(1000);
    Define("TEST", "SUM(V,0)");
    Define("OTHER", "SUM(C,0)");
    CFormulaCalc& calc = Calculator(Newest(400));
    for (const char* name : {"TEST", "OTHER"})
        calc.AddIndex(name, INDEX_TECHNICAL, {});
    for (int push = 0; push < 2; ++push) {
        // Set back at each push, so the check at the end speaks of the second one, when the
        // calculator has already worked once.
        server->sent = 0;
        calc.SetRequest(m_code, PERIOD_DAY, Newest(400), 0);
        for (const char* name : {"TEST", "OTHER"}) {
            calc.AsksServers(name, INDEX_TECHNICAL);
            EXPECT_EQ(calc.Calc(name, INDEX_TECHNICAL), 1) << name;
        }
    }
    EXPECT_EQ(server->sent, server->bars.size());
}

TEST_F(AllBars, WhoComesBackFetchesOnlyWhatIsNew) {
    server->bars = Days(1000);
    // What is kept lies in the services and outlives the calculator, which is made anew in each
    // round.
    m_services.quotes = std::make_shared<CKeptBars>(server);
    Define("TEST", "X:SUM(C,0)");
    const auto round = [&] {
        CFormulaCalc calc(nullptr, m_services);
        calc.AddIndex("TEST", INDEX_TECHNICAL, {});
        calc.SetCodeInfo(m_code, PERIOD_DAY, 1);
        common::KlineRequest request;
        request.code = m_code.code;
        request.end = TimeHelper::getServerDateTime();
        request.count = 500;
        server->sent = 0;
        CCalcSeries values;
        const bool isDone = calc.PrepareData(request) && calc.Calc("TEST", INDEX_TECHNICAL);
        // A round must succeed exactly when the server has bars. With none left it has to fail,
        // even though older ones were kept.
        EXPECT_EQ(isDone && calc.GetLineData("TEST", "X", &values), !server->bars.empty());
        return values.Count() ? values[values.Count() - 1] : NONE;
    };
    const auto expected = [&] {
        double sum = 0;
        // The calculation sees prices divided by priceUnit, so the expected sum is divided
        // likewise.
        for (const common::KlineBar& bar : server->bars)
            sum += bar.close / m_code.priceUnit;
        return sum;
    };
    EXPECT_NEAR(round(), expected(), 1e-3);
    EXPECT_GE(server->sent, 1000u);
    // The newest bar was still changing when it was fetched: its close moves, and one more day
    // follows. Fewer than 20 bars may be sent for this, against at least 1000 in the first round.
    server->bars.back().close += 1;
    server->bars.push_back(server->bars.back());
    server->bars.back().time += china::DATE_UNIT;
    EXPECT_NEAR(round(), expected(), 1e-3);
    EXPECT_LT(server->sent, 20u);
    // Here the older closes change as well. Kept bars no longer agree with the server's, and
    // adding new ones to them would give a wrong sum.
    for (common::KlineBar& bar : server->bars)
        bar.close *= 0.9;
    EXPECT_NEAR(round(), expected(), 1e-3) << "after a dividend";
    server->bars.clear();
    EXPECT_EQ(round(), NONE) << "no figure of old bars alone";
}

// Of minutes there are very many: the first one is that of a day, and stays for that day.
TEST_F(AllBars, MinutesBeginWithADay) {
    long day = china::DaysFromDate(20240102);
    std::vector<common::KlineBar> all;
    for (int i = 0; i < 70; ++i) {
        // Minute 61 gets 900 + 100 + 1 = 1001, one minute past ten.
        for (int minute = 0; minute < 240; ++minute) {
            all.push_back(Bar(china::DateFromDays(day + i), 1, 1, 1, 1));
            all.back().time += (900 + minute / 60 * 100 + minute % 60) * 100000ull;
        }
    }
    // Gives the index of the first bar that is counted: the server has this many bars,
    // TOTALBARSCOUNT says how many are reckoned with, and the difference was left out at the
    // beginning.
    const auto firstDay = [&](int bars) {
        server->bars.assign(all.begin(), all.begin() + bars);
        return bars - Last("TOTALBARSCOUNT", Newest(300), PERIOD_MINUTE1);
    };
    // 15601 bars, the last being the first minute of the 66th day. The index has to be a multiple
    // of 240, the start of a day. It stays the same at that day's minute 130 and at its last, and
    // moves on with the first minute of the 67th day.
    const double morning = firstDay(65 * 240 + 1);
    EXPECT_EQ(std::fmod(morning, 240), 0);
    EXPECT_EQ(firstDay(65 * 240 + 130), morning);
    EXPECT_EQ(firstDay(66 * 240), morning);
    EXPECT_GT(firstDay(66 * 240 + 1), morning);
}

TEST_F(AllBars, AChartThatWasPagedFarBackHasTheSameFiguresAndMore) {
    // 110 days of 240 minutes are 26400 bars, so the longest chart of 22000 begins at bar 4400 and
    // still has older ones before it. The open is a slow wave of about 5027 bars; the other prices
    // follow a quicker one with a ripple.
    for (int i = 0; i < 110 * 240; ++i) {
        const double close = 10 + std::sin(i * 0.01) + 0.1 * std::cos(i * 1.3), slow = 10 + std::sin(i * 0.00125);
        server->bars.push_back(Bar(china::DateFromDays(china::DaysFromDate(20240102) + i / 240), slow, close, close,
                                   close, 100 + i * 7919 % 900));
        server->bars.back().time += (900 + i % 240 / 60 * 100 + i % 60) * 100000ull;
    }
    for (const char* source : {"FILTER(V<300,9)", "REFCR(C,1,'DAY')", "ZIG(3,5)", "TOTALBARSCOUNT",
                               "SUM(V,0);MA(C,300)", "PEAK(0,5,1)", "TROUGH(0,5,1)"}) {
        const CCalcSeries shortest = Calc(source, Newest(400), PERIOD_MINUTE1);
        const CCalcSeries middle = Calc(source, Newest(13000), PERIOD_MINUTE1);
        const CCalcSeries longest = Calc(source, Newest(22000), PERIOD_MINUTE1);
        int others = 0, missing = 0;
        // The three charts end at the same bar and are therefore compared from the end backwards,
        // without any tolerance. The test for 400 must come first, or shortest would be read
        // before its beginning.
        for (int i = 1; i <= 13000; ++i) {
            others += i <= 400 && shortest[400 - i] != longest[22000 - i];
            others += middle[13000 - i] != longest[22000 - i];
        }
        // For the 9000 bars before the middle chart there is no second figure to compare with;
        // that they have one at all is what is asked of them.
        for (int i = 0; i < 22000; ++i)
            missing += longest[i] == NONE;
        EXPECT_EQ(others, 0) << source;
        EXPECT_EQ(missing, 0) << source;
    }
    // Volumes are at least 100, so the sum must rise from bar to bar. A fall would show where the
    // figures of two calculations are put together.
    const CCalcSeries sum = Calc("SUM(V,0)", Newest(22000), PERIOD_MINUTE1);
    EXPECT_TRUE(std::ranges::is_sorted(sum.Values())) << "it jumps where the newest figures begin";
    // Half a wave of the open is about 2513 bars long and 2 high, less than 0.001 a bar along a
    // straight leg. A step of 0.01 is therefore a break and not the curve.
    const CCalcSeries zigzag = Calc("ZIG(0,5)", Newest(22000), PERIOD_MINUTE1);
    for (int i = 1; i < 22000; ++i)
        ASSERT_NEAR(zigzag[i], zigzag[i - 1], 0.01) << "it jumps at bar " << i;
    // Bar 3000 lies 1400 bars before the chart's first one, which must still show its 20. The
    // newest bar has a 20 of its own, so the last but one is looked at to see that the old high
    // does not reach that far.
    server->bars[3000].high = server->bars.back().high = 20;
    const CCalcSeries highest = Calc("HHV(H,0)", Newest(22000), PERIOD_MINUTE1);
    EXPECT_EQ(highest[0], 20) << "long before them";
    EXPECT_LT(highest[21998], 20) << "as in a short chart, though both calculations meet at the last bar";
}

TEST_F(AllBars, AChartOfTheUsersOwnMinutesHasAFigureAtEachBar) {
    for (int day = 0; day < 60; ++day) {
        for (int bar = 0; bar < 200; ++bar) {
            server->bars.push_back(Bar(china::DateFromDays(china::DaysFromDate(20240102) + day), 1, 1, 1, 1));
            server->bars.back().time += (900 + bar / 60 * 100 + bar % 60) * 100000ull;
        }
    }
    Define("TEST", "X:SUM(V,0)");
    std::vector<double> newest;
    for (const int held : {300, 10250}) {  // as it opens, and with as many as it can show
        CFormulaCalc& calc = Calculator({});
        // Held bars and the feed's answer are the same one-minute bars, merely declared to be of
        // 10 minutes; nothing here joins them into longer ones.
        calc.SetRequest(m_code, PERIOD_CUSTOM, Newest(held), 0, {CustomPeriod::minutes, 10});
        calc.AddIndex("TEST", INDEX_TECHNICAL, {});
        CCalcSeries values;
        ASSERT_EQ(calc.Calc("TEST", INDEX_TECHNICAL), 1);
        ASSERT_TRUE(calc.GetLineData("TEST", "X", &values));
        // With 10250 of the 12000 bars held, 1750 lie before the chart's first bar, and that one
        // needs a figure as well.
        EXPECT_NE(values[0], NONE) << held;
        newest.push_back(values[held - 1]);
    }
    EXPECT_EQ(newest[0], newest[1]);
}

TEST_F(AllBars, AreNotJoinedToThoseOfAnotherAdjustment) {
    server->bars = Days(1000);
    // From now on a feed that has bars sends the same ones again, even after the prices below have
    // changed.
    server->isSlow = true;
    Define("OTHER", "X:C");
    Define("TEST", "X:SUM(C,0);Y:\"OTHER.X#WEEK\"");
    CFormulaCalc& calc = Calculator(Newest(400));
    calc.AddIndex("TEST", INDEX_TECHNICAL, {});
    EXPECT_EQ(calc.Calc("TEST", INDEX_TECHNICAL), 1);
    // Copied before the change, for the later request in which the chart still brings the old
    // prices.
    const std::vector<common::KlineBar> before = Newest(400);
    double sum = 0;
    // The assignments run from right to left: the close becomes 0.9 of itself, and this new close
    // is what is added to sum.
    for (common::KlineBar& bar : server->bars)  // the night before a dividend's day
        sum += bar.close = bar.open = bar.close * 0.9;
    calc.ResetAll();
    calc.SetRequest(m_code, PERIOD_DAY, Newest(400), 0);
    EXPECT_TRUE(calc.AsksServers("TEST", INDEX_TECHNICAL));
    EXPECT_EQ(calc.Calc("TEST", INDEX_TECHNICAL), 1);
    CCalcSeries values;
    ASSERT_TRUE(calc.GetLineData("TEST", "X", &values));
    EXPECT_NEAR(values[399], sum, 1e-6);
    // The feed sends the same daily bars for a weekly request, so the newest weekly close is the
    // server's last one.
    ASSERT_TRUE(calc.GetLineData("TEST", "Y", &values));
    EXPECT_EQ(values[399], server->bars.back().close) << "nor are those of another period";

    // The chart brings the old prices while the older bars have the new ones. They do not fit
    // together, so Calc gives 0 until the calculator is reset and gets the chart's bars at the new
    // prices.
    calc.SetRequest(m_code, PERIOD_DAY, before, 0);
    EXPECT_EQ(calc.Calc("TEST", INDEX_TECHNICAL), 0) << "the chart's own are late";
    calc.ResetAll();
    calc.SetRequest(m_code, PERIOD_DAY, Newest(400), 0);
    EXPECT_EQ(calc.Calc("TEST", INDEX_TECHNICAL), 1);
}

TEST_F(AllBars, EachDayOfTheMinuteChartCountsAnew) {
    // One day of 30 points makes 30. Were the day before counted in, the newest point would show
    // 60. Point 29, checked last, is the end of that earlier day.
    const double alone = Last("SUM(V,0)", Minutes({20240103}), PERIOD_MINUTE_POINTS);
    EXPECT_EQ(alone, 30);
    EXPECT_EQ(Last("SUM(V,0)", Minutes({20240102, 20240103}), PERIOD_MINUTE_POINTS), alone);
    EXPECT_EQ(Calc("SUM(V,0)", Minutes({20240102, 20240103}), PERIOD_MINUTE_POINTS)[29], alone) << "the day before";
}

TEST_F(AllBars, InTheMinuteChartREFCRKnowsTheDaysBefore) {
    std::vector<common::KlineBar> points = Minutes({20240102, 20240103, 20240104});
    // Closes of 1 to 90 let a figure name its point: the three days end at 30, 60 and 90.
    for (size_t i = 0; i < points.size(); ++i)
        points[i].close = i + 1;
    Define("OTHER", "A:REFCR(C,1,'DAY')");
    // Unlike the closes of the points at the ends of days: a 5 or 6 in a result would show that
    // daily bars of the server were used in place of the chart's.
    server->bars = {Bar(20231229, 5, 5, 5, 5), Bar(20240102, 6, 6, 6, 6)};
    const struct {
        const char* source;
        double first, second;  // of the days before
    } cases[] = {{"REFCR(C,1,'DAY')", 30, 60},
                 {"FILTER(C>0,5);REFCR(C,1,'DAY')", 30, 60},
                 {"FILTER(C>0,5);\"OTHER.A\"", 30, 60},
                 {"\"OTHER.A#DAY\";\"OTHER.A\"", 30, 60},
                 {"REFCR(BARSCOUNT(C),1,'DAY')", 30, 30}};
    for (const auto& test : cases) {
        // The first day has no day before it in the chart, hence NONE for 30 points; the second
        // day shows first, the third shows second. BARSCOUNT begins anew each day and ends at 30,
        // which is why the last case has 30 twice.
        std::vector<double> expected(30, NONE);
        expected.resize(60, test.first);
        expected.resize(90, test.second);
        ExpectValues(Calc(test.source, points, PERIOD_MINUTE_POINTS), expected, test.source);
    }
}

TEST_F(AllBars, WithoutTheOlderBarsThereIsNoFigure) {
    server->bars = {};
    Define("TEST", "SUM(V,0)");
    CFormulaCalc& calc = Calculator(Days(400));
    calc.AddIndex("TEST", INDEX_TECHNICAL, {});
    EXPECT_EQ(calc.Calc("TEST", INDEX_TECHNICAL), 0);
    // These begin with the same 400 bars that the chart holds. Nothing is reset in between, so the
    // failed attempt must not be remembered as an answer.
    server->bars = Days(500);
    EXPECT_EQ(calc.Calc("TEST", INDEX_TECHNICAL), 1) << "asked again";
}

TEST_F(AllBars, WhatWasGivenUpAsksForNothingAndIsAskedForLater) {
    server->bars = Days(1000);
    Define("TEST", "SUM(V,0)");
    CFormulaCalc& calc = Calculator({});
    calc.AddIndex("TEST", INDEX_TECHNICAL, {});
    // The first round starts without older bars, the second after a calculation that had them;
    // giving up must leave both able to go on.
    for (const char* when : {"before they came", "after"}) {
        calc.SetRequest(m_code, PERIOD_DAY, Newest(400), 0);
        server->sent = 0;
        {
            // The condition is true from the start, so the work counts as given up at once. The
            // block ends that before the checks below, whose Calc has to fetch.
            const waits::WaitedWork work([] { return true; });
            EXPECT_EQ(calc.Calc("TEST", INDEX_TECHNICAL), 0) << when;
        }
        // AsksServers tells of the need without fetching anything itself: sent is still 0 after
        // it.
        EXPECT_TRUE(calc.AsksServers("TEST", INDEX_TECHNICAL)) << when;
        EXPECT_EQ(server->sent, 0u) << when;
        EXPECT_EQ(calc.Calc("TEST", INDEX_TECHNICAL), 1) << when;
    }
}

TEST_F(AllBars, BarsOfTheUsersOwnLengthAreAskedFor) {
    server->bars = Days(500);
    Define("TEST", "TOTALBARSCOUNT");
    CFormulaCalc& calc = Calculator({});
    // The user's period of three days must reach the server as it is, which term shows at the end.
    calc.SetRequest(m_code, PERIOD_CUSTOM, Newest(300), 0, {CustomPeriod::days, 3});
    calc.AddIndex("TEST", INDEX_TECHNICAL, {});
    EXPECT_EQ(calc.Calc("TEST", INDEX_TECHNICAL), 1);
    EXPECT_EQ(server->term, (common::TermInfo{3, common::TermType_Day}));
}

// All others stay as quick as they are. Those with numbers are conditions, which no chart shows.
TEST_F(AllBars, OfTheBuiltInIndicatorsTheseNeedThem) {
    const TemporaryInstallation installation;
    // Made for what its constructor does to the store, from which the loops below read; the object
    // itself is not used again.
    const CFormulaIndexFile file(*m_services.store);
    std::vector<std::string> found;
    for (const int type : {INDEX_TECHNICAL, INDEX_CONDITION, INDEX_TRADING, INDEX_COLOR_KLINE}) {
        for (int i = 0; i < m_services.store->GetFormulaCount(type); ++i) {
            const CIndexFormula& formula = *m_services.store->GetFormulaAt(type, i);
            // Counts a formula if the bars it needs from the beginning are of the chart's own
            // period, here the day.
            if (CLookBack(*m_services.store).FindLong(formula, PERIOD_DAY).contains(PERIOD_DAY))
                found.push_back(formula.GetName().Str());
        }
    }
    // A built-in formula that newly reaches back to the first bar has to be entered here by hand.
    // The order plays no part.
    EXPECT_THAT(found, testing::UnorderedElementsAre("OBV", "WAD", "ACD", "NVI", "PVI", "NDB", "CHO", "ADVOL", "LON",
                                                     "ZLJC", "CYC", "FSL", "GDX", "XS2", "CYD", "CYQKL", "ASR", "ASRD",
                                                     "ASRX", "PRD", "PRX", "W103", "W104", "W105"));
}

}  // namespace
