/*
 * Lets the user rename, delete and reorder templates of two charts on copies that Fill takes of
 * both lists. Every edit ends in Changed, which marks the chart on show and redraws its rows.
 * Apply then writes the marked charts back, each as a whole list. The combo box alone decides
 * which copy the other methods work on, through Shown.
 */
#include "tools/settings/SystemSetTemplates.h"

#include "helpers/window/PlainDialog.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"
#include "tools/core/NameDialog.h"

namespace {

using Page = CSystemSetTemplates;

constexpr DialogItem c_items[] = {
    item::Label("图形", 7, 9, 38),
    item::Combo(Page::c_chartId, 47, 7, 172),
    item::List(Page::c_listId, 7, 26, 212, 167),
    item::Button("重命名", Page::c_renameId, 226, 26, 57),
    item::Button("删除", Page::c_deleteId, 226, 44, 57),
    item::Button("上移", Page::c_upId, 226, 72, 57),
    item::Button("下移", Page::c_downId, 226, 90, 57),
};
constexpr DialogTemplate c_template{"画面组合", 0, 0, c_pageWidth, c_pageHeight, item::c_page, c_items};
const DialogResource c_resource(ThisModule(), Page::IDD, c_template);

// "VOL,1:MACD,1" reads "VOL MACD".
std::string IndicatorsOf(const TechTemplete& record) {
    std::string names;
    // An entry without a comma is kept whole, since rfind then gives npos. Each name is followed
    // by a space, the last one too.
    for (const std::string& entry : text::Split(record.m_szDefaultIndex, ":"))
        names += entry.substr(0, entry.rfind(',')) + " ";
    return names;
}

}  // namespace

BEGIN_MESSAGE_MAP(CSystemSetTemplates, CPropertyPage)
ON_CBN_SELCHANGE(c_chartId, OnChartChanged)
ON_NOTIFY(LVN_ITEMCHANGED, c_listId, OnSelection)
ON_BN_CLICKED(c_renameId, OnRename)
ON_BN_CLICKED(c_deleteId, OnDelete)
ON_COMMAND_RANGE(c_upId, c_downId, OnReorder)
END_MESSAGE_MAP()

void CSystemSetTemplates::Fill() {
    // Both charts are read up front, so switching between them keeps edits that are not applied
    // yet.
    for (Chart& chart : m_charts) {
        chart.list = templates::Read(m_settings, chart.kind);
        m_settings.GetTempleteMenuDisplay(&chart.inUse, chart.kind);
    }
    FillCombo(*this, c_chartId, {"技术分析", "分时走势"}, 0);
    m_list.Take(*this, c_listId, {{"名称", 26}, {"类型", 18}, {"指标", 56}});
    ShowList(0);
}

// Entry 1 gives the second chart; entry 0, and also no choice, give the first.
CSystemSetTemplates::Chart& CSystemSetTemplates::Shown() {
    return m_charts[ComboChoice(*this, c_chartId) == 1];
}

// Takes any row number: -1 becomes a huge size_t and fails the size test, as does a row past the
// end. Callers can therefore pass row - 1 and row + 1 unchecked.
bool CSystemSetTemplates::IsOwn(int row) {
    return static_cast<size_t>(row) < Shown().list.size() && Shown().list[row].m_bMyUnion;
}

void CSystemSetTemplates::ShowList(int selected) {
    CRowList::Rows rows;
    for (const TechTemplete& record : Shown().list)
        rows.push_back(
            {record.m_szName, text::InUsersCharacters(record.m_bMyUnion ? "自定义" : "系统"), IndicatorsOf(record)});
    m_list.Show(std::move(rows));
    m_list.Select(selected);
}

// Call it after the list has been edited, with the row to select in the new order.
void CSystemSetTemplates::Changed(int selected) {
    Shown().isChanged = true;
    SetModified();
    ShowList(selected);
    m_list.SetFocus();  // the pressed button may be off now
}

void CSystemSetTemplates::OnSelection(NMHDR*, LRESULT*) {
    const int row = m_list.SelectedRow();
    GetDlgItem(c_renameId)->EnableWindow(IsOwn(row));
    GetDlgItem(c_deleteId)->EnableWindow(IsOwn(row));
    // A template moves only past another of the user's own, never past one of the system's.
    // IsOwn(row) is needed in both tests: with no selection row + 1 is 0, which may be an own
    // template.
    GetDlgItem(c_upId)->EnableWindow(IsOwn(row) && IsOwn(row - 1));
    GetDlgItem(c_downId)->EnableWindow(IsOwn(row) && IsOwn(row + 1));
}

void CSystemSetTemplates::OnRename() {
    const int row = m_list.SelectedRow();
    if (!IsOwn(row))
        return;
    // The row itself is left out of the comparison, so its present name, or the same name in other
    // case, is not refused as a duplicate.
    templates::List others = Shown().list;
    EraseRows(others, {row});
    const CString name = AskForName(this, "重命名", Shown().list[row].m_szName,
                                    [&](const CString& typed) { return templates::NameRefusal(others, typed); });
    if (name.IsEmpty())
        return;
    // Compared before the copy below overwrites the old name; otherwise the name in use would no
    // longer be found.
    if (Shown().inUse == Shown().list[row].m_szName)
        Shown().inUse = name;
    text::Copy(Shown().list[row].m_szName, name.Str());
    Changed(row);
}

void CSystemSetTemplates::OnDelete() {
    const int row = m_list.SelectedRow();
    if (!IsOwn(row))
        return;
    EraseRows(Shown().list, {row});
    Changed(row);
}

void CSystemSetTemplates::OnReorder(UINT id) {
    const int row = m_list.SelectedRow(), other = id == c_upId ? row - 1 : row + 1;
    if (!IsOwn(row) || !IsOwn(other))
        return;
    std::swap(Shown().list[row], Shown().list[other]);
    // The selection follows the moved template, so the button can be pressed again.
    Changed(other);
}

bool CSystemSetTemplates::Apply() {
    bool isWhole = true;
    for (Chart& chart : m_charts) {
        if (!chart.isChanged)
            continue;
        // A chart whose writing fails stays marked and is tried again at the next Apply; the other
        // chart is written regardless.
        chart.isChanged = !templates::Write(m_settings, chart.kind, chart.list);
        isWhole &= !chart.isChanged;
        // Follows the list, so that a renamed template is already there when its name is set as
        // the one in use.
        if (!chart.isChanged && !chart.inUse.IsEmpty())
            m_settings.SetTempleteMenuDisplay(chart.kind, chart.inUse);
    }
    Publish(m_settings);
    return isWhole;
}
