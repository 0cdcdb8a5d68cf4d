#pragma once

#include <QImage>
#include <QPainter>
#include <memory>

#include "platform/gdi/Context.h"

namespace gdi {

// Qt's painter on a context's picture, clipped like the context. Pixels are seen through an image of its own, for
// only one painter may be open on an image.
class QtCanvas {
public:
    explicit QtCanvas(Context& context);
    ~QtCanvas();
    QtCanvas(const QtCanvas&) = delete;

    QPainter& Painter() { return *m_painter; }
    // What was painted, in coordinates of the picture.
    void Touch(const QRectF& part);

private:
    Context& m_context;
    QImage m_image;
    bool m_copied;  // the picture stands on its head, which Qt cannot paint on
    std::unique_ptr<QPainter> m_painter;
};

// A view of a picture for reading; a copy when it stands on its head.
QImage ImageOf(const Pixels& pixels);

}  // namespace gdi
