/*
 * Gives the plain SIZE, POINT and RECT structures constructors, operators and edge arithmetic. The
 * classes add no data members, so a CRect can go wherever a RECT is wanted, and a plain RECT
 * converts back. The deflating methods end in InflateRect and the MoveTo methods in OffsetRect, so
 * those two hold the edge arithmetic. Edges may cross after a change: only NormalizeRect puts them
 * in order, and sums are not checked for overflow.
 */
#pragma once

#include <algorithm>

#include "platform/Types.h"

// Sizes, points and rectangles with the arithmetic of windows. A rectangle ends before its right and bottom edge.

class CSize : public SIZE {
public:
    CSize() : SIZE{0, 0} {}
    CSize(int width, int height) : SIZE{width, height} {}
    CSize(SIZE size) : SIZE(size) {}

    // As a friend with by-value parameters it also takes a plain SIZE on one side, as long as the
    // other is a CSize.
    friend bool operator==(CSize a, CSize b) { return a.cx == b.cx && a.cy == b.cy; }
    void operator+=(SIZE size) { cx += size.cx, cy += size.cy; }
    void operator-=(SIZE size) { cx -= size.cx, cy -= size.cy; }
    CSize operator+(SIZE size) const { return {cx + size.cx, cy + size.cy}; }
    CSize operator-(SIZE size) const { return {cx - size.cx, cy - size.cy}; }
    CSize operator-() const { return {-cx, -cy}; }
    void SetSize(int width, int height) { cx = width, cy = height; }
};

class CPoint : public POINT {
public:
    CPoint() : POINT{0, 0} {}
    CPoint(int left, int top) : POINT{left, top} {}
    CPoint(POINT point) : POINT(point) {}
    // The two signed halves of a mouse message's lParam.
    explicit CPoint(LPARAM packed)
        : POINT{static_cast<short>(packed & 0xFFFF), static_cast<short>((packed >> 16) & 0xFFFF)} {}

    friend bool operator==(CPoint a, CPoint b) { return a.x == b.x && a.y == b.y; }
    void operator+=(SIZE size) { x += size.cx, y += size.cy; }
    void operator-=(SIZE size) { x -= size.cx, y -= size.cy; }
    void operator+=(POINT point) { x += point.x, y += point.y; }
    void operator-=(POINT point) { x -= point.x, y -= point.y; }
    CPoint operator+(SIZE size) const { return {x + size.cx, y + size.cy}; }
    CPoint operator-(SIZE size) const { return {x - size.cx, y - size.cy}; }
    CPoint operator+(POINT point) const { return {x + point.x, y + point.y}; }
    // The type of the operand decides the result: a point minus a point is the distance between
    // them, a CSize, while a point minus a size is still a point.
    CSize operator-(POINT point) const { return {x - point.x, y - point.y}; }
    CPoint operator-() const { return {-x, -y}; }
    void Offset(int dx, int dy) { x += dx, y += dy; }
    void Offset(POINT point) { *this += point; }
    void SetPoint(int left, int top) { x = left, y = top; }
};

class CRect : public RECT {
public:
    CRect() : RECT{0, 0, 0, 0} {}
    CRect(int left, int top, int right, int bottom) : RECT{left, top, right, bottom} {}
    CRect(const RECT& rect) : RECT(rect) {}
    CRect(const RECT* rect) : RECT(*rect) {}
    // The second argument's type decides its meaning. With corner 10, 10 a SIZE of 5, 5 gives
    // right and bottom 15, whereas a POINT of 5, 5 in the next constructor becomes the far corner
    // itself and leaves the edges crossed.
    CRect(POINT corner, SIZE size) : RECT{corner.x, corner.y, corner.x + size.cx, corner.y + size.cy} {}
    CRect(POINT topLeft, POINT bottomRight) : RECT{topLeft.x, topLeft.y, bottomRight.x, bottomRight.y} {}

    operator RECT*() { return this; }
    operator const RECT*() const { return this; }

    // Negative while left lies beyond right, so callers that need a length normalize first.
    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    CSize Size() const { return {Width(), Height()}; }
    CPoint TopLeft() const { return {left, top}; }
    CPoint BottomRight() const { return {right, bottom}; }
    // The division rounds toward zero, not down: edges -3 and 0 give -1, edges 0 and 3 give 1.
    CPoint CenterPoint() const { return {(left + right) / 2, (top + bottom) / 2}; }

    // Crossed edges count as empty too. A rectangle 5, 5, 5, 5 is empty but not null, since null
    // asks for four zeros.
    BOOL IsRectEmpty() const { return right <= left || bottom <= top; }
    BOOL IsRectNull() const { return !left && !top && !right && !bottom; }
    // With edges 0 and 10 a coordinate of 9 is inside and 10 is not, so adjoining rectangles never
    // share a point. Crossed edges contain nothing.
    BOOL PtInRect(POINT point) const {
        return point.x >= left && point.x < right && point.y >= top && point.y < bottom;
    }
    BOOL EqualRect(const RECT* other) const { return *this == CRect(*other); }

    void SetRect(int l, int t, int r, int b) { left = l, top = t, right = r, bottom = b; }
    void SetRectEmpty() { SetRect(0, 0, 0, 0); }
    void CopyRect(const RECT* source) { *this = CRect(*source); }
    void NormalizeRect() {
        if (left > right)
            std::swap(left, right);
        if (top > bottom)
            std::swap(top, bottom);
    }

    // Both opposite edges move, so the width grows by twice dx: 10 to 20 inflated by 2 becomes 8
    // to 22.
    void InflateRect(int dx, int dy) { left -= dx, top -= dy, right += dx, bottom += dy; }
    void InflateRect(int l, int t, int r, int b) { left -= l, top -= t, right += r, bottom += b; }
    void InflateRect(SIZE size) { InflateRect(size.cx, size.cy); }
    void InflateRect(const RECT* by) { InflateRect(by->left, by->top, by->right, by->bottom); }
    // Nothing stops at zero: a width of 4 deflated by 3 ends as -2, which IsRectEmpty reports as
    // empty.
    void DeflateRect(int dx, int dy) { InflateRect(-dx, -dy); }
    void DeflateRect(int l, int t, int r, int b) { InflateRect(-l, -t, -r, -b); }
    void DeflateRect(SIZE size) { InflateRect(-size.cx, -size.cy); }
    void DeflateRect(const RECT* by) { DeflateRect(by->left, by->top, by->right, by->bottom); }
    void OffsetRect(int dx, int dy) { left += dx, top += dy, right += dx, bottom += dy; }
    void OffsetRect(POINT by) { OffsetRect(by.x, by.y); }
    void OffsetRect(SIZE by) { OffsetRect(by.cx, by.cy); }
    // Shifts both vertical edges by the same distance, so the width stays; assigning left alone
    // would change it.
    void MoveToX(int x) { OffsetRect(x - left, 0); }
    void MoveToY(int y) { OffsetRect(0, y - top); }
    void MoveToXY(int x, int y) { OffsetRect(x - left, y - top); }
    void MoveToXY(POINT point) { MoveToXY(point.x, point.y); }

    // Both answer whether anything is left; an empty result is 0, 0, 0, 0.
    BOOL IntersectRect(const RECT* a, const RECT* b) {
        // The result is built apart before it is stored, so a or b may be this rectangle, as in
        // operator&=. Spans 0 to 10 and 5 to 20 leave 5 to 10; 0 to 10 and 10 to 20 merely touch,
        // which is empty.
        CRect common(std::max(a->left, b->left), std::max(a->top, b->top), std::min(a->right, b->right),
                     std::min(a->bottom, b->bottom));
        *this = common.IsRectEmpty() ? CRect() : common;
        return !IsRectEmpty();
    }
    BOOL UnionRect(const RECT* a, const RECT* b) {
        // An empty operand is left out, because its edges would otherwise stretch the result: 10,
        // 10, 20, 20 joined with 0, 0, 0, 0 stays as it is instead of reaching to the origin.
        const CRect first(*a), second(*b);
        if (first.IsRectEmpty())
            *this = second.IsRectEmpty() ? CRect() : second;
        else if (second.IsRectEmpty())
            *this = first;
        else
            *this = CRect(std::min(a->left, b->left), std::min(a->top, b->top), std::max(a->right, b->right),
                          std::max(a->bottom, b->bottom));
        return !IsRectEmpty();
    }

    friend bool operator==(const CRect& a, const CRect& b) {
        return a.left == b.left && a.top == b.top && a.right == b.right && a.bottom == b.bottom;
    }
    void operator+=(POINT by) { OffsetRect(by); }
    void operator-=(POINT by) { OffsetRect(-by.x, -by.y); }
    CRect operator+(POINT by) const { return {left + by.x, top + by.y, right + by.x, bottom + by.y}; }
    CRect operator-(POINT by) const { return {left - by.x, top - by.y, right - by.x, bottom - by.y}; }
    void operator&=(const RECT& other) { IntersectRect(this, &other); }
    void operator|=(const RECT& other) { UnionRect(this, &other); }
    CRect operator&(const RECT& other) const {
        CRect result;
        result.IntersectRect(this, &other);
        return result;
    }
    CRect operator|(const RECT& other) const {
        CRect result;
        result.UnionRect(this, &other);
        return result;
    }
};
