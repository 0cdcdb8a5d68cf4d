#pragma once

#include <vector>

#include "controls/ReportTypes.h"

namespace report {

// Draws with the report's font and the cached pens and brushes, and leaves the context as it found it.
class Painter {
public:
    explicit Painter(HDC dc);
    ~Painter() { RestoreDC(m_dc, m_saved); }
    Painter(const Painter&) = delete;

    HDC Dc() const { return m_dc; }
    void ClipTo(const CRect& rect);

    void UsePen(COLORREF color, int style = PS_SOLID, int width = 1);
    void Line(int x1, int y1, int x2, int y2);
    void Lines(const std::vector<POINT>& points);  // a segment from each to the next
    void Box(const CRect& rect, COLORREF fill);    // outlined with the pen in use, as the next two
    void Outline(const CRect& rect);
    void Dot(const CRect& rect, COLORREF fill);
    void Fill(const CRect& rect, COLORREF color);
    void FillArea(const std::vector<POINT>& corners, COLORREF color);

    void Text(const CString& text, CRect rect, int format, COLORREF color);
    void TextAt(int x, int y, const CString& text, COLORREF color);
    void UpwardTextAt(int x, int y, const CString& text, COLORREF color);
    CSize Measure(const CString& text, int width = 100, int format = OneLine(ALIGN_LEFT));
    int LineHeight() { return Measure("Hello").cy; }
    static int OneLine(eAlignStyle align);

private:
    HDC m_dc;
    int m_saved;
};

// A memory context that holds a bitmap.
class BitmapDC {
public:
    BitmapDC(HDC like, HBITMAP bitmap) : m_dc(CreateCompatibleDC(like)), m_before(SelectObject(m_dc, bitmap)) {}
    ~BitmapDC() { SelectObject(m_dc, m_before), DeleteDC(m_dc); }
    BitmapDC(const BitmapDC&) = delete;
    operator HDC() const { return m_dc; }

private:
    HDC m_dc;
    HGDIOBJ m_before;
};

// Has `draw` paint a picture of that size, and copies it to the top left corner of the target in one go.
template <class Draw>
void PaintOffScreen(HDC target, int width, int height, Draw draw) {
    if (width <= 0 || height <= 0)
        return;
    const HBITMAP bitmap = CreateCompatibleBitmap(target, width, height);
    {
        const BitmapDC memory(target, bitmap);
        draw(memory);
        BitBlt(target, 0, 0, width, height, memory, 0, 0, SRCCOPY);
    }
    DeleteObject(bitmap);
}

}  // namespace report
