/*
 * Keeps pixel sets behind HRGN handles and turns the region calls of the GDI into operations on
 * the value class Region. A call looks its handles up, works on the values inside the objects and
 * reports the outcome as empty, simple or complex. The drawing calls place a region in the
 * context's coordinates and pass it to Fill together with an ink. The clip calls change or read
 * state.clip, which is optional: without it nothing is cut beyond what Visible() gives. Regions
 * enter and leave a clip by value, so a program may change or delete its region afterwards.
 */
#include <cstring>

#include "platform/gdi/Context.h"
#include "platform/gdi/Raster.h"
#include "platform/gdi/Surface.h"

// Regions as objects, and the clip of a context.
namespace gdi {

namespace {

// The result is null for a handle that names no region, so the callers here test it before they
// touch the value.
RegionObject* FindRegion(HRGN handle) {
    return static_cast<RegionObject*>(Find(handle, Kind::Region));
}

// Counting rectangles is enough, because a Region holds its set in one fixed form: a plain
// rectangle is one entry, while an L shape needs two bands and is complex.
int KindOf(const Region& region) {
    return region.IsEmpty() ? NULLREGION : region.IsRect() ? SIMPLEREGION : COMPLEXREGION;
}

// RGN_COPY has no case of its own: it ends in the default, like any unknown mode, and gives b
// alone. CombineRgn checks the range of the mode before it calls.
Region Combined(const Region& a, const Region& b, int mode) {
    switch (mode) {
        case RGN_AND:
            return a & b;
        case RGN_OR:
            return a | b;
        case RGN_XOR:
            return a ^ b;
        case RGN_DIFF:
            return a - b;
        default:
            return b;
    }
}

// Accepts the corners in either order: (10, 5, 2, 8) becomes {2, 5, 10, 8}.
RECT Sorted(int left, int top, int right, int bottom) {
    return {min(left, right), min(top, bottom), max(left, right), max(top, bottom)};
}

}  // namespace

// Gives a copy, and an empty region when the handle names none, so a caller can't tell these two
// cases apart.
Region RegionOf(HRGN handle) {
    const RegionObject* const region = FindRegion(handle);
    return region ? region->value : Region();
}

bool SetRegion(HRGN handle, const Region& value) {
    RegionObject* const region = FindRegion(handle);
    if (region)
        region->value = value;
    return region != nullptr;
}

// Each call makes a new object with its own copy of the value. The handle belongs to the caller,
// who gives it back through DeleteObject.
HRGN NewRegion(const Region& value) {
    return static_cast<HRGN>(Enter(new RegionObject(value)));
}

}  // namespace gdi

using namespace gdi;

HRGN CreateRectRgn(int left, int top, int right, int bottom) {
    return NewRegion(Sorted(left, top, right, bottom));
}
HRGN CreateRectRgnIndirect(const RECT* rect) {
    return NewRegion(*rect);
}
HRGN CreateEllipticRgn(int left, int top, int right, int bottom) {
    return NewRegion(Region::Ellipse(Sorted(left, top, right, bottom)));
}
HRGN CreateEllipticRgnIndirect(const RECT* rect) {
    return NewRegion(Region::Ellipse(*rect));
}
HRGN CreateRoundRectRgn(int left, int top, int right, int bottom, int ellipseWidth, int ellipseHeight) {
    return NewRegion(Region::RoundRect(Sorted(left, top, right, bottom), ellipseWidth, ellipseHeight));
}
// The address of count serves as a list with a single entry, so one polygon takes the same path as
// many.
HRGN CreatePolygonRgn(const POINT* points, int count, int mode) {
    return CreatePolyPolygonRgn(points, &count, 1, mode);
}
HRGN CreatePolyPolygonRgn(const POINT* points, const int* counts, int polygons, int mode) {
    return NewRegion(Region::Polygons(points, counts, polygons, mode == WINDING));
}

// The header's size is tested first, as the unsigned subtraction would wrap around otherwise.
// Dividing the rest, instead of multiplying nCount, keeps a huge count from overflowing: with a
// header of 32 bytes and rectangles of 16, a size of 64 admits at most two.
HRGN ExtCreateRegion(const XFORM* transform, DWORD size, const RGNDATA* data) {
    if (!data || size < sizeof(RGNDATAHEADER) || data->rdh.nCount > (size - sizeof(RGNDATAHEADER)) / sizeof(RECT))
        return nullptr;
    std::vector<RECT> rects(data->rdh.nCount);
    if (!rects.empty())
        std::memcpy(rects.data(), data->Buffer, rects.size() * sizeof(RECT));
    Region region = Region::FromRects(rects.data(), rects.size());
    // The fraction of the shift is cut off toward zero: 2.7 moves by 2, and -2.7 by -2.
    if (transform)
        region.Offset(static_cast<int>(transform->eDx), static_cast<int>(transform->eDy));
    return NewRegion(region);
}

// Without a buffer the answer is the size needed: 64 bytes for two rectangles, and the bare header
// of 32 for an empty region. A buffer that is too small gets nothing written and the answer 0.
DWORD GetRegionData(HRGN handle, DWORD size, RGNDATA* data) {
    const RegionObject* const region = FindRegion(handle);
    if (!region)
        return 0;
    const std::vector<RECT>& rects = region->value.Rects();
    const DWORD bytes = static_cast<DWORD>(rects.size() * sizeof(RECT));
    if (!data)
        return sizeof(RGNDATAHEADER) + bytes;
    if (size < sizeof(RGNDATAHEADER) + bytes)
        return 0;
    data->rdh = {sizeof(RGNDATAHEADER), RDH_RECTANGLES, static_cast<DWORD>(rects.size()), bytes,
                 region->value.Bounds()};
    if (bytes)
        std::memcpy(data->Buffer, rects.data(), bytes);
    return sizeof(RGNDATAHEADER) + bytes;
}

// The result may be the same region as a or b: the new value is complete before it is assigned.
int CombineRgn(HRGN result, HRGN a, HRGN b, int mode) {
    RegionObject* const target = FindRegion(result);
    const RegionObject* const first = FindRegion(a);
    if (!target || !first)
        return ERROR;
    // A copy is settled before b is looked up, since programs may pass no second region for it.
    if (mode == RGN_COPY) {
        target->value = Region(first->value);
        return KindOf(target->value);
    }
    const RegionObject* const second = FindRegion(b);
    if (!second || mode < RGN_AND || mode > RGN_COPY)
        return ERROR;
    target->value = Combined(first->value, second->value, mode);
    return KindOf(target->value);
}

int OffsetRgn(HRGN handle, int x, int y) {
    RegionObject* const region = FindRegion(handle);
    if (!region)
        return ERROR;
    region->value.Offset(x, y);
    return KindOf(region->value);
}

BOOL SetRectRgn(HRGN region, int left, int top, int right, int bottom) {
    return SetRegion(region, Sorted(left, top, right, bottom));
}

// Comparing the rectangles compares the sets, as equal sets are held in equal rectangles. A handle
// without a region equals nothing, not even itself.
BOOL EqualRgn(HRGN a, HRGN b) {
    const RegionObject* const first = FindRegion(a);
    const RegionObject* const second = FindRegion(b);
    return first && second && first->value == second->value;
}

int GetRgnBox(HRGN handle, RECT* box) {
    const RegionObject* const region = FindRegion(handle);
    if (!region || !box)
        return ERROR;
    *box = region->value.Bounds();
    return KindOf(region->value);
}

BOOL PtInRegion(HRGN handle, int x, int y) {
    const RegionObject* const region = FindRegion(handle);
    return region && region->value.Contains(x, y);
}

BOOL RectInRegion(HRGN handle, const RECT* rect) {
    const RegionObject* const region = FindRegion(handle);
    return region && region->value.Touches(*rect);
}

// FALSE means only that a handle was wrong. When there is nothing to draw on or the brush gives no
// ink, the call still counts as done.
BOOL FillRgn(HDC dc, HRGN handle, HBRUSH brush) {
    Context* const context = FindContext(dc);
    const RegionObject* const region = FindRegion(handle);
    if (!context || !region)
        return FALSE;
    const Drawing drawing(context);
    Ink ink;
    if (drawing && InkOfBrush(*context, brush, R2_COPYPEN, ink))
        Fill(*context, context->RegionAt(region->value), ink);
    return TRUE;
}

// Paints the region without its inner part. For a rectangle from 0 to 10 and a width of 2, the
// copies moved sideways span -2 to 8 and 2 to 12. They share 2 to 8, so the frame gets two columns
// on either side.
BOOL FrameRgn(HDC dc, HRGN handle, HBRUSH brush, int width, int height) {
    Context* const context = FindContext(dc);
    const RegionObject* const region = FindRegion(handle);
    if (!context || !region)
        return FALSE;
    const Drawing drawing(context);
    Ink ink;
    if (!drawing || !InkOfBrush(*context, brush, R2_COPYPEN, ink))
        return TRUE;
    // What stays inside when the region is moved by the frame's width to every side.
    Region inner = region->value;
    // The diagonal moves matter at corners that point inward, as in an L: a pixel there can have
    // the region straight beside and below it and still lie next to the notch. Without them the
    // frame would have a gap at that corner.
    for (const int x : {-width, 0, width}) {
        for (const int y : {-height, 0, height})
            inner &= region->value.Moved(x, y);
    }
    Fill(*context, context->RegionAt(region->value - inner), ink);
    return TRUE;
}

// A wrong context yields no brush here, and FillRgn then turns the same context down with FALSE.
BOOL PaintRgn(HDC dc, HRGN region) {
    return FillRgn(dc, region, static_cast<HBRUSH>(GetCurrentObject(dc, OBJ_BRUSH)));
}

// R2_NOT flips what is already on the surface, so the colour 0 has no influence.
BOOL InvertRgn(HDC dc, HRGN handle) {
    Context* const context = FindContext(dc);
    const RegionObject* const region = FindRegion(handle);
    if (!context || !region)
        return FALSE;
    const Drawing drawing(context);
    if (drawing)
        Fill(*context, context->RegionAt(region->value), InkOfColor(0, R2_NOT));
    return TRUE;
}

int SelectClipRgn(HDC dc, HRGN region) {
    return ExtSelectClipRgn(dc, region, RGN_COPY);
}

// No handle together with RGN_COPY takes the clip away, which differs from selecting an empty
// region: that one leaves nothing to draw on. The other modes need a region and fail without it.
int ExtSelectClipRgn(HDC dc, HRGN handle, int mode) {
    Context* const context = FindContext(dc);
    if (!context)
        return ERROR;
    if (!handle) {
        if (mode != RGN_COPY)
            return ERROR;
        context->SetClip(std::nullopt);
        return KindOf(context->Clip());
    }
    const RegionObject* const region = FindRegion(handle);
    if (!region)
        return ERROR;
    // A clip knows nothing of the program's origins.
    const Region moved = region->value.Moved(context->origin.x, context->origin.y);
    // The other modes need something to combine with. If no clip is set, they start from the
    // visible region, so RGN_DIFF cuts a hole into what can be seen.
    if (mode == RGN_COPY)
        context->SetClip(moved);
    else
        context->SetClip(Combined(context->state.clip ? *context->state.clip : context->Visible(), moved, mode));
    return KindOf(context->Clip());
}

// Without a clip there is no limit yet, so the rectangle itself becomes the clip.
int IntersectClipRect(HDC dc, int left, int top, int right, int bottom) {
    Context* const context = FindContext(dc);
    if (!context)
        return ERROR;
    const Region rect = context->At(Sorted(left, top, right, bottom));
    context->SetClip(context->state.clip ? *context->state.clip & rect : rect);
    return KindOf(context->Clip());
}

// Something must be there to take the rectangle from, hence the visible region when no clip is
// set.
int ExcludeClipRect(HDC dc, int left, int top, int right, int bottom) {
    Context* const context = FindContext(dc);
    if (!context)
        return ERROR;
    const Region rect = context->At(Sorted(left, top, right, bottom));
    context->SetClip((context->state.clip ? *context->state.clip : context->Visible()) - rect);
    return KindOf(context->Clip());
}

// Without a clip there is nothing to move, and the visible region stays where it is.
int OffsetClipRgn(HDC dc, int x, int y) {
    Context* const context = FindContext(dc);
    if (!context)
        return ERROR;
    if (context->state.clip)
        context->SetClip(context->state.clip->Moved(x, y));
    return KindOf(context->Clip());
}

// Answers -1 for a wrong handle, 0 when no clip is set, leaving the region as it was, and 1 when
// it was filled in. An empty clip also counts as set. The move undoes that of ExtSelectClipRgn:
// with an origin of 10, a clip starting at 30 is reported at 20.
int GetClipRgn(HDC dc, HRGN handle) {
    const Context* const context = FindContext(dc);
    RegionObject* const region = FindRegion(handle);
    if (!context || !region)
        return -1;
    if (!context->state.clip)
        return 0;
    region->value = context->state.clip->Moved(-context->origin.x, -context->origin.y);
    return 1;
}

// SYSRGN asks for the visible region, whatever the clip, and also gets it relative to the origin.
// Every other value is answered like GetClipRgn.
int GetRandomRgn(HDC dc, HRGN handle, int which) {
    if (which != SYSRGN)
        return GetClipRgn(dc, handle);
    const Context* const context = FindContext(dc);
    RegionObject* const region = FindRegion(handle);
    if (!context || !region)
        return -1;
    region->value = context->Visible().Moved(-context->origin.x, -context->origin.y);
    return 1;
}

int GetClipBox(HDC dc, RECT* box) {
    const Context* const context = FindContext(dc);
    if (!context || !box)
        return ERROR;
    *box = context->Clip().Bounds();
    // The box of an empty clip is handed out as it is, since converting its corners could move it
    // by the origin.
    if (!context->Clip().IsEmpty())
        *box = CRect(context->Back({box->left, box->top}), context->Back({box->right, box->bottom}));
    return KindOf(context->Clip());
}

BOOL PtVisible(HDC dc, int x, int y) {
    const Context* const context = FindContext(dc);
    return context && context->Clip().Contains(context->X(x), context->Y(y));
}

BOOL RectVisible(HDC dc, const RECT* rect) {
    const Context* const context = FindContext(dc);
    return context && context->Clip().Touches(context->At(*rect));
}
