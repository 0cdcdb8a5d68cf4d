#pragma once

#include <vector>

#include "platform/Types.h"
#include "platform/text/CString.h"

class IScaleOwner;

// A piece of a pane's title line.
struct CToptextType {
    enum Flag { arrow = 1, highlighted = 2 };

    CString strText;
    double dValue = 0;  // shown behind the text; 0: none
    COLORREF crColor = 0;
    int nDecimals = 0;
    int nFlags = 0;
    int nIcon = -1;  // among the title icons
    IScaleOwner* pOwner = nullptr;
};

using TitleItems = std::vector<CToptextType>;

inline CToptextType MakeTitleTextItem(const CString& text, COLORREF color, IScaleOwner* owner, int icon = -1,
                                      int decimals = 0, int flags = 0, double value = 0) {
    return {text, value, color, decimals, flags, icon, owner};
}
