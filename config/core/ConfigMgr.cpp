#include "config/core/ConfigMgr.h"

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
            std::shared_ptr<common::CodeProperty> property;
            ICodePropertyMng::instance()->getCodeProperty(block, property);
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

IQxColor* CQXConfigMgr::GetColor() { return Over(m_color, kColorFile); }
IQxFont* CQXConfigMgr::GetFont() { return Over(m_font, kFontFile); }
IQxGraph* CQXConfigMgr::GetGraph() { return Over(m_graph, kSystemFile); }
IQxInfo* CQXConfigMgr::GetInfo() { return Over(m_info, kSystemFile); }
IQxMiscellany* CQXConfigMgr::GetMiscellany() { return Over(m_miscellany, kSystemFile); }
IQxCommunication* CQXConfigMgr::GetCommunication() { return Over(m_communication, kServerFile); }
IQxKeyboardCfg* CQXConfigMgr::GetKeyboardCfg() { return Over(m_keyboard, kKeyboardFile); }
IQxUserDataCfg* CQXConfigMgr::GetUserDataCfg() { return Over(m_userData, kCodeMarkFile); }
IQxDockMng* CQXConfigMgr::GetDockMng() { return Over(m_dock, kDockFile); }
IQxFormualCfg* CQXConfigMgr::GetFormualCfg() { return Over(m_formula, kFormulaFile); }
IQxKLineTab* CQXConfigMgr::GetKLineTab() { return Over(m_kLineTab, kTechKLineFile); }
IQXCostData* CQXConfigMgr::GetCostData() { return Over(m_costData, kTechKLineFile); }
IQXMemoData* CQXConfigMgr::GetMemoData() { return Over(m_memoData, kTechKLineFile); }
IQXKLineDrawToolGraph* CQXConfigMgr::GetKLineDrawToolGraph() { return Over(m_drawToolGraph, kTechKLineFile); }
IQXDatcCacheCfg* CQXConfigMgr::GetDatcCacheCfg() { return Over(m_dataCache, kSystemFile); }
IQxScrollNews* CQXConfigMgr::GetScrollNews() { return Over(m_scrollNews, kSystemFile); }
IQxInformation* CQXConfigMgr::GetInformation() { return Over(m_information, kInformationFile); }
IGuidingSetting* CQXConfigMgr::GetGuidingSetting() { return Over(m_guiding, kGuidingFile); }
IQXOptionMonitorCfg* CQXConfigMgr::GetOptionMonitorCfg() { return Over(m_optionMonitor, kOptionMonitorFile); }
IQXSafeCfg* CQXConfigMgr::GetSafeCfg() { return Over(m_safe, kSafeFile); }

IQxCallAuctionTimeCfg* CQXConfigMgr::GetCallAuctionTime() { return Plain(m_callAuctionTime); }
IQXCalculateDaysMgr* CQXConfigMgr::GetCalculateDaysMgr() { return Plain(m_calculateDays); }
IQXStringTable* CQXConfigMgr::GetStringTable() { return Plain(m_stringTable); }
IQxReleaseInfo* CQXConfigMgr::GetReleaseInfo() { return Plain(m_releaseInfo); }
IQxUnitAdapter* CQXConfigMgr::GetUnitAdapter() { return Plain(m_unitAdapter); }
IQXQuoteRightFormConfig* CQXConfigMgr::GetQuoteRightFormConfig() { return Plain(m_rightForms); }
IUrlMng* CQXConfigMgr::GetUrlMng() { return Plain(m_urlMng); }
IQxHtmlQuotePageConfig* CQXConfigMgr::GetHtmlQuotePageConfig() { return Plain(m_htmlQuotePage); }

IQxQuoteSys* CQXConfigMgr::GetQuoteSys() {
    return Once(m_quoteSys, [this] { return std::make_unique<CQxQuoteSys>(OpenConfigFile(kSystemFile), *this); });
}

IQxReportColProp* CQXConfigMgr::GetColumnProperty() {
    return Once(m_columnProperty, [] {
        return std::make_unique<CQxColumnProperty>(OpenConfigFile(kColumnFile), OpenConfigFile(kDispColumnFile),
                                                   OpenConfigFile(kQuoteUnitFile));
    });
}

IQxReportTab* CQXConfigMgr::GetReportTab() {
    return Once(m_reportTab,
                [] { return std::make_unique<CQxTabCfg>(OpenConfigFile(kReportTabFile), MarketBlocks()); });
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
        return std::make_unique<CQXLinePositionCtrl>(OpenConfigFile(kKLinePositionFile), [] {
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
        return std::make_unique<CQxShortTermWizard>(OpenConfigFile(kSystemFile), OpenConfigFile(kMarketMonitorFile));
    });
}

CCodeConvertImp* CQXConfigMgr::Converter() {
    return Once(m_codeConvert, [] {
        auto converter = std::make_unique<CCodeConvertImp>();
        converter->Init(OpenConfigFile(kSystemFile)->FindNode("//code_convert_config"));
        return converter;
    });
}

ICodeConvert* CQXConfigMgr::GetCodeConvert() { return Converter(); }
ICodeConvertIniter* CQXConfigMgr::GetCodeConvertIniter() { return Converter(); }

IQuoteReportConfig* CQXConfigMgr::GetQuoteReportConfig() {
    return Once(m_quoteReport, [] {
        auto config = std::make_unique<CQuoteReportConfig>();
        TiXmlElement* element = OpenConfigFile(kReportTabFile)->FindNode("//QuoteReportConfig/ChangeTabCurItemConfig");
        if (!element)
            g_logger.FormatLog(40000, "%d>%s ", "配置中不存在报价表配置信息，操作中止。", __LINE__,
                               "CQuoteReportConfig::Init");
        config->Init(element);
        return config;
    });
}
