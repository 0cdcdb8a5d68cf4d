#include "config/core/Entry.h"

#include <memory>
#include <string_view>

#include "config/StringTable.h"
#include "config/core/ConfigMgr.h"
#include "config/objects/ShareSetting.h"
#include "config/objects/TradeConfig.h"
#include "platform/text/Gbk.h"

namespace {

std::unique_ptr<CQXConfigMgr> g_manager;
bool g_ended = false;

// Any start of the name will do, in any letter case.
bool Begins(std::string_view name, std::string_view part) {
    return text::EqualNoCase(name.substr(0, part.size()), part);
}

// Outlives the library's end: it has nothing to write, and threads of the trading core may still read it.
ITradeConfig* TradeConfig() {
    static CTradeConfig& config = *new CTradeConfig;
    return &config;
}

}  // namespace

IQXInterfaceMng* ConfigManager() {
    if (!g_manager && !g_ended)
        g_manager = std::make_unique<CQXConfigMgr>();
    return g_manager.get();
}

CString ConfigText(int id, const char* section) {
    IQXInterfaceMng* manager = ConfigManager();
    const int size = manager ? manager->GetStringTable()->GetString(id, nullptr, 0, section) : -1;
    if (size <= 0)
        return "";
    std::string text(size, '\0');
    manager->GetStringTable()->GetString(id, text.data(), size, section);
    return text.c_str();
}

int InitEntity() {
    g_ended = false;
    return 1;
}

// Writes what was changed. Objects that were handed out are gone from here on.
int UninitEntity() {
    g_ended = true;
    g_manager.reset();
    ReleaseConfigFiles();
    return 1;
}

void* GetServiceObject(const char* name, void*) {
    if (!name)
        return nullptr;
    if (Begins("QuoteConfig", name))
        return ConfigManager();
    if (std::string_view(name) == "SettingsFiles")
        return static_cast<ISettingsFiles*>(g_manager.get());
    if (std::string_view(name) == "TradeConfigObj")
        return TradeConfig();
    if (Begins("ShareSetting", name))
        return static_cast<IShareSetting*>(new CShareSetting);
    return nullptr;
}
