#pragma once

#include <vector>

#include "common/CodeID.h"
#include "platform/text/CString.h"
#include "platform/text/Gbk.h"

enum PageType : int {
    PAGE_LIST = 512,  // a market, a block or one of the user's groups
    PAGE_BLOCKS_OF_STOCK = 1280,
    PAGE_BLOCK_MEMBERS = 1536,
    PAGE_BLOCK_CATEGORY = 1792,
    PAGE_OWN_DATA = 6666,
};

// What a report lists, and with which kind of columns.
struct PageInfo {
    static constexpr int c_marketTag = 0x8100;

    int pageType = 0;
    int pageTagType = 0;
    int subPageCount = 0;  // heads so many pages in a menu
    common::CodeID blockCode;
    std::vector<common::CodeID> marketCodes;
    CString colGroup;
    CString blockName;
    CString url;
    int fixedRowCount = 0;
    CString name;
    std::vector<common::CodeID> childMarkets;

    bool IsSame(const PageInfo& other) const {  // whatever their names
        PageInfo renamed = other;
        renamed.name = name;
        return *this == renamed;
    }
    bool operator==(const PageInfo&) const = default;
    CString GetColGroupName() const { return colGroup.IsEmpty() ? CString("default") : colGroup; }
    void SetBlockName(const CString& text) { blockName = std::string(text::Cut(text.Str(), 511)); }
};
