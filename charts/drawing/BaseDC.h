#pragma once

#include "config/Color.h"
#include "platform/mfc/Dc.h"

// Paints on the context of somebody else by the rules of paper: light lines and texts become black, dark areas white.
// Without colours everything does.
class CQXBaseDC : public CDC {
public:
    explicit CQXBaseDC(CDC* dc);
    ~CQXBaseDC() override;

    COLORREF SetBkColor(COLORREF color) override;
    COLORREF SetTextColor(COLORREF color) override;
    COLORREF PenColor(COLORREF color) const;
    COLORREF FillColor(COLORREF color) const;
    bool IsBlackAndWhite() const { return m_bPrinting && !m_bColorPrint; }

    bool m_bColorPrint = true;
};

// Selects a pen or a fill for a while.
class CPenScope {
public:
    CPenScope(CQXBaseDC* dc, const ColorProperty& pen);
    CPenScope(CQXBaseDC* dc, COLORREF color, int width = 1, int style = PS_SOLID);
    ~CPenScope();
    CPenScope(const CPenScope&) = delete;
    CPenScope& operator=(const CPenScope&) = delete;

private:
    CDC* m_pDC;
    HGDIOBJ m_pen;
    HGDIOBJ m_old;
};

class CBrushScope {
public:
    CBrushScope(CQXBaseDC* dc, COLORREF color);
    ~CBrushScope();
    CBrushScope(const CBrushScope&) = delete;
    CBrushScope& operator=(const CBrushScope&) = delete;

private:
    CDC* m_pDC;
    HGDIOBJ m_brush;
    HGDIOBJ m_old;
};

class CFontScope {
public:
    CFontScope(CDC* dc, CFont* font) : m_pDC(dc), m_pOld(font ? dc->SelectObject(font) : nullptr) {}
    ~CFontScope() {
        if (m_pOld)
            m_pDC->SelectObject(m_pOld);
    }
    CFontScope(const CFontScope&) = delete;
    CFontScope& operator=(const CFontScope&) = delete;

private:
    CDC* m_pDC;
    CFont* m_pOld;
};
