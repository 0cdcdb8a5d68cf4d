#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/Types.h"

// INI files: GBK text, names in any letter case, lists in the order of the file. Texts of any length.
namespace ini {

// `present` tells an empty value from none.
std::string GetString(std::string_view file, std::string_view section, std::string_view key,
                      std::string_view absent = {}, bool* present = nullptr);
int GetInt(std::string_view file, std::string_view section, std::string_view key, int absent = 0);
std::vector<std::string> Sections(std::string_view file);
std::vector<std::string> Keys(std::string_view file, std::string_view section);
std::vector<std::pair<std::string, std::string>> Entries(std::string_view file, std::string_view section);

// Keep all other lines and comments. The file is replaced as a whole; missing files and folders are made.
bool SetString(std::string_view file, std::string_view section, std::string_view key, std::string_view value);
bool SetInt(std::string_view file, std::string_view section, std::string_view key, int value);
bool DeleteKey(std::string_view file, std::string_view section, std::string_view key);
bool DeleteSection(std::string_view file, std::string_view section);

}  // namespace ini

// The well-known forms. Answers the length written, without the closing zero; size - 1 when the text was cut.
DWORD GetPrivateProfileString(LPCTSTR section, LPCTSTR key, LPCTSTR absent, char* buffer, DWORD size, LPCTSTR file);
UINT GetPrivateProfileInt(LPCTSTR section, LPCTSTR key, INT absent, LPCTSTR file);
BOOL WritePrivateProfileString(LPCTSTR section, LPCTSTR key, LPCTSTR value, LPCTSTR file);  // null deletes
