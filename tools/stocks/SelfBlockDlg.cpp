#include "tools/stocks/SelfBlockDlg.h"

#include "helpers/text/StringTableRef.h"
#include "marketdata/ISelfBlockManager.h"
#include "tools/stocks/Groups.h"

namespace {

constexpr DialogItem c_items[] = {
    item::Label("", 7, 8, 176, CSelfBlockDlg::c_subjectId),
    item::List(CSelfBlockDlg::c_groupsId, 7, 21, 176, 112),
    item::Button("新建分组", CSelfBlockDlg::c_newId, 7, 140),
    item::Button("确定", IDOK, 79, 140),
    item::Button("取消", IDCANCEL, 133, 140),
};
constexpr DialogTemplate c_template{"添加自选", 0, 0, 190, 161, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), CSelfBlockDlg::IDD, c_template);

}  // namespace

BEGIN_MESSAGE_MAP(CSelfBlockDlg, CPlainDialog)
ON_BN_CLICKED(c_newId, OnNew)
END_MESSAGE_MAP()

bool CSelfBlockDlg::Run(const tools::Securities& securities, CWnd* parent) {
    return !securities.empty() && groups::AreLoaded() && CSelfBlockDlg(securities, parent).DoModal() == IDOK;
}

void CSelfBlockDlg::Fill() {
    m_list.Take(*this, c_groupsId, {{"分组", 65}, {"数量", 35}}, LVS_EX_CHECKBOXES);
    const common::CodeProperty& first = m_securities.front();
    if (m_securities.size() > 1) {
        SetDlgItemText(c_subjectId, FillIn(LanguageText(4645), std::to_string(m_securities.size())));
    } else {
        SetDlgItemText(c_subjectId, CString(first.name + "  " + first.code.toString()));
        for (const SelfGroupInfo& group : ISelfBlockManager::instance()->getGroupList()) {
            if (ISelfBlockManager::instance()->isStockInGroup(first.code, group.name))
                m_tickedAtFirst.insert(group.name);
        }
    }
    ShowGroups(m_tickedAtFirst);
}

void CSelfBlockDlg::ShowGroups(const std::set<CString>& ticked) {
    m_groups = groups::ShowAll(m_list);
    for (int row = 0; row < m_list.GetItemCount(); ++row)
        m_list.SetCheck(row, ticked.contains(m_groups[row]));
}

std::set<CString> CSelfBlockDlg::Ticked() const {
    std::set<CString> ticked;
    for (int row = 0; row < m_list.GetItemCount(); ++row) {
        if (m_list.GetCheck(row))
            ticked.insert(m_groups[row]);
    }
    return ticked;
}

void CSelfBlockDlg::OnNew() {
    groups::AskForNew(*this, c_newId, [this](const CString& name) {
        std::set<CString> ticked = Ticked();
        ticked.insert(name);
        ShowGroups(ticked);
    });
}

// A security that did not fit where it was to move stays where it was.
void CSelfBlockDlg::OnOK() {
    const std::set<CString> ticked = Ticked();
    groups::CChanges changes;
    for (const CString& group : m_groups) {
        if (ticked.contains(group))
            changes.Add(group, m_securities);
    }
    for (const CString& group : m_tickedAtFirst) {
        if (!ticked.contains(group) && !changes.IsRefused())
            changes.Remove(group, m_securities);
    }
    changes.Finish();
    CDialog::OnOK();
}
