#include <gmock/gmock.h>

#include "platform/mfc/CommonControls.h"
#include "platform/mfc/Dialog.h"
#include "platform/testing/Hand.h"

namespace {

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
    int kind = 1;
    int reminds = 1;
    CEdit edit;
    std::function<void(COrderDlg&)> user;  // what he does once it stands

    BOOL OnInitDialog() override {
        CDialog::OnInitDialog();
        PostMessage(WM_APP);
        return TRUE;
    }

protected:
    void DoDataExchange(CDataExchange* dx) override {
        DDX_Control(dx, 1001, edit);
        DDX_Text(dx, 1001, count);
        DDX_Radio(dx, 1002, kind);
        DDX_Check(dx, 1004, reminds);
    }
    afx_msg LRESULT OnStands(WPARAM, LPARAM) {
        user(*this);
        return 0;
    }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(COrderDlg, CDialog)
    ON_MESSAGE(WM_APP, OnStands)
END_MESSAGE_MAP()

TEST(Dialog, TakesWhatTheUserEntered) {
    COrderDlg dialog;
    dialog.user = [](COrderDlg& self) {
        EXPECT_EQ(self.edit.GetWindowTextLength(), 3);
        EXPECT_TRUE(self.IsDlgButtonChecked(1003));
        if (const char* folder = getenv("PICTURES"))
            hand::SavePicture(self.m_hWnd, std::string(folder) + "/dialog.png");
        self.edit.SetSel(0, -1);
        self.edit.SetFocus();
        hand::Type("2500");
        hand::Click(self.GetDlgItem(1002)->m_hWnd);
        hand::Click(self.GetDlgItem(1004)->m_hWnd);
        hand::Key(VK_RETURN);
    };
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(dialog.m_hWnd, nullptr);
    EXPECT_EQ(dialog.count, 2500);
    EXPECT_EQ(dialog.kind, 0);
    EXPECT_EQ(dialog.reminds, 0);
}

TEST(Dialog, KeepsTheValuesWhenCancelled) {
    COrderDlg dialog;
    dialog.user = [](COrderDlg& self) {
        self.edit.SetWindowText("9");
        hand::Key(VK_ESCAPE);
    };
    EXPECT_EQ(dialog.DoModal(), IDCANCEL);
    EXPECT_EQ(dialog.count, 100);
}

TEST(Dialog, WithoutATemplateIsNotShown) {
    CDialog dialog(61999);
    EXPECT_EQ(dialog.DoModal(), -1);
    EXPECT_FALSE(CDialog().Create(61999));
}

}  // namespace
