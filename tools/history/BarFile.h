#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "common/Kline.h"

// Downloaded bars, oldest first and one a line: time (YYYYMMDDHHMM), open, high, low, close, volume and amount,
// parted by tabs. Prices are in yuan and not adjusted.
namespace barfile {

long NewestDate(const std::string& path);  // 0: no bars

// A bar takes the place of the one of its time. Answers how many are new or changed; nothing when the file could not
// be read or written, and is as it was.
std::optional<int> Merge(const std::string& path, const std::vector<common::KlineBar>& bars);

}  // namespace barfile
