#pragma once

#include <initializer_list>

#include "platform/text/CString.h"

// One of the rows that travel together in one field: "a,b,c;". The gateway knows no quoting, and a comma or semicolon
// inside a value would add or shift orders: such a row is refused, and its text is empty.
inline CString RowText(std::initializer_list<CString> values) {
    CString row;
    for (const CString& value : values) {
        if (value.FindOneOf(",;") >= 0)
            return {};
        row += value + ',';
    }
    return row.Left(row.GetLength() - 1) + ';';
}
