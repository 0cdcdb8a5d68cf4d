/*
 * Paints the grid and keeps its window up to date. A paint message leads to OnDraw, directly or
 * through a memory DC, which fills the backgrounds, draws the cells that touch the clip box and
 * lays the grid lines over them. InvalidateCellRect and Refresh only mark an area for that paint,
 * while RedrawCell draws at once; m_mayRedraw holds them all back. Cell rectangles name their last
 * pixel as right and bottom, and the grid line lies on that pixel.
 */
#include "controls/GridCtrl.h"
#include "controls/small/Common.h"

using namespace controls;

void CGridCtrl::OnPaint() {
    // Made before the check because its constructor validates the window; otherwise WM_PAINT would
    // keep coming while redrawing is off.
    CPaintDC dc(this);
    if (!m_mayRedraw)
        return;
    if (!m_isBuffered)
        return OnDraw(&dc);
    CMemDC memory(&dc);
    OnDraw(&memory);
}

void CGridCtrl::EraseBkgnd(CDC* dc) {
    CRect area;
    GetVisibleNonFixedCellRange(&area);
    const auto fill = [&](const CRect& rect, COLORREF color) {
        if (!rect.IsRectEmpty())
            dc->FillSolidRect(rect, color);
    };
    const CRect client = ClientRectOf(*this);
    fill(area, m_defaults[0].GetBackClr());
    fill({0, area.top, area.left, area.bottom}, m_defaults[1].GetBackClr());
    fill({area.left, 0, area.right, area.top}, m_defaults[2].GetBackClr());
    fill({0, 0, area.left, area.top}, m_defaults[3].GetBackClr());
    // The right strip takes the full height and the lower one stops at area.right, so the two
    // don't overlap.
    fill({area.right, 0, client.right, client.bottom}, m_backColor);
    fill({0, area.bottom, area.right, client.bottom}, m_backColor);
}

void CGridCtrl::OnDraw(CDC* dc) {
    CRect clip, area;
    dc->GetClipBox(&clip);
    if (!m_mayRedraw || clip.IsRectEmpty())
        return;
    EraseBkgnd(dc);
    SendCacheHintToParent(GetVisibleNonFixedCellRange(&area));
    const std::vector<Span> rows = ShownLines(Rows), cols = ShownLines(Cols);
    for (const Span& row : rows) {
        for (const Span& col : cols) {
            // A column at 40 of size 60 gives 40..99; a fill leaves out the right edge, so x = 99
            // stays free for the line drawn below.
            const CRect rect(col.start, row.start, col.start + col.size - 1, row.start + row.size - 1);
            if (rect.top >= clip.bottom || rect.bottom < clip.top || rect.left >= clip.right || rect.right < clip.left)
                continue;
            if (CGridCellBase* cell = GetCell(row.line, col.line)) {
                cell->SetCoords(row.line, col.line);
                cell->Draw(dc, row.line, col.line, rect, FALSE);
            }
        }
    }
    for (const Span& col : cols) {
        if ((m_lines & GVL_VERT) && col.line >= m_fixed[Cols])
            dc->FillSolidRect(col.start + col.size - 1, area.top, 1, max(area.Height(), 0), m_lineColor);
    }
    for (const Span& row : rows) {
        if ((m_lines & GVL_HORZ) && row.line >= m_fixed[Rows])
            dc->FillSolidRect(area.left, row.start + row.size - 1, max(area.Width(), 0), 1, m_lineColor);
    }
    SendCacheHintToParent({});
}

void CGridCtrl::DrawCellLines(CDC& dc, const CRect& cell) const {
    if (m_lines & GVL_HORZ)
        dc.FillSolidRect(cell.left, cell.bottom, cell.Width() + 1, 1, m_lineColor);
    if (m_lines & GVL_VERT)
        dc.FillSolidRect(cell.right, cell.top, 1, cell.Height() + 1, m_lineColor);
}

BOOL CGridCtrl::RedrawCell(int row, int col, CDC* dc) {
    CRect rect;
    if (!m_mayRedraw || !IsCellVisible(row, col) || !GetCellRect(row, col, &rect))
        return FALSE;
    if (!dc) {
        CClientDC window(this);
        window.IntersectClipRect(0, 0, ClientExtent(Cols), ClientExtent(Rows));
        return RedrawCell(row, col, &window);
    }
    const BOOL drawn = GetCell(row, col)->Draw(dc, row, col, rect, TRUE);
    if (drawn && !IsCellFixed(row, col))
        DrawCellLines(*dc, rect);
    return drawn;
}

// Tries each cell even after a failure, as &= doesn't stop early; one cell not drawn is enough for
// FALSE.
BOOL CGridCtrl::RedrawRange(const CCellRange& range) {
    BOOL all = TRUE;
    for (int row = range.minRow; row <= range.maxRow; ++row) {
        for (int col = range.minCol; col <= range.maxCol; ++col)
            all &= RedrawCell(row, col);
    }
    return all;
}

BOOL CGridCtrl::InvalidateCellRect(const CCellRange& range) {
    if (!m_hWnd || !m_mayRedraw || !IsValid(range))
        return FALSE;
    const CCellRange visible = GetVisibleNonFixedCellRange();
    // Fixed lines stay and scrolled ones begin at the first visible: with one fixed row and row 10
    // on top, 3..12 becomes 10..12, but 0..12 keeps its start.
    const auto shown = [&](Axis axis, int line) { return line < m_fixed[axis] ? line : max(line, FirstVisible(axis)); };
    const CCellRange part{shown(Rows, range.minRow), shown(Cols, range.minCol), min(range.maxRow, visible.maxRow),
                          min(range.maxCol, visible.maxCol)};
    CRect rect;
    if (!IsValid(part) || !GetCellRangeRect(part, &rect))
        return FALSE;
    // InvalidateRect leaves out the right and bottom edges, which here hold the grid line.
    rect.InflateRect(0, 0, 1, 1);
    InvalidateRect(rect);
    return TRUE;
}

void CGridCtrl::Refresh() {
    if (m_hWnd && m_mayRedraw)
        Invalidate();
}

void CGridCtrl::SetRedraw(BOOL allow, BOOL resetBars) {
    // Repaints only if redrawing was off before; with allow FALSE, Refresh sees the new flag and
    // does nothing. Calls aren't counted, so one TRUE ends several FALSE.
    if (!std::exchange(m_mayRedraw, allow))
        Refresh();
    if (resetBars)
        ResetScrollBars();
}

// Draws the focused cell into a list of one image, with the hot spot at its lower right corner.
// The caller owns the returned list and must delete it.
CImageList* CGridCtrl::CreateDragImage(CPoint* hotSpot) {
    CRect rect;
    if (!m_hWnd || !GetCellRect(m_focus, &rect))
        return nullptr;
    rect.MoveToXY(0, 0);
    *hotSpot = rect.BottomRight();
    CClientDC window(this);
    CDC memory;
    CBitmap picture;
    memory.CreateCompatibleDC(&window);
    picture.CreateCompatibleBitmap(&window, rect.right + 1, rect.bottom + 1);
    CBitmap* old = memory.SelectObject(&picture);
    GetCell(m_focus.row, m_focus.col)->Draw(&memory, m_focus.row, m_focus.col, rect);
    // An image list can't take a bitmap that is still selected into a DC.
    memory.SelectObject(old);
    auto images = std::make_unique<CImageList>();
    if (!images->Create(rect.right + 1, rect.bottom + 1, ILC_COLOR32 | ILC_MASK, 1, 1))
        return nullptr;
    images->Add(&picture, GetTextBkColor());
    return images.release();
}

LRESULT CGridCtrl::OnSetFont(WPARAM font, LPARAM) {
    if (LOGFONT record{}; ::GetObject(reinterpret_cast<HFONT>(font), sizeof record, &record))
        SetDefaults(0, &CGridDefaultCell::SetFont, &record);
    Refresh();
    return 0;
}

LRESULT CGridCtrl::OnGetFont(WPARAM, LPARAM) {
    return reinterpret_cast<LRESULT>(m_defaults[0].GetFontObject()->m_hObject);
}

void CGridCtrl::OnSysColorChange() {
    CWnd::OnSysColorChange();
    // A colour equal to the remembered system colour is taken to follow the system; others stay as
    // set.
    for (CGridDefaultCell& cell : m_defaults) {
        if (cell.GetTextClr() == m_systemText)
            cell.SetTextClr(GetSysColor(COLOR_WINDOWTEXT));
        if (cell.GetBackClr() == m_systemWindow)
            cell.SetBackClr(GetSysColor(COLOR_WINDOW));
    }
    if (m_backColor == m_systemShadow)
        m_backColor = GetSysColor(COLOR_BTNSHADOW);
    // Replaced last, as the comparisons above need the old values.
    m_systemText = GetSysColor(COLOR_WINDOWTEXT);
    m_systemWindow = GetSysColor(COLOR_WINDOW);
    m_systemShadow = GetSysColor(COLOR_BTNSHADOW);
}
