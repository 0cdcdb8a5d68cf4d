#include <string>

#include "platform/user/FieldControls.h"
#include "platform/user/controls/Control.h"

namespace controls {
namespace {

constexpr int c_fields = 4, c_pointRoom = 6;

// Four edits, numbered from 0, with points between them.
class IpAddress : public Control {
public:
    using Control::Control;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;
    void FontChanged() override;

private:
    RECT PlaceOf(int field) const;
    void MakeFields();
    void FieldChanged(int field);
    int ReadAddress(DWORD& address) const;
};

void GoToField(HWND address, int field) {
    if (const HWND edit = GetDlgItem(address, field)) {
        SetFocus(edit);
        SendMessage(edit, EM_SETSEL, 0, -1);
    }
}

// A point leads on, but not from a field that was just reached by a third digit; erasing leads back.
LRESULT FieldProcedure(HWND edit, UINT message, WPARAM wParam, LPARAM lParam) {
    const auto plain = reinterpret_cast<WNDPROC>(GetClassLongPtr(edit, GCLP_WNDPROC));
    if (message != WM_CHAR)
        return CallWindowProc(plain, edit, message, wParam, lParam);
    const int field = GetDlgCtrlID(edit);
    if (wParam == '.') {
        if (LOWORD(SendMessage(edit, EM_GETSEL, 0, 0)) > 0)
            GoToField(GetParent(edit), field + 1);
    } else if (wParam == VK_BACK && !GetWindowTextLength(edit)) {
        GoToField(GetParent(edit), field - 1);
    } else {
        CallWindowProc(plain, edit, message, wParam, lParam);
        if (wParam >= '0' && wParam <= '9' && GetWindowTextLength(edit) == 3)
            GoToField(GetParent(edit), field + 1);
    }
    return 0;
}

LRESULT IpAddress::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_CREATE:
            MakeFields();
            return 0;
        case WM_SIZE:
        case WM_ENABLE:
            FontChanged();
            break;
        case WM_SETFOCUS:
            GoToField(m_window, 0);
            return 0;
        case WM_COMMAND:
            if (HIWORD(wParam) == EN_CHANGE)
                FieldChanged(LOWORD(wParam));
            return 0;
        case IPM_CLEARADDRESS:
        case IPM_SETADDRESS:
            for (int field = 0; field < c_fields; ++field) {
                const std::string number = std::to_string(lParam >> 8 * (c_fields - 1 - field) & 0xFF);
                SetDlgItemText(m_window, field, message == IPM_SETADDRESS ? number.c_str() : "");
            }
            return TRUE;
        case IPM_GETADDRESS:
            return ReadAddress(*reinterpret_cast<DWORD*>(lParam));
        default:
            break;
    }
    return Control::Handle(message, wParam, lParam);
}

void IpAddress::MakeFields() {
    for (intptr_t field = 0; field < c_fields; ++field) {
        const HWND edit = CreateWindow("Edit", "", WS_CHILD | WS_VISIBLE | ES_CENTER | ES_NUMBER, 0, 0, 0, 0, m_window,
                                       reinterpret_cast<HMENU>(field), nullptr, nullptr);
        SendMessage(edit, EM_LIMITTEXT, 3, 0);
        SetWindowLong(edit, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(FieldProcedure));
    }
    FontChanged();
}

RECT IpAddress::PlaceOf(int field) const {
    const RECT client = Client();
    const int step = (client.right + c_pointRoom) / c_fields;
    return {field * step, 0, (field + 1) * step - c_pointRoom, client.bottom};
}

void IpAddress::FontChanged() {
    for (int field = 0; field < c_fields; ++field) {
        const HWND edit = GetDlgItem(m_window, field);
        const CRect place = PlaceOf(field);
        SendMessage(edit, WM_SETFONT, reinterpret_cast<WPARAM>(Font()), FALSE);
        MoveWindow(edit, place.left, place.top, place.Width(), place.Height(), TRUE);
        EnableWindow(edit, IsEnabled());
    }
}

void IpAddress::FieldChanged(int field) {
    if (GetDlgItemInt(m_window, field, nullptr, FALSE) > 255)
        SetDlgItemText(m_window, field, "255");
    else
        SendCommand(EN_CHANGE);
}

int IpAddress::ReadAddress(DWORD& address) const {
    int filled = 0;
    address = 0;
    for (int field = 0; field < c_fields; ++field) {
        address = address << 8 | GetDlgItemInt(m_window, field, nullptr, FALSE);
        filled += GetWindowTextLength(GetDlgItem(m_window, field)) > 0;
    }
    return filled;
}

void IpAddress::Paint(HDC dc) {
    const RECT client = Client();
    FillRect(dc, &client, AskColors(dc, IsEnabled() ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC));
    for (int field = 1; field < c_fields; ++field)
        DrawLabel(dc, ".", {PlaceOf(field - 1).right, 0, PlaceOf(field).left, client.bottom},
                  DT_SINGLELINE | DT_CENTER | DT_VCENTER, IsEnabled());
}

}  // namespace
}  // namespace controls

void user::RegisterIpAddress() {
    controls::Register<controls::IpAddress>(WC_IPADDRESS);
}
