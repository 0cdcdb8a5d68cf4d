/*
 * Walks GBK text from the left with CharBytes, since a byte alone does not tell whether it is a
 * character or the second half of one. Find and EndsWith match bytes first and then walk to see
 * whether a character begins at that place. A lead byte without a valid second one counts as one
 * character, so broken text still moves a walk on. Cut and Trim return views into the caller's
 * text, which must outlive them.
 */
#include "platform/text/Gbk.h"

#include <algorithm>
#include <cstring>

namespace text {
namespace {

template <char (*Change)(char)>
std::string ChangeCase(std::string_view text) {
    std::string changed(text);
    char* const end = changed.data() + changed.size();
    // The step over a pair skips its second byte: 85 41 41 becomes 85 41 61 in lower case.
    for (char* at = changed.data(); at < end; at += CharBytes(at, end)) {
        if (!IsLeadByte(*at))
            *at = Change(*at);
    }
    return changed;
}

}  // namespace

const char* PreviousChar(const char* start, const char* at) {
    // Whether the byte before `at` ends a pair shows only from the left.
    const char* previous = start;
    for (const char* next = start; next < at; next += CharBytes(next, at))
        previous = next;
    return previous;
}

size_t CharCount(std::string_view text) {
    size_t count = 0;
    const char* const end = text.data() + text.size();
    for (const char* at = text.data(); at < end; at += CharBytes(at, end))
        ++count;
    return count;
}

std::string Lower(std::string_view text) {
    return ChangeCase<LowerAscii>(text);
}
std::string Upper(std::string_view text) {
    return ChangeCase<UpperAscii>(text);
}

int CompareNoCase(const char* a, const char* b) {
    while (true) {
        const size_t bytes = CharBytes(a);
        // Pairs are compared as they are, since a second byte may look like a letter: 85 41 and 85
        // 61 are different characters.
        if (bytes == 2 && CharBytes(b) == 2) {
            if (const int order = memcmp(a, b, 2))
                return order < 0 ? -1 : 1;
            a += 2, b += 2;
            continue;
        }
        const auto x = static_cast<unsigned char>(LowerAscii(*a));
        const auto y = static_cast<unsigned char>(LowerAscii(*b));
        if (x != y)
            return x < y ? -1 : 1;
        if (x == 0)
            return 0;
        ++a, ++b;
    }
}

bool EqualNoCase(std::string_view a, std::string_view b) {
    if (a.size() != b.size())
        return false;
    const char* const end = a.data() + a.size();
    for (size_t at = 0; at < a.size();) {
        const size_t bytes = CharBytes(a.data() + at, end);
        const bool same = bytes == 2 ? memcmp(&a[at], &b[at], 2) == 0 : LowerAscii(a[at]) == LowerAscii(b[at]);
        if (!same)
            return false;
        at += bytes;
    }
    return true;
}

// `start` must be where a character begins, as the walk sets out from it. In 81 7C 7C 62 a search
// for 7C matches at 1, the walk jumps from 0 to 2, and the next match, at 2, counts.
size_t Find(std::string_view text, std::string_view part, size_t start) {
    if (start > text.size())
        return std::string_view::npos;
    // Jump from one byte match to the next; walking shows whether a character begins there.
    const char* const end = text.data() + text.size();
    size_t walked = start;
    for (size_t found = text.find(part, start); found != std::string_view::npos; found = text.find(part, found + 1)) {
        while (walked < found)
            walked += CharBytes(text.data() + walked, end);
        if (walked == found)
            return found;
    }
    return std::string_view::npos;
}

size_t FindLast(std::string_view text, std::string_view set) {
    size_t last = std::string_view::npos;
    const char* const end = text.data() + text.size();
    for (const char* at = text.data(); at < end;) {
        const size_t bytes = CharBytes(at, end);
        if (bytes == 1 && set.find(*at) != std::string_view::npos)
            last = at - text.data();
        at += bytes;
    }
    return last;
}

bool EndsWith(std::string_view text, std::string_view end) {
    if (!text.ends_with(end))
        return false;
    const char* const start = text.data() + text.size() - end.size();
    const char* at = text.data();
    // The true end of the text is the limit here: with `start` as the limit, a pair that lies
    // across it would count as one byte and the walk would wrongly stop there.
    while (at < start)
        at += CharBytes(at, text.data() + text.size());
    return at == start;
}

std::vector<std::string> Split(std::string_view text, std::string_view separator) {
    std::vector<std::string> pieces;
    size_t start = 0;
    // An empty separator would be found at `start` again and again.
    if (!separator.empty()) {
        for (size_t at; (at = Find(text, separator, start)) != std::string_view::npos; start = at + separator.size())
            pieces.emplace_back(text.substr(start, at - start));
    }
    pieces.emplace_back(text.substr(start));
    return pieces;
}

std::string_view Cut(std::string_view text, size_t bytes) {
    if (text.size() <= bytes)
        return text;
    size_t length = 0;
    const char* const end = text.data() + text.size();
    // The early return makes sure that text is left beyond `bytes`; at its end a step of 0 would
    // keep this loop running.
    for (size_t step = CharBytes(text.data(), end); length + step <= bytes; step = CharBytes(text.data() + length, end))
        length += step;
    return text.substr(0, length);
}

void Copy(char* field, size_t size, std::string_view text) {
    if (size == 0)
        return;
    const std::string_view kept = Cut(text, size - 1);
    memmove(field, kept.data(), kept.size());
    // Goes last, as memmove lets `text` lie within `field`. At least one zero is written, since
    // Cut left a byte free.
    memset(field + kept.size(), 0, size - kept.size());
}

std::string_view Trim(std::string_view text) {
    constexpr std::string_view c_blanks = " \t\r\n\v\f";
    const size_t start = text.find_first_not_of(c_blanks);  // never second bytes
    if (start == std::string_view::npos)
        return {};
    return text.substr(start, text.find_last_not_of(c_blanks) - start + 1);
}

}  // namespace text
