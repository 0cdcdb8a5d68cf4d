#include "skin/engine/Ground.h"

#include <map>

#include "skin/engine/SkinBase.h"
#include "skin/theme/Resources.h"

namespace skin {
namespace {

thread_local std::map<HWND, COLORREF> t_pages;

bool Encloses(const RECT& outer, const RECT& inner) {
    return outer.left <= inner.left && outer.top <= inner.top && outer.right >= inner.right &&
           outer.bottom >= inner.bottom;
}

// Pages are children of their tab control, or its neighbours that lie on it.
std::optional<COLORREF> PageUnder(HWND window) {
    const HWND parent = GetParent(window);
    for (const auto& [tabs, color] : t_pages) {
        if (tabs == parent || (tabs != window && GetParent(tabs) == parent && StyleOf(tabs) & WS_VISIBLE &&
                               Encloses(RectIn(tabs, nullptr), RectIn(window, nullptr))))
            return color;
    }
    return std::nullopt;
}

// Whatever the parent paints there itself: a picture, a gradient.
void LetParentErase(HWND window, HDC dc, const RECT& part, int opacity) {
    if (opacity < 255) {
        const HDC layer = CreateCompatibleDC(dc);
        const HBITMAP bitmap = CreateCompatibleBitmap(dc, WidthOf(part), HeightOf(part));
        SelectObject(layer, bitmap);
        BitBlt(layer, 0, 0, WidthOf(part), HeightOf(part), dc, part.left, part.top, SRCCOPY);
        SetViewportOrgEx(layer, -part.left, -part.top, nullptr);
        LetParentErase(window, layer, part, 255);
        SetViewportOrgEx(layer, 0, 0, nullptr);
        AlphaBlend(dc, part.left, part.top, WidthOf(part), HeightOf(part), layer, 0, 0, WidthOf(part), HeightOf(part),
                   {AC_SRC_OVER, 0, static_cast<BYTE>(max(opacity, 0)), 0});
        DeleteDC(layer);
        DeleteObject(bitmap);
        return;
    }
    const HWND parent = GetParent(window);
    POINT origin{0, 0};
    MapWindowPoints(window, parent, &origin, 1);
    const SavedDC saved(dc, part);
    OffsetViewportOrgEx(dc, -origin.x, -origin.y, nullptr);
    SendMessage(parent, WM_ERASEBKGND, reinterpret_cast<WPARAM>(dc), 0);
}

}  // namespace

void SetPageColor(HWND tabs, std::optional<COLORREF> color) {
    if (color)
        t_pages[tabs] = *color;
    else
        t_pages.erase(tabs);
}

std::optional<COLORREF> GroundColor(HWND window) {
    std::optional<COLORREF> color;
    for (; window; window = GetParent(window)) {
        const bool isChild = StyleOf(window) & WS_CHILD;
        if (CSkinBase* frame = CSkinBase::Of(window); frame && frame->Element().kind == "window") {
            const CSkinElement& element = frame->Element();
            color = element.Shade("background.backgroundColor", GetSysColor(COLOR_BTNFACE));
            if (element.id != element.kind)  // a child dialog in the default look takes what lies under it
                break;
        }
        if (!isChild)
            break;
        if (const std::optional<COLORREF> page = PageUnder(window))
            return page;
    }
    return color;
}

bool IsSystemGround(HBRUSH brush) {
    return !brush || brush == GetSysColorBrush(COLOR_BTNFACE);
}

std::optional<COLORREF> PaintGround(HWND window, HDC dc, const RECT& part, int opacity) {
    const HWND parent = GetParent(window);
    const CSkinBase* parentSkin = CSkinBase::Of(parent);
    const SavedDC saved(dc);
    const COLORREF usual = GetSysColor(COLOR_WINDOWTEXT);
    SetTextColor(dc, usual);
    const auto context = reinterpret_cast<WPARAM>(dc);
    const auto brush =
        reinterpret_cast<HBRUSH>(parentSkin ? parentSkin->Program(WM_CTLCOLORSTATIC, context, Address(window))
                                            : SendMessage(parent, WM_CTLCOLORSTATIC, context, Address(window)));
    const COLORREF text = GetTextColor(dc);
    if (!IsSystemGround(brush) && brush != GetStockObject(NULL_BRUSH)) {
        FillRect(dc, &part, brush);
    } else {
        Fill(dc, part, GroundColor(window).value_or(GetSysColor(COLOR_BTNFACE)));
        if (!PageUnder(window))
            LetParentErase(window, dc, part, opacity);
    }
    return text == usual ? std::nullopt : std::optional(text);
}

void ExcludeSiblings(HWND window, HDC dc) {
    const RECT own = RectIn(window, window);
    for (HWND other = GetWindow(window, GW_HWNDFIRST); other; other = GetWindow(other, GW_HWNDNEXT)) {
        if (const RECT place = RectIn(other, window); StyleOf(other) & WS_VISIBLE && !Encloses(place, own))
            Exclude(dc, place);
    }
}

}  // namespace skin
