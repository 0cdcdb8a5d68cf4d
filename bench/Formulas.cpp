/*
 * Sets the formula engine against plain C++ loops over the same made-up bars. Loop copies the
 * prices into vectors and times a handwritten function; Formula compiles a source text, puts it
 * into a store and times nothing but repeated Calc calls. COMPARE registers both under one name,
 * so their figures can be read side by side. The single Formula runs after it vary the window
 * length, and WholeLibrary calculates the formulas that its store holds once CFormulaIndexFile has
 * been constructed on it.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cmath>
#include <functional>

#include "formula/engine/FormulaCalc.h"
#include "formula/library/FormulaIndexFile.h"

// Aims: within 3 times the time of a plain loop that does the same arithmetic over 10000 bars; longer windows cost the
// same; the whole built-in library over 800 bars in 100 ms.
namespace {

// Nothing here is random, so the same count always gives the same bars. A bar opens at the close
// before it, the first at 10. High and low lie 0.2 beyond open and close, so their distance is at
// least 0.4 and KdjLoop never divides by zero.
std::vector<common::KlineBar> MakeBars(int count) {
    std::vector<common::KlineBar> bars(count);
    double close = 10;
    for (int i = 0; i < count; ++i) {
        common::KlineBar& bar = bars[i];
        // A date as year, month and day, followed by nine digits for the time. Months have 28 days
        // here, so a year has 336 bars: i = 30 gives 19900203 and i = 336 gives 19910101. The ull
        // widens the sum to 64 bits before the multiplication, which an int could not hold.
        bar.time = (19900101 + i / 336 * 10000ull + i / 28 % 12 * 100 + i % 28) * 1000000000ull;
        bar.open = close;
        close = 10 + 4 * std::sin(i * 0.013) + std::cos(i * 1.9);
        bar.close = close;
        bar.high = std::max(bar.open, close) + 0.2;
        bar.low = std::min(bar.open, close) - 0.2;
        bar.volume = 100000 + i * 7919 % 50000;
        bar.amount = close * bar.volume;
    }
    return bars;
}

struct Prices {
    explicit Prices(const std::vector<common::KlineBar>& bars) {
        for (const common::KlineBar& bar : bars) {
            high.push_back(bar.high);
            low.push_back(bar.low);
            close.push_back(bar.close);
        }
    }
    std::vector<double> high, low, close;
};

using Lines = std::vector<std::vector<double>>;

// Keeps a running sum, so a bar costs one addition and at most one subtraction whatever n is. The
// first n - 1 results are 0: 1, 2, 3, 4 with n = 3 gives 0, 0, 2, 3.
std::vector<double> MeanLoop(const std::vector<double>& x, int n) {
    std::vector<double> result(x.size());
    double sum = 0;
    for (int i = 0; i < static_cast<int>(x.size()); ++i) {
        sum += x[i];
        if (i >= n)
            sum -= x[i - n];
        result[i] = i >= n - 1 ? sum / n : 0;
    }
    return result;
}

// Each result mixes m parts of the new value with n - m parts of the result before it, starting
// from the first value itself. With n = 3 and m = 1, the values 3, 6 give 3, 4. The input must not
// be empty, because x[0] is read unchecked.
std::vector<double> SmoothLoop(const std::vector<double>& x, double n, double m) {
    std::vector<double> result(x.size());
    result[0] = x[0];
    for (size_t i = 1; i < x.size(); ++i)
        result[i] = (m * x[i] + (n - m) * result[i - 1]) / n;
    return result;
}

Lines MaLoop(const Prices& p) {
    return {MeanLoop(p.close, 5)};
}
// An EMA over N bars is this smoothing with n = N + 1 and m = 2, so 12 turns into 13. In the same
// way MacdLoop has 27 for 26 and 10 for 9.
Lines EmaLoop(const Prices& p) {
    return {SmoothLoop(p.close, 13, 2)};
}

Lines MacdLoop(const Prices& p) {
    const std::vector<double> fast = SmoothLoop(p.close, 13, 2);
    const std::vector<double> slow = SmoothLoop(p.close, 27, 2);
    std::vector<double> dif(fast.size()), macd(fast.size());
    for (size_t i = 0; i < dif.size(); ++i)
        dif[i] = fast[i] - slow[i];
    const std::vector<double> dea = SmoothLoop(dif, 10, 2);
    for (size_t i = 0; i < dif.size(); ++i)
        macd[i] = (dif[i] - dea[i]) * 2;
    return {dif, dea, macd};
}

Lines KdjLoop(const Prices& p) {
    const int count = static_cast<int>(p.close.size());
    std::vector<double> rsv(count), j(count);
    for (int i = 0; i < count; ++i) {
        // A window of nine bars including this one, cut short at the start: bar 3 looks at bars 0
        // to 3. It is searched anew for each bar, so unlike MeanLoop the cost grows with the
        // window.
        const int first = std::max(i - 8, 0);
        double high = p.high[first], low = p.low[first];
        for (int k = first + 1; k <= i; ++k) {
            high = std::max(high, p.high[k]);
            low = std::min(low, p.low[k]);
        }
        rsv[i] = (p.close[i] - low) / (high - low) * 100;
    }
    const std::vector<double> k = SmoothLoop(rsv, 3, 1);
    const std::vector<double> d = SmoothLoop(k, 3, 1);
    for (int i = 0; i < count; ++i)
        j[i] = 3 * k[i] - 2 * d[i];
    return {k, d, j};
}

Lines RsiLoop(const Prices& p) {
    const size_t count = p.close.size();
    // Bar 0 has no bar before it, so both values stay 0 there.
    std::vector<double> up(count), change(count);
    for (size_t i = 1; i < count; ++i) {
        up[i] = std::max(p.close[i] - p.close[i - 1], 0.0);
        change[i] = std::abs(p.close[i] - p.close[i - 1]);
    }
    Lines lines;
    for (const int n : {6, 12, 24}) {
        const std::vector<double> rise = SmoothLoop(up, n, 1);
        // Holds the smoothed size of all changes at first, then is overwritten in place with the
        // finished ratio.
        std::vector<double> rsi = SmoothLoop(change, n, 1);
        for (size_t i = 0; i < count; ++i)
            rsi[i] = rise[i] / rsi[i] * 100;
        lines.push_back(rsi);
    }
    return lines;
}

Lines BollLoop(const Prices& p) {
    const int count = static_cast<int>(p.close.size());
    std::vector<double> mid = MeanLoop(p.close, 20), upper(count), lower(count);
    // The mean is there only from bar 19 on, and before that the bands stay 0 as it does. The 20
    // squares are divided by 19, as for the deviation of a sample.
    for (int i = 19; i < count; ++i) {
        double squares = 0;
        for (int k = i - 19; k <= i; ++k)
            squares += (p.close[k] - mid[i]) * (p.close[k] - mid[i]);
        upper[i] = mid[i] + 2 * std::sqrt(squares / 19);
        lower[i] = mid[i] - 2 * std::sqrt(squares / 19);
    }
    return {mid, upper, lower};
}

void Loop(benchmark::State& state, Lines (*loop)(const Prices&)) {
    const Prices prices(MakeBars(10000));
    for (auto _ : state)
        benchmark::DoNotOptimize(loop(prices));
}

// The calculator finds the formula by name and type, so the name set here must be the one given to
// AddIndex and Calc.
void Formula(benchmark::State& state, const char* source) {
    CFormulaCalc::Services services;
    services.store = std::make_shared<CFormulaStore>();
    auto formula = std::make_shared<CIndexFormula>();
    formula->SetName("TEST");
    formula->SetContent(source);
    CompileFormula(*formula);
    services.store->Add(formula);
    CFormulaCalc calc(nullptr, services);
    common::CodeProperty code;
    code.priceUnit = 1;
    calc.SetRequest(code, 16, MakeBars(10000), 0);
    calc.AddIndex("TEST", INDEX_TECHNICAL, {});
    for (auto _ : state)
        calc.Calc("TEST", INDEX_TECHNICAL);
}

// Makes two benchmarks, for example Loop/MA and Formula/MA. The last line has no semicolon because
// the place of use supplies it.
#define COMPARE(name, loop, source)                                     \
    BENCHMARK_CAPTURE(Loop, name, loop)->Unit(benchmark::kMicrosecond); \
    BENCHMARK_CAPTURE(Formula, name, source)->Unit(benchmark::kMicrosecond)

COMPARE(MA, MaLoop, "MA(CLOSE,5)");
COMPARE(EMA, EmaLoop, "EMA(CLOSE,12)");
COMPARE(MACD, MacdLoop, "DIF:EMA(CLOSE,12)-EMA(CLOSE,26);DEA:EMA(DIF,9);MACD:(DIF-DEA)*2,COLORSTICK");
COMPARE(KDJ, KdjLoop, "RSV:=(CLOSE-LLV(LOW,9))/(HHV(HIGH,9)-LLV(LOW,9))*100;K:SMA(RSV,3,1);D:SMA(K,3,1);J:3*K-2*D");
COMPARE(RSI, RsiLoop,
        "LC:=REF(CLOSE,1);RSI1:SMA(MAX(CLOSE-LC,0),6,1)/SMA(ABS(CLOSE-LC),6,1)*100;"
        "RSI2:SMA(MAX(CLOSE-LC,0),12,1)/SMA(ABS(CLOSE-LC),12,1)*100;"
        "RSI3:SMA(MAX(CLOSE-LC,0),24,1)/SMA(ABS(CLOSE-LC),24,1)*100");
COMPARE(BOLL, BollLoop, "MID:MA(CLOSE,20);UPPER:MID+2*STD(CLOSE,20);LOWER:MID-2*STD(CLOSE,20)");
// To be read in pairs: 2000 bars here against 5 in MA, LongHHV against ShortHHV, and LongSTD
// against the 20 bars within BOLL.
BENCHMARK_CAPTURE(Formula, LongMA, "MA(CLOSE,2000)")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Formula, LongHHV, "HHV(CLOSE,2000)")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Formula, ShortHHV, "HHV(CLOSE,5)")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Formula, LongSTD, "STD(CLOSE,2000)")->Unit(benchmark::kMicrosecond);

void WholeLibrary(benchmark::State& state) {
    CFormulaCalc::Services services;
    services.store = std::make_shared<CFormulaStore>();
    const CFormulaIndexFile file(*services.store);
    CFormulaCalc calc(nullptr, services);
    common::CodeProperty code;
    code.priceUnit = 1;
    calc.SetRequest(code, 16, MakeBars(800), 0);
    std::vector<std::pair<CString, int>> formulas;
    // The type is kept beside the name, since AddIndex and Calc need both.
    for (const int type : {1, 2, 4, 8}) {
        for (int i = 0; i < services.store->GetFormulaCount(type); ++i)
            formulas.emplace_back(services.store->GetFormulaAt(type, i)->GetName(), type);
    }
    for (const auto& [name, type] : formulas)
        calc.AddIndex(name, type, {});
    for (auto _ : state) {
        for (const auto& [name, type] : formulas)
            calc.Calc(name, type);
    }
    // The time depends on how many formulas were found, so the number is shown with it; an empty
    // library would show as 0.
    state.SetLabel(std::to_string(formulas.size()) + " formulas");
}
BENCHMARK(WholeLibrary)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
