#include <atomic>

#include "platform/gdi/Objects.h"

// The system's colours and their brushes.
namespace {

std::atomic<COLORREF> g_colors[COLOR_MENUBAR + 1] = {
    RGB(200, 200, 200),  // scroll bar
    RGB(58, 111, 163),   // desktop; skins take it for "colour unknown", so nothing else has this colour
    RGB(153, 180, 209),  // active caption
    RGB(191, 205, 219),  // inactive caption
    RGB(240, 240, 240),  // menu
    RGB(255, 255, 255),  // window
    RGB(100, 100, 100),  // window frame
    RGB(0, 0, 0),        // menu text
    RGB(0, 0, 0),        // window text
    RGB(0, 0, 0),        // caption text
    RGB(180, 180, 180),  // active border
    RGB(244, 247, 252),  // inactive border
    RGB(171, 171, 171),  // work area
    RGB(0, 120, 215),    // highlight
    RGB(255, 255, 255),  // highlighted text
    RGB(240, 240, 240),  // button face
    RGB(160, 160, 160),  // button shadow
    RGB(109, 109, 109),  // grey text
    RGB(0, 0, 0),        // button text
    RGB(67, 78, 84),     // inactive caption text
    RGB(255, 255, 255),  // button highlight
    RGB(105, 105, 105),  // dark shadow
    RGB(227, 227, 227),  // light edge
    RGB(0, 0, 0),        // tool-tip text
    RGB(255, 255, 225),  // tool-tip background
    RGB(0, 0, 0),        // 25 has no meaning
    RGB(0, 102, 204),    // links
    RGB(185, 209, 234),  // end of the active caption
    RGB(215, 228, 242),  // end of the inactive caption
    RGB(0, 120, 215),    // highlighted menu item
    RGB(240, 240, 240),  // menu bar
};

bool IsColor(int index) {
    return index >= 0 && index <= COLOR_MENUBAR;
}

}  // namespace

COLORREF GetSysColor(int index) {
    return IsColor(index) ? g_colors[index].load(std::memory_order_relaxed) : 0;
}

HBRUSH GetSysColorBrush(int index) {
    static std::atomic<HBRUSH> brushes[COLOR_MENUBAR + 1] = {};
    if (!IsColor(index))
        return nullptr;
    HBRUSH brush = brushes[index].load();
    if (brush)
        return brush;
    brush = static_cast<HBRUSH>(gdi::Enter(new gdi::BrushObject(BS_SOLID, GetSysColor(index)), true));
    HBRUSH earlier = nullptr;
    return brushes[index].compare_exchange_strong(earlier, brush) ? brush : earlier;
}

BOOL SetSysColors(int count, const int* indices, const COLORREF* colors) {
    for (int i = 0; i < count; ++i) {
        if (!IsColor(indices[i]))
            return FALSE;
        g_colors[indices[i]] = colors[i] & 0xFFFFFF;
        static_cast<gdi::BrushObject*>(gdi::Find(GetSysColorBrush(indices[i])))->color = colors[i] & 0xFFFFFF;
    }
    return TRUE;
}
