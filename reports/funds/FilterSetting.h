#pragma once

#include <map>
#include <string>

// The kinds of stocks that the fund monitor leaves out. They are numbered from 1 in this order.
inline constexpr const char* c_filterNames[] = {"ST股", "次新股", "新股", "雷股", "创业股", "科创股"};

std::map<std::string, bool> LoadFilterSetting();  // from any thread; a name that is absent is not active
bool ToggleFilterSetting(int number);             // false when the change could not be stored
