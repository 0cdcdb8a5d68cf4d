#pragma once

// Called by the plug-in manager.
#define LEXICANA_ENTRY extern "C" __attribute__((visibility("default")))
LEXICANA_ENTRY int InitEntity();
LEXICANA_ENTRY int UninitEntity();
LEXICANA_ENTRY void* GetServiceObject(const char* name, void* parameter);
