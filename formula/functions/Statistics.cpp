#include "formula/functions/Statistics.h"

#include <cmath>

#include "formula/functions/CountRuns.h"
#include "formula/functions/Windows.h"

namespace {

// Pairs of values joined by their means, not by sums of squares, which would cancel to rounding dirt when the values
// are large and close together. One series alone is paired with itself.
struct Moments {
    double count = 0;
    double meanX = 0;
    double meanY = 0;
    double product = 0;  // of the deviations from both means

    static Moments Join(const Moments& a, const Moments& b) {
        if (a.count == 0)
            return b;
        if (b.count == 0)
            return a;
        const double count = a.count + b.count;
        const double share = b.count / count;
        const double x = b.meanX - a.meanX;
        const double y = b.meanY - a.meanY;
        return {count, a.meanX + x * share, a.meanY + y * share, a.product + b.product + x * y * a.count * share};
    }

    // N times the sum of x·y less the product of the sums, with N as the formula gives it
    double Spread(double n) const { return n * product + (n - count) * count * meanX * meanY; }
};

// formula(moments, N) gives a window's value; one that is not a number is left out.
template <class Formula>
bool CalcMoments(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& y, const CCalcSeries& n, int minimum,
                 Formula formula) {
    for (const CCountRun& run : CountRuns(n)) {
        if (run.count < minimum)
            continue;
        ForEachWindow(
            std::max(run.first, run.count - 1), run.end, run.count,
            [&](int i) -> Moments {
                return x.Has(i) && y.Has(i) ? Moments{1, x[i], y[i], 0} : Moments{};
            },
            Moments::Join,
            [&](int i, const Moments& window) {
                const double value = formula(window, run.exact);
                if (window.count > 0 && !std::isnan(value))
                    result[i] = value;
            });
    }
    return true;
}

struct Line {
    double slope;
    double atBar;  // the line's value at the current bar
};

// The regression of the values on their bar numbers; emit(bar, line). The sums nearly cancel: with the digits of a
// double alone, a price that stands still would rise and fall by more than comparisons overlook.
template <class Emit>
bool ForEachLine(const CCalcSeries& x, const CCalcSeries& n, Emit emit) {
    using Real = long double;
    struct Sums {
        Real present = 0;
        Real y = 0;
        Real j = 0;
        Real jj = 0;
        Real jy = 0;
    };
    for (const CCountRun& run : CountRuns(n)) {
        ForEachWindow(
            std::max(run.first, run.count - 1), run.end, run.count,
            [&x](int j) -> Sums {
                return x.Has(j) ? Sums{1, x[j], Real(j), Real(j) * j, Real(j) * x[j]} : Sums{};
            },
            [](const Sums& a, const Sums& b) -> Sums {
                return {a.present + b.present, a.y + b.y, a.j + b.j, a.jj + b.jj, a.jy + b.jy};
            },
            [&](int i, const Sums& sums) {
                const Real count = run.exact;
                const Real slope = (count * sums.jy - sums.y * sums.j) / (count * sums.jj - sums.j * sums.j);
                if (sums.present > 0 && !std::isnan(slope))
                    emit(i, Line{double(slope), double(i * slope + sums.y / count - slope * sums.j / count)});
            });
    }
    return true;
}

}  // namespace

bool CalcAVEDEV(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    for (const CCountRun& run : CountRuns(n)) {
        for (int i = std::max(run.first, run.count - 1); i < run.end && run.count >= 1; ++i) {
            double sum = 0;
            bool complete = true;
            for (int k = i - run.count + 1; k <= i; ++k) {
                complete = complete && x.Has(k);
                sum += x[k];
            }
            if (!complete)
                continue;
            const double mean = MeanOf(sum, run.exact, x[i]);
            double deviation = 0;
            for (int k = i - run.count + 1; k <= i; ++k)
                deviation += std::abs(x[k] - mean);
            result[i] = deviation / run.exact;
        }
    }
    return true;
}

bool CalcDEVSQ(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    return CalcMoments(result, x, x, n, 1, [](const Moments& window, double n) {
        const double off = window.meanX - window.meanX * (window.count / n);
        return window.product + window.count * off * off;
    });
}

bool CalcFORCAST(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    return ForEachLine(x, n, [&result](int i, const Line& line) { result[i] = line.atBar; });
}

bool CalcSLOPE(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    return ForEachLine(x, n, [&result](int i, const Line& line) { result[i] = line.slope; });
}

bool CalcSTD(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    return CalcMoments(result, x, x, n, 2, [](const Moments& window, double n) {
        return std::sqrt(std::abs(window.Spread(n)) / ((n - 1) * n));
    });
}

bool CalcSTDP(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    return CalcMoments(result, x, x, n, 1,
                       [](const Moments& window, double n) { return std::sqrt(std::abs(window.Spread(n)) / (n * n)); });
}

bool CalcVAR(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    return CalcMoments(result, x, x, n, 2,
                       [](const Moments& window, double n) { return window.Spread(n) / ((n - 1) * n); });
}

bool CalcVARP(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    return CalcMoments(result, x, x, n, 1, [](const Moments& window, double n) { return window.Spread(n) / (n * n); });
}

bool CalcCOVAR(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& y, const CCalcSeries& n) {
    return CalcMoments(result, x, y, n, 2,
                       [](const Moments& window, double n) { return window.Spread(n) / ((n - 1) * n); });
}
