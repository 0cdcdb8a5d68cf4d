/*
 * Scales a part of a picture to a new size, computing only those pixels of the result that fall
 * inside a clip. ScaledInto cuts the rectangles, counts the visible part from the corner of the
 * target and picks one of two ways. Smoothed averages source pixels by the area they cover, first
 * along the rows and then down the columns, with weights that SharesOf works out for either
 * direction. Nearest copies one source pixel for each pixel of the result. Both expect rectangles
 * that are not empty and lie within their bounds, which ScaledInto sees to.
 */
#include <algorithm>
#include <bit>
#include <cmath>

#include "platform/gdi/Blit.h"

namespace gdi {
namespace {

// The pixels that one pixel of the result takes its colour from, and how much of each.
struct Share {
    // Counted from the edge of the scaled part, not of the whole picture. The weights belong to
    // the pixels from here on without a gap, and add up to 1 apart from rounding.
    int first;
    std::vector<float> weights;
};

// Shrinking 4 pixels to 2 gives the first result pixel the span 0 to 2, thus two weights of 0.5.
// Enlarging 2 to 4 gives the second one the span 0.25 to 1.25, thus 0.75 and 0.25. As i grows,
// first never goes down; Smoothed relies on that.
std::vector<Share> SharesOf(int from, int to, int begin, int end) {
    const double ratio = static_cast<double>(from) / to;
    // At least half a source pixel to each side, so that an enlarged picture blends neighbours
    // instead of repeating them.
    const double reach = max(ratio, 1.0) / 2;
    std::vector<Share> shares(end - begin);
    for (int i = begin; i < end; ++i) {
        const double middle = (i + 0.5) * ratio;
        const double low = max(0.0, middle - reach);
        const double high = min<double>(from, middle + reach);
        const int first = static_cast<int>(low);
        // A span that ends exactly between two pixels doesn't touch the next one: a high of 2.0
        // makes pixel 1 the last.
        const int last = min(from - 1, static_cast<int>(std::ceil(high)) - 1);
        Share& share = shares[i - begin];
        share.first = first;
        // Dividing by the span that is left after cutting at the picture's edges keeps the sum at
        // 1; otherwise the borders would turn darker.
        for (int at = first; at <= max(first, last); ++at)
            share.weights.push_back(static_cast<float>((min(high, at + 1.0) - max<double>(low, at)) / (high - low)));
    }
    return shares;
}

// The four bytes of a pixel, and numbers for them that the processor works on at once.
using Bytes = uint8_t __attribute__((vector_size(4)));
using Channels = float __attribute__((vector_size(16)));

Channels ChannelsOf(uint32_t pixel) {
    return __builtin_convertvector(std::bit_cast<Bytes>(pixel), Channels);
}

// The conversion cuts off fractions, so adding a half first rounds: 127.5 becomes 128. The limit
// stops sums that rounding has pushed above 255 from leaving the range of a byte.
uint32_t PixelOf(Channels channels) {
    constexpr Channels c_most{255, 255, 255, 255};
    const Channels rounded = channels + 0.5f;
    return std::bit_cast<uint32_t>(__builtin_convertvector(rounded < c_most ? rounded : c_most, Bytes));
}

PixelsPtr Smoothed(const Pixels& source, const RECT& part, SIZE size, const RECT& seen) {
    const std::vector<Share> columns = SharesOf(part.right - part.left, size.cx, seen.left, seen.right);
    const std::vector<Share> rows = SharesOf(part.bottom - part.top, size.cy, seen.top, seen.bottom);
    const int width = seen.right - seen.left, height = seen.bottom - seen.top;
    auto result = MakePixels(width, height);
    // Rows narrowed already, kept while the next row of the result may need them.
    std::vector<std::vector<Channels>> narrow(part.bottom - part.top);
    for (int y = 0; y < height; ++y) {
        const Share& share = rows[y];
        // Rows above the share are done with, because the first row of a share never moves up
        // again.
        for (int i = 0; i < share.first; ++i)
            narrow[i] = {};
        std::vector<Channels> sum(width);
        for (size_t i = 0; i < share.weights.size(); ++i) {
            std::vector<Channels>& row = narrow[share.first + i];
            // Empty means not narrowed yet, as a finished row has at least one pixel. So a source
            // row is narrowed once, even if several rows of the result use it.
            if (row.empty()) {
                row.resize(width);
                const uint32_t* const from = source.Row(part.top + share.first + static_cast<int>(i)) + part.left;
                for (int x = 0; x < width; ++x) {
                    for (size_t k = 0; k < columns[x].weights.size(); ++k)
                        row[x] += ChannelsOf(from[columns[x].first + k]) * columns[x].weights[k];
                }
            }
            for (int x = 0; x < width; ++x)
                sum[x] += row[x] * share.weights[i];
        }
        for (int x = 0; x < width; ++x)
            result->Row(y)[x] = PixelOf(sum[x]);
    }
    return result;
}

PixelsPtr Nearest(const Pixels& source, const RECT& part, SIZE size, const RECT& seen) {
    const int width = seen.right - seen.left, height = seen.bottom - seen.top;
    auto result = MakePixels(width, height);
    const int64_t fromWidth = part.right - part.left;
    const int64_t fromHeight = part.bottom - part.top;
    std::vector<int> columns(width);
    // The index is rounded down, so 2 pixels enlarged to 4 are read as 0, 0, 1, 1. The columns are
    // the same for every row and worked out once; the product is taken in 64 bits to leave room
    // for large sizes.
    for (int x = 0; x < width; ++x)
        columns[x] = part.left + static_cast<int>((seen.left + x) * fromWidth / size.cx);
    for (int y = 0; y < height; ++y) {
        const uint32_t* const from = source.Row(part.top + static_cast<int>((seen.top + y) * fromHeight / size.cy));
        uint32_t* const to = result->Row(y);
        for (int x = 0; x < width; ++x)
            to[x] = from[columns[x]];
    }
    return result;
}

// Like most backgrounds of skins. Such a picture only gets longer: its pixels can be repeated.
bool HasPlainRows(const Pixels& source, const RECT& part) {
    // Only the pixels within a row must agree; the rows may differ from each other, as in a
    // gradient from top to bottom.
    for (int y = part.top; y < part.bottom; ++y) {
        const uint32_t* const row = source.Row(y);
        const uint32_t color = row[part.left];
        if (!std::all_of(row + part.left, row + part.right, [color](uint32_t pixel) { return pixel == color; }))
            return false;
    }
    return true;
}

}  // namespace

PixelsPtr Scaled(const Pixels& source, const RECT& part, int width, int height, bool smooth) {
    const RECT all{0, 0, width, height};
    return ScaledInto(source, part, all, all, smooth).pixels;
}

// Gives an empty result if no source pixel is wanted or the clip misses the target. For a target
// from 100 to 200 and a clip from 150 to 300, the place is 150 to 200, while seen becomes 50 to
// 100, counted from the target's edge.
PlacedPixels ScaledInto(const Pixels& source, const RECT& wanted, const RECT& to, const RECT& clip, bool smooth) {
    const RECT bounds = source.Bounds();
    RECT part, seen;
    if (!IntersectRect(&part, &wanted, &bounds) || !IntersectRect(&seen, &to, &clip))
        return {};
    const RECT place = seen;
    OffsetRect(&seen, -to.left, -to.top);
    const SIZE size{to.right - to.left, to.bottom - to.top};
    // With the height unchanged and each row in one colour, averaging would only give the same
    // colours back, so the cheaper copy does.
    if (size.cy == part.bottom - part.top && HasPlainRows(source, part))
        smooth = false;
    return {smooth ? Smoothed(source, part, size, seen) : Nearest(source, part, size, seen), place};
}

}  // namespace gdi
