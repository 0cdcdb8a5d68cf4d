#pragma once

#include "platform/Types.h"

// The pages of the controls library.
void GridsPage(HWND page);
void SmallControlsPage(HWND page);
