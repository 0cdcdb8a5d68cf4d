// Menu entries that are lists of the moment: the user's groups, the market's blocks, independent trading programs.
#include "app/Linkage.h"
#include "bars/menu/MenuBar.h"
#include "config/Miscellany.h"
#include "config/QuoteConfig.h"
#include "marketdata/ICodePropertyMng.h"
#include "marketdata/ISelfBlockManager.h"
#include "marketdata/ISystemBlockManager.h"
#include "outside/sharedon/LinkageParam.h"

namespace {

constexpr char c_selfGroups[] = "自选报价";
constexpr char c_programs[] = "独立交易";
constexpr struct {
    const char* caption;
    unsigned category;
} c_blockLists[] = {{"地域板块分类", 101001}, {"概念板块分类", 101002}, {"行业板块分类", 101003}};

std::vector<std::string> GetBlockNames(unsigned category) {
    std::vector<common::CodeID> blocks;
    std::vector<std::string> names;
    ISystemBlockManager::instance()->getBlockList(category, blocks);
    for (const common::CodeID& block : blocks) {
        if (const auto property = PropertyOf(block))
            names.push_back(property->name);
    }
    return names;
}

std::unique_ptr<CMenuItem> Entry(const CString& module, const char* command, const CString& caption,
                                 const CString& extra) {
    auto entry = std::make_unique<CMenuItem>();
    entry->module = module;
    entry->command = command;
    entry->caption = caption;
    entry->extra = extra;
    return entry;
}

int PositionOf(HMENU menu, const CString& caption) {
    for (int i = 0; i < ::GetMenuItemCount(menu); ++i) {
        char text[1024] = "";
        ::GetMenuString(menu, i, text, sizeof text, MF_BYPOSITION);
        if (caption == text)
            return i;
    }
    return -1;
}

}  // namespace

CDlgMenuBar::Entries CDlgMenuBar::ListEntries(const CMenuItem& item) const {
    Entries entries;
    if (item.caption == c_selfGroups) {
        std::vector<std::string> names;
        ISelfBlockManager::instance()->getGroupNames(names);
        for (const std::string& name : names)
            entries.push_back(Entry(item.module, "SelfBlock", name.c_str(), name.c_str()));
    } else if (item.caption == c_programs) {
        IQxMiscellany* settings = m_settings->GetMiscellany();
        CStringArray names, paths;
        CUIntArray cells;
        CString preferred, preferredPath;
        int preferredCell = 0;
        settings->GetIndependentTradeList(1, &names, &paths, &cells);
        settings->GetDefaultIndependentTrade(1, &preferred, &preferredPath, &preferredCell);
        for (int i = 0; i < names.GetSize(); ++i) {
            CString extra;
            extra.Format("%d@@@%s@@@%s@@@cellid=%d", 1, names[i], paths[i], cells[i]);
            const CString caption = names[i] == preferred ? names[i] + "  (默认F12)" : names[i];
            entries.push_back(Entry(item.module, "OpenTrade", caption, extra));
        }
    } else {
        for (const auto& list : c_blockLists) {
            if (item.caption != list.caption)
                continue;
            for (const std::string& name : GetBlockNames(list.category))
                entries.push_back(Entry(item.module, "SysBlock", name.c_str(), name.c_str()));
        }
    }
    return entries;
}

void CDlgMenuBar::FillLists(CMenuTopButton& top, const CString& caption) {
    std::vector<CMenuItem> lists;  // the records change while their sub-menus are set
    for (const auto& [id, item] : top.items) {
        if (item && item->command == "dynamic" && (caption.IsEmpty() || item->caption == caption))
            lists.push_back(*item);
    }
    for (const CMenuItem& item : lists) {
        const Entries entries = ListEntries(item);
        const int position = PositionOf(top.menu, item.caption);
        CPtrArray records;
        std::string content;
        for (const auto& entry : entries) {
            records.Add(entry.get());
            content += entry->caption.Str() + '\n' + entry->extra.Str() + '\n';
        }
        // Nothing from the data center: it is not there. An emptied program list empties its menu.
        if (position < 0 || content == m_lists[item.id] || (entries.empty() && item.caption != c_programs))
            continue;
        m_lists[item.id] = content;
        CMenuTopButton* menu = &top;
        m_menuSettings->SetMenuSubMenu(&menu, position, &records);
    }
}

void CDlgMenuBar::RebuildDynamicMenus(const CString& caption) {
    for (Caption& top : m_captions)
        FillLists(*top.menu, caption);
}

int CDlgMenuBar::OnLinkage(CLinkageParam* bag) {
    // An open menu keeps its lists; each is filled anew before it opens.
    if (!m_menuSettings || !bag || m_tracking)
        return 1;
    if (bag->m_nMsgId == LINKAGE_SELF_GROUPS)
        RebuildDynamicMenus(c_selfGroups);
    else if (bag->m_nMsgId == LINKAGE_SETTINGS && m_settings->GetMiscellany()->IsModified())
        RebuildDynamicMenus(c_programs);
    else if (bag->m_nMsgId == LINKAGE_TOOL_BUTTON && bag->GetString("toolbar_id") == "refresh") {
        for (const auto& list : c_blockLists)
            RebuildDynamicMenus(list.caption);
    }
    return 1;
}
