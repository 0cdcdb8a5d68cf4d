#include "app/SaveLayoutDialog.h"

#include "app/LayoutContext.h"
#include "platform/system/Files.h"
#include "platform/text/Language.h"

static constexpr DialogItem c_items[] = {
    {"Static", "布局名称", -1, 7, 17, 40, 8, SS_LEFT},
    {"Edit", "", 1000, 50, 14, 135, 14, ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP},
    {"Button", "确定", IDOK, 81, 45, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
    {"Button", "取消", IDCANCEL, 135, 45, 50, 14, BS_PUSHBUTTON | WS_TABSTOP},
};
static constexpr DialogTemplate c_save{"保存布局", 0, 0, 192, 66, WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME,
                                       c_items};
static const DialogResource c_res314(ThisModule(), 314, c_save);

BOOL CSaveLayoutDialog::OnInitDialog() {
    CDialog::OnInitDialog();
    GetDlgItem(1000)->SetFocus();
    return FALSE;
}

void CSaveLayoutDialog::OnOK() {
    GetDlgItemText(1000, m_name);
    const CString file = CLayoutContext::UserLayoutFile(m_name);
    const char* fault = nullptr;
    if (m_name.IsEmpty())
        fault = "布局名称不能为空!";
    else if (file.IsEmpty())
        fault = "布局名称不能包含 \\ / 等字符!";
    else if (files::Exists(file.Str()))
        fault = "已存在同名布局!";
    if (fault)
        MessageBox(text::InUsersCharacters(fault), "错误", MB_OK | MB_ICONWARNING);
    else
        CDialog::OnOK();
}
