/*
 * Computes two kinds of trailing stop that follow the price and change sides when it reaches them.
 * SAR and SARTURN share one walk, WalkSAR, which reports stop, turn and direction for each bar,
 * and each keeps only the part it needs. SARTDX has its own loop, which reads the stop of the bar
 * before from the result itself, so its bars must be filled in ascending order. In both, a stop
 * moves a fraction of the way to an extreme price, and that fraction grows up to a limit while the
 * trend makes progress.
 */
#include "formula/functions/StopAndReverse.h"

#include <algorithm>
#include <cmath>

#include "formula/functions/ArgumentChanges.h"
#include "formula/functions/CountRuns.h"
#include "formula/functions/Windows.h"

namespace {

constexpr double ACCELERATION_STEP = 0.02;  // whatever S is: S only sets where the acceleration begins

struct Range {
    double high;
    double low;

    static Range Join(const Range& a, const Range& b) { return {std::max(a.high, b.high), std::min(a.low, b.low)}; }
};

// Highest high and lowest low of the last n + 1 bars.
std::vector<Range> RangesOf(const std::vector<double>& high, const std::vector<double>& low, int n) {
    const int count = static_cast<int>(high.size());
    std::vector<Range> ranges(count);
    // The first complete window of n + 1 bars ends at bar n; entries before it stay zero and must
    // not be read.
    ForEachWindow(
        n, count, n + 1,
        [&](int i) -> Range {
            return {high[i], low[i]};
        },
        Range::Join, [&ranges](int i, const Range& range) { ranges[i] = range; });
    return ranges;
}

// One pass from bar n to the last one; emit(bar, stop, turned, rising).
template <class Emit>
void WalkSAR(int n, double s, double m, const IQuoteDataInterface& quotes, Emit emit) {
    const std::vector<double>& high = quotes.GetSeries(QUOTE_HIGH);
    const std::vector<double>& low = quotes.GetSeries(QUOTE_LOW);
    const std::vector<double>& close = quotes.GetSeries(QUOTE_CLOSE);
    const std::vector<Range> ranges = RangesOf(high, low, n);
    const int count = static_cast<int>(high.size());

    bool rising = close[0] > close[n - 1];
    double stop = rising ? ranges[n].low : ranges[n].high;
    double extreme = rising ? ranges[n].high : ranges[n].low;
    double acceleration = s / 100;
    // The first stop is reported as a turn, so SARTURN shows 1 or -1 at bar n already.
    emit(n, stop, true, rising);
    for (int i = n + 1; i < count; ++i) {
        // The stop moves before it is tested: from 10 with the extreme at 12 and an acceleration
        // of 0.02 it goes to 10.04, and that is compared with this bar. A mere touch counts as a
        // turn.
        stop += acceleration * (extreme - stop);
        const bool turns = rising ? stop >= low[i] : high[i] >= stop;
        if (turns) {
            rising = !rising;
            // extreme still belongs to the window that ended one bar earlier, as it is renewed
            // only below. The new stop therefore starts at the far end of the old trend.
            stop = extreme;
            acceleration = s / 100;
        }
        extreme = rising ? ranges[i].high : ranges[i].low;
        // Progress means beating the bar before, not the extreme. The bar of a turn is left out,
        // so a new trend takes its first step with S alone.
        if (!turns && (rising ? high[i] > high[i - 1] : low[i] < low[i - 1]))
            acceleration = std::min(acceleration + ACCELERATION_STEP, m / 100);
        emit(i, stop, turns, rising);
    }
}

template <class Emit>
bool CalcStops(const CCalcSeries& n, const CCalcSeries& s, const CCalcSeries& m, const IQuoteDataInterface& quotes,
               Emit emit) {
    ForEachChange(std::array{&n, &s, &m}, [&](int i) {
        const int bars = RoundCount(n[i]);
        // The walk starts at bar N and reads the window ending there, so that bar must exist.
        if (bars < 1 || bars >= n.Count())
            return false;
        // The walk writes from bar N to the end, whatever i is; i only tells where the arguments
        // are read.
        WalkSAR(bars, s[i], m[i], quotes, emit);
        return true;
    });
    return true;
}

}  // namespace

bool CalcSAR(CCalcSeries& result, const CCalcSeries& n, const CCalcSeries& s, const CCalcSeries& m,
             IQuoteDataInterface& quotes) {
    return CalcStops(n, s, m, quotes, [&result](int i, double stop, bool, bool) { result[i] = stop; });
}

bool CalcSARTURN(CCalcSeries& result, const CCalcSeries& n, const CCalcSeries& s, const CCalcSeries& m,
                 IQuoteDataInterface& quotes) {
    // Bars that the walk does not reach, those before N, read as 0 here, while SAR leaves them
    // unwritten.
    result.Fill(result.Count(), 0);
    return CalcStops(n, s, m, quotes, [&result](int i, double, bool turned, bool rising) {
        result[i] = !turned ? 0 : rising ? 1 : -1;
    });
}

bool CalcSARTDX(CCalcSeries& result, const CCalcSeries& n, const CCalcSeries& s, const CCalcSeries& m,
                IQuoteDataInterface& quotes) {
    const std::vector<double>& high = quotes.GetSeries(QUOTE_HIGH);
    const std::vector<double>& low = quotes.GetSeries(QUOTE_LOW);
    const int count = result.Count();
    double extreme = NO_VALUE;
    bool rising = true;
    ForEachChange(std::array{&n, &s, &m}, [&](int first) {
        // Fractions are cut off before rounding, so 3.9 means 3 bars.
        const int bars = RoundCount(std::trunc(n[first]));
        if (bars < 1 || first < bars - 1)
            return false;
        const double step = s[first] / 100;
        const double limit = m[first] / 100;
        double acceleration = step;
        for (int i = first; i < count; ++i) {
            // A line starts as rising, from the lowest low and highest high of the last N bars. At
            // bar 0 N must be 1, so the first test holds and the bar before is not asked for.
            if (i == bars - 1 || !result.Has(i - 1)) {
                rising = true;
                extreme = *std::max_element(high.begin() + i + 1 - bars, high.begin() + i + 1);
                result[i] = *std::min_element(low.begin() + i + 1 - bars, low.begin() + i + 1);
                continue;
            }
            const double before = result[i - 1];
            const double lows = std::min(low[i - 1], low[i]);
            const double highs = std::max(high[i - 1], high[i]);
            if (rising && before > low[i]) {
                rising = false;
                acceleration = step;
                // The new stop is one step below the old high, but not under the last two highs:
                // with extreme 20, lowest price 14 and a step of 0.02 it is 20 - 6 * 0.02 = 19.88.
                // The extreme may only be replaced afterwards.
                result[i] = std::max(extreme - (extreme - std::min(before, lows)) * acceleration, highs);
                extreme = low[i];
            } else if (rising) {
                // A new high raises the acceleration first, so it already counts in this bar's
                // stop.
                if (high[i] > extreme) {
                    acceleration = std::min(acceleration + step, limit);
                    extreme = high[i];
                }
                // The stop may not rise above the last two lows, or it would lie inside the bars
                // it trails.
                result[i] = std::min(before + (extreme - before) * acceleration, lows);
            } else if (high[i] > before) {
                rising = true;
                acceleration = step;
                // A turn up takes the lower of the last two lows as it stands; the acceleration
                // comes in from the next bar on.
                result[i] = lows;
                extreme = high[i];
            } else {
                if (extreme > low[i]) {
                    acceleration = std::min(acceleration + step, limit);
                    extreme = low[i];
                }
                // Mirror image of the rising case: the stop falls towards the low but stays at or
                // above the last two highs.
                result[i] = std::max(before - (before - extreme) * acceleration, highs);
            }
        }
        return true;
    });
    return true;
}
