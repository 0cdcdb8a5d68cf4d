#include "config/core/ConfigMgr.h"

#include "config/core/AccountFiles.h"
#include "config/core/CodeConvert.h"
#include "config/core/MachineId.h"
#include "config/core/PyjcManager.h"
#include "config/core/QuoteReportConfig.h"
#include "config/core/Services.h"
#include "config/core/UnitAdapter.h"
#include "config/core/UserDataCfg.h"
#include "config/objects/CalculateDays.h"
#include "config/objects/CallAuctionTime.h"
#include "config/objects/Color.h"
#include "config/objects/Communication.h"
#include "config/objects/CostData.h"
#include "config/objects/DatcCacheCfg.h"
#include "config/objects/DockMng.h"
#include "config/objects/Font.h"
#include "config/objects/FormualCfg.h"
#include "config/objects/Graph.h"
#include "config/objects/GuidingSetting.h"
#include "config/objects/HtmlQuotePageConfig.h"
#include "config/objects/Info.h"
#include "config/objects/Information.h"
#include "config/objects/KLineDrawToolGraph.h"
#include "config/objects/KLinePosition.h"
#include "config/objects/KLineTab.h"
#include "config/objects/KeyboardCfg.h"
#include "config/objects/MemoData.h"
#include "config/objects/MenuBar.h"
#include "config/objects/Miscellany.h"
#include "config/objects/OptionMonitorCfg.h"
#include "config/objects/ProfitMonitorStore.h"
#include "config/objects/QuoteRightFormConfig.h"
#include "config/objects/QuoteSys.h"
#include "config/objects/ReleaseInfo.h"
#include "config/objects/ReportColumn.h"
#include "config/objects/ReportTab.h"
#include "config/objects/SafeCfg.h"
#include "config/objects/ScrollNews.h"
#include "config/objects/ShortTermWizard.h"
#include "config/objects/StringTable.h"
#include "config/objects/UrlMng.h"
#include "marketdata/ICodePropertyMng.h"
#include "marketdata/ISelfBlockManager.h"
#include "marketdata/ISystemBlockManager.h"
#include "outside/identra/LoginAccount.h"

namespace {

BlockSource MarketBlocks() {
    return {
        [](unsigned category) {
            std::vector<common::CodeID> blocks;
            ISystemBlockManager::instance()->getBlockList(category, blocks);
            return blocks;
        },
        [](const common::CodeID& block) {
            const auto property = PropertyOf(block);
            return property ? property->name : std::string();
        },
        [] {
            std::vector<std::string> names;
            ISelfBlockManager::instance()->getGroupNames(names);
            return names;
        },
    };
}

}  // namespace

CQXConfigMgr::CQXConfigMgr() = default;
CQXConfigMgr::~CQXConfigMgr() = default;

template <class Object, class Make>
Object* CQXConfigMgr::Once(std::unique_ptr<Object>& slot, Make make) {
    const std::lock_guard lock(m_making);
    if (!slot)
        slot = make();
    return slot.get();
}

template <class Object>
Object* CQXConfigMgr::Over(std::unique_ptr<Object>& slot, const ConfigFile& file) {
    return Once(slot, [&] { return std::make_unique<Object>(OpenConfigFile(file)); });
}

template <class Object>
Object* CQXConfigMgr::Plain(std::unique_ptr<Object>& slot) {
    return Once(slot, [] { return std::make_unique<Object>(); });
}

void CQXConfigMgr::SaveChanged() {
    const std::lock_guard lock(m_making);  // another thread may be opening a file
    SaveConfigFiles();
}

bool CQXConfigMgr::TakeUpAccount(const CString& account) {
    const std::lock_guard lock(m_making);
    SaveConfigFiles();
    if (ExchangeAccountFiles(account.Str()))
        ReloadUserFiles();
    ReadChartFileAhead();
    return !AreFilesOfOthers(account.Str());
}

IQxColor* CQXConfigMgr::GetColor() {
    return Over(m_color, c_colorFile);
}
IQxFont* CQXConfigMgr::GetFont() {
    return Over(m_font, c_fontFile);
}
IQxGraph* CQXConfigMgr::GetGraph() {
    return Over(m_graph, c_systemFile);
}
IQxInfo* CQXConfigMgr::GetInfo() {
    return Over(m_info, c_systemFile);
}
IQxMiscellany* CQXConfigMgr::GetMiscellany() {
    return Over(m_miscellany, c_systemFile);
}
IQxCommunication* CQXConfigMgr::GetCommunication() {
    return Over(m_communication, c_serverFile);
}
IQxKeyboardCfg* CQXConfigMgr::GetKeyboardCfg() {
    return Over(m_keyboard, c_keyboardFile);
}
IQxUserDataCfg* CQXConfigMgr::GetUserDataCfg() {
    return Over(m_userData, c_codeMarkFile);
}
IQxDockMng* CQXConfigMgr::GetDockMng() {
    return Over(m_dock, c_dockFile);
}
IQxFormualCfg* CQXConfigMgr::GetFormualCfg() {
    return Over(m_formula, c_formulaFile);
}
IQxKLineTab* CQXConfigMgr::GetKLineTab() {
    return Over(m_kLineTab, c_techKLineFile);
}
IQXCostData* CQXConfigMgr::GetCostData() {
    return Over(m_costData, c_techKLineFile);
}
IQXMemoData* CQXConfigMgr::GetMemoData() {
    return Over(m_memoData, c_techKLineFile);
}
IQXKLineDrawToolGraph* CQXConfigMgr::GetKLineDrawToolGraph() {
    return Over(m_drawToolGraph, c_techKLineFile);
}
IQXDatcCacheCfg* CQXConfigMgr::GetDatcCacheCfg() {
    return Over(m_dataCache, c_systemFile);
}
IQxScrollNews* CQXConfigMgr::GetScrollNews() {
    return Over(m_scrollNews, c_systemFile);
}
IQxInformation* CQXConfigMgr::GetInformation() {
    return Over(m_information, c_informationFile);
}
IGuidingSetting* CQXConfigMgr::GetGuidingSetting() {
    return Over(m_guiding, c_guidingFile);
}
IQXOptionMonitorCfg* CQXConfigMgr::GetOptionMonitorCfg() {
    return Over(m_optionMonitor, c_optionMonitorFile);
}
IQXSafeCfg* CQXConfigMgr::GetSafeCfg() {
    return Over(m_safe, c_safeFile);
}

IQxCallAuctionTimeCfg* CQXConfigMgr::GetCallAuctionTime() {
    return Plain(m_callAuctionTime);
}
IQXCalculateDaysMgr* CQXConfigMgr::GetCalculateDaysMgr() {
    return Plain(m_calculateDays);
}
IQXStringTable* CQXConfigMgr::GetStringTable() {
    return Plain(m_stringTable);
}
IQxReleaseInfo* CQXConfigMgr::GetReleaseInfo() {
    return Plain(m_releaseInfo);
}
IQxUnitAdapter* CQXConfigMgr::GetUnitAdapter() {
    return Plain(m_unitAdapter);
}
IQXQuoteRightFormConfig* CQXConfigMgr::GetQuoteRightFormConfig() {
    return Plain(m_rightForms);
}
IUrlMng* CQXConfigMgr::GetUrlMng() {
    return Plain(m_urlMng);
}
IQxHtmlQuotePageConfig* CQXConfigMgr::GetHtmlQuotePageConfig() {
    return Plain(m_htmlQuotePage);
}
IQxProfitMonitorStore* CQXConfigMgr::GetProfitMonitorStore() {
    return Plain(m_profitMonitorStore);
}

IQxQuoteSys* CQXConfigMgr::GetQuoteSys() {
    return Once(m_quoteSys, [this] { return std::make_unique<CQxQuoteSys>(OpenConfigFile(c_systemFile), *this); });
}

IQxReportColProp* CQXConfigMgr::GetColumnProperty() {
    return Once(m_columnProperty, [] {
        return std::make_unique<CQxColumnProperty>(OpenConfigFile(c_columnFile), OpenConfigFile(c_dispColumnFile),
                                                   OpenConfigFile(c_quoteUnitFile));
    });
}

IQxReportTab* CQXConfigMgr::GetReportTab() {
    return Once(m_reportTab,
                [] { return std::make_unique<CQxTabCfg>(OpenConfigFile(c_reportTabFile), MarketBlocks()); });
}

IQxMenuBar* CQXConfigMgr::GetMenuBar() {
    return Once(m_menuBar, [this] {
        return std::make_unique<CQxMenuBarCfg>(OpenMenuBarConfig(), [this] {
            TucConfigInfo config;
            GetQuoteSys()->GetTucConfig(&config);
            return GetMachineUid(config.product);
        });
    });
}

IQXKLinePosition* CQXConfigMgr::GetKLinePosition() {
    return Once(m_kLinePosition, [] {
        return std::make_unique<CQXLinePositionCtrl>(OpenConfigFile(c_kLinePositionFile), [] {
            std::string key;
            ILoginAccount::instance()->GetAccountKey(key);
            return key;
        });
    });
}

IQxPyjcMgr* CQXConfigMgr::GetPyjcMgr() {
    CQxPyjcMgr* pinyin = Plain(m_pyjc);
    pinyin->LoadTable();
    return pinyin;
}

IQxShortTermWizard* CQXConfigMgr::GetShortTermWizard() {
    return Once(m_shortTermWizard, [] {
        return std::make_unique<CQxShortTermWizard>(OpenConfigFile(c_systemFile), OpenConfigFile(c_marketMonitorFile));
    });
}

CCodeConvertImp* CQXConfigMgr::Converter() {
    return Once(m_codeConvert, [] {
        auto converter = std::make_unique<CCodeConvertImp>();
        converter->Init(OpenConfigFile(c_systemFile)->FindNode("//code_convert_config"));
        return converter;
    });
}

ICodeConvert* CQXConfigMgr::GetCodeConvert() {
    return Converter();
}
ICodeConvertIniter* CQXConfigMgr::GetCodeConvertIniter() {
    return Converter();
}

IQuoteReportConfig* CQXConfigMgr::GetQuoteReportConfig() {
    return Once(m_quoteReport, [] {
        auto config = std::make_unique<CQuoteReportConfig>();
        TiXmlElement* element = OpenConfigFile(c_reportTabFile)->FindNode("//QuoteReportConfig/ChangeTabCurItemConfig");
        if (!element)
            g_logger.Error("配置中不存在报价表配置信息，操作中止。");
        config->Init(element);
        return config;
    });
}
