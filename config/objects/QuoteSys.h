#pragma once

#include <memory>
#include <vector>

#include "config/QuoteConfig.h"
#include "config/QuoteSys.h"
#include "config/UrlMng.h"
#include "config/core/ConfigObject.h"

// KZRSystem.xml, and Url.xml for the addresses.
class CQxQuoteSys final : public CConfigObject<IQxQuoteSys> {
public:
    CQxQuoteSys(CConfigBase* file, IQXInterfaceMng& manager);

    void Reload() override;
    int HasSTARMarketServer() override { return HasService(20); }
    int HasQuoteServer() override { return HasService(1); }
    int HasLevel2Server() override { return HasService(2); }
    int HasFuturesServer() override { return HasService(5); }
    int HasHKServer() override { return HasService(6); }
    int HasWPServer() override { return HasService(7); }
    int HasInfoServer() override { return HasService(3); }
    int HasCenterServer() override { return HasService(4); }
    int HasCommoditiesServer() override { return HasService(8); }
    int HasCAEServer() override { return HasService(9); }
    int HasCAEHNServer() override { return HasService(15); }
    int HasCAEHEBServer() override { return HasService(16); }
    int HasCAEHXBJServer() override { return HasService(17); }
    int HasOptionServer() override { return HasService(10); }
    int HasUSServer() override { return HasService(11); }
    int HasT2Server() override { return HasService(14); }
    int HasPrependOrderServer() override { return HasService(9001); }
    int HasTUCServer() override { return HasService(9002); }
    int HasHKLevel2Server() override { return HasService(18); }
    int GetSupportImprovedAlgorithm() override { return Value("SupportImprovedAlgorithm", "value", 0) == 1; }
    int HasAutoPushInfoServer() override { return HasService(19); }
    int GetWelcomeRequired() override { return Value("WelcomeRequired", "value"); }
    int GetWelcome(int* notShow, int* notShowToday, int* fileCrc, int* date) override;
    int SetWelcome(int notShowToday, int fileCrc, int date) override;
    int GetWelcomeSize(int size[2]) override;
    int GetHelpOnline(CString* url, CString* no, CString* name) override;
    int GetProductInfo(CString* url, CString* code) override;
    int GetDeapInfo(CString* url, CString* code) override;
    int GetNewsInfo(CString* out) override { return Given(out, Web("QXNewsInfo")); }
    CString GetProgramPath() override { return Text("Program", "path"); }
    int GetSupportInsideWebrowser() override { return Value("SupportInsideWebrowser", "value"); }
    CString GetValtriAssistant() override { return Text("ValtriAssistant", "value"); }
    CString GetLiveUrl() override { return Web("LiveURL"); }
    CString GetUserCenter() override { return Web("UserCenter"); }
    CString GetNewsUrl() override { return Api("News"); }
    CString GetAddUserLogUrl() override { return Api("AddUserLog"); }
    CString GetStockNewsUrl() override { return Api("StockNews"); }
    CString GetPLMRUrl() override { return Api("PLMRURL"); }
    CString GetZJLXUrl() override { return Api("ZJLXURL"); }
    CString GetIndicatorsUrl() override { return Api("IndicatorsURL"); }
    CString GetAdPopUrl() override { return Api("ADPOPURL"); }
    CString GetEventUrl() override { return Api("Event"); }
    CString GetBussUserUrl() override { return Api("BUSSUSER"); }
    CString GetBussMacdUrl() override { return Api("BUSSMACD"); }
    CString GetUpLogUrl() override { return Web("UpLog"); }
    CString GetNews7And24Url() override { return Web("News7And24"); }
    CString GetGuidePage() override { return Web("GuidePage"); }
    CString GetUserInfoUrl() override { return Api("USERINFOURL"); }
    CString GetCustomServiceUrl() override { return Api("CustomService"); }
    CString GetDPUrl() override { return Web("DPURL"); }
    CString GetAnnouncePageUrl() override { return Api("AnnouncePage"); }
    CString GetHealthyUrl() override { return Api("Healthy"); }
    CString GetHttpErrorReportUrl() override { return Api("HttpErrorReport"); }
    int GetSysHotKeys(CPtrArray* out) override { return HotKeys(m_sysHotKeys, "SysHotKey", out); }
    int GetGlobalHotKeys(CPtrArray* out) override { return HotKeys(m_globalHotKeys, "GlobalHotKey", out); }
    int SetSysHotKey(const HotKeyItem* item) override { return SetHotKey(m_sysHotKeys, "SysHotKey", item); }
    int SetGlobalHotKey(const HotKeyItem* item) override { return SetHotKey(m_globalHotKeys, "GlobalHotKey", item); }
    int GetLevel2LoginType() override { return Value("Level2LoginType", "value"); }
    int GetExitNotify() override { return Value("ExitNotify", "value") == 1; }
    int SetExitNotify(int value) override { return Write("ExitNotify", "value", value); }
    int IsSellBuyQuickly() override { return GetSupportSellBuyQuickly() == 1; }
    int SetSupportSellBuyQuickly(int value) override { return Write("SupportSellBuyQuickly", "value", value); }
    int GetSupportTrade() override { return Value("SupportTrade", "value") == 1; }
    int SetSupportTrade(int value) override { return Write("SupportTrade", "value", value); }
    int GetIsJieSuanJia() override { return Value("IsJieSuanJia", "isFuturejsj") == 1; }
    int GetVersionConfig() override { return Value("version_config", "version"); }
    CString GetLoginName() override { return Text("version_config", "login_name"); }
    CString GetTradeName() override { return Text("version_config", "trade_name"); }
    CString GetHelpFile() override { return Text("HelpFile", "value"); }
    int GetExitAppType() override { return Value("ExitAppType", "value"); }
    int GetTrade20InterfaceMode() override { return Value("Trade20", "IsUseInterfaceMode") == 1; }
    int GetDisplayRightInfoTree() override { return Value("DisplayRightInfoTree", "value") == 1; }
    void SetDisplayRightInfoTree(int value) override { Write("DisplayRightInfoTree", "value", value); }
    int GetSilentUpLoadDump() override { return Value("SilentUpLoadDump", "value") == 1; }
    void SetSilentUpLoadDump(int value) override { Write("SilentUpLoadDump", "value", value); }
    int GetAlterItems(CPtrArray* out) override;
    int SetAlterItems(const CPtrArray& items) override;
    int GetAlterResults(CStringArray* out) override;
    int SetAlterResults(const CStringArray& results) override;
    CString GetQuoteSourceDescription() override;
    int GetQuoteDefaultPage() override { return Value("QuoteDefaultPage", "value", 0); }
    int SetQuoteDefaultPage(int value) override { return Write("QuoteDefaultPage", "value", value); }
    int GetToolBarShow() override { return Value("ToolBar", "isshow", 1); }
    int GetAutoToolBarShow() override { return Value("AutoToolBar", "isshow", 1); }
    int GetStatusBarShow() override { return Value("StatusBar", "isshow", 1); }
    int SetToolBarShow(int value) override { return Write("ToolBar", "isshow", value); }
    int SetAutoToolBarShow(int value) override { return Write("AutoToolBar", "isshow", value); }
    int SetStatusBarShow(int value) override { return Write("StatusBar", "isshow", value); }
    int GetSelfStockImportItems(CPtrArray* out) override;
    int GetHookMsgBox() override { return Value("hook_flag", "msgbox", 0) > 0; }
    int GetDownloadCheckOpening() override { return Value("DownloadData", "check_opening", 0) == 1; }
    int GetTucConfig(TucConfigInfo* out) override;
    int GetFavorShare(CString* url, CString* product, CString* version) override;
    int GetSelfUrl(CString* out) override { return Given(out, Api("SelfUrl")); }
    int GetF10Url(CString* out) override;
    int GetTucTimes(int* heartTime, int* tokenTime) override;
    int GetSupportSellBuyQuickly() override { return Value("SupportSellBuyQuickly", "value"); }
    int IsAutoPushSupported(int marketType) override;
    int GetQuoteReportStyle() override { return Value("QuoteReportStyle", "value"); }
    int GetSilentRegisterUrl(int kind, CString* out) override;
    int GetOpenClient() override { return Value("OpenClient", "value", 0) == 1; }
    int GetUpdateMode() override { return Value("Update", "mode", 0); }
    int GetResourceUiFolder(char* buffer, unsigned size, const char* defaultText) override;
    int GetLocalUiZipFile(char* buffer, unsigned size, const char* defaultText) override;
    int GetResourceDllName(char* buffer, unsigned size, const char* defaultText) override;
    int GetQuoteReportAutoPush() override { return Value("QuoteReportAutoPush", "autopush", 0); }
    int GetQuoteReportAutoPushCount() override { return Value("QuoteReportAutoPush", "value", 0); }
    int GetIsDownLoadInfoData() override { return Value("IsDownLoadInfoData", "value", 0) == 1; }
    bool GetInitMarketFilter() override { return Value("InitMarketFilter", "value", 1) == 1; }
    bool GetInitFilterMarkets(char* buffer, unsigned size) override;
    int GetIsWebkitEnable() override { return Value("IsWebkitEnable", "value", 0) == 1; }
    int GetBrowserMode() override { return Value("BrowserMode", "value", 0); }
    bool GetIsProfitMonitor() override { return Value("IsProfitMonitor", "value", 0) == 1; }
    bool GetIsWeakPasswordCheck() override { return Value("IsWeakPasswordCheck", "value", 0) == 1; }
    CString GetWeakPasswordCheckExpression() override { return Text("WeakPasswordCheckExpression", "value"); }
    CString GetBaseUrl() override { return Api("Base"); }
    CString GetZXKFUrl() override { return Web("ZXKFURL"); }
    CString GetZNJPUrl() override { return Web("ZNJPURL"); }
    CString GetSjzDataUrl() override { return GetStockNewsUrl() + "/sjzData"; }
    CString GetYZMUrl() override { return Api("YZMURL"); }
    CString GetQRCodeUrl() override { return Api("QRCodeURL"); }
    CString GetQRCodeStateUrl() override { return Api("QRCodeStateURL"); }
    CString GetProtectUrl() override { return Web("PROTECLURL"); }
    CString GetHomePageName() override { return "lmrhomePage3"; }
    CString GetH5VersionUrl() override { return Web("H5VersionURL"); }
    CString GetHttpRequestUrl() override { return Text("HttpRequest", "url"); }
    std::vector<int> GetReconnectDaily() override;
    CString GetBussNewsUrl() override { return Api("BUSSNews"); }

private:
    using HotKeyList = std::vector<std::unique_ptr<HotKeyItem>>;

    int HasService(int id);
    CString Api(const char* name) { return m_urls->GetApiUrlText(name); }
    CString Web(const char* name) { return m_urls->GetWebUrlText(name); }
    static int Given(CString* out, const CString& text);  // 0 for an empty text

    // Of an element below QxSystem.
    int Value(const char* element, const char* attribute, int absent = c_settingAbsent);
    CString Text(const char* element, const char* attribute);
    int Write(const char* element, const char* attribute, int value);

    int HotKeys(HotKeyList& list, const char* element, CPtrArray* out);
    int SetHotKey(HotKeyList& list, const char* element, const HotKeyItem* item);
    int ReadToBuffer(const char* attribute, char* buffer, unsigned size, const char* defaultText);

    IQXInterfaceMng& m_manager;
    IUrlMng* m_urls;
    HotKeyList m_sysHotKeys;
    HotKeyList m_globalHotKeys;
    std::vector<std::unique_ptr<AlterItem>> m_alterItems;
    std::vector<std::unique_ptr<SelfStockImportItem>> m_importItems;
};
