// Clipboard, drag and drop.
#include <algorithm>

#include "controls/GridCtrl.h"
#include "controls/small/Common.h"
#include "platform/mfc/Controls.h"
#include "platform/text/Gbk.h"
#include "platform/user/Clipboard.h"

using namespace controls;

namespace {

// What became of a text that is dragged from one grid into another, so that a move empties only what arrived.
struct Delivery {
    // One pasted field: line and index are its place in the dragged text, cell is where it landed
    // in the target grid.
    struct Field {
        int line, index;
        CCellID cell;
    };
    // Set by OnDrop, and still null after a drop outside the grids of this process.
    const CGridCtrl* target = nullptr;
    std::vector<Field> fields;
};
// Points at a local of OnBeginDrag while its drag runs and is null otherwise, so an ordinary paste
// records nothing.
Delivery* g_delivery = nullptr;

size_t g_copiedHash = 0;  // of the text that a grid copied last: its commas are not separators

size_t HashOf(CString text) {
    // Carriage returns are left out so that "a\r\nb" and "a\nb" count as the same text.
    text.Remove('\r');
    return std::hash<CString>()(text);
}

std::vector<std::string> FieldsOf(CString line, bool splitsAtCommas) {
    line.TrimRight('\r');
    if (splitsAtCommas)
        line.Replace(',', '\t');
    std::vector<std::string> fields = text::Split(line, "\t");
    // A separator at the end of a line leaves one empty field behind it, which is dropped; an
    // empty line therefore yields no fields and changes no cells.
    if (fields.back().empty())
        fields.pop_back();
    return fields;
}

}  // namespace

// Returns a source that the caller owns, or null when nothing is selected.
COleDataSource* CGridCtrl::CopyTextFromGrid() {
    const CCellRange box = GetSelectedCellRange();
    if (!IsValid(box))
        return nullptr;
    SendCacheHintToParent(box);
    const std::vector<int> rows = ShownBetween(Rows, box.minRow, box.maxRow),
                           cols = ShownBetween(Cols, box.minCol, box.maxCol);
    CString text;
    for (const int row : rows) {
        for (const int col : cols) {
            // An unselected cell inside the box gives an empty field, which keeps the others in
            // their columns: with only the top left and bottom right of four cells selected, the
            // text is "a\t\r\n\tb".
            text += IsCellSelected(row, col) ? GetItemText(row, col) : CString();
            text += col != cols.back() ? "\t" : row != rows.back() ? "\r\n" : "";
        }
    }
    SendCacheHintToParent({});
    // Lets PasteTextToGrid recognise the text as a grid's own and leave its commas alone.
    g_copiedHash = HashOf(text);
    auto* source = new COleDataSource;
    source->CacheGlobalData(CF_TEXT, TextToGlobal(text));
    return source;
}

BOOL CGridCtrl::PasteTextToGrid(CCellID cell, COleDataObject* data, BOOL select) {
    if (!IsValid(cell) || !IsCellEditable(cell) || !data->IsDataAvailable(CF_TEXT))
        return FALSE;
    const HGLOBAL block = data->GetGlobalData(CF_TEXT);
    const CString pasted = GlobalToText(block);
    // GetGlobalData hands the block over to its caller, so it is freed here once the text has been
    // taken out.
    GlobalFree(block);
    // A copied cell "1,234" comes back as one field, while the same text from elsewhere is split
    // into "1" and "234".
    const bool splitsAtCommas = HashOf(pasted) != g_copiedHash;
    const std::vector<std::string> lines = text::Split(pasted, "\n");
    // Lines and fields are laid over the shown rows and columns from the given cell on; what
    // reaches past the last of them is dropped.
    const std::vector<int> rows = ShownBetween(Rows, cell.row, GetRowCount() - 1),
                           cols = ShownBetween(Cols, cell.col, GetColumnCount() - 1);
    CCellRange reached{cell.row, cell.col, cell.row, cell.col};
    for (int line = 0; line < min(std::ssize(lines), std::ssize(rows)); ++line) {
        const std::vector<std::string> fields = FieldsOf(lines[line], splitsAtCommas);
        for (int index = 0; index < min(std::ssize(fields), std::ssize(cols)); ++index) {
            // Only a change that the cell accepted is recorded, since OnBeginDrag empties the
            // source cells of recorded fields.
            if (ValidateAndModifyCellContents(rows[line], cols[index], CString(fields[index]).Trim()) && g_delivery)
                g_delivery->fields.push_back({line, index, {rows[line], cols[index]}});
            reached.maxRow = rows[line];
            reached.maxCol = max(reached.maxCol, cols[index]);
        }
    }
    m_keptSelection.clear();
    if (select)
        SetSelectedRange(reached, TRUE);
    else
        ResetSelectedRange();
    return TRUE;
}

// Not in hidden rows and columns: they are not copied either.
void CGridCtrl::CutSelectedText() {
    // Walks a copy of the selection, so a change to m_selected during an edit cannot upset the
    // loop. A grid that is not editable gets an empty set.
    for (const CCellID cell : m_isEditable ? CellSet(m_selected) : CellSet()) {
        if (GetRowHeight(cell.row) > 0 && GetColumnWidth(cell.col) > 0)
            ValidateAndModifyCellContents(cell.row, cell.col, "");
    }
}

void CGridCtrl::OnEditCopy() {
    if (COleDataSource* source = CopyTextFromGrid())
        source->SetClipboard();
}

void CGridCtrl::OnEditCut() {
    if (!m_isEditable)
        return;
    OnEditCopy();
    CutSelectedText();
}

void CGridCtrl::OnEditPaste() {
    const CCellRange box = GetSelectedCellRange();
    const CCellID cell = IsValid(box) ? box.GetTopLeft() : IsValid(m_focus) ? m_focus : GetTopleftNonFixedCell();
    // If the cell is being edited in a text box, the clipboard goes into that box and not over the
    // whole cell.
    if (auto* edit = IsItemEditing(cell.row, cell.col) ? dynamic_cast<CEdit*>(GetCell(cell.row, cell.col)->GetEditWnd())
                                                       : nullptr)
        return edit->Paste();
    if (COleDataObject data; m_isEditable && data.AttachClipboard())
        PasteTextToGrid(cell, &data);
}

void CGridCtrl::OnUpdateEdit(CCmdUI* command) {
    switch (command->m_nID) {
        case c_copyId:
            return command->Enable(!m_selected.empty());
        case c_cutId:
            return command->Enable(m_isEditable && !m_selected.empty());
        case c_pasteId:
            // Asks for the format without opening the clipboard, which suits a check that runs at
            // every update of the command.
            return command->Enable(IsValid(m_focus) && IsCellEditable(m_focus) && IsClipboardFormatAvailable(CF_TEXT));
        case c_selectAllId:
            return command->Enable(m_isSelectable);
    }
}

void CGridCtrl::OnBeginDrag() {
    const bool isHeader = m_draggedColumn >= 0;
    // A dragged header carries an empty source, because OnDrop finds the column in
    // m_draggedColumn. Other drags carry the selected text, if dragging is enabled at all.
    const std::unique_ptr<COleDataSource> source(isHeader          ? new COleDataSource
                                                 : m_dragsAndDrops ? CopyTextFromGrid()
                                                                   : nullptr);
    if (!source)
        return;
    const CCellRange box = GetSelectedCellRange();
    // The rows, columns and selection are noted before the drag, because a drop into this same
    // grid resets the selection.
    const std::vector<int> rows = ShownBetween(Rows, box.minRow, box.maxRow),
                           cols = ShownBetween(Cols, box.minCol, box.maxCol);
    const CellSet dragged = m_selected;
    SendMessageToParent(box.minRow, box.minCol, GVN_BEGINDRAG);
    m_isPressed = false;
    m_mouseMode = MOUSE_DRAGGING;
    Delivery delivery;
    g_delivery = &delivery;
    // Returns only when the drag has ended, so delivery outlives each use of g_delivery, which is
    // cleared straight afterwards.
    const DROPEFFECT effect = source->DoDragDrop(DROPEFFECT_COPY | DROPEFFECT_MOVE);
    g_delivery = nullptr;
    m_mouseMode = MOUSE_NOTHING;
    m_draggedColumn = -1;
    if (::GetCapture() == m_hWnd)
        ReleaseCapture();
    if (isHeader || !(effect & DROPEFFECT_MOVE))
        return;
    // No grid took the text, so there is no record of what arrived and the whole selection is
    // emptied.
    if (!delivery.target)
        return CutSelectedText();
    CellSet emptied;
    for (const Delivery::Field& field : delivery.fields) {
        if (field.line < std::ssize(rows) && field.index < std::ssize(cols))
            emptied.emplace(rows[field.line], cols[field.index]);
    }
    for (const Delivery::Field& field : delivery.fields) {
        // In a move within one grid, cells that received text must keep it: rows 2 and 3 moved
        // down by one land in 3 and 4, so only row 2 is emptied.
        if (delivery.target == this)
            emptied.erase(field.cell);
    }
    for (const CCellID cell : emptied) {
        // Unselected cells inside the box travelled as empty fields and must keep their text.
        if (dragged.contains(cell))
            ValidateAndModifyCellContents(cell.row, cell.col, "");
    }
}

bool CGridCtrl::AcceptsDrop(COleDataObject* data, CCellID cell) const {
    if (!IsValid(cell))
        return false;
    // A dragged header may be dropped only on the header rows, to the right of the fixed columns.
    if (m_draggedColumn >= 0)
        return cell.row < m_fixed[Rows] && cell.col >= m_fixed[Cols];
    return m_dragsAndDrops && !IsCellFixed(cell.row, cell.col) &&
           (m_dragsRows || (data->IsDataAvailable(CF_TEXT) && IsCellEditable(cell)));
}

DROPEFFECT CGridCtrl::OnDragOver(COleDataObject* data, DWORD keys, CPoint point) {
    const CCellID cell = GetCellFromPt(point);
    // Takes the highlight off the previous cell before the new one gets it, so at most one cell is
    // marked.
    if (cell != m_dropCell)
        OnDragLeave();
    if (!AcceptsDrop(data, cell))
        return DROPEFFECT_NONE;
    m_dropCell = cell;
    ChangeState(cell, 0, GVIS_DROPHILITED);
    InvalidateCellRect(cell);
    return DropEffectOfKeys(keys);
}

void CGridCtrl::OnDragLeave() {
    ChangeState(m_dropCell, GVIS_DROPHILITED, 0);
    InvalidateCellRect(std::exchange(m_dropCell, {}));
}

BOOL CGridCtrl::OnDrop(COleDataObject* data, DROPEFFECT, CPoint point) {
    OnDragLeave();
    // Registered before the drop is judged. With m_dragsRows the drop succeeds without a paste, so
    // the field list stays empty and the source keeps its cells.
    if (g_delivery)
        g_delivery->target = this;
    const CCellID cell = GetCellFromPt(point);
    if (!AcceptsDrop(data, cell) || cell.col == m_draggedColumn)
        return FALSE;
    if (m_draggedColumn < 0)
        return m_dragsRows || PasteTextToGrid(cell, data, FALSE);
    MoveColumn(std::exchange(m_draggedColumn, -1), cell.col);
    return TRUE;
}

void CGridCtrl::MoveColumn(int from, int place) {
    ForgetPositions();
    // The sorted column is noted by its data index, which survives the reordering, and is then
    // looked up at its new position. Only m_order changes: {0,1,2,3} with from 1 and place 3
    // becomes {0,2,3,1}, so place is the final position.
    const int sorted = GetSortedDataColumn(), moved = m_order[from];
    m_order.erase(m_order.begin() + from);
    m_order.insert(m_order.begin() + place, moved);
    if (sorted >= 0)
        SetSortColumn(static_cast<int>(std::ranges::find(m_order, sorted) - m_order.begin()));
    ResetScrollBars();
}
