/*
 * Wraps a borrowed device context and adapts colours when it prints, then offers scopes that
 * select a pen or brush made with those colours. The scopes restore the earlier object when they
 * end, so nested ones must end in reverse order and before the context goes.
 */
#include "charts/drawing/BaseDC.h"

namespace {

constexpr COLORREF c_black = RGB(0, 0, 0);
constexpr COLORREF c_white = RGB(255, 255, 255);

// What would not be seen on paper, and what would cover it with ink.
bool IsNearWhite(COLORREF color) {
    // The weakest channel decides: a grey of E6E6E6 counts as near white, while pure yellow, with
    // a blue of 0, does not.
    return min(GetRValue(color), min(GetGValue(color), GetBValue(color))) >= 0xB0;
}
bool IsNearBlack(COLORREF color) {
    return max(GetRValue(color), max(GetGValue(color), GetBValue(color))) <= 0x40;
}

// Dashed and dotted pens are one pixel wide; a style of -1 means an ordinary line.
HPEN MakePen(const CQXBaseDC* dc, int style, int width, COLORREF color) {
    return CreatePen(style < 0 ? PS_SOLID : style, max(width, 1), dc->PenColor(color));
}

}  // namespace

CQXBaseDC::CQXBaseDC(CDC* dc) {
    m_hDC = dc->m_hDC;
    m_hAttribDC = dc->m_hAttribDC;
    m_bPrinting = dc->m_bPrinting;
}

// The handles belong to the other context; cleared here, they are not deleted by the base
// destructor that runs next.
CQXBaseDC::~CQXBaseDC() {
    m_hDC = nullptr;
    m_hAttribDC = nullptr;
}

COLORREF CQXBaseDC::PenColor(COLORREF color) const {
    return m_bPrinting && (!m_bColorPrint || IsNearWhite(color)) ? c_black : color;
}

COLORREF CQXBaseDC::FillColor(COLORREF color) const {
    return m_bPrinting && (!m_bColorPrint || IsNearBlack(color)) ? c_white : color;
}

COLORREF CQXBaseDC::SetBkColor(COLORREF color) {
    // In colour printing a dark text background stays dark, unlike a fill.
    return CDC::SetBkColor(IsBlackAndWhite() ? c_white : color);
}

COLORREF CQXBaseDC::SetTextColor(COLORREF color) {
    return CDC::SetTextColor(PenColor(color));
}

CPenScope::CPenScope(CQXBaseDC* dc, const ColorProperty& pen) : CPenScope(dc, pen.color, pen.penWidth, pen.penStyle) {}

CPenScope::CPenScope(CQXBaseDC* dc, COLORREF color, int width, int style)
    : m_pDC(dc), m_pen(MakePen(dc, style, width, color)), m_old(dc->SelectObject(m_pen)) {}

CPenScope::~CPenScope() {
    // The pen must leave the context first, as GDI does not delete a selected one.
    m_pDC->SelectObject(m_old);
    DeleteObject(m_pen);
}

CBrushScope::CBrushScope(CQXBaseDC* dc, COLORREF color)
    : m_pDC(dc), m_brush(CreateSolidBrush(dc->FillColor(color))), m_old(dc->SelectObject(m_brush)) {}

CBrushScope::~CBrushScope() {
    m_pDC->SelectObject(m_old);
    DeleteObject(m_brush);
}
