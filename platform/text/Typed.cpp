/*
 * Turns typed text into plain ASCII numbers step by step: wide signs first, then the point, the
 * blanks, a plus sign and last the commas, as the later steps look for the plain signs that the
 * earlier ones leave. Nothing is refused, so "5元" comes out unchanged.
 */
#include "platform/text/Typed.h"

#include <algorithm>

#include "platform/text/Gbk.h"

namespace text {

// By its second byte. Two of the row are no ASCII: the yuan, where "$" would be, and a line.
static bool IsSign(char second) {
    const auto byte = static_cast<unsigned char>(second);
    return byte > 0xA0 && byte < 0xFE && byte != 0xA4;
}

std::string PlainSigns(std::string_view typed) {
    constexpr char c_signs = '\xA3';
    std::string plain;
    const char* const end = typed.data() + typed.size();
    for (const char* at = typed.data(); at < end;) {
        const size_t bytes = CharBytes(at, end);
        const std::string_view sign(at, bytes);
        if (sign == "　")
            plain += ' ';
        else if (bytes == 2 && *at == c_signs && IsSign(at[1]))
            plain += static_cast<char>(at[1] & 0x7F);
        else
            plain += sign;
        at += bytes;
    }
    return plain;
}

std::string WithoutThousands(std::string_view number) {
    const size_t whole = std::min(number.find('.'), number.size());
    std::string plain(number);
    // Reads the places from `number` and erases from the right, so they hold in `plain` too.
    // "1,234,567.125" loses the commas at 5 and 1; "1,5" is too short to lose one.
    for (size_t at = whole; at > 4 && number[at - 4] == ','; at -= 4)
        plain.erase(at - 4, 1);
    return plain;
}

std::string PlainNumber(std::string_view typed) {
    std::string plain = PlainSigns(typed);
    if (const size_t point = Find(plain, "。"); point != std::string::npos)
        plain.replace(point, 2, ".");
    std::string_view number = Trim(plain);
    if (number.size() > 1 && number[0] == '+' && number[1] != '-')
        number.remove_prefix(1);
    return WithoutThousands(number);
}

}  // namespace text
