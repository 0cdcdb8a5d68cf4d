/*
 * Keeps the contexts behind HDC handles: their settings, coordinates and clip, and the tie to
 * bitmaps whose pixels must be loaded and stored. The functions for settings look the context up
 * by its handle and answer with an error value if there is none. Code that draws opens a Drawing,
 * reports changes through Touch and lets the Drawing's end store them. The clip for drawing is
 * derived from the visible region and the program's clip, so ClipChanged must follow a change to
 * either.
 */
#include "platform/gdi/Context.h"

#include <cmath>

#include "platform/gdi/PageMarks.h"
#include "platform/gdi/PrintJob.h"
#include "platform/gdi/Surface.h"

namespace gdi {

Context::Context() : Object(Kind::Context) {
    state.pen = static_cast<PenObject*>(Find(GetStockObject(BLACK_PEN)));
    state.brush = static_cast<BrushObject*>(Find(GetStockObject(WHITE_BRUSH)));
    state.font = static_cast<FontObject*>(Find(GetStockObject(SYSTEM_FONT)));
}

// The bitmap can outlive the context, so its pointer back is cleared.
Context::~Context() {
    if (bitmap)
        bitmap->selectedIn = nullptr;
}

// Halves go up on both sides of zero: 2.5 becomes 3 and -2.5 becomes -2, so a shift by whole
// pixels does not change the rounding. The clamp comes first because casting a double outside the
// range of int is undefined.
int Context::Rounded(double length) {
    return static_cast<int>(std::floor(std::clamp(length, -1e9, 1e9) + 0.5));
}

// Without stretching, one shift serves the whole region. Otherwise the rectangles are converted
// singly and joined into a new region, for rounding can change how they meet.
Region Context::RegionAt(const Region& region) const {
    if (!IsStretched())
        return region.Moved(X(0), Y(0));
    std::vector<RECT> rects = region.Rects();
    for (RECT& rect : rects)
        rect = At(rect);
    return Region::FromRects(rects.data(), rects.size());
}

// Takes off the origins, divides by the scale and adds the window origin. At scale 2 with the
// origins at 0, pixel 5 gives 2.5 and so 3.
POINT Context::Back(POINT point) const {
    return {Rounded((point.x - origin.x - state.viewportOrigin.x) / ScaleX()) + state.windowOrigin.x,
            Rounded((point.y - origin.y - state.viewportOrigin.y) / ScaleY()) + state.windowOrigin.y};
}

// Cuts the region to the picture, so that drawing code can reach rows inside the clip without
// checking them. `pixels` must be set before; without a picture nothing is visible.
void Context::SetVisible(Region visible) {
    m_visible = std::move(visible);
    if (pixels)
        m_visible &= Region(pixels->Bounds());
    else
        m_visible.Clear();
    ClipChanged();
}

void Context::SetClip(std::optional<Region> clip) {
    state.clip = std::move(clip);
    ClipChanged();
}

// No program clip leaves the visible region whole, while an empty one shuts out everything.
void Context::ClipChanged() {
    m_clip = m_visible;
    if (state.clip)
        m_clip &= *state.clip;
}

void Context::UpdatePicture() const {
    if (page)
        page->UpdatePicture();
}

// Needs a page; unlike UpdatePicture it does not test for one.
void Context::TouchPage(const RECT& part) {
    page->AddPicturePart(part);
}

Drawing::Drawing(Context* context)
    : Drawing(context, context && context->pixels ? context->pixels->Bounds() : RECT{}) {}

// Active as soon as there is a picture, even if `part` misses it. For a bitmap that is foreign or
// of depth 1 the part is loaded first, because the destructor stores a whole rectangle, including
// pixels that nobody drew.
Drawing::Drawing(Context* context, const RECT& part) : m_context(context) {
    if (!context || !context->pixels)
        return;
    m_active = true;
    if (!context->bitmap || (!context->bitmap->foreign && context->bitmap->depth != 1))
        return;
    const RECT bounds = context->pixels->Bounds();
    if (!IntersectRect(&m_part, &part, &bounds))
        return;
    m_synced = context->bitmap.get();
    m_synced->Load(m_part);
}

// Stores what was both loaded and touched. Clearing `touched` reaches beyond this object: of two
// synced Drawings on one context, the first to end takes away what the other would have stored.
Drawing::~Drawing() {
    if (!m_synced)
        return;
    RECT changed;
    if (IntersectRect(&changed, &m_part, &m_context->touched))
        m_synced->Store(changed);
    m_context->touched = {0, 0, 0, 0};
}

namespace {
std::atomic<int64_t> g_screen{int64_t{1920} << 32 | 1080};
}

// Width goes into the upper half and height into the lower. The cast to uint32_t keeps the sign of
// a negative height from overwriting the width.
void SetScreenSize(SIZE size) {
    g_screen = static_cast<int64_t>(size.cx) << 32 | static_cast<uint32_t>(size.cy);
}
SIZE ScreenSize() {
    return {static_cast<LONG>(g_screen >> 32), static_cast<LONG>(g_screen & 0xFFFFFFFF)};
}

HDC OpenContext(ContextPlace place) {
    auto* const context = new Context;
    context->pixels = std::move(place.pixels);
    context->origin = place.origin;
    context->opaque = true;
    context->window = place.window;
    context->released = std::move(place.released);
    // Comes after the pixels are in place, since SetVisible cuts to their bounds.
    context->SetVisible(std::move(place.clip));
    return static_cast<HDC>(Enter(context));
}

// Refuses memory contexts, which DeleteDC ends. The callback runs before Remove, while the handle
// still finds the context, and is told the touched area.
bool CloseContext(HDC dc) {
    Ref<Context> context = FindContext(dc);
    if (!context || context->isMemory)
        return false;
    if (context->released)
        context->released(dc, context->touched);
    return Remove(dc, Kind::Context);
}

HWND ContextWindow(HDC dc) {
    const Context* const context = FindContext(dc);
    return context ? context->window : nullptr;
}

// Brings a page's picture up to date before handing it out. A caller that draws on it must report
// that through ContextTouched.
PixelsPtr ContextPixels(HDC dc, POINT* origin) {
    const Context* const context = FindContext(dc);
    if (!context)
        return nullptr;
    if (origin)
        *origin = context->origin;
    context->UpdatePicture();
    return context->pixels;
}

void ContextTouched(HDC dc, const RECT& drawn) {
    if (Context* const context = FindContext(dc))
        context->Touch(drawn);
}

}  // namespace gdi

using namespace gdi;

// The argument is not used. The new context has no picture, so a Drawing on it stays inactive
// until it gets one.
HDC CreateCompatibleDC(HDC) {
    auto* const context = new Context;
    context->isMemory = true;
    return static_cast<HDC>(Enter(context));
}

HDC CreateIC(LPCSTR driver, LPCSTR device, LPCSTR port, const void* settings) {
    return CreateDC(driver, device, port, settings);
}

BOOL DeleteDC(HDC dc) {
    return Remove(dc, Kind::Context);
}

// Returns the new depth, 1 for the first save, which is also the number RestoreDC takes; 0 means
// failure.
int SaveDC(HDC dc) {
    Context* const context = FindContext(dc);
    if (!context)
        return 0;
    context->saved.push_back(context->state);
    return static_cast<int>(context->saved.size());
}

// Positive numbers name a level, negative ones count back from the last. With three saved, 3 and
// -1 both give index 2, while 1 gives index 0 and drops the later levels too; 0 gives index -1 and
// fails.
BOOL RestoreDC(HDC dc, int saved) {
    Context* const context = FindContext(dc);
    if (!context)
        return FALSE;
    const int count = static_cast<int>(context->saved.size());
    const int index = saved < 0 ? count + saved : saved - 1;
    if (index < 0 || index >= count)
        return FALSE;
    context->state = std::move(context->saved[index]);
    context->saved.resize(index);
    // The program's clip came back with the state, but the clip derived from it lies outside the
    // state.
    context->ClipChanged();
    return TRUE;
}

namespace {

// Reads a setting, and sets it when `value` is given. `none` is the answer for a dead context.
template <class Value>
Value Exchange(HDC dc, Value ContextState::*setting, Value value, Value none = {}) {
    Context* const context = FindContext(dc);
    return context ? std::exchange(context->state.*setting, value) : none;
}
template <class Value>
Value Read(HDC dc, Value ContextState::*setting, Value none = {}) {
    const Context* const context = FindContext(dc);
    return context ? context->state.*setting : none;
}
template <class Value>
BOOL ExchangePair(HDC dc, Value ContextState::*setting, Value value, Value* old) {
    // `old` may be null, and stays unwritten when the context is dead.
    Context* const context = FindContext(dc);
    if (!context)
        return FALSE;
    if (old)
        *old = context->state.*setting;
    context->state.*setting = value;
    return TRUE;
}
template <class Value>
BOOL ReadPair(HDC dc, Value ContextState::*setting, Value* value) {
    const Context* const context = FindContext(dc);
    if (!context || !value)
        return FALSE;
    *value = context->state.*setting;
    return TRUE;
}
// Works in MM_ANISOTROPIC mode alone, so SetMapMode has to come first. Zero and negative extents
// are refused, for Back divides by the scale.
BOOL SetExtent(HDC dc, SIZE ContextState::*setting, int x, int y, SIZE* old) {
    return x > 0 && y > 0 && GetMapMode(dc) == MM_ANISOTROPIC && ExchangePair(dc, setting, SIZE{x, y}, old);
}
BOOL MovePair(HDC dc, POINT ContextState::*setting, int x, int y, POINT* old) {
    POINT now;
    // && runs from left to right, so `now` is filled before it is used.
    return ReadPair(dc, setting, &now) && ExchangePair(dc, setting, POINT{now.x + x, now.y + y}, old);
}

}  // namespace

// Dropping the top byte means that a stored colour cannot equal CLR_INVALID, the answer for a dead
// context.
COLORREF SetTextColor(HDC dc, COLORREF color) {
    return Exchange(dc, &ContextState::textColor, color & 0xFFFFFF, CLR_INVALID);
}
COLORREF GetTextColor(HDC dc) {
    return Read(dc, &ContextState::textColor, CLR_INVALID);
}
COLORREF SetBkColor(HDC dc, COLORREF color) {
    return Exchange(dc, &ContextState::backColor, color & 0xFFFFFF, CLR_INVALID);
}
COLORREF GetBkColor(HDC dc) {
    return Read(dc, &ContextState::backColor, CLR_INVALID);
}
COLORREF SetDCPenColor(HDC dc, COLORREF color) {
    return Exchange(dc, &ContextState::penColor, color, CLR_INVALID);
}
COLORREF SetDCBrushColor(HDC dc, COLORREF color) {
    return Exchange(dc, &ContextState::brushColor, color, CLR_INVALID);
}
int SetBkMode(HDC dc, int mode) {
    return Exchange(dc, &ContextState::backMode, mode);
}
int GetBkMode(HDC dc) {
    return Read(dc, &ContextState::backMode);
}
int SetROP2(HDC dc, int mode) {
    return Exchange(dc, &ContextState::rop, mode);
}
int GetROP2(HDC dc) {
    return Read(dc, &ContextState::rop);
}
int SetStretchBltMode(HDC dc, int mode) {
    return Exchange(dc, &ContextState::stretchMode, mode);
}
int GetStretchBltMode(HDC dc) {
    return Read(dc, &ContextState::stretchMode);
}
int SetPolyFillMode(HDC dc, int mode) {
    return Exchange(dc, &ContextState::polyFillMode, mode);
}
int GetPolyFillMode(HDC dc) {
    return Read(dc, &ContextState::polyFillMode);
}
int SetArcDirection(HDC dc, int direction) {
    return Exchange(dc, &ContextState::arcDirection, direction);
}
int GetArcDirection(HDC dc) {
    return Read(dc, &ContextState::arcDirection);
}
// 0 is a valid alignment, TA_LEFT with TA_TOP, so a dead context is reported with all bits set.
UINT SetTextAlign(HDC dc, UINT align) {
    return Exchange(dc, &ContextState::textAlign, align, 0xFFFFFFFFu);
}
UINT GetTextAlign(HDC dc) {
    return Read(dc, &ContextState::textAlign, 0xFFFFFFFFu);
}
int SetTextCharacterExtra(HDC dc, int extra) {
    return Exchange(dc, &ContextState::textExtra, extra);
}
int GetTextCharacterExtra(HDC dc) {
    return Read(dc, &ContextState::textExtra);
}
BOOL SetTextJustification(HDC dc, int, int) {
    return FindContext(dc) != nullptr;
}
DWORD SetLayout(HDC dc, DWORD layout) {
    return Exchange(dc, &ContextState::layout, layout, 0xFFFFFFFFu);
}
DWORD GetLayout(HDC dc) {
    return Read(dc, &ContextState::layout, 0xFFFFFFFFu);
}
// Leaving MM_ANISOTROPIC puts the extents back to 1 by 1, so that no stretching lingers; the
// origins stay.
int SetMapMode(HDC dc, int mode) {
    if (mode != MM_ANISOTROPIC) {
        Exchange(dc, &ContextState::viewportExtent, SIZE{1, 1});
        Exchange(dc, &ContextState::windowExtent, SIZE{1, 1});
    }
    return Exchange(dc, &ContextState::mapMode, mode);
}
int GetMapMode(HDC dc) {
    return Read(dc, &ContextState::mapMode);
}
int SetGraphicsMode(HDC dc, int mode) {
    return Exchange(dc, &ContextState::graphicsMode, mode);
}
int GetGraphicsMode(HDC dc) {
    return Read(dc, &ContextState::graphicsMode);
}

BOOL SetViewportOrgEx(HDC dc, int x, int y, POINT* old) {
    return ExchangePair(dc, &ContextState::viewportOrigin, POINT{x, y}, old);
}
BOOL OffsetViewportOrgEx(HDC dc, int x, int y, POINT* old) {
    return MovePair(dc, &ContextState::viewportOrigin, x, y, old);
}
BOOL GetViewportOrgEx(HDC dc, POINT* point) {
    return ReadPair(dc, &ContextState::viewportOrigin, point);
}
BOOL SetWindowOrgEx(HDC dc, int x, int y, POINT* old) {
    return ExchangePair(dc, &ContextState::windowOrigin, POINT{x, y}, old);
}
BOOL OffsetWindowOrgEx(HDC dc, int x, int y, POINT* old) {
    return MovePair(dc, &ContextState::windowOrigin, x, y, old);
}
BOOL GetWindowOrgEx(HDC dc, POINT* point) {
    return ReadPair(dc, &ContextState::windowOrigin, point);
}
BOOL SetViewportExtEx(HDC dc, int x, int y, SIZE* old) {
    return SetExtent(dc, &ContextState::viewportExtent, x, y, old);
}
BOOL GetViewportExtEx(HDC dc, SIZE* size) {
    return ReadPair(dc, &ContextState::viewportExtent, size);
}
BOOL SetWindowExtEx(HDC dc, int x, int y, SIZE* old) {
    return SetExtent(dc, &ContextState::windowExtent, x, y, old);
}
BOOL GetWindowExtEx(HDC dc, SIZE* size) {
    return ReadPair(dc, &ContextState::windowExtent, size);
}
BOOL SetBrushOrgEx(HDC dc, int x, int y, POINT* old) {
    return ExchangePair(dc, &ContextState::brushOrigin, POINT{x, y}, old);
}
BOOL GetBrushOrgEx(HDC dc, POINT* point) {
    return ReadPair(dc, &ContextState::brushOrigin, point);
}

// Accepts plain shifts and makes them with the window origin, replacing the one set before. A
// shift by 10 becomes origin -10; fractions are cut off, so 2.7 counts as 2.
BOOL SetWorldTransform(HDC dc, const XFORM* transform) {
    if (!transform || transform->eM11 != 1 || transform->eM22 != 1 || transform->eM12 != 0 || transform->eM21 != 0)
        return FALSE;
    return SetWindowOrgEx(dc, -static_cast<int>(transform->eDx), -static_cast<int>(transform->eDy), nullptr);
}

// X and Y include the context's origin within its picture, which the program's device coordinates
// leave out, so it is taken off again. The points are changed in place.
BOOL LPtoDP(HDC dc, POINT* points, int count) {
    const Context* const context = FindContext(dc);
    if (!context)
        return FALSE;
    for (int i = 0; i < count; ++i)
        points[i] = {context->X(points[i].x) - context->origin.x, context->Y(points[i].y) - context->origin.y};
    return TRUE;
}

// Adds the origin first because Back subtracts it, which makes this the reverse of LPtoDP up to
// rounding.
BOOL DPtoLP(HDC dc, POINT* points, int count) {
    const Context* const context = FindContext(dc);
    if (!context)
        return FALSE;
    for (int i = 0; i < count; ++i)
        points[i] = context->Back({points[i].x + context->origin.x, points[i].y + context->origin.y});
    return TRUE;
}
