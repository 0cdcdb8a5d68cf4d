#pragma once

#include "platform/Types.h"
#include "platform/text/CString.h"

// A text of the language library; `absent` while there is none.
CString ChartText(UINT id, const char* absent);
