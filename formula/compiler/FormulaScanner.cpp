/*
 * Cuts a formula's source into tokens for a caller that decides which kind to ask for. All methods
 * share one byte position: the Take methods and SkipBlanks move it, while IsSign and IsWord only
 * look. The end is recognized by the zero character that Peek finds there, so the loops need no
 * length check of their own.
 */
#include "formula/compiler/FormulaScanner.h"

#include <cstring>

#include "platform/text/Gbk.h"

namespace {

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}
// Compares ranges instead of calling isalpha, whose behaviour is undefined for the negative values
// that bytes of double-byte characters have where char is signed.
bool IsLetter(char c) {
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}
bool IsBlank(char c) {
    return c == ' ' || c == '\t' || c == '\r' || c == '\n';
}

}  // namespace

int CFormulaScanner::CharBytes(int position) const {
    const char* text = m_source.GetString();
    return static_cast<int>(text::CharBytes(text + position, text + m_source.GetLength()));
}

bool CFormulaScanner::SkipBlanks() {
    // Runs again after each comment, because more blanks or another comment may follow.
    for (;;) {
        while (IsBlank(Peek()))
            ++m_position;
        if (Peek() != '{')
            return true;
        int end = m_position + 1;
        // Comments do not nest: the first "}" that is a character of its own ends them.
        while (end < GetLength() && m_source[end] != '}')
            end += CharBytes(end);
        if (end >= GetLength())
            return false;
        m_position = end + 1;
    }
}

bool CFormulaScanner::IsSign() const {
    if (Peek() != '-')
        return false;
    // In "(-1" the minus is a sign. In "A-1" and "(A)-1" it subtracts, as neither "A" nor ")" is
    // in the list.
    return m_position == 0 || std::strchr("(,&|!-+*/=><:", m_source[m_position - 1]) != nullptr;
}

bool CFormulaScanner::IsWord(const char* word) const {
    int length = 0;
    // Measures the whole run of letters and digits first, so that ANDY is not taken for AND.
    while (IsLetter(Peek(length)) || IsDigit(Peek(length)))
        ++length;
    return length > 0 && m_source.Mid(m_position, length).CompareNoCase(word) == 0;
}

CString CFormulaScanner::TakeNumber() {
    const int start = m_position;
    bool hasPoint = false;
    // A point counts once and not in first place: "1.2.3" yields "1.2" and stops at the second
    // point, ".5" yields nothing.
    while (IsDigit(Peek()) || (Peek() == '.' && !hasPoint && m_position > start)) {
        hasPoint = hasPoint || Peek() == '.';
        ++m_position;
    }
    return m_source.Mid(start, m_position - start);
}

CString CFormulaScanner::TakeName() {
    const int start = m_position;
    if (IsDigit(Peek()))
        return CString();
    while (!AtEnd()) {
        const int bytes = CharBytes(m_position);
        // Double-byte characters belong to names; among single bytes only letters and digits do,
        // so "_" ends a name.
        if (bytes == 1 && !IsLetter(Peek()) && !IsDigit(Peek()))
            break;
        m_position += bytes;
    }
    return m_source.Mid(start, m_position - start);
}

bool CFormulaScanner::TakeQuoted(char quote, CString& text) {
    // Expects the position at the opening quote. For 'ab' at position 0 the closing quote is found
    // at 3, the text is the two bytes from 1, and reading goes on at 4.
    const int close = m_source.Find(quote, m_position + 1);
    if (close < 0)
        return false;
    text = m_source.Mid(m_position + 1, close - m_position - 1);
    m_position = close + 1;
    return true;
}
