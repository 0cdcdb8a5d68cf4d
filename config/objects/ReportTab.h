#pragma once

#include <memory>
#include <vector>

#include "config/ReportTab.h"
#include "config/core/ConfigObject.h"

class CQxTabCfg final : public CConfigObject<IQxReportTab> {
public:
    using CConfigObject::CConfigObject;

    int GetTabItems(CArray<TabGroup*>* groups, CUIntArray* defaultTabs) override;
    int GetUserTabItems(CArray<TabGroup*>* groups, CUIntArray* defaultTabs) override;

private:
    struct Group {
        TabGroup tabs;  // what callers see
        UINT defaultTab = 0;
        std::vector<std::unique_ptr<TabItem>> items;

        TabItem& Add();
        void AddTabs(TiXmlElement* node);
        void AddSystemBlocks();
        void AddSelfGroups();
    };
    using Groups = std::vector<std::unique_ptr<Group>>;

    static void ReadGroups(TiXmlElement* first, Groups& groups);
    static int HandOut(const Groups& groups, CArray<TabGroup*>* out, CUIntArray* defaultTabs);

    Groups m_groups;
    Groups m_userGroups;
};
