/*
 * Wraps GDI device contexts in objects and settles who gives each handle back. A CDC deletes the
 * context it still holds when it is destroyed. The classes whose context belongs to a window, a
 * caller or another CDC therefore empty their handles in their own destructors, which run before
 * that of the base. Drawing goes to m_hDC, while GetTextExtent and the origins are asked of
 * m_hAttribDC, so the two may be different contexts.
 */
#include "platform/mfc/Dc.h"

#include <memory>
#include <unordered_map>
#include <utility>

#include "platform/mfc/Wnd.h"

namespace {

// A context of somebody else: never ended with the object.
class CBorrowedDC : public CDC {
public:
    explicit CBorrowedDC(HDC dc) {
        m_hDC = m_hAttribDC = dc;
        m_bPrinting = ::GetDeviceCaps(dc, TECHNOLOGY) == DT_RASPRINTER;
    }
    // Runs before ~CDC, which then finds no handle and deletes nothing.
    ~CBorrowedDC() override { m_hDC = m_hAttribDC = nullptr; }
};

HWND HandleOf(const CWnd* window) {
    return window ? window->GetSafeHwnd() : nullptr;
}

// Unpacks the width from the low word and the height from the high word, both as signed 16-bit
// numbers: 0x00100040 is 64 wide and 16 high.
CSize SizeFrom(DWORD packed) {
    return {GET_X_LPARAM(packed), GET_Y_LPARAM(packed)};
}

}  // namespace

// Only the output context is deleted. A separate attribute context stays with whoever set it.
CDC::~CDC() {
    if (m_hDC)
        ::DeleteDC(Detach());
}

// Keeps one wrapper per handle and thread, so repeated calls with a living handle give the same
// pointer. The wrappers are held by unique_ptr and do not move when the map grows.
CDC* CDC::FromHandle(HDC dc) {
    struct Pointers {
        std::unordered_map<HDC, std::unique_ptr<CBorrowedDC>> all;
        size_t cleanAt = 64;
    };
    static thread_local Pointers pointers;
    if (!dc)
        return nullptr;
    // Wrappers of dead handles are swept out only when the map has reached its mark, which then
    // moves up with the number left. If 10 of 64 survive, the next sweep comes at 84, so the cost
    // stays small per call.
    if (pointers.all.size() >= pointers.cleanAt) {
        std::erase_if(pointers.all, [](const auto& entry) { return !::GetObjectType(entry.first); });
        pointers.cleanAt = 2 * pointers.all.size() + 64;
    }
    std::unique_ptr<CBorrowedDC>& pointer = pointers.all[dc];
    if (!pointer)
        pointer = std::make_unique<CBorrowedDC>(dc);
    return pointer.get();
}

BOOL CDC::Attach(HDC dc) {
    if (!dc)
        return FALSE;
    // A context held before is overwritten, not deleted; detach or delete it first.
    m_hDC = m_hAttribDC = dc;
    m_bPrinting = ::GetDeviceCaps(dc, TECHNOLOGY) == DT_RASPRINTER;
    return TRUE;
}

// Hands the context to the caller, who must now end it. Both handles are null afterwards, so the
// destructor has nothing to do.
HDC CDC::Detach() {
    m_hAttribDC = nullptr;
    return std::exchange(m_hDC, nullptr);
}

BOOL CDC::DeleteDC() {
    // Detaches first, so the destructor cannot delete the same handle again. A second call finds
    // null and answers FALSE.
    return m_hDC && ::DeleteDC(Detach());
}

CWnd* CDC::GetWindow() const {
    return CWnd::FromHandle(::WindowFromDC(m_hDC));
}

CGdiObject* CDC::SelectStockObject(int index) {
    return CGdiObject::FromHandle(::SelectObject(m_hDC, GetStockObject(index)));
}

// Answers the object that was selected before, which callers select back before they delete their
// own. A null pen selects nothing and gives null; the brush, font and bitmap versions do the same.
CPen* CDC::SelectObject(CPen* pen) {
    return pen ? CPen::FromHandle(static_cast<HPEN>(::SelectObject(m_hDC, pen->m_hObject))) : nullptr;
}
CBrush* CDC::SelectObject(CBrush* brush) {
    return brush ? CBrush::FromHandle(static_cast<HBRUSH>(::SelectObject(m_hDC, brush->m_hObject))) : nullptr;
}
CFont* CDC::SelectObject(CFont* font) {
    return font ? CFont::FromHandle(static_cast<HFONT>(::SelectObject(m_hDC, font->m_hObject))) : nullptr;
}
CBitmap* CDC::SelectObject(CBitmap* bitmap) {
    return bitmap ? CBitmap::FromHandle(static_cast<HBITMAP>(::SelectObject(m_hDC, bitmap->m_hObject))) : nullptr;
}
// A region becomes the clipping region. The result is the kind of region, not the former one, so
// there is nothing to select back.
int CDC::SelectObject(CRgn* region) {
    return SelectClipRgn(region);
}
CGdiObject* CDC::SelectObject(CGdiObject* object) {
    return object ? CGdiObject::FromHandle(::SelectObject(m_hDC, object->m_hObject)) : nullptr;
}

namespace {

using MovesOrigin = BOOL (*)(HDC, int, int, POINT*);
// Shared by the GDI calls that set or shift a point and report the old one. If the call fails, the
// answer stays (0, 0).
CPoint Moved(MovesOrigin move, HDC dc, int x, int y) {
    POINT old{0, 0};
    move(dc, x, y, &old);
    return old;
}
using TellsPoint = BOOL (*)(HDC, POINT*);
CPoint Told(TellsPoint tell, HDC dc) {
    POINT point{0, 0};
    tell(dc, &point);
    return point;
}

}  // namespace

CPoint CDC::SetViewportOrg(int x, int y) {
    return Moved(::SetViewportOrgEx, m_hDC, x, y);
}
CPoint CDC::OffsetViewportOrg(int x, int y) {
    return Moved(::OffsetViewportOrgEx, m_hDC, x, y);
}
CPoint CDC::GetViewportOrg() const {
    return Told(::GetViewportOrgEx, m_hAttribDC);
}
CPoint CDC::SetWindowOrg(int x, int y) {
    return Moved(::SetWindowOrgEx, m_hDC, x, y);
}
CPoint CDC::OffsetWindowOrg(int x, int y) {
    return Moved(::OffsetWindowOrgEx, m_hDC, x, y);
}
CPoint CDC::GetWindowOrg() const {
    return Told(::GetWindowOrgEx, m_hAttribDC);
}
CSize CDC::SetWindowExt(int width, int height) {
    CSize before;
    ::SetWindowExtEx(m_hDC, width, height, &before);
    return before;
}

CSize CDC::GetWindowExt() const {
    CSize size;
    ::GetWindowExtEx(m_hDC, &size);
    return size;
}

CSize CDC::SetViewportExt(int width, int height) {
    CSize before;
    ::SetViewportExtEx(m_hDC, width, height, &before);
    return before;
}

CSize CDC::GetViewportExt() const {
    CSize size;
    ::GetViewportExtEx(m_hDC, &size);
    return size;
}

CPoint CDC::SetBrushOrg(int x, int y) {
    return Moved(::SetBrushOrgEx, m_hDC, x, y);
}
CPoint CDC::MoveTo(int x, int y) {
    return Moved(::MoveToEx, m_hDC, x, y);
}
CPoint CDC::GetCurrentPosition() const {
    return Told(::GetCurrentPositionEx, m_hAttribDC);
}

// Opaque text output of no characters fills the rectangle with the background colour, so no brush
// has to be made or selected.
void CDC::FillSolidRect(const RECT* rect, COLORREF color) {
    ::SetBkColor(m_hDC, color);
    ::ExtTextOut(m_hDC, 0, 0, ETO_OPAQUE, rect, nullptr, 0, nullptr);
}

void CDC::FillSolidRect(int x, int y, int width, int height, COLORREF color) {
    FillSolidRect(CRect(x, y, x + width, y + height), color);
}

void CDC::Draw3dRect(const RECT* rect, COLORREF topLeft, COLORREF bottomRight) {
    Draw3dRect(rect->left, rect->top, rect->right - rect->left, rect->bottom - rect->top, topLeft, bottomRight);
}

// The second colour wins the two shared corners. For 10 by 10 at (0, 0), the top and left lines
// cover 0 to 8, then the right column and the bottom row cover 0 to 9 at position 9.
void CDC::Draw3dRect(int x, int y, int width, int height, COLORREF topLeft, COLORREF bottomRight) {
    FillSolidRect(x, y, width - 1, 1, topLeft);
    FillSolidRect(x, y, 1, height - 1, topLeft);
    FillSolidRect(x + width - 1, y, 1, height, bottomRight);
    FillSolidRect(x, y + height - 1, width, 1, bottomRight);
}

// Inverts a frame, so drawing the same one again removes it. Pass null for last at the start of a
// drag and null for rect at its end.
void CDC::DrawDragRect(const RECT* rect, SIZE size, const RECT* last, SIZE lastSize) {
    // The side bars leave out the heights of the top and bottom bars. A corner inverted twice
    // would be back to its old colour and show as a gap.
    const auto frame = [this](const RECT& outer, SIZE thickness) {
        const int width = outer.right - outer.left, height = outer.bottom - outer.top;
        ::PatBlt(m_hDC, outer.left, outer.top, width, thickness.cy, PATINVERT);
        ::PatBlt(m_hDC, outer.left, outer.bottom - thickness.cy, width, thickness.cy, PATINVERT);
        ::PatBlt(m_hDC, outer.left, outer.top + thickness.cy, thickness.cx, height - 2 * thickness.cy, PATINVERT);
        ::PatBlt(m_hDC, outer.right - thickness.cx, outer.top + thickness.cy, thickness.cx, height - 2 * thickness.cy,
                 PATINVERT);
    };
    const HGDIOBJ old = ::SelectObject(m_hDC, GetStockObject(GRAY_BRUSH));
    // The old frame must be given with exactly the rectangle and thickness it was drawn with, or
    // traces of it remain.
    if (last)
        frame(*last, lastSize);
    if (rect)
        frame(*rect, size);
    ::SelectObject(m_hDC, old);
}

BOOL CDC::DrawState(POINT at, SIZE size, HICON icon, UINT flags, HBRUSH brush) {
    return ::DrawState(m_hDC, brush, nullptr, reinterpret_cast<LPARAM>(icon), 0, at.x, at.y, size.cx, size.cy,
                       flags | DST_ICON);
}

BOOL CDC::DrawState(POINT at, SIZE size, HBITMAP bitmap, UINT flags, HBRUSH brush) {
    return ::DrawState(m_hDC, brush, nullptr, reinterpret_cast<LPARAM>(bitmap), 0, at.x, at.y, size.cx, size.cy,
                       flags | DST_BITMAP);
}

BOOL CDC::DrawState(POINT at, SIZE size, LPCSTR text, UINT flags, BOOL prefix, int length, HBRUSH brush) {
    return ::DrawState(m_hDC, brush, nullptr, reinterpret_cast<LPARAM>(text), length, at.x, at.y, size.cx, size.cy,
                       flags | (prefix ? DST_PREFIXTEXT : DST_TEXT));
}

CSize CDC::TabbedTextOut(int x, int y, LPCSTR text, int length, int tabCount, const int* tabs, int tabOrigin) {
    return SizeFrom(::TabbedTextOut(m_hDC, x, y, text, length, tabCount, tabs, tabOrigin));
}

int CDC::Escape(int, int, LPCSTR, void*) {
    return 0;
}  // no printer here knows any

CSize CDC::GetTextExtent(LPCSTR text, int length) const {
    SIZE size{0, 0};
    ::GetTextExtentPoint32(m_hAttribDC, text, length, &size);
    return size;
}

CSize CDC::GetOutputTextExtent(LPCSTR text, int length) const {
    SIZE size{0, 0};
    ::GetTextExtentPoint32(m_hDC, text, length, &size);
    return size;
}

CSize CDC::GetTabbedTextExtent(LPCSTR text, int length, int tabCount, const int* tabs) const {
    return SizeFrom(::GetTabbedTextExtent(m_hAttribDC, text, length, tabCount, tabs));
}

int CDC::GetTextFace(CString& face) const {
    // Starts empty, so a failed call gives an empty name.
    char name[LF_FACESIZE] = "";
    const int length = ::GetTextFace(m_hAttribDC, LF_FACESIZE, name);
    face = name;
    return length;
}

int CDC::StartDoc(LPCSTR name) {
    // Without an output name the document goes to the device itself and not into a file.
    const DOCINFO document{sizeof(DOCINFO), name, nullptr, nullptr, 0};
    return ::StartDoc(m_hDC, &document);
}

CClientDC::CClientDC(CWnd* window) : m_hWnd(HandleOf(window)) {
    Attach(::GetDC(m_hWnd));
}
CClientDC::~CClientDC() {
    ::ReleaseDC(m_hWnd, Detach());
}

CWindowDC::CWindowDC(CWnd* window) : m_hWnd(HandleOf(window)) {
    Attach(::GetWindowDC(m_hWnd));
}
CWindowDC::~CWindowDC() {
    ::ReleaseDC(m_hWnd, Detach());
}

CPaintDC::CPaintDC(CWnd* window) : m_hWnd(HandleOf(window)) {
    Attach(::BeginPaint(m_hWnd, &m_ps));
}
CPaintDC::~CPaintDC() {
    // EndPaint releases the context through m_ps, so the handle is only dropped here.
    Detach();
    ::EndPaint(m_hWnd, &m_ps);
}

// Shares both handles of the target, so what is drawn here appears there directly. The state is
// saved before anything is changed.
CMemDC::CMemDC(CDC* target) {
    m_bPrinting = target->m_bPrinting;
    m_hDC = target->m_hDC;
    m_hAttribDC = target->m_hAttribDC;
    m_saved = SaveDC();
    // On a printer the background is left alone; a fill would put ink on the paper.
    if (m_bPrinting)
        return;
    CRect clip;
    GetClipBox(clip);
    FillSolidRect(clip, GetBkColor());
}

CMemDC::~CMemDC() {
    // Needs m_hDC, so the handles are cleared after it. Left set, they would make ~CDC delete the
    // target's context.
    RestoreDC(m_saved);
    m_hDC = m_hAttribDC = nullptr;
}
