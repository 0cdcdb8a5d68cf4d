#pragma once

#include <string>
#include <vector>

// Never fails: what cannot be converted becomes "?". A length of 0 means the whole text. For any thread.
class Convert {
public:
    static std::string gbk_2_utf8(const std::string& text, int length = 0);
    static std::string utf8_2_gbk(const std::string& text, int length = 0);
    static std::string unicode_2_gbk(const std::u16string& text);
};

// Texts are GBK and taken by character.
class CStringOperator {
public:
    // Keeps empty pieces, also at the end; a text without the separator is one piece.
    static std::vector<std::string> slice(const std::string& text, const std::string& separator);
    static std::string join(const std::vector<std::string>& pieces, const std::string& separator);
    static std::string trim(const std::string& text);  // blanks, tabs, line ends
};

class Caculate {
public:
    static bool isEqualToZero(double value);  // magnitude below 0.000001; not for NaN
};
