#include "formula/dialogs/InsertDialogs.h"

#include "formula/dialogs/CheckPasswordDlg.h"
#include "formula/dialogs/Texts.h"
#include "helpers/text/StringTableRef.h"
#include "platform/codeedit/CodeEdit.h"
#include "skin/Facette.h"

namespace {

enum { c_source = 1024, c_categories = 1028, c_functions, c_help = 1049 };

constexpr DialogItem c_functionItems[] = {
    {WC_LISTVIEW, "", c_categories, 4, 4, 94, 170, c_reportList | LVS_SINGLESEL},
    {WC_LISTVIEW, "", c_functions, 102, 4, 284, 170, c_reportList | LVS_SINGLESEL},
    {RICHEDIT_CLASS, "", c_help, 4, 178, 382, 66, c_textPane | ES_READONLY},
    item::Button("确定", IDOK, 278, 250),
    item::Button("取消", IDCANCEL, 336, 250),
};
constexpr DialogTemplate c_functionDialog{"插入函数", 0, 0, 390, 270, item::c_dialog, c_functionItems};
const DialogResource c_functionResource(ThisModule(), 132, c_functionDialog);

constexpr DialogItem c_formulaItems[] = {
    {WC_TABCONTROL, "", CLibraryTabsDlg::c_tabs, 0, 0, 180, 16, WS_TABSTOP},
    {WC_TREEVIEW, "", CLibraryTabsDlg::c_systemTree, 0, 16, 180, 228, c_tree},
    {WC_TREEVIEW, "", CLibraryTabsDlg::c_allTree, 0, 16, 180, 228, c_tree},
    {WC_TREEVIEW, "", CLibraryTabsDlg::c_userTree, 0, 16, 180, 228, c_tree},
    {codeedit::c_className, "", c_source, 184, 16, 222, 228, WS_BORDER},
    item::Button("确定", IDOK, 298, 250),
    item::Button("取消", IDCANCEL, 356, 250),
};
constexpr DialogTemplate c_formulaDialog{"请选择要引入的公式", 0, 0, 410, 270, item::c_dialog, c_formulaItems};
const DialogResource c_formulaResource(ThisModule(), 135, c_formulaDialog);

void SelectFirst(CListCtrl& list) {
    list.SetItemState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
}

}  // namespace

BEGIN_MESSAGE_MAP(CInsertFunDlg, CFormulaDialog)
ON_NOTIFY(LVN_ITEMCHANGED, c_categories, OnCategoryChanged)
ON_NOTIFY(LVN_ITEMCHANGED, c_functions, OnFunctionChanged)
END_MESSAGE_MAP()

void CInsertFunDlg::Fill() {
    m_categories.SubclassDlgItem(c_categories, this);
    m_functions.SubclassDlgItem(c_functions, this);
    m_text.Setup(c_help, this);
    m_categories.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    m_functions.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    m_categories.InsertColumn(0, QuoteText(c_functionCategoryText), LVCFMT_LEFT, 120);
    m_functions.InsertColumn(0, QuoteText(c_functionNameText), LVCFMT_LEFT, 100);
    m_functions.InsertColumn(1, QuoteText(c_descriptionText), LVCFMT_LEFT, 300);
    m_functions.SetImageList(&m_icons, LVSIL_SMALL);
    for (int i = 0; i < m_help.GetTypeCount(); ++i)
        m_categories.InsertItem(i, m_help.GetTypeAt(i)->name);
    SelectFirst(m_categories);
}

BOOL CInsertFunDlg::OnInitDialog() {
    CPlainDialog::OnInitDialog();
    Facette_SubclassWindow(m_categories.m_hWnd, "listview.FormulaFunType");
    return TRUE;
}

void CInsertFunDlg::OnCategoryChanged(NMHDR*, LRESULT*) {
    const int chosen = m_categories.GetNextItem(-1, LVNI_SELECTED);
    if (chosen < 0 || chosen == m_category)
        return;
    m_category = chosen;
    m_functions.SetRedraw(FALSE);
    m_functions.DeleteAllItems();
    m_items.clear();
    m_name.Empty();
    m_text.SetWindowText("");
    const CMapFormulaData<CFunHelperEntry>& entries = m_help.GetTypeAt(chosen)->entries;
    for (int i = 0; i < entries.GetCount(); ++i) {
        for (const CFunHelperItem& item : entries.GetAt(i)->items) {
            m_items.push_back(&item);
            const int row = m_functions.InsertItem(m_functions.GetItemCount(), item.name, CFormulaIcons::Formula);
            m_functions.SetItemText(row, 1, item.description);
        }
    }
    SelectFirst(m_functions);
    m_functions.SetRedraw(TRUE);
    m_functions.Invalidate();
}

void CInsertFunDlg::OnFunctionChanged(NMHDR*, LRESULT*) {
    const int row = m_functions.GetNextItem(-1, LVNI_SELECTED);
    if (row < 0)
        return;
    const CFunHelperItem& item = *m_items[row];
    m_name = item.name;
    CString help;
    for (const CString& part : {item.usage, item.algorithm, item.example})
        help += (help.IsEmpty() || part.IsEmpty() ? "" : "\r\n") + part;
    m_text.SetWindowText(help);
}

void CInsertIndexDlg::Fill() {
    m_source.SubclassDlgItem(c_source, this);
    m_source.ApplySettings(m_core);
    BuildTrees(VIEW_CALCULATED);
}

void CInsertIndexDlg::ShowNode(const CRootInfo& node) {
    EnableItem(IDOK, node.formula != nullptr);
    m_source.SetReadOnly(false);
    m_source.SetText(node.formula && !node.formula->HasPassword() ? node.formula->GetContent() : CString());
    m_source.SetReadOnly(true);
}

void CInsertIndexDlg::OnOK() {
    const std::shared_ptr<CIndexFormula> formula = GetCurrentTree().GetSelectedNode().formula;
    if (!formula || !MayOpenSource(*formula, this))
        return;
    m_result = formula->GetContent();
    CDialog::OnOK();
}
