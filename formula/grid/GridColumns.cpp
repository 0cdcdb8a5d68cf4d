/*
 * Keeps one trait for each column, and shows, sizes and sorts the columns by what it says. The
 * traits stand in m_traits by column index, while the order on the screen belongs to the header,
 * so an index and a position must not be mixed. Traits come and go with the list's insert and
 * delete messages, also for a column inserted without one. A hidden column keeps its index and
 * trait and has width 0; the header handlers refuse to widen it.
 */
#include <algorithm>
#include <utility>

#include "formula/grid/GridListCtrlEx.h"

// The grid's columns: their traits, places and widths, and the order of the rows by one of them.

int CGridListCtrlEx::InsertColumnWithTrait(int col, const CString& title, int format, int width, int subItem,
                                           std::unique_ptr<CGridColumnTrait> trait) {
    if (!trait)
        return InsertColumn(col, title, format, width, subItem);
    if (trait->GetColumnState().pinnedHidden) {
        trait->GetColumnState().shown = false;
        width = 0;
    }
    col = std::clamp(col, 0, ColumnTraitCount());
    // Stored before the column exists, so that OnLvmInsertColumn finds as many traits as columns
    // and adds none of its own: with 3 columns there are 4 traits by then, and after the insertion
    // 4 < 4 fails. A failed insertion takes the trait out again.
    StoreColumnTrait(col, std::move(trait));
    const int inserted = InsertColumn(col, title, format, width, subItem);
    if (inserted == -1)
        DropColumnTrait(col);
    else
        ColumnTraitAt(col)->OnColumnInserted(*this, inserted);
    return inserted;
}

int CGridListCtrlEx::InsertHiddenFirstColumn() {
    auto trait = std::make_unique<CGridColumnTrait>();
    trait->GetColumnState().pinnedHidden = true;
    return InsertColumnWithTrait(0, "", LVCFMT_LEFT, -1, -1, std::move(trait));
}

void CGridListCtrlEx::StoreColumnTrait(int col, std::unique_ptr<CGridColumnTrait> trait) {
    m_traits.insert(m_traits.begin() + col, std::move(trait));
}

void CGridListCtrlEx::DropColumnTrait(int col) {
    m_traits.erase(m_traits.begin() + col);
}

CGridColumnTrait* CGridListCtrlEx::ColumnTraitAt(int col) {
    return col >= 0 && col < ColumnTraitCount() ? m_traits[col].get() : nullptr;
}

bool CGridListCtrlEx::Is(int col, bool ColumnState::*flag) {
    CGridColumnTrait* trait = ColumnTraitAt(col);
    return trait && trait->GetColumnState().*flag;
}

LRESULT CGridListCtrlEx::OnLvmInsertColumn(WPARAM, LPARAM) {
    const LRESULT col = Default();
    if (col != -1 && ColumnTraitCount() < GetHeaderCtrl()->GetItemCount())
        StoreColumnTrait(static_cast<int>(col), std::make_unique<CGridColumnTraitText>());
    return col;
}

LRESULT CGridListCtrlEx::OnLvmDeleteColumn(WPARAM col, LPARAM) {
    if (!Default())
        return FALSE;
    DropColumnTrait(static_cast<int>(col));
    // The columns behind the deleted one move down by one index, so a focus kept there would point
    // to another column.
    if (m_focusColumn >= static_cast<int>(col))
        m_focusColumn = -1;
    return TRUE;
}

std::vector<int> CGridListCtrlEx::GetColumnOrder() const {
    std::vector<int> order(GetHeaderCtrl()->GetItemCount());
    GetColumnOrderArray(order.data(), static_cast<int>(order.size()));
    return order;
}

int CGridListCtrlEx::PositionOf(int col) const {
    const std::vector<int> order = GetColumnOrder();
    return static_cast<int>(std::ranges::find(order, col) - order.begin());
}

int CGridListCtrlEx::FirstShownColumn() {
    for (const int col : GetColumnOrder()) {
        if (IsColumnShown(col))
            return col;
    }
    return -1;
}

// Hidden columns gather at the left end, where their dividers are in nobody's way.
bool CGridListCtrlEx::SetColumnShown(int col, bool shown) {
    if (!ColumnTraitAt(col) || (shown ? IsColumnPinnedHidden(col) : IsColumnPinnedShown(col)))
        return false;
    ColumnState& state = StateOf(col);
    if (state.shown == shown)
        return true;
    SetRedraw(FALSE);
    std::vector<int> order = GetColumnOrder();
    if (shown) {
        MoveBackFromHiddenZone(col, order);
    } else {
        MoveToHiddenZone(col, order);
        state.savedWidth = GetColumnWidth(col);
    }
    SetColumnOrderArray(static_cast<int>(order.size()), order.data());
    // Set before the width. Showing needs it because OnLvmSetColumnWidth refuses a hidden column
    // every width but 0, and hiding needs it because OnHeaderItemChanging would raise the 0 to the
    // column's minimum.
    state.shown = shown;
    SetColumnWidth(col, shown ? state.savedWidth : 0);
    if (m_focusColumn == col)
        m_focusColumn = -1;
    SetRedraw(TRUE);
    Invalidate(FALSE);
    return true;
}

// Hiding column 2 in the order 0 1 2 3 gives 2 0 1 3 and saves position 2.
void CGridListCtrlEx::MoveToHiddenZone(int col, std::vector<int>& order) {
    const int position = StateOf(col).savedPosition = PositionOf(col);
    std::rotate(order.begin(), order.begin() + position, order.begin() + position + 1);
}

// The columns that were hidden later stand before it, and their saved positions count it among the hidden.
void CGridListCtrlEx::MoveBackFromHiddenZone(int col, std::vector<int>& order) {
    int& saved = StateOf(col).savedPosition;
    // Without a saved position the column goes by its index, moved on by the hidden columns of
    // higher index that stand on its left.
    const bool known = saved != -1;
    int position = PositionOf(col);
    int shift = 0;
    // Hiding 1 and then 3 in the order 0 1 2 3 leaves 3 1 0 2, with saved positions 1 and 3. When
    // 1 is shown again, 3 belongs to its right but stands on its left, so the shift is 1, the
    // target 2 and the order 3 0 1 2. A column that belongs to its left loses 1 instead, as this
    // one no longer stands before it.
    for (int i = 0; i < position; ++i) {
        int& other = StateOf(order[i]).savedPosition;
        if (!known) {
            shift += order[i] > col;
        } else if (other != -1) {
            other -= other <= saved;
            shift += saved <= other;
        }
    }
    saved = (known ? saved : col) + shift;
    for (; position + 1 < static_cast<int>(order.size()); ++position) {
        const int next = order[position + 1];
        // Hidden columns are passed even beyond the target, so that a shown one doesn't stop among
        // them.
        if (position >= saved && IsColumnShown(next))
            break;
        saved += !known && !IsColumnShown(next) && next > col;
        std::swap(order[position], order[position + 1]);
    }
}

bool CGridListCtrlEx::ScrollColumnIntoView(int col, bool partialOk) {
    CRect head;
    if (col < 0 || !GetHeaderCtrl()->GetItemRect(col, &head))
        return false;
    CRect client;
    GetClientRect(&client);
    // The header's rectangle doesn't include the scroll position. A column at 500 to 600, scrolled
    // by 300 in a window 250 wide, lies at 200 to 300 and needs 50 more. One wider than the window
    // is aligned at its left edge.
    head.OffsetRect(-GetScrollPos(SB_HORZ), 0);
    if (partialOk && head.right > 0 && head.left < client.right)
        return true;
    const int offset =
        head.Width() > client.Width() || head.left < 0 ? head.left : std::max<int>(head.right - client.right, 0);
    return offset == 0 || Scroll(CSize(offset, 0));
}

bool CGridListCtrlEx::AutoFitColumn(int col, bool includeHeader) {
    if (col != -1)
        return SetColumnWidth(col, includeHeader ? LVSCW_AUTOSIZE_USEHEADER : LVSCW_AUTOSIZE);
    for (int each = 0; each < ColumnTraitCount(); ++each)
        AutoFitColumn(each, includeHeader);
    return true;
}

LRESULT CGridListCtrlEx::OnLvmSetColumnWidth(WPARAM index, LPARAM width) {
    const int col = static_cast<int>(index);
    // The autosize values are negative, so their low word isn't 0 and a hidden column refuses them
    // too.
    return CanResizeColumn(col) && (IsColumnShown(col) || LOWORD(width) == 0) ? Default() : FALSE;
}

BOOL CGridListCtrlEx::OnHeaderDividerDblClick(UINT, NMHDR* notice, LRESULT*) {
    TakeFocus();
    AutoFitColumn(reinterpret_cast<NMHEADER*>(notice)->iItem, false);
    return TRUE;
}

BOOL CGridListCtrlEx::OnHeaderBeginTrack(UINT, NMHDR* notice, LRESULT* result) {
    TakeFocus();
    const int col = reinterpret_cast<NMHEADER*>(notice)->iItem;
    const bool refused = !IsColumnShown(col) || !CanResizeColumn(col);
    *result = refused;
    return refused;
}

BOOL CGridListCtrlEx::OnHeaderEndTrack(UINT id, NMHDR* notice, LRESULT* result) {
    return OnHeaderItemChanging(id, notice, result);
}

BOOL CGridListCtrlEx::OnHeaderItemChanging(UINT, NMHDR* notice, LRESULT*) {
    const NMHEADER& change = *reinterpret_cast<NMHEADER*>(notice);
    if (!change.pitem || !(change.pitem->mask & HDI_WIDTH) || !IsColumnShown(change.iItem) ||
        ColumnTraitCount() != GetHeaderCtrl()->GetItemCount())
        return FALSE;
    const ColumnState& state = StateOf(change.iItem);
    // The header takes the width from this record, so changing it here limits the drag: with a
    // minimum of 40, a width of 25 becomes 40.
    int& width = change.pitem->cxy;
    if (state.minWidth != -1 && width < state.minWidth)
        width = state.minWidth;
    else if (state.maxWidth != -1 && width > state.maxWidth)
        width = state.maxWidth;
    return FALSE;
}

BOOL CGridListCtrlEx::OnHeaderBeginDrag(UINT, NMHDR*, LRESULT*) {
    TakeFocus();
    return FALSE;
}

BOOL CGridListCtrlEx::OnHeaderEndDrag(UINT, NMHDR* notice, LRESULT*) {
    HDITEM* item = reinterpret_cast<NMHEADER*>(notice)->pitem;
    if (!item || !(item->mask & HDI_ORDER))
        return FALSE;
    m_focusColumn = m_sortColumn = -1;
    m_sortAscending = false;
    // With two hidden columns at positions 0 and 1, a drop at 0 is moved to 2.
    item->iOrder = std::max(item->iOrder, PositionOf(FirstShownColumn()));
    return FALSE;
}

BOOL CGridListCtrlEx::OnColumnClick(NMHDR* notice, LRESULT*) {
    TakeFocus();
    const int col = reinterpret_cast<NMLISTVIEW*>(notice)->iSubItem;
    if (!Is(col, &ColumnState::sortable))
        return FALSE;
    // The exchange gives the previous sort column: another column starts ascending, the same one
    // turns round.
    m_sortAscending = std::exchange(m_sortColumn, col) != col || !m_sortAscending;
    if (SortRowsByColumn(col, m_sortAscending))
        ShowSortMark(col, m_sortAscending);
    return FALSE;
}

void CGridListCtrlEx::SortRows(const std::function<int(int, int)>& compare) {
    const CWaitCursor wait;
    const PFNLVCOMPARE call = [](LPARAM a, LPARAM b, LPARAM with) {
        return (*reinterpret_cast<const std::function<int(int, int)>*>(with))(static_cast<int>(a), static_cast<int>(b));
    };
    // SortItemsEx hands over row indexes, not item data, and returns when the sorting is done, so
    // the pointer to compare stays valid.
    SortItemsEx(call, reinterpret_cast<DWORD_PTR>(&compare));
}

bool CGridListCtrlEx::SortRowsByColumn(int col, bool ascending) {
    CGridColumnTrait* trait = ColumnTraitAt(col);
    // The list doesn't hold the rows of an owner-data grid and can't sort them; false also keeps
    // the sort mark away.
    if (!trait || IsOwnerData())
        return false;
    const auto read = [this, col](int row, char(&text)[256]) {
        LVITEM item{LVIF_TEXT | LVIF_IMAGE | LVIF_PARAM, row, col, 0, 0, text, sizeof(text), -1, 0, 0};
        GetItem(&item);
        return item;
    };
    SortRows([&](int a, int b) {
        // Both texts are needed at the same time, so each has its own buffer. A longer text is
        // compared by its first 255 bytes.
        char first[256];
        char second[256];
        return trait->CompareItems(read(a, first), read(b, second), ascending);
    });
    return true;
}

void CGridListCtrlEx::ShowSortMark(int col, bool ascending) {
    CHeaderCtrl& header = *GetHeaderCtrl();
    for (int each = 0; each < header.GetItemCount(); ++each) {
        HDITEM item{};
        item.mask = HDI_FORMAT;
        header.GetItem(each, &item);
        item.fmt &= ~(HDF_SORTUP | HDF_SORTDOWN);
        if (each == col)
            item.fmt |= ascending ? HDF_SORTUP : HDF_SORTDOWN;
        header.SetItem(each, &item);
    }
}
