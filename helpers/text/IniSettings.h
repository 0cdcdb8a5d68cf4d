#pragma once

#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

// INI files as the settings use them. Readers answer false, with 0 or an empty text, when the file does not exist.
bool ReadIniInt(const char* section, const char* key, int& out, const char* path);  // 2147483647 counts as absent
bool ReadIniString(const char* section, const char* key, CString& out, const char* path);  // empty counts as absent
CString GetIniString(const char* section, const char* key, const char* absent, const char* path);
bool ReadIniKeys(const char* section, CStringArray& out, const char* path);
int GetIniSectionNames(const char* section, CStringArray& out, const char* path);  // null: the sections, else its keys
bool WriteIniString(const char* section, const char* key, const char* value, const char* path);  // only existing files
