#include "helpers/window/BizDialog.h"

#include <gtest/gtest.h>

#include "keyboard/tests/IdleWizard.h"
#include "outside/sharedon/LinkageParam.h"
#include "platform/testing/PrintGbk.h"
#include "platform/user/Typing.h"

namespace {

constexpr DialogItem c_items[] = {
    {"Edit", "", 10, 5, 5, 60, 12, WS_TABSTOP | WS_BORDER},
    {"Edit", "", 11, 5, 25, 60, 12, WS_TABSTOP | WS_BORDER},
    {"Button", "好", 12, 5, 45, 60, 12, WS_TABSTOP},
};
constexpr DialogTemplate c_dialog{"", 0, 0, 100, 80, WS_POPUP | WS_VISIBLE, c_items};
const DialogResource c_resource(ThisModule(), 50, c_dialog);

int s_bags = 0;

class CountedBag : public CLinkageParam {
public:
    explicit CountedBag(int flag) : CLinkageParam(10001, flag) { ++s_bags; }
    ~CountedBag() override { --s_bags; }
};

class Window : public CQXBizDialog {
public:
    Window() : CQXBizDialog(50) { Create(50, nullptr); }
    ~Window() override { ++gone; }
    static inline int gone = 0;
    std::string heard;

    void OnBizActivate(BOOL active) override { heard += active ? "+" : "-"; }
    BOOL OnLinkageMsg(CLinkageParam*) override { return heard += "L", FALSE; }
    void OnKeyboardStock(LPARAM) override { heard += "S"; }
    void OnPanelShow(LPARAM mode) override { heard += "P" + std::to_string(mode); }
    using CQXBizDialog::m_keyboard;

private:
    afx_msg void OnClicked() { heard += "C"; }
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(Window, CQXBizDialog)
ON_BN_CLICKED(12, OnClicked)
END_MESSAGE_MAP()

struct Wizard : IdleWizard {
    int attached = 0;
    BOOL Attach(const KeyboardAttachInfo*) override { return ++attached; }
};

// As the program's message loop hands it on.
void Press(int key, UINT kind = WM_KEYDOWN) {
    MSG message{};
    message.hwnd = ::GetFocus();
    message.message = kind;
    message.wParam = key;
    if (!AfxPreTranslateMessage(&message))
        DispatchMessage(&message);
}

TEST(BizDialog, TurnsMessagesIntoOperations) {
    auto* window = new Window;
    window->SendMessage(WM_LAYOUT_NOTIFY, 1, 1);
    window->SendMessage(WM_LAYOUT_NOTIFY, 1, 0);
    window->SendMessage(WM_LAYOUT_NOTIFY, 3, 1);
    window->SendMessage(WM_LAYOUT_NOTIFY, 6, 2);
    const int code = 0;
    window->SendMessage(WM_KEYBOARD_NOTIFY, KN_STOCK, 0);
    window->SendMessage(WM_KEYBOARD_NOTIFY, KN_STOCK, reinterpret_cast<LPARAM>(&code));
    EXPECT_EQ(window->heard, "+-P2S");

    // Posted bags belong to the window, sent ones stay the sender's.
    CountedBag sent(0);
    window->SendMessage(WM_LINKAGE_NOTIFY, reinterpret_cast<WPARAM>(&sent), 0);
    window->SendMessage(WM_LINKAGE_NOTIFY, reinterpret_cast<WPARAM>(new CountedBag(1)), 0);
    EXPECT_EQ(s_bags, 1);
    EXPECT_EQ(window->PostLinkageMsg(10001, &sent), -1);
    window->DestroyWindow();
    EXPECT_EQ(Window::gone, 1);
}

TEST(BizDialog, TheWizardIsThereForKeysAndInputMethods) {
    Wizard wizard;
    auto* window = new Window;
    window->m_keyboard = &wizard;
    window->GetDlgItem(12)->SetFocus();
    Press('A');
    Press(0, WM_IME_STARTCOMPOSITION);
    EXPECT_EQ(wizard.attached, 2);
    window->DestroyWindow();
}

TEST(BizDialog, EscapeNeverClosesItAndEnterClicksOrGoesOn) {
    auto* window = new Window;
    window->GetDlgItem(10)->SetFocus();
    Press(VK_ESCAPE);
    EXPECT_TRUE(::IsWindow(window->m_hWnd));
    Press(VK_RETURN);
    EXPECT_EQ(::GetDlgCtrlID(::GetFocus()), 11);
    Press(VK_UP);
    EXPECT_EQ(::GetDlgCtrlID(::GetFocus()), 10);
    Press(VK_DOWN);
    EXPECT_EQ(::GetDlgCtrlID(::GetFocus()), 11);
    CSpinButtonCtrl spin;
    spin.Create(WS_CHILD | WS_VISIBLE | UDS_ARROWKEYS, CRect(), window, 13);
    spin.SetBuddy(window->GetDlgItem(11));
    for (const int key : {VK_UP, VK_DOWN}) {
        Press(key);
        EXPECT_EQ(::GetDlgCtrlID(::GetFocus()), 11) << "it changes the number";
    }
    window->heard.clear();
    window->GetDlgItem(12)->SetFocus();
    Press(VK_RETURN);
    EXPECT_EQ(window->heard, "C");
    window->DestroyWindow();
}

}  // namespace
