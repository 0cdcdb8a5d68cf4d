#pragma once

#include "platform/text/CString.h"

CString PeriodName(short period);  // "5分钟", "周线"
