/*
 * Keeps a table of cells and turns mouse, keys, scrolling, sorting, printing and the clipboard
 * into work on it. Rows lie in m_rows in the order shown; columns go through m_order to the
 * storage column that widths and cells are filed under. Setters for one cell end in Set or Modify,
 * getters in Get. In virtual mode Set finds no stored cell and answers FALSE, while GetCell works
 * with shared objects. Code that changes counts, sizes or order has to keep the cached positions
 * and the selection in step.
 */
#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <unordered_set>
#include <vector>

#include "controls/GridCell.h"
#include "controls/grid/GridHelpers.h"
#include "platform/mfc/PrintDialog.h"
#include "platform/user/WheelSteps.h"

// A table of cells with fixed header rows and title columns. In virtual mode it stores no cells and asks its owner.
// Rows and columns are always named by the place where they are shown; a size of 0 hides one.
// What the mouse does at a header, keys do for the line of the focus cell: Alt+Up clicks the header, Alt+Left and
// Alt+Right size the column, Ctrl+Shift with an arrow drags. Ctrl+Tab leaves the grid.
class WIDGETRA_API CGridCtrl : public CWnd {
    // Dynamic creation needs a constructor without arguments, which the defaults of all four
    // parameters below provide.
    DECLARE_DYNCREATE(CGridCtrl)

public:
    using Compare = int (*)(LPARAM cell1, LPARAM cell2, LPARAM param);
    using VirtualCompare = bool (*)(int dataRow1, int dataRow2);
    using DisplayCallback = int (*)(tagGV_DISPINFO* request, LPARAM param);

    static constexpr const char* c_className = "MFCGridCtrl";
    // A VirtualCompare gets two row numbers and nothing else, so it can reach the grid only
    // through this. Being static, it serves one virtual sort at a time.
    static CGridCtrl* m_This;  // the grid that a virtual sort runs on

    explicit CGridCtrl(int rows = 0, int cols = 0, int fixedRows = 0, int fixedCols = 0);
    ~CGridCtrl() override;
    BOOL Create(const RECT& rect, CWnd* parent, UINT id, DWORD style = WS_CHILD | WS_BORDER | WS_TABSTOP | WS_VISIBLE);

    // --- Dimensions (GridModel.cpp) ---
    int GetRowCount() const { return static_cast<int>(m_rows.size()); }
    int GetColumnCount() const { return static_cast<int>(m_order.size()); }
    int GetFixedRowCount() const { return m_fixed[Rows]; }
    int GetFixedColumnCount() const { return m_fixed[Cols]; }
    // The bounds are inclusive: 3 rows and 2 columns give 0, 0, 2, 1. An empty grid ends at -1 and
    // so contains no cell.
    CCellRange GetCellRange() const { return {0, 0, GetRowCount() - 1, GetColumnCount() - 1}; }
    virtual BOOL SetRowCount(int rows);
    virtual BOOL SetColumnCount(int cols);
    virtual BOOL SetFixedRowCount(int rows = 1) { return SetFixedCount(Rows, rows); }
    virtual BOOL SetFixedColumnCount(int cols = 1) { return SetFixedCount(Cols, cols); }
    virtual int InsertRow(const char* heading, int row = -1);
    virtual int InsertColumn(const char* heading, UINT format = DT_CENTER | DT_VCENTER | DT_SINGLELINE, int col = -1);
    virtual BOOL DeleteRow(int row);
    virtual BOOL DeleteColumn(int col);
    virtual BOOL DeleteNonFixedRows();
    virtual BOOL DeleteAllItems();

    // -1 means that there is no such row, which keeps it apart from 0, the height of a hidden one.
    int GetRowHeight(int row) const { return row >= 0 && row < GetRowCount() ? m_rows[row].height : -1; }
    // Goes from the shown column to its storage column first. With m_order {2, 0, 1} the width of
    // shown column 0 is m_widths[2].
    int GetColumnWidth(int col) const { return col >= 0 && col < GetColumnCount() ? m_widths[m_order[col]] : -1; }
    BOOL SetRowHeight(int row, int height);
    BOOL SetColumnWidth(int col, int width);
    int GetFixedRowHeight() const { return FixedExtent(Rows); }
    int GetFixedColumnWidth() const { return FixedExtent(Cols); }
    // The sum over all rows, fixed ones included, and not only over those in view.
    int GetVirtualHeight() const { return Extent(Rows, 0, GetRowCount()); }
    int GetVirtualWidth() const { return Extent(Cols, 0, GetColumnCount()); }
    int GetLayer(int** layout) const;  // order and widths of the columns, in an array from new[]; answers its length
    // No length comes with the array, so it has to fit the present number of columns.
    void SetLayer(const int* layout);
    void Reorder(int, int) {}

    // --- Cells (GridItems.cpp). In virtual mode all of a kind are one object, good until the next is asked for. ---
    CGridCellBase* GetCell(int row, int col) const;
    CGridCellBase* GetDefaultCell(BOOL fixedRow, BOOL fixedCol) const {
        // Two bits make the index: 2 for a header row, 1 for a title column. A corner is both and
        // gets 3; a plain cell gets 0.
        return &m_defaults[(fixedRow ? 2 : 0) + (fixedCol ? 1 : 0)];
    }
    BOOL SetCellType(int row, int col, const CRuntimeClass* type);
    BOOL SetDefaultCellType(const CRuntimeClass* type);

    BOOL GetItem(_GV_ITEM* item) const;
    BOOL SetItem(const _GV_ITEM* item);
    // Marks cell and grid as modified when a cell took the text. A virtual grid stores no cell, so
    // this version answers FALSE there.
    virtual BOOL SetItemText(int row, int col, const char* text) {
        return Modify(row, col, &CGridCellBase::SetText, text);
    }
    template <class... Values>
    BOOL SetItemTextFmt(int row, int col, const char* pattern, const Values&... values) {
        CString text;
        text.Format(pattern, values...);
        // Goes through the virtual SetItemText, so an override sees formatted texts as well.
        return SetItemText(row, col, text);
    }
    template <class... Values>
    BOOL SetItemTextFmtID(int row, int col, UINT patternId, const Values&... values) {
        CString pattern;
        // If the string is missing from the resources, the answer is FALSE and the cell stays
        // untouched.
        return pattern.LoadString(patternId) && SetItemTextFmt(row, col, pattern, values...);
    }
    BOOL SetItemData(int row, int col, LPARAM data) { return Modify(row, col, &CGridCellBase::SetData, data); }
    BOOL SetItemImage(int row, int col, int image) { return Modify(row, col, &CGridCellBase::SetImage, image); }
    BOOL SetItemState(int row, int col, UINT state);  // the whole word
    // Format, colours and font go through Set and not Modify: a new look does not count as a
    // modification, whereas text, data and image do.
    BOOL SetItemFormat(int row, int col, UINT format) { return Set(row, col, &CGridCellBase::SetFormat, format); }
    BOOL SetItemBkColour(int row, int col, COLORREF color = CLR_DEFAULT) {
        return Set(row, col, &CGridCellBase::SetBackClr, color);
    }
    BOOL SetItemFgColour(int row, int col, COLORREF color = CLR_DEFAULT) {
        return Set(row, col, &CGridCellBase::SetTextClr, color);
    }
    BOOL SetItemFont(int row, int col, const LOGFONT* font) { return Set(row, col, &CGridCellBase::SetFont, font); }
    // For a missing cell Get yields a null pointer, which CString turns into an empty text.
    CString GetItemText(int row, int col) const { return Get(row, col, &CGridCellBase::GetText); }
    LPARAM GetItemData(int row, int col) const { return Get(row, col, &CGridCellBase::GetData); }
    int GetItemImage(int row, int col) const { return Get(row, col, &CGridCellBase::GetImage, -1); }
    UINT GetItemState(int row, int col) const { return Get(row, col, &CGridCellBase::GetState); }
    UINT GetItemFormat(int row, int col) const { return Get(row, col, &CGridCellBase::GetFormat); }
    // The cell's own setting, so CLR_DEFAULT may come back instead of the colour that is seen. The
    // same holds for the text colour below.
    COLORREF GetItemBkColour(int row, int col) const { return Get(row, col, &CGridCellBase::GetBackClr); }
    COLORREF GetItemFgColour(int row, int col) const { return Get(row, col, &CGridCellBase::GetTextClr); }
    // A missing cell is answered with the font of the default cell for that place, so callers need
    // not expect null on that account.
    const LOGFONT* GetItemFont(int row, int col) const {
        return Get(row, col, &CGridCellBase::GetFont, DefaultCellAt(row, col)->GetFont());
    }
    CSize GetTextExtent(int row, int col, const char* text) const;
    CSize GetCellTextExtent(int row, int col) const { return GetTextExtent(row, col, GetItemText(row, col)); }
    // The cell's rectangle is written to `rect` first, and the cell then works on that same RECT.
    BOOL GetTextRect(int row, int col, RECT* rect) const {
        return GetCellRect(row, col, rect) && GetCell(row, col)->GetTextRect(rect);
    }
    BOOL GetTextRect(CCellID cell, RECT* rect) const { return GetTextRect(cell.row, cell.col, rect); }
    void SetModified(BOOL modified = TRUE, int row = -1, int col = -1);
    // A negative row or column asks about the whole grid; otherwise the bit of that one cell
    // decides.
    BOOL GetModified(int row = -1, int col = -1) const {
        return row < 0 || col < 0 ? m_isModified : (GetItemState(row, col) & GVIS_MODIFIED) != 0;
    }

    BOOL IsValid(int row, int col) const { return GetCellRange().InRange(row, col); }
    BOOL IsValid(CCellID cell) const { return IsValid(cell.row, cell.col); }
    BOOL IsValid(const CCellRange& range) const;
    // Validity is not tested here: a missing cell reads as state 0, which has no read-only bit.
    // Check the place with IsValid first.
    BOOL IsCellEditable(int row, int col) const { return m_isEditable && !(GetItemState(row, col) & GVIS_READONLY); }
    BOOL IsCellEditable(CCellID cell) const { return IsCellEditable(cell.row, cell.col); }
    // A negative index counts as fixed even without fixed lines, since -1 < 0.
    BOOL IsCellFixed(int row, int col) const { return row < m_fixed[Rows] || col < m_fixed[Cols]; }
    BOOL IsItemEditing(int row, int col) const {
        // The place is compared first, because in virtual mode one cell object stands for many
        // places and cannot tell which of them is meant.
        return CCellID(row, col) == m_edited && Get(row, col, &CGridCellBase::IsEditing);
    }

    void SetVirtualMode(BOOL on);  // empties the grid
    BOOL GetVirtualMode() const { return m_isVirtual; }
    void SetCallbackFunc(DisplayCallback callback, LPARAM param) { m_callback = callback, m_callbackParam = param; }
    DisplayCallback GetCallbackFunc() const { return m_callback; }
    // Who keeps the data of an editable virtual grid overrides this and SetItemText.
    virtual void StoreVirtualCheck(int /*row*/, int /*col*/, bool /*checked*/) {}
    // Leads from a shown place to the owner's numbers. If m_rows[1].dataRow is 7 and m_order[0] is
    // 2, the cell (1, 0) becomes (7, 2). An invalid place gives an empty CCellID.
    CCellID GetDataCell(int row, int col) const {
        return IsValid(row, col) ? CCellID(m_rows[row].dataRow, m_order[col]) : CCellID();
    }

    // --- Settings ---
#define GRID_SETTING(Type, setter, getter, member) \
    void setter(Type value) {                      \
        member = value;                            \
    }                                              \
    Type getter() const {                          \
        return member;                             \
    }
    GRID_SETTING(BOOL, SetEditable, IsEditable, m_isEditable)
    GRID_SETTING(BOOL, SetSingleColSelection, GetSingleColSelection, m_selectsSingleCol)
    GRID_SETTING(BOOL, SetFixedRowSelection, GetFixedRowSelection, m_titlesSelect)
    GRID_SETTING(BOOL, SetFixedColumnSelection, GetFixedColumnSelection, m_headersSelect)
    GRID_SETTING(BOOL, SetHeaderSort, GetHeaderSort, m_headersSort)
    GRID_SETTING(BOOL, SetSortAscending, GetSortAscending, m_isAscending)
    GRID_SETTING(BOOL, SetRowResize, GetRowResize, m_resizes[Rows])
    GRID_SETTING(BOOL, SetColumnResize, GetColumnResize, m_resizes[Cols])
    GRID_SETTING(BOOL, EnableRowHide, GetRowHide, m_hides[Rows])
    GRID_SETTING(BOOL, EnableColumnHide, GetColumnHide, m_hides[Cols])
    GRID_SETTING(BOOL, EnableHiddenRowUnhide, GetHiddenRowUnhide, m_unhides[Rows])
    GRID_SETTING(BOOL, EnableHiddenColUnhide, GetHiddenColUnhide, m_unhides[Cols])
    GRID_SETTING(BOOL, SetHandleTabKey, GetHandleTabKey, m_handlesTab)
    GRID_SETTING(BOOL, SetDoubleBuffering, GetDoubleBuffering, m_isBuffered)
    GRID_SETTING(BOOL, EnableTitleTips, GetTitleTips, m_hasTitleTips)
    GRID_SETTING(COLORREF, SetTitleTipBackClr, GetTitleTipBackClr, m_tipBackColor)
    GRID_SETTING(COLORREF, SetTitleTipTextClr, GetTitleTipTextClr, m_tipTextColor)
    GRID_SETTING(BOOL, SetTrackFocusCell, GetTrackFocusCell, m_tracksFocus)
    GRID_SETTING(BOOL, SetFrameFocusCell, GetFrameFocusCell, m_framesFocus)
    GRID_SETTING(BOOL, SetAlwaysShowSelection, GetAlwaysShowSelection, m_keepsSelection)
    GRID_SETTING(int, SetAutoSizeStyle, GetAutoSizeStyle, m_autoSizeStyle)
    GRID_SETTING(BOOL, EnableDragAndDrop, GetDragAndDrop, m_dragsAndDrops)
    GRID_SETTING(BOOL, EnableWysiwygPrinting, GetWysiwygPrinting, m_printsAsShown)
    GRID_SETTING(BOOL, SetShadedPrintOut, GetShadedPrintOut, m_printsShaded)
    GRID_SETTING(COLORREF, SetGridBkColor, GetGridBkColor, m_backColor)
    GRID_SETTING(COLORREF, SetBkColor, GetBkColor, m_backColor)
    GRID_SETTING(COLORREF, SetGridLineColor, GetGridLineColor, m_lineColor)
    GRID_SETTING(COLORREF, SetGridColor, GetGridColor, m_lineColor)
    GRID_SETTING(CImageList*, SetImageList, GetImageList, m_images)
#undef GRID_SETTING
    void EnableSelection(BOOL on = TRUE);
    BOOL IsSelectable() const {
        return m_isSelectable;
    }
    void SetListMode(BOOL on = TRUE);
    BOOL GetListMode() const {
        return m_isListMode;
    }
    void SetSingleRowSelection(BOOL on = TRUE) {
        m_selectsSingleRow = on;
    }
    BOOL GetSingleRowSelection() const {
        // Needs list mode as well: without it the answer is FALSE, though the setting is kept and
        // counts once list mode is on.
        return m_selectsSingleRow && m_isListMode;
    }
    void ForceQuitFocusOnTab(bool on = true) {
        m_tabLeaves = on;
    }
    void EnableDragRowMode(bool on = true) {
        // Dragging rows needs drag and drop, so it is switched on along with it. Switching row
        // dragging off leaves drag and drop as it is, since |= with false changes nothing.
        m_dragsRows = on, m_dragsAndDrops |= on;
    }
    void AllowReorderColumn(bool on = true) {
        m_reordersColumns = on;
    }
    void AllowSelectRowInFixedCol(bool on = true) {
        m_selectsTitles = on;
    }
    void SetGridLines(int lines = GVL_BOTH) {
        // Repaints at once, whereas the settings made by the macro above only store their value.
        m_lines = lines, Refresh();
    }
    int GetGridLines() const {
        return m_lines;
    }
    void SetTextColor(COLORREF color) {
        // Index 0 is the default for plain cells, so this reaches those without a colour of their
        // own.
        m_defaults[0].SetTextClr(color);
    }
    COLORREF GetTextColor() const {
        return m_defaults[0].GetTextClr();
    }
    void SetTextBkColor(COLORREF color) {
        m_defaults[0].SetBackClr(color);
    }
    COLORREF GetTextBkColor() const {
        return m_defaults[0].GetBackClr();
    }
    void SetFixedTextColor(COLORREF color) {
        // Starts at index 1 and so sets titles, headers and corner but not the plain cells. The
        // getter below reads the header's default alone.
        SetDefaults(1, &CGridDefaultCell::SetTextClr, color);
    }
    COLORREF GetFixedTextColor() const {
        return GetDefaultCell(TRUE, FALSE)->GetTextClr();
    }
    void SetFixedBkColor(COLORREF color) {
        SetDefaults(1, &CGridDefaultCell::SetBackClr, color);
    }
    COLORREF GetFixedBkColor() const {
        return GetDefaultCell(TRUE, FALSE)->GetBackClr();
    }
    void SetDefCellHeight(int height) {
        // Starts at index 0: all four defaults get the height, though the getter reads only the
        // plain one.
        SetDefaults(0, &CGridDefaultCell::SetHeight, height);
    }
    int GetDefCellHeight() const {
        return m_defaults[0].GetHeight();
    }
    void SetDefCellWidth(int width) {
        SetDefaults(0, &CGridDefaultCell::SetWidth, width);
    }
    int GetDefCellWidth() const {
        return m_defaults[0].GetWidth();
    }
    void SetDefCellMargin(int margin) {
        SetDefaults(0, &CGridDefaultCell::SetMargin, margin);
    }
    int GetDefCellMargin() const {
        return static_cast<int>(m_defaults[0].GetMargin());
    }

    // --- Places, scrolling and sizing (GridLayout.cpp), painting (GridPaint.cpp) ---
    virtual void GetClientRect(RECT* rect) const {
        // The class name is needed; an unqualified call would come back to this method without
        // end.
        CWnd::GetClientRect(rect);
    }  // the room for the cells
    BOOL GetCellOrigin(int row, int col, POINT* origin) const;
    BOOL GetCellOrigin(CCellID cell, POINT* origin) const {
        return GetCellOrigin(cell.row, cell.col, origin);
    }
    BOOL GetCellRect(int row, int col, RECT* rect) const {
        // One cell is a range whose first and last corner are the same, since ranges include both
        // ends.
        return GetCellRangeRect({row, col, row, col}, rect);
    }
    BOOL GetCellRect(CCellID cell, RECT* rect) const {
        return GetCellRect(cell.row, cell.col, rect);
    }
    CCellID GetCellFromPt(CPoint point, BOOL allowFixed = TRUE) const {
        // Row and column are looked up independently, so one may be found without the other; test
        // the result with IsValid.
        return {LineAt(Rows, point.y, allowFixed), LineAt(Cols, point.x, allowFixed)};
    }
    BOOL IsCellVisible(int row, int col) const;
    BOOL IsCellVisible(CCellID cell) const {
        return IsCellVisible(cell.row, cell.col);
    }
    void EnsureVisible(int row, int col);
    void EnsureVisible(CCellID cell) {
        EnsureVisible(cell.row, cell.col);
    }
    void AutoSize(UINT style = GVS_DEFAULT);
    BOOL AutoSizeColumn(int col, UINT style = GVS_DEFAULT, BOOL resetBars = TRUE);
    void AutoSizeColumns(UINT style = GVS_DEFAULT);
    BOOL AutoSizeRow(int row, BOOL resetBars = TRUE);
    void AutoSizeRows();
    void ExpandColumnsToFit(BOOL expandFixed = TRUE) {
        Expand(Cols, expandFixed);
    }
    void ExpandRowsToFit(BOOL expandFixed = TRUE) {
        Expand(Rows, expandFixed);
    }
    void ExpandToFit(BOOL expandFixed = TRUE);
    void ExpandLastColumn();
    void AutoFill();
    void SetRedraw(BOOL allow, BOOL resetBars = FALSE);
    void Refresh();
    BOOL RedrawCell(int row, int col, CDC* dc = nullptr);
    BOOL RedrawCell(CCellID cell, CDC* dc = nullptr) {
        return RedrawCell(cell.row, cell.col, dc);
    }
    BOOL RedrawRow(int row) {
        // The last column is the count less one, because the range includes its end.
        return RedrawRange({row, 0, row, GetColumnCount() - 1});
    }
    BOOL RedrawColumn(int col) {
        return RedrawRange({0, col, GetRowCount() - 1, col});
    }

    // --- Selection and editing (GridSelection.cpp) ---
    void SetSelectedRange(CCellRange range, BOOL repaintNow = FALSE, BOOL select = TRUE);
    void SetSelectedRange(int minRow, int minCol, int maxRow, int maxCol, BOOL repaintNow = FALSE, BOOL select = TRUE) {
        SetSelectedRange({minRow, minCol, maxRow, maxCol}, repaintNow, select);
    }
    CCellRange GetSelectedCellRange() const;
    int GetSelectedCount() const {
        return static_cast<int>(m_selected.size());
    }
    BOOL IsCellSelected(int row, int col) const {
        // While selection is off no cell counts as selected, whatever the set still holds.
        return m_isSelectable && m_selected.contains({row, col});
    }
    BOOL IsCellSelected(CCellID cell) const {
        return IsCellSelected(cell.row, cell.col);
    }
    CCellID GetFocusCell() const {
        return m_focus;
    }
    CCellID SetFocusCell(CCellID cell);  // answers the one before
    CCellID SetFocusCell(int row, int col) {
        return SetFocusCell(CCellID(row, col));
    }
    CCellID GetNextItem(CCellID start, int flags) const;
    void ClearCells(const CCellRange& range);
    virtual void OnEditSelectAll();

    // --- Sorting and text files (GridSort.cpp) ---
    virtual void SetSortColumn(int col);
    int GetSortColumn() const {
        return m_sortColumn;
    }
    void SetCompareFunction(Compare compare) {
        m_compare = compare;
    }
    void SetVirtualCompare(VirtualCompare compare) {
        m_virtualCompare = compare;
    }
    int GetSortedDataColumn() const {
        // Row 0 only serves to make a valid place. Without a sort column, or without rows, the
        // answer is the column of an empty CCellID.
        return GetDataCell(0, m_sortColumn).col;
    }  // for a virtual comparison
    BOOL SortItems(int col, BOOL ascending, LPARAM param = 0) {
        // Hands over m_compare, which is null until SetCompareFunction is called.
        return SortItems(m_compare, col, ascending, param);
    }
    BOOL SortItems(Compare compare, int col, BOOL ascending, LPARAM param = 0);
    BOOL SortTextItems(int col, BOOL ascending, LPARAM param = 0) {
        // Passes its comparison directly, so the one set by SetCompareFunction stays in place for
        // later sorts.
        return SortItems(pfnCellTextCompare, col, ascending, param);
    }
    // Static, because a Compare is a plain function pointer and cannot carry an object.
    static int pfnCellTextCompare(LPARAM cell1, LPARAM cell2, LPARAM param);
    static int pfnCellNumericCompare(LPARAM cell1, LPARAM cell2, LPARAM param);
    BOOL Save(const char* file, char separator);
    BOOL Load(const char* file, char separator);

    // --- Clipboard, drag and drop (GridTransfer.cpp) ---
    virtual void CutSelectedText();
    virtual COleDataSource* CopyTextFromGrid();
    virtual BOOL PasteTextToGrid(CCellID cell, COleDataObject* data, BOOL select = TRUE);
    virtual void OnEditCut();
    virtual void OnEditCopy();
    virtual void OnEditPaste();
    virtual void OnBeginDrag();
    virtual DROPEFFECT OnDragEnter(COleDataObject* data, DWORD keys, CPoint point) {
        // Entering is treated like the first move, so an override of OnDragOver decides about
        // both.
        return OnDragOver(data, keys, point);
    }
    virtual DROPEFFECT OnDragOver(COleDataObject* data, DWORD keys, CPoint point);
    virtual void OnDragLeave();
    virtual BOOL OnDrop(COleDataObject* data, DROPEFFECT effect, CPoint point);

    // --- Printing (GridPrint.cpp). Margins count characters; a negative one stays as it is. ---
    void Print(CPrintDialog* dialog = nullptr);
    void SetPrintMarginInfo(int header, int footer, int left, int right, int top, int bottom, int gap);
    void GetPrintMarginInfo(int& header, int& footer, int& left, int& right, int& top, int& bottom, int& gap) const;
    virtual void OnBeginPrinting(CDC* dc, CPrintInfo* info);
    virtual void OnPrint(CDC* dc, CPrintInfo* info);
    virtual void OnEndPrinting(CDC*, CPrintInfo*) {
        // Frees the font and the page tables of the print job.
        m_printing.reset();
    }

protected:
    // Rows and columns behave alike; what holds for both is written once, for a "line" of an axis.
    enum Axis { Cols = SB_HORZ, Rows = SB_VERT };
    // One mode at a time says what the mouse is doing. Of the values 5 is left out, and the rest
    // count on from 6 to 14.
    enum MouseMode {
        MOUSE_NOTHING,
        MOUSE_SELECT_ALL,
        MOUSE_SELECT_COL,
        MOUSE_SELECT_ROW,
        MOUSE_SELECT_CELLS,
        MOUSE_OVER_ROW_DIVIDE = 6,
        MOUSE_SIZING_ROW,
        MOUSE_OVER_COL_DIVIDE,
        MOUSE_SIZING_COL,
        MOUSE_PREPARE_EDIT,
        MOUSE_PREPARE_DRAG,
        MOUSE_DRAGGING,
        MOUSE_MOVING_ROW,
        MOUSE_MOVING_COL
    };
    struct Row {
        int height = 0;
        int dataRow = 0;  // virtual mode: the owner's number
        // A hidden row has height 0, so the height that it gets back when shown again has to be
        // kept apart.
        int heightBeforeHiding = 0;
        bool isFiltered = false;
        // Filed by storage column, so moving a column changes m_order and leaves the rows alone.
        // Held by pointer because the cells are of different classes.
        std::vector<std::unique_ptr<CGridCellBase>> cells;  // by storage column
    };
    // A line together with its position and extent along one axis, so painting need not add up
    // sizes again.
    struct Span {  // a shown row or column
        int line, start, size;
    };
    struct CellHash {
        // (2, 5) gives 2047. Up to 1021 columns no two cells share a value; beyond that they may,
        // which costs time but no correctness. The cast comes before the multiplication, so the
        // product is not reckoned as an int.
        size_t operator()(CCellID cell) const { return static_cast<size_t>(cell.row) * 1021 + cell.col; }
    };
    using CellSet = std::unordered_set<CCellID, CellHash>;

    int Count(Axis axis) const {
        return axis == Rows ? GetRowCount() : GetColumnCount();
    }
    int SizeOf(Axis axis, int line) const {
        return axis == Rows ? GetRowHeight(line) : GetColumnWidth(line);
    }
    // Gives the stored size itself, for changing. Unlike SizeOf it does not check the line, so the
    // caller must pass a valid one.
    int& SizeRef(Axis axis, int line) {
        return axis == Rows ? m_rows[line].height : m_widths[m_order[line]];
    }
    static int Along(Axis axis, CPoint point) {
        return axis == Rows ? point.y : point.x;
    }
    static int Along(Axis axis, CCellID cell) {
        return axis == Rows ? cell.row : cell.col;
    }
    int Extent(Axis axis, int first, int end) const;
    int FixedExtent(Axis axis) const {
        return Extent(axis, 0, m_fixed[axis]);
    }
    int ClientExtent(Axis axis) const;
    int FirstVisible(Axis axis) const;
    int StartOf(Axis axis, int line) const;  // -1: scrolled off
    int LineAt(Axis axis, int position, BOOL allowFixed) const;
    int NextShown(Axis axis, int line, int step) const;  // among the scrolling ones; -1: none
    std::vector<Span> ShownLines(Axis axis) const;

    // Null in virtual mode even for a valid place. This keeps Set from writing into a shared cell
    // object, whose content belongs to whichever place was asked for last.
    CGridCellBase* StoredCell(int row, int col) const {
        return m_isVirtual ? nullptr : GetCell(row, col);
    }
    // Chooses by place alone and needs no cell there, so it also serves places where GetCell has
    // nothing.
    CGridCellBase* DefaultCellAt(int row, int col) const {
        return GetDefaultCell(row < m_fixed[Rows], col < m_fixed[Cols]);
    }
    BOOL SetCell(int row, int col, CGridCellBase* cell);  // takes it over when it answers TRUE
    // Virtual, so a derived grid can supply its own cells.
    virtual CGridCellBase* CreateCell(int row, int col, int flags = 0);
    virtual void AddSubVirtualRow(int row, int count);
    virtual void OnResizeColWidth(int) {}
    void InsertColumnCells(int col, int width);
    void ChangeState(CCellID cell, UINT remove, UINT add);
    void ForgetPositions();
    void AfterReshaping();

    LRESULT SendMessageToParent(int row, int col, UINT code) const;
    LRESULT SendDisplayRequestToParent(tagGV_DISPINFO* request) const {
        return Notify(request->hdr, GVN_GETDISPINFO);
    }
    LRESULT SendCacheHintToParent(const CCellRange& range) const;

    CCellID GetTopleftNonFixedCell(BOOL recompute = FALSE) const;
    BOOL GetCellRangeRect(const CCellRange& range, RECT* rect) const;
    virtual CCellRange GetVisibleNonFixedCellRange(RECT* rect = nullptr, BOOL recompute = FALSE) const;
    virtual CCellRange GetVisibleFixedCellRange(RECT* rect = nullptr, BOOL recompute = FALSE) const;
    virtual CCellRange GetUnobstructedNonFixedCellRange(BOOL recompute = FALSE) const;
    virtual void ResetScrollBars();
    virtual int GetScrollPos32(int bar, BOOL tracked = FALSE) const;
    virtual BOOL SetScrollPos32(int bar, int position, BOOL redraw = TRUE);
    void EnableScrollBars(int bar, BOOL show = TRUE);
    BOOL IsVisibleHScroll() const {
        return m_hasBar[Cols];
    }
    BOOL IsVisibleVScroll() const {
        return m_hasBar[Rows];
    }

    virtual void OnDraw(CDC* dc);
    void EraseBkgnd(CDC* dc);
    void DrawCellLines(CDC& dc, const CRect& cell) const;
    BOOL InvalidateCellRect(const CCellRange& range);
    BOOL InvalidateCellRect(CCellID cell) {
        return InvalidateCellRect(CCellRange{cell.row, cell.col, cell.row, cell.col});
    }
    BOOL InvalidateCellRect(int row, int col) {
        return InvalidateCellRect(CCellID(row, col));
    }
    virtual CImageList* CreateDragImage(CPoint* hotSpot);

    void ResetSelectedRange();
    virtual void SelectAllCells();
    virtual void SelectColumns(CCellID cell, BOOL repaintNow = FALSE, BOOL select = TRUE);
    virtual void SelectRows(CCellID cell, BOOL repaintNow = FALSE, BOOL select = TRUE);
    virtual void SelectCells(CCellID cell, BOOL repaintNow = FALSE, BOOL select = TRUE);
    virtual void OnSelecting(CCellID cell);
    virtual void OnFixedRowClick(CCellID cell);
    virtual void OnFixedColumnClick(CCellID cell);
    virtual bool MoveLineByKey(Axis axis, int step);  // what dragging a header does; false: it cannot be dragged
    virtual void OnEditCell(int row, int col, CPoint point, UINT key);
    virtual void OnEndEditCell(int row, int col, const CString& text);
    virtual BOOL ValidateEdit(int row, int col, const char* text);
    virtual void EndEditing();
    bool ValidateAndModifyCellContents(int row, int col, const char* text);  // true: the cell has the text now
    BOOL SortItems(Compare compare, int col, BOOL ascending, LPARAM param, int low, int high);

    int SetMouseMode(int mode) {
        // Answers the mode that was in force before, so the caller can still finish what it stood
        // for.
        return std::exchange(m_mouseMode, mode);
    }
    int GetMouseMode() const {
        return m_mouseMode;
    }
    int SelectingMode() const {
        // In list mode a selection takes whole rows.
        return m_isListMode ? MOUSE_SELECT_ROW : MOUSE_SELECT_CELLS;
    }
    bool RecordPress(CPoint point);  // false: on no cell
    BOOL MouseOverColumnResizeArea(CPoint point) const {
        return DividerAt(Cols, point) >= 0;
    }
    BOOL MouseOverRowResizeArea(CPoint point) const {
        return DividerAt(Rows, point) >= 0;
    }
    CPoint GetPointClicked(int row, int col, CPoint point) const;

    virtual void PrintHeader(CDC* dc, CPrintInfo* info);
    virtual void PrintFooter(CDC* dc, CPrintInfo* info);
    virtual void PrintColumnHeadings(CDC* dc, CPrintInfo* info);
    virtual void PrintFixedRowCells(CDC* dc, int firstCol, int lastCol, int left);
    virtual void PrintRowButtons(CDC* dc, CPrintInfo* info);

    void PreSubclassWindow() override {
        // MFC calls this both for a window made by Create and for an existing one that is
        // subclassed, such as a control in a dialog. WM_CREATE would miss the second case.
        Initialise();
    }
    void Initialise();
    afx_msg void OnPaint();
    afx_msg BOOL OnEraseBkgnd(CDC*) {
        // Tells Windows that the background is done, which avoids a flicker; painting therefore
        // has to cover the whole area itself.
        return TRUE;
    }
    afx_msg void OnSize(UINT kind, int cx, int cy);
    afx_msg void OnSysColorChange();
    afx_msg LRESULT OnSetFont(WPARAM font, LPARAM);
    afx_msg LRESULT OnGetFont(WPARAM, LPARAM);
    afx_msg void OnHScroll(UINT code, UINT, CScrollBar*) {
        // The position in the message is left out because it has only 16 bits. 3000 rows of 25
        // pixels already make 75000, more than the 65535 that fit.
        Scroll(Cols, code);
    }
    afx_msg void OnVScroll(UINT code, UINT, CScrollBar*) {
        Scroll(Rows, code);
    }
    afx_msg BOOL OnMouseWheel(UINT keys, short delta, CPoint point);
    afx_msg void OnLButtonDown(UINT keys, CPoint point);
    afx_msg void OnLButtonUp(UINT keys, CPoint point);
    afx_msg void OnLButtonDblClk(UINT keys, CPoint point);
    afx_msg void OnRButtonUp(UINT keys, CPoint point);
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    afx_msg BOOL OnSetCursor(CWnd* window, UINT hit, UINT message);
    // The capture can be lost without the button being released, for example when another window
    // takes it, so a drag cannot count on OnLButtonUp.
    afx_msg void OnCaptureChanged(CWnd* next);
    afx_msg void OnKeyDown(UINT key, UINT repeat, UINT flags);
    // With Alt held down Windows sends WM_SYSKEYDOWN in place of WM_KEYDOWN, so the Alt keys for
    // headers arrive here.
    afx_msg void OnSysKeyDown(UINT key, UINT repeat, UINT flags);
    afx_msg void OnChar(UINT key, UINT repeat, UINT flags);
    // An input method can deliver a double-byte character in one piece by this message.
    afx_msg LRESULT OnImeChar(WPARAM key, LPARAM);
    // In a dialog, arrows and Tab would move between the controls unless the window claims them in
    // its answer to this message.
    afx_msg UINT OnGetDlgCode();
    afx_msg void OnEndInPlaceEdit(NMHDR* header, LRESULT* result);
    afx_msg void OnUpdateEdit(CCmdUI* command);
    DECLARE_MESSAGE_MAP()

    static constexpr UINT c_editorId = 8, c_copyId = 57634, c_cutId = 57635, c_pasteId = 57637, c_selectAllId = 57642;

    std::vector<Row> m_rows;
    // Holds shown places, not cell objects, so it also works in virtual mode. Whatever moves or
    // removes lines has to bring it up to date.
    CellSet m_selected;
    CCellID m_focus;
    CCellID m_anchor;
    CCellID m_pressedCell;
    int m_pressedRow = -1;  // also of the last row selection
    bool m_isPressed = false;
    bool m_mayRedraw = true;

private:
    // Calls a setter of the stored cell through a member pointer, which still reaches the
    // overrides of derived cells. FALSE means that there was no stored cell.
    template <class Setter, class Value>
    BOOL Set(int row, int col, Setter setter, Value value) {
        CGridCellBase* cell = StoredCell(row, col);
        return cell ? ((cell->*setter)(value), TRUE) : FALSE;
    }
    template <class Setter, class Value>
    BOOL Modify(int row, int col, Setter setter, Value value) {
        // The flag is set only after a cell took the value, so a failed call leaves the grid
        // unmodified.
        return Set(row, col, setter, value) ? (SetModified(TRUE, row, col), TRUE) : FALSE;
    }
    // The type of the answer follows from the getter. A missing cell gives `missing`, which is
    // zero or null unless the caller names something else, as GetItemImage does with -1.
    template <class Value>
    Value Get(int row, int col, Value (CGridCellBase::*getter)() const, Value missing = {}) const {
        const CGridCellBase* cell = GetCell(row, col);
        return cell ? (cell->*getter)() : missing;
    }
    template <class Setter, class Value>
    void SetDefaults(size_t first, Setter setter, Value value) {
        // Runs from `first` to the end in the order of m_defaults: 0 takes in all four, 1 leaves
        // out the plain cells.
        for (size_t index = first; index < m_defaults.size(); ++index)
            (m_defaults[index].*setter)(value);
    }

    BOOL SetFixedCount(Axis axis, int count);
    UINT FixedState(int row, int col) const;
    Row NewRow(int row);
    void RemoveColumnCells(int col);
    void ResetVirtualOrder();
    CGridCellBase* RequestCell(int row, int col) const;
    CGridCellBase& VirtualCellLike(const CGridCellBase* kind, bool isEdited) const;
    LRESULT Notify(NMHDR& header, UINT code) const;
    void Scroll(Axis axis, UINT code);
    void ScrollTo(Axis axis, int position);
    void Expand(Axis axis, BOOL expandFixed);
    CSize Measure(const CCellRange& range);
    CCellRange MeasuredRows(UINT style, int col) const;
    BOOL RedrawRange(const CCellRange& range);
    void MoveFocus(CCellID cell);
    bool StoreChecked(int row, int col, const CString& text);
    int DividerAt(Axis axis, CPoint point) const;  // the line that it ends; -1: none
    bool IsOnText(CCellID cell, CPoint point) const;
    void Hover(CPoint point);
    void BeginSelecting(bool adds);
    void BeginSizing(Axis axis, CPoint point);
    void EndSizing(Axis axis, CPoint point);
    void InvertDivider(Axis axis, CPoint point);
    CCellID CellAfterKey(UINT key);
    void MoveByKey(UINT key);
    void ClickHeaderByKey();
    void SizeByKey(int by);
    void MoveColumn(int from, int place);
    std::vector<int> ShownBetween(Axis axis, int first, int last) const;
    bool AcceptsDrop(COleDataObject* data, CCellID cell) const;
    void PrintBlock(CDC& dc, const CCellRange& range, CPoint corner);
    void PrintBand(CDC& dc, const CRect& rect, const CString& first, UINT firstPlace, const CString& right, int lineY);
    std::vector<int> PageStarts(Axis axis, int room) const;

    std::vector<int> m_order;   // shown column to storage column; always a permutation
    // Since it goes by storage column, a width follows its column when the order changes. Index it
    // through m_order and never with a shown column.
    std::vector<int> m_widths;  // by storage column
    // Indexed by Axis, whose values are SB_HORZ, 0, and SB_VERT, 1. The columns thus come first
    // here and in the other arrays of two.
    int m_fixed[2] = {};
    // Mutable because the const GetDefaultCell hands out cells that the caller may change.
    mutable std::array<CGridDefaultCell, 4> m_defaults;  // plain, title, header, corner
    const CRuntimeClass* m_cellType = RUNTIME_CLASS(CGridCell);
    CImageList* m_images = nullptr;
    bool m_isModified = false;
    bool m_isDestroying = false;

    bool m_isVirtual = false;
    DisplayCallback m_callback = nullptr;
    LPARAM m_callbackParam = 0;
    // One of each kind, and another for the cell that is being edited: that one holds the editor.
    mutable std::map<std::pair<const CRuntimeClass*, bool>, std::unique_ptr<CGridCellBase>> m_virtualCells;

    COLORREF m_backColor = 0, m_lineColor = RGB(192, 192, 192);
    COLORREF m_tipBackColor = CLR_DEFAULT, m_tipTextColor = CLR_DEFAULT;
    // Read when the object is made, so a later change in the system does not show here by itself.
    COLORREF m_systemText = GetSysColor(COLOR_WINDOWTEXT), m_systemWindow = GetSysColor(COLOR_WINDOW),
             m_systemShadow = GetSysColor(COLOR_BTNSHADOW);
    int m_lines = GVL_BOTH;
    int m_autoSizeStyle = GVS_BOTH;
    bool m_isEditable = true, m_isSelectable = true, m_isListMode = false, m_keepsSelection = false;
    bool m_selectsSingleRow = false, m_selectsSingleCol = false, m_selectsTitles = false, m_titlesSelect = true,
         m_headersSelect = true;
    bool m_handlesTab = true, m_tabLeaves = false;
    bool m_isBuffered = true, m_hasTitleTips = true, m_tracksFocus = true, m_framesFocus = true;
    bool m_resizes[2] = {true, true}, m_hides[2] = {true, true}, m_unhides[2] = {true, true};
    bool m_dragsAndDrops = false, m_dragsRows = false, m_reordersColumns = false;

    bool m_hasBar[2] = {};
    // Showing or hiding a scroll bar changes the client area and brings a WM_SIZE before the call
    // returns; the flag marks that time.
    bool m_isArrangingBars = false;
    // Mutable so that const lookups can fill it in when first needed. A change of size, count or
    // scroll position makes the stored lines stale.
    mutable int m_firstVisible[2] = {-1, -1};  // -1: to be computed

    int m_mouseMode = MOUSE_NOTHING;
    CPoint m_pressPoint, m_lastPoint;
    CWheelSteps m_wheel;
    int m_sizedLine = -1;
    int m_draggedColumn = -1;
    CCellID m_dropCell;
    CCellID m_edited;
    // Kept apart from m_selected so that, as the mouse moves back, cells can be given up again
    // without losing those chosen earlier.
    CellSet m_keptSelection;  // what a selection with Ctrl adds to
    CTitleTip m_titleTip;
    CGridDropTarget m_dropTarget;

    bool m_headersSort = false, m_isAscending = true;
    // A shown column, or -1 for none. It has to follow its column when the order changes, since
    // GetSortedDataColumn passes it through m_order.
    int m_sortColumn = -1;
    Compare m_compare = nullptr;
    VirtualCompare m_virtualCompare = nullptr;

    struct PrintMargins {
        int header = 2, footer = 2, left = 4, right = 4, top = 1, bottom = 1, gap = 1;
    };
    struct Printing {
        CFont font;
        CSize character, paper, device;
        // Neighbouring entries bound a page, so n pages take n + 1 entries: {1, 11, 21, 25} stands
        // for three pages.
        std::vector<int> rowStarts, colStarts;  // of the pages, and the end of the last
        CCellRange page;
    };
    bool m_printsAsShown = false, m_printsShaded = true;
    PrintMargins m_margins;
    // Holds what one print job needs and is reset when the job ends, so it is null before the
    // first job and between jobs.
    std::unique_ptr<Printing> m_printing;
};
