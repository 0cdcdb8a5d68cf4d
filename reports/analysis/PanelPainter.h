#pragma once

#include <functional>
#include <string>

#include "platform/mfc/Dc.h"

// The colours of the analysis panels, as the settings have them now.
struct PanelColors {
    PanelColors();
    COLORREF OfNet(double net) const { return net > 0 ? inflow : outflow; }

    COLORREF background, text, inflow, outflow, separator;
};

// Paints a panel from its own top left corner, on its background and never beyond it. It leaves the context as it was.
class CPanelPainter {
public:
    CPanelPainter(CDC& dc, const CRect& panel);
    ~CPanelPainter() { m_dc.RestoreDC(m_saved); }

    void Text(const std::string& text, CRect place, UINT format, COLORREF color, CFont* font);
    void Fill(CRect place, COLORREF color);
    void Footnote(const std::string& text);  // in a panel without a title
    void Separator(int y) { Fill(CRect(0, y, m_panel.Width(), y + 1), colors.separator); }

    const PanelColors colors;
    CFont* const figures;  // the font of numbers

private:
    CDC& m_dc;
    CRect m_panel;
    int m_saved;
};

void MakeLabelFont(CFont& font);

// Widths in the font in which tables show their texts.
using TextWidth = std::function<int(const std::string&)>;
TextWidth TableTextWidth();
