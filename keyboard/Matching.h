#pragma once

#include <string>

#include "platform/text/CString.h"

class IQxPyjcMgr;

// The pinyin initials of a name: one group of letters for each character that has some.
struct PyjcInfo {
    CString initials;  // ";P;F;Y;HX;"
    int count = 0;     // groups
    CString mask;      // a character for each one of the name: '1' has a group, '0' has none
};

// How well a typed text fits: the whole, its beginning or end, or not at all.
enum MatchClass { MATCH_WHOLE = 0, MATCH_PART = 1, MATCH_NONE = 3 };

void BuildPyjcInfo(const CString& name, PyjcInfo* out);
void GetPyjcInfo(const CString& name, PyjcInfo* out);  // from the cache; any thread
// `offset` and `length` of the matched part: in bytes, or in characters of the name.
int MatchText(const CString& text, const CString& input, int* offset, int* length, BOOL wantOffsets);
int MatchTextW(const char16_t* name, const char16_t* input, int* offset, int* length);
int MatchPinyin(const PyjcInfo& info, const CString& input, int* offset, int* length, BOOL wantOffsets);
CString StripPunctuation(const char* text);
