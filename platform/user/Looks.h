#pragma once

#include <string>

#include "platform/Types.h"

// The doors through which a skin gives its look to what the layer draws or makes itself. Menus: MenuPainter, Menu.h.

enum class BarPart { None, LineUp, PageUp, Thumb, PageDown, LineDown };

struct BarLook {
    RECT rect;
    bool vertical;
    bool canGoBack, canGoOn;          // the two arrows
    int arrow, thumbStart, thumbEnd;  // along the bar; no thumb when start and end are equal
    BarPart hot, pressed;
};

// Who paints the standard bars of windows and scroll-bar controls. Hits, dragging and numbers stay the layer's.
class BarPainter {
public:
    virtual ~BarPainter() = default;
    // False: the layer paints it plainly.
    virtual bool Paint(HWND window, HDC context, const BarLook& bar) = 0;
    virtual bool PaintCorner(HWND window, HDC context, const RECT& corner) = 0;
    // Of a window whose program leaves the wheel alone: whether it moves the upright bar, a line for each notch.
    virtual bool TakesWheel(HWND window) { return (void)window, false; }
};
void SetBarPainter(BarPainter* painter);
BarPainter* GetBarPainter();  // null without a skin

// What fields and calendars paint with where no system colour exists.
struct FieldColors {
    COLORREF accent, hovered, line;
    COLORREF second;        // text that matters less
    COLORREF disabledText;  // in a field
};
void SetFieldColors(const FieldColors* colors);  // null: the plain ones
FieldColors GetFieldColors();

// The user last pressed a key, not the mouse: he looks for the focus, also in a window that has just come.
bool IsKeyboardInUse();

// Called for every dialog, message boxes included, when it is initialised and not yet shown. Null: nobody is.
using DialogDresser = void (*)(HWND dialog);
void SetDialogDresser(DialogDresser dresser);
void DressDialog(HWND dialog);

// Writes the text of a tab as the control's style turns it, beside a picture of that size. Answers the picture's place.
POINT DrawTabText(HDC context, DWORD style, const RECT& tab, const std::string& text, SIZE image);

// To a list view: its rows are at least wParam pixels high.
constexpr UINT LVM_SETLEASTROWHEIGHT = 0x10F0;
// To a list box: row wParam is lParam pixels high; 0: as high as the others.
constexpr UINT LB_SETROWHEIGHT = 0x1F0;
