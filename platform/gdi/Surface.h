#pragma once

#include <functional>
#include <vector>

#include "platform/Types.h"
#include "platform/gdi/Pixels.h"
#include "platform/gdi/Region.h"

// The bridge to the window layer: contexts on its pictures, and what it needs of drawing objects.
namespace gdi {

struct ContextPlace {
    PixelsPtr pixels;
    POINT origin{0, 0};     // where (0, 0) of the context lies in the picture
    Region clip;            // what may be painted, in coordinates of the picture
    HWND window = nullptr;  // for WindowFromDC
    // Called by CloseContext with the rectangle (of the picture) that drawings touched; empty: nothing was drawn.
    std::function<void(HDC, const RECT& drawn)> released;
};

HDC OpenContext(ContextPlace place);
// Ends a context of OpenContext. False: no such context, nothing is called.
bool CloseContext(HDC context);
HWND ContextWindow(HDC context);
// The picture a context draws on and where its (0, 0) lies there; null for a printer or a dead handle.
PixelsPtr ContextPixels(HDC context, POINT* origin = nullptr);
// Whoever writes to the picture of a context by hand says so, in coordinates of that picture.
void ContextTouched(HDC context, const RECT& drawn);

// The region behind a handle (SetWindowRgn, GetUpdateRgn); an empty one for a dead handle.
Region RegionOf(HRGN region);
bool SetRegion(HRGN region, const Region& value);
HRGN NewRegion(const Region& value);

// The picture of a cursor or icon for the display. False for one of the system's own cursors: see SystemCursorId.
struct PointerPicture {
    PixelsPtr pixels;
    POINT hotSpot{0, 0};
};
bool GetPointerPicture(HICON icon, PointerPicture& picture);
// 32512 for the arrow, 32513 for the text cursor and so on; 0 for cursors with a picture.
int SystemCursorId(HCURSOR cursor);

// Open drawing objects of the process, without the stock ones: tests look for leaks.
struct ObjectCounts {
    int contexts = 0, pens = 0, brushes = 0, fonts = 0, bitmaps = 0, regions = 0, icons = 0, imageLists = 0;
    int All() const { return contexts + pens + brushes + fonts + bitmaps + regions + icons + imageLists; }
    bool operator==(const ObjectCounts&) const = default;
};
ObjectCounts CountObjects();

// What GetDeviceCaps tells of the screen; 1920 x 1080 until the display says otherwise.
void SetScreenSize(SIZE size);
SIZE ScreenSize();

// Before the application object of Qt is made: our own font settings, so that widths are equal on every machine.
void PrepareFonts();

}  // namespace gdi
