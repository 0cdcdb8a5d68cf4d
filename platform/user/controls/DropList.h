#pragma once

#include "platform/user/Numbers.h"

namespace controls {

// From a dropped list or calendar to the control it belongs to: close it. wParam: take what is chosen.
constexpr UINT c_closeList = WM_USER + 0x3F0;

}  // namespace controls
