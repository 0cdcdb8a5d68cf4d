#include "platform/user/FieldControls.h"
#include "platform/user/Looks.h"
#include "platform/user/controls/Control.h"

namespace controls {
namespace {

constexpr int c_caretHeight = 14;

// Shows the keys that were pressed in it last.
class HotKey : public Control {
public:
    using Control::Control;

protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    void PressKey(int key);
    std::string Name() const;

    WORD m_key = 0;
};

LRESULT HotKey::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | DLGC_WANTCHARS;
        case WM_LBUTTONDOWN:
            SetFocus(m_window);
            return 0;
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
            PressKey(static_cast<int>(wParam));
            return 0;
        case WM_SYSCHAR:
        case WM_SYSKEYUP:
            return 0;
        case HKM_GETHOTKEY:
            return m_key;
        case HKM_SETHOTKEY:
            m_key = LOWORD(wParam);
            Redraw();
            return 0;
        case WM_SETFOCUS:
            CreateCaret(m_window, nullptr, 1, c_caretHeight);
            ShowCaret(m_window);
            Redraw();
            return 0;
        case WM_KILLFOCUS:
            DestroyCaret();
            return 0;
        default:
            return Control::Handle(message, wParam, lParam);
    }
}

void HotKey::PressKey(int key) {
    if (key == VK_SHIFT || key == VK_CONTROL || key == VK_MENU)
        return;
    const auto held = [](int modifier, int flag) { return GetKeyState(modifier) < 0 ? flag : 0; };
    const int modifiers =
        held(VK_SHIFT, HOTKEYF_SHIFT) | held(VK_CONTROL, HOTKEYF_CONTROL) | held(VK_MENU, HOTKEYF_ALT);
    m_key = !modifiers && (key == VK_BACK || key == VK_DELETE) ? 0 : MAKEWORD(key, modifiers);
    Redraw();
    SendCommand(EN_CHANGE);
}

std::string HotKey::Name() const {
    if (!m_key)
        return "无";
    char key[32] = "";
    GetKeyNameText(static_cast<LONG>(MapVirtualKey(LOBYTE(m_key), 0) << 16), key, sizeof(key));
    const auto part = [this](int flag, const char* name) { return std::string(HIBYTE(m_key) & flag ? name : ""); };
    return part(HOTKEYF_CONTROL, "Ctrl + ") + part(HOTKEYF_SHIFT, "Shift + ") + part(HOTKEYF_ALT, "Alt + ") + key;
}

void HotKey::Paint(HDC dc) {
    RECT rect = Client();
    FillRect(dc, &rect, AskColors(dc, IsEnabled() ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC));
    rect.left += 3;
    if (!IsEnabled())
        SetTextColor(dc, GetFieldColors().disabledText);
    DrawLabel(dc, Name(), rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX, true);
    if (HasFocus())
        SetCaretPos(rect.left + TextWidth(dc, Name()), (rect.bottom - c_caretHeight) / 2);
}

}  // namespace
}  // namespace controls

void user::RegisterHotKey() {
    controls::Register<controls::HotKey>(HOTKEY_CLASS);
}
