/*
 * Decides from the environment, at the first question, whether texts are turned into traditional
 * characters, and keeps the answer in an atomic that SetTraditionalLanguage can replace.
 */
#include "platform/text/Language.h"

#include <atomic>
#include <cstdlib>

#include "platform/text/Convert.h"

namespace text {
namespace {

bool IsLocaleOfHongKong() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* const value = getenv(name);
        // The first variable that is not empty decides, even against a later one.
        if (value && *value)
            return std::string_view(value).starts_with("zh_HK");
    }
    return false;
}

std::atomic<bool>& Traditional() {
    static std::atomic<bool> answer = IsLocaleOfHongKong();
    return answer;
}

}  // namespace

bool IsTraditionalLanguage() {
    return Traditional();
}

void SetTraditionalLanguage(bool yes) {
    Traditional() = yes;
}

CString InUsersCharacters(std::string_view written) {
    return IsTraditionalLanguage() ? ToTraditional(written) : std::string(written);
}

}  // namespace text
