#include "skin/controls/ToolBars.h"

#include "platform/user/BarControls.h"
#include "skin/engine/Dispatch.h"

namespace skin {
namespace {

constexpr int c_gripBand = 9, c_arrowWidth = 12, c_padding = 4, c_statusMargin = 6;
constexpr RECT c_buttonEdges{5, 5, 5, 5};

// Grey, and half as strong.
void Fade(gdi::Pixels& pixels) {
    for (int y = 0; y < pixels.Height(); ++y) {
        for (uint32_t *pixel = pixels.Row(y), *end = pixel + pixels.Width(); pixel != end; ++pixel) {
            const uint32_t grey = (30 * (*pixel >> 16 & 0xFF) + 59 * (*pixel >> 8 & 0xFF) + 11 * (*pixel & 0xFF)) / 200;
            *pixel = (*pixel >> 25) << 24 | grey * 0x010101;
        }
    }
}

}  // namespace

void CSkinReBarCtrlSB::ApplySkin() {
    if (m_element.kind == "rebar")
        SubclassChildren(m_window);
}

std::string CSkinReBarCtrlSB::Way() const {
    return Client().bottom > Client().right ? "Vert" : "Horiz";
}

void CSkinReBarCtrlSB::PaintBackground(HDC dc, const RECT& client, const Picture& picture) const {
    Fill(dc, client, m_element.Shade("backgroundColor", GetSysColor(COLOR_BTNFACE)));
    picture.Draw9Grid(dc, client, {1, 1, 1, 1});
}

void CSkinReBarCtrlSB::Paint(HDC dc, const RECT& client) {
    for (HWND child = GetWindow(m_window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (StyleOf(child) & WS_VISIBLE)
            Exclude(dc, RectIn(child, m_window));
    }
    PaintBackground(dc, client,
                    m_element.Image("imageBackground" + Way()).Or(m_element.Image("bmpBackground" + Way())));
    m_element.Image("imageDrop" + Way())
        .DrawCentered(dc,
                      Way() == "Vert" ? RECT{0, 0, client.right, c_gripBand} : RECT{0, 0, c_gripBand, client.bottom});
}

void CSkinToolBarCtrlSB::Paint(HDC dc, const RECT& client) {
    PaintBackground(dc, client, m_element.Image("imageBackground" + Way()));
    TBBUTTON button;
    for (int i = 0; Ask(TB_GETBUTTON, i, Address(&button)); ++i) {
        RECT rect;
        if (button.fsState & TBSTATE_HIDDEN || !Ask(TB_GETITEMRECT, i, Address(&rect)))
            continue;
        if (button.fsStyle & BTNS_SEP)
            m_element.Image("imageSeparator" + Way()).DrawCentered(dc, rect);
        else
            DrawButton(dc, button, rect);
    }
}

Picture CSkinToolBarCtrlSB::ImageOf(const TBBUTTON& button, bool isEnabled, bool isHot) const {
    const LRESULT special = !isEnabled ? Ask(TB_GETDISABLEDIMAGELIST) : isHot ? Ask(TB_GETHOTIMAGELIST) : 0;
    const auto images = reinterpret_cast<HIMAGELIST>(special ? special : Ask(TB_GETIMAGELIST));
    const HICON icon = button.iBitmap >= 0 ? ImageList_GetIcon(images, button.iBitmap, ILD_TRANSPARENT) : nullptr;
    CxImage image;
    if (!icon)
        return {};
    if (image.CreateFromHICON(icon) && !isEnabled && !special)
        Fade(*image.Pixels());
    DestroyIcon(icon);
    return Picture(image);
}

void CSkinToolBarCtrlSB::DrawButton(HDC dc, const TBBUTTON& button, RECT rect) const {
    const bool isEnabled = IsEnabled() && button.fsState & TBSTATE_ENABLED, isHot = IsHot(rect);
    const bool isDown = button.fsState & (TBSTATE_CHECKED | TBSTATE_PRESSED);
    if ((isEnabled && (isDown || isHot)) || !(Style() & TBSTYLE_FLAT)) {
        const char* state = !isEnabled ? "bmpButtonDisable"
                            : isDown   ? "bmpButtonDown"
                            : isHot    ? "bmpButtonOver"
                                       : "bmpButtonNormal";
        m_element.Image(state).Draw9Grid(dc, Inset(rect, 1, 1), c_buttonEdges);
    }
    const COLORREF color = isEnabled ? m_element.Color("textColor") : GetSysColor(COLOR_GRAYTEXT);
    const LRESULT extended = Ask(TB_GETEXTENDEDSTYLE);
    if (button.fsStyle & BTNS_WHOLEDROPDOWN || (button.fsStyle & BTNS_DROPDOWN && extended & TBSTYLE_EX_DRAWDDARROWS)) {
        rect.right -= c_arrowWidth;
        for (int row = 0, y = (rect.top + rect.bottom) / 2 - 1; row < 3; ++row, ++y)
            Fill(dc, {rect.right + 2 + row, y, rect.right + 7 - row, y + 1}, color);
    }
    const bool hasText = button.iString && (!(extended & TBSTYLE_EX_MIXEDBUTTONS) || button.fsStyle & BTNS_SHOWTEXT);
    const std::string text = hasText ? reinterpret_cast<const char*>(button.iString) : "";
    const Picture image = ImageOf(button, isEnabled, isHot);
    RECT imageRoom = rect;
    if (image && !text.empty() && Style() & TBSTYLE_LIST) {
        imageRoom.right = rect.left + image.Width() + 2 * c_padding;
        rect.left = imageRoom.right - c_padding;
    } else if (image && !text.empty()) {
        imageRoom.bottom = rect.top = imageRoom.bottom - TextSize(dc, text).cy - c_padding;
    }
    image.DrawCentered(dc, imageRoom);
    Write(dc, text, rect, c_oneLine | DT_CENTER, color);
}

void CSkinStatusBarSB::Paint(HDC dc, const RECT& client) {
    PaintBackground(dc, client, m_element.Image("bmpBackground"));
    const Picture separator = m_element.Image("imageSeparator"), grip = m_element.Image("imageSizelogo");
    const LRESULT count = Ask(SB_GETPARTS);
    for (int part = 0, lastLeft = -1; part < count; ++part) {
        RECT rect{};
        Ask(SB_GETRECT, part, Address(&rect));
        if (rect.left <= lastLeft)
            continue;
        lastLeft = rect.left;
        rect.top = client.top;
        DrawPart(dc, part, rect);
        if (part + 1 < count)
            separator.DrawCentered(dc, {rect.right - separator.Width(), rect.top, rect.right, rect.bottom});
    }
    if (Style() & SBARS_SIZEGRIP)
        grip.Draw(dc, client.right - grip.Width() - 2, client.bottom - grip.Height() - 2);
}

void CSkinStatusBarSB::DrawPart(HDC dc, int part, RECT rect) const {
    const SavedDC saved(dc, rect);
    if (const auto icon = reinterpret_cast<HICON>(Ask(SB_GETICON, part))) {
        const int side = GetSystemMetrics(SM_CXSMICON);
        DrawIconEx(dc, rect.left + 2, rect.top + (HeightOf(rect) - side) / 2, icon, side, side, 0, nullptr, DI_NORMAL);
        rect.left += side + 2;
    }
    const LRESULT lengthAndKind = Ask(SB_GETTEXTLENGTH, part);
    std::string text(LOWORD(lengthAndKind) + 1u, 0);
    const LRESULT data = Ask(SB_GETTEXT, part, Address(text.data()));
    if (HIWORD(lengthAndKind) & SBT_OWNERDRAW) {
        DRAWITEMSTRUCT item{0,
                            static_cast<UINT>(GetDlgCtrlID(m_window)),
                            static_cast<UINT>(part),
                            ODA_DRAWENTIRE,
                            0,
                            m_window,
                            dc,
                            rect,
                            static_cast<ULONG_PTR>(data)};
        SendMessage(GetParent(m_window), WM_DRAWITEM, item.CtlID, Address(&item));
        return;
    }
    text.pop_back();
    Write(dc, text, Inset(rect, c_statusMargin, 0), c_cellText, m_element.Color("textColor"));
}

}  // namespace skin
