// A figure of one period is the same in the charts of all others.
#include <map>

#include "formula/tests/FormulaFixture.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/KLineSlice.h"

namespace {

using Bars = std::vector<common::KlineBar>;
// Times read as YYYYMMDDhhmmssmmm. This day is a Friday, so the change of price falls inside a
// week.
constexpr uint64_t EX_RIGHT = 20240412000000000;

// Neighbours whose times convert to the same value become one bar: first open, highest high,
// lowest low, last close, summed volume. Only the last merged bar is compared, so the input must
// ascend in time.
Bars Merge(const Bars& shorter, const common::TermInfo& term) {
    Bars merged;
    for (const common::KlineBar& bar : shorter) {
        const uint64_t begin = CKLineSlice::convert2KlineTime(bar.time, term);
        if (merged.empty() || merged.back().time != begin) {
            merged.push_back(bar);
            merged.back().time = begin;
            continue;
        }
        merged.back().high = std::max(merged.back().high, bar.high);
        merged.back().low = std::min(merged.back().low, bar.low);
        merged.back().close = bar.close;
        merged.back().volume += bar.volume;
    }
    return merged;
}

// Minutes of half a year and days of six, up to a Wednesday at noon; one security has had a bonus of one for one.
struct Market : IQuoteDataProvider {
    struct Feed : IBarFeed {
        explicit Feed(Market& market) : market(market) {}
        // Bars at begin and end are both included. With a begin of 0 the range starts count bars
        // before the end of the whole series, or at its first bar if there are fewer.
        Bars GetBars(const common::KlineRequest& request) override {
            const Bars& all = market.Get(request.code, request.period, request.adjust);
            const auto begin = request.begin ? std::ranges::lower_bound(all, request.begin, {}, &common::KlineBar::time)
                                             : all.end() - std::min<int64_t>(request.count, all.size());
            return {begin, std::ranges::upper_bound(all, request.end, {}, &common::KlineBar::time)};
        }
        Market& market;
    };

    Market() {
        for (long day = china::DaysFromDate(20180102); day <= china::DaysFromDate(20240619); ++day) {
            if (china::Weekday(day) == 0 || china::Weekday(day) == 6)
                continue;
            const uint64_t date = china::DateFromDays(day);
            // The remainder is taken before the sum, which gives whole closes from 1000 to 1799
            // that jump about yet repeat in each run.
            const double close = 1000 + day * 7919 % 800;
            if (date < 20240101) {
                m_days.push_back(Bar(date, close, close, close, close, day % 977 * 100));
                continue;
            }
            for (int minute = 0; minute < (date == 20240619 ? 120 : 240); ++minute) {
                // Minute 0 gives 570, or 9:30, minute 119 gives 11:29 and minute 120 gives 780, or
                // 13:00. For the time, 570 turns into 930 and then 93000000, that is 09:30:00.000.
                const int ofDay = minute + (minute < 120 ? 570 : 660);
                const double price = close + minute % 17;
                m_minutes.push_back(Bar(date, price, price, price, price, 100 + day % 7));
                m_minutes.back().time += (ofDay / 60 * 100 + ofDay % 60) * 100000ull;
            }
        }
        // The newest days are made from the minutes themselves; built apart, the two series could
        // disagree and no figure would match across periods.
        const Bars newest = Merge(m_minutes, {1, common::TermType_Day});
        m_days.insert(m_days.end(), newest.begin(), newest.end());
    }

    // Builds a series on first request and keeps it. The key has the type of the security but not
    // its code: unadjusted stocks share one series, and isAdjusted sets 600001 apart. The
    // references stay valid because std::map does not move its elements.
    const Bars& Get(const common::CodeID& code, const common::TermInfo& term, int adjust) {
        const bool isAdjusted = adjust == 1 && code.code == "600001";
        Bars& bars = m_bars[{code.type, term.type, term.multiple, isAdjusted}];
        if (!bars.empty())
            return bars;
        const bool isOfMinutes = term.type < common::TermType_Day || term.type == common::TermType_Minute120;
        bars = isOfMinutes ? m_minutes : m_days;
        // Prices are adjusted before merging: in the week of EX_RIGHT the bars before Friday are
        // halved and Friday's are not, which a factor on the finished week could not express.
        for (common::KlineBar& bar : bars) {
            for (double* price : {&bar.open, &bar.high, &bar.low, &bar.close})
                *price *= isAdjusted && bar.time < EX_RIGHT ? 0.5 : code.type == common::TYPE_INDEX ? 3 : 1;
        }
        return bars = Merge(bars, term);
    }

    bool GetFinanceData(const common::CodeID&, common::FinanceData*) override { return false; }
    double GetDynaValue(const common::CodeProperty&, int id) override { return id; }
    std::unique_ptr<IBarFeed> CreateBarFeed() override { return std::make_unique<Feed>(*this); }

private:
    Bars m_days, m_minutes;
    std::map<std::tuple<int, int, int, bool>, Bars> m_bars;
};

class Periods : public FormulaFixture {
protected:
    Periods() { m_services.quotes = m_market; }

    // Runs source as TEST in a chart of the given period and returns the last value of line X, or
    // NONE without such a line. The chart is handed 400 bars at most; earlier ones have to come
    // through m_services.quotes.
    double Newest(const CString& source, short period, const CustomPeriod& custom = {}) {
        Define("TEST", source);
        const common::TermInfo term = period == PERIOD_MINUTE_POINTS ? common::TermInfo{1, common::TermType_Minute1}
                                                                     : PeriodToKlineType(period, custom);
        Bars bars = m_market->Get(m_code.code, term, 1);
        bars.erase(bars.begin(),
                   bars.end() - std::min<size_t>(period == PERIOD_MINUTE_POINTS ? 120 : 400, bars.size()));
        if (period == PERIOD_MINUTE_POINTS) {
            // Points are stamped with the end of their minute: 9:30 becomes 9:31, and 10:59 needs
            // 41 more to read 11:00.
            for (common::KlineBar& bar : bars)
                bar.time += bar.time / 100000 % 100 == 59 ? 41 * 100000 : 100000;
        }
        CFormulaCalc calc(nullptr, m_services);
        calc.SetRequest(m_code, period, bars, 1, custom);
        calc.AddIndex("TEST", INDEX_TECHNICAL, {});
        calc.Calc("TEST", INDEX_TECHNICAL);
        CCalcSeries values;
        return calc.GetLineData("TEST", "X", &values) ? values[values.Count() - 1] : NONE;
    }

    const std::shared_ptr<Market> m_market = std::make_shared<Market>();
};

TEST_F(Periods, SayTheSameOfOneAnother) {
    constexpr struct {
        short period;
        CustomPeriod custom;
    } c_charts[] = {{PERIOD_MINUTE_POINTS, {}},
                    {PERIOD_MINUTE1, {}},
                    {PERIOD_MINUTE5, {}},
                    {PERIOD_MINUTE15, {}},
                    {PERIOD_MINUTE30, {}},
                    {PERIOD_MINUTE60, {}},
                    {PERIOD_MINUTE120, {}},
                    {PERIOD_DAY, {}},
                    {PERIOD_WEEK, {}},
                    {PERIOD_MONTH, {}},
                    {PERIOD_QUARTER, {}},
                    {PERIOD_YEAR, {}},
                    {PERIOD_CUSTOM, {CustomPeriod::days, 3}},
                    {PERIOD_CUSTOM, {CustomPeriod::minutes, 7}}};
    constexpr std::pair<short, const char*> c_periods[] = {{PERIOD_MINUTE1, "MINUTE1"},
                                                           {PERIOD_MINUTE5, "MINUTE5"},
                                                           {PERIOD_MINUTE60, "MINUTE60"},
                                                           {PERIOD_DAY, "DAY"},
                                                           {PERIOD_WEEK, "WEEK"}};
    // A sum over the whole history also shows whether the charts begin at the same bar, not only
    // whether they end alike.
    Define("SUMS", "X:SUM(C*V,0)");
    for (const char* security : {"600000", "600001"}) {
        m_code.code = {common::TYPE_STOCK, common::MARKET_SH, security};
        for (const char* formula : {"X:MA(C,5)", "X:REF(C,110)", "X:MA(C,300)", "X:\"SUMS.X\"/2", "X:INDEXC-C",
                                    "X:DYNAINFO(7)", "X:\"SUMS.X#DAY\"+C"}) {
            Define("OTHER", formula);
            for (const auto& [period, name] : c_periods) {
                // The period's own chart sets the measure for the others. NONE is ruled out first,
                // or two missing values would pass as equal.
                const double own = Newest(formula, period);
                EXPECT_NE(own, NONE) << formula << " " << name;
                for (const auto& chart : c_charts)
                    EXPECT_NEAR(Newest(CString("X:\"OTHER.X#") + name + "\"", chart.period, chart.custom), own, 1e-6)
                        << security << " " << formula << " of " << name << " in " << chart.period;
            }
        }
    }
}

TEST_F(Periods, OfTheUsersOwnLengthKnowTheIndexAndOtherFormulas) {
    m_code.code = {common::TYPE_STOCK, common::MARKET_SH, "600000"};
    Define("OTHER", "X:INDEXC");
    for (const CustomPeriod& custom : {CustomPeriod{CustomPeriod::days, 3}, CustomPeriod{CustomPeriod::minutes, 7}}) {
        // The index has three times the stock's price in each bar, and the prices are whole
        // numbers, so exact comparison works.
        const double price = Newest("X:C", PERIOD_CUSTOM, custom);
        EXPECT_EQ(Newest("X:INDEXC", PERIOD_CUSTOM, custom), 3 * price);
        EXPECT_EQ(Newest("X:\"OTHER.X\"", PERIOD_CUSTOM, custom), 3 * price);
    }
}

}  // namespace
