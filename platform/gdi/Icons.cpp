/*
 * Makes icons, cursors and bitmaps from files, module sources, other bitmaps and built-in
 * drawings, and hands them out as handles. LoadImage is the centre: the other loading calls go
 * through it, and it chooses between a numbered system picture, the source registered for a module
 * and a file on disk before the bytes are decoded. An icon object without pixels stands for a
 * system cursor known by its number, so code that reads pixels has to test for that case. The
 * table of module sources and the cache of system pictures are shared, each behind its own lock.
 */
#include <cstring>
#include <map>
#include <mutex>

#include "platform/gdi/Blit.h"
#include "platform/gdi/Context.h"
#include "platform/gdi/Picture.h"
#include "platform/gdi/Smooth.h"
#include "platform/gdi/Surface.h"
#include "platform/system/Files.h"

// Icons, cursors and the loading of pictures.
namespace gdi {
namespace {

IconObject* FindIcon(HICON handle) {
    return static_cast<IconObject*>(Find(handle, Kind::Icon));
}

std::mutex g_sourceLock;
// The map is created on first use and not freed. Callers hold g_sourceLock for as long as they use
// the map or an iterator into it.
std::map<HINSTANCE, PictureSource>& Sources() {
    static auto* const sources = new std::map<HINSTANCE, PictureSource>;
    return *sources;
}

// A name can be a small number in place of a pointer, so a value that fits in 16 bits counts as a
// number: 32512 >> 16 is 0. Null passes this test too, which is why LoadImage turns null away
// first.
bool IsNumber(LPCSTR name) {
    return reinterpret_cast<uintptr_t>(name) >> 16 == 0;
}
int NumberOf(LPCSTR name) {
    return static_cast<int>(reinterpret_cast<uintptr_t>(name));
}

std::string FromModule(HINSTANCE module, UINT type, LPCSTR name) {
    PictureSource source;
    {
        // The source is copied out under the lock and called after it is released. It can
        // therefore load pictures or register sources itself without waiting on the same mutex.
        std::lock_guard guard(g_sourceLock);
        const auto found = Sources().find(module);
        if (found != Sources().end())
            source = found->second;
    }
    return source ? source(type, name) : std::string();
}

// A cursor file tells its hot spot in the entry of its picture.
bool HotSpotOf(const std::string& file, int width, POINT& hotSpot) {
    // 22 bytes are the header of 6 and one entry of 16. When the answer is false, hotSpot keeps
    // the value the caller gave it.
    if (file.size() < 22 || file.compare(0, 4, std::string("\0\0\2\0", 4)) != 0)
        return false;
    const auto byte = [&](size_t at) { return static_cast<unsigned char>(file[at]); };
    const int count = byte(4) | byte(5) << 8;
    // Entry i ends at byte 22 + 16 * i, so a count larger than the file can hold ends the loop
    // early. The second entry, for example, needs at least 38 bytes.
    for (int i = 0; i < count && 22 + 16 * static_cast<size_t>(i) <= file.size(); ++i) {
        const size_t entry = 6 + 16 * static_cast<size_t>(i);
        // The entry has a single byte for the width, so a width of 256 is stored as 0, and 256 &
        // 0xFF gives 0 to match. The first entry with the right width wins.
        if (byte(entry) != (width & 0xFF))
            continue;
        hotSpot = {byte(entry + 4) | byte(entry + 5) << 8, byte(entry + 6) | byte(entry + 7) << 8};
        return true;
    }
    return false;
}

HICON IconFromFile(const std::string& file, int width, int height, bool isCursor) {
    CxImage image;
    if (!image.Decode(reinterpret_cast<const BYTE*>(file.data()), static_cast<DWORD>(file.size())))
        return nullptr;
    // The centre is the default and stays in place when the file names no hot spot for this width.
    POINT hotSpot{image.GetWidth() / 2, image.GetHeight() / 2};
    HotSpotOf(file, image.GetWidth(), hotSpot);
    if (width > 0 && height > 0 && (width != image.GetWidth() || height != image.GetHeight())) {
        // The hot spot must be scaled before Resample, while the image still reports its old size.
        // With x = 8 in a picture 32 wide, loading at 64 gives 8 * 64 / 32 = 16.
        hotSpot = {hotSpot.x * width / image.GetWidth(), hotSpot.y * height / image.GetHeight()};
        image.Resample(width, height);
    }
    auto* const icon = new IconObject;
    icon->pixels = image.Pixels();
    icon->hotSpot = hotSpot;
    icon->isCursor = isCursor;
    return static_cast<HICON>(Enter(icon));
}

constexpr int c_iconSize = 32;

// The signs of message boxes: a coloured disc or triangle with a mark.
PixelsPtr DrawSystemIcon(int id) {
    // Smooth draws on a device context, so a temporary one is set up around fresh pixels and
    // entered as a handle.
    auto* const context = new Context;
    context->pixels = MakePixels(c_iconSize, c_iconSize);
    context->SetVisible(context->pixels->Bounds());
    // This second reference keeps the pixels for the return value after DeleteDC has removed the
    // context.
    PixelsPtr pixels = context->pixels;
    const HDC dc = static_cast<HDC>(Enter(context));
    {
        // The inner block ends the life of smooth before DeleteDC takes away the context it draws
        // on.
        Smooth smooth(dc);
        const uint32_t white = 0xFFFFFFFF;
        const RECT disc{1, 1, 31, 31};
        switch (id) {
            case 32513:  // error
                smooth.FillEllipse(disc, 0xFFD9382E);
                smooth.Line(10, 10, 21, 21, white, 3);
                smooth.Line(21, 10, 10, 21, white, 3);
                break;
            case 32514:  // question
                smooth.FillEllipse(disc, 0xFF2B62B5);
                smooth.Arc({11, 7, 21, 17}, 180, 260, white, 3);
                smooth.Line(15.5, 15.5, 15.5, 19.5, white, 3);
                smooth.FillRect({14, 22, 17, 25}, white);
                break;
            case 32515: {  // warning
                const SmoothPoint corners[3] = {{15.5, 1.5}, {30.5, 29.5}, {0.5, 29.5}};
                smooth.FillPolygon(corners, 3, 0xFFE8981C);
                smooth.FillRect({14, 11, 17, 21}, white);
                smooth.FillRect({14, 23, 17, 26}, white);
                break;
            }
            case 32516:  // information
                smooth.FillEllipse(disc, 0xFF2B62B5);
                smooth.FillRect({14, 8, 17, 11}, white);
                smooth.FillRect({14, 13, 17, 24}, white);
                break;
            default:  // a program: a small window
                smooth.FillRoundRect({2, 4, 30, 28}, 2, 0xFF5A6470);
                smooth.FillRect({4, 10, 28, 26}, white);
                break;
        }
    }
    DeleteDC(dc);
    return pixels;
}

// Cursors of the system are known by number; the display shows the desktop's own.
HICON SystemIcon(int id, bool isCursor) {
    static std::mutex* const lock = new std::mutex;
    static auto* const icons = new std::map<std::pair<int, bool>, HICON>;
    // Cursors and icons have different ranges of numbers. An id outside its range gives null and
    // adds nothing to the cache.
    if (isCursor ? id < 32512 || id > 32651 : id < 32512 || id > 32516)
        return nullptr;
    std::lock_guard guard(*lock);
    // The same number can mean a cursor or an icon, as 32512 does, so the key holds both. A new
    // entry starts as null and is filled below while the lock is still held, so later calls get
    // the same handle.
    HICON& icon = (*icons)[{id, isCursor}];
    if (!icon) {
        auto* const object = new IconObject;
        object->isCursor = isCursor;
        // A system cursor gets its number and no pixels, while a system icon gets pixels and the
        // number 0.
        object->systemId = isCursor ? id : 0;
        if (!isCursor) {
            object->pixels = DrawSystemIcon(id);
            object->hotSpot = {c_iconSize / 2, c_iconSize / 2};
        }
        icon = static_cast<HICON>(Enter(object, true));
    }
    return icon;
}

}  // namespace

void SetPictureSource(HINSTANCE module, PictureSource source) {
    std::lock_guard guard(g_sourceLock);
    // An empty source takes the module out of the table, and later loads from that module find
    // nothing.
    if (source)
        Sources()[module] = std::move(source);
    else
        Sources().erase(module);
}

// False is the answer for a system cursor as well as for a bad handle; SystemCursorId tells the
// two apart.
bool GetPointerPicture(HICON handle, PointerPicture& picture) {
    const IconObject* const icon = FindIcon(handle);
    if (!icon || !icon->pixels)
        return false;
    picture = {icon->pixels, icon->hotSpot};
    return true;
}

int SystemCursorId(HCURSOR cursor) {
    const IconObject* const icon = FindIcon(cursor);
    return icon ? icon->systemId : 0;
}

}  // namespace gdi

using namespace gdi;

HICON CreateIconIndirect(const ICONINFO* info) {
    if (!info)
        return nullptr;
    CxImage color, mask;
    const bool hasMask = mask.CreateFromHBITMAP(info->hbmMask);
    const bool hasColor = color.CreateFromHBITMAP(info->hbmColor);
    if (!hasMask && !hasColor)
        return nullptr;
    // Without a coloured picture the mask holds both halves: what stays, and below it black or white.
    const int height = hasColor ? color.GetHeight() : mask.GetHeight() / 2;
    const int width = hasColor ? color.GetWidth() : mask.GetWidth();
    auto* const icon = new IconObject;
    icon->pixels = MakePixels(width, height);
    // Valid alpha in the coloured picture decides on its own what is see-through, and the mask is
    // then ignored.
    const bool ownAlpha = hasColor && color.AlphaIsValid();
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            // With a mask of 32 by 64 and no coloured picture, height is 32, and row 0 of the icon
            // comes from row 32 of the mask.
            const uint32_t pixel = hasColor ? color.Pixels()->Row(y)[x] : mask.Pixels()->Row(y + height)[x];
            const bool inMask = hasMask && x < mask.GetWidth() && y < mask.GetHeight();
            // A white mask pixel keeps the background, so the result there is 0. Pixels beyond the
            // edge of a smaller mask count as not masked.
            const bool stays = !ownAlpha && inMask && mask.Pixels()->Row(y)[x] & 0xFFFFFF;
            icon->pixels->Row(y)[x] = stays ? 0 : pixel;
        }
    }
    icon->isCursor = !info->fIcon;
    // Icons take their centre as hot spot whatever the caller filled in; the given one is used for
    // cursors.
    icon->hotSpot = info->fIcon ? POINT{width / 2, height / 2}
                                : POINT{static_cast<LONG>(info->xHotspot), static_cast<LONG>(info->yHotspot)};
    return static_cast<HICON>(Enter(icon));
}

// Builds two new bitmaps on each successful call, and the caller has to delete both.
BOOL GetIconInfo(HICON handle, ICONINFO* info) {
    const IconObject* const icon = FindIcon(handle);
    if (!icon || !info)
        return FALSE;
    // A system cursor has no pixels to show, so a new picture of the default size stands in.
    const PixelsPtr pixels = icon->pixels ? icon->pixels : MakePixels(c_iconSize, c_iconSize);
    auto color = MakePixels(pixels->Width(), pixels->Height());
    auto mask = MakePixels(pixels->Width(), pixels->Height());
    for (int y = 0; y < pixels->Height(); ++y) {
        for (int x = 0; x < pixels->Width(); ++x) {
            color->Row(y)[x] = pixels->Row(y)[x];
            // The mask has one bit of meaning: alpha 0 becomes white, and alpha from 1 to 255
            // becomes black. This matches how CreateIconIndirect reads a mask.
            mask->Row(y)[x] = pixels->Row(y)[x] >> 24 ? 0xFF000000 : 0xFFFFFFFF;
        }
    }
    info->fIcon = !icon->isCursor;
    info->xHotspot = static_cast<DWORD>(icon->hotSpot.x);
    info->yHotspot = static_cast<DWORD>(icon->hotSpot.y);
    info->hbmColor = static_cast<HBITMAP>(Enter(new BitmapObject(std::move(color), 32)));
    info->hbmMask = static_cast<HBITMAP>(Enter(new BitmapObject(std::move(mask), 1)));
    return TRUE;
}

HICON CopyIcon(HICON handle) {
    const IconObject* const icon = FindIcon(handle);
    if (!icon)
        return nullptr;
    if (!icon->pixels)
        return handle;  // the system's own are shared
    auto* const copy = new IconObject;
    // The copy refers to the same pixels as the original and has its own handle. Writing to them
    // would change both icons.
    copy->pixels = icon->pixels;
    copy->hotSpot = icon->hotSpot;
    copy->isCursor = icon->isCursor;
    return static_cast<HICON>(Enter(copy));
}

BOOL DestroyIcon(HICON icon) {
    return Remove(icon, Kind::Icon);
}
BOOL DestroyCursor(HCURSOR cursor) {
    return Remove(cursor, Kind::Icon);
}

BOOL DrawIcon(HDC dc, int x, int y, HICON icon) {
    // Sizes of 0 without DI_DEFAULTSIZE make DrawIconEx use the picture's own size.
    return DrawIconEx(dc, x, y, icon, 0, 0, 0, nullptr, DI_NORMAL);
}

BOOL DrawIconEx(HDC dc, int x, int y, HICON handle, int width, int height, UINT, HBRUSH background, UINT flags) {
    Context* const context = FindContext(dc);
    const IconObject* const icon = FindIcon(handle);
    if (!context || !icon)
        return FALSE;
    // A system cursor has nothing to paint here, and the call still counts as a success.
    if (!icon->pixels)
        return TRUE;
    if (width <= 0)
        width = flags & DI_DEFAULTSIZE ? c_iconSize : icon->pixels->Width();
    if (height <= 0)
        height = flags & DI_DEFAULTSIZE ? c_iconSize : icon->pixels->Height();
    // The background goes down first, over the full target area, so that see-through parts of the
    // icon show it.
    if (background) {
        const RECT area{x, y, x + width, y + height};
        FillRect(dc, &area, background);
    }
    if (flags & DI_IMAGE)
        CxImage::FromPixels(icon->pixels, true).Draw(dc, x, y, width, height);
    return TRUE;
}

HANDLE LoadImage(HINSTANCE module, LPCSTR name, UINT type, int width, int height, UINT flags) {
    if (!name || type > IMAGE_CURSOR)
        return nullptr;
    // A number without a module means a system picture, and this is settled before LR_LOADFROMFILE
    // is looked at. There are no system bitmaps.
    if (!module && IsNumber(name))
        return type == IMAGE_BITMAP ? nullptr : SystemIcon(NumberOf(name), type == IMAGE_CURSOR);
    std::string file;
    if (!(flags & LR_LOADFROMFILE))
        file = FromModule(module, type, name);
    else if (!IsNumber(name))
        files::Read(name, file);
    if (file.empty())
        return nullptr;
    // Icons and cursors leave here; the code below deals with bitmaps alone.
    if (type != IMAGE_BITMAP)
        return IconFromFile(file, width, height, type == IMAGE_CURSOR);
    CxImage image;
    if (!image.Decode(reinterpret_cast<const BYTE*>(file.data()), static_cast<DWORD>(file.size())))
        return nullptr;
    // Both sizes must be positive for a resize, so giving just one of them keeps the original
    // size.
    if (width > 0 && height > 0 && (width != image.GetWidth() || height != image.GetHeight()))
        image.Resample(width, height, 1);
    if (!(flags & LR_CREATEDIBSECTION))
        return image.MakeBitmap();
    BITMAPINFO info{};
    info.bmiHeader = {sizeof(BITMAPINFOHEADER), image.GetWidth(), image.GetHeight(), 1, 32, BI_RGB, 0, 0, 0, 0, 0};
    const HBITMAP bitmap = CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, nullptr, nullptr, 0);
    // The new section has no picture yet, so the decoded pixels are copied in. If the section
    // could not be made, the lookup is skipped over and the failed handle is returned.
    if (const BitmapObject* const object = FindBitmap(bitmap))
        CopyPixels(*object->pixels, 0, 0, *image.Pixels(), image.Pixels()->Bounds());
    return bitmap;
}

HBITMAP LoadBitmap(HINSTANCE module, LPCSTR name) {
    return static_cast<HBITMAP>(LoadImage(module, name, IMAGE_BITMAP, 0, 0, 0));
}

HICON LoadIcon(HINSTANCE module, LPCSTR name) {
    return static_cast<HICON>(LoadImage(module, name, IMAGE_ICON, 0, 0, 0));
}

HCURSOR LoadCursor(HINSTANCE module, LPCSTR name) {
    return static_cast<HCURSOR>(LoadImage(module, name, IMAGE_CURSOR, 0, 0, 0));
}

HCURSOR LoadCursorFromFile(LPCSTR file) {
    return static_cast<HCURSOR>(LoadImage(nullptr, file, IMAGE_CURSOR, 0, 0, LR_LOADFROMFILE));
}

HANDLE CopyImage(HANDLE handle, UINT type, int width, int height, UINT flags) {
    // Icons and cursors are copied as they are; size and flags have no effect on them.
    if (type != IMAGE_BITMAP)
        return CopyIcon(static_cast<HICON>(handle));
    CxImage image;
    if (!image.CreateFromHBITMAP(static_cast<HBITMAP>(handle)))
        return nullptr;
    if (width > 0 && height > 0 && (width != image.GetWidth() || height != image.GetHeight()))
        image.Resample(width, height, 1);
    // The original is deleted after it has been read, so a failed read above leaves it in place.
    if (flags & LR_COPYDELETEORG)
        DeleteObject(handle);
    return image.MakeBitmap();
}
