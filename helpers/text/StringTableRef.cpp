#include "helpers/text/StringTableRef.h"

#include <vector>

#include "config/FindSettings.h"
#include "config/StringTable.h"

bool CStringTableRef::EnsureTable() {
    if (!m_table)
        m_table = FindSettings(&IQXInterfaceMng::GetStringTable);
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
