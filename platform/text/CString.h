#pragma once

#include <compare>
#include <concepts>
#include <functional>
#include <string>
#include <string_view>

#include "platform/Types.h"
#include "platform/text/Format.h"

// 8-bit text in GBK. Lengths and positions count bytes; searching, trimming, splitting and changing case go by
// character, so they never meet the second byte of one.
class CString {
public:
    CString() = default;
    CString(const char* text) : m_text(text ? text : "") {}
    CString(const char* text, int length) : m_text(text ? text : "", text && length > 0 ? length : 0) {}
    CString(const std::string& text) : m_text(text) {}
    CString(std::string&& text) noexcept : m_text(std::move(text)) {}
    explicit CString(std::string_view text) : m_text(text) {}
    explicit CString(char c, int count = 1) : m_text(count > 0 ? count : 0, c) {}

    template <std::same_as<char> Char>
    CString& operator=(Char c) {
        return *this = CString(c);
    }

    operator const char*() const { return m_text.c_str(); }
    operator std::string_view() const { return m_text; }
    explicit operator bool() const = delete;  // always true as a pointer: IsEmpty is meant
    const char* GetString() const { return m_text.c_str(); }
    const std::string& Str() const { return m_text; }

    int GetLength() const { return static_cast<int>(m_text.size()); }
    bool IsEmpty() const { return m_text.empty(); }
    void Empty() { m_text.clear(); }

    char GetAt(int index) const { return At(index); }
    template <std::integral Index>
    char operator[](Index index) const {
        return At(static_cast<long long>(index));
    }
    void SetAt(int index, char c);

    CString& operator+=(const CString& text) { return m_text += text.m_text, *this; }
    CString& operator+=(const char* text) { return m_text += text ? text : "", *this; }
    CString& operator+=(const std::string& text) { return m_text += text, *this; }
    CString& operator+=(char c) { return m_text += c, *this; }
    void Append(const char* text) { *this += text; }
    void Append(const char* text, int length) { *this += CString(text, length); }
    void AppendChar(char c) { m_text += c; }

    int Compare(const char* other) const;
    int CompareNoCase(const char* other) const;  // blind for ASCII letters only

    // The first place from `start` on, -1 when there is none.
    int Find(char c, int start = 0) const;
    int Find(const char* part, int start = 0) const;
    int ReverseFind(char c) const;
    int FindOneOf(const char* set) const;

    CString Left(int count) const { return Mid(0, count); }
    CString Right(int count) const;
    CString Mid(int start) const { return Mid(start, GetLength()); }
    CString Mid(int start, int count) const;
    CString SpanIncluding(const char* set) const;
    CString SpanExcluding(const char* set) const;
    // The next piece between characters of `set`; empty pieces are stepped over. `start` is -1 after the last.
    CString Tokenize(const char* set, int& start) const;

    int Replace(char from, char to);
    int Replace(const char* from, const char* to);
    int Remove(char c);
    int Insert(int index, const char* text);
    int Insert(int index, char c) { return Insert(index, CString(c)); }
    int Delete(int index, int count = 1);
    CString& Truncate(int length);

    CString& MakeLower();  // ASCII letters only, as all changes of case
    CString& MakeUpper();
    CString& MakeReverse();
    CString& Trim() { return TrimRight().TrimLeft(); }  // blanks, tabs, line ends
    CString& TrimLeft() { return TrimLeft(" \t\r\n\v\f"); }
    CString& TrimRight() { return TrimRight(" \t\r\n\v\f"); }
    CString& Trim(const char* set) { return TrimRight(set).TrimLeft(set); }
    CString& TrimLeft(const char* set);
    CString& TrimRight(const char* set);
    CString& Trim(char c) { return Trim(CString(c)); }
    CString& TrimLeft(char c) { return TrimLeft(CString(c)); }
    CString& TrimRight(char c) { return TrimRight(CString(c)); }

    // Patterns as in text::FormatText. Arguments may be text objects, also this one.
    template <class... Values>
    void Format(const char* pattern, const Values&... values) {
        m_text = text::FormatText(pattern, {text::FormatValue(values)...});
    }
    template <class... Values>
    void AppendFormat(const char* pattern, const Values&... values) {
        m_text += text::FormatText(pattern, {text::FormatValue(values)...});
    }
    template <class... Values>
    void Format(UINT id, const Values&... values) {
        CString pattern;
        if (pattern.LoadString(id))
            Format(pattern.GetString(), values...);
    }
    BOOL LoadString(UINT id);  // in platform/mfc, where the texts of a module are known

    // At least `length` writable bytes. ReleaseBuffer must follow; without a length it looks for the zero.
    char* GetBuffer(int length = 0);
    char* GetBufferSetLength(int length);
    void ReleaseBuffer(int length = -1);
    void ReleaseBufferSetLength(int length) { ReleaseBuffer(length); }
    char* LockBuffer() { return GetBuffer(); }
    void UnlockBuffer() {}
    void Preallocate(int length) { m_text.reserve(length > 0 ? length : 0); }
    void FreeExtra() { m_text.shrink_to_fit(); }

    friend bool operator==(const CString& a, const CString& b) { return a.m_text == b.m_text; }
    friend bool operator==(const CString& a, const char* b) { return a.m_text == (b ? b : ""); }
    // Pairs and tuples compare by <=>, std::less<> by <: where one is missing, addresses are compared.
    friend std::strong_ordering operator<=>(const CString& a, const CString& b) { return a.m_text <=> b.m_text; }
    friend bool operator<(const CString& a, const CString& b) { return a.m_text < b.m_text; }
    friend bool operator>(const CString& a, const CString& b) { return b < a; }
    friend bool operator<=(const CString& a, const CString& b) { return !(b < a); }
    friend bool operator>=(const CString& a, const CString& b) { return !(a < b); }
    friend bool operator<(const CString& a, const char* b) { return a.Compare(b) < 0; }
    friend bool operator>(const CString& a, const char* b) { return a.Compare(b) > 0; }
    friend bool operator<=(const CString& a, const char* b) { return a.Compare(b) <= 0; }
    friend bool operator>=(const CString& a, const char* b) { return a.Compare(b) >= 0; }
    friend bool operator<(const char* a, const CString& b) { return b > a; }
    friend bool operator>(const char* a, const CString& b) { return b < a; }
    friend bool operator<=(const char* a, const CString& b) { return b >= a; }
    friend bool operator>=(const char* a, const CString& b) { return b <= a; }

    friend CString operator+(const CString& a, const CString& b) { return CString(a.m_text + b.m_text); }
    friend CString operator+(CString&& a, const CString& b) { return CString(std::move(a.m_text += b.m_text)); }
    friend CString operator+(const CString& a, const char* b) { return CString(a.m_text + (b ? b : "")); }
    friend CString operator+(CString&& a, const char* b) { return CString(std::move(a.m_text += b ? b : "")); }
    friend CString operator+(const char* a, const CString& b) { return CString((a ? a : "") + b.m_text); }
    friend CString operator+(const CString& a, char b) { return CString(a.m_text + b); }
    friend CString operator+(char a, const CString& b) { return CString(a + b.m_text); }

private:
    char At(long long index) const {  // the closing zero may be read, nothing behind it
        return index >= 0 && index < static_cast<long long>(m_text.size()) ? m_text[static_cast<size_t>(index)] : 0;
    }

    std::string m_text;
};

using CStringA = CString;

inline text::FormatValue::FormatValue(const CString& value) : FormatValue(value.GetString()) {}

template <>
struct std::hash<CString> {
    size_t operator()(const CString& text) const { return std::hash<std::string>()(text.Str()); }
};
