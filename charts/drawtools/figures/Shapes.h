#pragma once

#include "charts/drawtools/figures/GraphBase.h"

class CRectangle : public CGraphBase {
    int CountNeededAnchors() const override { return 1; }
    Strokes GetStrokes() const override;
    bool HitTest(CPoint point) const override;
};

// Whole and half ellipses with upright axes. The context clips them to the plot.
class CCurvedGraph : public CGraphBase {
protected:
    struct Curve {
        CPoint centre;
        CSize radii;
        CSize bulge;  // the side on which a half lies, as (0, 1) for the lower one; none: the whole
    };

    virtual std::vector<Curve> GetCurves() const = 0;
    Curve CircleOf(double ratio, bool half) const;  // around the first anchor, by a part of the way to the second
    bool HitTest(CPoint point) const override;

private:
    void DrawShape(CQXBaseDC& dc) override;
};

class CEllipseArc : public CCurvedGraph {
    std::vector<Curve> GetCurves() const override;
};

class CCircleArc : public CCurvedGraph {
    std::vector<Curve> GetCurves() const override;
    Strokes GetStrokes() const override;
};

class CDrawCircle : public CCurvedGraph {
    std::vector<Curve> GetCurves() const override { return {CircleOf(0.666666, false)}; }
    bool HitTest(CPoint point) const override;
};
