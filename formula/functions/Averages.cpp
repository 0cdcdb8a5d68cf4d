/*
 * Smooths a line bar by bar, either over a sliding window or recursively from the previous
 * average. The windowed averages split N into runs of equal values with CountRuns and let
 * ForEachWindow join the bars of each window. The recursive ones carry the last average across
 * changes of N and across bars without a value: such a bar leaves a gap in the result, but
 * smoothing goes on from the old level. A new N therefore changes the speed of smoothing and does
 * not start it afresh.
 */
#include "formula/functions/Averages.h"

#include "formula/functions/CountRuns.h"
#include "formula/functions/Windows.h"

namespace {

// Gives Count() when the line has no value, so that loops starting there do not run.
int FirstValue(const CCalcSeries& x) {
    int bar = 0;
    while (bar < x.Count() && !x.Has(bar))
        ++bar;
    return bar;
}

// A missing bar, or a bar number below 0, adds nothing to a sum.
double OrZero(const CCalcSeries& x, int bar) {
    return bar >= 0 && x.Has(bar) ? x[bar] : 0;
}

double Add(double a, double b) {
    return a + b;
}

// An average that has come nearer to a new value; `rest` is the part of the way that is left. A value that stands still
// is met to the last bit: two averages of it must not cross each other.
double Towards(double value, double last, double rest) {
    // From 10 towards 20 with a rest of 0.8 this gives 20 + 0.8 * (10 - 20) = 12. When both are
    // equal the difference is exactly 0, so rounding cannot move the average.
    return value + rest * (last - value);
}

// Recursive averages that begin with the plain mean of their first full window.
template <class Next>
bool CalcSeeded(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n, Next next) {
    const int start = FirstValue(x);
    bool started = false;
    double last = 0;
    for (const CCountRun& run : CountRuns(n)) {
        if (run.count < 1)
            continue;
        for (int i = std::max(run.first, start); i < run.end; ++i) {
            // Once seeded, a bar without a value ends in the last branch: it gets no result and
            // `last` waits for the next value.
            if (started && x.Has(i)) {
                last = next(last, x[i], run.exact);
            } else if (!started && i - run.count + 1 >= 0) {
                // With N = 3 and values from bar 0 on, bars 0 and 1 stay empty and bar 2 begins
                // with the mean of bars 0 to 2. A window without a single value does not count as
                // a start, and the next bar tries again.
                last = 0;
                for (int k = i - run.count + 1; k <= i; ++k) {
                    last += OrZero(x, k);
                    started = started || x.Has(k);
                }
                last = MeanOf(last, run.exact, x[i]);
            } else {
                continue;
            }
            if (started)
                result[i] = last;
        }
    }
    return true;
}

}  // namespace

// Missing values lower the sum, not the divisor.
bool CalcMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    const int start = FirstValue(x);
    for (const CCountRun& run : CountRuns(n)) {
        if (run.count < 1)
            continue;
        // The window must fit into the line and the line must have begun: with N = 5 and the first
        // value at bar 7, the first result is at bar 7.
        const int first = std::max({run.first, start, run.count - 1});
        int hasValue = first < run.end ? first - run.count + 1 : run.end;  // from the first full window on
        // A later run can begin inside a gap of X; its results wait until its windows have met a
        // value.
        while (hasValue < run.end && !x.Has(hasValue))
            ++hasValue;
        const double divisor = run.exact;
        ForEachWindow(
            first, run.end, run.count, [&x](int i) { return OrZero(x, i); }, Add,
            [&](int i, double sum) {
                if (i >= hasValue)
                    result[i] = MeanOf(sum, divisor, x[i]);
            });
    }
    return true;
}

bool CalcWMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    struct Part {
        double length = 0;
        double sum = 0;
        double weighted = 0;  // the oldest bar once, the next one twice ...
        int present = 0;
    };
    const int start = FirstValue(x);
    for (const CCountRun& run : CountRuns(n)) {
        // A missing bar keeps its weight in this divisor although it adds nothing to the sum.
        const double weights = run.count * (run.count + 1.0) / 2;
        ForEachWindow(
            std::max({run.first, start, run.count - 1}), run.end, run.count,
            [&x](int i) -> Part {
                const double value = OrZero(x, i);
                return {1, value, value, x.Has(i) ? 1 : 0};
            },
            [](const Part& a, const Part& b) -> Part {
                // Putting b after a raises the weights in b by a.length, hence the plain sum in
                // each part. For the values 1, 2, 3 the first two give 1 + 2 + 1 * 2 = 5, the
                // third makes it 5 + 3 + 2 * 3 = 14, and the weights are 6.
                return {a.length + b.length, a.sum + b.sum, a.weighted + b.weighted + a.length * b.sum,
                        a.present + b.present};
            },
            [&](int i, const Part& window) {
                if (window.present > 0)
                    result[i] = MeanOf(window.weighted, weights, x[i]);
            });
    }
    return true;
}

bool CalcXMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    struct Part {
        double sum = 0;
        int present = 0;
    };
    const int total = x.Count();
    for (const CCountRun& run : CountRuns(n)) {
        if (run.count < 1)
            continue;
        // Half of the window lies ahead; from twice the number of bars on it holds them all.
        const int length = std::min(run.count, 2 * total + 1);
        // The window ends this many bars after the bar it is for: N = 5 covers two bars on each
        // side, N = 4 two before and one after.
        const int ahead = length - 1 - length / 2;
        ForEachWindow(
            run.first + ahead, run.end + ahead, length,
            [&](int i) -> Part {
                // Positions beyond either end count as missing. The divisor is the number of
                // values present, so the average does not sink at the edges.
                return i >= 0 && i < total && x.Has(i) ? Part{x[i], 1} : Part{};
            },
            [](const Part& a, const Part& b) -> Part {
                return {a.sum + b.sum, a.present + b.present};
            },
            [&](int i, const Part& window) {
                if (window.present > 0)
                    result[i - ahead] = MeanOf(window.sum, window.present, x[i - ahead]);
            });
    }
    return true;
}

bool CalcEMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    bool started = false;
    double last = 0;
    for (const CCountRun& run : CountRuns(n)) {
        const bool smooths = run.exact != NO_VALUE && run.exact > 0;
        // N = 9 leaves 8 / 10 of the way, so a new value weighs 0.2. Without an N above 0 the rest
        // is 0 and the result is the value itself.
        const double rest = smooths ? (run.exact - 1) / (run.exact + 1) : 0;
        for (int i = run.first; i < run.end; ++i) {
            if (!x.Has(i))
                continue;
            last = started ? Towards(x[i], last, rest) : x[i];
            started = true;
            result[i] = last;
        }
    }
    return true;
}

// Takes the same step as CalcEMA but begins with the mean of a window, so with a constant N at
// least the first N - 1 bars stay empty.
bool CalcEXPMEMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    return CalcSeeded(result, x, n,
                      [](double last, double value, double n) { return Towards(value, last, (n - 1) / (n + 1)); });
}

// A new value weighs 1 / N: N = 4 leaves 3 / 4 of the way.
bool CalcMEMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    return CalcSeeded(result, x, n,
                      [](double last, double value, double n) { return Towards(value, last, (n - 1) / n); });
}

bool CalcSMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n, const CCalcSeries& m) {
    bool started = false;
    double last = 0;
    double length = 0, share = 0, rest = 0;  // worked out anew only for another length or share
    for (int i = 0; i < x.Count(); ++i) {
        // A bar with an unusable N or M is passed over and keeps `last`. N not below M keeps the
        // rest between 0 and 1.
        if (!x.Has(i) || !n.Has(i) || !m.Has(i) || n[i] <= 0 || m[i] <= 0 || n[i] < m[i])
            continue;
        if (n[i] != length || m[i] != share) {
            length = n[i];
            share = m[i];
            rest = (length - share) / length;
        }
        last = started ? Towards(x[i], last, rest) : x[i];
        started = true;
        result[i] = last;
    }
    return true;
}

bool CalcDMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& a) {
    bool started = false;
    double last = 0;
    for (int i = 0; i < x.Count(); ++i) {
        if (!x.Has(i))
            continue;
        // Without a weight below 1 the average jumps to the value; a weight of 0.3 leaves 0.7 of
        // the way.
        last = started && a.Has(i) && a[i] < 1 ? Towards(x[i], last, 1 - a[i]) : x[i];
        started = true;
        result[i] = last;
    }
    return true;
}

bool CalcTMA(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n, const CCalcSeries& m) {
    // Begins at 0 and not at the first value: N = 0.9 and M = 0.1 on a constant 10 give 1, then
    // 1.9, and so on towards 10.
    double last = 0;
    for (int i = 0; i < x.Count(); ++i) {
        if (!x.Has(i) || !n.Has(i) || !m.Has(i))
            continue;
        last = n[i] * last + m[i] * x[i];
        result[i] = last;
    }
    return true;
}
