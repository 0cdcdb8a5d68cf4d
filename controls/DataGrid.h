/*
 * Builds a table from nested values: a grid owns its rows, a row owns its cells by column number,
 * and each level keeps a link to the one that holds it. Measuring and drawing are separate steps
 * with a method on every level. The measuring methods are handed a place; the Draw methods of rows
 * and cells are const and get none. Setters that change how a cell looks store the value first and
 * call ReLayout after it, so that the new layout sees the new value.
 */
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "controls/SubForm.h"

// Cells and rows are plain values. A row keeps copies of its cells, a grid copies of its rows.
class WIDGETRA_API CDataGridCell {
public:
    virtual ~CDataGridCell() = default;

    void SetText(const char* text);
    CString GetText() const { return m_strText; }
    void SetAlign(eAlignStyle align) { m_nAlign = align, ReLayout(); }
    eAlignStyle GetAlign() const { return static_cast<eAlignStyle>(m_nAlign); }
    // The flag is needed beside the colour because every COLORREF, 0 for black included, is a
    // colour that may be wanted. Clearing resets the flag alone and leaves the old colour stored.
    void SetFontColor(COLORREF color) { m_clrFont = color, m_bEnableFontColor = TRUE, ReLayout(); }
    void ClearFontColor() { m_bEnableFontColor = FALSE, ReLayout(); }
    void SetBgColor(COLORREF color) { m_clrBg = color, m_bEnableBgColor = TRUE, ReLayout(); }
    void ClearBgColor() { m_bEnableBgColor = FALSE, ReLayout(); }
    void* GetData() const { return m_pData; }
    // The pointer belongs to the caller: the cell's destructor does not free it, and no new layout
    // is asked for, since nothing visible changes.
    void SetData(void* data) { m_pData = data; }
    CVadevOvavur* GetHostReport() const;

protected:
    friend class CDataGrid;
    friend class CDataGridRow;
    friend struct report::Attributes;

    // Gets the position in `at` and may change the cell. Draw gets no position and is const, so it
    // depends on a measuring that came before.
    void CalcCellSize(HDC dc, const REPORT_GLOBALINFO& info, const ReportColumns& columns, POINT at, int column,
                      int rowSelected, int selectedCell);
    void Draw(HDC dc, const REPORT_GLOBALINFO& info, const ReportColumns& columns, int column, int rowSelected) const;
    int TextFormat(const REPORT_GLOBALINFO& info, const GRID_COLUMN& column, int rowSelected) const;
    COLORREF TextColor(const REPORT_GLOBALINFO& info, const GRID_COLUMN& column, int rowSelected) const;
    void Enter2ColorMode(COLORREF front, COLORREF back, ColorSwap& saved);
    void ReLayout();

    CString m_strText;
    // Kept as an int, hence the cast in GetAlign.
    int m_nAlign = ALIGN_KEEP;
    int m_bEnableFontColor = FALSE;
    COLORREF m_clrFont = 0;
    int m_bEnableBgColor = FALSE;
    COLORREF m_clrBg = 0;
    void* m_pData = nullptr;
    report::HeldBy<CDataGridRow> m_pDataGridRow;
    CRect m_rcCell;
    int m_bSelectedCell = FALSE;
};

class WIDGETRA_API CDataGridRow : public CRecalculatable {
public:
    CDataGridRow() = default;
    // Starts from a fresh base and leaves the copying to operator=, so that both ways of copying
    // follow one rule. A new member of the row has to be handled there.
    CDataGridRow(const CDataGridRow& other) : CRecalculatable() { *this = other; }
    CDataGridRow& operator=(const CDataGridRow& other);

    // Replaces what is there. Tabs become blanks.
    void InsertCell(int column, const CDataGridCell& cell);
    void InsertCell(int column, const char* text);
    int RemoveCell(int column);
    int ClearCells();  // how many there were
    CDataGridCell* GetCell(int column);
    CDataGridCell* GetCell(const char* columnName);
    CString GetCellText(int column) const;  // empty without a cell
    void* GetData() const { return m_pData; }
    void SetData(void* data) { m_pData = data; }
    CDataGrid* GetDataGrid() const { return m_pDataGrid; }
    CVadevOvavur* GetHostReport() const;
    void OffsetObject(int dy) override;

protected:
    friend class CDataGrid;
    friend class CDataGridCell;
    friend class CVadevOvavur;

    void CalcRowSize(HDC dc, const REPORT_GLOBALINFO& info, const ReportColumns& columns, SIZE view, POINT at,
                     int selected, int selectedColumn);
    void Draw(HDC dc, const REPORT_GLOBALINFO& info, const ReportColumns& columns) const;
    void TextChanged();

    // A std::map does not move its elements, so a pointer to a cell survives when other columns
    // are inserted or removed. It ends when its own cell is removed.
    std::map<int, CDataGridCell> m_cells;  // by column; may have gaps, and cells beyond the last column
    void* m_pData = nullptr;
    report::HeldBy<CDataGrid> m_pDataGrid;
    CRect m_rcRow;
    int m_bSelected = FALSE;  // as of the last measuring
};

// A table under the report's columns.
class WIDGETRA_API CDataGrid : public CSubForm {
public:
    CDataGrid() = default;
    // Copies by way of operator=, as the row does; members added to the grid have to be handled in
    // that operator.
    CDataGrid(const CDataGrid& other) : CSubForm() { *this = other; }
    CDataGrid& operator=(const CDataGrid& other);

    int GetRowCount() const { return static_cast<int>(m_rows.size()); }
    CDataGridRow* GetRow(int index);
    // Inserts behind the last row: with three rows the index is 3, which InsertRow therefore has
    // to accept.
    void PushRow(const CDataGridRow& row) { InsertRow(GetRowCount(), row); }
    void PushRows(const char** texts, int rowCount, int columnCount);  // row after row
    void InsertRow(int index, const CDataGridRow& row);
    int RemoveRow(int index, CDataGridRow* out = nullptr);
    // With three rows this removes row 2; an empty grid passes -1 on.
    int PopRow(CDataGridRow* out = nullptr) { return RemoveRow(GetRowCount() - 1, out); }
    int ClearRows();  // how many there were
    void SetBgColor(COLORREF even, COLORREF odd);
    void ClearBgColor() { m_bEnableBgColor = FALSE, ReLayout(); }
    int __GetSortColumn() const { return m_nSortColumn; }
    eSortState __GetSortState() const { return m_eSortState; }
    CVadevOvavur* GetHostReport() const { return m_pHostReport; }

    void SetAllRecalc(int recalc) override;
    void OffsetObject(int dy) override;
    int GetSubType() override { return SUBFORM_DATA_GRID; }
    // The copy comes from new, so whoever asked for it has to delete it or hand it on.
    CSubForm* Clone() const override { return new CDataGrid(*this); }

protected:
    friend class CDataGridCell;
    friend class CDataGridRow;
    friend class CVadevOvavur;
    friend struct report::Attributes;

    void CalcFormSize(HDC dc, const REPORT_GLOBALINFO& info, ReportColumns& columns, SIZE view, POINT origin, int index,
                      CVadevOvavur* report) override;
    int Draw(HDC dc, const REPORT_GLOBALINFO& info, ReportColumns& columns, RECT* visible, int index) override;
    void Enter2ColorModeImp(COLORREF front, COLORREF back) override;

    void Sort(int column, eSortState state, RowLessThan lessThan);
    void AdjustRows();
    void CheckSelect(POINT point, int& row, int& column) const;
    void ClearSortState();
    void ClearSelectState();

    int m_bEnableBgColor = FALSE;
    COLORREF m_clrBg = 0;
    COLORREF m_clrBgEx = 0;
    std::vector<std::unique_ptr<CDataGridRow>> m_rows;  // a row never moves, so its cells can always reach it
    // -1 stands for no sorted column and belongs with SORT_STATE_NONE below; change the two
    // together.
    int m_nSortColumn = -1;
    eSortState m_eSortState = SORT_STATE_NONE;

private:
    void InnerPushRow(int index, const CDataGridRow& row);
    void RowsWillChange();
    COLORREF RowColor(const REPORT_GLOBALINFO& info, int index) const;
    void DrawLines(HDC dc, const REPORT_GLOBALINFO& info, const ReportColumns& columns, int first, int end) const;
};
