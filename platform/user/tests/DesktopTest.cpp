/*
 * Plays the part of the desktop: monitors come and go, windows are placed, minimised, closed or
 * activated from outside, and letters arrive from an input method. Many tests build an Input with
 * ToWindow and pass it to Tell, which handles the resulting messages before the test looks at its
 * windows. Where the time of an event matters, it goes to user::ReceiveInput with a time chosen by
 * the test. The fixtures change the screens or the work area, which outlive a test, and set them
 * back in their destructors.
 */
#include <gmock/gmock.h>

#include <QCoreApplication>
#include <QInputMethodQueryEvent>

#include "platform/display/DisplayThread.h"
#include "platform/display/NativeWindow.h"
#include "platform/display/Requests.h"
#include "platform/user/Controls.h"
#include "platform/user/Core.h"
#include "platform/user/Typing.h"
#include "platform/user/tests/TestWindow.h"

using display::Input;
using testing::ElementsAre;

// What the desktop does to our windows.
namespace {

CRect PlaceOf(HWND window) {
    CRect rect;
    GetWindowRect(window, rect);
    return rect;
}

Input ToWindow(Input::Kind kind, HWND window) {
    Input input;
    input.kind = kind;
    input.window = reinterpret_cast<display::WindowId>(window);
    return input;
}

void Tell(const Input& input) {
    display::SendInput(input);
    // What was sent takes effect through messages, so a test that looked earlier could still see
    // the old state.
    hand::Settle();
}

// A panel at the upper and left edges.
class BesidePanels : public testing::Test {
protected:
    BesidePanels() { display::NoteWorkArea(c_work); }
    ~BesidePanels() override { display::NoteWorkArea({0, 0, 1920, 1080}); }

    static constexpr RECT c_work{48, 32, 1920, 1080};
};

// Monitors that come and go.
class Monitors : public testing::Test {
protected:
    ~Monitors() override { Connect({c_large}); }

    static void Connect(const std::vector<RECT>& places) {
        std::vector<display::Screen> screens;
        // The flag is true only for the first place, because the list is still empty then.
        for (const RECT& place : places)
            screens.push_back({place, place, screens.empty()});
        // The list is captured by copy, so it does not matter when the display gets to run this.
        display::OnDisplay([=] { display::TakeScreens(screens); });
        hand::Settle();
        hand::Settle();  // each window gets a message of its own
    }

    static constexpr RECT c_large{0, 0, 1920, 1080}, c_second{1920, 0, 3840, 1080};
    static constexpr RECT c_small{0, 0, 1280, 720}, c_smallest{0, 0, 1024, 600};
};

}  // namespace

TEST_F(Monitors, AWindowComesBackToItsPlaceOnceThereIsRoomAgain) {
    // The first is 1700 by 950 and fits neither of the small screens; the second lies wholly on
    // the right-hand monitor.
    const CRect wide(100, 50, 1800, 1000), onSecond(2000, 100, 3000, 900);
    // The command is captured by copy, since the returned function runs long after this call has
    // ended.
    const auto show = [](int command) { return [=](HWND window) { ShowWindow(window, command); }; };
    const auto leave = [](HWND) {};
    const auto move = [&](HWND window) { hand::Drag(window, {20, 20}, {220, 220}); };
    // Each case runs before, connects the first set of screens, runs meanwhile, and connects the
    // rest. The expected place is the one after a final restore.
    const struct {
        const char* what;
        CRect place;
        std::vector<std::vector<RECT>> screens;
        std::function<void(HWND)> before, meanwhile;
        // A window maximised on the lost monitor keeps its size of 1000 by 800 but is pushed left
        // to end at 1920, so it begins at 920 and stays there. The one moved meanwhile was cut to
        // 1280 by 720 at the corner and dragged by 200, and that place wins over the old one when
        // the large screen returns.
        CRect expected;
    } cases[] = {
        {"a smaller screen", wide, {{c_small}, {c_large}}, leave, leave, wide},
        {"two of them", wide, {{c_small}, {c_smallest}, {c_small}, {c_large}}, leave, leave, wide},
        {"a monitor that was away", onSecond, {{c_large}, {c_large, c_second}}, leave, leave, onSecond},
        {"maximised", wide, {{c_small}, {c_large}}, show(SW_MAXIMIZE), leave, wide},
        {"maximised there",
         onSecond,
         {{c_large}, {c_large, c_second}},
         show(SW_MAXIMIZE),
         leave,
         {920, 100, 1920, 900}},
        {"minimised meanwhile", wide, {{c_small}, {c_large}}, leave, show(SW_MINIMIZE), wide},
        {"moved meanwhile", wide, {{c_small}, {c_large}}, leave, move, {200, 200, 1480, 920}},
    };
    for (const auto& each : cases) {
        // Each case begins with both monitors, whatever the one before has left.
        Connect({c_large, c_second});
        TestWindow window(WS_POPUP | WS_THICKFRAME | WS_VISIBLE, each.place);
        // Every point counts as caption, so a drag that starts anywhere moves the window.
        window.answer = [](UINT message, WPARAM, LPARAM, LRESULT& result) {
            result = HTCAPTION;
            return message == WM_NCHITTEST;
        };
        each.before(window);
        for (const auto& screens : each.screens) {
            Connect(screens);
            const CRect seen = PlaceOf(window);
            // With a single screen the window must lie wholly on it, that is, the part on the
            // screen equals the whole. A minimised window is left out, and so are sets of several
            // screens.
            EXPECT_TRUE(IsIconic(window) || screens.size() > 1 || CRect(seen & screens.front()) == seen) << each.what;
            // Comparing addresses finds the first round, as the same sizes may come again later.
            if (&screens == &each.screens.front())
                each.meanwhile(window);
        }
        // This ends a maximised or minimised state, so the normal place can be compared in every
        // case.
        ShowWindow(window, SW_RESTORE);
        EXPECT_EQ(PlaceOf(window), each.expected) << each.what;
    }
}

TEST_F(BesidePanels, MaximisedAndRestoredWindowsKeepOffThem) {
    TestWindow window(WS_POPUP | WS_THICKFRAME | WS_VISIBLE, {10, 10, 400, 300});
    // The program itself asks for the corner of the work area. The window must end up exactly
    // there, without the edge of the panels being added a second time.
    window.answer = [](UINT message, WPARAM, LPARAM lParam, LRESULT&) {
        if (message == WM_GETMINMAXINFO)
            reinterpret_cast<MINMAXINFO*>(lParam)->ptMaxPosition = {c_work.left, c_work.top};
        return message == WM_GETMINMAXINFO;
    };
    ShowWindow(window, SW_SHOWMAXIMIZED);
    EXPECT_EQ(PlaceOf(window), CRect(c_work));
    ShowWindow(window, SW_RESTORE);
    // The window was 390 by 290 at 10, 10, which is under the panels. It keeps its size and is
    // moved to 48, 32, so it ends at 438, 322.
    EXPECT_EQ(PlaceOf(window), CRect(48, 32, 438, 322));
}

TEST(Desktop, PlacesAWindowUnlessTheProgramHasMovedIt) {
    const CRect normal(100, 100, 400, 300), besidePanel(0, 32, 1920, 1080);
    TestWindow window(WS_POPUP | WS_VISIBLE, normal);
    hand::Settle();
    // Both rectangles come from the desktop: where it believes the window was, and where it has
    // put it.
    const auto place = [&](Input::Kind kind, const RECT& before, const RECT& now) {
        Input placed = ToWindow(kind, window);
        placed.before = before;
        placed.place = now;
        Tell(placed);
    };
    // One that appeared maximised is as large afterwards, for the desktop, or reaches behind the panel.
    for (const CRect& restored : {besidePanel, CRect(0, 32, 1920, 1112)}) {
        place(Input::Maximized, normal, besidePanel);
        EXPECT_TRUE(IsZoomed(window) && PlaceOf(window) == besidePanel);
        // The report starts from the normal place, but the window is maximised by now, so the
        // report is out of date and must not move it.
        place(Input::Placed, normal, normal);  // the window is elsewhere by now
        EXPECT_EQ(PlaceOf(window), besidePanel);
        // The desktop offers a place as large as the maximised one; the second, 1112 - 32 = 1080
        // high, even ends below the screen. The window goes back to its own normal place instead.
        place(Input::Unmaximized, besidePanel, restored);
        EXPECT_EQ(PlaceOf(window), normal);
    }
}

TEST(Desktop, MinimisesAndRestoresAllThatBelongsToAWindow) {
    TestWindow owner(WS_POPUP | WS_VISIBLE);
    TestWindow dialog(WS_POPUP | WS_VISIBLE, {100, 100, 300, 200}, owner);
    TestWindow question(WS_POPUP | WS_VISIBLE, {100, 100, 200, 200}, dialog);
    // This one was never shown, so restoring the others must not bring it up.
    TestWindow hidden(WS_POPUP, {100, 100, 200, 200}, dialog);
    const auto seen = [&] {
        return std::vector{IsWindowVisible(dialog), IsWindowVisible(question), IsWindowVisible(hidden)};
    };
    SetForegroundWindow(question);
    hand::Settle();
    for (const HWND window : {owner.handle, dialog.handle, question.handle})  // the desktop takes them along
        Tell(ToWindow(Input::Minimized, window));
    EXPECT_THAT(seen(), ElementsAre(FALSE, FALSE, FALSE));
    // The owner is still minimised, so a word about a window that belongs to it shows nothing.
    Tell(ToWindow(Input::Restored, question));
    EXPECT_THAT(seen(), ElementsAre(FALSE, FALSE, FALSE));
    Tell(ToWindow(Input::Restored, owner));
    EXPECT_THAT(seen(), ElementsAre(TRUE, TRUE, FALSE));
    // The keys go back to the window that had them before all were minimised, not to the owner
    // that was restored.
    EXPECT_EQ(GetForegroundWindow(), question.handle);
}

TEST(Desktop, ClosingADisabledWindowIsForTheDialogOverIt) {
    TestWindow owner(WS_POPUP | WS_VISIBLE);
    // It belongs to the owner and is enabled, but it cannot be activated, so it must not be taken
    // for the dialog.
    TestWindow shadow(WS_POPUP | WS_VISIBLE, {90, 90, 410, 310}, owner, WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW);
    TestWindow dialog(WS_POPUP | WS_VISIBLE, {100, 100, 300, 200}, owner);
    TestWindow question(WS_POPUP | WS_VISIBLE, {100, 100, 200, 200}, dialog);
    // Both are disabled as they would be under modal windows, which leaves the question as the one
    // that can answer.
    EnableWindow(owner, FALSE);
    EnableWindow(dialog, FALSE);
    // Claiming the command keeps the window from closing, so that it can still be examined.
    question.answer = [](UINT message, WPARAM, LPARAM, LRESULT&) { return message == WM_SYSCOMMAND; };
    Tell(ToWindow(Input::CloseAsked, owner));
    EXPECT_THAT(question.Parameters(WM_SYSCOMMAND), ElementsAre(SC_CLOSE));
    EXPECT_EQ(owner.Count(WM_SYSCOMMAND) + dialog.Count(WM_SYSCOMMAND) + shadow.Count(WM_SYSCOMMAND), 0);
    EXPECT_EQ(GetForegroundWindow(), question.handle);
}

TEST(Desktop, ComingBackFromAnotherProgramTheUserGoesOnInTheDialog) {
    TestWindow owner(WS_POPUP | WS_VISIBLE);
    TestWindow notice(WS_POPUP, {500, 500, 600, 600}, owner, WS_EX_TOOLWINDOW);
    // MessageBox does not return until it is answered, so these steps are handed over first and
    // run while the box is open.
    hand::Meanwhile([&] {
        const HWND box = GetForegroundWindow();
        // The notice comes to the top without being activated. Being topmost must not be enough to
        // get the keys on the way back.
        SetWindowPos(notice, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
        Tell(ToWindow(Input::Deactivated, nullptr));
        EXPECT_EQ(GetForegroundWindow(), nullptr);
        // The desktop names the owner, but the box has disabled it, so the keys go to the box.
        Tell(ToWindow(Input::Activated, owner));
        EXPECT_EQ(GetForegroundWindow(), box);
        // Escape ends the box; without it MessageBox would go on waiting.
        hand::Key(VK_ESCAPE);
    });
    EXPECT_EQ(MessageBox(owner, "删除？", "提示", MB_OKCANCEL), IDCANCEL);
    hand::Settle();
}

TEST(Desktop, ComingBackFromAnotherProgramTheUserGoesOnInTheWindowThatHadTheKeys) {
    TestWindow owner(WS_POPUP | WS_VISIBLE);
    TestWindow pane(WS_POPUP | WS_VISIBLE, {500, 500, 600, 600}, owner, WS_EX_TOOLWINDOW);
    const auto comeBack = [&] {
        hand::Settle();  // the desktop has heard of what the program did
        Tell(ToWindow(Input::Deactivated, nullptr));
        Tell(ToWindow(Input::Activated, owner));
        return GetForegroundWindow();
    };
    SetForegroundWindow(pane);
    EXPECT_EQ(comeBack(), pane.handle);
    Tell(ToWindow(Input::Activated, owner));  // without another program between: he chose it
    EXPECT_EQ(GetForegroundWindow(), owner.handle);
    // He chose the owner last, so that is where he comes back to now.
    EXPECT_EQ(comeBack(), owner.handle);
    SetForegroundWindow(pane);
    hand::Settle();
    Tell(ToWindow(Input::Deactivated, nullptr));
    // The pane had the keys but is hidden while he is away, so the owner that the desktop named
    // gets them.
    ShowWindow(pane, SW_HIDE);
    Tell(ToWindow(Input::Activated, owner));
    EXPECT_EQ(GetForegroundWindow(), owner.handle);
}

TEST(Desktop, ALateWordOfAnotherProgramLeavesTheKeysWhereTheyWentSince) {
    TestWindow window(WS_POPUP | WS_VISIBLE);
    hand::Settle();
    Tell(ToWindow(Input::Deactivated, nullptr));
    EXPECT_EQ(GetForegroundWindow(), nullptr);
    Input late = ToWindow(Input::Deactivated, nullptr);
    late.time = user::GetTickCountOfMessages();
    // The clock has to move on, so that the activation below is clearly later than the time in the
    // late word.
    hand::WaitUntil([&] { return user::GetTickCountOfMessages() > late.time; });
    SetForegroundWindow(window);
    SetFocus(window);
    hand::Settle();
    user::ReceiveInput(late);
    hand::Settle();
    EXPECT_EQ(GetForegroundWindow(), window.handle);
    EXPECT_EQ(GetFocus(), window.handle);
}

TEST(Desktop, WhoComesBackAfterAMonthCanTypeAtOnce) {
    // 30 days are 2592000000 ms, more than a signed 32-bit number holds, hence the unsigned
    // factor. Seen as a signed difference, such a time would look like the past, and the
    // activation would be dropped as late.
    constexpr DWORD c_month = 30u * 86400000;
    TestWindow window(WS_POPUP | WS_VISIBLE);
    SetForegroundWindow(window);
    hand::Settle();
    const auto tell = [](Input told) {
        told.time = user::GetTickCountOfMessages() + c_month;
        user::ReceiveInput(told);
        hand::Settle();
        return GetForegroundWindow();
    };
    EXPECT_EQ(tell(ToWindow(Input::Deactivated, nullptr)), nullptr);
    EXPECT_EQ(tell(ToWindow(Input::Activated, window)), window.handle);
}

TEST(Desktop, UnfinishedLettersStandAtTheCaretOrWhereAFieldWillOpen) {
    TestWindow window(WS_POPUP | WS_VISIBLE, {100, 100, 400, 300});
    const HWND edit = CreateWindow("Edit", "abc", WS_CHILD | WS_VISIBLE, 10, 10, 200, 20, window, nullptr, nullptr, 0);
    // The wizard is still hidden and stands for a field that opens only once the user has begun to
    // type.
    TestWindow wizard(WS_POPUP, {500, 400, 700, 500});
    const HWND later = CreateWindow("Edit", "", WS_CHILD | WS_VISIBLE, 20, 5, 100, 20, wizard, nullptr, nullptr, 0);
    const auto type = [&](Input::Kind kind, const char* letters) {
        Input input = ToWindow(kind, window);
        input.text = letters;
        display::Inject(input);
        display::WaitForDisplay();
        hand::Settle();
    };
    SetFocus(window);
    type(Input::Typing, "p");
    EXPECT_EQ(window.Count(WM_IME_STARTCOMPOSITION), 1);
    // The window has no caret of its own. It names the field that will take the text, and the
    // letters move there.
    SetTypingField(later);  // the answer
    EXPECT_TRUE(PlaceOf(later).PtInRect(PlaceOf(hand::FindText("p")).TopLeft()));

    SetFocus(edit);
    // The caret goes behind abc, where both the unfinished and the finished letters belong.
    SendMessage(edit, EM_SETSEL, 3, 3);
    type(Input::Typing, "ping an");
    const HWND letters = hand::FindText("ping an");
    ASSERT_TRUE(letters);
    POINT caret;
    GetCaretPos(&caret);
    ClientToScreen(edit, &caret);
    // The caret itself stays visible: the letters begin one pixel to its right.
    EXPECT_EQ(PlaceOf(letters).TopLeft(), CPoint(caret.x + 1, caret.y));
    // Without the edit's caret the letters return to the named field, which begins at 500 + 20 =
    // 520.
    SetFocus(window);
    EXPECT_TRUE(PlaceOf(letters).left >= 520 && PlaceOf(later).PtInRect(PlaceOf(letters).TopLeft()));
    SetFocus(edit);
    // Finished text replaces the unfinished letters, so their window goes and the edit holds the
    // whole.
    type(Input::Text, "平安");
    EXPECT_FALSE(IsWindow(letters));
    EXPECT_TRUE(hand::FindText("abc平安"));
    // The field was set for more than this test, and its window is about to go.
    SetTypingField(nullptr);
}

TEST(Desktop, APasswordIsTypedWithoutInputMethod) {
    TestWindow window(WS_POPUP | WS_VISIBLE);
    const HWND account = CreateWindow("Edit", "", WS_CHILD | WS_VISIBLE, 0, 0, 90, 20, window, nullptr, nullptr, 0);
    const HWND password =
        CreateWindow("Edit", "", WS_CHILD | WS_VISIBLE | ES_PASSWORD, 0, 30, 90, 20, window, nullptr, nullptr, 0);
    const auto hasInputMethod = [&](HWND field) {
        SetFocus(field);
        // The change of focus must have reached the display before it is asked.
        hand::Settle();
        QInputMethodQueryEvent query(Qt::ImEnabled);
        display::OnDisplay([&] {
            const HWND top = window;
            QCoreApplication::sendEvent(display::NativeWindow::Find(reinterpret_cast<display::WindowId>(top)), &query);
        });
        // The function above writes into a local variable by reference, so it has to be done
        // before the value is read.
        display::WaitForDisplay();
        return query.value(Qt::ImEnabled).toBool();
    };
    EXPECT_TRUE(hasInputMethod(account));
    EXPECT_FALSE(hasInputMethod(password));
    // A window without any field still gets an input method, as typing there may open one.
    EXPECT_TRUE(hasInputMethod(window));
}
