// The grid's life, and its rows and columns.
#include <algorithm>
#include <numeric>

#include "controls/GridCtrl.h"

// Opens the array that GetLayer makes; SetLayer ignores an array that begins otherwise.
static constexpr int c_layoutTag = 0x05FD4E64;

IMPLEMENT_DYNCREATE(CGridCtrl, CWnd)

BEGIN_MESSAGE_MAP(CGridCtrl, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_SYSCOLORCHANGE()
ON_WM_HSCROLL()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_RBUTTONUP()
ON_WM_MOUSEMOVE()
ON_WM_SETCURSOR()
ON_WM_CAPTURECHANGED()
ON_WM_KEYDOWN()
ON_WM_SYSKEYDOWN()
ON_WM_CHAR()
ON_WM_GETDLGCODE()
ON_MESSAGE(WM_IME_CHAR, OnImeChar)
ON_MESSAGE(WM_SETFONT, OnSetFont)
ON_MESSAGE(WM_GETFONT, OnGetFont)
ON_NOTIFY(GVN_ENDLABELEDIT, c_editorId, OnEndInPlaceEdit)
ON_COMMAND(c_copyId, OnEditCopy)
ON_COMMAND(c_cutId, OnEditCut)
ON_COMMAND(c_pasteId, OnEditPaste)
ON_COMMAND(c_selectAllId, OnEditSelectAll)
ON_UPDATE_COMMAND_UI_RANGE(c_copyId, c_cutId, OnUpdateEdit)
ON_UPDATE_COMMAND_UI(c_pasteId, OnUpdateEdit)
ON_UPDATE_COMMAND_UI(c_selectAllId, OnUpdateEdit)
END_MESSAGE_MAP()

CGridCtrl::CGridCtrl(int rows, int cols, int fixedRows, int fixedCols) {
    RegisterGridClass(c_className, CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW, COLOR_3DFACE);
    constexpr COLORREF c_text[] = {RGB(230, 220, 220), RGB(230, 210, 210), RGB(200, 180, 180), RGB(250, 250, 250)};
    constexpr COLORREF c_back[] = {RGB(20, 20, 20), RGB(100, 100, 120), RGB(80, 80, 100), RGB(150, 120, 150)};
    // Both colour tables need an entry for each default cell.
    for (size_t index = 0; index < m_defaults.size(); ++index) {
        m_defaults[index].SetGrid(this);
        m_defaults[index].SetTextClr(c_text[index]);
        m_defaults[index].SetBackClr(c_back[index]);
    }
    m_titleTip.SetParentWnd(this);
    CGridCtrl::SetRowCount(rows);
    CGridCtrl::SetColumnCount(cols);
    SetFixedCount(Rows, fixedRows);
    SetFixedCount(Cols, fixedCols);
}

CGridCtrl::~CGridCtrl() {
    m_isDestroying = true;
    m_dropTarget.Revoke();
    // Done here because by the time CWnd's own destructor runs, this class's message handlers are
    // out of reach.
    if (m_hWnd)
        DestroyWindow();
}

BOOL CGridCtrl::Create(const RECT& rect, CWnd* parent, UINT id, DWORD style) {
    // Row heights and column widths set before Create are lost here.
    for (Row& row : m_rows)
        row.height = GetDefCellHeight();
    std::ranges::fill(m_widths, GetDefCellWidth());
    if (!CreateEx(WS_EX_CLIENTEDGE, c_className, nullptr, style | WS_CLIPCHILDREN, rect, parent, id))
        return FALSE;
    m_dropTarget.Register(this);
    ResetScrollBars();
    return TRUE;
}

void CGridCtrl::Initialise() {
    // EnableScrollBars calls Windows only when m_hasBar changes, so it has to begin with the bars
    // the window really has.
    m_hasBar[Cols] = GetStyle() & WS_HSCROLL;
    m_hasBar[Rows] = GetStyle() & WS_VSCROLL;
    ModifyStyle(0, WS_CLIPCHILDREN);
    ModifyStyleEx(0, WS_EX_CLIENTEDGE, SWP_FRAMECHANGED);
}

// Whatever names cells by their place ends before the places change.
void CGridCtrl::ForgetPositions() {
    EndEditing();
    m_keptSelection.clear();
    for (const CCellID cell : std::exchange(m_selected, {}))
        ChangeState(cell, GVIS_SELECTED, 0);
    MoveFocus({});
    Refresh();
}

void CGridCtrl::AfterReshaping() {
    m_isModified = true;
    SetSortColumn(-1);
    ResetScrollBars();
    Refresh();
}

UINT CGridCtrl::FixedState(int row, int col) const {
    return (row >= 0 && row < m_fixed[Rows] ? GVIS_FIXED | GVIS_FIXEDROW : 0) |
           (col < m_fixed[Cols] ? GVIS_FIXED | GVIS_FIXEDCOL : 0);
}

// The caller owns the new cell. Row and column are places as shown; they decide the fixed flags
// and the default cell that gives the format, so m_fixed must be up to date before the call.
CGridCellBase* CGridCtrl::CreateCell(int row, int col, int) {
    auto* cell = static_cast<CGridCellBase*>(m_cellType->CreateObject());
    cell->SetGrid(this);
    cell->SetCoords(row, col);
    cell->SetState(FixedState(row, col));
    cell->SetFormat(DefaultCellAt(row, col)->GetFormat());
    return cell;
}

CGridCtrl::Row CGridCtrl::NewRow(int row) {
    Row made;
    made.height = GetDefCellHeight();
    made.dataRow = row;
    made.cells.resize(m_isVirtual ? 0 : m_order.size());
    // m_order tells for each shown column where its cells and width are stored, so SetLayer can
    // rearrange columns without moving a cell. A virtual grid stores no cells.
    for (size_t col = 0; col < made.cells.size(); ++col)
        made.cells[m_order[col]].reset(CreateCell(row, static_cast<int>(col)));
    return made;
}

void CGridCtrl::ResetVirtualOrder() {
    for (int row = 0; row < GetRowCount(); ++row)
        m_rows[row].dataRow = row;
}

// The new column gets number col both as its shown and its stored place, once the stored numbers
// from col on have moved up: inserting at 1 turns {2, 0, 1} into {3, 1, 0, 2}. Cells and widths go
// in at the stored place.
void CGridCtrl::InsertColumnCells(int col, int width) {
    for (int& stored : m_order)
        stored += stored >= col;
    m_order.insert(m_order.begin() + col, col);
    m_widths.insert(m_widths.begin() + col, width);
    for (int row = 0; !m_isVirtual && row < GetRowCount(); ++row)
        m_rows[row].cells.emplace(m_rows[row].cells.begin() + col, CreateCell(row, col));
}

// Stored numbers above the one that goes close up, so m_order stays a permutation of 0 to count -
// 1: {2, 0, 1} without shown column 1 loses stored 0 and becomes {1, 0}.
void CGridCtrl::RemoveColumnCells(int col) {
    const int gone = m_order[col];
    m_order.erase(m_order.begin() + col);
    for (int& stored : m_order)
        stored -= stored > gone;
    m_widths.erase(m_widths.begin() + gone);
    for (int row = 0; !m_isVirtual && row < GetRowCount(); ++row)
        m_rows[row].cells.erase(m_rows[row].cells.begin() + gone);
}

BOOL CGridCtrl::SetRowCount(int rows) {
    if (rows < 0 || rows == GetRowCount())
        return rows >= 0;
    // Editor, focus and selection let go of the vanishing rows while these still exist. In the
    // rows that stay, focus and selection are kept, unlike with ForgetPositions.
    if (m_edited.row >= rows)
        EndEditing();
    if (m_focus.row >= rows)
        MoveFocus({});
    std::erase_if(m_selected, [&](CCellID cell) { return cell.row >= rows; });
    m_fixed[Rows] = min(m_fixed[Rows], rows);
    // This can only shrink; new rows have to come from NewRow to get their height, number and
    // cells.
    m_rows.resize(min(rows, GetRowCount()));
    while (GetRowCount() < rows)
        m_rows.push_back(NewRow(GetRowCount()));
    ResetVirtualOrder();
    AfterReshaping();
    return TRUE;
}

BOOL CGridCtrl::SetColumnCount(int cols) {
    if (cols < 0 || cols == GetColumnCount())
        return cols >= 0;
    // Adding columns in stored order leaves each cell at its place, so focus and selection may
    // stay. In any other case cells vanish, or iota puts the columns back into stored order and
    // moves them.
    if (cols < GetColumnCount() || !std::ranges::is_sorted(m_order))
        ForgetPositions();
    std::iota(m_order.begin(), m_order.end(), 0);
    m_fixed[Cols] = min(m_fixed[Cols], cols);
    while (GetColumnCount() > cols)
        RemoveColumnCells(GetColumnCount() - 1);
    while (GetColumnCount() < cols)
        InsertColumnCells(GetColumnCount(), m_defaults[1].GetWidth());
    AfterReshaping();
    return TRUE;
}

BOOL CGridCtrl::SetFixedCount(Axis axis, int count) {
    if (count < 0 || count == m_fixed[axis])
        return count >= 0;
    ForgetPositions();
    if (count > Count(axis) && !(axis == Rows ? SetRowCount(count) : SetColumnCount(count)))
        return FALSE;
    const int before = std::exchange(m_fixed[axis], count);
    for (int line = min(before, count); !m_isVirtual && line < max(before, count); ++line) {
        for (int across = 0; across < Count(axis == Rows ? Cols : Rows); ++across) {
            const CCellID cell = axis == Rows ? CCellID(line, across) : CCellID(across, line);
            ChangeState(cell, GVIS_FIXED | GVIS_FIXEDROW | GVIS_FIXEDCOL, FixedState(cell.row, cell.col));
            // A cell released on one axis but still fixed on the other keeps its colours.
            if (count > before || !IsCellFixed(cell.row, cell.col)) {
                SetItemBkColour(cell.row, cell.col);
                SetItemFgColour(cell.row, cell.col);
            }
        }
    }
    ResetScrollBars();
    return TRUE;
}

int CGridCtrl::InsertRow(const char* heading, int row) {
    // A negative row appends. No row can be put in among the fixed ones, and a row equal to the
    // count is refused, where InsertColumn would append.
    if (row >= GetRowCount() || (row >= 0 && row < m_fixed[Rows]))
        return -1;
    ForgetPositions();
    if (GetColumnCount() == 0)
        SetColumnCount(1);
    const bool appends = row < 0;
    if (appends)
        row = GetRowCount();
    m_rows.insert(m_rows.begin() + row, NewRow(row));
    if (!appends)
        ResetVirtualOrder();
    SetItemText(row, 0, heading);
    m_rows[row].height = heading && *heading ? GetTextExtent(row, 0, heading).cy : m_defaults[2].GetHeight();
    AfterReshaping();
    return row;
}

int CGridCtrl::InsertColumn(const char* heading, UINT format, int col) {
    if (col > GetColumnCount())
        return -1;
    if (col < 0)
        col = GetColumnCount();
    ForgetPositions();
    if (GetRowCount() == 0)
        SetFixedRowCount(1);
    // Raised before the cells are made, since CreateCell reads it. With 2 fixed columns, inserting
    // at 1 raises the count, but inserting at 2 adds a scrolling column.
    m_fixed[Cols] += col < m_fixed[Cols];
    // The width of 0 lasts only until the heading is stored and measured below.
    InsertColumnCells(col, 0);
    SetItemText(0, col, heading);
    for (int row = 0; row < GetRowCount(); ++row)
        SetItemFormat(row, col, format);
    SizeRef(Cols, col) = GetTextExtent(0, col, heading).cx;
    AfterReshaping();
    return col;
}

// Closes the gap above the number of the row that goes, or opens one for a new row.
void CGridCtrl::AddSubVirtualRow(int row, int count) {
    if (!m_isVirtual || row < 0 || row >= GetRowCount())
        return;
    // Deleting row 2 from the numbers {3, 0, 2, 1} takes out number 2 and lowers the 3, which
    // leaves {2, 0, 1} without a gap.
    const int number = m_rows[row].dataRow;
    for (Row& other : m_rows)
        other.dataRow += other.dataRow > number ? count : 0;
    if (count > 0)
        m_rows.insert(m_rows.begin() + row, NewRow(number));
    else
        m_rows.erase(m_rows.begin() + row);
}

BOOL CGridCtrl::DeleteRow(int row) {
    // A negative height means there is no such row, and then selection and focus are left alone.
    // The second test looks at the grid as ForgetPositions left it.
    if (GetRowHeight(row) >= 0)
        ForgetPositions();
    if (GetRowHeight(row) < 0)
        return FALSE;
    if (m_isVirtual)
        AddSubVirtualRow(row, -1);
    else
        m_rows.erase(m_rows.begin() + row);
    m_fixed[Rows] -= row < m_fixed[Rows];
    AfterReshaping();
    return TRUE;
}

BOOL CGridCtrl::DeleteColumn(int col) {
    if (GetColumnWidth(col) >= 0)
        ForgetPositions();
    if (GetColumnWidth(col) < 0)
        return FALSE;
    RemoveColumnCells(col);
    m_fixed[Cols] -= col < m_fixed[Cols];
    ResetScrollBars();
    return TRUE;
}

BOOL CGridCtrl::DeleteNonFixedRows() {
    // SetRowCount alone would keep a focus or selection inside the fixed rows.
    ForgetPositions();
    return SetRowCount(m_fixed[Rows]);
}

BOOL CGridCtrl::DeleteAllItems() {
    ForgetPositions();
    SetRowCount(0);
    SetColumnCount(0);
    AfterReshaping();
    return TRUE;
}

// Height 0 hides the row. Refresh is left to the caller, as EndSizing does it.
BOOL CGridCtrl::SetRowHeight(int row, int height) {
    if (GetRowHeight(row) < 0 || height < 0)
        return FALSE;
    SizeRef(Rows, row) = height;
    ResetScrollBars();
    return TRUE;
}

BOOL CGridCtrl::SetColumnWidth(int col, int width) {
    if (GetColumnWidth(col) < 0 || width < 0)
        return FALSE;
    SizeRef(Cols, col) = width;
    ResetScrollBars();
    OnResizeColWidth(col);
    return TRUE;
}

// The caller has to delete[] the array. It holds the tag, the column count, the order and then the
// widths by stored column, so 3 columns make 8 numbers, which is the length returned.
int CGridCtrl::GetLayer(int** layout) const {
    const int length = 2 * GetColumnCount() + 2;
    *layout = new int[length]{c_layoutTag, GetColumnCount()};
    std::ranges::copy(m_widths, std::ranges::copy(m_order, *layout + 2).out);
    return length;
}

void CGridCtrl::SetLayer(const int* layout) {
    const int count = GetColumnCount();
    // The tests run from left to right, so the order is read only once the count matches. The
    // permutation test makes sure that each stored column occurs exactly once; otherwise one would
    // be shown twice and another lost. The array must have the full length that GetLayer gives it.
    if (!layout || layout[0] != c_layoutTag || layout[1] != count ||
        !std::is_permutation(m_order.begin(), m_order.end(), layout + 2))
        return;
    ForgetPositions();
    std::copy_n(layout + 2, count, m_order.begin());
    // SetColumnWidth takes a negative width as no such column, so such a number becomes 0, a
    // hidden column.
    std::transform(layout + 2 + count, layout + 2 + 2 * count, m_widths.begin(),
                   [](int width) { return max(width, 0); });
    ResetScrollBars();
}
