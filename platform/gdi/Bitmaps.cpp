/*
 * Makes bitmaps and moves pixels between the caller's layouts and the one used for drawing, 32
 * bits with red above green above blue. DibLayout reads a BITMAPINFO, and UnpackRow and PackRow
 * convert a row in either direction. A section that is not 32 bits deep keeps two copies: the bits
 * that the program can write to directly and the pixels for drawing. Load brings the first into
 * the second before pixels are read, and Store carries changes back. A 32-bit section needs
 * neither, for its pixels lie in the program's memory itself.
 */
#include <cstdlib>
#include <cstring>

#include "platform/gdi/Blit.h"
#include "platform/gdi/Context.h"

// Bitmaps: made, filled and read in any layout.
namespace gdi {
namespace {

// Always opaque: a colour table's fourth byte is not used as alpha.
uint32_t PixelOf(const RGBQUAD& color) {
    return 0xFF000000u | static_cast<uint32_t>(color.rgbRed) << 16 | static_cast<uint32_t>(color.rgbGreen) << 8 |
           color.rgbBlue;
}

// The squared distance in red, green and blue, at most 3 * 255 * 255 = 195075, so it fits an int.
// Alpha does not count.
int Distance(uint32_t pixel, const RGBQUAD& color) {
    const int red = static_cast<int>(pixel >> 16 & 0xFF) - color.rgbRed;
    const int green = static_cast<int>(pixel >> 8 & 0xFF) - color.rgbGreen;
    const int blue = static_cast<int>(pixel & 0xFF) - color.rgbBlue;
    return red * red + green * green + blue * blue;
}

// The first of equally near colours wins, and an exact match ends the search. An empty table gives
// 0 without being read, which PackRow relies on for depths that have no table.
unsigned NearestColor(uint32_t pixel, const RGBQUAD* colors, size_t count) {
    unsigned best = 0;
    int distance = INT32_MAX;
    for (size_t i = 0; i < count && distance; ++i) {
        const int now = Distance(pixel, colors[i]);
        if (now < distance) {
            distance = now;
            best = static_cast<unsigned>(i);
        }
    }
    return best;
}

// The pixels of a BITMAPINFO and its bits.
struct DibLayout {
    int width = 0, height = 0, depth = 0;
    bool bottomUp = true;
    size_t pitch = 0;
    const RGBQUAD* colors = nullptr;
    size_t colorCount = 0;

    explicit DibLayout(const BITMAPINFO& info) {
        const BITMAPINFOHEADER& header = info.bmiHeader;
        width = header.biWidth;
        height = std::abs(header.biHeight);
        // A positive height means that the bottom row comes first in memory.
        bottomUp = header.biHeight > 0;
        depth = header.biBitCount;
        // Rows are padded to four bytes: 3 pixels of 24 bits are 72 bits, (72 + 31) / 32 * 4 = 12
        // bytes. A negative width counts as 0 here, lest it turn into a huge size; IsGood refuses
        // it later.
        pitch = (static_cast<size_t>(max(width, 0)) * depth + 31) / 32 * 4;
        // The table follows the header, whose own size says where it ends, so longer headers work
        // as well.
        colors = reinterpret_cast<const RGBQUAD*>(reinterpret_cast<const BYTE*>(&info) + header.biSize);
        // 0 used colours means a full table, 16 for a depth of 4. A larger count than the depth
        // can address is cut to that.
        if (depth <= 8)
            colorCount = header.biClrUsed ? min<size_t>(header.biClrUsed, 1u << depth) : 1u << depth;
    }
    bool IsGood() const {
        return width > 0 && height > 0 && width < 0x8000 && height < 0x8000 &&
               (depth == 1 || depth == 4 || depth == 8 || depth == 16 || depth == 24 || depth == 32);
    }
    // From the top as it is seen.
    size_t RowOffset(int y) const { return pitch * static_cast<size_t>(bottomUp ? height - 1 - y : y); }
};

constexpr RGBQUAD c_blackAndWhite[2] = {{0, 0, 0, 0}, {255, 255, 255, 0}};

// Expects a layout that passed IsGood and bits for all its rows. The result runs from top to
// bottom, whichever way the bits did.
PixelsPtr PixelsFromDib(const DibLayout& layout, const void* bits) {
    auto pixels = MakePixels(layout.width, layout.height);
    for (int y = 0; y < layout.height; ++y)
        UnpackRow(static_cast<const BYTE*>(bits) + layout.RowOffset(y), pixels->Row(y), 0, layout.width, layout.depth,
                  layout.colors, layout.colorCount);
    return pixels;
}

HBITMAP EnterBitmap(PixelsPtr pixels, int depth) {
    return static_cast<HBITMAP>(Enter(new BitmapObject(std::move(pixels), depth)));
}

bool IsSizeGood(int width, int height) {
    return width > 0 && height > 0 && width < 0x8000 && height < 0x8000;
}

}  // namespace

// Both sides are indexed by the same x, so a part from `first` on lands in its own place and the
// rest of the row is untouched.
void UnpackRow(const BYTE* from, uint32_t* to, int first, int count, int depth, const RGBQUAD* colors,
               size_t colorCount) {
    // An index beyond the table becomes black instead of reading past its end.
    const auto indexed = [&](unsigned index) { return index < colorCount ? PixelOf(colors[index]) : 0xFF000000u; };
    for (int x = first; x < first + count; ++x) {
        switch (depth) {
            case 1:
                // The leftmost pixel is the highest bit: x = 10 is in byte 1, shifted down by 7 -
                // 2 = 5.
                to[x] = indexed(from[x / 8] >> (7 - x % 8) & 1);
                break;
            case 4:
                to[x] = indexed(from[x / 2] >> (x % 2 ? 0 : 4) & 15);
                break;
            case 8:
                to[x] = indexed(from[x]);
                break;
            case 16: {
                const unsigned value = from[2 * x] | from[2 * x + 1] << 8;
                // Stretches 5 bits over the full range: 31 gives 255 and 16 gives 131. PackRow's
                // shift by 3 brings each value back unchanged, 131 >> 3 being 16.
                const auto wide = [&](int shift) { return (value >> shift & 31) * 255 / 31; };
                to[x] = 0xFF000000u | wide(10) << 16 | wide(5) << 8 | wide(0);
                break;
            }
            case 24:
                to[x] = 0xFF000000u | from[3 * x + 2] << 16 | from[3 * x + 1] << 8 | from[3 * x];
                break;
            default:
                // The fourth byte is copied as it is, not made opaque. memcpy is used because the
                // source need not be aligned for a uint32_t.
                std::memcpy(&to[x], from + 4 * x, 4);
                break;
        }
    }
}

// The reverse of UnpackRow, with the nearest colour of the table where the depth needs an index.
void PackRow(const uint32_t* from, BYTE* to, int first, int count, int depth, const RGBQUAD* colors,
             size_t colorCount) {
    uint32_t last = 0;
    // The search runs only when the colour changes, so a run of equal pixels costs one. This first
    // index, for black, makes the starting value of `last` true.
    unsigned index = NearestColor(last, colors, colorCount);
    for (int x = first; x < first + count; ++x) {
        const uint32_t pixel = from[x] & 0xFFFFFF;
        if (depth <= 8 && pixel != last) {
            last = pixel;
            index = NearestColor(pixel, colors, colorCount);
        }
        switch (depth) {
            case 1:
                // Only this pixel's bit is replaced, so neighbours outside the part survive in a
                // shared byte. For x = 10 the mask is 0x80 >> 2 = 0x20. The nibbles below are
                // treated likewise.
                to[x / 8] = static_cast<BYTE>((to[x / 8] & ~(0x80 >> x % 8)) | (index ? 0x80 >> x % 8 : 0));
                break;
            case 4:
                to[x / 2] = static_cast<BYTE>(x % 2 ? (to[x / 2] & 0xF0) | index : (to[x / 2] & 15) | index << 4);
                break;
            case 8:
                to[x] = static_cast<BYTE>(index);
                break;
            case 16: {
                const unsigned value = (pixel >> 19 & 31) << 10 | (pixel >> 11 & 31) << 5 | (pixel >> 3 & 31);
                to[2 * x] = static_cast<BYTE>(value);
                to[2 * x + 1] = static_cast<BYTE>(value >> 8);
                break;
            }
            case 24:
                to[3 * x] = static_cast<BYTE>(pixel);
                to[3 * x + 1] = static_cast<BYTE>(pixel >> 8);
                to[3 * x + 2] = static_cast<BYTE>(pixel >> 16);
                break;
            default:
                // Taken from the row and not from `pixel`, which has lost its top byte.
                std::memcpy(to + 4 * x, &from[x], 4);
                break;
        }
    }
}

// The part must lie within the bitmap; it is not clipped here. The pitch may be negative, with
// `top` at the last row in memory, so y still counts downwards as seen.
void BitmapObject::Load(const RECT& part) {
    if (!foreign)
        return;
    for (int y = part.top; y < part.bottom; ++y)
        UnpackRow(foreign->top + y * foreign->pitch, pixels->Row(y), part.left, part.right - part.left, foreign->depth,
                  foreign->colors.data(), foreign->colors.size());
}

void BitmapObject::Store(const RECT& part) {
    // A section of depth 1 ends here as well, matched against its own two colours and not against
    // black and white.
    if (foreign) {
        for (int y = part.top; y < part.bottom; ++y)
            PackRow(pixels->Row(y), foreign->top + y * foreign->pitch, part.left, part.right - part.left,
                    foreign->depth, foreign->colors.data(), foreign->colors.size());
        return;
    }
    // A one-bit bitmap without foreign bits is kept as 32-bit pixels, so drawing may leave other
    // colours in it. Each is rounded on the spot: a grey of 128 turns white, one of 127 black, and
    // a tie would go to black.
    if (depth != 1)
        return;
    for (int y = part.top; y < part.bottom; ++y) {
        uint32_t* const row = pixels->Row(y);
        for (int x = part.left; x < part.right; ++x)
            row[x] =
                Distance(row[x], c_blackAndWhite[1]) < Distance(row[x], c_blackAndWhite[0]) ? 0xFFFFFFFF : 0xFF000000;
    }
}

}  // namespace gdi

using namespace gdi;

HBITMAP CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits) {
    if (!IsSizeGood(width, height) || planes > 1)
        return nullptr;
    // Just two kinds are kept: one bit, which Store holds to black and white, and 32 bits for
    // every other depth asked for.
    const int depth = bitsPerPixel == 1 ? 1 : 32;
    auto pixels = MakePixels(width, height);
    if (!bits) {
        pixels->Fill(0xFF000000);
        return EnterBitmap(std::move(pixels), depth);
    }
    // Rows of these bits are padded to two bytes, unlike the four of a BITMAPINFO: 17 pixels of
    // one bit take (17 + 15) / 16 * 2 = 4 bytes.
    const size_t pitch = (static_cast<size_t>(width) * bitsPerPixel + 15) / 16 * 2;
    for (int y = 0; y < height; ++y)
        UnpackRow(static_cast<const BYTE*>(bits) + pitch * y, pixels->Row(y), 0, width, static_cast<int>(bitsPerPixel),
                  c_blackAndWhite, 2);
    return EnterBitmap(std::move(pixels), depth);
}

HBITMAP CreateBitmapIndirect(const BITMAP* bitmap) {
    return bitmap
               ? CreateBitmap(bitmap->bmWidth, bitmap->bmHeight, bitmap->bmPlanes, bitmap->bmBitsPixel, bitmap->bmBits)
               : nullptr;
}

// The context is not looked at: the bitmap is 32 bits deep and starts black.
HBITMAP CreateCompatibleBitmap(HDC, int width, int height) {
    return CreateBitmap(width, height, 1, 32, nullptr);
}

HBITMAP CreateDIBSection(HDC, const BITMAPINFO* info, UINT, void** bits, HANDLE, DWORD) {
    // Cleared first, so that the caller has no stale pointer after a failure.
    if (bits)
        *bits = nullptr;
    if (!info)
        return nullptr;
    const DibLayout layout(*info);
    if (!layout.IsGood())
        return nullptr;
    const size_t size = layout.pitch * layout.height;
    // Zeroed, and freed by whoever holds it last. The bitmap keeps a share below, and the pixels
    // of a 32-bit section keep another.
    std::shared_ptr<BYTE> memory(static_cast<BYTE*>(std::calloc(size, 1)), std::free);
    if (!memory)
        return nullptr;
    // With the bottom row first, the top one is last in memory and the pitch runs backwards: for 3
    // rows of 12 bytes, top is at 24 and the pitch is -12, so row 2 is at 0.
    BYTE* const top = memory.get() + layout.RowOffset(0);
    const ptrdiff_t pitch = layout.bottomUp ? -static_cast<ptrdiff_t>(layout.pitch) : layout.pitch;
    BitmapObject* bitmap;
    if (layout.depth == 32) {
        // The pixels lie directly on the section's memory, so drawing and the program's own writes
        // meet without Load or Store. Their pitch counts pixels, hence the division by 4.
        bitmap = new BitmapObject(
            std::make_shared<Pixels>(layout.width, layout.height, reinterpret_cast<uint32_t*>(top), pitch / 4, memory),
            32);
    } else {
        bitmap = new BitmapObject(MakePixels(layout.width, layout.height), layout.depth);
        bitmap->foreign = std::make_unique<ForeignBits>();
        bitmap->foreign->top = top;
        bitmap->foreign->pitch = pitch;
        bitmap->foreign->depth = layout.depth;
        // Copied, since the layout's colours belong to the caller's info. SetDIBColorTable changes
        // this copy later.
        bitmap->foreign->colors.assign(layout.colors, layout.colors + layout.colorCount);
    }
    bitmap->header = info->bmiHeader;
    bitmap->header.biSizeImage = static_cast<DWORD>(size);
    bitmap->bits = memory;
    // The start of the memory and not `top`: for a bottom-up section the program gets the lowest
    // row first.
    if (bits)
        *bits = memory.get();
    return static_cast<HBITMAP>(Enter(bitmap));
}

HBITMAP CreateDIBitmap(HDC, const BITMAPINFOHEADER* header, DWORD init, const void* bits, const BITMAPINFO* info,
                       UINT) {
    if (!header)
        return nullptr;
    // Without bits to start from, the size comes from `header` and the bitmap is black. Otherwise
    // size and layout come from `info` alone, and `header` has only to be there.
    if (!(init & CBM_INIT) || !bits || !info)
        return CreateBitmap(header->biWidth, std::abs(header->biHeight), 1, 32, nullptr);
    const DibLayout layout(*info);
    return layout.IsGood() ? EnterBitmap(PixelsFromDib(layout, bits), 32) : nullptr;
}

int GetDIBits(HDC, HBITMAP handle, UINT start, UINT lines, void* bits, BITMAPINFO* info, UINT) {
    Ref<BitmapObject> bitmap = static_cast<BitmapObject*>(Find(handle, Kind::Bitmap));
    if (!bitmap || !info)
        return 0;
    Pixels& pixels = *bitmap->pixels;
    BITMAPINFOHEADER& header = info->bmiHeader;
    // Without bits this is a question about the format. A depth of 0 asks for the bitmap's own;
    // another depth is kept and biSizeImage is worked out for it. The sign of biHeight is kept
    // too, so the caller still chooses which row comes first.
    if (!bits) {
        if (header.biBitCount == 0) {
            header.biPlanes = 1;
            header.biBitCount = static_cast<WORD>(bitmap->depth);
            header.biCompression = BI_RGB;
            header.biClrUsed = header.biClrImportant = 0;
        }
        header.biWidth = pixels.Width();
        header.biHeight = header.biHeight < 0 ? -pixels.Height() : pixels.Height();
        header.biSizeImage = (pixels.Width() * header.biBitCount + 31) / 32 * 4 * pixels.Height();
        return pixels.Height();
    }
    const DibLayout layout(*info);
    if (!layout.IsGood())
        return 0;
    // Written before the packing, so that PackRow matches against these two colours.
    if (layout.depth == 1)
        std::memcpy(info->bmiColors, c_blackAndWhite, sizeof(c_blackAndWhite));
    // The program may have written to a section's bits since the last drawing.
    bitmap->Load(pixels.Bounds());
    const int first = static_cast<int>(start);
    // Cut to the rows that exist: with 100 rows, a start of 90 and 20 lines, 10 are left. A start
    // past the end gives a negative count, which skips the loop and returns 0.
    const int count = min<int>(static_cast<int>(lines), min(layout.height, pixels.Height()) - first);
    for (int line = 0; line < count; ++line) {
        // For bottom-up rows `start` counts from the bottom: with 100 rows and a start of 10, the
        // first line is row 89. The caller's buffer is filled from its beginning whatever the
        // start.
        const int y = layout.bottomUp ? pixels.Height() - 1 - first - line : first + line;
        PackRow(pixels.Row(y), static_cast<BYTE*>(bits) + layout.pitch * line, 0, min(layout.width, pixels.Width()),
                layout.depth, layout.colors, layout.colorCount);
    }
    return max(count, 0);
}

int SetDIBits(HDC, HBITMAP handle, UINT start, UINT lines, const void* bits, const BITMAPINFO* info, UINT) {
    Ref<BitmapObject> bitmap = static_cast<BitmapObject*>(Find(handle, Kind::Bitmap));
    if (!bitmap || !info || !bits)
        return 0;
    const DibLayout layout(*info);
    if (!layout.IsGood())
        return 0;
    Pixels& pixels = *bitmap->pixels;
    // Store below writes the whole bitmap back, so rows and columns not set here must first hold
    // what the section's bits hold now.
    bitmap->Load(pixels.Bounds());
    const int first = static_cast<int>(start);
    const int count = min<int>(static_cast<int>(lines), min(layout.height, pixels.Height()) - first);
    for (int line = 0; line < count; ++line) {
        const int y = layout.bottomUp ? pixels.Height() - 1 - first - line : first + line;
        UnpackRow(static_cast<const BYTE*>(bits) + layout.pitch * line, pixels.Row(y), 0,
                  min(layout.width, pixels.Width()), layout.depth, layout.colors, layout.colorCount);
    }
    bitmap->Store(pixels.Bounds());
    return max(count, 0);
}

int StretchDIBits(HDC dc, int x, int y, int width, int height, int sourceX, int sourceY, int sourceWidth,
                  int sourceHeight, const void* bits, const BITMAPINFO* info, UINT, DWORD operation) {
    Context* const context = FindContext(dc);
    if (!context || !bits || !info)
        return 0;
    const DibLayout layout(*info);
    if (!layout.IsGood())
        return 0;
    // The part is counted from the bottom of a picture that stands on its head.
    const int top = layout.bottomUp ? layout.height - sourceY - sourceHeight : sourceY;
    // For a bottom-up picture 100 rows high, sourceY 10 and a height of 20 give top = 100 - 10 -
    // 20 = 70, thus rows 70 to 89 of the unpacked picture, which runs from the top.
    const RECT part{sourceX, top, sourceX + sourceWidth, top + sourceHeight};
    const PixelsPtr source = PixelsFromDib(layout, bits);
    return BlitPicture(*context, {x, y, x + width, y + height}, *source, part, operation) ? layout.height : 0;
}

int SetDIBitsToDevice(HDC dc, int x, int y, DWORD width, DWORD height, int sourceX, int sourceY, UINT, UINT lines,
                      const void* bits, const BITMAPINFO* info, UINT usage) {
    const int w = static_cast<int>(width), h = static_cast<int>(height);
    // Source and target have the same size, so nothing is stretched. Success is told as the
    // caller's own number of lines, not the height that StretchDIBits returns.
    return StretchDIBits(dc, x, y, w, h, sourceX, sourceY, w, h, bits, info, usage, SRCCOPY) ? static_cast<int>(lines)
                                                                                             : 0;
}

LONG GetBitmapBits(HBITMAP handle, LONG size, void* bits) {
    Ref<BitmapObject> bitmap = static_cast<BitmapObject*>(Find(handle, Kind::Bitmap));
    if (!bitmap)
        return 0;
    Pixels& pixels = *bitmap->pixels;
    // Padded to two bytes, as CreateBitmap reads them. SetBitmapBits uses the same pitch, so bits
    // taken from here fit there.
    const LONG pitch = (pixels.Width() * bitmap->depth + 15) / 16 * 2;
    if (!bits)
        return pitch * pixels.Height();
    bitmap->Load(pixels.Bounds());
    // Only whole rows are copied; a remainder of `size` is left out, and the result counts the
    // bytes really written.
    const LONG rows = min<LONG>(size / pitch, pixels.Height());
    for (LONG y = 0; y < rows; ++y) {
        // A section is matched against its own table, and a one-bit bitmap against black and
        // white. At 32 bits PackRow does not use the colours.
        const RGBQUAD* const colors = bitmap->foreign ? bitmap->foreign->colors.data() : c_blackAndWhite;
        PackRow(pixels.Row(y), static_cast<BYTE*>(bits) + pitch * y, 0, pixels.Width(), bitmap->depth, colors,
                bitmap->foreign ? bitmap->foreign->colors.size() : 2);
    }
    return rows * pitch;
}

LONG SetBitmapBits(HBITMAP handle, DWORD size, const void* bits) {
    Ref<BitmapObject> bitmap = static_cast<BitmapObject*>(Find(handle, Kind::Bitmap));
    if (!bitmap || !bits)
        return 0;
    Pixels& pixels = *bitmap->pixels;
    const LONG pitch = (pixels.Width() * bitmap->depth + 15) / 16 * 2;
    const LONG rows = min<LONG>(size / pitch, pixels.Height());
    for (LONG y = 0; y < rows; ++y) {
        const RGBQUAD* const colors = bitmap->foreign ? bitmap->foreign->colors.data() : c_blackAndWhite;
        UnpackRow(static_cast<const BYTE*>(bits) + pitch * y, pixels.Row(y), 0, pixels.Width(), bitmap->depth, colors,
                  bitmap->foreign ? bitmap->foreign->colors.size() : 2);
    }
    // Carries the new pixels into a section's bits; a 32-bit bitmap needs nothing here.
    bitmap->Store(pixels.Bounds());
    return rows * pitch;
}

namespace {

// Points into the bitmap selected in the context, so it is good only while that bitmap lives. Null
// for bitmaps without foreign bits, 32-bit sections among them; for 16 and 24 bits the table is
// there but empty, and both callers then return 0.
std::vector<RGBQUAD>* ColorTable(HDC dc) {
    const Context* const context = FindContext(dc);
    return context && context->bitmap && context->bitmap->foreign ? &context->bitmap->foreign->colors : nullptr;
}

}  // namespace

UINT GetDIBColorTable(HDC dc, UINT start, UINT count, RGBQUAD* colors) {
    const std::vector<RGBQUAD>* const table = ColorTable(dc);
    if (!table || start >= table->size())
        return 0;
    // The start was checked above, so the subtraction cannot wrap round. From a table of 16, a
    // start of 10 and a count of 20 give 6.
    count = min<UINT>(count, static_cast<UINT>(table->size()) - start);
    std::copy_n(table->begin() + start, count, colors);
    return count;
}

UINT SetDIBColorTable(HDC dc, UINT start, UINT count, const RGBQUAD* colors) {
    std::vector<RGBQUAD>* const table = ColorTable(dc);
    if (!table || start >= table->size())
        return 0;
    count = min<UINT>(count, static_cast<UINT>(table->size()) - start);
    // The section's bits keep their indexes, so the picture takes on the new colours when Load
    // next unpacks it.
    std::copy_n(colors, count, table->begin() + start);
    return count;
}
