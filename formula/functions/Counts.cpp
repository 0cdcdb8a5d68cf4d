/*
 * Counts, sums and shifts bars. Some functions build on others: COUNT subtracts two figures of
 * BARSCOUNT, and BARSSINCEN looks up the distances that BARSNEXT finds from the end. SUM and MULAR
 * join their windows with ForEachWindow, where an N that is missing or too small means from the
 * first bar on. The four shifts differ in direction and in what they do when the source bar lies
 * outside the line.
 */
#include "formula/functions/Counts.h"

#include <cmath>

#include "formula/functions/Conditions.h"
#include "formula/functions/CountRuns.h"
#include "formula/functions/Windows.h"

namespace {

// Bars since the last true one; the true bar itself counts `onTrue`.
bool CalcSinceLast(CCalcSeries& result, const CCalcSeries& x, double onTrue) {
    // Starts as if a true bar stood just before the line: false, false, true, false gives 1, 2, 0,
    // 1 when `onTrue` is 0.
    double count = 0;
    for (int i = 0; i < x.Count(); ++i) {
        count = IsTrue(x, i) ? onTrue : count + 1;
        result[i] = count;
    }
    return true;
}

// Compares exactly, so a tiny value that IsTrue may take for zero counts here.
bool IsNotZero(const CCalcSeries& x, int bar) {
    return x.Has(bar) && x[bar] != 0;
}

// The value `offset` bars away. With `holds` a bar without one repeats the value before it.
bool CalcOffset(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& a, int direction, bool holds) {
    int held = -1;
    for (const CCountRun& run : CountRuns(a)) {
        for (int i = run.first; i < run.end; ++i) {
            // Widened to 64 bits so that adding a large count to the bar cannot overflow.
            const int64_t from = i + int64_t{direction} * run.count;
            const bool found = run.exact != NO_VALUE && from >= 0 && from < x.Count();
            if (found)
                held = static_cast<int>(from);
            // Keeps the position and not the value. Looking 2 ahead in 10 bars, bars 8 and 9
            // repeat bar 9; looking 2 back, bars 0 and 1 stay empty, as nothing is held yet.
            if (found || (holds && held >= 0))
                result.CopyBar(i, x, held);
        }
    }
    return true;
}

}  // namespace

bool CalcBARSCOUNT(CCalcSeries& result, const CCalcSeries& x) {
    int count = 0;
    for (int i = 0; i < x.Count(); ++i) {
        count += IsTrue(x, i);
        result[i] = count;
    }
    return true;
}

bool CalcBARSLAST(CCalcSeries& result, const CCalcSeries& x) {
    return CalcSinceLast(result, x, 0);
}

bool CalcBARSLASTCOUNT(CCalcSeries& result, const CCalcSeries& x) {
    return CalcSinceLast(result, x, 1);
}

bool CalcBARSNEXT(CCalcSeries& result, const CCalcSeries& x) {
    int next = -1;
    // Goes backwards, so the next true bar is already known. Bars after the last true one stay
    // empty.
    for (int i = x.Count() - 1; i >= 0; --i) {
        if (IsNotZero(x, i))
            next = i;
        if (next >= 0)
            result[i] = next - i;
    }
    return true;
}

bool CalcBARSSINCE(CCalcSeries& result, const CCalcSeries& x) {
    int first = -1;
    for (int i = 0; i < x.Count(); ++i) {
        if (first < 0 && IsTrue(x, i))
            first = i;
        // Gives -1 until the first true bar, which itself gets 0.
        result[i] = first < 0 ? -1 : i - first;
    }
    return true;
}

bool CalcBARSSINCEN(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    CCalcSeries next;  // distance to the next true bar
    next.Reset(x.Count());
    CalcBARSNEXT(next, x);
    for (const CCountRun& run : CountRuns(n)) {
        for (int i = run.first; i < run.end; ++i) {
            const int begin = std::max(i - run.count + 1, 0);
            // A count of 0 puts `begin` after i, perhaps past the end, so that is tested before
            // `next` is read.
            const bool found = begin <= i && next.Has(begin) && begin + next[begin] <= i;
            // With N = 5 at bar 10 the window begins at 6; a distance of 1 there means bar 7 was
            // the first true one, 3 bars ago.
            result[i] = found ? i - begin - next[begin] : -1;
        }
    }
    return true;
}

bool CalcCOUNT(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    CCalcSeries soFar;
    soFar.Reset(x.Count());
    CalcBARSCOUNT(soFar, x);
    for (const CCountRun& run : CountRuns(n)) {
        for (int i = run.first; i < run.end; ++i) {
            // N = 3 at bar 7 takes soFar[7] - soFar[4], which leaves bars 5 to 7. A negative N, or
            // one longer than the history, counts from the first bar.
            const bool wholeWindow = run.count >= 0 && i >= run.count;
            result[i] = soFar[i] - (wholeWindow ? soFar[i - run.count] : 0);
        }
    }
    return true;
}

bool CalcSUM(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    for (const CCountRun& run : CountRuns(n)) {
        const bool all = run.exact == NO_VALUE || run.exact < 1;
        // A window of run.end bars reaches back to bar 0 from each bar of the run; positions
        // before it add 0. Early bars get the sum of what there is.
        ForEachWindow(
            run.first, run.end, all ? run.end : run.count, [&x](int i) { return i >= 0 && x.Has(i) ? x[i] : 0.0; },
            [](double a, double b) { return a + b; }, [&result](int i, double sum) { result[i] = sum; });
    }
    return true;
}

bool CalcSUMBARS(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& a) {
    for (int i = 0; i < x.Count(); ++i) {
        if (!a.Has(i))
            continue;
        double sum = 0;
        for (int k = i; k >= 0; --k) {
            if (x.Has(k))
                sum += x[k];
            // Values 3, 4, 5 and A = 8 give 1 on the last bar, since 5 + 4 is enough one bar back.
            // A sum that is never reached leaves the bar empty.
            if (IsAtMost(a[i], sum)) {
                result[i] = i - k;
                break;
            }
        }
    }
    return true;
}

bool CalcMULAR(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    struct Part {
        double product = 1;
        int present = 0;
    };
    for (const CCountRun& run : CountRuns(n)) {
        const bool all = run.count <= 0;
        ForEachWindow(
            all ? run.first : std::max(run.first, run.count - 1), run.end, all ? run.end : run.count,
            [&x](int i) -> Part {
                // A missing bar is a factor of 1; `present` keeps a window without values from
                // giving 1 as its product.
                return i >= 0 && x.Has(i) ? Part{x[i], 1} : Part{};
            },
            [](const Part& a, const Part& b) -> Part {
                return {a.product * b.product, a.present + b.present};
            },
            [&result](int i, const Part& window) {
                // A product such as infinity times 0 is no number and leaves the bar empty.
                if (window.present > 0 && !std::isnan(window.product))
                    result[i] = window.product;
            });
    }
    return true;
}

// A bar whose source lies before the line repeats the last source found; CalcREFV leaves it empty.
bool CalcREF(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& a) {
    return CalcOffset(result, x, a, -1, true);
}

bool CalcREFV(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& a) {
    return CalcOffset(result, x, a, -1, false);
}

bool CalcREFX(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& a) {
    return CalcOffset(result, x, a, 1, false);
}

// Fills the end of the line with the last source found, where CalcREFX leaves it empty.
bool CalcREFXV(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& a) {
    return CalcOffset(result, x, a, 1, true);
}
