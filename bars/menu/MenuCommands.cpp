// What choosing a menu item or pressing a button of the menu bar does.
#include "app/Verbs.h"
#include "bars/menu/MenuFrame.h"
#include "bars/menu/Services.h"
#include "config/QuoteConfig.h"
#include "config/QuoteSys.h"
#include "config/UrlMng.h"
#include "helpers/text/Paths.h"
#include "outside/identra/ActivityMgr.h"
#include "outside/identra/UserLog.h"
#include "outside/sharedon/FilePath.h"
#include "platform/system/Files.h"

namespace {

constexpr char c_owner[] = "public_owner";
constexpr char c_f10Panel[] = "quote_f10_browse";

bool OpensFigureBesideBrowser(const CMenuItem& item) {
    return item.extra == "history" || item.caption == "江恩正方" || item.caption == "江恩六角" ||
           item.caption == "星空图";
}

}  // namespace

int CDlgMenuBar::FindMenuItem(const CString& action, const CString& extra, CMenuTopButton** top, CMenuItem** item) {
    for (const Caption& caption : m_captions) {
        for (const auto& [id, candidate] : caption.menu->items) {
            if (candidate && candidate->module + "." + candidate->command == action && candidate->extra == extra) {
                *top = caption.menu;
                *item = candidate;
                return 1;
            }
        }
    }
    return 0;
}

int CDlgMenuBar::SetItemState(const CString& action, int state, const CString& extra) {
    CMenuTopButton* top = nullptr;
    CMenuItem* item = nullptr;
    if (!FindMenuItem(action, extra, &top, &item) || item->check == state)
        return 0;
    item->check = state;
    ::CheckMenuItem(top->menu, item->id, MF_BYCOMMAND | (state ? MF_CHECKED : MF_UNCHECKED));
    return 1;
}

void CDlgMenuBar::ShowPanel(const CString& panel, int mode) {
    if (IMainWnd* mainWnd = MainWnd())
        mainWnd->ShowPanel(panel, mode, c_owner);
}

void CDlgMenuBar::Dispatch(const CMenuTopButton& top, CMenuItem& item) {
    IMainWnd* mainWnd = MainWnd();
    if (!mainWnd)
        return;
    mainWnd->SetCurMenuName(top.caption);
    ApplyPanelRules(top, item);
    if (item.module != "openQuoteBrowser") {
        Execute(item);
        return;
    }
    CString page = item.command;
    if (item.caption == "炒股大赛") {
        IUserLog::instance()->LogAction("炒股大赛点击", {}, 1, "");
        IUrlMng* addresses = m_settings ? m_settings->GetUrlMng() : nullptr;
        if (addresses && IActivityMgr::instance()->IsActivityJoined(1))
            page = addresses->GetWebUrlText("STOCKCONTEST_TRADE_URL");
    }
    OpenInBrowser(page);
}

void CDlgMenuBar::Execute(const CMenuItem& item) {
    const CString module = item.module, command = item.command, extra = item.extra;  // the item may go meanwhile
    if (IMainWnd* mainWnd = MainWnd())
        mainWnd->ExecuteMenuCommand(module, command, extra);
}

// Some menus close the browser that covers the diagrams.
void CDlgMenuBar::ApplyPanelRules(const CMenuTopButton& top, CMenuItem& item) {
    if (top.caption == "报价(&Q)" || top.caption == "资讯(&I)") {
        ShowPanel(c_f10Panel, PanelMode_Hide);
    } else if (top.caption == "分析(&T)") {
        if (!OpensFigureBesideBrowser(item))
            ShowPanel(c_f10Panel, PanelMode_Hide);
    } else {
        FollowViewSwitch(item);
    }
}

// The switches of the bars lay that browser out anew.
void CDlgMenuBar::FollowViewSwitch(CMenuItem& item) {
    IMainWnd* mainWnd = MainWnd();
    const bool autoHide = item.command == "AutoToolBar", toolBar = item.command == "ToolBar";
    const bool statusBar = item.command == "StatusBar";
    if (!mainWnd || item.module != "Navrail" || (!autoHide && !toolBar && !statusBar))
        return;
    item.check = !item.check;
    const BOOL visible = autoHide ? !item.check : item.check;
    if (statusBar) {
        mainWnd->SetStatusBarVisible(visible);
        ShowPanel(c_f10Panel, visible ? PanelMode_StatusBarShown : PanelMode_StatusBarHidden);
    } else {
        mainWnd->SetToolBarVisible(visible);
        ShowPanel(c_f10Panel, visible ? PanelMode_ToolBarShown : PanelMode_ToolBarHidden);
    }
}

CString CDlgMenuBar::ButtonParam(int id) {
    Button* button = FindButton(id);
    return button ? button->record->param : CString();
}

int CDlgMenuBar::HandleBtnDown(int button, int) {
    IMainWnd* mainWnd = MainWnd();
    IQxQuoteSys* system = m_settings ? m_settings->GetQuoteSys() : nullptr;
    if (!mainWnd)
        return 0;
    const HWND frame = mainWnd->GetMainHwnd();
    const CString trade = system ? system->GetTradeName() : CString();
    const auto tradeShown = [&] { return !trade.IsEmpty() && mainWnd->IsPanelShown(trade, c_owner); };
    switch (button) {
        case Button_Close:
            ::PostMessage(frame, WM_SYSCOMMAND, SC_CLOSE, 0);
            break;
        case Button_Maximize:
            ::PostMessage(frame, WM_SYSCOMMAND, IsMainWindowZoomed() ? SC_RESTORE : SC_MAXIMIZE, 0);
            break;
        case Button_Minimize:
            CDlgMenuFrame::HideAutoToolBar();
            ::PostMessage(frame, WM_SYSCOMMAND, SC_MINIMIZE, 0);
            break;
        case Button_ToolBar:
            if (CDlgMenuFrame* strip = CDlgMenuFrame::GetLive(); strip && !strip->IsAutoHide()) {
                const bool shows = !strip->IsToolBarShown();
                strip->ApplyToolBarState(shows ? SW_SHOW : SW_HIDE);
                ShowPanel(c_f10Panel, shows ? PanelMode_ToolBarShown : PanelMode_ToolBarHidden);
            }
            break;
        case Button_Quotes:
            ShowPanel("quote_diagram", PanelMode_Open);
            if (tradeShown()) {
                ShowPanel(trade, PanelMode_Hide);
                ShowPanel(trade, PanelMode_ToggleDocking);
            }
            break;
        case Button_Information: {
            const bool visible = mainWnd->IsPanelVisible("information", c_owner);
            if (!visible && tradeShown() && mainWnd->IsPanelActive(trade, c_owner)) {
                for (int mode : {PanelMode_Hide, PanelMode_ToggleDocking, PanelMode_Open})
                    ShowPanel(trade, mode);
            }
            ShowPanel("information", visible ? PanelMode_Hide : PanelMode_Open);
            break;
        }
        case Button_Program: {
            const bool active = mainWnd->IsPanelVisible("iTP", c_owner) && mainWnd->IsPanelActive("iTP", c_owner);
            ShowPanel("iTP", active ? PanelMode_Hide : PanelMode_Open);
            if (tradeShown())
                ShowPanel(trade, PanelMode_Hide);
            break;
        }
        case Button_OtherProgram: {
            const CString program = system ? GetModulePath() + system->GetProgramPath() : CString();
            if (!program.IsEmpty() && files::Exists(program.Str()))
                IFilePath::instance()->StartProgram(program, "", SW_SHOWNORMAL);
            break;
        }
        case Button_Trade:
            mainWnd->ExecuteMenuCommand("Utilane", "OpenDefaultTrade", "");
            break;
        case Button_BrokersPage:
            mainWnd->ExecuteMenuCommand("Brokeria", "OpenHomesWeb", "");
            break;
        case Button_Page:
        case Button_FirstOfPair:
        case Button_SecondOfPair: {
            const CString page = ButtonParam(button);
            if (button != Button_Page)
                SetButtonPairState(0);
            if (page.IsEmpty())
                break;
            ShowPanel(c_f10Panel, PanelMode_Hide);
            mainWnd->ExecuteMenuCommand("Webpane", "EmbedBrowser", page);
            break;
        }
        case Button_Browser: {
            const CString page = ButtonParam(button);
            if (!page.IsEmpty())
                OpenInBrowser(page);
            break;
        }
    }
    return 0;
}
