#include "controls/TextRangeCalcer.h"

int CTextRangeCalcer::CalcTextHeight(HDC dc, const char* text, const RECT* rect, UINT format) {
    int& height = format & DT_SINGLELINE ? m_singleLineHeight
                                         : m_entries[rect->right - rect->left].try_emplace(text, -1).first->second;
    if (height < 0) {
        // As a whole, as it is drawn: blank lines and the room between lines count.
        CRect measured(rect);
        DrawText(dc, text, -1, &measured, format);
        height = measured.Height();
    }
    return height;
}

void CTextRangeCalcer::Reset() {
    m_singleLineHeight = -1;
    m_entries.clear();
}

int SplitByChar(const char* text, std::vector<CString>& pieces, char delimiter) {
    const CString whole(text);
    const char separators[] = {'\t', delimiter, 0};
    pieces.clear();
    int at = 0;
    for (CString piece = whole.Tokenize(separators, at); !piece.IsEmpty(); piece = whole.Tokenize(separators, at))
        pieces.push_back(piece);
    return static_cast<int>(pieces.size());
}
