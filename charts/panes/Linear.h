#pragma once

#include <vector>

#include "charts/data/FenshiData.h"
#include "charts/data/TechLines.h"
#include "charts/drawing/Candles.h"
#include "charts/panes/Graphics.h"

// Where a bar stands: the middle of its body, in pixels of the window. Slot 0 is the first visible bar.
struct BarSlot {
    float x = 0;
    int index = 0;
};

// The bars to draw: `first` is an index into the data, its place is slots[0].
struct VisibleBars {
    const std::vector<BarSlot>& slots;
    int first = 0;
    int count = 0;
    int bodyWidth = 0;  // pixels

    // First and last column of a bar's body. It is as wide on both sides of the wick and leaves a column free to the
    // next bar; where only three pixels are there it gives up its right side.
    std::pair<int, int> BodyOf(int slot) const {
        const int x = static_cast<int>(slots[slot].x), half = bodyWidth / 2;
        const bool tight = half > 0 && slots.size() > 1 && slots[1].x - slots[0].x < 2 * half + 2;
        return {x - half, tight ? x + half - 1 : x + half};
    }
    // The middle also of bars that are not seen, to the left of slot 0 and behind the last one.
    int XOf(int slot) const {
        const int last = static_cast<int>(slots.size()) - 1;
        const int nearest = slot < 0 ? 0 : slot > last ? last : slot;
        const float distance = last > 0 ? slots[1].x - slots[0].x : static_cast<float>(bodyWidth);
        return static_cast<int>(slots[nearest].x + (slot - nearest) * distance);
    }
};

enum TrendLineFlag {
    TREND_ONE_PIECE = 1,       // goes on from day to day
    TREND_TO_THE_EDGE = 2,     // the last value holds up to the right
    TREND_BEFORE_OPENING = 4,  // the call auction, of no minute of the day
};

// Flags of lines that are drawn as sticks, from zero up or down.
constexpr DWORD c_sticks = TECHLINE_STICK | TECHLINE_COLOR_STICK | TECHLINE_VOL_STICK | TECHLINE_LINE_STICK |
                           TECHLINE_DDE_STICK | TECHLINE_DOUBLE_COLUMN;

// What may colour bars apart from their direction.
struct KLineColors {
    const std::vector<int>* perBar = nullptr;  // 0: the usual colour
    const TechLines* lines = nullptr;          // a line colours the bars where its value is not 0; others look plain
};

// Puts series of data into the plot of a pane: values become pixels here, and charts/drawing draws them.
// Values without data (INVALID_VALUE) break lines and leave sticks out; what lies outside the range is cut off.
class CQXLinear : public CGraphics {
public:
    using CGraphics::CGraphics;

    void DrawCandles(const VisibleBars& place, const CKLineData::Bars& bars, int style, const KLineColors& colors);
    // The lowest or highest price, with an arrow to its bar.
    void DrawPriceMark(const VisibleBars& place, int bar, double price, bool highest);
    void DrawIndicatorLine(const VisibleBars& place, const CTechLineData& line, bool selected);
    void DrawBackgroundBands(const VisibleBars& place, const CTechLineData& line);  // behind all that is drawn already

    // Of intraday charts. Columns from the bottom of the plot, coloured by whether the price rose.
    void DrawVolumeSticks(const VisibleBars& place, const std::vector<MinutePrice>& prices,
                          const std::vector<uint64_t>& volumes, double max);
    void DrawCentreSticks(const VisibleBars& place, const std::vector<int>& values, int scale);
    // The price line with a fading area below it.
    void DrawAreaLine(int flags, const VisibleBars& place, const std::vector<MinutePrice>& prices,
                      const ColorProperty& pen);
    void DrawTrendLine(int flags, const VisibleBars& place, const std::vector<double>& values,
                       const ColorProperty& pen);

    int HitTestCandle(CPoint point, const VisibleBars& place, const CKLineData::Bars& bars) const;  // -1: no bar
    bool HitTestIndicatorLine(CPoint point, const VisibleBars& place, const CTechLineData& line, int tolerance) const;
    CandleShape ShapeOf(const VisibleBars& place, int slot, const common::KlineBar& bar) const;

private:
    using Polyline = std::vector<POINT>;
    class CClipScope;

    int PlotY(double value) const;
    int SlotX(const VisibleBars& place, int slot) const { return static_cast<int>(place.slots[slot].x); }
    static int CountOf(const VisibleBars& place, size_t dataCount);
    template <class Shape, class Paint>
    static void PaintColumns(int count, Shape shapeOf, Paint paint);
    CCandlePainter MakePainter(int style) const;
    void SnapToBoxes(CandleShape& shape, const CKLineData::Bars& bars, int bar) const;
    static void PaintBar(CCandlePainter& painter, const CandleShape& shape, int bar, const KLineColors& colors);
    std::vector<Polyline> TrendPieces(int flags, const VisibleBars& place, const std::vector<double>& values) const;

    void DrawPlainLine(const VisibleBars& place, const CTechLineData& line, int count);
    void DrawSticks(const VisibleBars& place, const CTechLineData& line, int count);
    void DrawColorSticks(const VisibleBars& place, const CTechLineData& line, int count);
    void DrawColumns(const VisibleBars& place, const CTechLineData& line, int count);
    void DrawDots(const VisibleBars& place, const CTechLineData& line, int count);
    void DrawItems(const VisibleBars& place, const CTechLineData& line, int count);
    void DrawItemBars(const VisibleBars& place, const CTechLineData& line, int count);
    void DrawSegment(const VisibleBars& place, const DrawingItem& item, CPoint from, int slot);
    void DrawStick(const VisibleBars& place, const DrawingItem& item, CPoint at);
    void DrawIcon(CPoint at, int icon);
    void DrawItemText(CPoint at, const CString& text, COLORREF color);
};
