#pragma once

#include "platform/text/CString.h"

class IQXStringTable;

// The texts that users read, by number and section ("system", "quote", "trade"), from the settings library. The table
// is asked for until the library is there. It owns nothing.
class CStringTableRef {
public:
    CString GetString(int id, const char* section, const char* absent = "");
    bool EnsureTable();  // always true

private:
    IQXStringTable* m_table = nullptr;
};

CStringTableRef& GetStringTable();  // one for each module

CString QuoteText(int id);  // of the section "quote"
CString SystemText(int id);

// A text with its one placeholder ("%s", "%d", "%.3f") filled in. Users may write their own, so none is a format.
CString FillIn(const CString& text, const CString& value);
