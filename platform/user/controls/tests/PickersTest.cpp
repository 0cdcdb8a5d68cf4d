/*
 * Works date pickers, up-down arrows, tooltips and sliders as a user would, and checks the values
 * and texts they end up with. Dates go in through Time and come back through DayOf as one number
 * that is easy to compare. Where the order of events matters, a callback in the ControlHost counts
 * or answers notifications. The tooltip test moves the clock itself with StepTimers, so its delays
 * are exact and nothing really waits.
 */
#include "platform/user/controls/tests/ControlHost.h"

namespace {

SYSTEMTIME Time(int year, int month, int day, int hour = 0, int minute = 0, int second = 0) {
    // The order is that of SYSTEMTIME, with the day of the week before the day; it and the
    // milliseconds stay 0. The casts are needed because braces do not allow narrowing.
    return {static_cast<WORD>(year),   static_cast<WORD>(month),  0, static_cast<WORD>(day), static_cast<WORD>(hour),
            static_cast<WORD>(minute), static_cast<WORD>(second), 0};
}

int DayOf(HWND picker) {
    SYSTEMTIME time{};
    Tell(picker, DTM_GETSYSTEMTIME, 0, Address(&time));
    // For example 29 February 2024 becomes 20240229.
    return time.wYear * 10000 + time.wMonth * 100 + time.wDay;
}

TEST(DatePickers, TakeTypedDatesWithinTheirRange) {
    int changes = 0;
    ControlHost host([&](UINT message, WPARAM, LPARAM lParam, LRESULT&) {
        // The condition counts as 1 or 0, so only notifications of a changed date are added.
        changes += message == WM_NOTIFY && reinterpret_cast<NMHDR*>(lParam)->code == DTN_DATETIMECHANGE;
        return false;
    });
    const HWND picker = host.Add(DATETIMEPICK_CLASS, "", {10, 10, 150, 32});
    const SYSTEMTIME start = Time(2024, 2, 29);
    Tell(picker, DTM_SETSYSTEMTIME, GDT_VALID, Address(&start));
    EXPECT_EQ(changes, 0) << "only the user's changes are told";
    SetFocus(picker);
    // Typing starts in the year. Its fourth digit completes it, and the picker goes on to the
    // month by itself; two digits of the month lead on to the day.
    hand::Type("2023");
    EXPECT_EQ(DayOf(picker), 20230228) << "no 29 February in that year";
    hand::Type("11");
    // The day has the focus by now, so Up makes 28 into 29.
    hand::Key(VK_UP);
    EXPECT_EQ(DayOf(picker), 20231129);
    // November has no day 45, so the date stays as it was.
    hand::Type("45");
    EXPECT_EQ(DayOf(picker), 20231129);
    SYSTEMTIME ends[2] = {Time(2023, 6, 1), {}};
    // GDTR_MIN makes only the first of the two entries count; there is no upper end.
    Tell(picker, DTM_SETRANGE, GDTR_MIN, Address(ends));
    // Back from the day to the month. January would give 20230129, which is before the start of
    // the range, so the picker takes the start itself.
    hand::Key(VK_LEFT);
    hand::Type("01");
    EXPECT_EQ(DayOf(picker), 20230601);
    // The year, the month, the Up key and the date moved into the range make at least four.
    EXPECT_GT(changes, 3);
}

TEST(DatePickers, TakeWhatIsTypedWhenEnterEndsTheDialogAndSayThatThereIsNoSuchDay) {
    ControlHost host;
    const HWND picker = host.Add(DATETIMEPICK_CLASS, "", {10, 10, 150, 32});
    const SYSTEMTIME start = Time(2024, 6, 19);
    Tell(picker, DTM_SETSYSTEMTIME, GDT_VALID, Address(&start));
    SetFocus(picker);
    // From the year over the month to the day.
    hand::Key(VK_RIGHT);
    hand::Key(VK_RIGHT);
    hand::Type("31");
    EXPECT_EQ(DayOf(picker), 20240619) << "June has 30";
    // The hint is looked up by its class alone, so no other tooltip may exist at this point.
    const HWND hint = FindWindow(TOOLTIPS_CLASS, nullptr);
    EXPECT_TRUE(IsWindowVisible(hint));
    const auto isEndedByEnter = [&] {
        // IsDialogMessage turns Enter into a WM_COMMAND for the host unless the picker holds it
        // back. The log is cleared first, so only this key can fill it.
        MSG enter{picker, WM_KEYDOWN, VK_RETURN, 0, 0, {}};
        host.log.clear();
        IsDialogMessage(host, &enter);
        return !host.Parameters(WM_COMMAND).empty();
    };
    EXPECT_FALSE(isEndedByEnter()) << "with another day than the typed one";
    // A full-width digit counts like a plain one. After a single digit the picker waits for a
    // second, and Enter takes what is there: 19 becomes 5.
    hand::Type("５");
    EXPECT_EQ(DayOf(picker), 20240619) << "not yet";
    EXPECT_TRUE(isEndedByEnter());
    EXPECT_EQ(DayOf(picker), 20240605);
    SetFocus(host);
    EXPECT_FALSE(IsWindow(hint));
}

TEST(DatePickers, ShowTheirFormat) {
    ControlHost host;
    // DTS_SHOWNONE allows a picker without a date; GDT_NONE further down would be refused without
    // it.
    const HWND picker = host.Add(DATETIMEPICK_CLASS, "", {10, 10, 250, 32}, DTS_SHOWNONE);
    const SYSTEMTIME time = Time(2024, 3, 5, 14, 7, 9);
    Tell(picker, DTM_SETSYSTEMTIME, GDT_VALID, Address(&time));
    // Text in single quotes is literal, and a doubled quote inside it stands for one. With h, 14
    // hours become 2, and tt adds the half of the day.
    const std::pair<const char*, const char*> formats[] = {{"HH:mm:ss", "14:07:09"},
                                                           {"yyyy'年'MM'月'dd'日'", "2024年03月05日"},
                                                           {"yy/M/d tt h'o''clock'", "24/3/5 下午 2o'clock"}};
    for (const auto& [format, text] : formats) {
        Tell(picker, DTM_SETFORMAT, 0, Address(format));
        EXPECT_EQ(TextOf(picker), text);
    }
    EXPECT_TRUE(Tell(picker, DTM_SETSYSTEMTIME, GDT_NONE, 0));
    SYSTEMTIME answer;
    EXPECT_EQ(Tell(picker, DTM_GETSYSTEMTIME, 0, Address(&answer)), static_cast<LRESULT>(GDT_NONE));
}

TEST(DatePickers, DropACalendarThatClosesOutside) {
    ControlHost host;
    const HWND picker = host.Add(DATETIMEPICK_CLASS, "", {10, 10, 150, 32});
    const SYSTEMTIME start = Time(2024, 5, 1);
    Tell(picker, DTM_SETSYSTEMTIME, GDT_VALID, Address(&start));
    // Ask each time: a closed calendar has no window, and the next one may have another handle.
    const auto calendar = [&] { return reinterpret_cast<HWND>(Tell(picker, DTM_GETMONTHCAL)); };
    // The picker is 140 wide, so this hits the button at its right end.
    hand::Click(picker, {132, 10});
    ASSERT_TRUE(IsWindowVisible(calendar()));
    // One row down in the calendar is one week, from 1 to 8 May.
    hand::Key(VK_DOWN);
    hand::Key(VK_RETURN);
    EXPECT_EQ(calendar(), nullptr);
    EXPECT_EQ(DayOf(picker), 20240508);
    hand::Click(picker, {132, 10});
    hand::Click(host, {350, 280});
    EXPECT_EQ(calendar(), nullptr);
    EXPECT_EQ(DayOf(picker), 20240508);
    hand::Click(picker, {132, 10});
    // Digits still reach the date while the calendar is open; only the year changes.
    hand::Type("2023");
    hand::Key(VK_RETURN);
    EXPECT_EQ(DayOf(picker), 20230508);
    hand::Type("0");  // no month: given up for the calendar
    hand::Click(picker, {132, 10});
    hand::Click(calendar(), {80, 100});
    EXPECT_EQ(calendar(), nullptr);
    EXPECT_FALSE(FindWindow(TOOLTIPS_CLASS, nullptr)) << "or Enter would still be refused";
}

TEST(UpDowns, CountWithinTheirRangeAndAskFirst) {
    ControlHost host;
    const HWND edit = host.Add("Edit", "9", {10, 10, 80, 30});
    const HWND arrows = host.Add(UPDOWN_CLASS, "", {0, 0, 0, 0}, UDS_SETBUDDYINT | UDS_ALIGNRIGHT);
    // The arrows have no size of their own and take their place beside the edit, at its right
    // side.
    Tell(arrows, UDM_SETBUDDY, reinterpret_cast<WPARAM>(edit));
    Tell(arrows, UDM_SETRANGE32, 0, 10);
    hand::Click(arrows, {8, 3});
    // 9 goes to 10 with the first click, and the second must stop there instead of starting again
    // at 0.
    hand::Click(arrows, {8, 3});
    EXPECT_EQ(TextOf(edit), "10");
    SetWindowText(edit, "5");
    // The lower half counts down. It starts from the text in the edit, so 5 gives 4, whatever the
    // arrows counted before.
    hand::Click(arrows, {8, 16});
    EXPECT_EQ(TextOf(edit), "4");
}

TEST(Tips, ComeAfterAWhileAndGoWithAClick) {
    ControlHost host([](UINT message, WPARAM, LPARAM lParam, LRESULT&) {
        if (message == WM_NOTIFY && reinterpret_cast<NMHDR*>(lParam)->code == TTN_GETDISPINFO)
            reinterpret_cast<NMTTDISPINFO*>(lParam)->lpszText = const_cast<char*>("现在才问");
        return false;
    });
    const HWND button = host.Add("Button", "确定", {10, 10, 90, 33});
    const HWND tips =
        CreateWindowEx(WS_EX_TOPMOST, TOOLTIPS_CLASS, "", WS_POPUP, 0, 0, 0, 0, host, nullptr, nullptr, nullptr);
    TOOLINFO tool{};
    tool.cbSize = sizeof(tool);
    // TTF_IDISHWND makes uId a window handle, and with TTF_SUBCLASS the tip watches the mouse over
    // that window itself, so nobody has to relay messages.
    tool.uFlags = TTF_IDISHWND | TTF_SUBCLASS;
    tool.hwnd = host;
    tool.uId = reinterpret_cast<UINT_PTR>(button);
    tool.lpszText = LPSTR_TEXTCALLBACK;
    Tell(tips, TTM_ADDTOOL, 0, Address(&tool));
    // Start outside the button, so that the next move enters it.
    hand::MoveTo(host, {300, 200});
    hand::StepTimers(10);
    hand::MoveTo(button, {20, 10});
    // After 400 ms it is too early; with 200 more the tip must be there, so the delay lies between
    // 400 and 600.
    hand::StepTimers(400);
    EXPECT_FALSE(IsWindowVisible(tips));
    hand::StepTimers(200);
    EXPECT_TRUE(IsWindowVisible(tips));
    hand::Click(button, {20, 10});
    EXPECT_FALSE(IsWindowVisible(tips));
    // The second round shows that a tip which went by itself comes again on the next visit.
    for (const int visit : {1, 2}) {
        hand::MoveTo(host, {-300, -200});  // to another program, which tells nobody
        hand::StepTimers(1000);
        EXPECT_FALSE(IsWindowVisible(tips)) << visit;
        hand::MoveTo(button, {20, 10});
        hand::StepTimers(1000);
        EXPECT_TRUE(IsWindowVisible(tips)) << visit;
        hand::StepTimers(10000);
        EXPECT_FALSE(IsWindowVisible(tips)) << "it goes by itself";
    }
    hand::ReleaseTimers();
    DestroyWindow(tips);
}

TEST(Tips, BreakALongTextAndShowItsLines) {
    ControlHost host;
    const HWND tips =
        CreateWindowEx(WS_EX_TOPMOST, TOOLTIPS_CLASS, "", WS_POPUP, 0, 0, 0, 0, host, nullptr, nullptr, nullptr);
    // The tool keeps a pointer into this string, so it lives outside the lambda.
    std::string text;
    const auto sizeOf = [&](const std::string& shown) {
        text = shown;
        TOOLINFO tool{};
        tool.cbSize = sizeof(tool);
        tool.hwnd = host;
        tool.lpszText = text.data();
        Tell(tips, TTM_ADDTOOL, 0, Address(&tool));
        // Tracking shows the tip at once, without mouse or delay, so its size can be read right
        // away.
        Tell(tips, TTM_TRACKACTIVATE, TRUE, Address(&tool));
        RECT place{};
        GetWindowRect(tips, &place);
        // Each call uses the same window and id for its tool, so the old one has to go first.
        Tell(tips, TTM_DELTOOL, 0, Address(&tool));
        return SIZE{place.right - place.left, place.bottom - place.top};
    };
    // Both kinds of line break count. The three lines are one character each, so the tip grows in
    // height but not in width.
    const SIZE one = sizeOf("一"), three = sizeOf("一\n二\r\n三");
    EXPECT_EQ(three.cx, one.cx);
    EXPECT_GT(three.cy, 2 * one.cy);
    // Neither text has a space, so the tip has to break inside a run of letters to stay below 640.
    for (const char* piece : {"一", "x"}) {
        std::string longText;
        for (int i = 0; i < 400; ++i)
            longText += piece;
        const SIZE size = sizeOf(longText);
        EXPECT_LT(size.cx, 640);
        EXPECT_GT(size.cy, 2 * one.cy);
    }
    DestroyWindow(tips);
}

TEST(Sliders, MoveByPageDragAndKey) {
    ControlHost host;
    const HWND slider = host.Add(TRACKBAR_CLASS, "", {10, 10, 226, 40}, TBS_NOTICKS);
    Tell(slider, TBM_SETPAGESIZE, 0, 25);
    // The range is 0 to 100 unless set. A click to the right of the thumb moves one page, from 0
    // to 25.
    hand::Click(slider, {200, 15});
    EXPECT_EQ(Tell(slider, TBM_GETPOS), 25);
    RECT thumb;
    Tell(slider, TBM_GETTHUMBRECT, 0, Address(&thumb));
    const POINT middle{(thumb.left + thumb.right) / 2, (thumb.top + thumb.bottom) / 2};
    // The drag ends far beyond the 216 pixels of the slider, so it stops at the end of the range.
    hand::Drag(slider, middle, {400, 15});
    EXPECT_EQ(Tell(slider, TBM_GETPOS), 100);
    hand::Key(VK_LEFT);
    EXPECT_EQ(Tell(slider, TBM_GETPOS), 99);
    EXPECT_GT(host.Count(WM_HSCROLL), 3);
}

}  // namespace
