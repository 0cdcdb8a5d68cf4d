// The exported functions that change the look of one control.
#include "skin/Facette.h"
#include "skin/controls/Buttons.h"
#include "skin/controls/Fields.h"
#include "skin/controls/Static.h"
#include "skin/controls/Tabs.h"
#include "skin/engine/Exports.h"
#include "skin/theme/Resources.h"

using namespace skin;

namespace {

int SetAttribute(HWND window, const char* name, const std::string& value, int redraw) {
    return ChangeSkin(window, redraw, [&](CSkinBase& skin) { skin.Element().Set(name, value); });
}

}  // namespace

#define FONT_FUNCTIONS(Kind)                                                                    \
    int Facette_##Kind##_SetFontEx(HWND window, HFONT font, int redraw) {                       \
        return ChangeSkin(window, redraw, [&](CSkinBase& skin) { skin.SetFont(font); });        \
    }                                                                                           \
    int Facette_##Kind##_SetFont(HWND window, const char* fontName, int redraw) {               \
        return Facette_##Kind##_SetFontEx(window, Resources().GetFont(Text(fontName)), redraw); \
    }

FONT_FUNCTIONS(Button)
FONT_FUNCTIONS(Check)
FONT_FUNCTIONS(Radio)
FONT_FUNCTIONS(GroupBox)
FONT_FUNCTIONS(TabCtrl)
FONT_FUNCTIONS(Static)
FONT_FUNCTIONS(Edit)

#define POINTER_FUNCTIONS(Kind)                                                                      \
    int Facette_##Kind##_SetCursor(HWND window, HCURSOR cursor) {                                    \
        return ChangeSkin(window, FALSE, [&](CSkinBase& skin) { skin.SetOwnCursor(cursor); });       \
    }                                                                                                \
    int Facette_##Kind##_SetToolTipText(HWND window, const char* text) {                             \
        return ChangeSkin(window, FALSE, [&](CSkinBase& skin) { skin.SetToolTipText(Text(text)); }); \
    }

POINTER_FUNCTIONS(Button)
POINTER_FUNCTIONS(Check)
POINTER_FUNCTIONS(Radio)
POINTER_FUNCTIONS(Static)

int Facette_Button_EnableLockState(HWND window, int lock) {
    return ChangeSkin<CSkinButtonSB>(window, FALSE, [&](CSkinButtonSB& button) { button.SetLockState(lock); });
}

int Facette_Static_SetTextColor(HWND window, COLORREF color, int redraw) {
    return ChangeSkin<CSkinStaticSB>(window, redraw, [&](CSkinStaticSB& label) { label.SetTextColor(color); });
}

int Facette_Edit_SetTextColor(HWND window, COLORREF color, int redraw) {
    return SetAttribute(window, "textColor", ColorText(color), redraw);
}

int Facette_Edit_SetBackgroundColor(HWND window, COLORREF enabled, COLORREF disabled, int redraw) {
    return SetAttribute(window, "backgroundNormalColor", ColorText(enabled), FALSE) &&
           SetAttribute(window, "backgroundDisableColor", ColorText(disabled), redraw);
}

int Facette_ComboBox_SetFontEx(HWND window, HFONT font, int redraw) {
    return ChangeSkin<CSkinComboBoxSB>(window, redraw, [&](CSkinComboBoxSB& combo) {
        SendMessage(combo.EditField(), WM_SETFONT, reinterpret_cast<WPARAM>(font), FALSE);
        return combo.EditField();
    });
}

int Facette_ComboBox_SetFont(HWND window, const char* fontName, int redraw) {
    return Facette_ComboBox_SetFontEx(window, Resources().GetFont(Text(fontName)), redraw);
}

int Facette_ComboBox_SetTextColor(HWND window, COLORREF color) {
    return SetAttribute(window, "textColor", ColorText(color), TRUE);
}

int Facette_GroupBox_SetTextColor(HWND window, COLORREF color, int redraw) {
    return SetAttribute(window, "textColor", ColorText(color), redraw);
}

int Facette_GroupBox_SetBorderColor(HWND window, COLORREF color, int redraw) {
    return SetAttribute(window, "borderColor", ColorText(color), redraw);
}

int Facette_GroupBox_SetRoundRgn(HWND window, int corner, int redraw) {
    return SetAttribute(window, "borderRound", std::to_string(corner), redraw);
}

int Facette_GroupBox_SetTitleText(HWND window, const char* text) {
    return ChangeSkin(window, TRUE, [&](CSkinBase&) { SetWindowText(window, Text(text).c_str()); });
}

int Facette_GroupBox_SetLogoImage(HWND window, const char* picture, int redraw) {
    return SetAttribute(window, "imagelogo", Text(picture), redraw);
}

int Facette_GroupBox_SetLogoImageEx(HWND window, const char* path, int redraw) {
    Resources().AddImageFile(Text(path));
    return Resources().GetImage(Text(path)) && Facette_GroupBox_SetLogoImage(window, path, redraw);
}

int Facette_TabCtrl_SetItemImage(HWND window, int tab, const char* picture, int redraw) {
    return ChangeSkin<CSkinTabCtrlSB>(window, redraw,
                                      [&](CSkinTabCtrlSB& tabs) { tabs.SetItemImage(tab, Text(picture)); });
}

int Facette_TabCtrl_SetItemImageEx(HWND window, int tab, const char* path, int redraw) {
    Resources().AddImageFile(Text(path));
    return Resources().GetImage(Text(path)) && Facette_TabCtrl_SetItemImage(window, tab, path, redraw);
}
