/*
 * Writes changing values into grid cells and repaints no more than it must. A number is turned
 * into text, compared with what the cell already shows, stored if it differs, then coloured and
 * repainted as the caller's flags ask; the result code tells how far this went. The rest adapts
 * the base grid: columns can grow with their text, new cells get their class from flags, and a
 * column can be inserted as a copy of another while the sort column follows.
 */
#include "controls/QXGridCtrl.h"

#include <cmath>

#include "config/FindSettings.h"
#include "controls/GridCells.h"
#include "controls/small/Common.h"
#include "helpers/text/ValueFormat.h"

using namespace controls;

static CString NumberText(double value, int reference, int divisor, int decimals, UINT flags) {
    // A divisor of 0 counts as 1, while a negative one makes the value count as zero below.
    const double shown = value / max(divisor, 1);
    const char* percent = flags & VF_PERCENT ? "%" : "";
    const bool isZero = value == 0 || divisor < 0 || !std::isfinite(value);
    // Zero is shown as a dash, or as a blank with VF_ZERO_BLANK, unless VF_ZERO_DECIMALS alone
    // asks for digits. Without decimals, an amount of at most 0.001 is treated like that too.
    if (isZero ? (flags & VF_ZERO_BLANK) || !(flags & VF_ZERO_DECIMALS) : decimals == 0 && std::fabs(shown) <= 0.001)
        return flags & VF_ZERO_BLANK ? " " : " -";
    const int places = decimals > 10 ? 2 : max(decimals, 0);
    // Negative decimals cut off the fraction and give a minimum width filled with zeros: -6 turns
    // 123 into "000123".
    const double number = isZero ? 0 : decimals < 0 ? std::trunc(shown) : RoundToDecimals(shown, places);
    // The undivided value is compared with the reference. A number below zero gets no plus even
    // when it lies above the reference, which avoids "+-5".
    const bool isAbove = !isZero && value > reference && (flags & VF_PLUS_MARK) && number >= 0;
    const bool isBelow = !isZero && value < reference && (flags & VF_MINUS_MARK);
    CString pattern, text;
    pattern.Format("%%0%d.%df%%s", max(-decimals, 1), places);
    // With the minus mark the sign is put in front by hand, so the number itself must lose its
    // own. For value 12345, divisor 100, 2 decimals and reference 0 the text is "+123.45" with the
    // plus mark and " 123.45" without.
    text.Format(pattern.GetString(), isBelow ? std::fabs(number) : number, percent);
    return (isAbove ? '+' : isBelow ? '-' : ' ') + text;
}

IMPLEMENT_DYNAMIC(CQXGridCtrl, CGridCtrl)

BEGIN_MESSAGE_MAP(CQXGridCtrl, CGridCtrl)
ON_WM_MOUSEMOVE()
END_MESSAGE_MAP()

CQXGridCtrl::CQXGridCtrl(int rows, int cols, int fixedRows, int fixedCols)
    : CGridCtrl(rows, cols, fixedRows, fixedCols) {
    EnableTitleTips(FALSE);
    SetTrackFocusCell(FALSE);
}

int CQXGridCtrl::UpdateNumber(int row, int col, double value, LONG reference, LONG divisor, short decimals, int flags,
                              RefreshDispTextProp* look) {
    // Turns the shown text back into the undivided old value and subtracts the new one: " 1.50"
    // with divisor 100 gives 150, and a value of 120 leaves 30, shown as 0.30. Rounding removes
    // the error of the multiplication.
    const double shown = flags & c_difference
                             ? std::round(std::atof(GetItemText(row, col)) * max(divisor, 1)) - std::trunc(value)
                             : value;
    // The upper 16 bits of flags hold the VF_ values. Passing 0 as flags postpones the repaint
    // until the colour is set; unchanged or refused text ends the update here.
    if (const int result = UpdateCellText(
            row, col, NumberText(shown, reference, divisor, decimals, static_cast<UINT>(flags) >> 16), 0))
        return result;
    if ((GetItemState(row, col) & GVIS_COMPARECOLOR) && FindSettings(&IQXInterfaceMng::GetColor)) {
        constexpr int c_rise = 10, c_unchanged = 11, c_fall = 12;
        // A negative reference counts as 0, and differences below 1e-6 count as no change.
        const double change = value - max(reference, 0);
        SetItemFgColour(row, col,
                        change >= 1e-6    ? SchemeColor(c_rise, RGB(255, 0, 0))
                        : change <= -1e-6 ? SchemeColor(c_fall, RGB(0, 0, 255))
                                          : SchemeColor(c_unchanged, RGB(133, 133, 133)));
    }
    return RepaintUpdated(row, col, flags, look);
}

// Returns -2 if the cell already shows this text and -1 if it could not be set; otherwise 0, 1 or
// 2 from RepaintUpdated for no repaint, a plain one or one with the given look.
int CQXGridCtrl::UpdateCellText(int row, int col, const CString& text, int flags, RefreshDispTextProp* look) {
    if (IsValid(row, col) && text == GetItemText(row, col))
        return -2;
    return SetItemText(row, col, text) ? RepaintUpdated(row, col, flags, look) : -1;
}

int CQXGridCtrl::RepaintUpdated(int row, int col, int flags, RefreshDispTextProp* look) {
    if (!(flags & c_repaint))
        return 0;
    const bool hasLook = (flags & c_withLook) && look;
    hasLook ? RedrawUpdateCell(row, col, look) : RedrawCell(row, col);
    return hasLook ? 2 : 1;
}

// A plain stand-in wears the given look.
BOOL CQXGridCtrl::RedrawUpdateCell(int row, int col, COLORREF backColor, COLORREF textColor, CFont* font, CDC* dc) {
    CRect rect;
    if (!m_mayRedraw || !IsCellVisible(row, col) || IsCellFixed(row, col) || !GetCellRect(row, col, &rect))
        return FALSE;
    CGridCell cell;
    // The look goes onto a copy, so the stored cell keeps its own colours and font for later
    // repaints. Clearing the state leaves out marks such as the selection.
    cell = *GetCell(row, col);
    cell.SetState(0);
    if (backColor != CLR_DEFAULT)
        cell.SetBackClr(backColor);
    if (textColor != CLR_DEFAULT)
        cell.SetTextClr(textColor);
    if (LOGFONT record{}; font && font->GetLogFont(&record))
        cell.SetFont(&record);
    CClientDC window(this);
    // This paints outside a paint message, so the drawing is clipped by hand to the area of the
    // cells.
    window.IntersectClipRect(0, 0, ClientExtent(Cols), ClientExtent(Rows));
    cell.Draw(dc ? dc : &window, row, col, rect);
    DrawCellLines(dc ? *dc : window, rect);
    return TRUE;
}

BOOL CQXGridCtrl::SetItemText(int row, int col, const char* text) {
    CGridCellBase* cell = StoredCell(row, col);
    if (!cell)
        return FALSE;
    cell->SetText(text);
    // A hidden column has width 0 and must not be widened, since that would bring it back into
    // view.
    if (!m_hWnd || GetColumnWidth(col) == 0 ||
        !(GetAutoSizeStyle() & (row < GetFixedRowCount() ? GVS_HEADER : GVS_DATA)))
        return TRUE;
    // Columns only grow here; shorter text never narrows them.
    if (const int width = cell->GetTextExtent(cell->GetText()).cx; width > GetColumnWidth(col)) {
        SetColumnWidth(col, width);
        Refresh();
    }
    return TRUE;
}

CGridCellBase* CQXGridCtrl::CreateCell(int row, int col, int flags) {
    // The first matching flag decides the class. It is passed on as the default cell type, so the
    // base call needs no flags.
    SetDefaultCellType(flags & c_checkCell     ? RUNTIME_CLASS(CGridCellCheck)
                       : flags & c_comboCell   ? RUNTIME_CLASS(CGridCellCombo)
                       : flags & c_dateCell    ? RUNTIME_CLASS(CGridCellDateTime)
                       : flags & c_numericCell ? RUNTIME_CLASS(CGridCellNumeric)
                       : flags & c_urlCell     ? RUNTIME_CLASS(CGridURLCell)
                                               : RUNTIME_CLASS(CGridCell));
    return CGridCtrl::CreateCell(row, col, 0);
}

BOOL CQXGridCtrl::DeleteColumn(int col) {
    if (!CGridCtrl::DeleteColumn(col))
        return FALSE;
    // The columns to the right of the deleted one move left by one, and the sort column with them;
    // if it was itself deleted, -1 stands for none.
    if (col <= GetSortColumn())
        SetSortColumn(col == GetSortColumn() ? -1 : GetSortColumn() - 1);
    return TRUE;
}

int CQXGridCtrl::InsertColumn(int source, int col, BOOL refresh) {
    if (col < 0)
        col = GetColumnCount();
    if (GetColumnWidth(source) < 0 || col < GetFixedColumnCount() || col > GetColumnCount())
        return -1;
    ForgetPositions();
    InsertColumnCells(col, GetColumnWidth(source));
    for (int row = 0; !GetVirtualMode() && row < GetRowCount(); ++row) {
        // Inserting at or before the source pushes the source right by one: for source 3 and col
        // 1, the original is now at 4.
        const CGridCellBase* original = GetCell(row, source + (source >= col));
        // The class is set first, and the cell is fetched anew afterwards, so the contents are
        // copied into a cell of the same kind.
        SetCellType(row, col, original->GetRuntimeClass());
        *GetCell(row, col) = *original;
    }
    // The sort mark goes to the copy, which lets MoveColTo delete the original without losing it.
    SetSortColumn(GetSortColumn() == source ? col : GetSortColumn() + (GetSortColumn() >= col));
    if (refresh)
        ResetScrollBars();
    return col;
}

// Quotes are selected by clicks, not by sweeping.
void CQXGridCtrl::OnMouseMove(UINT keys, CPoint point) {
    // Relies on the selecting modes lying between these two values of the enumeration; other moves
    // go on to the base class.
    if (!m_isPressed || GetMouseMode() < MOUSE_SELECT_COL || GetMouseMode() > MOUSE_SELECT_CELLS)
        CGridCtrl::OnMouseMove(keys, point);
}
