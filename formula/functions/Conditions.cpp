/*
 * Turns lines into 1 and 0 for each bar. Questions about bars in a row take two passes: Streaks
 * counts at each bar how long a condition has held, then that length is compared with N, so a long
 * N costs no more than a short one. Comparisons of two lines leave a bar empty when a value is
 * missing, while EVERY, EXIST, FILTER and FILTERX read a missing X as false. The filters go from
 * the first bar to the last, and their results depend on that order.
 */
#include "formula/functions/Conditions.h"

#include <cmath>

#include "formula/functions/CountRuns.h"

namespace {

// For every bar the number of bars in a row, this one last, that hold the condition.
template <class Condition>
std::vector<int> Streaks(int count, Condition holds) {
    std::vector<int> streaks(count);
    // A bar that fails resets the count: true, true, false, true gives 1, 2, 0, 1.
    for (int i = 0; i < count; ++i)
        streaks[i] = holds(i) ? (i > 0 ? streaks[i - 1] : 0) + 1 : 0;
    return streaks;
}

// 1 after `m` changes in one direction.
template <class Condition>
bool CalcRow(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& m, Condition continues) {
    // Counts changes, not bars: 1, 2, 3, 4 gives 0, 1, 2, 3, so M = 3 needs four rising bars. A
    // missing value breaks the streak.
    const std::vector<int> streaks =
        Streaks(x.Count(), [&](int i) { return i > 0 && x.Has(i) && x.Has(i - 1) && continues(x[i], x[i - 1]); });
    for (const CCountRun& run : CountRuns(m)) {
        for (int i = run.first; i < run.end && run.exact != NO_VALUE && run.exact >= 1; ++i) {
            if (x.Has(i))
                result[i] = streaks[i] >= run.count;
        }
    }
    return true;
}

}  // namespace

bool CalcCROSS(CCalcSeries& result, const CCalcSeries& a, const CCalcSeries& b) {
    // The first bar has no bar before it and cannot be a cross.
    if (result.Count() > 0)
        result[0] = 0;
    for (int i = 1; i < result.Count(); ++i) {
        // Lines that touched on the bar before still cross: A = 2, 3 over B = 2, 2 gives 1.
        if (a.Has(i - 1) && b.Has(i - 1) && a.Has(i) && b.Has(i))
            result[i] = IsAtMost(a[i - 1], b[i - 1]) && IsGreater(a[i], b[i]);
    }
    return true;
}

bool CalcLONGCROSS(CCalcSeries& result, const CCalcSeries& a, const CCalcSeries& b, const CCalcSeries& n) {
    const std::vector<int> below =
        Streaks(a.Count(), [&](int i) { return a.Has(i) && b.Has(i) && IsGreater(b[i], a[i]); });
    for (const CCountRun& run : CountRuns(n)) {
        for (int i = run.first; i < run.end && run.exact != NO_VALUE && run.exact >= 0; ++i) {
            // The streak is read one bar back, because on this bar A is already above. N = 0 asks
            // for no time below at all, which also lets bar 0 answer.
            if (a.Has(i) && b.Has(i))
                result[i] = IsGreater(a[i], b[i]) && (run.count == 0 || (i > 0 && below[i - 1] >= run.count));
        }
    }
    return true;
}

bool CalcUPNDAY(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& m) {
    return CalcRow(result, x, m, IsGreater);
}

bool CalcDOWNNDAY(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& m) {
    return CalcRow(result, x, m, [](double now, double before) { return IsGreater(before, now); });
}

// Compares two lines on the same bar, so N = 3 needs three bars, this one included.
bool CalcNDAY(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& y, const CCalcSeries& n) {
    const std::vector<int> above =
        Streaks(x.Count(), [&](int i) { return x.Has(i) && y.Has(i) && IsGreater(x[i], y[i]); });
    for (const CCountRun& run : CountRuns(n)) {
        for (int i = run.first; i < run.end && run.exact != NO_VALUE && run.exact >= 1; ++i) {
            if (x.Has(i) && y.Has(i))
                result[i] = above[i] >= run.count;
        }
    }
    return true;
}

bool CalcEVERY(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    const std::vector<int> held = Streaks(x.Count(), [&x](int i) { return IsTrue(x, i); });
    for (const CCountRun& run : CountRuns(n)) {
        // Near the start the window is cut to the bars there are: N = 5 at bar 2 asks for three.
        for (int i = run.first; i < run.end && run.exact != NO_VALUE && run.exact >= 1; ++i)
            result[i] = held[i] >= std::min(run.count, i + 1);
    }
    return true;
}

bool CalcEXIST(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    // Counts the bars since X was last true; the answer is 1 unless that streak fills the whole
    // window. Last true two bars ago gives 2, which is below N = 3.
    const std::vector<int> absent = Streaks(x.Count(), [&x](int i) { return !IsTrue(x, i); });
    for (const CCountRun& run : CountRuns(n)) {
        for (int i = run.first; i < run.end && run.exact != NO_VALUE && run.exact >= 1; ++i)
            result[i] = absent[i] < std::min(run.count, i + 1);
    }
    return true;
}

// From a bars ago to b bars ago; a = 0 means from the first bar on.
bool CalcLAST(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& a, const CCalcSeries& b) {
    const std::vector<int> held = Streaks(x.Count(), [&x](int i) { return x.Has(i) && x[i] != 0; });
    for (int i = 0; i < x.Count(); ++i) {
        if (!a.Has(i) || !b.Has(i))
            continue;
        const int from = RoundCount(a[i]);
        const int to = RoundCount(b[i]);
        if (from < to)
            continue;
        const int last = i - to;
        // Together with from >= to this keeps `last` between 0 and i, so it must be tested before
        // held[last] is read.
        const bool inside = from >= 0 && from <= i && to >= 0;
        const int length = from == 0 ? last + 1 : from - to + 1;
        // With a = 5 and b = 2 at bar 10, `last` is 8 and the length 4, so bars 5 to 8 must hold.
        // When b is 0 the present value must also round to something other than 0, so 0.3 fails
        // there.
        result[i] = inside && held[last] >= length && (to != 0 || std::lround(x[i]) != 0);
    }
    return true;
}

bool CalcIF(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& a, const CCalcSeries& b) {
    for (int i = 0; i < x.Count(); ++i) {
        // A missing condition chooses neither side and leaves the bar empty.
        if (x.Has(i))
            result.CopyBar(i, IsZero(x[i]) ? b : a, i);
    }
    return true;
}

bool CalcBACKSET(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    for (int i = 0; i < x.Count(); ++i) {
        if (!x.Has(i) || !n.Has(i))
            continue;
        if (x[i] == 0) {
            result[i] = 0;
            continue;
        }
        // N = 3 at bar 5 sets bars 3 to 5, over zeros written earlier. A later zero touches its
        // own bar alone, so these ones stay.
        for (int k = std::max(i - RoundCount(n[i]) + 1, 0); k <= i; ++k)
            result[k] = 1;
    }
    return true;
}

bool CalcFILTER(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    int silentUntil = -1;
    for (int i = 0; i < x.Count(); ++i) {
        const bool signal = i > silentUntil && IsTrue(x, i);
        result[i] = signal;
        // A signal at bar 4 with N = 3 mutes bars 5 to 7. N is read on the bar of the signal;
        // signals that were muted do not prolong the silence.
        if (signal)
            silentUntil = i + RoundCount(n[i]);
    }
    return true;
}

bool CalcFILTERX(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    for (int i = 0; i < x.Count(); ++i) {
        result[i] = IsTrue(x, i);
        if (result[i] == 0)
            continue;
        // Of signals close together the last survives. With N = 2 and signals at 2, 4 and 6, bar 4
        // clears 2 and bar 6 clears 4, although 4 is itself dropped later.
        for (int k = std::max(i - RoundCount(n[i]), 0); k < i; ++k)
            result[k] = 0;
    }
    return true;
}

// Signals that repeat the last one are dropped. N: 0 shows both as 1 and 2, 1 buys only, 2 sells only.
bool CalcTFILTER(CCalcSeries& result, const CCalcSeries& buy, const CCalcSeries& sell, const CCalcSeries& n) {
    enum { NONE, BUY, SELL } last = NONE;
    for (int i = 0; i < buy.Count(); ++i) {
        if (!buy.Has(i) || !sell.Has(i) || !n.Has(i))
            continue;
        const int shown = RoundCount(n[i]);
        if (shown < 0 || shown > 2)
            continue;
        // A repeated buy is no buy here, which lets a sell on the same bar through. When sells
        // alone are shown, a buy is taken each time, since it has to end the row of sells.
        const bool buys = std::lround(buy[i]) != 0 && (shown == 2 || last != BUY);
        const bool sells = !buys && std::lround(sell[i]) != 0;
        if (buys) {
            last = BUY;
            if (shown != 2)
                result[i] = 1;
        } else if (sells && shown == 1) {
            // The hidden side still changes `last`, so that the next signal of the shown side is
            // new again; its own bar gets no result.
            last = SELL;
        } else if (sells && last != SELL) {
            last = SELL;
            result[i] = 2;
        } else {
            result[i] = 0;
        }
    }
    return true;
}
