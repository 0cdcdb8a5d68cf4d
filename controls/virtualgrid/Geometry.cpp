// Where the parts of the grid lie.
#include <algorithm>
#include <climits>

#include "controls/virtualgrid/Common.h"

using namespace controls;
using namespace vgrid;

// --- Bands ---

CRect CVirtualGridCtrl::GetHeaderRect() {
    return {0, 0, m_hWnd ? ClientRectOf(*this).right : 0, m_showHeader ? GetHeaderHeight() : 0};
}

CRect CVirtualGridCtrl::GetGridRect() {
    const CRect header = GetHeaderRect();
    return {0, header.bottom, header.right, std::max<int>(header.bottom, m_hWnd ? ClientRectOf(*this).bottom : 0)};
}

CRect CVirtualGridCtrl::GetFixedRect() {
    CRect rect = GetGridRect();
    rect.right = rect.left + GetFixedWidth();
    return rect;
}

CRect CVirtualGridCtrl::ScrolledRect() {
    CRect rect = GetGridRect();
    rect.left += GetFixedWidth();
    return rect;
}

CPoint CVirtualGridCtrl::GetGridOrigin() const {
    return {-GetScrollPos(SB_HORZ), -GetRowHeight() * GetScrollPos(SB_VERT)};
}

// The corner behind the last cell on the screen.
CPoint CVirtualGridCtrl::CellsEnd() {
    return {GetColumnLeftRight(GetLeftCol() + m_visibleColCount - 1).right,
            GetGridRect().top + m_visibleRowCount * GetRowHeight()};
}

// --- Columns, rows, cells ---

CRect CVirtualGridCtrl::GetColumnLeftRight(int col) {
    if (GetColumnCount() == 0)
        return {0, 0, 0, 0};
    const int nearest = std::clamp(col, 0, GetColumnCount() - 1);
    const int left = GetColumnsWidth(0, nearest - 1) + (nearest >= GetFixedCount() ? GetGridOrigin().x : 0);
    const int right = left + GetColumn(nearest)->GetWidth();
    return {col > nearest ? right : left, 0, col < nearest ? left : right, 0};
}

CRect CVirtualGridCtrl::GetRowTopBottom(int row) {
    const int64_t top = GetGridRect().top + GetGridOrigin().y + int64_t{std::max(row, 0)} * GetRowHeight();
    const int y = static_cast<int>(std::min<int64_t>(top, INT_MAX - GetRowHeight()));
    return {0, y, 0, y + GetRowHeight()};
}

CRect CVirtualGridCtrl::GetCellRect(Cell cell) {
    const CRect column = GetColumnLeftRight(cell.Col), row = GetRowTopBottom(cell.Row);
    return {column.left, row.top, column.right, row.bottom};
}

CRect CVirtualGridCtrl::GetColumnRect(int col) {
    CRect rect = GetCellRect({col, 0});
    rect.bottom = GetRowTopBottom(GetRowCount() - 1).bottom;
    return rect;
}

CRect CVirtualGridCtrl::GetColumnsRect(int first, int last) {
    return Union(GetColumnRect(first), GetColumnRect(last));
}

CRect CVirtualGridCtrl::GetRowRect(int row) {
    CRect rect = GetCellRect({GetColumnCount() - 1, row});
    rect.left = std::min<int>(0, GetColumnLeftRight(GetFixedCount()).left);
    return rect;
}

CRect CVirtualGridCtrl::GetRowsRect(int first, int last) {
    return Union(GetRowRect(first), GetRowRect(last));
}

// --- Parts of a cell ---

int CVirtualGridCtrl::CheckRoom(Cell cell) {
    return IsCellHasCheck(cell) ? m_checkWidth + GetCheckIndent(cell).x : 0;
}

int CVirtualGridCtrl::ImageRoom(Cell cell) {
    return IsCellHasImage(cell) ? GetCellImageIndent(cell).x + ImageSize(m_imageList).cx : 0;
}

CRect CVirtualGridCtrl::WithoutLines(CRect rect) const {
    if (m_gridLines)
        rect.DeflateRect(0, 0, HasStyle(VertLines) ? m_gridLineWidth : 0, HasStyle(HorzLines) ? m_gridLineWidth : 0);
    return rect;
}

CRect CVirtualGridCtrl::GetCheckRect(Cell cell) {
    if (!IsCellHasCheck(cell))
        return {0, 0, 0, 0};
    const CRect whole = GetCellRect(cell);
    const CPoint at = whole.TopLeft() + GetCheckIndent(cell);
    return {at.x, at.y, std::min<int>(at.x + m_checkWidth, whole.right), at.y + m_checkHeight};
}

CRect CVirtualGridCtrl::GetCellImageRect(Cell cell) {
    if (!IsCellHasImage(cell))
        return {0, 0, 0, 0};
    const CRect whole = GetCellRect(cell);
    const CPoint indent = GetCellImageIndent(cell);
    CRect rect(CPoint(whole.left + CheckRoom(cell) + indent.x, whole.top + indent.y), ImageSize(m_imageList));
    rect.right = std::min(rect.right, whole.right);
    return rect;
}

CRect CVirtualGridCtrl::GetEditRect(Cell cell) {
    CRect rect = WithoutLines(GetCellRect(cell));
    rect.left = std::min<int>(rect.left + CheckRoom(cell) + ImageRoom(cell), rect.right);
    return rect;
}

CRect CVirtualGridCtrl::GetFocusRect() {
    const Cell first(m_rowSelect ? GetFixedCount() : GetCol(), GetRow());
    const CRect column = GetColumnLeftRight(first.Col);
    CRect rect = m_rowSelect ? GetRowRect(GetRow()) : GetCellRect(first);
    const int pictures = m_imageHighlight || !IsCellValid(first, true, false) ? 0 : CheckRoom(first) + ImageRoom(first);
    rect.left = std::min(column.left + pictures, column.right);
    return rect;
}

// --- Measuring ---

int CVirtualGridCtrl::GetFontHeight(CFont* font) {
    CClientDC dc(GetParent());
    const SavedDC saved(dc);
    if (font)
        dc.SelectObject(font);
    return dc.GetTextExtent("^j").cy;
}

CRect CVirtualGridCtrl::GetTextRect(CDC* dc, CRect rect, int leftIndent, int, int alignment, bool wantReturns,
                                    bool wordWrap, const CString& text) {
    const bool isOneLine = !wantReturns && !wordWrap;
    CSize size;
    if (isOneLine && !m_endEllipsis) {
        size = dc->GetTextExtent(text) + CSize(leftIndent + m_textRightIndent, 0);
    } else {
        CRect needed = rect;
        const UINT lines = isOneLine ? DT_SINGLELINE | DT_VCENTER : wordWrap ? DT_WORDBREAK : 0;
        DrawWithMargins(dc, text, needed, DT_CALCRECT | lines, alignment, leftIndent, m_textRightIndent);
        size = needed.Size();
    }
    const int width = std::max<int>(rect.Width(), size.cx), more = width - rect.Width();
    const int left = rect.left - (alignment == AlignRight ? more : alignment == AlignCentre ? more / 2 : 0);
    return {left, rect.top, left + width, rect.top + std::max<int>(rect.Height(), size.cy)};
}

CRect CVirtualGridCtrl::GetCellTextBounds(Cell cell) {
    if (!IsCellValid(cell, true, false))
        return {0, 0, 0, 0};
    CClientDC dc(this);
    const SavedDC saved(dc);
    GetCellColors(cell, &dc);
    const CVGridColumn& column = *GetColumn(cell.Col);
    const CPoint indent = GetCellTextIndent(cell);
    const CRect start(0, 0, column.GetWordWrap() ? GetEditRect(cell).Width() : 0, 0);
    const CRect rect = GetTextRect(&dc, start, indent.x, indent.y, column.GetAlignment(), column.GetWantReturns(),
                                   column.GetWordWrap(), GetCellText(cell));
    return {0, 0, rect.Width(), rect.Height()};
}

int CVirtualGridCtrl::GetColumnMaxWidth(int col) {
    if (!GetColumn(col))
        return 0;
    if (m_visibleRowCount == 0)
        return GetColumn(col)->GetStoredWidth();
    int widest = 0;
    for (Cell cell(col, GetTopRow()); cell.Row < GetTopRow() + m_visibleRowCount; ++cell.Row)
        widest = std::max(widest, GetCellTextBounds(cell).Width() + CheckRoom(cell) + ImageRoom(cell));
    return widest + (m_gridLines && HasStyle(VertLines) ? m_gridLineWidth : 0);
}

// --- From points to cells ---

int CVirtualGridCtrl::GetColumnAt(int x, int) {
    for (int col = 0, left = 0; col < GetColumnCount(); ++col) {
        if (col == GetFixedCount())
            left += GetGridOrigin().x;
        const int right = left + GetColumn(col)->GetWidth();
        if (x >= left && x < right)
            return col;
        left = right;
    }
    return -1;
}

// The rows that are scrolled out do not lie under the header.
int CVirtualGridCtrl::GetRowAt(int, int y) {
    y -= GetGridRect().top;
    if (GetRowHeight() <= 0 || y < 0)
        return -1;
    const int row = GetScrollPos(SB_VERT) + y / GetRowHeight();
    return row < GetRowCount() ? row : -1;
}

CVirtualGridCell CVirtualGridCtrl::GetCellAt(int x, int y) {
    const Cell cell(GetColumnAt(x, y), GetRowAt(x, y));
    return cell.IsEmpty() ? Cell(-1, -1) : cell;
}

bool CVirtualGridCtrl::IsCellVisible(Cell cell, bool partial) {
    const CRect rect = GetCellRect(cell), area = cell.Col < GetFixedCount() ? GetGridRect() : ScrolledRect();
    CRect seen;
    return seen.IntersectRect(&rect, &area) && (partial || seen == rect);
}

bool CVirtualGridCtrl::IsColumnVisible(int col) {
    return Meet(GetColumnRect(col), GetGridRect());
}

bool CVirtualGridCtrl::IsRowVisible(int row) {
    return Meet(GetRowRect(row), GetGridRect());
}

bool CVirtualGridCtrl::IsCellValid(Cell cell, bool checkPosition, bool checkVisible) const {
    if (!checkPosition)
        return true;
    return GetColumn(cell.Col) && cell.Row >= 0 && cell.Row < GetRowCount() &&
           (!checkVisible || IsColumnShown(cell.Col));
}
