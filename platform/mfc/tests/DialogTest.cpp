/*
 * Tests dialogs built from templates in code instead of a resource file. A DialogResource files a
 * template under a number, and CDialog finds it by that number in Create or DoModal. COrderDlg
 * ties its fields to the controls, so a test can compare what was shown, what the user entered and
 * what the fields hold after OK or Cancel.
 */
#include <gmock/gmock.h>

#include "platform/mfc/CommonControls.h"
#include "platform/mfc/Dialog.h"
#include "platform/testing/Hand.h"
#include "platform/text/Language.h"

namespace {

// WS_GROUP on 1002 opens the group of radio buttons and WS_GROUP on 1004 ends it. DDX_Radio counts
// within these bounds, so a button put between them changes what an index means.
constexpr DialogItem c_items[] = {
    {"Static", "数量:", -1, 7, 9, 30, 8, SS_LEFT},
    {"Edit", "", 1001, 40, 7, 60, 12, ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP},
    {"Button", "限价", 1002, 7, 24, 40, 10, BS_AUTORADIOBUTTON | WS_GROUP | WS_TABSTOP},
    {"Button", "市价", 1003, 50, 24, 40, 10, BS_AUTORADIOBUTTON},
    {"Button", "提醒", 1004, 7, 36, 60, 10, BS_AUTOCHECKBOX | WS_GROUP | WS_TABSTOP},
    {"Button", "确定", IDOK, 30, 52, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
    {"Button", "取消", IDCANCEL, 90, 52, 50, 14, WS_TABSTOP},
};
constexpr DialogTemplate c_order{"委托", 0, 0, 160, 74, WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME, c_items};
const DialogResource c_resource(ThisModule(), 61234, c_order);

class COrderDlg : public CDialog {
public:
    COrderDlg() : CDialog(61234) {}

    int count = 100;
    // Index in the radio group, counted from 0: 1 is button 1003.
    int kind = 1;
    int reminds = 1;
    CEdit edit;

protected:
    // Runs in both directions: it fills the controls from the fields when the dialog opens and the
    // fields from the controls on OK. DDX_Radio must be given the first button of the group.
    void DoDataExchange(CDataExchange* dx) override {
        DDX_Control(dx, 1001, edit);
        DDX_Text(dx, 1001, count);
        DDX_Radio(dx, 1002, kind);
        DDX_Check(dx, 1004, reminds);
    }
};

TEST(Dialog, ShowsTraditionalCharactersToWhoReadsThem) {
    text::SetTraditionalLanguage(true);
    CDialog dialog;
    const BOOL created = dialog.Create(61234);
    // Taken back before the ASSERT, so that a failure does not leave later tests in the other
    // script. The label read below was already converted during Create.
    text::SetTraditionalLanguage(false);
    ASSERT_TRUE(created);
    CString label;
    dialog.GetDlgItemText(1002, label);
    EXPECT_EQ(label, "限價");
    dialog.DestroyWindow();
}

TEST(Dialog, OneThatCanBeResizedOpensNoLargerThanTheScreen) {
    static constexpr DialogTemplate c_large{"公式", 0, 0, 4000, 3000, WS_POPUP | WS_CAPTION | WS_THICKFRAME};
    const DialogResource resource(ThisModule(), 61237, c_large);
    CDialog dialog;
    ASSERT_TRUE(dialog.Create(61237));
    CRect place, area;
    dialog.GetWindowRect(&place);
    SystemParametersInfo(SPI_GETWORKAREA, 0, &area, 0);
    // 4000 by 3000 dialog units exceed the work area, and the window must then match it exactly.
    EXPECT_EQ(place, area);
    dialog.DestroyWindow();
}

TEST(Dialog, TakesWhatTheUserEntered) {
    COrderDlg dialog;
    hand::Meanwhile([&] {
        EXPECT_EQ(dialog.edit.GetWindowTextLength(), 3);
        EXPECT_TRUE(dialog.IsDlgButtonChecked(1003));
        CRect place, area;
        dialog.GetWindowRect(&place);
        SystemParametersInfo(SPI_GETWORKAREA, 0, &area, 0);
        // Half of the width left over lies to the left, so the dialog is centred.
        EXPECT_EQ(place.left, (area.Width() - place.Width()) / 2);
        if (const char* folder = getenv("PICTURES"))
            hand::SavePicture(dialog.m_hWnd, std::string(folder) + "/dialog.png");
        hand::Type("2500");  // the number is selected
        hand::Click(hand::FindChild(dialog.m_hWnd, 1002));
        // The box starts checked, so one click clears it and reminds becomes 0.
        hand::Click(hand::FindChild(dialog.m_hWnd, 1004));
        hand::Key(VK_RETURN);
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    hand::Settle();
    EXPECT_EQ(dialog.m_hWnd, nullptr);
    EXPECT_EQ(dialog.count, 2500);
    EXPECT_EQ(dialog.kind, 0);
    EXPECT_EQ(dialog.reminds, 0);
}

TEST(Dialog, KeepsTheValuesWhenCancelled) {
    COrderDlg dialog;
    hand::Meanwhile([&] {
        hand::Type("9");
        hand::Key(VK_ESCAPE);
    });
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
    hand::Settle();
    // The 9 stood in the control, but Cancel does not carry it into the field.
    EXPECT_EQ(dialog.count, 100);
}

TEST(Dialog, WithoutATemplateIsNotShown) {
    CDialog dialog(61999);
    // No template has the number 61999: DoModal reports -1 instead of a button, and Create returns
    // false.
    EXPECT_EQ(dialog.DoModal(), -1);
    EXPECT_FALSE(CDialog().Create(61999));
}

}  // namespace
