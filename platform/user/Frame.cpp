/*
 * Lays out, paints and hit-tests the parts of a window outside its client area. The helpers derive
 * border, caption and button rectangles from the style bits, relative to the window's top left
 * corner; painting and hit testing share them, so changing one moves both the picture and the
 * click target. ClientFrom computes what the frame leaves over, while PaintFrame and HitFrame work
 * from the stored window.client, which has to match the current styles. TrackFrameButton follows
 * the mouse on a caption button and ends in WM_SYSCOMMAND if it is released inside.
 */
#include "platform/gdi/Gdi.h"
#include "platform/gdi/Surface.h"
#include "platform/user/Answers.h"
#include "platform/user/Core.h"
#include "platform/user/Looks.h"
#include "platform/user/System.h"

// The plain system frame: border, caption with its buttons, menu bar, standard scroll bars.
namespace user {
namespace {

constexpr COLORREF c_border = RGB(0x9A, 0xA5, 0xB1), c_borderActive = RGB(0x5B, 0x7F, 0xA6),
                   c_closeHot = RGB(0xE8, 0x11, 0x23);

// WS_CAPTION is WS_BORDER and WS_DLGFRAME together, so a plain non-zero test would take a window
// with just a thin border for a captioned one.
bool HasCaption(const Window& window) {
    return (window.style & WS_CAPTION) == WS_CAPTION;
}
bool IsTool(const Window& window) {
    return window.exStyle & WS_EX_TOOLWINDOW;
}
int CaptionHeight(const Window& window) {
    return GetSystemMetrics(IsTool(window) ? SM_CYSMCAPTION : SM_CYCAPTION);
}

// The first match wins. WS_CAPTION contains WS_DLGFRAME, so a captioned window without a sizing
// frame gets the fixed frame and never the one-pixel border.
int BorderWidth(DWORD style, DWORD exStyle) {
    if (style & WS_THICKFRAME)
        return GetSystemMetrics(SM_CXSIZEFRAME);
    if ((style & WS_DLGFRAME) || exStyle & WS_EX_DLGMODALFRAME)
        return GetSystemMetrics(SM_CXFIXEDFRAME);
    return style & WS_BORDER ? 1 : 0;
}

int InnerEdge(DWORD exStyle) {
    return exStyle & WS_EX_CLIENTEDGE ? 2 : exStyle & WS_EX_STATICEDGE ? 1 : 0;
}

int Outer(const Window& window) {
    return window.style & WS_MAXIMIZE && window.IsTop() ? 0 : BorderWidth(window.style, window.exStyle);
}

// The bottom stops one row short of the caption's full height. With a border of 4 and a height of
// 23 the rectangle covers rows 4 to 25; row 26 still belongs to the caption, and DrawCaption fills
// it too.
RECT CaptionRect(const Window& window) {
    const int border = Outer(window);
    return {border, border, window.Width() - border, border + CaptionHeight(window) - 1};
}

// From right to left: close, maximise, minimise.
bool ButtonRect(const Window& window, int hit, RECT& rect) {
    if (!HasCaption(window) || !(window.style & WS_SYSMENU))
        return false;
    // Either box style makes room for both buttons; ButtonEnabled then tells which one is greyed.
    // A tool window has the close button alone.
    const bool sizes = window.style & (WS_MINIMIZEBOX | WS_MAXIMIZEBOX) && !IsTool(window);
    if (hit != HTCLOSE && !sizes)
        return false;
    const int place = hit == HTCLOSE ? 0 : hit == HTMAXBUTTON ? 1 : 2;
    const int width = IsTool(window) ? 17 : 26;
    const RECT caption = CaptionRect(window);
    // With caption.right at 396 and buttons 26 wide, close takes 370 to 396, maximise 344 to 370
    // and minimise 318 to 344.
    rect = {caption.right - (place + 1) * width, caption.top, caption.right - place * width, caption.bottom};
    return true;
}

bool ButtonEnabled(const Window& window, int hit) {
    return hit == HTCLOSE ? !(window.windowClass->record.style & CS_NOCLOSE)
                          : window.style & (hit == HTMAXBUTTON ? WS_MAXIMIZEBOX : WS_MINIMIZEBOX);
}

void Fill(HDC context, const RECT& rect, COLORREF color) {
    const HBRUSH brush = CreateSolidBrush(color);
    FillRect(context, &rect, brush);
    DeleteObject(brush);
}

void DrawGlyph(HDC context, const RECT& rect, int hit, bool restore, COLORREF color) {
    const int x = (rect.left + rect.right) / 2 - 4, y = (rect.top + rect.bottom) / 2 - 4;
    const HPEN pen = CreatePen(PS_SOLID, 1, color);
    const HGDIOBJ oldPen = SelectObject(context, pen), oldBrush = SelectObject(context, GetStockObject(NULL_BRUSH));
    const auto line = [&](int x1, int y1, int x2, int y2) {
        MoveToEx(context, x1, y1, nullptr);
        LineTo(context, x2, y2);
    };
    if (hit == HTCLOSE) {
        // Two passes one pixel apart make the strokes two pixels wide. LineTo leaves out its end
        // point, so the rising stroke aims at y - 1 in order to still paint row y.
        for (const int shift : {0, 1}) {
            line(x + shift, y, x + 8 + shift, y + 8);
            line(x + shift, y + 7, x + 8 + shift, y - 1);
        }
    } else if (hit == HTMINBUTTON) {
        line(x, y + 6, x + 9, y + 6);
        line(x, y + 7, x + 9, y + 7);
    } else if (restore) {
        Rectangle(context, x, y + 2, x + 7, y + 9);
        line(x + 2, y, x + 9, y);
        line(x + 8, y, x + 8, y + 7);
    } else {
        Rectangle(context, x, y, x + 9, y + 9);
        line(x, y + 1, x + 9, y + 1);
    }
    SelectObject(context, oldPen);
    SelectObject(context, oldBrush);
    DeleteObject(pen);
}

void DrawButtons(const Window& window, HDC context, int pressed, COLORREF text) {
    for (const int hit : {HTCLOSE, HTMAXBUTTON, HTMINBUTTON}) {
        RECT rect;
        if (!ButtonRect(window, hit, rect))
            continue;
        const bool enabled = ButtonEnabled(window, hit);
        if (pressed == hit && enabled)
            Fill(context, rect, hit == HTCLOSE ? c_closeHot : RGB(0xC5, 0xD5, 0xE6));
        const COLORREF color = !enabled                           ? GetSysColor(COLOR_GRAYTEXT)
                               : pressed == hit && hit == HTCLOSE ? RGB(255, 255, 255)
                                                                  : text;
        DrawGlyph(context, rect, hit, window.style & WS_MAXIMIZE, color);
    }
}

// Repaints the whole strip, so TrackFrameButton can call it again to show or clear a pressed
// button. HTNOWHERE as pressed matches no button.
void DrawCaption(const Window& window, HDC context, int pressed) {
    const bool active = window.frameActive;
    const RECT caption = CaptionRect(window);
    const COLORREF text = GetSysColor(active ? COLOR_CAPTIONTEXT : COLOR_INACTIVECAPTIONTEXT);
    Fill(context, {caption.left, caption.top, caption.right, caption.bottom + 1},
         GetSysColor(active ? COLOR_ACTIVECAPTION : COLOR_INACTIVECAPTION));
    RECT title = caption;
    title.left += 6;
    const HICON icon = window.icons[0]                      ? window.icons[0]
                       : window.windowClass->record.hIconSm ? window.windowClass->record.hIconSm
                                                            : window.windowClass->record.hIcon;
    // HitFrame repeats this condition for HTSYSMENU; change both together, or the icon and its
    // click target no longer agree.
    if (icon && window.style & WS_SYSMENU && !IsTool(window) && !(window.exStyle & WS_EX_DLGMODALFRAME)) {
        DrawIconEx(context, title.left - 2, (caption.top + caption.bottom - 16) / 2, icon, 16, 16, 0, nullptr,
                   DI_NORMAL);
        title.left += 18;
    }
    RECT button;
    for (const int hit : {HTCLOSE, HTMAXBUTTON, HTMINBUTTON}) {
        if (ButtonRect(window, hit, button))
            title.right = min(title.right, button.left - 4);
    }
    NONCLIENTMETRICS metrics{};
    metrics.cbSize = sizeof(metrics);
    SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof(metrics), &metrics, 0);
    const HFONT font = CreateFontIndirect(&metrics.lfCaptionFont);
    const HGDIOBJ oldFont = SelectObject(context, font);
    SetTextColor(context, text);
    SetBkMode(context, TRANSPARENT);
    DrawText(context, window.text.c_str(), -1, &title, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    SelectObject(context, oldFont);
    DeleteObject(font);
    DrawButtons(window, context, pressed, text);
}

// FrameRect draws a line of one pixel, so a thicker ring is made of nested frames. A width of 0
// draws nothing, which DrawBorders relies on for a static edge.
void DrawRing(HDC context, RECT outer, int width, COLORREF color) {
    const HBRUSH brush = CreateSolidBrush(color);
    for (int i = 0; i < width; ++i) {
        FrameRect(context, &outer, brush);
        InflateRect(&outer, -1, -1);
    }
    DeleteObject(brush);
}

void DrawBorders(const Window& window, HDC context) {
    RECT rect{0, 0, window.Width(), window.Height()};
    const int outer = Outer(window);
    // Works inwards. For a border of 4 it draws a one-pixel line, then a ring of 3 in the body
    // colour, and rect shrinks by 1 and then 3 to the border's inner side.
    if (outer > 1) {
        const bool captioned = HasCaption(window);
        DrawRing(context, rect, 1, captioned && window.frameActive ? c_borderActive : c_border);
        InflateRect(&rect, -1, -1);
        const int body = captioned ? window.frameActive ? COLOR_ACTIVECAPTION : COLOR_INACTIVECAPTION : COLOR_BTNFACE;
        DrawRing(context, rect, outer - 1, GetSysColor(body));
        InflateRect(&rect, 1 - outer, 1 - outer);
    } else if (outer == 1) {
        DrawRing(context, rect, 1, c_border);
        InflateRect(&rect, -1, -1);
    }
    if (const int edge = InnerEdge(window.exStyle)) {
        if (HasCaption(window))
            rect.top += CaptionHeight(window);
        rect.top += MenuBarHeight(window, rect.right - rect.left);
        DrawRing(context, rect, 1, RGB(0xA0, 0xA8, 0xB0));
        InflateRect(&rect, -1, -1);
        DrawRing(context, rect, edge - 1, GetSysColor(COLOR_WINDOW));
    }
}

// The square between two bars.
void DrawCorner(const Window& window, HDC context) {
    if (!HasBar(window, SB_HORZ) || !HasBar(window, SB_VERT))
        return;
    const RECT down = BarRect(window, SB_VERT), across = BarRect(window, SB_HORZ);
    const RECT corner{down.left, across.top, down.right, across.bottom};
    if (BarPainter* painter = GetBarPainter(); !painter || !painter->PaintCorner(window.handle, context, corner))
        Fill(context, corner, GetSysColor(COLOR_BTNFACE));
}

// Only points within the thin border count, but near a corner 14 pixels along either side give the
// diagonal hit. In a large window with a border of 4, (10, 2) is HTTOPLEFT, (20, 2) is HTTOP and
// (10, 10) is HTNOWHERE.
int HitEdge(const Window& window, POINT at) {
    constexpr int corner = 14;
    const int border = GetSystemMetrics(SM_CXSIZEFRAME), width = window.Width(), height = window.Height();
    const bool left = at.x < border, right = at.x >= width - border, top = at.y < border,
               bottom = at.y >= height - border;
    if (!left && !right && !top && !bottom)
        return HTNOWHERE;
    const bool nearLeft = at.x < corner, nearRight = at.x >= width - corner, nearTop = at.y < corner,
               nearBottom = at.y >= height - corner;
    if (nearTop && nearLeft)
        return HTTOPLEFT;
    if (nearTop && nearRight)
        return HTTOPRIGHT;
    if (nearBottom && nearLeft)
        return HTBOTTOMLEFT;
    if (nearBottom && nearRight)
        return HTBOTTOMRIGHT;
    return left ? HTLEFT : right ? HTRIGHT : top ? HTTOP : HTBOTTOM;
}

}  // namespace

RECT FrameWidths(DWORD style, DWORD exStyle) {
    const int around = BorderWidth(style, exStyle) + InnerEdge(exStyle);
    const int caption = (style & WS_CAPTION) != WS_CAPTION
                            ? 0
                            : GetSystemMetrics(exStyle & WS_EX_TOOLWINDOW ? SM_CYSMCAPTION : SM_CYCAPTION);
    return {around, around + caption, around, around};
}

RECT ClientFrom(const Window& window, const RECT& rect) {
    RECT client = rect;
    const RECT frame = FrameWidths(window.style, window.exStyle);
    // FrameWidths counts the border even when maximised, so what Outer leaves out is given back: 4
    // - 0 = 4 for a maximised top window with a border of 4, otherwise 0.
    const int saved = BorderWidth(window.style, window.exStyle) - Outer(window);  // maximised: no border
    client.left += frame.left - saved;
    client.top += frame.top - saved;
    client.right -= frame.right - saved;
    client.bottom -= frame.bottom - saved;
    client.top += MenuBarHeight(window, client.right - client.left);
    // A scroll bar takes room only if the area is at least as wide as the bar; a narrower one is
    // left to the client.
    if (HasBar(window, SB_VERT) && client.right - client.left >= GetSystemMetrics(SM_CXVSCROLL)) {
        if (window.exStyle & WS_EX_LEFTSCROLLBAR)
            client.left += GetSystemMetrics(SM_CXVSCROLL);
        else
            client.right -= GetSystemMetrics(SM_CXVSCROLL);
    }
    if (HasBar(window, SB_HORZ) && client.bottom - client.top >= GetSystemMetrics(SM_CYHSCROLL))
        client.bottom -= GetSystemMetrics(SM_CYHSCROLL);
    // A window smaller than its frame gets an empty client area instead of an inverted one.
    client.right = max(client.left, client.right);
    client.bottom = max(client.top, client.bottom);
    return client;
}

void PaintFrame(Window& window, const gdi::Region& region) {
    const gdi::Region frame = gdi::Region(0, 0, window.Width(), window.Height()) - gdi::Region(window.client);
    if (!IsShown(window) || (frame & region).IsEmpty())
        return;
    const HDC context = Trampoline_GetWindowDC(window.handle);
    if (!context)
        return;
    // The caption and borders are painted as whole rectangles; with the client area cut out of the
    // clip they can't overwrite its content.
    ExcludeClipRect(context, window.client.left, window.client.top, window.client.right, window.client.bottom);
    // Without framePainted the border, caption and menu bar are left out, yet the standard scroll
    // bars and their corner are still painted.
    if (window.framePainted) {
        DrawBorders(window, context);
        if (HasCaption(window))
            DrawCaption(window, context, HTNOWHERE);
        if (MenuBarHeight(window, window.Width()))
            PaintMenuBar(window, context);
    }
    for (const int bar : {SB_HORZ, SB_VERT}) {
        if (HasBar(window, bar))
            PaintBar(window, context, bar);
    }
    DrawCorner(window, context);
    gdi::CloseContext(context);
}

// Returns the first match, so the order decides: client area, sizing edges, scroll bars, caption,
// menu bar. The edges must precede the caption, whose last test also accepts the rows above it.
int HitFrame(Window& window, POINT screen) {
    const POINT corner = CornerOnScreen(window);
    const POINT at{screen.x - corner.x, screen.y - corner.y};
    const RECT whole{0, 0, window.Width(), window.Height()};
    if (!PtInRect(&whole, at))
        return HTNOWHERE;
    if (PtInRect(&window.client, at))
        return HTCLIENT;
    if (window.framePainted && window.style & WS_THICKFRAME && !(window.style & WS_MAXIMIZE)) {
        if (const int edge = HitEdge(window, at); edge != HTNOWHERE)
            return edge;
    }
    for (const int bar : {SB_HORZ, SB_VERT}) {
        const RECT rect = BarRect(window, bar);
        if (PtInRect(&rect, at))
            return bar == SB_HORZ ? HTHSCROLL : HTVSCROLL;
    }
    if (window.framePainted && HasCaption(window)) {
        const RECT caption = CaptionRect(window);
        if (PtInRect(&caption, at)) {
            for (const int hit : {HTCLOSE, HTMAXBUTTON, HTMINBUTTON}) {
                RECT button;
                if (ButtonRect(window, hit, button) && PtInRect(&button, at))
                    return hit;
            }
            const bool icon = window.style & WS_SYSMENU && !IsTool(window) && !(window.exStyle & WS_EX_DLGMODALFRAME);
            // The icon is drawn from 4 to 20 pixels after the caption's left edge and the title
            // starts at 24, so 22 splits the gap.
            return icon && at.x < caption.left + 22 ? HTSYSMENU : HTCAPTION;
        }
        // Takes the rows above the caption, the border beside it, and the caption's last row,
        // which PtInRect leaves out.
        if (at.y <= caption.bottom)
            return HTCAPTION;
        if (at.y < window.client.top && at.x >= window.client.left && at.x < window.client.right &&
            MenuBarHeight(window, window.Width()))
            return HTMENU;
    }
    return HTBORDER;
}

// Runs its own message loop until the button is released, the capture is lost or GetMessage
// returns 0. Other messages are still dispatched, so the window can change or even be destroyed
// meanwhile.
void TrackFrameButton(Window& window, int hit) {
    RECT rect;
    if (!ButtonRect(window, hit, rect) || !ButtonEnabled(window, hit))
        return;
    // Holds the Window object in memory through the loop, even if a dispatched message destroys
    // the window; Keep's destructor then deletes it.
    Keep keep(window);
    const HWND handle = window.handle;
    const auto draw = [&](bool pressed) {
        const HDC context = Trampoline_GetWindowDC(handle);
        DrawCaption(window, context, pressed ? hit : HTNOWHERE);
        gdi::CloseContext(context);
    };
    SetCapture(handle);
    draw(true);
    bool inside = true, released = false;
    MSG message;
    while (!released && GetCapture() == handle && GetMessage(&message, nullptr, 0, 0)) {
        if (message.message == WM_MOUSEMOVE || message.message == WM_LBUTTONUP) {
            // Taken anew for each message, as the window may have moved; rect stays relative to
            // the window.
            const POINT corner = CornerOnScreen(window);
            const POINT at{message.pt.x - corner.x, message.pt.y - corner.y};
            const bool now = PtInRect(&rect, at);
            if (now != inside)
                draw(now);
            inside = now;
            released = message.message == WM_LBUTTONUP;
            continue;
        }
        DispatchMessage(&message);
    }
    // After the loop the handle may be dead, and then nothing is drawn or sent.
    if (!Own(handle))
        return;
    if (GetCapture() == handle)
        ReleaseCapture();
    draw(false);
    // Letting go outside the button, or losing the capture, cancels the click.
    if (!released || !inside)
        return;
    const UINT command = hit == HTCLOSE               ? SC_CLOSE
                         : hit == HTMINBUTTON         ? SC_MINIMIZE
                         : window.style & WS_MAXIMIZE ? SC_RESTORE
                                                      : SC_MAXIMIZE;
    SendMessage(handle, WM_SYSCOMMAND, command, 0);
}

}  // namespace user

// The reverse of ClientFrom for a window that isn't maximised, with the menu bar counted as one
// row and scroll bars ignored. With a border of 4, a caption of 23 and no menu, a client area of
// (0, 0, 100, 100) becomes (-4, -27, 104, 104).
BOOL AdjustWindowRectEx(RECT* rect, DWORD style, BOOL menu, DWORD exStyle) {
    const RECT frame = user::FrameWidths(style, exStyle);
    *rect = {rect->left - frame.left, rect->top - frame.top - (menu ? GetSystemMetrics(SM_CYMENU) : 0),
             rect->right + frame.right, rect->bottom + frame.bottom};
    return TRUE;
}

BOOL AdjustWindowRect(RECT* rect, DWORD style, BOOL menu) {
    return AdjustWindowRectEx(rect, style, menu, 0);
}
