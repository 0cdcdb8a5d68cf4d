/*
 * Splits a formula's source into runs and gives one style byte for each byte of source. Styles
 * walks from left to right and hands each name to StyleOfWord, which looks it up in the two sets
 * that SetKeywords fills. Nothing but those sets is remembered between calls, so a caller that
 * starts inside a comment must say so.
 */
#include "platform/codeedit/FormulaLexer.h"

#include <algorithm>

#include "platform/codeedit/CodeEdit.h"
#include "platform/text/Gbk.h"

namespace codeedit {
namespace {

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

// Bytes from 0x80 up count as letters, so a UTF-8 character of several bytes is never split
// between runs.
bool IsNameByte(char c) {
    const char upper = text::UpperAscii(c);
    return (upper >= 'A' && upper <= 'Z') || IsDigit(c) || c == '_' || static_cast<unsigned char>(c) >= 0x80;
}

std::string Capitals(std::string_view word) {
    std::string upper(word);
    std::ranges::transform(upper, upper.begin(), text::UpperAscii);
    return upper;
}

}  // namespace

void FormulaLexer::SetKeywords(size_t set, const std::string& words) {
    if (set >= std::size(m_keywords))
        return;
    const std::vector<std::string> list = text::Split(words, " ");
    m_keywords[set] = {list.begin(), list.end()};
}

char FormulaLexer::StyleOfWord(std::string_view word) const {
    const std::string name(word);  // the compiler takes only these two in any letter case
    if (Capitals(name) == "AND" || Capitals(name) == "OR")
        return StyleOperator;
    if (m_keywords[0].contains(name))
        return StyleFunction;
    return m_keywords[1].contains(name) ? StyleIndicator : StyleText;
}

// The length of the result is also the reading position: each branch must append at least one
// byte, or the loop would not end. With A in neither set, "12>A" gives 4, 4, 10, 11.
std::string FormulaLexer::Styles(std::string_view source, bool inComment) const {
    std::string styles;
    while (styles.size() < source.size()) {
        const std::string_view rest = source.substr(styles.size());
        const auto run = [rest](auto belongs) { return std::ranges::find_if_not(rest, belongs) - rest.begin(); };
        // The closing mark belongs to its run; without one the run takes all that is left.
        const auto through = [rest](size_t last) { return last == rest.npos ? rest.size() : last + 1; };
        const char first = rest[0];
        if (inComment || first == '{')
            styles.append(through(rest.find('}')), StyleComment);
        else if (first == '\'' || first == '"')
            styles.append(through(rest.find_first_of(std::string{first, '\n'}, 1)), StyleString);
        else if (IsDigit(first))
            styles.append(run([](char c) { return IsDigit(c) || c == '.'; }), StyleNumber);
        else if (IsNameByte(first))
            styles.append(run(IsNameByte), StyleOfWord(rest.substr(0, run(IsNameByte))));
        else
            styles += static_cast<char>(first <= ' ' ? StyleText : StyleOperator);
        inComment = false;
    }
    return styles;
}

}  // namespace codeedit
