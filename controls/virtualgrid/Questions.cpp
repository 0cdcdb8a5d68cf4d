// What the grid asks and tells its owner.
#include "controls/virtualgrid/Common.h"

using namespace vgrid;

// Questions travel in one shared record: the caller puts in a default, the owner may overwrite it
// while SendMessage waits, and the returned reference points at the same fields. So the answer has
// to be read or copied before the next question. With no owner the default stands.
VGITEM& CVirtualGridCtrl::Notify(UINT code) {
    m_info.hdr = {m_hWnd, static_cast<UINT_PTR>(GetDlgCtrlID()), code};
    if (const HWND owner = m_notifiedWindow ? m_notifiedWindow : ::GetParent(m_hWnd))
        ::SendMessage(owner, WM_NOTIFY, m_info.hdr.idFrom, reinterpret_cast<LPARAM>(&m_info));
    return m_info.item;
}

VGITEM& CVirtualGridCtrl::Notify(UINT code, Cell cell) {
    m_info.item.col = cell.Col;
    m_info.item.row = cell.Row;
    return Notify(code);
}

CString CVirtualGridCtrl::GetCellText(Cell cell) {
    // The mask names the field that is wanted. The text is emptied first, or a cell that the owner
    // leaves unanswered would get the text of an earlier one.
    m_info.item.mask = WantText;
    m_info.item.text.Empty();
    return Notify(VGN_GETDISPINFO, cell).text;
}

int CVirtualGridCtrl::GetCellImage(Cell cell) {
    m_info.item.mask = WantImage;
    m_info.item.image = -1;
    return Notify(VGN_GETDISPINFO, cell).image;
}

void CVirtualGridCtrl::GetCellTextColors(Cell cell, CDC* dc) {
    m_info.item.mask = WantTextColors;
    // The owner sets the colours in this device context; nothing is read back from the record.
    m_info.item.dc = dc;
    Notify(VGN_GETDISPINFO, cell);
}

CPoint CVirtualGridCtrl::AskIndent(UINT code, Cell cell, CPoint preset) {
    m_info.item.indentX = preset.x;
    m_info.item.indentY = preset.y;
    const VGITEM& answer = Notify(code, cell);
    return {answer.indentX, answer.indentY};
}

CPoint CVirtualGridCtrl::GetCellTextIndent(Cell cell) {
    // Settled before AskIndent fills the record, which a question sent from here would overwrite.
    const bool followsPicture = IsCellHasCheck(cell) || IsCellHasImage(cell);
    return AskIndent(
        VGN_GETTEXTINDENT, cell,
        followsPicture ? CPoint(2, m_textTopIndent + HasRaisedFixed()) : CPoint(m_textLeftIndent, m_textTopIndent));
}

CPoint CVirtualGridCtrl::GetCellImageIndent(Cell cell) {
    return AskIndent(VGN_GETIMAGEINDENT, cell, {m_imageLeftIndent, m_imageTopIndent + HasRaisedFixed()});
}

GridCheckKind CVirtualGridCtrl::GetCheckKind(Cell cell) {
    if (!m_checkBoxes || !GetColumn(cell.Col))
        return GridCheckKind::None;
    m_info.item.checkKind = GetColumn(cell.Col)->GetCheckKind();
    return Notify(VGN_GETCHECKKIND, cell).checkKind;
}

int CVirtualGridCtrl::GetCheckState(Cell cell) {
    m_info.item.checkState = 0;
    return Notify(VGN_GETCHECKSTATE, cell).checkState;
}

bool CVirtualGridCtrl::GetChecked(int col, int row) {
    const int state = GetCheckState({col, row});
    // The state in between counts as checked too.
    return state == BST_CHECKED || state == BST_INDETERMINATE;
}

int CVirtualGridCtrl::GetHeaderImage(CVGridHeaderSection* section) {
    const int count = m_header.GetImageList() ? m_header.GetImageList()->GetImageCount() : 0;
    if (count == 0)
        return -1;
    m_info.item.section = section;
    // Unless the owner says otherwise, a section shows the image with the number of its column. An
    // index past the end of the list means no picture: column 5 with 4 images gives -1.
    m_info.item.image = section->GetColumnIndex();
    if (Notify(VGN_GETHEADERIMAGE).image >= count)
        m_info.item.image = -1;
    return m_info.item.image;
}

// An owner takes the row for an index: it is never asked about one that it does not have.
bool CVirtualGridCtrl::IsCellAcceptCursor(Cell cell) {
    if (!IsColumnShown(cell.Col) || cell.Row < 0 || cell.Row >= GetRowCount())
        return false;
    // Fixed columns and those without a tab stop refuse by default, but the owner has the last
    // word either way.
    m_info.item.allow = cell.Col >= GetFixedCount() && GetColumn(cell.Col)->GetTabStop();
    return Notify(VGN_ACCEPTCURSOR, cell).allow;
}

bool CVirtualGridCtrl::IsCellReadOnly(Cell cell) {
    if (!IsColumnShown(cell.Col))
        return true;
    m_info.item.readOnly = m_readOnly || cell.Col < GetFixedCount() || GetColumn(cell.Col)->GetReadOnly();
    return Notify(VGN_GETREADONLY, cell).readOnly;
}

VGridEditStyle CVirtualGridCtrl::GetEditStyle(Cell cell) {
    if (!GetColumn(cell.Col))
        return VGridEditStyle::Simple;
    m_info.item.editStyle = GetColumn(cell.Col)->GetEditStyle();
    return Notify(VGN_GETEDITSTYLE, cell).editStyle;
}

void CVirtualGridCtrl::GetEditList(Cell cell, CStringArray& list) {
    // The record may still hold the list of an earlier question. The column's own list comes next,
    // and the owner can change it.
    m_info.item.pickList.RemoveAll();
    if (const CVGridColumn* column = GetColumn(cell.Col))
        column->GetPickList(m_info.item.pickList);
    list = Notify(VGN_GETEDITLIST, cell).pickList;
}

// The key has no name here because it is not passed on: the owner judges by the cell alone.
bool CVirtualGridCtrl::EditCanAcceptKey(Cell cell, UINT) {
    m_info.item.acceptKey = IsColumnShown(cell.Col);
    return Notify(VGN_ACCEPTKEY, cell).acceptKey;
}

void CVirtualGridCtrl::SetEditText(Cell cell, CString& text) {
    // The text goes both ways: the owner may correct it, and the caller gets the result.
    m_info.item.text = text;
    text = Notify(VGN_SETDISPINFO, cell).text;
}

// In a record of its own: the grid goes on asking while the parent shows a dialog.
void CVirtualGridCtrl::EditButtonPress(Cell cell) {
    VG_DISPINFO press{{m_hWnd, static_cast<UINT_PTR>(GetDlgCtrlID()), VGN_EDITBUTTON}, {}};
    press.item.col = cell.Col;
    press.item.row = cell.Row;
    ::SendMessage(::GetParent(m_hWnd), WM_NOTIFY, press.hdr.idFrom, reinterpret_cast<LPARAM>(&press));
}

void CVirtualGridCtrl::HeaderClicking(CVGridHeaderSection* section, bool& allow) {
    m_info.item.section = section;
    // By default a section with others under it cannot be clicked, nor can one without a column,
    // for which GetAllowClick gives false.
    m_info.item.allow = m_columnClick && section->GetAllowClick() && !section->IsSectionsStored();
    allow = Notify(VGN_HEADERCLICKING).allow;
}

void CVirtualGridCtrl::HeaderClick(CVGridHeaderSection* section) {
    m_info.item.section = section;
    Notify(VGN_HEADERCLICK);
}

void CVirtualGridCtrl::PaintCell(CDC* dc, Cell cell, CRect rect) {
    GetCellColors(cell, dc);
    // Filled in after GetCellColors, since a question asked there would go through the same
    // record. An owner that draws the cell itself clears defaultDraw.
    m_info.item.dc = dc;
    m_info.item.cellRect = rect;
    m_info.item.defaultDraw = TRUE;
    if (Notify(VGN_DRAWCELL, cell).defaultDraw)
        DefaultDrawCell(dc, cell, rect);
    // Back to the window's colours, so that what is painted next does not inherit those of this
    // cell.
    dc->SetBkColor(GetSysColor(COLOR_WINDOW));
    dc->SetTextColor(GetSysColor(COLOR_WINDOWTEXT));
}
