#pragma once

#include <string>
#include <string_view>

// What people type and paste where a number or a code is wanted. Callable from any thread.
namespace text {

// An input method may write the signs of ASCII as wide as Chinese characters.
std::string PlainSigns(std::string_view typed);

std::string WithoutThousands(std::string_view number);  // "1,234,567" without the commas; others stay

// As numbers are read: with plain signs and "." for "。", without thousands' commas, a "+" and blanks around it. What
// is no number stays none.
std::string PlainNumber(std::string_view typed);

}  // namespace text
