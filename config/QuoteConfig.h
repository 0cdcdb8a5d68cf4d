/*
 * Gives access to every settings object through one interface, which is found as a service by its
 * name. A caller passes one of the getters to FindSettings, which looks up the service and calls
 * the getter on it, or answers null when the service is missing. Since the objects are shared, a
 * change made through one pointer is seen by everyone who holds the same object.
 */
#pragma once

// Declarations are enough here because the getters only pass pointers. Whoever calls a method on
// the result includes that interface's own header as well.
class ICodeConvert;
class ICodeConvertIniter;
class IGuidingSetting;
class IQXCalculateDaysMgr;
class IQXCostData;
class IQXDatcCacheCfg;
class IQXKLineDrawToolGraph;
class IQXKLinePosition;
class IQXMemoData;
class IQXOptionMonitorCfg;
class IQXQuoteRightFormConfig;
class IQXSafeCfg;
class IQXStringTable;
class IQuoteReportConfig;
class IQxCallAuctionTimeCfg;
class IQxColor;
class IQxCommunication;
class IQxDockMng;
class IQxFont;
class IQxFormualCfg;
class IQxGraph;
class IQxHtmlQuotePageConfig;
class IQxInfo;
class IQxInformation;
class IQxKLineTab;
class IQxKeyboardCfg;
class IQxMenuBar;
class IQxMiscellany;
class IQxProfitMonitorStore;
class IQxPyjcMgr;
class IQxQuoteSys;
class IQxReleaseInfo;
class IQxReportColProp;
class IQxReportTab;
class IQxScrollNews;
class IQxShortTermWizard;
class IQxUnitAdapter;
class IQxUserDataCfg;
class IUrlMng;

// The settings of the whole program: service "Settara.QuoteConfig". Each object is made and read on first use and
// lives until the settings library unloads; callers never free one. Every interface has a header of its own here.
class IQXInterfaceMng {
public:
    // Each getter takes no arguments and returns a pointer, the shape from which FindSettings
    // deduces its type. Their order fixes the layout of the virtual table, so modules built
    // against a different order would call the wrong getter.
    virtual IQxColor* GetColor() = 0;
    virtual IQxFont* GetFont() = 0;
    virtual IQxQuoteSys* GetQuoteSys() = 0;
    virtual IQxGraph* GetGraph() = 0;
    virtual IQxInfo* GetInfo() = 0;
    virtual IQxMiscellany* GetMiscellany() = 0;
    virtual IQxReportColProp* GetColumnProperty() = 0;
    virtual IQxReportTab* GetReportTab() = 0;
    virtual IQxCommunication* GetCommunication() = 0;
    virtual IQxKeyboardCfg* GetKeyboardCfg() = 0;
    virtual IQxUserDataCfg* GetUserDataCfg() = 0;
    virtual IQxDockMng* GetDockMng() = 0;
    virtual IQxMenuBar* GetMenuBar() = 0;
    virtual IQxFormualCfg* GetFormualCfg() = 0;
    // Reading panes moves a position inside this shared object, so two readers must not take turns
    // on it.
    virtual IQXKLinePosition* GetKLinePosition() = 0;
    virtual IQxKLineTab* GetKLineTab() = 0;
    virtual IQXCostData* GetCostData() = 0;
    virtual IQXMemoData* GetMemoData() = 0;
    virtual IQXKLineDrawToolGraph* GetKLineDrawToolGraph() = 0;
    virtual IQXDatcCacheCfg* GetDatcCacheCfg() = 0;
    virtual IQxScrollNews* GetScrollNews() = 0;
    virtual IQxPyjcMgr* GetPyjcMgr() = 0;
    virtual IQxInformation* GetInformation() = 0;
    virtual IQxShortTermWizard* GetShortTermWizard() = 0;
    virtual IQxCallAuctionTimeCfg* GetCallAuctionTime() = 0;
    virtual IGuidingSetting* GetGuidingSetting() = 0;
    // The destructor of this interface is public, so the compiler does not stop a delete; the
    // object still belongs to the settings.
    virtual IQXOptionMonitorCfg* GetOptionMonitorCfg() = 0;
    virtual IQXCalculateDaysMgr* GetCalculateDaysMgr() = 0;
    virtual IQXStringTable* GetStringTable() = 0;
    virtual ICodeConvert* GetCodeConvert() = 0;
    virtual ICodeConvertIniter* GetCodeConvertIniter() = 0;
    virtual IQxReleaseInfo* GetReleaseInfo() = 0;
    virtual IQxUnitAdapter* GetUnitAdapter() = 0;
    virtual IQXQuoteRightFormConfig* GetQuoteRightFormConfig() = 0;
    virtual IQXSafeCfg* GetSafeCfg() = 0;
    virtual IQuoteReportConfig* GetQuoteReportConfig() = 0;
    virtual IUrlMng* GetUrlMng() = 0;
    virtual IQxHtmlQuotePageConfig* GetHtmlQuotePageConfig() = 0;
    // One shared store with one set of records: set the day and load the account before relying on
    // what it holds.
    virtual IQxProfitMonitorStore* GetProfitMonitorStore() = 0;

protected:
    ~IQXInterfaceMng() = default;
};

// What most integer settings answer when no file holds them.
inline constexpr int c_settingAbsent = 2147483647;
