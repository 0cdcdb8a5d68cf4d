#include "skin/controls/Fields.h"

#include <utility>

#include "platform/user/ComboBoxInfo.h"
#include "platform/user/CommonControls.h"
#include "skin/controls/Buttons.h"
#include "skin/controls/ListBox.h"
#include "skin/engine/Dispatch.h"
#include "skin/engine/Ground.h"
#include "skin/engine/Menus.h"
#include "skin/theme/Resources.h"

namespace skin {
namespace {

constexpr int c_buttonWidth = 18, c_textMargin = 3;
constexpr int c_boxLeft = 4;       // of a date's check box
constexpr int c_comboMargins = 6;  // what a combo box adds to the height of its item

// The two pixels around a field. What the picture leaves open shows the field's own ground.
void DrawFieldFrame(HDC dc, const RECT& whole, const CSkinElement& look, bool isLit, COLORREF ground) {
    const SavedDC saved(dc);
    Exclude(dc, Inset(whole, 2, 2));
    const Picture normal = look.Image("bmpFrameNormal");
    Fill(dc, whole, normal ? ground : look.Shade("borderColor2", c_white));
    if (!normal)
        return Outline(dc, whole, look.Shade("borderColor"));
    const RECT corners{look.Number("nmarginleft", 2), 2, look.Number("nmarginright", 2), 2};
    DrawEdges(dc, isLit ? look.Image("bmpFrameOver").Or(normal) : normal, whole, corners);
}

}  // namespace

void CSkinEditSB::ApplySkin() {
    if (m_element.Font())
        SetFont(m_element.Font());
    if (m_element.kind == "ipaddress")  // its fields tell when the pointer leaves
        SubclassChildren(m_window);
    CSkinScroller::ApplySkin();
    if (m_element.kind == "edit" && Client().right < WholeRect(m_window).right &&
        Ask(EM_GETMARGINS) == MAKELRESULT(2, 2))
        Ask(EM_SETMARGINS, EC_LEFTMARGIN, c_textMargin);
}

void CSkinEditSB::RemoveSkin() {
    if (m_plainFont)  // the skin's may go with the skin
        Ask(WM_SETFONT, reinterpret_cast<WPARAM>(m_plainFont));
    CSkinScroller::RemoveSkin();
}

// The control measures with its font, so it must know it.
void CSkinEditSB::SetFont(HFONT font) {
    if (!m_plainFont)
        m_plainFont = reinterpret_cast<HFONT>(Ask(WM_GETFONT));
    Ask(WM_SETFONT, reinterpret_cast<WPARAM>(font ? font : m_plainFont), TRUE);
}

COLORREF CSkinEditSB::FieldColor() const {
    const bool isWritable = IsEnabled() && !(m_element.kind == "edit" && Style() & ES_READONLY);
    const COLORREF usual = isWritable ? c_white : GetSysColor(COLOR_BTNFACE);
    const COLORREF color = m_element.Color(isWritable ? "backgroundNormalColor" : "backgroundDisableColor");
    if (m_element.IsTrue("transparent"))
        return GroundColor(m_window).value_or(usual);
    return color ? color : usual;  // black means none
}

HBRUSH CSkinEditSB::OwnColors(HDC dc) const {
    if (GetTextColor(dc) == GetSysColor(COLOR_WINDOWTEXT) && m_element.Has("textColor"))
        SetTextColor(dc, m_element.Color("textColor"));
    SetBkColor(dc, FieldColor());
    return Resources().GetBrush(FieldColor());
}

void CSkinEditSB::DrawBorder(HDC dc, const RECT& whole) {
    DrawFieldFrame(dc, whole, m_element, m_isLit && IsEnabled(), FieldColor());
}

// The pointer may have gone into a part of the control that is a window of its own.
void CSkinEditSB::PointerChanged() {
    POINT at;
    GetCursorPos(&at);
    const bool isLit = IsHot() || IsChild(m_window, WindowFromPoint(at));
    if (std::exchange(m_isLit, isLit) != isLit)
        RedrawBorder();
    if (CSkinEditSB* whole = Of<CSkinEditSB>(GetParent(m_window)))
        whole->PointerChanged();
}

LRESULT CSkinEditSB::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_CTLCOLOREDIT)  // the fields of an address
        return Address(OwnColors(reinterpret_cast<HDC>(wParam)));
    if (message == WM_CONTEXTMENU) {
        const SkinnedMenus skinned;
        return Program(message, wParam, lParam);
    }
    const LRESULT result = CSkinScroller::Handle(message, wParam, lParam);
    if (message == EM_SETREADONLY)
        RedrawBorder();
    return result;
}

void CSkinDateTimeSB::ApplySkin() {
    if (const HWND arrows = FindWindowEx(m_window, nullptr, UPDOWN_CLASS, nullptr))
        SubclassByClassName(arrows, m_element.Text("spinbuttonSkinLabel"));
}

int CSkinDateTimeSB::ButtonWidth() const {
    return m_element.Image("bmpButtonNormal").Width();
}

RECT CSkinDateTimeSB::ButtonRect() const {
    const RECT client = Client();
    return {client.right - 2 - ButtonWidth(), 2, client.right - 2, client.bottom - 2};
}

void CSkinDateTimeSB::DrawButton(HDC dc, bool isDown, COLORREF ground) const {
    const char* name = !IsEnabled() ? "bmpButtonDisable"
                       : isDown     ? "bmpButtonDown"
                       : IsHot()    ? "bmpButtonOver"
                                    : "bmpButtonNormal";
    const RECT button = ButtonRect();
    Fill(dc, {min(button.left, button.right - c_buttonWidth), button.top, button.right, button.bottom}, ground);
    m_element.Image(name).Or(m_element.Image("bmpButtonNormal")).DrawPadded(dc, button);
}

void CSkinDateTimeSB::Paint(HDC dc, const RECT& client) {
    const COLORREF ground = GetSysColor(IsEnabled() ? COLOR_WINDOW : COLOR_BTNFACE);
    const HWND arrows = GetWindow(m_window, GW_CHILD);
    if (arrows)
        Exclude(dc, RectIn(arrows, m_window));
    Ask(WM_PRINTCLIENT, reinterpret_cast<WPARAM>(dc));
    DrawFieldFrame(dc, client, m_element, IsEnabled() && IsHot(), ground);
    if (Style() & DTS_SHOWNONE)
        DrawCheckBox(dc, ground);
    if (!(Style() & DTS_UPDOWN))
        DrawButton(dc, Ask(DTM_GETMONTHCAL), ground);
}

void CSkinDateTimeSB::DrawCheckBox(HDC dc, COLORREF ground) const {
    const std::optional<CSkinElement> look = Resources().GetElement("checkbutton");
    SYSTEMTIME time;
    const bool isChecked = Ask(DTM_GETSYSTEMTIME, 0, Address(&time)) == GDT_VALID;
    const Picture box = look ? CSkinCheckBtnSB::Box(*look, isChecked, IsEnabled() ? NORMAL : DISABLED) : Picture();
    if (!box)
        return;
    const RECT room{c_boxLeft, 2, c_boxLeft + box.Width(), Client().bottom - 2};
    Fill(dc, room, ground);
    box.DrawCentered(dc, room);
}

LRESULT CSkinDateTimeSB::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const bool isPress = message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK;
    if (isPress && !(Style() & DTS_UPDOWN) && Contains(ButtonRect(), PointOf(lParam)))
        lParam = MAKELPARAM(Client().right - 3, HIWORD(lParam));  // the control's own button may be narrower
    const LRESULT result = CSkinBase::Handle(message, wParam, lParam);
    const bool mayDrop = isPress || message == WM_KEYDOWN || message == WM_SYSKEYDOWN;
    if (const auto calendar = reinterpret_cast<HWND>(mayDrop ? Ask(DTM_GETMONTHCAL) : 0); calendar && !Of(calendar))
        SubclassByClassName(calendar, Name());
    return result;
}

int CSkinComboBoxSB::ButtonWidth() const {
    return c_buttonWidth;
}

HWND CSkinComboBoxSB::EditField() const {
    return FindWindowEx(m_window, nullptr, "Edit", nullptr);
}

HWND CSkinComboBoxSB::List() const {
    COMBOBOXINFO info{sizeof(info)};
    return GetComboBoxInfo(m_window, &info) ? info.hwndList : nullptr;
}

void CSkinComboBoxSB::ApplySkin() {
    if (const HFONT font = m_element.Font())
        Ask(WM_SETFONT, reinterpret_cast<WPARAM>(font), TRUE);
    SetRowHeight();
    SkinList();
}

void CSkinComboBoxSB::RemoveSkin() {
    if (CSkinBase* list = Of(List()))
        list->Leave();
    Ask(WM_SETFONT, Ask(WM_GETFONT));  // it measures itself anew
}

void CSkinComboBoxSB::SetRowHeight() const {
    const int height = m_element.Number("itemHeight");
    if (!(Style() & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE)) && height > Ask(CB_GETITEMHEIGHT))
        Ask(CB_SETITEMHEIGHT, 0, height);
    constexpr auto c_field = static_cast<WPARAM>(-1);
    if (const int field = m_element.Number("fieldHeight") - c_comboMargins; field > Ask(CB_GETITEMHEIGHT, c_field))
        Ask(CB_SETITEMHEIGHT, c_field, field);
    if (const HWND holder = GetParent(m_window); ClassOf(holder) == "ComboBoxEx32")  // it is as high as its box
        SendMessage(holder, WM_SIZE, 0, 0);
}

void CSkinComboBoxSB::SkinList() const {
    const HWND list = List();
    if (!list)
        return;
    CSkinElement look = m_element;
    look.layout = {};
    look.Set("drawItem", "true");
    look.Set("itemHeight", "0");
    look.Set("textMargin", "5");
    look.SetColor("itemBackgroundCheckedColor", GetSysColor(COLOR_HIGHLIGHT));
    look.SetColor("itemTextCheckedColor", GetSysColor(COLOR_HIGHLIGHTTEXT));
    look.SetColor("itemTextNormalColor", m_element.Color("textColor"));
    look.SetColor("itemTextOverColor", m_element.Color("textColor"));
    CSkinBase* skin = Of(list);
    (skin ? skin : new CSkinListBoxSB(list))->SetElement(std::move(look), Name());
}

LRESULT CSkinComboBoxSB::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const LRESULT result = CSkinBase::Handle(message, wParam, lParam);
    if (message == WM_SETFONT)
        SetRowHeight();
    if (message == WM_CTLCOLOREDIT && GetTextColor(reinterpret_cast<HDC>(wParam)) == GetSysColor(COLOR_WINDOWTEXT))
        SetTextColor(reinterpret_cast<HDC>(wParam), m_element.Color("textColor"));
    return result;
}

void CSkinComboBoxSB::Paint(HDC dc, const RECT& client) {
    const bool isSimple = (Style() & CBS_DROPDOWNLIST) == CBS_SIMPLE, isDropped = Ask(CB_GETDROPPEDSTATE);
    const HWND edit = EditField();
    const COLORREF ground = m_element.Has("backgroundColor")
                                ? m_element.Shade("backgroundColor")
                                : GetSysColor(IsEnabled() || !edit ? COLOR_WINDOW : COLOR_BTNFACE);
    const RECT field{0, 0, client.right, isSimple ? RectIn(edit, m_window).bottom + 2 : client.bottom};
    const RECT item{2, 2, ButtonRect().left, field.bottom - 2};
    if (edit)
        Exclude(dc, RectIn(edit, m_window));
    Fill(dc, field, ground);
    if (!edit && Style() & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE)) {
        const SavedDC saved(dc, item);
        Ask(WM_PRINTCLIENT, reinterpret_cast<WPARAM>(dc));
    } else if (!edit) {
        Write(dc, TextOf(m_window), {item.left + 3, item.top, item.right, item.bottom}, c_oneLine | DT_NOPREFIX,
              m_element.Color("textColor"));
    }
    DrawFieldFrame(dc, field, m_element, IsEnabled() && (IsHot() || isDropped || HasKeyFocus()), ground);
    if (!isSimple)
        DrawButton(dc, isDropped, ground);
}

}  // namespace skin
