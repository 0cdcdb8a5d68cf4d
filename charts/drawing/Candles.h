#pragma once

#include "charts/drawing/BaseDC.h"

enum KLineStyle {
    KLINE_CANDLE = 1011,
    KLINE_CLOSE = 1012,
    KLINE_OHLC = 1013,
    KLINE_TOWER = 1014,
    KLINE_EQUIVOLUME = 1015,
    KLINE_POINT_FIGURE = 1016,
};

// One bar in pixels. The body's edges belong to it: right and bottom are the last column and row.
struct CandleShape {
    int x = 0;     // of the wick, the middle of the body
    int high = 0;  // of the wick
    int low = 0;
    CRect body;
    bool up = false;
};

struct CandleLook {
    ColorProperty up, down;  // outlines and wicks
    COLORREF upFill = 0, downFill = 0;
};

// Draws bars one after another, from the left to the right; pens and brushes are made once.
class CCandlePainter {
public:
    CCandlePainter(CQXBaseDC* dc, int style, const CandleLook& look);
    ~CCandlePainter();
    CCandlePainter(const CCandlePainter&) = delete;
    CCandlePainter& operator=(const CCandlePainter&) = delete;

    void Paint(const CandleShape& bar);
    void PaintIn(const CandleShape& bar, COLORREF color);  // outline, and the fill of falling bars
    void PaintPlain(const CandleShape& bar);               // in the line colour of falling bars

private:
    void PaintWith(const CandleShape& bar, HGDIOBJ pen, HBRUSH fallingFill);
    void Select(bool up);
    void Box(const CRect& rect);
    void Line(int x1, int y1, int x2, int y2);
    void PaintStyle(const CandleShape& bar);
    void PaintCandleBody(const CandleShape& bar);
    void PaintCloseLine(const CandleShape& bar);
    void PaintOhlcBar(const CandleShape& bar);
    void PaintTower(const CandleShape& bar);
    void PaintEquivolume(const CandleShape& bar);
    void PaintPointFigure(const CandleShape& bar);

    CQXBaseDC* m_pDC;
    int m_nStyle;
    HGDIOBJ m_pens[2];  // down, up
    HBRUSH m_brushes[2];
    HGDIOBJ m_oldPen;
    CPoint m_lastClose{-1, -1};
    int m_nTowerUp = -1;  // -1: no bar yet
    int m_nTowerTop = 0;
    int m_nTowerBottom = 0;
};
