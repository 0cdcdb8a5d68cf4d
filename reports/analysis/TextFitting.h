#pragma once

#include <string>
#include <vector>

#include "reports/analysis/PanelPainter.h"

// The text, or as much of it as fits with "..." behind it.
std::string TruncateTextToWidth(const std::string& text, int limit, const TextWidth& widthOf);

// Lines that fit. A closing punctuation mark never begins a line: it takes the character before it along.
std::vector<std::string> WrapTextToLines(const std::string& text, int limit, const TextWidth& widthOf);
