#include "skin/controls/Static.h"

#include "platform/user/ControlNumbers.h"
#include "skin/engine/Ground.h"

namespace skin {
namespace {

bool IsTextOrIcon(DWORD style) {
    const DWORD type = style & SS_TYPEMASK;
    return type <= SS_ICON || type == SS_LEFTNOWORDWRAP;
}

UINT FormatOf(DWORD style) {
    const DWORD type = style & SS_TYPEMASK;
    UINT format =
        DT_EXPANDTABS | (style & SS_NOPREFIX ? DT_NOPREFIX : 0) | (style & SS_EDITCONTROL ? DT_EDITCONTROL : 0);
    format |= type == SS_CENTER ? DT_CENTER : type == SS_RIGHT ? DT_RIGHT : 0;
    if (style & SS_CENTERIMAGE)
        format |= c_oneLine;
    if (const DWORD cut = style & SS_ELLIPSISMASK)
        format |= DT_SINGLELINE | (cut == SS_PATHELLIPSIS ? DT_PATH_ELLIPSIS : DT_END_ELLIPSIS);
    return format & DT_SINGLELINE || type == SS_LEFTNOWORDWRAP ? format : format | DT_WORDBREAK | DT_EXTERNALLEADING;
}

}  // namespace

bool CSkinStaticSB::Accepts(HWND window) {
    return IsTextOrIcon(StyleOf(window)) && ExStyleOf(window) & WS_EX_NOPARENTNOTIFY;
}

// A label without a number has nobody who would listen, and would only take clicks from what it overlaps.
void CSkinStaticSB::ApplySkin() {
    if (static_cast<short>(GetDlgCtrlID(m_window)) != -1)
        SetWindowLong(m_window, GWL_STYLE, Style() | SS_NOTIFY);
}

bool CSkinStaticSB::Paints() const {
    return IsTextOrIcon(Style());
}

void CSkinStaticSB::Paint(HDC dc, const RECT& client) {
    const std::optional<COLORREF> programs = PaintGround(m_window, dc, client);
    const bool isIcon = (Style() & SS_TYPEMASK) == SS_ICON;
    if (CxImage icon; isIcon && icon.CreateFromHICON(reinterpret_cast<HICON>(Ask(STM_GETICON)))) {
        if (Style() & SS_CENTERIMAGE)
            Picture(icon).DrawCentered(dc, client);
        else
            icon.Draw(dc, client);
    }
    m_items.DrawChildren(dc, *this, client, StateBits(CurrentState()));
    if (isIcon)
        return;
    const COLORREF color = IsEnabled() ? m_color.value_or(TextColor("textColor", programs))
                                       : m_element.Color("textDisableColor", GetSysColor(COLOR_GRAYTEXT));
    Write(dc, TextOf(m_window), client, FormatOf(Style()), color);
}

}  // namespace skin
