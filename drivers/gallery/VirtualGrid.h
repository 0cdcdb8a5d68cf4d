/*
 * Declares the entry to the page with the million-row grid.
 */
#pragma once

#include "platform/Types.h"

void VirtualGridPage(HWND page);
