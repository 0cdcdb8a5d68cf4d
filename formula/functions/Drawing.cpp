/*
 * Evaluates the argument nodes of a drawing call and turns them into draw items, fills or bar
 * colours on the result. The drawing handlers return false when a node fails or when series that
 * must match differ in length. After that they reset the result to the bar count, set its style
 * flags and walk the bars. The colour handlers at the end add no items; they set a colour or strip
 * that the background handlers later read from their evaluated colour argument.
 */
#include "formula/functions/Drawing.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "formula/functions/Conditions.h"
#include "formula/functions/Handlers.h"

namespace drawing {

namespace {

constexpr int ICONS = 17;
// The distance is stored in two bytes of the item, so 65535 is the largest that fits.
constexpr int MAX_DISTANCE = 0xFFFF;  // of a segment's ends, in bars
constexpr int MAX_WIDTH = 255;

// Anything but an exact zero sets the condition, so -1 or 0.000001 does too; a bar without a value
// does not.
bool IsSet(const CCalcSeries& condition, int bar) {
    return condition.Has(bar) && condition[bar] != 0;
}

// Results whose bars carry items are neither a line nor a figure in the title.
void BeginItems(CCalcDataInfo& result, int count) {
    result.Reset(count);
    result.style |= LINE_ITEMS | LINE_NO_TEXT;
}

// Items of one kind at the price wherever the condition holds.
bool MarkPrices(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result, CalcDrawItem::Kind kind,
                const CString& text) {
    CCalcDataInfo condition;
    CCalcDataInfo price;
    if (!item.CalcNode(*args[0], condition) || !item.CalcNode(*args[1], price) || condition.Count() != price.Count())
        return false;
    BeginItems(result, price.Count());
    for (int i = 0; i < price.Count(); ++i) {
        // The price is handed on at unmarked bars as well, so the result still holds the whole
        // price series.
        result[i] = price[i];
        if (IsSet(condition, i) && price.Has(i))
            result.AddItem(i, kind).text = text;
    }
    return true;
}

// A plain colour is tested first and wins over a strip if both flags are set. With neither, the
// fill keeps its defaults.
CFill FillOf(const CCalcDataInfo& color) {
    if (color.style & LINE_COLOR)
        return {0, {color.color, 0, 0}};
    if (color.style & LINE_STRIP)
        return {1, color.strip};
    return {};
}

void BeginBackground(CCalcDataInfo& result, int count, const CCalcDataInfo& color) {
    result.Reset(count);
    result.style |= LINE_BACKGROUND | LINE_NO_TEXT;
    // One fill serves the whole result; the items added later just mark the bars it stands behind.
    result.fill = FillOf(color);
}

// A part out of range becomes 0 and is not clamped: 300 gives 0, while 254.9 is cut to 254.
int ColorPart(const COperateNodeElement& node) {
    const double value = node.element.value;
    return value >= 0 && value <= 255 ? static_cast<int>(value) : 0;
}

}  // namespace

bool DrawIcon(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) {
    std::array<CCalcDataInfo, 3> values;
    if (!handlers::CalcArguments(item, args, values))
        return false;
    const auto& [condition, price, type] = values;
    BeginItems(result, price.Count());
    for (int i = 0; i < price.Count(); ++i) {
        result[i] = price[i];
        // Types are numbered from 1 in formulas but from 0 in the item: type 3 is stored as 2, and
        // 17 as 16. Types outside 1 to 17 draw nothing.
        if (IsSet(condition, i) && type[i] >= 1 && type[i] <= ICONS)
            result.AddItem(i, CalcDrawItem::Icon).byte1 = static_cast<BYTE>(type[i]) - 1;
    }
    return true;
}

// The text is read straight from the third argument's node without calculating it, so all marked
// bars share one text.
bool DrawText(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) {
    return MarkPrices(item, args, result, CalcDrawItem::Text, args[2]->element.text);
}

bool PolyLine(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) {
    return MarkPrices(item, args, result, CalcDrawItem::Vertex, CString());
}

// The series itself holds the high, so the item needs just the other three prices, stored as open,
// low, close although the arguments come as high, open, low, close.
bool DrawKLine(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) {
    std::array<CCalcDataInfo, 4> values;
    if (!handlers::CalcArguments(item, args, values))
        return false;
    const auto& [high, open, low, close] = values;
    BeginItems(result, high.Count());
    for (int i = 0; i < high.Count(); ++i) {
        result[i] = high[i];
        result.AddItem(i, CalcDrawItem::KLine).numbers = {open[i], low[i], close[i]};
    }
    return true;
}

bool StickLine(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) {
    std::array<CCalcDataInfo, 5> values;
    if (!handlers::CalcArguments(item, args, values))
        return false;
    const auto& [condition, price1, price2, width, hollow] = values;
    BeginItems(result, price1.Count());
    for (int i = 0; i < price1.Count(); ++i) {
        // Bars without a stick keep no value, whereas DrawIcon copies the price to them.
        if (!IsSet(condition, i) || !price1.Has(i) || !price2.Has(i))
            continue;
        result[i] = price1[i];
        CalcDrawItem& stick = result.AddItem(i, CalcDrawItem::Stick);
        // Clamping comes before the cast so that the number fits a byte: 300 becomes 255 and -2
        // becomes 0. A missing width counts as 0.
        stick.byte1 = width.Has(i) ? static_cast<BYTE>(std::clamp<double>(width[i], 0, MAX_WIDTH)) : 0;
        stick.byte2 = hollow[i] != 0;
        stick.numbers = {price2[i]};
    }
    return true;
}

// Segments from a bar of the first condition to the next one of the second; an end does not begin another.
bool DrawLine(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) {
    std::array<CCalcDataInfo, 5> values;
    if (!handlers::CalcArguments(item, args, values))
        return false;
    const auto& [condition1, price1, condition2, price2, extension] = values;
    const int count = price1.Count();
    BeginItems(result, count);
    for (int i = 0; i < count; ++i) {
        if (!IsSet(condition1, i) || !price1.Has(i))
            continue;
        // The search starts one bar later, so a segment spans at least one bar even where both
        // conditions hold on bar i.
        int end = i + 1;
        while (end < count && !(IsSet(condition2, end) && price2.Has(end)))
            ++end;
        result[i] = price1[i];
        CalcDrawItem& segment = result.AddItem(i, CalcDrawItem::Segment);
        segment.byte3 = extension[i] >= 0 && extension[i] <= 3 ? static_cast<BYTE>(extension[i]) : 0;
        // Without an end, or with one too far away, the item is still added but gets no distance
        // and no end price.
        if (end < count && end - i <= MAX_DISTANCE) {
            // Low byte first: a distance of 300 is stored as 44 and 1, since 1 * 256 + 44 = 300.
            segment.byte1 = LOBYTE(end - i);
            segment.byte2 = HIBYTE(end - i);
            segment.numbers = {price2[end]};
        }
        // The loop's own increment then steps past the end: a segment from bar 2 to bar 6 lets the
        // next one start at bar 7 or later. If no end was found, this finishes the loop.
        i = end;
    }
    return true;
}

bool DrawBackground(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) {
    CCalcDataInfo condition;
    CCalcDataInfo color;
    // The length of the colour is not compared, because its flags, colour and strip are used but
    // not its bars.
    if (!item.CalcNode(*args[0], condition) || !item.CalcNode(*args[1], color) || condition.Count() == 0)
        return false;
    BeginBackground(result, condition.Count(), color);
    for (int i = 0; i < condition.Count(); ++i) {
        if (IsTrue(condition, i))
            result.AddItem(i, CalcDrawItem::Background);
    }
    return true;
}

// Behind all bars or none, as the last bar has it.
bool DrawBackgroundLast(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) {
    CCalcDataInfo condition;
    CCalcDataInfo color;
    if (!item.CalcNode(*args[0], condition) || !item.CalcNode(*args[1], color) || condition.Count() == 0)
        return false;
    const int count = condition.Count();
    // Reading the last bar relies on the check for an empty condition above. If it is not true,
    // the call still succeeds, with a result that has bars but no items.
    if (!IsTrue(condition, count - 1)) {
        result.Reset(count);
        return true;
    }
    BeginBackground(result, count, color);
    // Here the colour or strip is set on the result itself as well as in its fill, which
    // DrawBackground does not do.
    if (color.style & LINE_COLOR)
        result.SetColor(color.color);
    if (color.style & LINE_STRIP) {
        result.style |= LINE_STRIP;
        result.strip = color.strip;
    }
    for (int i = 0; i < count; ++i)
        result.AddItem(i, CalcDrawItem::Background);
    return true;
}

// Each bar has the colour of the latest signal; in front of the first signal stands the other colour.
bool SetMainKColor(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) {
    CCalcDataInfo condition1;
    CCalcDataInfo color1;
    CCalcDataInfo condition2;
    CCalcDataInfo color2;
    if (!item.CalcNode(*args[0], condition1) || !item.CalcNode(*args[1], color1) ||
        !item.CalcNode(*args[2], condition2) || !item.CalcNode(*args[3], color2) ||
        condition1.Count() != condition2.Count())
        return false;
    result.Reset(condition1.Count());
    result.style |= LINE_KLINE_COLORS | LINE_NO_TEXT;
    for (int i = 0; i < result.Count(); ++i) {
        const bool first = IsTrue(condition1, i);
        if (!first && !IsTrue(condition2, i)) {
            // Without a signal the colour of the bar before is carried on; until the first signal
            // there is none to carry.
            result[i] = i > 0 ? result[i - 1] : NO_VALUE;
            continue;
        }
        // The first condition wins where both hold.
        result[i] = first ? color1.color : color2.color;
        // Fills backwards until it meets a coloured bar. If the first signal is condition1 on bar
        // 3, bars 0 to 2 get color2.
        for (int k = i - 1; k >= 0 && !result.Has(k); --k)
            result[k] = first ? color2.color : color1.color;
    }
    return true;
}

bool Strip(CFormulaCalcItem& item, const CNodeArgs& args, CCalcDataInfo& result) {
    CCalcDataInfo first;
    CCalcDataInfo second;
    if (!item.CalcNode(*args[0], first) || !item.CalcNode(*args[1], second))
        return false;
    result.style |= LINE_STRIP;
    // The cap keeps a large constant within int: 5e12 becomes 1000000000.
    if (args[2]->op == OP_NUMBER)
        result.strip = {first.color, second.color, static_cast<int>(std::min(args[2]->element.value, 1e9))};
    return true;
}

// The number comes from the node itself, not from a calculated series, so the result gets a colour
// but no bars.
bool ColorNumber(CFormulaCalcItem&, const CNodeArgs& args, CCalcDataInfo& result) {
    result.SetColor(static_cast<COLORREF>(args[0]->element.value));
    return true;
}

bool ColorParts(CFormulaCalcItem&, const CNodeArgs& args, CCalcDataInfo& result) {
    result.SetColor(RGB(ColorPart(*args[0]), ColorPart(*args[1]), ColorPart(*args[2])));
    return true;
}

}  // namespace drawing
