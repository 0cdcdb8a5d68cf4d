/*
 * Drives the real strip for choosing days by clicks and window messages, on a popup page that each
 * test creates and destroys. One test picks a day that began after the strip was made, the other
 * measures its controls at two widths.
 */
#include <gtest/gtest.h>

#include "outside/sharedon/TimeHelper.h"
#include "platform/mfc/App.h"
#include "platform/testing/Hand.h"
#include "reports/funds/FilterToolBar.h"
#include "reports/tests/Installation.h"

namespace {

using Bar = CQXFilterToolBar;

void SetEveningOf(uint64_t date) {
    // The number reads as date, time and milliseconds: 20240619 becomes 20240619200000000, eight
    // in the evening.
    TimeHelper::initServerTime(TimeHelper::getMillisecondTime(date * 1000000000 + 200000000));
}

TEST(FundSpan, EndsOnADayThatCameWhileTheClientWasOpen) {
    UseTestInstallation();
    CWnd page;
    page.CreateEx(0, AfxRegisterWndClass(0), "page", WS_POPUP | WS_VISIBLE, CRect(0, 0, 900, 400), nullptr, 0);
    SetEveningOf(20240619);
    FundSpan applied;
    Bar bar([&](const FundSpan& span) { applied = span; });
    ASSERT_TRUE(bar.Create(Bar::c_template, &page));
    bar.SetWindowPos(nullptr, 0, 0, 900, Bar::c_height, SWP_NOZORDER | SWP_SHOWWINDOW);
    // The custom span is opened while it is still the 19th; only then does the server's day move
    // on.
    hand::Click(*bar.GetDlgItem(Bar::c_custom));

    SetEveningOf(20240620);
    CRect until;
    bar.GetDlgItem(Bar::c_until)->GetWindowRect(&until);
    bar.ScreenToClient(&until);
    hand::Click(bar, CPoint(until.right + 20, until.CenterPoint().y));
    constexpr int calendar = 4121;
    NMSELCHANGE choice{};
    choice.nmhdr = {hand::FindChild(page, calendar), calendar, MCN_SELECT};
    // The third field of SYSTEMTIME is the day of the week, so the 20 stands fourth.
    choice.stSelStart = {2024, 6, 0, 20};
    ASSERT_TRUE(choice.nmhdr.hwndFrom);
    ::SendMessage(choice.nmhdr.hwndFrom, MCM_SETCURSEL, 0, reinterpret_cast<LPARAM>(&choice.stSelStart));
    // MCM_SETCURSEL sends no MCN_SELECT, as a user's click would, so the test sends it to the
    // page.
    page.SendMessage(WM_NOTIFY, calendar, reinterpret_cast<LPARAM>(&choice));
    hand::Click(*bar.GetDlgItem(Bar::c_calculate));
    EXPECT_EQ(applied.end, "2024-06-20");
    page.DestroyWindow();
}

TEST(FundSpan, NothingOfItsStripIsCutInANarrowWindow) {
    UseTestInstallation();
    CWnd page;
    page.CreateEx(0, AfxRegisterWndClass(0), "page", WS_POPUP | WS_VISIBLE, CRect(0, 0, 900, 400), nullptr, 0);
    Bar bar([](const FundSpan&) {});
    ASSERT_TRUE(bar.Create(Bar::c_template, &page));
    bar.ShowWindow(SW_SHOW);
    hand::Click(*bar.GetDlgItem(Bar::c_custom));
    for (const int width : {900, 627}) {
        bar.MoveWindow(0, 0, width, Bar::c_height);
        // This walk meets hidden controls too, so they have to fit as well.
        for (CWnd* part = bar.GetWindow(GW_CHILD); part; part = part->GetWindow(GW_HWNDNEXT)) {
            CRect place;
            part->GetWindowRect(&place);
            bar.ScreenToClient(&place);
            EXPECT_LE(place.right, width) << part->GetDlgCtrlID();
        }
    }
    page.DestroyWindow();
}

}  // namespace
