#include "skin/controls/Tabs.h"

#include "platform/user/CommonControls.h"
#include "platform/user/Looks.h"
#include "skin/engine/Dispatch.h"
#include "skin/engine/Ground.h"
#include "skin/theme/Resources.h"

namespace skin {

CSkinTabCtrlSB::~CSkinTabCtrlSB() {
    SetPageColor(m_window, std::nullopt);
}

void CSkinTabCtrlSB::ApplySkin() {
    const bool hasPage = m_element.Has("pageColor") && !(Style() & TCS_BUTTONS);
    SetPageColor(m_window, hasPage ? std::optional(m_element.Shade("pageColor")) : std::nullopt);
}

bool CSkinTabCtrlSB::Paints() const {
    return !(Style() & TCS_OWNERDRAWFIXED);
}

RECT CSkinTabCtrlSB::TabRect(int tab) const {
    RECT rect{};
    Ask(TCM_GETITEMRECT, tab, Address(&rect));
    return rect;
}

void CSkinTabCtrlSB::Paint(HDC dc, const RECT& client) {
    if (const HWND arrows = FindWindowEx(m_window, nullptr, UPDOWN_CLASS, nullptr); arrows && !Of(arrows))
        SubclassByClassName(arrows, m_element.Text("spinbuttonSkinLabel"));
    ExcludeSiblings(m_window, dc);
    for (HWND child = GetWindow(m_window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (StyleOf(child) & WS_VISIBLE)
            Exclude(dc, RectIn(child, m_window));
    }
    PaintGround(m_window, dc, client);
    const CSkinElement button =
        Resources().GetElement("button", m_element.Text("pushbuttonSkinLabel")).value_or(CSkinElement());
    const RECT edges = button.Rect("border9grid", 5);
    const int count = static_cast<int>(Ask(TCM_GETITEMCOUNT)), chosen = static_cast<int>(Ask(TCM_GETCURSEL));
    if (Style() & TCS_BUTTONS) {
        for (int i = 0; i < count; ++i) {
            button.Image(i == chosen ? "picDown" : "picNormal").Draw9Grid(dc, TabRect(i), edges);
            DrawContent(dc, i, TabRect(i), i == chosen);
        }
        return;
    }

    // Measured as if the tabs lay in a row; upright ones are turned over the diagonal.
    const bool isUpright = Style() & TCS_VERTICAL, isBelow = Style() & TCS_BOTTOM;
    const auto turned = [&](const RECT& r) { return isUpright ? RECT{r.top, r.left, r.bottom, r.right} : r; };
    const std::string side = std::string("itemBackground") + (isUpright ? (isBelow ? "Right" : "Left")
                                                              : isBelow ? "Bottom"
                                                                        : "Top");
    RECT page = turned(client);
    for (int i = 0; i < count; ++i) {
        const RECT rect = turned(TabRect(i));
        if (isBelow)
            page.bottom = min(page.bottom, rect.top + 1);
        else
            page.top = max(page.top, rect.bottom - 1);
        if (i == chosen || rect.left < 0)
            continue;
        m_element.Image(side + "NormalImage").Draw9Grid(dc, TabRect(i), edges);
        DrawContent(dc, i, TabRect(i), false);
    }
    if (m_element.Has("pageColor"))
        Fill(dc, turned(page), m_element.Shade("pageColor"));
    Outline(dc, turned(page), m_element.Shade("borderColor"), m_element.Number("borderRound"));
    if (RECT rect = turned(TabRect(chosen)); chosen >= 0 && rect.left >= 0) {
        rect = turned(
            {max(rect.left - 2, 0), rect.top - (isBelow ? 0 : 2), rect.right + 2, rect.bottom + (isBelow ? 2 : 0)});
        m_element.Image(side + "CheckedImage").Draw9Grid(dc, rect, edges);
        DrawContent(dc, chosen, rect, true);
        if (const RECT inner = Inset(rect, 4, 4); HasKeyFocus())
            DrawFocusRect(dc, &inner);
    }
}

void CSkinTabCtrlSB::DrawContent(HDC dc, int tab, const RECT& rect, bool isChosen) const {
    char text[1024] = "";
    TCITEM item{TCIF_TEXT | TCIF_IMAGE, 0, 0, text, sizeof(text), -1};
    Ask(TCM_GETITEM, tab, Address(&item));
    const auto own = m_pictures.find(tab);
    const Picture picture = own == m_pictures.end() ? Picture() : Resources().GetImage(own->second);
    const auto images = reinterpret_cast<HIMAGELIST>(Ask(TCM_GETIMAGELIST));
    int width = picture.Width(), height = picture.Height();
    if (!picture && images && item.iImage >= 0)
        ImageList_GetIconSize(images, &width, &height);
    SetTextColor(dc, IsEnabled() ? m_element.Color(isChosen ? "itemTextCheckedColor" : "itemTextNormalColor")
                                 : GetSysColor(COLOR_GRAYTEXT));
    const POINT place = DrawTabText(dc, Style(), rect, text, {width, height});
    if (picture)
        picture.Draw(dc, place.x, place.y);
    else if (width)
        ImageList_Draw(images, item.iImage, dc, place.x, place.y, ILD_TRANSPARENT);
}

}  // namespace skin
