#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/mfc/Dc.h"
#include "platform/text/CString.h"

// The little charting kit of the market views: one axis, and lines or columns on it.
namespace chartlet {

struct AxisOptions {
    COLORREF gridColor = RGB(56, 56, 56);
    COLORREF hoverColor = RGB(200, 200, 200);
    COLORREF textColor = RGB(200, 200, 200);
    CString face = "Arial";
    int size = 12;
    bool hasSlots = false;  // a label stands for a stretch, as columns need, not for a point
};

struct AxisLabel {
    enum Kind { shown, hidden };
    Kind kind = shown;
    double value = 0;
    CString text;
};

class CAxis {
public:
    explicit CAxis(const AxisOptions& options) : m_options(options) {}

    const AxisOptions& GetOptions() const { return m_options; }
    void SetRect(const CRect& rect) { m_rect = rect; }
    CRect GetSeriesRect() const;
    void Draw(CDC* dc) const;  // in the font that is selected

    void SetXAsixByLabels(std::vector<AxisLabel> labels) { m_labels = std::move(labels); }
    int GetXLabelCount() const { return static_cast<int>(m_labels.size()); }
    const AxisLabel& GetXAxisLabel(int index) const { return m_labels.at(index); }
    double GetXLabelWidth() const;
    int GetIndexFromXAxisValue(int offset) const;  // -1 without labels
    int XOf(int index) const;                      // of a slot: its middle

    void SetYAsixByLimitValue(double low, double high, int divisions);
    double GetYLimit() const { return m_high; }
    int GetYLabelCount() const { return m_divisions + 1; }
    int YOf(double value) const;

private:
    AxisOptions m_options;
    CRect m_rect;
    std::vector<AxisLabel> m_labels;
    double m_low = 0, m_high = 0;
    int m_divisions = 4;
};

// Value i belongs to label i; NaN is none.
struct Series {
    CString name;
    COLORREF color = 0;
    std::vector<double> values = {};

    double GetValue(int index) const;  // -1: the last; NaN outside
    double GetMaxValue() const;        // at least 0
};

void DrawLine(CDC* dc, const CAxis& axis, const Series& series);
void DrawColumns(CDC* dc, const CAxis& axis, const Series& series, const std::function<COLORREF(int)>& colorOf);

CString WholeNumber(double value);  // "--" for none

}  // namespace chartlet
