/*
 * Draws the rows of a grid in step with the list's custom draw. BeginRow sets the colours and may
 * select a font, BeginCell renews the colours before a cell, and the stage after the row restores
 * the font and draws the focus frame over the finished cells. m_font carries the borrowed font
 * from the first stage to the last, so a row that selects one has to ask for the last stage too.
 */
#include "formula/grid/GridRowTrait.h"

#include "formula/grid/GridListCtrlEx.h"

namespace {

// The list's own frame is kept only when the whole row has the focus and there are no grid lines.
bool ListDrawsFocus(const CGridListCtrlEx& grid) {
    return grid.GetFocusColumn() == -1 && !grid.HasExtendedStyle(LVS_EX_GRIDLINES);
}

void DrawFocus(CGridListCtrlEx& grid, int row, HDC dc) {
    const int border = GetSystemMetrics(SM_CXBORDER);
    const int col = grid.GetFocusColumn();
    CRect rect;
    if (col == -1 ? !grid.GetItemRect(row, &rect, LVIR_BOUNDS) : !grid.GetCellRect(row, col, LVIR_BOUNDS, rect))
        return;
    if (col != -1 && col != grid.FirstShownColumn())
        rect.left -= border;
    else if (col == 0)
        rect.left += 2 * border;
    if (grid.HasExtendedStyle(LVS_EX_GRIDLINES))
        rect.bottom -= border;
    ::DrawFocusRect(dc, &rect);
}

bool IsRealColor(COLORREF color) {
    return color != CLR_DEFAULT && color != CLR_NONE;
}

}  // namespace

bool CGridRowTraitText::PickColor(int row, COLORREF Colors::*which, COLORREF& color) const {
    // Row 3 tries the alternate colour first and falls back to the common one; row 2 goes straight
    // to the common one.
    return (row % 2 && CGridColumnTraitText::TakeColor(m_alternateColors.*which, color)) ||
           CGridColumnTraitText::TakeColor(m_colors.*which, color);
}

void CGridRowTraitText::PaintRow(CGridListCtrlEx& grid, NMLVCUSTOMDRAW* draw, LRESULT& result) {
    const int row = static_cast<int>(draw->nmcd.dwItemSpec);
    const DWORD stage = draw->nmcd.dwDrawStage;
    if (stage == CDDS_ITEMPREPAINT) {
        result |= BeginRow(grid, row, draw);
    } else if (stage == (CDDS_ITEMPREPAINT | CDDS_SUBITEM)) {
        result |= BeginCell(grid, row, draw);
    } else if (stage == CDDS_ITEMPOSTPAINT) {
        m_font.Restore(draw->nmcd.hdc);
        if (!IsRectEmpty(&draw->nmcd.rc) && row == grid.GetFocusRow() && !ListDrawsFocus(grid))
            DrawFocus(grid, row, draw->nmcd.hdc);
    }
}

LRESULT CGridRowTraitText::ColorRow(CGridListCtrlEx& grid, int row, NMLVCUSTOMDRAW* draw) {
    bool colored = GetRowTextColor(row, draw->clrText);
    // With |= all three sources run, and a later one can overwrite an earlier one.
    colored |= GetRowBackColor(row, draw->clrTextBk);
    colored |= grid.QueryRowColors(row, draw->clrText, draw->clrTextBk);
    return colored ? CDRF_NEWFONT : CDRF_DODEFAULT;
}

LRESULT CGridRowTraitText::BeginRow(CGridListCtrlEx& grid, int row, NMLVCUSTOMDRAW* draw) {
    LRESULT result = ColorRow(grid, row, draw);
    if (LOGFONT font{}; grid.QueryRowFont(row, font)) {
        m_font.Select(draw->nmcd.hdc, font);
        result |= CDRF_NEWFONT | CDRF_NOTIFYPOSTPAINT;
    } else if (grid.GetFont() != grid.GetGridFont()) {
        m_font.Select(draw->nmcd.hdc, *grid.GetGridFont());
        result |= CDRF_NEWFONT | CDRF_NOTIFYPOSTPAINT;
    }
    if (draw->nmcd.uItemState & CDIS_FOCUS && row == grid.GetFocusRow() && !ListDrawsFocus(grid)) {
        // Without this bit the list draws no frame of its own; DrawFocus does it after the row.
        draw->nmcd.uItemState &= ~CDIS_FOCUS;
        result |= CDRF_NOTIFYPOSTPAINT;
    }
    return result;
}

LRESULT CGridRowTraitText::BeginCell(CGridListCtrlEx& grid, int row, NMLVCUSTOMDRAW* draw) {
    if (m_unselectedFocusCell && draw->iSubItem == grid.GetFocusColumn() && row == grid.GetFocusRow() &&
        grid.HasExtendedStyle(LVS_EX_FULLROWSELECT))
        draw->nmcd.uItemState &= ~CDIS_SELECTED;
    if (!IsRealColor(draw->clrText) && !IsRealColor(draw->clrTextBk))
        return CDRF_DODEFAULT;
    // The cell before may have left its colours in the record, so the row's are worked out afresh.
    draw->clrText = draw->clrTextBk = CLR_DEFAULT;
    return ColorRow(grid, row, draw);
}
