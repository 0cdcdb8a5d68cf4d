#include "charts/commands/ChartLinks.h"

#include <algorithm>
#include <iterator>

#include "app/Verbs.h"
#include "charts/kline/TechKLineMgr.h"
#include "config/QuoteConfig.h"
#include "config/QuoteSys.h"
#include "config/UrlMng.h"
#include "helpers/window/Background.h"
#include "marketdata/ITradeableStockMgr.h"
#include "outside/hostora/FindService.h"
#include "outside/identra/ActivityMgr.h"
#include "outside/identra/LoginAccount.h"
#include "outside/identra/UserLog.h"
#include "outside/sharedon/Url.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/text/Convert.h"
#include "platform/text/Language.h"
#include "platform/user/User.h"
#include "tools/Utilane.h"
#include "web/DlgCefPopMgr.h"

namespace {

std::string WebAddress(const char* name) {
    IQXInterfaceMng* settings = ChartSettings();
    IUrlMng* addresses = settings ? settings->GetUrlMng() : nullptr;
    const char* address = addresses ? addresses->GetWebUrlText(name) : nullptr;
    return address ? address : "";
}

CUrl PageOf(std::string base, const char* page) {
    if (!base.empty() && base.back() != '/')
        base += '/';
    return CUrl(base + page);
}

void Refuse(HWND owner, const char* text) {
    MessageBox(owner, text::InUsersCharacters(text), "提示", MB_OK);
}

void OpenContestPage(const common::CodeProperty& security, bool isTradeable, HWND window) {
    if (!isTradeable)
        return Refuse(window, "仅支持买入通过OrvelQuilmar专属选股工具选出的股票 。");
    if (!IActivityMgr::instance()->IsActivityOpen(1)) {
        OpenInBrowser(WebAddress("STOCKCONTEST_ACTIVITY_URL"));
        return;
    }
    CUrl address(WebAddress("STOCKCONTEST_TRADE_URL"));
    address.setQuery("stockCodeSuffix", security.code.toString());
    address.setQuery("stockName", text::GbkToUtf8(security.name));
    OpenInBrowser(address.toString());
}

// Shares and the two leading indexes.
bool HasNote(const std::string& code) {
    static constexpr const char* c_beginnings[] = {"39", "68", "60", "30", "00"};
    return code == "2A01" || code == "1A0001" ||
           std::any_of(std::begin(c_beginnings), std::end(c_beginnings),
                       [&](const char* beginning) { return code.compare(0, 2, beginning) == 0; });
}

}  // namespace

void AddToSelfBlock(CTechKLineMgr& chart) {
    const common::CodeProperty security = *chart.GetCodeProperty();
    IUserLog::instance()->LogAction("添加自选", {security.name, security.code.toString()}, 1, "");
    const common::Result result = ISelfBlockManager::instance()->addStockToGroup("", security.code);
    TellGroupsChanged(chart.GetDiagramId());
    if (!result.ok)  // the group is full
        MessageBox(chart.GetHWnd(), result.message.c_str(), "提示", MB_OK);
}

void AddToSelfBlockWithDialog(CTechKLineMgr& chart) {
    const common::CodeProperty security = *chart.GetCodeProperty();
    auto* tools = FindService<IUtilane>("Utilane.MainInterface");
    IUtilane::CodeArray codes;
    codes.Add(security);
    if (!tools || security.code.code.empty() || !tools->ShowSelfBlockMng(codes, 0, 1))
        return;
    IUserLog::instance()->LogAction("添加自选", {security.code.toString(), security.name}, 1, "");
    if (CDrawBase::IsLiveDiagram(&chart))
        TellGroupsChanged(chart.GetDiagramId());
}

void RemoveFromSelfBlock(CTechKLineMgr& chart) {
    ISelfBlockManager::instance()->deleteStockFromGroup("", chart.GetCodeProperty()->code);
    TellGroupsChanged(chart.GetDiagramId());
}

void ShowBlocksOfStock(CTechKLineMgr& chart) {
    const common::CodeID code = chart.GetCodeProperty()->code;
    if (auto* tools = FindService<IUtilane>("Utilane.MainInterface"))
        tools->ShowBlockAdscription(&code);
}

void OpenWatchAlert(CTechKLineMgr& chart) {
    common::CodeProperty security = *chart.GetCodeProperty();
    if (!ISelfBlockManager::instance()->isSelfStock(security.code))
        return Refuse(chart.GetHWnd(), "请先添加自选，才能添加盯盘");
    if (security.code.type != common::TYPE_STOCK)
        return Refuse(chart.GetHWnd(), "个股才能添加盯盘");
    IUserLog::instance()->LogAction("盯盘预警", {security.name, security.code.toString()}, 1, "");
    CDlgCefPopMgr().ShowDingPanDlg(security.code);
}

void OpenStockNote(CTechKLineMgr& chart) {
    const common::CodeProperty security = *chart.GetCodeProperty();
    auto* tools = FindService<IUtilane>("Utilane.MainInterface");
    if (!tools)
        return;
    if (!HasNote(security.code.code))
        return Refuse(chart.GetHWnd(), "只支持个股使用!");
    LoginAccountInfo account;
    ILoginAccount::instance()->GetAccountInfo(account);
    CUrl address = PageOf(WebAddress("Base"), "pcnote");
    address.setQuery("stockcode", security.code.toString());
    address.setQuery("token", account.token.Str());
    tools->ShowWebPopup(address.toString(), security.name, {0, 0, 765, 650});
}

void OpenStockDiagnosis(CTechKLineMgr& chart) {
    const common::CodeProperty security = *chart.GetCodeProperty();
    constexpr int c_ownPageEdition = 5;
    const common::CodeID& code = security.code;
    if (!code.code.empty())
        IUserLog::instance()->LogAction("智能诊股详情", {security.name, code.toString()}, 1, "");
    if (code.type != common::TYPE_STOCK)
        return Refuse(chart.GetHWnd(), "只支持个股查询!");
    IQXInterfaceMng* settings = ChartSettings();
    IQxQuoteSys* system = settings ? settings->GetQuoteSys() : nullptr;
    const std::string base = system ? system->GetZNJPUrl().Str() : "";
    if (base.empty() || code.code.empty())
        return;
    const bool own = IVersionDefine::instance()->GetEdition() == c_ownPageEdition;
    CUrl address = PageOf(base, own ? "znzgDetails" : "stockDetails");
    address.setQuery("stockcode", code.toString());
    address.setQuery("stockname", text::GbkToUtf8(security.name));
    OpenInBrowser(address.toString());
    ShowPanel("quote_diagram");
}

void OpenContestTrade(CTechKLineMgr& chart) {
    const common::CodeProperty security = *chart.GetCodeProperty();
    const common::CodeID& code = security.code;
    IUserLog::instance()->LogAction("个股详情页-炒股大赛点击", {security.name, code.toString()}, 1, "");
    InBackground([security, window = chart.GetHWnd()] {
        const bool isTradeable = ITradeableStockMgr::instance()->searchStock(security.code);
        return [=] { OpenContestPage(security, isTradeable, window); };
    });
}
