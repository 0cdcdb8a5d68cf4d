#include "tools/stocks/SelectStockDlg.h"

#include "helpers/window/LossOfWork.h"
#include "marketdata/ICodePropertyMng.h"
#include "marketdata/ISelfBlockManager.h"
#include "marketdata/ISystemBlockManager.h"
#include "tools/stocks/Groups.h"

namespace {

using Dlg = CSelectStockDlg;

constexpr DialogItem c_items[] = {
    item::Label("代码或名称", 124, 9, 46),
    item::Edit(Dlg::c_inputId, 172, 7, 141),
    {WC_TREEVIEW, "", Dlg::c_treeId, 7, 7, 110, 234,
     TVS_HASBUTTONS | TVS_LINESATROOT | TVS_SHOWSELALWAYS | WS_BORDER | WS_TABSTOP},
    item::List(Dlg::c_membersId, 124, 24, 189, 118, LVS_OWNERDATA),
    item::Label("已选", 124, 149, 24),
    item::Button("添加", Dlg::c_addId, 155, 146),
    item::Button("删除", Dlg::c_removeId, 209, 146),
    item::Button("全部删除", Dlg::c_removeAllId, 263, 146),
    item::List(Dlg::c_chosenId, 124, 164, 189, 77, LVS_OWNERDATA),
    item::Button("确定", IDOK, 209, 248),
    item::Button("取消", IDCANCEL, 263, 248),
};
constexpr DialogTemplate c_template{"选择代码", 0, 0, 320, 269, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), Dlg::IDD, c_template);

using TableGetter = common::Result (ICodePropertyMng::*)(ICodePropertyMng::List&);

tools::Securities ListedOf(TableGetter table) {
    ICodePropertyMng::List all;
    (ICodePropertyMng::instance()->*table)(all);
    tools::Securities listed;
    for (const auto& security : all) {
        if (security->listingStatus == common::STATUS_LISTED)
            listed.push_back(*security);
    }
    return listed;
}

tools::Securities MembersOf(const common::CodeID& block) {
    std::vector<common::CodeID> codes;
    ISystemBlockManager::instance()->getBlockStock(block, codes);
    return tools::SecuritiesOf(codes);
}

}  // namespace

BEGIN_MESSAGE_MAP(CSelectStockDlg, CPlainDialog)
ON_NOTIFY(TVN_SELCHANGED, c_treeId, OnBranchChanged)
ON_EN_CHANGE(c_inputId, OnTyped)
ON_NOTIFY(LVN_ITEMCHANGED, c_membersId, OnMemberMarked)
ON_NOTIFY(NM_CLICK, c_membersId, OnMemberMarked)
ON_NOTIFY(NM_DBLCLK, c_membersId, OnMemberDoubleClick)
ON_NOTIFY(NM_DBLCLK, c_chosenId, OnChosenDoubleClick)
ON_BN_CLICKED(c_addId, OnAdd)
ON_BN_CLICKED(c_removeId, OnRemove)
ON_BN_CLICKED(c_removeAllId, OnRemoveAll)
END_MESSAGE_MAP()

tools::Securities CSelectStockDlg::Run(CWnd* parent) {
    CSelectStockDlg dialog(parent);
    return dialog.DoModal() == IDOK ? dialog.m_chosen : tools::Securities();
}

void CSelectStockDlg::Fill() {
    m_tree.SubclassDlgItem(c_treeId, this);
    m_memberList.TakeForSecurities(*this, c_membersId);
    m_chosenList.TakeForSecurities(*this, c_chosenId);

    const std::pair<const char*, TableGetter> tables[] = {{"股票", &ICodePropertyMng::getStockCodeProperty},
                                                          {"基金", &ICodePropertyMng::getFundCodeProperty},
                                                          {"指数", &ICodePropertyMng::getIndexCodeProperty},
                                                          {"债券", &ICodePropertyMng::getBondCodeProperty}};
    for (const auto& [name, table] : tables)
        AddBranch(name, TVI_ROOT, std::bind(ListedOf, table));

    for (const auto& [name, category] : {std::pair("地域", 101001), {"概念", 101002}, {"行业", 101003}}) {
        std::vector<common::CodeID> codes;
        ISystemBlockManager::instance()->getBlockList(category, codes);
        const tools::Securities blocks = tools::SecuritiesOf(codes);
        const HTREEITEM branch = m_tree.InsertItem(name);
        m_branches[branch] = [blocks] { return blocks; };
        for (const common::CodeProperty& block : blocks)
            AddBranch(block.name, branch, std::bind(MembersOf, block.code));
    }

    const HTREEITEM own = m_tree.InsertItem("自选");
    m_branches[own] = [] { return groups::Members(""); };
    for (const SelfGroupInfo& group : ISelfBlockManager::instance()->getGroupList())
        AddBranch(group.name, own, std::bind(groups::Members, group.name));
    m_tree.SelectItem(m_tree.GetRootItem());
}

void CSelectStockDlg::AddBranch(const CString& name, HTREEITEM parent, Members members) {
    m_branches[m_tree.InsertItem(name, parent)] = std::move(members);
}

void CSelectStockDlg::ShowMembers(tools::Securities members) {
    m_members = std::move(members);
    m_memberList.Show(m_members);
    m_memberList.EnsureVisible(0, FALSE);
}

void CSelectStockDlg::OnBranchChanged(NMHDR*, LRESULT*) {
    if (!TrimmedText(*this, c_inputId).IsEmpty())
        return SetDlgItemText(c_inputId, "");  // the list is the branch's again: OnTyped
    const auto branch = m_branches.find(m_tree.GetSelectedItem());
    ShowMembers(branch == m_branches.end() ? tools::Securities() : branch->second());
}

// While something is typed, the list shows what it may mean.
void CSelectStockDlg::OnTyped() {
    const CString typed = TrimmedText(*this, c_inputId);
    if (typed.IsEmpty())
        return OnBranchChanged(nullptr, nullptr);
    ShowMembers(m_search.Find(typed.Str()));
    if (!m_members.empty())
        m_memberList.Select(0);
}

void CSelectStockDlg::Choose(const tools::Securities& securities) {
    tools::AppendNew(m_chosen, securities);
    m_chosenList.Show(m_chosen);
    m_chosenList.EnsureVisible(m_chosenList.GetItemCount() - 1, FALSE);
}

// Also by a click on what is still marked.
void CSelectStockDlg::OnMemberMarked(NMHDR* header, LRESULT*) {
    const int row = reinterpret_cast<const NMLISTVIEW*>(header)->iItem;
    if (row >= 0 && m_memberList.GetItemState(row, LVIS_SELECTED))
        m_removed.erase(m_members[row].code);
}

tools::Securities CSelectStockDlg::Selected() const {
    tools::Securities selected;
    for (const int row : m_memberList.SelectedRows())
        selected.push_back(m_members[row]);
    return selected;
}

bool CSelectStockDlg::ChooseTyped() {
    const bool isFound = m_memberList.SelectedRow() >= 0;
    if (isFound) {
        Choose(Selected());
        SetDlgItemText(c_inputId, "");
    } else {
        tools::Tell("找不到对应的代码！");
    }
    GotoDlgCtrl(GetDlgItem(c_inputId));
    return isFound;
}

void CSelectStockDlg::OnAdd() {
    if (TrimmedText(*this, c_inputId).IsEmpty())
        Choose(Selected());
    else
        ChooseTyped();
}

// Enter behind a typed code takes it and stays for the next one. What is only marked counts as well, but no mark from
// before the user removed it.
void CSelectStockDlg::OnOK() {
    const bool hasTyped = !TrimmedText(*this, c_inputId).IsEmpty();
    if (hasTyped && (GetFocus() == GetDlgItem(c_inputId) || m_memberList.SelectedRow() < 0)) {
        ChooseTyped();
        return;
    }
    if (hasTyped || m_chosen.empty()) {
        tools::Securities marked = Selected();
        std::erase_if(marked, [this](const auto& one) { return m_removed.contains(one.code); });
        Choose(marked);
    }
    CDialog::OnOK();
}

void CSelectStockDlg::OnCancel() {
    if (MayDiscard(*this, m_chosen.size() > c_quicklyDone, "已选代码"))
        CDialog::OnCancel();
}

void CSelectStockDlg::OnRemove() {
    for (const int row : m_chosenList.SelectedRows())
        m_removed.insert(m_chosen[row].code);
    EraseRows(m_chosen, m_chosenList.SelectedRows());
    m_chosenList.Show(m_chosen);
}

void CSelectStockDlg::OnRemoveAll() {
    for (const common::CodeProperty& one : m_chosen)
        m_removed.insert(one.code);
    m_chosen.clear();
    m_chosenList.Show(m_chosen);
}
