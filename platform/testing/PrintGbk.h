#pragma once

#include <gtest/gtest.h>

#include <ostream>
#include <string>

#include "platform/text/CString.h"
#include "platform/text/Convert.h"

// Makes failed expectations readable: GBK texts appear as UTF-8. A plain std::string is wrapped: Gbk(text).
inline void PrintTo(const CString& text, std::ostream* out) {
    *out << '"' << text::GbkToUtf8(text) << '"';
}

struct Gbk {
    explicit Gbk(std::string_view value) : text(value) {}
    std::string text;
    friend bool operator==(const Gbk& a, const Gbk& b) { return a.text == b.text; }
    friend bool operator==(const Gbk& a, const char* b) { return a.text == b; }
};
inline void PrintTo(const Gbk& value, std::ostream* out) {
    *out << '"' << text::GbkToUtf8(value.text) << '"';
}
