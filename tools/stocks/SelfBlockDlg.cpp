#include "tools/stocks/SelfBlockDlg.h"

#include <algorithm>
#include <iterator>

#include "helpers/text/StringTableRef.h"
#include "marketdata/ISelfBlockManager.h"
#include "tools/core/Texts.h"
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
        SetDlgItemText(c_subjectId, FillIn(LanguageText(c_countOfCodesText), std::to_string(m_securities.size())));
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

// A security that did not fit where it was to move stays where it was. The server may find so later than we do: a group
// that is left for another one is left by a move, which it makes whole or not at all.
void CSelfBlockDlg::OnOK() {
    const std::set<CString> ticked = Ticked();
    std::vector<CString> entered, left;
    std::ranges::set_difference(ticked, m_tickedAtFirst, std::back_inserter(entered));
    std::ranges::set_difference(m_tickedAtFirst, ticked, std::back_inserter(left));
    std::erase_if(left, [this](const CString& group) {  // another machine may have been faster
        return !ISelfBlockManager::instance()->isStockInGroup(m_securities.front().code, group);
    });
    groups::CChanges changes;
    const bool isMove = !entered.empty() && !left.empty();
    for (size_t i = isMove; i < entered.size(); ++i)
        changes.Add(entered[i], m_securities);
    if (isMove && !changes.IsRefused())
        changes.Move(left.front(), entered.front(), m_securities);
    else if (isMove)
        changes.Add(entered.front(), m_securities);
    for (size_t i = isMove; i < left.size() && !changes.IsRefused(); ++i)
        changes.Remove(left[i], m_securities);
    changes.Finish();
    CDialog::OnOK();
}
