#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

// Works on GBK text by character. The second byte of a character can be `\`, `|`, `@`, `[` or a letter, so the
// standard searches, splits and changes of case go wrong on it.
namespace text {

constexpr bool IsLeadByte(char byte) {
    const auto value = static_cast<unsigned char>(byte);
    return value >= 0x81 && value <= 0xFE;
}

constexpr bool IsTrailByte(char byte) {
    const auto value = static_cast<unsigned char>(byte);
    return value >= 0x40 && value != 0x7F && value != 0xFF;
}

// Bytes of the character at `at`: 1 or 2, and 0 at the end. A lead byte without its second one counts alone.
constexpr size_t CharBytes(const char* at, const char* end) {
    if (at >= end)
        return 0;
    return IsLeadByte(*at) && at + 1 < end && IsTrailByte(at[1]) ? 2 : 1;
}

// The same for text that ends with a zero.
constexpr size_t CharBytes(const char* at) {
    if (*at == 0)
        return 0;
    return IsLeadByte(*at) && IsTrailByte(at[1]) ? 2 : 1;
}

constexpr const char* NextChar(const char* at) {
    return at + CharBytes(at);
}
const char* PreviousChar(const char* start, const char* at);  // `start` itself at the start
size_t CharCount(std::string_view text);

// Only ASCII letters change their case.
constexpr char LowerAscii(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
}
constexpr char UpperAscii(char c) {
    return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c;
}
std::string Lower(std::string_view text);
std::string Upper(std::string_view text);

// -1, 0 or 1, blind for the case of ASCII letters.
int CompareNoCase(const char* a, const char* b);
bool EqualNoCase(std::string_view a, std::string_view b);

// Places where a character begins; npos when there is none.
size_t Find(std::string_view text, std::string_view part, size_t start = 0);
size_t FindLast(std::string_view text, std::string_view set);  // the last character that is one byte of `set`
bool EndsWith(std::string_view text, std::string_view end);

// Keeps empty pieces, also at the end; text without a separator is one piece.
std::vector<std::string> Split(std::string_view text, std::string_view separator);

// The longest start of at most `bytes` bytes that ends with a whole character.
std::string_view Cut(std::string_view text, size_t bytes);

// Copies into a field of fixed size, cut at a whole character, always ended by a zero.
void Copy(char* field, size_t size, std::string_view text);
template <size_t Size>
void Copy(char (&field)[Size], std::string_view text) {
    Copy(field, Size, text);
}

// Takes off ASCII blanks, tabs and line ends.
std::string_view Trim(std::string_view text);

}  // namespace text
