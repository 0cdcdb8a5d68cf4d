// Painting of the drawn table. The shown cells are drawn from copies: a hook may write others.
#include <algorithm>

#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/DrawTableBase.h"
#include "diagram/foundation/DrawTableTip.h"
#include "diagram/foundation/DrawTool.h"
#include "diagram/foundation/SettingsColor.h"
#include "platform/mfc/Dc.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"

// A cell as it stood when painting began; at holds the column in x and the row in y. CopyShown
// leaves out cells with an empty rect.
struct CDrawTableBase::ShownCell {
    CPoint at;
    CRect rect;
    CDrawCell cell;
    bool header;
    bool selected;
};

namespace {

constexpr int c_indent = 10;
constexpr int c_markSize = 8;

// Each kind flag with the settings colour of its small square. The order matters: DrawItemText
// stops at the first flag that is set.
constexpr struct {
    DWORD flag;
    int color;
} c_kindTags[] = {{ITEM_KIND_1, 141}, {ITEM_KIND_2, 142}, {ITEM_KIND_3, 143}, {ITEM_KIND_4, 144}, {ITEM_KIND_5, 145}};

void Line(CDC* dc, int x1, int y1, int x2, int y2, COLORREF color, bool dotted) {
    CPen pen(dotted ? PS_DOT : PS_SOLID, 1, color);
    CPen* old = dc->SelectObject(&pen);
    dc->MoveTo(x1, y1);
    dc->LineTo(x2, y2);
    // The pen must leave the device context before it is destroyed at the end of this function.
    dc->SelectObject(old);
}

}  // namespace

// Collects the cells to draw column by column, fixed rows before data rows. Data rows are left out
// while m_bDataVisible is off, so only the headings remain. Cells without content or scrolled away
// are skipped.
std::vector<CDrawTableBase::ShownCell> CDrawTableBase::CopyShown() const {
    std::vector<ShownCell> shown;
    const int perColumn = ShownDataRows() * SnakeColumns() + 1;  // the last row may show in part
    const int first = m_fixRows + m_move.y, last = std::min(m_rows, first + perColumn);
    for (int column = 0; column < m_cols; ++column) {
        const auto add = [&](int row) {
            const CRect rect = CellRect(column, row);
            const CDrawCell* cell = rect.IsRectEmpty() ? nullptr : Cell(PointToIndex(column, row));
            if (cell)
                shown.push_back({CPoint(column, row), rect, *cell, row<m_fixRows, m_selected.count(row)> 0});
        };
        for (int row = 0; row < std::min(m_fixRows, m_rows); ++row)
            add(row);
        for (int row = first; row < last && m_bDataVisible; ++row)
            add(row);
    }
    return shown;
}

int CDrawTableBase::Draw(CDC* dc) {
    if (!dc || m_rect.IsRectEmpty())
        return 0;
    // Keeps what the background drawing changes in the device context, such as the background
    // colour, away from the cells.
    const int saved = dc->SaveDC();
    DrawTableBK(dc);
    dc->RestoreDC(saved);
    DrawCells(dc, false);
    return 1;
}

// Leaves the background out, so the paper stays as it is.
int CDrawTableBase::DrawPrint(CDC* dc) {
    if (!dc || m_rect.IsRectEmpty())
        return 0;
    DrawCells(dc, true);
    return 1;
}

void CDrawTableBase::DrawNotice(CDC* dc, const CString& text, WORD font, WORD color) {
    const int saved = dc->SaveDC();
    // Without such a font the text is drawn in the one already selected.
    if (CFont* chosen = DrawTool::GetFont(font, false))
        dc->SelectObject(chosen);
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(DrawTool::GetColor(color));
    CRect place = m_table;
    dc->DrawText(text::InUsersCharacters(text.Str()), &place, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    dc->RestoreDC(saved);
}

int CDrawTableBase::DrawOverlay(CDC* dc) {
    if (!dc || m_rect.IsRectEmpty())
        return 0;
    UpdateTip();
    m_tip->drawn.Renew(m_tip->pointer);
    m_tip->drawn.Draw(dc);
    return 1;
}

void CDrawTableBase::DrawTableBK(CDC* dc) {
    dc->FillSolidRect(&m_rect, DrawTool::GetColor(1));
}

// FALSE tells DrawCells to draw the item itself. An override that returns TRUE has drawn it. The
// area is passed by reference, so an override may also change it and leave the drawing to the
// default.
BOOL CDrawTableBase::DrawSelf(CDC*, CPoint, int, CRect&) {
    return FALSE;
}

// Draws the title, then for each cell the fill, the lines and the items, and at last the scroll
// controls over them. The fill has to come first, or it would cover the lines and the text. In
// print, fills and scroll controls are left out and the ink is black.
void CDrawTableBase::DrawCells(CDC* dc, bool printing) {
    const int outer = dc->SaveDC();
    if (m_title)
        m_title->Draw(dc);
    dc->SetBkMode(TRANSPARENT);  // the gaps of dotted lines
    const COLORREF grid = printing ? RGB(0, 0, 0) : DrawTool::GetColor(512);
    CRect arrows(0, 0, 0, 0);  // titles make room for them
    if (!printing && m_bDataVisible && m_horArrows && GetScrollRange(0) > 0)
        arrows = m_horArrows->GetRect();
    // Held in locals, so that the whole pass uses one set of measures even if DrawSelf changes the
    // members.
    const CRect table = m_table;
    const int rowHeight = m_shownRowHeight;
    // Where no thumb stands, the room of the bar belongs to the rows.
    const int rowEnd = m_verScroll && m_verScroll->GetRange() == 0 ? m_verScroll->GetRect().right : table.right;
    for (const ShownCell& shown : CopyShown()) {
        const CRect& place = shown.rect;
        CRect filled = place;
        const bool isFilled = !printing && (shown.selected || (shown.cell.flags & CELL_HIGHLIGHT));
        const bool endsRow = shown.at.x == m_cols - 1 || place.right == table.right;
        // In a snake the next column stands to the right and must not be painted over.
        if (isFilled && endsRow && !(m_style & TABLE_SNAKE))
            filled.right = std::max<int>(filled.right, rowEnd);  // columns may be narrower than the table
        if (isFilled)
            dc->FillSolidRect(&filled, SettingsColor(22, RGB(60, 60, 90)));
        const DWORD flags = shown.cell.flags;
        const bool dottedRow = (flags & CELL_DOTTED_HORIZONTAL) != 0,
                   dottedColumn = (flags & CELL_DOTTED_VERTICAL) != 0;
        if (flags & CELL_LINE_LEFT)
            Line(dc, place.left, place.top, place.left, place.bottom, grid, dottedColumn);
        if (flags & CELL_LINE_TOP)
            Line(dc, place.left, place.top, place.right, place.top, grid, dottedRow);
        // The right and bottom edges of a rectangle lie just outside it, so 1 is taken off to keep
        // the line in its own cell.
        if (flags & CELL_LINE_RIGHT)
            Line(dc, place.right - 1, place.top, place.right - 1, place.bottom, grid, dottedColumn);
        if (flags & CELL_LINE_BOTTOM)
            Line(dc, place.left, place.bottom - 1, place.right, place.bottom - 1, grid, dottedRow);

        // Kept as a double so that rounding does not add up. Three equal shares of a cell 100 wide
        // from 0 give 0 to 33, 33 to 66 and 66 to 100. The last item ends at the cell's edge
        // whatever the shares add up to.
        double left = place.left;
        for (size_t i = 0; i < shown.cell.items.size(); ++i) {
            const CDrawItem& item = shown.cell.items[i];
            const bool last = i + 1 == shown.cell.items.size();
            const double right = last ? place.right : left + place.Width() * item.share;
            CRect area(static_cast<int>(left), place.top, static_cast<int>(right), place.bottom);
            left = right;
            // With a row height of 20 and 5 pixels showing, the area still becomes 20 high, so the
            // centred text stands as in a whole row and the clipping cuts it.
            if (place.bottom == table.bottom)  // the last row is cut, not squeezed
                area.bottom = std::max<int>(area.bottom, area.top + rowHeight);
            if (CRect covered; covered.IntersectRect(&area, &arrows))
                area.right = covered.left;
            const int saved = dc->SaveDC();
            // The hook may draw within the filled part of the cell only, and RestoreDC undoes what
            // it changed.
            dc->IntersectClipRect(&filled);
            const BOOL drawn = DrawSelf(dc, shown.at, static_cast<int>(i), area);
            dc->RestoreDC(saved);
            if (drawn)
                continue;
            const int whole = dc->SaveDC();
            // Clipped to the table and not to the cell, because a group's name reaches over the
            // next column. Items with ITEM_CLIPPED are cut to their own area in DrawItemText.
            dc->IntersectClipRect(&table);
            if (shown.header && (item.flags & ITEM_GROUP_LABEL) && !printing)
                DrawGroupHeader(dc, shown, item, area);
            else
                DrawItemText(dc, item, area, shown.header, printing);
            dc->RestoreDC(whole);
        }
    }
    if (!printing && m_bDataVisible) {
        if (m_verScroll)
            m_verScroll->Draw(dc);
        if (m_horArrows)
            m_horArrows->Draw(dc);
    }
    dc->RestoreDC(outer);
}

// Draws one item: highlight, text and marks. The kind square and the arrow narrow rect before the
// text is placed, so they must be handled ahead of DrawText. A font or colour of 0 means number 2.
void CDrawTableBase::DrawItemText(CDC* dc, const CDrawItem& item, CRect rect, bool, bool printing) {
    const int saved = dc->SaveDC();
    if (item.flags & ITEM_CLIPPED)
        dc->IntersectClipRect(&rect);
    if ((item.flags & ITEM_HIGHLIGHTED) && !printing)
        dc->FillSolidRect(&rect, SettingsColor(23, RGB(80, 80, 120)));
    if (CFont* font = DrawTool::GetFont(item.font ? item.font : 2, m_bFontScale))
        dc->SelectObject(font);
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(printing ? RGB(0, 0, 0) : DrawTool::GetColor(item.color ? item.color : 2));

    UINT format = DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX;
    // ITEM_LEFT wins over centre, and centre over right. With none of them the text starts at the
    // left edge without the indent.
    if (item.flags & ITEM_LEFT)
        rect.left += c_indent;
    else if (item.flags & ITEM_CENTER)
        format |= DT_CENTER;
    else if (item.flags & ITEM_RIGHT)
        format |= DT_RIGHT;

    if (!printing) {
        for (const auto& tag : c_kindTags) {
            if (!(item.flags & tag.flag))
                continue;
            const int top = (rect.top + rect.bottom - c_markSize) / 2;
            dc->FillSolidRect(rect.left, top, c_markSize, c_markSize, SettingsColor(tag.color, RGB(200, 160, 60)));
            dc->SetBkMode(TRANSPARENT);
            // The square and a gap of 2 move the text 10 pixels to the right.
            rect.left += c_markSize + 2;
            break;
        }
    }
    // ITEM_MARK_ROOM keeps the room free without drawing an arrow, so the text lines up with items
    // that have one.
    if (item.flags & (ITEM_MARK_ROOM | ITEM_RISE_MARK | ITEM_FALL_MARK)) {
        rect.right -= c_markSize;
        const bool rise = (item.flags & ITEM_RISE_MARK) != 0;
        if (item.flags & (ITEM_RISE_MARK | ITEM_FALL_MARK)) {
            // Measured after the font is selected, as the arrow stands right behind the text.
            // Centred text 40 wide between 0 and 92 ends at (0 + 92 + 40) / 2 = 66, and the arrow
            // starts at 67.
            const int width = dc->GetTextExtent(item.text.c_str(), static_cast<int>(item.text.size())).cx;
            const int right = format & DT_RIGHT    ? rect.right
                              : format & DT_CENTER ? (rect.left + rect.right + width) / 2
                                                   : rect.left + width;
            const int top = (rect.top + rect.bottom - c_markSize) / 2;
            CDrawGraph::DrawArrow(dc, CRect(right + 1, top, right + c_markSize, top + c_markSize),
                                  printing ? RGB(0, 0, 0) : DrawTool::GetColor(rise ? 8 : 10),
                                  rise ? 0x10001 : 0x10000);
        }
    }
    dc->DrawText(item.text.c_str(), static_cast<int>(item.text.size()), &rect, format);
    dc->RestoreDC(saved);
}

// "资金/流向": the group's name stands over this and the next column, the column's own text below. "@流向" joins it.
void CDrawTableBase::DrawGroupHeader(CDC* dc, const ShownCell& cell, const CDrawItem& item, CRect rect) {
    const size_t slash = text::FindLast(item.text, "/");
    const bool joins = !item.text.empty() && item.text[0] == '@';
    if (slash == std::string::npos && !joins) {
        DrawItemText(dc, item, rect, true, false);
        return;
    }
    const int middle = (rect.top + rect.bottom) / 2;
    // The copy keeps font, colour and flags, so the lower text looks like a plain heading. A
    // leading @ is dropped, and in that case slashes do not split the text.
    CDrawItem lower = item;
    lower.text = joins ? item.text.substr(1) : item.text.substr(slash + 1);
    DrawItemText(dc, lower, CRect(rect.left, middle, rect.right, rect.bottom), true, false);
    CRect group(rect.left, rect.top, rect.right, middle);
    if (!joins) {
        const CRect next = CellRect(cell.at.x + 1, cell.at.y);
        // If the next column is missing or scrolled away, the name stays over its own column.
        if (!next.IsRectEmpty())
            group.right = next.right;
    }
    if (!joins) {
        CDrawItem upper = item;
        upper.text = item.text.substr(0, slash);
        // Replaces all flags, so the kind square and arrows appear with the lower text only.
        upper.flags = ITEM_CENTER;
        DrawItemText(dc, upper, group, true, false);
    }
    Line(dc, group.left, middle, group.right, middle, DrawTool::GetColor(1536), true);
}
