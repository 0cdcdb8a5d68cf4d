#pragma once

#include "charts/drawtools/figures/GraphBase.h"

// The straight line that fits the closes between the anchors best. Every drag puts the anchors onto it.
class CLinearRegression : public CGraphBase {
protected:
    virtual std::vector<PixelLine> GetLines() const { return {{m_points[0], m_points[1]}}; }
    Strokes GetStrokes() const override;

    // Its prices at the anchors' bars, whatever the anchors' own.
    struct Fit {
        double start, end;
    };
    Fit FitLeastSquares() const;

private:
    bool IsReversed() const override { return RunsBackwards(); }
    bool HitTest(CPoint point) const override;
    void DrawShape(CQXBaseDC& dc) override;
    void OnDragged() override;
};

// With its parallels through the highest high and the lowest low. They stay beside it when its bars are adjusted.
class CLinearRegressionWith : public CLinearRegression {
protected:
    std::vector<PixelLine> GetLines() const override;
};

// All three go on to the right, dotted.
class CRegressionChannel : public CLinearRegressionWith {
    Strokes GetStrokes() const override;
};
