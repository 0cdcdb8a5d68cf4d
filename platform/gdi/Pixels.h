#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

#include "platform/Types.h"

namespace gdi {

// 32-bit picture memory: 0xAARRGGBB, colours already multiplied with alpha, what was drawn plainly is opaque.
// It is shared: a context keeps the block alive that it draws on, whatever becomes of the window or bitmap.
class Pixels {
public:
    Pixels(int width, int height);
    // Over memory that `owner` keeps alive. `stride` is the distance of two rows in pixels; negative: bottom row first.
    Pixels(int width, int height, uint32_t* topRow, ptrdiff_t stride, std::shared_ptr<void> owner);

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    ptrdiff_t Stride() const { return m_stride; }
    uint32_t* Row(int y) { return m_top + y * m_stride; }
    const uint32_t* Row(int y) const { return m_top + y * m_stride; }
    RECT Bounds() const { return RECT{0, 0, m_width, m_height}; }
    void Fill(uint32_t value);

private:
    int m_width;
    int m_height;
    uint32_t* m_top;
    ptrdiff_t m_stride;
    std::shared_ptr<void> m_owner;
};

using PixelsPtr = std::shared_ptr<Pixels>;

inline PixelsPtr MakePixels(int width, int height) {
    return std::make_shared<Pixels>(width, height);
}

constexpr uint32_t PixelFromColor(COLORREF color) {
    return 0xFF000000u | (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF);
}
constexpr COLORREF ColorFromPixel(uint32_t pixel) {
    return (pixel & 0xFF) << 16 | (pixel & 0xFF00) | (pixel >> 16 & 0xFF);
}

// Copies `part` of the source so that its corner comes to (x, y). Cut off at the edges of both.
void CopyPixels(Pixels& target, int x, int y, const Pixels& source, const RECT& part);

bool SavePng(const Pixels& pixels, const std::string& path);

}  // namespace gdi
