/*
 * Turns rows of the grid into text for the clipboard or a drag, and reorders rows that are dropped
 * back on the grid. Text is built from cell to row to selection, and CacheText then hands it to an
 * OLE data source. OnBeginDrag runs a drag to its end in one call, so OnRowDragOver and OnRowDrop
 * are called for the grid's own drag before it returns. A mark in the drop target tells OnRowDrop
 * whether to sort the grid's own rows or to pass the data to OnRowDropFromOutside. Row -1 means
 * the column titles when text is read, but no row when dropping or highlighting.
 */
#include <algorithm>
#include <utility>

#include "formula/grid/GridListCtrlEx.h"
#include "platform/system/Clock.h"
#include "platform/user/Clipboard.h"

// The grid's rows as text for the clipboard and for dragging, and their move to where they are dropped.

namespace {

constexpr DWORD c_scrollPause = 100;

// GHND zeroes the block, so the extra byte is already the terminator that CF_TEXT needs: "ab"
// takes three bytes and two are copied. After CacheGlobalData the block belongs to the data source
// and must not be freed here.
bool CacheText(COleDataSource& source, const CString& text) {
    const HGLOBAL memory = GlobalAlloc(GHND, text.GetLength() + 1);
    if (!memory)
        return false;
    std::copy_n(text.GetString(), text.GetLength(), static_cast<char*>(GlobalLock(memory)));
    GlobalUnlock(memory);
    source.CacheGlobalData(CF_TEXT, memory);
    return true;
}

}  // namespace

bool CGridListCtrlEx::ReadCellText(int row, int col, CString& text) {
    if (row != -1) {
        text = GetItemText(row, col);
        return true;
    }
    // Titles come through a fixed buffer, so one longer than 255 characters is cut.
    char title[256] = "";
    LVCOLUMN column{};
    column.mask = LVCF_TEXT;
    column.pszText = title;
    column.cchTextMax = sizeof(title);
    GetColumn(col, &column);
    text = title;
    return true;
}

// Empty cells keep their tabs, or the columns would shift where the text is pasted.
bool CGridListCtrlEx::ReadRowText(int row, CString& text) {
    text.Empty();
    const char* separator = "";
    for (const int col : GetColumnOrder()) {
        // The exchange yields an empty text the first time and a tab from then on, so cells "A",
        // "" and "C" become "A\t\tC". Hidden columns add neither text nor tab.
        if (CString cell; IsColumnShown(col) && ReadCellText(row, col, cell))
            text += std::exchange(separator, "\t") + cell;
    }
    return true;
}

bool CGridListCtrlEx::ReadSelectionText(CString& text, bool withHeader) {
    std::vector<int> rows = GetSelectedRows();
    if (rows.empty())
        return false;
    // With a focused column and a single selected row only that cell is read, and no titles are
    // added even when withHeader is set.
    if (rows.size() == 1 && m_focusColumn != -1)
        return ReadCellText(rows[0], m_focusColumn, text);
    if (withHeader)
        rows.insert(rows.begin(), -1);
    text.Empty();
    const char* separator = "";
    for (const int row : rows) {
        if (CString line; ReadRowText(row, line))
            text += std::exchange(separator, "\r\n") + line;
    }
    return true;
}

void CGridListCtrlEx::CopySelectionToClipboard() {
    auto source = std::make_unique<COleDataSource>();
    // SetClipboard passes the data source to OLE, hence the release. If there is no text or no
    // memory, the unique_ptr still deletes it.
    if (CString text; ReadSelectionText(text, true) && CacheText(*source, text))
        source.release()->SetClipboard();
}

LRESULT CGridListCtrlEx::OnCopy(WPARAM, LPARAM) {
    CopySelectionToClipboard();
    return Default();
}

bool CGridListCtrlEx::RegisterRowDropTarget() {
    if (!m_dropTarget)
        m_dropTarget = std::make_unique<COleDropTargetWnd<CGridListCtrlEx>>();
    return m_dropTarget->Register(*this);
}

BOOL CGridListCtrlEx::OnBeginDrag(NMHDR*, LRESULT* result) {
    *result = 0;
    m_clickToEdit.reset();
    // Must be read before the drag: SetDropHighlightRow takes the focus mark off all rows, and a
    // drag that ends without effect gives it back to this row.
    const int focusRow = GetFocusRow();
    SetFocusColumn(-1, true);
    // Its lifetime is what marks the drag as the grid's own. It has to exist until StartRowDrag
    // returns, or OnRowDrop would treat the rows as coming from outside.
    COleDataSourceWnd<CGridListCtrlEx> source(m_dropTarget.get());
    const DROPEFFECT effect = StartRowDrag(source);
    SetDropHighlightRow(-1);
    // Highlighting took the focus away; after a move it belongs to the rows that moved.
    const int row = effect == DROPEFFECT_NONE ? focusRow : GetNextItem(-1, LVNI_SELECTED);
    if (row != -1)
        SetItemState(row, LVIS_FOCUSED, LVIS_FOCUSED);
    return FALSE;
}

DROPEFFECT CGridListCtrlEx::StartRowDrag(COleDataSource& source) {
    CString text;
    if (GetSelectedCount() == 0 || !ReadDragText(text) || !CacheText(source, text))
        return DROPEFFECT_NONE;
    return source.DoDragDrop();
}

// A pointer on the first or the last visible row scrolls, while there are rows beyond.
bool CGridListCtrlEx::ScrollUnderDrag(CPoint point) {
    CRect top;
    if (!GetItemRect(GetTopIndex(), &top, LVIR_BOUNDS))
        return false;
    CRect client;
    GetClientRect(&client);
    // The top visible row gives the row height for both ends. With rows 20 high and a client
    // bottom of 200, a pointer at 181 or lower down scrolls down, while 180 does not.
    const bool up = point.y < top.bottom;
    if (up ? GetTopIndex() == 0
           : point.y <= client.bottom - top.Height() || GetTopIndex() + GetCountPerPage() >= GetItemCount())
        return false;
    // Drag messages can come faster than the list should move, so at most one row is scrolled per
    // pause. During the pause the answer is still true, which keeps the scroll cursor and leaves
    // the highlight alone.
    if (GetTickCount() - m_scrolledAt >= c_scrollPause) {
        m_scrolledAt = GetTickCount();
        Scroll(CSize(0, up ? -top.Height() : top.Height()));
        UpdateWindow();
    }
    return true;
}

DROPEFFECT CGridListCtrlEx::OnRowDragOver(COleDataObject*, DWORD, CPoint point) {
    if (ScrollUnderDrag(point))
        return DROPEFFECT_SCROLL;
    SetDropHighlightRow(CellAt(point).row);
    return DROPEFFECT_MOVE;
}

// After a drag from elsewhere nobody else would take the highlight away.
void CGridListCtrlEx::OnRowDragLeave() {
    SetDropHighlightRow(-1);
}

void CGridListCtrlEx::SetDropHighlightRow(int row) {
    constexpr UINT c_marks = LVIS_DROPHILITED | LVIS_FOCUSED;
    constexpr DWORD c_tracking = LVS_EX_TRACKSELECT | LVS_EX_TWOCLICKACTIVATE;
    // Index -1 addresses all rows, so the marks of the previous row go before another one gets
    // them.
    SetItemState(-1, 0, c_marks);
    SetHotItem(row);
    if (row == -1) {
        SetExtendedStyle(GetExtendedStyle() & ~c_tracking);
        // Going on with -1 would set the marks on every row.
        return;
    }
    if (!HasExtendedStyle(c_tracking))
        SetExtendedStyle(GetExtendedStyle() | c_tracking);
    SetItemState(row, c_marks, c_marks);
}

bool CGridListCtrlEx::OnRowDrop(COleDataObject* data, DROPEFFECT effect, CPoint point) {
    if (m_dropTarget && m_dropTarget->IsStartedHere())
        return OnRowDropFromSelf(data, effect, point);
    // A drop is not followed by a leave, so the highlight is removed here. For the grid's own drag
    // OnBeginDrag does it once the drag is over.
    SetDropHighlightRow(-1);
    return OnRowDropFromOutside(data, effect, point);
}

bool CGridListCtrlEx::OnRowDropFromSelf(COleDataObject*, DROPEFFECT, CPoint point) {
    const int row = CellAt(point).row;
    // After the sort this index holds one of the moved rows, whichever side they came from.
    // Dropping on no row moves them to the end, and there is no index to show or focus.
    if (MoveSelectedRowsTo(row) && row != -1) {
        EnsureVisible(row, FALSE);
        SetItemState(row, LVIS_FOCUSED, LVIS_FOCUSED);
    }
    return true;
}

// Rows that come from above land after the drop row, rows from below before it.
bool CGridListCtrlEx::MoveSelectedRowsTo(int dropRow) {
    const std::vector<int> selected = GetSelectedRows();
    if (IsOwnerData() || selected.empty() || selected == std::vector{dropRow})
        return false;
    // One past the last row puts all unselected rows into the first group, so the selection goes
    // to the end.
    if (dropRow == -1)
        dropRow = GetItemCount();
    const int firstBehind = selected.front() < dropRow ? dropRow + 1 : dropRow;
    const auto groupOf = [&](int row) {
        return std::ranges::binary_search(selected, row) ? 1 : row < firstBehind ? 0 : 2;
    };
    SortRows([&](int a, int b) { return groupOf(a) != groupOf(b) ? groupOf(a) - groupOf(b) : a - b; });
    // The mark is where a Shift selection starts; it would otherwise keep pointing at the old
    // index.
    SetSelectionMark(GetNextItem(-1, LVNI_SELECTED));
    return true;
}
