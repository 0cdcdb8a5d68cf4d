/*
 * Gives the analysis panels their colours, fonts and drawing steps. A CPanelPainter saves the
 * context, clips it to the panel and fills the background; Text and Fill then shift places from
 * the panel's corner to the context. Its destructor restores everything at once, so it must not
 * outlive the context.
 */
#include "reports/analysis/PanelPainter.h"

#include <memory>

#include "diagram/foundation/DrawTool.h"
#include "diagram/foundation/SettingsColor.h"

constexpr WORD c_textFont = 1, c_figureFont = 2;

PanelColors::PanelColors()
    : background(SettingsColor(3, RGB(18, 18, 18))),
      text(SettingsColor(4, RGB(204, 204, 204))),
      inflow(SettingsColor(10, RGB(255, 43, 43))),
      outflow(SettingsColor(12, RGB(0, 230, 49))),
      separator(SettingsColor(28, RGB(1, 1, 1))) {}

CPanelPainter::CPanelPainter(CDC& dc, const CRect& panel)
    : figures(DrawTool::GetFont(c_figureFont, false)), m_dc(dc), m_panel(panel), m_saved(dc.SaveDC()) {
    // Comes after SaveDC in the initializers, so that restoring also lifts this clip.
    dc.IntersectClipRect(&panel);
    dc.FillSolidRect(&panel, colors.background);
    dc.SetBkMode(TRANSPARENT);
}

// The places are narrow: a text that is a little too long must not lose a digit.
void CPanelPainter::Text(const std::string& text, CRect place, UINT format, COLORREF color, CFont* font) {
    place.OffsetRect(m_panel.TopLeft());
    if (font)
        m_dc.SelectObject(font);
    m_dc.SetTextColor(color);
    m_dc.DrawText(text.c_str(), -1, &place, format | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_NOCLIP);
}

void CPanelPainter::Fill(CRect place, COLORREF color) {
    place.OffsetRect(m_panel.TopLeft());
    m_dc.FillSolidRect(&place, color);
}

void CPanelPainter::Footnote(const std::string& text) {
    constexpr int c_height = 14;
    const CRect place(0, m_panel.Height() - c_height, m_panel.Width(), m_panel.Height());
    if (text.empty())
        return;
    // Covers what the panel has drawn in its lowest 14 pixels, so the footnote has to come last.
    Fill(place, colors.background);
    Text(text, place, DT_CENTER, colors.text, DrawTool::GetFont(c_textFont, false));
}

void MakeLabelFont(CFont& font) {
    font.CreateFont(14, 0, 0, 0, FW_NORMAL, 0, 0, 0, ANSI_CHARSET, OUT_DEFAULT_PRECIS, CLIP_DEFAULT_PRECIS,
                    DEFAULT_QUALITY, FF_SWISS, "宋体");
}

TextWidth TableTextWidth() {
    // Shared, because std::function must be copyable and a CDC is not; the context lives as long
    // as the last copy.
    const auto dc = std::make_shared<CDC>();
    dc->CreateCompatibleDC(nullptr);
    if (CFont* font = DrawTool::GetFont(c_textFont, false))
        dc->SelectObject(font);
    return [dc](const std::string& text) { return dc->GetTextExtent(text.c_str(), static_cast<int>(text.size())).cx; };
}
