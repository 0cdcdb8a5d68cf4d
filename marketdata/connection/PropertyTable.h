#pragma once

#include <string_view>
#include <vector>

#include "marketdata/reference/CodePropertyRecord.h"

struct PropertyTable {
    std::vector<CodePropertyRecord> stocks;
    std::vector<CodePropertyRecord> indices;
    std::vector<CodePropertyRecord> funds;
    std::vector<CodePropertyRecord> bonds;
    std::vector<CodePropertyRecord> blocks;
};

// False when the body is cut short; what came before the cut is kept.
bool decodePropertyTable(std::string_view body, PropertyTable& table);
