#include "tools/warnings/WarningWnd.h"

#include "helpers/text/StringTableRef.h"
#include "marketdata/ICodePropertyMng.h"
#include "tools/core/Texts.h"
#include "tools/warnings/WarningEditDlg.h"

namespace {

constexpr UINT c_figuresArrived = WM_APP + 2;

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

CString CodeAndName(const common::CodeID& code) {
    return code.code + " " + tools::SecuritiesOf({code}).front().name;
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
    if (!m_hWnd)
        Create(IDD, owner);
}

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
    m_watcher = std::make_shared<CWarningWatcher>([window = m_hWnd] { ::PostMessage(window, c_figuresArrived, 0, 0); });
    SetTimer(1, CWarningWatcher::c_tickSeconds * 1000);
    Changed();
}

void CWarningWnd::OnDestroy() {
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
    const std::vector<int> selected = m_warningList.SelectedRows();
    CRowList::Rows rows;
    for (const AlterItem& item : warnings::Load()) {
        rows.push_back({item.name, CodeAndName(warnings::CodeOf(item)), warnings::DescribeConditions(item),
                        QuoteText(item.status == 1 ? c_runningText : c_stoppedText)});
    }
    m_warningList.Show(std::move(rows));
    for (const int row : selected)
        m_warningList.Select(row);
    if (selected.empty())
        m_warningList.Select(0);  // so that the keys have where to begin

    CRowList::Rows alerts;
    for (const warnings::Alert& alert : warnings::LoadAlerts())
        alerts.push_back({alert.time, CodeAndName(CodeOf(alert)), alert.condition, alert.price});
    m_alertList.Show(std::move(alerts));
}

// The window is older than the code tables with their names.
void CWarningWnd::OnShowWindow(BOOL show, UINT status) {
    CPlainDialog::OnShowWindow(show, status);
    if (show && m_watcher) {
        m_watcher->FollowLines();
        ShowLists();
    }
}

LRESULT CWarningWnd::OnFigures(WPARAM, LPARAM) {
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
    const bool renamed = std::exchange(m_renewals, renewals) != renewals;
    if ((changed || renamed) && IsWindowVisible())
        ShowLists();
}

void CWarningWnd::AddWarning(const tools::Securities& securities, CWnd* parent) {
    if (CWarningEditDlg::RunForNew(securities, parent))
        Changed();
}

void CWarningWnd::OnChange() {
    const int row = m_warningList.SelectedRow();
    if (row >= 0 && CWarningEditDlg::RunFor(warnings::Load().at(row).name, this))
        Changed();
}

void CWarningWnd::OnDelete() {
    const std::vector<int> rows = m_warningList.SelectedRows();
    if (rows.empty() || !tools::Ask("确定要删除选中的预警吗？"))
        return;
    warnings::Items items = warnings::Load();
    EraseRows(items, rows);
    warnings::Store(std::move(items));
    m_warningList.Show(CRowList::Rows());
    Changed();
}

void CWarningWnd::OnStartOrStop(UINT id) {
    warnings::Items items = warnings::Load();
    for (const int row : m_warningList.SelectedRows())
        items.at(row).status = id == c_startId;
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
        if (::GetFocus() != list->m_hWnd || list->SelectedRow() < 0)
            continue;
        OpenSelected(*list);
        return OnCancel();
    }
}

void CWarningWnd::OpenSelected(const CRowList& list) {
    const int row = list.SelectedRow();
    if (row >= 0)
        OpenSecurity(&list == &m_warningList ? warnings::CodeOf(warnings::Load().at(row))
                                             : CodeOf(warnings::LoadAlerts().at(row)));
}
