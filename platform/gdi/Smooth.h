#pragma once

#include <cstdint>
#include <memory>

#include "platform/Types.h"

namespace gdi {

// Colours with transparency: 0xAARRGGBB, not multiplied.
constexpr uint32_t ArgbFromColor(COLORREF color, int alpha = 255) {
    return static_cast<uint32_t>(alpha) << 24 | (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF);
}

struct SmoothPoint {
    double x;
    double y;
};

// Anti-aliased drawing on a context, inside its clip. Points are centres of pixels. Lines go up to their last point,
// filled shapes span their points. Other drawing on the context waits until this one is gone.
class Smooth {
public:
    explicit Smooth(HDC dc);
    ~Smooth();
    Smooth(const Smooth&) = delete;
    Smooth& operator=(const Smooth&) = delete;

    void SetAntiAlias(bool on);

    void Line(double x1, double y1, double x2, double y2, uint32_t argb, double width = 1);
    void Polyline(const POINT* points, int count, uint32_t argb, double width = 1);
    void Polyline(const SmoothPoint* points, int count, uint32_t argb, double width = 1);
    void Ellipse(const RECT& rect, uint32_t argb, double width = 1);
    // Angles in degrees, clockwise from three o'clock.
    void Arc(const RECT& rect, double start, double sweep, uint32_t argb, double width = 1);
    void RoundRect(const RECT& rect, double radius, uint32_t argb, double width = 1);

    void FillRect(const RECT& rect, uint32_t argb);
    void FillPolygon(const POINT* points, int count, uint32_t argb);
    void FillPolygon(const SmoothPoint* points, int count, uint32_t argb);
    void FillEllipse(const RECT& rect, uint32_t argb);
    void FillPie(const RECT& rect, double start, double sweep, uint32_t argb);
    void FillRoundRect(const RECT& rect, double radius, uint32_t argb);

    // The colours run over `area`: from its top to its bottom, or from left to right.
    void GradientPolygon(const POINT* points, int count, const RECT& area, uint32_t from, uint32_t to,
                         bool vertical = true);
    void GradientRect(const RECT& rect, uint32_t from, uint32_t to, bool vertical = true);

private:
    struct Canvas;
    std::unique_ptr<Canvas> m_canvas;
};

}  // namespace gdi
