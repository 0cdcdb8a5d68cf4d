#pragma once

#include "platform/Types.h"

// A report with grids and all kinds of charts, to sort, copy, print, save and open.
void ReportPage(HWND page);
