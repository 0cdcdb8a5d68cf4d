/*
 * Declares a grid control that stores columns, a row count, a scroll origin and a cursor, but no
 * cell contents. Painting, measuring and editing get what they need through virtual questions
 * about a cell; a derived grid can override these, and otherwise they go to the owner as
 * notifications. The answers come back in one shared record, so each has to be used before the
 * next question. The small cursor setters all end in SetCursor and those of the origin in
 * SetVisOrigin, which makes these two the places where such a change takes effect. Edits follow
 * the same road back: the editor's text is handed to the owner and not kept here.
 */
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "controls/VGridColumns.h"
#include "controls/VGridEdit.h"
#include "controls/VGridHeader.h"
#include "controls/grid/GridHelpers.h"
#include "platform/user/WheelSteps.h"

using CVGTitleTip = CTitleTip;
using CVGMemDC = CMemDC;

// A grid that keeps only the shape of its table and asks its owner for every cell, by WM_NOTIFY with a VG_DISPINFO.
// All rectangles and points are in the client area. It scrolls by pixels sideways and by rows up and down.
//
// Keys beside those that move: the space bar checks a cell that cannot be typed into, Alt+Left and Alt+Right resize
// the column, Alt+Down does what the editor's button does.
class WIDGETRA_API CVirtualGridCtrl : public CWnd {
    DECLARE_DYNCREATE(CVirtualGridCtrl)

public:
    using Cell = CVirtualGridCell;

    CVirtualGridCtrl();
    ~CVirtualGridCtrl() override;
    using CWnd::Create;
    // A style given here replaces the whole default, so a caller that adds one flag has to repeat
    // WS_CHILD, WS_VISIBLE and WS_TABSTOP if it wants them.
    BOOL Create(const RECT& rect, CWnd* parent, UINT id, DWORD style = WS_CHILD | WS_VISIBLE | WS_TABSTOP);

    // --- Shape ---
    int AddColumn(const CString& caption, int width = 64, int alignment = vgrid::AlignLeft);
    void SetColumns(const CVGridColumns& columns) { m_columns = columns; }
    CVGridColumns* GetColumns() { return &m_columns; }
    // The same object as GetColumns gives.
    CVGridColumns* GetGridColumns() { return &m_columns; }
    CVGridColumn* GetColumn(int index) const;  // null: there is none
    int GetColumnCount() const { return m_columns.GetSize(); }
    int GetColumnsWidth(int first, int last) const;
    // Follows the cursor and not m_editCell, so it gives a column even when nothing is being
    // edited.
    CVGridColumn* GetEditColumn() const { return GetColumn(GetCol()); }
    int GetFirstImageColumn() const;
    // An override names a class derived from CVGridColumn. For CRuntimeClass::CreateObject to make
    // one, that class needs DECLARE_DYNCREATE and a default constructor.
    virtual const CRuntimeClass* GetColumnClass() { return RUNTIME_CLASS(CVGridColumn); }

    CVGridRows* GetRows() { return &m_rows; }
    void SetRowCount(int count) { m_rows.SetCount(count); }
    int GetRowCount() const { return m_rows.GetCount(); }
    void SetRowHeight(int height) { m_rows.SetHeight(height); }
    void SetRowsHeight(int height) { m_rows.SetHeight(height); }
    int GetRowHeight() const { return m_rows.GetHeight(); }
    // Both ends count, and all rows share one height: rows 2 to 4 at 20 pixels give 3 * 20 = 60. A
    // range that ends before it starts gives 0 and not a negative height.
    int GetRowsHeight(int first, int last) const { return last < first ? 0 : (last - first + 1) * GetRowHeight(); }

    CVGridFixed* GetFixed() { return &m_fixed; }
    void SetFixedCount(int count) { m_fixed.SetCount(count); }
    int GetFixedCount() const { return m_fixed.GetCount(); }

    CVGridHeader* GetHeader() { return &m_header; }
    CVGridHeaderSections* GetHeaderSections() { return m_header.GetSections(); }
    CVGridHeaderSection* GetHeaderSection(int col, int level) { return GetHeaderSections()->GetSection(col, level); }
    CVGridHeaderSection* GetSectionAt(int x, int y) { return GetHeaderSections()->FindSection(x, y); }
    CVGridHeaderSection* GetResizeSectionAt(int x, int y) { return GetHeaderSections()->FindResizeSection(x, y); }
    int GetHeaderHeight() const { return m_header.GetHeight(); }

    // --- Properties ---
    void SetGridLines(bool on);
    void SetGridStyle(UINT style);
    void SetCheckBoxes(bool on);
    void SetCheckStyle(GridCheckStyle style);
    void SetEndEllipsis(bool on);
    void SetDoubleBuffered(bool on);
    void SetReadOnly(bool on);
    void SetRowSelect(bool on);
    void SetAllowSelect(bool on);
    void SetAlwaysSelected(bool on);
    void SetCursorKeys(UINT keys);
    void SetAllowEdit(bool on);
    void SetAlwaysEdit(bool on);
    // These show with the next repaint.
    void SetImageList(CImageList* images) { m_imageList = images; }
    void SetImageLeftIndent(int pixels) { m_imageLeftIndent = pixels; }
    void SetImageTopIndent(int pixels) { m_imageTopIndent = pixels; }
    void SetImageHighlight(bool on) { m_imageHighlight = on; }
    void SetShowHeader(bool on) { m_showHeader = on; }
    void SetGridLineWidth(int pixels) { m_gridLineWidth = pixels; }
    void SetGridColor(COLORREF color) { m_gridColor = color; }
    void SetShowFocusRect(bool on) { m_showFocusRect = on; }
    void SetHideSelection(bool on) { m_hideSelection = on; }
    void SetTextLeftIndent(int pixels) { m_textLeftIndent = pixels; }
    void SetTextRightIndent(int pixels) { m_textRightIndent = pixels; }
    void SetTextTopIndent(int pixels) { m_textTopIndent = pixels; }
    void SetColumnsSizing(bool on) { m_columnsSizing = on; }
    void SetColumnClick(bool on) { m_columnClick = on; }
    void SetShowCellTips(bool on) { m_showCellTips = on; }
    void SetTitleTips(bool on) { m_titleTips = on; }
    void SetCheckWidth(int pixels) { m_checkWidth = pixels; }
    void SetCheckHeight(int pixels) { m_checkHeight = pixels; }
    void SetCheckLeftIndent(int pixels) { m_checkLeftIndent = pixels; }
    void SetCheckTopIndent(int pixels) { m_checkTopIndent = pixels; }
    void SetCancelOnExit(bool on) { m_cancelOnExit = on; }
    void SetNotifiedWindow(HWND window) { m_notifiedWindow = window; }
    void SetHorzLineStep(int pixels) { m_horzLineStep = pixels; }
    void SetScrollPage(int pixels) { m_scrollPage = pixels; }
    void ClearNotifiedWindow() { m_notifiedWindow = nullptr; }
    // The grid has no such choices, and keeps its own parts.
    void SetFlatScrollBars(bool) {}
    void SetImageIndexDef(int) {}
    void SetSortLeftIndent(int) {}
    void SetSortTopIndent(int) {}
    void SetFixed(CVGridFixed*) {}
    void SetHeader(CVGridHeader*) {}
    void SetRows(CVGridRows*) {}

    CImageList* GetImageList() const { return m_imageList; }
    int GetImageLeftIndent() const { return m_imageLeftIndent; }
    int GetImageTopIndent() const { return m_imageTopIndent; }
    bool GetImageHighlight() const { return m_imageHighlight; }
    Cell GetCellFocused() const { return m_cellFocused; }
    bool GetCellSelected() const { return m_cellSelected; }
    Cell GetVisOrigin() const { return m_visOrigin; }
    int GetVisibleColCount() const { return m_visibleColCount; }
    int GetVisibleRowCount() const { return m_visibleRowCount; }
    bool GetShowHeader() const { return m_showHeader; }
    bool GetGridLines() const { return m_gridLines; }
    int GetGridLineWidth() const { return m_gridLineWidth; }
    UINT GetGridStyle() const { return m_gridStyle; }
    UINT GetCursorKeys() const { return m_cursorKeys; }
    COLORREF GetGridColor() const { return m_gridColor; }
    bool GetEndEllipsis() const { return m_endEllipsis; }
    bool GetShowFocusRect() const { return m_showFocusRect; }
    bool GetHideSelection() const { return m_hideSelection; }
    bool GetRowSelect() const { return m_rowSelect; }
    bool GetAllowSelect() const { return m_allowSelect; }
    bool GetAlwaysSelected() const { return m_alwaysSelected; }
    int GetTextLeftIndent() const { return m_textLeftIndent; }
    int GetTextRightIndent() const { return m_textRightIndent; }
    int GetTextTopIndent() const { return m_textTopIndent; }
    bool GetColumnsSizing() const { return m_columnsSizing; }
    bool GetColumnClick() const { return m_columnClick; }
    bool GetAllowEdit() const { return m_allowEdit; }
    bool GetAlwaysEdit() const { return m_alwaysEdit; }
    bool GetReadOnly() const { return m_readOnly; }
    Cell GetEditCell() const { return m_editCell; }
    bool GetShowCellTips() const { return m_showCellTips; }
    bool GetTitleTips() const { return m_titleTips; }
    bool GetCheckBoxes() const { return m_checkBoxes; }
    GridCheckStyle GetCheckStyle() const { return m_checkStyle; }
    int GetCheckWidth() const { return m_checkWidth; }
    int GetCheckHeight() const { return m_checkHeight; }
    int GetCheckLeftIndent() const { return m_checkLeftIndent; }
    int GetCheckTopIndent() const { return m_checkTopIndent; }
    bool GetDoubleBuffered() const { return m_doubleBuffered; }
    bool GetCancelOnExit() const { return m_cancelOnExit; }
    HWND GetNotifiedWindow() const { return m_notifiedWindow; }
    int GetHorzLineStep() const { return m_horzLineStep; }
    int GetScrollPage() const { return m_scrollPage; }

    // --- What follows a change ---
    void FixedChange();
    void RowsChange();
    void ColumnsChange();
    void HeaderChange();
    void VertScrollChange();
    // Both directions take the same path, so a change made for one also affects the other.
    void HorzScrollChange() { VertScrollChange(); }
    void ImagesChange();
    // Hands the rows the height they already have, so by default any effect comes from SetHeight
    // itself. An override can choose another height here.
    virtual void UpdateRows() { m_rows.SetHeight(GetRowHeight()); }
    virtual void UpdateFixed() { m_fixed.SetCount(GetFixedCount()); }
    virtual void UpdateHeader();
    virtual void UpdateFonts();
    virtual void UpdateColors();

    // --- Questions to the owner, and what it is told ---
    virtual CString GetCellText(Cell cell);
    // An answer of -1 means no image: VGITEM presets it, so an owner that ignores the question
    // gets none.
    virtual int GetCellImage(Cell cell);
    virtual void GetCellTextColors(Cell cell, CDC* dc);
    virtual CPoint GetCellTextIndent(Cell cell);
    virtual CPoint GetCellImageIndent(Cell cell);
    virtual GridCheckKind GetCheckKind(Cell cell);
    virtual int GetCheckState(Cell cell);
    virtual int GetHeaderImage(CVGridHeaderSection* section);
    virtual bool IsCellAcceptCursor(Cell cell);
    virtual bool IsCellReadOnly(Cell cell);
    virtual VGridEditStyle GetEditStyle(Cell cell);
    virtual void GetEditList(Cell cell, CStringArray& list);
    virtual bool EditCanAcceptKey(Cell cell, UINT key);
    // The text goes by reference, so an override can alter it and the caller sees the result.
    virtual void SetEditText(Cell cell, CString& text);
    virtual void HeaderClicking(CVGridHeaderSection* section, bool& allow);
    virtual void HeaderClick(CVGridHeaderSection* section);
    virtual void EditButtonPress(Cell cell);  // tells the parent, whichever window hears of all else
    virtual void EditCanceled(Cell cell) { Notify(VGN_EDITCANCELED, cell); }
    virtual void CheckClick(Cell cell) { Notify(VGN_CHECKCLICK, cell); }
    virtual void CellDBClick(Cell cell, UINT /*flags*/, int /*x*/, int /*y*/) { Notify(VGN_DBLCLICK, cell); }

    // Asks about the cell only when check boxes are on, which saves a notification per cell
    // otherwise. Custom counts as having a check, although the grid draws nothing for it.
    virtual bool IsCellHasCheck(Cell cell) { return m_checkBoxes && GetCheckKind(cell) != GridCheckKind::None; }
    // The list is tested first, so without one no question is asked.
    virtual bool IsCellHasImage(Cell cell) { return m_imageList && GetCellImage(cell) != -1; }
    // Here any negative answer means none, while for a cell only -1 does.
    virtual bool IsHeaderHasImage(CVGridHeaderSection* section) { return m_imageList && GetHeaderImage(section) >= 0; }
    // By default the editor starts with the text that is displayed. Override this where the two
    // differ, for example when the cell shows a formatted number.
    virtual CString GetEditText(Cell cell) { return GetCellText(cell); }
    virtual bool EditCanModify(Cell cell) { return !IsCellReadOnly(cell); }
    // Goes through the virtual EditCanModify, so an override of that one governs undo as well.
    virtual bool EditCanUndo(Cell cell) { return EditCanModify(cell); }
    bool GetChecked(int col, int row);
    CString GetCell(int col, int row) { return GetCellText({col, row}); }
    // Takes the text by value because SetEditText wants a string it may change; the caller's own
    // stays as it was.
    void SetCell(int col, int row, CString text) { SetEditText({col, row}, text); }

    // --- For derived grids ---
    virtual void CellTips(Cell, int& /*allow*/) {}
    virtual void CellClick(Cell, UINT /*flags*/, int /*x*/, int /*y*/) {}
    virtual void Changing(Cell&, bool& /*selected*/) {}
    virtual void Change(Cell, bool& /*selected*/) {}
    virtual void ChangeRows() {}
    virtual void ChangeFixed() {}
    virtual void ChangeColumns() {}
    virtual void ChangeEditing() {}
    virtual void ChangeEditMode() {}
    virtual void ColumnResizing(int /*col*/, int& /*width*/) {}
    virtual void ColumnResize(int /*col*/, int& /*width*/) {}
    virtual void ColumnAutoSize(int /*col*/, int& /*width*/) {}
    virtual void UndoEdit() {}
    virtual void EditChange(Cell) {}
    virtual void EditSelectNext(Cell, CString& /*text*/) {}
    virtual void EditCloseUp(Cell, int /*index*/, bool& /*accept*/) {}
    virtual void GetEditListBounds(Cell, CRect&) {}
    virtual CString GetEditMask(Cell) { return {}; }
    virtual const CRuntimeClass* GetEditClass(Cell) { return RUNTIME_CLASS(CVGridEdit); }
    virtual void GetHeaderColors(CVGridHeaderSection*, CDC*) {}
    virtual void GetSortImage(CVGridHeaderSection*, CBitmap*) {}
    virtual GridSortDirection GetSortDirection(CVGridHeaderSection*) { return GridSortDirection::None; }
    virtual void GetCheckImage(Cell, CBitmap*) {}
    virtual int GetCheckAlignment(Cell) { return 0; }
    virtual CPoint GetCheckIndent(Cell) { return {0, 0}; }
    // The default ignores both the background and m_gridColor; a derived grid that wants lines in
    // another colour has to override this.
    virtual COLORREF GetGridLineColor(COLORREF /*background*/) { return GetSysColor(COLOR_ACTIVEBORDER); }

    // --- Where things lie ---
    virtual CRect GetHeaderRect();
    virtual CRect GetGridRect();
    virtual CRect GetFixedRect();
    virtual CPoint GetClientOrigin() { return {0, 0}; }
    CPoint GetGridOrigin() const;
    int GetGridHeight() { return GetGridRect().Height(); }
    // With no fixed columns the range is 0 to -1, which GetColumnsWidth has to treat as empty,
    // with a width of 0.
    int GetFixedWidth() const { return GetColumnsWidth(0, GetFixedCount() - 1); }
    CRect GetColumnLeftRight(int col);
    CRect GetRowTopBottom(int row);
    CRect GetCellRect(Cell cell);
    CRect GetColumnRect(int col);
    CRect GetColumnsRect(int first, int last);
    CRect GetRowRect(int row);
    CRect GetRowsRect(int first, int last);
    virtual CRect GetCheckRect(Cell cell);
    virtual CRect GetCellImageRect(Cell cell);
    virtual CRect GetEditRect(Cell cell);
    // Follows the virtual GetEditRect, so moving the editor's place in a derived grid moves this
    // one too unless it is overridden as well.
    virtual CRect GetCellHintRect(Cell cell) { return GetEditRect(cell); }
    virtual CRect GetFocusRect();
    virtual CRect GetCellTextBounds(Cell cell);
    virtual CRect GetTextRect(CDC* dc, CRect rect, int leftIndent, int topIndent, int alignment, bool wantReturns,
                              bool wordWrap, const CString& text);
    // A longer text in a row that is scrolled out of view does not count, so the result can change
    // with the scroll position.
    int GetColumnMaxWidth(int col);  // over the rows that are seen
    int GetFontHeight(CFont* font);
    virtual int GetColumnAt(int x, int y);
    virtual int GetRowAt(int x, int y);
    virtual Cell GetCellAt(int x, int y);
    bool IsCellVisible(Cell cell, bool partial);
    bool IsColumnVisible(int col);
    bool IsRowVisible(int row);
    bool IsCellValid(Cell cell, bool checkPosition, bool checkVisible) const;

    // --- Scrolling ---
    virtual void UpdateScrollBars();
    virtual void UpdateScrollPos();
    virtual void UpdateVisOriginSize();
    void SetVisOrigin(Cell cell);
    // Changes one coordinate and passes the present value of the other, so the rows stay where
    // they are.
    void SetLeftCol(int col) { SetVisOrigin({col, GetTopRow()}); }
    void SetTopRow(int row) { SetVisOrigin({GetLeftCol(), row}); }
    int GetLeftCol() const { return m_visOrigin.Col; }
    int GetTopRow() const { return m_visOrigin.Row; }
    void MakeCellVisible(Cell cell, bool partial);

    // --- The cursor ---
    virtual void SetCursor(Cell cell, bool selected, bool makeVisible);
    // Moves the cursor and leaves the selected flag as it is; SetCellSelected does the reverse.
    // Both ask for the cell to be scrolled into view, so code that must not scroll has to call
    // SetCursor itself with makeVisible false.
    void SetCellFocused(Cell cell) { SetCursor(cell, m_cellSelected, true); }
    void SetCellSelected(bool selected) { SetCursor(m_cellFocused, selected, true); }
    void SetCol(int col) { SetCellFocused({col, GetRow()}); }
    void SetRow(int) {}  // rows are reached by SetCellFocused
    int GetCol() const { return m_cellFocused.Col; }
    int GetRow() const { return m_cellFocused.Row; }
    bool IsCellFocused(Cell cell) const;
    // Without row selection, an edit in progress or m_alwaysEdit rules the focus out: m_rowSelect
    // false and m_alwaysEdit true give false. With row selection neither matters. In both cases
    // m_allowSelect has the last word.
    bool IsFocusAllowed() const { return (m_rowSelect || !(m_editing || m_alwaysEdit)) && m_allowSelect; }
    bool IsActiveControl() const;
    virtual Cell GetCursorCell(Cell cell, GridCursorOffset offset);
    virtual void UpdateSelection(Cell& cell, bool& selected);
    virtual void UpdateCursor();
    virtual void UpdateFocus();
    virtual bool AcquireFocus();
    virtual void ShowCursor();
    virtual void HideCursor();

    // --- Editing ---
    void SetEditing(bool on);
    // The flag alone is not enough: m_editing can be set while no editor object exists. Code that
    // goes on to use GetEdit should test this and not the flag.
    bool GetEditing() const { return m_editing && m_edit; }
    void SetEditDropDown(bool on);
    // No drop-down state is kept, so this is false even after SetEditDropDown(true).
    bool GetEditDropDown() const { return false; }
    // The grid keeps ownership. The pointer is null while there is no editor, and must not be held
    // across a call that may replace or destroy it.
    CVGridEdit* GetEdit() const { return m_edit.get(); }
    virtual CVGridEdit* CreateEdit(const CRuntimeClass* type);
    virtual bool EditCanShow(Cell cell);
    virtual void UpdateEdit(bool show);
    virtual void ShowEdit() { UpdateEdit(true); }
    virtual void ShowEditChar(UINT character);
    virtual void HideEdit();
    virtual void UpdateEditText();  // hands the text to the owner
    virtual void UpdateText() { UpdateEditText(); }
    virtual void UpdateEditContents(bool keepText);
    virtual void CancelEdit();
    // Only clears the flag: it neither hides the editor nor hands over its text, for which
    // HideEdit and UpdateEditText exist.
    virtual void ApplyEdit() { m_editing = false; }

    // --- Painting ---
    void InvalidateCell(Cell cell);
    // Goes through InvalidateUnderFocus and not Repaint, because the area may contain part of the
    // focus frame. The frame is drawn by inverting, so repainting just a part of what lies under
    // it would leave the rest the wrong way round.
    void InvalidateColumn(int col) { InvalidateUnderFocus(GetColumnRect(col)); }
    void InvalidateColumns(int first, int last) { InvalidateUnderFocus(GetColumnsRect(first, last)); }
    void InvalidateRow(int row) { InvalidateRows(row, row); }
    void InvalidateRows(int first, int last);
    // Repaints the check's own rectangle only, so the text and the image beside it do not flicker.
    void InvalidateCheck(Cell cell) { Repaint(GetCheckRect(cell)); }
    void InvalidateFixed() { Repaint(GetFixedRect()); }
    void InvalidateHeader() { Repaint(GetHeaderRect()); }
    void InvalidateGrid();
    void InvalidateEdit();
    virtual void InvalidateFocus();
    // Showing and hiding are the same operation, so the second call undoes the first. Calls have
    // to alternate: hiding a frame that is not there would draw one.
    virtual void ShowFocus() { InvertFocus(); }
    virtual void HideFocus() { InvertFocus(); }
    virtual void DrawDragRect(CDC* dc, Cell cell);
    virtual void GetCellColors(Cell cell, CDC* dc);

    virtual void Paint(CDC* dc);
    virtual void PaintHeaders(CDC* dc, bool fixed);
    virtual void PaintHeaderSections(CDC* dc, CVGridHeaderSections* sections, bool fixed);
    virtual void PaintHeader(CDC* dc, CVGridHeaderSection* section, CRect rect);
    virtual void DefaultDrawHeader(CDC* dc, CVGridHeaderSection* section, CRect rect);
    virtual void PaintFreeField(CDC* dc);
    virtual void PaintFixed(CDC* dc);
    virtual void PaintFixedGrid(CDC* dc);
    virtual void PaintCells(CDC* dc);
    virtual void PaintCell(CDC* dc, Cell cell, CRect rect);
    virtual void DefaultDrawCell(CDC* dc, Cell cell, CRect rect);
    virtual void PaintText(CDC* dc, CRect rect, int leftIndent, int topIndent, int alignment, bool wantReturns,
                           bool wordWrap, const CString& text);
    virtual void PaintFocus(CDC* dc);
    virtual void PaintGridLines(CDC* dc);
    virtual void PaintDotGridLines(CDC* dc, const POINT* points, int count);  // two points a line
    virtual void PreparePatternBitmap(CDC* dc, COLORREF color, bool remove);
    virtual void Paint3DFrame(CDC* dc, CRect rect, UINT sides);
    virtual void PaintResizeLine();  // the second time takes it away
    void PaintHorz3DLines(CDC* dc, CRect rect);
    // The default sides are 15 & ~8 = 7, which is left, top and right.
    void PaintVert3DLines(CDC* dc, CRect rect, int count, UINT sides = vgrid::AllSides & ~vgrid::SideBottom);
    void PaintBottom3DMargin(CDC* dc, CRect rect);
    void ShiftGridPoints(int count, POINT* points, int dx, int dy) const;

    // --- The mouse in the header ---
    virtual void StartColResize(CVGridHeaderSection* section, int x, int y);
    void StepColResize(int x, int y);
    void StopColResize(bool abort);
    void StartHeaderClick(CVGridHeaderSection* section, int x, int y);
    void StepHeaderClick(int x, int y);
    void StopHeaderClick(bool abort);
    virtual bool IsHeaderPressed(CVGridHeaderSection* section);  // null: any
    // The point (-1, -1) lies outside the client area and is also the starting value, so it serves
    // as no position.
    virtual void ResetClickPos() { m_hitTest = {-1, -1}; }

protected:
    // MFC calls this both for a window made by Create and for one attached by SubclassWindow, so
    // setup placed here also reaches a grid that comes from a dialog template.
    void PreSubclassWindow() override;
    // The class declares no message map, so this override is where its window messages are taken
    // in. A new message has to be added here, and what is not handled has to go on to CWnd.
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    // A counter and not a flag, so that locks can nest: each increment needs its decrement, also
    // on an early return, or the grid stays unpainted.
    int m_paintLock = 0;  // nothing is painted while it is above 0

private:
    friend class CVGridEdit;
    using Points = std::vector<POINT>;

    // The dragged sections are named by their place: the owner may change the header meanwhile.
    struct Resize {
        // These have no defaults, so whoever starts a drag has to fill them all in.
        int col, sectionCol, level;
        CRect band;
        int grabOffset, lineX;
        int minWidth = 0, maxWidth = CVGridColumn::c_widest;
        // Drawing the line a second time removes it, so this has to match the screen: before the
        // line moves or the drag ends, a line that is drawn must be drawn once more at its old
        // place.
        bool isLineDrawn = false;
    };
    struct HeaderPress {
        // Names the section by column and level for the same reason as in Resize, so it has to be
        // looked up again before use, and the lookup may find nothing.
        int col, level;
        CRect rect;
        bool isPressed = false;
    };

    // The result refers to the grid's one shared record, m_info, and the next Notify overwrites
    // it. Read or copy the answer first; calling another question method, such as GetCellText, in
    // between is enough to lose it.
    VGITEM& Notify(UINT code);
    VGITEM& Notify(UINT code, Cell cell);
    // An owner that does not answer leaves `preset` in place, so the caller passes the indent that
    // is to hold by default.
    CPoint AskIndent(UINT code, Cell cell, CPoint preset);
    // A width of 0 is what hides a column; there is no separate flag for it here.
    bool IsColumnShown(int col) const { return GetColumnsWidth(col, col) > 0; }
    // Both conditions are needed: with a fixed count of 0 there is nothing to raise, whatever the
    // flat setting says.
    bool HasRaisedFixed() const { return GetFixedCount() > 0 && !m_fixed.GetFlat(); }
    // True when at least one of the bits is set, not only when all are: with just HorzLines on,
    // HasStyle(HorzLines | VertLines) is 1 & 3 = 1 and so true.
    bool HasStyle(UINT bits) const { return m_gridStyle & bits; }
    void ShapeChange();
    void LinesChange();

    int CheckRoom(Cell cell);
    int ImageRoom(Cell cell);
    CRect WithoutLines(CRect rect) const;
    CRect ScrolledRect();
    CPoint CellsEnd();
    int RowSlots();

    void OnScroll(int bar, UINT request);
    void ScrollTo(int bar, int position);
    int ColumnDistance(int col);
    int RowDistance(int row);

    // The searches return an optional because the owner can refuse the cursor for any cell, so a
    // whole row or column may offer none. A caller has to test the result before moving there.
    // `step` gives the direction.
    std::optional<Cell> FindInRow(int row, int from, int to, int step);
    std::optional<Cell> FindInColumn(int col, int from, int to, int step);
    std::optional<Cell> FindInRows(Cell after, int step);
    std::optional<Cell> FindFromCorner(Cell corner, Cell limit, int step);
    // Returns a plain cell, unlike the searches above, so a caller cannot learn from the type that
    // nothing suitable was found.
    Cell FindTowardsFocus(Cell cell);
    void MoveCursor(Cell from, GridCursorOffset offset);
    void OnKey(UINT key);
    bool OnAltKey(UINT key);
    bool OnCharacter(UINT character);
    // `to` is the window that receives the focus, null when there is none. It can be the grid's
    // own editor, and then the user has not left the grid.
    void OnFocusLost(HWND to);

    bool TakeFocusForClick();
    void OnPress(UINT flags, CPoint point);
    void OnDoubleClick(UINT flags, CPoint point);
    void OnHeaderPress(CPoint point);
    bool ClickCell(Cell cell, UINT flags, CPoint point);
    void ResizeColumn(int col, int width);
    void FitColumn(int col);
    void ShowTitleTip(CPoint point);
    bool IsOverResizeEdge();

    void ValidateEdit();
    void DoUpdateEdit();
    void OpenEdit();
    void EndEdit();
    void OnExit();

    void Repaint(const CRect& rect);
    void RepaintAll();
    void InvalidateUnderFocus(const CRect& rect);
    void InvertFocus();
    void DrawFocusFrame(CDC* dc, const CRect& rect);
    void DrawResizeLine(CDC& dc);
    void OnPaint();
    void PaintColumns(CDC* dc, int first, int count);
    // `rest` goes by reference: what the check takes from it is no longer there for the image and
    // the text, so it has to be passed on from one step to the next in a fixed order.
    void DrawCheck(CDC* dc, Cell cell, CRect& rest);
    void DrawImage(CDC* dc, Cell cell, CRect& rest);
    void DrawCaption(CDC* dc, CVGridHeaderSection* section, const CRect& area, bool hasImage);
    void DrawFlatEdges(CDC* dc, const CRect& rect, bool withRight);
    void PaintFlatFixedGrid(CDC* dc);
    void PaintRaisedFixedGrid(CDC* dc);

    // These parts get the grid while it is still being constructed, and before the fields below
    // them exist. Their constructors may keep the pointer but must not call back through it. They
    // are built in this order and destroyed in reverse.
    CVGridColumns m_columns{this};
    CVGridHeader m_header{this};
    CVGridRows m_rows{this};
    CVGridFixed m_fixed{this};

    // Not owned: the list has to live for as long as it is set here. Null turns images off for
    // cells and headers alike.
    CImageList* m_imageList = nullptr;
    int m_imageLeftIndent = 2;
    int m_imageTopIndent = 1;
    bool m_imageHighlight = false;
    // Starts at (0, 0), which IsEmpty does not report as empty, even in a grid without rows or
    // columns. Check it with IsCellValid before using it as an index.
    Cell m_cellFocused;
    bool m_cellSelected = false;
    Cell m_visOrigin;
    int m_visibleColCount = 0;
    int m_visibleRowCount = 0;
    bool m_showHeader = true;
    bool m_gridLines = true;
    int m_gridLineWidth = 1;
    UINT m_gridStyle = vgrid::HorzLines | vgrid::VertLines;
    // 0x29 is 0x01 + 0x08 + 0x20: KeyMoves and MouseMoves are on and TabMoves (0x02) is off. The
    // bit 0x20 has no name in vgrid::CursorKeys.
    UINT m_cursorKeys = 0x29;
    COLORREF m_gridColor = GetSysColor(COLOR_WINDOW);
    bool m_endEllipsis = true;
    bool m_showFocusRect = true;
    bool m_hideSelection = false;
    bool m_rowSelect = false;
    bool m_allowSelect = true;
    bool m_alwaysSelected = false;
    int m_textLeftIndent = 6;
    int m_textRightIndent = 6;
    int m_textTopIndent = 2;
    bool m_columnsSizing = true;
    bool m_columnClick = true;
    bool m_allowEdit = false;
    bool m_alwaysEdit = false;
    bool m_readOnly = false;
    // Negative from the start, so IsEmpty is true until a cell is edited; the default of Cell
    // would name the first cell instead.
    Cell m_editCell{-1, -1};
    bool m_showCellTips = false;
    bool m_titleTips = true;
    // Off by default, so an owner is not asked about checks through IsCellHasCheck until
    // SetCheckBoxes(true).
    bool m_checkBoxes = false;
    GridCheckStyle m_checkStyle = GridCheckStyle::Normal;
    int m_checkWidth = 16;
    int m_checkHeight = 16;
    int m_checkLeftIndent = 0;
    int m_checkTopIndent = 0;
    bool m_doubleBuffered = true;
    bool m_cancelOnExit = true;
    HWND m_notifiedWindow = nullptr;
    int m_horzLineStep = 8;
    int m_scrollPage = 100;
    CWheelSteps m_wheel;
    bool m_editing = false;

    // Begins with its NMHDR, as WM_NOTIFY requires, so that the receiver can cast the header's
    // address back to the whole record.
    VG_DISPINFO m_info;
    // A pen keeps the colour it was made with. When the system colours change, these three have to
    // be made anew.
    CPen m_shadowPen{PS_SOLID, 1, GetSysColor(COLOR_BTNSHADOW)};
    CPen m_highlightPen{PS_SOLID, 1, GetSysColor(COLOR_BTNHIGHLIGHT)};
    CPen m_linePen{PS_SOLID, 1, GetSysColor(COLOR_ACTIVEBORDER)};
    CFont m_font;
    CBitmap m_pattern;
    CBrush m_patternBrush;
    CVGTitleTip m_titleTip;
    std::unique_ptr<CVGridEdit> m_edit;
    // Whether a drag or a press is going on is told by these being filled, so they have to be
    // reset on every way out, an aborted one included.
    std::optional<Resize> m_resize;
    std::optional<HeaderPress> m_headerPress;
    CPoint m_hitTest{-1, -1};
    // Handing over the text runs the owner's code, which may move the cursor or the focus and so
    // lead back to the same commit. The flag marks that one is already under way.
    bool m_isCommitting = false;
};
