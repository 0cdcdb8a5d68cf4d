#include "marketdata/services/SystemBlockManager.h"

#include "marketdata/connection/CodeTable.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "outside/sharedon/ThreadPool.h"
#include "platform/text/Format.h"

using common::CodeID;
using common::Result;

enum BlockCategory : unsigned { REGIONS = 101001, CONCEPTS = 101002, INDUSTRIES = 101003, INDEX_FAMILY = 101999 };

ISystemBlockManager* ISystemBlockManager::instance() {
    return SystemBlockManager::instance();
}

SystemBlockManager* SystemBlockManager::instance() {
    static auto* const manager = new SystemBlockManager;  // never destroyed: a build may still run at the end
    return manager;
}

Result SystemBlockManager::getStockBusinessBlockInfo(const CodeID& stock, CodeID& block) {
    CPerformanceTesting timing("SystemBlockManager::getStockBusinessBlockInfo");
    std::shared_lock lock(m_mutex);
    const auto found = m_stocks.find(stock);
    if (found == m_stocks.end() || found->second.industries.empty())
        return {false, text::FormatText("找不到股票[%s]行业板块信息！", {stock.toString()})};
    block = found->second.industries.front();
    return {};
}

Result SystemBlockManager::getStockBlockInfo(const CodeID& stock, Blocks& blocks) {
    CPerformanceTesting timing("SystemBlockManager::getStockBlockInfo");
    std::shared_lock lock(m_mutex);
    const auto found = m_stocks.find(stock);
    if (found == m_stocks.end())
        return {false, text::FormatText("找不到股票[%s]板块列表！", {stock.toString()})};
    for (const Blocks* list : {&found->second.industries, &found->second.concepts, &found->second.regions})
        blocks.insert(blocks.end(), list->begin(), list->end());
    return {};
}

Result SystemBlockManager::getBlockList(unsigned category, Blocks& blocks) {
    CPerformanceTesting timing("SystemBlockManager::getBlockList");
    CodeID key{common::TYPE_BLOCK, common::MARKET_BK, ""};
    switch (category) {
        case REGIONS:
            key.code = "101001";
            break;
        case CONCEPTS:
            key.code = "101002";
            break;
        case INDUSTRIES:
            key.code = "101003";
            break;
        case INDEX_FAMILY:
            key.code = "101004";
            break;
        default:
            return {false, "错误的板块类型！"};
    }
    std::shared_lock lock(m_mutex);
    const auto found = m_members->find(key);
    if (found == m_members->end())
        return {false, "找不到板块！"};
    blocks = found->second;
    return {};
}

Result SystemBlockManager::getBlockStock(const CodeID& block, Blocks& stocks) {
    CPerformanceTesting timing("SystemBlockManager::getBlockStock");
    Result result;
    {
        std::shared_lock lock(m_mutex);
        const auto found = m_members->find(block);
        if (found != m_members->end())
            stocks = found->second;
        else
            result = {false, text::FormatText("找不到板块[%s]的个股列表！", {block.code})};
    }
    if (stocks.empty())
        return {false, "个股列表为空"};
    return result;
}

Result SystemBlockManager::getAllBlockList(Blocks& blocks) {
    std::shared_lock lock(m_mutex);
    blocks = m_family;
    return {};
}

Result SystemBlockManager::initMarketBlock(const Members& members) {
    CPerformanceTesting timing("SystemBlockManager::initMarketBlock");
    auto copy = std::make_shared<const Members>(members);
    {
        std::unique_lock lock(m_mutex);
        m_members.swap(copy);
    }
    updateIndex();
    return {};
}

void SystemBlockManager::updateIndex() {
    ++m_builds;
    CThreadPool::instance()->addTask([this] {
        buildStockBlocks();
        --m_builds;
    });
}

void SystemBlockManager::buildStockBlocks() {
    std::lock_guard buildLock(m_buildMutex);
    std::shared_ptr<const Members> members;
    {
        std::shared_lock lock(m_mutex);
        members = m_members;
    }
    StockIndex stocks;
    Blocks family;
    for (const auto& entry : *members) {
        std::shared_ptr<common::CodeProperty> property;
        if (entry.first.type == common::TYPE_BLOCK && codeTable().getCodeProperty(entry.first, property).ok)
            parseBlockData(entry, property->blockCategory, stocks, family);
    }
    std::unique_lock lock(m_mutex);
    m_stocks.swap(stocks);
    m_family.swap(family);
}

void SystemBlockManager::parseBlockData(const Members::value_type& entry, unsigned category, StockIndex& stocks,
                                        Blocks& family) {
    CPerformanceTesting timing("parseBlockData");
    const auto& [block, members] = entry;
    const auto index = [&](Blocks StockBlockLists::*list) {
        for (const CodeID& member : members)
            (stocks[member].*list).push_back(block);
    };
    switch (category) {
        case REGIONS:
            return index(&StockBlockLists::regions);
        case CONCEPTS:
            return index(&StockBlockLists::concepts);
        case INDUSTRIES:
            return index(&StockBlockLists::industries);
        case INDEX_FAMILY:
            return family.push_back(block);
        default:
            break;
    }
}
