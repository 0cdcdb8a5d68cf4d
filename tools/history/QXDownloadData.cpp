/*
 * Runs the download of the listed stocks' history and shows how it goes. OnStart fixes the kinds,
 * the days and the first row; FillTaskQueue then sends tasks row by row and kind by kind until ten
 * are under way. A task that ends posts c_taskEnded, OnTaskEnded takes it off m_tasks and writes
 * its result, and a short timer leads back to FillTaskQueue, which calls FinishDownload once no
 * task is left. A task knows its row by index, so the rows must not move during a run.
 */
#include "tools/history/QXDownloadData.h"

#include <algorithm>
#include <cstdlib>
#include <set>
#include <utility>

#include "config/QuoteSys.h"
#include "helpers/text/StringTableRef.h"
#include "marketdata/ICodePropertyMng.h"
#include "marketdata/IQuoteLine.h"
#include "outside/sharedon/TradeCalendar.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"
#include "platform/text/Typed.h"
#include "tools/core/RowList.h"
#include "tools/core/Texts.h"
#include "tools/core/UtilaneObj.h"
#include "tools/stocks/SelectStockDlg.h"

namespace {

using Dlg = CQXDownloadData;

constexpr UINT c_taskEnded = WM_USER + 20;
constexpr UINT c_fillTimer = 1, c_fillPause = 10;
constexpr UINT c_watchTimer = 2, c_watchPause = 1000;  // nobody tells of a change of the line
// With three kinds, ten tasks reach over four rows: three whole ones and the first kind of the
// next.
constexpr size_t c_tasksAtOnce = 10;
constexpr long c_mostDays = 20000;

constexpr DialogItem c_items[] = {
    {WC_TREEVIEW, "", Dlg::c_kindsId, 7, 7, 110, 112, TVS_CHECKBOXES | WS_BORDER | WS_TABSTOP},
    {"Button", "自动同步", Dlg::c_automaticId, 7, 128, 60, 11, BS_AUTORADIOBUTTON | WS_GROUP | WS_TABSTOP},
    {"Button", "下载最近", Dlg::c_recentId, 7, 146, 46, 11, BS_AUTORADIOBUTTON},
    item::Edit(Dlg::c_daysId, 55, 145, 26, WS_GROUP),
    item::Label("天的数据", 84, 147, 36),
    item::List(Dlg::c_listId, 124, 7, 276, 132, LVS_OWNERDATA),
    item::Check("全部", Dlg::c_allId, 124, 146, 40),
    item::Button("添加", Dlg::c_addId, 296, 144),
    item::Button("删除", Dlg::c_removeId, 350, 144),
    {PROGRESS_CLASS, "", Dlg::c_progressId, 7, 166, 393, 8, 0},
    item::Label("", 7, 179, 393, Dlg::c_statusId),
    item::Button("隐藏下载窗口", Dlg::c_hideId, 7, 194, 70),
    item::Label("", 84, 197, 200, Dlg::c_noteId),
    item::Button("开始", Dlg::c_startId, 296, 194),
    item::Button("取消", Dlg::c_cancelId, 350, 194),
};
constexpr DialogTemplate c_template{"下载数据", 0, 0, 407, 215, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), Dlg::IDD, c_template);

struct Market {
    int (IQxQuoteSys::*isConfigured)();
    int name;
};
// The stock quotes must stay first: MarketStatus gives the line's state to the first entry alone
// and shows any other as away.
constexpr Market c_markets[] = {
    {&IQxQuoteSys::HasQuoteServer, c_quotesText},   {&IQxQuoteSys::HasFuturesServer, c_futuresText},
    {&IQxQuoteSys::HasHKServer, c_hongKongText},    {&IQxQuoteSys::HasCAEServer, c_quotesText},
    {&IQxQuoteSys::HasCAEHNServer, c_quotesText},   {&IQxQuoteSys::HasCAEHEBServer, c_quotesText},
    {&IQxQuoteSys::HasCAEHXBJServer, c_quotesText}, {&IQxQuoteSys::HasOptionServer, c_optionsText},
};

// Stocks come over the data center's line; no other market has one.
CString MarketStatus() {
    constexpr int c_away = 10354, c_connected = 10355, c_connecting = 10431;
    const IQuoteLine::State line = IQuoteLine::instance()->get().state;
    const int quotes = line == IQuoteLine::Ready ? c_connected : line == IQuoteLine::Connecting ? c_connecting : c_away;
    IQxQuoteSys* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    CString status;
    std::set<int> named;  // several markets are called as the quotes are, which would be both connected and not
    for (const Market& market : c_markets) {
        if (settings && (settings->*market.isConfigured)() && named.insert(market.name).second)
            status += QuoteText(market.name) + QuoteText(&market == c_markets ? quotes : c_away) + "  ";
    }
    return status.TrimRight();
}

tools::Securities AllStocks() {
    ICodePropertyMng::List table;
    ICodePropertyMng::instance()->getStockCodeProperty(table);
    tools::Securities stocks;
    for (const auto& stock : table) {
        if (stock->listingStatus == common::STATUS_LISTED)
            stocks.push_back(*stock);
    }
    return stocks;
}

// Some operators keep the line free while the market is open. The user is told.
bool IsHeldBack() {
    IQxQuoteSys* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    if (!settings || !settings->GetDownloadCheckOpening() || !common::ITradeCalendar::instance()->isTradingNow())
        return false;
    tools::Tell(QuoteText(c_noDownloadWhileOpenText));
    return true;
}

}  // namespace

BEGIN_MESSAGE_MAP(CQXDownloadData, CPlainDialog)
ON_BN_CLICKED(c_startId, OnStart)
ON_BN_CLICKED(c_cancelId, OnCancel)
ON_BN_CLICKED(c_hideId, OnHide)
ON_BN_CLICKED(c_addId, OnAdd)
ON_BN_CLICKED(c_removeId, OnRemove)
ON_BN_CLICKED(c_allId, OnAll)
ON_EN_CHANGE(c_daysId, OnDaysTyped)
ON_NOTIFY(LVN_GETDISPINFO, c_listId, OnGetDispInfo)
ON_MESSAGE(c_taskEnded, OnTaskEnded)
ON_WM_TIMER()
ON_WM_DESTROY()
END_MESSAGE_MAP()

void CQXDownloadData::Show(CWnd* owner, int showCommand) {
    if (showCommand == SW_HIDE) {
        if (m_hWnd)
            ShowWindow(SW_HIDE);
    } else if (m_isDownloading || !IsHeldBack()) {  // a run can always be looked at and stopped
        ShowModeless(owner);
    }
}

void CQXDownloadData::Fill() {
    m_progress.SubclassDlgItem(c_progressId, this);
    m_list.SubclassDlgItem(c_listId, this);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_HEADERDRAGDROP | LVS_EX_GRIDLINES);
    m_list.InsertColumn(0, QuoteText(c_codeText), LVCFMT_LEFT, 100);
    m_list.InsertColumn(1, QuoteText(c_downloadsText), LVCFMT_LEFT, 260);
    m_kindTree.SubclassDlgItem(c_kindsId, this);
    for (const HistoryKind& kind : c_historyKinds) {
        const HTREEITEM branch = m_kindTree.InsertItem(QuoteText(kind.name));
        m_kindTree.SetItemData(branch, kind.id);
        m_kindTree.SetCheck(branch);
    }
    CheckDlgButton(c_automaticId, BST_CHECKED);
    CheckDlgButton(c_allId, BST_CHECKED);
    // CheckDlgButton sends no BN_CLICKED, so the list has to be filled by a direct call.
    OnAll();
    UpdateMarketStatus();
    SetTimer(c_watchTimer, c_watchPause, nullptr);
}

void CQXDownloadData::OnDestroy() {
    StopRun();
    // With the remembered text gone, the first UpdateMarketStatus of a window created later sees a
    // change and writes into its blank label.
    m_marketStatus.Empty();
    CPlainDialog::OnDestroy();
}

void CQXDownloadData::OnTimer(UINT_PTR timer) {
    if (timer == c_fillTimer) {
        // A Windows timer repeats until it is killed, and this one is to fire once after tasks
        // have ended. The run may have been stopped during the pause, so the flag is looked at
        // again before more is sent.
        KillTimer(timer);
        if (m_isDownloading)
            FillTaskQueue();
        return;
    }
    const bool isLineReady = IQuoteLine::instance()->get().state == IQuoteLine::Ready;
    // A timeout posts a message rather than calling OnTaskEnded, so m_tasks does not change under
    // this loop.
    for (const auto& task : m_tasks)
        task->CheckTimeout(isLineReady);
    UpdateMarketStatus();
    if (!m_isDownloading && m_rows.empty() && IsDlgButtonChecked(c_allId))
        OnAll();  // the code tables had not come yet
}

// Only a change is shown: until then the end of a run stays readable.
void CQXDownloadData::UpdateMarketStatus() {
    if (const CString status = MarketStatus(); status != m_marketStatus)
        SetDlgItemText(c_statusId, m_marketStatus = status);
}

void CQXDownloadData::EnableInputs() {
    // Tasks under way hold row indexes, so the controls that add, remove or replace rows are off
    // during a run. The list itself stays enabled and can be scrolled.
    for (const int id : {c_startId, c_kindsId, c_allId, c_automaticId, c_recentId, c_daysId, c_removeId})
        GetDlgItem(id)->EnableWindow(!m_isDownloading);
    GetDlgItem(c_addId)->EnableWindow(!m_isDownloading && !IsDlgButtonChecked(c_allId));
}

void CQXDownloadData::OnGetDispInfo(NMHDR* header, LRESULT* result) {
    LVITEM& cell = reinterpret_cast<NMLVDISPINFO*>(header)->item;
    *result = 0;
    if (!(cell.mask & LVIF_TEXT) || size_t(cell.iItem) >= m_rows.size())
        return;
    const Row& row = m_rows[cell.iItem];
    text::Copy(cell.pszText, cell.cchTextMax, (cell.iSubItem == 0 ? row.name : row.result).Str());
}

void CQXDownloadData::RefreshCodeList() {
    // An owner-data list keeps its selection by index, which after a change of the rows would mark
    // other stocks; -1 addresses every item.
    m_list.SetItemState(-1, 0, LVIS_SELECTED | LVIS_FOCUSED);
    m_list.SetItemCountEx(static_cast<int>(m_rows.size()));
    m_list.Invalidate();
    EnableInputs();
}

void CQXDownloadData::AddStocks(const tools::Securities& securities) {
    std::set<common::CodeID> known;
    for (const Row& row : m_rows)
        known.insert(row.code);
    for (const common::CodeProperty& security : securities) {
        if (security.code.type == common::TYPE_STOCK && known.insert(security.code).second)
            m_rows.push_back({security.code, tools::NameOf(security), ""});
    }
    // A stopped run is not resumed once the list has been filled or added to: the next one begins
    // at the top.
    m_nextRow = 0;
    RefreshCodeList();
}

void CQXDownloadData::OnAll() {
    m_rows.clear();
    AddStocks(IsDlgButtonChecked(c_allId) ? AllStocks() : tools::Securities());
    SetDlgItemText(c_noteId, "");
}

void CQXDownloadData::OnAdd() {
    const tools::Securities chosen = CSelectStockDlg::Run(this);
    if (!m_hWnd || chosen.empty())
        return;
    AddStocks(chosen);
    const auto others = std::ranges::count_if(
        chosen, [](const common::CodeProperty& security) { return security.code.type != common::TYPE_STOCK; });
    SetDlgItemText(c_noteId, others > 0 ? text::InUsersCharacters("%d只证券未添加，只有股票有可下载的数据",
                                                                  static_cast<int>(others))
                                        : CString());
}

void CQXDownloadData::OnRemove() {
    std::vector<int> selected;
    for (int row = -1; (row = m_list.GetNextItem(row, LVNI_SELECTED)) >= 0;)
        selected.push_back(row);
    EraseRows(m_rows, selected);
    // Moves the resume point along with its stock: if it is 5, removing rows 1, 3 and 7 makes it
    // 3.
    m_nextRow -= std::ranges::count_if(selected, [this](int row) { return row < m_nextRow; });
    // Left ticked, the box would make OnTimer fill an emptied list with all stocks again.
    CheckDlgButton(c_allId, BST_UNCHECKED);
    RefreshCodeList();
}

CQXDownloadData::Kinds CQXDownloadData::CheckedKinds() const {
    Kinds kinds;
    for (HTREEITEM branch = m_kindTree.GetRootItem(); branch; branch = m_kindTree.GetNextSiblingItem(branch)) {
        // The result points into c_historyKinds, which lives as long as the program, so OnStart
        // can compare two choices by address and a task can keep a reference to its kind.
        if (m_kindTree.GetCheck(branch))
            kinds.push_back(std::ranges::find(c_historyKinds, int(m_kindTree.GetItemData(branch)), &HistoryKind::id));
    }
    return kinds;
}

// Who types a number of days wants these, not all.
void CQXDownloadData::OnDaysTyped() {
    CheckRadioButton(c_automaticId, c_recentId, c_recentId);
}

std::optional<int> CQXDownloadData::ChosenDays() {
    if (!IsDlgButtonChecked(c_recentId))
        return 0;
    const CString typed(text::PlainNumber(TrimmedText(*this, c_daysId).Str()));
    char* rest = nullptr;
    // The number must reach the end of the text strtol gets: "30" gives 30, while "30x" and "0"
    // are refused. 50000 is cut to 20000, and the limit also keeps the value within an int.
    if (const long days = std::strtol(typed, &rest, 10); days > 0 && !*rest)
        return static_cast<int>(std::min(days, c_mostDays));
    tools::Tell(QuoteText(typed.IsEmpty() ? c_noNumberText : c_noPositiveNumberText));
    return {};
}

void CQXDownloadData::OnStart() {
    if (m_isDownloading || IsHeldBack())
        return;
    if (IQuoteLine::instance()->get().state != IQuoteLine::Ready)
        return tools::Tell(QuoteText(c_connectingServersText));
    const Kinds kinds = CheckedKinds();
    if (kinds.empty())
        return tools::Tell(QuoteText(c_noPeriodChosenText));
    if (m_rows.empty())
        return tools::Tell(QuoteText(c_noSecurityText));
    const std::optional<int> days = ChosenDays();
    if (!days)
        return;

    const int rowCount = static_cast<int>(m_rows.size()), kindCount = static_cast<int>(kinds.size());
    // After a complete run m_nextRow equals the row count, and the next run starts over. One
    // stopped at row 200 goes on there if the kinds and the days are the same.
    if (kinds != m_kinds || *days != m_days || m_nextRow >= rowCount)  // else a stopped run goes on
        m_nextRow = 0;
    m_kinds = kinds;
    m_days = *days;
    // The last run may have stopped between two kinds of a row; that row is taken from its first
    // kind again.
    m_nextKind = 0;
    // Rows before the resume point keep their results and failures, which FinishDownload adds up
    // with the new ones.
    for (int row = m_nextRow; row < rowCount; ++row) {
        m_rows[row].result.Empty();
        m_rows[row].failures = 0;
    }
    m_isDownloading = true;
    GotoDlgCtrl(GetDlgItem(c_cancelId));  // a disabled control would keep the keys
    RefreshCodeList();
    SetDlgItemText(c_cancelId, "取消");
    SetDlgItemText(c_statusId, m_marketStatus);
    SetDlgItemText(c_noteId, "");
    // One step for each kind of each row: 3 kinds and 5000 rows make a range of 15000, and
    // resuming at row 200 starts at 600.
    m_progress.SetRange32(0, kindCount * rowCount);
    m_progress.SetPos(kindCount * m_nextRow);
    FillTaskQueue();
}

void CQXDownloadData::FillTaskQueue() {
    // Tasks call this on any thread, so it holds a copy of the window handle and not `this`, and
    // leaves the work to the window's thread. As it only posts, a Send that ends at once cannot
    // change m_tasks during the loop.
    const auto ended = [window = m_hWnd] { ::PostMessage(window, c_taskEnded, 0, 0); };
    while (m_tasks.size() < c_tasksAtOnce && m_nextRow < std::ssize(m_rows)) {
        m_tasks.push_back(
            std::make_shared<CDownLoadItem>(m_rows[m_nextRow].code, *m_kinds[m_nextKind], m_nextRow, ended));
        m_tasks.back()->Send(m_days);
        // With three kinds this counts 0, 1, 2, 0, and the return to 0 moves on to the next row.
        // With one kind it stays 0 and every task takes a new row.
        m_nextKind = (m_nextKind + 1) % m_kinds.size();
        m_nextRow += m_nextKind == 0;
    }
    if (m_tasks.empty())
        FinishDownload();
}

LRESULT CQXDownloadData::OnTaskEnded(WPARAM, LPARAM) {
    bool isAnyAnswered = false;
    std::erase_if(m_tasks, [&](const auto& task) {
        // Read once: another thread may end the task between two looks, and it would then be
        // dropped without its result being shown.
        const bool hasEnded = task->HasEnded();
        if (hasEnded)
            ShowTaskStatus(*task);
        isAnyAnswered |= hasEnded && !task->HasTimedOut();
        return hasEnded;
    });
    // The others wait their turn: on a thin line one answer comes after the other.
    for (const auto& task : m_tasks) {
        if (isAnyAnswered)
            task->BeginTimeAnew();
    }
    // Posted messages come before input and painting: a run of refusals must not keep the window to itself.
    if (m_isDownloading)
        SetTimer(c_fillTimer, c_fillPause, nullptr);
    return 0;
}

void CQXDownloadData::ShowTaskStatus(const CDownLoadItem& task) {
    Row& row = m_rows[task.Row()];
    row.result += " " + task.ResultText();
    row.result.Trim();
    row.failures += task.HasFailed();
    m_list.EnsureVisible(task.Row(), FALSE);
    m_list.RedrawItems(task.Row(), task.Row());
    m_progress.OffsetPos(1);
}

void CQXDownloadData::StopRun() {
    // Tasks end in varying order, but m_tasks keeps that of the rows, so the front one has the
    // earliest unfinished row. If row 8 is next and the front task belongs to row 5, the next run
    // begins at 5.
    if (!m_tasks.empty())
        m_nextRow = std::min(m_nextRow, m_tasks.front()->Row());
    // Cancel does not call `ended`, so the list is emptied here; a c_taskEnded message already
    // posted then finds no task.
    for (const auto& task : std::exchange(m_tasks, {}))
        task->Cancel();
    m_isDownloading = false;
}

void CQXDownloadData::FinishDownload() {
    // By now m_nextRow has reached the row count, so a new start, as the failure text asks for,
    // covers the whole list again.
    m_isDownloading = false;
    EnableInputs();
    int failures = 0;
    for (const Row& row : m_rows)
        failures += row.failures;
    if (failures == 0)
        SetDlgItemText(c_statusId, QuoteText(c_downloadedText));
    else
        SetDlgItemText(c_noteId, text::InUsersCharacters("%d项下载失败，请检查网络和磁盘后重新开始", failures));
    SetDlgItemText(c_cancelId, SystemText(c_closeText));
}

void CQXDownloadData::OnCancel() {
    if (m_isDownloading) {
        const CString question = QuoteText(c_stopDownloadText), caption = SystemText(c_hintCaptionText);
        if (CUtilaneObj::Get().MsgBox(question, caption, MB_OKCANCEL | MB_ICONINFORMATION) == IDOK && m_hWnd) {
            StopRun();
            EnableInputs();
        }
        return;
    }
    ShowWindow(SW_HIDE);
    OnAll();
    // Set even if the status is unchanged: the label may still hold the text of the finished run,
    // which UpdateMarketStatus would leave there.
    SetDlgItemText(c_statusId, m_marketStatus = MarketStatus());
    m_progress.SetPos(0);
}
