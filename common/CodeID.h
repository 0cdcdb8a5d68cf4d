/*
 * Holds the key of one security and turns it into text and back. The numbers of type and market
 * are positions in two name tables, which are read directly for output and searched without regard
 * to case for input. The full text form restores the same value as long as both numbers are in
 * their tables and the code has no dot; the short form drops the type, so it is read back as a
 * stock. Equality and order use all three fields, so one code in two markets makes two keys.
 */
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <tuple>

namespace common {

// The values are positions in typeNames(), and CodeIDFromCodeInfo writes them as plain numbers, so
// a new type belongs at the end of both lists.
enum SecurityType : int32_t { TYPE_STOCK, TYPE_FUND, TYPE_INDEX, TYPE_BOND, TYPE_BLOCK };
// Bound in the same way to marketNames().
enum Market : int32_t { MARKET_SH, MARKET_SZ, MARKET_CSI, MARKET_BJ, MARKET_BK, MARKET_EX, MARKET_OTHER };

// The identifier of one security. Text forms: 600000.SH and 600000.SH.stock.
struct CodeID {
    int32_t type = TYPE_STOCK;
    int32_t market = MARKET_SH;
    std::string code;

    bool operator==(const CodeID& other) const {
        return type == other.type && market == other.market && code == other.code;
    }
    bool operator!=(const CodeID& other) const { return !(*this == other); }
    bool operator<(const CodeID& other) const {
        return std::tie(type, market, code) < std::tie(other.type, other.market, other.code);
    }

    std::string toString() const { return code + "." + std::string(nameOf(marketNames(), market)); }
    std::string toFullString() const { return toString() + "." + std::string(nameOf(typeNames(), type)); }

    // False, and nothing changed, for a text that has not two or three parts.
    bool fromString(const std::string& text) {
        const size_t first = text.find('.');
        if (first == std::string::npos)
            return false;
        const size_t second = text.find('.', first + 1);
        if (second != std::string::npos && text.find('.', second + 1) != std::string::npos)
            return false;
        const std::string_view whole = text;
        const size_t marketEnd = second == std::string::npos ? text.size() : second;
        const std::string_view marketName = whole.substr(first + 1, marketEnd - first - 1);
        // An unknown name is no failure: "600000.XX" is accepted with MARKET_OTHER, and an unknown
        // type becomes a stock.
        const int32_t newMarket = numberOf(marketNames(), marketName, MARKET_OTHER);
        const int32_t newType =
            second == std::string::npos ? TYPE_STOCK : numberOf(typeNames(), whole.substr(second + 1), TYPE_STOCK);
        std::string newCode(whole.substr(0, first));  // `text` may be our own code
        market = newMarket;
        type = newType;
        code = std::move(newCode);
        return true;
    }

private:
    static constexpr std::array<std::string_view, 7> marketNames() {
        return {"SH", "SZ", "CSI", "BJ", "BK", "EX", "OTHER"};
    }
    static constexpr std::array<std::string_view, 5> typeNames() { return {"stock", "fund", "index", "bond", "block"}; }

    template <size_t count>
    static std::string_view nameOf(const std::array<std::string_view, count>& names, int32_t number) {
        // A number outside the table gives an empty name, so toString then ends in a dot.
        return number >= 0 && number < static_cast<int32_t>(count) ? names[number] : std::string_view();
    }
    template <size_t count>
    static int32_t numberOf(const std::array<std::string_view, count>& names, std::string_view name, int32_t unknown) {
        for (size_t i = 0; i < count; ++i) {
            if (sameLetters(names[i], name))
                return static_cast<int32_t>(i);
        }
        return unknown;
    }
    static bool sameLetters(std::string_view a, std::string_view b) {
        if (a.size() != b.size())
            return false;
        for (size_t i = 0; i < a.size(); ++i) {
            if (lower(a[i]) != lower(b[i]))
                return false;
        }
        return true;
    }
    // Only A to Z change, whatever the locale; other bytes must match exactly.
    static char lower(char letter) { return letter >= 'A' && letter <= 'Z' ? char(letter + 'a' - 'A') : letter; }
};

}  // namespace common
