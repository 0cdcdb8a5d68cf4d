#pragma once

#include "charts/drawtools/figures/GraphBase.h"

// Level lines at the anchors, and at percentages of the way from the first to the second.
class CRatioLevels : public CGraphBase {
protected:
    explicit CRatioLevels(std::vector<double> percents) : m_percents(std::move(percents)) {}

private:
    int CountNeededAnchors() const override { return 0; }
    std::optional<PixelLine> LevelAt(double percent) const;
    Strokes GetStrokes() const override;
    void DrawShape(CQXBaseDC& dc) override;

    const std::vector<double> m_percents;
};

class CGoldenLine : public CRatioLevels {
public:
    CGoldenLine() : CRatioLevels({23.6, 38.2, 50, 61.8, 161.8, 261.8}) {}
};

class CPercentLine : public CRatioLevels {
public:
    CPercentLine() : CRatioLevels({12.5, 25, 33.3, 37.5, 50, 62.5, 66.7, 75, 87.5}) {}
};

class CBandLine : public CRatioLevels {
public:
    CBandLine() : CRatioLevels({25, 33.3, 50}) {}
};

// Upright lines at certain bars. They can stand so close that each is hit only on its own pixel.
class CTimeLines : public CGraphBase {
    bool HitTest(CPoint point) const override;
};

class CCycleLine : public CTimeLines {
    bool IsReversed() const override { return RunsBackwards(); }
    Strokes GetStrokes() const override;
    void DrawShape(CQXBaseDC& dc) override;
};

class CFeibolaqiLine : public CTimeLines {
    bool HasSecondAnchor() const override { return false; }
    Strokes GetStrokes() const override;
};

// A ray from the first anchor through the second, and dotted ones with a part of its rise or of its run.
class CFan : public CGraphBase {
protected:
    CFan(std::vector<double> rises, std::vector<double> runs) : m_rises(std::move(rises)), m_runs(std::move(runs)) {}

private:
    bool IsReversed() const override { return RunsBackwards(); }
    Strokes GetStrokes() const override;

    const std::vector<double> m_rises, m_runs;
};

class CGannLine : public CFan {
public:
    CGannLine() : CFan({0.5, 0.333, 0.25, 0.125}, {0.5, 0.333, 0.25, 0.125}) {}
};

class CSpeedResistanceLine : public CFan {
public:
    CSpeedResistanceLine() : CFan({0.667, 0.333}, {}) {}
};
