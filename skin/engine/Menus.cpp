#include "skin/engine/Menus.h"

#include <algorithm>
#include <mutex>
#include <optional>

#include "platform/user/MenuData.h"
#include "skin/engine/Drawing.h"
#include "skin/theme/Resources.h"

namespace skin {
namespace {

using user::MenuItem;

constexpr int c_padding = 3;    // above the first item and below the last
constexpr int c_textGap = 30;   // behind the longest text: room for an arrow
constexpr int c_keyMargin = 6;  // behind the keys
constexpr int c_narrowest = 110;

std::mutex g_lock;
std::string g_name;
int g_threads = 0;  // that have the skin on
MenuPainter* g_before = nullptr;

thread_local bool t_isOn = false;
thread_local std::optional<CSkinElement> t_look, t_firstLook;
thread_local HMENU t_firstMenu = nullptr;

void DrawTick(HDC dc, POINT middle, bool isRadio, COLORREF color) {
    const auto [x, y] = middle;
    if (isRadio) {
        Fill(dc, {x - 2, y - 3, x + 2, y + 3}, color);
        Fill(dc, {x - 3, y - 2, x + 3, y + 2}, color);
        return;
    }
    for (int i = 0; i < 8; ++i) {
        const int top = i < 3 ? y - 1 + i : y + 3 - i;
        Fill(dc, {x - 4 + i, top, x - 3 + i, top + 2}, color);
    }
}

void DrawArrow(HDC dc, int right, int middle, COLORREF color) {
    for (int i = 0; i < 4; ++i)
        Fill(dc, {right - 8 + i, middle - 3 + i, right - 7 + i, middle + 4 - i}, color);
}

HFONT BoldFont() {
    static const HFONT s_font = [] {
        LOGFONT font{};
        GetObject(GetStockObject(DEFAULT_GUI_FONT), sizeof(font), &font);
        font.lfWeight = FW_BOLD;
        return CreateFontIndirect(&font);
    }();
    return s_font;
}

// Bitmaps of menus have magenta where nothing is.
Picture PictureOf(HBITMAP bitmap) {
    CxImage image;
    if (!bitmap || !image.CreateFromHBITMAP(bitmap))
        return {};
    const gdi::PixelsPtr pixels = image.Pixels();
    for (int y = 0; y < pixels->Height(); ++y)
        std::replace(pixels->Row(y), pixels->Row(y) + pixels->Width(), gdi::PixelFromColor(c_keyColor), 0u);
    return Picture(CxImage::FromPixels(pixels, true));
}

class Painter : public MenuPainter {
public:
    RECT Border(HMENU menu) override {
        if (!t_look)
            return PlainMenuPainter()->Border(menu);
        if (!t_firstMenu)  // the first question about a menu that opens
            t_firstMenu = menu;
        const RECT border = Look(menu).Rect("borderWidth", 2);
        return {border.left, border.top + c_padding, border.right, border.bottom + c_padding};
    }

    SIZE MeasureItem(HDC dc, HMENU menu, int position, int& keys) override {
        if (!t_look)
            return PlainMenuPainter()->MeasureItem(dc, menu, position, keys);
        const CSkinElement& look = Look(menu);
        const MenuItem& item = *user::FindItem(menu, position);
        if (item.IsSeparator())
            return {c_narrowest, look.Image("imageSeparator").Height()};
        const SavedDC saved(dc);
        SelectFont(dc, look, item);
        const std::string keyText = user::ShortcutOf(item);
        keys = keyText.empty() ? 0 : TextSize(dc, keyText).cx + c_keyMargin;
        const int width = TextLeft(look) + TextSize(dc, user::LabelOf(item)).cx + c_textGap;
        const int height = look.Image("itemBackgroundOverImage").Height();
        return {std::max(width, c_narrowest) + keys, height ? height : GetSystemMetrics(SM_CYMENU)};
    }

    void PaintFrame(HWND window, HDC dc, HMENU menu, const RECT& rect) override {
        if (!t_look)
            return PlainMenuPainter()->PaintFrame(window, dc, menu, rect);
        const CSkinElement& look = Look(menu);
        const RECT border = look.Rect("borderWidth", 2), inner = Inside(rect, border);
        const Picture ground = look.Image("imageBackground");
        Fill(dc, rect, GetSysColor(COLOR_MENU));
        const RECT from = Inside(ground.Bounds(), border);
        RECT grid = look.Rect("border9grid", 6);
        if (grid.left >= WidthOf(from))
            grid.left = 0;
        ground.Draw9GridPart(dc, inner, grid, from);
        const SavedDC saved(dc);
        Exclude(dc, inner);
        DrawEdges(dc, ground, rect, Corners(look));
    }

    void PaintItem(HWND window, HDC dc, const Item& place) override {
        if (!t_look)
            return PlainMenuPainter()->PaintItem(window, dc, place);
        const CSkinElement& look = Look(place.menu);
        const MenuItem& item = *user::FindItem(place.menu, place.position);
        const RECT& rect = place.rect;
        if (item.IsOwnerDrawn())
            return PaintArrow(dc, look, rect,
                              look.Color(item.IsEnabled() ? "itemTextNormalColor" : "itemTextDisableColor"));
        const int ends = std::max(look.Number("partOffset"), 5);
        if (item.IsSeparator())
            return look.Image("imageSeparator").DrawThreePart(dc, Inset(rect, 3, 0), ends, ends);
        const bool isLit = place.selected && item.IsEnabled();
        if (isLit)
            look.Image("itemBackgroundOverImage").DrawThreePart(dc, rect, ends, ends);
        const COLORREF color = look.Color(!item.IsEnabled() ? "itemTextDisableColor"
                                          : isLit           ? "itemTextOverColor"
                                                            : "itemTextNormalColor");
        const SavedDC saved(dc);
        SelectFont(dc, look, item);
        const RECT text{rect.left + TextLeft(look), rect.top, rect.right - c_keyMargin, rect.bottom};
        Write(dc, user::LabelOf(item), text, c_oneLine, color);
        Write(dc, user::ShortcutOf(item), text, c_oneLine | DT_RIGHT,
              isLit || !item.IsEnabled() ? color : look.Color("itemKeyColor", color));
        PaintMark(dc, item, {rect.left, rect.top, text.left - 2, rect.bottom}, color);
        if (item.popup)
            PaintArrow(dc, look, rect, color);
    }

    void Showing(HWND window, HMENU menu) override {
        if (t_look)
            Shape(window, Look(menu));
        const int alpha = t_look ? Look(menu).Number("backgroundAlpha") : 0;
        if (alpha <= 0 || alpha >= 255)
            return;
        SetWindowLong(window, GWL_EXSTYLE, ExStyleOf(window) | WS_EX_LAYERED);
        SetLayeredWindowAttributes(window, 0, static_cast<BYTE>(alpha), LWA_ALPHA);
    }

    void Closing(HWND, HMENU menu) override {
        if (menu == t_firstMenu)
            t_firstMenu = nullptr;
    }

private:
    static const CSkinElement& Look(HMENU menu) { return menu == t_firstMenu && t_firstLook ? *t_firstLook : *t_look; }
    static RECT Corners(const CSkinElement& look) {
        return Widest(look.Rect("borderOffset", 6), look.Rect("borderWidth", 2));
    }
    static void Shape(HWND window, const CSkinElement& look) {
        const RECT whole = WholeRect(window);
        const HRGN rectangle = CreateRectRgnIndirect(&whole);
        const HRGN shape =
            ShapeOf(look.Image("imageBackground"), whole, Corners(look), look.Rect("borderWidth", 2), false);
        const bool isCut = !EqualRgn(shape, rectangle);
        DeleteObject(rectangle);
        if (isCut)
            SetWindowRgn(window, shape, FALSE);
        else
            DeleteObject(shape);
    }
    static int TextLeft(const CSkinElement& look) { return look.Rect("border9grid", 6).left + 2; }
    static void SelectFont(HDC dc, const CSkinElement& look, const MenuItem& item) {
        SelectObject(dc, look.Font()                ? look.Font()
                         : item.state & MFS_DEFAULT ? BoldFont()
                                                    : GetStockObject(DEFAULT_GUI_FONT));
    }

    static void PaintArrow(HDC dc, const CSkinElement& look, const RECT& rect, COLORREF color) {
        if (const Picture arrow = look.Image("imagePupArrow"))
            arrow.DrawCentered(dc, {rect.right - 2 - arrow.Width(), rect.top, rect.right - 2, rect.bottom});
        else
            DrawArrow(dc, rect.right - 2, (rect.top + rect.bottom) / 2, color);
    }

    static void PaintMark(HDC dc, const MenuItem& item, const RECT& room, COLORREF color) {
        const bool isChecked = item.state & MFS_CHECKED;
        const POINT middle{(room.left + room.right) / 2, (room.top + room.bottom) / 2};
        const Picture picture = Resources()
                                    .GetMenuImage(item.popup ? item.text : std::to_string(item.id))
                                    .Or(PictureOf(item.picture ? item.picture
                                                  : isChecked  ? item.checked
                                                               : item.unchecked));
        if (picture)
            picture.DrawCentered(dc, room);
        else if (!user::DrawMenuSign(dc, item, middle, color) && isChecked)
            DrawTick(dc, middle, item.type & MFT_RADIOCHECK, color);
    }
};

}  // namespace

bool EnableMenuSkin(bool on) {
    static Painter s_painter;
    if (on == t_isOn)
        return false;
    t_isOn = on;
    const std::lock_guard guard(g_lock);
    t_firstMenu = nullptr;
    t_look = on ? Resources().GetElement("menu", g_name) : std::nullopt;
    t_firstLook = t_look && t_look->Has("mainMenuXmlLabel")
                      ? Resources().GetElement("menu", t_look->Text("mainMenuXmlLabel"))
                      : std::nullopt;
    if (on && g_threads++ == 0)
        g_before = SetMenuPainter(&s_painter);
    if (!on && --g_threads == 0)
        SetMenuPainter(g_before);
    return on;
}

bool SetCurrentMenuSkin(const std::string& name) {
    if (!Resources().GetElement("menu", name))
        return false;
    {
        const std::lock_guard guard(g_lock);
        g_name = name;
    }
    if (t_isOn) {
        EnableMenuSkin(false);
        EnableMenuSkin(true);
    }
    return true;
}

}  // namespace skin
