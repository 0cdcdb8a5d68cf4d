/*
 * Declares the grid as a set of replaceable steps around the list control: messages enter through
 * protected handlers, and a derived class changes the outcome by overriding the virtual methods.
 * Many base hooks just answer false, which means nothing special, so a list with stored items can
 * do without them, while an owner-data list needs those that supply text, pictures and check
 * marks. Painting is handed to a row trait and to column traits, which the grid owns. The private
 * state joins the parts: focus and sort column, running editor, typed search and the two fonts.
 */
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "formula/grid/GridColumnTrait.h"
#include "formula/grid/GridRowTrait.h"
#include "formula/grid/OleDragDropWnd.h"

// A report list with a focus cell, whose cells are edited in place. What differs between columns is left to their
// traits. Columns are named by index, whatever their place on the screen.
class CGridListCtrlEx : public CListCtrl {
public:
    // Look and cells (GridListCtrlEx.cpp)
    virtual CFont* GetGridFont();
    virtual void SetRowHeightFactor(double factor);  // taller rows, the same text
    // One trait serves all rows here; an override may choose by row. Null leaves the row to the
    // list's own drawing. The grid keeps ownership of the pointer.
    virtual CGridRowTrait* RowTraitFor(int /*row*/) { return m_rowTrait.get(); }
    // The old trait is destroyed here, so a pointer from RowTraitFor must not be kept across the
    // call, and a trait must not have itself replaced while it paints.
    virtual void ReplaceRowTrait(std::unique_ptr<CGridRowTrait> trait) { m_rowTrait = std::move(trait); }
    // True if at least one of the given bits is set, not only when all of them are.
    bool HasExtendedStyle(DWORD style) const { return GetExtendedStyle() & style; }
    bool HasSmallImages() const { return GetImageList(LVSIL_SMALL); }
    bool IsOwnerData() const { return GetStyle() & LVS_OWNERDATA; }
    bool ShowsSubItemImage(int row, int col) const;
    int GetCellImage(int row, int col) const;  // -1: none
    // The rectangle is in client coordinates. On false it may have been written to already and
    // must not be used.
    bool GetCellRect(int row, int col, int part, CRect& rect);
    bool IsRowSelected(int row) const { return GetItemState(row, LVIS_SELECTED); }
    std::vector<int> GetSelectedRows() const;

    // What a derived class may know better
    virtual bool GetOwnerDataText(int /*row*/, int /*col*/, CString&) { return false; }
    // On false the list is told -1, whatever was written to the index.
    virtual bool GetOwnerDataImage(int /*row*/, int /*col*/, int&) { return false; }
    // Asked whenever a list with check boxes wants the picture of a row's first column, so an
    // override should be quick.
    virtual bool IsOwnerDataRowChecked(int /*row*/) { return false; }
    virtual void SetOwnerDataRowChecked(int row, bool checked);
    // False or an empty text shows no tip.
    virtual bool GetCellTipText(int row, int col, CString& text);
    // Asked only when the point, in client coordinates, is on an item.
    virtual bool WantsCellTip(CPoint) const { return true; }
    virtual bool QueryCellColors(int /*row*/, int /*col*/, COLORREF& /*text*/, COLORREF& /*back*/) { return false; }
    // Unpacks the draw record for the overload above and passes its colours by reference, so an
    // override writes straight into the record and a colour it leaves alone stays as it was.
    // Overriding one overload hides the other by name in the derived class, unless a using
    // declaration brings it back.
    virtual bool QueryCellColors(NMLVCUSTOMDRAW* draw);
    virtual bool QueryCellFont(int /*row*/, int /*col*/, LOGFONT&) { return false; }
    virtual bool QueryCellFont(NMLVCUSTOMDRAW* draw, LOGFONT& font);
    // Asked after the row trait has put in its own colours, so an override wins over them. It has
    // to return true after a change, so that the list is told to take the new colours.
    virtual bool QueryRowColors(int /*row*/, COLORREF& /*text*/, COLORREF& /*back*/) { return false; }
    // True puts this font in place of the grid's own for the row.
    virtual bool QueryRowFont(int /*row*/, LOGFONT&) { return false; }

    // Columns (GridColumns.cpp)
    virtual int InsertColumnWithTrait(int col, const CString& title, int format, int width, int subItem,
                                      std::unique_ptr<CGridColumnTrait> trait);
    virtual int InsertHiddenFirstColumn();
    virtual CGridColumnTrait* ColumnTraitAt(int col);  // null: no such column
    // Goes by column alone; an override can give single cells a trait of their own.
    virtual CGridColumnTrait* CellTraitAt(int /*row*/, int col) { return ColumnTraitAt(col); }
    virtual int ColumnTraitCount() const { return static_cast<int>(m_traits.size()); }
    virtual bool SetColumnShown(int col, bool shown);
    virtual bool IsColumnShown(int col) { return Is(col, &ColumnState::shown); }
    virtual bool CanResizeColumn(int col) { return Is(col, &ColumnState::resizable); }
    virtual bool IsColumnPinnedShown(int col) { return Is(col, &ColumnState::pinnedShown); }
    virtual bool IsColumnPinnedHidden(int col) { return Is(col, &ColumnState::pinnedHidden); }
    virtual int FirstShownColumn();
    virtual bool ScrollColumnIntoView(int col, bool partialOk);
    virtual bool AutoFitColumn(int col, bool includeHeader);  // -1: all
    virtual bool SortRowsByColumn(int col, bool ascending);
    virtual void ShowSortMark(int col, bool ascending);

    // Focus and edits (GridInput.cpp)
    int GetFocusRow() const { return GetNextItem(-1, LVNI_FOCUSED); }
    int GetFocusColumn() const { return m_focusColumn; }  // -1: the whole row
    virtual void SetFocusColumn(int col, bool redraw);
    virtual CWnd* BeginCellEdit(int row, int col, CPoint point);
    // Passes c_byKeyboard where a click would give its point. An override of the other overload
    // gets these calls too.
    virtual CWnd* BeginCellEdit(int row, int col) { return BeginCellEdit(row, col, c_byKeyboard); }
    void CommitCellEdit();
    virtual int FindRowByPrefix(int col, int startRow, const CString& text);
    LRESULT NotifyOwner(UINT code, const LVITEM& item);  // the grid sees it first
    static void PutText(LVITEM& item, const CString& text);

    // Copy and drag (GridTransfer.cpp)
    virtual bool ReadCellText(int row, int col, CString& text);  // row -1: the header
    virtual bool ReadRowText(int row, CString& text);
    virtual bool ReadSelectionText(CString& text, bool withHeader);
    // Separate from copying, so an override can drag out something other than what the clipboard
    // gets.
    virtual bool ReadDragText(CString& text) { return ReadSelectionText(text, false); }
    virtual void CopySelectionToClipboard();
    virtual void SetDropHighlightRow(int row);
    virtual bool MoveSelectedRowsTo(int dropRow);  // -1: to the end
    // The answer on entry looks at neither the data nor the keys; an override can refuse data
    // here.
    virtual DROPEFFECT OnRowDragEnter(COleDataObject*, DWORD /*keys*/, CPoint) { return DROPEFFECT_MOVE; }
    virtual DROPEFFECT OnRowDragOver(COleDataObject* data, DWORD keys, CPoint point);
    virtual void OnRowDragLeave();
    virtual bool OnRowDrop(COleDataObject* data, DROPEFFECT effect, CPoint point);

protected:
    void PreSubclassWindow() override;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

    // Runs from PreSubclassWindow for a control that already has its header, otherwise from
    // OnCreate. An override that leaves out the base loses the tips and the drop target along with
    // the styles.
    virtual void ApplyGridStyle();
    virtual void FillOwnerDataItem(LVITEM& item);
    // Runs for the row stages and again for the cell stages, so an override has to look at
    // dwDrawStage before it acts.
    virtual void PaintRowStage(int row, NMLVCUSTOMDRAW* draw, LRESULT& result);
    // Left out when the row stage has already answered CDRF_SKIPDEFAULT.
    virtual void PaintCellStage(int row, int col, NMLVCUSTOMDRAW* draw, LRESULT& result);
    virtual void StoreColumnTrait(int col, std::unique_ptr<CGridColumnTrait> trait);
    virtual void DropColumnTrait(int col);
    virtual void StepFocusColumn(bool right);
    virtual int ClickStartsEdit(int row, int col, CPoint point, bool doubleClick);  // ClickAnswer
    virtual CWnd* CreateCellEditor(int row, int col, CPoint point);
    virtual bool OnCellEditDone(int row, int col, CWnd* editor, NMLVDISPINFO* record);
    virtual bool RegisterRowDropTarget();
    virtual DROPEFFECT StartRowDrag(COleDataSource& source);
    virtual bool OnRowDropFromSelf(COleDataObject* data, DROPEFFECT effect, CPoint point);
    // Drops from elsewhere are turned down unless a derived class takes them.
    virtual bool OnRowDropFromOutside(COleDataObject*, DROPEFFECT, CPoint) { return false; }

    // Those that answer BOOL: whether the notice ends here.
    virtual int OnCreate(CREATESTRUCT* create);
    virtual LRESULT OnLvmDeleteColumn(WPARAM col, LPARAM);
    virtual LRESULT OnLvmInsertColumn(WPARAM, LPARAM);
    // FALSE lets the parent receive the click as well.
    virtual BOOL OnClickNotify(NMHDR*, LRESULT*) { return FALSE; }
    virtual BOOL OnDblClickNotify(NMHDR*, LRESULT*) { return FALSE; }
    virtual BOOL OnGetDispInfo(NMHDR* notice, LRESULT*);
    virtual void OnChar(UINT c, UINT repeat, UINT flags);
    virtual void OnKeyDown(UINT key, UINT repeat, UINT flags);
    virtual void OnLButtonDown(UINT flags, CPoint point);
    virtual void OnLButtonUp(UINT flags, CPoint point);
    virtual void OnRButtonDown(UINT flags, CPoint point);
    virtual void OnLButtonDblClk(UINT flags, CPoint point);
    virtual void OnCustomDraw(NMHDR* notice, LRESULT* result);
    virtual LRESULT OnLvmSetColumnWidth(WPARAM col, LPARAM width);
    virtual BOOL OnHeaderDividerDblClick(UINT, NMHDR* notice, LRESULT*);
    virtual BOOL OnHeaderBeginTrack(UINT, NMHDR* notice, LRESULT* result);
    virtual BOOL OnHeaderBeginDrag(UINT, NMHDR*, LRESULT*);
    virtual BOOL OnHeaderEndTrack(UINT id, NMHDR* notice, LRESULT* result);
    virtual BOOL OnHeaderItemChanging(UINT, NMHDR* notice, LRESULT*);
    virtual BOOL OnHeaderEndDrag(UINT, NMHDR* notice, LRESULT*);
    virtual BOOL OnColumnClick(NMHDR* notice, LRESULT*);
    virtual BOOL OnToolNeedText(UINT, NMHDR* notice, LRESULT*);
    virtual BOOL OnBeginLabelEdit(NMHDR*, LRESULT* result);
    virtual BOOL OnEndLabelEdit(NMHDR* notice, LRESULT* result);
    virtual BOOL OnOdFindItem(NMHDR* notice, LRESULT* result);
    virtual void OnHScroll(UINT, UINT, CScrollBar*) { ScrollByBar(); }
    virtual void OnVScroll(UINT, UINT, CScrollBar*) { ScrollByBar(); }
    virtual BOOL OnMouseWheel(UINT keys, short delta, CPoint point);
    virtual void OnDestroy();
    // An override has to call this or paint through a CPaintDC of its own; otherwise the window
    // stays invalid and WM_PAINT keeps coming.
    virtual void OnPaint() { Default(); }
    virtual void OnKillFocus(CWnd*) { Invalidate(FALSE); }  // the selection changes its colour
    virtual LRESULT OnCopy(WPARAM, LPARAM);
    virtual LRESULT OnSetFont(WPARAM, LPARAM);
    virtual BOOL OnBeginDrag(NMHDR*, LRESULT* result);
    virtual BOOL OnItemChanged(NMHDR* notice, LRESULT* result);
    // The map names the handlers by member pointer, and a call through one is still virtual. A
    // derived class can thus override a handler without a map entry of its own.
    DECLARE_MESSAGE_MAP()

private:
    struct Cell {
        int row;
        int col;
    };
    struct Search {
        CString text;
        DWORD time = 0;
        int column = -1;
        int row = -1;
        int repeats = 0;  // of a single letter, which steps from row to row
        char leadByte = 0;
    };

    Cell CellAt(CPoint point) const;
    // The member pointer names the flag, so one method serves the four public questions about a
    // column.
    bool Is(int col, bool ColumnState::*flag);
    // There is no range check: col has to be an index into m_traits that holds a trait.
    ColumnState& StateOf(int col) { return m_traits[col]->GetColumnState(); }
    std::vector<int> GetColumnOrder() const;
    int PositionOf(int col) const;
    void MoveToHiddenZone(int col, std::vector<int>& order);
    void MoveBackFromHiddenZone(int col, std::vector<int>& order);
    void SortRows(const std::function<int(int, int)>& compare);
    void TakeFocus();
    void ScrollByBar();
    void SelectRowAlone(int row);
    void PressSpace();
    void SearchFor(const CString& character);
    bool ScrollUnderDrag(CPoint point);

    // Indexed by column, so it has to grow and shrink together with the list's columns. Moving a
    // column on the screen does not change its index.
    std::vector<std::unique_ptr<CGridColumnTrait>> m_traits;
    // There from the start, so a new grid has its focus frame and row colours handled before any
    // call of ReplaceRowTrait.
    std::unique_ptr<CGridRowTrait> m_rowTrait = std::make_unique<CGridRowTraitText>();
    // Released in OnDestroy, while the window still exists.
    std::unique_ptr<COleDropTargetWnd<CGridListCtrlEx>> m_dropTarget;
    CWnd* m_editor = nullptr;             // owns itself
    std::optional<CPoint> m_clickToEdit;  // until the button is let go, the click may still become a drag
    int m_focusColumn = -1;
    int m_sortColumn = -1;
    bool m_sortAscending = false;
    Search m_search;
    DWORD m_scrolledAt = 0;
    // The unscaled copy, empty until SetRowHeightFactor has found a font to copy.
    CFont m_baseFont;
    CFont m_rowFont;                 // the list measures its rows by it
    // Since it starts at 1.0 and not below zero, the first WM_SETFONT already fills both fonts.
    double m_rowHeightFactor = 1.0;  // negative while it is being applied
};
