#pragma once

#include <string>
#include <vector>

#include "common/Result.h"
#include "marketdata/Quovault.h"

namespace common {

struct NewsItem {
    std::string secCode;  // "600000.SH"; empty: about no single security
    std::string informationTitle;
    std::string sourceAddress;
    std::string releaseTime;  // "2024-05-13 18:30:00"
};

}  // namespace common

// Lists of news, newest first, which are kept fresh in the background while they are asked for each second. Each
// operation replaces `out` with a copy and never waits; before a list has come it fails.
class QUOVAULT_API INews {
public:
    static INews* instance();  // not from inside a task of the maintenance thread
    virtual common::Result getHotspotInformation(std::vector<common::NewsItem>& out) = 0;
    virtual common::Result getBriefNews(std::vector<common::NewsItem>& out) = 0;
    virtual common::Result getSelfStockNews(std::vector<common::NewsItem>& out) = 0;  // of all groups
    virtual common::Result getSelfGroupNews(std::vector<common::NewsItem>& out) = 0;  // of the default group

protected:
    ~INews() = default;
};
