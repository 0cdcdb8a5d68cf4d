#include "tools/core/UtilaneObj.h"

#include <chrono>
#include <mutex>

#include "config/QuoteSys.h"
#include "helpers/text/Paths.h"
#include "helpers/text/StringTableRef.h"
#include "helpers/window/Background.h"
#include "outside/sharedon/CustomServiceHelper.h"
#include "platform/system/Files.h"
#include "tools/brokers/IndependentTradeDlg.h"
#include "tools/brokers/Launch.h"
#include "tools/core/ClipboardMonitor.h"
#include "tools/core/Services.h"
#include "tools/core/Texts.h"
#include "tools/core/WelcomeDlg.h"
#include "tools/history/QXDownloadData.h"
#include "tools/output/CaptureWnd.h"
#include "tools/output/DataToFileMng.h"
#include "tools/output/PrintFrame.h"
#include "tools/output/PrintedPage.h"
#include "tools/pages/WebWindows.h"
#include "tools/settings/ShortWizardFilterDlg.h"
#include "tools/settings/SystemSet.h"
#include "tools/settings/Templates.h"
#include "tools/stocks/CodeListDlg.h"
#include "tools/stocks/Groups.h"
#include "tools/stocks/RelatedInfoDlg.h"
#include "tools/stocks/SelectStockDlg.h"
#include "tools/stocks/SelfBlockDlg.h"
#include "tools/stocks/SelfBlockMngWnd.h"
#include "tools/stocks/StockImport.h"
#include "tools/userdata/UserDefinedInfoMgr.h"
#include "tools/warnings/WarningWnd.h"

using tools::ActiveOrMain;
using tools::ParentOrMain;

namespace {

tools::Securities SecuritiesIn(const IUtilane::CodeArray& codes) {
    tools::Securities securities;
    tools::AppendNew(securities, {codes.begin(), codes.end()});
    return securities;
}

CString ClearedHistory() {
    return GetFolderByKind(FOLDER_BIN) + "lmrdata.old";
}

// The history of all securities is tens of thousands of files, and takes a disk half a minute.
void DeleteCleared(bool isUserWaiting) {
    InBackground([cleared = ClearedHistory(), isUserWaiting]() -> CMailbox::Work {
        static std::mutex& oneByOne = *new std::mutex;
        std::lock_guard guard(oneByOne);
        if (DeleteFolderTree(cleared) || !isUserWaiting)
            return nullptr;
        return [] { tools::Tell(QuoteText(c_historyNotClearedText)); };
    });
}

// It may have taken a night to come, and the entry stands right below that for the download.
bool MayClearHistory() {
    return !files::IsFolder(GetFolderByKind(FOLDER_DATA).Str()) || tools::Ask("确定要清除已下载的全部历史数据吗？");
}

// Put aside at once, where no later download meets it, and deleted in the background with what an earlier run left.
bool ClearHistory() {
    const CString history = GetFolderByKind(FOLDER_DATA);
    const auto now = std::chrono::system_clock::now().time_since_epoch().count();
    if (!files::Move(history.Str(), ClearedHistory().Str() + "/" + std::to_string(now)) && !DeleteFolderTree(history))
        return false;
    DeleteCleared(true);
    return true;
}

}  // namespace

// The objects outlive their windows: the program may end while one of them stands in a dialog of its own.
struct CUtilaneObj::Windows {
    CDataToFileMng output;
    CWebWindows web;
    CSelfBlockMngWnd groups;
    CWarningWnd warnings;
    CPrintFrame preview;
    CCaptureWnd capture;
    CWelcomeDlg welcome;
    CClipboardMonitor clipboard;
    CQXDownloadData download;
};

CUtilaneObj::CUtilaneObj() : m_windows(std::make_unique<Windows>()) {}
CUtilaneObj::~CUtilaneObj() = default;

CUtilaneObj& CUtilaneObj::Get() {
    static CUtilaneObj service;
    return service;
}

void CUtilaneObj::Open() {
    m_isClosed = false;
    if (files::Exists(ClearedHistory().Str()))  // the program ended meanwhile
        DeleteCleared(false);
}

void CUtilaneObj::Close() {
    m_isClosed = true;
    Windows& all = *m_windows;
    all.web.Close();
    for (CWnd* window : std::initializer_list<CWnd*>{&all.groups, &all.warnings, &all.preview, &all.capture,
                                                     &all.welcome, &all.clipboard, &all.download}) {
        if (window->m_hWnd)
            window->DestroyWindow();
    }
}

void CUtilaneObj::RunMenuCommand(const CString& command, const CString& parameter) {
    if (m_isClosed)
        return;
    if (command == "Utilane.SystemSet")
        ShowSystemSet(std::atoi(parameter), 0);
    else if (command == "Utilane.Warnings")
        ShowWarningSystem(SW_SHOW);
    else if (command == "Utilane.CaptureScreen")
        m_windows->capture.Start();
    else if (command == "Utilane.ClipboardMonitor")
        m_windows->clipboard.Toggle();
    else if (command == "Utilane.OpenTrade")
        LaunchTradeOfMenu(parameter);
    else if (command == "Utilane.TradeSetting" || command == "Utilane.dynamic")  // the list of programs, while empty
        ShowIndependentTrade(nullptr);
    else if (command == "Utilane.OpenDefaultTrade" && !LaunchDefaultTrade())
        ShowIndependentTrade(nullptr);
    else if (command == "Utilane.OpenUserDefinedMgr")
        ShowUserDefinedInfoMgr();
    else if (command == "Utilane.DownLoadData")
        ShowDownloadData({}, SW_SHOW);
    else if (command == "Utilane.ClearHisData" && (IsDownloading() || MayClearHistory()))
        tools::Tell(QuoteText(IsDownloading()  ? c_stillDownloadingText
                              : ClearHistory() ? c_historyClearedText
                                               : c_historyNotClearedText));
}

int CUtilaneObj::ShowWebPopup(const CString& url, const CString& caption, const CRect& rect) {
    return m_isClosed ? 0 : m_windows->web.ShowWebPopup(ParentOrMain(nullptr), url, caption, rect);
}

int CUtilaneObj::ShowHtmlPage(const CString& url, const CString& caption, const CRect& rect) {
    return m_isClosed ? 0 : m_windows->web.ShowHtmlPage(ParentOrMain(nullptr), url, caption, rect);
}

void CUtilaneObj::ShowRelatedInfo(const common::CodeProperty* code) {
    if (!m_isClosed && code && !code->code.code.empty())
        CRelatedInfoDlg::Run(*code, ActiveOrMain());
}

void CUtilaneObj::ShowBlockAdscription(const common::CodeID* code) {
    if (!m_isClosed && code && !code->code.empty())
        CCodeListDlg::ShowBlocksOf(*code, ActiveOrMain());
}

void CUtilaneObj::ShowAssociatedSpecies(const common::CodeProperty* code, CWnd* parent) {
    if (!m_isClosed && code && !code->code.code.empty())
        CCodeListDlg::ShowIndustryOf(code->code, ParentOrMain(parent));
}

void CUtilaneObj::ShowStockWarning(const CodeArray& codes, int) {
    const tools::Securities securities = SecuritiesIn(codes);
    if (m_isClosed || securities.empty())
        return;
    CWnd* parent = ActiveOrMain();
    if (!m_windows->warnings.GetSafeHwnd())
        WatchWarnings();
    m_windows->warnings.AddWarning(securities, parent);
}

void CUtilaneObj::ShowWarningSystem(int mode) {
    if (m_isClosed)
        return;
    if (mode == SW_HIDE) {
        m_windows->warnings.Watch(ParentOrMain(nullptr));
        m_windows->clipboard.Resume();
    } else {
        m_windows->warnings.ShowModeless(ParentOrMain(nullptr));
    }
}

int CUtilaneObj::SelectStocks(CodeArray& out, CWnd* parent) {
    const tools::Securities chosen = m_isClosed ? tools::Securities() : CSelectStockDlg::Run(ParentOrMain(parent));
    if (!chosen.empty())
        out.RemoveAll();
    for (const common::CodeProperty& security : chosen)
        out.Add(security);
    return static_cast<int>(chosen.size());
}

int CUtilaneObj::ShowSelfBlockMng(const CodeArray& codes, int, int) {
    return !m_isClosed && CSelfBlockDlg::Run(SecuritiesIn(codes), ActiveOrMain());
}

void CUtilaneObj::BatchAddSelfBlock(const CodeArray& codes, CWnd* parent) {
    if (!m_isClosed)
        CSelfBlockDlg::Run(SecuritiesIn(codes), ParentOrMain(parent));
}

// It belongs to the main window whoever asks: the caller's window may end before it.
void CUtilaneObj::ShowSelfBlockMngWnd(CWnd*) {
    if (!m_isClosed && groups::AreLoaded())
        m_windows->groups.Show(ParentOrMain(nullptr));
}

void CUtilaneObj::ShowSelfStockInput(CWnd* parent) {
    if (!m_isClosed)
        ImportIntoGroup(ParentOrMain(parent), "");
}

int CUtilaneObj::ShowTechUnionSaveAs(int chartKind, const std::vector<CString>& indicators, double mainShare) {
    return !m_isClosed && templates::SaveAs(chartKind, indicators, mainShare, ActiveOrMain());
}

IDataToFileMng* CUtilaneObj::GetDataOutputMng() {
    if (m_isClosed)
        return nullptr;
    m_windows->output.Clear();
    return &m_windows->output;
}

void CUtilaneObj::PrintPreview(IPrintFrameNotify* target) {
    if (!m_isClosed && target)
        m_windows->preview.Show(std::make_shared<CPrintedPage>(*target), ParentOrMain(nullptr));
}

void CUtilaneObj::PrintDiagram(IPrintFrameNotify* target) {
    if (!m_isClosed && target)
        CPrintedPage(*target).Print(ActiveOrMain());
}

int CUtilaneObj::ShowSystemSet(int page, int) {
    return !m_isClosed && RunSystemSet(page, ActiveOrMain());
}

int CUtilaneObj::ShowShortWizardFilter(CUIntArray* out, CWnd* parent) {
    CShortWizardFilterDlg dialog(parent ? parent : ActiveOrMain());
    if (m_isClosed || dialog.DoModal() != IDOK)
        return 0;
    if (out)
        *out = dialog.m_switchedOff;
    return 1;
}

int CUtilaneObj::ShowDownloadData(const CodeArray&, int showCommand) {
    if (!m_isClosed)
        m_windows->download.Show(ParentOrMain(nullptr), showCommand);
    return 0;
}

int CUtilaneObj::IsDownloading() {
    return m_windows->download.IsDownloading();
}

void CUtilaneObj::ShowIndependentTrade(CWnd* parent) {
    if (!m_isClosed)
        CIndependentTradeDlg::Run(ParentOrMain(parent));
}

void CUtilaneObj::ShowUserDefinedInfoMgr() {
    if (!m_isClosed)
        CUserDefinedInfoMgr(ParentOrMain(nullptr)).DoModal();
}

void CUtilaneObj::ShowWelcome() {
    if (!m_isClosed)
        m_windows->welcome.ShowWhenDue(ParentOrMain(nullptr));
}

int CUtilaneObj::IsClipboardMonitorOn() {
    return m_windows->clipboard.IsOn();
}

// Called on a pool thread: no windows here.
void CUtilaneObj::ShowIntelligentService(int mode) {
    auto* settings = m_isClosed || mode == 0 ? nullptr : FindSettings(&IQXInterfaceMng::GetQuoteSys);
    if (const CString address = settings ? settings->GetCustomServiceUrl() : CString(); !address.IsEmpty())
        CustomServiceHelper::Launch(address);
}
