#pragma once

#include "diagram/foundation/Api.h"
#include "platform/Types.h"

class CDC;
class CxImage;

// Pictures with borders that keep their size, and arrows.
class PLOTBASE_API CDrawGraph {
public:
    // `margins`: pixels of the picture that stay unstretched at each side. A negative top or bottom gives `dest` the
    // picture's height, a negative left or right its width, and no borders along that axis.
    static void DrawExtrudeBitmap(CDC* dc, CxImage* picture, CRect& dest, const CRect& margins);
    static void DrawExtrudeBitmapAngle(CDC* dc, CxImage* picture, CRect& dest, const CRect& margins);
    // Filled. Low word of `style`: 1 up, 0 down; high word 1: with a stem.
    static void DrawArrow(CDC* dc, const CRect& rect, COLORREF color, DWORD style);
    // 0x10000 filled, else outlined; 8 pointing down, else up.
    static void DrawArrowEx(CDC* dc, const CRect& rect, COLORREF color, DWORD flags);
};
