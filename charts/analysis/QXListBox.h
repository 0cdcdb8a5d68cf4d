#pragma once

#include "platform/mfc/Controls.h"

// A list whose lines are the ten steps of a colour scale; the selected one has a frame. To be created owner-drawn with
// variable heights and strings.
class CQXListBox : public CListBox {
public:
    enum Scale { warm = 1, cool = 2 };

    static COLORREF LineColor(int scale, int line, COLORREF base);

    void DrawItem(DRAWITEMSTRUCT* item) override;
    void MeasureItem(MEASUREITEMSTRUCT* item) override;

    int m_nScale = warm;
    COLORREF m_clrWarm = RGB(255, 128, 0);  // its green is the scale's own
    COLORREF m_clrCool = RGB(0, 0, 255);    // only its red counts

private:
    void OnSelChange() { Invalidate(FALSE); }
    DECLARE_MESSAGE_MAP()
};
