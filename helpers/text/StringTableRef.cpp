#include "helpers/text/StringTableRef.h"

#include <vector>

#include "config/QuoteConfig.h"
#include "config/StringTable.h"
#include "outside/hostora/ModulePluginMgr.h"

bool CStringTableRef::EnsureTable() {
    if (!m_table) {
        void* const service = IModulePluginMgr::getInstance()->GetServiceObject("Settara.QuoteConfig", nullptr);
        if (service)
            m_table = static_cast<IQXInterfaceMng*>(service)->GetStringTable();
    }
    return true;
}

CString CStringTableRef::GetString(int id, const char* section, const char* absent) {
    EnsureTable();
    std::vector<char> buffer(512);
    if (m_table) {
        const int needed = m_table->GetString(id, buffer.data(), buffer.size(), section);
        if (needed >= static_cast<int>(buffer.size())) {
            buffer.assign(needed + 1, 0);
            m_table->GetString(id, buffer.data(), needed, section);
        }
    }
    return buffer[0] ? CString(buffer.data()) : CString(absent);
}

CStringTableRef& GetStringTable() {
    static CStringTableRef table;
    table.EnsureTable();
    return table;
}
