/*
 * Converts between GBK, Big5, UTF-8 and UTF-16, with UTF-16 as the middle step between the others.
 * The two double-byte code pages are tables, filled through iconv on first use and only read
 * afterwards, while UTF-8 is taken apart and put together by hand. ChangeForm sends text through
 * UTF-8 to OpenCC and back to swap simplified and traditional characters. Input that cannot be
 * converted does not stop the work: a replacement character or a question mark takes its place.
 */
#include "platform/text/Convert.h"

#include <iconv.h>
#include <opencc.h>

#include <array>
#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/text/Gbk.h"

namespace text {
namespace {

constexpr char16_t c_unknown = 0xFFFD;

// A code page of one and two bytes: 0x81 to 0xFE begin a pair.
class CodePage {
public:
    explicit CodePage(const char* name) : m_toUnicode(0x10000, c_unknown), m_fromUnicode(0x10000, 0) {
        const iconv_t converter = iconv_open("UTF-16LE", name);
        // Without the converter the tables keep their first values: ASCII still passes, every pair
        // decodes to c_unknown, and other characters encode to a question mark.
        if (converter == reinterpret_cast<iconv_t>(-1))
            return;
        for (unsigned lead = 0x81; lead <= 0xFE; ++lead) {
            for (unsigned trail = 0x40; trail <= 0xFE; ++trail)
                Learn(converter, lead, trail);
        }
        iconv_close(converter);
    }

    std::u16string Decode(std::string_view text) const {
        std::u16string out;
        out.reserve(text.size());
        for (size_t at = 0; at < text.size(); ++at) {
            const auto byte = static_cast<uint8_t>(text[at]);
            if (byte < 0x80) {
                out += byte;
                continue;
            }
            if (byte == 0x80) {
                out += u'€';
            } else if (CharBytes(text.data() + at, text.data() + text.size()) == 2) {
                // The increment also consumes the second byte, so the loop goes on behind the
                // pair.
                out += m_toUnicode[byte << 8 | static_cast<uint8_t>(text[++at])];
            } else {
                out += c_unknown;  // half a character
            }
        }
        return out;
    }

    std::string Encode(std::u16string_view text) const {
        std::string out;
        out.reserve(text.size() * 2);
        for (size_t at = 0; at < text.size(); ++at) {
            const char16_t unit = text[at];
            // 0 can stand for "no pair" because the smallest code learned is 0x8140. For U+4E2D
            // the code is 0xD6D0, written as D6 and then D0.
            const uint16_t code = m_fromUnicode[unit];
            if (unit < 0x80) {
                out += static_cast<char>(unit);
            } else if (code) {
                out += static_cast<char>(code >> 8);
                out += static_cast<char>(code);
            } else {
                out += '?';
                if (unit >= 0xD800 && unit < 0xDC00 && at + 1 < text.size())
                    ++at;  // a pair of units is one character
            }
        }
        return out;
    }

private:
    void Learn(iconv_t converter, unsigned lead, unsigned trail) {
        char bytes[2] = {static_cast<char>(lead), static_cast<char>(trail)};
        char16_t units[2] = {};
        char* from = bytes;
        char* to = reinterpret_cast<char*>(units);
        size_t left = sizeof bytes;
        size_t room = sizeof units;
        const size_t result = iconv(converter, &from, &left, &to, &room);
        // Only a pair that is used up whole and gives exactly one UTF-16 unit is learned. After a
        // refusal the converter is reset, so that no state carries over into the next pair.
        if (result == static_cast<size_t>(-1) || left != 0 || room != sizeof units - 2) {
            iconv(converter, nullptr, nullptr, nullptr, nullptr);
            return;
        }
        const auto code = static_cast<uint16_t>(lead << 8 | trail);
        m_toUnicode[code] = units[0];
        // Where several pairs mean the same character, the first and so the lowest code is the one
        // Encode writes.
        if (!m_fromUnicode[units[0]])
            m_fromUnicode[units[0]] = code;
    }

    // Indexed by lead << 8 | trail; c_unknown where the pair has no character.
    std::vector<char16_t> m_toUnicode;
    // Indexed by the UTF-16 unit; 0 where the code page lacks it.
    std::vector<uint16_t> m_fromUnicode;
};

// Never destroyed: other modules still convert while the process ends.
const CodePage& Gbk() {
    static const CodePage* const page = new CodePage("GB18030");  // its pairs are those of GBK and of our literals
    return *page;
}

const CodePage& Big5() {
    static const CodePage* const page = new CodePage("CP950");
    return *page;
}

// The next code point; an invalid byte counts alone.
char32_t NextUtf8(std::string_view text, size_t& at) {
    // Needs at < text.size(). On an error only this one byte is consumed, so the caller always
    // moves on and reading resumes at the next byte.
    const auto lead = static_cast<uint8_t>(text[at++]);
    if (lead < 0x80)
        return lead;
    // 0x80 to 0xBF only continue a character, 0xC0 and 0xC1 could only begin forms that are too
    // long, and above 0xF4 lies nothing in Unicode.
    if (lead < 0xC2 || lead > 0xF4)
        return c_unknown;
    const int more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
    if (at + more > text.size())
        return c_unknown;
    // Keeps the payload bits of the lead. E4 B8 AD has two more bytes: 4, then 0x138, then 0x4E2D.
    char32_t code = lead & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
        const auto next = static_cast<uint8_t>(text[at + i]);
        if ((next & 0xC0) != 0x80)
            return c_unknown;
        code = code << 6 | (next & 0x3F);
    }
    constexpr std::array<char32_t, 4> c_smallest = {0, 0x80, 0x800, 0x10000};
    // Refuses forms longer than needed, such as E0 80 80 for 0, and halves of surrogate pairs.
    if (code < c_smallest[more] || code > 0x10FFFF || (code >= 0xD800 && code < 0xE000))
        return c_unknown;
    at += more;
    return code;
}

std::string ChangeForm(const char* settings, std::string_view gbk) {
    static std::mutex mutex;
    static std::vector<std::pair<std::string, std::shared_ptr<opencc::SimpleConverter>>> converters;
    // Held until the return, so the list and the converters in it are used by one thread at a
    // time.
    const std::lock_guard lock(mutex);
    std::shared_ptr<opencc::SimpleConverter> converter;
    for (const auto& [name, known] : converters) {
        if (name == settings)
            converter = known;
    }
    try {
        if (!converter) {
            // A constructor that throws leaves nothing in the list, so the next call tries again;
            // the text comes back unchanged.
            converter = std::make_shared<opencc::SimpleConverter>(settings);
            converters.emplace_back(settings, converter);
        }
        return Utf8ToGbk(converter->Convert(GbkToUtf8(gbk)));
    } catch (const std::exception&) {  // its tables are not installed
        return std::string(gbk);
    }
}

}  // namespace

std::string GbkToUtf8(std::string_view gbk) {
    return Utf16ToUtf8(GbkToUtf16(gbk));
}
std::string Utf8ToGbk(std::string_view utf8) {
    return Utf16ToGbk(Utf8ToUtf16(utf8));
}

std::u16string GbkToUtf16(std::string_view gbk) {
    std::u16string text = Gbk().Decode(gbk);
    for (char16_t& unit : text) {
        if (unit == c_unknown)
            unit = u'?';
    }
    return text;
}

std::string Utf16ToGbk(std::u16string_view utf16) {
    return Gbk().Encode(utf16);
}

std::u16string Utf8ToUtf16(std::string_view utf8) {
    std::u16string out;
    out.reserve(utf8.size());
    for (size_t at = 0; at < utf8.size();) {
        const char32_t code = NextUtf8(utf8, at);
        if (code >= 0x10000) {
            // 0xD7C0 is 0xD800 less 0x40, the 0x10000 to be subtracted already shifted by ten.
            // U+1F600 becomes D83D DE00.
            out += static_cast<char16_t>(0xD7C0 + (code >> 10));
            out += static_cast<char16_t>(0xDC00 + (code & 0x3FF));
        } else {
            out += static_cast<char16_t>(code);
        }
    }
    return out;
}

std::string Utf16ToUtf8(std::u16string_view utf16) {
    std::string out;
    out.reserve(utf16.size() * 3);
    for (size_t at = 0; at < utf16.size(); ++at) {
        char32_t code = utf16[at];
        if (code >= 0xD800 && code < 0xE000) {
            const char16_t next = at + 1 < utf16.size() ? utf16[at + 1] : 0;
            const bool pair = code < 0xDC00 && next >= 0xDC00 && next < 0xE000;
            // A half without its partner becomes a question mark, since UTF-8 may not hold
            // surrogates.
            code = pair ? 0x10000 + ((code - 0xD800) << 10) + (next - 0xDC00) : U'?';
            at += pair;
        }
        if (code < 0x80) {
            out += static_cast<char>(code);
            continue;
        }
        const int more = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
        constexpr std::array<uint8_t, 4> c_lead = {0, 0xC0, 0xE0, 0xF0};
        // The lead takes the bits above the 6 * more that follow: 0x4E2D gives E4, then B8 and AD.
        out += static_cast<char>(c_lead[more] | code >> (6 * more));
        for (int i = more - 1; i >= 0; --i)
            out += static_cast<char>(0x80 | (code >> (6 * i) & 0x3F));
    }
    return out;
}

bool IsUtf8(std::string_view bytes) {
    for (size_t at = 0; at < bytes.size();) {
        // Must be looked at before NextUtf8 moves at: its answer is the same for a broken byte and
        // for a correctly written U+FFFD.
        const bool written = bytes.substr(at).starts_with("\xEF\xBF\xBD");  // the replacement character itself
        if (NextUtf8(bytes, at) == c_unknown && !written)
            return false;
    }
    return true;
}

std::string GbkToMarkedUtf8(std::string_view gbk) {
    return "\xEF\xBB\xBF" + GbkToUtf8(gbk);
}

std::string GbkToBig5(std::string_view gbk) {
    // Changes the code only, not the form: a simplified character that Big5 lacks becomes a
    // question mark.
    return Big5().Encode(Gbk().Decode(gbk));
}
std::string Big5ToGbk(std::string_view big5) {
    return Gbk().Encode(Big5().Decode(big5));
}

std::string ToTraditional(std::string_view gbk) {
    // The result is still GBK, which has room for traditional characters too.
    return ChangeForm("s2t.json", gbk);
}
std::string ToSimplified(std::string_view gbk) {
    return ChangeForm("t2s.json", gbk);
}

}  // namespace text
