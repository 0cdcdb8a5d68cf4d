#pragma once

#include <cassert>
#include <memory>
#include <optional>
#include <set>
#include <thread>
#include <vector>

#include "diagram/foundation/DrawBase.h"
#include "diagram/foundation/DrawCell.h"
#include "diagram/foundation/DrawScrollBar.h"
#include "diagram/foundation/QXDrawTip.h"
#include "diagram/foundation/QXTitle.h"
#include "platform/user/WheelSteps.h"

enum TableStyle : DWORD {
    TABLE_SNAKE = 0x2,         // rows go on in the next column
    TABLE_SHARE_WIDTH = 0x10,  // columns share the width evenly
    TABLE_SHARE_HEIGHT = 0x20,
    TABLE_SELECT_ONE = 0x100,
    TABLE_SELECT_MANY = 0x200,
};

// A drawn table of cells. It never sorts and never asks for data: owners fill the cells and answer its hooks.
// Cells are numbered column by column; rows and columns count from 0, fixed ones included; a CPoint is (column, row).
// It has no lock: all happens on the thread that made it, its window's. Quotes come there by a CWindowFeed, other
// answers by a mailbox.
class PLOTBASE_API CDrawTableBase : public CDrawBase,
                                    public IScrollNotify,
                                    public IArrowScrollNotify,
                                    public ITitleNotify {
public:
    CDrawTableBase();
    ~CDrawTableBase() override;

    void SetStyle(DWORD style);
    void SetDrawOper(DWORD operation) { m_drawOper = operation; }
    void SetTableMargin(const CRect& margin);
    void SetRowHeight(int height);
    void SetRowMinHeight(int height);
    void SetColCount(int count);
    void SetRowCount(int count);
    void SetFixColCount(int count);
    void SetFixRowCount(int count);
    int GetColCount() const;
    int GetRowCount() const;
    int GetFixColCount() const;
    int GetFixRowCount() const;
    int GetShowRowCount() const;  // whole ones on screen, fixed included
    int GetShowColCount() const;
    void SetColInfo(int column, const ColInfoStruct* info);
    ColInfoStruct* GetColInfo(int column);  // null when there is none; after a layout with the drawn width
    void InsertCol(int index, int count, int createCells, const CString& header, WORD color, WORD font, DWORD itemFlags,
                   DWORD cellFlags);
    void RemoveCol(int first, int count);
    CQXTitle* CreateTitle(DWORD style);
    CDrawScrollBar* CreateVerScroll(DWORD style);
    CDrawArrowScroll* CreateHorArrowScroll(DWORD style);
    void CalCulateSize();  // lays everything out anew

    CDrawCell* CreateCell(const char* text, WORD color, WORD font, DWORD itemFlags, DWORD cellFlags, int64_t extent,
                          int index);
    CDrawCell* CreateCell(const CArray<ItemConstructionStruct, const ItemConstructionStruct&>& items, DWORD cellFlags,
                          int index);
    void CreateRowCell(int rows);  // keeps the headers; data cells are new, with flags, colour and font of their header
    void SetCellCount(int count, int = 1);
    int GetCellCount() const;
    void RemoveAllCell();
    void SetCellEmpty(int cell);
    void RowMove(int rows);
    // Colour 0 and font 0 keep the old ones.
    CDrawCell* SetCellText(int cell, int item, const char* text, WORD color, WORD font, DWORD add, DWORD remove,
                           int redraw);
    CDrawCell* SetCellText(CPoint cell, int item, const char* text, WORD color, WORD font, DWORD add, DWORD remove,
                           int redraw);
    void SetCellType(int cell, DWORD add, DWORD remove);
    double GetCellText(int cell, int item, CString& out) const;  // the text's leading number
    CDrawCell* GetCell(int cell) const;
    CDrawCell* GetCell(CPoint cell) const;
    CDrawItem* GetItem(int cell, int item) const;
    CDrawItem* GetItem(CPoint cell, int item) const;
    int64_t GetItemExtent(int cell, int item) const;
    void SetItemExtent(int cell, int item, int64_t extent);
    void ResetCell(int cell);
    int PointToIndex(int column, int row) const;
    CPoint IndexToPoint(int cell) const;
    int GetColumn(int cell) const;
    int GetRow(int cell) const;
    BOOL IsCellRowFixed(int cell) const;
    BOOL IsCellRowFixed(CPoint cell) const;
    CRect GetTableRect() const;
    CRect GetCellRect(int cell) const;  // empty when not on screen
    BOOL GetRowRect(int shownRow, CRect& rect) const;

    CPoint GetMove() const;  // scrolled columns, scrolled rows
    int GetScrollRange(int vertical) const;
    BOOL IScrollNotify_SetPosition(int position, int vertical, int redraw) override;
    BOOL IArrowScrollNotify_SetPosition(int position, int redraw) override;
    void OnTitleBtnClick(int) override {}
    void RowEnsureVisible(int row);
    void ColEnsureVisible(int column);
    int GetActiveCellID() const { return m_activeCell; }
    int GetActiveItemID() const { return m_activeItem; }
    int GetNowCellID() const { return m_nowCell; }
    DWORD GetSignal() const { return m_signal; }  // of the last press; 16: a selectable text
    void InValidate(const RECT* rect, int erase, int = 0);

    BOOL SetRect(CRect rect) override;
    int Draw(CDC* dc) override;
    int DrawOverlay(CDC* dc) override;
    int DrawPrint(CDC* dc) override;
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseMove(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int RButtonDown(UINT flags, CPoint point, HWND view, qxRefMouseMsg*) override;
    int OnMouseWheel(UINT flags, short delta, CPoint point) override;
    int OnKey(UINT key, UINT repeat, UINT flags) override;

    virtual BOOL SetActiveRow(int row);  // selects; 0 for a fixed row or one outside
    virtual BOOL RemoveActiveRow(int row);
    virtual BOOL RemoveAllActiveRow();
    virtual int GetLastActiveRow();  // -1: none
    virtual int GetActiveRowsCount();
    virtual void DrawTableBK(CDC* dc);
    virtual BOOL DrawSelf(CDC* dc, CPoint cell, int item, CRect& rect);  // 0: the table draws the item
    virtual void ReSize(int column, int width);
    virtual BOOL MoveCol(int from, int to);
    virtual BOOL MoveRow(int from, int to);  // shown rows; only checks, the owner moves its data
    virtual CString GetTipText(CPoint cell, int item);
    virtual void OnFixedRowClick() {}

protected:
    // In the middle of a table that has nothing to show.
    void DrawNotice(CDC* dc, const CString& text, WORD font, WORD color);

    CDrawScrollBar* m_pVerScroll = nullptr;
    CDrawArrowScroll* m_pHorArrowScroll = nullptr;
    CQXTitle* m_pTitle = nullptr;
    BOOL m_bFontScale = FALSE;
    BOOL m_bDataVisible = TRUE;  // 0: only fixed cells and no bars
    int m_nChangeRow = 1;        // shared rows are dropped in steps of so many

private:
    struct Tip;
    struct ShownCell;
    enum class PressKind { none, cell, header };

    void AssertOwnThread() const { assert(m_thread == std::this_thread::get_id()); }
    void Layout();
    int DataRows() const { return m_rows - m_fixRows; }
    int ShownDataRows() const;
    int SnakeColumns() const;
    int RowTop(int shownRow) const;
    int ColumnLeft(int column) const;
    CRect CellRect(int column, int row) const;
    CDrawCell* Cell(int index) const;
    std::optional<DWORD> FlagsOf(int cell) const;  // none: there is no such cell
    CDrawCell* MakeCell(int index);
    std::vector<ShownCell> CopyShown() const;
    void DrawCells(CDC* dc, bool printing);
    void DrawItemText(CDC* dc, const CDrawItem& item, CRect rect, bool header, bool printing);
    void DrawGroupHeader(CDC* dc, const ShownCell& cell, const CDrawItem& item, CRect rect);
    bool Find(CPoint point, int& cell, int& item) const;
    void Track(CPoint point);
    void UpdateTip();
    int Press(UINT flags, CPoint point, bool right);
    void SelectByMouse(UINT flags, int row, bool right);
    void HighlightText(int cell, int item);
    void InvalidateRow(int row);
    BOOL ScrollBy(int rows);
    void ScrollRowsTo(int position);
    bool DragThumb(CPoint point);
    bool DragHeader(int cell, CPoint point);
    void DragRow(int row, CPoint point);
    int ColumnBorderAt(CPoint point) const;  // column whose width the border drags; -1: none

    const std::thread::id m_thread = std::this_thread::get_id();
    mutable std::vector<std::unique_ptr<CDrawCell>> m_cell;  // empty places: data cells that nobody asked for yet
    std::vector<std::unique_ptr<ColInfoStruct>> m_columns;
    std::vector<int> m_columnWidth;  // as drawn
    std::set<int> m_selected;
    int m_lastSelected = -1;
    DWORD m_style = 0;
    DWORD m_drawOper = 0;
    CRect m_margin;
    CRect m_table;
    int m_rows = 0, m_cols = 0, m_fixRows = 0, m_fixCols = 0;
    int m_rowHeight = 0;
    int m_minRowHeight = 18;
    int m_shownRowHeight = 18;
    int m_shownRows = 0;  // whole rows that fit, fixed included
    CPoint m_move;
    CWheelSteps m_wheel;
    int m_activeCell = -1, m_activeItem = -1, m_nowCell = -1;
    int m_highlightCell = -1;
    DWORD m_signal = 0;
    std::unique_ptr<CDrawScrollBar> m_verScroll;
    std::unique_ptr<CDrawArrowScroll> m_horArrows;
    std::unique_ptr<CQXTitle> m_title;
    std::unique_ptr<Tip> m_tip;
};
