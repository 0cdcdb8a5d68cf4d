/*
 * Rounds counts and splits an argument into runs of equal neighbours, so that callers prepare a
 * window once for each run.
 */
#include "formula/functions/CountRuns.h"

#include <cmath>
#include <cstring>

namespace {

constexpr double MAX_COUNT = 1e9;

}  // namespace

int RoundCount(double exact) {
    if (exact == NO_VALUE || !std::isfinite(exact))
        return 0;
    // Keeps the rounded count within the range of int.
    if (std::abs(exact) > MAX_COUNT)
        throw CCountTooLarge();
    return static_cast<int>(std::lround(exact));
}

std::vector<CCountRun> CountRuns(const CCalcSeries& counts) {
    const std::vector<double>& values = counts.Values();
    std::vector<CCountRun> runs;
    const int total = counts.Count();
    // Compares each value with its neighbour in one call. Being bytewise, it also makes one run of
    // a constant NaN, which == would split.
    const bool isConstant =
        total > 0 && std::memcmp(values.data(), values.data() + 1, (total - 1) * sizeof(double)) == 0;
    for (int first = 0; first < total;) {
        const double exact = values[first];
        int end = isConstant ? total : first + 1;
        while (end < total && values[end] == exact)
            ++end;
        runs.push_back({first, end, std::isfinite(exact) ? exact : NO_VALUE, RoundCount(exact)});
        first = end;
    }
    return runs;
}
