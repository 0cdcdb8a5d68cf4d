#pragma once

#include "platform/Types.h"

// What all screens show, with the windows of other programs; its corner is at SM_XVIRTUALSCREEN, SM_YVIRTUALSCREEN.
// Without a display: our own windows on black. The bitmap is the caller's.
HBITMAP CaptureDesktop();
