#pragma once

#include "diagram/foundation/Api.h"
#include "platform/Types.h"

class CFont;

// Colours and fonts of tables and panels by small numbers, from the settings.
class PLOTBASE_API DrawTool {
public:
    static COLORREF GetColor(WORD code);
    static CFont* GetFont(WORD code, bool scaled);  // belongs to the settings; null for 0 and above 15
    static void EmptyCache();                       // colours
    static void EmptyFontCache();
};
