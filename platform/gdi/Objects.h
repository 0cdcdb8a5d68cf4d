#pragma once

#include <atomic>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "platform/gdi/Gdi.h"
#include "platform/gdi/Pixels.h"
#include "platform/gdi/Region.h"

// Inside the drawing layer: what stands behind the handles.
namespace gdi {

enum class Kind : uint8_t { None, Context, Pen, Brush, Font, Bitmap, Region, Icon, ImageList, Count };

// Counted by those who use it: a pen that is deleted while a context has it selected lives on until then.
class Object {
public:
    explicit Object(Kind kind) : m_kind(kind) {}
    Object(const Object&) = delete;
    virtual ~Object() = default;

    Kind GetKind() const { return m_kind; }
    HGDIOBJ Handle() const { return m_handle; }
    bool IsStock() const { return m_stock; }
    void AddRef() { m_users.fetch_add(1, std::memory_order_relaxed); }
    void Release() {
        if (m_users.fetch_sub(1, std::memory_order_acq_rel) == 1)
            delete this;
    }

private:
    friend HGDIOBJ Enter(Object* object, bool stock);
    const Kind m_kind;
    bool m_stock = false;
    std::atomic<int> m_users{1};
    HGDIOBJ m_handle = nullptr;
};

template <class T>
class Ref {
public:
    Ref() = default;
    Ref(T* object) : m_object(object) {
        if (m_object)
            m_object->AddRef();
    }
    Ref(const Ref& other) : Ref(other.m_object) {}
    Ref(Ref&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
    ~Ref() {
        if (m_object)
            m_object->Release();
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(m_object, other.m_object);
        return *this;
    }
    T* get() const { return m_object; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }
    explicit operator bool() const { return m_object; }

private:
    T* m_object = nullptr;
};

// Gives the object its handle; the table owns it. Stock objects are not counted and never go.
HGDIOBJ Enter(Object* object, bool stock = false);
// Null for a dead handle or one of another kind.
Object* Find(HGDIOBJ handle);
Object* Find(HGDIOBJ handle, Kind kind);
// Takes the handle from the table. False for a dead handle; nothing happens to stock objects.
bool Remove(HGDIOBJ handle, Kind kind);

class PenObject : public Object {
public:
    PenObject(int style, int width, COLORREF color) : Object(Kind::Pen), style(style), width(width), color(color) {}

    const int style;  // PS_SOLID to PS_NULL, PS_INSIDEFRAME
    const int width;  // at least 1
    const COLORREF color;
    bool extended = false;
    bool followsContext = false;  // the stock pen whose colour the context gives
};

class BitmapObject;

class BrushObject : public Object {
public:
    BrushObject(UINT style, COLORREF color) : Object(Kind::Brush), style(style), color(color) {}

    const UINT style;
    COLORREF color;
    int hatch = 0;
    PixelsPtr pattern;
    bool monochrome = false;  // the pattern takes the context's colours
    bool followsContext = false;
};

// The memory of a bitmap that a program reads and writes itself in another layout than ours.
struct ForeignBits {
    BYTE* top = nullptr;  // first row as seen
    ptrdiff_t pitch = 0;  // negative: bottom row first
    int depth = 0;
    std::vector<RGBQUAD> colors;
};

class BitmapObject : public Object {
public:
    BitmapObject(PixelsPtr pixels, int depth) : Object(Kind::Bitmap), pixels(std::move(pixels)), depth(depth) {}

    // Before reading or changing `part`, and after changing it. Nothing to do for 32 bits.
    void Load(const RECT& part);
    void Store(const RECT& part);

    const PixelsPtr pixels;
    const int depth;  // 1: only black and white
    std::unique_ptr<ForeignBits> foreign;
    std::shared_ptr<BYTE> bits;  // of CreateDIBSection
    BITMAPINFOHEADER header{};   // of CreateDIBSection, else empty
    std::atomic<void*> selectedIn{nullptr};
};

class RegionObject : public Object {
public:
    explicit RegionObject(Region value) : Object(Kind::Region), value(std::move(value)) {}
    Region value;
};

class IconObject : public Object {
public:
    IconObject() : Object(Kind::Icon) {}

    PixelsPtr pixels;  // null: a cursor of the system, by number
    POINT hotSpot{0, 0};
    bool isCursor = false;
    int systemId = 0;
};

class ImageListObject : public Object {
public:
    ImageListObject(int width, int height, UINT flags)
        : Object(Kind::ImageList), width(width), height(height), flags(flags) {}
    ~ImageListObject() override;

    int width, height;
    const UINT flags;
    std::vector<PixelsPtr> images;
    COLORREF background = CLR_NONE;
    int overlays[16] = {};
    HBITMAP strip = nullptr;  // what GetImageInfo gave out; made anew when the pictures changed
    bool stripIsFresh = false;
};

// Reads and writes rows of 1, 4, 8, 16, 24 and 32 bits. Colours of the table for up to 8 bits.
void UnpackRow(const BYTE* from, uint32_t* to, int first, int count, int depth, const RGBQUAD* colors,
               size_t colorCount);
void PackRow(const uint32_t* from, BYTE* to, int first, int count, int depth, const RGBQUAD* colors, size_t colorCount);

inline const BitmapObject* FindBitmap(HBITMAP handle) {
    return static_cast<BitmapObject*>(Find(handle, Kind::Bitmap));
}

}  // namespace gdi
