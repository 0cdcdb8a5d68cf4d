#include "config/objects/ReportTab.h"

#include "config/core/ShownText.h"
#include "helpers/text/Elements.h"
#include "platform/text/Gbk.h"

namespace {

constexpr int c_page = 0x200;
constexpr int c_blockPage = 0x8200;

struct Category {
    unsigned id;
    const char* caption;
};
constexpr Category c_categories[] = {{101001, "地域板块"}, {101002, "概念板块"}, {101003, "行业板块"}};

void NameBlockTab(TabItem& tab, const std::string& name) {
    text::Copy(tab.name, name);
    text::Copy(tab.blockName, name);
    tab.pageType = c_page;
    tab.pageTagType = c_blockPage;
}

}  // namespace

TabItem& CQxTabCfg::Group::Add() {
    items.push_back(std::make_unique<TabItem>());
    tabs.Add(items.back().get());
    return *items.back();
}

void CQxTabCfg::Group::AddTabs(TiXmlElement* node) {
    for (TiXmlElement* element : ChildrenOf(node)) {
        TabItem& tab = Add();
        text::Copy(tab.name, ShownText(TextOf(element, "name")).Str());
        text::Copy(tab.blockName, TextOf(element, "BlockName").Str());
        text::Copy(tab.colGroup, TextOf(element, "ColGroup").Str());
        text::Copy(tab.url, ShownText(TextOf(element, "url")).Str());
        tab.id = IntOf(element, "id");
        tab.pageType = HexOf(element, "PageType");
        tab.pageTagType = HexOf(element, "PageTagType");
        tab.fixedRowCount = IntOf(element, "FixedRowCount");
        tab.code.fromString(TextOf(element, "Code").Str());
        for (const TiXmlElement* market : ChildrenOf(element))
            tab.markets.emplace_back().fromString(TextOf(market, "market").Str());
    }
}

// Each category heads the tabs of its blocks.
void CQxTabCfg::Group::AddSystemBlocks(const BlockSource& source) {
    for (const Category& category : c_categories) {
        const std::vector<common::CodeID> blocks = source.blocks(category.id);
        TabItem& head = Add();
        text::Copy(head.name, ShownText(category.caption).Str());
        head.subItemCount = static_cast<int32_t>(blocks.size());
        for (const common::CodeID& block : blocks) {
            const std::string name = source.blockName(block);
            if (name.empty())
                continue;
            TabItem& tab = Add();
            NameBlockTab(tab, name);
            tab.code = block;
        }
    }
}

void CQxTabCfg::Group::AddSelfGroups(const BlockSource& source) {
    for (const std::string& name : source.selfGroups())
        NameBlockTab(Add(), name);
}

void CQxTabCfg::ReadGroups(TiXmlElement* first, Groups& groups) {
    for (; first; first = first->NextSiblingElement("Node")) {
        groups.push_back(std::make_unique<Group>());
        Group& group = *groups.back();
        group.defaultTab = static_cast<UINT>(IntOf(first, "defaultItem"));
        const CString name = TextOf(first, "name");
        if (name == "系统板块")
            group.AddSystemBlocks(m_source);
        if (name == "自选板块")
            group.AddSelfGroups(m_source);
        else
            group.AddTabs(first);
    }
}

int CQxTabCfg::HandOut(const Groups& groups, CArray<TabGroup*>* out, CUIntArray* defaultTabs) {
    for (const auto& group : groups) {
        out->Add(&group->tabs);
        defaultTabs->Add(group->defaultTab);
    }
    return static_cast<int>(out->GetSize());
}

int CQxTabCfg::GetTabItems(CArray<TabGroup*>* groups, CUIntArray* defaultTabs) {
    m_groups.clear();
    m_userGroups.clear();
    ReadGroups(m_file->FindBuiltInNode("//Node"), m_groups);
    return HandOut(m_groups, groups, defaultTabs);
}

int CQxTabCfg::GetUserTabItems(CArray<TabGroup*>* groups, CUIntArray* defaultTabs) {
    if (m_userGroups.empty())
        ReadGroups(m_file->FindNode("//Node", userLayer), m_userGroups);
    return HandOut(m_userGroups, groups, defaultTabs);
}
