#include "app/ValtriApp.h"

#include <unistd.h>

#include <cstdlib>
#include <future>
#include <optional>

#include "app/BizWindowContext.h"
#include "app/CommandLine.h"
#include "app/CrashHandler.h"
#include "app/GifPlayer.h"
#include "app/Log.h"
#include "app/MainFrame.h"
#include "app/ObjectManager.h"
#include "app/SystemDocuments.h"
#include "app/VersionCheck.h"
#include "app/WaitingAd.h"
#include "config/QuoteSys.h"
#include "helpers/text/Paths.h"
#include "marketdata/Quovault.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/FilePath.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/VersionDefine.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/system/Files.h"
#include "platform/system/OwnFolder.h"
#include "platform/system/Paths.h"
#include "platform/system/Process.h"
#include "platform/system/Sync.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"
#include "tools/MessageCenter.h"
#include "tools/Utilane.h"
#include "update/UpdateObj.h"
#include "update/files/Places.h"
#include "web/Webpane.h"

static CValtriApp theApp;

enum { EVENT_ENDED = 1, EVENT_STARTED = 2 };

// So long the start waits for each of the two update services; a later answer is put to the user when it comes.
constexpr int c_offerMilliseconds = 300;

CValtriApp::CValtriApp() = default;

CValtriApp& CValtriApp::Get() {
    return theApp;
}

BOOL CValtriApp::OnIdle(LONG count) {
    IModulePluginMgr::getInstance()->OnIdle(count);
    return CWinAppEx::OnIdle(count) || count == 0;
}

BOOL CValtriApp::PreTranslateMessage(MSG* message) {
    return IModulePluginMgr::getInstance()->PreTranslateMessage(message) || CWinAppEx::PreTranslateMessage(message);
}

// --- Start -----------------------------------------------------------------------------------------------------------

// FALSE ends the program; the main window is then closed, and with it the modules hear of the end.
BOOL CValtriApp::InitInstance() {
    if (!FindInstallation())
        return FALSE;
    CLogScope scope("CValtriApp::InitInstance");
    valtriLog.Info("Application start");
    m_pszAppName = "Velmora";
    if (commandline::Get("resume") != "false" && update::ResumeInstallation())
        return FALSE;
    m_update = IUpdateObj::Create();  // hears of its server with the offer
    if (!ReadSystemConfig(m_sysconfig))
        return FALSE;
    RemoveOldPatch();
    if (commandline::Get("checkrun") != "false" && !IsOnlyInstance())
        return FALSE;
    if (!CreateMainFrame())
        return FALSE;
    CQuovault::readAhead();
    Trace("DoLogin");
    if (DoLogin() == 1 || !CMainFrame::Get())
        return FALSE;
    {
        std::optional<WaitingWindow> waiting(std::in_place);
        m_version = AskForVersion();
        LoadModules();  // while the service answers
        if (HasOffer(c_offerMilliseconds)) {
            waiting.reset();  // the user may be asked
            if (!MayKeepThisVersion() || !CMainFrame::Get())
                return FALSE;
            waiting.emplace();
        }
        CPerformanceTesting measured("OpenHome");
        if (!CMainFrame::GetQuoteSys()) {
            valtriLog.Error("无法获取到正确的版本配置信息，启动失败！");
            return FALSE;
        }
        OpenFirstPanels();
        ShowMainFrame();
        StartServices();
    }
    ShowFirstPages();
    if (AwaitsOffer())
        ::SetTimer(nullptr, 0, c_offerMilliseconds, LookForLateOffer);
    return CMainFrame::Get() != nullptr;
}

// Paths are GBK texts: a folder whose name has other characters cannot be named.
bool CValtriApp::FindInstallation() {
    if (!files::IsFolder(paths::InstallationFolder())) {
        ::MessageBox(nullptr,
                     text::InUsersCharacters(
                         "程序所在文件夹的名称含有无法识别的字符，请将程序移到只含中文、字母和数字的文件夹。"),
                     "提示", MB_ICONERROR);
        return false;
    }
    paths::EnsureWritableInstallation();  // else each save that fails is told
    return true;
}

void CValtriApp::RemoveOldPatch() {
    const CString folder = IFilePath::instance()->GetFolderString(1);
    files::Delete((folder + "\\public\\supportmodule\\Packwell.dll").Str());
    static char found[100][260];
    const int count = IFilePath::instance()->FindFiles(folder, ".CopyReNameFile", found, 100);
    for (int i = 0; i < count; i++)
        files::Delete(found[i]);
}

// One program for each installation. The one that runs is asked to close, and ended when it does not.
bool CValtriApp::IsOnlyInstance() {
    Trace("Check run");
    CString name = text::Lower(GetModuleFilePath().Str());
    for (const char* separator : {"\\", "/", ".", ":"})
        name.Replace(separator, "");
    m_mutex = CreateMutex(nullptr, FALSE, name);
    if (GetLastError() != ERROR_ALREADY_EXISTS)
        return true;
    if (::MessageBox(nullptr, text::InUsersCharacters("同样的程序已经有一个被打开了，点击确定将强制关闭程序。"), "提示",
                     MB_OKCANCEL) == IDOK &&
        !IFilePath::instance()->EndProgram(IFilePath::instance()->GetFolderString(0), 1))
        valtriLog.Error("the running program cannot be ended");
    return false;
}

bool CValtriApp::CreateMainFrame() {
    Trace("create MainFrame");
    auto* frame = new CMainFrame;
    if (!frame->LoadFrame(128)) {
        IModulePluginMgr::getInstance()->NotifyFrame(EVENT_ENDED);
        delete frame;
        return false;
    }
    m_pMainWnd = frame;
    m_hadFrame = true;
    CObjectManager::Get().Add("CBizWindowContext", std::make_unique<CBizWindowContext>(m_sysconfig));
    IModulePluginMgr::getInstance()->SetMainWnd(frame);
    crash::SetDialogEnabled(commandline::Get("Runbyzel") != "1");
    crash::SetDumpsEnabled(atoi(commandline::Get("disable_crush")) == 0);
    m_browser = CObjectManager::Get().Find<IWebpane>("Webpane.MainInterface");
    if (m_browser)
        m_browser->InitCef();
    return true;
}

int CValtriApp::DoLogin() {
    CLogScope scope("CValtriApp::DoLogin");
    constexpr int NOBODY = 1;
    if (IQxQuoteSys* settings = CMainFrame::GetQuoteSys())
        CErrorReport::SetErrorReportUrl(settings->GetHttpErrorReportUrl());
    auto* login = CObjectManager::Get().Find<IDoLogin>("Login.LoginObj");
    if (!login)
        valtriLog.Error("the login module is missing");
    const int result = login ? login->DoLogin(CMainFrame::GetEditionLayout(), IDoLogin::START_LOGIN, &m_login) : NOBODY;
    if (IVersionDefine::instance()->GetEdition() <= 3)
        CObjectManager::Get().Find("Utilane.AutoPushInfoCenter");  // makes it
    return result;
}

bool CValtriApp::HasOffer(int milliseconds) {
    if (m_version.valid() && m_version.wait_for(std::chrono::milliseconds(milliseconds)) == std::future_status::ready) {
        if (const VersionReply offered = m_version.get(); offered.isReleased)
            m_offer.emplace(offered, m_update);
    }
    return m_offer && m_offer->WaitForAnswer(milliseconds);
}

bool CValtriApp::MayKeepThisVersion() {
    const HWND frame = m_pMainWnd->m_hWnd;
    const bool isAccepted = m_offer->IsAccepted(frame, update::ObstacleToUpdate());
    m_offer.reset();
    return !isAccepted || !StartUpdater(frame, true);
}

// The question does not come over a dialog, a menu or a drag.
void CValtriApp::LookForLateOffer(HWND, UINT, UINT_PTR timer, DWORD) {
    const CMainFrame* frame = CMainFrame::Get();
    if (!frame || !frame->IsWindowEnabled() || ::GetCapture())
        return;
    const bool hasOffer = theApp.HasOffer(0);
    if (hasOffer || !theApp.AwaitsOffer())
        ::KillTimer(nullptr, timer);
    if (hasOffer && !theApp.MayKeepThisVersion())
        CMainFrame::RequestClose();
}

// --- Behind the waiting window ---------------------------------------------------------------------------------------

void CValtriApp::LoadModules() {
    IModulePluginMgr& modules = *IModulePluginMgr::getInstance();
    modules.LoadModule("Footline.dll");
    CQuovault::init();
    m_hasData = true;
    modules.LoadModule("KeyBoard.dll");
    modules.SetSysConfigDoc(&m_sysconfig);
    Trace("Load Keyhookd");
    constexpr char c_globalKeys[] = "Keyhookd.dll";  // not every installation has it
    if (commandline::Get("notGlobalHotkey") != "true" && files::Exists(paths::BinFolder() + c_globalKeys))
        modules.LoadGlobalModule(c_globalKeys);
}

void CValtriApp::OpenFirstPanels() {
    constexpr int LAYOUT_50 = 2, LAYOUT_BARE = 3;
    const auto open = [](const char* panel) {
        Trace("OpenPanel %s", panel);
        if (CMainFrame* frame = CMainFrame::Get())
            frame->OpenPanel(panel, "public_owner", -1, 1);
    };
    open("quote_diagram");
    const int layout = CMainFrame::GetEditionLayout();
    if (layout != LAYOUT_BARE) {
        open("menu_frame");
        open("status_bar");
    }
    if (layout == LAYOUT_50) {
        open("information");
        open("iTP");
    } else if (layout != LAYOUT_BARE) {
        for (const process::Info& running : process::List()) {
            if (text::Lower(running.name) == "splashad" && !running.path.empty())
                process::End(running.id, 1000);
        }
    }
    // The diagram is what the user sees first.
    if (layout != LAYOUT_BARE)
        open("quote_diagram");
    if (CMainFrame* frame = CMainFrame::Get())
        frame->RestorePanes();
}

void CValtriApp::ShowMainFrame() {
    Trace("before MainFrame->ShowWindow");
    CMainFrame* frame = CMainFrame::Get();
    if (!frame)
        return;
    frame->RestorePlacement();
    m_guideNeeded = ILoginAccount::instance()->IsGuideNeeded();
    if (!m_guideNeeded)
        frame->ShowFirstTime();
    frame->StartAfterLogin();
    Trace("end MainFrame->ShowWindow");
    if (CMainFrame::GetEditionLayout() == 1)
        IModulePluginMgr::getInstance()->NotifyFrame(EVENT_STARTED);
}

void CValtriApp::StartServices() {
    m_messages = CObjectManager::Get().Find<IMessageCenter>("Utilane.MessageCenter");
    if (m_messages)
        m_messages->Start(m_pMainWnd);
    if (IVersionDefine::instance()->IsServiceEnabled()) {
        CThreadPool::instance()->addTask([] {
            if (auto* tools = CObjectManager::Get().Find<IUtilane>("Utilane.MainInterface"))
                tools->ShowIntelligentService(0);
        });
    }
    if (const ModuleRecord* browser = IModulePluginMgr::getInstance()->LoadModule("Webpane.dll");
        browser && browser->GetEntityInstance) {
        browser->GetEntityInstance("QuestionnaireDlg", nullptr);
        browser->GetEntityInstance("CCMDlg", nullptr);
    }
    Trace("end");
}

// --- After it --------------------------------------------------------------------------------------------------------

void CValtriApp::ShowFirstPages() {
    if (const ModuleRecord* holder = IModulePluginMgr::getInstance()->LoadModule("Panelox.dll");
        holder && holder->GetEntityInstance) {
        holder->GetEntityInstance("NewUserDlg", nullptr);
        holder->GetEntityInstance("AdPopDlg", nullptr);
    }
    if (m_guideNeeded && CMainFrame::Get()) {
        CDlgGifPlayer(CMainFrame::Get()).DoModal();
        if (CMainFrame* frame = CMainFrame::Get()) {
            frame->ShowFirstTime();
            frame->ShowGuideImages({GetModulePath() + "skin\\GuideImage\\zjql1.png",
                                    GetModulePath() + "skin\\GuideImage\\zjql2.png",
                                    GetModulePath() + "skin\\GuideImage\\zjql3.png"});
        }
    }
    if (m_login.showAdvertisement == 1 && CMainFrame::Get())
        m_advertisement.Show(m_login.advertisementUrl, CMainFrame::Get());
}

// --- End -------------------------------------------------------------------------------------------------------------

int CValtriApp::ExitInstance() {
    CLogScope scope("CValtriApp::ExitInstance");
    constexpr int AT_ONCE = 1;
    // A start that ended before the main window loads no modules for its end.
    IQxQuoteSys* settings = m_hadFrame ? CMainFrame::GetQuoteSys() : nullptr;
    const int exitType = settings ? settings->GetExitAppType() : 0;
    if (m_browser)
        m_browser->ShutdownCef();
    m_offer.reset();
    if (m_update)
        m_update->Release();
    m_update = nullptr;
    if (m_messages)
        m_messages->Stop();
    IModulePluginMgr::getInstance()->UnloadAllModules();
    CObjectManager::Get().Clear();
    if (m_hasData)
        CQuovault::release();
    if (m_mutex)
        CloseHandle(m_mutex);
    CThreadPool::instance()->exit();
    if (exitType == AT_ONCE) {
        valtriLog.Info("ExitApp");
        _exit(0);
    }
    return CWinAppEx::ExitInstance();
}
