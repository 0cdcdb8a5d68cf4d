#pragma once

#include "platform/Types.h"

class CFont;

// A colour or font item of the current settings; `absent` while the settings or the item are missing.
COLORREF SettingsColor(int item, COLORREF absent);
CFont* SettingsFont(int item, bool scaled = false);
