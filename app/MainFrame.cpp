/*
 * Runs the main window from its making to its destruction: it prepares the frame, shares out
 * timers and messages, and shows figures that other threads deliver. LoadFrame creates the window,
 * and OnCreate reads the system configuration and starts the one-second tick; StartAfterLogin
 * marks the frame ready and listens for HTTP results. A tick drives the hot keys, the tick
 * listeners, the title and the saving of the arrangement. Other threads reach the window through
 * posted messages and a locked queue. OnDestroy stops the port and the timers before the handle is
 * withdrawn.
 */
#include "app/MainFrame.h"

#include <tinyxml.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <utility>

#include "app/CommandLine.h"
#include "app/HotKeyManager.h"
#include "app/Log.h"
#include "app/ObjectManager.h"
#include "app/RestartDue.h"
#include "app/ValtriApp.h"
#include "app/VisualManager.h"
#include "config/QuoteConfig.h"
#include "config/QuoteSys.h"
#include "config/SettingsFiles.h"
#include "helpers/window/RepaintAll.h"
#include "marketdata/ICodePropertyMng.h"
#include "marketdata/IQuoteLine.h"
#include "outside/hostora/FindService.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/mfc/Menu.h"
#include "platform/system/Clock.h"
#include "platform/system/Files.h"
#include "platform/system/Thread.h"
#include "platform/text/Language.h"
#include "tools/MessageCenter.h"

// The main window's life: creation, messages, timers.

const UINT WM_CUSTOM_NOTIFY = RegisterWindowMessage("CustomNotify");

enum { ID_ABOUT = 32776, ID_EXIT = 32777 };
enum { EVENT_DESTROYED = 1, EVENT_ACTIVATED = 3, EVENT_ACTIVATED_BY_CLICK = 5 };
constexpr int TICK_EVENT = 0x303;
constexpr UINT WM_FIVE_QUOTE_TEXTS = WM_USER + 100;

static constexpr MenuEntry c_system[] = {{"退出", ID_EXIT}, {}};
static constexpr MenuEntry c_help[] = {{"关于", ID_ABOUT}, {}};
static constexpr MenuEntry c_menu[] = {{"系统", c_system}, {"帮助", c_help}, {}};
static const MenuResource c_res128(ThisModule(), 128, c_menu);

// Atomic because other threads ask for the frame, too. It is null outside the object's life,
// whereas s_wasMade stays true, so RequestClose can tell a frame not yet made from one already
// gone.
static std::atomic<CMainFrame*> g_frame{nullptr};
std::atomic<bool> CMainFrame::s_wasMade{false};

CMainFrame* CMainFrame::Get() {
    return g_frame;
}

BEGIN_MESSAGE_MAP(CMainFrame, CMDIFrameWndEx)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_CLOSE()
ON_MESSAGE(WM_USER + 1, OnPageClosing)
ON_MESSAGE(WM_USER + 2, OnSetClosing)
ON_MESSAGE(WM_FIVE_QUOTE_TEXTS, OnFiveQuoteTexts)
ON_MESSAGE(WM_RESTART_WANTED, OnRestartWanted)
ON_MESSAGE(WM_RESTART_DUE, OnRestartDue)
ON_MESSAGE(WM_MODULE_WAKE_UP, OnModuleWakeUp)
ON_REGISTERED_MESSAGE(WM_CUSTOM_NOTIFY, OnCustomNotify)
ON_WM_SYSCOMMAND()
ON_WM_MOVE()
ON_WM_SIZE()
ON_WM_GETMINMAXINFO()
ON_WM_NCPAINT()
ON_WM_SYSKEYDOWN()
ON_WM_CHAR()
ON_WM_TIMER()
ON_WM_SETTINGCHANGE()
ON_WM_ACTIVATE()
ON_WM_COPYDATA()
ON_COMMAND(ID_ABOUT, OnAbout)
ON_COMMAND(ID_EXIT, OnExit)
END_MESSAGE_MAP()

CMainFrame::CMainFrame() {
    CPaneDivider::m_nDefaultWidth = 2;
    m_bCanConvertControlBarToMDIChild = TRUE;
    g_frame = this;
    s_wasMade = true;
}

CMainFrame::~CMainFrame() {
    // Withdrawn first, so that the HTTP callback, which looks the frame up through Get, finds null
    // from here on.
    g_frame = nullptr;
    CPerformanceTesting::generateTestingReport(".\\PT\\", "PerFormanceTesting.xls");
}

// --- Settings --------------------------------------------------------------------------------------------------------

IQxQuoteSys* CMainFrame::GetQuoteSys() {
    auto* settings = CObjectManager::Get().Find<IQXInterfaceMng>("Settara.QuoteConfig");
    return settings ? settings->GetQuoteSys() : nullptr;
}

int CMainFrame::GetEditionLayout() {
    IQxQuoteSys* settings = GetQuoteSys();
    return settings ? settings->GetVersionConfig() : 0;
}

// --- Creation --------------------------------------------------------------------------------------------------------

BOOL CMainFrame::PreCreateWindow(CREATESTRUCT& create) {
    create.x = create.y = 0;
    create.cx = 800;
    create.cy = 600;
    if (!CMDIFrameWndEx::PreCreateWindow(create))
        return FALSE;
    // Set after the base class has run, so it replaces the style chosen until then. WS_THICKFRAME
    // keeps the window resizable although it has no caption.
    create.style = WS_POPUP | WS_SYSMENU | WS_THICKFRAME | WS_MINIMIZEBOX | WS_MAXIMIZEBOX;  // no caption
    return TRUE;
}

BOOL CMainFrame::LoadFrame(UINT id, DWORD style, CWnd* parent, CCreateContext* context) {
    CLogScope scope("CMainFrame::LoadFrame", "IDResource:%d", id);
    if (!CMDIFrameWndEx::LoadFrame(id, style, parent, context))
        return FALSE;
    SetIcon(GetAppIcon(), TRUE);
    SetIcon(GetAppIcon(), FALSE);
    SetWindowText(GetVersionText());
    ShowWindow(SW_HIDE);
    return TRUE;
}

int CMainFrame::OnCreate(CREATESTRUCT* create) {
    if (CMDIFrameWndEx::OnCreate(create) == -1)
        return -1;
    m_handle = m_hWnd;
    CMFCVisualManager::SetDefaultManager(RUNTIME_CLASS(CQXVisualManager));
    EnableDocking(CBRS_ALIGN_ANY);
    CDockingManager::SetDockingMode(DT_SMART);

    TiXmlDocument& sysconfig = CValtriApp::Get().GetSysConfig();
    m_panels.Load(sysconfig);
    TiXmlElement* size =
        TiXmlHandle(&sysconfig).FirstChildElement("SysConfig").FirstChildElement("WindowMinSize").ToElement();
    // The handle chain yields null when an element is absent, and the minimum stays 0 by 0. An
    // absent attribute keeps its 0: with only a width of 1024 the minimum is 1024 by 0.
    if (size) {
        int width = 0, height = 0;
        size->QueryIntAttribute("width", &width);
        size->QueryIntAttribute("height", &height);
        m_minimumSize = CSize(width, height);
    }

    SetTimer(TIMER_TICK, 1000);
    if (commandline::Get("Runbyzel") == "1") {  // inside a host program
        ModifyStyle(WS_POPUP | WS_MINIMIZE | WS_MAXIMIZE | WS_CAPTION | WS_THICKFRAME, 0);
        ModifyStyleEx(0, WS_EX_TOOLWINDOW);
    }
    m_timers.Start(FIRST_MODULE_TIMER, m_hWnd);
    // Wraps a text from the port as WM_COPYDATA without a sender, so it takes the same path as
    // data sent by a window. SendMessage returns only after the handling, hence the pointer into
    // the local text stays valid. The size leaves out the closing zero, so a reader must go by the
    // length.
    m_copyData = std::make_unique<CCopyDataPort>([this](std::string text) {
        COPYDATASTRUCT data{0, static_cast<DWORD>(text.size()), text.data()};
        SendMessage(WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&data));
    });
    return 0;
}

void CMainFrame::StartAfterLogin() {
    m_isReady = 1;
    IQxQuoteSys* settings = GetQuoteSys();
    if (settings)
        settings->GetF10Url(&m_f10Template);
    // The helper outlives the window.
    HttpHelper::getInstance()->registerCallBack([](int code, const CString& text) {
        // Looks the frame up at each call instead of keeping a pointer; a result that comes after
        // the frame's end is dropped.
        if (CMainFrame* frame = Get())
            frame->OnHttpCallback(code, text);
    });
    if (settings)
        PostToolBar(settings->GetHomePageName());
    AddOpenExeBurialPoint("1");
}

// --- Messages --------------------------------------------------------------------------------------------------------

BOOL CMainFrame::PreTranslateMessage(MSG* message) {
    if (message->message == WM_SYSKEYUP && (message->wParam == VK_MENU || message->wParam == VK_F10))
        return TRUE;  // they would open the window's menu
    return CMDIFrameWndEx::PreTranslateMessage(message);
}

// The modules see a message before it is dispatched, but not in the loop of a menu or a message box, which may stay
// open for hours. A drag is over soon, and the next message is as good.
LRESULT CMainFrame::OnModuleWakeUp(WPARAM, LPARAM) {
    GUITHREADINFO info{};
    info.cbSize = sizeof info;
    // A menu holds the mouse capture just as a drag does, so the capture alone cannot tell them
    // apart; GUI_INMENUMODE does.
    if (!::GetCapture() || (GetGUIThreadInfo(GetCurrentThreadId(), &info) && info.flags & GUI_INMENUMODE)) {
        MSG message = *GetCurrentMessage();
        IModulePluginMgr::getInstance()->PreTranslateMessage(&message);
    }
    return 0;
}

// Floating panes end before the window itself does.
BOOL CMainFrame::DestroyWindow() {
    // The placement must be read while the window still exists.
    SavePlacement();
    return CMDIFrameWndEx::DestroyWindow();
}

void CMainFrame::OnDestroy() {
    // Port and timers go first, since both would call into a window that is ending. The modules
    // are told while GetMainHwnd still answers; only afterwards does it give null.
    m_copyData.reset();
    m_timers.Close();
    IModulePluginMgr::getInstance()->NotifyFrame(EVENT_DESTROYED);
    m_handle = nullptr;
    CMDIFrameWndEx::OnDestroy();
}

void CMainFrame::OnActivate(UINT state, CWnd* other, BOOL minimized) {
    CMDIFrameWndEx::OnActivate(state, other, minimized);
    if (state == WA_ACTIVE) {
        IModulePluginMgr::getInstance()->NotifyFrame(EVENT_ACTIVATED);
    } else if (state == WA_CLICKACTIVE) {
        IModulePluginMgr::getInstance()->NotifyFrame(EVENT_ACTIVATED_BY_CLICK);
        AddOpenExeBurialPoint("2");
    }
}

void CMainFrame::OnSettingChange(UINT what, LPCSTR section) {
    CMDIFrameWndEx::OnSettingChange(what, section);
    CMFCVisualManager::GetInstance()->OnUpdateSystemColors();
}

// --- Timers ----------------------------------------------------------------------------------------------------------

void CMainFrame::OnTimer(UINT_PTR id) {
    if (m_timers.OnTimer(static_cast<int>(id)))
        return;
    if (id == TIMER_TICK) {
        OnTick();
    } else if (id == TIMER_RESTART) {
        // A window timer repeats until it is killed, and the restart is wanted once.
        KillTimer(TIMER_RESTART);
        StartReboot();
    } else if (id == TIMER_CLOSE) {
        // Killed before OnClose, which may set the same timer again through EndWhatIsOpen. Killed
        // afterwards, that next try would be lost.
        KillTimer(TIMER_CLOSE);
        OnClose();
    }
}

// Modules get the seconds since the first tick.
void CMainFrame::OnTick() {
    // Whole seconds since the system started, not a time of day. With the first tick at 5000 and
    // this one at 5003, the listeners get 3.
    const int64_t now = GetTickCount64() / 1000;
    if (!m_firstTick)
        m_firstTick = now;
    const int seconds = static_cast<int>(now - m_firstTick);
    NoteUsersWork();
    CHotKeyManager::Get().Tick(seconds);
    m_notify.FireEvent(TICK_EVENT, seconds);
    ShowQuoteLine();
    if (IsWindowVisible() && IsWindowEnabled())  // an open dialog may yet take its changes back
        SaveArrangement();
    TellOfFileMishaps();
}

void CMainFrame::ShowQuoteLine() {
    const IQuoteLine::Line line = IQuoteLine::instance()->get();
    const CString trouble = IQuoteLine::instance()->getTrouble();
    const int renewals = ICodePropertyMng::instance()->countRenewals();
    // Asked every second, so it goes on only when the line's state, its trouble or the count of
    // renewals differs from what was last shown; otherwise all windows would be repainted each
    // second.
    if (line.state == m_shownLineState && trouble == m_shownTrouble && renewals == m_shownRenewals)
        return;
    // The title carries the trouble behind the version text; once the trouble is empty, the bare
    // version text returns.
    if (trouble != m_shownTrouble)
        SetWindowText(GetVersionText() + (trouble.IsEmpty() ? trouble : " - " + trouble));
    m_shownLineState = line.state;
    m_shownTrouble = trouble;
    m_shownRenewals = renewals;
    RepaintAll();
}

void CMainFrame::SaveArrangement() {
    SavePlacement();
    if (auto* settings = FindService<ISettingsFiles>("Settara.SettingsFiles"))
        settings->SaveChanged();
}

// Not over the login or another dialog: what is open comes first.
void CMainFrame::TellOfFileMishaps() {
    // The message box below disables this window while ticks go on in its loop. This check keeps
    // them from opening a second box over the first.
    if (!IsWindowVisible() || !IsWindowEnabled())
        return;
    const auto paragraph = [](const char* heading, const std::vector<std::string>& files) {
        CString text = files.empty() ? CString() : text::InUsersCharacters(heading);
        for (const std::string& file : files)
            text += "\r\n" + file;
        return text;
    };
    // Unsaved files are asked for only when no damaged ones are reported, so one call shows one
    // box at most.
    CString text = paragraph("部分设置文件已损坏，程序已恢复默认设置。原文件保留为：", files::TakeSetAside());
    if (text.IsEmpty())
        text = paragraph("部分设置无法保存，请检查磁盘空间和文件夹的写入权限：", files::TakeUnsaved());
    if (!text.IsEmpty())
        MessageBox(text, "提示", MB_ICONWARNING);
}

int CMainFrame::AddTickListener(IVQNotify* listener, int parameter) {
    return m_notify.AddCallback(listener, TICK_EVENT, parameter);
}

int CMainFrame::RemoveTickListener(IVQNotify* listener) {
    m_notify.RemoveCallback(listener);
    return 1;
}

int CMainFrame::AddClockTimer(ITimerCallback* callback, int hour, int minute, int second) {
    return m_timers.AddClockTimer(callback, hour, minute, second);
}

int CMainFrame::AddIntervalTimer(ITimerCallback* callback, int milliseconds) {
    return m_timers.AddIntervalTimer(callback, milliseconds);
}

// --- Figures that modules push from any thread -----------------------------------------------------------------------

static constexpr int PRE_CLOSE = -1;  // among the field numbers

void CMainFrame::SetFiveQuoteParam(int parameter) {
    // The number travels as text in the common queue and so keeps its place among the field texts:
    // 1234 becomes "1234" under field -1, and OnFiveQuoteTexts turns it back with atoi.
    CString text;
    text.Format("%d", parameter);
    SetFiveQuoteFieldText(PRE_CLOSE, text);
}

void CMainFrame::SetFiveQuoteFieldText(int field, const CString& text) {
    bool isFirst;
    {
        std::lock_guard guard(m_lock);
        // Only the text that finds the queue empty posts a message. Three texts that arrive before
        // the window gets to it cost one message and are applied in their order.
        isFirst = m_fiveQuoteTexts.empty();
        m_fiveQuoteTexts.emplace_back(field, text);
    }
    if (isFirst)
        ::PostMessage(m_handle, WM_FIVE_QUOTE_TEXTS, 0, 0);
}

LRESULT CMainFrame::OnFiveQuoteTexts(WPARAM, LPARAM) {
    std::vector<std::pair<int, CString>> texts;
    {
        std::lock_guard guard(m_lock);
        // The swap empties the queue under the lock, and the window is updated outside it, so
        // pushing threads need not wait for that. A text that arrives meanwhile finds the queue
        // empty and posts again.
        texts.swap(m_fiveQuoteTexts);
    }
    for (const auto& [field, text] : texts) {
        if (field == PRE_CLOSE)
            m_fiveQuote.SetPreClose(atoi(text));
        else
            m_fiveQuote.SetFieldText(field, text);
    }
    return 0;
}
