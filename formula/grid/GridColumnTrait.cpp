/*
 * Paints, compares and measures the cells of a text column. For a cell that looks different from
 * its row PaintCell runs twice: before the painting it puts the cell's colours and font in,
 * afterwards it takes them out again. What was replaced lies in members between the two calls, so
 * a trait dresses one cell at a time. CompareTexts serves the sorting, and the two edit methods
 * give an editor its place over the cell.
 */
#include "formula/grid/GridColumnTrait.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "formula/grid/GridListCtrlEx.h"
#include "platform/text/Gbk.h"

void CBorrowedFont::Select(HDC dc, const CFont& font) {
    m_replaced = ::SelectObject(dc, font.GetSafeHandle());
}

void CBorrowedFont::Select(HDC dc, const LOGFONT& description) {
    m_created.DeleteObject();
    m_created.CreateFontIndirect(&description);
    Select(dc, m_created);
}

void CBorrowedFont::Restore(HDC dc) {
    // A font can't be deleted while a device context holds it, so the old one goes back first.
    // With nothing selected both steps do nothing.
    if (m_replaced)
        ::SelectObject(dc, std::exchange(m_replaced, nullptr));
    m_created.DeleteObject();
}

void CGridColumnTraitText::SetColors(COLORREF text, COLORREF back) {
    m_textColor = text;
    m_backColor = back;
}

bool CGridColumnTraitText::TakeColor(COLORREF from, COLORREF& to) {
    if (from != c_unsetColor)
        to = from;
    return from != c_unsetColor;
}

void CGridColumnTraitText::PaintCell(CGridListCtrlEx& grid, NMLVCUSTOMDRAW* draw, LRESULT& result) {
    if (draw->nmcd.dwDrawStage == (CDDS_ITEMPREPAINT | CDDS_SUBITEM)) {
        m_replacedTextColor = draw->clrText;
        m_replacedBackColor = draw->clrTextBk;
        // Without CDRF_NOTIFYPOSTPAINT the second stage would not come, and the font would stay in
        // the device context.
        if (DressCell(grid, draw))
            result |= CDRF_NEWFONT | CDRF_NOTIFYPOSTPAINT;
    } else if (draw->nmcd.dwDrawStage == (CDDS_ITEMPOSTPAINT | CDDS_SUBITEM)) {
        m_font.Restore(draw->nmcd.hdc);
        draw->clrText = m_replacedTextColor;
        draw->clrTextBk = m_replacedBackColor;
        result |= CDRF_NEWFONT;
    }
}

// Whether the cell looks different from its row.
bool CGridColumnTraitText::DressCell(CGridListCtrlEx& grid, NMLVCUSTOMDRAW* draw) {
    // Joined by |= and not by ||, so a later source is asked even after an earlier one has
    // answered.
    bool hasColors = GetCellTextColor(draw, draw->clrText);
    hasColors |= GetCellBackColor(draw, draw->clrTextBk);
    hasColors |= grid.QueryCellColors(draw);
    LOGFONT font{};
    bool hasFont = grid.QueryCellFont(draw, font);
    hasFont |= GetCellFont(draw, font);
    if (hasFont)
        m_font.Select(draw->nmcd.hdc, font);
    return hasColors || hasFont;
}

int CGridColumnTraitText::CompareTexts(const char* a, const char* b, bool ascending) {
    if (!ascending)
        std::swap(a, b);
    if (!m_numericSort)
        return text::CompareNoCase(a, b);
    const long long first = std::strtoll(a, nullptr, 10);
    const long long second = std::strtoll(b, nullptr, 10);
    // Subtracting could overflow; the two tests give 1, 0 or -1. As numbers "10" against "9" gives
    // 1, while as texts it would come first. A text that doesn't begin with a number counts as 0.
    return (first > second) - (first < second);
}

int CGridColumnTraitText::GetEditHeight(CGridListCtrlEx& grid) {
    CClientDC dc(&grid);
    CFont* replaced = dc.SelectObject(grid.GetGridFont());
    const int height = dc.GetTextExtent(CString("yjp土")).cy;
    dc.SelectObject(replaced);
    return height;
}

CRect CGridColumnTraitText::GetEditRect(CGridListCtrlEx& grid, int row, int col) {
    CRect rect;
    grid.GetCellRect(row, col, LVIR_LABEL, rect);
    const int border = GetSystemMetrics(SM_CXBORDER);
    if (grid.HasExtendedStyle(LVS_EX_GRIDLINES))
        rect.bottom -= border;
    if (col == 0 ? grid.HasSmallImages() : grid.ShowsSubItemImage(row, col))
        rect.left += border;
    else if (col != grid.FirstShownColumn())
        rect.left -= border;
    rect.bottom = std::max<int>(rect.bottom, rect.top + GetEditHeight(grid) + 2 * GetSystemMetrics(SM_CXEDGE));
    return rect;
}
