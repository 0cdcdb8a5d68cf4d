/*
 * Paints the system's standard parts out of filled rectangles and smooth shapes: edges, buttons,
 * scroll arrows, caption signs, menu marks and disabled texts or pictures. DrawFrameControl picks
 * a painter by type, and that painter splits `state` into a kind in the low bits and flags such as
 * pushed or hot. DrawEdge paints up to two rings from the outside in, shrinking its rectangle
 * after each. DrawState sends text through DrawText, pictures through CxImage and the rest to a
 * callback. Text mode, text colour and viewport origin are changed on the caller's context and put
 * back before the return.
 */
#include "platform/gdi/Context.h"
#include "platform/gdi/Picture.h"
#include "platform/gdi/Smooth.h"

// The looks of the system: edges, boxes, arrows, and the greyed form of texts and pictures.
using namespace gdi;

namespace {

// The brush lives for this call only and is never selected, so the context's own brush stays as it
// was.
void FillWith(HDC dc, const RECT& rect, COLORREF color) {
    const HBRUSH brush = CreateSolidBrush(color);
    FillRect(dc, &rect, brush);
    DeleteObject(brush);
}

void FrameWith(HDC dc, const RECT& rect, COLORREF color) {
    const HBRUSH brush = CreateSolidBrush(color);
    FrameRect(dc, &rect, brush);
    DeleteObject(brush);
}

// Each side is one unit thick and lies inside the rectangle, whose right and bottom are exclusive.
// Right and bottom come last, so with all four sides the top right and bottom left corners take
// the bottomRight colour.
void DrawSides(HDC dc, const RECT& rect, UINT flags, COLORREF topLeft, COLORREF bottomRight) {
    if (flags & BF_LEFT)
        FillWith(dc, {rect.left, rect.top, rect.left + 1, rect.bottom}, topLeft);
    if (flags & BF_TOP)
        FillWith(dc, {rect.left, rect.top, rect.right, rect.top + 1}, topLeft);
    if (flags & BF_RIGHT)
        FillWith(dc, {rect.right - 1, rect.top, rect.right, rect.bottom}, bottomRight);
    if (flags & BF_BOTTOM)
        FillWith(dc, {rect.left, rect.bottom - 1, rect.right, rect.bottom}, bottomRight);
}

// Moves in only the sides that were painted, so that the next ring lies right against this one and
// still reaches the border where a side was left out.
void ShrinkSides(RECT& rect, UINT flags) {
    rect.left += flags & BF_LEFT ? 1 : 0;
    rect.top += flags & BF_TOP ? 1 : 0;
    rect.right -= flags & BF_RIGHT ? 1 : 0;
    rect.bottom -= flags & BF_BOTTOM ? 1 : 0;
}

// Colours of the flat controls.
constexpr COLORREF c_border = RGB(173, 173, 173), c_face = RGB(225, 225, 225), c_hotBorder = RGB(0, 120, 215),
                   c_hotFace = RGB(229, 241, 251), c_downBorder = RGB(0, 84, 153), c_downFace = RGB(204, 228, 247),
                   c_grayBorder = RGB(191, 191, 191), c_grayFace = RGB(244, 244, 244), c_mark = RGB(51, 51, 51),
                   c_grayMark = RGB(160, 160, 160);

struct Look {
    COLORREF border, face, mark;
};
// The order of the tests is the rank of the states: inactive beats pushed, and pushed beats hot.
Look LookOf(UINT state) {
    if (state & DFCS_INACTIVE)
        return {c_grayBorder, c_grayFace, c_grayMark};
    if (state & DFCS_PUSHED)
        return {c_downBorder, c_downFace, c_mark};
    if (state & DFCS_HOT)
        return {c_hotBorder, c_hotFace, c_mark};
    return {c_border, c_face, c_mark};
}

void DrawTick(HDC dc, const RECT& box, COLORREF color) {
    const double size = min(box.right - box.left, box.bottom - box.top) - 1;
    const double x = box.left, y = box.top;
    const SmoothPoint tick[3] = {
        {x + size * 0.22, y + size * 0.52}, {x + size * 0.43, y + size * 0.72}, {x + size * 0.80, y + size * 0.28}};
    Smooth(dc).Polyline(tick, 3, ArgbFromColor(color), max(1.6, size / 7));
}

// A triangle of whole pixel rows; direction as in DFCS_SCROLLUP to DFCS_SCROLLRIGHT.
void DrawArrow(HDC dc, const RECT& rect, UINT direction, COLORREF color) {
    // The size is the number of rows from the tip to the base, a quarter of the shorter side but
    // at least 2 and at most 8. A square of 17 gives 4 rows.
    const int size = std::clamp<int>(min(rect.right - rect.left, rect.bottom - rect.top) / 4, 2, 8);
    // Relies on up and down having the two lowest values of the four directions.
    const bool upright = direction <= DFCS_SCROLLDOWN;
    const int x = (rect.left + rect.right - (upright ? 1 : size)) / 2;
    const int y = (rect.top + rect.bottom - (upright ? size : 1)) / 2;
    for (int i = 0; i < size; ++i) {
        const bool growing = direction == DFCS_SCROLLUP || direction == DFCS_SCROLLLEFT;
        // Up and left begin at the tip and grow, the other two begin at the base. Each row is 2 *
        // reach + 1 wide, so 4 rows measure 1, 3, 5 and 7 and the tip is a single unit.
        const int reach = growing ? i : size - 1 - i;
        FillWith(dc,
                 upright ? RECT{x - reach, y + i, x + reach + 1, y + i + 1}
                         : RECT{x + i, y - reach, x + i + 1, y + reach + 1},
                 color);
    }
}

void DrawButton(HDC dc, const RECT& rect, UINT state) {
    const Look look = LookOf(state);
    const UINT kind = state & 0x1F;
    // Boxes and circles in their normal state are white with a dark border. The normal colours of
    // LookOf serve push buttons only.
    const COLORREF inside = state & (DFCS_INACTIVE | DFCS_PUSHED | DFCS_HOT) ? look.face : RGB(255, 255, 255);
    const COLORREF border = state & (DFCS_PUSHED | DFCS_HOT | DFCS_INACTIVE) ? look.border : c_mark;
    if (kind & DFCS_BUTTONPUSH) {
        // A push button that stays checked keeps the face of a pressed one, but its border still
        // follows the state.
        FillWith(dc, rect, state & DFCS_CHECKED && !(state & DFCS_PUSHED) ? c_downFace : look.face);
        FrameWith(dc, rect, look.border);
        return;
    }
    // Boxes and circles are square: the shorter side counts, and the square is centred along the
    // longer one.
    const int size = min(rect.right - rect.left, rect.bottom - rect.top);
    const int left = (rect.left + rect.right - size) / 2, top = (rect.top + rect.bottom - size) / 2;
    const RECT box{left, top, left + size, top + size};
    if (kind & DFCS_BUTTONRADIO) {
        Smooth smooth(dc);
        smooth.FillEllipse(box, ArgbFromColor(inside));
        smooth.Ellipse(box, ArgbFromColor(border));
        // The space around the dot is three tenths of the size, at least 3: a circle of 13 has a
        // rim of 3 and a dot of 7, one of 20 a rim of 6 and a dot of 8.
        const int rim = max(3, size * 3 / 10);
        if (state & DFCS_CHECKED)
            smooth.FillEllipse({box.left + rim, box.top + rim, box.right - rim, box.bottom - rim},
                               ArgbFromColor(look.mark));
        return;
    }
    FillWith(dc, box, inside);
    FrameWith(dc, box, border);
    if (!(state & DFCS_CHECKED))
        return;
    // The checked third state is a filled square 3 units inside the box, in place of the tick.
    if (kind & DFCS_BUTTON3STATE)
        FillWith(dc, {box.left + 3, box.top + 3, box.right - 3, box.bottom - 3}, look.mark);
    else
        DrawTick(dc, box, look.mark);
}

void DrawScrollPart(HDC dc, const RECT& rect, UINT state) {
    const UINT kind = state & 0xFF;
    const COLORREF mark = state & DFCS_INACTIVE ? c_grayMark : RGB(96, 96, 96);
    if (kind == DFCS_SCROLLSIZEGRIP) {
        FillWith(dc, rect, GetSysColor(COLOR_BTNFACE));
        // Rows of one, two and three dots from top to bottom, set from the right edge, so that
        // they fill the lower right corner. Dots are 2 units wide and 4 apart.
        for (int row = 0; row < 3; ++row) {
            for (int dot = 0; dot <= row; ++dot) {
                const int x = rect.right - 4 - 4 * dot, y = rect.bottom - 12 + 4 * row;
                FillWith(dc, {x, y, x + 2, y + 2}, c_grayMark);
            }
        }
        return;
    }
    // Pushed beats hot, and both beat the white face of a combo box.
    const COLORREF face = state & DFCS_PUSHED           ? RGB(166, 166, 166)
                          : state & DFCS_HOT            ? RGB(218, 218, 218)
                          : kind == DFCS_SCROLLCOMBOBOX ? RGB(255, 255, 255)
                                                        : RGB(240, 240, 240);
    FillWith(dc, rect, face);
    // The kinds of the four arrows are passed on as directions, and a combo box gets the arrow
    // down. On the dark pushed face the arrow is white, whatever `mark` says.
    DrawArrow(dc, rect, kind == DFCS_SCROLLCOMBOBOX ? DFCS_SCROLLDOWN : kind,
              state & DFCS_PUSHED ? RGB(255, 255, 255) : mark);
}

void DrawCaptionPart(HDC dc, const RECT& rect, UINT state) {
    const UINT kind = state & 0xF;
    const bool close = kind == DFCS_CAPTIONCLOSE;
    const bool lit = state & (DFCS_PUSHED | DFCS_HOT);
    // Without pushed or hot nothing is filled, and the caption behind the sign stays visible.
    if (lit)
        FillWith(dc, rect, close ? (state & DFCS_PUSHED ? RGB(241, 112, 122) : RGB(232, 17, 35)) : RGB(218, 218, 218));
    // White is only for the red of a lit close button; the light grey behind the other signs needs
    // the dark mark.
    const COLORREF color = state & DFCS_INACTIVE ? c_grayMark : close && lit ? RGB(255, 255, 255) : c_mark;
    // The signs are drawn in a square of 9 units in the middle: a button of 46 by 30 puts it at
    // 18, 10.
    const int x = (rect.left + rect.right - 9) / 2, y = (rect.top + rect.bottom - 9) / 2;
    switch (kind) {
        case DFCS_CAPTIONCLOSE: {
            Smooth smooth(dc);
            smooth.Line(x, y, x + 8.5, y + 8.5, ArgbFromColor(color), 1.2);
            smooth.Line(x + 8, y, x - 0.5, y + 8.5, ArgbFromColor(color), 1.2);
            break;
        }
        case DFCS_CAPTIONMIN:
            FillWith(dc, {x, y + 4, x + 9, y + 5}, color);
            break;
        case DFCS_CAPTIONMAX:
            FrameWith(dc, {x, y, x + 9, y + 9}, color);
            break;
        case DFCS_CAPTIONRESTORE:
            // Of the rear window only the top and the right side are drawn, as the front one, a
            // frame of 7 by 7 further down and left, hides the rest.
            FillWith(dc, {x + 2, y, x + 9, y + 1}, color);
            FillWith(dc, {x + 8, y, x + 9, y + 7}, color);
            FrameWith(dc, {x, y + 2, x + 7, y + 9}, color);
            break;
        default: {
            const int mode = SetBkMode(dc, TRANSPARENT);
            // DrawText wants a rectangle it may change, so it gets a copy.
            RECT area = rect;
            DrawText(dc, "?", 1, &area, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
            SetBkMode(dc, mode);
            break;
        }
    }
}

void DrawMenuPart(HDC dc, const RECT& rect, UINT state) {
    const COLORREF color = state & DFCS_INACTIVE ? c_grayMark : GetTextColor(dc);
    switch (state & 0xF) {
        case DFCS_MENUCHECK:
            DrawTick(dc, rect, color);
            break;
        case DFCS_MENUBULLET: {
            const int size = 6;
            const int x = (rect.left + rect.right - size) / 2, y = (rect.top + rect.bottom - size) / 2;
            Smooth(dc).FillEllipse({x, y, x + size, y + size}, ArgbFromColor(color));
            break;
        }
        case DFCS_MENUARROWRIGHT:
            // Despite its name this is the arrow that points left, for menus that open to the
            // left. The usual arrow to the right is the default below.
            DrawArrow(dc, rect, DFCS_SCROLLLEFT, color);
            break;
        default:
            DrawArrow(dc, rect, DFCS_SCROLLRIGHT, color);
            break;
    }
}

}  // namespace

BOOL DrawEdge(HDC dc, RECT* rect, UINT edge, UINT flags) {
    if (!rect || !FindContext(dc))
        return FALSE;
    // Painting works on a copy; the caller's rectangle changes only with BF_ADJUST.
    RECT now = *rect;
    const COLORREF light = GetSysColor(COLOR_BTNHIGHLIGHT), lightInner = GetSysColor(COLOR_3DLIGHT),
                   dark = GetSysColor(COLOR_BTNSHADOW), darkest = GetSysColor(COLOR_3DDKSHADOW);
    if (edge & BDR_OUTER) {
        // Flat and mono rings have one colour on all sides, and mono wins when both are set.
        // Otherwise raised rings are lighter at the top left and sunken ones at the bottom right.
        // BF_SOFT swaps the two light tones, or the two dark ones, between the outer and the inner
        // ring.
        if (flags & (BF_FLAT | BF_MONO))
            DrawSides(dc, now, flags, flags & BF_MONO ? GetSysColor(COLOR_WINDOWFRAME) : dark,
                      flags & BF_MONO ? GetSysColor(COLOR_WINDOWFRAME) : dark);
        else if (edge & BDR_RAISEDOUTER)
            DrawSides(dc, now, flags, flags & BF_SOFT ? light : lightInner, darkest);
        else
            DrawSides(dc, now, flags, flags & BF_SOFT ? darkest : dark, light);
        ShrinkSides(now, flags);
    }
    if (edge & BDR_INNER) {
        if (flags & (BF_FLAT | BF_MONO))
            DrawSides(dc, now, flags, flags & BF_MONO ? GetSysColor(COLOR_WINDOW) : GetSysColor(COLOR_BTNFACE),
                      flags & BF_MONO ? GetSysColor(COLOR_WINDOW) : GetSysColor(COLOR_BTNFACE));
        else if (edge & BDR_RAISEDINNER)
            DrawSides(dc, now, flags, flags & BF_SOFT ? lightInner : light, dark);
        else
            DrawSides(dc, now, flags, flags & BF_SOFT ? dark : darkest, lightInner);
        ShrinkSides(now, flags);
    }
    if (flags & BF_MIDDLE)
        FillRect(dc, &now, GetSysColorBrush(flags & BF_MONO ? COLOR_WINDOW : COLOR_BTNFACE));
    // What is left inside the rings: with both rings on all four sides, 0, 0, 20, 20 becomes 2, 2,
    // 18, 18.
    if (flags & BF_ADJUST)
        *rect = now;
    return TRUE;
}

BOOL DrawFrameControl(HDC dc, RECT* rect, UINT type, UINT state) {
    if (!rect || !FindContext(dc))
        return FALSE;
    switch (type) {
        case DFC_CAPTION:
            DrawCaptionPart(dc, *rect, state);
            break;
        case DFC_MENU:
        case DFC_POPUPMENU:
            DrawMenuPart(dc, *rect, state);
            break;
        case DFC_SCROLL:
            DrawScrollPart(dc, *rect, state);
            break;
        case DFC_BUTTON:
            DrawButton(dc, *rect, state);
            break;
        default:
            return FALSE;
    }
    // Done after painting, so the control fills the whole rectangle and the caller gets the
    // inside, 2 units less on each side. An unknown type has returned before and leaves the
    // rectangle alone.
    if (state & DFCS_ADJUSTRECT)
        InflateRect(rect, -2, -2);
    return TRUE;
}

namespace {

// Half transparent, without colours.
CxImage Grayed(const CxImage& image) {
    auto gray = MakePixels(image.GetWidth(), image.GetHeight());
    for (int y = 0; y < gray->Height(); ++y) {
        for (int x = 0; x < gray->Width(); ++x) {
            const uint32_t pixel = image.Pixels()->Row(y)[x];
            const uint32_t alpha = (pixel >> 24) / 2;
            // The weights add up to 100, so dividing by 200 halves the brightness just as the
            // alpha is halved. Opaque white gives 127 for both, opaque red a level of 7650 / 200 =
            // 38.
            const uint32_t level = ((pixel >> 16 & 0xFF) * 30 + (pixel >> 8 & 0xFF) * 59 + (pixel & 0xFF) * 11) / 200;
            // No channel may exceed the alpha in premultiplied pixels; min sees to that even where
            // a transparent pixel carries a colour. The product copies the level into all three
            // channels.
            gray->Row(y)[x] = alpha << 24 | min(level, alpha) * 0x010101;
        }
    }
    return CxImage::FromPixels(gray, true);
}

void DrawStateText(HDC dc, const char* text, int length, const RECT& rect, UINT flags, HBRUSH brush, bool prefix) {
    const int mode = SetBkMode(dc, TRANSPARENT);
    COLORREF color = GetTextColor(dc);
    LOGBRUSH record{};
    // Disabled beats mono. Mono takes the colour of the brush, and if GetObject gets nothing from
    // it, the text colour of the context stays.
    if (flags & DSS_DISABLED)
        color = GetSysColor(COLOR_GRAYTEXT);
    else if (flags & DSS_MONO && GetObject(brush, sizeof(record), &record))
        color = record.lbColor;
    const COLORREF old = SetTextColor(dc, color);
    RECT area = rect;
    // DT_NOCLIP matters because the caller may give no width or height: with clipping, DrawLines
    // would stop before the first line of an area of height 0. With DSS_RIGHT the text ends at the
    // right side of the rectangle.
    DrawText(dc, text, length, &area,
             DT_SINGLELINE | DT_NOCLIP | (prefix ? 0 : DT_NOPREFIX) | (flags & DSS_HIDEPREFIX ? DT_HIDEPREFIX : 0) |
                 (flags & DSS_RIGHT ? DT_RIGHT : 0));
    SetTextColor(dc, old);
    SetBkMode(dc, mode);
}

}  // namespace

BOOL DrawState(HDC dc, HBRUSH brush, DRAWSTATEPROC draw, LPARAM data, WPARAM length, int x, int y, int width,
               int height, UINT flags) {
    const RECT rect{x, y, x + width, y + height};
    switch (flags & 0xF) {
        case DST_TEXT:
        case DST_PREFIXTEXT:
            // A length of 0 means a text that ends with a null character, which DrawText expects
            // as -1.
            DrawStateText(dc, reinterpret_cast<const char*>(data), length ? static_cast<int>(length) : -1, rect, flags,
                          brush, (flags & 0xF) == DST_PREFIXTEXT);
            return TRUE;
        case DST_ICON:
        case DST_BITMAP: {
            CxImage image;
            if ((flags & 0xF) == DST_ICON ? !image.CreateFromHICON(reinterpret_cast<HICON>(data))
                                          : !image.CreateFromHBITMAP(reinterpret_cast<HBITMAP>(data)))
                return FALSE;
            // A width or height of 0 or less stands for the picture's own. For the disabled and
            // mono forms a grey copy is drawn.
            const int w = width > 0 ? width : image.GetWidth(), h = height > 0 ? height : image.GetHeight();
            (flags & (DSS_DISABLED | DSS_MONO) ? Grayed(image) : image).Draw(dc, x, y, w, h);
            return TRUE;
        }
        default: {
            if (!draw)
                return FALSE;
            POINT origin;
            // The callback draws from 0, 0 and lands at x, y. The origin is put back even when it
            // fails, and its result goes to the caller.
            OffsetViewportOrgEx(dc, x, y, &origin);
            const BOOL done = draw(dc, data, length, width, height);
            SetViewportOrgEx(dc, origin.x, origin.y, nullptr);
            return done;
        }
    }
}
