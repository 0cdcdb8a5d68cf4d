#pragma once

#include <cstdint>
#include <vector>

#include "common/Records.h"
#include "platform/mfc/Containers.h"

// One tab below a ranking report and the page that it opens.
struct TabItem {
    char name[512] = {};
    int32_t id = 0;
    int32_t pageType = 0;
    int32_t pageTagType = 0;   // 0x8100 a market page, 0x8200 a block or self-selected group, 0x8300, 0x8400 indexes
    int32_t subItemCount = 0;  // heads a block category: the number of its blocks
    char blockName[512] = {};
    char colGroup[512] = {};
    int32_t fixedRowCount = 0;
    char url[128] = {};
    std::vector<common::CodeID> markets;
    common::CodeID code;
};

using TabGroup = CArray<TabItem*>;

// Groups and tabs belong to the settings; the next GetTabItems frees all that were handed out before.
class IQxReportTab {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual int GetTabItems(CArray<TabGroup*>* groups, CUIntArray* defaultTabs) = 0;
    virtual int GetUserTabItems(CArray<TabGroup*>* groups, CUIntArray* defaultTabs) = 0;

protected:
    ~IQxReportTab() = default;
};
