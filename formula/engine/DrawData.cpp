/*
 * Turns calculated formula lines into the records that a chart draws: name and style first, then
 * pen colour and band, and at last either values with their drawn items or one colour for each
 * bar. FillDrawData goes the whole way, FillLineInfo stops after name and style. Lines and records
 * are paired by position, and the surplus of the longer list is left alone.
 */
#include "formula/engine/DrawData.h"

#include <cmath>

#include "diagram/foundation/TechLineData.h"
#include "platform/text/Gbk.h"

namespace {

constexpr size_t NAME_BYTES = 20;
constexpr size_t TEXT_BYTES = 100;

// The root of a negative number or the logarithm of 0 has no place on a chart either: one would take the scale along.
double ToChart(double value) {
    return value == NO_VALUE || !std::isfinite(value) ? INVALID_VALUE : value;
}

std::unique_ptr<DrawingItem> ToChart(const CalcDrawItem& item) {
    auto drawing = std::make_unique<DrawingItem>();
    drawing->kind = item.kind;
    drawing->byte1 = item.byte1;
    drawing->byte2 = item.byte2;
    drawing->byte3 = item.byte3;
    drawing->text = CString(text::Cut(item.text.Str(), TEXT_BYTES));
    // Numbers fill these places in order; a fourth one is dropped, and a missing one leaves the
    // field as DrawingItem made it.
    double* const places[] = {&drawing->value, &drawing->low, &drawing->close};
    for (size_t i = 0; i < min(item.numbers.size(), std::size(places)); ++i)
        *places[i] = ToChart(item.numbers[i]);
    return drawing;
}

void FillNameAndStyle(const CIndexLine& line, CTechLineData& record) {
    // Styles are added to the record's flags, so bits that it already has stay set.
    record.flags |= LineFlagsToDrawStyle(line.flags);
    record.name = CString(text::Cut(line.name.Str(), NAME_BYTES));
    record.statement = line.statement;
}

void FillValues(const CCalcSeries& series, CTechLineData& record) {
    // The record's list is never resized. With 500 results and 300 places the first 300 are
    // written; with 200 results the last 100 places keep what they held.
    const int count = min(series.Count(), static_cast<int>(record.values.size()));
    for (int i = 0; i < count; ++i) {
        record.values[i].value = ToChart(series[i]);
        const CalcDrawItem* item = series.GetItem(i);
        record.values[i].item = item ? ToChart(*item) : nullptr;
    }
}

std::vector<int> ColorsOf(const CCalcSeries& series) {
    std::vector<int> colors(series.Count());
    // Colours travel through the formula as doubles, hence the rounding; a bar without a value
    // gets 0.
    for (int i = 0; i < series.Count(); ++i)
        colors[i] = series.Has(i) ? static_cast<int>(std::lround(series[i])) : 0;
    return colors;
}

}  // namespace

DWORD LineFlagsToDrawStyle(DWORD flags) {
    static constexpr DWORD STYLES[][2] = {
        {LINE_OUTPUT, TECHLINE_OUTPUT},
        {LINE_NO_TEXT, TECHLINE_NO_TEXT},
        {LINE_NO_LINE, TECHLINE_HIDDEN},
        {LINE_STICK, TECHLINE_STICK},
        {LINE_COLOR_STICK, TECHLINE_COLOR_STICK},
        {LINE_VOL_STICK, TECHLINE_VOL_STICK},
        {LINE_LINE_STICK, TECHLINE_LINE_STICK},
        {LINE_DDE_STICK, TECHLINE_DDE_STICK},
        {LINE_CROSS_DOT, TECHLINE_CROSS_DOT},
        {LINE_CIRCLE_DOT, TECHLINE_CIRCLE_DOT},
        {LINE_POINT_DOT, TECHLINE_DOTS},
        {LINE_DOTS, TECHLINE_DOTS},
        {LINE_ITEMS, TECHLINE_ITEMS},
        {LINE_BACKGROUND, TECHLINE_BAND},
        {LINE_KLINE_COLORS, TECHLINE_KLINE_COLORS},
    };
    DWORD result = 0;
    // Several flags can add up, and two can share one style: LINE_POINT_DOT and LINE_DOTS both
    // give TECHLINE_DOTS. A flag that the table lacks is dropped.
    for (const auto& [line, chart] : STYLES) {
        if (flags & line)
            result |= chart;
    }
    return result;
}

void FillDrawData(const std::vector<CIndexLine>& lines, const LineColors& colors,
                  std::vector<CTechLineData*>& records) {
    int defaultColor = 0;
    for (size_t i = 0; i < min(lines.size(), records.size()); ++i) {
        const CIndexLine& line = lines[i];
        const CCalcDataInfo& result = line.result;
        CTechLineData& record = *records[i];
        FillNameAndStyle(line, record);
        if (line.flags & LINE_COLOR) {
            record.pen.color = result.color;
            record.pen.penStyle = 0;
            record.pen.penWidth = result.width;
        } else if ((line.flags & LINE_OUTPUT) && colors) {
            // The number goes up only for output lines without a colour of their own. Of three
            // output lines whose second has its own colour, the first gets colour 1 and the third
            // colour 2.
            record.pen.color = colors(++defaultColor);
        }
        if (line.flags & LINE_BACKGROUND)
            record.band = {result.fill.kind, result.fill.colors.direction, result.fill.colors.first,
                           result.fill.colors.second};
        if (line.flags & LINE_KLINE_COLORS)
            record.colors = ColorsOf(result);  // no figures that a line or an axis could show
        else
            FillValues(result, record);
    }
}

void FillLineInfo(const std::vector<CIndexLine>& lines, std::vector<CTechLineData*>& records) {
    for (size_t i = 0; i < min(lines.size(), records.size()); ++i)
        FillNameAndStyle(lines[i], *records[i]);
}
