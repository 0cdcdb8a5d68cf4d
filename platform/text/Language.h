#pragma once

#include <string>
#include <string_view>

namespace text {

// Whether the user reads traditional characters: the locale is that of Hong Kong. Texts stay GBK all the same.
bool IsTraditionalLanguage();
void SetTraditionalLanguage(bool yes);  // for tests

// A text of the program, written in simplified characters, as the user reads it. Data stay as they come.
std::string InUsersCharacters(std::string_view written);

}  // namespace text
