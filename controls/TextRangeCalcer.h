#pragma once

#include <map>
#include <unordered_map>
#include <vector>

#include "controls/Widgetra.h"
#include "platform/gdi/Gdi.h"
#include "platform/text/CString.h"

// Remembers how high texts are, all in one font: once for all single lines, else by width and text.
class WIDGETRA_API CTextRangeCalcer {
public:
    virtual ~CTextRangeCalcer() = default;

    int CalcTextHeight(HDC dc, const char* text, const RECT* rect, UINT format);  // with DT_CALCRECT
    void Reset();

private:
    using TEXT_WIDTH_ENTRY = std::unordered_map<CString, int>;

    int m_singleLineHeight = -1;
    std::map<int, TEXT_WIDTH_ENTRY> m_entries;
};

// Cuts at the delimiter and at tabs; no piece is empty. Answers their number.
WIDGETRA_API int SplitByChar(const char* text, std::vector<CString>& pieces, char delimiter);
