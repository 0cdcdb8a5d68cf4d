/*
 * Declares the drawing surface of the skin, the colours, dots and icons given to it, and its
 * chainable calls. Coordinates are pixels from the upper left corner, with y downwards. Turned and
 * UpsideDown answer new sheets and leave theirs as it was.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "platform/gdi/Picture.h"

using Argb = uint32_t;  // 0xAARRGGBB

struct Dot {
    double x, y;
};
struct Icon {
    // Each inner vector is one run of joined dots; runs are not joined to each other.
    std::vector<std::vector<Dot>> lines;
    bool isFilled = false;
};

enum class Way { Up, Down, Left, Right };

// One picture. Shapes are distances: a pixel is covered by 0.5 minus its distance, the same on every machine.
class Sheet {
public:
    Sheet(int width, int height, Argb ground = 0);

    // Colours come with plain alpha here, while the pixels themselves are premultiplied.
    Sheet& Fill(int x, int y, int width, int height, Argb color);
    Sheet& Round(double x, double y, double width, double height, double radius, Argb color);
    Sheet& Framed(double x, double y, double width, double height, double radius, Argb edge, Argb fill);
    // Frames the whole sheet, whatever its size.
    Sheet& Box(double radius, Argb edge, Argb fill) { return Framed(0, 0, Width(), Height(), radius, edge, fill); }
    Sheet& Draw(const Icon& icon, double x, double y, Argb color, double scale = 1);
    Sheet& Arrow(Way way, int middleX, int middleY, Argb color);  // 7 x 5, without smoothing

    Sheet Turned() const;  // over its diagonal
    Sheet UpsideDown() const;
    int Width() const { return m_pixels->Width(); }
    int Height() const { return m_pixels->Height(); }
    const gdi::PixelsPtr& Pixels() const { return m_pixels; }

private:
    Sheet& Cover(Argb color, const std::function<double(Dot)>& distance);
    void Blend(int x, int y, Argb color, double coverage);

    gdi::PixelsPtr m_pixels;
};
