/*
 * Gives the rest of the program its general switches, service addresses, hot keys and warning
 * conditions. Single values come back directly, groups of values through pointers, and lists as
 * untyped pointers that the caller casts to the record type noted beside the method. A change goes
 * through a setter into memory and reaches the disk with Save, so a caller that sets several
 * values can save once at the end. The server switches and the addresses can be read here but not
 * set.
 */
#pragma once

#include <string>
#include <vector>

#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

// Used for both lists of hot keys, those of the system and the global ones.
struct HotKeyItem {
    int id = 0;    // 1 full screen, 2 hide at once, 3 trading, 4 data engine, 5 outside trading, 6 trading debug view
    int code = 0;  // virtual key
    // Bits, with the values of the Windows hot key control: Ctrl with Alt is 2 + 4 = 6.
    // RegisterHotKey counts differently, with Alt as 1 and Shift as 4, so these two bits must be
    // exchanged before a value is passed to it.
    int syscode = 0;  // 1 Shift, 2 Ctrl, 4 Alt
    int wParam = 0;
    int lParam = 0;
};

// The conditions are a list of texts inside the record, so they live and die with it.
struct AlterItem {  // one set of warning conditions
    CString name;
    int category = 0;
    int exchange = 0;
    std::string code;
    int status = 0;
    int sound = 0;
    CString soundPath;
    int tip = 0;
    CStringArray conditions;
};

struct SelfStockImportItem {  // a foreign program whose self-selected stocks can be imported
    int id = 0;
    CString key;
    CString program_name;
};

// The caller supplies this record and GetTucConfig fills it. Its strings are the caller's own,
// unlike the list records, which stay with the settings.
struct TucConfigInfo {
    std::string authCodeLoginUrl;
    std::string loginUrl;
    std::string unused;
    std::string product;
    std::string findPwdUrl;
    std::string findAccUrl;
    std::string findAccCmpUrl;
    std::string quoteTokenUrl;
    std::string authorityUrl;
};

// Settings of the whole program and the addresses of its services. Lists receive pointers to records that the
// settings keep. Setters change memory; Save writes.
class IQxQuoteSys {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    // Values from setters are only in memory until Save, so save whatever must last before calling
    // this.
    virtual void Reload() = 0;
    // Most integer settings answer c_settingAbsent when no file holds them. That is 2147483647,
    // which counts as true in a plain if, so compare with it before using an answer as a switch.
    virtual int HasSTARMarketServer() = 0;
    virtual int HasQuoteServer() = 0;
    virtual int HasLevel2Server() = 0;
    virtual int HasFuturesServer() = 0;
    virtual int HasHKServer() = 0;
    virtual int HasWPServer() = 0;
    virtual int HasInfoServer() = 0;
    virtual int HasCenterServer() = 0;
    virtual int HasCommoditiesServer() = 0;
    virtual int HasCAEServer() = 0;
    virtual int HasCAEHNServer() = 0;
    virtual int HasCAEHEBServer() = 0;
    virtual int HasCAEHXBJServer() = 0;
    virtual int HasOptionServer() = 0;
    virtual int HasUSServer() = 0;
    virtual int HasT2Server() = 0;
    virtual int HasPrependOrderServer() = 0;
    virtual int HasTUCServer() = 0;
    virtual int HasHKLevel2Server() = 0;
    virtual int GetSupportImprovedAlgorithm() = 0;
    virtual int HasAutoPushInfoServer() = 0;
    virtual int GetWelcomeRequired() = 0;
    // Zero means success, so a plain if on the result takes the failure branch.
    virtual int GetWelcome(int* notShow, int* notShowToday, int* fileCrc, int* date) = 0;  // 0 done, -1 no such setting
    // Takes three of the four values that GetWelcome reads; notShow cannot be changed through it.
    virtual int SetWelcome(int notShowToday, int fileCrc, int date) = 0;
    // The parameter is a plain pointer to the compiler, which does not check the length: the
    // caller must provide room for two ints.
    virtual int GetWelcomeSize(int size[2]) = 0;
    virtual int GetHelpOnline(CString* url, CString* no, CString* name) = 0;
    virtual int GetProductInfo(CString* url, CString* code) = 0;
    virtual int GetDeapInfo(CString* url, CString* code) = 0;
    virtual int GetNewsInfo(CString* out) = 0;
    virtual CString GetProgramPath() = 0;
    virtual int GetSupportInsideWebrowser() = 0;
    virtual CString GetValtriAssistant() = 0;
    virtual CString GetLiveUrl() = 0;
    virtual CString GetUserCenter() = 0;
    virtual CString GetNewsUrl() = 0;
    virtual CString GetAddUserLogUrl() = 0;
    virtual CString GetStockNewsUrl() = 0;
    virtual CString GetPLMRUrl() = 0;
    virtual CString GetZJLXUrl() = 0;
    virtual CString GetIndicatorsUrl() = 0;
    virtual CString GetAdPopUrl() = 0;
    virtual CString GetEventUrl() = 0;
    virtual CString GetBussUserUrl() = 0;
    virtual CString GetBussMacdUrl() = 0;
    virtual CString GetUpLogUrl() = 0;
    virtual CString GetNews7And24Url() = 0;
    virtual CString GetGuidePage() = 0;
    virtual CString GetUserInfoUrl() = 0;
    virtual CString GetCustomServiceUrl() = 0;
    virtual CString GetDPUrl() = 0;
    virtual CString GetAnnouncePageUrl() = 0;
    virtual CString GetHealthyUrl() = 0;
    virtual CString GetHttpErrorReportUrl() = 0;
    // The array receives pointers only, so emptying it frees no record, and the caller must not
    // free them either.
    virtual int GetSysHotKeys(CPtrArray* out) = 0;     // HotKeyItem*
    virtual int GetGlobalHotKeys(CPtrArray* out) = 0;  // HotKeyItem*
    // Fill a HotKeyItem of your own and pass it, rather than changing a listed record in place.
    virtual int SetSysHotKey(const HotKeyItem* item) = 0;
    virtual int SetGlobalHotKey(const HotKeyItem* item) = 0;
    virtual int GetLevel2LoginType() = 0;
    virtual int GetExitNotify() = 0;
    virtual int SetExitNotify(int value) = 0;
    virtual int IsSellBuyQuickly() = 0;
    virtual int SetSupportSellBuyQuickly(int value) = 0;
    virtual int GetSupportTrade() = 0;
    virtual int SetSupportTrade(int value) = 0;
    virtual int GetIsJieSuanJia() = 0;
    virtual int GetVersionConfig() = 0;  // the edition layout
    virtual CString GetLoginName() = 0;
    virtual CString GetTradeName() = 0;
    virtual CString GetHelpFile() = 0;
    virtual int GetExitAppType() = 0;
    virtual int GetTrade20InterfaceMode() = 0;
    virtual int GetDisplayRightInfoTree() = 0;
    virtual void SetDisplayRightInfoTree(int value) = 0;
    virtual int GetSilentUpLoadDump() = 0;
    virtual void SetSilentUpLoadDump(int value) = 0;
    virtual int GetAlterItems(CPtrArray* out) = 0;  // AlterItem*; valid until the next SetAlterItems
    // Pointers from an earlier GetAlterItems end here, so fetch the list again before touching a
    // record.
    virtual int SetAlterItems(const CPtrArray& items) = 0;
    virtual int GetAlterResults(CStringArray* out) = 0;
    virtual int SetAlterResults(const CStringArray& results) = 0;
    virtual CString GetQuoteSourceDescription() = 0;
    virtual int GetQuoteDefaultPage() = 0;
    virtual int SetQuoteDefaultPage(int value) = 0;
    virtual int GetToolBarShow() = 0;
    virtual int GetAutoToolBarShow() = 0;
    virtual int GetStatusBarShow() = 0;
    virtual int SetToolBarShow(int value) = 0;
    virtual int SetAutoToolBarShow(int value) = 0;
    virtual int SetStatusBarShow(int value) = 0;
    virtual int GetSelfStockImportItems(CPtrArray* out) = 0;  // SelfStockImportItem*
    virtual int GetHookMsgBox() = 0;
    virtual int GetDownloadCheckOpening() = 0;
    virtual int GetTucConfig(TucConfigInfo* out) = 0;
    virtual int GetFavorShare(CString* url, CString* product, CString* version) = 0;
    virtual int GetSelfUrl(CString* out) = 0;
    virtual int GetF10Url(CString* out) = 0;
    virtual int GetTucTimes(int* heartTime, int* tokenTime) = 0;
    virtual int GetSupportSellBuyQuickly() = 0;
    virtual int IsAutoPushSupported(int marketType) = 0;
    virtual int GetQuoteReportStyle() = 0;
    virtual int GetSilentRegisterUrl(int kind, CString* out) = 0;
    virtual int GetOpenClient() = 0;
    virtual int GetUpdateMode() = 0;
    // This getter and the two after it write into the caller's buffer and take a fallback text.
    // Pass the size of the array itself, not that of a pointer to it.
    virtual int GetResourceUiFolder(char* buffer, unsigned size, const char* defaultText) = 0;
    virtual int GetLocalUiZipFile(char* buffer, unsigned size, const char* defaultText) = 0;
    virtual int GetResourceDllName(char* buffer, unsigned size, const char* defaultText) = 0;
    virtual int GetQuoteReportAutoPush() = 0;
    virtual int GetQuoteReportAutoPushCount() = 0;
    virtual int GetIsDownLoadInfoData() = 0;
    virtual bool GetInitMarketFilter() = 0;
    // Check the result before reading the buffer, and try again with a larger one after false.
    virtual bool GetInitFilterMarkets(char* buffer, unsigned size) = 0;  // false: too small
    virtual int GetIsWebkitEnable() = 0;
    virtual int GetBrowserMode() = 0;
    virtual bool GetIsProfitMonitor() = 0;
    virtual bool GetIsWeakPasswordCheck() = 0;
    virtual CString GetWeakPasswordCheckExpression() = 0;
    virtual CString GetBaseUrl() = 0;
    virtual CString GetZXKFUrl() = 0;
    virtual CString GetZNJPUrl() = 0;
    virtual CString GetSjzDataUrl() = 0;
    virtual CString GetYZMUrl() = 0;
    virtual CString GetQRCodeUrl() = 0;
    virtual CString GetQRCodeStateUrl() = 0;
    virtual CString GetProtectUrl() = 0;
    virtual CString GetHomePageName() = 0;
    virtual CString GetH5VersionUrl() = 0;
    virtual CString GetHttpRequestUrl() = 0;
    // 93000000 is 09:30:00.000: dividing by 10000000 gives hour 9, and dividing by 100000 gives
    // 930, whose last two digits are minute 30. The latest time, 235959999, still fits an int.
    virtual std::vector<int> GetReconnectDaily() = 0;  // times of day, HHMMSSmmm
    virtual CString GetBussNewsUrl() = 0;

protected:
    ~IQxQuoteSys() = default;
};
