// The window, its properties and what follows their changes.
#include "controls/VirtualGridCtrl.h"

#include <algorithm>

#include "controls/virtualgrid/Common.h"

using namespace vgrid;

IMPLEMENT_DYNCREATE(CVirtualGridCtrl, CWnd)

CVirtualGridCtrl::CVirtualGridCtrl() {
    // CS_DBLCLKS is what makes Windows send WM_LBUTTONDBLCLK to this class; the two redraw styles
    // invalidate the whole client area when its width or height changes.
    RegisterGridClass(c_className, CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW, COLOR_WINDOW);
}

// The editor tells the grid when it loses the focus: it goes while the grid is whole.
CVirtualGridCtrl::~CVirtualGridCtrl() {
    // DestroyWindow sends its messages before it returns, so the flags are cleared first and the
    // handlers that run meanwhile find editing switched off.
    m_editing = m_allowEdit = m_alwaysEdit = false;
    if (m_hWnd)
        DestroyWindow();
}

BOOL CVirtualGridCtrl::Create(const RECT& rect, CWnd* parent, UINT id, DWORD style) {
    return CWnd::Create(c_className, "", style, rect, parent, id);
}

// Gives the grid a font of its own, built from a description of the parent's font, or of the stock
// GUI font when the parent has none. The header and the fixed part get the same object, so m_font
// has to outlive their use of it.
void CVirtualGridCtrl::PreSubclassWindow() {
    CFont* like = GetParent() ? GetParent()->GetFont() : nullptr;
    LOGFONT font{};
    (like ? like : CFont::FromHandle(static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT))))->GetLogFont(&font);
    // The old font goes first because a CFont that still holds a handle can't take a new one.
    m_font.DeleteObject();
    m_font.CreateFontIndirect(&font);
    m_titleTip.SetParentWnd(this);
    ModifyStyle(0, WS_CLIPCHILDREN);
    ModifyStyleEx(0, WS_EX_CLIENTEDGE, SWP_FRAMECHANGED);
    m_fixed.SetFont(&m_font);
    m_header.SetFont(&m_font);
    SetFont(&m_font);
}

// A case that returns ends the message here; one that breaks lets the base class handle it as
// well, after the grid's own work.
LRESULT CVirtualGridCtrl::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    const auto code = static_cast<UINT>(wParam);
    const CPoint point(lParam);
    switch (message) {
        // Claims the erase without doing it, which leaves the background to the painting code and
        // avoids a flash between the two.
        case WM_ERASEBKGND:
            return TRUE;
        case WM_PAINT:
            OnPaint();
            return 0;
        case WM_GETFONT:
            return reinterpret_cast<LRESULT>(m_font.m_hObject);
        case WM_ENABLE:
            RepaintAll();
            break;
        case WM_CREATE:
        case WM_SIZE:
            UpdateScrollBars();
            VertScrollChange();
            break;
        case WM_HSCROLL:
        case WM_VSCROLL:
            OnScroll(message == WM_HSCROLL ? SB_HORZ : SB_VERT, LOWORD(wParam));
            return 0;
        case WM_MOUSEWHEEL:
            // The wheel delta is signed: one notch towards the user arrives as 65416 in the high
            // word, and the cast to short makes it -120. The step is subtracted because turning
            // the wheel away from the user scrolls to smaller positions.
            ScrollTo(SB_VERT, GetScrollPos(SB_VERT) - m_wheel.Step(static_cast<short>(HIWORD(wParam))));
            return TRUE;
        case WM_GETDLGCODE:
            // Keeps a dialog from using the arrow keys to change controls. Characters are claimed
            // only while cells can be edited and rows aren't selected whole, so otherwise they
            // still work as dialog mnemonics.
            return DLGC_WANTARROWS | (m_allowEdit && !m_rowSelect ? DLGC_WANTCHARS : 0);
        case WM_KEYDOWN:
            OnKey(code);
            break;
        case WM_SYSKEYDOWN:
            m_titleTip.Hide();
            if (OnAltKey(code))
                return 0;
            break;
        case WM_CHAR:
            if (OnCharacter(code))
                return 0;
            break;
        case WM_LBUTTONDOWN:
            OnPress(code, point);
            return 0;
        case WM_LBUTTONDBLCLK:
            OnDoubleClick(code, point);
            return 0;
        case WM_LBUTTONUP:
        case WM_CAPTURECHANGED:
            // Both stops learn whether the button was released (false) or the capture was lost
            // (true).
            StopColResize(message != WM_LBUTTONUP);
            StopHeaderClick(message != WM_LBUTTONUP);
            return 0;
        case WM_RBUTTONDOWN:
            if (TakeFocusForClick())
                Notify(VGN_RCLICK);
            return 0;
        case WM_MOUSEMOVE:
            // A running column resize takes the move first, then a pressed header section; title
            // tips get it only when neither is under way.
            if (m_resize)
                StepColResize(point.x, point.y);
            else if (m_headerPress)
                StepHeaderClick(point.x, point.y);
            else if (m_titleTips)
                ShowTitleTip(point);
            break;
        case WM_NCHITTEST:
            // WM_SETCURSOR carries no pointer position, so the last hit-test point is kept here,
            // turned from screen into client coordinates.
            m_hitTest = point;
            ScreenToClient(&m_hitTest);
            break;
        case WM_SETCURSOR:
            // During a resize the sizing cursor stays wherever the pointer goes; at other times it
            // needs the client area and a resize edge.
            if (!m_resize && (LOWORD(lParam) != HTCLIENT || !IsOverResizeEdge()))
                break;
            ::SetCursor(LoadCursor(nullptr, IDC_SIZEWE));
            return TRUE;
        case WM_SETFOCUS:
            InvalidateFocus();
            if (GetRowCount() > 0 && !m_edit)
                ShowCursor();
            break;
        case WM_KILLFOCUS:
            OnFocusLost(reinterpret_cast<HWND>(wParam));
            break;
        case c_editorLeft:
            OnExit();
            return 0;
        case WM_DESTROY:
            m_titleTip.Hide();
            m_editing = false;
            break;
    }
    return CWnd::WindowProc(message, wParam, lParam);
}

// --- Columns ---

int CVirtualGridCtrl::AddColumn(const CString& caption, int width, int alignment) {
    CVGridColumn column;
    column.SetCaption(caption);
    column.SetWidth(width);
    column.SetAlignment(alignment);
    m_columns.Add(column);
    return GetColumnCount() - 1;
}

CVGridColumn* CVirtualGridCtrl::GetColumn(int index) const {
    return index >= 0 && index < GetColumnCount() ? m_columns[index] : nullptr;
}

int CVirtualGridCtrl::GetColumnsWidth(int first, int last) const {
    int width = 0;
    // Both ends count and are clamped: with four columns, -2 to 9 adds up columns 0 to 3. A last
    // column before the first gives 0.
    for (int col = std::max(first, 0); col <= std::min(last, GetColumnCount() - 1); ++col)
        width += m_columns[col]->GetWidth();
    return width;
}

// The search starts behind the fixed columns; -1 means that none of the others is visible.
int CVirtualGridCtrl::GetFirstImageColumn() const {
    for (int col = GetFixedCount(); col < GetColumnCount(); ++col) {
        if (m_columns[col]->GetVisible())
            return col;
    }
    return -1;
}

// --- Changes ---

void CVirtualGridCtrl::ShapeChange() {
    // The common part of fixed, row and column changes. Scroll bars and visible area are brought
    // up to date before the cursor and the editor, and the repaint comes last.
    UpdateScrollBars();
    UpdateVisOriginSize();
    UpdateCursor();
    UpdateEdit(m_editing);
    RepaintAll();
}

void CVirtualGridCtrl::FixedChange() {
    UpdateRows();
    ShapeChange();
    ChangeFixed();
}

void CVirtualGridCtrl::RowsChange() {
    ShapeChange();
    ChangeRows();
}

void CVirtualGridCtrl::ColumnsChange() {
    UpdateFixed();
    UpdateHeader();
    // Cleared only after UpdateHeader, which reads this flag: a header still marked as
    // synchronized is synchronized once more for this change, and later ones go through
    // UpdateSections unless the flag is set again.
    if (!m_header.GetAutoSynchronize())
        m_header.SetSynchronized(false);
    ShapeChange();
    ChangeColumns();
}

void CVirtualGridCtrl::HeaderChange() {
    UpdateScrollBars();
    VertScrollChange();
    RepaintAll();
}

void CVirtualGridCtrl::VertScrollChange() {
    UpdateVisOriginSize();
    UpdateEdit(m_editing);
}

void CVirtualGridCtrl::ImagesChange() {
    InvalidateGrid();
    UpdateRows();
}

void CVirtualGridCtrl::LinesChange() {
    UpdateRows();
    UpdateEdit(m_editing);
    RepaintAll();
}

void CVirtualGridCtrl::UpdateHeader() {
    if (m_header.GetAutoSynchronize() || m_header.GetSynchronized())
        m_header.SynchronizeSections();
    else
        m_header.UpdateSections();
}

void CVirtualGridCtrl::UpdateFonts() {
    m_header.GridFontChanged(&m_font);
    m_fixed.GridFontChanged(&m_font);
}

void CVirtualGridCtrl::UpdateColors() {
    const COLORREF color = CWindowDC(this).GetBkColor();
    m_header.GridColorChanged(color);
    m_fixed.GridColorChanged(color);
}

// --- Properties ---

void CVirtualGridCtrl::SetGridLines(bool on) {
    if (Store(m_gridLines, on))
        LinesChange();
}

void CVirtualGridCtrl::SetGridStyle(UINT style) {
    if (Store(m_gridStyle, style))
        LinesChange();
}

void CVirtualGridCtrl::SetCheckBoxes(bool on) {
    if (Store(m_checkBoxes, on))
        LinesChange();
}

void CVirtualGridCtrl::SetCheckStyle(GridCheckStyle style) {
    // Store runs first, so the style is kept even while check boxes are off; the redraw is skipped
    // then because nothing on screen shows it.
    if (Store(m_checkStyle, style) && m_checkBoxes)
        InvalidateGrid();
}

void CVirtualGridCtrl::SetEndEllipsis(bool on) {
    if (Store(m_endEllipsis, on))
        InvalidateGrid();
}

void CVirtualGridCtrl::SetDoubleBuffered(bool on) {
    if (Store(m_doubleBuffered, on))
        RepaintAll();
}
