#pragma once

#include <functional>
#include <optional>

#include "platform/gdi/Fonts.h"
#include "platform/gdi/Objects.h"

namespace gdi {

class PageMarks;
class PrintJob;

// What SaveDC keeps and RestoreDC brings back.
struct ContextState {
    Ref<PenObject> pen;
    Ref<BrushObject> brush;
    Ref<FontObject> font;
    COLORREF textColor = RGB(0, 0, 0);
    COLORREF backColor = RGB(255, 255, 255);
    COLORREF penColor = RGB(0, 0, 0);          // of the stock pen DC_PEN
    COLORREF brushColor = RGB(255, 255, 255);  // of the stock brush DC_BRUSH
    int backMode = OPAQUE;
    int rop = R2_COPYPEN;
    int stretchMode = BLACKONWHITE;
    int polyFillMode = ALTERNATE;
    int arcDirection = AD_COUNTERCLOCKWISE;
    UINT textAlign = 0;
    int textExtra = 0;
    int mapMode = MM_TEXT;
    int graphicsMode = GM_COMPATIBLE;
    DWORD layout = 0;
    POINT viewportOrigin{0, 0};
    POINT windowOrigin{0, 0};
    SIZE viewportExtent{1, 1};
    SIZE windowExtent{1, 1};
    POINT brushOrigin{0, 0};
    POINT position{0, 0};
    std::optional<Region> clip;  // in coordinates of the picture
};

struct PathFigure {
    std::vector<POINT> points;  // in coordinates of the picture
    bool closed = false;
};

// The selected pen in pixels of the picture.
struct PenShape {
    int style;
    int width;
};

class Context : public Object {
public:
    Context();
    ~Context() override;

    PixelsPtr pixels;  // null: nothing to draw on, only measures
    POINT origin{0, 0};
    bool opaque = false;  // a window: what is copied there has no transparency
    HWND window = nullptr;
    bool isMemory = false;
    Ref<BitmapObject> bitmap;
    std::function<void(HDC, const RECT&)> released;
    RECT touched{0, 0, 0, 0};
    std::unique_ptr<PrintJob> print;
    std::unique_ptr<PageMarks> page;  // of a printer

    ContextState state;
    std::vector<ContextState> saved;

    bool inPath = false;
    std::vector<PathFigure> path;
    int dash = 0;  // where in the pen's pattern the next line begins

    // MM_ANISOTROPIC: a unit of the program is not a pixel.
    bool IsStretched() const {
        return state.windowExtent.cx != state.viewportExtent.cx || state.windowExtent.cy != state.viewportExtent.cy;
    }
    double ScaleX() const { return static_cast<double>(state.viewportExtent.cx) / state.windowExtent.cx; }
    double ScaleY() const { return static_cast<double>(state.viewportExtent.cy) / state.windowExtent.cy; }
    // From a length of the program to one of the picture.
    int Across(int length) const { return IsStretched() ? Rounded(length * ScaleX()) : length; }
    int Down(int length) const { return IsStretched() ? Rounded(length * ScaleY()) : length; }
    PenShape Pen() const { return {state.pen->style, max(1, Across(state.pen->width))}; }

    // From a point of the program to one of the picture.
    int X(int x) const { return Across(x - state.windowOrigin.x) + state.viewportOrigin.x + origin.x; }
    int Y(int y) const { return Down(y - state.windowOrigin.y) + state.viewportOrigin.y + origin.y; }
    POINT At(int x, int y) const { return {X(x), Y(y)}; }
    RECT At(const RECT& rect) const { return {X(rect.left), Y(rect.top), X(rect.right), Y(rect.bottom)}; }
    Region RegionAt(const Region& region) const;
    POINT Back(POINT inPicture) const;

    void SetVisible(Region visible);
    const Region& Visible() const { return m_visible; }
    void SetClip(std::optional<Region> clip);
    // What may be painted, in coordinates of the picture.
    const Region& Clip() const { return m_clip; }
    void ClipChanged();

    // Before pixels are read: a printer draws them only when they are needed.
    void UpdatePicture() const;
    // Before pixels are changed.
    void Touch(const RECT& part) {
        if (page)
            TouchPage(part);
        if (part.left < touched.left || part.top < touched.top || part.right > touched.right ||
            part.bottom > touched.bottom)
            UnionRect(&touched, &touched, &part);
    }
    HDC AsHandle() const { return static_cast<HDC>(Handle()); }

private:
    static int Rounded(double length);
    void TouchPage(const RECT& part);

    Region m_visible;
    Region m_clip;
};

inline Context* FindContext(HDC dc) {
    return static_cast<Context*>(Find(dc, Kind::Context));
}

// One drawing call on a context that has a picture. Bitmaps in a layout of their own are read before and written after.
class Drawing {
public:
    // `part` is all that the call reads or changes, in coordinates of the picture.
    Drawing(Context* context, const RECT& part);
    explicit Drawing(Context* context);
    ~Drawing();
    Drawing(const Drawing&) = delete;
    explicit operator bool() const { return m_active; }

private:
    Context* const m_context;
    BitmapObject* m_synced = nullptr;
    RECT m_part{0, 0, 0, 0};
    bool m_active = false;
};

}  // namespace gdi
