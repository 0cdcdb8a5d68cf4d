#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace controls {

// The text of an edit control with its selection, line by line. Places are bytes; they never fall between the bytes
// of a character or of a line end.
class EditText {
public:
    struct Line {
        size_t start;
        size_t end;   // without the line end
        bool isHard;  // ended by the text, not by wrapping
    };

    const std::string& All() const { return m_text; }
    std::string_view Of(const Line& line) const {
        return std::string_view(m_text).substr(line.start, line.end - line.start);
    }
    size_t Caret() const { return m_caret; }
    size_t SelectionStart() const { return m_caret < m_anchor ? m_caret : m_anchor; }
    size_t SelectionEnd() const { return m_caret < m_anchor ? m_anchor : m_caret; }
    bool HasSelection() const { return m_caret != m_anchor; }
    std::string Selected() const { return m_text.substr(SelectionStart(), SelectionEnd() - SelectionStart()); }

    void SetAll(std::string text);
    void Select(size_t anchor, size_t caret);
    void MoveTo(size_t place, bool extend) { Select(extend ? m_anchor : place, place); }
    void Replace(std::string_view with);  // the selection; remembered for Undo
    bool CanUndo() const { return m_canUndo; }
    void Undo();  // twice: as before
    void ForgetUndo() { m_canUndo = false; }

    size_t Next(size_t place) const;
    size_t Previous(size_t place) const;
    size_t NextWord(size_t place) const;
    size_t PreviousWord(size_t place) const;
    size_t WholeCharacter(size_t place) const;  // the start of the character that a place falls into

    // `fits` tells how many bytes of a text go into a line; without it lines end only where the text says.
    template <class Fits>
    void Wrap(Fits fits) {
        m_lines.clear();
        size_t start = 0;
        while (true) {
            size_t end = m_text.find_first_of("\r\n", start);
            const bool isLast = end == std::string::npos;
            if (isLast)
                end = m_text.size();
            while (true) {
                const size_t part = fits(std::string_view(m_text).substr(start, end - start));
                if (start + part >= end || part == 0)
                    break;
                m_lines.push_back({start, start + part, false});
                start += part;
            }
            m_lines.push_back({start, end, true});
            if (isLast)
                return;
            start = AfterLineEnd(end);
        }
    }
    void DoNotWrap() { m_lines = {{0, m_text.size(), true}}; }
    const std::vector<Line>& Lines() const { return m_lines; }
    size_t LineOf(size_t place) const;

private:
    struct State {
        std::string text;
        size_t caret, anchor;
    };
    size_t AfterLineEnd(size_t place) const;
    size_t LineStart(size_t place) const;

    std::string m_text;
    size_t m_caret = 0;
    size_t m_anchor = 0;
    std::vector<Line> m_lines{{0, 0, true}};
    State m_before{};
    bool m_canUndo = false;
};

}  // namespace controls
