#include "tools/stocks/SelfBlockMngWnd.h"

#include <algorithm>
#include <memory>

#include "platform/text/Language.h"
#include "tools/core/Texts.h"
#include "tools/stocks/Groups.h"
#include "tools/stocks/SelectStockDlg.h"
#include "tools/stocks/StockImport.h"

namespace {

using Wnd = CSelfBlockMngWnd;
constexpr UINT c_groupsChanged = WM_APP + 2;

constexpr DialogItem c_items[] = {
    item::List(Wnd::c_groupsId, 7, 7, 124, 196),
    item::Button("新建分组", Wnd::c_newId, 7, 209, 60),
    item::Button("删除分组", Wnd::c_deleteId, 71, 209, 60),
    item::List(Wnd::c_stocksId, 138, 7, 158, 216, LVS_OWNERDATA),
    item::Button("添加", Wnd::c_addId, 303, 7),
    item::Button("删除", Wnd::c_removeId, 303, 25),
    item::Button("置顶", Wnd::c_topId, 303, 53),
    item::Button("上移", Wnd::c_upId, 303, 71),
    item::Button("下移", Wnd::c_downId, 303, 89),
    item::Button("导入", Wnd::c_importId, 303, 117),
    item::Button("导出", Wnd::c_exportId, 303, 135),
    item::Button("关闭", IDCANCEL, 303, 209),
};
constexpr DialogTemplate c_template{"", 0, 0, 360, 230, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), Wnd::IDD, c_template);

bool Holds(const tools::Securities& securities, const common::CodeProperty& wanted) {
    return std::ranges::any_of(securities, [&](const auto& security) { return security.code == wanted.code; });
}

void MoveOneUp(tools::Securities& all, const tools::Securities& moving) {
    for (size_t i = 1; i < all.size(); ++i) {
        if (Holds(moving, all[i]) && !Holds(moving, all[i - 1]))
            std::swap(all[i], all[i - 1]);
    }
}

}  // namespace

BEGIN_MESSAGE_MAP(CSelfBlockMngWnd, CPlainDialog)
ON_MESSAGE(c_groupsChanged, OnGroupsChanged)
ON_NOTIFY(LVN_ITEMCHANGED, c_groupsId, OnGroupSelected)
ON_NOTIFY(NM_DBLCLK, c_stocksId, OnStockDoubleClick)
ON_BN_CLICKED(c_newId, OnNew)
ON_BN_CLICKED(c_deleteId, OnDelete)
ON_BN_CLICKED(c_addId, OnAdd)
ON_BN_CLICKED(c_removeId, OnRemove)
ON_COMMAND_RANGE(c_topId, c_downId, OnReorder)
ON_BN_CLICKED(c_importId, OnImport)
ON_BN_CLICKED(c_exportId, OnExport)
ON_WM_DESTROY()
END_MESSAGE_MAP()

void CSelfBlockMngWnd::Fill() {
    SetWindowText(LanguageText(c_manageGroupsText));
    m_groupList.Take(*this, c_groupsId, {{"分组", 58}, {"数量", 42}});
    m_stockList.TakeForSecurities(*this, c_stocksId);
    m_listening = m_hWnd;
    ISelfBlockManager::instance()->registerCallBacker(this);
}

// A group that looks empty here may have been filled on another machine, and is easily deleted.
void CSelfBlockMngWnd::Show(CWnd* owner) {
    ShowModeless(owner);
    if (!m_hWnd)
        return;
    ISelfBlockManager::instance()->updateSelfBlockFromServer("");
    Refresh();
}

void CSelfBlockMngWnd::OnDestroy() {
    ISelfBlockManager::instance()->unregisterCallBacker(this);
    CPlainDialog::OnDestroy();
}

void CSelfBlockMngWnd::onSelfBlockChanged() {
    if (!m_isStale.exchange(true))
        ::PostMessage(m_listening, c_groupsChanged, 0, 0);
}

LRESULT CSelfBlockMngWnd::OnGroupsChanged(WPARAM, LPARAM) {
    m_isStale = false;
    Refresh();
    return 0;
}

void CSelfBlockMngWnd::Refresh() {
    const tools::Securities selected = SelectedStocks();
    m_groups = groups::ShowAll(m_groupList);
    const auto shown = std::ranges::find(m_groups, m_group);
    const bool isGone = shown == m_groups.end();  // what was selected in it is not in the next one
    m_groupList.Select(isGone ? 0 : static_cast<int>(shown - m_groups.begin()));
    ShowStocks(isGone ? tools::Securities() : selected);
}

void CSelfBlockMngWnd::OnGroupSelected(NMHDR*, LRESULT*) {
    const size_t row = m_groupList.SelectedRow();
    if (row >= m_groups.size() || m_groups[row] == m_group)
        return;
    m_group = m_groups[row];
    ShowStocks({});
    m_stockList.EnsureVisible(0, FALSE);
}

void CSelfBlockMngWnd::ShowStocks(const tools::Securities& selected) {
    m_stocks = groups::Members(m_group);
    m_stockList.Show(m_stocks);
    for (size_t row = 0; row < m_stocks.size(); ++row) {
        if (Holds(selected, m_stocks[row]))
            m_stockList.Select(static_cast<int>(row));
    }
}

tools::Securities CSelfBlockMngWnd::SelectedStocks() const {
    tools::Securities selected;
    for (const int row : m_stockList.SelectedRows())
        selected.push_back(m_stocks[row]);
    return selected;
}

void CSelfBlockMngWnd::OnStockDoubleClick(NMHDR*, LRESULT*) {
    if (const int row = m_stockList.SelectedRow(); row >= 0)
        OpenSecurity(m_stocks[row].code);
}

void CSelfBlockMngWnd::OnNew() {
    groups::AskForNew(*this, c_newId, [this](const CString& name) {
        m_group = name;
        Refresh();
    });
}

void CSelfBlockMngWnd::OnDelete() {
    const CString group = m_group;
    if (group.IsEmpty() || !tools::Ask(text::InUsersCharacters("确定要删除分组“%s”吗？", group)))
        return;
    GetDlgItem(c_deleteId)->EnableWindow(FALSE);
    InBackground(GetMailbox(), [this, group] {
        return [this, result = ISelfBlockManager::instance()->deleteGroup(group)] {
            GetDlgItem(c_deleteId)->EnableWindow();
            if (!result.ok)
                return tools::Tell(result.message);
            TellGroupsChanged();
            Refresh();
        };
    });
}

void CSelfBlockMngWnd::OnAdd() {
    const CString group = m_group;  // the shown one may change while the chooser is open
    groups::CChanges changes;
    changes.Add(group, CSelectStockDlg::Run(this));
    Refresh();
    changes.Finish();
}

void CSelfBlockMngWnd::OnRemove() {
    groups::CChanges changes;
    changes.Remove(m_group, SelectedStocks());
    Refresh();
    changes.Finish();
}

// From the group as it is now: what was added elsewhere a moment ago must not get lost.
void CSelfBlockMngWnd::OnReorder(UINT id) {
    const tools::Securities moving = SelectedStocks();
    if (moving.empty())
        return;
    tools::Securities all = groups::Members(m_group);
    if (id == c_topId) {
        std::ranges::stable_partition(all, [&](const auto& security) { return Holds(moving, security); });
    } else if (id == c_upId) {
        MoveOneUp(all, moving);
    } else {
        std::ranges::reverse(all);
        MoveOneUp(all, moving);
        std::ranges::reverse(all);
    }
    groups::CChanges changes;
    changes.Reorder(m_group, all);
    Refresh();
    changes.Finish();
}

void CSelfBlockMngWnd::OnImport() {
    ImportIntoGroup(this, CString(m_group));
}

void CSelfBlockMngWnd::OnExport() {
    ExportGroup(this, CString(m_group));
}
