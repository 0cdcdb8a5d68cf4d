/*
 * Derives special cells from the text cell, each replacing only the steps in which it differs.
 * Combo, date and numeric cells bring another editor through CreateEditor and leave Edit alone,
 * while the check box overrides Edit itself. Check and URL cells remember where they were last
 * drawn, because a mouse point reaches them relative to the cell's corner and without a rectangle.
 */
#pragma once

#include "controls/GridCell.h"
#include "platform/mfc/Containers.h"
#include "platform/system/Clock.h"

// The kinds of cell: grid.SetCellType(row, col, RUNTIME_CLASS(CGridCellCombo)).

// Its state has GVIS_CHECKED while the box is on. The space bar toggles it too.
class WIDGETRA_API CGridCellCheck : public CGridCell {
    DECLARE_DYNCREATE(CGridCellCheck)

public:
    void GetCheckBoxRect(RECT* box) const;

    BOOL Draw(CDC* dc, int row, int col, CRect rect, BOOL erase = TRUE) override;
    BOOL GetTextRect(RECT* rect) override;
    CSize GetCellExtent(CDC* dc) override;
    BOOL Edit(int row, int col, CRect rect, CPoint point, UINT id, UINT key) override;
    void OnClickDown(CPoint point) override;
    void SetCoords(int row, int col) override { m_place = {row, col}; }

private:
    void Toggle();

    // Kept because OnClickDown is given a point but neither row nor column.
    CCellID m_place;
    CRect m_rect;  // as last drawn
};

class WIDGETRA_API CGridCellCombo : public CGridCell {
    DECLARE_DYNCREATE(CGridCellCombo)

public:
    static const CRuntimeClass* GetThisClass() { return RUNTIME_CLASS(CGridCellCombo); }
    // The assignment of the text cell knows nothing of the options and the style, which exist only
    // here.
    void operator=(const CGridCellBase& source) override;
    void SetOptions(const CStringArray& options) { m_options = options; }
    void SetStyle(DWORD style) { m_style = style; }
    DWORD GetStyle() const { return m_style; }

    CWnd* GetEditWnd() const override;
    BOOL Draw(CDC* dc, int row, int col, CRect rect, BOOL erase = TRUE) override;
    CSize GetCellExtent(CDC* dc) override;

protected:
    CWnd* CreateEditor(int row, int col, const CRect& rect, UINT id, UINT key) override;

private:
    CStringArray m_options;
    // With this style the user may also type a text that is not in the list.
    DWORD m_style = CBS_DROPDOWN;
};

class WIDGETRA_API CGridCellDateTime : public CGridCell {
    DECLARE_DYNCREATE(CGridCellDateTime)

public:
    void operator=(const CGridCellBase& source) override;
    void SetTime(const CTime& time) { m_time = time; }  // what the editor starts with
    CSize GetCellExtent(CDC* dc) override;

protected:
    CWnd* CreateEditor(int row, int col, const CRect& rect, UINT id, UINT key) override;

private:
    // Taken when the cell is made, not when its editor opens.
    CTime m_time = CTime::GetCurrentTime();
};

// Differs from the text cell in its editor alone; what is stored is still a text.
class WIDGETRA_API CGridCellNumeric : public CGridCell {
    DECLARE_DYNCREATE(CGridCellNumeric)

protected:
    CWnd* CreateEditor(int row, int col, const CRect& rect, UINT id, UINT key) override;
};

class WIDGETRA_API CGridURLCell : public CGridCell {
    DECLARE_DYNCREATE(CGridURLCell)

public:
    static BOOL HasUrlPrefix(const CString& text);
    BOOL GetUrlAtPoint(CPoint point, CString& url);  // as it is opened, and only when that is safe

    COLORREF GetTextClr() const override;
    BOOL Draw(CDC* dc, int row, int col, CRect rect, BOOL erase = TRUE) override;
    void OnClick(CPoint point) override;
    BOOL OnSetCursor() override;

private:
    CRect m_rect;  // as last drawn
};
