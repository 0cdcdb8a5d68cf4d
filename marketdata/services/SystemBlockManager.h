#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <shared_mutex>

#include "marketdata/ISystemBlockManager.h"

// Keeps the members of every block as the code tables hand them over, and what follows from them: the blocks of each
// stock and the program's own index family.
class SystemBlockManager : public ISystemBlockManager {
public:
    using Blocks = std::vector<common::CodeID>;
    using Members = std::map<common::CodeID, Blocks>;

    static SystemBlockManager* instance();  // the same object as ISystemBlockManager::instance()

    common::Result getStockBusinessBlockInfo(const common::CodeID& stock, common::CodeID& block) override;
    common::Result getStockBlockInfo(const common::CodeID& stock, Blocks& blocks) override;
    common::Result getBlockList(unsigned category, Blocks& blocks) override;
    common::Result getBlockStock(const common::CodeID& block, Blocks& stocks) override;
    common::Result getAllBlockList(Blocks& blocks) override;
    common::Result reserved() override { return {}; }

    // The members are seen at once, the blocks of stocks a little later. Call it without a lock.
    common::Result initMarketBlock(const Members& members);
    void updateIndex();  // the categories of blocks have changed
    bool isBuilding() const { return m_builds != 0; }

private:
    // In the order of the block codes.
    struct StockBlockLists {
        Blocks industries;
        Blocks concepts;
        Blocks regions;
    };
    using StockIndex = std::map<common::CodeID, StockBlockLists>;

    void buildStockBlocks();
    static void parseBlockData(const Members::value_type& entry, unsigned category, StockIndex& stocks, Blocks& family);

    std::atomic<int> m_builds{0};  // queued and running
    std::mutex m_buildMutex;       // one build after the other: the last one decides
    std::shared_timed_mutex m_mutex;
    StockIndex m_stocks;
    std::shared_ptr<const Members> m_members = std::make_shared<Members>();
    Blocks m_family;
};
