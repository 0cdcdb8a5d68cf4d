#pragma once

#include <string>
#include <string_view>

// Small values kept for each user of the machine, outside the installation: frame placement, identifiers.
// Keys look like "Velmora\Settings" and hold named values.
namespace userstore {

std::string GetString(std::string_view key, std::string_view name, std::string_view absent = {},
                      bool* present = nullptr);
int GetInt(std::string_view key, std::string_view name, int absent = 0);
bool SetString(std::string_view key, std::string_view name, std::string_view value);
bool SetInt(std::string_view key, std::string_view name, int value);
bool Delete(std::string_view key, std::string_view name);

}  // namespace userstore
