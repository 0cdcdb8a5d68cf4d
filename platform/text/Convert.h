#pragma once

#include <string>
#include <string_view>

// Between the code pages, by table: the process's locale has no say. What cannot be converted becomes "?".
// Callable from any thread.
namespace text {

std::string GbkToUtf8(std::string_view gbk);
std::string Utf8ToGbk(std::string_view utf8);
std::u16string GbkToUtf16(std::string_view gbk);
std::string Utf16ToGbk(std::u16string_view utf16);

std::u16string Utf8ToUtf16(std::string_view utf8);
std::string Utf16ToUtf8(std::u16string_view utf16);
bool IsUtf8(std::string_view bytes);

std::string GbkToMarkedUtf8(std::string_view gbk);  // with the mark by which other programs know UTF-8: for files

std::string GbkToBig5(std::string_view gbk);  // character by character, without changing its form
std::string Big5ToGbk(std::string_view big5);

// Between simplified and traditional characters; both stay GBK.
std::string ToTraditional(std::string_view gbk);
std::string ToSimplified(std::string_view gbk);

}  // namespace text
