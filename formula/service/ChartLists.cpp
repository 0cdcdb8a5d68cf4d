#include "formula/service/ChartLists.h"

#include "app/Verbs.h"
#include "config/FindSettings.h"
#include "config/KLineTab.h"
#include "formula/Calcora.h"
#include "platform/text/Gbk.h"

namespace {

constexpr int CHART_KINDS[] = {1, 2};  // of minutes, of bars
constexpr int FIRST_GROUP = 0;         // the only one that charts use

// Of items such as "MACD,1", with colons between them. False: nothing changed.
bool RenameItems(TechTemplete& templete, const CString& oldName, const CString& newName) {
    std::string items;
    bool found = false;
    for (const std::string& item : text::Split(templete.m_szDefaultIndex, ":")) {
        const size_t comma = std::min(item.find(','), item.size());
        const bool isIt = oldName == item.substr(0, comma).c_str();
        found |= isIt;
        items += (items.empty() ? "" : ":") + (isIt ? newName.Str() + item.substr(comma) : item);
    }
    if (!found || items.size() >= sizeof templete.m_szDefaultIndex)
        return false;
    text::Copy(templete.m_szDefaultIndex, items);
    return true;
}

bool RenameTab(TechIndex& tab, const CString& oldName, const CString& newName) {
    if (tab.m_nIndexType != INDEX_TECHNICAL || oldName != tab.m_szName ||
        newName.GetLength() >= int(sizeof tab.m_szName))
        return false;
    if (oldName == tab.m_szShowName)
        text::Copy(tab.m_szShowName, newName.Str());
    text::Copy(tab.m_szName, newName.Str());
    text::Copy(tab.m_szIndexName, newName.Str());
    return true;
}

}  // namespace

void RenameInChartLists(const CString& oldName, const CString& newName) {
    IQxKLineTab* lists = FindSettings(&IQXInterfaceMng::GetKLineTab);
    bool any = false;
    for (const int kind : CHART_KINDS) {
        CArray<TechTemplete*> templetes;
        CArray<TechIndex*> tabs;
        bool hasTemplete = false, hasTab = false;
        if (lists) {
            lists->GetTemplete(FIRST_GROUP, kind, &templetes);
            lists->GetIndexInfo(FIRST_GROUP, kind, &tabs);
        }
        for (TechTemplete* templete : templetes)
            hasTemplete |= RenameItems(*templete, oldName, newName);
        for (TechIndex* tab : tabs)
            hasTab |= RenameTab(*tab, oldName, newName);
        if (hasTemplete)
            lists->SaveTempletes(FIRST_GROUP, kind, &templetes);
        if (hasTab)
            lists->SaveIndexGroup(FIRST_GROUP, kind, &tabs);
        any |= hasTemplete || hasTab;
    }
    if (!any)
        return;
    TellSettingsChanged();
    lists->Save();
}
