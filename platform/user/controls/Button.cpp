/*
 * Runs and paints push buttons, check boxes, radio buttons, group boxes and owner-drawn buttons as
 * one class, told apart by the type bits of the window style, which are read anew at each use.
 * Mouse and space bar change the pushed state through SetPushed, which sends BM_SETSTATE to the
 * button's own window, and a finished press ends in Click. Click first moves the mark of the
 * automatic types by BM_SETCHECK and then sends BN_CLICKED to the owner. Paint chooses a way of
 * drawing by type, from the same mark, pushed state and image that the messages set.
 */
#include "platform/gdi/Picture.h"
#include "platform/user/controls/Control.h"

namespace controls {
namespace {

constexpr int c_box = 13;   // side of a check or radio box
constexpr int c_gap = 4;    // between box and text
constexpr int c_inset = 9;  // of a group box's text

class Button : public Control {
public:
    using Control::Control;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    // The types are numbers, not single bits, so they must be compared whole: BS_AUTOCHECKBOX is 3
    // and would also pass a bit test for BS_DEFPUSHBUTTON, which is 1.
    DWORD Type() const { return Style() & BS_TYPEMASK; }
    bool IsRadio() const { return Type() == BS_RADIOBUTTON || Type() == BS_AUTORADIOBUTTON; }
    bool IsCheck() const {
        const DWORD type = Type();
        return type == BS_CHECKBOX || type == BS_AUTOCHECKBOX || type == BS_3STATE || type == BS_AUTO3STATE;
    }
    bool IsGroup() const { return Type() == BS_GROUPBOX; }

    LRESULT DialogCode() const;
    void SetPushed(bool pushed);
    void Press();
    void Release(bool inside);
    void Click();
    void CheckAlone();
    LRESULT SetImage(WPARAM kind, LPARAM image);
    UINT LookState() const;

    void DrawByOwner(HDC dc, UINT action);
    void DrawPush(HDC dc);
    void DrawBox(HDC dc);
    void DrawGroup(HDC dc);
    void DrawContent(HDC dc, RECT area, UINT format);

    // Holds the number that BM_SETCHECK last brought; anything but 0 is drawn as marked.
    UINT m_check = BST_UNCHECKED;
    bool m_pushed = false;
    // True from a mouse press until its release or the loss of the capture; without it, moves and
    // releases leave the pushed state alone.
    bool m_captured = false;
    // Only borrowed: the class never deletes the image, and SetImage gives the former one back to
    // the caller.
    HANDLE m_image = nullptr;
    UINT m_imageKind = IMAGE_BITMAP;
};

// The radio code is also what CheckAlone looks for in its neighbours, so a change here changes
// which controls lose their mark.
LRESULT Button::DialogCode() const {
    switch (Type()) {
        case BS_DEFPUSHBUTTON:
            return DLGC_BUTTON | DLGC_DEFPUSHBUTTON;
        case BS_PUSHBUTTON:
            return DLGC_BUTTON | DLGC_UNDEFPUSHBUTTON;
        case BS_RADIOBUTTON:
        case BS_AUTORADIOBUTTON:
            return DLGC_BUTTON | DLGC_RADIOBUTTON;
        case BS_GROUPBOX:
            return DLGC_STATIC;
        default:
            return DLGC_BUTTON;
    }
}

LRESULT Button::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const RECT client = Client();
    switch (message) {
        case WM_GETDLGCODE:
            return DialogCode();
        case WM_NCHITTEST:
            // A group box lets the mouse through, or it would swallow the clicks meant for the
            // controls that lie inside its frame.
            if (IsGroup())
                return HTTRANSPARENT;
            break;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            // Without BS_NOTIFY or owner drawing the second click of a double click is an ordinary
            // press, so fast clicking on a check box counts every time.
            if (message == WM_LBUTTONDBLCLK && (Style() & BS_NOTIFY || Type() == BS_OWNERDRAW)) {
                SendCommand(BN_DOUBLECLICKED);
                return 0;
            }
            Press();
            return 0;
        case WM_MOUSEMOVE:
            // Dragging off the button lifts it and dragging back presses it again, as long as the
            // capture lasts.
            if (m_captured)
                SetPushed(PtInRect(&client, PointOf(lParam)));
            break;
        case WM_LBUTTONUP:
            if (m_captured)
                Release(PtInRect(&client, PointOf(lParam)));
            return 0;
        case WM_CAPTURECHANGED:
            m_captured = false;
            SetPushed(false);
            return 0;
        case WM_KEYDOWN:
            // Bit 30 is set when the key was already down, so the repeats of a held space bar are
            // passed over.
            if (wParam == VK_SPACE && !(lParam & 0x40000000))
                SetPushed(true);
            return 0;
        case WM_KEYUP:
            // If the focus was lost while the key was down, m_pushed is already false and letting
            // go clicks nothing.
            if (wParam == VK_SPACE && m_pushed) {
                SetPushed(false);
                Click();
            }
            return 0;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            if (message == WM_KILLFOCUS)
                SetPushed(false);
            if (Type() == BS_OWNERDRAW || Style() & BS_NOTIFY)
                SendCommand(message == WM_SETFOCUS ? BN_SETFOCUS : BN_KILLFOCUS);
            Redraw();
            return 0;
        case WM_UPDATEUISTATE:
            Redraw();
            return 0;
        case BM_CLICK:
            if (IsEnabled())
                Click();
            return 0;
        case BM_GETCHECK:
            return m_check;
        case BM_SETCHECK:
            if (m_check != wParam) {
                m_check = static_cast<UINT>(wParam);
                Redraw();
            }
            // Tab stops at the checked one of a group.
            if (IsRadio())
                ChangeStyle(WS_TABSTOP, m_check ? WS_TABSTOP : 0);
            return 0;
        case BM_GETSTATE:
            return m_check | (m_pushed ? BST_PUSHED : 0) | (HasFocus() ? BST_FOCUS : 0);
        // This sets the state without a notice; BN_PUSHED and BN_UNPUSHED come from SetPushed
        // alone.
        case BM_SETSTATE:
            m_pushed = wParam;
            Redraw();
            return 0;
        case BM_SETSTYLE:
            ChangeStyle(BS_TYPEMASK, static_cast<DWORD>(wParam) & BS_TYPEMASK);
            Redraw();
            return 0;
        case BM_GETIMAGE:
            return m_imageKind == wParam ? reinterpret_cast<LRESULT>(m_image) : 0;
        case BM_SETIMAGE:
            return SetImage(wParam, lParam);
        default:
            break;
    }
    return Control::Handle(message, wParam, lParam);
}

// Leaving early when nothing changes keeps the notices in pairs, however often a mouse move or a
// loss of focus asks for the same state.
void Button::SetPushed(bool pushed) {
    if (m_pushed == pushed)
        return;
    SendMessage(m_window, BM_SETSTATE, pushed, 0);  // a skin follows by it
    if (Style() & BS_NOTIFY)
        SendCommand(pushed ? BN_PUSHED : BN_UNPUSHED);
}

// The focus moves first, so that whatever its notices set off is over before the mouse is
// captured. The flag follows SetCapture, because a WM_CAPTURECHANGED arriving on the way would
// clear it.
void Button::Press() {
    SetFocus(m_window);
    SetCapture(m_window);
    m_captured = true;
    SetPushed(true);
}

void Button::Release(bool inside) {
    // Must be read before SetPushed clears the state. The WM_CAPTURECHANGED that ReleaseCapture
    // causes then finds both flags down and does nothing, and Click comes last, when an owner that
    // opens a dialog finds the mouse free.
    const bool clicked = inside && m_pushed;
    m_captured = false;
    SetPushed(false);
    ReleaseCapture();
    if (clicked)
        Click();
}

// The mark changes before the notice, so an owner that asks BM_GETCHECK on BN_CLICKED gets the new
// value. The types without "AUTO" only notify and leave the mark to the owner.
void Button::Click() {
    switch (Type()) {
        case BS_AUTOCHECKBOX:
            SendMessage(m_window, BM_SETCHECK, m_check ? BST_UNCHECKED : BST_CHECKED, 0);
            break;
        case BS_AUTO3STATE:
            // Goes round from unchecked (0) to checked (1) to indeterminate (2) and back to 0.
            SendMessage(m_window, BM_SETCHECK, (m_check + 1) % 3, 0);
            break;
        case BS_AUTORADIOBUTTON:
            CheckAlone();
            break;
        default:
            break;
    }
    SendCommand(BN_CLICKED);
}

// The others of the group lose their mark.
void Button::CheckAlone() {
    // GetNextDlgGroupItem walks in a circle, so the loop ends when it is back at this button, or
    // on null. Clearing the others by message also takes away their tab stop, which the last line
    // gives to this one.
    const HWND parent = GetParent(m_window);
    for (HWND other = GetNextDlgGroupItem(parent, m_window, FALSE); other && other != m_window;
         other = GetNextDlgGroupItem(parent, other, FALSE)) {
        if (SendMessage(other, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON)
            SendMessage(other, BM_SETCHECK, BST_UNCHECKED, 0);
    }
    SendMessage(m_window, BM_SETCHECK, BST_CHECKED, 0);
}

LRESULT Button::SetImage(WPARAM kind, LPARAM image) {
    const HANDLE old = m_image;
    m_image = reinterpret_cast<HANDLE>(image);
    m_imageKind = static_cast<UINT>(kind);
    Redraw();
    return reinterpret_cast<LRESULT>(old);
}

UINT Button::LookState() const {
    return (IsEnabled() ? 0 : DFCS_INACTIVE) | (m_pushed ? DFCS_PUSHED : 0) | (m_check ? DFCS_CHECKED : 0) |
           (IsHot() ? DFCS_HOT : 0);
}

void Button::Paint(HDC dc) {
    // Owner drawing goes before all else, and a check or radio button with BS_PUSHLIKE falls
    // through to the push button's look.
    if (Type() == BS_OWNERDRAW)
        DrawByOwner(dc, ODA_DRAWENTIRE);
    else if (IsGroup())
        DrawGroup(dc);
    else if ((IsRadio() || IsCheck()) && !(Style() & BS_PUSHLIKE))
        DrawBox(dc);
    else
        DrawPush(dc);
}

void Button::DrawByOwner(HDC dc, UINT action) {
    AskColors(dc, WM_CTLCOLORBTN);
    // Zeroed at the start, so itemID and itemData stay 0; a button has no entries to number.
    DRAWITEMSTRUCT item{};
    item.CtlType = ODT_BUTTON;
    item.CtlID = static_cast<UINT>(GetDlgCtrlID(m_window));
    item.itemAction = action;
    item.itemState = (m_pushed ? ODS_SELECTED : 0) | (HasFocus() ? ODS_FOCUS : 0) | (IsEnabled() ? 0 : ODS_DISABLED);
    item.hwndItem = m_window;
    item.hDC = dc;
    item.rcItem = Client();
    SendMessage(GetParent(m_window), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
}

void Button::DrawPush(HDC dc) {
    RECT rect = Client();
    FillRect(dc, &rect, AskColors(dc, WM_CTLCOLORBTN));
    SetTextColor(dc, GetSysColor(COLOR_BTNTEXT));
    SetBkMode(dc, TRANSPARENT);
    DrawFrameControl(dc, &rect, DFC_BUTTON, DFCS_BUTTONPUSH | LookState());
    // The focused button wears the default frame even if its style does not say so; a pushed or
    // disabled one goes without.
    const bool isDefault = Type() == BS_DEFPUSHBUTTON || HasFocus();
    if (isDefault && IsEnabled() && !m_pushed)
        FrameColor(dc, rect, c_frameHot);
    DrawContent(dc, {rect.left + 3, rect.top + 2, rect.right - 3, rect.bottom - 2}, DT_CENTER | DT_VCENTER);
    if (!HasFocus())
        return;
    InflateRect(&rect, -3, -3);
    DrawFocusRect(dc, &rect);
}

void Button::DrawBox(HDC dc) {
    RECT rect = Client();
    FillRect(dc, &rect, AskColors(dc, WM_CTLCOLORSTATIC));
    const bool boxRight = Style() & BS_LEFTTEXT;
    // Centres the box in height: in a client 20 high it runs from (20 - 13) / 2 = 3 to 16.
    const int top = (rect.top + rect.bottom - c_box) / 2;
    const int left = boxRight ? rect.right - c_box : rect.left;
    RECT box{left, top, left + c_box, top + c_box};
    const UINT kind = IsRadio()                      ? DFCS_BUTTONRADIO
                      : m_check == BST_INDETERMINATE ? DFCS_BUTTON3STATE
                                                     : DFCS_BUTTONCHECK;
    DrawFrameControl(dc, &box, DFC_BUTTON, kind | LookState());
    RECT area = rect;
    (boxRight ? area.right : area.left) += boxRight ? -(c_box + c_gap) : c_box + c_gap;
    DrawContent(dc, area, DT_VCENTER);
    const std::string text = Text();
    if (!HasFocus() || text.empty())
        return;
    // DT_CALCRECT gives the size of the text at the top edge, so the rectangle is then moved to
    // the middle: text 12 high in a client of 20 moves down 4.
    RECT focus = area;
    DrawText(dc, text.data(), static_cast<int>(text.size()), &focus, DT_SINGLELINE | DT_CALCRECT);
    OffsetRect(&focus, 0, (rect.bottom - focus.bottom) / 2);
    InflateRect(&focus, 2, 1);
    DrawFocusRect(dc, &focus);
}

void Button::DrawGroup(HDC dc) {
    const RECT rect = Client();
    const std::string text = Text();
    const HBRUSH brush = AskColors(dc, WM_CTLCOLORSTATIC);
    SIZE size{};
    // Measured on a fixed character, not on the text, so the frame has the same height with an
    // empty title. The top line runs through the middle of the title.
    GetTextExtentPoint32(dc, "国", 2, &size);
    FrameColor(dc, {rect.left, rect.top + size.cy / 2, rect.right, rect.bottom}, RGB(220, 220, 220));
    if (text.empty())
        return;
    RECT area{rect.left + c_inset, rect.top, rect.right, rect.bottom};
    DrawText(dc, text.data(), static_cast<int>(text.size()), &area, DT_SINGLELINE | DT_CALCRECT);
    // A long title ends 9 before the right edge; the strip filled behind it, 2 wider on both
    // sides, breaks the frame line.
    area.right = min(area.right, rect.right - c_inset);
    const RECT behind{area.left - 2, area.top, area.right + 2, area.bottom};
    FillRect(dc, &behind, brush);
    DrawLabel(dc, text, area, DT_SINGLELINE, IsEnabled());
}

void Button::DrawContent(HDC dc, RECT area, UINT format) {
    const DWORD style = Style();
    const UINT state = IsEnabled() ? DSS_NORMAL : DSS_DISABLED;
    if (m_image) {
        // Needed only to learn the size for centring; DrawState paints from the handle itself.
        CxImage image;
        if (m_imageKind == IMAGE_BITMAP)
            image.CreateFromHBITMAP(static_cast<HBITMAP>(m_image));
        else
            image.CreateFromHICON(static_cast<HICON>(m_image));
        const int x = (area.left + area.right - image.GetWidth()) / 2;
        const int y = (area.top + area.bottom - image.GetHeight()) / 2;
        DrawState(dc, nullptr, nullptr, reinterpret_cast<LPARAM>(m_image), 0, x, y, 0, 0,
                  (m_imageKind == IMAGE_BITMAP ? DST_BITMAP : DST_ICON) | state);
        if (style & (BS_ICON | BS_BITMAP))
            return;
    }
    // BS_CENTER is BS_LEFT and BS_RIGHT together, hence the test for equality. With neither bit
    // the caller's format stays: centred for a push button, left for a box. The vertical bits work
    // alike.
    if ((style & BS_CENTER) != 0)
        format = (format & ~DT_CENTER) | ((style & BS_CENTER) == BS_CENTER ? DT_CENTER
                                          : style & BS_RIGHT               ? DT_RIGHT
                                                                           : 0);
    if ((style & BS_VCENTER) != 0)
        format = (format & ~DT_VCENTER) | ((style & BS_VCENTER) == BS_VCENTER ? DT_VCENTER
                                           : style & BS_BOTTOM                ? DT_BOTTOM
                                                                              : 0);
    const std::string text = Text();
    if (!(style & BS_MULTILINE)) {
        DrawLabel(dc, text, area, format | DT_SINGLELINE, IsEnabled());
        return;
    }
    // DT_VCENTER holds for single lines only, so wrapped text is centred by hand. In an area from
    // 2 to 42, text 24 high ends at 26, and the top moves by (42 - 26) / 2 = 8. Text that is too
    // tall starts at the top.
    RECT needed = area;
    DrawText(dc, text.data(), static_cast<int>(text.size()), &needed, DT_WORDBREAK | DT_EXTERNALLEADING | DT_CALCRECT);
    if (format & DT_VCENTER)
        area.top += max(0, (area.bottom - needed.bottom) / 2);
    DrawLabel(dc, text, area, (format & ~DT_VCENTER) | DT_WORDBREAK | DT_EXTERNALLEADING, IsEnabled());
}

}  // namespace
}  // namespace controls

void user::RegisterButton() {
    controls::Register<controls::Button>("Button");
}
