/*
 * Lets the user tick the kinds of events to show and stores the unticked ones. Fill reads ids and
 * names from the settings and ticks what is not switched off; OnOK gathers the unticked ids and
 * saves them if they differ. A row and its id in m_ids share one index, which both directions rely
 * on.
 */
#include "tools/settings/ShortWizardFilterDlg.h"

#include <set>

#include "config/ShortTermWizard.h"

namespace {

using Dlg = CShortWizardFilterDlg;

constexpr DialogItem c_items[] = {
    item::List(Dlg::c_listId, 7, 7, 130, 190, LVS_SINGLESEL | LVS_NOCOLUMNHEADER),
    item::Button("全选", Dlg::c_allId, 144, 7),
    item::Button("反选", Dlg::c_invertId, 144, 25),
    item::Button("确定", IDOK, 144, 165),
    item::Button("取消", IDCANCEL, 144, 183),
};
constexpr DialogTemplate c_template{"短线精灵设置", 0, 0, 201, 204, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), Dlg::IDD, c_template);

// The stored "selected" events are in fact those switched off. As a set they can be compared
// regardless of order and duplicates.
std::set<UINT> StoredSwitchedOff(IQxShortTermWizard& settings) {
    CUIntArray ids;
    settings.GetSelectedEvents(&ids);
    return {ids.begin(), ids.end()};
}

}  // namespace

BEGIN_MESSAGE_MAP(CShortWizardFilterDlg, CPlainDialog)
ON_COMMAND_RANGE(c_allId, c_invertId, OnTickAll)
END_MESSAGE_MAP()

void CShortWizardFilterDlg::Fill() {
    m_list.Take(*this, c_listId, {{"", 100}}, LVS_EX_CHECKBOXES);
    auto* settings = FindSettings(&IQXInterfaceMng::GetShortTermWizard);
    // Without settings the list stays empty, and OK then has nothing to gather.
    if (!settings)
        return;
    CStringArray names;
    settings->GetEventNames(&m_ids, &names);
    CRowList::Rows rows;
    for (const CString& name : names)
        rows.push_back({name});
    m_list.Show(std::move(rows));
    const std::set<UINT> off = StoredSwitchedOff(*settings);
    // With ids 3, 5, 9 and 5 switched off, the first and third rows are ticked.
    for (int row = 0; row < m_list.GetItemCount(); ++row)
        m_list.SetCheck(row, !off.contains(m_ids[row]));
}

// Serves both buttons: "all" makes the condition true for each row, the other button turns each
// tick round.
void CShortWizardFilterDlg::OnTickAll(UINT id) {
    for (int row = 0; row < m_list.GetItemCount(); ++row)
        m_list.SetCheck(row, id == c_allId || !m_list.GetCheck(row));
}

void CShortWizardFilterDlg::OnOK() {
    for (int row = 0; row < m_list.GetItemCount(); ++row) {
        if (!m_list.GetCheck(row))
            m_switchedOff.Add(m_ids[row]);
    }
    auto* settings = FindSettings(&IQXInterfaceMng::GetShortTermWizard);
    // Unchanged ticks cause neither a message to the other windows nor a save.
    if (settings && StoredSwitchedOff(*settings) != std::set<UINT>(m_switchedOff.begin(), m_switchedOff.end())) {
        settings->SetSelectedEvents(&m_switchedOff);
        TellSettingsChanged();
        settings->Save();
    }
    CDialog::OnOK();
}
