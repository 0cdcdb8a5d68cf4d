#pragma once

#include "platform/user/CommonControls.h"

// For LVM_GETITEM: a cell that asks its parent answers LPSTR_TEXTCALLBACK or I_IMAGECALLBACK instead of asking.
constexpr UINT LVIF_NORECOMPUTE = 0x800;
