#include "diagram/foundation/SettingsColor.h"

#include "config/Color.h"
#include "config/Font.h"
#include "config/QuoteConfig.h"
#include "outside/hostora/ModulePluginMgr.h"

namespace {

IQXInterfaceMng* Settings() {
    return static_cast<IQXInterfaceMng*>(
        IModulePluginMgr::getInstance()->GetServiceObject("Settara.QuoteConfig", nullptr));
}

}  // namespace

COLORREF SettingsColor(int item, COLORREF absent) {
    IQXInterfaceMng* settings = Settings();
    IQxColor* colors = settings ? settings->GetColor() : nullptr;
    ColorProperty* color = colors ? colors->GetColorItem(item, "") : nullptr;
    return color ? color->color : absent;
}

CFont* SettingsFont(int item, bool scaled) {
    IQXInterfaceMng* settings = Settings();
    IQxFont* fonts = settings ? settings->GetFont() : nullptr;
    FontProperty* font = fonts ? fonts->GetFontItem(item) : nullptr;
    if (!font)
        return nullptr;
    return scaled && font->scaledFont ? font->scaledFont : font->font;
}
