#include "app/MessagePromptDialog.h"

#include "app/Log.h"
#include "helpers/text/Paths.h"
#include "platform/text/Language.h"

static constexpr DialogItem c_items[] = {
    {"Button", "确定", IDOK, 175, 63, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
    {"Static", "", 1003, 62, 9, 164, 48, SS_LEFT},  // room for several lines
};
static constexpr DialogTemplate c_prompt{"提示", 0, 0, 230, 82, WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME,
                                         c_items};
static const DialogResource c_res315(ThisModule(), 315, c_prompt);

BEGIN_MESSAGE_MAP(CMessagePromptDialog, CDialogEx)
ON_WM_PAINT()
END_MESSAGE_MAP()

CMessagePromptDialog::CMessagePromptDialog(int kind, const CString& text)
    : CDialogEx(315), m_kind(kind), m_text(text) {}

void CMessagePromptDialog::Show(int kind, const CString& text) {
    valtriLog.Error("%s", text);
    CMessagePromptDialog(kind, text).DoModal();
}

BOOL CMessagePromptDialog::OnInitDialog() {
    CDialogEx::OnInitDialog();
    m_icon.Load(GetFolderByKind(FOLDER_SKIN) + "cry_smile.png");
    SetDlgItemText(1003, m_text);
    SetWindowText(text::InUsersCharacters(m_kind == Error ? "错误" : m_kind == Warning ? "警告" : "提示"));
    return TRUE;
}

void CMessagePromptDialog::OnPaint() {
    CPaintDC dc(this);
    if (m_icon.IsValid())
        m_icon.Draw(dc.m_hDC, 10, 10);
}
