/*
 * Draws parts of a report through one device context, whose state the constructor saves and the
 * destructor restores. Pens, coloured brushes and the turned font come from the shared
 * CGdiObjCache, so nothing here deletes them. The pen chosen with UsePen stays in force for the
 * lines and outlines that follow, while the text methods set their own colour at each call.
 */
#include "controls/report/Painter.h"

#include "controls/ReportDrawing.h"

namespace report {

static CGdiObjCache& Cache() {
    return CGdiObjCache::Instance();
}

// The state is saved before the font and background mode change, so RestoreDC undoes these too,
// along with later clipping.
Painter::Painter(HDC dc) : m_dc(dc), m_saved(SaveDC(dc)) {
    SelectObject(dc, GetStockObject(DEFAULT_GUI_FONT));
    SetBkMode(dc, TRANSPARENT);
}

void Painter::ClipTo(const CRect& rect) {
    IntersectClipRect(m_dc, rect.left, rect.top, rect.right, rect.bottom);
}

void Painter::UsePen(COLORREF color, int style, int width) {
    SelectObject(m_dc, Cache().GetPen(color, style, width));
}

void Painter::Line(int x1, int y1, int x2, int y2) {
    MoveToEx(m_dc, x1, y1, nullptr);
    LineTo(m_dc, x2, y2);
}

// Three points give two segments; none or one draws nothing.
void Painter::Lines(const std::vector<POINT>& points) {
    for (size_t i = 1; i < points.size(); ++i)
        Line(points[i - 1].x, points[i - 1].y, points[i].x, points[i].y);
}

void Painter::Box(const CRect& rect, COLORREF fill) {
    SelectObject(m_dc, Cache().GetBrush(fill));
    Rectangle(m_dc, rect.left, rect.top, rect.right, rect.bottom);
}

void Painter::Outline(const CRect& rect) {
    SelectObject(m_dc, GetStockObject(NULL_BRUSH));
    Rectangle(m_dc, rect.left, rect.top, rect.right, rect.bottom);
}

void Painter::Dot(const CRect& rect, COLORREF fill) {
    SelectObject(m_dc, Cache().GetBrush(fill));
    Ellipse(m_dc, rect.left, rect.top, rect.right, rect.bottom);
}

void Painter::Fill(const CRect& rect, COLORREF color) {
    FillRect(m_dc, &rect, Cache().GetBrush(color));
}

// No region: that would be worked out in full also where it lies far outside the picture.
void Painter::FillArea(const std::vector<POINT>& corners, COLORREF color) {
    // Without the null pen the area would get an outline. The former pen goes back afterwards, so
    // the choice made with UsePen still holds.
    const HGDIOBJ pen = SelectObject(m_dc, GetStockObject(NULL_PEN));
    SelectObject(m_dc, Cache().GetBrush(color));
    SetPolyFillMode(m_dc, WINDING);
    Polygon(m_dc, corners.data(), static_cast<int>(corners.size()));
    SelectObject(m_dc, pen);
}

void Painter::Text(const CString& text, CRect rect, int format, COLORREF color) {
    SetTextColor(m_dc, color);
    DrawText(m_dc, text, text.GetLength(), &rect, format);
}

void Painter::TextAt(int x, int y, const CString& text, COLORREF color) {
    SetTextColor(m_dc, color);
    TextOut(m_dc, x, y, text, text.GetLength());
}

void Painter::UpwardTextAt(int x, int y, const CString& text, COLORREF color) {
    LOGFONT font{};
    GetObject(GetStockObject(DEFAULT_GUI_FONT), sizeof font, &font);
    // In tenths of a degree: 900 is a quarter turn counterclockwise, so the text reads upward.
    font.lfEscapement = 900;
    const HGDIOBJ level = SelectObject(m_dc, Cache().GetFont(font));
    TextAt(x, y, text, color);
    SelectObject(m_dc, level);
}

CSize Painter::Measure(const CString& text, int width, int format) {
    CRect rect(0, 0, width, 0);
    // DT_CALCRECT draws nothing and resizes the rectangle instead: a single line sets its width to
    // that of the text, while wrapped text breaks at the given width and grows in height.
    DrawText(m_dc, text, text.GetLength(), &rect, format | DT_CALCRECT);
    return rect.Size();
}

int Painter::OneLine(eAlignStyle align) {
    return BuildDrawTextFormat(0, align, TEXT_MODE_SINGLE_LINE);
}

}  // namespace report
