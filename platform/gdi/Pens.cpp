/*
 * Creates pens and brushes as objects, tidies their values and hands them to Enter, which gives
 * the handles that callers get. Odd values are either brought into range or refused with null,
 * depending on the function. The stock objects are built together on the first GetStockObject and
 * entered as stock, so Remove leaves them alone.
 */
#include <cstdlib>

#include "platform/gdi/Context.h"

// Pens, brushes and the stock objects.
using namespace gdi;

// Takes any input: an unknown style becomes solid, width 0 becomes 1 and -3 becomes 3. The mask
// leaves only the three colour bytes.
HPEN CreatePen(int style, int width, COLORREF color) {
    const int known = style >= PS_SOLID && style <= PS_INSIDEFRAME ? style : PS_SOLID;
    return static_cast<HPEN>(Enter(new PenObject(known, max(1, std::abs(width)), color & 0xFFFFFF)));
}

HPEN CreatePenIndirect(const LOGPEN* pen) {
    return pen ? CreatePen(pen->lopnStyle, pen->lopnWidth.x, pen->lopnColor) : nullptr;
}

HPEN ExtCreatePen(DWORD style, DWORD width, const LOGBRUSH* brush, DWORD, const DWORD*) {
    if (!brush)
        return nullptr;
    // The mask removes the bits for caps, joins and pen type. The caller's own dash lengths are
    // not read, so a user style is drawn as dots.
    const int line = static_cast<int>(style & PS_STYLE_MASK);
    auto* const pen =
        new PenObject(line == PS_USERSTYLE ? PS_DOT : line, max<int>(1, width), brush->lbColor & 0xFFFFFF);
    // Set before Enter, which makes the pen visible to others and releases it if the table is
    // full.
    pen->extended = true;
    return static_cast<HPEN>(Enter(pen));
}

HBRUSH CreateSolidBrush(COLORREF color) {
    return static_cast<HBRUSH>(Enter(new BrushObject(BS_SOLID, color & 0xFFFFFF)));
}

HBRUSH CreateHatchBrush(int style, COLORREF color) {
    // Unlike an unknown pen style, an unknown hatch is refused.
    if (style < HS_HORIZONTAL || style > HS_DIAGCROSS)
        return nullptr;
    auto* const brush = new BrushObject(BS_HATCHED, color & 0xFFFFFF);
    brush->hatch = style;
    return static_cast<HBRUSH>(Enter(brush));
}

HBRUSH CreatePatternBrush(HBITMAP handle) {
    // The reference keeps the bitmap alive while it is read. The brush gets its own copy, so the
    // bitmap may be changed or deleted later.
    Ref<BitmapObject> bitmap = static_cast<BitmapObject*>(Find(handle, Kind::Bitmap));
    if (!bitmap || IsRectEmpty(CRect(bitmap->pixels->Bounds())))
        return nullptr;
    // Brings pixels that the program wrote in its own layout into ours before they are copied.
    bitmap->Load(bitmap->pixels->Bounds());
    auto* const brush = new BrushObject(BS_PATTERN, 0);
    brush->pattern = MakePixels(bitmap->pixels->Width(), bitmap->pixels->Height());
    for (int y = 0; y < brush->pattern->Height(); ++y) {
        for (int x = 0; x < brush->pattern->Width(); ++x)
            brush->pattern->Row(y)[x] = bitmap->pixels->Row(y)[x] | 0xFF000000;
    }
    // A bitmap with foreign bits has a colour table of its own, so even at depth 1 it does not
    // take the context's colours.
    brush->monochrome = bitmap->depth == 1 && !bitmap->foreign;
    return static_cast<HBRUSH>(Enter(brush));
}

HBRUSH CreateBrushIndirect(const LOGBRUSH* brush) {
    if (!brush)
        return nullptr;
    switch (brush->lbStyle) {
        case BS_SOLID:
            return CreateSolidBrush(brush->lbColor);
        case BS_NULL:
            return static_cast<HBRUSH>(Enter(new BrushObject(BS_NULL, 0)));
        case BS_HATCHED:
            return CreateHatchBrush(static_cast<int>(brush->lbHatch), brush->lbColor);
        case BS_PATTERN:
            // For a pattern lbHatch carries the bitmap's handle, for a hatched brush the number of
            // the hatch.
            return CreatePatternBrush(reinterpret_cast<HBITMAP>(brush->lbHatch));
        default:
            return nullptr;
    }
}

namespace {

Object* StockBrush(COLORREF color, bool followsContext = false) {
    auto* const brush = new BrushObject(BS_SOLID, color);
    brush->followsContext = followsContext;
    return brush;
}

Object* StockPen(int style, COLORREF color, bool followsContext = false) {
    auto* const pen = new PenObject(style, 1, color);
    pen->followsContext = followsContext;
    return pen;
}

Object* StockFont(const char* face, BYTE pitch) {
    LOGFONT font{};
    // A negative height asks for the height of the characters, not of the whole line cell.
    font.lfHeight = -12;
    font.lfWeight = FW_NORMAL;
    font.lfCharSet = GB2312_CHARSET;
    font.lfPitchAndFamily = pitch;
    // Copies no closing zero; the cleared structure supplies it, so the name must be shorter than
    // lfFaceName.
    std::char_traits<char>::copy(font.lfFaceName, face, std::char_traits<char>::length(face));
    return new FontObject(font);
}

Object* MakeStock(int index) {
    switch (index) {
        case WHITE_BRUSH:
            return StockBrush(RGB(255, 255, 255));
        case LTGRAY_BRUSH:
            return StockBrush(RGB(192, 192, 192));
        case GRAY_BRUSH:
            return StockBrush(RGB(128, 128, 128));
        case DKGRAY_BRUSH:
            return StockBrush(RGB(64, 64, 64));
        case BLACK_BRUSH:
            return StockBrush(RGB(0, 0, 0));
        case NULL_BRUSH:
            return new BrushObject(BS_NULL, 0);
        case DC_BRUSH:
            return StockBrush(0, true);
        case WHITE_PEN:
            return StockPen(PS_SOLID, RGB(255, 255, 255));
        case BLACK_PEN:
            return StockPen(PS_SOLID, RGB(0, 0, 0));
        case NULL_PEN:
            return StockPen(PS_NULL, 0);
        case DC_PEN:
            return StockPen(PS_SOLID, 0, true);
        case OEM_FIXED_FONT:
        case ANSI_FIXED_FONT:
        case SYSTEM_FIXED_FONT:
            return StockFont("Fixedsys", FIXED_PITCH | FF_MODERN);
        case ANSI_VAR_FONT:
        case SYSTEM_FONT:
        case DEVICE_DEFAULT_FONT:
            return StockFont("System", VARIABLE_PITCH | FF_SWISS);
        case DEFAULT_GUI_FONT:
            return StockFont("MS Shell Dlg", VARIABLE_PITCH | FF_SWISS);
        // Numbers without an object leave a null in the table, which GetStockObject passes on.
        default:
            return nullptr;
    }
}

// Sized by DC_PEN, the highest number it serves; a higher one in MakeStock would never be asked
// for.
struct StockTable {
    HGDIOBJ handles[DC_PEN + 1] = {};
    StockTable() {
        for (int i = 0; i <= DC_PEN; ++i) {
            if (Object* const object = MakeStock(i))
                handles[i] = Enter(object, true);
        }
    }
};

}  // namespace

HGDIOBJ GetStockObject(int index) {
    // Built once, even if several threads come first together, and never destroyed, so the handles
    // hold until the process ends.
    static const StockTable* const table = new StockTable;
    return index >= 0 && index <= DC_PEN ? table->handles[index] : nullptr;
}
