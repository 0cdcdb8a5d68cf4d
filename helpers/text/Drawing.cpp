#include "helpers/text/Drawing.h"

#include <memory>

#include "platform/gdi/Gdi.h"
#include "platform/mfc/Dc.h"
#include "platform/mfc/GdiObjects.h"
#include "platform/text/Gbk.h"

namespace {

CFont* Create(const char* face, int size, LOGFONT font) {
    const bool named = face && *face;
    font.lfHeight = named ? -size : -16;
    text::Copy(font.lfFaceName, named ? face : "宋体");
    auto created = std::make_unique<CFont>();
    return created->CreateFontIndirect(&font) ? created.release() : nullptr;
}

LOGFONT Plain() {
    LOGFONT font{};
    font.lfWeight = FW_NORMAL;
    font.lfCharSet = DEFAULT_CHARSET;
    font.lfPitchAndFamily = FF_SWISS;
    return font;
}

BYTE Blend(int from, int to, int percent) {
    const int mixed = from + (to - from) * percent / 100;
    return static_cast<BYTE>(from < to ? min(mixed, to) : max(mixed, to));
}

}  // namespace

CFont* CreateFontByFlags(const char* face, int size, int flags) {
    LOGFONT font = Plain();
    if (face && *face) {
        font.lfWeight = flags & 2 ? FW_BOLD : FW_NORMAL;
        font.lfItalic = (flags & 4) != 0;
        font.lfUnderline = (flags & 8) != 0;
    }
    return Create(face, size, font);
}

CFont* CreateFontByWeight(const char* face, int size, int weight, int italic) {
    return CreateFontEx(face, size, weight, italic, 0, FF_SWISS, DEFAULT_CHARSET);
}

CFont* CreateFontEx(const char* face, int size, int weight, int italic, int outPrecision, int pitchAndFamily,
                    int charSet) {
    LOGFONT font = Plain();
    font.lfWeight = weight == 2 && face && *face ? FW_BOLD : FW_NORMAL;
    font.lfItalic = italic != 0;
    font.lfOutPrecision = static_cast<BYTE>(outPrecision);
    font.lfPitchAndFamily = static_cast<BYTE>(pitchAndFamily);
    font.lfCharSet = static_cast<BYTE>(charSet);
    return Create(face, size, font);
}

COLORREF BlendColor(COLORREF from, COLORREF to, int percent) {
    return RGB(Blend(GetRValue(from), GetRValue(to), percent), Blend(GetGValue(from), GetGValue(to), percent),
               Blend(GetBValue(from), GetBValue(to), percent));
}

void ImageListToBitmap(CImageList* list, CBitmap& out, int index) {
    int width = 0;
    int height = 0;
    if (!list || !ImageList_GetIconSize(list->m_hImageList, &width, &height))
        return;
    const HDC screen = GetDC(nullptr);
    const HDC picture = CreateCompatibleDC(screen);
    const HBITMAP bitmap = CreateCompatibleBitmap(screen, width, height);
    const HGDIOBJ before = SelectObject(picture, bitmap);
    const RECT all{0, 0, width, height};
    const HBRUSH magenta = CreateSolidBrush(RGB(255, 0, 255));
    FillRect(picture, &all, magenta);
    ImageList_Draw(list->m_hImageList, index, picture, 0, 0, ILD_NORMAL);
    SelectObject(picture, before);
    DeleteObject(magenta);
    DeleteDC(picture);
    ReleaseDC(nullptr, screen);
    out.DeleteObject();
    out.Attach(bitmap);
}

void StretchBitmap(CBitmap& source, CBitmap& out, int width, int height) {
    BITMAP size{};
    if (!source.GetBitmap(&size) || width <= 0 || height <= 0)
        return;
    const HDC screen = GetDC(nullptr);
    const HDC from = CreateCompatibleDC(screen);
    const HDC to = CreateCompatibleDC(screen);
    const HBITMAP bitmap = CreateCompatibleBitmap(screen, width, height);
    const HGDIOBJ fromBefore = SelectObject(from, source.m_hObject);
    const HGDIOBJ toBefore = SelectObject(to, bitmap);
    SetStretchBltMode(to, HALFTONE);
    StretchBlt(to, 0, 0, width, height, from, 0, 0, size.bmWidth, size.bmHeight, SRCCOPY);
    SelectObject(from, fromBefore);
    SelectObject(to, toBefore);
    DeleteDC(from);
    DeleteDC(to);
    ReleaseDC(nullptr, screen);
    out.DeleteObject();
    out.Attach(bitmap);
}
