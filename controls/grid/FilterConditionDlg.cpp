#include "controls/grid/FilterConditionDlg.h"

#include "skin/Facette.h"

namespace {

constexpr int c_templateId = 105, c_firstBox = 1001, c_secondBox = 1002, c_firstEdit = 1003, c_secondEdit = 1004,
              c_and = 1005, c_or = 1006;
constexpr DWORD c_box = CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP, c_edit = WS_BORDER | ES_AUTOHSCROLL | WS_TABSTOP;
constexpr DialogItem c_items[] = {
    {"Button", "第一个条件", -1, 7, 16, 295, 33, BS_GROUPBOX},
    {"ComboBox", "", c_firstBox, 14, 25, 82, 54, c_box},
    {"Edit", "", c_firstEdit, 99, 25, 198, 12, c_edit},
    {"Button", "与", c_and, 15, 61, 24, 10, BS_AUTORADIOBUTTON | WS_GROUP | WS_TABSTOP},
    {"Button", "或", c_or, 49, 60, 24, 10, BS_AUTORADIOBUTTON},
    {"Button", "第二个条件", -1, 7, 78, 295, 31, BS_GROUPBOX | WS_GROUP},
    {"ComboBox", "", c_secondBox, 14, 89, 82, 63, c_box},
    {"Edit", "", c_secondEdit, 99, 89, 198, 12, c_edit},
    {"Static", "使用 ? 代表单个字符\r\n使用 * 代表多个字符", -1, 16, 126, 293, 22},
    {"Button", "确定", IDOK, 205, 159, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
    {"Button", "取消", IDCANCEL, 259, 159, 50, 14, WS_TABSTOP},
};
constexpr DialogTemplate c_dialog{"过滤条件设置", 0, 0, 316, 180, WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME,
                                  c_items};
const DialogResource c_resource(ThisModule(), c_templateId, c_dialog);

}  // namespace

CFilterConditionDlg::CFilterConditionDlg(CWnd* parent) : CDialog(c_templateId, parent) {}

BOOL CFilterConditionDlg::OnInitDialog() {
    SendDlgItemMessage(c_secondBox, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>("<不使用附加条件>"));
    for (const int box : {c_firstBox, c_secondBox}) {
        for (const char* sign : {"<", "=", ">"})
            SendDlgItemMessage(box, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(sign));
    }
    CDialog::OnInitDialog();
    Facette_Init(m_hWnd, TRUE);
    CenterWindow();
    return TRUE;
}

void CFilterConditionDlg::DoDataExchange(CDataExchange* exchange) {
    DDX_CBIndex(exchange, c_firstBox, m_firstOperator);
    DDX_CBIndex(exchange, c_secondBox, m_secondChoice);
    DDX_Text(exchange, c_firstEdit, m_firstValue);
    DDX_Text(exchange, c_secondEdit, m_secondValue);
    DDX_Check(exchange, c_or, m_isOr);
}
