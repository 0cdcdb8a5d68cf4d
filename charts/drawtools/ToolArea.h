#pragma once

#include <optional>

#include "platform/Types.h"

struct PixelLine {
    CPoint from, to;
};

// How the bars and values of one pane become pixels, and back. The borders of the plot count as inside.
struct CToolArea {
    enum Side { leftOf = 1, rightOf = 2, above = 4, below = 8 };

    CRect plot;
    float barWidth = 0;
    int barCount = 0;
    int firstBar = 0, lastBar = 0;  // of the visible ones; `lastBar` is one past the end
    double highest = 0, lowest = 0;
    bool logarithmic = false;
    int priceUnit = 1;  // values are shown divided by it
    int decimals = 2;

    int XOf(int bar) const;
    int YOf(double value) const;
    CPoint ToPixel(double value, int bar) const { return {XOf(bar), YOf(value)}; }
    int BarFromX(int x) const;  // -1 without bars
    double ValueFromY(double y) const;
    int OutCode(CPoint point) const;

    // The part inside the plot, in the same direction.
    std::optional<PixelLine> ClipSegment(CPoint from, CPoint to) const;
    std::optional<PixelLine> ClipRay(CPoint from, double dx, double dy) const;
    std::optional<PixelLine> ClipLine(CPoint one, CPoint other) const;
    std::optional<PixelLine> Level(int y) const;  // across the whole plot
    PixelLine Upright(int x) const { return {{x, plot.top}, {x, plot.bottom}}; }

private:
    std::optional<PixelLine> Clip(CPoint start, double dx, double dy, double first, double last) const;
};

// Whether the point lies in the band in which a line can be grabbed.
bool IsInHitBand(const PixelLine& line, CPoint point);
