// Web pages about the security on the screen.
#include <algorithm>
#include <iterator>

#include "app/MainWnd.h"
#include "outside/hostora/FindService.h"
#include "charts/data/Texts.h"
#include "charts/kline/TechKLineMgr.h"
#include "config/QuoteConfig.h"
#include "config/QuoteSys.h"
#include "config/UrlMng.h"
#include "marketdata/ITradeableStockMgr.h"
#include "outside/identra/ActivityMgr.h"
#include "outside/identra/LoginAccount.h"
#include "outside/identra/UserLog.h"
#include "outside/sharedon/LinkageParam.h"
#include "outside/sharedon/Url.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/text/Convert.h"
#include "platform/user/User.h"
#include "tools/Utilane.h"

namespace {

// Returns an empty text when the settings, the address list or the entry is missing; a std::string
// must not be made from a null pointer.
std::string WebAddress(const char* name) {
    IQXInterfaceMng* settings = ChartSettings();
    IUrlMng* addresses = settings ? settings->GetUrlMng() : nullptr;
    const char* address = addresses ? addresses->GetWebUrlText(name) : nullptr;
    return address ? address : "";
}

// Puts exactly one slash between the two unless the base is empty: "a/b" and "a/b/" both give
// "a/b/pcnote".
CUrl PageOf(std::string base, const char* page) {
    if (!base.empty() && base.back() != '/')
        base += '/';
    return CUrl(base + page);
}

// With its single button the box returns IDOK, which is 1, so a command that refuses normally ends
// with 1 and not with the 0 of the other ways out.
int Refuse(HWND owner, const char* text) {
    return MessageBox(owner, text, ChartText(10064, "提示"), MB_OK);
}

// Hands the page to the main window as a linkage message; without a main window nothing opens. The
// title is optional and is left out of the message when null.
void OpenInBrowser(const std::string& address, const char* title) {
    constexpr int c_toolBarLinkage = 1004;
    auto* main = FindService<IMainWnd>("IMainWnd");
    if (!main)
        return;
    CLinkageParam bag(c_toolBarLinkage);
    bag.AddParam("toolbar_id", "openQuoteBrowser");
    bag.AddParam("toolbar_option", address);
    if (title)
        bag.AddParam("toolbar_name", title);
    main->SendLinkageMsg(c_toolBarLinkage, &bag, 0, 1);
}

// Shares and the two leading indexes.
bool HasNote(const std::string& code) {
    static constexpr const char* c_beginnings[] = {"39", "68", "60", "30", "00"};
    // The two indexes have to match in full, shares only in their first two characters. An empty
    // or shorter code just fails to match.
    return code == "2A01" || code == "1A0001" ||
           std::any_of(std::begin(c_beginnings), std::end(c_beginnings),
                       [&](const char* beginning) { return code.compare(0, 2, beginning) == 0; });
}

}  // namespace

int CTechKLineMgr::OpenStockNote() {
    auto* tools = FindService<IUtilane>("Utilane.MainInterface");
    // Without the service that shows the page, the command ends before any message appears.
    if (!tools)
        return 0;
    if (!HasNote(m_codeProperty.code.code))
        return Refuse(GetHWnd(), "只支持个股使用!");
    LoginAccountInfo account;
    ILoginAccount::instance()->GetAccountInfo(account);
    CUrl address = PageOf(WebAddress("Base"), "pcnote");
    // The security goes along as the text of its whole code, not just the digits that HasNote
    // looked at.
    address.setQuery("stockcode", m_codeProperty.code.toString());
    address.setQuery("token", account.token.Str());
    tools->ShowWebPopup(address.toString(), m_codeProperty.name, {0, 0, 765, 650});
    return 0;
}

int CTechKLineMgr::OpenStockDiagnosis() {
    constexpr int c_ownPageEdition = 5;
    const common::CodeID& code = m_codeProperty.code;
    // Logged before the kind is checked, so a click that is refused below is recorded too; only an
    // empty code is left out.
    if (!code.code.empty())
        IUserLog::instance()->LogAction("智能诊股详情", {m_codeProperty.name, code.toString()}, 1, "");
    if (code.type != common::TYPE_STOCK)
        return Refuse(GetHWnd(), "只支持个股查询!");
    IQXInterfaceMng* settings = ChartSettings();
    IQxQuoteSys* system = settings ? settings->GetQuoteSys() : nullptr;
    const std::string base = system ? system->GetZNJPUrl().Str() : "";
    // With no base address configured the command ends quietly, without a message.
    if (base.empty() || code.code.empty())
        return 0;
    // This edition has a page of its own under the same base address; the query is the same for
    // both.
    const bool own = IVersionDefine::instance()->GetEdition() == c_ownPageEdition;
    CUrl address = PageOf(base, own ? "znzgDetails" : "stockDetails");
    address.setQuery("stockcode", code.toString());
    // The name is held in GBK, while the query gets it as UTF-8.
    address.setQuery("stockname", text::GbkToUtf8(m_codeProperty.name));
    OpenInBrowser(address.toString(), "智能诊股详情");
    if (auto* main = FindService<IMainWnd>("IMainWnd"))
        main->ShowPanel("quote_diagram", 1, "public_owner");
    return 0;
}

int CTechKLineMgr::OpenContestTrade() {
    const common::CodeID& code = m_codeProperty.code;
    // The click is logged whether or not the security turns out to be allowed.
    IUserLog::instance()->LogAction("个股详情页-炒股大赛点击", {m_codeProperty.name, code.toString()}, 1, "");
    if (!ITradeableStockMgr::instance()->searchStock(code))
        return Refuse(GetHWnd(), "仅支持买入通过OrvelQuilmar专属选股工具选出的股票 。");
    // The button was checked against the activity only when the tool bar was built, and the
    // activity may have closed since. The general page then opens, without the security.
    if (!IActivityMgr::instance()->IsActivityOpen(1)) {
        OpenInBrowser(WebAddress("STOCKCONTEST_ACTIVITY_URL"), nullptr);
        return 0;
    }
    CUrl address(WebAddress("STOCKCONTEST_TRADE_URL"));
    address.setQuery("stockCodeSuffix", code.toString());
    address.setQuery("stockName", text::GbkToUtf8(m_codeProperty.name));
    OpenInBrowser(address.toString(), nullptr);
    return 0;
}
