/*
 * Finds the peaks and troughs where a price turned by at least N percent and draws lines between
 * them or reports the M-th last one. FindTurns runs over the whole price series and yields the
 * confirmed points and a provisional last one; DrawZigZag joins them, while ForEachTurn spreads
 * each over the bars until the next. A point is confirmed by bars after it, so values near the end
 * can change when new bars arrive. Results are written from the start of the series, not from the
 * bar where the arguments were read.
 */
#include "formula/functions/ZigZag.h"

#include <algorithm>
#include <cmath>

#include "formula/functions/ArgumentChanges.h"
#include "formula/functions/CountRuns.h"
#include "formula/model/FormulaText.h"

namespace {

struct TurningPoint {
    int bar;
    bool peak;
};

// What FindTurns hands to both the drawing and the search for the M-th last turn; bars are indices
// into the price series it was given.
struct Turns {
    std::vector<TurningPoint> points;  // confirmed by later bars
    // After the last of them the furthest bar the other way counts as the next one. When no bar goes beyond it, the
    // final bar stands there, with the price of the last point.
    TurningPoint last;
    // The bar whose price stands for the last point: its own, or the last confirmed point when the
    // final bar only fills in, or bar 0 when nothing was confirmed.
    int lastExtreme;
};

// Every selector other than 0, 1 and 2 means the close.
const std::vector<double>& PriceOf(const IQuoteDataInterface& quotes, double selector) {
    switch (RoundCount(selector)) {
        case 0:
            return quotes.GetSeries(QUOTE_OPEN);
        case 1:
            return quotes.GetSeries(QUOTE_HIGH);
        case 2:
            return quotes.GetSeries(QUOTE_LOW);
        default:
            return quotes.GetSeries(QUOTE_CLOSE);
    }
}

// Later bars turn away by the threshold before the price is reached again.
bool IsConfirmed(const std::vector<double>& price, int bar, bool peak, double threshold) {
    // For a peak at 100 and a threshold of 0.05 the price must fall below 95. Prices of 98 and 94
    // confirm it; 98 and 100 do not, as an equal price already cancels it. Running out of bars
    // leaves it unconfirmed.
    const double here = price[bar];
    const double away = peak ? (1 - threshold) * here : (1 + threshold) * here;
    for (size_t i = bar + 1; i < price.size(); ++i) {
        if (peak ? price[i] >= here : price[i] <= here)
            return false;
        if (peak ? IsGreater(away, price[i]) : IsGreater(price[i], away))
            return true;
    }
    return false;
}

Turns FindTurns(const std::vector<double>& price, double threshold) {
    enum { NONE, RISE, FALL } leg = NONE, lastLeg = NONE;
    Turns turns;
    const int count = static_cast<int>(price.size());
    int from = 0;
    for (int i = 1; i < count; ++i) {
        const double base = price[from];
        // Measured from the last confirmed point, at first from bar 0. A base of 0 counts as no
        // change, so no turn is found from there.
        const double change = base == 0 ? 0 : (price[i] - base) / std::abs(base);
        if (change != 0 && IsAtMost(threshold, change) && leg != RISE)
            leg = lastLeg = RISE;
        else if (change != 0 && IsAtMost(threshold, -change) && leg != FALL)
            leg = lastLeg = FALL;
        else
            continue;
        // With 100, 106, 110, 103 and a threshold of 0.05, bar 1 is up 6 percent but 110 follows,
        // so it fails; bar 2 is up 10 percent and 103 lies below 104.5, so the peak is at bar 2.
        if (IsConfirmed(price, i, leg == RISE, threshold)) {
            turns.points.push_back({i, leg == RISE});
            // leg keeps its direction here, so that only a move the other way can give the next
            // point; peaks and troughs alternate.
            from = i;
        } else {
            // Forgetting the direction lets a later bar of the same move try again, still measured
            // from the same base.
            leg = NONE;
        }
    }
    const bool seeksPeak = lastLeg != RISE;
    // A confirmed point has a bar behind it, so this range holds at least one price, provided
    // there are two in all. The callers turn shorter results away.
    const auto begin = price.begin() + from + 1;
    const auto extreme = seeksPeak ? std::max_element(begin, price.end()) : std::min_element(begin, price.end());
    const bool beyond = extreme != price.end() && (seeksPeak ? *extreme > price[from] : *extreme < price[from]);
    turns.last = {beyond ? static_cast<int>(extreme - price.begin()) : count - 1, seeksPeak};
    turns.lastExtreme = beyond ? turns.last.bar : from;
    return turns;
}

// The bars behind `from` up to `to`.
void DrawLine(CCalcSeries& result, int from, double fromValue, int to, double toValue) {
    // The first bar is left out, as the line before has set it. From 10 at bar 2 to 14 at bar 6,
    // bar 3 gets 1 * 4 / 4 + 10 = 11.
    for (int i = from + 1; i < to; ++i)
        result[i] = (i - from) * (toValue - fromValue) / (to - from) + fromValue;
    // The end takes its exact price, free of the rounding of the formula. With both ends on one
    // bar nothing is written.
    if (to > from)
        result[to] = toValue;
}

void DrawZigZag(CCalcSeries& result, const std::vector<double>& price, const Turns& turns) {
    int from = 0;
    for (const TurningPoint& point : turns.points) {
        DrawLine(result, from, price[from], point.bar, price[point.bar]);
        from = point.bar;
    }
    const int end = static_cast<int>(price.size()) - 1;
    DrawLine(result, from, price[from], turns.last.bar, price[turns.last.bar]);
    // Runs on from the provisional point to the final bar, and writes nothing when that point is
    // the final bar itself.
    DrawLine(result, turns.last.bar, price[turns.lastExtreme], end, price[end]);
}

// Calls emit(bar, bar of the m-th last peak or trough) for every bar that has one.
template <class Emit>
void ForEachTurn(const Turns& turns, int count, int m, bool peaks, Emit emit) {
    struct Turn {
        int begin;  // from here on it is the last one
        int bar;
    };
    std::vector<Turn> found;
    for (const TurningPoint& point : turns.points) {
        if (point.peak == peaks)
            found.push_back({point.bar, point.bar});
    }
    // The provisional point only joins in once there are M confirmed ones, so it can never be what
    // gives the first value.
    if (turns.last.peak == peaks && static_cast<int>(found.size()) >= m)
        found.push_back({turns.last.bar, turns.lastExtreme});
    const int total = static_cast<int>(found.size());
    // With peaks at bars 3, 8 and 15 and M = 2, bars 8 to 14 get bar 3 and those from 15 on get
    // bar 8. Earlier bars get nothing.
    for (int k = m - 1; k < total; ++k) {
        const int end = k + 1 < total ? found[k + 1].begin : count;
        for (int i = found[k].begin; i < end; ++i)
            emit(i, found[k - m + 1].bar);
    }
}

bool CalcTurns(CCalcSeries& result, const CCalcSeries& k, const CCalcSeries& n, const CCalcSeries& m,
               const IQuoteDataInterface& quotes, bool peaks, bool distance) {
    const int count = result.Count();
    if (count < 2)
        return false;
    ForEachChange(std::array{&k, &n, &m}, [&](int start) {
        // M must be at least 1 both as given and rounded, since ForEachTurn starts at index M - 1.
        if (n[start] <= 0 || m[start] < 1 || RoundCount(m[start]) < 1)
            return false;
        const std::vector<double>& price = PriceOf(quotes, k[start]);
        const Turns turns = FindTurns(price, n[start] / 100);
        // No turn can lie on bar 0, so it gets its own price here; a distance has no value there.
        if (!distance)
            result[0] = price[0];
        // A distance is 0 on the turn's own bar and grows by one with each bar after it.
        ForEachTurn(turns, count, RoundCount(m[start]), peaks,
                    [&](int i, int found) { result[i] = distance ? i - found : price[found]; });
        return true;
    });
    return true;
}

}  // namespace

bool CalcZIG(CCalcSeries& result, const CCalcSeries& k, const CCalcSeries& n, IQuoteDataInterface& quotes) {
    if (result.Count() < 2)
        return false;
    ForEachChange(std::array{&k, &n}, [&](int start) {
        if (n[start] <= 0)
            return false;
        const std::vector<double>& price = PriceOf(quotes, k[start]);
        // DrawLine leaves out the bar it starts from, so bar 0 has to be set here.
        result[0] = price[0];
        DrawZigZag(result, price, FindTurns(price, n[start] / 100));
        return true;
    });
    return true;
}

bool CalcPEAK(CCalcSeries& result, const CCalcSeries& k, const CCalcSeries& n, const CCalcSeries& m,
              IQuoteDataInterface& quotes) {
    return CalcTurns(result, k, n, m, quotes, true, false);
}

bool CalcPEAKBARS(CCalcSeries& result, const CCalcSeries& k, const CCalcSeries& n, const CCalcSeries& m,
                  IQuoteDataInterface& quotes) {
    return CalcTurns(result, k, n, m, quotes, true, true);
}

bool CalcTROUGH(CCalcSeries& result, const CCalcSeries& k, const CCalcSeries& n, const CCalcSeries& m,
                IQuoteDataInterface& quotes) {
    return CalcTurns(result, k, n, m, quotes, false, false);
}

bool CalcTROUGHBARS(CCalcSeries& result, const CCalcSeries& k, const CCalcSeries& n, const CCalcSeries& m,
                    IQuoteDataInterface& quotes) {
    return CalcTurns(result, k, n, m, quotes, false, true);
}
