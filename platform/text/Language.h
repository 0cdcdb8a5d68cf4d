#pragma once

namespace text {

// Whether the user reads traditional characters: the locale is that of Hong Kong. Texts stay GBK all the same.
bool IsTraditionalLanguage();
void SetTraditionalLanguage(bool yes);  // for tests

}  // namespace text
