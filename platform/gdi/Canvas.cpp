/*
 * Lets Qt paint on a context's pixels. A QtCanvas wraps them in a QImage without copying when the
 * rows run downwards; otherwise it paints on a copy that the destructor writes back. Whoever
 * paints reports the area through Touch.
 */
#include "platform/gdi/Canvas.h"

#include <cstring>

namespace gdi {

QImage ImageOf(const Pixels& pixels) {
    // Stride counts pixels, QImage wants bytes. The image borrows this memory, so the pixels must
    // outlive it.
    if (pixels.Stride() >= pixels.Width())
        return QImage(reinterpret_cast<const uchar*>(pixels.Row(0)), pixels.Width(), pixels.Height(),
                      static_cast<qsizetype>(pixels.Stride()) * 4, QImage::Format_ARGB32_Premultiplied);
    QImage copy(pixels.Width(), pixels.Height(), QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < pixels.Height(); ++y)
        std::memcpy(copy.scanLine(y), pixels.Row(y), static_cast<size_t>(pixels.Width()) * 4);
    return copy;
}

QtCanvas::QtCanvas(Context& context) : m_context(context), m_copied(context.pixels->Stride() < 0) {
    // Must come before the image is made, or a copy would miss marks the page still holds.
    context.UpdatePicture();
    Pixels& pixels = *context.pixels;
    m_image = m_copied ? ImageOf(pixels)
                       : QImage(reinterpret_cast<uchar*>(pixels.Row(0)), pixels.Width(), pixels.Height(),
                                static_cast<qsizetype>(pixels.Stride()) * 4, QImage::Format_ARGB32_Premultiplied);
    m_painter = std::make_unique<QPainter>(&m_image);
    QList<QRect> rects;
    for (const RECT& rect : context.Clip().Rects())
        rects.append(QRect(rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top));
    QRegion clip;
    clip.setRects(rects.data(), static_cast<int>(rects.size()));
    m_painter->setClipRegion(clip);
}

QtCanvas::~QtCanvas() {
    // The painter has to end before its image is read or destroyed.
    m_painter.reset();
    if (!m_copied)
        return;
    for (int y = 0; y < m_image.height(); ++y)
        std::memcpy(m_context.pixels->Row(y), m_image.constScanLine(y), static_cast<size_t>(m_image.width()) * 4);
}

void QtCanvas::Touch(const QRectF& part) {
    const QRect whole = part.toAlignedRect().adjusted(-1, -1, 1, 1);
    // QRect's right and bottom name the last pixel, RECT's the one after it.
    const RECT rect{whole.left(), whole.top(), whole.right() + 1, whole.bottom() + 1};
    RECT inside;
    if (IntersectRect(&inside, &rect, &m_context.Clip().Bounds()))
        m_context.Touch(inside);
}

}  // namespace gdi
