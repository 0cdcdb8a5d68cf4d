/*
 * Keeps the caret and anchor of GBK text on character starts, moves them by character or word, and
 * replaces what lies between them. A second byte can look like an ASCII character, so Previous and
 * WholeCharacter walk forward with Next from the start of a line instead of stepping back. Select
 * rounds both ends down this way, and Replace relies on it. LineOf reads the lines of the last
 * Wrap or DoNotWrap, which must run again after the text changes.
 */
#include "platform/user/controls/EditText.h"

#include <algorithm>

#include "platform/text/Gbk.h"

namespace controls {
namespace {

enum class Sort { Blank, Word, Wide, Sign };

Sort SortOf(const std::string& text, size_t place) {
    // Unsigned, since a negative char would count as blank and is not valid for isalnum.
    const auto byte = static_cast<unsigned char>(text[place]);
    if (byte <= ' ')
        return Sort::Blank;
    if (byte >= 0x80)
        return Sort::Wide;
    return std::isalnum(byte) || byte == '_' ? Sort::Word : Sort::Sign;
}

}  // namespace

void EditText::SetAll(std::string text) {
    m_text = std::move(text);
    m_caret = m_anchor = 0;
    m_canUndo = false;
}

void EditText::Select(size_t anchor, size_t caret) {
    m_anchor = WholeCharacter(anchor);
    m_caret = WholeCharacter(caret);
}

// Keeps one earlier state, whole. With "abcd", anchor 1 and caret 3, "X" gives "aXd" and the caret
// at 2.
void EditText::Replace(std::string_view with) {
    m_before = {m_text, m_caret, m_anchor};
    m_canUndo = true;
    const size_t start = SelectionStart();
    m_text.replace(start, SelectionEnd() - start, with);
    m_caret = m_anchor = start + with.size();
}

void EditText::Undo() {
    if (!m_canUndo)
        return;
    std::swap(m_text, m_before.text);
    std::swap(m_caret, m_before.caret);
    std::swap(m_anchor, m_before.anchor);
}

size_t EditText::AfterLineEnd(size_t place) const {
    return place + (m_text[place] == '\r' && place + 1 < m_text.size() && m_text[place + 1] == '\n' ? 2 : 1);
}

size_t EditText::Next(size_t place) const {
    if (place >= m_text.size())
        return m_text.size();
    if (m_text[place] == '\r')
        return AfterLineEnd(place);
    return place + text::CharBytes(m_text.data() + place, m_text.data() + m_text.size());
}

// Only from the start of a line is it certain where characters begin.
size_t EditText::LineStart(size_t place) const {
    // Searching backwards for bytes is sound here, because the second byte of a GBK character is
    // never a CR or LF.
    const size_t end = place ? m_text.find_last_of("\r\n", place - 1) : std::string::npos;
    return end == std::string::npos ? 0 : end + 1;
}

size_t EditText::Previous(size_t place) const {
    if (place == 0)
        return 0;
    if (place >= 2 && m_text[place - 1] == '\n' && m_text[place - 2] == '\r')
        return place - 2;
    size_t at = LineStart(place);
    if (at == place)
        return place - 1;
    while (Next(at) < place)
        at = Next(at);
    return at;
}

size_t EditText::WholeCharacter(size_t place) const {
    if (place >= m_text.size())
        return m_text.size();
    if (place && m_text[place] == '\n' && m_text[place - 1] == '\r')
        return place - 1;
    for (size_t at = LineStart(place); at < place;) {
        const size_t next = Next(at);
        if (next > place)
            return at;
        at = next;
    }
    return place;
}

// Skips the rest of the run, then the blanks after it: in "ab  cd" 0 leads to 4.
size_t EditText::NextWord(size_t place) const {
    if (place >= m_text.size())
        return m_text.size();
    const Sort sort = SortOf(m_text, place);
    while (place < m_text.size() && SortOf(m_text, place) == sort)
        place = Next(place);
    while (place < m_text.size() && SortOf(m_text, place) == Sort::Blank)
        place = Next(place);
    return place;
}

size_t EditText::PreviousWord(size_t place) const {
    while (place > 0 && SortOf(m_text, Previous(place)) == Sort::Blank)
        place = Previous(place);
    if (place == 0)
        return 0;
    const Sort sort = SortOf(m_text, Previous(place));
    while (place > 0 && SortOf(m_text, Previous(place)) == sort)
        place = Previous(place);
    return place;
}

size_t EditText::LineOf(size_t place) const {
    const auto after = std::upper_bound(m_lines.begin(), m_lines.end(), place,
                                        [](size_t at, const Line& line) { return at < line.start; });
    return after == m_lines.begin() ? 0 : static_cast<size_t>(after - m_lines.begin()) - 1;
}

}  // namespace controls
