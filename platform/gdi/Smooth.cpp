/*
 * Draws smooth lines, filled shapes and gradients through a Qt painter on the picture of a
 * context. The constructor makes a Canvas, which holds the Drawing and the painter for as long as
 * the Smooth object lives; without a picture there is none, and the methods do nothing. Each shape
 * is mapped to the picture by At or Middles, made into a path or rectangle, painted, and its
 * bounds reported by Touch.
 */
#include "platform/gdi/Smooth.h"

#include <QLinearGradient>
#include <QPainterPath>
#include <vector>

#include "platform/gdi/Canvas.h"

namespace gdi {

// The order of the members counts: the Drawing begins before the painter is made and ends after it
// is gone, as members are destroyed in reverse.
struct Smooth::Canvas {
    Context& context;
    Drawing drawing;
    QtCanvas qt;

    explicit Canvas(Context& target) : context(target), drawing(&target), qt(target) {
        qt.Painter().setRenderHint(QPainter::Antialiasing);
    }
    // Scale and offset are applied to the fraction too, so half pixels survive. The mapping of the
    // context for whole numbers would round them away.
    QPointF At(double x, double y) const {
        return {x * context.ScaleX() + context.X(0), y * context.ScaleY() + context.Y(0)};
    }
    QRectF At(const RECT& rect) const {
        // Normalized, so that a rectangle with swapped edges still has a positive width and
        // height.
        return QRectF(At(rect.left, rect.top), At(rect.right, rect.bottom)).normalized();
    }
    template <class Point>
    QPolygonF Middles(const Point* points, int count) const {
        QPolygonF polygon;
        // A point (3, 5) stands for the middle of its pixel, (3.5, 5.5). The half is added before
        // scaling, so it grows with the pixel.
        for (int i = 0; i < count; ++i)
            polygon.append(At(points[i].x + 0.5, points[i].y + 0.5));
        return polygon;
    }
    void Stroke(const QPainterPath& path, uint32_t argb, double width) {
        width *= context.ScaleX();
        QPen pen(QColor::fromRgba(argb), width);
        // Flat caps end a line at its last point; square or round ones would reach half the width
        // beyond.
        pen.setCapStyle(Qt::FlatCap);
        pen.setJoinStyle(Qt::MiterJoin);
        qt.Painter().strokePath(path, pen);
        // Sharp corners reach out past the path. The miter limit is a multiple of the width, so
        // with a limit of 2 and a width of 3 the touched area grows by 6 on each side.
        const double tip = pen.miterLimit() * width;
        qt.Touch(path.boundingRect().adjusted(-tip, -tip, tip, tip));
    }
    void Fill(const QPainterPath& path, const QBrush& brush) {
        qt.Painter().fillPath(path, brush);
        qt.Touch(path.boundingRect());
    }
    QBrush Gradient(const RECT& area, uint32_t from, uint32_t to, bool vertical) const {
        const QRectF rect = At(area);
        // The colours change along one edge of the area and stay the same across it. Beyond the
        // two ends Qt goes on with the nearer colour.
        QLinearGradient gradient(rect.topLeft(), vertical ? rect.bottomLeft() : rect.topRight());
        gradient.setColorAt(0, QColor::fromRgba(from));
        gradient.setColorAt(1, QColor::fromRgba(to));
        return gradient;
    }
};

Smooth::Smooth(HDC dc) {
    Context* const context = FindContext(dc);
    // A context without a picture, such as a printer's, leaves m_canvas null, which the other
    // methods test before they draw.
    if (context && context->pixels)
        m_canvas = std::make_unique<Canvas>(*context);
}

// Defined here, where Canvas is complete; unique_ptr could not delete it in the header.
Smooth::~Smooth() = default;

void Smooth::SetAntiAlias(bool on) {
    if (m_canvas)
        m_canvas->qt.Painter().setRenderHint(QPainter::Antialiasing, on);
}

void Smooth::Line(double x1, double y1, double x2, double y2, uint32_t argb, double width) {
    const SmoothPoint points[2] = {{x1, y1}, {x2, y2}};
    Polyline(points, 2, argb, width);
}

void Smooth::Polyline(const POINT* points, int count, uint32_t argb, double width) {
    if (!m_canvas || count < 2)
        return;
    QPainterPath path;
    path.addPolygon(m_canvas->Middles(points, count));
    m_canvas->Stroke(path, argb, width);
}

void Smooth::Polyline(const SmoothPoint* points, int count, uint32_t argb, double width) {
    if (!m_canvas || count < 2)
        return;
    QPainterPath path;
    path.addPolygon(m_canvas->Middles(points, count));
    m_canvas->Stroke(path, argb, width);
}

void Smooth::Ellipse(const RECT& rect, uint32_t argb, double width) {
    if (!m_canvas)
        return;
    QPainterPath path;
    const double half = width / 2;
    // At a scale of 1, moving the path in by half the width keeps the outer edge of the line on
    // the rectangle: for a width of 2, by 1 on each side.
    path.addEllipse(m_canvas->At(rect).adjusted(half, half, -half, -half));
    m_canvas->Stroke(path, argb, width);
}

void Smooth::Arc(const RECT& rect, double start, double sweep, uint32_t argb, double width) {
    if (!m_canvas)
        return;
    QPainterPath path;
    const double half = width / 2;
    const QRectF area = m_canvas->At(rect).adjusted(half, half, -half, -half);
    // Qt counts degrees counter-clockwise, the callers clockwise, hence both signs. A start of 90
    // is six o'clock, which is -90 for Qt. Without the move first, arcTo would draw a line from
    // the path's origin to the arc.
    path.arcMoveTo(area, -start);
    path.arcTo(area, -start, -sweep);
    m_canvas->Stroke(path, argb, width);
}

void Smooth::RoundRect(const RECT& rect, double radius, uint32_t argb, double width) {
    if (!m_canvas)
        return;
    QPainterPath path;
    const double half = width / 2;
    path.addRoundedRect(m_canvas->At(rect).adjusted(half, half, -half, -half), radius, radius);
    m_canvas->Stroke(path, argb, width);
}

void Smooth::FillRect(const RECT& rect, uint32_t argb) {
    if (!m_canvas)
        return;
    m_canvas->qt.Painter().fillRect(m_canvas->At(rect), QColor::fromRgba(argb));
    m_canvas->qt.Touch(m_canvas->At(rect));
}

void Smooth::FillPolygon(const POINT* points, int count, uint32_t argb) {
    if (!m_canvas || count < 3)
        return;
    QPainterPath path;
    // The polygon stays open in the path, but filling closes it. Fewer than three points enclose
    // nothing and are turned away above.
    path.addPolygon(m_canvas->Middles(points, count));
    m_canvas->Fill(path, QColor::fromRgba(argb));
}

void Smooth::FillPolygon(const SmoothPoint* points, int count, uint32_t argb) {
    if (!m_canvas || count < 3)
        return;
    QPainterPath path;
    path.addPolygon(m_canvas->Middles(points, count));
    m_canvas->Fill(path, QColor::fromRgba(argb));
}

void Smooth::FillEllipse(const RECT& rect, uint32_t argb) {
    if (!m_canvas)
        return;
    QPainterPath path;
    path.addEllipse(m_canvas->At(rect));
    m_canvas->Fill(path, QColor::fromRgba(argb));
}

void Smooth::FillPie(const RECT& rect, double start, double sweep, uint32_t argb) {
    if (!m_canvas)
        return;
    QPainterPath path;
    const QRectF area = m_canvas->At(rect);
    // Starting in the middle makes arcTo add the first radius; closing the path adds the second.
    path.moveTo(area.center());
    path.arcTo(area, -start, -sweep);
    path.closeSubpath();
    m_canvas->Fill(path, QColor::fromRgba(argb));
}

void Smooth::FillRoundRect(const RECT& rect, double radius, uint32_t argb) {
    if (!m_canvas)
        return;
    QPainterPath path;
    path.addRoundedRect(m_canvas->At(rect), radius, radius);
    m_canvas->Fill(path, QColor::fromRgba(argb));
}

void Smooth::GradientPolygon(const POINT* points, int count, const RECT& area, uint32_t from, uint32_t to,
                             bool vertical) {
    if (!m_canvas || count < 3)
        return;
    QPainterPath path;
    path.addPolygon(m_canvas->Middles(points, count));
    // The gradient belongs to `area` and not to the polygon's own bounds, so several polygons with
    // one area share a single run of colours.
    m_canvas->Fill(path, m_canvas->Gradient(area, from, to, vertical));
}

void Smooth::GradientRect(const RECT& rect, uint32_t from, uint32_t to, bool vertical) {
    if (!m_canvas)
        return;
    m_canvas->qt.Painter().fillRect(m_canvas->At(rect), m_canvas->Gradient(rect, from, to, vertical));
    m_canvas->qt.Touch(m_canvas->At(rect));
}

}  // namespace gdi
