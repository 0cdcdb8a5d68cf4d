/*
 * Draws price bars in one of six styles, with pens and brushes that are made once. Paint selects
 * the pen for the bar's direction and hands the bar to the routine of the style; PaintIn and
 * PaintPlain swap in other tools for a single bar and then take the same path. The close line and
 * the tower depend on the bars before, so bars must come in order and a separate run needs a new
 * painter. Pixel rows grow downwards: a higher price has a smaller y.
 */
#include "charts/drawing/Candles.h"

#include <algorithm>
#include <utility>

#include "charts/drawing/Marks.h"

// Index 0 is for falling bars and 1 for rising ones, so that the bool `up` can pick the tool
// directly. Selecting a pen at the end yields the context's earlier pen, which the destructor puts
// back.
CCandlePainter::CCandlePainter(CQXBaseDC* dc, int style, const CandleLook& look) : m_pDC(dc), m_nStyle(style) {
    const auto pen = [dc](const ColorProperty& line) {
        return CreatePen(max(line.penStyle, 0), max(line.penWidth, 1), dc->PenColor(line.color));
    };
    m_pens[0] = pen(look.down);
    m_pens[1] = pen(look.up);
    m_brushes[0] = CreateSolidBrush(dc->FillColor(look.downFill));
    m_brushes[1] = CreateSolidBrush(dc->FillColor(look.upFill));
    m_oldPen = dc->SelectObject(m_pens[1]);
}

CCandlePainter::~CCandlePainter() {
    m_pDC->SelectObject(m_oldPen);
    for (const HGDIOBJ object : {m_pens[0], m_pens[1], HGDIOBJ(m_brushes[0]), HGDIOBJ(m_brushes[1])})
        DeleteObject(object);
}

void CCandlePainter::Paint(const CandleShape& bar) {
    Select(bar.up);
    PaintStyle(bar);
}

// Rising bars take the colour for their outline alone and keep their usual fill. The pen can be
// deleted at the end because PaintWith has already selected the painter's own one again.
void CCandlePainter::PaintIn(const CandleShape& bar, COLORREF color) {
    const HGDIOBJ pen = CreatePen(PS_SOLID, 1, m_pDC->PenColor(color));
    const HBRUSH brush = CreateSolidBrush(m_pDC->FillColor(color));
    PaintWith(bar, pen, brush);
    DeleteObject(pen);
    DeleteObject(brush);
}

void CCandlePainter::PaintPlain(const CandleShape& bar) {
    PaintWith(bar, m_pens[0], m_brushes[0]);
}

// Replaces both pens, since a tower can draw in either direction's pen for one bar. The painter
// itself is used, not a second one, so the close line and the tower go on through a specially
// coloured bar.
void CCandlePainter::PaintWith(const CandleShape& bar, HGDIOBJ pen, HBRUSH fallingFill) {
    const HGDIOBJ pens[] = {std::exchange(m_pens[0], pen), std::exchange(m_pens[1], pen)};
    const HBRUSH fill = std::exchange(m_brushes[0], fallingFill);
    Paint(bar);
    m_pens[0] = pens[0];
    m_pens[1] = pens[1];
    m_brushes[0] = fill;
    // Takes the borrowed pen out of the context before its owner deletes it.
    Select(bar.up);
}

void CCandlePainter::PaintStyle(const CandleShape& bar) {
    switch (m_nStyle) {
        case KLINE_CANDLE:
            return PaintCandleBody(bar);
        case KLINE_CLOSE:
            return PaintCloseLine(bar);
        case KLINE_OHLC:
            return PaintOhlcBar(bar);
        case KLINE_TOWER:
            return PaintTower(bar);
        case KLINE_EQUIVOLUME:
            return PaintEquivolume(bar);
        case KLINE_POINT_FIGURE:
            return PaintPointFigure(bar);
        default:
            return;
    }
}

void CCandlePainter::Select(bool up) {
    m_pDC->SelectObject(m_pens[up]);
}

// Up to and with (x2, y2), for level and upright lines.
void CCandlePainter::Line(int x1, int y1, int x2, int y2) {
    // The added pixel makes the end inclusive, which holds only if the line is given from left to
    // right or from top to bottom. A single point gets it in x.
    DrawLine(m_pDC, x1, y1, x2 + (y1 == y2), y2 + (y1 != y2));
}

void CCandlePainter::Box(const CRect& rect) {
    const POINT corners[] = {{rect.left, rect.top},
                             {rect.right, rect.top},
                             {rect.right, rect.bottom},
                             {rect.left, rect.bottom},
                             {rect.left, rect.top}};
    // A flat body, where open equals close, becomes one level line, and a body of a single pixel
    // still shows as a dot.
    if (rect.top == rect.bottom)
        Line(rect.left, rect.top, rect.right, rect.top);
    else if (rect.left == rect.right)
        Line(rect.left, rect.top, rect.left, rect.bottom);
    else
        m_pDC->Polyline(corners, 5);
}

// The wick goes up to the body's edges only, so that it does not show through a hollow body.
void CCandlePainter::PaintCandleBody(const CandleShape& bar) {
    if (bar.high < bar.body.top)
        Line(bar.x, bar.high, bar.x, bar.body.top);
    if (bar.low > bar.body.bottom)
        Line(bar.x, bar.body.bottom, bar.x, bar.low);
    // FillRect leaves out the right column and the bottom row, so the outline stays free: a body
    // from column 10 to 14 is filled in 11 to 13. One of two columns has no inside at all.
    const CRect inside(bar.body.left + 1, bar.body.top + 1, bar.body.right, bar.body.bottom);
    if (inside.left < inside.right && inside.top < inside.bottom)
        m_pDC->FillRect(&inside, CBrush::FromHandle(m_brushes[bar.up]));
    Box(bar.body);
}

void CCandlePainter::PaintCloseLine(const CandleShape& bar) {
    const CPoint close(bar.x, bar.up ? bar.body.top : bar.body.bottom);
    // The first bar has nothing to join. Bars that share a pixel column only move the remembered
    // close, so the next line starts from the last of them.
    if (m_lastClose.x >= 0 && m_lastClose.x != close.x)
        DrawLine(m_pDC, m_lastClose.x, m_lastClose.y, close.x, close.y);
    m_lastClose = close;
}

void CCandlePainter::PaintOhlcBar(const CandleShape& bar) {
    // The body does not say which edge is the open; the direction does. A rising bar opens at the
    // bottom and closes at the top.
    const int open = bar.up ? bar.body.bottom : bar.body.top;
    const int close = bar.up ? bar.body.top : bar.body.bottom;
    Line(bar.x, bar.high, bar.x, bar.low);
    Line(bar.body.left, open, bar.x, open);
    Line(bar.x, close, bar.body.right, close);
}

// A tower goes on in its colour until the price turns below (above) the whole last part.
void CCandlePainter::PaintTower(const CandleShape& bar) {
    const CRect& body = bar.body;
    // The first bar only sets the starting range and draws nothing.
    if (m_nTowerUp < 0) {
        m_nTowerUp = bar.up;
        m_nTowerTop = body.top;
        m_nTowerBottom = body.bottom;
        return;
    }
    const auto box = [&](bool up, int top, int bottom) {
        Select(up);
        Box({body.left, top, body.right, bottom});
    };
    if (m_nTowerUp == bar.up) {
        box(bar.up, body.top, body.bottom);
        m_nTowerTop = body.top;
        m_nTowerBottom = body.bottom;
    } else if (m_nTowerUp && body.bottom < m_nTowerBottom) {
        // Take a rising tower from 100 to 140. A falling bar that ends at 120 only shortens it to
        // 100 to 120, still in the rising colour.
        box(true, m_nTowerTop, body.bottom);
        m_nTowerTop = min<int>(m_nTowerTop, body.bottom);
        m_nTowerBottom = body.bottom;
    } else if (m_nTowerUp && body.bottom > m_nTowerBottom) {
        // If that bar ends at 160 instead, the tower turns: 100 to 140 is drawn rising, 141 to 160
        // falling, and the remembered range becomes 100 to 160.
        box(true, m_nTowerTop, m_nTowerBottom);
        box(false, m_nTowerBottom + 1, body.bottom);
        m_nTowerUp = 0;
        m_nTowerBottom = body.bottom;
    } else if (!m_nTowerUp && body.top > m_nTowerTop) {
        box(false, body.top, m_nTowerBottom);
        // The bar can lie wholly below the tower, so min and max keep the top above the bottom: a
        // body top of 170 against a bottom of 160 is stored as 160 to 170.
        m_nTowerTop = min<int>(body.top, m_nTowerBottom);
        m_nTowerBottom = max<int>(body.top, m_nTowerBottom);
    } else if (!m_nTowerUp && body.top < m_nTowerTop) {
        box(false, m_nTowerTop, m_nTowerBottom);
        box(true, body.top, m_nTowerTop - 1);
        m_nTowerUp = 1;
        m_nTowerTop = min<int>(body.top, m_nTowerBottom);
        m_nTowerBottom = max<int>(body.top, m_nTowerBottom);
    }
}

void CCandlePainter::PaintEquivolume(const CandleShape& bar) {
    if (bar.high < bar.body.top)
        Line(bar.x, bar.high, bar.x, bar.body.top);
    if (bar.low > bar.body.bottom)
        Line(bar.x, bar.body.bottom, bar.x, bar.low);
    Box(bar.body);
}

// A column of crosses or circles, each as high as it is wide.
void CCandlePainter::PaintPointFigure(const CandleShape& bar) {
    const int size = bar.body.Width();
    // Too narrow for a sign; leaving here also keeps a width of 0 out of the division below.
    if (size < 2) {
        Line(bar.x, bar.high, bar.x, bar.low);
        return;
    }
    const int half = size / 2;
    // Only whole signs are drawn, but at least one: from 100 to 135 with a size of 10 there are
    // three, which end at 130.
    for (int top = bar.high, count = max((bar.low - bar.high) / size, 1); count > 0; --count, top += size) {
        const CRect box(bar.x - half, top, bar.x + half, top + size);
        if (bar.up) {
            DrawLine(m_pDC, box.left, box.top, box.right, box.bottom);
            DrawLine(m_pDC, box.right, box.top, box.left, box.bottom);
        } else {
            // An arc whose start and end coincide is a full ellipse, and unlike Ellipse it leaves
            // the inside unpainted.
            m_pDC->Arc(&box, CPoint(bar.x, box.bottom), CPoint(bar.x, box.bottom));
        }
    }
}
