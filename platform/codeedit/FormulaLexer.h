#pragma once

#include <set>
#include <string>
#include <string_view>

namespace codeedit {

// Tells the style of every byte of a formula's source, which is UTF-8 here.
class FormulaLexer {
public:
    void SetKeywords(size_t set, const std::string& words);
    std::string Styles(std::string_view source, bool inComment) const;

private:
    char StyleOfWord(std::string_view word) const;

    std::set<std::string> m_keywords[2];
};

}  // namespace codeedit
