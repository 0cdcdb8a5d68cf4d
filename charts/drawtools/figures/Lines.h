/*
 * Declares the plain lines and the figures of a fixed size. The lines differ in the strokes they
 * return, while the boxed figures share one way of being placed and hit and differ in how they
 * paint. A boxed figure cannot be hit before its first paint, because its box is still empty.
 */
#pragma once

#include "charts/drawtools/figures/GraphBase.h"

class CLevelLine : public CGraphBase {
    bool HasSecondAnchor() const override { return false; }
    // Only the price matters, so the line shows even if its anchor's bar is not loaded.
    int CountNeededAnchors() const override { return 0; }
    Strokes GetStrokes() const override;
    void DrawShape(CQXBaseDC& dc) override;
};

class CSegment : public CGraphBase {
    Strokes GetStrokes() const override;
};

class CStraightLine : public CGraphBase {
    Strokes GetStrokes() const override;
};

class CArrow : public CSegment {
    void DrawShape(CQXBaseDC& dc) override;
};

// A figure of a fixed size: placed by a click, grabbed anywhere in its box, framed while selected.
class CBoxedGraph : public CGraphBase {
public:
    bool HasSecondAnchor() const override { return false; }
    bool HitTest(CPoint point) const override { return m_box.PtInRect(point); }
    bool TrackCreate(CPoint point) override;

protected:
    bool HasHandles() const override { return false; }
    CSize GetShift() const override { return m_shift; }

    // Of the last paint.
    CRect m_box;
    // From the anchor's pixel to the place where the figure was really painted.
    CSize m_shift{0, 0};
};

class CMarker : public CBoxedGraph {
protected:
    CMarker(int body, COLORREF fill) : m_body(body), m_fill(fill) {}

private:
    void DrawShape(CQXBaseDC& dc) override;

    const int m_body;  // 1 below the tip, -1 above it
    const COLORREF m_fill;
};

class CUpArrow : public CMarker {
public:
    CUpArrow() : CMarker(1, RGB(255, 0, 0)) {}
};

class CDownArrow : public CMarker {
public:
    CDownArrow() : CMarker(-1, RGB(0, 255, 0)) {}
};

class CTextTool : public CBoxedGraph {
public:
    // The tests expect an emptied text to vanish, as a regression dragged backwards does.
    bool IsReversed() const override { return m_drawing.text.IsEmpty(); }

private:
    void DrawShape(CQXBaseDC& dc) override;
};
