#pragma once

#include <memory>
#include <vector>

#include "charts/data/FenshiData.h"
#include "charts/drawing/Candles.h"
#include "charts/panes/Graphics.h"
#include "diagram/foundation/TechLineData.h"

// Where a bar stands: the middle of its body, in pixels of the window. Slot 0 is the first visible bar.
struct BarSlot {
    float x = 0;
    int index = 0;
};

using TechLines = std::vector<std::unique_ptr<CTechLineData>>;

// The bars to draw: `first` is an index into the data, its place is slots[0].
struct VisibleBars {
    const std::vector<BarSlot>& slots;
    int first = 0;
    int count = 0;
    int bodyWidth = 0;  // pixels
};

enum TrendLineFlag {
    TREND_DAYS_MAY_MISS = 0x10000000,  // days that have not come are left out
    TREND_TO_THE_EDGE = 0x20000000,
    TREND_ONE_PIECE = 0x40000000,  // no new start at a day's end
};

// What candles need besides the bars.
struct KLineColors {
    const CTechLineData* perBar = nullptr;     // a colour for each bar, 0: the usual one
    const TechLines* lines = nullptr;          // formula lines: a value that is not 0 colours its bar
    bool onlyLines = false;                    // bars without such a value are drawn as falling ones
};

// Puts series of data into the plot of a pane: values become pixels here, and charts/drawing draws them.
// Values without data (INVALID_VALUE) break lines and leave sticks out. `clipped`: what lies outside the range is
// left out instead of standing at the edge.
class CQXLinear : public CGraphics {
public:
    using CGraphics::CGraphics;

    void DrawCandles(const VisibleBars& place, const CKLineData::Bars& bars, int style, const KLineColors& colors,
                     bool clipped);
    // The price at the lowest or highest bar, with an arrow to it.
    void DrawPriceMark(const VisibleBars& place, int bar, double price, bool highest);
    void DrawIndicatorLine(const VisibleBars& place, const CTechLineData& line, int lineIndex, bool clipped);
    void DrawBackgroundBands(const VisibleBars& place, const CTechLineData& line);

    // Columns from the bottom of the plot, coloured by whether the price rose against the minute before.
    void DrawVolumeSticks(const std::vector<BarSlot>& slots, const std::vector<MinutePrice>& prices,
                          const std::vector<uint64_t>& volumes, int first, int count, double max, double reference,
                          const ColorProperty& up, const ColorProperty& down);
    void DrawCentreSticks(const std::vector<BarSlot>& slots, const std::vector<int>& values, int count, int scale,
                          const ColorProperty& up, const ColorProperty& down);
    // The price line of minutes with a fading area below it.
    void DrawAreaLine(int flags, const std::vector<BarSlot>& slots, const std::vector<MinutePrice>& prices, int count,
                      double max, double min, const ColorProperty& pen);
    void DrawIntLine(int flags, const std::vector<BarSlot>& slots, const std::vector<int>& values, int count, double max,
                     double min, const ColorProperty& pen);

    // The bar whose body is at the point, the line at the point (its index): -1 when none is.
    int HitTestCandle(CPoint point, const VisibleBars& place, const CKLineData::Bars& bars) const;
    bool HitTestIndicatorLine(CPoint point, const VisibleBars& place, const CTechLineData& line, int tolerance) const;

private:
    struct Column;  // a value's place: see LinearIndicator.cpp

    CandleShape ShapeOf(const VisibleBars& place, int slot, const common::KlineBar& bar) const;
    void ShapePointFigure(CandleShape& shape) const;
    int StickY(double value, double max) const;
    void DrawValueSticks(const VisibleBars& place, const CTechLineData& line, bool clipped);
    void DrawVolumeColumns(const VisibleBars& place, const CTechLineData& line);
    void DrawDots(const VisibleBars& place, const CTechLineData& line, bool clipped);
    void DrawPlainLine(const VisibleBars& place, const CTechLineData& line, bool clipped);
    void DrawItems(const VisibleBars& place, const CTechLineData& line);
    void DrawSegmentItem(const VisibleBars& place, const CTechLineData& line, int slot, CPoint from);
    void DrawTextItem(CPoint at, const CTechLineData& line, const CString& text);
    void DrawIconItem(CPoint at, int icon);
    void DrawStickItem(const VisibleBars& place, const DrawingItem& item, CPoint at);
    void DrawLabel(CPoint at, const CString& text, bool below);
    bool IsOutside(double value) const { return value > m_axisY.max || value < m_axisY.min; }
    void MarkSelected(const VisibleBars& place, const CTechLineData& line);
    std::vector<std::vector<CPoint>> TrendPieces(int flags, const std::vector<BarSlot>& slots, int count, double max,
                                                 double min, const std::vector<double>& values) const;
};
