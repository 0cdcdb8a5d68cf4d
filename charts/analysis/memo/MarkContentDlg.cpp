#include "charts/analysis/memo/MarkContentDlg.h"

#include "platform/user/Resources.h"
#include "skin/Facette.h"

namespace {

constexpr DialogItem c_items[] = {
    {"Edit", "", CMarkContentDlg::c_textId, 7, 7, 176, 76,
     ES_MULTILINE | ES_AUTOVSCROLL | ES_WANTRETURN | WS_BORDER | WS_TABSTOP},
    {"Button", "确定", IDOK, 79, 90, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
    {"Button", "取消", IDCANCEL, 133, 90, 50, 14, WS_TABSTOP},
};
constexpr DialogTemplate c_template{
    "输入标记文本内容", 0, 0, 190, 111, WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME, c_items};
const DialogResource c_resource(ThisModule(), CMarkContentDlg::IDD, c_template);

}  // namespace

BOOL CMarkContentDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    Facette_Init(m_hWnd, TRUE);
    CenterWindow();
    return TRUE;
}
