/*
 * Serves the calls that work on any kind of drawing object: a handle is looked up, its kind picks
 * the case, and the object is then cast to that kind. Selecting swaps an object into the context
 * and hands back the previous handle, so a program can restore it later. Bitmaps need more care,
 * since one must not be in two contexts at once and the context's pixels and visible region have
 * to follow it. Asking copies a record into the caller's memory, or tells its size if there is
 * none.
 */
#include <cstring>

#include "platform/gdi/Context.h"
#include "platform/gdi/PrintJob.h"
#include "platform/gdi/Surface.h"

// What every drawing object has in common: selecting, asking, deleting.
using namespace gdi;

namespace {

// What a memory context holds before a bitmap is selected: nothing can be drawn on it.
HBITMAP NoBitmap() {
    // Made at the first call and shared by all contexts from then on, so its handle can be
    // compared to recognise "no bitmap".
    static const HBITMAP bitmap = static_cast<HBITMAP>(Enter(new BitmapObject(MakePixels(1, 1), 1), true));
    return bitmap;
}

// Null means refused, and the context is then unchanged. Selecting the handle of NoBitmap takes
// the current bitmap out and leaves an empty visible region.
HGDIOBJ SelectBitmap(Context& context, BitmapObject& bitmap) {
    if (!context.isMemory || context.print)
        return nullptr;
    const HGDIOBJ old = context.bitmap ? context.bitmap->Handle() : NoBitmap();
    // Selecting the current bitmap again must end here: its selectedIn already names this context,
    // so the exchange below would refuse it.
    if (context.bitmap.get() == &bitmap)
        return old;
    const bool isNone = bitmap.Handle() == NoBitmap();
    void* free = nullptr;
    // Test and claim are one atomic step, so two threads can't both get the bitmap. The shared
    // placeholder is exempt, as many contexts hold it at once. The claim comes before the old
    // bitmap is let go, so a refusal costs nothing.
    if (!isNone && !bitmap.selectedIn.compare_exchange_strong(free, &context))
        return nullptr;  // one bitmap in one context at a time
    // Has to happen before the next assignment, or the mark of the new bitmap would be cleared and
    // the old one would stay taken.
    if (context.bitmap)
        context.bitmap->selectedIn = nullptr;
    context.bitmap = isNone ? nullptr : &bitmap;
    context.pixels = isNone ? nullptr : bitmap.pixels;
    context.SetVisible(isNone ? Region() : Region(bitmap.pixels->Bounds()));
    return old;
}

// The cast checks nothing: SelectObject has matched the kind to the slot. The old handle is read
// first, because afterwards the slot names the new object.
template <class T>
HGDIOBJ Exchange(Ref<T>& selected, Object* object) {
    const HGDIOBJ old = selected->Handle();
    selected = static_cast<T*>(object);
    return old;
}

}  // namespace

HGDIOBJ SelectObject(HDC dc, HGDIOBJ handle) {
    Context* const context = FindContext(dc);
    Object* const object = Find(handle);
    if (!context || !object)
        return nullptr;
    switch (object->GetKind()) {
        case Kind::Pen:
            return Exchange(context->state.pen, object);
        case Kind::Brush:
            return Exchange(context->state.brush, object);
        case Kind::Font:
            return Exchange(context->state.font, object);
        case Kind::Bitmap:
            return SelectBitmap(*context, *static_cast<BitmapObject*>(object));
        case Kind::Region:
            // A region becomes the clip and has no predecessor to return. The answer is the kind
            // of the resulting clip, a small number dressed as a handle; ERROR is 0 and so becomes
            // null.
            return reinterpret_cast<HGDIOBJ>(static_cast<intptr_t>(SelectClipRgn(dc, static_cast<HRGN>(handle))));
        default:
            return nullptr;
    }
}

// Only the kinds listed can be deleted this way; a context is refused with FALSE.
BOOL DeleteObject(HGDIOBJ handle) {
    const Object* const object = Find(handle);
    if (!object)
        return FALSE;
    switch (object->GetKind()) {
        case Kind::Pen:
        case Kind::Brush:
        case Kind::Font:
        case Kind::Bitmap:
        case Kind::Region:
            return Remove(handle, object->GetKind());
        default:
            return FALSE;
    }
}

HGDIOBJ GetCurrentObject(HDC dc, UINT type) {
    const Context* const context = FindContext(dc);
    if (!context)
        return nullptr;
    switch (type) {
        case OBJ_PEN:
        case OBJ_EXTPEN:
            return context->state.pen->Handle();
        case OBJ_BRUSH:
            return context->state.brush->Handle();
        case OBJ_FONT:
            return context->state.font->Handle();
        case OBJ_BITMAP:
            // The same placeholder that SelectBitmap returns, so a program that saves this handle
            // can select it again later.
            return context->bitmap ? context->bitmap->Handle() : NoBitmap();
        default:
            return nullptr;
    }
}

DWORD GetObjectType(HGDIOBJ handle) {
    const Object* const object = Find(handle);
    if (!object)
        return 0;
    switch (object->GetKind()) {
        case Kind::Context: {
            const auto& context = *static_cast<const Context*>(object);
            // A context that prints counts as a device even if it is marked as memory, just as
            // SelectBitmap takes no bitmap for it.
            return context.isMemory && !context.print ? OBJ_MEMDC : OBJ_DC;
        }
        case Kind::Pen:
            return static_cast<const PenObject*>(object)->extended ? OBJ_EXTPEN : OBJ_PEN;
        case Kind::Brush:
            return OBJ_BRUSH;
        case Kind::Font:
            return OBJ_FONT;
        case Kind::Bitmap:
            return OBJ_BITMAP;
        case Kind::Region:
            return OBJ_REGION;
        default:
            return 0;
    }
}

namespace {

// Without a buffer the answer is the full size. Otherwise the record is cut to what fits: a LOGPEN
// of 16 bytes asked for with size 8 gives its first 8.
template <class Record>
int Give(const Record& record, int size, void* to) {
    if (!to)
        return sizeof(Record);
    // Compared as int, so a negative size stays negative and ends in 0 instead of turning into a
    // huge count.
    const int bytes = min<int>(size, sizeof(Record));
    if (bytes <= 0)
        return 0;
    std::memcpy(to, &record, bytes);
    return bytes;
}

int GiveBitmap(const BitmapObject& bitmap, int size, void* to) {
    DIBSECTION record{};
    record.dsBm.bmWidth = bitmap.pixels->Width();
    record.dsBm.bmHeight = bitmap.pixels->Height();
    record.dsBm.bmPlanes = 1;
    record.dsBm.bmBitsPixel = static_cast<WORD>(bitmap.depth);
    // Rows are rounded up to 16 bits here, but to 32 bits for a bitmap with bits of its own. Three
    // pixels at 24 bits are 72 bits, which makes 10 bytes in the first case and 12 in the second.
    record.dsBm.bmWidthBytes = (record.dsBm.bmWidth * bitmap.depth + 15) / 16 * 2;
    if (!bitmap.bits)
        return Give(record.dsBm, size, to);
    record.dsBm.bmWidthBytes = (record.dsBm.bmWidth * bitmap.depth + 31) / 32 * 4;
    // The memory still belongs to the bitmap; the caller only borrows the pointer.
    record.dsBm.bmBits = bitmap.bits.get();
    record.dsBmih = bitmap.header;
    // Whoever asks for the short record gets it.
    return to && size < static_cast<int>(sizeof(DIBSECTION)) ? Give(record.dsBm, size, to) : Give(record, size, to);
}

// An extended pen answers with the longer record, so a caller should ask for the size first. A
// plain pen keeps its width in x, with y left at 0.
int GivePen(const PenObject& pen, int size, void* to) {
    if (pen.extended)
        return Give(
            EXTLOGPEN{static_cast<DWORD>(pen.style), static_cast<DWORD>(pen.width), BS_SOLID, pen.color, 0, 0, {0}},
            size, to);
    return Give(LOGPEN{static_cast<UINT>(pen.style), {pen.width, 0}, pen.color}, size, to);
}

}  // namespace

int GetObject(HGDIOBJ handle, int size, void* record) {
    const Object* const object = Find(handle);
    if (!object)
        return 0;
    switch (object->GetKind()) {
        case Kind::Pen:
            return GivePen(*static_cast<const PenObject*>(object), size, record);
        case Kind::Brush: {
            const auto& brush = *static_cast<const BrushObject*>(object);
            return Give(LOGBRUSH{brush.style, brush.color, static_cast<ULONG_PTR>(brush.hatch)}, size, record);
        }
        case Kind::Font:
            return Give(static_cast<const FontObject*>(object)->font, size, record);
        case Kind::Bitmap:
            return GiveBitmap(*static_cast<const BitmapObject*>(object), size, record);
        default:
            return 0;
    }
}

int GetDeviceCaps(HDC dc, int index) {
    const Context* const context = FindContext(dc);
    if (!context)
        return 0;
    const PrintJob* const print = context->print.get();
    const SIZE size = print ? print->PageSize() : gdi::ScreenSize();
    const int resolution = print ? print->Resolution() : 96;
    switch (index) {
        case TECHNOLOGY:
            return print ? DT_RASPRINTER : DT_RASDISPLAY;
        case HORZRES:
        case PHYSICALWIDTH:
            return size.cx;
        case VERTRES:
        case PHYSICALHEIGHT:
            return size.cy;
        case HORZSIZE:
            // From pixels to whole millimetres, at 25.4 to the inch and without fractions: 4800
            // pixels at a resolution of 600 give 4800 * 254 / 6000 = 203.
            return size.cx * 254 / (resolution * 10);
        case VERTSIZE:
            return size.cy * 254 / (resolution * 10);
        case LOGPIXELSX:
        case LOGPIXELSY:
            return resolution;
        case BITSPIXEL:
            return 32;
        case PLANES:
            return 1;
        case NUMCOLORS:
            // Two colours for a printer without colour; -1 says that there are more than a colour
            // table would list.
            return print && !print->InColor() ? 2 : -1;
        default:
            return 0;
    }
}
