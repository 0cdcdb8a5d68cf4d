#include "reports/dialogs/BulkOperationDlg.h"

#include "helpers/text/Programs.h"
#include "platform/text/Language.h"
#include "reports/PopupMenu.h"
#include "reports/dialogs/SwitchBlockDlg.h"
#include "reports/self/SelfReport.h"
#include "reports/table/Marks.h"

namespace {

enum : int {
    c_dialog = 7029,
    c_traditionalDialog = 7028,
    c_list = 7030,
    c_mark = 2006,
    c_tickNone = 7117,
    c_tickAll = 7118,
    c_delete = 7119,
    c_add = 7120,
    c_invert = 7121,
    c_switchGroup = 7255,
};

constexpr DialogItem c_items[] = {
    {WC_LISTVIEW, "", c_list, 0, 0, 121, 201, c_listView},
    {"Button", "从自选中删除", c_delete, 127, 7, 62, 14, c_button},
    {"Button", "设置标记   ▼", c_mark, 127, 25, 62, 14, c_button},
    {"Button", "更换板块", c_switchGroup, 127, 43, 62, 14, c_button},
    {"Button", "全选中", c_tickAll, 127, 85, 62, 14, c_button},
    {"Button", "全不选", c_tickNone, 127, 103, 62, 14, c_button},
    {"Button", "反  选", c_invert, 127, 121, 62, 14, c_button},
    {"Button", "关  闭", IDOK, 127, 180, 62, 14, c_defaultButton},
};
constexpr DialogTemplate c_template{"批量操作", 0, 0, 195, 201, item::c_dialog, c_items, 0, "MS Shell Dlg", 9};
const DialogResource c_resource(ThisModule(), c_dialog, c_template);

// This one adds to groups where the other moves.
constexpr DialogItem c_traditionalItems[] = {
    {WC_LISTVIEW, "", c_list, 0, 0, 121, 201, c_listView},
    {"Button", "加入自選", c_add, 127, 7, 62, 14, c_button},
    {"Button", "從自選中刪除", c_delete, 127, 25, 62, 14, c_button},
    {"Button", "設置標記   ▼", c_mark, 127, 43, 62, 14, c_button},
    {"Button", "全選中", c_tickAll, 127, 85, 62, 14, c_button},
    {"Button", "全不選", c_tickNone, 127, 103, 62, 14, c_button},
    {"Button", "反  選", c_invert, 127, 121, 62, 14, c_button},
    {"Button", "關  閉", IDOK, 127, 180, 62, 14, c_defaultButton},
};
constexpr DialogTemplate c_traditionalTemplate{"批量操作",     0, 0, 195, 201, item::c_dialog, c_traditionalItems, 0,
                                               "MS Shell Dlg", 9};
const DialogResource c_traditionalResource(ThisModule(), c_traditionalDialog, c_traditionalTemplate);

}  // namespace

BEGIN_MESSAGE_MAP(CBulkOperationDlg, CPlainDialog)
ON_CONTROL_RANGE(BN_CLICKED, c_tickNone, c_tickAll, OnTick)
ON_CONTROL_RANGE(BN_CLICKED, c_invert, c_invert, OnTick)
ON_BN_CLICKED(c_delete, OnDelete)
ON_BN_CLICKED(c_add, OnAdd)
ON_BN_CLICKED(c_mark, OnMark)
ON_BN_CLICKED(c_switchGroup, OnSwitchGroup)
END_MESSAGE_MAP()

CBulkOperationDlg::CBulkOperationDlg(CDrawQuoteReportSelfBlock& report, const CString& group)
    : CPlainDialog(IsHongKongLocale() ? c_traditionalDialog : c_dialog), m_report(report), m_group(group) {}

void CBulkOperationDlg::DoDataExchange(CDataExchange* dx) {
    DDX_Control(dx, c_list, m_list);
}

void CBulkOperationDlg::Fill() {
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_CHECKBOXES | LVS_EX_GRIDLINES);
    m_list.InsertColumn(0, "品种代码", LVCFMT_LEFT, 70);
    m_list.InsertColumn(1, "品种名称", LVCFMT_LEFT, 100);
    m_rowCodes = SelfGroupStocks(m_group);
    for (const common::CodeID& code : m_rowCodes) {
        const auto property = PropertyOf(code);
        const int row = m_list.InsertItem(m_list.GetItemCount(), code.code.c_str());
        m_list.SetItemText(row, 1, property ? property->name.c_str() : "-");
    }
    CString caption;
    caption.Format("批量操作代码[%d只]", m_list.GetItemCount());
    SetWindowText(caption);
}

void CBulkOperationDlg::OnTick(UINT button) {
    for (int row = 0; row < m_list.GetItemCount(); ++row)
        m_list.SetCheck(row, button == c_invert ? !m_list.GetCheck(row) : button == c_tickAll);
}

CodeList CBulkOperationDlg::TickedOrHint(const char* hint) {
    CodeList ticked;
    for (int row = 0; row < m_list.GetItemCount(); ++row) {
        if (m_list.GetCheck(row))
            ticked.push_back(m_rowCodes[row]);
    }
    if (ticked.empty())
        MessageBox(text::InUsersCharacters(hint), "温馨提示", MB_OK);
    return ticked;
}

void CBulkOperationDlg::OnDelete() {
    const CodeList ticked = TickedOrHint("请在左边勾选需要删除自选的证券");
    if (!ticked.empty() && m_report.DeleteFromGroup(m_group, ticked))
        EndDialog(IDOK);
}

void CBulkOperationDlg::OnAdd() {
    m_report.AddToSelfGroups(TickedOrHint("请在左边勾选需要加入自选的证券"), this);
}

void CBulkOperationDlg::OnMark() {
    const CodeList ticked = TickedOrHint("请在左边勾选需要标记的证券");
    if (ticked.empty())
        return;
    CPopupMenu menu;
    menu.Add(COMMAND_CANCEL_MARK, "取消标记");
    AddMarkTypes(menu, false);
    menu.Add(COMMAND_MARK_TEXT, "标记文本");
    CRect button;
    GetDlgItem(c_mark)->GetWindowRect(&button);
    m_report.RunMarkCommand(menu.Track(m_hWnd, CPoint(button.left, button.bottom)), ticked);
}

void CBulkOperationDlg::OnSwitchGroup() {
    const CodeList ticked = TickedOrHint("请在左边勾选需要更改分组的股票");
    if (ticked.empty())
        return;
    CSwitchBlockDlg groups(this);
    const bool confirmed = groups.DoModal() == IDOK;
    if (!IsSelfGroup(m_group))  // it was deleted there
        return EndDialog(IDCANCEL);
    if (!confirmed || groups.GetChosen().IsEmpty() || groups.GetChosen() == m_group)
        return;
    m_report.SwitchCodeGroup(m_group, groups.GetChosen(), ticked);
    EndDialog(IDOK);
}
