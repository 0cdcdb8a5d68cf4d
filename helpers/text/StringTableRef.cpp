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

CString QuoteText(int id) {
    return GetStringTable().GetString(id, "quote");
}

CString SystemText(int id) {
    return GetStringTable().GetString(id, "system");
}

CString FillIn(const CString& text, const CString& value) {
    const std::string& pattern = text.Str();
    for (size_t at = pattern.find('%'); at != pattern.npos; at = pattern.find('%', at + 1)) {
        const size_t end = pattern.find_first_not_of(".0123456789", at + 1);
        if (end != pattern.npos && pattern[end] >= 'a' && pattern[end] <= 'z')
            return pattern.substr(0, at) + value.Str() + pattern.substr(end + 1);
    }
    return text + value;
}
