#pragma once

#include "platform/user/Looks.h"
#include "skin/theme/Image.h"

namespace skin {

// Paints scroll bars from a sheet of cells of 16: a row each for upright bars, lying bars and the corner; in a row four
// states each of the first arrow, the second arrow and the thumb, and at 224 the track.
BarPainter& SheetBarPainter();

// A sheet for one window, whatever else it wears. An empty picture takes it away.
void SetOwnBarSheet(HWND window, const Picture& sheet);
void ForgetBarSheets();

}  // namespace skin
