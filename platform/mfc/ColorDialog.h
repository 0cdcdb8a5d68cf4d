#pragma once

#include "platform/mfc/Wnd.h"

// Always so: the dialog begins with the given colour and shows its whole chooser.
constexpr DWORD CC_RGBINIT = 0x1, CC_FULLOPEN = 0x2, CC_ANYCOLOR = 0x100;

// Asks for a colour: from a palette, a rainbow or by its numbers.
class CColorDialog {
public:
    static constexpr int c_redId = 706, c_greenId = 707, c_blueId = 708, c_paletteId = 720, c_rainbowId = 710;

    explicit CColorDialog(COLORREF color = 0, DWORD = 0, CWnd* parent = nullptr) : m_color(color), m_parent(parent) {}

    INT_PTR DoModal();
    COLORREF GetColor() const { return m_color; }

private:
    COLORREF m_color;
    CWnd* m_parent;
};
