#pragma once

#include "platform/user/Controls.h"
#include "platform/user/User.h"

// The editor for source code: a window class that answers Scintilla's messages. Texts are GBK and positions count its
// bytes; lines end with CR LF. Link PlatformCodeEdit.
namespace codeedit {

inline constexpr const char* c_className = "QXRichEdit";
void Register();  // before the first window of the class

enum Message : UINT {
    GetLength = 2006,
    GetCurrentPos = 2008,
    GetStyleAt = 2010,
    StyleSetFore = 2051,
    StyleSetBack = 2052,
    StyleSetSize = 2055,
    StyleSetFont = 2056,
    SetCaretFore = 2069,
    AutoCShow = 2100,
    AutoCCancel = 2101,
    AutoCActive = 2102,
    GetLineCount = 2154,
    SetSel = 2160,
    GetTextRange = 2162,
    ReplaceSel = 2170,
    SetReadOnly = 2171,
    SetText = 2181,
    GetText = 2182,
    CallTipShow = 2200,
    CallTipCancel = 2201,
    CallTipActive = 2202,
    CallTipSetBack = 2205,
    CallTipSetFore = 2206,
    SetMarginWidth = 2242,
    SetDwellTime = 2264,
    WordStartPosition = 2266,
    WordEndPosition = 2267,
    TextWidth = 2276,
    FindForeign = 4000,  // our own: where the first character stands that GBK lacks, -1 without one
    SetLexer = 4001,
    Colourise = 4003,
    SetKeywords = 4005,
};

inline constexpr int c_formulaLexer = 79;  // the only one

enum Style {
    StyleComment = 1,
    StyleNumber = 4,
    StyleFunction = 5,  // keywords 0
    StyleString = 7,
    StyleOperator = 10,
    StyleText = 11,
    StyleIndicator = 16,  // keywords 1
    StyleDefault = 32,
    StyleLineNumber = 33,
};

struct TextRange {
    int start;
    int end;
    char* text;  // room for the range and a zero
};

// WM_NOTIFY to the parent. It comes after the key: more may have been typed since.
enum NoticeCode : UINT { CharAdded = 2001, DwellStart = 2016, DwellEnd = 2017 };
struct Notice {
    NMHDR header;
    int value;  // the character, or the position under the pointer (-1: none)
};

}  // namespace codeedit
