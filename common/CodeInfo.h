#pragma once

#include <algorithm>
#include <cctype>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <string>

#include "common/Records.h"

// The older code record that settings files and other programs use: a code type and six bytes of code. The high
// byte of the type names the market (0x11 Shanghai, 0x12 Shenzhen), the low byte the kind.
// For options and futures the code bytes are packed numbers, not text.
struct CodeInfo {
    uint16_t type = 0;
    char code[6] = {};

    static CodeInfo FromText(uint16_t type, const char* text);
    // From "600000.SH"; false, and unchanged, without a code. Only the tools plug-in has this operation.
    bool FromCodeMarket(const std::string& text, uint16_t defaultType);
    std::string ToText() const;  // FromText makes the same record of it

    bool operator==(const CodeInfo&) const = default;
};
static_assert(sizeof(CodeInfo) == 8);

template <>
struct std::hash<CodeInfo> {
    size_t operator()(const CodeInfo& info) const noexcept {
        uint64_t bits;
        std::memcpy(&bits, &info, sizeof bits);
        return std::hash<uint64_t>()(bits);
    }
};

namespace codeinfo {

inline bool IsNumber(int type) {
    return (type & 0xFFF0) == 0x7100 || (type & 0xFFF0) == 0x7200;
}

inline bool IsContract(int type) {
    return (type & 0xFFF0) == 0x7300 || (type & 0xFFF0) == 0x7400 || (type & 0xFFF0) == 0x7500 ||
           (type & 0xFFF0) == 0x7600;
}

inline bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

// Letters, month, call or put, strike: "IO2106-C-5000".
inline void PackContract(CodeInfo& info, const char* text) {
    size_t letters = 0;
    for (; *text && !IsDigit(*text); ++text) {
        if (letters == 3)
            return;
        if (letters < 2)
            info.code[letters] = *text;
        ++letters;
    }
    uint32_t month = 0;
    for (int digits = 0; IsDigit(*text); ++text) {
        if (++digits > 5)
            return;
        month = month * 10 + (*text - '0');
    }
    for (; *text && !std::strchr("CcPp", *text); ++text) {
        if (IsDigit(*text))
            return;
    }
    if (!*text)
        return;
    const uint32_t put = *text == 'P' || *text == 'p';
    uint32_t strike = 0;
    for (++text; *text; ++text) {
        if (IsDigit(*text))
            strike = strike * 10 + (*text - '0');
    }
    const uint32_t packed = month / 100 << 25 | month % 100 << 21 | put << 20 | strike;
    std::memcpy(info.code + 2, &packed, sizeof packed);
}

}  // namespace codeinfo

inline CodeInfo CodeInfo::FromText(uint16_t type, const char* text) {
    CodeInfo info;
    info.type = type;
    if (!text)
        return info;
    if (codeinfo::IsNumber(type)) {
        const int32_t number = std::atoi(text);
        std::memcpy(info.code, &number, sizeof number);
    } else if (codeinfo::IsContract(type)) {
        codeinfo::PackContract(info, text);
    } else {
        std::memcpy(info.code, text, std::min(std::strlen(text), sizeof info.code));
    }
    return info;
}

inline std::string CodeInfo::ToText() const {
    if (codeinfo::IsNumber(type)) {
        int32_t number;
        std::memcpy(&number, code, sizeof number);
        return std::to_string(number);
    }
    if (!codeinfo::IsContract(type))
        return std::string(code, strnlen(code, sizeof code));
    uint32_t packed;
    std::memcpy(&packed, code + 2, sizeof packed);
    const std::string letters(code, strnlen(code, 2));
    if (!packed)
        return letters;
    const std::string month = std::to_string(10000 + (packed >> 25) * 100 + (packed >> 21 & 15)).substr(1);
    return letters + month + (packed >> 20 & 1 ? "-P-" : "-C-") + std::to_string(packed & 0xFFFFF);
}

inline common::CodeID CodeIDFromCodeInfo(const CodeInfo& info) {
    common::CodeID id;
    id.code.assign(info.code, strnlen(info.code, sizeof info.code));
    const int kind = info.type & 0xFF;
    if ((info.type & 0xF000) == 0x1000) {
        const int market = info.type & 0x0F00;
        id.market = market == 0x100 ? 0 : market == 0x200 ? 1 : 6;
        if (kind == 0 || kind == 14)
            id.type = 2;
        else if (kind == 3)
            id.type = 3;
        else if (kind == 4 || (kind >= 8 && kind <= 11))
            id.type = 1;
    } else if ((info.type & 0xF000) == 0xA000) {
        id.market = 6;
        id.type = kind == 5 ? 2 : 4;
    }
    return id;
}
