/*
 * Carries a formula's new name, its deletion or its move out of the price pane into the chart
 * settings that refer to formulas by name. Stored panes are read whole into StoredPanes, changed
 * there by FollowIn and written back only when the formula was found. Templates and tabs are
 * edited in place instead and then saved group by group. Both ways go through each chart kind and
 * save the settings once at the end, if something changed.
 */
#include "formula/service/ChartLists.h"

#include "config/FindSettings.h"
#include "config/KLineDrawToolGraph.h"
#include "config/KLinePosition.h"
#include "config/KLineTab.h"
#include "platform/text/Gbk.h"

namespace {

constexpr int CHART_KINDS[] = {1, 2};  // of minutes, of bars
constexpr int FIRST_GROUP = 0;         // the only one that charts use

// Of items such as "MACD,1", with colons between them. False: nothing changed.
bool RenameItems(TechTemplete& templete, const CString& oldName, const CString& newName) {
    std::string items;
    bool found = false;
    for (const std::string& item : text::Split(templete.m_szDefaultIndex, ":")) {
        // An item without a comma is a bare name: find gives npos, and min turns that into the
        // whole length. With MACD renamed to MY, "MACD,1:KDJ,2" becomes "MY,1:KDJ,2", since all
        // from the comma on is kept.
        const size_t comma = std::min(item.find(','), item.size());
        const bool isIt = oldName == item.substr(0, comma).c_str();
        found |= isIt;
        items += (items.empty() ? "" : ":") + (isIt ? newName.Str() + item.substr(comma) : item);
    }
    // The closing zero needs room too, so a text that would just fill the buffer is refused and
    // the template keeps the old name.
    if (!found || items.size() >= sizeof templete.m_szDefaultIndex)
        return false;
    text::Copy(templete.m_szDefaultIndex, items);
    return true;
}

bool RenameTab(TechIndex& tab, const CString& oldName, const CString& newName) {
    if (tab.m_nIndexType != INDEX_TECHNICAL || oldName != tab.m_szName ||
        newName.GetLength() >= int(sizeof tab.m_szName))
        return false;
    // A caption that differs from the name stays; only one that repeats it changes with it.
    if (oldName == tab.m_szShowName)
        text::Copy(tab.m_szShowName, newName.Str());
    text::Copy(tab.m_szName, newName.Str());
    text::Copy(tab.m_szIndexName, newName.Str());
    return true;
}

// Groups of indicators from the top; the first one's begins with the prices. Between them the dividing lines.
struct StoredPanes {
    std::vector<std::vector<CString>> groups;
    std::vector<float> lines;
};

StoredPanes ReadPanes(IQXKLinePosition& position, int kind) {
    StoredPanes panes;
    // The 1 only gets the loop into the first group, which has no line above it; after that, each
    // ratio above 0 announces one more group. So lines stays one shorter than groups, which
    // WritePanes and FollowIn rely on.
    for (float line = 1; line > 0; line = position.GetNextPaneRatio(kind)) {
        if (!panes.groups.empty())
            panes.lines.push_back(line);
        CStringArray names;
        position.GetPaneNames(kind, &names, panes.groups.empty());
        panes.groups.emplace_back(names.begin(), names.end());
    }
    return panes;
}

void WritePanes(IQXKLinePosition& position, int kind, const StoredPanes& panes) {
    for (size_t i = 0; i < panes.groups.size(); ++i) {
        CStringArray names;
        for (const CString& name : panes.groups[i])
            names.Add(name);
        if (i > 0)
            position.AddPaneRatio(kind, panes.lines[i - 1]);
        position.SetPaneNames(kind, &names, i == 0, FALSE);
    }
}

bool FollowIn(StoredPanes& panes, const CString& oldName, const ExpPropery& formula, DWORD changes) {
    bool isFound = false, goesBelow = false;
    for (size_t i = 0; i < panes.groups.size(); ++i) {
        std::vector<CString>& group = panes.groups[i];
        const auto item = std::ranges::find(group, oldName);
        if (item == group.end())
            continue;
        isFound = true;
        *item = formula.name;
        // Right behind the prices stands their own indicator; others were laid over them by the user.
        const bool leavesPrices =
            changes & CHANGE_STYLE && !(formula.flags & PROPERTY_MAIN_CHART) && i == 0 && item - group.begin() == 1;
        goesBelow |= leavesPrices;
        if (leavesPrices || changes & CHANGE_DELETED)
            group.erase(item);
        // The first group belongs to the prices and stays, even when nothing is left in it.
        if (group.empty() && i > 0) {
            panes.groups.erase(panes.groups.begin() + i);
            panes.lines.erase(panes.lines.begin() + --i);
        }
    }
    if (goesBelow) {
        // The new pane gets an equal share, with the prices counted twice: one group so far gives
        // rest = 2/3 and leaves a third for the new pane. Two groups divided at 0.8 give rest =
        // 0.75, and the old line moves to 0.6.
        const float rest = 1 - 1.f / (panes.groups.size() + 2);
        for (float& line : panes.lines)
            line *= rest;
        panes.lines.push_back(rest);
        panes.groups.push_back({formula.name});
    }
    return isFound;
}

}  // namespace

void FollowInStoredPanes(const CString& oldName, const ExpPropery& formula, DWORD changes) {
    IQXKLinePosition* position = FindSettings(&IQXInterfaceMng::GetKLinePosition);
    if (!position)
        return;
    // A deletion puts an empty name in place of the stored one.
    const CString name = changes & CHANGE_DELETED ? CString() : formula.name;
    CString ofPrices;
    if (formula.indexType == INDEX_TRADING) {
        position->GetExchangeName(&ofPrices);
        if (ofPrices == oldName)
            position->SetExchangeName(name);
    } else if (formula.indexType == INDEX_COLOR_KLINE) {
        position->GetMoreKLineName(&ofPrices);
        if (ofPrices == oldName)
            position->SetMoreKLineName(name);
    }
    for (const int kind : CHART_KINDS) {
        StoredPanes panes = ReadPanes(*position, kind);
        if (formula.indexType == INDEX_TECHNICAL && FollowIn(panes, oldName, formula, changes))
            WritePanes(*position, kind, panes);
    }
    if (position->IsModified())
        position->Save();
}

bool RenameInChartLists(const CString& oldName, const CString& newName) {
    IQxKLineTab* lists = FindSettings(&IQXInterfaceMng::GetKLineTab);
    bool any = false;
    for (const int kind : CHART_KINDS) {
        CArray<TechTemplete*> templetes;
        CArray<TechIndex*> tabs;
        bool hasTemplete = false, hasTab = false;
        // The client's lists can name a formula of the client that bears the old name.
        if (lists && lists->AreTempletesUsers(kind))
            lists->GetTemplete(FIRST_GROUP, kind, &templetes);
        if (lists && lists->AreIndexesUsers(kind))
            lists->GetIndexInfo(FIRST_GROUP, kind, &tabs);
        for (TechTemplete* templete : templetes)
            hasTemplete |= RenameItems(*templete, oldName, newName);
        for (TechIndex* tab : tabs)
            hasTab |= RenameTab(*tab, oldName, newName);
        // Without lists both arrays stay empty and both flags false, so lists is not null when it
        // is used here.
        if (hasTemplete)
            lists->SaveTempletes(FIRST_GROUP, kind, &templetes);
        if (hasTab)
            lists->SaveIndexGroup(FIRST_GROUP, kind, &tabs);
        any |= hasTemplete || hasTab;
    }
    if (any)
        lists->Save();
    return any;
}

bool RenameInDrawings(const CString& oldName, const CString& newName) {
    IQXKLineDrawToolGraph* drawings = FindSettings(&IQXInterfaceMng::GetKLineDrawToolGraph);
    return drawings && drawings->RenamePane(oldName, newName);
}
