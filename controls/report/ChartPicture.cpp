#include "controls/report/ChartPicture.h"

#include <algorithm>

namespace report {

int ToPixel(double place) {
    constexpr double c_farAway = 1 << 22;
    return static_cast<int>(std::isnan(place) ? c_farAway : std::clamp(place, -c_farAway, c_farAway));
}

void SortByX(std::vector<CURVEITEM>& points) {
    std::ranges::stable_sort(points, {}, &CURVEITEM::x);
}

CString AxisTitle(const CString& name, const CString& unit) {
    return (name.IsEmpty() ? name : name + " ") + (unit.IsEmpty() ? unit : "( " + unit + " )");
}

CString Scale::Format(double value) const {
    CString pattern, text;
    pattern.Format("%%.%df", precision);
    text.Format(pattern.GetString(), value);
    // The steps of a scale may miss zero by a hair.
    return text.SpanIncluding("-0.") == text ? text.TrimLeft('-') : text;
}

CString Scale::Label(int line) const {
    return Format(line < sections ? minimum + line * (Span() / sections) : maximum);
}

int Scale::LineY(int line, int bottom, int height) const {
    return line < sections ? ToPixel(bottom - line * (1.0 / sections) * height - 1.0) : bottom - height - 1;
}

ChartPicture::ChartPicture(HDC dc, CSize size, COLORREF textColor, CString verticalTitle, CString horizontalTitle)
    : Painter(dc),
      m_size(size),
      m_textColor(textColor),
      m_verticalTitle(std::move(verticalTitle)),
      m_horizontalTitle(std::move(horizontalTitle)),
      m_lineHeight(LineHeight()) {}

int ChartPicture::Bottom() const {
    return m_size.cy - Thickness(m_horizontalTitle) - m_lineHeight - 35;
}

int ChartPicture::LabelWidth(const Scale& scale) {
    int widest = 0;
    for (int line = 0; line <= scale.sections; ++line)
        widest = max<int>(widest, Measure(scale.Label(line)).cx);
    return widest;
}

void ChartPicture::DrawTitles(int verticalX) {
    DrawVerticalTitle(m_verticalTitle, verticalX);
    const int bottom = m_size.cy - 20;
    Text(m_horizontalTitle, {0, bottom - m_lineHeight, m_size.cx, bottom}, OneLine(ALIGN_CENTER), m_textColor);
}

void ChartPicture::DrawVerticalTitle(const CString& title, int x) {
    if (!title.IsEmpty())
        UpwardTextAt(x, (m_size.cy + Measure(title, m_size.cy).cx) / 2, title, m_textColor);
}

void ChartPicture::DrawLabel(const CString& text, int left, int y, int width, eAlignStyle align) {
    const int half = m_lineHeight / 2 + 1;
    Text(text, {left, y - half, left + width, y + half}, OneLine(align), m_textColor);
}

void ChartPicture::DrawLeftLabel(const CString& text, int edge, int y, int width) {
    DrawLabel(text, edge - 5 - width, y, width, ALIGN_RIGHT);
}

void ChartPicture::DrawRightLabel(const CString& text, int edge, int y, int width) {
    DrawLabel(text, edge + 5, y, width, ALIGN_LEFT);
}

void ChartPicture::DrawBelow(const CString& text, int x) {
    const CSize size = Measure(text);
    Text(text, CRect(CPoint(x - size.cx / 2, Bottom() + 5), size), OneLine(ALIGN_CENTER), m_textColor);
}

FlatPlot::FlatPlot(ChartPicture& picture, int left, int right, const Scale& horizontal, const Scale& vertical)
    : m_picture(picture),
      m_left(left),
      m_right(right),
      m_bottom(picture.Bottom()),
      m_horizontal(horizontal),
      m_vertical(vertical) {}

int FlatPlot::X(double x) const {
    return ToPixel((x - m_horizontal.minimum) * Width() / m_horizontal.Span() + m_left);
}

int FlatPlot::Y(double y) const {
    return ToPixel((m_bottom - 1) - (y - m_vertical.minimum) * Height() / m_vertical.Span());
}

int FlatPlot::ZeroY() const {
    return ToPixel(m_bottom - (0 - m_vertical.minimum) / m_vertical.Span() * Height() - 1.0);
}

int FlatPlot::LineX(int line) const {
    return line < m_horizontal.sections ? ToPixel(line * (1.0 / m_horizontal.sections) * Width() + m_left) : m_right;
}

std::vector<POINT> FlatPlot::Map(const std::vector<CURVEITEM>& points) const {
    std::vector<POINT> mapped;
    for (const CURVEITEM& point : points)
        mapped.push_back({X(point.x), Y(point.y)});
    return mapped;
}

void FlatPlot::DrawBackground(COLORREF fill, COLORREF border) {
    m_picture.UsePen(border);
    m_picture.Box(Frame(), fill);
}

void FlatPlot::DrawGrid(COLORREF color, const std::vector<CHART_COMMENT>& comments) {
    const int labelWidth = m_picture.LabelWidth(m_vertical), top = Frame().top;
    m_picture.UsePen(color, PS_DOT);
    for (int line = 0; line <= m_vertical.sections; ++line) {
        m_picture.Line(m_left, LineY(line), m_right, LineY(line));
        m_picture.DrawLeftLabel(m_vertical.Label(line), m_left, LineY(line), labelWidth);
    }
    for (int line = 0; line <= m_horizontal.sections; ++line) {
        m_picture.Line(LineX(line), top, LineX(line), m_bottom);
        if (comments.empty())
            m_picture.DrawBelow(m_horizontal.Label(line), LineX(line));
    }
    for (const CHART_COMMENT& comment : comments)
        m_picture.DrawBelow(comment.strComment, X(comment.lfXVal));
    if (m_horizontal.CrossesZero()) {
        const int x = ToPixel((0 - m_horizontal.minimum) / m_horizontal.Span() * Width() + m_left);
        m_picture.Fill({x, top, x + 1, m_bottom}, color);
    }
}

void FlatPlot::DrawRightLabels() {
    const int labelWidth = m_picture.LabelWidth(m_vertical);
    for (int line = 0; line <= m_vertical.sections; ++line)
        m_picture.DrawRightLabel(m_vertical.Label(line), m_right, LineY(line), labelWidth);
}

void FlatPlot::DrawZeroLine(COLORREF color, int from, int to) {
    if (m_vertical.CrossesZero())
        m_picture.Fill({from, ZeroY(), to, ZeroY() + 1}, color);
}

}  // namespace report
