#pragma once

#include "platform/user/Looks.h"
#include "skin/theme/Image.h"

namespace skin {

// Paints scroll bars from a sheet of cells of 16: a row each for upright bars, lying bars and the corner; in a row four
// states each of the first and the second arrow, three each of the thumb and its gripper, and at 224 the track. A
// gripper is drawn only from a window's own sheet.
BarPainter& SheetBarPainter();

// A sheet for one window, whatever else it wears. An empty picture takes it away.
void SetOwnBarSheet(HWND window, const Picture& sheet);
void ForgetBarSheets();

}  // namespace skin
