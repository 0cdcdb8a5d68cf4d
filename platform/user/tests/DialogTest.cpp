/*
 * Drives modal and modeless dialogs and message boxes with simulated keys and clicks, then checks
 * what they return, which commands reach the procedure and which windows are enabled. Most tests
 * go through RunDialog, which hands over the user's steps first and then blocks until the dialog
 * ends. Procedure leaves what it sees in g_commands, g_visibleAtStart and g_text, which the tests
 * read once the loop is over. RunDialog clears g_commands alone, so the other two keep the values
 * of the last dialog that set them.
 */
#include <gmock/gmock.h>

#include "platform/user/tests/TestWindow.h"

using testing::ElementsAre;

namespace {

constexpr int c_name = 1001, c_day = 1002, c_week = 1003, c_other = 1004;
// The order here is the tab order, and WS_GROUP opens a group that lasts until the next WS_GROUP.
// So c_day and c_week form one group for the arrow keys and c_other begins the next. The label
// must stand right before the edit field, because its letter N leads to the control after it.
constexpr DialogItem c_items[] = {
    {"Static", "名称(&N):", -1, 7, 9, 34, 10},
    {"Edit", "", c_name, 44, 7, 120, 13, ES_AUTOHSCROLL | WS_TABSTOP, WS_EX_CLIENTEDGE},
    {"Button", "日线(&D)", c_day, 44, 26, 50, 12, BS_AUTORADIOBUTTON | WS_GROUP | WS_TABSTOP},
    {"Button", "周线(&W)", c_week, 100, 26, 50, 12, BS_AUTORADIOBUTTON},
    {"Button", "其它", c_other, 7, 46, 50, 14, BS_PUSHBUTTON | WS_GROUP | WS_TABSTOP},
    {"Button", "确定", IDOK, 62, 46, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
    {"Button", "取消", IDCANCEL, 116, 46, 50, 14, BS_PUSHBUTTON | WS_TABSTOP},
};
// WS_VISIBLE is absent: the modal call shows the dialog by itself, while a test that creates a
// modeless one has to show it.
constexpr DialogTemplate c_dialog("新建指标", 10, 10, 172, 68, WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME,
                                  c_items);

std::vector<int> g_commands;
bool g_visibleAtStart = false;
// Copied before EndDialog, since the edit field is gone when the modal call returns.
std::string g_text;

// Serves modal and modeless dialogs alike. FALSE leaves a message to the default work of the
// dialog manager.
INT_PTR Procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        g_visibleAtStart = IsWindowVisible(dialog);
        EXPECT_EQ(lParam, 77);
        EXPECT_TRUE(SendDlgItemMessage(dialog, c_name, WM_GETFONT, 0, 0));
        // The entry for IDOK names no extended style, so this one has to come from the dialog
        // manager.
        EXPECT_TRUE(GetWindowLong(GetDlgItem(dialog, IDOK), GWL_EXSTYLE) & WS_EX_NOPARENTNOTIFY);
        // TRUE lets the dialog manager put the focus on the first control that can take it, here
        // the edit field.
        return TRUE;
    }
    // The edit field sends WM_COMMAND too, with codes such as EN_CHANGE in the high word.
    // BN_CLICKED is 0, so a command sent with a bare id counts as a click.
    if (message != WM_COMMAND || HIWORD(wParam) != BN_CLICKED)
        return FALSE;
    g_commands.push_back(LOWORD(wParam));
    if (LOWORD(wParam) == IDOK || LOWORD(wParam) == IDCANCEL) {
        char text[64];
        GetDlgItemText(dialog, c_name, text, sizeof(text));
        g_text = text;
        // IDOK is 1 and IDCANCEL is 2, so the modal call returns 101 or 102, which cannot be
        // mistaken for the bare id.
        EndDialog(dialog, LOWORD(wParam) + 100);
    }
    return TRUE;
}

// The steps must be handed over before the modal call, which returns only after the dialog has
// ended, and they must contain something that ends it. The result is what Procedure gave to
// EndDialog.
INT_PTR RunDialog(HWND owner, std::function<void()> steps, const DialogTemplate& dialog = c_dialog) {
    g_commands.clear();
    hand::Meanwhile(std::move(steps));
    const INT_PTR result = DialogBoxIndirectParam(nullptr, &dialog, owner, Procedure, 77);
    hand::Settle();
    return result;
}

// GetFocus would answer for the calling thread only, so this asks the thread that owns the dialog.
int FocusIn(HWND dialog) {
    GUITHREADINFO info{};
    GetGUIThreadInfo(GetWindowThreadProcessId(dialog, nullptr), &info);
    return GetDlgCtrlID(info.hwndFocus);
}

// Writes pictures only if the environment variable PICTURES names a folder.
void Save(HWND window, const char* name) {
    if (const char* folder = getenv("PICTURES"))
        hand::SavePicture(window, std::string(folder) + "/" + name);
}

}  // namespace

TEST(Dialogs, EnterPressesTheDefaultButton) {
    TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
    bool disabled = false;
    EXPECT_EQ(RunDialog(owner,
                        [&] {
                            // Noted inside the loop, because the owner is enabled again by the
                            // time the modal call returns.
                            disabled = !IsWindowEnabled(owner);
                            hand::Type("均线");
                            Save(GetForegroundWindow(), "dialog.png");
                            // The focus is in the edit field and not on a button, so Enter falls
                            // to the BS_DEFPUSHBUTTON, IDOK.
                            hand::Key(VK_RETURN);
                        }),
              101);
    EXPECT_TRUE(disabled);
    EXPECT_TRUE(IsWindowEnabled(owner));
    EXPECT_EQ(GetActiveWindow(), owner.handle);
    EXPECT_FALSE(g_visibleAtStart);
    EXPECT_EQ(g_text, "均线");
}

TEST(Dialogs, TabArrowsAndLetters) {
    TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
    EXPECT_EQ(RunDialog(owner,
                        [&] {
                            const HWND dialog = GetForegroundWindow();
                            const auto focus = [dialog] { return FocusIn(dialog); };
                            EXPECT_EQ(focus(), c_name);
                            hand::Key(VK_TAB);
                            EXPECT_EQ(focus(), c_day);
                            // An arrow stays within the group and also checks the radio button it
                            // reaches; Tab then leaves the group for c_other.
                            hand::Key(VK_RIGHT);
                            EXPECT_EQ(focus(), c_week);
                            EXPECT_EQ(IsDlgButtonChecked(dialog, c_week), UINT(BST_CHECKED));
                            hand::Key(VK_TAB);
                            EXPECT_EQ(focus(), c_other);
                            hand::Key(VK_RETURN);  // the button with the focus, not the default one
                            hand::Key(VK_TAB, MK_SHIFT);
                            hand::Key('D', hand::c_alt);
                            EXPECT_EQ(IsDlgButtonChecked(dialog, c_day), UINT(BST_CHECKED));
                            // N belongs to the label, which cannot take the focus, so the control
                            // after it gets it.
                            hand::Key('N', hand::c_alt);
                            EXPECT_EQ(focus(), c_name);
                            hand::Key(VK_ESCAPE);
                        }),
              102);
    // Radio buttons report clicks of their own when they are chosen, so the test counts c_other
    // instead of comparing the whole list.
    EXPECT_EQ(std::count(g_commands.begin(), g_commands.end(), c_other), 1);
    EXPECT_EQ(g_commands.back(), IDCANCEL);
}

// Repeats of a key that went down before the dialog opened must press nothing, while repeats of a
// key pressed in the dialog do press again.
TEST(Dialogs, AKeyHeldSinceBeforeTheyCamePressesNothing) {
    TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
    RunDialog(owner, [] {
        const HWND dialog = GetForegroundWindow();
        const auto repeat = [dialog](int key) {
            // Bit 30 says that the key was already down, and the 1 is the repeat count. The
            // message is posted, not sent, so that it passes through the dialog's loop, where
            // Enter and Escape get their meaning.
            PostMessage(GetDlgItem(dialog, FocusIn(dialog)), WM_KEYDOWN, key, 1 | 1 << 30);
            hand::Settle();
        };
        repeat(VK_RETURN);
        repeat(VK_ESCAPE);
        // With TRUE as the last argument, WM_NEXTDLGCTL takes the window to focus from wParam.
        SendMessage(dialog, WM_NEXTDLGCTL, WPARAM(GetDlgItem(dialog, c_other)), TRUE);
        hand::KeyDown(VK_RETURN);
        repeat(VK_RETURN);  // presses it again
        hand::KeyUp(VK_RETURN);
        hand::Key(VK_ESCAPE);
    });
    EXPECT_THAT(g_commands, ElementsAre(c_other, c_other, IDCANCEL));
}

// A dialog may end through WM_CLOSE, which the default handling turns into IDCANCEL and so into
// 102, or through DestroyWindow without any EndDialog. In both cases the modal call must return.
TEST(Dialogs, DestroyedInTheMiddleOfTheLoop) {
    TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
    EXPECT_EQ(RunDialog(owner,
                        [] {
                            PostMessage(GetForegroundWindow(), WM_NULL, 0, 0),
                                SendMessage(GetForegroundWindow(), WM_CLOSE, 0, 0);
                        }),
              102);
    hand::Meanwhile([&] { DestroyWindow(GetForegroundWindow()); });
    DialogBoxIndirectParam(nullptr, &c_dialog, owner, Procedure, 77);
    hand::Settle();
    // Nobody called EndDialog here, yet the owner must not stay disabled.
    EXPECT_TRUE(IsWindowEnabled(owner));
}

// A modal dialog disables its owner and also the window that owns the owner. The end of a modeless
// dialog beside it must not enable them early.
TEST(Dialogs, KeepTheirOwnersDisabledWhenANoticeBesideThemEnds) {
    TestWindow main(WS_POPUP | WS_VISIBLE);
    TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE, {100, 100, 400, 300}, main);
    const HWND notice = CreateDialogIndirectParam(nullptr, &c_dialog, owner, Procedure, 77);
    // Shown at a place of its own, so that the modal dialog does not cover the button to be
    // clicked.
    SetWindowPos(notice, nullptr, 600, 400, 0, 0, SWP_NOSIZE | SWP_SHOWWINDOW);
    RunDialog(owner, [&] {
        // EndDialog hides a modeless dialog without destroying it, so the test looks at its
        // visibility.
        hand::Click(GetDlgItem(notice, IDCANCEL));
        EXPECT_FALSE(IsWindowVisible(notice) || IsWindowEnabled(owner) || IsWindowEnabled(main));
        hand::Key(VK_ESCAPE);
    });
    EXPECT_TRUE(IsWindowEnabled(owner) && IsWindowEnabled(main));
    EXPECT_EQ(GetForegroundWindow(), owner.handle);
}

// A window beside the first dialog opens a second one. The first cannot end before it, so nothing can be done there;
// and whoever clicks there is led to the second.
TEST(Dialogs, WaitForALaterOneOfAWindowBesideThem) {
    // Both orders are tried: the second dialog ends first, or the first one ends itself while the
    // second is still open.
    for (const bool firstEndsEarly : {false, true}) {
        TestWindow main(WS_POPUP | WS_VISIBLE, {0, 0, 700, 500});
        TestWindow beside(WS_POPUP | WS_VISIBLE, {400, 300, 600, 400}, main);
        // The second dialog runs inside this handler, so its loop is nested in that of the first,
        // and the handler returns only after the second has ended.
        beside.answer = [&](UINT message, WPARAM, LPARAM, LRESULT&) {
            if (message == WM_LBUTTONUP)
                DialogBoxIndirectParam(nullptr, &c_dialog, beside, Procedure, 77);
            return message == WM_LBUTTONUP;
        };
        TestWindow notice(WS_POPUP | WS_VISIBLE, {0, 400, 100, 500}, main);
        RunDialog(main, [&] {
            const HWND first = GetForegroundWindow();
            hand::Click(beside);
            const HWND second = GetForegroundWindow();
            ASSERT_NE(second, first);
            SetWindowPos(second, nullptr, 300, 10, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
            EXPECT_FALSE(IsWindowEnabled(first) || IsWindowEnabled(beside) || IsWindowEnabled(main));
            // The notice owns neither dialog and stays enabled, so a click on it takes the
            // foreground away. Only then does the click on a disabled window show that it leads
            // back to the second dialog.
            for (const HWND disabled : {first, beside.handle, main.handle}) {
                hand::Click(notice);
                EXPECT_EQ(GetForegroundWindow(), notice.handle);
                hand::Click(disabled, {3, 3});
                EXPECT_EQ(GetForegroundWindow(), second);
            }
            if (firstEndsEarly)  // by itself, as a job that is done
                SendMessage(first, WM_COMMAND, IDOK, 0);
            // Holds in both orders: even if the first dialog has ended itself, main stays disabled
            // while the second is open.
            EXPECT_FALSE(IsWindowEnabled(main));
            hand::Key(VK_ESCAPE);
            EXPECT_TRUE(hand::WaitUntil([&] { return !IsWindow(second); }));
            EXPECT_EQ(GetForegroundWindow(), beside.handle);
            EXPECT_TRUE(IsWindowEnabled(beside));
            // If the first dialog still runs, it takes input again and main goes on waiting for
            // it. If it has ended, main is free.
            EXPECT_EQ(IsWindowEnabled(first), !firstEndsEarly);
            EXPECT_EQ(IsWindowEnabled(main), firstEndsEarly);
            // Nothing else would end the first dialog in this case, and RunDialog would not
            // return.
            if (!firstEndsEarly)
                SendMessage(first, WM_COMMAND, IDCANCEL, 0);
        });
        EXPECT_TRUE(IsWindowEnabled(main) && IsWindowEnabled(beside));
    }
}

TEST(Dialogs, ALetterOfTwoButtonsPressesNeither) {
    constexpr int c_remove = 1005, c_down = 1006;
    static constexpr DialogItem c_twoItems[] = {
        {"Edit", "", c_name, 7, 7, 100, 13, ES_AUTOHSCROLL | WS_TABSTOP},
        {"Button", "删除(&D)", c_remove, 7, 26, 50, 14, BS_PUSHBUTTON | WS_TABSTOP},
        {"Button", "下移(&D)", c_down, 60, 26, 50, 14, BS_PUSHBUTTON | WS_TABSTOP},
        {"Button", "其它(&T)", c_other, 113, 26, 50, 14, BS_PUSHBUTTON | WS_TABSTOP},
        {"Button", "取消", IDCANCEL, 113, 7, 50, 14, BS_PUSHBUTTON | WS_TABSTOP},
        {"Button", "确定", IDOK, 113, 46, 50, 14, BS_PUSHBUTTON | WS_TABSTOP},
    };
    const DialogTemplate two("", 10, 10, 172, 68, WS_POPUP | WS_CAPTION, c_twoItems);
    TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
    const auto steps = [] {
        const HWND dialog = GetForegroundWindow();
        // Alt+D only moves the focus between the two buttons and wraps round: remove, down,
        // remove. Neither id may turn up in g_commands.
        for (const int reached : {c_remove, c_down, c_remove}) {
            hand::Key('D', hand::c_alt);
            EXPECT_EQ(FocusIn(dialog), reached);
        }
        // The field now holds an & before a T as well, but only c_other may answer to Alt+T. As
        // the single match it is pressed at once.
        hand::Click(GetDlgItem(dialog, c_name));
        hand::Type("AT&T");  // no label
        hand::Key('T', hand::c_alt);
        hand::Key(VK_ESCAPE);
    };
    RunDialog(owner, steps, two);
    EXPECT_THAT(g_commands, ElementsAre(c_other, IDCANCEL));
}

TEST(ModelessDialogs, HaveTheirFocusBackAfterAModalOne) {
    TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
    const HWND dialog = CreateDialogIndirectParam(nullptr, &c_dialog, owner, Procedure, 77);
    ShowWindow(dialog, SW_SHOW);
    // Showing the dialog puts the focus on c_name, so finding it on c_other later proves that it
    // was remembered.
    SetFocus(GetDlgItem(dialog, c_other));
    RunDialog(dialog, [] { hand::Key(VK_ESCAPE); });
    EXPECT_EQ(GetFocus(), GetDlgItem(dialog, c_other));
    DestroyWindow(dialog);
    hand::Settle();
}

// While it is hidden, the dialog must leave the focus with the owner, although Procedure returns
// TRUE for WM_INITDIALOG. Showing it moves the focus to the first field.
TEST(ModelessDialogs, TakeTheKeysWhenShownLater) {
    TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
    SetFocus(owner);
    const HWND dialog = CreateDialogIndirectParam(nullptr, &c_dialog, owner, Procedure, 77);
    EXPECT_EQ(GetFocus(), HWND(owner));
    ShowWindow(dialog, SW_SHOW);
    EXPECT_EQ(GetFocus(), GetDlgItem(dialog, c_name));
    DestroyWindow(dialog);
    hand::Settle();
}

struct BoxCase {
    UINT type;
    int key;
    int answer;
};

TEST(MessageBoxes, KeysAnswer) {
    TestWindow owner(WS_OVERLAPPEDWINDOW | WS_VISIBLE);
    // Escape answers a box that has only OK with IDOK, and one with a Cancel button with IDCANCEL.
    // MB_DEFBUTTON2 moves Enter to No, and a letter works without Alt.
    for (const BoxCase& box : {BoxCase{MB_OK | MB_ICONINFORMATION, VK_RETURN, IDOK},
                               {MB_OK, VK_ESCAPE, IDOK},
                               {MB_YESNO | MB_DEFBUTTON2, VK_RETURN, IDNO},
                               {MB_YESNOCANCEL, VK_ESCAPE, IDCANCEL},
                               {MB_YESNO | MB_ICONQUESTION, 'Y', IDYES}}) {
        hand::Meanwhile([&] {
            Save(GetForegroundWindow(), ("box" + std::to_string(box.type) + ".png").c_str());
            hand::Key(box.key);
        });
        EXPECT_EQ(MessageBox(owner, "确定要删除选中的自选股吗?\n删除后不能恢复。", "提示", box.type), box.answer)
            << box.type;
        hand::Settle();
    }
}
