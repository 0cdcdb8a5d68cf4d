#pragma once

#include <memory>

#include "config/QuoteConfig.h"

class CQXConfigMgr;

// The one manager; null after the library's end.
IQXInterfaceMng* ConfigManager();

class CString;
CString ConfigText(int id, const char* section);  // of the string table
