/*
 * Handles clicks on cells that hold a picture, a text and perhaps a check box. ClickOpensEditor
 * decides at the press of the button whether the click does anything; BeginEditAt then looks where
 * the point lies and opens the editor, turns the picture or spreads the check mark. A turned
 * picture or box is done at once and gives nullptr, as no editor stays open. The new picture
 * reaches the grid as LVN_ENDLABELEDIT, the way an edited text does.
 */
#include "formula/grid/GridColumnTraitImage.h"

#include <algorithm>

#include "formula/grid/GridListCtrlEx.h"

namespace {

bool IsOn(CGridListCtrlEx& grid, int row, int col, int part, CPoint point) {
    CRect rect;
    return grid.GetCellRect(row, col, part, rect) && rect.PtInRect(point);
}

}  // namespace

void CGridColumnTraitImage::AddImage(int image, const CString& text, bool editable) {
    m_images.push_back({image, text, editable});
}

CString CGridColumnTraitImage::TextOfImage(int image) const {
    const auto found = std::ranges::find(m_images, image, &Image::index);
    return found == m_images.end() ? CString() : found->text;
}

bool CGridColumnTraitImage::TakesCheckBoxes(const CGridListCtrlEx& grid, int col) const {
    return m_applyToSelection && col == 0 && grid.HasExtendedStyle(LVS_EX_CHECKBOXES);
}

int CGridColumnTraitImage::CompareItems(const LVITEM& a, const LVITEM& b, bool ascending) {
    if (m_sortByImage && a.iImage != b.iImage)
        return ascending ? a.iImage - b.iImage : b.iImage - a.iImage;
    return CGridColumnTraitText::CompareItems(a, b, ascending);
}

// A picture may lock its cell, but can itself still be clicked.
bool CGridColumnTraitImage::IsCellReadOnly(CGridListCtrlEx& grid, int row, int col, CPoint point) {
    if (!GetColumnState().editable)
        return true;
    if (m_images.empty() || (point != c_byKeyboard && !IsOn(grid, row, col, LVIR_LABEL, point)))
        return false;
    const int shown = grid.GetCellImage(row, col);
    return shown != -1 &&
           std::ranges::any_of(m_images, [shown](const Image& one) { return one.index == shown && !one.editable; });
}

int CGridColumnTraitImage::ClickOpensEditor(CGridListCtrlEx& grid, int row, int col, CPoint point, bool doubleClick) {
    if (row < 0 || col < 0)
        return c_noEdit;
    const bool onIcon = IsOn(grid, row, col, LVIR_ICON, point);
    if (TakesCheckBoxes(grid, col) && !onIcon && !IsOn(grid, row, col, LVIR_LABEL, point))
        return c_editCell;
    // The list must not handle this press, or it would reduce the selection to the clicked row
    // before the picture is applied to all.
    if (m_applyToSelection && m_images.size() > 1 && onIcon)
        return c_editKeepingSelection;
    // The grid asks before it moves the focus, so without single-click editing the first click
    // only focuses the cell and the next one edits it.
    const bool hasFocus = row == grid.GetFocusRow() && col == grid.GetFocusColumn();
    return !doubleClick && (m_singleClickEdit || hasFocus) ? c_editCell : c_noEdit;
}

CWnd* CGridColumnTraitImage::BeginEditAt(CGridListCtrlEx& grid, int row, int col, CPoint point) {
    if (point == c_byKeyboard || IsOn(grid, row, col, LVIR_LABEL, point))
        return BeginEdit(grid, row, col);
    if (IsOn(grid, row, col, LVIR_ICON, point))
        return OnImageClick(grid, row, col);
    return TakesCheckBoxes(grid, col) ? OnCheckBoxClick(grid, row, col) : nullptr;
}

int CGridColumnTraitImage::NextImageOf(CGridListCtrlEx& grid, int row, int col) {
    const size_t at = std::ranges::find(m_images, grid.GetCellImage(row, col), &Image::index) - m_images.begin();
    // With pictures 3, 5 and 8 a cell showing 8 is at 2, and (2 + 1) % 3 leads back to 3. A
    // picture that was not added gives -1.
    return m_images.size() > 1 && at < m_images.size() ? m_images[(at + 1) % m_images.size()].index : -1;
}

CWnd* CGridColumnTraitImage::OnImageClick(CGridListCtrlEx& grid, int row, int col) {
    if (m_images.size() <= 1)
        return m_editOnImageClick ? BeginEdit(grid, row, col) : nullptr;
    const int next = NextImageOf(grid, row, col);
    if (next == -1)
        return nullptr;
    const CString text = TextOfImage(next);
    LVITEM item{};
    item.mask = LVIF_IMAGE;
    item.iItem = row;
    item.iSubItem = col;
    item.iImage = next;
    // The text goes along only when the two pictures have different ones; otherwise the notice
    // carries the picture alone.
    if (text != TextOfImage(grid.GetCellImage(row, col)))
        CGridListCtrlEx::PutText(item, text);
    grid.NotifyOwner(LVN_ENDLABELEDIT, item);
    if (!m_applyToSelection || !grid.IsRowSelected(row))
        return nullptr;
    // The other rows get the clicked row's new picture, not each its own next one.
    for (const int other : grid.GetSelectedRows()) {
        item.iItem = other;
        if (other != row && grid.GetCellImage(other, col) != next)
            grid.NotifyOwner(LVN_ENDLABELEDIT, item);
    }
    return nullptr;
}

CWnd* CGridColumnTraitImage::OnCheckBoxClick(CGridListCtrlEx& grid, int row, int) {
    if (!grid.IsRowSelected(row))
        return nullptr;
    const auto isChecked = [&grid](int one) -> bool {
        return grid.IsOwnerData() ? grid.IsOwnerDataRowChecked(one) : grid.GetCheck(one);
    };
    // The list has handled the click before this runs, so the clicked row's box already has the
    // state that the others take over.
    const bool checked = isChecked(row);
    for (const int other : grid.GetSelectedRows()) {
        if (isChecked(other) == checked)
            continue;
        if (grid.IsOwnerData())
            grid.SetOwnerDataRowChecked(other, checked);
        else
            grid.SetCheck(other, checked);
    }
    return nullptr;
}
