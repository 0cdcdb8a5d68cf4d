/*
 * Supplies the Win32 names for plain types, message packing and rectangle arithmetic, and the MFC
 * classes on top of them. The free functions work on RECT, and CRect hands most of its work to
 * them, so both agree on what is empty and where an edge lies. CSize, CPoint and CRect add no
 * fields to their structs and can be passed wherever those are expected. Right and bottom edges
 * lie just outside a rectangle. Nothing here keeps state between calls.
 */
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

// Plain types, handles, points and rectangles that every module passes around. Header only.

// LONG and DWORD have 32 bits on every machine; what can hold a pointer is as wide as a pointer.
using BOOL = int;
using BYTE = unsigned char;
using CHAR = char;
using UCHAR = unsigned char;
using TCHAR = char;
using SHORT = int16_t;
using USHORT = uint16_t;
using WORD = uint16_t;
using INT = int;
using UINT = unsigned int;
using LONG = int32_t;
using ULONG = uint32_t;
using DWORD = uint32_t;
using LONGLONG = int64_t;
using ULONGLONG = uint64_t;
using INT64 = int64_t;
using UINT64 = uint64_t;
using FLOAT = float;
using VOID = void;
using HRESULT = int32_t;
using ATOM = WORD;
using COLORREF = DWORD;

using INT_PTR = intptr_t;
using UINT_PTR = uintptr_t;
using LONG_PTR = intptr_t;
using ULONG_PTR = uintptr_t;
using DWORD_PTR = uintptr_t;
using SIZE_T = size_t;
using WPARAM = UINT_PTR;
using LPARAM = LONG_PTR;
using LRESULT = LONG_PTR;

using PVOID = void*;
using LPVOID = void*;
using LPCVOID = const void*;
using LPSTR = char*;
using LPTSTR = char*;
using LPCSTR = const char*;
using LPCTSTR = const char*;
using LPBYTE = BYTE*;
using LPWORD = WORD*;
using LPDWORD = DWORD*;
using LPLONG = LONG*;
using LPINT = int*;
using LPBOOL = BOOL*;

#ifndef TRUE
// Guarded, so an earlier definition stays in force.
#define TRUE 1
#endif
#ifndef FALSE
#define FALSE 0
#endif

#define CALLBACK
#define WINAPI
#define APIENTRY
#define PASCAL
#define AFX_MSG
#define afx_msg

// In Win32 this length includes the terminating null, which leaves 259 characters for the path
// itself.
inline constexpr int MAX_PATH = 260;

// Handles are numbers looked up in tables, never addresses to follow; each kind is a type of its own.
using HANDLE = void*;
using HGDIOBJ = void*;
using HGLOBAL = void*;
using HWND = struct HWND__*;
using HDC = struct HDC__*;
using HMENU = struct HMENU__*;
using HACCEL = struct HACCEL__*;
using HMODULE = struct HMODULE__*;
using HINSTANCE = HMODULE;
using HRSRC = struct HRSRC__*;
using HHOOK = struct HHOOK__*;
using HDWP = struct HDWP__*;
using HKEY = struct HKEY__*;
using HMONITOR = struct HMONITOR__*;
using HBITMAP = struct HBITMAP__*;
using HICON = struct HICON__*;
using HCURSOR = HICON;
using HFONT = struct HFONT__*;
using HBRUSH = struct HBRUSH__*;
using HPEN = struct HPEN__*;
using HRGN = struct HRGN__*;
using HPALETTE = struct HPALETTE__*;
using HIMAGELIST = struct HIMAGELIST__*;
using HTREEITEM = struct HTREEITEM__*;

// A place in a container during a walk; null before the first and after the last.
using POSITION = struct POSITION__*;

// Functions, never macros: a macro would break every std::min.
using std::max;
using std::min;

// 0x12345678 gives 0x5678 here and 0x1234 in HIWORD.
constexpr WORD LOWORD(DWORD_PTR value) {
    return static_cast<WORD>(value & 0xFFFF);
}
// The mask drops what a 64-bit value holds above its lower 32 bits.
constexpr WORD HIWORD(DWORD_PTR value) {
    return static_cast<WORD>((value >> 16) & 0xFFFF);
}
constexpr BYTE LOBYTE(DWORD_PTR value) {
    return static_cast<BYTE>(value & 0xFF);
}
// The second byte, not the topmost: 0x1234 gives 0x12, and so does 0x561234.
constexpr BYTE HIBYTE(DWORD_PTR value) {
    return static_cast<BYTE>((value >> 8) & 0xFF);
}

// MAKEWORD(0x34, 0x12) is 0x1234. Masking both parts keeps an oversized low part from spilling
// into the high one.
constexpr WORD MAKEWORD(DWORD_PTR low, DWORD_PTR high) {
    return static_cast<WORD>((low & 0xFF) | ((high & 0xFF) << 8));
}
// Put together unsigned and only then made signed, so a high part from 0x8000 on gives a negative
// number: MAKELONG(0, 0xFFFF) is -65536.
constexpr LONG MAKELONG(DWORD_PTR low, DWORD_PTR high) {
    return static_cast<LONG>(static_cast<DWORD>((low & 0xFFFF) | ((high & 0xFFFF) << 16)));
}
// Going through DWORD fills the upper half of a 64-bit result with zeros. Straight from the signed
// LONG, a high part of 0x8000 would set all the upper bits too.
constexpr WPARAM MAKEWPARAM(DWORD_PTR low, DWORD_PTR high) {
    return static_cast<DWORD>(MAKELONG(low, high));
}
// Negative coordinates survive the trip: MAKELPARAM(-5, 10) is 0x000AFFFB, from which GET_X_LPARAM
// gets -5 and GET_Y_LPARAM 10.
constexpr LPARAM MAKELPARAM(DWORD_PTR low, DWORD_PTR high) {
    return static_cast<DWORD>(MAKELONG(low, high));
}
constexpr LRESULT MAKELRESULT(DWORD_PTR low, DWORD_PTR high) {
    return static_cast<DWORD>(MAKELONG(low, high));
}

// Coordinates in messages are signed: a window can stand left of or above the origin.
constexpr int GET_X_LPARAM(LPARAM value) {
    // The cast to 16 signed bits brings the sign back: 0xFFFB becomes -5, not 65531.
    return static_cast<int16_t>(LOWORD(static_cast<DWORD_PTR>(value)));
}
constexpr int GET_Y_LPARAM(LPARAM value) {
    return static_cast<int16_t>(HIWORD(static_cast<DWORD_PTR>(value)));
}

// Red takes the lowest byte: RGB(1, 2, 3) is 0x030201. Each part is cut to 8 bits, so 256 counts
// as 0 rather than as 255.
constexpr COLORREF RGB(int red, int green, int blue) {
    return static_cast<COLORREF>((red & 0xFF) | ((green & 0xFF) << 8) | ((blue & 0xFF) << 16));
}
// The cast to BYTE drops everything above the lowest 8 bits; the getters for green and blue shift
// first and rely on the same.
constexpr BYTE GetRValue(COLORREF color) {
    return static_cast<BYTE>(color);
}
constexpr BYTE GetGValue(COLORREF color) {
    return static_cast<BYTE>(color >> 8);
}
constexpr BYTE GetBValue(COLORREF color) {
    return static_cast<BYTE>(color >> 16);
}

struct POINT {
    LONG x;
    LONG y;
};
struct SIZE {
    LONG cx;
    LONG cy;
};
// Holds the points from left to right - 1 and top to bottom - 1: {0, 0, 10, 5} is 10 wide, and its
// last column is 9.
struct RECT {
    LONG left;
    LONG top;
    LONG right;
    LONG bottom;
};
using LPPOINT = POINT*;
using LPSIZE = SIZE*;
using LPRECT = RECT*;
using LPCRECT = const RECT*;

struct MSG {
    HWND hwnd;
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
    DWORD time;
    POINT pt;
};
using LPMSG = MSG*;

// Takes the edges by value, so callers such as OffsetRect can compute them from the very rectangle
// that is being overwritten.
constexpr BOOL SetRect(RECT* rect, int left, int top, int right, int bottom) {
    *rect = {left, top, right, bottom};
    return TRUE;
}
constexpr BOOL SetRectEmpty(RECT* rect) {
    return SetRect(rect, 0, 0, 0, 0);
}
constexpr BOOL CopyRect(RECT* to, const RECT* from) {
    *to = *from;
    return TRUE;
}
// Reversed edges count as empty too, and one missing dimension is enough: {5, 5, 5, 9} is empty
// despite its height of 4.
constexpr BOOL IsRectEmpty(const RECT* rect) {
    return rect->left >= rect->right || rect->top >= rect->bottom;
}
// Compares edges, not areas: two empty rectangles in different places are not equal.
constexpr BOOL EqualRect(const RECT* a, const RECT* b) {
    return a->left == b->left && a->top == b->top && a->right == b->right && a->bottom == b->bottom;
}
constexpr BOOL PtInRect(const RECT* rect, POINT point) {  // without the right and bottom edges
    return point.x >= rect->left && point.x < rect->right && point.y >= rect->top && point.y < rect->bottom;
}
constexpr BOOL OffsetRect(RECT* rect, int x, int y) {
    return SetRect(rect, rect->left + x, rect->top + y, rect->right + x, rect->bottom + y);
}
// Every side moves, so the width grows by twice x: {10, 10, 20, 20} by 3 and 3 becomes {7, 7, 23,
// 23}. Negative amounts shrink it.
constexpr BOOL InflateRect(RECT* rect, int x, int y) {
    return SetRect(rect, rect->left - x, rect->top - y, rect->right + x, rect->bottom + y);
}
// Without a common part the result is empty and the answer FALSE.
constexpr BOOL IntersectRect(RECT* to, const RECT* a, const RECT* b) {
    // Worked out in full before `to` is written, so `to` may be a or b, as CRect's &= needs. {0,
    // 0, 10, 10} and {5, 5, 20, 20} share {5, 5, 10, 10}.
    const RECT common{max(a->left, b->left), max(a->top, b->top), min(a->right, b->right), min(a->bottom, b->bottom)};
    // Rectangles that only touch share nothing: {0, 0, 10, 10} and {10, 0, 20, 10} would give left
    // and right both 10.
    if (IsRectEmpty(a) || IsRectEmpty(b) || IsRectEmpty(&common)) {
        SetRectEmpty(to);
        return FALSE;
    }
    *to = common;
    return TRUE;
}
// The smallest rectangle around both; an empty one does not count.
constexpr BOOL UnionRect(RECT* to, const RECT* a, const RECT* b) {
    if (IsRectEmpty(a) && IsRectEmpty(b)) {
        SetRectEmpty(to);
        return FALSE;
    }
    // An empty rectangle must not pull the result towards its place: {0, 0, 0, 0} with {50, 50,
    // 60, 60} stays {50, 50, 60, 60} and does not begin at 0.
    if (IsRectEmpty(a)) {
        *to = *b;
    } else if (IsRectEmpty(b)) {
        *to = *a;
    } else {
        *to = {min(a->left, b->left), min(a->top, b->top), max(a->right, b->right), max(a->bottom, b->bottom)};
    }
    return TRUE;
}
// Takes off b only where a rectangle remains: b must cover a whole side of a.
constexpr BOOL SubtractRect(RECT* to, const RECT* a, const RECT* b) {
    // Works on a copy and writes `to` last, so `to` may be a or b.
    RECT rest = *a;
    RECT common{};
    if (IntersectRect(&common, a, b)) {
        // {0, 0, 10, 10} less {0, 0, 10, 4} has full width and the same top, which leaves {0, 4,
        // 10, 10}. A corner such as {0, 0, 5, 5}, or a band across the middle, fits no branch
        // below, and a stays whole.
        const bool fullWidth = common.left == a->left && common.right == a->right;
        const bool fullHeight = common.top == a->top && common.bottom == a->bottom;
        if (fullWidth && fullHeight) {
            rest = {0, 0, 0, 0};
        } else if (fullWidth && common.top == a->top) {
            rest.top = common.bottom;
        } else if (fullWidth && common.bottom == a->bottom) {
            rest.bottom = common.top;
        } else if (fullHeight && common.left == a->left) {
            rest.left = common.right;
        } else if (fullHeight && common.right == a->right) {
            rest.right = common.left;
        }
    }
    *to = rest;
    // FALSE when nothing is left, also when a was empty from the start.
    return !IsRectEmpty(to);
}

class CSize : public SIZE {
public:
    constexpr CSize() : SIZE{0, 0} {}
    constexpr CSize(int width, int height) : SIZE{width, height} {}
    constexpr CSize(const SIZE& size) : SIZE(size) {}
    // Explicit, so a point does not turn into a size unnoticed; CPoint guards the other direction
    // in the same way.
    constexpr explicit CSize(const POINT& point) : SIZE{point.x, point.y} {}

    constexpr void SetSize(int width, int height) { *this = CSize(width, height); }
    constexpr bool operator==(const SIZE& other) const { return cx == other.cx && cy == other.cy; }
    constexpr void operator+=(const SIZE& other) { cx += other.cx, cy += other.cy; }
    constexpr void operator-=(const SIZE& other) { cx -= other.cx, cy -= other.cy; }
    constexpr CSize operator+(const SIZE& other) const { return {cx + other.cx, cy + other.cy}; }
    constexpr CSize operator-(const SIZE& other) const { return {cx - other.cx, cy - other.cy}; }
    constexpr CSize operator-() const { return {-cx, -cy}; }
};

class CPoint : public POINT {
public:
    constexpr CPoint() : POINT{0, 0} {}
    constexpr CPoint(int left, int top) : POINT{left, top} {}
    constexpr CPoint(const POINT& point) : POINT(point) {}
    constexpr explicit CPoint(const SIZE& size) : POINT{size.cx, size.cy} {}
    // Unpacks the position in a mouse message's lParam, both halves signed: 0x000AFFFB is the
    // point (-5, 10).
    constexpr explicit CPoint(LPARAM packed) : POINT{GET_X_LPARAM(packed), GET_Y_LPARAM(packed)} {}

    constexpr void SetPoint(int left, int top) { *this = CPoint(left, top); }
    constexpr void Offset(int dx, int dy) { x += dx, y += dy; }
    constexpr void Offset(const POINT& by) { Offset(by.x, by.y); }
    constexpr void Offset(const SIZE& by) { Offset(by.cx, by.cy); }
    constexpr bool operator==(const POINT& other) const { return x == other.x && y == other.y; }
    constexpr void operator+=(const SIZE& by) { Offset(by); }
    constexpr void operator-=(const SIZE& by) { Offset(-by.cx, -by.cy); }
    constexpr void operator+=(const POINT& by) { Offset(by); }
    constexpr void operator-=(const POINT& by) { Offset(-by.x, -by.y); }
    constexpr CPoint operator+(const SIZE& by) const { return {x + by.cx, y + by.cy}; }
    constexpr CPoint operator-(const SIZE& by) const { return {x - by.cx, y - by.cy}; }
    constexpr CPoint operator+(const POINT& by) const { return {x + by.x, y + by.y}; }
    // Between two points lies a distance, so the result is a size: (7, 9) - (2, 3) is 5 by 6.
    // Taking a size off a point gives a point again.
    constexpr CSize operator-(const POINT& from) const { return {x - from.x, y - from.y}; }
    constexpr CPoint operator-() const { return {-x, -y}; }
};

class CRect : public RECT {
public:
    constexpr CRect() : RECT{0, 0, 0, 0} {}
    constexpr CRect(int l, int t, int r, int b) : RECT{l, t, r, b} {}
    constexpr CRect(const RECT& rect) : RECT(rect) {}
    // The pointer is followed at once and must not be null.
    constexpr CRect(const RECT* rect) : RECT(*rect) {}
    // The type of the second argument decides: {10, 20} with the size {30, 40} gives {10, 20, 40,
    // 60}, while with the point {30, 40} it gives {10, 20, 30, 40}.
    constexpr CRect(const POINT& topLeft, const SIZE& size)
        : RECT{topLeft.x, topLeft.y, topLeft.x + size.cx, topLeft.y + size.cy} {}
    constexpr CRect(const POINT& topLeft, const POINT& bottomRight)
        : RECT{topLeft.x, topLeft.y, bottomRight.x, bottomRight.y} {}

    // So that both a CRect and its address serve as LPRECT.
    constexpr operator RECT*() { return this; }
    constexpr operator const RECT*() const { return this; }

    // Negative while the edges are reversed; NormalizeRect puts them in order.
    constexpr int Width() const { return right - left; }
    constexpr int Height() const { return bottom - top; }
    constexpr CSize Size() const { return {Width(), Height()}; }
    // The corners are parts of the rectangle: they can be changed in place.
    CPoint& TopLeft() { return *reinterpret_cast<CPoint*>(&left); }
    // Counts on right and bottom lying next to each other in RECT as x and y do in POINT, so the
    // order of those fields must stay.
    CPoint& BottomRight() { return *reinterpret_cast<CPoint*>(&right); }
    constexpr CPoint TopLeft() const { return {left, top}; }
    constexpr CPoint BottomRight() const { return {right, bottom}; }
    // Division rounds towards zero: between 0 and 5 the middle is 2, between -5 and 0 it is -2.
    constexpr CPoint CenterPoint() const { return {(left + right) / 2, (top + bottom) / 2}; }

    // The leading :: reaches the free function; the bare name would find this member again. The
    // same holds for the calls below.
    constexpr bool IsRectEmpty() const { return ::IsRectEmpty(this); }
    // Stricter than empty: {5, 5, 5, 5} is empty but not null.
    constexpr bool IsRectNull() const { return left == 0 && top == 0 && right == 0 && bottom == 0; }
    constexpr bool PtInRect(const POINT& point) const { return ::PtInRect(this, point); }
    constexpr bool EqualRect(const RECT* other) const { return ::EqualRect(this, other); }

    constexpr void SetRect(int l, int t, int r, int b) { ::SetRect(this, l, t, r, b); }
    constexpr void SetRect(const POINT& topLeft, const POINT& bottomRight) { *this = CRect(topLeft, bottomRight); }
    constexpr void SetRectEmpty() { ::SetRectEmpty(this); }
    constexpr void CopyRect(const RECT* from) { ::CopyRect(this, from); }

    constexpr void InflateRect(int x, int y) { ::InflateRect(this, x, y); }
    constexpr void InflateRect(const SIZE& by) { InflateRect(by.cx, by.cy); }
    // The fields of `by` are four separate amounts here, not a place.
    constexpr void InflateRect(const RECT* by) { InflateRect(by->left, by->top, by->right, by->bottom); }
    // Positive amounts push each side outwards: {10, 10, 20, 20} with 1, 2, 3, 4 becomes {9, 8,
    // 23, 24}.
    constexpr void InflateRect(int l, int t, int r, int b) { SetRect(left - l, top - t, right + r, bottom + b); }
    // Taking off more than half the size crosses the edges: {0, 0, 10, 10} by 6 becomes {6, 6, 4,
    // 4}, which counts as empty.
    constexpr void DeflateRect(int x, int y) { InflateRect(-x, -y); }
    constexpr void DeflateRect(const SIZE& by) { DeflateRect(by.cx, by.cy); }
    constexpr void DeflateRect(const RECT* by) { DeflateRect(by->left, by->top, by->right, by->bottom); }
    constexpr void DeflateRect(int l, int t, int r, int b) { InflateRect(-l, -t, -r, -b); }

    constexpr void OffsetRect(int x, int y) { ::OffsetRect(this, x, y); }
    constexpr void OffsetRect(const POINT& by) { OffsetRect(by.x, by.y); }
    constexpr void OffsetRect(const SIZE& by) { OffsetRect(by.cx, by.cy); }
    // Shifts both edges by the same distance, so the width stays: {10, 0, 30, 5} moved to 0
    // becomes {0, 0, 20, 5}.
    constexpr void MoveToX(int x) { OffsetRect(x - left, 0); }
    constexpr void MoveToY(int y) { OffsetRect(0, y - top); }
    constexpr void MoveToXY(int x, int y) { OffsetRect(x - left, y - top); }
    constexpr void MoveToXY(const POINT& to) { MoveToXY(to.x, to.y); }
    // Makes a rectangle that was dragged out backwards usable: {30, 5, 10, 20} becomes {10, 5, 30,
    // 20}.
    constexpr void NormalizeRect() {
        if (left > right)
            std::swap(left, right);
        if (top > bottom)
            std::swap(top, bottom);
    }

    constexpr bool IntersectRect(const RECT* a, const RECT* b) { return ::IntersectRect(this, a, b); }
    constexpr bool UnionRect(const RECT* a, const RECT* b) { return ::UnionRect(this, a, b); }
    constexpr bool SubtractRect(const RECT* a, const RECT* b) { return ::SubtractRect(this, a, b); }

    constexpr bool operator==(const RECT& other) const { return ::EqualRect(this, &other); }
    constexpr void operator+=(const POINT& by) { OffsetRect(by); }
    constexpr void operator+=(const SIZE& by) { OffsetRect(by); }
    // With a rectangle's address on the right, += and -= change the size; with a point or a size
    // they move the rectangle.
    constexpr void operator+=(const RECT* by) { InflateRect(by); }
    constexpr void operator-=(const POINT& by) { OffsetRect(-by.x, -by.y); }
    constexpr void operator-=(const SIZE& by) { OffsetRect(-by.cx, -by.cy); }
    constexpr void operator-=(const RECT* by) { DeflateRect(by); }
    // This rectangle is source and target at once, which works because the free function writes
    // its result last.
    constexpr void operator&=(const RECT& other) { IntersectRect(this, &other); }
    constexpr void operator|=(const RECT& other) { UnionRect(this, &other); }
    constexpr CRect operator+(const POINT& by) const { return {left + by.x, top + by.y, right + by.x, bottom + by.y}; }
    constexpr CRect operator-(const POINT& by) const { return {left - by.x, top - by.y, right - by.x, bottom - by.y}; }
    // Moves by the size and does not enlarge.
    constexpr CRect operator+(const SIZE& by) const { return *this + POINT{by.cx, by.cy}; }
    constexpr CRect operator-(const SIZE& by) const { return *this - POINT{by.cx, by.cy}; }
    // Gives {0, 0, 0, 0} when the two have nothing in common.
    constexpr CRect operator&(const RECT& other) const {
        CRect common;
        common.IntersectRect(this, &other);
        return common;
    }
    constexpr CRect operator|(const RECT& other) const {
        CRect both;
        both.UnionRect(this, &other);
        return both;
    }
};
