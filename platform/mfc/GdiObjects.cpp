/*
 * Implements the owning wrappers around GDI handles and image lists, and the lookups that turn a
 * bare handle into an object. The creation calls pass their new handle to Attach, which refuses
 * null and otherwise deletes what was held before, so a failed creation leaves the old object in
 * place. FromHandle works the other way round: it keeps objects per thread that point to a handle
 * without owning it, and takes the handle out of them before they are destroyed. Point sizes of
 * fonts are turned into pixels here as well.
 */
#include "platform/mfc/GdiObjects.h"

#include <memory>
#include <unordered_map>
#include <utility>

#include "platform/mfc/Dc.h"
#include "platform/text/Gbk.h"

namespace {

// Objects that only point to a handle, one for each thread. Those of dead handles go when many have gathered.
template <class Wrapper>
Wrapper* PointerTo(HGDIOBJ handle, HGDIOBJ Wrapper::*member) {
    // The map belongs to one thread and one wrapper type, so the same handle asked for as CPen and
    // as CGdiObject gives two separate objects.
    struct Pointers {
        std::unordered_map<HGDIOBJ, Wrapper*> all;
        // Doubling the limit after a sweep keeps sweeps rare: if 300 handles are still alive, the
        // next one comes at 2 * 300 + 256 = 856 entries.
        size_t cleanAt = 256;
        ~Pointers() {
            for (auto& [key, wrapper] : all)
                Drop(wrapper);
        }
        static void Drop(Wrapper* wrapper) {
            // Without Detach the destructor would delete a drawing object that the wrapper does
            // not own.
            wrapper->Detach();
            delete wrapper;
        }
    };
    static thread_local Pointers pointers;
    if (!handle)
        return nullptr;
    // The sweep must come before the lookup below, because that one keeps a reference into the
    // map.
    if (pointers.all.size() >= pointers.cleanAt) {
        std::erase_if(pointers.all, [](auto& entry) {
            // GetObjectType gives 0 for a handle that no longer names an object.
            if (::GetObjectType(entry.first))
                return false;
            Pointers::Drop(entry.second);
            return true;
        });
        pointers.cleanAt = 2 * pointers.all.size() + 256;
    }
    // A new handle gets a null entry here, and the reference lets the wrapper be stored without a
    // second lookup.
    Wrapper*& wrapper = pointers.all[handle];
    if (!wrapper) {
        wrapper = new Wrapper;
        wrapper->*member = handle;
    }
    return wrapper;
}

template <class Wrapper>
Wrapper* ObjectPointer(HGDIOBJ handle) {
    // The member belongs to CGdiObject; naming Wrapper explicitly lets its pointer convert to a
    // member pointer of the derived class.
    return PointerTo<Wrapper>(handle, &Wrapper::m_hObject);
}

}  // namespace

// Takes ownership. The null test comes before the deletion, so a failed creation keeps the old
// object. The handle must not be the one already held, since that is deleted first.
BOOL CGdiObject::Attach(HGDIOBJ object) {
    if (!object)
        return FALSE;
    DeleteObject();
    m_hObject = object;
    return TRUE;
}

HGDIOBJ CGdiObject::Detach() {
    return std::exchange(m_hObject, nullptr);
}

// The member is cleared before the system call, so a second call finds null and returns FALSE.
BOOL CGdiObject::DeleteObject() {
    const HGDIOBJ object = Detach();
    return object && ::DeleteObject(object);
}

CGdiObject* CGdiObject::FromHandle(HGDIOBJ object) {
    return ObjectPointer<CGdiObject>(object);
}
CPen* CPen::FromHandle(HPEN pen) {
    return ObjectPointer<CPen>(pen);
}
CBrush* CBrush::FromHandle(HBRUSH brush) {
    return ObjectPointer<CBrush>(brush);
}
CFont* CFont::FromHandle(HFONT font) {
    return ObjectPointer<CFont>(font);
}
CBitmap* CBitmap::FromHandle(HBITMAP bitmap) {
    return ObjectPointer<CBitmap>(bitmap);
}
CRgn* CRgn::FromHandle(HRGN region) {
    return ObjectPointer<CRgn>(region);
}

BOOL CBrush::CreatePatternBrush(CBitmap* pattern) {
    return pattern && Attach(::CreatePatternBrush(*pattern));
}

BOOL CFont::CreateFont(int height, int width, int escapement, int orientation, int weight, BYTE italic, BYTE underline,
                       BYTE strikeOut, BYTE charSet, BYTE outPrecision, BYTE clipPrecision, BYTE quality,
                       BYTE pitchAndFamily, LPCSTR face) {
    return Attach(::CreateFont(height, width, escapement, orientation, weight, italic, underline, strikeOut, charSet,
                               outPrecision, clipPrecision, quality, pitchAndFamily, face));
}

// Puts the tenths of a point into lfHeight as they are; CreatePointFontIndirect makes pixels of
// them. The other fields stay zero, and a null face becomes an empty name.
BOOL CFont::CreatePointFont(int tenths, LPCSTR face, CDC* dc) {
    LOGFONT font{};
    font.lfCharSet = DEFAULT_CHARSET;
    font.lfHeight = tenths;
    text::Copy(font.lfFaceName, face ? face : "");
    return CreatePointFontIndirect(&font, dc);
}

BOOL CFont::CreatePointFontIndirect(const LOGFONT* font, CDC* dc) {
    LOGFONT inPixels = *font;
    const int resolution = dc ? dc->GetDeviceCaps(LOGPIXELSY) : 96;
    // An inch has 720 tenths of a point, and adding 360 rounds to the nearest pixel. At 96 pixels
    // an inch, 100 tenths give (9600 + 360) / 720 = 13, stored as -13: a negative height asks for
    // the character height, not that of the cell.
    inPixels.lfHeight = -((font->lfHeight * resolution + 360) / 720);
    return CreateFontIndirect(&inPixels);
}

BOOL CBitmap::CreateCompatibleBitmap(CDC* dc, int width, int height) {
    return Attach(::CreateCompatibleBitmap(dc->m_hDC, width, height));
}

BOOL CRgn::CreateFromPath(CDC* dc) {
    return Attach(::PathToRegion(dc->m_hDC));
}

// Keeps the same rules as CGdiObject::Attach, with the calls for image lists.
BOOL CImageList::Attach(HIMAGELIST list) {
    if (!list)
        return FALSE;
    DeleteImageList();
    m_hImageList = list;
    return TRUE;
}

HIMAGELIST CImageList::Detach() {
    return std::exchange(m_hImageList, nullptr);
}

BOOL CImageList::DeleteImageList() {
    const HIMAGELIST list = Detach();
    return list && ImageList_Destroy(list);
}

BOOL CImageList::Draw(CDC* dc, int index, POINT at, UINT style) {
    return ImageList_Draw(m_hImageList, index, dc->m_hDC, at.x, at.y, style);
}

BOOL CImageList::DrawEx(CDC* dc, int index, POINT at, SIZE size, COLORREF background, COLORREF foreground, UINT style) {
    return ImageList_DrawEx(m_hImageList, index, dc->m_hDC, at.x, at.y, size.cx, size.cy, background, foreground,
                            style);
}

// Unlike PointerTo, this map is not swept: its entries last until the thread ends.
CImageList* CImageList::FromHandle(HIMAGELIST list) {
    static thread_local std::unordered_map<HIMAGELIST, std::unique_ptr<CImageList>> lists;
    if (!list)
        return nullptr;
    auto& pointer = lists[list];
    if (!pointer) {
        // Never the owner: whatever becomes of it, the list stays.
        struct Pointer : CImageList {
            // Runs before the base destructor, which then finds null and destroys no list.
            ~Pointer() override { Detach(); }
        };
        pointer = std::make_unique<Pointer>();
        pointer->m_hImageList = list;
    }
    return pointer.get();
}
