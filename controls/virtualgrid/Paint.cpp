// The order of painting, the cells and the focus.
#include <algorithm>

#include "controls/virtualgrid/Common.h"
#include "platform/text/Gbk.h"

using namespace controls;
using namespace vgrid;

// --- What must be painted anew ---

void CVirtualGridCtrl::Repaint(const CRect& rect) {
    const CRect client = m_hWnd ? ClientRectOf(*this) : CRect(0, 0, 0, 0);
    if (CRect seen; seen.IntersectRect(&rect, &client))
        InvalidateRect(&seen);
}

void CVirtualGridCtrl::RepaintAll() {
    if (m_hWnd)
        Invalidate();
}

void CVirtualGridCtrl::InvalidateUnderFocus(const CRect& rect) {
    HideFocus();
    Repaint(rect);
    ShowFocus();
}

void CVirtualGridCtrl::InvalidateCell(Cell cell) {
    if (cell.Row == GetRow() || cell.Col == GetCol())
        InvalidateUnderFocus(GetCellRect(cell));
    else
        Repaint(GetCellRect(cell));
}

void CVirtualGridCtrl::InvalidateRows(int first, int last) {
    if (GetRow() >= first && GetRow() <= last)
        InvalidateUnderFocus(GetRowsRect(first, last));
    else
        Repaint(GetRowsRect(first, last));
}

void CVirtualGridCtrl::InvalidateGrid() {
    InvalidateEdit();
    Repaint(GetGridRect());
}

void CVirtualGridCtrl::InvalidateEdit() {
    if (GetEditing())
        m_edit->Invalidate();
}

void CVirtualGridCtrl::InvalidateFocus() {
    Repaint(m_rowSelect ? GetRowRect(GetRow()) : GetCellRect(m_cellFocused));
}

// --- The whole ---

void CVirtualGridCtrl::OnPaint() {
    CPaintDC dc(this);
    if (m_doubleBuffered) {
        CVGMemDC memory(&dc);
        Paint(&memory);
    } else {
        Paint(&dc);
    }
    if (m_resize && m_resize->isLineDrawn)
        DrawResizeLine(dc);
}

// What is done is cut out, so that the scrolled parts need not mind the fixed ones.
void CVirtualGridCtrl::Paint(CDC* dc) {
    if (m_paintLock > 0)
        return;
    const SavedDC saved(*dc);
    const CRect header = GetHeaderRect(), fixed = GetFixedRect();
    if (m_showHeader && dc->RectVisible(&header)) {
        PaintHeaders(dc, true);
        dc->ExcludeClipRect(fixed.left, header.top, fixed.right, header.bottom);
        PaintHeaders(dc, false);
        dc->ExcludeClipRect(&header);
    }
    PaintFreeField(dc);
    if (GetFixedCount() > 0 && dc->RectVisible(&fixed)) {
        PaintFixed(dc);
        if (m_gridLines)
            PaintFixedGrid(dc);
        dc->ExcludeClipRect(&fixed);
    }
    if (m_visibleColCount > 0 && m_visibleRowCount > 0) {
        if (GetEditing())
            dc->ExcludeClipRect(GetEditRect(m_editCell));
        PaintCells(dc);
        if (IsFocusAllowed())
            PaintFocus(dc);
    }
    if (m_gridLines)
        PaintGridLines(dc);
}

void CVirtualGridCtrl::PaintFreeField(CDC* dc) {
    const CRect area = ScrolledRect();
    const CPoint end = CellsEnd();
    const auto fill = [&](const CRect& rect, COLORREF color) {
        if (!rect.IsRectEmpty())
            dc->FillSolidRect(rect, color);
    };
    fill({0, end.y, area.left, area.bottom}, m_fixed.GetColor());
    fill({std::max(end.x, area.left), area.top, area.right, area.bottom}, GetSysColor(COLOR_WINDOW));
    fill({area.left, end.y, area.right, area.bottom}, GetSysColor(COLOR_WINDOW));
    dc->SetBkColor(GetSysColor(COLOR_WINDOW));
}

// --- Cells ---

void CVirtualGridCtrl::PaintCells(CDC* dc) {
    PaintColumns(dc, GetLeftCol(), m_visibleColCount);
}

void CVirtualGridCtrl::PaintColumns(CDC* dc, int first, int count) {
    const CRect corner = GetCellRect({first, GetTopRow()});
    for (int i = 0; i < m_visibleRowCount; ++i) {
        const int top = corner.top + i * GetRowHeight();
        CRect rect(corner.left, top, corner.left, top + GetRowHeight());
        for (int col = first; col < first + count; ++col) {
            rect.left = rect.right;
            rect.right += GetColumnsWidth(col, col);
            if (!rect.IsRectEmpty() && dc->RectVisible(&rect))
                PaintCell(dc, {col, GetTopRow() + i}, rect);
        }
    }
}

void CVirtualGridCtrl::GetCellColors(Cell cell, CDC* dc) {
    const bool isFixed = cell.Col < GetFixedCount(), isEnabled = IsWindowEnabled();
    int back = COLOR_WINDOW, text = isFixed || isEnabled ? COLOR_WINDOWTEXT : COLOR_GRAYTEXT;
    if (isEnabled && IsFocusAllowed() && m_cellSelected && IsCellFocused(cell)) {
        if (::GetFocus() == m_hWnd)
            back = COLOR_HIGHLIGHT, text = COLOR_HIGHLIGHTTEXT;
        else if (!m_hideSelection)
            back = COLOR_BTNFACE;
    }
    dc->SetBkColor(isFixed ? m_fixed.GetColor() : GetSysColor(back));
    dc->SetTextColor(GetSysColor(text));
    dc->SelectObject(isFixed && m_fixed.GetFont() ? m_fixed.GetFont() : &m_font);
    if (!IsCellFocused(cell))
        GetCellTextColors(cell, dc);
}

namespace {

// Takes an area off the left of the rest and gives it the background.
CRect CutOff(CDC* dc, CRect& rest, int width) {
    CRect area = rest;
    rest.left = area.right = std::min<int>(rest.left + width, rest.right);
    dc->FillSolidRect(area, dc->GetBkColor());
    return area;
}

}  // namespace

void CVirtualGridCtrl::DrawCheck(CDC* dc, Cell cell, CRect& rest) {
    const GridCheckKind kind = GetCheckKind(cell);
    if (kind == GridCheckKind::None || rest.IsRectEmpty())
        return;
    CRect box = CutOff(dc, rest, m_checkWidth + GetCheckIndent(cell).x);
    box.DeflateRect(1, 1);
    if (kind == GridCheckKind::Custom || box.IsRectEmpty())
        return;
    const int state = GetCheckState(cell);
    dc->DrawFrameControl(&box, DFC_BUTTON,
                         (kind == GridCheckKind::RadioButton ? DFCS_BUTTONRADIO : DFCS_BUTTONCHECK) |
                             (state == BST_CHECKED ? DFCS_CHECKED : 0) |
                             (state == BST_INDETERMINATE ? DFCS_INACTIVE : 0) |
                             (m_checkStyle == GridCheckStyle::Flat ? DFCS_FLAT : 0));
}

void CVirtualGridCtrl::DrawImage(CDC* dc, Cell cell, CRect& rest) {
    const int image = m_imageList ? GetCellImage(cell) : -1;
    if (image < 0 || rest.IsRectEmpty())
        return;
    const CPoint indent = GetCellImageIndent(cell);
    const CRect area = CutOff(dc, rest, indent.x + ImageSize(m_imageList).cx);
    const bool isSelected = m_imageHighlight && m_cellSelected && IsCellFocused(cell);
    const SavedDC saved(*dc);
    dc->IntersectClipRect(&area);
    m_imageList->Draw(dc, image, area.TopLeft() + indent, isSelected ? ILD_SELECTED : ILD_NORMAL);
}

void CVirtualGridCtrl::DefaultDrawCell(CDC* dc, Cell cell, CRect rect) {
    CRect rest = WithoutLines(rect);
    DrawCheck(dc, cell, rest);
    DrawImage(dc, cell, rest);
    GetCellColors(cell, dc);
    const CVGridColumn* column = GetColumn(cell.Col);
    if (!column || rest.IsRectEmpty() || (GetEditing() && cell == m_editCell))
        return;
    dc->FillSolidRect(rest, dc->GetBkColor());
    const CPoint indent = GetCellTextIndent(cell);
    PaintText(dc, rest, indent.x, indent.y, column->GetAlignment(), column->GetWantReturns(), column->GetWordWrap(),
              GetCellText(cell));
}

void CVirtualGridCtrl::PaintText(CDC* dc, CRect rect, int leftIndent, int topIndent, int alignment, bool wantReturns,
                                 bool wordWrap, const CString& text) {
    constexpr size_t c_mostBytes = 511;
    const CString shown(text::Cut(text.Str(), c_mostBytes));
    const bool isOneLine = !wantReturns && !wordWrap;
    dc->SetBkMode(TRANSPARENT);
    if (!isOneLine || m_endEllipsis) {
        const UINT ending = alignment == AlignLeft ? DT_END_ELLIPSIS : 0;
        rect.top += topIndent;
        DrawWithMargins(dc, shown, rect,
                        isOneLine  ? DT_SINGLELINE | ending
                        : wordWrap ? DT_WORDBREAK
                                   : 0,
                        alignment, leftIndent, m_textRightIndent);
        return;
    }
    int x = rect.left + leftIndent;
    UINT align = TA_LEFT;
    if (alignment == AlignRight)
        x = rect.right - m_textRightIndent, align = TA_RIGHT;
    else if (alignment == AlignCentre)
        x += rect.Width() / 2, align = TA_CENTER;
    const UINT before = dc->SetTextAlign(align);
    dc->ExtTextOut(x, rect.top + topIndent, ETO_CLIPPED, &rect, shown, nullptr);
    dc->SetTextAlign(before);
}

// --- Frames and lines that invert ---

void CVirtualGridCtrl::DrawFocusFrame(CDC* dc, const CRect& rect) {
    const CRect area = ScrolledRect();
    if (!Meet(rect, area))
        return;
    const SavedDC saved(*dc);
    dc->IntersectClipRect(&area);
    dc->DrawFocusRect(&rect);
}

void CVirtualGridCtrl::PaintFocus(CDC* dc) {
    if (!m_showFocusRect || m_visibleRowCount == 0)
        return;
    const SavedDC saved(*dc);
    dc->SetTextColor(GetSysColor(COLOR_HIGHLIGHTTEXT));
    dc->SetBkColor(GetSysColor(COLOR_HIGHLIGHT));
    dc->SetBkMode(OPAQUE);
    dc->SetROP2(R2_COPYPEN);
    DrawFocusFrame(dc, WithoutLines(GetFocusRect()));
}

void CVirtualGridCtrl::InvertFocus() {
    if (!m_hWnd || !IsFocusAllowed())
        return;
    CClientDC dc(this);
    PaintFocus(&dc);
}

void CVirtualGridCtrl::DrawDragRect(CDC* dc, Cell cell) {
    if (!IsCellVisible(cell, true))
        return;
    const SavedDC saved(*dc);
    GetCellColors(m_cellFocused, dc);
    DrawFocusFrame(dc, GetEditRect(cell));
}

void CVirtualGridCtrl::DrawResizeLine(CDC& dc) {
    CPen white(PS_SOLID, 1, RGB(255, 255, 255));
    const SavedDC saved(dc);
    dc.SetROP2(R2_XORPEN);
    DrawLines(&dc, white, {{m_resize->lineX, m_resize->band.top}, {m_resize->lineX, m_resize->band.bottom}});
}

void CVirtualGridCtrl::PaintResizeLine() {
    if (!m_resize)
        return;
    CClientDC dc(this);
    DrawResizeLine(dc);
}
