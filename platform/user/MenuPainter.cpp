/*
 * Draws menus in plain colours through the MenuPainter interface. MeasureItem gives an entry's
 * size as mark column, label, gap and shortcut, and PaintItem draws the same parts at the text and
 * shortcut columns handed to it, so the widths in one and the drawing in the other have to agree.
 * PlainMenuPainter hands out the single painter, which keeps no state. DrawMenuSign stands apart
 * and draws the small signs of system menu entries.
 */
#include "platform/gdi/Gdi.h"
#include "platform/user/MenuData.h"
#include "platform/user/MenuSigns.h"
#include "platform/user/System.h"
#include "platform/user/Window.h"

// How menus look without a skin.
namespace user {
namespace {

constexpr COLORREF c_back = RGB(0xFB, 0xFB, 0xFB), c_frame = RGB(0xA6, 0xAE, 0xB8), c_line = RGB(0xDC, 0xDF, 0xE3),
                   c_selected = RGB(0xD3, 0xE5, 0xF7);
constexpr int c_check = 28, c_arrow = 22, c_gap = 24, c_itemHeight = 23, c_separatorHeight = 7;

void Fill(HDC context, const RECT& rect, COLORREF color) {
    const HBRUSH brush = CreateSolidBrush(color);
    FillRect(context, &rect, brush);
    DeleteObject(brush);
}

// Selects the system's menu font for as long as it lives.
class MenuFont {
public:
    MenuFont(HDC context, bool bold) : m_context(context) {
        NONCLIENTMETRICS metrics{};
        metrics.cbSize = sizeof(metrics);
        SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof(metrics), &metrics, 0);
        if (bold)
            metrics.lfMenuFont.lfWeight = 700;
        m_font = CreateFontIndirect(&metrics.lfMenuFont);
        m_before = SelectObject(context, m_font);
    }
    ~MenuFont() {
        // The font has to leave the context before it is deleted, as GDI does not delete a
        // selected object.
        SelectObject(m_context, m_before);
        DeleteObject(m_font);
    }
    // A copy would delete the same font twice.
    MenuFont(const MenuFont&) = delete;

private:
    HDC m_context;
    HFONT m_font;
    HGDIOBJ m_before;
};

int TextWidth(HDC context, const std::string& text) {
    RECT rect{0, 0, 0, 0};
    // DT_CALCRECT draws nothing and only widens rect; a single "&" takes no width, just as when
    // PaintItem draws the label.
    DrawText(context, text.c_str(), -1, &rect, DT_SINGLELINE | DT_CALCRECT);
    return rect.right;
}

class PlainPainter : public MenuPainter {
public:
    RECT Border(HMENU) override { return {3, 4, 3, 4}; }

    SIZE MeasureItem(HDC context, HMENU menu, int position, int& shortcut) override {
        const MenuItem& item = *FindItem(menu, position);
        if (item.IsSeparator())
            return {c_check + c_arrow, c_separatorHeight};
        // Default entries are measured in bold because PaintItem draws them so.
        MenuFont font(context, item.state & MFS_DEFAULT);
        const std::string keys = ShortcutOf(item);
        shortcut = keys.empty() ? 0 : TextWidth(context, keys) + c_arrow;
        // The total includes the shortcut part, which MenuColumns takes off again: a label of 60
        // and keys of 40 give a shortcut of 62 and a width of 28 + 60 + 24 + 62 = 174.
        return {c_check + TextWidth(context, LabelOf(item)) + c_gap + (shortcut ? shortcut : 0), c_itemHeight};
    }

    void PaintFrame(HWND, HDC context, HMENU, const RECT& rect) override {
        Fill(context, rect, c_back);
        const HBRUSH brush = CreateSolidBrush(c_frame);
        FrameRect(context, &rect, brush);
        DeleteObject(brush);
    }

    void PaintItem(HWND, HDC context, const Item& place) override {
        const MenuItem& item = *FindItem(place.menu, place.position);
        if (item.IsSeparator()) {
            const int y = (place.rect.top + place.rect.bottom) / 2;
            Fill(context, {place.textColumn, y, place.rect.right, y + 1}, c_line);
            return;
        }
        const bool enabled = item.IsEnabled();
        // An owner-drawn entry gets nothing but the arrow here, no highlight, label or mark.
        if (item.IsOwnerDrawn())
            return PaintArrow(context, place.rect, enabled);
        if (place.selected)
            Fill(context, place.rect, enabled ? c_selected : RGB(0xEC, 0xEE, 0xF0));
        MenuFont font(context, item.state & MFS_DEFAULT);
        SetBkMode(context, TRANSPARENT);
        SetTextColor(context, enabled ? GetSysColor(COLOR_MENUTEXT) : GetSysColor(COLOR_GRAYTEXT));
        RECT text = place.rect;
        text.left = place.textColumn;
        DrawText(context, LabelOf(item).c_str(), -1, &text, DT_SINGLELINE | DT_VCENTER);
        // With 0 there is no shortcut column, the value ShortcutsOf gives for a column without
        // shortcuts.
        if (place.shortcutColumn) {
            text.left = place.shortcutColumn;
            DrawText(context, ShortcutOf(item).c_str(), -1, &text, DT_SINGLELINE | DT_VCENTER);
        }
        PaintMark(context, item, place);
        if (item.popup)
            PaintArrow(context, place.rect, enabled);
    }

private:
    static void PaintMark(HDC context, const MenuItem& item, const Item& place) {
        const int x = (place.rect.left + place.textColumn) / 2, y = (place.rect.top + place.rect.bottom) / 2;
        const bool checked = item.state & MFS_CHECKED;
        const COLORREF color = GetSysColor(item.IsEnabled() ? COLOR_MENUTEXT : COLOR_GRAYTEXT);
        // Asked first because the system signs are special handle values, not bitmaps that
        // GetObject and BitBlt could use.
        if (DrawMenuSign(context, item, {x, y}, color))
            return;
        // The entry's own picture wins over the check bitmaps, so the checked state then does not
        // show.
        if (const HBITMAP picture = item.picture ? item.picture : checked ? item.checked : item.unchecked) {
            BITMAP size{};
            GetObject(picture, sizeof(size), &size);
            const HDC source = CreateCompatibleDC(context);
            const HGDIOBJ before = SelectObject(source, picture);
            BitBlt(context, x - size.bmWidth / 2, y - size.bmHeight / 2, size.bmWidth, size.bmHeight, source, 0, 0,
                   SRCCOPY);
            SelectObject(source, before);
            DeleteDC(source);
            return;
        }
        if (!checked)
            return;
        if (item.type & MFT_RADIOCHECK) {
            // Two crossed rectangles, 4 by 6 and 6 by 4, make a dot of 6 by 6 without corners.
            Fill(context, {x - 2, y - 3, x + 2, y + 3}, color);
            Fill(context, {x - 3, y - 2, x + 3, y + 2}, color);
            return;
        }
        for (int i = 0; i < 8; ++i) {
            // The tick goes down for three columns, with tops at y - 1, y and y + 1, then up for
            // five, from y to y - 4.
            const int top = i < 3 ? y - 1 + i : y + 3 - i;
            Fill(context, {x - 4 + i, top, x - 3 + i, top + 2}, color);
        }
    }

    static void PaintArrow(HDC context, const RECT& rect, bool enabled) {
        const int y = (rect.top + rect.bottom) / 2;
        // Four columns of height 7, 5, 3 and 1 make a triangle pointing right, within the last 12
        // pixels of the entry.
        for (int i = 0; i < 4; ++i)
            Fill(context, {rect.right - 12 + i, y - 3 + i, rect.right - 11 + i, y + 4 - i},
                 GetSysColor(enabled ? COLOR_MENUTEXT : COLOR_GRAYTEXT));
    }
};

}  // namespace

bool DrawMenuSign(HDC context, const MenuItem& item, POINT middle, COLORREF color) {
    struct Sign {
        HBITMAP picture;
        uint8_t rows[8];  // the highest bit is on the left
    };
    static const Sign s_signs[] = {{HBMMENU_POPUP_RESTORE, {0x3F, 0x01, 0xFD, 0xFD, 0xCD, 0xCD, 0xFC, 0xFC}},
                                   {HBMMENU_POPUP_MINIMIZE, {0, 0, 0, 0xFF, 0xFF, 0, 0, 0}},
                                   {HBMMENU_POPUP_CLOSE, {0x63, 0x77, 0x3E, 0x1C, 0x1C, 0x3E, 0x77, 0x63}},
                                   {HBMMENU_POPUP_MAXIMIZE, {0, 0xFF, 0xFF, 0xC3, 0xC3, 0xC3, 0xFF, 0xFF}}};
    for (const Sign& sign : s_signs) {
        if (sign.picture != item.picture)
            continue;
        for (int at = 0; at < 64; ++at) {
            // The shift binds before the and: pixel 10 is row 1, column 2, tested with 0x80 >> 2 =
            // 0x20.
            if (sign.rows[at / 8] & 0x80 >> at % 8)
                SetPixel(context, middle.x - 4 + at % 8, middle.y - 4 + at / 8, color);
        }
        return true;
    }
    return false;
}

}  // namespace user

MenuPainter* PlainMenuPainter() {
    static user::PlainPainter s_painter;
    return &s_painter;
}
