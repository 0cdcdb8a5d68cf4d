#include "config/core/ShownText.h"

#include <cstdlib>
#include <string_view>

#include "platform/text/Convert.h"

namespace {

bool AskSystem() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(name);
        if (value && *value)
            return std::string_view(value).starts_with("zh_HK");
    }
    return false;
}

bool& HongKong() {
    static bool yes = AskSystem();
    return yes;
}

}  // namespace

bool IsHongKongSystem() {
    return HongKong();
}

void SetHongKongSystem(bool yes) {
    HongKong() = yes;
}

CString ShownText(const CString& stored) {
    return IsHongKongSystem() ? CString(text::ToTraditional(stored.Str())) : stored;
}

CString StoredText(const CString& shown) {
    return IsHongKongSystem() ? CString(text::ToSimplified(shown.Str())) : shown;
}
