#pragma once

#include "platform/Types.h"

class CBitmap;
class CFont;
class CImageList;

// Fonts of `size` pixels; the caller owns them, null when one cannot be made. Without a face name it is 宋体 of 16.
CFont* CreateFontByFlags(const char* face, int size, int flags);                // 2 bold, 4 italic, 8 underlined
CFont* CreateFontByWeight(const char* face, int size, int weight, int italic);  // weight 2 is bold
CFont* CreateFontEx(const char* face, int size, int weight, int italic, int outPrecision, int pitchAndFamily,
                    int charSet);

COLORREF BlendColor(COLORREF from, COLORREF to, int percent);

void ImageListToBitmap(CImageList* list, CBitmap& out, int index);  // on magenta
void StretchBitmap(CBitmap& source, CBitmap& out, int width, int height);
