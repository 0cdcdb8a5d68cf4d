/*
 * Copies, stretches, masks and blends pixels between contexts and fills rectangles with brushes
 * and gradients. The entry points find the contexts, turn program coordinates into picture
 * coordinates with At and open a Drawing, which must stay alive while pixels are written, because
 * its end stores what Touch reported. Raster operations end in Blit, or in Fill when they need no
 * source; transparent and alpha pictures end in BlendPicture. Blit and BlendPicture cut their work
 * to the context's clip, so places may reach outside the picture.
 */
#include "platform/gdi/Blit.h"

#include <cstring>

#include "platform/gdi/Raster.h"

namespace gdi {
namespace {

// Which of the eight cases of pattern, source and target give a set bit.
constexpr unsigned CodeOf(DWORD operation) {
    // SRCCOPY is 0x00CC0020, so its code is 0xCC. Bit i of a code is the result for case i = 4 *
    // pattern + 2 * source + target, and Join and the two tests below rely on this numbering.
    return operation >> 16 & 0xFF;
}
// Cases 2, 3, 6 and 7 have the source bit set; the shift lays them over 0, 1, 4 and 5, their
// partners without it. If both sides agree, the source makes no difference: 0xF0 gives 0x30 twice,
// 0xCC gives 0x33 against 0.
constexpr bool NeedsSource(unsigned code) {
    return (code >> 2 & 0x33) != (code & 0x33);
}
// The cases with the pattern bit set fill the upper half: 0xCC has 12 in both halves and needs no
// pattern, 0xF0 has 15 against 0.
constexpr bool NeedsPattern(unsigned code) {
    return (code >> 4) != (code & 15);
}

// Works on whole pixels at once: a set bit of the code adds the positions where the three inputs
// form that case. Code 0x88 adds cases 3 and 7, which together are source AND target whatever the
// pattern is.
uint32_t Join(unsigned code, uint32_t pattern, uint32_t source, uint32_t target) {
    uint32_t result = 0;
    for (unsigned i = 0; i < 8; ++i) {
        if (code >> i & 1)
            result |= (i & 4 ? pattern : ~pattern) & (i & 2 ? source : ~source) & (i & 1 ? target : ~target);
    }
    // The operation has mangled the alpha byte too, so it is set to 255.
    return (result & 0xFFFFFF) | 0xFF000000;
}

uint32_t PatternAt(const Ink& ink, int x, int y) {
    if (!ink.pattern)
        return ink.color;
    const int width = ink.pattern->Width();
    const int height = ink.pattern->Height();
    // A remainder in C++ keeps the sign of the dividend, so the size is added and the remainder
    // taken again. Three pixels left of the origin at width 8: -3 % 8 is -3, plus 8 is column 5.
    return ink.pattern->Row(((y - ink.patternOrigin.y) % height + height) %
                            height)[((x - ink.patternOrigin.x) % width + width) % width];
}

// __restrict promises that the rows share no memory. BlitPart leaves rows that may overlap to
// memmove.
__attribute__((optimize("O3"))) void CopyOpaque(uint32_t* __restrict to, const uint32_t* __restrict from, int count) {
    for (int i = 0; i < count; ++i)
        to[i] = from[i] | 0xFF000000;
}

// Does not own its pixels; whoever fills it in keeps them alive through the call.
struct Source {
    const Pixels* pixels;
    int dx, dy;  // from a pixel of the target to that of the source
    bool opaque;
};

// `part` must lie inside both pictures, for the rows are reached by pointer without a check.
void BlitPart(Context& context, const RECT& part, const Source& source, unsigned code, const Ink& ink) {
    const int count = part.right - part.left;
    const bool makeOpaque = context.opaque && !source.opaque;  // never within one picture
    // Within one picture the rows that will be read later must not be written yet.
    const bool upwards = source.dy < 0;
    for (int i = 0; i < part.bottom - part.top; ++i) {
        // With dy = -2, row 10 is made from row 8, so going from the bottom up reads row 8 before
        // it is overwritten. With a positive dy the same holds from the top down.
        const int y = upwards ? part.bottom - 1 - i : part.top + i;
        uint32_t* const to = context.pixels->Row(y) + part.left;
        const uint32_t* const from = source.pixels->Row(y + source.dy) + part.left + source.dx;
        switch (code) {
            case CodeOf(SRCCOPY):
                if (makeOpaque)
                    CopyOpaque(to, from, count);
                else
                    std::memmove(to, from, static_cast<size_t>(count) * sizeof(uint32_t));
                break;
            // Here and in the next two cases the source is masked so that the target's alpha byte
            // survives: AND with 0xFF and OR or XOR with 0 change nothing.
            case CodeOf(SRCAND):
                for (int x = 0; x < count; ++x)
                    to[x] &= from[x] | 0xFF000000;
                break;
            case CodeOf(SRCPAINT):
                for (int x = 0; x < count; ++x)
                    to[x] |= from[x] & 0xFFFFFF;
                break;
            case CodeOf(SRCINVERT):
                for (int x = 0; x < count; ++x)
                    to[x] ^= from[x] & 0xFFFFFF;
                break;
            // The pattern is looked up by the target's position, so it runs on without a seam
            // across clip rectangles. If the code needs no pattern, whatever PatternAt returns
            // cancels out in Join.
            default:
                for (int x = 0; x < count; ++x)
                    to[x] = Join(code, PatternAt(ink, part.left + x, y), from[x], to[x]);
                break;
        }
    }
}

// `to` is in coordinates of the picture.
void Blit(Context& context, const RECT& to, Source source, unsigned code) {
    // The source's bounds in coordinates of the target: a picture 10 wide with dx = -5 covers
    // columns 5 up to 15. Cutting by them keeps BlitPart inside the source.
    const RECT there{-source.dx, -source.dy, source.pixels->Width() - source.dx, source.pixels->Height() - source.dy};
    RECT part;
    if (!IntersectRect(&part, &to, &there) || !IntersectRect(&part, &part, &context.Clip().Bounds()))
        return;
    Ink ink;
    if (NeedsPattern(code))
        InkOfBrush(context, *context.state.brush, R2_COPYPEN, ink);
    context.Touch(part);
    // Within one picture and through several holes the copied part is put aside first. So is one that slides sideways
    // under an operation, for its rows are written from left to right.
    PixelsPtr aside;
    // Two Pixels objects can view the same memory, so the first rows are compared as well.
    const bool same = source.pixels == context.pixels.get() ||
                      (source.pixels->Row(0) == context.pixels->Row(0) && source.pixels->Height() > 0);
    // A plain copy through a single rectangle needs no second buffer: row order and memmove deal
    // with the overlap.
    if (same && (!context.Clip().IsRect() || code != CodeOf(SRCCOPY))) {
        aside = MakePixels(part.right - part.left, part.bottom - part.top);
        CopyPixels(*aside, 0, 0, *source.pixels,
                   {part.left + source.dx, part.top + source.dy, part.right + source.dx, part.bottom + source.dy});
        // Column part.left of the target now reads column 0 of the copy. `aside` is declared
        // outside this block because the loop below still reads from it.
        source = {aside.get(), -part.left, -part.top, source.opaque};
    }
    for (const RECT& clip : context.Clip().Rects()) {
        RECT common;
        if (IntersectRect(&common, &clip, &part))
            BlitPart(context, common, source, code, ink);
    }
}

// Black and white pictures take the colours of the coloured side; coloured ones become white where they have the
// background colour of their context.
PixelsPtr ColorsMatched(const Context& target, const Context& source, const RECT& part) {
    const bool toMono = target.bitmap && target.bitmap->depth == 1 && !target.bitmap->foreign;
    const bool fromMono = source.bitmap && source.bitmap->depth == 1 && !source.bitmap->foreign;
    // Null tells the caller to use the source as it is.
    if (toMono == fromMono)
        return nullptr;
    auto matched = MakePixels(part.right - part.left, part.bottom - part.top);
    CopyPixels(*matched, 0, 0, *source.pixels, part);
    const uint32_t white = fromMono ? PixelFromColor(target.state.backColor) : 0xFFFFFFFF;
    const uint32_t black = fromMono ? PixelFromColor(target.state.textColor) : 0xFF000000;
    // The colour that becomes `white`: white itself when a black and white source is coloured, the
    // source's background colour the other way round. Alpha is not compared.
    const uint32_t match = fromMono ? 0xFFFFFF : PixelFromColor(source.state.backColor) & 0xFFFFFF;
    for (int y = 0; y < matched->Height(); ++y) {
        uint32_t* const row = matched->Row(y);
        for (int x = 0; x < matched->Width(); ++x)
            row[x] = (row[x] & 0xFFFFFF) == match ? white : black;
    }
    return matched;
}

// With useAlpha, `with` must already be multiplied with its alpha; without it, `alpha` alone
// decides. Black at alpha 128 over white then gives 0 + 127 in the three colours.
uint32_t BlendPixel(uint32_t there, uint32_t with, unsigned alpha, bool useAlpha) {
    const unsigned covered = useAlpha ? (with >> 24) * alpha / 255 : alpha;
    const unsigned rest = 255 - covered;
    const uint32_t opaque = useAlpha ? with : with | 0xFF000000;
    uint32_t result = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        const unsigned value =
            ((opaque >> shift & 0xFF) * alpha + 127) / 255 + ((there >> shift & 0xFF) * rest + 127) / 255;
        // The two parts are rounded separately, so they can exceed 255. An alpha byte of 1 thinned
        // by 128 gives covered = 0 and rest = 255; over 255 the sum is 1 + 255 = 256, which
        // without the cap would spill out of its byte.
        result |= min(value, 255u) << shift;
    }
    return result;
}

}  // namespace

void BlendPicture(Context& context, int x, int y, const Pixels& source, const RECT& wanted, int alpha, bool useAlpha) {
    const RECT bounds = source.Bounds();
    RECT part;
    if (!IntersectRect(&part, &wanted, &bounds))
        return;
    // A target column plus dx is the source column: with x = 10 and wanted.left = 4, column 10
    // reads column 4. This is taken from `wanted`, because the cut `part` would shift the picture.
    const int dx = wanted.left - x;
    const int dy = wanted.top - y;
    RECT to = part;
    OffsetRect(&to, -dx, -dy);
    if (!IntersectRect(&to, &to, &context.Clip().Bounds()))
        return;
    // Just reports the area; storing it is up to the Drawing that the caller holds.
    context.Touch(to);
    for (const RECT& clip : context.Clip().Rects()) {
        RECT common;
        if (!IntersectRect(&common, &clip, &to))
            continue;
        for (int row = common.top; row < common.bottom; ++row) {
            uint32_t* const there = context.pixels->Row(row);
            const uint32_t* const from = source.Row(row + dy) + dx;
            for (int column = common.left; column < common.right; ++column) {
                const uint32_t pixel = from[column];
                // Both shortcuts match BlendPixel: a full pixel replaces the target, a 0 leaves it
                // alone. Without useAlpha a 0 is black and has to be blended.
                if (useAlpha && alpha == 255 && pixel >> 24 == 255)
                    there[column] = pixel;
                else if (!useAlpha || pixel)
                    there[column] = BlendPixel(there[column], pixel, static_cast<unsigned>(alpha), useAlpha);
            }
        }
    }
}

// False means no picture to draw on or an empty rectangle. A place wholly outside the clip still
// gives true.
bool BlitPicture(Context& context, const RECT& to, const Pixels& source, const RECT& part, DWORD operation) {
    const RECT at = context.At(to);
    const Drawing drawing(&context, at);
    if (!drawing || IsRectEmpty(&at) || IsRectEmpty(&part))
        return false;
    const int width = at.right - at.left;
    const int height = at.bottom - at.top;
    if (width == part.right - part.left && height == part.bottom - part.top) {
        Blit(context, at, {&source, part.left - at.left, part.top - at.top, false}, CodeOf(operation));
        return true;
    }
    // Just the visible piece is made, and `place` says where it belongs, so column place.left
    // reads column 0.
    const auto [scaled, place] =
        ScaledInto(source, part, at, context.Clip().Bounds(), context.state.stretchMode == HALFTONE);
    if (scaled)
        Blit(context, place, {scaled.get(), -place.left, -place.top, false}, CodeOf(operation));
    return true;
}

}  // namespace gdi

using namespace gdi;

BOOL PatBlt(HDC dc, int x, int y, int width, int height, DWORD operation) {
    Context* const context = FindContext(dc);
    if (!context || NeedsSource(CodeOf(operation)))
        return FALSE;
    const RECT rect = context->At({x, y, x + width, y + height});
    const Drawing drawing(context, rect);
    if (!drawing)
        return TRUE;
    const unsigned code = CodeOf(operation);
    // Without a source, cases 0, 1, 4 and 5 say everything, and these four bits plus one are the
    // R2 number. PATCOPY, 0xF0, gives 3 << 2 = 12 and so 13, R2_COPYPEN; PATINVERT, 0x5A, gives 2
    // + 4 = 6 and so 7, R2_XORPEN.
    const int rop = static_cast<int>(1 + ((code & 3) | (code >> 4 & 3) << 2));
    Ink ink;
    if (!NeedsPattern(code))
        ink.rop = rop;
    else if (!InkOfBrush(*context, *context->state.brush, rop, ink))
        return TRUE;
    Fill(*context, rect, ink);
    return TRUE;
}

BOOL BitBlt(HDC dc, int x, int y, int width, int height, HDC sourceDc, int sourceX, int sourceY, DWORD operation) {
    if (!NeedsSource(CodeOf(operation)))
        return PatBlt(dc, x, y, width, height, operation);
    // Equal sizes here may still differ in pixels when the contexts have different scales, so
    // StretchBlt compares them again.
    return StretchBlt(dc, x, y, width, height, sourceDc, sourceX, sourceY, width, height, operation);
}

BOOL StretchBlt(HDC dc, int x, int y, int width, int height, HDC sourceDc, int sourceX, int sourceY, int sourceWidth,
                int sourceHeight, DWORD operation) {
    // Tested before the source is looked up, so sourceDc may be null for such operations.
    if (!NeedsSource(CodeOf(operation)))
        return PatBlt(dc, x, y, width, height, operation);
    Context* const context = FindContext(dc);
    Context* const source = FindContext(sourceDc);
    if (!context || !source)
        return FALSE;
    if (!source->pixels || width <= 0 || height <= 0 || sourceWidth <= 0 || sourceHeight <= 0)
        return TRUE;
    const RECT part = source->At({sourceX, sourceY, sourceX + sourceWidth, sourceY + sourceHeight});
    source->UpdatePicture();
    // A second Drawing on the same context could clear the touched area when it ends, so a context
    // copied onto itself gets just the one for the target.
    const Drawing reading(source == context ? nullptr : source, part);
    if (const PixelsPtr matched = ColorsMatched(*context, *source, part)) {
        BlitPicture(*context, {x, y, x + width, y + height}, *matched, matched->Bounds(), operation);
        return TRUE;
    }
    if (const RECT at = context->At({x, y, x + width, y + height}); CRect(at).Size() == CRect(part).Size()) {
        RECT used = at;
        // No Drawing of its own has loaded the part in this case, so the target's must cover both.
        if (source == context)
            UnionRect(&used, &at, &part);
        const Drawing drawing(context, used);
        if (drawing)
            Blit(*context, at, {source->pixels.get(), part.left - at.left, part.top - at.top, source->opaque},
                 CodeOf(operation));
        return TRUE;
    }
    BlitPicture(*context, {x, y, x + width, y + height}, *source->pixels, part, operation);
    return TRUE;
}

// Turns the mask into a clip, so that BitBlt need not know of it.
BOOL MaskBlt(HDC dc, int x, int y, int width, int height, HDC sourceDc, int sourceX, int sourceY, HBITMAP maskHandle,
             int maskX, int maskY, DWORD operation) {
    const BitmapObject* const mask = FindBitmap(maskHandle);
    if (!mask)
        return BitBlt(dc, x, y, width, height, sourceDc, sourceX, sourceY, operation);
    Context* const context = FindContext(dc);
    if (!context)
        return FALSE;
    // The operation of the set bits only; the others leave what is there.
    std::vector<RECT> set;
    for (int row = 0; row < height; ++row) {
        for (int column = 0; column < width; ++column) {
            // Places outside the mask count as clear, and colours other than black as set.
            const int mx = maskX + column, my = maskY + row;
            if (mx >= 0 && my >= 0 && mx < mask->pixels->Width() && my < mask->pixels->Height() &&
                mask->pixels->Row(my)[mx] & 0xFFFFFF)
                set.push_back(
                    {context->X(x + column), context->Y(y + row), context->X(x + column) + 1, context->Y(y + row) + 1});
        }
    }
    // SetClip overwrites the program's clip, so it is kept here and put back after the copy. The
    // mask can narrow it but not widen it.
    const std::optional<Region> clip = context->state.clip;
    Region holes = Region::FromRects(set.data(), set.size());
    context->SetClip(clip ? holes & *clip : holes);
    // The top byte is the operation for the clear bits, which the clip shuts out.
    const BOOL done = BitBlt(dc, x, y, width, height, sourceDc, sourceX, sourceY, operation & 0xFFFFFF);
    context->SetClip(clip);
    return done;
}

// What may shine through is drawn by `blend`, which gets both contexts, the place in the one and the part of the other.
template <class Blend>
static BOOL BlendFrom(HDC sourceDc, const CRect& wanted, HDC dc, const CRect& place, Blend blend) {
    // Both Drawings stay open while `blend` runs, so the source is loaded before it is read and
    // the touched area is stored on return. Empty or reversed rectangles give FALSE.
    Context* const context = FindContext(dc);
    Context* const source = FindContext(sourceDc);
    if (!context || !source || place.IsRectEmpty() || wanted.IsRectEmpty())
        return FALSE;
    const RECT part = source->At(wanted);
    source->UpdatePicture();
    const Drawing reading(source == context ? nullptr : source, part);
    const RECT at = context->At(place);
    const Drawing drawing(context, at);
    if (drawing && source->pixels)
        blend(*context, at, *source, part);
    return TRUE;
}

BOOL TransparentBlt(HDC dc, int x, int y, int width, int height, HDC sourceDc, int sourceX, int sourceY,
                    int sourceWidth, int sourceHeight, UINT transparent) {
    const auto blend = [transparent](Context& context, const RECT& at, const Context& source, const RECT& part) {
        // Not smooth, for mixed neighbours would no longer equal the transparent colour and would
        // leave a fringe. The loop writes into this picture, so it must not share memory with the
        // source.
        const auto [picture, place] = ScaledInto(*source.pixels, part, at, context.Clip().Bounds(), false);
        if (!picture)
            return;
        const uint32_t hole = PixelFromColor(transparent) & 0xFFFFFF;
        for (int row = 0; row < picture->Height(); ++row) {
            uint32_t* const pixels = picture->Row(row);
            for (int column = 0; column < picture->Width(); ++column)
                pixels[column] = (pixels[column] & 0xFFFFFF) == hole ? 0 : pixels[column] | 0xFF000000;
        }
        BlendPicture(context, place.left, place.top, *picture, picture->Bounds(), 255, true);
    };
    return BlendFrom(sourceDc, {sourceX, sourceY, sourceX + sourceWidth, sourceY + sourceHeight}, dc,
                     {x, y, x + width, y + height}, blend);
}

BOOL AlphaBlend(HDC dc, int x, int y, int width, int height, HDC sourceDc, int sourceX, int sourceY, int sourceWidth,
                int sourceHeight, BLENDFUNCTION function) {
    const auto blend = [function](Context& context, const RECT& at, const Context& source, const RECT& part) {
        const int alpha = function.SourceConstantAlpha;
        const bool useAlpha = function.AlphaFormat & AC_SRC_ALPHA;
        // A picture blended onto itself goes through ScaledInto even at equal size, or
        // BlendPicture would read pixels it has already changed.
        if (CRect(at).Size() == CRect(part).Size() && source.pixels != context.pixels)
            return BlendPicture(context, at.left, at.top, *source.pixels, part, alpha, useAlpha);
        const auto [scaled, place] =
            ScaledInto(*source.pixels, part, at, context.Clip().Bounds(), context.state.stretchMode == HALFTONE);
        if (scaled)
            BlendPicture(context, place.left, place.top, *scaled, scaled->Bounds(), alpha, useAlpha);
    };
    return BlendFrom(sourceDc, {sourceX, sourceY, sourceX + sourceWidth, sourceY + sourceHeight}, dc,
                     {x, y, x + width, y + height}, blend);
}

// Draws rectangles, not triangles, with one Fill per step. A bad index ends it with FALSE, though
// the rectangles before it are already drawn.
BOOL GradientFill(HDC dc, TRIVERTEX* vertices, ULONG vertexCount, void* mesh, ULONG meshCount, ULONG mode) {
    Context* const context = FindContext(dc);
    if (!context || !vertices || !mesh || mode > GRADIENT_FILL_RECT_V)
        return FALSE;
    const auto* const rects = static_cast<const GRADIENT_RECT*>(mesh);
    for (ULONG i = 0; i < meshCount; ++i) {
        if (rects[i].UpperLeft >= vertexCount || rects[i].LowerRight >= vertexCount)
            return FALSE;
        const TRIVERTEX* a = &vertices[rects[i].UpperLeft];
        const TRIVERTEX* b = &vertices[rects[i].LowerRight];
        const bool vertical = mode == GRADIENT_FILL_RECT_V;
        // Swaps the pointers and not the caller's vertices, so that step 0 has the colour of the
        // left or upper end.
        if (vertical ? a->y > b->y : a->x > b->x)
            std::swap(a, b);
        const RECT rect = context->At({min(a->x, b->x), min(a->y, b->y), max(a->x, b->x), max(a->y, b->y)});
        const Drawing drawing(context, rect);
        if (!drawing)
            continue;
        const int steps = vertical ? rect.bottom - rect.top : rect.right - rect.left;
        // Vertex colours have 16 bits, of which the upper eight are used. From 0 to 0xFF00 in 256
        // steps, step 128 gives 65280 * 128 / 255 = 32768 and so 128. The product needs 64 bits on
        // long runs, and a single step would divide by zero.
        const auto between = [&](int from, int to, int step) {
            return steps > 1 ? (from + static_cast<int>(static_cast<int64_t>(to - from) * step / (steps - 1))) >> 8
                             : from >> 8;
        };
        const RECT& clip = context->Clip().Bounds();
        // Steps outside the clip are skipped, but colours count from the rectangle's own edge, so
        // a partial repaint matches a full one.
        const int first = max(0, vertical ? clip.top - rect.top : clip.left - rect.left);
        const int last = min(steps, vertical ? clip.bottom - rect.top : clip.right - rect.left);
        for (int step = first; step < last; ++step) {
            // On paper the steps overlap, or a viewer would show the white between them.
            const int end = min(steps, step + (context->page ? 8 : 1));
            const RECT line = vertical ? RECT{rect.left, rect.top + step, rect.right, rect.top + end}
                                       : RECT{rect.left + step, rect.top, rect.left + end, rect.bottom};
            Fill(*context, line,
                 InkOfColor(RGB(between(a->Red, b->Red, step), between(a->Green, b->Green, step),
                                between(a->Blue, b->Blue, step))));
        }
    }
    return TRUE;
}
