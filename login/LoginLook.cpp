/*
 * Paints the login window from back to front: white ground, the brand panel's gradient, the
 * backgrounds of the input fields, candles, icon and texts, and the frame last so that nothing
 * covers it. Coordinates are fixed pixels in a window of c_window's size. The QR code is drawn by
 * a separate call, which falls back to a text while there is no picture.
 */
#include "login/LoginLook.h"

#include <iterator>

#include "diagram/foundation/DrawGraph.h"
#include "platform/gdi/Smooth.h"

namespace {

using gdi::ArgbFromColor;
using gdi::Smooth;

constexpr int c_brandWidth = 320;
constexpr COLORREF c_night = RGB(23, 24, 28), c_dusk = RGB(29, 46, 73), c_frame = RGB(94, 100, 111);
constexpr COLORREF c_rise = RGB(235, 77, 75), c_fall = RGB(38, 166, 120), c_average = RGB(255, 120, 54);
// Two boxes of 280 by 36 pixels, right of the 320 pixel wide brand panel.
constexpr CRect c_fields[] = {{360, 130, 640, 166}, {360, 185, 640, 221}};

void Write(CDC& dc, const char* text, CRect area, int height, COLORREF color, int weight = FW_NORMAL,
           UINT format = DT_LEFT) {
    CFont font;
    // A negative height asks for the size of the characters themselves, without the font's
    // internal leading.
    font.CreateFont(-height, 0, 0, 0, weight, 0, 0, 0, GB2312_CHARSET, 0, 0, 0, 0, "微软雅黑");
    CFont* before = dc.SelectObject(&font);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(color);
    // DT_NOPREFIX keeps an "&" in a name from turning into an underline.
    dc.DrawText(text, -1, &area, format | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    // The font must leave the device context before `font` is destroyed at the end of this
    // function.
    dc.SelectObject(before);
}

// A rising market in the lower half of the brand panel.
void DrawCandles(CDC& dc) {
    struct Candle {
        int open, close, low, high;  // heights above the base line
    };
    constexpr Candle candles[] = {{18, 34, 10, 40},     {34, 26, 20, 42},    {26, 44, 22, 50},   {44, 58, 38, 70},
                                  {58, 48, 40, 64},     {48, 40, 30, 54},    {40, 62, 36, 68},   {62, 84, 58, 92},
                                  {84, 76, 66, 96},     {76, 98, 72, 104},   {98, 118, 90, 130}, {118, 106, 98, 124},
                                  {106, 130, 102, 138}, {130, 152, 124, 164}};
    // Heights are subtracted from `base`, as y grows downwards. The last of the 14 candles starts
    // at 34 + 13 * 19 = 281 and ends at 290, still inside the panel.
    constexpr int base = 400, left = 34, step = 19, width = 9;
    Smooth smooth(dc.m_hDC);
    for (int line = 0; line < 4; ++line)
        smooth.Line(0, base - line * 48, c_brandWidth - 1, base - line * 48, ArgbFromColor(RGB(255, 255, 255), 18));
    gdi::SmoothPoint average[std::size(candles)];
    for (size_t i = 0; i < std::size(candles); ++i) {
        const Candle& candle = candles[i];
        const int x = left + static_cast<int>(i) * step;
        // Red is a rise and green a fall, as is usual on Chinese markets.
        const uint32_t color = ArgbFromColor(candle.close > candle.open ? c_rise : c_fall, 230);
        smooth.FillRect({x + width / 2, base - candle.high, x + width / 2 + 1, base - candle.low}, color);
        // The higher price gives the upper edge: the second candle falls from 34 to 26 and so
        // fills y from 366 to 374.
        smooth.FillRect({x, base - max(candle.open, candle.close), x + width, base - min(candle.open, candle.close)},
                        color);
        // The line averages the body centres of this candle and the one two places before. For the
        // third that is (44 + 26 + 34 + 18) / 4 = 30.5, so y is 369.5. The first two candles use
        // the first one as partner.
        const Candle& last = candles[i > 1 ? i - 2 : 0];
        average[i] = {x + width / 2.0, base - (candle.close + candle.open + last.close + last.open) / 4.0};
    }
    smooth.Polyline(average, std::size(average), ArgbFromColor(c_average, 200), 1.6);
}

}  // namespace

void look::DrawWindow(CDC& dc, const Brand& brand, bool withFields) {
    const CRect window(CPoint(0, 0), c_window);
    dc.FillSolidRect(&window, RGB(255, 255, 255));
    {
        // The inner block ends this object before DrawCandles opens its own on the same device
        // context.
        Smooth smooth(dc.m_hDC);
        smooth.GradientRect({0, 0, c_brandWidth, window.bottom}, ArgbFromColor(c_night), ArgbFromColor(c_dusk));
        for (const CRect& field : c_fields) {
            if (withFields)
                smooth.FillRoundRect(field, 4, ArgbFromColor(c_field));
        }
    }
    DrawCandles(dc);
    if (brand.icon)
        DrawIconEx(dc.m_hDC, 34, 48, brand.icon, 44, 44, 0, nullptr, DI_NORMAL);
    // The icon covers x from 34 to 78, so the name starts at 92; without an icon it moves to 34.
    Write(dc, brand.name, {brand.icon ? 92 : 34, 44, c_brandWidth, 80}, 28, RGB(255, 255, 255), FW_BOLD);
    Write(dc, "行情 · 分析 · 交易", {brand.icon ? 93 : 35, 80, c_brandWidth, 102}, 14, RGB(170, 184, 208));
    CBrush frame(c_frame);
    dc.FrameRect(&window, &frame);
}

void look::DrawQRCode(CDC& dc, CxImage& picture, const char* textWithout) {
    CRect place = c_qrPlace;
    if (picture.IsValid())
        CDrawGraph::DrawExtrudeBitmap(&dc, &picture, place, CRect(2, 0, 2, 0));
    else
        Write(dc, textWithout, place, 14, c_hint, FW_NORMAL, DT_CENTER);
}
