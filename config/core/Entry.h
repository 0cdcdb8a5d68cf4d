#pragma once

#include "config/QuoteConfig.h"
#include "platform/text/CString.h"

// The one manager; null after the library's end.
IQXInterfaceMng* ConfigManager();
CString ConfigText(int id, const char* section);  // of the string table

// Called by the plug-in manager.
#define SETTARA_ENTRY extern "C" __attribute__((visibility("default")))
SETTARA_ENTRY int InitEntity();
SETTARA_ENTRY int UninitEntity();
SETTARA_ENTRY void* GetServiceObject(const char* name, void* parameter);
