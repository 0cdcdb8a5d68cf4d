/*
 * Measures and draws text in which a character takes one or two bytes, and makes fonts. ExtTextOut
 * works out where a line begins and passes it to PutText, which chooses between the measured face
 * and a fitted outline face. PutWithFace then fills the background and either notes letters for a
 * page, puts glyphs on the picture or has PutTurned rotate them. EachPlace is the common walk over
 * the characters, so drawing and bars agree on positions. Widths given by a caller are per byte
 * throughout.
 */
#include "platform/gdi/Text.h"

#include <cmath>
#include <cstring>

#include "platform/gdi/PageMarks.h"
#include "platform/gdi/Raster.h"

namespace gdi {
namespace {

// `cover` runs from 0 to 255.
inline uint32_t Mix(uint32_t there, uint32_t color, uint32_t cover) {
    // Stretches 255 to 256, so that full cover gives exactly the new colour and the division
    // becomes a shift. Half cover, 128, becomes 129 against 127: 255 over 0 gives 128.
    const uint32_t part = cover + (cover >> 7);
    const uint32_t rest = 256 - part;
    // Two channels in one multiplication. A channel times at most 256 fits in 16 bits, so they do
    // not run into each other. The other two are shifted down first and land in their places by
    // the multiplication itself.
    const uint32_t low = ((color & 0xFF00FF) * part + (there & 0xFF00FF) * rest) >> 8 & 0xFF00FF;
    const uint32_t high = ((color >> 8 & 0xFF00FF) * part + (there >> 8 & 0xFF00FF) * rest) & 0xFF00FF00;
    return low | high;
}

// Calls with each character, where it begins and how wide it is.
template <class Function>
void EachPlace(const Context& context, FontFace& face, std::string_view text, const int* widths, Function function) {
    int x = 0;
    int at = 0;
    EachCharacter(text, [&](unsigned character, int bytes) {
        const Glyph& glyph = *face.Find(character);
        int step = glyph.advance + context.state.textExtra;
        // A character of two bytes owns two entries, and its step is their sum. `widths` therefore
        // needs an entry for each byte of the text, and replaces the extra spacing as well.
        if (widths)
            step = widths[at] + (bytes == 2 ? widths[at + 1] : 0);
        function(glyph, x, at, step);
        x += step;
        at += bytes;
    });
}

// Calls with the lines below and through a text whose cell begins at (x, y).
template <class Function>
void EachBar(const Context& context, FontFace& face, const TextLine& line, int x, int y, int width, Function function) {
    const LOGFONT& font = context.state.font->font;
    const auto bar = [&](int from, int to, int top) {
        // A fourteenth of the letter size, but at least one pixel: 28 gives 2, and 12 gives 1.
        function(RECT{from, top, to, top + max(1, face.key.size / 14)});
    };
    const int under = y + face.ascent + max(1, face.descent / 3);
    // `underlined` is the byte where a character begins; a negative number means none. An offset
    // to a second byte matches no character and draws nothing.
    if (line.underlined >= 0) {
        EachPlace(context, face, line.text, line.widths, [&](const Glyph&, int at, int byte, int step) {
            if (byte == line.underlined)
                bar(x + at, x + at + max(step - 1, 1), under);
        });
    }
    if (font.lfUnderline)
        bar(x, x + width, under);
    if (font.lfStrikeOut)
        bar(x, x + width, y + face.ascent - face.ascent / 3);
}

void NoteGlyphs(Context& context, FontFace& face, const TextLine& line, int y, uint32_t color) {
    const Region clip = line.clip ? context.Clip() & Region(*line.clip) : context.Clip();
    // Letters are noted at their baseline, hence the ascent. The fitted width is 0 unless the line
    // was fitted to a room.
    PageMarks::Letters text{&face, y + face.ascent, {}, line.isFitted ? LineWidth(context, line.text, line.widths) : 0};
    // Two walks over the same text: the first notes the characters, the second adds their offsets,
    // as EachPlace passes a glyph but not the character. Both go through EachCharacter, so the
    // iterator stays in step.
    EachCharacter(line.text, [&](unsigned character, int) { text.letters.push_back({character, line.x}); });
    auto letter = text.letters.begin();
    EachPlace(context, face, line.text, line.widths, [&](const Glyph&, int at, int, int) { letter++->x += at; });
    context.page->AddLetters(std::move(text), color, clip);
    EachBar(context, face, line, line.x, y, LineWidth(context, line.text, line.widths),
            [&](const RECT& bar) { context.page->AddArea(clip & Region(bar), color); });
}

void PutGlyphs(Context& context, FontFace& face, Pixels& pixels, const Region& clip, const TextLine& line, int x, int y,
               uint32_t color) {
    // Each rectangle of the clip is handled on its own. A glyph that spans two of them is put
    // twice, each time cut to the part in question.
    const int width = LineWidth(context, line.text, line.widths);
    // Glyphs may reach over their cells a little.
    RECT box{x - face.key.size / 2, y - face.key.size / 4, x + width + face.key.size,
             y + face.ascent + face.descent + face.key.size / 4};
    if (line.clip)
        IntersectRect(&box, &box, line.clip);
    for (const RECT& part : clip.Rects()) {
        RECT common;
        if (!IntersectRect(&common, &part, &box))
            continue;
        // PutTurned also draws on a picture of its own; that must not count as a change to the
        // context's.
        if (&pixels == context.pixels.get())
            context.Touch(common);
        EachPlace(context, face, line.text, line.widths, [&](const Glyph& glyph, int at, int, int) {
            // Leaves out glyphs clearly beside this part. The size of the letters is the margin
            // for what they reach over their cells.
            if (x + at - face.key.size < common.right && x + at + glyph.width + face.key.size > common.left)
                PutGlyph(pixels, glyph, x + at, y + face.ascent, common, color);
        });
        EachBar(context, face, line, x, y, width, [&](RECT bar) {
            if (!IntersectRect(&bar, &bar, &common))
                return;
            for (int row = bar.top; row < bar.bottom; ++row)
                std::fill(pixels.Row(row) + bar.left, pixels.Row(row) + bar.right, color);
        });
    }
}

struct Direction {
    double right, down;  // where a step to the right of the text leads on the picture
};

Direction DirectionOf(int tenths) {
    // Brings negative angles into range, as % keeps the sign: -900 becomes 2700, straight down.
    // Right angles have exact values, since a cosine that is not quite 0 would blur the letters.
    switch ((tenths % 3600 + 3600) % 3600) {
        case 0:
            return {1, 0};
        case 900:
            return {0, -1};
        case 1800:
            return {-1, 0};
        case 2700:
            return {0, 1};
        default:
            return {std::cos(tenths * M_PI / 1800), -std::sin(tenths * M_PI / 1800)};
    }
}

// Written flat on a picture of its own, then laid down turned around its top left corner.
void PutTurned(Context& context, FontFace& face, const TextLine& line) {
    const Direction turn = DirectionOf(context.state.font->font.lfEscapement);
    const int width = LineWidth(context, line.text, line.widths);
    const int height = face.ascent + face.descent;
    // Room on all sides for glyphs that reach over their cells. The text's own (0, 0) lies at
    // (rim, rim) of the flat picture.
    const int rim = height;
    auto flat = MakePixels(width + 2 * rim, height + 2 * rim);
    TextLine whole = line;
    whole.clip = nullptr;  // that is for the turned text
    // Written in white, so that the lowest byte of a pixel can be read back as its cover. The real
    // colour comes in when the letters are laid down.
    PutGlyphs(context, face, *flat, Region(flat->Bounds()), whole, rim, rim, 0xFFFFFFFF);

    const bool filled = line.background && context.state.backMode == OPAQUE;
    const uint32_t back = PixelFromColor(context.state.backColor);
    const uint32_t color = PixelFromColor(context.state.textColor);
    const auto coverAt = [&](int x, int y) -> double {
        return x >= 0 && y >= 0 && x < flat->Width() && y < flat->Height() ? flat->Row(y)[x] & 0xFF : 0;
    };
    RECT box{line.x, line.y, line.x + 1, line.y + 1};
    // The four turned corners of the flat picture, with its rim, give the area to be visited. For
    // 90 degrees the corner u = 10, v = 0 lies 10 above the anchor.
    for (const int u : {-rim, width + rim}) {
        for (const int v : {-rim, height + rim}) {
            const int x = line.x + static_cast<int>(std::lround(u * turn.right - v * turn.down));
            const int y = line.y + static_cast<int>(std::lround(u * turn.down + v * turn.right));
            box = {min<LONG>(box.left, x), min<LONG>(box.top, y), max<LONG>(box.right, x + 1),
                   max<LONG>(box.bottom, y + 1)};
        }
    }
    if (line.clip)
        IntersectRect(&box, &box, line.clip);
    for (const RECT& part : context.Clip().Rects()) {
        RECT common;
        if (!IntersectRect(&common, &part, &box))
            continue;
        context.Touch(common);
        for (int y = common.top; y < common.bottom; ++y) {
            uint32_t* const row = context.pixels->Row(y);
            for (int x = common.left; x < common.right; ++x) {
                // The way back from a pixel of the picture to the flat text. Going through the
                // target's pixels leaves no gaps, which turning the flat ones forward would.
                const double u = (x - line.x) * turn.right + (y - line.y) * turn.down;
                const double v = (y - line.y) * turn.right - (x - line.x) * turn.down;
                if (filled && u >= 0 && v >= 0 && u < width && v < height)
                    row[x] = back;
                // Floor and not a cast, which would turn -0.5 into 0 and give a negative fraction.
                const int fu = static_cast<int>(std::floor(u)), fv = static_cast<int>(std::floor(v));
                const double du = u - fu, dv = v - fv;
                const int cu = fu + rim, cv = fv + rim;
                // The cover is a weighted mean of four neighbours. At u = 2.25 and v = 0.5, a
                // cover of 200 in the first and 0 in the others gives 200 * 0.75 * 0.5 = 75.
                const double cover = (coverAt(cu, cv) * (1 - du) + coverAt(cu + 1, cv) * du) * (1 - dv) +
                                     (coverAt(cu, cv + 1) * (1 - du) + coverAt(cu + 1, cv + 1) * du) * dv;
                if (cover >= 1)
                    row[x] = Mix(row[x], color, static_cast<uint32_t>(cover));
            }
        }
    }
}

}  // namespace

// `clip` has to lie within the picture, as the writes rely on it alone. A glyph outside it leaves
// the loops without a step.
void PutGlyph(Pixels& pixels, const Glyph& glyph, int x, int y, const RECT& clip, uint32_t color) {
    const int left = x + glyph.left;
    const int top = y + glyph.top;
    const int firstRow = max(0, clip.top - top);
    const int lastRow = min<int>(glyph.height, clip.bottom - top);
    const int first = max(0, clip.left - left);
    const int last = min<int>(glyph.width, clip.right - left);
    for (int row = firstRow; row < lastRow; ++row) {
        const uint8_t* const mask = glyph.mask + static_cast<size_t>(row) * glyph.width;
        // May point before the row when the glyph begins left of the picture; with left = -3 and a
        // clip from 0, `first` is 3 and to[3] is the first pixel.
        uint32_t* const to = pixels.Row(top + row) + left;
        // A solid glyph has no shades: a mask value other than 0 paints the full colour.
        if (glyph.solid) {
            for (int i = first; i < last; ++i) {
                if (mask[i])
                    to[i] = color;
            }
            continue;
        }
        for (int i = first; i < last; ++i) {
            if (mask[i])
                to[i] = Mix(to[i], color, mask[i]);
        }
    }
}

// Measured with the context's own font, before any scaling; callers that need pixels of the
// picture apply Across. Given widths are added up byte by byte, which agrees with the steps of
// EachPlace.
int LineWidth(const Context& context, std::string_view text, const int* widths) {
    if (!widths)
        return TextWidth(context.state.font->Face(), text, context.state.textExtra);
    int width = 0;
    for (size_t i = 0; i < text.size(); ++i)
        width += widths[i];
    return width;
}

int LineHeight(const Context& context) {
    const FontFace& face = context.state.font->Face();
    return face.ascent + face.descent;
}

static void PutWithFace(Context& context, FontFace& face, const TextLine& line) {
    // Whole turns, such as 0 and 3600, are written flat; other angles take the slower way and draw
    // their own background there.
    if (context.state.font->font.lfEscapement % 3600) {
        PutTurned(context, face, line);
        return;
    }
    if (line.background && context.state.backMode == OPAQUE) {
        RECT cell{line.x, line.y, line.x + LineWidth(context, line.text, line.widths),
                  line.y + context.Down(LineHeight(context))};
        if (!line.clip || IntersectRect(&cell, &cell, line.clip))
            Fill(context, cell, InkOfColor(context.state.backColor));
    }
    // Puts both faces on one baseline. If the measured ascent of 12 becomes 24 and the larger face
    // has 23, its cell begins one pixel lower. When `face` is the measured one and nothing is
    // scaled, this is line.y.
    const int top = line.y + context.Down(context.state.font->Face().ascent) - face.ascent;
    const uint32_t color = PixelFromColor(context.state.textColor);
    if (context.page)
        NoteGlyphs(context, face, line, top, color);
    else
        PutGlyphs(context, face, *context.pixels, context.Clip(), line, line.x, top, color);
}

// On paper and in enlarged pictures. The program has measured smaller letters of other proportions, and its text keeps
// the room that it got by that: the letters are made a little wider or narrower, and stand there as they would
// anywhere.
static void PutOutlines(Context& context, const FontFace& measured, const TextLine& line) {
    const double across = context.ScaleX(), down = context.ScaleY();
    const int room = context.Across(LineWidth(context, line.text, line.widths));
    const auto width = [&](FontFace& face) {
        return line.widths ? LineWidth(context, line.text, line.widths)
                           : TextWidth(face, line.text, context.state.textExtra);
    };
    FontFace* face = &OutlineFace(measured, across, down);
    // A second face makes up for other proportions: a text measured as 50 has a room of 200 at a
    // scale of 4, and if its outlines take 190, the scale across becomes 4 * 200 / 190, about
    // 4.21. With widths from the caller the letters keep their shape.
    if (const int own = width(*face); own > 0 && !line.widths)
        face = &OutlineFace(measured, across * room / own, down);
    // At least 1, as it divides below.
    const int64_t total = max(width(*face), 1);
    std::vector<int> widths(line.text.size());
    EachPlace(context, *face, line.text, line.widths, [&](const Glyph&, int x, int byte, int step) {
        // Differences of scaled positions, not scaled steps, so that rounding does not add up.
        // Steps of 3 and 4 in a room of 10 give 4 and 10 - 4 = 6, together exactly 10. The second
        // byte of a character keeps 0, which EachPlace adds without effect.
        widths[byte] = static_cast<int>((x + step) * room / total - x * room / total);
    });
    TextLine fitting = line;
    fitting.widths = widths.data();
    fitting.isFitted = !line.widths && !context.state.textExtra;
    PutWithFace(context, *face, fitting);
}

void PutText(Context& context, const TextLine& line) {
    // PutOutlines counts on at least one character for its list of widths.
    if (line.text.empty())
        return;
    FontFace& face = context.state.font->Face();
    if (context.IsStretched() || (context.page && face.key.smooth))
        PutOutlines(context, face, line);
    else
        PutWithFace(context, face, line);
}

}  // namespace gdi

using namespace gdi;

namespace {

// A negative length means up to the terminating zero. With a length given the text needs no zero,
// and a null pointer becomes an empty text.
std::string_view View(LPCSTR text, int length) {
    if (!text)
        return {};
    return length < 0 ? std::string_view(text) : std::string_view(text, length);
}

HFONT NewFont(const LOGFONT& font) {
    return static_cast<HFONT>(Enter(new FontObject(font)));
}

}  // namespace

HFONT CreateFontIndirect(const LOGFONT* font) {
    if (!font)
        return nullptr;
    LOGFONT copy = *font;
    // The caller's name may fill the whole array; the copy is cut so that later reads find an end.
    copy.lfFaceName[LF_FACESIZE - 1] = 0;
    return NewFont(copy);
}

HFONT CreateFont(int height, int width, int escapement, int orientation, int weight, DWORD italic, DWORD underline,
                 DWORD strikeOut, DWORD charSet, DWORD outPrecision, DWORD clipPrecision, DWORD quality,
                 DWORD pitchAndFamily, LPCSTR face) {
    LOGFONT font{height,
                 width,
                 escapement,
                 orientation,
                 weight,
                 static_cast<BYTE>(italic),
                 static_cast<BYTE>(underline),
                 static_cast<BYTE>(strikeOut),
                 static_cast<BYTE>(charSet),
                 static_cast<BYTE>(outPrecision),
                 static_cast<BYTE>(clipPrecision),
                 static_cast<BYTE>(quality),
                 static_cast<BYTE>(pitchAndFamily),
                 {}};
    // One character less than the array holds, so the zero from the initializer remains as the
    // end. A null name stays empty.
    const std::string_view name = View(face, -1).substr(0, LF_FACESIZE - 1);
    std::copy(name.begin(), name.end(), font.lfFaceName);
    return NewFont(font);
}

BOOL GetTextMetrics(HDC dc, TEXTMETRIC* metrics) {
    const Context* const context = FindContext(dc);
    if (!context || !metrics)
        return FALSE;
    const FontFace& face = context->state.font->Face();
    const LOGFONT& font = context->state.font->font;
    *metrics = {};
    metrics->tmHeight = face.ascent + face.descent;
    metrics->tmAscent = face.ascent;
    metrics->tmDescent = face.descent;
    // What the cell has beyond the letter size: a height of 16 with a size of 13 gives 3.
    metrics->tmInternalLeading = metrics->tmHeight - face.key.size;
    metrics->tmExternalLeading = metrics->tmHeight / 6;
    metrics->tmAveCharWidth = face.average;
    metrics->tmMaxCharWidth = face.widest;
    metrics->tmWeight = font.lfWeight ? font.lfWeight : FW_NORMAL;
    metrics->tmDigitizedAspectX = metrics->tmDigitizedAspectY = 96;
    metrics->tmFirstChar = 0x20;
    metrics->tmLastChar = 0xFF;
    metrics->tmDefaultChar = '?';
    metrics->tmBreakChar = ' ';
    metrics->tmItalic = font.lfItalic;
    metrics->tmUnderlined = font.lfUnderline;
    metrics->tmStruckOut = font.lfStrikeOut;
    metrics->tmPitchAndFamily = font.lfPitchAndFamily;
    metrics->tmCharSet = GB2312_CHARSET;
    return TRUE;
}

// Returns a count that includes the terminating zero. Without a buffer it is the size needed; a
// small buffer gets a shortened name, as "Sys" for "System" in a buffer of 4, and still ends with
// a zero.
int GetTextFace(HDC dc, int size, LPSTR face) {
    const Context* const context = FindContext(dc);
    if (!context)
        return 0;
    const char* const name = context->state.font->font.lfFaceName;
    const int length = static_cast<int>(std::strlen(name)) + 1;
    if (!face || size <= 0)
        return length;
    const int copied = min(size, length);
    std::memcpy(face, name, copied);
    face[copied - 1] = 0;
    return copied;
}

BOOL GetTextExtentPoint32(HDC dc, LPCSTR text, int length, SIZE* size) {
    const Context* const context = FindContext(dc);
    if (!context || !size)
        return FALSE;
    *size = {LineWidth(*context, View(text, length)), LineHeight(*context)};
    return TRUE;
}

BOOL GetTextExtentPoint(HDC dc, LPCSTR text, int length, SIZE* size) {
    return GetTextExtentPoint32(dc, text, length, size);
}

// `fit` counts bytes, and a character of two bytes fits whole or not at all. Advances of 8, 8 and,
// for two bytes, 16 give the running widths 8, 16, 32, 32; in a width of 20 two bytes fit. `size`
// covers the whole text, even what does not fit.
BOOL GetTextExtentExPoint(HDC dc, LPCSTR text, int length, int width, int* fit, int* widths, SIZE* size) {
    const Context* const context = FindContext(dc);
    if (!context)
        return FALSE;
    FontFace& face = context->state.font->Face();
    int total = 0;
    int at = 0;
    int fitting = 0;
    EachCharacter(View(text, length), [&](unsigned character, int bytes) {
        total += face.Find(character)->advance + context->state.textExtra;
        for (int i = 0; widths && i < bytes; ++i)
            widths[at + i] = total;
        at += bytes;
        if (total <= width)
            fitting = at;
    });
    if (fit)
        *fit = fitting;
    if (size)
        *size = {total, LineHeight(*context)};
    return TRUE;
}

BOOL GetCharWidth32(HDC dc, UINT first, UINT last, int* widths) {
    const Context* const context = FindContext(dc);
    if (!context || !widths)
        return FALSE;
    // `last` is included, so the array needs last - first + 1 entries. The extra spacing of the
    // context is left out.
    for (UINT character = first; character <= last; ++character)
        *widths++ = context->state.font->Face().Find(character)->advance;
    return TRUE;
}

BOOL GetCharWidth(HDC dc, UINT first, UINT last, int* widths) {
    return GetCharWidth32(dc, first, last, widths);
}

BOOL TextOut(HDC dc, int x, int y, LPCSTR text, int length) {
    // A negative length is resolved here, because ExtTextOut takes an unsigned one.
    return ExtTextOut(dc, x, y, 0, nullptr, text, length < 0 && text ? static_cast<UINT>(std::strlen(text)) : length,
                      nullptr);
}

BOOL ExtTextOut(HDC dc, int x, int y, UINT options, const RECT* rect, LPCSTR text, UINT length, const int* widths) {
    Context* const context = FindContext(dc);
    if (!context)
        return FALSE;
    const Drawing drawing(context);
    ContextState& state = context->state;
    RECT area{};
    if (rect)
        area = context->At(*rect);
    // Before the test for an empty text, so that a call without text can be used to fill a
    // rectangle.
    if (drawing && rect && options & ETO_OPAQUE)
        Fill(*context, area, InkOfColor(state.backColor));
    const std::string_view shown = View(text, static_cast<int>(length));
    if (shown.empty())
        return TRUE;
    if (state.textAlign & TA_UPDATECP) {
        x = state.position.x;
        y = state.position.y;
    }
    const int width = LineWidth(*context, shown, widths);
    // TA_CENTER contains the bit of TA_RIGHT, and TA_BASELINE that of TA_BOTTOM. Masking with the
    // larger and comparing whole values keeps them apart.
    const int horizontal = state.textAlign & TA_CENTER;
    const int back = horizontal == TA_CENTER ? width / 2 : horizontal == TA_RIGHT ? width : 0;
    const int vertical = state.textAlign & TA_BASELINE;
    const int up = vertical == TA_BASELINE ? state.font->Face().ascent
                   : vertical == TA_BOTTOM ? LineHeight(*context)
                                           : 0;
    // The anchor moves along the text's own directions.
    const Direction turn = DirectionOf(state.font->font.lfEscapement);
    // Centred text 40 wide on a baseline 12 below its top goes back 20 and up 12: from (100, 50)
    // to (80, 38). Turned by 90 degrees the same steps lead to (88, 70).
    const int left = x - static_cast<int>(std::lround(back * turn.right - up * turn.down));
    const int top = y - static_cast<int>(std::lround(back * turn.down + up * turn.right));
    // The position moves on even when nothing can be drawn, so later text with TA_UPDATECP starts
    // where it would otherwise. Centred text leaves it in place.
    if (state.textAlign & TA_UPDATECP)
        state.position = {x + (horizontal == TA_RIGHT ? -width : horizontal == TA_CENTER ? 0 : width), y};
    if (drawing) {
        const bool covered = rect && options & ETO_OPAQUE;
        // Mapped to the picture after the alignment, as the widths are in the caller's units. When
        // the rectangle has been filled, the text brings no background of its own.
        PutText(*context, {shown, context->X(left), context->Y(top), widths, -1,
                           rect && options & ETO_CLIPPED ? &area : nullptr, !covered});
    }
    return TRUE;
}
