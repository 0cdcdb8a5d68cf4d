#pragma once

#include <cmath>
#include <vector>

#include "controls/ReportCharts.h"
#include "controls/report/Painter.h"

// What the pictures of all charts are made of.
namespace report {

constexpr int c_plotTop = 30;  // the top grid line runs just above it
constexpr int c_titleX = 10;

inline bool IsRange(double maximum, double minimum) {
    return minimum < maximum && std::isfinite(maximum - minimum);
}
inline bool IsSectionCount(int count) {
    return count > 0 && count <= CSubChart::c_maxSections;
}
inline bool IsPrecision(int decimals) {
    return decimals >= 0 && decimals <= CSubChart::c_maxPrecision;
}
inline bool IsFinite(const CURVEITEM& point) {
    return std::isfinite(point.x) && std::isfinite(point.y);
}

int ToPixel(double place);  // cut toward zero, and kept within what can be drawn
void SortByX(std::vector<CURVEITEM>& points);
CString AxisTitle(const CString& name, const CString& unit);

class Scale {
public:
    double minimum, maximum;
    int sections, precision;

    bool IsUsable() const { return IsRange(maximum, minimum) && IsSectionCount(sections) && IsPrecision(precision); }
    bool CrossesZero() const { return minimum * maximum < 0; }
    double Span() const { return maximum - minimum; }
    CString Format(double value) const;
    CString Label(int line) const;                      // lines count from 0 to `sections`
    int LineY(int line, int bottom, int height) const;  // of a vertical scale
};

// Titles and labels around a plot.
class ChartPicture : public Painter {
public:
    ChartPicture(HDC dc, CSize size, COLORREF textColor, CString verticalTitle, CString horizontalTitle);

    int Width() const { return m_size.cx; }
    int Bottom() const;  // of the plot
    int TextHeight() const { return m_lineHeight; }
    COLORREF TextColor() const { return m_textColor; }
    int Thickness(const CString& title) const { return title.IsEmpty() ? 0 : m_lineHeight; }
    int TitleThickness() const { return Thickness(m_verticalTitle); }
    int LabelWidth(const Scale& scale);
    bool HasRoom(int left, int right) const { return left < right && Bottom() > c_plotTop; }

    void DrawTitles(int verticalX = c_titleX);
    void DrawVerticalTitle(const CString& title, int x);
    void DrawLeftLabel(const CString& text, int edge, int y, int width);
    void DrawRightLabel(const CString& text, int edge, int y, int width);
    void DrawBelow(const CString& text, int x);

private:
    void DrawLabel(const CString& text, int left, int y, int width, eAlignStyle align);

    CSize m_size;
    COLORREF m_textColor;
    CString m_verticalTitle, m_horizontalTitle;
    int m_lineHeight;
};

// The plot of the curve charts, seen through one pair of scales.
class FlatPlot {
public:
    FlatPlot(ChartPicture& picture, int left, int right, const Scale& horizontal, const Scale& vertical);

    // With its border: all that is drawn through Inside is cut off there.
    CRect Frame() const { return {m_left, c_plotTop - 1, m_right + 1, m_bottom}; }
    class Inside : public Painter {
    public:
        explicit Inside(const FlatPlot& plot) : Painter(plot.m_picture.Dc()) { ClipTo(plot.Frame()); }
    };

    int Left() const { return m_left; }
    int Right() const { return m_right; }
    int Bottom() const { return m_bottom; }
    int X(double x) const;
    int Y(double y) const;
    int ZeroY() const;
    std::vector<POINT> Map(const std::vector<CURVEITEM>& points) const;

    void DrawBackground(COLORREF fill, COLORREF border);
    void DrawGrid(COLORREF color, const std::vector<CHART_COMMENT>& comments);  // with the left and lower labels
    void DrawRightLabels();
    void DrawZeroLine(COLORREF color, int from, int to);  // where the vertical scale crosses zero
    void DrawZeroLine(COLORREF color) { DrawZeroLine(color, m_left, m_right + 1); }

private:
    int Width() const { return m_right - m_left; }
    int Height() const { return m_bottom - c_plotTop; }
    int LineX(int line) const;
    int LineY(int line) const { return m_vertical.LineY(line, m_bottom, Height()); }

    ChartPicture& m_picture;
    int m_left, m_right, m_bottom;
    Scale m_horizontal, m_vertical;
};

}  // namespace report
