#pragma once

#include "platform/text/CString.h"

// Reads the tokens of a formula's source at its current position. Goes by characters: the second byte of a
// double-byte one can be "}", "|" or a letter.
class CFormulaScanner {
public:
    void SetSource(const CString& source) { m_source = source, m_position = 0; }
    void Restart() { m_position = 0; }

    int GetPosition() const { return m_position; }
    int GetLength() const { return m_source.GetLength(); }
    bool AtEnd() const { return Peek() == 0; }
    char Peek(int ahead = 0) const { return m_source[m_position + ahead]; }
    void Skip(int bytes) { m_position += bytes; }

    // Blanks and { comments }. False at a comment without its end; the position stays at its "{".
    bool SkipBlanks();
    // "-" is a sign right behind a bracket, a comma or an operator and at the very beginning; elsewhere, also after a
    // blank, it subtracts.
    bool IsSign() const;
    // The word operators AND and OR, in any case.
    bool IsWord(const char* word) const;

    // The next token of its kind, stepped over; empty when there is none.
    CString TakeNumber();
    CString TakeName();
    // Text between quotes. False when the closing one is missing; then nothing is stepped over.
    bool TakeQuoted(char quote, CString& text);

private:
    int CharBytes(int position) const;

    CString m_source;
    int m_position = 0;
};
