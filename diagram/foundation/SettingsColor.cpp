/*
 * Finds an item in two steps, first the settings interface and then the item in it, and a null at
 * either step ends in the fallback.
 */
#include "diagram/foundation/SettingsColor.h"

#include "config/Color.h"
#include "config/FindSettings.h"
#include "config/Font.h"

COLORREF SettingsColor(int item, COLORREF absent) {
    IQxColor* colors = FindSettings(&IQXInterfaceMng::GetColor);
    ColorProperty* color = colors ? colors->GetColorItem(item, "") : nullptr;
    return color ? color->color : absent;
}

CFont* SettingsFont(int item, bool scaled) {
    IQxFont* fonts = FindSettings(&IQXInterfaceMng::GetFont);
    FontProperty* font = fonts ? fonts->GetFontItem(item) : nullptr;
    if (!font)
        return nullptr;
    // A font without a scaled variant still comes back, unscaled.
    return scaled && font->scaledFont ? font->scaledFont : font->font;
}
