/*
 * Checks how CWnd objects and their windows live together: creation and destruction, message maps,
 * reflection to controls, subclassing, and the filter chain ahead of dispatch. CNotedWnd writes
 * each event it handles into a list, so a test can compare both the events and their order.
 * CSelfMadeEdit handles notices that an edit control sends to its parent, and CFilterWnd records
 * who was asked about a message. The tests share no state: each makes its own windows.
 */
#include <gmock/gmock.h>

#include "platform/mfc/App.h"
#include "platform/mfc/CommonControls.h"
#include "platform/testing/Hand.h"

namespace {

using testing::ElementsAre;

// Writes down what reaches it.
class CNotedWnd : public CWnd {
public:
    std::vector<CString> heard;
    bool refusesCreation = false;
    bool deletesItself = false;
    // Points outside the object, so the count can still be read after the object has deleted
    // itself.
    int* ends = nullptr;

protected:
    void PreSubclassWindow() override { heard.push_back("attached"); }
    void PostNcDestroy() override {
        // Counting comes first, because no member may be touched after delete this.
        if (ends)
            ++*ends;
        if (deletesItself)
            delete this;
    }
    afx_msg int OnCreate(CREATESTRUCT* create) {
        heard.push_back("create");
        // -1 from WM_CREATE makes the system give up the window, and CreateEx then fails.
        return refusesCreation ? -1 : CWnd::OnCreate(create);
    }
    afx_msg void OnDestroy() {
        heard.push_back("destroy");
        CWnd::OnDestroy();
    }
    afx_msg void OnClicked() { heard.push_back("clicked"); }
    afx_msg void OnRange(UINT id) { heard.push_back(Text("command %d", id)); }
    afx_msg void OnListNotice(NMHDR* header, LRESULT* result) {
        heard.push_back(Text("notice %d", static_cast<int>(header->code)));
        *result = 7;
    }
    // The sum shows that both parameters arrive and that the answer gets back to the sender: 40
    // and 2 give 42. It leaves no note in heard.
    afx_msg LRESULT OnOwn(WPARAM wParam, LPARAM lParam) { return static_cast<LRESULT>(wParam) + lParam; }

    static CString Text(const char* format, int value) {
        CString text;
        text.Format(format, value);
        return text;
    }
    DECLARE_MESSAGE_MAP()
};

// The numbers here are those the tests send: 5 is the button, 100 to 199 the command range with
// both ends included, 6 the sender of the list notice.
BEGIN_MESSAGE_MAP(CNotedWnd, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_BN_CLICKED(5, OnClicked)
ON_COMMAND_RANGE(100, 199, OnRange)
ON_NOTIFY(LVN_COLUMNCLICK, 6, OnListNotice)
ON_MESSAGE(WM_APP + 3, OnOwn)
END_MESSAGE_MAP()

TEST(Wnd, HearsFromItsFirstMessageToItsLast) {
    int ends = 0;
    CNotedWnd window;
    window.ends = &ends;
    ASSERT_TRUE(window.CreateEx(0, nullptr, "报价", WS_POPUP, CRect(0, 0, 50, 50), nullptr, 0));
    EXPECT_EQ(CWnd::FromHandle(window.m_hWnd), &window);
    CString text;
    window.GetWindowText(text);
    EXPECT_EQ(text, "报价");
    EXPECT_TRUE(window.DestroyWindow());
    EXPECT_EQ(window.m_hWnd, nullptr);
    EXPECT_EQ(ends, 1);
    // PreSubclassWindow runs before WM_CREATE is handled, so "attached" must stand ahead of
    // "create".
    EXPECT_THAT(window.heard, ElementsAre("attached", "create", "destroy"));
}

TEST(Wnd, StaysItsCreatorsWhenTheWindowIsRefused) {
    int ends = 0;
    auto window = std::make_unique<CNotedWnd>();
    // With deletesItself set, a call of PostNcDestroy would delete an object that the unique_ptr
    // deletes again. So after a refused creation the object must be left alone, which ends == 0
    // proves.
    window->refusesCreation = window->deletesItself = true;
    window->ends = &ends;
    EXPECT_FALSE(window->CreateEx(0, nullptr, "", WS_POPUP, CRect(0, 0, 50, 50), nullptr, 0));
    EXPECT_EQ(window->m_hWnd, nullptr);
    EXPECT_EQ(ends, 0);
}

TEST(Wnd, FindsTheHandlerOfEachKindOfMessage) {
    CNotedWnd window;
    ASSERT_TRUE(window.CreateEx(0, nullptr, "", WS_POPUP, CRect(0, 0, 50, 50), nullptr, 0));
    CButton button;
    ASSERT_TRUE(button.Create("确定", WS_CHILD | WS_VISIBLE, CRect(0, 0, 20, 20), &window, 5));
    // Creating the window has already left notes; only the messages below are to count.
    window.heard.clear();

    EXPECT_EQ(window.SendMessage(WM_APP + 3, 40, 2), 42);
    EXPECT_EQ(window.SendMessage(WM_COMMAND, MAKEWPARAM(5, BN_CLICKED), reinterpret_cast<LPARAM>(button.m_hWnd)), 1);
    EXPECT_EQ(window.SendMessage(WM_COMMAND, 150), 1);
    // 200 is one past the range, so no handler takes it: the answer is 0 and heard gets no entry.
    EXPECT_EQ(window.SendMessage(WM_COMMAND, 200), 0);
    NMHDR header{button.m_hWnd, 6, LVN_COLUMNCLICK};
    EXPECT_EQ(window.SendMessage(WM_NOTIFY, 6, reinterpret_cast<LPARAM>(&header)), 7);
    // LVN_COLUMNCLICK is -108. The 7 checked above is what OnListNotice wrote through its result
    // pointer.
    EXPECT_THAT(window.heard, ElementsAre("clicked", "command 150", "notice -108"));
}

// A control that answers for itself what it asks its parent.
class CSelfMadeEdit : public CEdit {
public:
    int changes = 0;

protected:
    afx_msg void OnChange() { changes++; }
    afx_msg HBRUSH CtlColor(CDC* dc, UINT) {
        dc->SetTextColor(RGB(255, 0, 0));
        // The control paints with the brush after this handler has returned, so it has to be a
        // member and not a local.
        return m_brush;
    }
    DECLARE_MESSAGE_MAP()
    CBrush m_brush{RGB(1, 2, 3)};
};
BEGIN_MESSAGE_MAP(CSelfMadeEdit, CEdit)
ON_CONTROL_REFLECT(EN_CHANGE, OnChange)
ON_WM_CTLCOLOR_REFLECT()
END_MESSAGE_MAP()

TEST(Wnd, GivesAControlBackWhatItAsked) {
    CNotedWnd window;
    ASSERT_TRUE(window.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 200, 100), nullptr, 0));
    CSelfMadeEdit edit;
    ASSERT_TRUE(edit.Create(WS_CHILD | WS_VISIBLE, CRect(10, 10, 100, 30), &window, 9));
    edit.ReplaceSel("600000");
    // At least one, since the test does not depend on how many notices a single replacement
    // brings.
    EXPECT_GE(edit.changes, 1);
    // Lets the pending painting finish before a pixel is read.
    hand::Settle();
    // The point is in the parent's coordinates: the edit covers 10 to 100 across and 10 to 30
    // down, so {95, 25} lies near its lower right corner, where the short text leaves the brush's
    // colour visible.
    EXPECT_EQ(hand::PixelAt(window.m_hWnd, {95, 25}), RGB(1, 2, 3));
}

TEST(Wnd, SubclassesAWindowAndLetsItGo) {
    CNotedWnd parent;
    ASSERT_TRUE(parent.CreateEx(0, nullptr, "", WS_POPUP, CRect(0, 0, 50, 50), nullptr, 0));
    // For a child window the menu argument carries the control's number, here the 3 that
    // SubclassDlgItem looks for.
    const HWND edit = CreateWindow("Edit", "abc", WS_CHILD, 0, 0, 10, 10, parent.m_hWnd, reinterpret_cast<HMENU>(3),
                                   nullptr, nullptr);
    // Kept to prove at the end that unsubclassing puts the window's own procedure back.
    const LONG_PTR before = ::GetWindowLong(edit, GWL_WNDPROC);
    CSelfMadeEdit object;
    ASSERT_TRUE(object.SubclassDlgItem(3, &parent));
    CString text;
    parent.GetDlgItemText(3, text);
    EXPECT_EQ(text, "abc");
    EXPECT_EQ(object.UnsubclassWindow(), edit);
    EXPECT_EQ(::GetWindowLong(edit, GWL_WNDPROC), before);
    // Without an object of its own the window is known by one of its control's class.
    EXPECT_TRUE(CWnd::FromHandle(edit)->IsKindOf(RUNTIME_CLASS(CEdit)));
    EXPECT_EQ(CWnd::FromHandlePermanent(edit), nullptr);
}

// Each window from the target upwards may take a message.
class CFilterWnd : public CWnd {
public:
    std::vector<int>* order = nullptr;
    int number = 0;
    bool takes = false;
    BOOL PreTranslateMessage(MSG*) override {
        // order has no null check, so it must be set before any message is filtered; the test does
        // so before it creates the windows.
        order->push_back(number);
        return takes;
    }
};

TEST(Wnd, AsksTheChainFromTheTargetUpwards) {
    std::vector<int> order;
    CFilterWnd outer, middle, inner;
    int number = 0;
    for (CFilterWnd* window : {&outer, &middle, &inner}) {
        window->order = &order;
        window->number = ++number;
    }
    ASSERT_TRUE(outer.CreateEx(0, nullptr, "", WS_POPUP, CRect(0, 0, 50, 50), nullptr, 0));
    ASSERT_TRUE(middle.Create(nullptr, "", WS_CHILD, CRect(0, 0, 50, 50), &outer, 1));
    ASSERT_TRUE(inner.Create(nullptr, "", WS_CHILD, CRect(0, 0, 50, 50), &middle, 1));
    // Addressed to the innermost window, number 3, where the asking begins.
    MSG message{inner.m_hWnd, WM_KEYDOWN, VK_RETURN, 0, 0, {}};
    EXPECT_FALSE(AfxPreTranslateMessage(&message));
    EXPECT_THAT(order, ElementsAre(3, 2, 1));
    order.clear();
    middle.takes = true;
    EXPECT_TRUE(AfxPreTranslateMessage(&message));
    // The middle window takes the message, so the outer one, number 1, is not asked any more.
    EXPECT_THAT(order, ElementsAre(3, 2));
}

}  // namespace
