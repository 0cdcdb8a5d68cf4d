/*
 * Makes 32-bit pixel blocks, fills them, copies rectangles between them and stores one as PNG.
 * Rows are reached through Row(), so blocks with the top or the bottom row first in memory work
 * alike.
 */
#include "platform/gdi/Pixels.h"

#include <QImage>
#include <QString>
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <new>

namespace gdi {

Pixels::Pixels(int width, int height) : m_width(max(width, 0)), m_height(max(height, 0)), m_stride(m_width) {
    // An empty size still gets memory for one pixel. calloc zeroes it, so a new picture is
    // transparent.
    const size_t count = max<size_t>(static_cast<size_t>(m_width) * m_height, 1);
    void* memory = std::calloc(count, sizeof(uint32_t));
    if (!memory)
        throw std::bad_alloc();
    m_owner = std::shared_ptr<void>(memory, std::free);
    m_top = static_cast<uint32_t*>(memory);
}

Pixels::Pixels(int width, int height, uint32_t* topRow, ptrdiff_t stride, std::shared_ptr<void> owner)
    : m_width(width), m_height(height), m_top(topRow), m_stride(stride), m_owner(std::move(owner)) {}

void Pixels::Fill(uint32_t value) {
    for (int y = 0; y < m_height; ++y)
        std::fill_n(Row(y), m_width, value);
}

void CopyPixels(Pixels& target, int x, int y, const Pixels& source, const RECT& part) {
    const RECT wanted{x, y, x + part.right - part.left, y + part.bottom - part.top};
    const int dx = part.left - x;
    const int dy = part.top - y;
    // The source's bounds in target coordinates: with part.left 10 and x 3, dx is 7, and a source
    // 20 wide spans -7 to 13.
    const RECT there{-dx, -dy, source.Width() - dx, source.Height() - dy};
    const RECT bounds = target.Bounds();
    RECT common;
    if (!IntersectRect(&common, &wanted, &there) || !IntersectRect(&common, &common, &bounds))
        return;
    const size_t bytes = static_cast<size_t>(common.right - common.left) * sizeof(uint32_t);
    for (int row = common.top; row < common.bottom; ++row)
        std::memcpy(target.Row(row) + common.left, source.Row(row + dy) + common.left + dx, bytes);
}

bool SavePng(const Pixels& pixels, const std::string& path) {
    QImage image(pixels.Width(), pixels.Height(), QImage::Format_ARGB32_Premultiplied);
    if (image.isNull())
        return false;
    // Row by row, because rows need not lie equally far apart in both.
    for (int y = 0; y < pixels.Height(); ++y)
        std::memcpy(image.scanLine(y), pixels.Row(y), static_cast<size_t>(pixels.Width()) * sizeof(uint32_t));
    return image.save(QString::fromLocal8Bit(path.c_str()), "PNG");
}

}  // namespace gdi
