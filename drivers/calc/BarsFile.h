#pragma once

#include <string>
#include <vector>

#include "common/Kline.h"

// Bars of a CSV file, or of what `quotes bars` prints: time, open, high, low, close, volume (in shares) and amount,
// oldest first. A first line may name the columns in another order. Times are 20240115, 2024-01-15 or 2024-01-15 09:35.
struct CBarsFile {
    std::vector<common::KlineBar> bars;
    std::vector<std::string> times;  // as the file has them

    // Throws std::runtime_error with what is wrong and where.
    static CBarsFile Read(const std::string& path);
};
