#pragma once

#include "platform/user/Numbers.h"

namespace controls {

// From the list of a combo box to its combo box: close it. wParam: take the chosen item.
constexpr UINT c_closeList = WM_USER + 0x3F0;

}  // namespace controls
