#pragma once

#include "formula/grid/GridColumnTrait.h"

// How the rows of a grid are drawn.
class CGridRowTrait {
public:
    virtual ~CGridRowTrait() = default;
    virtual void PaintRow(CGridListCtrlEx&, NMLVCUSTOMDRAW*, LRESULT& /*result*/) {}
};

// Colours, others for odd rows, the grid's font, and the frame of the focus cell.
class CGridRowTraitText : public CGridRowTrait {
public:
    void SetColors(COLORREF text, COLORREF back) { m_colors = {text, back}; }
    void SetAlternateColors(COLORREF text, COLORREF back) { m_alternateColors = {text, back}; }
    void SetUnselectedFocusCell(bool on) { m_unselectedFocusCell = on; }

    void PaintRow(CGridListCtrlEx& grid, NMLVCUSTOMDRAW* draw, LRESULT& result) override;
    virtual bool GetRowTextColor(int row, COLORREF& color) { return PickColor(row, &Colors::text, color); }
    virtual bool GetRowBackColor(int row, COLORREF& color) { return PickColor(row, &Colors::back, color); }

private:
    struct Colors {
        COLORREF text = c_unsetColor;
        COLORREF back = c_unsetColor;
    };

    bool PickColor(int row, COLORREF Colors::*which, COLORREF& color) const;
    LRESULT ColorRow(CGridListCtrlEx& grid, int row, NMLVCUSTOMDRAW* draw);
    LRESULT BeginRow(CGridListCtrlEx& grid, int row, NMLVCUSTOMDRAW* draw);
    LRESULT BeginCell(CGridListCtrlEx& grid, int row, NMLVCUSTOMDRAW* draw);

    Colors m_colors;
    Colors m_alternateColors;
    bool m_unselectedFocusCell = true;  // so it stands out of its row
    CBorrowedFont m_font;
};
