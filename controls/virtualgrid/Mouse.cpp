// Clicks, the dragging of column edges, title tips.
#include <algorithm>

#include "controls/virtualgrid/Common.h"

using namespace vgrid;

bool CVirtualGridCtrl::TakeFocusForClick() {
    m_titleTip.Hide();
    if (AcquireFocus())
        return true;
    ReleaseCapture();
    return false;
}

void CVirtualGridCtrl::OnPress(UINT flags, CPoint point) {
    if (!TakeFocusForClick())
        return;
    if (GetHeaderRect().PtInRect(point))
        OnHeaderPress(point);
    else if (m_cursorKeys & MouseMoves && GetGridRect().PtInRect(point))
        ClickCell(GetCellAt(point.x, point.y), flags, point);
}

// A click on a title may sort the rows: what was typed belongs to the row as it is now.
void CVirtualGridCtrl::OnHeaderPress(CPoint point) {
    if (m_editing && m_cancelOnExit)
        EndEdit();
    if (CVGridHeaderSection* edge = GetResizeSectionAt(point.x, point.y))
        return StartColResize(edge, point.x, point.y);
    CVGridHeaderSection* section = GetSectionAt(point.x, point.y);
    if (section && m_header.GetFlat())
        HeaderClick(section);
    else if (section)
        StartHeaderClick(section, point.x, point.y);
}

// True: it hit the check area.
bool CVirtualGridCtrl::ClickCell(Cell cell, UINT flags, CPoint point) {
    if (cell.IsEmpty()) {
        SetEditing(false);
        SetCursor(m_cellFocused, false, false);
        return false;
    }
    const bool isOnCheck = GetCheckRect(cell).PtInRect(point);  // before the cell is scrolled into view
    SetCursor(cell, true, true);
    CellClick(cell, flags, point.x, point.y);
    if (isOnCheck)
        CheckClick(cell);
    return isOnCheck;
}

void CVirtualGridCtrl::OnDoubleClick(UINT flags, CPoint point) {
    if (!TakeFocusForClick())
        return;
    if (GetHeaderRect().PtInRect(point)) {
        if (const CVGridHeaderSection* edge = GetResizeSectionAt(point.x, point.y))
            FitColumn(edge->GetResizeColumnIndex());
        return;
    }
    if (!(m_cursorKeys & MouseMoves) || !GetGridRect().PtInRect(point))
        return;
    const Cell cell = GetCellAt(point.x, point.y);
    const bool wasFocused = cell == m_cellFocused;
    if (ClickCell(cell, flags, point))
        return;
    if (wasFocused && m_allowEdit) {
        SetEditing(true);
        if (m_editing)
            return;
    }
    CellDBClick(cell, flags, point.x, point.y);
}

// --- Widths ---

void CVirtualGridCtrl::ResizeColumn(int col, int width) {
    ColumnResize(col, width);
    if (CVGridColumn* column = GetColumn(col))
        column->SetWidth(width);
}

void CVirtualGridCtrl::FitColumn(int col) {
    if (!GetColumn(col))
        return;
    int width = std::min(GetColumn(col)->GetMaxWidth(), GetColumnMaxWidth(col));
    ColumnAutoSize(col, width);
    ResizeColumn(col, width);
}

bool CVirtualGridCtrl::IsOverResizeEdge() {
    return GetHeaderRect().PtInRect(m_hitTest) && GetResizeSectionAt(m_hitTest.x, m_hitTest.y);
}

void CVirtualGridCtrl::StartColResize(CVGridHeaderSection* section, int x, int) {
    Resize resize{};
    resize.col = section->GetResizeColumnIndex();
    resize.sectionCol = section->GetColumnIndex();
    resize.level = section->GetLevel();
    resize.band = section->GetBoundsRect();
    if (const CVGridColumn* column = GetColumn(resize.col)) {
        resize.band = GetColumnLeftRight(resize.col);
        resize.minWidth = column->GetMinWidth();
        resize.maxWidth = column->GetMaxWidth();
    }
    resize.band.top = resize.level * m_header.GetSectionHeight();
    resize.band.bottom = GetGridRect().bottom;
    resize.lineX = resize.band.right;
    resize.grabOffset = resize.band.right - x;
    SetCapture();
    m_resize = resize;
}

void CVirtualGridCtrl::StepColResize(int x, int) {
    if (!m_resize)
        return;
    const Resize before = *m_resize;
    int width = std::clamp<int>(x + before.grabOffset - before.band.left, before.minWidth, before.maxWidth);
    ColumnResizing(before.col, width);
    const int lineX = before.band.left + std::clamp(width, before.minWidth, before.maxWidth);
    if (!m_resize || (before.isLineDrawn && lineX == before.lineX))
        return;
    if (before.isLineDrawn)
        PaintResizeLine();
    m_resize->lineX = lineX;
    m_resize->isLineDrawn = true;
    PaintResizeLine();
}

void CVirtualGridCtrl::StopColResize(bool abort) {
    if (!m_resize)
        return;
    const Resize resize = *m_resize;
    if (resize.isLineDrawn)
        PaintResizeLine();
    m_resize.reset();
    if (::GetCapture() == m_hWnd)
        ReleaseCapture();
    if (abort || !resize.isLineDrawn)
        return;
    int width = resize.lineX - resize.band.left;
    ColumnResize(resize.col, width);
    width = std::clamp(width, resize.minWidth, resize.maxWidth);
    if (CVGridColumn* column = GetColumn(resize.col))
        column->SetWidth(width);
    if (CVGridHeaderSection* section = GetHeaderSection(resize.sectionCol, resize.level))
        section->SetWidth(width);
    m_header.Change();
}

// --- A raised header is pressed like a button ---

void CVirtualGridCtrl::StartHeaderClick(CVGridHeaderSection* section, int x, int y) {
    const HeaderPress press{section->GetColumnIndex(), section->GetLevel(), section->GetBoundsRect()};
    bool allow = false;
    HeaderClicking(section, allow);
    if (!allow)
        return;
    SetCapture();
    m_headerPress = press;
    StepHeaderClick(x, y);
}

void CVirtualGridCtrl::StepHeaderClick(int x, int y) {
    if (m_headerPress && Store<bool>(m_headerPress->isPressed, m_headerPress->rect.PtInRect({x, y})))
        Repaint(m_headerPress->rect);
}

void CVirtualGridCtrl::StopHeaderClick(bool abort) {
    if (!m_headerPress)
        return;
    const HeaderPress press = *m_headerPress;
    m_headerPress.reset();
    if (::GetCapture() == m_hWnd)
        ReleaseCapture();
    if (!press.isPressed)
        return;
    Repaint(press.rect);
    if (CVGridHeaderSection* section = abort ? nullptr : GetHeaderSection(press.col, press.level))
        HeaderClick(section);
}

bool CVirtualGridCtrl::IsHeaderPressed(CVGridHeaderSection* section) {
    return m_headerPress && m_headerPress->isPressed &&
           (!section || section == GetHeaderSection(m_headerPress->col, m_headerPress->level));
}

// --- Title tips ---

void CVirtualGridCtrl::ShowTitleTip(CPoint point) {
    CString text;
    CRect title;
    if (const CVGridHeaderSection* section = m_showHeader ? GetSectionAt(point.x, point.y) : nullptr) {
        if (GetResizeSectionAt(point.x, point.y))  // the tip would take the mouse from the edge
            return;
        text = section->GetCaption();
        title = section->GetBoundsRect();
    } else if (const Cell cell = GetCellAt(point.x, point.y); !cell.IsEmpty() && !(m_editing && cell == m_editCell)) {
        text = GetCellText(cell);
        title = GetCellRect(cell);
    }
    if (text.IsEmpty())
        return;
    CRect hover = title;
    hover.right += 2;
    title.right -= m_textLeftIndent;
    LOGFONT font{};
    m_font.GetLogFont(&font);
    m_titleTip.Show(title, text, 0, &hover, &font);
}
