#pragma once

#include <string_view>

#include "platform/gdi/Context.h"

namespace gdi {

// One line of text with the context's font and colours; (x, y) is the top left of its cell, in coordinates of the
// picture. `widths` gives the step after each byte; `underlined` is the byte of a character with a line below it.
struct TextLine {
    std::string_view text;
    int x = 0;
    int y = 0;
    const int* widths = nullptr;
    int underlined = -1;
    const RECT* clip = nullptr;
    bool background = true;  // filled when the context's background is opaque
    bool isFitted = false;   // the widths are the letters' own, in whole pixels
};
void PutText(Context& context, const TextLine& line);
// (x, y) is the left end of its base line.
void PutGlyph(Pixels& pixels, const Glyph& glyph, int x, int y, const RECT& clip, uint32_t color);

int LineWidth(const Context& context, std::string_view text, const int* widths = nullptr);
int LineHeight(const Context& context);

}  // namespace gdi
