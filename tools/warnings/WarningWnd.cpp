/*
 * Shows the stored warnings and their alerts in two lists, and keeps a watcher running for as long
 * as the window exists, hidden or not. Each edit goes through the store: it is written there
 * first, then the watcher is renewed and both lists are read again, so the rows mirror what was
 * last loaded. The watcher reports back by a posted message and is also driven by a timer. Either
 * one refreshes the lists only while the window is visible, and showing the window reads them
 * afresh.
 */
#include "tools/warnings/WarningWnd.h"

#include <algorithm>
#include <map>
#include <utility>

#include "helpers/text/StringTableRef.h"
#include "marketdata/ICodePropertyMng.h"
#include "platform/text/Language.h"
#include "tools/core/Texts.h"
#include "tools/warnings/WarningEditDlg.h"

namespace {

constexpr UINT c_figuresArrived = WM_APP + 2;

// The message map takes start and stop as one id range and the two lists as another, so the ids of
// each pair must stay next to each other.
constexpr DialogItem c_items[] = {
    item::List(CWarningWnd::c_warningsId, 7, 7, 389, 112, LVS_OWNERDATA),
    item::Button("添加", CWarningWnd::c_addId, 403, 7),
    item::Button("修改", CWarningWnd::c_changeId, 403, 25),
    item::Button("删除", CWarningWnd::c_deleteId, 403, 43),
    item::Button("启动", CWarningWnd::c_startId, 403, 71),
    item::Button("停止", CWarningWnd::c_stopId, 403, 89),
    item::Label("预警记录", 7, 126, 100),
    item::List(CWarningWnd::c_alertsId, 7, 138, 389, 112, LVS_OWNERDATA | LVS_SINGLESEL),
    item::Button("关闭", IDCANCEL, 403, 236),
};
constexpr DialogTemplate c_template{"预警", 0, 0, 460, 257, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), CWarningWnd::IDD, c_template);

common::CodeID CodeOf(const warnings::Alert& alert) {
    common::CodeID code;
    code.fromString(alert.code.Str());
    return code;
}

// Names what would be lost.
bool AskToDelete(const std::set<warnings::Key>& selected) {
    // Sets, so that each name and security counts once: A with two securities and B with one of
    // the same two make three keys, but two names and two securities.
    std::set<CString> names;
    std::set<common::CodeID> securities;
    for (const auto& [name, security] : selected) {
        names.insert(name);
        securities.insert(security);
    }
    // Needs at least one key; OnDelete asks only when something is selected.
    const auto& [name, security] = *selected.begin();
    // The count includes the warning that is named: with A and B selected, the text names one of
    // them and says 2.
    const CString others = names.size() > 1 ? text::InUsersCharacters("等%d个", static_cast<int>(names.size())) : "";
    return tools::Ask(text::InUsersCharacters("确定要删除预警“%s”%s（%s）吗？", name, others,
                                              warnings::DescribeSecurities(security, securities.size())));
}

}  // namespace

BEGIN_MESSAGE_MAP(CWarningWnd, CPlainDialog)
ON_MESSAGE(c_figuresArrived, OnFigures)
ON_BN_CLICKED(c_addId, OnAdd)
ON_BN_CLICKED(c_changeId, OnChange)
ON_BN_CLICKED(c_deleteId, OnDelete)
ON_COMMAND_RANGE(c_startId, c_stopId, OnStartOrStop)
ON_NOTIFY_RANGE(NM_DBLCLK, c_warningsId, c_alertsId, OnDoubleClick)
ON_WM_TIMER()
ON_WM_SHOWWINDOW()
ON_WM_DESTROY()
END_MESSAGE_MAP()

void CWarningWnd::Watch(CWnd* owner) {
    if (m_hWnd)
        Changed();
    else
        Create(IDD, owner);
}

// The watcher must exist before Changed is called, which does nothing without one. The widths of
// each list add up to 100.
void CWarningWnd::Fill() {
    m_warningList.Take(*this, c_warningsId,
                       {{QuoteText(c_warningNameText), 18},
                        {QuoteText(c_securityNameText), 22},
                        {QuoteText(c_warningConditionText), 47},
                        {QuoteText(c_warningStateText), 13}});
    m_alertList.Take(*this, c_alertsId,
                     {{QuoteText(c_warningTimeText), 26},
                      {QuoteText(c_securityNameText), 22},
                      {QuoteText(c_warningConditionText), 39},
                      {QuoteText(c_warningPriceText), 13}});
    // Holds the window's handle, not the object, because the call may come from another thread and
    // after the window's end; a post to a destroyed window merely fails.
    m_watcher = std::make_shared<CWarningWatcher>([window = m_hWnd] { ::PostMessage(window, c_figuresArrived, 0, 0); });
    SetTimer(1, CWarningWatcher::c_tickSeconds * 1000);
    Changed();
}

void CWarningWnd::OnDestroy() {
    // From here on the null pointer tells the other methods that watching has ended.
    m_watcher.reset();
    CPlainDialog::OnDestroy();
}

void CWarningWnd::Changed() {
    if (!m_watcher)  // the program has ended under an open dialog
        return;
    m_watcher->Renew();
    ShowLists();
}

void CWarningWnd::ShowLists() {
    // The old items are kept until the end, since they tell which warning stood in an old row.
    const warnings::Items oldItems = std::exchange(m_items, warnings::Load());
    std::map<warnings::Key, int> places;
    CRowList::Rows rows;
    for (const AlterItem& item : m_items) {
        places.emplace(warnings::KeyOf(item), static_cast<int>(rows.size()));
        rows.push_back({item.name, warnings::DescribeSecurities(warnings::CodeOf(item)),
                        warnings::DescribeConditions(item),
                        QuoteText(item.status == 1 ? c_runningText : c_stoppedText)});
    }
    // Maps an old row to the new row of the same warning, or to -1 when it is gone.
    m_warningList.ShowAgain(std::move(rows), [&](int row) {
        const auto place = places.find(warnings::KeyOf(oldItems.at(row)));
        return place == places.end() ? -1 : place->second;
    });

    const std::vector<warnings::Alert> oldAlerts = std::exchange(m_alerts, warnings::LoadAlerts());
    CRowList::Rows alerts;
    for (const warnings::Alert& alert : m_alerts)
        alerts.push_back({alert.time, warnings::DescribeSecurities(CodeOf(alert)), alert.condition, alert.price});
    m_alertList.ShowAgain(std::move(alerts), [&](int row) {  // new ones come before the old ones
        // The place of the formerly newest alert is the number of new ones: if it is now at 2, old
        // row 0 becomes row 2. Rows pushed past the end give -1, and so do all when that alert is
        // no longer found.
        const auto newest = std::ranges::find(m_alerts, oldAlerts.front()) - m_alerts.begin();
        return row + newest < std::ssize(m_alerts) ? static_cast<int>(row + newest) : -1;
    });
}

// The window is older than the code tables with their names.
void CWarningWnd::OnShowWindow(BOOL show, UINT status) {
    CPlainDialog::OnShowWindow(show, status);
    if (show && m_watcher) {
        // Its result is not needed, as the lists are read again in any case.
        m_watcher->FollowLines();
        ShowLists();
        if (m_warningList.SelectedRow() < 0)
            m_warningList.Select(0);  // so that the keys have where to begin
    }
}

LRESULT CWarningWnd::OnFigures(WPARAM, LPARAM) {
    // The copy keeps the watcher alive while an alert's window handles messages, among them
    // perhaps the destruction of this one. Visibility is tested last, so that alerts are given
    // under a hidden window too.
    if (const auto watcher = m_watcher; watcher && watcher->TellWhatHeld() && IsWindowVisible())
        ShowLists();
    return 0;
}

void CWarningWnd::OnTimer(UINT_PTR) {
    const auto watcher = m_watcher;
    if (!watcher)
        return;
    const bool changed = watcher->Tick();
    const int renewals = ICodePropertyMng::instance()->countRenewals();
    // Names can change without any change of the warnings; the new count is noted even when
    // nothing is redrawn.
    const bool renamed = std::exchange(m_renewals, renewals) != renewals;
    if ((changed || renamed) && IsWindowVisible())
        ShowLists();
}

void CWarningWnd::AddWarning(const tools::Securities& securities, CWnd* parent) {
    TakeEdited(CWarningEditDlg::RunForNew(securities, parent));
}

void CWarningWnd::OnChange() {
    const int row = m_warningList.SelectedRow();
    if (row >= 0)
        TakeEdited(CWarningEditDlg::RunFor(m_items.at(row).name, this));
}

void CWarningWnd::TakeEdited(const CString& name) {
    if (name.IsEmpty() || !m_watcher)
        return;
    // Must come before Select, which searches the reloaded items.
    Changed();
    Select(name);
}

// All its securities. Those in sight stay where they are.
void CWarningWnd::Select(const CString& name) {
    // Row -1 means all rows.
    m_warningList.SetItemState(-1, 0, LVIS_SELECTED);
    int first = -1, last = -1;
    for (int row = 0; row < std::ssize(m_items); ++row) {
        if (m_items[row].name != name)
            continue;
        m_warningList.SetItemState(row, LVIS_SELECTED, LVIS_SELECTED);
        last = row;
        if (first < 0)
            first = row;
    }
    // Taken before EnsureVisible may scroll. With the warning in rows 3 to 8, a top row of 5 picks
    // 5, 0 picks 3 and 20 picks 8; this counts on its rows lying together.
    const int top = m_warningList.GetTopIndex();
    m_warningList.EnsureVisible(last, FALSE);
    m_warningList.Select(std::clamp(top, first, last));
}

// Keys instead of row numbers, because callers apply them to a freshly loaded list whose order may
// differ.
std::set<warnings::Key> CWarningWnd::SelectedWarnings() const {
    std::set<warnings::Key> selected;
    for (const int row : m_warningList.SelectedRows())
        selected.insert(warnings::KeyOf(m_items.at(row)));
    return selected;
}

void CWarningWnd::OnDelete() {
    const std::set<warnings::Key> selected = SelectedWarnings();
    if (selected.empty() || !AskToDelete(selected))
        return;
    // Loaded only after the question, during which the timer may have changed the store.
    warnings::Items items = warnings::Load();
    std::erase_if(items, [&](const AlterItem& item) { return selected.contains(warnings::KeyOf(item)); });
    warnings::Store(std::move(items));
    Changed();
}

void CWarningWnd::OnStartOrStop(UINT id) {
    const std::set<warnings::Key> selected = SelectedWarnings();
    warnings::Items items = warnings::Load();
    for (AlterItem& item : items) {
        // Gives 1 for start and 0 for stop; ShowLists shows 1 as running.
        if (selected.contains(warnings::KeyOf(item)))
            item.status = id == c_startId;
    }
    warnings::Store(std::move(items));
    Changed();
}

void CWarningWnd::OnDoubleClick(UINT id, NMHDR*, LRESULT*) {
    OpenSelected(id == c_warningsId ? m_warningList : m_alertList);
}

// Enter in a list does what a double click does there. The keys are then with the security, and none of them could take
// this window from above it.
void CWarningWnd::OnOK() {
    for (const CRowList* list : {&m_warningList, &m_alertList}) {
        // Enter with the focus elsewhere, or without a selected row, does nothing and leaves the
        // window open.
        if (::GetFocus() != list->m_hWnd || list->SelectedRow() < 0)
            continue;
        OpenSelected(*list);
        return OnCancel();
    }
}

void CWarningWnd::OpenSelected(const CRowList& list) {
    const int row = list.SelectedRow();
    // The list's address decides which records the row belongs to, so callers must pass the member
    // itself.
    if (row >= 0)
        OpenSecurity(&list == &m_warningList ? warnings::CodeOf(m_items.at(row)) : CodeOf(m_alerts.at(row)));
}
