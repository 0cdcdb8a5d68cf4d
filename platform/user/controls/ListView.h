/*
 * Declares a list control that answers the LVM_ messages, keeping rows itself and leaving columns
 * to a header window. Messages enter through Handle, which offers them to the four Handle...
 * groups; these change m_rows, the colours or the scroll position and ask for a repaint. Changed()
 * only marks the layout as due, and Handle settles it before a message that depends on positions.
 * Rows are addressed by their index in m_rows and cells by their column index in the header, so
 * both must be kept in step when either side changes.
 */
#pragma once

#include "platform/user/ListView.h"
#include "platform/user/controls/LabelEdit.h"
#include "platform/user/controls/ScrolledControl.h"
#include "platform/user/controls/StateImages.h"

namespace controls {

// A list in columns. With LVS_OWNERDATA the parent keeps the rows and is asked for what is shown.
class ListView : public ScrolledControl {
public:
    explicit ListView(HWND window) : ScrolledControl(window) {}

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;
    void FontChanged() override;
    int RowCount() override { return Count(); }
    // The first row to show so that lastRow stands at the bottom: for row 29 with 10 visible rows
    // it is 20. Short lists would give a negative number and are held at 0.
    int TopFor(int lastRow) override { return max(0, lastRow + 1 - VisibleRows()); }
    int VisibleRows() const override;
    bool HasBar(int) override { return !(Style() & LVS_NOSCROLL); }
    void Scrolled() override;
    int RowStartingWith(const std::string& start, int row) override {
        // Matches the beginning of the text and wraps round at the end of the list. The pointer
        // from c_str() is valid only while `start` lives, so FindRow must not keep it.
        return FindRow(row, {LVFI_STRING | LVFI_PARTIAL | LVFI_WRAP, start.c_str(), 0, {0, 0}, 0});
    }

private:
    struct Cell {
        std::string text;
        bool asks = false;  // the parent is asked for the text each time
        // I_IMAGENONE is negative, and DrawCell draws a picture only from index 0 upwards.
        int image = I_IMAGENONE;
    };
    struct Row {
        // Indexed by column, and possibly shorter than the number of columns; check the size
        // before indexing.
        std::vector<Cell> cells;
        UINT state = 0;
        LPARAM data = 0;
        int indent = 0;
    };

    LRESULT HandleRows(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    LRESULT HandleColumns(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    LRESULT HandleView(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    LRESULT HandleInput(UINT message, WPARAM wParam, LPARAM lParam, bool& handled);
    LRESULT FromHeader(NMHEADER& notice);

    bool IsVirtual() const { return Style() & LVS_OWNERDATA; }
    // The type is a number in two bits, not a flag: LVS_LIST is 3 and contains the bit of
    // LVS_REPORT, 1, so the whole field has to be compared.
    bool IsReport() const { return (Style() & LVS_TYPEMASK) == LVS_REPORT; }
    bool HasChecks() const { return m_extended & LVS_EX_CHECKBOXES; }
    int Count() const { return static_cast<int>(m_rows.size()); }
    bool Has(int row) const { return row >= 0 && row < Count(); }
    // Does not check the index; ask Has(row) first, and again after anything that lets the parent
    // run code, as it may have deleted rows.
    Row& At(int row) { return m_rows[static_cast<size_t>(row)]; }
    const Row& At(int row) const { return m_rows[static_cast<size_t>(row)]; }
    LRESULT AskHeader(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return SendMessage(m_header, message, wParam, lParam);
    }
    int ColumnCount() const { return static_cast<int>(AskHeader(HDM_GETITEMCOUNT)); }

    int Insert(const LVITEM& item);
    bool Store(const LVITEM& item);
    bool Give(LVITEM& item);
    bool Delete(int row);
    void DeleteAll();
    void Sort(PFNLVCOMPARE compare, LPARAM data, bool byIndex);
    int FindRow(int after, const LVFINDINFO& find);
    int Next(int from, UINT flags) const;

    struct Shown {
        std::string text;
        int image = I_IMAGENONE;
    };
    Shown CellOf(int row, int column);

    bool SetState(int row, UINT state, UINT mask);
    void SelectOnly(int row);
    void SelectRange(int from, int to);
    void SetFocusRow(int row);
    void ToggleCheck(int row);
    NMITEMACTIVATE ItemNotice(POINT at, int row, int column) const;

    int HeaderHeight() const;
    int StateWidth() const { return m_states.Width(HasChecks()); }
    UINT StateImageOf(int row);
    RECT RowRect(int row) const;
    RECT CellRect(int row, int column) const;
    RECT IconRect(int row, int column);  // empty, at its place, without a picture
    RECT LabelRect(int row, int column = 0);
    RECT PartRect(int row, int column, int part);
    int HitTest(POINT point, UINT& flags, int* column = nullptr);
    int ColumnWidthFor(int column, int how);

    void MeasureRows();
    void LayOut();
    void PlaceHeader();
    // Thousands of rows may follow each other: the bars wait until something is shown or asked.
    void Changed() {
        m_layoutDue = true;
        Redraw();
    }
    void RedrawRow(int row) {
        // Measured from the top of the rows without the header's height, so it may admit a row
        // just below the edge but drops none in sight. With m_top 10, height 18 and a bottom of
        // 100, row 15 (90) passes and row 16 (108) does not.
        const bool isInSight = row >= m_top && (row - m_top) * m_rowHeight < Client().bottom;
        if (Has(row) && isInSight)
            Redraw(RowRect(row));
    }

    void Press(POINT at, WPARAM keys, bool right);
    void Release();
    void PressKey(int key);
    HWND EditLabel(int row);

    // The receiver may change the colours, and with `state` take CDIS_SELECTED and CDIS_FOCUS away.
    LRESULT AskDraw(HDC dc, DWORD stage, int row, int column, const RECT& rect, COLORREF& text, COLORREF& back,
                    UINT* state = nullptr);
    void DrawRow(HDC dc, int row, bool asks);
    void DrawCell(HDC dc, int row, int column, RECT rect, COLORREF color);

    std::vector<Row> m_rows;
    int m_leastRowHeight = 0;
    HWND m_header = nullptr;
    HWND m_tips = nullptr;
    HIMAGELIST m_images[2] = {nullptr, nullptr};
    StateImages m_states{0};
    DWORD m_extended = 0;
    // CLR_NONE as m_back lets the parent paint the background; as m_textBack it means no fill
    // behind the text.
    COLORREF m_back = GetSysColor(COLOR_WINDOW), m_textColor = GetSysColor(COLOR_WINDOWTEXT), m_textBack = CLR_NONE;
    // LVM_SCROLL divides by this, so it must never become 0.
    int m_rowHeight = 18;
    // Row indexes, with -1 for none.
    int m_focus = -1, m_mark = -1, m_hotRow = -1;
    bool m_layoutDue = false;
    POINT m_pressedAt{0, 0};
    int m_pressedRow = -1;
    bool m_pressed = false;
    bool m_narrowsLater = false;  // pressed on one of several chosen rows: they may be dragged together
    LabelEdit m_label;
};

}  // namespace controls
