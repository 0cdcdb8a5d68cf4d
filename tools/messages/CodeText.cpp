#include "tools/messages/CodeText.h"

#include <algorithm>
#include <cstring>

void SplitStdString(const std::string& text, const std::string& separators, std::vector<std::string>& pieces) {
    for (size_t begin = text.find_first_not_of(separators); begin != text.npos;) {
        const size_t end = text.find_first_of(separators, begin);
        pieces.push_back(text.substr(begin, end - begin));
        begin = text.find_first_not_of(separators, end);
    }
}

static uint16_t ShanghaiType(const std::string& code) {
    return code.starts_with("000") ? 0x1100 : code.starts_with("688") ? 0x1106 : 0x1101;
}

static uint16_t ShenzhenType(const std::string& code, uint16_t defaultType) {
    if (code.starts_with("00"))
        return 0x1201;
    if (code.starts_with("300"))
        return 0x120D;
    return code.starts_with("399") ? 0x1200 : 0x1200 | (defaultType & 0xFF);
}

bool CodeInfo::FromCodeMarket(const std::string& text, uint16_t defaultType) {
    std::vector<std::string> pieces;
    SplitStdString(text, ".", pieces);
    if (pieces.empty())
        return false;
    if (pieces.size() != 2)
        type = defaultType;
    else if (pieces[1] == "SH")
        type = ShanghaiType(pieces[0]);
    else if (pieces[1] == "SZ")
        type = ShenzhenType(pieces[0], defaultType);
    std::memset(code, 0, sizeof code);
    pieces[0].copy(code, sizeof code);
    return true;
}
