/*
 * Draws the column header in one of two passes, picked by the fixed flag: the sections of the
 * fixed columns, or those that scroll. The tree of sections is walked from the top, and each
 * section of the pass gets its colours, then background, picture, caption and edges on top of one
 * another in that order. What the sections leave free on the right is filled afterwards as an
 * empty band.
 */
#include <algorithm>

#include "controls/virtualgrid/Common.h"
#include "platform/text/Gbk.h"

using namespace controls;
using namespace vgrid;

void CVirtualGridCtrl::PaintHeaders(CDC* dc, bool fixed) {
    const SavedDC saved(*dc);
    dc->SelectObject(m_header.GetFont() ? m_header.GetFont() : &m_font);
    PaintHeaderSections(dc, GetHeaderSections(), fixed);
    CRect band = GetHeaderRect(), rest = band;
    // The empty band starts where the scrolled sections end, but not left of the fixed ones: with
    // a header of 300, an origin of -250 and 80 fixed pixels it starts at 80, not at 50.
    rest.left = std::max<int>(m_header.GetWidth() + GetGridOrigin().x, std::min(m_header.GetWidth(), GetFixedWidth()));
    if (!rest.IsRectEmpty()) {
        dc->FillSolidRect(rest, m_header.GetColor());
        if (!m_header.GetFlat())
            Paint3DFrame(dc, rest, SideLeft | SideTop | SideBottom);
    }
    if (fixed)
        band.right = GetFixedWidth();
    if (m_header.GetFlat())
        DrawFlatEdges(dc, band, false);
}

void CVirtualGridCtrl::PaintHeaderSections(CDC* dc, CVGridHeaderSections* sections, bool fixed) {
    for (int i = 0; i < sections->GetSize(); ++i) {
        CVGridHeaderSection* section = sections->GetSection(i);
        const CRect rect = section->GetBoundsRect();
        if (section->GetFixedColumn() == fixed && !rect.IsRectEmpty() && dc->RectVisible(&rect))
            PaintHeader(dc, section, rect);
        // The children are visited even when their parent was skipped: a group counts as fixed by
        // its first column alone, so its later columns may belong to the other pass.
        PaintHeaderSections(dc, section->GetSections(), fixed);
    }
}

void CVirtualGridCtrl::PaintHeader(CDC* dc, CVGridHeaderSection* section, CRect rect) {
    // Set anew for each section, because a colour chosen in GetHeaderColors stays in the device
    // context after the section is drawn.
    dc->SetTextColor(GetSysColor(COLOR_BTNTEXT));
    GetHeaderColors(section, dc);
    DefaultDrawHeader(dc, section, rect);
}

void CVirtualGridCtrl::DefaultDrawHeader(CDC* dc, CVGridHeaderSection* section, CRect rect) {
    const SavedDC saved(*dc);
    dc->IntersectClipRect(&rect);
    dc->FillSolidRect(rect, GetSysColor(COLOR_BTNFACE));
    CRect area = rect;
    const int image = GetHeaderImage(section);
    if (image >= 0) {
        CImageList* images = m_header.GetImageList();
        images->Draw(dc, image, {rect.left + 2, rect.top + (m_header.GetFlat() ? 1 : 2)}, ILD_NORMAL);
        area.left = std::min(rect.right, rect.left + 2 + ImageSize(images).cx);
    }
    if (!area.IsRectEmpty() && !section->GetCaption().IsEmpty())
        DrawCaption(dc, section, area, image >= 0);
    if (m_header.GetFlat())
        DrawFlatEdges(dc, rect, true);
    else if (IsHeaderPressed(section))
        dc->DrawEdge(&rect, BDR_SUNKENOUTER, BF_RECT | BF_FLAT);
    else
        Paint3DFrame(dc, rect, AllSides);
}

void CVirtualGridCtrl::DrawCaption(CDC* dc, CVGridHeaderSection* section, const CRect& area, bool hasImage) {
    constexpr size_t c_mostBytes = 1023;
    if (section->GetLevel() == m_header.GetMaxLevel())
        GetSortDirection(section);
    const CString caption(text::Cut(section->GetCaption().Str(), c_mostBytes));
    const auto draw = [&](CRect rect, UINT more) {
        return DrawWithMargins(dc, caption, rect, DT_END_ELLIPSIS | more | (section->GetWordWrap() ? DT_WORDBREAK : 0),
                               section->GetAlignment(), hasImage ? 2 : 6, 6);
    };
    CRect place = area;
    // Text without a picture is centred: 13 high in an area of 20, it moves down by (20 - 13) / 2
    // = 3. Text taller than the area moves up instead, and the caller's clipping cuts it.
    place.top += hasImage ? (m_header.GetFlat() ? 2 : 4) : (area.Height() - draw(area, DT_CALCRECT)) / 2;
    dc->SetBkMode(TRANSPARENT);
    draw(place, 0);
}

void CVirtualGridCtrl::DrawFlatEdges(CDC* dc, const CRect& rect, bool withRight) {
    const auto draw = [&](CPen& pen, int inset) {
        Points lines{{rect.left, rect.bottom - inset}, {rect.right, rect.bottom - inset}};
        if (withRight)
            lines.insert(lines.end(), {{rect.right - inset, rect.top}, {rect.right - inset, rect.bottom - 1}});
        DrawLines(dc, pen, lines);
    };
    if (m_header.GetGridColor()) {
        CPen pen(PS_SOLID, m_gridLineWidth, GetGridLineColor(m_header.GetColor()));
        return draw(pen, 1);
    }
    // The two lines lie side by side: for a bottom of 20 they run at 18 and 19.
    draw(m_shadowPen, 2);
    draw(m_highlightPen, 1);
}
