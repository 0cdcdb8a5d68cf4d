#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

// The mean at a bar with the value `current`. Summed up and divided, equal values miss themselves by their last digits,
// and an indicator of a price that stands still would be made of nothing but that.
inline double MeanOf(double sum, double divisor, double current) {
    const double mean = sum / divisor;
    return std::abs(mean - current) < std::abs(current) * 1e-12 ? current : mean;
}

// Joins the values of the bars i - length + 1 .. i for every bar i from `first` to `end`, and hands each result to
// emit(i, joined). Two joins a bar, however long the window: it is the tail of one block of bars and the head of the
// next. Nothing is ever subtracted, so no rounding error stays behind when a large value leaves.
//   at(bar)     the value of a bar; it is asked for bars before the first one too
//   join(a, b)  a is the earlier part
template <class At, class Join, class Emit>
void ForEachWindow(int first, int end, int length, At at, Join join, Emit emit) {
    if (first >= end || length < 1)
        return;
    using Value = decltype(at(0));
    length = std::min(length, end);                       // further back there is nothing
    const int blockSize = std::min(length, end - first);  // windows that begin in this block
    std::vector<Value> tails(blockSize);
    for (int begin = first; begin < end; begin += length) {
        // begin is the last bar of the block's first window; further windows run into the next block.
        const int windows = std::min(length, end - begin);
        Value tail = at(begin);
        int bar = begin;
        for (; bar > begin - length + windows; --bar)
            tail = join(at(bar - 1), tail);
        for (int k = windows - 1; k >= 0; --k) {
            tails[k] = tail;
            if (k > 0)
                tail = join(at(begin - length + k), tail);
        }
        emit(begin, tails[0]);
        if (windows == 1)
            continue;
        Value head = at(begin + 1);
        emit(begin + 1, join(tails[1], head));
        for (int k = 2; k < windows; ++k) {
            head = join(head, at(begin + k));
            emit(begin + k, join(tails[k], head));
        }
    }
}
