#pragma once

#include <string>

#include "platform/text/CString.h"

// The source of a formula, written in GBK or UTF-8.
class CSourceFile {
public:
    explicit CSourceFile(const std::string& path);  // throws std::runtime_error

    const CString& GetText() const { return m_text; }  // GBK
    // Where a byte of the text stands in the file.
    int PlaceInFile(int byte) const;

private:
    bool m_utf8 = false;
    size_t m_mark = 0;  // bytes of the mark in front of a UTF-8 text
    CString m_text;
};
