#include "helpers/text/Texts.h"

#include <cstring>
#include <regex>

#include "platform/text/Convert.h"

namespace {

std::string_view Part(const char* text, int length) {
    return length > 0 ? std::string_view(text, strnlen(text, length)) : std::string_view(text);
}

std::wstring Wide(const char* gbk) {
    const std::u16string text = text::GbkToUtf16(gbk);
    return std::wstring(text.begin(), text.end());
}

}  // namespace

int SplitString(const char* text, const char* delimiters, CStringArray& out) {
    out.RemoveAll();
    const CString whole = text;
    int start = 0;
    while (true) {
        const CString piece = whole.Tokenize(delimiters, start);
        if (start < 0)
            return static_cast<int>(out.GetSize());
        out.Add(piece);
    }
}

void ToTraditionalChinese(const char* gbk, CString& out, int length) {
    if (gbk && *gbk)
        out = text::GbkToBig5(text::ToTraditional(Part(gbk, length)));
}

void ToSimplifiedChinese(const char* big5, CString& out, int length) {
    if (big5 && *big5)
        out = text::ToSimplified(text::Big5ToGbk(Part(big5, length)));
}

bool RegexMatch(const char* pattern, const char* text) {
    if (!pattern || !*pattern)
        return true;
    try {
        return std::regex_match(Wide(text ? text : ""), std::wregex(Wide(pattern)));
    } catch (const std::regex_error&) {
        return false;
    }
}
