/*
 * Runs formula sources over hand-made bars and compares what the calculator returns with numbers
 * worked out by hand. A source goes into the store by Define, a calculator is made for the bars,
 * AddIndex takes the formula in, and the result is read as a series or, through Draw, as the
 * records that a chart paints. Quotes and Figures take the place of the servers and note what they
 * were asked. The fixture's m_services and m_code are shared state, which a test sets before its
 * first calculation.
 */
#include <thread>

#include "diagram/foundation/TechLineData.h"
#include "formula/tests/FormulaFixture.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"

namespace {

class Calculators : public FormulaFixture {
protected:
    // The records are allocated for the number of bars before GetDrawData fills them through raw
    // pointers. The returned lines own them; when that vector grows it moves the unique_ptrs but
    // not the records, so the pointers collected meanwhile stay good.
    std::vector<std::unique_ptr<CTechLineData>> Draw(const CString& source, const std::vector<common::KlineBar>& bars) {
        Define("TEST", source);
        CFormulaCalc& calc = Calculator(bars);
        calc.AddIndex("TEST", INDEX_TECHNICAL, {});
        std::vector<std::unique_ptr<CTechLineData>> lines;
        std::vector<CTechLineData*> records;
        for (int i = 0; i < calc.GetLineCount("TEST", INDEX_TECHNICAL); ++i) {
            lines.push_back(std::make_unique<CTechLineData>());
            lines.back()->AllocValues(static_cast<int>(bars.size()));
            records.push_back(lines.back().get());
        }
        EXPECT_EQ(calc.GetDrawData("TEST", INDEX_TECHNICAL, &records), 1);
        return lines;
    }
};

TEST_F(Calculators, HandLinesToTheChart) {
    // The colour shows which number a line was given. A, the long name and the last C get 100, 200
    // and 300, so neither T nor B with its COLORRED uses up a number.
    m_services.colors = [](int line) { return static_cast<COLORREF>(line * 100); };
    const auto lines =
        Draw("A:REF(C,1);T:=1;B:C,COLORRED,LINETHICK3,DOTLINE;这是一条很长很长的线名:C;C", BarsOf({1, 2}));
    ASSERT_EQ(lines.size(), 5u);
    EXPECT_EQ(lines[0]->values[0].value, INVALID_VALUE);
    EXPECT_EQ(lines[0]->values[1].value, 1);
    EXPECT_EQ(lines[0]->pen.color, 100u);
    EXPECT_EQ(lines[1]->flags, 0u);
    EXPECT_EQ(lines[2]->flags, TECHLINE_OUTPUT | TECHLINE_DOTS);
    EXPECT_EQ(lines[2]->pen.color, RGB(255, 0, 0));
    EXPECT_EQ(lines[2]->pen.penWidth, 3);
    EXPECT_EQ(lines[3]->pen.color, 200u);
    EXPECT_EQ(lines[3]->name, "这是一条很长很长的线") << "cut between characters";
    EXPECT_EQ(lines[4]->name, "");
    EXPECT_EQ(lines[4]->pen.color, 300u);
}

TEST_F(Calculators, KeepFromTheChartWhatItCannotPlace) {
    // With the closes 1 and 3, the root of -1 is no number while the root of 1 is 1, the logarithm
    // of 0 is minus infinity, and EXP(1000) is beyond a double. The chart gets INVALID_VALUE in
    // place of a NaN or an infinity.
    const auto lines = Draw("POW(C-2,0.5);LOG(C-1);EXP(C*1000)", BarsOf({1, 3}));
    EXPECT_EQ(lines[0]->values[0].value, INVALID_VALUE);
    EXPECT_EQ(lines[0]->values[1].value, 1);
    EXPECT_EQ(lines[1]->values[0].value, INVALID_VALUE);
    EXPECT_EQ(lines[2]->values[0].value, INVALID_VALUE);
}

TEST_F(Calculators, HandDrawingsToTheChart) {
    const auto lines = Draw(
        "DRAWICON(C>1,C,2);DRAWTEXT(C>1,C,'涨');STICKLINE(C>1,C,0,300,1);DRAWLINE(C=1,C,C=3,C,1);"
        "DRAWGBK(C>1,STRIP(RGB(255,0,0),RGB(0,255,0),1));SETMAINKCOLOR(C=2,COLORRED,C=3,COLORGREEN);DRAWICON(1,C,18)",
        BarsOf({1, 2, 3}));
    EXPECT_EQ(lines[0]->values[0].item, nullptr);
    ASSERT_NE(lines[0]->values[1].item, nullptr);
    EXPECT_EQ(lines[0]->values[1].item->kind, ITEM_ICON);
    EXPECT_EQ(lines[0]->values[1].item->byte1, 1);
    EXPECT_EQ(lines[1]->values[2].item->text, "涨");
    // The width of 300 is cut to 255, the most a byte can hold. The value is the stick's other
    // price, 0.
    EXPECT_EQ(lines[2]->values[1].item->byte1, 255);
    EXPECT_EQ(lines[2]->values[1].item->value, 0);
    // The line runs from bar 0, where C=1, to bar 2, where C=3. The item on the first bar holds
    // that 2 and the price 3 at the far end.
    EXPECT_EQ(lines[3]->values[0].item->byte1, 2);
    EXPECT_EQ(lines[3]->values[0].item->value, 3);
    EXPECT_EQ(lines[4]->band.mode, 1);
    EXPECT_EQ(lines[4]->band.first, 0x0000FFu);
    EXPECT_EQ(lines[4]->band.second, 0x00FF00u);
    EXPECT_EQ(lines[5]->colors, (std::vector<int>{0x00FF00, 0x0000FF, 0x00FF00}));
    EXPECT_EQ(lines[6]->values[1].item, nullptr);
}

TEST_F(Calculators, FollowReferences) {
    Define("OTHER", "A:C*2;b:C;B:C*3;ma5:C*4");
    // The names b and B differ in case alone. B is C*3, so the closes 1 and 2 give 3+1 and 6+1;
    // taking b would give 2 and 3.
    ExpectValues(Calc("\"OTHER.B\"+1", BarsOf({1, 2})), {4, 7}, "reference");
    ExpectValues(Calc("\"OTHER.ma5\"", BarsOf({1, 2})), {4, 8}, "a line in small letters");
    Calc("\"OTHER.NONE\"", BarsOf({1, 2}));
    Calc("\"NONE.A\"", BarsOf({1, 2}));
    EXPECT_EQ(m_failed.size(), 1u);
    Define("OTHER", "A:C*5");
    ExpectValues(Calc("\"OTHER.A\"", BarsOf({1, 2})), {5, 10}, "an edited formula changes who refers to it");
}

TEST_F(Calculators, RefuseFormulasThatReferToEachOther) {
    // ONE needs TWO and TWO needs ONE, so simply following the references would not end. The
    // calculation has to return, both for a formula that refers to the ring and for a member of
    // it.
    Define("ONE", "A:\"TWO.A\"");
    Define("TWO", "A:\"ONE.A\"");
    Calc("\"ONE.A\"", BarsOf({1, 2}));
    CFormulaCalc& calc = Calculator(BarsOf({1, 2}));
    calc.AddIndex("ONE", INDEX_TECHNICAL, {});
    calc.Calc("ONE", INDEX_TECHNICAL);
    EXPECT_EQ(calc.GetSeries(3).size(), 2u);
    // Each asks the next one twice: walked without memory that is 2^30 calculations.
    for (int i = 0; i < 30; ++i) {
        CString name, source;
        name.Format("F%d", i);
        source.Format(i == 0 ? "A:C" : "A:\"F%d.A\"+\"F%d.A\"", i - 1, i - 1);
        Define(name, source);
    }
    // F20 doubles the close twenty times: 1 becomes 2^20 and 2 becomes 2^21.
    ExpectValues(Calc("\"F20.A\"", BarsOf({1, 2})), {1 << 20, 1 << 21}, "chain");
}

TEST_F(Calculators, TakeOverEditedFormulas) {
    Define("TEST", "A:C");
    CFormulaCalc& calc = Calculator(BarsOf({1, 2}));
    calc.AddIndex("TEST", INDEX_TECHNICAL, {});
    // The store has the new formula before the calculator is told. Its two lines are counted right
    // after the notice, without a Calc in between.
    Define("NEW", "A:C*2;B:C");
    calc.OnIndexChanged("TEST", INDEX_TECHNICAL, "NEW", CHANGE_NAME | CHANGE_CONTENT);
    EXPECT_FALSE(calc.HasIndex("TEST"));
    EXPECT_EQ(calc.GetLineCount("NEW", INDEX_TECHNICAL), 2);
    calc.Calc("NEW", INDEX_TECHNICAL);
    CCalcSeries values;
    EXPECT_EQ(calc.GetLineData("NEW", "A", &values), 1);
    ExpectValues(values, {2, 4}, "NEW");
    m_services.store->Remove("NEW", INDEX_TECHNICAL);
    calc.OnIndexChanged("NEW", INDEX_TECHNICAL, "NEW", CHANGE_DELETED);
    EXPECT_FALSE(calc.HasIndex("NEW"));
}

// Charts add and remove formulas while the task thread calculates.
TEST_F(Calculators, BearSeveralThreads) {
    Define("TEST", "A:MA(C,5);B:HHV(C,20)");
    CFormulaCalc& calc = Calculator(BarsOf(std::vector<double>(500, 3)));
    calc.AddIndex("TEST", INDEX_TECHNICAL, {});
    std::vector<std::thread> threads;
    for (int t = 0; t < 3; ++t) {
        threads.emplace_back([&calc, t] {
            for (int i = 0; i < 200; ++i) {
                if (t == 0) {
                    calc.Calc("TEST", INDEX_TECHNICAL);
                } else if (t == 1) {
                    calc.RemoveIndex("TEST", INDEX_TECHNICAL);
                    calc.AddIndex("TEST", INDEX_TECHNICAL, {});
                } else {
                    calc.GetIndexTitle("TEST", INDEX_TECHNICAL);
                }
            }
        });
    }
    for (std::thread& thread : threads)
        thread.join();
    // The removing thread ends its rounds with AddIndex, so the formula must be there once the
    // threads are joined.
    EXPECT_TRUE(calc.HasIndex("TEST"));
    EXPECT_EQ(calc.Calc("TEST", INDEX_TECHNICAL), 1);
}

// Finance, quotes and bars of other periods come from here instead of a server.
struct Quotes : IQuoteDataProvider {
    // Refers to the Quotes that made it and must not outlive them. It returns the stored bars
    // whole, without applying the requested range, and notes the range for the tests.
    struct Feed : IBarFeed {
        explicit Feed(Quotes& quotes) : quotes(quotes) {}
        std::vector<common::KlineBar> GetBars(const common::KlineRequest& request) override {
            quotes.end = request.end;
            if (request.code.type == common::TYPE_INDEX)
                return quotes.index;
            quotes.weeksBegin = request.begin;
            return quotes.weeks;
        }
        Quotes& quotes;
    };
    bool GetFinanceData(const common::CodeID&, common::FinanceData* data) override {
        // CAPITAL reads these 100000 shares as 1000 lots of 100. In the tests of holdings a bar's
        // volume of 50000 therefore turns over half of them.
        data->float_shares_A = 100000;
        return true;
    }
    double GetDynaValue(const common::CodeProperty&, int id) override { return id; }
    std::shared_ptr<void> FollowDynaInfo(const common::CodeID&) override {
        const auto follower = std::make_shared<int>();
        // Only a weak pointer is kept here, so it expires as soon as the caller drops its
        // follower.
        followed = follower;
        return follower;
    }
    std::unique_ptr<IBarFeed> CreateBarFeed() override { return std::make_unique<Feed>(*this); }

    std::vector<common::KlineBar> index;
    std::vector<common::KlineBar> weeks;
    std::weak_ptr<void> followed;
    uint64_t weeksBegin = 0;
    uint64_t end = 0;
};

TEST_F(Calculators, AskForDataOfTheMarket) {
    const auto quotes = std::make_shared<Quotes>();
    m_services.quotes = quotes;
    m_code.code = {common::TYPE_STOCK, common::MARKET_SH, "600000"};
    quotes->index = BarsOf({3000, 3100, 3200});
    quotes->index.erase(quotes->index.begin() + 1);
    quotes->weeks = {Bar(20240105, 1, 1, 1, 10), Bar(20240112, 1, 1, 1, 20)};
    const std::vector<common::KlineBar> bars = BarsOf({1, 2, 3, 4, 5, 6, 7});  // Tuesday to Monday

    ExpectValues(Calc("INDEXC", BarsOf({1, 2, 3})), {3000, NONE, 3200}, "INDEXC");
    ExpectValues(Calc("CAPITAL", BarsOf({1})), {1000}, "CAPITAL");
    ExpectValues(Calc("FINANCE(7)", BarsOf({1})), {100000}, "FINANCE");
    ExpectValues(Calc("FINANCE(37)", BarsOf({1})), {NONE}, "FINANCE");
    // The argument picks a level from 1 to 5. GetDynaValue returns the id it is asked for, which
    // shows that level 1 is id 56 and level 5 is id 60; 0.4 and 6 lie outside and give no value.
    ExpectValues(Calc("ASKPRICE(C)", BarsOf({0.4, 1, 5, 6})), {NONE, 56, 60, NONE}, "ASKPRICE");
    ExpectValues(Calc("DYNAINFO(7)", BarsOf({1})), {7}, "DYNAINFO");
    ExpectValues(Calc("CAPAMO(0,1)", BarsOf({1})), {NONE}, "CAPAMO");
    Define("OTHER", "A:C");
    // The six days from Tuesday to Sunday take the bar stamped Friday 5 January; Monday already
    // takes the week stamped 12 January.
    ExpectValues(Calc("\"OTHER.A#WEEK\"", bars), {10, 10, 10, 10, 10, 10, 20}, "another period");
    EXPECT_LT(quotes->weeksBegin, 20200101000000000u) << "or its averages begin with our first bar";
}

// Or the line is gone for as long as a server takes, each time that the chart is zoomed out.
TEST_F(Calculators, FollowTheirSecurityWhenOlderBarsCome) {
    const auto quotes = std::make_shared<Quotes>();
    m_services.quotes = quotes;
    m_code.code.code = "600000";
    Calc("DYNAINFO(7)", BarsOf({2}));
    for (const char* next : {"600000", "600001"}) {
        m_code.code.code = next;
        m_calc->ResetAll();
        m_calc->SetRequest(m_code, PERIOD_DAY, BarsOf({1, 2}), 0);
        // The follower must survive a reset for the same code and be dropped for another one.
        // Nothing is calculated in the loop, so a kept follower is still that of the first Calc.
        EXPECT_EQ(quotes->followed.expired(), m_code.code.code != "600000") << next;
    }
}

// A bar of minutes; the time has 12 digits.
common::KlineBar At(uint64_t time, double open, double close) {
    common::KlineBar bar = Bar(0, open, close, open, close, 250);
    // Five more digits for seconds and milliseconds turn 202401030930 into 20240103093000000.
    bar.time = time * 100000;
    return bar;
}

TEST_F(Calculators, TakeTheIndexOfTheSameTime) {
    const auto quotes = std::make_shared<Quotes>();
    m_services.quotes = quotes;
    m_code.code = {common::TYPE_BOND, common::MARKET_SH, "113001"};
    m_code.lotSize = 10;
    quotes->index = {Bar(20240101, 1, 1, 1, 3000)};
    ExpectValues(Calc("INDEXC", {Bar(20240103, 1, 1, 1, 1)}, PERIOD_WEEK), {3000}, "first traded on a Wednesday");
    EXPECT_EQ(quotes->end / 1000000000, uint64_t(TimeHelper::getServerDate())) << "the newest week goes on";

    quotes->index = {At(202401030930, 10, 11), At(202401031129, 11, 12), At(202401031300, 12, 13),
                     At(202401031459, 13, 14)};
    std::vector<common::KlineBar> points;
    for (const uint64_t time : {202401030930, 202401030931, 202401031130, 202401031301, 202401031459, 202401031500})
        points.push_back(At(time, time % 10000, time % 10000));
    // Index bars carry the minute in which they begin, points the minute in which they end. The
    // point 9:31 takes the close of the 9:30 bar, 11, and 15:00 that of 14:59, 14. The first point
    // has no bar before it and takes the open, 10. The point 14:59 would need a bar of 14:58, so
    // it stays empty.
    ExpectValues(Calc("INDEXC", points, PERIOD_MINUTE_POINTS), {10, 11, 12, 13, NONE, 14}, "INDEXC of points");
    // A volume of 250 is 2.5 lots of 100, rounded to 3; the bond's own lot size of 10 would give
    // 25. The opening point has no volume yet.
    ExpectValues(Calc("INDEXV", points, PERIOD_MINUTE_POINTS), {0, 3, 3, 3, NONE, 3}, "INDEXV in the index's lots");
    EXPECT_EQ(quotes->end / 1000000000, 20240103u) << "nobody needs the minutes of years";

    Define("OTHER", "A:C");
    ExpectValues(Calc("\"OTHER.A\"", points, PERIOD_MINUTE_POINTS), {930, 931, 1130, 1301, 1459, 1500}, "own period");
    quotes->weeks = {At(202401030930, 1, 1), At(202401031125, 2, 2), At(202401031300, 3, 3), At(202401031455, 4, 4)};
    ExpectValues(Calc("\"OTHER.A#MINUTE5\"", points, PERIOD_MINUTE_POINTS), {1, 1, 2, 3, 4, 4}, "bars of 5 minutes");
}

// The service of the days' figures: it takes its time, and meanwhile others use the calculator.
struct Figures : IIndicators {
    common::Result getMoneyFlowData(const common::CodeID&, const Range& days,
                                    std::vector<IndicatorRecord>& out) override {
        ++asked;
        // Goes back into the calculator during its own request, so calc has to be set before a
        // formula asks for figures.
        calc->GetPeriod();
        for (const uint64_t day : {20240103000000000, 20240104000000000}) {
            // Both ends of the range count. The values are the number of the request, which later
            // tells from which one a day's figure came.
            if (isWell && day >= days.first && day <= days.second)
                out.push_back({day, std::vector<double>(8, asked)});
        }
        return {isWell};
    }
    common::Result getValuationData(const common::CodeID&, const Range&, std::vector<IndicatorRecord>&) override {
        return {};
    }
    common::Result getProfitRatioData(const common::CodeID&, const Range&, int,
                                      std::vector<IndicatorRecord>&) override {
        return {};
    }
    CFormulaCalc* calc = nullptr;
    int asked = 0;
    bool isWell = false;
};

TEST_F(Calculators, AskForTheDaysFiguresOnceForAllBarsAndWithoutTheLock) {
    struct WithFigures : Quotes {
        IIndicators* GetIndicators() override { return &figures; }
        Figures figures;
    };
    const auto quotes = std::make_shared<WithFigures>();
    Figures& figures = quotes->figures;
    m_services.quotes = quotes;
    Define("TEST", "CAPAMO(0,1)");
    CFormulaCalc& calc = Calculator(BarsOf({1, 2, 3}));
    figures.calc = &calc;
    calc.AddIndex("TEST", INDEX_TECHNICAL, {});
    EXPECT_TRUE(calc.AsksServers("TEST", INDEX_TECHNICAL));
    const auto expect = [&](uint64_t later, int asked, const std::vector<double>& values) {
        SteadyClock::Advance(later);
        calc.Calc("TEST", INDEX_TECHNICAL);
        CCalcSeries line;
        // The source gives its line no name, so the name to ask for is read from the compiled
        // formula.
        calc.GetLineData("TEST", m_services.store->Lookup("TEST", 1)->GetCompiled()->GetAt(0)->name, &line);
        EXPECT_EQ(figures.asked, asked);
        ExpectValues(line, values, "CAPAMO");
    };
    // A failed request is not repeated after 1000 but is after 6000. After a good one nothing is
    // asked at 50000, and the next request comes at 60000: it renews the newest day to 3, while
    // the older day keeps its 2.
    expect(0, 1, {NONE, NONE, NONE});
    expect(1000, 1, {NONE, NONE, NONE});
    figures.isWell = true;
    expect(5000, 2, {NONE, 2, 2});
    expect(50000, 2, {NONE, 2, 2});
    expect(10000, 3, {NONE, 2, 3});  // the newest day goes on
    calc.SetRequest(m_code, PERIOD_DAY, BarsOf({1, 2, 3, 4}), 0);
    // The added bar brings a request at once, with no time passed. 4 January becomes 4, 3 January
    // keeps its 2, and the service has no record for the new day.
    expect(0, 4, {NONE, 2, 4, NONE});
}

TEST_F(Calculators, SpreadTheCostOfHoldings) {
    const auto quotes = std::make_shared<Quotes>();  // 1000 lots
    m_services.quotes = quotes;
    m_code.code = {common::TYPE_STOCK, common::MARKET_SH, "600000"};
    // The calculator and the feed get the same bars, since Feed returns weeks for whatever is not
    // an index.
    const std::vector<common::KlineBar> bars =
        quotes->weeks = {Bar(20240102, 10, 12, 10, 11, 50000), Bar(20240103, 11, 14, 12, 13, 50000)};
    ExpectValues(Calc("WINNER(11)", bars), {0.5, 0.25}, "half of the first bar's chips, and half of them are left");
    ExpectValues(Calc("WINNER(20)", bars), {1, 1}, "WINNER");
    // Counts the chips of the latest bar alone: those of 10 to 12 lie wholly below 13, of those of
    // 12 to 14 half do. PWINNER below counts the older ones instead, of which the first bar has
    // none.
    ExpectValues(Calc("LWINNER(13,1)", bars), {1, 0.5}, "LWINNER");
    ExpectValues(Calc("PWINNER(11,1)", bars), {NONE, 0.5}, "PWINNER");
    ExpectValues(Calc("COST(0)", bars), {10, 10}, "COST");
    ExpectValues(Calc("COST(100)", bars), {12, 14}, "COST");

    const std::vector<common::KlineBar> even =
        quotes->weeks = {Bar(20240102, 10, 12, 10, 11, 10000), Bar(20240103, 10, 12, 10, 11, 20000),
                         Bar(20240104, 10, 12, 10, 11, 30000)};
    ExpectValues(Calc("COST(99)", even), {11.984375, 11.984375, 11.984375},
                 "the sum of all shares is 1 but for rounding");

    // The one adds bar to bar, the other walks back from each. A flat bar, one that replaces all, one more than that.
    const std::vector<common::KlineBar> odd = quotes->weeks = {
        Bar(20240102, 10, 12, 10, 11, 50000), Bar(20240103, 13, 13, 13, 13, 20000),  Bar(20240104, 13, 13, 9, 12, 3000),
        Bar(20240105, 11, 14, 9, 10, 100000), Bar(20240108, 10, 11, 10, 11, 130000), Bar(20240109, 11, 15, 8, 13, 10)};
    // The window of 100 is longer than the six bars, so both functions count the same chips and
    // the difference must be zero throughout.
    ExpectValues(Calc("WINNER(C)-LWINNER(C,100)", odd), std::vector<double>(odd.size()), "WINNER");
}

}  // namespace
