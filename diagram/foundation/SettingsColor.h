#pragma once

#include "diagram/foundation/Api.h"
#include "platform/Types.h"

class CFont;

// A colour or font item of the current settings; `absent` while the settings or the item are missing.
PLOTBASE_API COLORREF SettingsColor(int item, COLORREF absent);
PLOTBASE_API CFont* SettingsFont(int item, bool scaled = false);
