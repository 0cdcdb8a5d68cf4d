#pragma once

#include "platform/Types.h"
#include "platform/text/CString.h"

CString ChartText(UINT id);  // of the language library
