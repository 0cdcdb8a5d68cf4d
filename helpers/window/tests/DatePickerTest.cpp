#include <gtest/gtest.h>

#include "helpers/window/DateField.h"
#include "helpers/window/DatePickerCtrl.h"
#include "platform/mfc/App.h"
#include "platform/testing/Hand.h"

namespace {

struct DatePicker : testing::Test, IDateChangeNotify {
    void OnDateChanged(CDatePickerCtrl*, int date) override { told.push_back(date); }
    void OnDatePickerClicked(CDatePickerCtrl*) override {}
    std::vector<int> told;
};

TEST_F(DatePicker, TellsOfAnotherDayThatIsNotInTheFuture) {
    CWnd bar;
    bar.CreateEx(0, AfxRegisterWndClass(0), "bar", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    CDatePickerCtrl picker(20240229, this, {});
    ASSERT_TRUE(picker.Create(CDatePickerCtrl::c_template, &bar));
    picker.SetWindowPos(nullptr, 300, 0, 80, 22, SWP_NOZORDER | SWP_SHOWWINDOW);
    const HWND calendar = ::GetDlgItem(bar, 4121);
    for (const WORD year : {2024, 2020, 2996}) {
        picker.SendMessage(WM_LBUTTONDOWN);
        EXPECT_TRUE(::IsWindowVisible(calendar));
        NMSELCHANGE choice{};
        choice.nmhdr = {calendar, 4121, MCN_SELECT};
        choice.stSelStart = {year, 2, 0, 29};
        ::SendMessage(calendar, MCM_SETCURSEL, 0, reinterpret_cast<LPARAM>(&choice.stSelStart));
        bar.SendMessage(WM_NOTIFY, 4121, reinterpret_cast<LPARAM>(&choice));
        EXPECT_FALSE(::IsWindowVisible(calendar));
    }
    EXPECT_EQ(told, std::vector{20200229});
    picker.SendMessage(WM_LBUTTONDOWN);
    MSG escape{::GetFocus(), WM_KEYDOWN, VK_ESCAPE};
    EXPECT_TRUE(AfxPreTranslateMessage(&escape)) << "the page around would be left";
    EXPECT_FALSE(::IsWindowVisible(calendar));
    EXPECT_EQ(::GetFocus(), bar.m_hWnd);
    for (const bool opens : {true, false, true}) {
        hand::Click(picker, {5, 5});
        EXPECT_EQ(::IsWindowVisible(calendar), opens);
    }
    bar.SetFocus();
    EXPECT_FALSE(::IsWindowVisible(calendar)) << "the user went on beside it";
    picker.SetDate(20231301);
    EXPECT_EQ(picker.GetDate(), 20200229);
    bar.DestroyWindow();
}

TEST(DateField, TodayIsTheServersDay) {
    TimeHelper::initServerTime(TimeHelper::getMillisecondTime(20240620100000000));
    CWnd bar;
    bar.CreateEx(0, AfxRegisterWndClass(0), "bar", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    CDateField field;
    field.Create(WS_CHILD | WS_VISIBLE, CRect(10, 10, 150, 32), &bar, 1);
    hand::Click(field, {130, 10});
    SYSTEMTIME today{};
    ::SendMessage(reinterpret_cast<HWND>(field.SendMessage(DTM_GETMONTHCAL)), MCM_GETTODAY, 0, LPARAM(&today));
    EXPECT_EQ(today.wYear * 10000 + today.wMonth * 100 + today.wDay, 20240620);
    bar.DestroyWindow();
}

}  // namespace
