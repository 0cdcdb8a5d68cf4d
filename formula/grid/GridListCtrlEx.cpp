/*
 * Gives a report list its look and answers what the control asks while it draws, shows tips or
 * runs without stored data. Custom draw goes first to the row trait and then to the cell's trait,
 * which change the draw record and the result the list gets back. Two fonts work together: the
 * list holds the scaled one, which sets the row height, while the unscaled copy is for the text
 * and the header. Style setup waits until the header exists, and OnDestroy drops the traits, the
 * fonts and the drop target while the window handle is still valid.
 */
#include "formula/grid/GridListCtrlEx.h"

#include <climits>

#include "platform/text/Gbk.h"

namespace {

// A tip shows the line breaks in its text only if a maximum width is set; one this large keeps
// long lines from wrapping early.
constexpr int c_tipWidth = 32767;
// Row and column travel in one tool number, so a column index has to stay below this to be read
// back.
constexpr int c_toolsPerRow = 1000;

int RowOf(const NMLVCUSTOMDRAW* draw) {
    return static_cast<int>(draw->nmcd.dwItemSpec);
}

}  // namespace

// The _EX reflections pass a notice on to the parent when the handler returns FALSE. Header
// notices come with control ID 0, while a tip's notice carries the tool number as its ID, so that
// entry spans the whole range.
BEGIN_MESSAGE_MAP(CGridListCtrlEx, CListCtrl)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_KILLFOCUS()
ON_WM_CHAR()
ON_WM_KEYDOWN()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_RBUTTONDOWN()
ON_WM_HSCROLL()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
ON_MESSAGE(WM_SETFONT, OnSetFont)
ON_MESSAGE(WM_COPY, OnCopy)
ON_MESSAGE(LVM_INSERTCOLUMN, OnLvmInsertColumn)
ON_MESSAGE(LVM_DELETECOLUMN, OnLvmDeleteColumn)
ON_MESSAGE(LVM_SETCOLUMNWIDTH, OnLvmSetColumnWidth)
ON_NOTIFY_REFLECT(NM_CUSTOMDRAW, OnCustomDraw)
ON_NOTIFY_REFLECT_EX(NM_CLICK, OnClickNotify)
ON_NOTIFY_REFLECT_EX(NM_DBLCLK, OnDblClickNotify)
ON_NOTIFY_REFLECT_EX(LVN_BEGINLABELEDIT, OnBeginLabelEdit)
ON_NOTIFY_REFLECT_EX(LVN_ENDLABELEDIT, OnEndLabelEdit)
ON_NOTIFY_REFLECT_EX(LVN_GETDISPINFO, OnGetDispInfo)
ON_NOTIFY_REFLECT_EX(LVN_ODFINDITEM, OnOdFindItem)
ON_NOTIFY_REFLECT_EX(LVN_COLUMNCLICK, OnColumnClick)
ON_NOTIFY_REFLECT_EX(LVN_BEGINDRAG, OnBeginDrag)
ON_NOTIFY_REFLECT_EX(LVN_ITEMCHANGED, OnItemChanged)
ON_NOTIFY_EX(HDN_BEGINTRACK, 0, OnHeaderBeginTrack)
ON_NOTIFY_EX(HDN_ENDTRACK, 0, OnHeaderEndTrack)
ON_NOTIFY_EX(HDN_ITEMCHANGING, 0, OnHeaderItemChanging)
ON_NOTIFY_EX(HDN_DIVIDERDBLCLICK, 0, OnHeaderDividerDblClick)
ON_NOTIFY_EX(HDN_BEGINDRAG, 0, OnHeaderBeginDrag)
ON_NOTIFY_EX(HDN_ENDDRAG, 0, OnHeaderEndDrag)
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXT, 0, INT_MAX, OnToolNeedText)
END_MESSAGE_MAP()

// A window that is being created has no header yet: OnCreate does it then.
void CGridListCtrlEx::PreSubclassWindow() {
    CListCtrl::PreSubclassWindow();
    if (::GetWindow(m_hWnd, GW_CHILD))
        ApplyGridStyle();
}

int CGridListCtrlEx::OnCreate(CREATESTRUCT* create) {
    if (CListCtrl::OnCreate(create) == -1)
        return -1;
    ApplyGridStyle();
    return 0;
}

void CGridListCtrlEx::ApplyGridStyle() {
    ModifyStyle(0, LVS_SHOWSELALWAYS | WS_CLIPCHILDREN);
    SetExtendedStyle(GetExtendedStyle() | LVS_EX_FULLROWSELECT | LVS_EX_HEADERDRAGDROP | LVS_EX_GRIDLINES |
                     LVS_EX_SUBITEMIMAGES | LVS_EX_DOUBLEBUFFER);
    EnableToolTips();
    // The list's own tips are switched off, or they would compete with those that EnableToolTips
    // brings through OnToolHitTest.
    if (const auto ownTips = reinterpret_cast<HWND>(SendMessage(LVM_GETTOOLTIPS)))
        ::SendMessage(ownTips, TTM_ACTIVATE, FALSE, 0);
    RegisterRowDropTarget();
}

// Resets what belongs to this window's columns, fonts and focus; the row trait and the row height
// factor are kept. The editor pointer is only cleared, not deleted.
void CGridListCtrlEx::OnDestroy() {
    m_editor = nullptr;
    m_focusColumn = m_sortColumn = -1;
    m_sortAscending = false;
    m_dropTarget.reset();
    m_traits.clear();
    m_baseFont.DeleteObject();
    m_rowFont.DeleteObject();
    CListCtrl::OnDestroy();
}

// Until SetRowHeightFactor has made its copy, the list's own font is returned, which is null if
// none was set.
CFont* CGridListCtrlEx::GetGridFont() {
    return m_baseFont.GetSafeHandle() ? &m_baseFont : GetFont();
}

// A report list takes its row height from its font, so rows grow by giving the list a larger font
// than the text is drawn with. With a font height of -12 and a factor of 1.5 the list gets -18,
// while m_baseFont keeps -12.
void CGridListCtrlEx::SetRowHeightFactor(double factor) {
    // Stored before the font is looked up: with no font yet the method gives up below, and the
    // next WM_SETFONT applies the factor through OnSetFont.
    m_rowHeightFactor = factor;
    // The row font is scaled already: a second factor must not build on the first.
    CFont* unscaled = GetFont() == &m_rowFont ? &m_baseFont : GetFont();
    LOGFONT font{};
    if (!unscaled || !unscaled->GetLogFont(&font))
        return;
    // The description is already copied, so m_baseFont may go even when it was the source.
    m_baseFont.DeleteObject();
    m_baseFont.CreateFontIndirect(&font);
    font.lfHeight = static_cast<LONG>(font.lfHeight * factor);
    font.lfWidth = static_cast<LONG>(font.lfWidth * factor);
    m_rowFont.DeleteObject();
    m_rowFont.CreateFontIndirect(&font);
    // SetFont sends WM_SETFONT, which comes back to OnSetFont; the negative factor stops it from
    // scaling again without end.
    m_rowHeightFactor = -1.0;
    SetFont(&m_rowFont);
    m_rowHeightFactor = factor;
    // The list hands its font on to the header, so the header is set back to the unscaled one
    // afterwards.
    GetHeaderCtrl()->SetFont(&m_baseFont);
    // The list makes room for the header anew.
    CRect client;
    GetClientRect(&client);
    SendMessage(WM_SIZE, 0, MAKELPARAM(client.Width(), client.Height()));
}

LRESULT CGridListCtrlEx::OnSetFont(WPARAM, LPARAM) {
    // Default has to run first, so that GetFont gives the new font. That font then becomes the
    // unscaled one and is scaled at once.
    const LRESULT result = Default();
    if (m_rowHeightFactor >= 0)
        SetRowHeightFactor(m_rowHeightFactor);
    return result;
}

// The row is -1 off the icon, label and state icon. The column is then only what the hit test
// left, so the row has to be checked first.
CGridListCtrlEx::Cell CGridListCtrlEx::CellAt(CPoint point) const {
    LVHITTESTINFO hit{};
    hit.pt = point;
    SendMessage(LVM_SUBITEMHITTEST, 0, reinterpret_cast<LPARAM>(&hit));
    const bool onItem = hit.flags & (LVHT_ONITEMICON | LVHT_ONITEMLABEL | LVHT_ONITEMSTATEICON);
    return {onItem ? hit.iItem : -1, hit.iSubItem};
}

int CGridListCtrlEx::GetCellImage(int row, int col) const {
    LVITEM item{};
    item.mask = LVIF_IMAGE;
    item.iItem = row;
    item.iSubItem = col;
    return GetItem(&item) && item.iImage >= 0 ? item.iImage : -1;
}

bool CGridListCtrlEx::ShowsSubItemImage(int row, int col) const {
    return HasExtendedStyle(LVS_EX_SUBITEMIMAGES) && HasSmallImages() && GetCellImage(row, col) != -1;
}

bool CGridListCtrlEx::GetCellRect(int row, int col, int part, CRect& rect) {
    if (!GetSubItemRect(row, col, part, rect))
        return false;
    if (part == LVIR_ICON)
        return (col == 0 || HasExtendedStyle(LVS_EX_SUBITEMIMAGES)) && GetCellImage(row, col) != -1;
    CRect other;
    if (col != 0) {
        // With a left edge of 100, a width of 80 and a picture 16 wide, the bounds run from 100 to
        // 180 and the label from 116 to 180.
        rect.right = rect.left + GetColumnWidth(col);
        if (part == LVIR_LABEL && ShowsSubItemImage(row, col) && GetSubItemRect(row, col, LVIR_ICON, other))
            rect.left += other.Width();
    } else if (part == LVIR_BOUNDS || (!HasExtendedStyle(LVS_EX_CHECKBOXES) && !HasSmallImages())) {
        // The list gives the whole row as the bounds of its first column.
        GetSubItemRect(row, 0, LVIR_LABEL, other);
        // The label ends where the column ends, so the left edge follows from the width: a right
        // edge of 120 and a width of 90 give 30.
        rect.right = other.right;
        rect.left = rect.right - GetColumnWidth(0);
    }
    return true;
}

std::vector<int> CGridListCtrlEx::GetSelectedRows() const {
    std::vector<int> rows;
    // GetNextItem looks beyond the row it is given, so -1 starts at row 0 and the rows come out in
    // ascending order.
    for (int row = GetNextItem(-1, LVNI_SELECTED); row >= 0; row = GetNextItem(row, LVNI_SELECTED))
        rows.push_back(row);
    return rows;
}

void CGridListCtrlEx::OnCustomDraw(NMHDR* notice, LRESULT* result) {
    auto* draw = reinterpret_cast<NMLVCUSTOMDRAW*>(notice);
    const DWORD stage = draw->nmcd.dwDrawStage;
    *result = stage == CDDS_PREPAINT       ? CDRF_NOTIFYITEMDRAW
              : stage == CDDS_ITEMPREPAINT ? CDRF_NOTIFYSUBITEMDRAW | CDRF_NOTIFYPOSTPAINT
                                           : CDRF_DODEFAULT;
    // A cell stage carries the CDDS_ITEM bit too, so the row trait sees a cell before the cell's
    // trait does. The cell can build on the row's colours, and a row trait that answers
    // CDRF_SKIPDEFAULT keeps the cell's trait out.
    if (stage & CDDS_ITEM)
        PaintRowStage(RowOf(draw), draw, *result);
    if (stage & CDDS_SUBITEM && !(*result & CDRF_SKIPDEFAULT))
        PaintCellStage(RowOf(draw), draw->iSubItem, draw, *result);
}

void CGridListCtrlEx::PaintRowStage(int row, NMLVCUSTOMDRAW* draw, LRESULT& result) {
    if (CGridRowTrait* trait = RowTraitFor(row))
        trait->PaintRow(*this, draw, result);
}

void CGridListCtrlEx::PaintCellStage(int row, int col, NMLVCUSTOMDRAW* draw, LRESULT& result) {
    if (!IsColumnShown(col))
        result = CDRF_SKIPDEFAULT;
    else if (CGridColumnTrait* trait = CellTraitAt(row, col))
        trait->PaintCell(*this, draw, result);
}

bool CGridListCtrlEx::QueryCellColors(NMLVCUSTOMDRAW* draw) {
    return QueryCellColors(RowOf(draw), draw->iSubItem, draw->clrText, draw->clrTextBk);
}

bool CGridListCtrlEx::QueryCellFont(NMLVCUSTOMDRAW* draw, LOGFONT& font) {
    return QueryCellFont(RowOf(draw), draw->iSubItem, font);
}

INT_PTR CGridListCtrlEx::OnToolHitTest(CPoint point, TOOLINFO* info) const {
    const Cell cell = CellAt(point);
    if (cell.row == -1 || !WantsCellTip(point))
        return -1;
    // Row 12, column 3 becomes 12003, and OnToolNeedText gets 12 and 3 back by division and
    // remainder. A number of its own for a cell also makes the tip change when the pointer enters
    // another one.
    const INT_PTR tool = INT_PTR{cell.row} * c_toolsPerRow + cell.col;
    if (info) {
        info->hwnd = m_hWnd;
        info->uId = tool;
        // The text is fetched through TTN_NEEDTEXT when the tip needs it, not on each hit test.
        info->lpszText = LPSTR_TEXTCALLBACK;
        GetClientRect(&info->rect);
    }
    return tool;
}

bool CGridListCtrlEx::GetCellTipText(int row, int col, CString& text) {
    if (row == -1 || col == -1)
        return false;
    text = GetItemText(row, col);
    return true;
}

BOOL CGridListCtrlEx::OnToolNeedText(UINT, NMHDR* notice, LRESULT*) {
    const int tool = static_cast<int>(notice->idFrom);
    CString tip;
    if (!GetCellTipText(tool / c_toolsPerRow, tool % c_toolsPerRow, tip) || tip.IsEmpty())
        return FALSE;
    ::SendMessage(notice->hwndFrom, TTM_SETMAXTIPWIDTH, 0, c_tipWidth);
    auto& record = *reinterpret_cast<NMTTDISPINFO*>(notice);
    text::Copy(record.szText, sizeof(record.szText), tip.Str());
    return TRUE;
}

BOOL CGridListCtrlEx::OnGetDispInfo(NMHDR* notice, LRESULT*) {
    LVITEM& item = reinterpret_cast<NMLVDISPINFO*>(notice)->item;
    if (item.iItem < 0 || item.iItem >= GetItemCount() || !ColumnTraitAt(item.iSubItem))
        return FALSE;
    // An owner-data list stores no check marks, so the state image goes along with the picture of
    // the first column: 2 is checked, 1 is not.
    if (item.iSubItem == 0 && item.mask & LVIF_IMAGE && HasExtendedStyle(LVS_EX_CHECKBOXES)) {
        item.mask |= LVIF_STATE;
        item.stateMask |= LVIS_STATEIMAGEMASK;
        item.state &= ~LVIS_STATEIMAGEMASK;
        item.state |= INDEXTOSTATEIMAGEMASK(IsOwnerDataRowChecked(item.iItem) ? 2 : 1);
    }
    FillOwnerDataItem(item);
    // FALSE even after filling, so the parent also gets the notice and may change the record.
    return FALSE;
}

void CGridListCtrlEx::FillOwnerDataItem(LVITEM& item) {
    if (CString cell; item.mask & LVIF_TEXT && item.cchTextMax > 0 && GetOwnerDataText(item.iItem, item.iSubItem, cell))
        text::Copy(item.pszText, item.cchTextMax, cell.Str());
    if (item.mask & LVIF_IMAGE && !GetOwnerDataImage(item.iItem, item.iSubItem, item.iImage))
        item.iImage = -1;
}

// The list names the first row to look at. Begun a row before, a repeated letter would never leave its row.
BOOL CGridListCtrlEx::OnOdFindItem(NMHDR* notice, LRESULT* result) {
    const auto& find = *reinterpret_cast<NMLVFINDITEM*>(notice);
    // A search by anything but text is left to the parent.
    const bool byText = find.lvfi.flags & LVFI_STRING;
    *result = byText ? FindRowByPrefix(0, find.iStart, find.lvfi.psz) : -1;
    return byText;
}

BOOL CGridListCtrlEx::OnItemChanged(NMHDR* notice, LRESULT* result) {
    *result = 0;
    const auto& change = *reinterpret_cast<NMLISTVIEW*>(notice);
    // Selection and focus changes leave the state image bits equal on both sides and end here.
    if (!IsOwnerData() || !HasExtendedStyle(LVS_EX_CHECKBOXES) || change.iSubItem != 0 ||
        !(change.uChanged & LVIF_STATE) || !((change.uNewState ^ change.uOldState) & LVIS_STATEIMAGEMASK))
        return FALSE;
    // A change from 0x1000 to 0x2000 reports a checked row. Image 0 means no box and reports
    // nothing.
    const UINT box = change.uNewState & LVIS_STATEIMAGEMASK;
    if (box == INDEXTOSTATEIMAGEMASK(1) || box == INDEXTOSTATEIMAGEMASK(2))
        SetOwnerDataRowChecked(change.iItem, box == INDEXTOSTATEIMAGEMASK(2));
    return FALSE;
}

// Stores nothing: the repaint asks IsOwnerDataRowChecked again, so an override has to keep the
// mark itself.
void CGridListCtrlEx::SetOwnerDataRowChecked(int, bool) {
    Invalidate();
    UpdateWindow();
}
