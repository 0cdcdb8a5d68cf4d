#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "config/ReportTab.h"
#include "config/core/ConfigObject.h"

// Where the tabs of the market's blocks and of the user's groups come from.
struct BlockSource {
    std::function<std::vector<common::CodeID>(unsigned category)> blocks;
    std::function<std::string(const common::CodeID& block)> blockName;  // empty: unknown
    std::function<std::vector<std::string>()> selfGroups;
};

class CQxTabCfg final : public CConfigObject<IQxReportTab> {
public:
    CQxTabCfg(CConfigBase* file, BlockSource source) : CConfigObject(file), m_source(std::move(source)) {}

    int GetTabItems(CArray<TabGroup*>* groups, CUIntArray* defaultTabs) override;
    int GetUserTabItems(CArray<TabGroup*>* groups, CUIntArray* defaultTabs) override;

private:
    struct Group {
        TabGroup tabs;  // what callers see
        UINT defaultTab = 0;
        std::vector<std::unique_ptr<TabItem>> items;

        TabItem& Add();
        void AddTabs(TiXmlElement* node);
        void AddSystemBlocks(const BlockSource& source);
        void AddSelfGroups(const BlockSource& source);
    };
    using Groups = std::vector<std::unique_ptr<Group>>;

    void ReadGroups(TiXmlElement* first, Groups& groups);
    static int HandOut(const Groups& groups, CArray<TabGroup*>* out, CUIntArray* defaultTabs);

    const BlockSource m_source;
    Groups m_groups;
    Groups m_userGroups;
};
