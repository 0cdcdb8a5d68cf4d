/*
 * Narrows the clipping of a device context while a local object lives, then restores the saved
 * state, pens and brushes included.
 */
#pragma once

#include "charts/panes/Linear.h"

// Keeps drawing inside the plot, without its border lines.
class CQXLinear::CClipScope {
public:
    explicit CClipScope(const CQXLinear& scale) : m_pDC(scale.m_pDC), m_saved(m_pDC->SaveDC()) {
        const CRect& plot = scale.m_rcPlot;
        m_pDC->IntersectClipRect(plot.left + 1, plot.top + 1, plot.right, plot.bottom);
    }
    ~CClipScope() { m_pDC->RestoreDC(m_saved); }
    CClipScope(const CClipScope&) = delete;
    CClipScope& operator=(const CClipScope&) = delete;

private:
    // Declared before m_saved, whose initialiser already uses it.
    CDC* m_pDC;
    int m_saved;
};
