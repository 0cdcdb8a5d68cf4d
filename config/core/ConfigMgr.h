#pragma once

#include <memory>
#include <mutex>

#include "config/QuoteConfig.h"
#include "config/SettingsFiles.h"
#include "config/core/ConfigFiles.h"

class CCodeConvertImp;
class CGuidingSetting;
class CIQXKLineDrawToolGraphCtrl;
class CQXCalculateDaysMgr;
class CQXCostDataCtrl;
class CQXDatcCacheCfg;
class CQXDockMngCfg;
class CQXLinePositionCtrl;
class CQXMemoData;
class CQXQuoteRightFormConfig;
class CQXSafeCfg;
class CQXStringTable;
class CQuoteReportConfig;
class CQxCallAuctionTime;
class CQxColor;
class CQxColumnProperty;
class CQxCommunication;
class CQxFont;
class CQxFormualCfg;
class CQxGraphCfg;
class CQxHtmlQuotePageConfig;
class CQxInfo;
class CQxInfomation;
class CQxKLineTab;
class CQxKeyboardCfg;
class CQxMenuBarCfg;
class CQxMiscellany;
class CQxOptionMonitorCfg;
class CQxProfitMonitorStore;
class CQxPyjcMgr;
class CQxQuoteSys;
class CQxReleaseInfo;
class CQxScrollNews;
class CQxShortTermWizard;
class CQxTabCfg;
class CQxUnitAdapter;
class CQxUserDataCfg;
class CUrlMng;

// Makes each settings object on first use and keeps it. Nothing is read before it is asked for.
class CQXConfigMgr final : public IQXInterfaceMng, public ISettingsFiles {
public:
    CQXConfigMgr();
    ~CQXConfigMgr();

    void SaveChanged() override;
    bool TakeUpAccount(const CString& account) override;

    IQxColor* GetColor() override;
    IQxFont* GetFont() override;
    IQxQuoteSys* GetQuoteSys() override;
    IQxGraph* GetGraph() override;
    IQxInfo* GetInfo() override;
    IQxMiscellany* GetMiscellany() override;
    IQxReportColProp* GetColumnProperty() override;
    IQxReportTab* GetReportTab() override;
    IQxCommunication* GetCommunication() override;
    IQxKeyboardCfg* GetKeyboardCfg() override;
    IQxUserDataCfg* GetUserDataCfg() override;
    IQxDockMng* GetDockMng() override;
    IQxMenuBar* GetMenuBar() override;
    IQxFormualCfg* GetFormualCfg() override;
    IQXKLinePosition* GetKLinePosition() override;
    IQxKLineTab* GetKLineTab() override;
    IQXCostData* GetCostData() override;
    IQXMemoData* GetMemoData() override;
    IQXKLineDrawToolGraph* GetKLineDrawToolGraph() override;
    IQXDatcCacheCfg* GetDatcCacheCfg() override;
    IQxScrollNews* GetScrollNews() override;
    IQxPyjcMgr* GetPyjcMgr() override;
    IQxInformation* GetInformation() override;
    IQxShortTermWizard* GetShortTermWizard() override;
    IQxCallAuctionTimeCfg* GetCallAuctionTime() override;
    IGuidingSetting* GetGuidingSetting() override;
    IQXOptionMonitorCfg* GetOptionMonitorCfg() override;
    IQXCalculateDaysMgr* GetCalculateDaysMgr() override;
    IQXStringTable* GetStringTable() override;
    ICodeConvert* GetCodeConvert() override;
    ICodeConvertIniter* GetCodeConvertIniter() override;
    IQxReleaseInfo* GetReleaseInfo() override;
    IQxUnitAdapter* GetUnitAdapter() override;
    IQXQuoteRightFormConfig* GetQuoteRightFormConfig() override;
    IQXSafeCfg* GetSafeCfg() override;
    IQuoteReportConfig* GetQuoteReportConfig() override;
    IUrlMng* GetUrlMng() override;
    IQxHtmlQuotePageConfig* GetHtmlQuotePageConfig() override;
    IQxProfitMonitorStore* GetProfitMonitorStore() override;

private:
    template <class Object, class Make>
    Object* Once(std::unique_ptr<Object>& slot, Make make);
    template <class Object>
    Object* Over(std::unique_ptr<Object>& slot, const ConfigFile& file);
    template <class Object>
    Object* Plain(std::unique_ptr<Object>& slot);
    CCodeConvertImp* Converter();

    std::recursive_mutex m_making;  // worker threads ask for addresses while the main thread still starts
    std::unique_ptr<CQXStringTable> m_stringTable;
    std::unique_ptr<CUrlMng> m_urlMng;
    std::unique_ptr<CQxColor> m_color;
    std::unique_ptr<CQxFont> m_font;
    std::unique_ptr<CQxQuoteSys> m_quoteSys;
    std::unique_ptr<CQxGraphCfg> m_graph;
    std::unique_ptr<CQxInfo> m_info;
    std::unique_ptr<CQxMiscellany> m_miscellany;
    std::unique_ptr<CQxColumnProperty> m_columnProperty;
    std::unique_ptr<CQxTabCfg> m_reportTab;
    std::unique_ptr<CQxCommunication> m_communication;
    std::unique_ptr<CQxKeyboardCfg> m_keyboard;
    std::unique_ptr<CQxUserDataCfg> m_userData;
    std::unique_ptr<CQXDockMngCfg> m_dock;
    std::unique_ptr<CQxMenuBarCfg> m_menuBar;
    std::unique_ptr<CQxFormualCfg> m_formula;
    std::unique_ptr<CQXLinePositionCtrl> m_kLinePosition;
    std::unique_ptr<CQxKLineTab> m_kLineTab;
    std::unique_ptr<CQXCostDataCtrl> m_costData;
    std::unique_ptr<CQXMemoData> m_memoData;
    std::unique_ptr<CIQXKLineDrawToolGraphCtrl> m_drawToolGraph;
    std::unique_ptr<CQXDatcCacheCfg> m_dataCache;
    std::unique_ptr<CQxScrollNews> m_scrollNews;
    std::unique_ptr<CQxPyjcMgr> m_pyjc;
    std::unique_ptr<CQxInfomation> m_information;
    std::unique_ptr<CQxShortTermWizard> m_shortTermWizard;
    std::unique_ptr<CQxCallAuctionTime> m_callAuctionTime;
    std::unique_ptr<CGuidingSetting> m_guiding;
    std::unique_ptr<CQxOptionMonitorCfg> m_optionMonitor;
    std::unique_ptr<CQXCalculateDaysMgr> m_calculateDays;
    std::unique_ptr<CCodeConvertImp> m_codeConvert;
    std::unique_ptr<CQxReleaseInfo> m_releaseInfo;
    std::unique_ptr<CQxUnitAdapter> m_unitAdapter;
    std::unique_ptr<CQXQuoteRightFormConfig> m_rightForms;
    std::unique_ptr<CQXSafeCfg> m_safe;
    std::unique_ptr<CQuoteReportConfig> m_quoteReport;
    std::unique_ptr<CQxHtmlQuotePageConfig> m_htmlQuotePage;
    std::unique_ptr<CQxProfitMonitorStore> m_profitMonitorStore;
};
