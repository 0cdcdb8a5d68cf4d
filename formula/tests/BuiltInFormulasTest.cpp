// The built-in library: every formula runs, and the ten best known show the figures of their public definitions.
#include <gmock/gmock.h>

#include <cmath>

#include "diagram/foundation/TechLineData.h"
#include "formula/library/FormulaIndexFile.h"
#include "formula/tests/FormulaFixture.h"
#include "platform/testing/TemporaryInstallation.h"

namespace {

// 300 real-looking bars; every 50th is traded at one price only.
std::vector<common::KlineBar> MarketBars(double level) {
    // Months are given 28 days, so each date exists: bar 30 is 20230101 + 100 + 2 = 20230203, and
    // bar 299 is 20231120. Up to 336 bars would stay within the year.
    std::vector<common::KlineBar> bars;
    double close = level;
    for (int i = 0; i < 300; ++i) {
        // Starts from the close of the bar before and so must come ahead of the line that
        // overwrites close. The two differ by at most 0.4 percent.
        const double open = close * (1 + 0.004 * std::sin(i * 2.3));
        // Swings around level by at most 33 percent, so prices stay above zero, and charts of
        // different levels have the same shape.
        close = level * (1 + 0.3 * std::sin(i * 0.13) + 0.03 * std::cos(i * 1.9));
        // High and low lie one percent of level outside open and close, which gives a common bar a
        // range. The volume takes 17 steps, from 100000 to 180000.
        common::KlineBar bar =
            Bar(20230101 + i / 28 * 100 + i % 28, open, std::max(open, close) + 0.01 * level,
                std::min(open, close) - 0.01 * level, close, 100000 + 5000 * (i * 7 % 17), 1e6 * close);
        // Bars 49, 99 and so on have no range, so a formula that divides by it meets a zero. Bar
        // 299, the last and the one that ExpectLastValues looks at, is among them.
        if (i % 50 == 49)
            bar.open = bar.high = bar.low = close;
        bars.push_back(bar);
    }
    return bars;
}

// Everything but the service of large orders (DDX, DDY, DDZ), which nobody offers.
struct Market : IQuoteDataProvider {
    // Answers with the same 300 bars whatever period, span or count is asked for. An index runs
    // around 3000 and any other code around 10, so a formula that uses both gets prices of
    // different size.
    struct Feed : IBarFeed {
        std::vector<common::KlineBar> GetBars(const common::KlineRequest& request) override {
            return MarketBars(request.code.type == common::TYPE_INDEX ? 3000 : 10);
        }
    };
    // Each code has the same number of shares, and true says that there is data. Other fields stay
    // as the caller filled them.
    bool GetFinanceData(const common::CodeID&, common::FinanceData* data) override {
        data->float_shares_A = 10000000;
        return true;
    }
    // A field's value is its own number, so two fields that are mixed up give different figures.
    double GetDynaValue(const common::CodeProperty&, int id) override { return id; }
    std::unique_ptr<IBarFeed> CreateBarFeed() override { return std::make_unique<Feed>(); }
};

class BuiltInFormulas : public FormulaFixture {
protected:
    // The store is filled from the installation, which is a member and therefore exists before
    // this body runs.
    BuiltInFormulas() {
        const CFormulaIndexFile file(*m_services.store);
        m_services.quotes = std::make_shared<Market>();
        m_code.code = {common::TYPE_STOCK, common::MARKET_SH, "600000"};
    }

    // All lines that a technical indicator shows have a value at the last bar.
    void ExpectLastValues(CFormulaCalc& calc, const CIndexFormula& formula) {
        // Held for the whole loop, so the table cannot go away while its entries are read.
        const std::shared_ptr<const CVariableTable> table = formula.GetCompiled();
        // Statements without STATEMENT_OUTPUT are passed over; an intermediate result may lack a
        // value at the last bar.
        for (int i = 0; i < table->GetCount(); ++i) {
            if (!table->GetAt(i)->HasFlag(STATEMENT_OUTPUT))
                continue;
            CCalcSeries values;
            // The answer need not be looked at: a line that was not filled does not have 300
            // values, and the condition below then stops before it reads values[299].
            calc.GetLineData(formula.GetName(), table->GetAt(i)->name, &values);
            EXPECT_TRUE(values.Count() == 300 && values[299] != NO_VALUE && std::isfinite(values[299]))
                << formula.GetName() << " " << table->GetAt(i)->name;
        }
    }

    // A member and not a local of the constructor, so that it lasts as long as the test.
    TemporaryInstallation m_installation;
};

TEST_F(BuiltInFormulas, EveryBuiltInFormulaRuns) {
    CFormulaCalc& calc = Calculator(MarketBars(10));
    CConfigBase library;
    library.Load(138, "", "", 1);
    // The names come from the written library and not from the store. A formula that does not
    // compile is missing from the store, and a walk through the store alone would pass it over in
    // silence.
    const auto written = CFormulaDocument::ReadFormulas(library, defaultLayer);
    // With an empty list the loop would pass without having checked anything.
    ASSERT_FALSE(written.empty());
    for (const auto& source : written) {
        const CString name = source->GetName();
        const int type = source->GetIndexType();
        // Name and type together find a formula: DMI, for one, exists both as a technical
        // indicator and as a trading formula.
        const CIndexFormula* formula = m_services.store->Lookup(name, type);
        if (!formula) {
            ADD_FAILURE() << name << " does not compile";
            continue;
        }
        // For these it is enough to be in the store; they are not calculated here.
        if (formula->IsOfServers())
            continue;
        calc.AddIndex(name, type, {});
        EXPECT_EQ(calc.Calc(name, type), 1) << name;
        // Calc has to answer 1 for these three as well, but the data of large orders is lacking,
        // so nothing is asked of their lines.
        if (name == "DDX" || name == "DDY" || name == "DDZ")
            continue;
        // Calc answers for the formula as a whole; whether single lines failed has to be asked
        // separately.
        EXPECT_THAT(calc.GetFailedLines(name, type), testing::IsEmpty()) << name;
        if (type == INDEX_TECHNICAL)
            ExpectLastValues(calc, *formula);
    }
}

TEST_F(BuiltInFormulas, CanAllBeCalled) {
    int calls = 0;
    // Compiles two kinds of text: the formula's own once more, and then references to its lines as
    // another formula would write them.
    for (const CIndexFormula* formula : m_services.store->GetAll()) {
        CFormulaCompiler compiler;
        // Type, parameters and library are set once and hold for the sources that follow, as only
        // SetSource is called again.
        compiler.SetIndexType(formula->GetIndexType()).SetParams(&formula->GetParams()).SetLibrary(*m_services.store);
        compiler.SetSource(formula->GetContent());
        EXPECT_TRUE(compiler.Compile()) << formula->GetName();
        const CVariableTable* table = formula->GetCompiled().get();
        // For other types, or without a table, the loop does not begin. Unlike in
        // ExpectLastValues, statements that show no line are included, as they can be called by
        // name too.
        for (int i = 0; table && formula->GetIndexType() == INDEX_TECHNICAL && i < table->GetCount(); ++i) {
            // The empty one is a call without a period. #minute1 stands in small letters, so the
            // compiler must accept either case.
            for (const char* period : {"", "#MINUTE0", "#minute1", "#MINUTE5", "#MINUTE15", "#MINUTE30", "#MINUTE60",
                                       "#MINUTE120", "#DAY", "#WEEK", "#MONTH", "#SEASON", "#YEAR", "#DEFAULT"}) {
                // The quotation marks belong to the source: a call reads "MACD.DIF#WEEK", marks
                // included.
                compiler.SetSource("\"" + formula->GetName() + "." + table->GetAt(i)->name + period + "\"");
                EXPECT_TRUE(compiler.Compile()) << formula->GetName() << " " << table->GetAt(i)->name << period;
                ++calls;
            }
        }
    }
    // Catches a library that is nearly empty, with which the loops would pass unnoticed. There are
    // 14 calls for each line, so more than 1000 need at least 72 lines.
    EXPECT_GT(calls, 1000);
}

// A day without range or volume leaves a gap in such a line; its average must not count that as zero.
TEST_F(BuiltInFormulas, AveragesDoNotPlungeOverAGap) {
    std::vector<common::KlineBar> bars = MarketBars(10);
    // The price stands still at the close of bar 99, and there is no volume. Bar 99 is itself a
    // bar of one price, so 31 bars in a row have no range.
    for (int i = 100; i < 130; ++i) {
        bars[i].open = bars[i].high = bars[i].low = bars[i].close = bars[99].close;
        bars[i].volume = 0;
    }
    CFormulaCalc& calc = Calculator(bars);
    const struct {
        const char *formula, *line, *average;
        // Number of the line's values that go into the average: D covers 3 of K, MAEMV covers 9 of
        // EMV.
        int length;
    } cases[] = {{"SKDJ", "K", "D", 3}, {"EMV", "EMV", "MAEMV", 9}};
    for (const auto& one : cases) {
        calc.AddIndex(one.formula, INDEX_TECHNICAL, {});
        calc.Calc(one.formula, INDEX_TECHNICAL);
        CCalcSeries line, average;
        calc.GetLineData(one.formula, one.line, &line);
        calc.GetLineData(one.formula, one.average, &average);
        int gaps = 0;
        // Begins at 60, when both lines have long started, and goes on for 70 bars after the
        // standstill to see the averages come back.
        for (int i = 60; i < 200; ++i) {
            // The average must have a value exactly when its line has one at each bar of the
            // window. For a length of 3 and bar 131 these are bars 129 to 131; if the line lacks
            // 129, the average has to be missing at 131 as well, though the line itself is back.
            bool whole = true;
            for (int k = i - one.length + 1; k <= i; ++k)
                whole = whole && line.Has(k);
            // Bars whose window has a hole. If there were none, the comparison would have shown
            // nothing, hence the check after the loop.
            gaps += !whole;
            EXPECT_EQ(average.Has(i), whole) << one.formula << " at bar " << i;
        }
        EXPECT_GT(gaps, 0) << one.formula;
    }
}

// Four prices, or one that all trades had.
struct Candle {
    // Not explicit on purpose of use: a plain number in a list of candles converts to one with
    // four equal prices, as 9.4 does in the case of K210.
    Candle(double price) : Candle(price, price, price, price) {}
    Candle(double open, double high, double low, double close) : open(open), high(high), low(low), close(close) {}
    double open, high, low, close;
};

// What the last bar has in the formula's last line.
TEST_F(BuiltInFormulas, SayWhatTheirNamesMean) {
    const struct {
        CString name;
        int type;
        // For the formula's parameters in their order; when empty, none are handed over and the
        // formula works with its own.
        std::vector<double> params;
        std::vector<Candle> candles;
        // INVALID_VALUE stands for no figure. In the CR case the middle of the first candle, (2.04
        // + 2.02) / 2 = 2.03, is exactly the low of the second, and rounding in binary must not
        // make one smaller than the other.
        double expected;
        // Says what a simpler formula would get wrong and is printed on failure. For C131: 1.007 *
        // 1.1 = 1.1077, at three decimals the 1.108 of the first case, which expects 1. In the
        // second, 1.004 * 1.1 = 1.1044 gives 1.104, which the close of 1.1 does not reach, so 0 is
        // expected.
        const char* trap;
    } cases[] = {
        {"CR",
         INDEX_TECHNICAL,
         {2, 1, 1, 1, 1},
         {{2.03, 2.04, 2.02, 2.03}, {2.03, 2.05, 2.03, 2.05}, 2.05, 2.05},
         INVALID_VALUE,
         "no bar went below the middle of the one before, but for the last binary digit"},
        {"K165",
         INDEX_COLOR_KLINE,
         {},
         {20, 19, 18, 17, 16, 15, 14, 13, 12, 11, {10, 10.5, 10, 10.5}, {10.4, 10.4, 10.2, 10.3}},
         0,
         "prices were falling"},
        {"K210", INDEX_COLOR_KLINE, {}, {{10, 10, 9.5, 9.5}, 9.4, {9.5, 10, 9.5, 10}}, 0, "one price is no cross"},
        {"XRDS", INDEX_CONDITION, {}, {{10, 10, 9.5, 9.5}, {10.5, 10.5, 10.1, 10.2}}, 0, "a falling candle"},
        {"C131", INDEX_CONDITION, {}, {1.007, 1.108}, 1, "a fund's price has three decimals"},
        {"C131", INDEX_CONDITION, {}, {1.004, {1.05, 1.1, 1.033, 1.1}}, 0, "also when the last of them is 0"},
        {"C123", INDEX_CONDITION, {}, {9, 10, 10, 10, 10, 10, 10, 10, 10, 10, 9, 10}, 1, "an older low is equal"},
        {"W103", INDEX_CONDITION, {}, {10, 7, 9, 8, 9}, 0, "on the last bar the last low counts twice"},
        {"W105", INDEX_CONDITION, {}, {10, 7, 8.5, 7.5, 9, 8, 9}, 1, "there, and no more than three lows"},
        {"RED4", INDEX_CONDITION, {}, {{10, 11, 10, 11}}, 0, "the first day"},
        {"DMI", INDEX_TRADING, {}, {10, 11, 9}, 0, "the third day"},
        {"MTM卖出", INDEX_CONDITION, {1, 2}, {10, 11, 11.4}, 0, "an average that has just begun"},
    };
    for (const auto& one : cases) {
        std::vector<common::KlineBar> bars;
        // The date is a plain number that goes up by one, which gives valid days as long as a case
        // has no more than 31 candles.
        for (const Candle& candle : one.candles)
            bars.push_back(Bar(20240101 + bars.size(), candle.open, candle.high, candle.low, candle.close));
        CFormulaCalc& calc = Calculator(bars);
        calc.AddIndex(one.name, one.type, one.params);
        std::vector<CTechLineData> lines(calc.GetLineCount(one.name, one.type));
        // Points into lines, so that vector must not grow once the pointers are taken. Each record
        // gets room for as many values as there are bars before GetDrawData is called.
        std::vector<CTechLineData*> records;
        for (CTechLineData& line : lines) {
            line.AllocValues(static_cast<int>(bars.size()));
            records.push_back(&line);
        }
        // There is no call of Calc before it, so the drawing data alone has to bring about the
        // calculation. After a failure the last value would mean nothing, hence ASSERT.
        ASSERT_EQ(calc.GetDrawData(one.name, one.type, &records), 1) << one.name;
        // Compared without tolerance, since the expected figures are 0, 1 or the mark for no
        // value.
        EXPECT_EQ(lines.back().values.back().value, one.expected) << one.name << ": " << one.trap;
    }
}

// The first entry of values belongs to the bar numbered first, so a line needs 30 - first entries:
// MA2 begins at bar 9 and has 21.
struct KnownLine {
    const char* formula;
    const char* line;
    int first;  // the first bar with a value
    std::vector<double> values;
};

// Open, high, low, close.
constexpr double BARS[][4] = {{12.39, 12.48, 11.78, 11.88}, {11.9, 11.94, 11.61, 11.71},  {11.74, 11.85, 11.72, 11.79},
                              {11.86, 12, 11.76, 11.77},    {11.89, 12.39, 11.86, 12.27}, {12.15, 12.26, 12.08, 12.09},
                              {12.02, 12.13, 11.93, 12.04}, {12.12, 12.3, 11.99, 12.2},   {12.2, 12.26, 11.88, 12.08},
                              {12.2, 12.37, 11.84, 11.98},  {11.94, 12, 11.79, 11.99},    {11.97, 12.36, 11.89, 12.19},
                              {12.3, 12.36, 12.12, 12.32},  {12.31, 12.52, 12.23, 12.32}, {12.22, 12.27, 11.92, 11.94},
                              {11.9, 12.09, 11.45, 11.6},   {11.51, 11.54, 11.35, 11.53}, {11.45, 11.7, 11.36, 11.59},
                              {11.52, 11.65, 11.5, 11.52},  {11.5, 11.54, 11.34, 11.39},  {11.5, 11.77, 11.46, 11.59},
                              {11.56, 11.73, 11.25, 11.38}, {11.28, 11.52, 11.13, 11.47}, {11.43, 11.5, 11.42, 11.44},
                              {11.34, 11.46, 11.13, 11.2},  {11.19, 11.38, 11.02, 11.12}, {11.14, 11.3, 10.96, 11.27},
                              {11.35, 11.4, 11.21, 11.25},  {11.31, 11.67, 11.13, 11.48}, {11.5, 11.58, 11.44, 11.46}};

// Worked out apart from this program, each from its public definition, to four decimals. The definitions leave the
// beginning open: exponential averages begin with the first price, K and D with 50 until there are nine days, the
// averages of RSI with the first change.
const KnownLine KNOWN[] = {
    {"MA", "MA1", 4, {11.884, 11.926, 11.992, 12.074, 12.136, 12.078, 12.058, 12.088, 12.112,
                      12.16,  12.152, 12.074, 11.942, 11.796, 11.636, 11.526, 11.524, 11.494,
                      11.47,  11.454, 11.416, 11.322, 11.3,   11.256, 11.264, 11.316}},
    {"MA", "MA2", 9, {11.981, 11.992, 12.04,  12.093, 12.148, 12.115, 12.066, 12.015, 11.954, 11.898, 11.839,
                      11.799, 11.718, 11.633, 11.545, 11.471, 11.423, 11.397, 11.363, 11.359, 11.366}},
    {"MA", "MA3", 19, {11.91, 11.8955, 11.879, 11.863, 11.8465, 11.793, 11.7445, 11.706, 11.6585, 11.6285, 11.6025}},
    {"MA", "MA4", 29, {11.7287}},
    {"EXPMA", "EXP1", 0, {11.88,   11.8538, 11.844,  11.8326, 11.8999, 11.9292, 11.9462, 11.9853, 11.9998, 11.9968,
                          11.9957, 12.0256, 12.0709, 12.1092, 12.0832, 12.0089, 11.9352, 11.8821, 11.8264, 11.7592,
                          11.7332, 11.6789, 11.6467, 11.6149, 11.5511, 11.4848, 11.4517, 11.4207, 11.4298, 11.4345}},
    {"EXPMA", "EXP2", 0, {11.88,   11.8733, 11.8701, 11.8661, 11.882,  11.8901, 11.896,  11.9079, 11.9147, 11.9172,
                          11.9201, 11.9307, 11.9459, 11.9606, 11.9598, 11.9457, 11.9294, 11.9161, 11.9006, 11.8805,
                          11.8691, 11.85,   11.8351, 11.8196, 11.7953, 11.7688, 11.7492, 11.7296, 11.7199, 11.7097}},
    {"MACD", "DIF", 0, {0,       -0.0136, -0.0176, -0.0222, 0.0143,  0.0284,  0.0351,  0.0528,  0.0564,  0.0507,
                        0.0464,  0.0584,  0.0776,  0.0917,  0.0714,  0.0276,  -0.0127, -0.0393, -0.0652, -0.0952,
                        -0.1017, -0.1223, -0.1299, -0.1368, -0.1597, -0.1823, -0.1859, -0.1883, -0.1696, -0.1546}},
    {"MACD", "DEA", 0, {0,       -0.0027, -0.0057, -0.009,  -0.0043, 0.0022,  0.0088,  0.0176,  0.0254,  0.0304,
                        0.0336,  0.0386,  0.0464,  0.0554,  0.0586,  0.0524,  0.0394,  0.0237,  0.0059,  -0.0143,
                        -0.0318, -0.0499, -0.0659, -0.0801, -0.096,  -0.1133, -0.1278, -0.1399, -0.1458, -0.1476}},
    {"MACD", "MACD", 0, {0,       -0.0217, -0.0239, -0.0265, 0.0373,  0.0524,  0.0527,  0.0704,  0.0621,  0.0405,
                         0.0255,  0.0397,  0.0624,  0.0725,  0.0256,  -0.0497, -0.1041, -0.1259, -0.1423, -0.1618,
                         -0.1397, -0.1448, -0.128,  -0.1134, -0.1275, -0.1381, -0.1163, -0.0967, -0.0475, -0.014}},
    {"KDJ", "K", 0, {50,      50,      50,      50,      50,      50,      50,      50,      51.341,  50.0393,
                     46.7924, 53.9462, 65.4086, 67.8066, 52.0537, 39.3754, 31.3785, 27.7566, 23.3477, 16.9776,
                     18.3805, 15.6658, 20.3854, 24.3541, 19.8819, 17.6991, 24.5566, 28.3052, 40.2693, 48.4912}},
    {"KDJ", "D", 0, {50,      50,      50,      50,      50,      50,      50,      50,      50.447,  50.3111,
                     49.1382, 50.7409, 55.6301, 59.689,  57.1439, 51.2211, 44.6069, 38.9901, 33.776,  28.1765,
                     24.9112, 21.8294, 21.348,  22.3501, 21.5273, 20.2512, 21.6864, 23.8926, 29.3515, 35.7314}},
    {"KDJ", "J", 0, {50,      50,     50,      50,      50,      50,      50,     50,      53.129,  49.4957,
                     42.1007, 60.357, 84.9656, 84.042,  41.8735, 15.6841, 4.9217, 5.2896,  2.4912,  -5.4203,
                     5.3192,  3.3385, 18.46,   28.3623, 16.5911, 12.5947, 30.297, 37.1303, 62.1049, 74.0108}},
    {"RSI", "RSI1", 1, {0,       8.6022,  8.3857,  47.7897, 40.3015, 38.301,  48.1786, 42.1111, 37.4008, 38.2299,
                        53.1288, 60.5506, 60.5506, 36.3338, 25.4187, 23.6625, 28.7275, 26.2858, 22.0997, 39.7991,
                        30.9412, 38.034,  36.5331, 26.4958, 23.8723, 37.7424, 36.6734, 54.4706, 52.9187}},
    {"RSI", "RSI2", 1, {0,       4.1026,  4.0572,  26.2983, 24.1039, 23.5094, 29.5728, 27.7716, 26.3146, 26.7339,
                        34.8262, 39.5598, 39.5598, 31.5806, 26.3859, 25.4458, 27.8495, 26.7518, 24.7735, 33.0792,
                        29.3654, 32.8881, 32.3023, 27.9564, 26.6525, 33.0406, 32.6272, 41.7664, 41.2358}},
    {"RSI", "RSI3", 1, {0,       2.005,   1.9946,  13.7076, 13.1187, 12.9573, 16.3915, 15.9005, 15.4969, 15.7201,
                        20.1239, 22.8579, 22.8579, 20.6124, 18.8807, 18.546,  19.8174, 19.4479, 18.7696, 23.0766,
                        21.8096, 23.6834, 23.4876, 21.9714, 21.4889, 24.7233, 24.5824, 29.4099, 29.2401}},
    {"BOLL", "MID", 19, {11.91, 11.8955, 11.879, 11.863, 11.8465, 11.793, 11.7445, 11.706, 11.6585, 11.6285, 11.6025}},
    {"BOLL",
     "UPPER",
     19,
     {12.4684, 12.4711, 12.4925, 12.5012, 12.51, 12.4833, 12.4794, 12.4555, 12.397, 12.3445, 12.3032}},
    {"BOLL",
     "LOWER",
     19,
     {11.3516, 11.3199, 11.2655, 11.2248, 11.183, 11.1027, 11.0096, 10.9565, 10.92, 10.9125, 10.9018}},
    {"WR", "WR1", 9, {57.4713, 51.2821, 29.8507, 11.1111, 27.3973, 79.4521, 85.9813, 84.6154, 79.4872, 85.4701, 95.7627,
                      78.8136, 89.7638, 75.5396, 72.807,  92.7083, 86.6667, 61.7284, 64.1975, 35.8025, 38.2716}},
    {"WR", "WR2", 5, {44.8276, 44.8718, 28.3582, 49.2063, 74.5455, 65.5172, 31.0345, 8.6207, 27.3973,
                      79.4521, 85.9813, 84.6154, 79.4872, 85.4701, 94.6237, 66.6667, 75,     46.875,
                      51.5625, 89.0625, 86.6667, 59.7403, 48.2143, 26.7606, 29.5775}},
    {"BIAS", "BIAS1", 5, {1.4404,  0.7953,  1.4412,  0.0414,  -1.0735, -0.6079, 0.9106, 1.5943,  1.427,
                          -1.5122, -3.8143, -3.783,  -2.4684, -1.9574, -1.768,  0.4623, -1.0435, -0.1741,
                          -0.2181, -1.8548, -2.1701, -0.383,  -0.369,  1.6529,  1.4459}},
    {"BIAS",
     "BIAS2",
     11,
     {1.5904, 2.361, 1.9305, -1.3155, -4.0132, -4.1031, -3.2689, -3.5041, -4.0505, -2.0287, -3.3956, -2.2721, -2.0059,
      -3.2885, -3.1429, -1.3567, -1.2797, 0.7754, 0.6956}},
    {"BIAS", "BIAS3", 23, {-3.3512, -5.1517, -5.6328, -4.1836, -4.1772, -1.9432, -1.8941}},
    {"CCI",
     "CCI",
     13,
     {149.0741, -5.8804, -163.5171, -223.3047, -156.0412, -118.7262, -123.5841, -65.3086, -86.2873, -90.5095, -65.115,
      -96.5332, -110.619, -109.7328, -74.2291, 1.7099, 52.0775}},
    {"DMI",
     "PDI",
     14,
     {29.4505, 27.572, 26.9618, 26.6272, 20.8696, 20.8243, 24.8434, 20.5645, 20.5231, 20.1327, 19.6121, 12.1413, 11.879,
      10.8168, 16.2741, 18.2254}},
    {"DMI",
     "MDI",
     14,
     {17.3626, 22.428, 23.9437, 23.4714, 25.8696, 29.2842, 25.0522, 28.4274, 28.5714, 31.4159, 35.7759, 39.0728,
      39.5248, 40.3974, 32.5482, 25.1799}},
    {"DMI",
     "ADX",
     19,
     {12.6531, 8.4192, 9.3794, 11.1235, 13.7217, 16.8026, 22.7531, 31.647, 38.5985, 41.4218, 40.4441}},
    {"DMI", "ADXR", 25, {17.7031, 20.0331, 23.989, 26.2727, 27.0829}}};

TEST_F(BuiltInFormulas, TheBestKnownShowTheFiguresOfTheirDefinitions) {
    std::vector<common::KlineBar> bars;
    // The 30 bars become 1 to 30 January, so counting up the number gives valid dates.
    for (const auto& [open, high, low, close] : BARS)
        bars.push_back(Bar(20240101 + bars.size(), open, high, low, close));
    CFormulaCalc& calc = Calculator(bars);
    for (const KnownLine& known : KNOWN) {
        // No parameters are given, so the table holds for the library's own, such as 5 bars for
        // MA1. Whoever changes those must work out the figures anew.
        calc.AddIndex(known.formula, INDEX_TECHNICAL, {});
        calc.Calc(known.formula, INDEX_TECHNICAL);
        CCalcSeries values;
        // Two figures followed by hand. MA1 at bar 4: (11.88 + 11.71 + 11.79 + 11.77 + 12.27) / 5
        // = 11.884. K at bar 8: the nine lows and highs reach from 11.61 to 12.48, the close of
        // 12.08 stands at 54.023 percent of that, and (2 * 50 + 54.023) / 3 = 51.341; D is then (2
        // * 50 + 51.341) / 3 = 50.447.
        calc.GetLineData(known.formula, known.line, &values);
        // The loop reads 30 values, so a line of another length ends the test here.
        ASSERT_EQ(values.Count(), 30) << known.formula << " " << known.line;
        for (int i = 0; i < 30; ++i) {
            // Before first, a figure of any kind is an error, 0 included. From there on 0.00006 is
            // allowed, because rounding the table to four decimals can already make 0.00005. A
            // list that is too short makes at() throw, while surplus entries would go unnoticed.
            if (i < known.first)
                EXPECT_EQ(values[i], NO_VALUE) << known.line << " at bar " << i;
            else
                EXPECT_NEAR(values[i], known.values.at(i - known.first), 0.00006) << known.line << " at bar " << i;
        }
    }
}

}  // namespace
