/*
 * Searches, cuts and changes a byte string whose characters take one or two bytes. EachChar steps
 * through it by whole characters, and Span uses it with IsIn to measure a run inside or outside a
 * set; FindOneOf, TrimLeft and Tokenize work from such runs. Positions stay byte counts
 * throughout, and out of range they are clamped, ignored or answered with -1 or an empty text.
 */
#include "platform/text/CString.h"

#include <cstring>

#include "platform/text/Gbk.h"

namespace {

// Walks the characters of a text: calls visit(position, bytes) until it answers false.
template <class Visit>
void EachChar(const std::string& text, size_t start, Visit visit) {
    // Both pointers are taken once, so visit may overwrite bytes in place, as Replace does, but
    // must not change the length of the text.
    const char* begin = text.data();
    const char* end = begin + text.size();
    for (size_t at = start; at < text.size();) {
        const size_t bytes = text::CharBytes(begin + at, end);
        if (!visit(at, bytes))
            return;
        at += bytes;
    }
}

// Is the character at `at` one of `set`?
bool IsIn(const char* set, const char* at, size_t bytes) {
    // Compares whole characters, so one byte of the text cannot match half of a pair in the set.
    // The walk ends where CharBytes gives 0.
    while (const size_t step = text::CharBytes(set)) {
        if (step == bytes && memcmp(set, at, bytes) == 0)
            return true;
        set += step;
    }
    return false;
}

// Length of the part at `start` whose characters are all (or all not) in `set`.
size_t Span(const std::string& text, size_t start, const char* set, bool wanted) {
    // Keeps the full size when nothing breaks the run, which FindOneOf reads as not found. A start
    // behind the end gives 0.
    size_t end = text.size();
    EachChar(text, start, [&](size_t at, size_t bytes) {
        if (IsIn(set, text.data() + at, bytes) == wanted)
            return true;
        end = at;
        return false;
    });
    return end - std::min(start, text.size());
}

}  // namespace

void CString::SetAt(int index, char c) {
    if (index >= 0 && index < GetLength())
        m_text[index] = c;
}

int CString::Compare(const char* other) const {
    const int result = m_text.compare(other ? other : "");
    return result < 0 ? -1 : result > 0;
}

int CString::CompareNoCase(const char* other) const {
    return text::CompareNoCase(m_text.c_str(), other ? other : "");
}

int CString::Find(char c, int start) const {
    const char part[] = {c, 0};
    return c ? Find(part, start) : -1;
}

int CString::Find(const char* part, int start) const {
    if (!part || start < 0 || start > GetLength())
        return -1;
    const size_t found = text::Find(m_text, part, start);
    return found == std::string::npos ? -1 : static_cast<int>(found);
}

int CString::ReverseFind(char c) const {
    int last = -1;
    // Goes forwards and keeps the last hit: read from behind, a byte equal to c could not be told
    // from the second half of a pair.
    EachChar(m_text, 0, [&](size_t at, size_t bytes) {
        if (bytes == 1 && m_text[at] == c)
            last = static_cast<int>(at);
        return true;
    });
    return last;
}

int CString::FindOneOf(const char* set) const {
    const size_t length = Span(m_text, 0, set, false);
    return length == m_text.size() ? -1 : static_cast<int>(length);
}

CString CString::Right(int count) const {
    return count >= GetLength() ? *this : Mid(GetLength() - max(count, 0));
}

CString CString::Mid(int start, int count) const {
    // A negative start becomes 0 without shortening count: Mid(-2, 3) gives the first three bytes.
    start = max(start, 0);
    if (start >= GetLength() || count <= 0)
        return {};
    return CString(m_text.substr(start, count));
}

CString CString::SpanIncluding(const char* set) const {
    return CString(m_text.substr(0, Span(m_text, 0, set, true)));
}

CString CString::SpanExcluding(const char* set) const {
    return CString(m_text.substr(0, Span(m_text, 0, set, false)));
}

CString CString::Tokenize(const char* set, int& start) const {
    if (start >= 0 && start < GetLength()) {
        // With "a,,b" and a comma, the first call gives "a" and sets start to 2. The second skips
        // the other comma, gives "b" and sets start to 4, the length; the third gives an empty
        // text and -1.
        const size_t begin = start + Span(m_text, start, set, true);
        const size_t length = Span(m_text, begin, set, false);
        if (length > 0) {
            start = static_cast<int>(min(begin + length + 1, m_text.size()));
            return CString(m_text.substr(begin, length));
        }
    }
    start = -1;
    return {};
}

int CString::Replace(char from, char to) {
    int count = 0;
    EachChar(m_text, 0, [&](size_t at, size_t bytes) {
        if (bytes == 1 && m_text[at] == from) {
            m_text[at] = to;
            ++count;
        }
        return true;
    });
    return count;
}

int CString::Replace(const char* from, const char* to) {
    const std::string part = from ? from : "";
    if (part.empty())
        return 0;
    const std::string other = to ? to : "";
    std::string result;
    int count = 0;
    size_t start = 0;
    // The search goes on in the old text behind each hit, so what was put in is not searched
    // again: "aa" to "a" turns "aaaa" into "aa" and counts 2.
    for (size_t at; (at = text::Find(m_text, part, start)) != std::string::npos; start = at + part.size(), ++count)
        result.append(m_text, start, at - start).append(other);
    if (count)
        m_text = result.append(m_text, start);
    return count;
}

int CString::Remove(char c) {
    std::string rest;
    EachChar(m_text, 0, [&](size_t at, size_t bytes) {
        if (bytes != 1 || m_text[at] != c)
            rest.append(m_text, at, bytes);
        return true;
    });
    // Only single bytes were left out, so the difference in bytes is also the number of characters
    // removed.
    const int removed = GetLength() - static_cast<int>(rest.size());
    m_text = std::move(rest);
    return removed;
}

int CString::Insert(int index, const char* text) {
    const std::string part = text ? text : "";
    m_text.insert(std::clamp(index, 0, GetLength()), part);
    return GetLength();
}

int CString::Delete(int index, int count) {
    if (index >= 0 && index < GetLength() && count > 0)
        m_text.erase(index, count);
    return GetLength();
}

CString& CString::Truncate(int length) {
    if (length < GetLength())
        m_text.resize(max(length, 0));
    return *this;
}

CString& CString::MakeLower() {
    m_text = text::Lower(m_text);
    return *this;
}

CString& CString::MakeUpper() {
    m_text = text::Upper(m_text);
    return *this;
}

CString& CString::MakeReverse() {
    std::string reversed;
    EachChar(m_text, 0, [&](size_t at, size_t bytes) {
        // Each character goes to the front as a whole, which keeps the two bytes of a pair in
        // their order.
        reversed.insert(0, m_text, at, bytes);
        return true;
    });
    m_text = std::move(reversed);
    return *this;
}

CString& CString::TrimLeft(const char* set) {
    m_text.erase(0, Span(m_text, 0, set, true));
    return *this;
}

CString& CString::TrimRight(const char* set) {
    // Ends up behind the last character that is not in the set; when all are in it, it stays 0 and
    // the text becomes empty.
    size_t end = 0;
    EachChar(m_text, 0, [&](size_t at, size_t bytes) {
        if (!IsIn(set, m_text.data() + at, bytes))
            end = at + bytes;
        return true;
    });
    m_text.resize(end);
    return *this;
}

char* CString::GetBuffer(int length) {
    // Never shortens the text. The added bytes are zeros, and the pointer holds only until the
    // text is next resized.
    if (length > GetLength())
        m_text.resize(length);
    return m_text.data();
}

char* CString::GetBufferSetLength(int length) {
    m_text.resize(max(length, 0));
    return m_text.data();
}

void CString::ReleaseBuffer(int length) {
    // A given length is capped at the present size, so this can cut the text but not extend it.
    m_text.resize(length < 0 ? strlen(m_text.c_str()) : min<size_t>(length, m_text.size()));
}
