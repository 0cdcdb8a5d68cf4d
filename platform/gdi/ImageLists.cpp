/*
 * Keeps lists of equally sized pictures, fills them from bitmap strips or icons, and draws them
 * with optional background, tint and overlay. Pictures are held separately, and a joined bitmap is
 * built by StripOf when a program asks for it. Code that changes the pictures clears stripIsFresh,
 * which makes StripOf build the bitmap anew at the next request. Lists may share pixels after
 * ImageList_Duplicate, so a stored picture is replaced or copied, not painted over.
 */
#include "platform/gdi/Blit.h"
#include "platform/gdi/Context.h"
#include "platform/gdi/Picture.h"
#include "platform/gdi/Raster.h"

// Lists of small pictures of one size.
namespace gdi {

// The strip belongs to the list, so a handle given out by ImageList_GetImageInfo ends with it.
ImageListObject::~ImageListObject() {
    if (strip)
        DeleteObject(strip);
}

namespace {

ImageListObject* FindList(HIMAGELIST handle) {
    return static_cast<ImageListObject*>(Find(handle, Kind::ImageList));
}

// Accepts a null list, so callers can test the handle and the index in one step.
bool HasImage(const ImageListObject* list, int index) {
    return list && index >= 0 && index < static_cast<int>(list->images.size());
}

// A strip gives as many pictures as fit side by side. `holes` tells which of its pixels are see-through.
template <class Holes>
int AddStrip(HIMAGELIST handle, HBITMAP bitmap, Holes holes) {
    ImageListObject* const list = FindList(handle);
    CxImage strip;
    if (!list || !strip.CreateFromHBITMAP(bitmap))
        return -1;
    const int first = static_cast<int>(list->images.size());
    // Columns left over at the right are dropped. A strip 50 wide and pictures 16 wide give
    // pictures at 0, 16 and 32; the next would end at 64.
    for (int left = 0; left + list->width <= strip.GetWidth(); left += list->width) {
        auto image = MakePixels(list->width, list->height);
        // A strip lower than the list's pictures fills just their upper rows.
        CopyPixels(*image, 0, 0, *strip.Pixels(), {left, 0, left + list->width, min(list->height, strip.GetHeight())});
        for (int y = 0; y < list->height; ++y) {
            for (int x = 0; x < list->width; ++x) {
                // The test gets the column within the whole strip, left + x, because a separate
                // mask is laid out like the strip and not like one picture.
                if (holes(image->Row(y)[x], left + x, y))
                    image->Row(y)[x] = 0;
            }
        }
        list->images.push_back(std::move(image));
    }
    list->stripIsFresh = false;
    // The result is the index of the first new picture, or -1 when the strip is narrower than one
    // picture.
    return static_cast<int>(list->images.size()) > first ? first : -1;
}

PixelsPtr FromIcon(const ImageListObject& list, HICON icon) {
    CxImage image;
    if (!image.CreateFromHICON(icon))
        return nullptr;
    // An icon of another size is scaled to fit, since the drawing and strip code count on one size
    // for the whole list.
    if (image.GetWidth() != list.width || image.GetHeight() != list.height)
        image.Resample(list.width, list.height);
    return image.Pixels();
}

// Mixes the tint in by quarters: part 1 is 25 percent and part 2 is 50 percent. Alpha stays as it
// was.
void Tint(Pixels& pixels, COLORREF color, int part) {
    const uint32_t tint = PixelFromColor(color);
    for (int y = 0; y < pixels.Height(); ++y) {
        for (int x = 0; x < pixels.Width(); ++x) {
            uint32_t& pixel = pixels.Row(y)[x];
            const uint32_t alpha = pixel >> 24;
            uint32_t mixed = alpha << 24;
            for (int shift = 0; shift < 24; shift += 8)
                mixed |= ((pixel >> shift & 0xFF) * (4 - part) + (tint >> shift & 0xFF) * alpha / 255 * part) / 4
                         << shift;
            pixel = mixed;
        }
    }
}

// All pictures side by side, as a bitmap that programs may read.
HBITMAP StripOf(ImageListObject& list) {
    if (list.stripIsFresh && list.strip)
        return list.strip;
    // Once the list has changed, the old bitmap is deleted. Handles from earlier
    // ImageList_GetImageInfo calls are no longer valid after that.
    if (list.strip)
        DeleteObject(list.strip);
    BITMAPINFO info{};
    // An empty list still gets a bitmap one picture wide, as a width of 0 would make no bitmap.
    const int count = max<int>(1, static_cast<int>(list.images.size()));
    info.bmiHeader = {sizeof(BITMAPINFOHEADER), list.width * count, list.height, 1, 32, BI_RGB, 0, 0, 0, 0, 0};
    list.strip = CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, nullptr, nullptr, 0);
    if (const BitmapObject* const bitmap = FindBitmap(list.strip)) {
        // Picture i starts at column i * width, the same place that ImageList_GetImageInfo
        // reports.
        for (size_t i = 0; i < list.images.size(); ++i)
            CopyPixels(*bitmap->pixels, static_cast<int>(i) * list.width, 0, *list.images[i], list.images[i]->Bounds());
    }
    list.stripIsFresh = true;
    return list.strip;
}

}  // namespace
}  // namespace gdi

using namespace gdi;

HIMAGELIST ImageList_Create(int width, int height, UINT flags, int, int) {
    if (width <= 0 || height <= 0)
        return nullptr;
    return static_cast<HIMAGELIST>(Enter(new ImageListObject(width, height, flags)));
}

HIMAGELIST ImageList_LoadImage(HINSTANCE module, LPCSTR name, int width, int, COLORREF mask, UINT type, UINT flags) {
    const HANDLE picture = LoadImage(module, name, type, 0, 0, flags);
    BITMAP bitmap{};
    if (!picture || type != IMAGE_BITMAP || !GetObject(picture, sizeof(bitmap), &bitmap))
        return nullptr;
    const HIMAGELIST list =
        ImageList_Create(width > 0 ? width : bitmap.bmHeight, bitmap.bmHeight, ILC_COLOR32 | ILC_MASK, 0, 0);
    ImageList_AddMasked(list, static_cast<HBITMAP>(picture), mask);
    // The list holds its own copies of the pixels by now, so the loaded bitmap can go.
    DeleteObject(picture);
    return list;
}

BOOL ImageList_Destroy(HIMAGELIST list) {
    return Remove(list, Kind::ImageList);
}

HIMAGELIST ImageList_Duplicate(HIMAGELIST handle) {
    const ImageListObject* const list = FindList(handle);
    if (!list)
        return nullptr;
    auto* const copy = new ImageListObject(list->width, list->height, list->flags);
    // This copies the references and not the pixels. The strip is left out because each list
    // deletes its own.
    copy->images = list->images;
    copy->background = list->background;
    std::copy(std::begin(list->overlays), std::end(list->overlays), copy->overlays);
    return static_cast<HIMAGELIST>(Enter(copy));
}

int ImageList_GetImageCount(HIMAGELIST handle) {
    const ImageListObject* const list = FindList(handle);
    return list ? static_cast<int>(list->images.size()) : 0;
}

BOOL ImageList_SetImageCount(HIMAGELIST handle, UINT count) {
    ImageListObject* const list = FindList(handle);
    // The count is checked before the loops, so a negative number passed as UINT cannot make the
    // list grow without end.
    if (!list || count > 0xFFFF)
        return FALSE;
    while (list->images.size() > count)
        list->images.pop_back();
    while (list->images.size() < count)
        list->images.push_back(MakePixels(list->width, list->height));
    list->stripIsFresh = false;
    return TRUE;
}

int ImageList_Add(HIMAGELIST list, HBITMAP image, HBITMAP maskHandle) {
    CxImage mask;
    const bool masked = mask.CreateFromHBITMAP(maskHandle);
    return AddStrip(list, image, [&](uint32_t, int x, int y) {
        // White in the mask means see-through. Where the mask does not reach, or there is none,
        // the picture stays as it is.
        return masked && x < mask.GetWidth() && y < mask.GetHeight() && mask.Pixels()->Row(y)[x] & 0xFFFFFF;
    });
}

int ImageList_AddMasked(HIMAGELIST list, HBITMAP image, COLORREF mask) {
    if (mask == CLR_NONE)
        return ImageList_Add(list, image, nullptr);
    // The top byte is cut off here and in the comparison below, so alpha plays no part in matching
    // the colour.
    uint32_t hole = PixelFromColor(mask) & 0xFFFFFF;
    CxImage strip;
    if (mask == CLR_DEFAULT && strip.CreateFromHBITMAP(image))
        hole = strip.Pixels()->Row(0)[0] & 0xFFFFFF;  // the colour of the first pixel
    return AddStrip(list, image, [hole](uint32_t pixel, int, int) { return (pixel & 0xFFFFFF) == hole; });
}

int ImageList_ReplaceIcon(HIMAGELIST handle, int index, HICON icon) {
    ImageListObject* const list = FindList(handle);
    // An index of -1 means append; other indexes must name a picture that is already there.
    if (!list || (index != -1 && !HasImage(list, index)))
        return -1;
    PixelsPtr image = FromIcon(*list, icon);
    if (!image)
        return -1;
    list->stripIsFresh = false;
    if (index >= 0) {
        list->images[index] = std::move(image);
        return index;
    }
    list->images.push_back(std::move(image));
    return static_cast<int>(list->images.size()) - 1;
}

int ImageList_AddIcon(HIMAGELIST list, HICON icon) {
    return ImageList_ReplaceIcon(list, -1, icon);
}

BOOL ImageList_Replace(HIMAGELIST handle, int index, HBITMAP image, HBITMAP mask) {
    ImageListObject* const list = FindList(handle);
    // The index is tested first, so a wrong one adds nothing to the list.
    if (!HasImage(list, index) || ImageList_Add(handle, image, mask) < 0)
        return FALSE;
    // ImageList_Add has put the converted picture at the end and marked the strip as stale. With
    // five pictures and index 2, the new number 5 moves to place 2 and the count returns to five.
    list->images[index] = list->images.back();
    list->images.pop_back();
    return TRUE;
}

BOOL ImageList_Remove(HIMAGELIST handle, int index) {
    ImageListObject* const list = FindList(handle);
    if (!list || (index != -1 && !HasImage(list, index)))
        return FALSE;
    if (index == -1)
        list->images.clear();
    else
        list->images.erase(list->images.begin() + index);
    list->stripIsFresh = false;
    return TRUE;
}

BOOL ImageList_RemoveAll(HIMAGELIST list) {
    return ImageList_Remove(list, -1);
}

BOOL ImageList_Draw(HIMAGELIST list, int index, HDC dc, int x, int y, UINT style) {
    return ImageList_DrawEx(list, index, dc, x, y, 0, 0, CLR_DEFAULT, CLR_DEFAULT, style);
}

BOOL ImageList_DrawEx(HIMAGELIST handle, int index, HDC dc, int x, int y, int width, int height, COLORREF background,
                      COLORREF foreground, UINT style) {
    const ImageListObject* const list = FindList(handle);
    if (!HasImage(list, index) || !FindContext(dc))
        return FALSE;
    const RECT to{x, y, x + (width > 0 ? width : list->width), y + (height > 0 ? height : list->height)};
    // CLR_DEFAULT falls back to the list's own colour. If the outcome is CLR_NONE, nothing is
    // filled and the old content shows through.
    const COLORREF back = background == CLR_DEFAULT ? list->background : background;
    if (!(style & ILD_TRANSPARENT) && back != CLR_NONE) {
        const HBRUSH brush = CreateSolidBrush(back);
        FillRect(dc, &to, brush);
        DeleteObject(brush);
    }
    CxImage image = CxImage::FromPixels(list->images[index], true);
    // ILD_BLEND50 wins when both blend flags are set.
    const int part = style & ILD_BLEND50 ? 2 : style & ILD_BLEND25 ? 1 : 0;
    if (part) {
        // The tint is applied to a copy, because the stored pixels are used again and may belong
        // to a duplicated list too.
        auto tinted = MakePixels(list->width, list->height);
        CopyPixels(*tinted, 0, 0, *list->images[index], tinted->Bounds());
        Tint(*tinted, foreground == CLR_DEFAULT ? GetSysColor(COLOR_HIGHLIGHT) : foreground, part);
        image = CxImage::FromPixels(tinted, true);
    }
    image.Draw(dc, to);
    // Bits 8 to 11 of the style carry the overlay number: 0x0200 gives 2, and 0 means none.
    const int overlay = static_cast<int>(style >> 8 & 15);
    // Overlays are stored as index + 1, so an unset slot holding 0 becomes -1 and fails the test.
    // The overlay covers the same area and is not tinted.
    if (overlay && HasImage(list, list->overlays[overlay] - 1))
        CxImage::FromPixels(list->images[list->overlays[overlay] - 1], true).Draw(dc, to);
    return TRUE;
}

HICON ImageList_GetIcon(HIMAGELIST handle, int index, UINT) {
    const ImageListObject* const list = FindList(handle);
    return HasImage(list, index) ? CxImage::FromPixels(list->images[index], true).MakeIcon() : nullptr;
}

HICON ImageList_ExtractIcon(HINSTANCE, HIMAGELIST list, int index) {
    return ImageList_GetIcon(list, index, ILD_NORMAL);
}

BOOL ImageList_GetIconSize(HIMAGELIST handle, int* width, int* height) {
    const ImageListObject* const list = FindList(handle);
    if (!list || !width || !height)
        return FALSE;
    *width = list->width;
    *height = list->height;
    return TRUE;
}

BOOL ImageList_SetIconSize(HIMAGELIST handle, int width, int height) {
    ImageListObject* const list = FindList(handle);
    if (!list || width <= 0 || height <= 0)
        return FALSE;
    // The stored pictures have the old size and would break the one-size rule, so the list is
    // emptied before the size changes.
    ImageList_RemoveAll(handle);
    list->width = width;
    list->height = height;
    return TRUE;
}

BOOL ImageList_GetImageInfo(HIMAGELIST handle, int index, IMAGEINFO* info) {
    ImageListObject* const list = FindList(handle);
    if (!HasImage(list, index) || !info)
        return FALSE;
    *info = {StripOf(*list), nullptr, 0, 0, {index * list->width, 0, (index + 1) * list->width, list->height}};
    return TRUE;
}

COLORREF ImageList_SetBkColor(HIMAGELIST handle, COLORREF color) {
    ImageListObject* const list = FindList(handle);
    // Returns the colour that was set before. CLR_NONE can mean a bad handle or a list without a
    // background.
    return list ? std::exchange(list->background, color) : CLR_NONE;
}

COLORREF ImageList_GetBkColor(HIMAGELIST handle) {
    const ImageListObject* const list = FindList(handle);
    return list ? list->background : CLR_NONE;
}

BOOL ImageList_SetOverlayImage(HIMAGELIST handle, int index, int overlay) {
    ImageListObject* const list = FindList(handle);
    if (!HasImage(list, index) || overlay < 1 || overlay > 15)
        return FALSE;
    // Stored one higher so that 0 can mean no overlay. The range 1 to 15 is what fits in the four
    // style bits that ImageList_DrawEx reads.
    list->overlays[overlay] = index + 1;
    return TRUE;
}
