#pragma once

#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

// The pieces between any of the delimiter characters, without empty ones; answers their number.
int SplitString(const char* text, const char* delimiters, CStringArray& out);

// Between GBK with simplified and code page 950 with traditional characters. `length` in bytes, 0: the whole text.
void ToTraditionalChinese(const char* gbk, CString& out, int length = 0);
void ToSimplifiedChinese(const char* big5, CString& out, int length = 0);

// Whether the whole text matches an ECMAScript pattern, by character. An empty pattern matches all, a broken one none.
bool RegexMatch(const char* pattern, const char* text);
