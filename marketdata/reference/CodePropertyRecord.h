#pragma once

#include <cstdint>
#include <string>

// One security of the table that the quote server sends after each login, with those of its fields that are used.
struct CodePropertyRecord {
    std::string code;  // with or without its market
    std::string name;  // UTF-8
    float preClose = 0;
    uint32_t marketNumber = 0;  // stocks only: 211001, 211002, 211013, 211014, 211997, 211998, 211999
};
