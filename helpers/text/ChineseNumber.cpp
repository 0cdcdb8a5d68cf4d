/*
 * Writes a number in Chinese numerals. The value is printed with six decimals, its whole part is
 * read in groups of four digits joined by 万 and 亿, and the decimals follow digit by digit.
 */
#include <array>

#include "helpers/text/ValueFormat.h"

namespace {

constexpr std::array<const char*, 10> c_numerals = {"零", "一", "二", "三", "四", "五", "六", "七", "八", "九"};
constexpr std::array<const char*, 4> c_places = {"", "十", "百", "千"};

CString ReadGroup(const CString& digits) {  // up to four
    CString text;
    bool zero = false;
    for (int i = 0; i < digits.GetLength(); ++i) {
        const int digit = digits[i] - '0';
        // A run of zeros is read as one 零, and only once another digit follows: 1005 gives 一千零五,
        // 1500 gives 一千五百.
        if (digit != 0) {
            if (zero && !text.IsEmpty())
                text += c_numerals[0];
            text += c_numerals[digit];
            text += c_places[digits.GetLength() - 1 - i];
        }
        zero = digit == 0;
    }
    return text;
}

// Empty for zeros alone. `inner`: digits stand before these, so a gap between them is read as one 零.
CString ReadWhole(const CString& digits, bool inner) {
    const int length = digits.GetLength();
    CString text;
    if (length <= 4) {
        text = ReadGroup(digits);
    } else {
        const int low = length > 8 ? 8 : 4;
        text = ReadWhole(digits.Left(length - low), inner);
        if (!text.IsEmpty())
            text += low == 8 ? "亿" : "万";
        text += ReadWhole(digits.Right(low), inner || !text.IsEmpty());
    }
    // 10005 splits into 1 and 0005, and the gap makes it 一万零五. In 100000005 the inner call has
    // already put the 零 there, so it must not be added twice.
    if (inner && digits[0] == '0' && !text.IsEmpty() && text.Left(2) != c_numerals[0])
        return c_numerals[0] + text;
    return text;
}

}  // namespace

CString FormatChineseNumber(double value) {
    // Written as a negation so that NaN ends here too, along with negative values and those too
    // small for six decimals.
    if (!(value >= 1e-6))
        return c_numerals[0];
    CString printed;
    printed.Format("%f", value);
    const int point = printed.Find('.');
    // Infinity prints without a point. It gives an empty text, as do numbers with 20 or more whole
    // digits.
    if (point < 0 || point >= 20)
        return "";
    CString text = ReadWhole(printed.Left(point), false);
    if (text.IsEmpty())
        text = c_numerals[0];
    const CString fraction = printed.Mid(point + 1).TrimRight('0');
    if (!fraction.IsEmpty())
        text += "点";
    for (int i = 0; i < fraction.GetLength(); ++i)
        text += c_numerals[fraction[i] - '0'];
    return text;
}
