#pragma once

#include <array>
#include <cstdint>
#include <mutex>
#include <optional>

#include "common/Server.h"
#include "marketdata/INews.h"

// Keeps the four lists of news, each as long as somebody looks at it. It is never destroyed, so that a slow exchange
// may end after the release.
class News final : public INews, public IMaintainTask {
public:
    using List = std::vector<common::NewsItem>;

    static News* instance();
    static void release();  // never waits for a server

    common::Result getHotspotInformation(List& out) override { return copy(Hotspot, out); }
    common::Result getBriefNews(List& out) override { return copy(Brief, out); }
    common::Result getSelfStockNews(List& out) override { return copy(AllGroups, out); }
    common::Result getSelfGroupNews(List& out) override { return copy(DefaultGroup, out); }

    void doMaintainTask() override;

private:
    enum Kind { Hotspot, Brief, AllGroups, DefaultGroup, KindCount };

    struct Kept {
        std::optional<List> items;
        uint64_t askedAt = 0, dueAt = 0;
        uint64_t wantedUntil = 0;
    };

    static News& unstarted();
    void start();
    common::Result copy(Kind kind, List& out);
    void refresh();
    static bool isDue(const Kept& list);                           // with the lock held
    static uint64_t fetch(Kind kind, std::optional<List>& items);  // the pause until the next time

    std::mutex m_mutex;
    std::array<Kept, KindCount> m_lists;
    bool m_refreshing = false;
    bool m_released = false;
};
