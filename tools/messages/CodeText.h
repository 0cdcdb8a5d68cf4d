#pragma once

#include <string>
#include <vector>

#include "common/CodeInfo.h"

// Appends the pieces between any of the separators; empty ones are left out.
void SplitStdString(const std::string& text, const std::string& separators, std::vector<std::string>& pieces);
