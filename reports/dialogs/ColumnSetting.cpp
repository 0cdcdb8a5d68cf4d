#include "reports/dialogs/ColumnSetting.h"

#include <algorithm>

#include "config/ReportColumn.h"
#include "helpers/text/StringTableRef.h"
#include "helpers/window/LossOfWork.h"
#include "outside/sharedon/VersionDefine.h"
#include "reports/Services.h"

namespace {

enum : int {
    c_noSetText = 4384,
    c_nameExistsText = 4409,
    c_saveChangesText = 4414,
    c_settingsText = 4596,
    c_noNameText = 4615,
    c_saveSetText = 4638,
    c_deleteSetText = 4639,
    c_columnNameText = 10337,
};

enum : int {
    c_dialog = 4004,
    c_categories = 4002,
    c_sets = 4003,
    c_save = 4005,
    c_add = 4006,
    c_addAll = 4007,
    c_remove = 4008,
    c_removeAll = 4009,
    c_newSet = 4011,
    c_deleteSet = 4013,
    c_moveUp = 4017,
    c_list = 4018,
    c_available = 4019,
    c_moveDown = 4020,
    c_nameDialog = 4013,
    c_name = 4006,
};

constexpr DWORD c_dropList = CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP;
constexpr DialogItem c_items[] = {
    {"Button", "所有可用列列表", -1, 7, 5, 110, 193, BS_GROUPBOX},
    {"ComboBox", "", c_categories, 13, 17, 98, 150, c_dropList},
    {"ListBox", "", c_available, 13, 35, 98, 157,
     LBS_NOTIFY | LBS_NOINTEGRALHEIGHT | WS_VSCROLL | WS_BORDER | WS_TABSTOP},
    item::Button("添加(&A)-->", c_add, 122, 60, 70),
    item::Button("全部添加(&B)==>>", c_addAll, 122, 78, 70),
    item::Button("<--删除(&D)", c_remove, 122, 114, 70),
    item::Button("<<==全部删除(&R)", c_removeAll, 122, 132, 70),
    {"Button", "当前列列表", -1, 197, 5, 168, 193, BS_GROUPBOX},
    {"ComboBox", "", c_sets, 203, 17, 100, 150, c_dropList},
    {WC_LISTVIEW, "", c_list, 203, 35, 100, 157, c_choiceList},
    item::Button("保存(&S)", c_save, 309, 17),
    item::Button("新建(&N)", c_newSet, 309, 35),
    item::Button("删除(&E)", c_deleteSet, 309, 53),
    item::Button("上移(&U)", c_moveUp, 309, 114),
    item::Button("下移(&D)", c_moveDown, 309, 132),
    {"Button", "新建字段(&N)", 4014, 7, 204, 56, 14, c_button, 0, true},
    {"Button", "删除字段(&L)", 4015, 67, 204, 56, 14, c_button, 0, true},
    {"Button", "字段属性(&P)", 4016, 127, 204, 56, 14, c_button, 0, true},
    item::Button("确定", IDOK, 261, 204),
    item::Button("取消", IDCANCEL, 315, 204),
};
constexpr DialogTemplate c_template{"显示列设置", 0, 0, 372, 225, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), c_dialog, c_template);

constexpr DialogItem c_nameItems[] = {
    {"Edit", "", c_name, 7, 6, 156, 14, c_lineEdit},
    item::Button("确定", IDOK, 59, 26),
    item::Button("取消", IDCANCEL, 113, 26),
};
constexpr DialogTemplate c_nameTemplate{"输入类型名称", 0, 0, 170, 46, item::c_dialog, c_nameItems};
const DialogResource c_nameResource(ThisModule(), c_nameDialog, c_nameTemplate);

CString EntryOf(const CComboBox& box, int index) {
    CString text;
    if (index >= 0)
        box.GetLBText(index, text);
    return text;
}

}  // namespace

BEGIN_MESSAGE_MAP(CQuoteColumnSetting, CPlainDialog)
ON_CBN_SELCHANGE(c_categories, OnCategoryChanged)
ON_CBN_SELCHANGE(c_sets, OnSetChanged)
ON_BN_CLICKED(c_add, OnAdd)
ON_LBN_DBLCLK(c_available, OnAdd)
ON_BN_CLICKED(c_addAll, OnAddAll)
ON_BN_CLICKED(c_remove, OnRemove)
ON_NOTIFY(NM_DBLCLK, c_list, OnRemoveByDoubleClick)
ON_BN_CLICKED(c_removeAll, OnRemoveAll)
ON_BN_CLICKED(c_moveUp, OnMoveUp)
ON_BN_CLICKED(c_moveDown, OnMoveDown)
ON_BN_CLICKED(c_save, OnSave)
ON_BN_CLICKED(c_newSet, OnNewSet)
ON_BN_CLICKED(c_deleteSet, OnDeleteSet)
END_MESSAGE_MAP()

CQuoteColumnSetting::CQuoteColumnSetting(const CString& kind, const CString& set, CWnd* parent)
    : CPlainDialog(c_dialog, parent),
      m_strCurSet(set),
      m_settings(FindSettings(&IQXInterfaceMng::GetColumnProperty)),
      m_strKind(kind) {}

void CQuoteColumnSetting::DoDataExchange(CDataExchange* dx) {
    DDX_Control(dx, c_categories, m_categories);
    DDX_Control(dx, c_available, m_available);
    DDX_Control(dx, c_list, m_list);
    DDX_Control(dx, c_sets, m_sets);
}

void CQuoteColumnSetting::Fill() {
    CStringArray categories;
    m_settings->GetColumnGroups(&categories);
    for (int i = 0; i < categories.GetSize(); ++i)
        m_categories.AddString(categories[i]);
    m_categories.SetCurSel(0);
    OnCategoryChanged();

    CRect client;
    m_list.GetClientRect(&client);
    m_list.InsertColumn(0, QuoteText(c_columnNameText), LVCFMT_LEFT, client.Width() - 20);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    for (const CString& set : ColumnSetsOf(m_strKind))
        m_sets.AddString(set);
    LoadSet(std::max(0, FindSet(m_strCurSet)));
}

void CQuoteColumnSetting::OnCategoryChanged() {
    m_available.ResetContent();
    const auto* columns = m_settings->GetGroupColumns(EntryOf(m_categories, m_categories.GetCurSel()));
    for (int i = 0; columns && i < columns->GetSize(); ++i) {
        if (const TableColProperty* column = columns->GetAt(i))
            m_available.SetItemData(m_available.AddString(column->title), column->id);
    }
}

// The box's own search would take another letter case for the same name.
int CQuoteColumnSetting::FindSet(const CString& name) const {
    for (int i = 0; i < m_sets.GetCount(); ++i) {
        if (EntryOf(m_sets, i) == name)
            return i;
    }
    return -1;
}

void CQuoteColumnSetting::OnSetChanged() {
    const int wanted = m_sets.GetCurSel(), shown = FindSet(m_strCurSet);
    if (wanted == shown)
        return;
    if (LeaveSet())
        LoadSet(wanted);
    else
        m_sets.SetCurSel(shown);
}

bool CQuoteColumnSetting::LeaveSet() {
    return !m_bModified || !Confirm(LanguageText(c_saveSetText)) || SaveColumnSet();
}

void CQuoteColumnSetting::LoadSet(int index) {
    m_sets.SetCurSel(index);
    m_strCurSet = EntryOf(m_sets, m_sets.GetCurSel());
    m_columns = CColumnList(ColumnsOfSet(m_strKind, m_strCurSet));
    m_bModified = false;
    ShowColumns(-1);

    CStringArray builtIn;
    m_settings->GetDispColumnNames(m_strKind, &builtIn);
    const bool isBuiltIn = std::count(builtIn.GetData(), builtIn.GetData() + builtIn.GetSize(), m_strCurSet) > 0;
    GetDlgItem(c_deleteSet)->EnableWindow(!isBuiltIn && !m_strCurSet.IsEmpty());
}

bool CQuoteColumnSetting::SaveColumnSet() {
    if (!m_bModified)
        return true;
    if (m_columns.GetColumns().empty() || m_strCurSet.IsEmpty()) {
        MessageBox(LanguageText(c_noSetText), LanguageText(c_attentionText), MB_OK);
        return false;
    }
    SaveColumnsOfSet(m_strKind, m_strCurSet, m_columns.InStoredOrder());
    m_bSaved = true;
    m_bModified = false;
    return true;
}

void CQuoteColumnSetting::ShowColumns(int selected) {
    const ColumnWidths& columns = m_columns.GetColumns();
    const int count = static_cast<int>(columns.size());
    // Rows are rewritten, not made anew, so that the list stays where it was scrolled.
    while (m_list.GetItemCount() > count)
        m_list.DeleteItem(count);
    while (m_list.GetItemCount() < count)
        m_list.InsertItem(m_list.GetItemCount(), "");
    for (int row = 0; row < count; ++row) {
        const TableColProperty* column = FindColumn(columns[row].id);
        m_list.SetItemText(row, 0, column ? column->title : "");
        m_list.SetItemState(row, 0, LVIS_SELECTED);
    }
    SelectRow(m_list, std::min(selected, count - 1));
}

void CQuoteColumnSetting::ShowChange(int selected) {
    m_bModified = true;
    ShowColumns(selected);
}

int CQuoteColumnSetting::AddColumnToList(int id) {
    return m_columns.Add(id, m_settings->GetColumnWidth(id));
}

void CQuoteColumnSetting::OnAdd() {
    if (const int chosen = m_available.GetCurSel(); chosen >= 0)
        ShowChange(AddColumnToList(static_cast<int>(m_available.GetItemData(chosen))));
}

void CQuoteColumnSetting::OnAddAll() {
    for (int i = 0; i < m_available.GetCount(); ++i)
        AddColumnToList(static_cast<int>(m_available.GetItemData(i)));
    ShowChange(static_cast<int>(m_columns.GetColumns().size()) - 1);
}

void CQuoteColumnSetting::OnRemove() {
    if (const int row = SelectedRow(m_list); m_columns.Remove(row))
        ShowChange(row);
}

void CQuoteColumnSetting::OnRemoveAll() {
    if (m_columns.RemoveAll())
        ShowChange(-1);
}

void CQuoteColumnSetting::MoveSelected(int step) {
    const int row = SelectedRow(m_list);
    if (m_columns.Move(row, step))
        ShowChange(row + step);
    else if (step < 0)
        m_list.EnsureVisible(0, FALSE);
}

void CQuoteColumnSetting::OnNewSet() {
    CQuoteNewTabGroupDlg input(this);
    if (input.DoModal() != IDOK)
        return;
    if (FindSet(input.m_strName) >= 0) {
        MessageBox(LanguageText(c_nameExistsText), LanguageText(c_attentionText), MB_OK);
        return;
    }
    if (!LeaveSet())
        return;
    LoadSet(m_sets.AddString(input.m_strName));
    for (const int id : {COLUMN_NUMBER, COLUMN_CODE, COLUMN_NAME})
        AddColumnToList(id);
    ShowChange(-1);
}

void CQuoteColumnSetting::OnDeleteSet() {
    const int index = m_sets.GetCurSel();
    if (index < 0 || !Confirm("\"" + m_strCurSet + "\" " + LanguageText(c_deleteSetText)))
        return;
    m_settings->RemoveDispColumnGroup(m_strKind, m_strCurSet);
    m_bSaved = true;
    m_sets.DeleteString(index);
    LoadSet(std::min(index, m_sets.GetCount() - 1));
}

void CQuoteColumnSetting::OnOK() {
    if (!m_bModified || (Confirm(LanguageText(c_saveChangesText)) && SaveColumnSet()))
        CDialog::OnOK();
}

void CQuoteColumnSetting::OnCancel() {
    if (MayDiscard(*this, m_bModified, "当前列"))
        CDialog::OnCancel();
}

bool CQuoteColumnSetting::Confirm(const CString& question) {
    return MessageBox(question, IVersionDefine::instance()->GetAppName(), MB_OKCANCEL) == IDOK;
}

CQuoteNewTabGroupDlg::CQuoteNewTabGroupDlg(CWnd* parent) : CPlainDialog(c_nameDialog, parent) {}

void CQuoteNewTabGroupDlg::OnOK() {
    m_strName = TrimmedText(*this, c_name);
    CString complaint;
    if (m_strName.IsEmpty())
        complaint = LanguageText(c_noNameText);
    else if (m_strName == LanguageText(c_settingsText))  // the tab that opens the settings
        complaint.Format("抱歉! \"%s\"无法作为新列的名称，请更改一个名字", m_strName);
    else
        return CDialog::OnOK();
    MessageBox(complaint, IVersionDefine::instance()->GetAppName(), MB_OK);
}
