#pragma once

#include "platform/text/CString.h"

// Only a program of the installation gets the parameter.
void LaunchIndependentTrade(const CString& path, const CString& parameter, int type, const CString& broker);

void LaunchTradeOfMenu(const CString& entry);  // "type@@@broker@@@path@@@parameter"
bool LaunchDefaultTrade();                     // false: the user has none, or its file is gone
