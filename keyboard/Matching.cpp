/*
 * Decides how well a typed text fits a code, a name or the pinyin initials of a name, and which
 * part of it fits. The matchers share one rule: the beginning is tried first, then the end, and a
 * fit in the middle counts as none. BuildPyjcInfo prepares the initials together with a mask that
 * leads from a group of letters back to its character, and GetPyjcInfo caches the outcome by name.
 */
#include "keyboard/Matching.h"

#include <cstring>
#include <map>
#include <mutex>

#include "config/PyjcMgr.h"
#include "helpers/text/Programs.h"
#include "keyboard/KeyboardApp.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"

namespace {

bool IsDropped(char16_t c) {
    // The gaps matter: '*' (0x2A) and '-' (0x2D) are kept, as are letters and digits, plain or
    // wide, and the wide 0xFF0A.
    static constexpr struct {
        char16_t first, last;
    } ranges[] = {{0x20, 0x29},     {0x2B, 0x2C},     {0x2E, 0x2F},     {0x3A, 0x40},     {0x5B, 0x60},
                  {0x7B, 0x7E},     {0xA0, 0xBF},     {0xD7, 0xD7},     {0xF7, 0xF7},     {0x2000, 0x206F},
                  {0x2200, 0x22FF}, {0x2E00, 0x2E7F}, {0x3000, 0x303F}, {0xFE10, 0xFE1F}, {0xFF01, 0xFF09},
                  {0xFF0B, 0xFF0F}, {0xFF1A, 0xFF20}, {0xFF3B, 0xFF40}, {0xFF5B, 0xFF5E}, {0xFFE0, 0xFFE1},
                  {0xFFE5, 0xFFE5}};
    for (const auto& range : ranges) {
        if (c >= range.first && c <= range.last)
            return true;
    }
    return false;
}

// What is typed comes in plain signs, a name may have wide ones.
bool SameChar(char16_t inName, char16_t typed) {
    // Wide signs lie 0xFEE0 above the plain ones: 0xFF21 in a name fits a typed 'A' (0x41). It
    // does not work the other way round.
    return inName == typed || (inName >= 0xFF01 && inName <= 0xFF5E && inName - 0xFEE0 == typed);
}

void Report(int offsetValue, int lengthValue, int* offset, int* length, bool wanted = true) {
    if (!wanted || !offset || !length)
        return;
    *offset = offsetValue;
    *length = lengthValue;
}

// The place of the given '1' of the mask, counted from 1 at the start.
int PlaceOfGroup(const CString& mask, int group) {
    // With mask "1011", group 2 is at place 2, because the '0' is passed over without being
    // counted.
    for (int i = 0; i < mask.GetLength(); ++i) {
        if (mask[i] == '1' && --group == 0)
            return i;
    }
    return -1;
}

}  // namespace

// The name "A 1" gives the initials ";A;1;", the mask "101" and a count of 2. Without the pinyin
// service, characters from 0x80 up get a '0' and no group.
void BuildPyjcInfo(const CString& name, PyjcInfo* out) {
    IQxPyjcMgr* pinyin = CKeyboardApp::Get().GetPyjcMgr();
    // The leading ';' puts a separator on both sides of each group; MatchPinyin needs it to stop
    // when it walks backwards.
    std::string initials = ";", mask;
    out->count = 0;
    const char* end = name.GetString() + name.GetLength();
    for (const char* at = name; at < end;) {
        const size_t bytes = text::CharBytes(at, end);
        CString letters;
        if (static_cast<unsigned char>(*at) >= 0x80) {
            if (pinyin)
                pinyin->GetInitials(CString(at, static_cast<int>(bytes)), &letters);
        } else if (*at != ' ') {
            letters = CString(text::UpperAscii(*at), 1);
        }
        mask += letters.IsEmpty() ? '0' : '1';
        if (!letters.IsEmpty()) {
            initials += letters.Str() + ";";
            ++out->count;
        }
        at += bytes;
    }
    out->initials = initials.c_str();
    out->mask = mask.c_str();
}

void GetPyjcInfo(const CString& name, PyjcInfo* out) {
    // Allocated and never freed, so a thread that still runs while the process exits does not meet
    // a destroyed lock or map.
    static std::mutex& lock = *new std::mutex;
    static std::map<CString, PyjcInfo>& known = *new std::map<CString, PyjcInfo>;
    std::lock_guard guard(lock);
    auto found = known.find(name);
    if (found == known.end()) {
        CString simplified = name;
        if (IsHongKongLocale())
            simplified = CString(text::ToSimplified(name.Str()));
        PyjcInfo info;
        BuildPyjcInfo(simplified, &info);
        // The key is the name as given, even where the initials come from its simplified form, so
        // a later call finds it without converting.
        found = known.emplace(name, info).first;
    }
    *out = found->second;
}

int MatchText(const CString& text, const CString& input, int* offset, int* length, BOOL wantOffsets) {
    const int n = text.GetLength(), m = input.GetLength();
    if (n < m || m == 0)
        return MATCH_NONE;
    if (std::memcmp(text.GetString(), input.GetString(), m) == 0) {
        Report(0, m, offset, length, wantOffsets);
        return n == m ? MATCH_WHOLE : MATCH_PART;
    }
    // For the text "600519" and the input "519" this compares from byte 3 and reports offset 3,
    // length 3. The length check above keeps n - m from going negative.
    if (std::memcmp(text.GetString() + n - m, input.GetString(), m) == 0) {
        Report(n - m, m, offset, length, wantOffsets);
        return MATCH_PART;
    }
    return MATCH_NONE;
}

int MatchTextW(const char16_t* name, const char16_t* input, int* offset, int* length) {
    const int n = static_cast<int>(std::char_traits<char16_t>::length(name));
    const int m = static_cast<int>(std::char_traits<char16_t>::length(input));
    if (n < m || m == 0)
        return MATCH_NONE;
    int matched = 0;
    for (int i = 0; i < n && matched < m; ++i) {
        // Spaces in the name are passed over but count in the reported length: "AB" fits "A B"
        // with length 3, and as a part, since 2 is not 3. A typed space fits nothing.
        if (name[i] == u' ')
            continue;
        if (!SameChar(name[i], input[matched]))
            break;
        if (++matched == m) {
            Report(0, i + 1, offset, length);
            return m == n ? MATCH_WHOLE : MATCH_PART;
        }
    }
    matched = 0;
    // Walks back from the end, so i is the first matched character when the input is used up.
    for (int i = n - 1; i >= 0 && matched < m; --i) {
        if (name[i] == u' ')
            continue;
        if (!SameChar(name[i], input[m - 1 - matched]))
            break;
        if (++matched == m) {
            Report(i, n - i, offset, length);
            return MATCH_PART;
        }
    }
    return MATCH_NONE;
}

// A group may hold several letters, and one of them is enough. For ";P;F;Y;HX;" with mask "1111",
// "PF" fits the beginning with offset 0 and length 2; "YX" fits the end, where group 4 - 2 + 1 = 3
// gives offset 2 and length 2.
int MatchPinyin(const PyjcInfo& info, const CString& input, int* offset, int* length, BOOL wantOffsets) {
    const int count = info.count, typed = input.GetLength();
    // With at least as many groups as typed letters, neither walk below can run past the
    // separators.
    if (count < typed || typed == 0)
        return MATCH_NONE;
    const char* text = info.initials;

    const char* at = text + 1;
    int matched = 0;
    while (matched < typed) {
        const char* end = std::strchr(at, ';');
        if (!std::memchr(at, input[matched], end - at))
            break;
        ++matched;
        at = end + 1;
    }
    if (matched == typed) {
        if (wantOffsets)
            Report(0, PlaceOfGroup(info.mask, typed) + 1, offset, length);
        return typed == count ? MATCH_WHOLE : MATCH_PART;
    }

    at = text + info.initials.GetLength() - 1;  // the last ';'
    for (matched = 0; matched < typed; ++matched) {
        // The ';' that opens this group closes the one before it, so `at` is already in place for
        // the next round.
        const char* end = at--;
        while (*at != ';')
            --at;
        if (!std::memchr(at + 1, input[typed - 1 - matched], end - at - 1))
            return MATCH_NONE;
    }
    if (wantOffsets) {
        const int first = PlaceOfGroup(info.mask, count - typed + 1);
        Report(first, info.mask.GetLength() - first, offset, length);
    }
    return MATCH_PART;
}

CString StripPunctuation(const char* text) {
    std::u16string kept;
    // Filtered as UTF-16, because the second byte of a GBK character can have the value of a plain
    // sign, such as 0x5B.
    for (char16_t c : text::GbkToUtf16(text ? text : "")) {
        if (!IsDropped(c))
            kept += c;
    }
    return text::Utf16ToGbk(kept).c_str();
}
