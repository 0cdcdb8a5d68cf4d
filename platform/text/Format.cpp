/*
 * Prints values into a printf pattern, led by the type that a value brought along rather than by
 * the letter in the pattern. Run copies plain text and hands what follows a percent sign to Read,
 * which gathers flags, width, precision and letter; Print then picks a printer by the kind of the
 * value. Numbers and pointers end in PrintWith, where snprintf makes the digits, while texts are
 * cut and padded here by whole GBK characters. A `*` and a directive draw from the same row of
 * values, from left to right.
 */
#include "platform/text/Format.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>

#include "platform/text/Gbk.h"

namespace text {
namespace {

constexpr int c_widest = 10000;  // patterns also come from files

// What stands between a "%" and its letter, the letter included. A precision below 0 means that
// none was given, and a conversion of 0 that the pattern ended before a letter came.
struct Directive {
    std::string flags;
    int width = 0;
    int precision = -1;
    bool wide = false;    // asks for 64 bits
    bool narrow = false;  // asks for 16 bits
    char conversion = 0;
};

// For one Run: the result is moved out at its end. The values are borrowed, so they must outlive
// the run.
class Formatter {
public:
    Formatter(const FormatValue* first, const FormatValue* last) : m_next(first), m_end(last) {}

    std::string Run(const char* at) {
        while (*at) {
            const char* stop = strchr(at, '%');  // never a second byte
            if (!stop) {
                m_out += at;
                break;
            }
            m_out.append(at, stop);
            at = stop + 1;
            if (*at == '%') {
                m_out += *at++;
                continue;
            }
            Directive directive;
            const char* const end = Read(at, directive);
            // strchr also finds the closing zero of its list, so a conversion of 0 needs its own
            // test. `n` ends as a print of the value; snprintf does not get to see it.
            if (!strchr("diouxXcCeEfFgGaAsSpn", directive.conversion) || !directive.conversion) {
                m_out += '%';  // a percent sign of the text itself: "涨幅% 为"
                continue;
            }
            at = end;
            if (m_next != m_end)
                Print(directive, *m_next++);
        }
        return std::move(m_out);
    }

private:
    const char* Read(const char* at, Directive& directive) {
        for (; *at && strchr("-+ #0", *at); ++at)
            directive.flags += *at;
        directive.width = ReadNumber(at);
        if (directive.width < 0) {
            directive.flags += '-';
            directive.width = -directive.width;
        }
        if (*at == '.') {
            ++at;
            directive.precision = ReadNumber(at);
        }
        return ReadConversion(at, directive);
    }

    int ReadNumber(const char*& at) {
        long long number = 0;
        if (*at == '*') {
            ++at;
            if (m_next != m_end)
                number = (m_next++)->m_signed;
        } else {
            // Held down at each digit, so that a long row of digits cannot overflow.
            for (; *at >= '0' && *at <= '9'; ++at)
                number = std::min<long long>(number * 10 + (*at - '0'), c_widest);
        }
        return static_cast<int>(std::clamp<long long>(number, -c_widest, c_widest));
    }

    const char* ReadConversion(const char* at, Directive& directive) {
        // A lone `l` changes nothing, since the value knows its own size; `ll` sets `wide` at its
        // first letter. For "I64" two steps are taken here and the third by the loop.
        for (; *at && strchr("hlLqjztwI", *at); ++at) {
            if (strncmp(at, "I64", 3) == 0 || strncmp(at, "I32", 3) == 0) {
                directive.wide = at[1] == '6';
                at += 2;
            } else if (*at == 'h') {
                directive.narrow = true;
            } else if (*at != 'l' || at[1] == 'l') {
                directive.wide = true;
            }
        }
        if (*at)
            directive.conversion = *at++;
        return at;
    }

    void Print(const Directive& directive, const FormatValue& value) {
        switch (value.m_kind) {
            case FormatValue::Text:
                return PrintText(directive, value.m_text ? value.m_text : "");
            case FormatValue::Pointer:
                return PrintWith(directive, "p", value.m_pointer);
            case FormatValue::Real:
                return PrintReal(directive, value.m_real);
            default:
                return PrintInteger(directive, value);
        }
    }

    // snprintf would count bytes and could halve a character: `%.5s` of "上证指数" must give 4 bytes,
    // as a third character would make 6.
    void PrintText(const Directive& directive, const char* text) {
        size_t length = 0;
        const size_t most = directive.precision < 0 ? SIZE_MAX : directive.precision;
        while (const size_t step = CharBytes(text + length)) {
            if (length + step > most)
                break;
            length += step;
        }
        const size_t blanks = std::max<size_t>(directive.width, length) - length;
        const bool left = directive.flags.find('-') != std::string::npos;
        m_out.append(left ? 0 : blanks, ' ').append(text, length).append(left ? blanks : 0, ' ');
    }

    void PrintReal(const Directive& directive, double value) {
        if (strchr("eEfFgGaA", directive.conversion))
            return PrintWith(directive, std::string(1, directive.conversion).c_str(), value);
        // Below 9e18 the cast fits into 64 bits, so 3.9 under `%d` gives 3; infinities, NaN and
        // larger values go on to "g".
        if (strchr("diuxXo", directive.conversion) && std::isfinite(value) && std::fabs(value) < 9e18)
            return PrintInteger(directive, FormatValue(static_cast<long long>(value)));
        PrintWith(directive, "g", value);
    }

    void PrintInteger(const Directive& directive, const FormatValue& value) {
        const bool isSigned = value.m_kind == FormatValue::Signed;
        if (strchr("eEfFgGaA", directive.conversion)) {
            const double real = isSigned ? static_cast<double>(value.m_signed) : static_cast<double>(value.m_unsigned);
            return PrintReal(directive, real);
        }
        if (directive.conversion == 'c' || directive.conversion == 'C') {
            const char text[2] = {static_cast<char>(value.m_signed), 0};
            return PrintText(directive, text);
        }
        // A value of up to 32 bits is shown as 32 bits, whatever its sign, as printf does.
        const bool asUnsigned = strchr("uxXo", directive.conversion) != nullptr;
        // 5000000000 under `%d` keeps its 8 bytes, while 0xFFFFFFFFu has 4 and comes out as -1;
        // with "%I64d" it stays 4294967295.
        const size_t bytes = directive.narrow ? 2 : directive.wide ? 8 : std::max<size_t>(4, value.m_bytes);
        const long long number = Shown(value.m_signed, bytes, asUnsigned);
        const char conversion[] = {'l', 'l', asUnsigned ? directive.conversion : 'd', 0};
        PrintWith(directive, conversion, number);
    }

    static long long Shown(long long number, size_t bytes, bool asUnsigned) {
        if (bytes == 8)
            return number;
        if (bytes == 2)
            return asUnsigned ? static_cast<uint16_t>(number) : static_cast<int16_t>(number);
        if (asUnsigned)  // one expression would make both unsigned
            return static_cast<uint32_t>(number);
        return static_cast<int32_t>(number);
    }

    template <class Value>
    void PrintWith(const Directive& directive, const char* conversion, Value value) {
        // `%+d` with 7 becomes "%+*.*lld" with width 0 and precision -1, which snprintf takes as
        // none. `conversion` must fit the type of Value, for the pattern is built at run time.
        const std::string pattern = "%" + directive.flags + "*.*" + conversion;
        char small[128];
        const int length = snprintf(small, sizeof small, pattern.c_str(), directive.width, directive.precision, value);
        if (length < static_cast<int>(sizeof small)) {
            m_out.append(small, std::max(length, 0));
            return;
        }
        // snprintf told the full length though it cut the text, so the second call has room. The
        // extra byte is for its closing zero, which is then taken off.
        const size_t before = m_out.size();
        m_out.resize(before + length + 1);
        snprintf(&m_out[before], length + 1, pattern.c_str(), directive.width, directive.precision, value);
        m_out.pop_back();
    }

    const FormatValue* m_next;
    const FormatValue* m_end;
    std::string m_out;
};

}  // namespace

std::string FormatText(const char* pattern, std::initializer_list<FormatValue> values) {
    return pattern ? Formatter(values.begin(), values.end()).Run(pattern) : std::string();
}

}  // namespace text
