#pragma once

#include <string>

#include "platform/Types.h"

// Which skin a window gets. True: it wears one now.
namespace skin {

enum TypeCode { TYPE_FRAME = 1000, TYPE_SCROLL_BAR = 1022, TYPE_FRAME_WITHOUT_CAPTION = -1, TYPE_CALENDAR = -2 };

bool SubclassByClassName(HWND window, const std::string& name);
bool SubclassByType(HWND window, int code, const std::string& name);
bool SubclassById(HWND window);
void SubclassChildren(HWND window);

// Keeps the frame skin away from a window, or lets it come again.
void ExcludeFrame(HWND window, bool exclude);

}  // namespace skin
