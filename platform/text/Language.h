#pragma once

#include <string_view>

#include "platform/text/CString.h"

namespace text {

// Whether the user reads traditional characters: the locale is that of Hong Kong. Texts stay GBK all the same.
bool IsTraditionalLanguage();
void SetTraditionalLanguage(bool yes);  // for tests

// A text of the program, written in simplified characters, as the user reads it. Data stay as they come.
CString InUsersCharacters(std::string_view written);

// The same with data in the places of "%s" and the like, patterns as in FormatText.
template <class Value, class... Values>
CString InUsersCharacters(const char* written, const Value& value, const Values&... values) {
    return FormatText(InUsersCharacters(written), {FormatValue(value), FormatValue(values)...});
}

}  // namespace text
