/*
 * Declares thin classes over GDI objects and image lists that tie a handle's life to a C++ object.
 * CGdiObject holds the handle and the rules of ownership; the derived classes add typed creation,
 * conversion and queries. Creation goes through Attach, so an object can be created again and
 * drops its former handle on success. CImageList follows the same pattern with a handle type and a
 * destroy call of its own. The implicit conversions lend the handle to API calls, while the
 * wrapper keeps owning it.
 */
#pragma once

#include "platform/gdi/Gdi.h"
#include "platform/mfc/Object.h"
#include "platform/text/CString.h"
#include "platform/user/Resources.h"
#include "platform/user/Window.h"

class CDC;

// Owns a drawing object and deletes it at its end. Those that FromHandle gives only point to one: they belong to
// the library and stay good as long as their handle lives.
class CGdiObject : public CObject {
public:
    CGdiObject() = default;
    // With nothing held, DeleteObject does nothing, so default construction and Detach need no
    // special care here.
    ~CGdiObject() override { DeleteObject(); }
    // Copies are forbidden because two owners would delete the same handle twice.
    CGdiObject(const CGdiObject&) = delete;
    CGdiObject& operator=(const CGdiObject&) = delete;

    // Null means that nothing is held. A direct assignment skips Attach: the former handle is not
    // deleted, and the new one is deleted by the destructor unless it is detached first.
    HGDIOBJ m_hObject = nullptr;

    operator HGDIOBJ() const { return m_hObject; }
    HGDIOBJ GetSafeHandle() const { return m_hObject; }
    // Takes over the handle and deletes the former one; FALSE for null, with nothing changed.
    BOOL Attach(HGDIOBJ object);
    // Hands ownership to the caller, who must delete the object from then on.
    HGDIOBJ Detach();
    BOOL DeleteObject();
    // Passes on the system's answer: the number of bytes stored, or 0 on failure.
    int GetObject(int size, void* record) const { return ::GetObject(m_hObject, size, record); }
    UINT GetObjectType() const { return ::GetObjectType(m_hObject); }
    // The stock handle goes through Attach like any other, so DeleteObject is later called on it
    // too.
    BOOL CreateStockObject(int index) { return Attach(GetStockObject(index)); }
    // Does nothing and reports success.
    BOOL UnrealizeObject() { return TRUE; }

    static CGdiObject* FromHandle(HGDIOBJ object);
};

// The typed creation calls share the one handle of the base, so creating a second pen in the same
// object deletes the first. Select the old pen out of its device context before that.
class CPen : public CGdiObject {
public:
    CPen() = default;
    // A constructor cannot report failure; a null m_hObject afterwards shows that no pen was made.
    CPen(int style, int width, COLORREF color) { CreatePen(style, width, color); }

    BOOL CreatePen(int style, int width, COLORREF color) { return Attach(::CreatePen(style, width, color)); }
    BOOL CreatePenIndirect(const LOGPEN* pen) { return Attach(::CreatePenIndirect(pen)); }
    operator HPEN() const { return static_cast<HPEN>(m_hObject); }
    int GetLogPen(LOGPEN* pen) const { return GetObject(sizeof(LOGPEN), pen); }

    static CPen* FromHandle(HPEN pen);
};

// Solid, hatched, patterned and system colour brushes share one slot, each new one replacing the
// last.
class CBrush : public CGdiObject {
public:
    CBrush() = default;
    explicit CBrush(COLORREF color) { CreateSolidBrush(color); }
    // Two arguments choose a hatch; a colour alone chooses the solid brush above.
    CBrush(int hatch, COLORREF color) { CreateHatchBrush(hatch, color); }
    // A null pattern leaves the brush empty, because CreatePatternBrush then returns FALSE without
    // creating anything.
    explicit CBrush(class CBitmap* pattern) { CreatePatternBrush(pattern); }

    BOOL CreateSolidBrush(COLORREF color) { return Attach(::CreateSolidBrush(color)); }
    BOOL CreateHatchBrush(int hatch, COLORREF color) { return Attach(::CreateHatchBrush(hatch, color)); }
    BOOL CreateBrushIndirect(const LOGBRUSH* brush) { return Attach(::CreateBrushIndirect(brush)); }
    BOOL CreatePatternBrush(class CBitmap* pattern);
    // The system's own brush goes through Attach here, so the wrapper treats it like one it
    // created.
    BOOL CreateSysColorBrush(int index) { return Attach(GetSysColorBrush(index)); }
    operator HBRUSH() const { return static_cast<HBRUSH>(m_hObject); }
    int GetLogBrush(LOGBRUSH* brush) const { return GetObject(sizeof(LOGBRUSH), brush); }

    static CBrush* FromHandle(HBRUSH brush);
};

// There are two ways to give a size: CreateFont and CreateFontIndirect hand the height to the
// system unchanged, while the point variants first convert tenths of a point to pixels.
class CFont : public CGdiObject {
public:
    BOOL CreateFontIndirect(const LOGFONT* font) { return Attach(::CreateFontIndirect(font)); }
    BOOL CreateFont(int height, int width, int escapement, int orientation, int weight, BYTE italic, BYTE underline,
                    BYTE strikeOut, BYTE charSet, BYTE outPrecision, BYTE clipPrecision, BYTE quality,
                    BYTE pitchAndFamily, LPCSTR face);
    // The size in tenths of a point at 96 pixels an inch.
    BOOL CreatePointFont(int tenths, LPCSTR face, CDC* dc = nullptr);
    // Here lfHeight counts tenths of a point. With a dc its vertical resolution is used, without
    // one 96 pixels an inch. The caller's record is not changed.
    BOOL CreatePointFontIndirect(const LOGFONT* font, CDC* dc = nullptr);
    operator HFONT() const { return static_cast<HFONT>(m_hObject); }
    int GetLogFont(LOGFONT* font) const { return GetObject(sizeof(LOGFONT), font); }

    static CFont* FromHandle(HFONT font);
};

// Loading and creating both replace the bitmap held before; the calls for bits work on the current
// one.
class CBitmap : public CGdiObject {
public:
    BOOL LoadBitmap(LPCSTR name, HINSTANCE module = ThisModule()) { return Attach(::LoadBitmap(module, name)); }
    // Packs the number into a resource name and uses the overload above.
    BOOL LoadBitmap(UINT id, HINSTANCE module = ThisModule()) { return LoadBitmap(MAKEINTRESOURCE(id), module); }
    BOOL CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits) {
        return Attach(::CreateBitmap(width, height, planes, bitsPerPixel, bits));
    }
    BOOL CreateBitmapIndirect(const BITMAP* bitmap) { return Attach(::CreateBitmapIndirect(bitmap)); }
    BOOL CreateCompatibleBitmap(CDC* dc, int width, int height);
    operator HBITMAP() const { return static_cast<HBITMAP>(m_hObject); }
    int GetBitmap(BITMAP* bitmap) const { return GetObject(sizeof(BITMAP), bitmap); }
    // The size is in bytes, and the result is the number of bytes copied.
    DWORD GetBitmapBits(DWORD size, void* bits) const { return ::GetBitmapBits(*this, size, bits); }
    DWORD SetBitmapBits(DWORD size, const void* bits) { return ::SetBitmapBits(*this, size, bits); }

    static CBitmap* FromHandle(HBITMAP bitmap);
};

// The Create calls make a new region and replace the handle, while SetRectRgn, CombineRgn, CopyRgn
// and OffsetRgn change the region that exists already. The latter therefore need a region created
// first, even if it is an empty one.
class CRgn : public CGdiObject {
public:
    // The right and bottom edges lie outside: a region from 0, 0 to 10, 10 contains the point 9, 9
    // but not 10, 10.
    BOOL CreateRectRgn(int l, int t, int r, int b) { return Attach(::CreateRectRgn(l, t, r, b)); }
    BOOL CreateRectRgnIndirect(const RECT* rect) { return Attach(::CreateRectRgnIndirect(rect)); }
    BOOL CreateEllipticRgn(int l, int t, int r, int b) { return Attach(::CreateEllipticRgn(l, t, r, b)); }
    BOOL CreateEllipticRgnIndirect(const RECT* rect) { return Attach(::CreateEllipticRgnIndirect(rect)); }
    BOOL CreateRoundRectRgn(int l, int t, int r, int b, int width, int height) {
        return Attach(::CreateRoundRectRgn(l, t, r, b, width, height));
    }
    BOOL CreatePolygonRgn(const POINT* points, int count, int mode) {
        return Attach(::CreatePolygonRgn(points, count, mode));
    }
    BOOL CreatePolyPolygonRgn(const POINT* points, const int* counts, int polygons, int mode) {
        return Attach(::CreatePolyPolygonRgn(points, counts, polygons, mode));
    }
    BOOL CreateFromPath(CDC* dc);
    BOOL CreateFromData(const XFORM* transform, int size, const RGNDATA* data) {
        return Attach(::ExtCreateRegion(transform, size, data));
    }
    operator HRGN() const { return static_cast<HRGN>(m_hObject); }
    // Keeps the handle and changes its shape, so whoever holds the same handle sees the new
    // rectangle.
    void SetRectRgn(int l, int t, int r, int b) { ::SetRectRgn(*this, l, t, r, b); }
    void SetRectRgn(const RECT* rect) { SetRectRgn(rect->left, rect->top, rect->right, rect->bottom); }
    // The result is the kind of region, with ERROR (0) for failure; an empty result is NULLREGION
    // (1), which is no failure. b may be null for RGN_COPY, which does not use it; a must be
    // given.
    int CombineRgn(const CRgn* a, const CRgn* b, int mode) {
        return ::CombineRgn(*this, *a, b ? static_cast<HRGN>(*b) : nullptr, mode);
    }
    int CopyRgn(const CRgn* from) { return ::CombineRgn(*this, *from, nullptr, RGN_COPY); }
    BOOL EqualRgn(const CRgn* other) const { return ::EqualRgn(*this, *other); }
    int OffsetRgn(int x, int y) { return ::OffsetRgn(*this, x, y); }
    int OffsetRgn(POINT by) { return OffsetRgn(by.x, by.y); }
    int GetRgnBox(RECT* box) const { return ::GetRgnBox(*this, box); }
    BOOL PtInRegion(int x, int y) const { return ::PtInRegion(*this, x, y); }
    BOOL PtInRegion(POINT point) const { return PtInRegion(point.x, point.y); }
    BOOL RectInRegion(const RECT* rect) const { return ::RectInRegion(*this, rect); }

    static CRgn* FromHandle(HRGN region);
};

// Owns an image list as CGdiObject owns a drawing object. It stands apart from that class because
// image lists are destroyed with ImageList_Destroy, not DeleteObject.
class CImageList : public CObject {
public:
    CImageList() = default;
    ~CImageList() override { DeleteImageList(); }
    CImageList(const CImageList&) = delete;
    CImageList& operator=(const CImageList&) = delete;

    HIMAGELIST m_hImageList = nullptr;

    BOOL Create(int width, int height, UINT flags, int initial, int grow) {
        return Attach(ImageList_Create(width, height, flags, initial, grow));
    }
    // The number of images follows from the width of the bitmap: one of 64 pixels with a width of
    // 16 gives four. Pixels in the mask colour become transparent.
    BOOL Create(LPCSTR bitmap, int width, int grow, COLORREF mask, HINSTANCE module = ThisModule()) {
        return Attach(ImageList_LoadImage(module, bitmap, width, grow, mask, IMAGE_BITMAP, 0));
    }
    BOOL Create(UINT bitmap, int width, int grow, COLORREF mask, HINSTANCE module = ThisModule()) {
        return Create(MAKEINTRESOURCE(bitmap), width, grow, mask, module);
    }
    // Makes a list of its own, so changing or destroying one of the two leaves the other as it
    // was.
    BOOL Create(CImageList* from) { return Attach(ImageList_Duplicate(from->m_hImageList)); }
    BOOL Attach(HIMAGELIST list);
    HIMAGELIST Detach();
    BOOL DeleteImageList();
    operator HIMAGELIST() const { return m_hImageList; }
    HIMAGELIST GetSafeHandle() const { return m_hImageList; }

    int GetImageCount() const { return ImageList_GetImageCount(m_hImageList); }
    BOOL SetImageCount(UINT count) { return ImageList_SetImageCount(m_hImageList, count); }
    // The mask may be null, the image may not. The result is the index of the first new image, or
    // -1 on failure.
    int Add(CBitmap* image, CBitmap* mask) {
        return ImageList_Add(m_hImageList, *image, mask ? static_cast<HBITMAP>(*mask) : nullptr);
    }
    int Add(CBitmap* image, COLORREF mask) { return ImageList_AddMasked(m_hImageList, *image, mask); }
    int Add(HICON icon) { return ImageList_AddIcon(m_hImageList, icon); }
    // An index of -1 appends the icon instead of replacing an image.
    int Replace(int index, HICON icon) { return ImageList_ReplaceIcon(m_hImageList, index, icon); }
    BOOL Replace(int index, const CBitmap* image, const CBitmap* mask) {
        return ImageList_Replace(m_hImageList, index, *image, mask ? static_cast<HBITMAP>(*mask) : nullptr);
    }
    // Later images move down by one, so indices kept elsewhere must be adjusted; -1 removes all
    // images.
    BOOL Remove(int index) { return ImageList_Remove(m_hImageList, index); }
    BOOL Draw(CDC* dc, int index, POINT at, UINT style);
    BOOL DrawEx(CDC* dc, int index, POINT at, SIZE size, COLORREF background, COLORREF foreground, UINT style);
    // Creates a new icon that the caller must release with DestroyIcon.
    HICON ExtractIcon(int index) { return ImageList_GetIcon(m_hImageList, index, ILD_NORMAL); }
    BOOL GetImageInfo(int index, IMAGEINFO* info) const { return ImageList_GetImageInfo(m_hImageList, index, info); }
    COLORREF SetBkColor(COLORREF color) { return ImageList_SetBkColor(m_hImageList, color); }
    COLORREF GetBkColor() const { return ImageList_GetBkColor(m_hImageList); }
    // Overlay numbers start at 1, whereas image indices start at 0.
    BOOL SetOverlayImage(int index, int overlay) { return ImageList_SetOverlayImage(m_hImageList, index, overlay); }

    // Gives an object that does not own the list, the same one for each call with this handle on a
    // thread; null for null.
    static CImageList* FromHandle(HIMAGELIST list);
};
