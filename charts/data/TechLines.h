/*
 * Keeps drawable lines in an owning list and lends them as raw pointers, valid only while that
 * list keeps them.
 */
#pragma once

#include <memory>
#include <vector>

#include "diagram/foundation/TechLineData.h"

using TechLines = std::vector<std::unique_ptr<CTechLineData>>;

inline std::vector<CTechLineData*> Pointers(const TechLines& lines) {
    std::vector<CTechLineData*> pointers;
    for (const auto& line : lines)
        pointers.push_back(line.get());
    return pointers;
}
