#pragma once

#include "platform/gdi/Context.h"

// Exact pixels, all in coordinates of the picture and inside the context's clip.
namespace gdi {

// What an area is filled with: a colour or a repeated pattern, joined with what is there.
struct Ink {
    uint32_t color = 0;
    int rop = R2_COPYPEN;
    PixelsPtr pattern;  // pixels of alpha 0 leave what is there
    POINT patternOrigin{0, 0};
};

Ink InkOfColor(COLORREF color, int rop = R2_COPYPEN);
// False: the brush paints nothing.
bool InkOfBrush(const Context& context, const BrushObject& brush, int rop, Ink& ink);
bool InkOfBrush(const Context& context, HBRUSH brush, int rop, Ink& ink);  // also a system colour + 1
bool InkOfPen(const Context& context, Ink& ink);

void Fill(Context& context, const RECT& rect, const Ink& ink);
void Fill(Context& context, const Region& region, const Ink& ink);

// One pixel wide, without the last point. `dash` is the place in the pen's pattern, kept from line to line.
void DrawThinLine(Context& context, POINT from, POINT to, const Ink& ink, int style, int& dash);
// With the selected pen, whatever its width.
void DrawPenLines(Context& context, const POINT* points, int count, bool closed);

// The shape of a line as wide as the pen.
Region WideLine(const POINT* points, int count, bool closed, int width, const RECT* within = nullptr);

uint32_t JoinPixels(int rop, uint32_t there, uint32_t with);

}  // namespace gdi
