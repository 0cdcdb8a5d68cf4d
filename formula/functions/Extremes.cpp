/*
 * Finds highest and lowest values in windows of bars, their distance and their rank. The searches
 * are templates over a comparison, or take a flag for the direction, and the functions at the end
 * choose between high and low. ForEachExtreme serves both the extreme values and their distances;
 * ranks, ranges and the T-th value are searched directly. Bars for which nothing is found are not
 * written, so the result must arrive at full length and without values.
 */
#include "formula/functions/Extremes.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "formula/functions/CountRuns.h"
#include "formula/functions/Windows.h"
#include "formula/model/FormulaText.h"

namespace {

// Built on IsGreater so that both directions share one rule for when two values differ.
constexpr auto IsLess = [](double a, double b) { return IsGreater(b, a); };

// Calls emit(bar, extreme bar, first bar) for every window that holds a value.
template <class Beats, class Emit>
void ForEachExtreme(const CCalcSeries& x, const CCalcSeries& n, Beats beats, Emit emit) {
    struct Candidate {
        double value;
        int bar;  // -1: none yet
    };
    for (const CCountRun& run : CountRuns(n)) {
        if (run.count < 0)
            continue;
        // A count of 0 means all bars so far. The run's end is then a sufficient length: for bars
        // 5 to 9 it is 10, which from bar 9 reaches back to bar 0.
        ForEachWindow(
            run.first, run.end, run.count == 0 ? run.end : run.count,
            [&x](int i) -> Candidate {
                // A window may reach in front of bar 0; such bars and those without a value give
                // an empty candidate, which never displaces a found one.
                return i >= 0 && x.Has(i) ? Candidate{x[i], i} : Candidate{0, -1};
            },
            [beats](const Candidate& a, const Candidate& b) -> Candidate {
                return a.bar < 0 || (b.bar >= 0 && beats(b.value, a.value)) ? b : a;
            },
            [&](int i, const Candidate& found) {
                // The first bar is cut off at 0: with a count of 5 it is 3 for bar 7 and 0 for bar
                // 2.
                if (found.bar >= 0)
                    emit(i, found.bar, run.count == 0 ? 0 : std::max(i - run.count + 1, 0));
            });
    }
}

template <class Beats>
bool CalcExtreme(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n, Beats beats) {
    ForEachExtreme(x, n, beats, [&](int i, int found, int) { result.CopyBar(i, x, found); });
    return true;
}

// Since the first of equal extremes.
template <class Beats>
bool CalcExtremeBars(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n, Beats beats) {
    // Kept from bar to bar, so the search for the first equal value is repeated just when the
    // extreme changes, that first bar leaves the window or the window reaches further back.
    int extreme = -1, first = -1, lastBar = -1, lastBegin = 0;
    ForEachExtreme(x, n, beats, [&](int i, int found, int begin) {
        const auto differs = [&](int bar) { return !x.Has(bar) || Counts(std::abs(x[found] - x[bar]), x[bar]); };
        // A window that begins earlier than the last one may bring in an older bar equal to the
        // extreme.
        const bool isWider = begin < lastBegin;
        if (found != extreme || first < begin || isWider) {
            // Who beats the last extreme beats its whole window: a line that rises for ever is not searched.
            const bool beatsAll = found == i && i == lastBar + 1 && !isWider && extreme >= begin && differs(extreme);
            first = beatsAll ? i : begin;
            // Needs no bound, because the found bar itself ends the walk at the latest. For highs
            // of 3, 5, 5, 4 over all bars, the last bar finds bar 1 and yields 2.
            while (differs(first))
                ++first;
            extreme = found;
        }
        lastBar = i;
        lastBegin = begin;
        result[i] = i - first;
    });
    return true;
}

// 1 and the number of earlier values in the window that beat this one.
template <class Beats>
bool CalcRank(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n, Beats beats) {
    for (const CCountRun& run : CountRuns(n)) {
        for (int i = run.first; i < run.end; ++i) {
            if (!x.Has(i))
                continue;
            int rank = 1;
            // Compares with all earlier bars of the window, so the cost grows with its length. For
            // HOD with 7, 9, 8 and a count of 3, the last bar has one greater value before it and
            // ranks 2; equal values do not raise the rank.
            for (int k = run.count > 0 ? std::max(i - run.count + 1, 0) : 0; k < i; ++k) {
                if (x.Has(k) && beats(x[k], x[i]))
                    ++rank;
            }
            result[i] = rank;
        }
    }
    return true;
}

// The number of bars directly before this one that it beats; for a new extreme all of them.
template <class Beats>
bool CalcRange(CCalcSeries& result, const CCalcSeries& x, bool gapsStop, Beats beats) {
    double extreme = NO_VALUE;
    for (int i = 0; i < x.Count(); ++i) {
        if (!x.Has(i))
            continue;
        // A new extreme needs no search back. The count is the bar's index, so it includes bars in
        // front that have no value.
        if (extreme == NO_VALUE || beats(x[i], extreme)) {
            extreme = x[i];
            result[i] = i;
            continue;
        }
        int back = i - 1;
        // With gapsStop a bar without a value ends the count; otherwise it is passed and counted.
        // For TOPRANGE with 5, 3, 4 the last bar beats 3 but not 5 and yields 1.
        while (back >= 0 && (x.Has(back) ? beats(x[i], x[back]) : !gapsStop))
            --back;
        result[i] = i - back - 1;
    }
    return true;
}

// Calls emit(bar, found bar). Missing values take part as the largest ones.
template <class Emit>
bool FindRanked(const CCalcSeries& x, const CCalcSeries& n, const CCalcSeries& m, const CCalcSeries& t, bool high,
                Emit emit) {
    std::vector<int> bars;
    for (int i = 0; i < x.Count(); ++i) {
        if (!n.Has(i) || n[i] < 0 || !m.Has(i) || m[i] < 1 || !t.Has(i))
            continue;
        // The window ends n bars back: bar 10 with n = 2 and m = 3 looks at bars 8, 7 and 6.
        const int last = i - RoundCount(n[i]);
        if (last < 0)
            continue;
        bars.clear();
        for (int k = last; k >= std::max(last - RoundCount(m[i]) + 1, 0); --k)
            bars.push_back(k);
        if (bars.empty())  // a length that is no number
            continue;
        const int count = static_cast<int>(bars.size());
        const int rank = RoundCount(t[i]);
        // Positions refer to ascending order. Of three bars, rank 1 is position 2 for the highest
        // and 0 for the lowest; a rank beyond the window is clamped to its last one.
        const int position = std::clamp(high ? count - rank : rank - 1, 0, count - 1);
        // Of equal values the later bar stands first.
        std::nth_element(bars.begin(), bars.begin() + position, bars.end(),
                         [&x](int a, int b) { return x[a] != x[b] ? x[a] < x[b] : a > b; });
        emit(i, bars[position]);
    }
    return true;
}

}  // namespace

bool CalcHHV(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    return CalcExtreme(result, x, n, std::greater<double>());
}

bool CalcLLV(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    return CalcExtreme(result, x, n, std::less<double>());
}

bool CalcHHVBARS(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    return CalcExtremeBars(result, x, n, std::greater<double>());
}

bool CalcLLVBARS(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    return CalcExtremeBars(result, x, n, std::less<double>());
}

bool CalcHOD(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    return CalcRank(result, x, n, IsGreater);
}

bool CalcLOD(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n) {
    return CalcRank(result, x, n, IsLess);
}

bool CalcTOPRANGE(CCalcSeries& result, const CCalcSeries& x) {
    return CalcRange(result, x, true, IsGreater);
}

bool CalcLOWRANGE(CCalcSeries& result, const CCalcSeries& x) {
    return CalcRange(result, x, false, IsLess);
}

bool CalcFINDHIGH(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n, const CCalcSeries& m,
                  const CCalcSeries& t) {
    return FindRanked(x, n, m, t, true, [&](int i, int found) { result.CopyBar(i, x, found); });
}

bool CalcFINDHIGHBARS(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n, const CCalcSeries& m,
                      const CCalcSeries& t) {
    // The distance counts from the current bar and so includes the offset n.
    return FindRanked(x, n, m, t, true, [&](int i, int found) { result[i] = i - found; });
}

bool CalcFINDLOW(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n, const CCalcSeries& m,
                 const CCalcSeries& t) {
    return FindRanked(x, n, m, t, false, [&](int i, int found) { result.CopyBar(i, x, found); });
}

bool CalcFINDLOWBARS(CCalcSeries& result, const CCalcSeries& x, const CCalcSeries& n, const CCalcSeries& m,
                     const CCalcSeries& t) {
    return FindRanked(x, n, m, t, false, [&](int i, int found) { result[i] = i - found; });
}
