#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <mutex>
#include <numeric>

#include "BuildFolders.h"
#include "marketdata/IConnectServer.h"
#include "marketdata/IFundFlowMgr.h"
#include "marketdata/IIndicators.h"
#include "marketdata/IMarketAnalysis.h"
#include "marketdata/INews.h"
#include "marketdata/IPLMRQuote.h"
#include "marketdata/LocalMessageServer.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/TimeLimits.h"
#include "peers/Installation.h"
#include "peers/tests/Client.h"
#include "platform/testing/TemporaryInstallation.h"

using common::Result;

namespace {

constexpr uint64_t c_day = 1000000000, c_yesterday = 20240618 * c_day, c_today = 20240619 * c_day;
const common::CodeID c_bank{common::TYPE_STOCK, common::MARKET_SH, "600000"};

template <class Condition>
bool Becomes(Condition condition) {
    for (int i = 0; i < 6000; ++i) {
        if (condition())
            return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return false;
}

// Keeps the last of everything that comes, and counts by id.
struct Heard : common::MarketAnalysisCallBacker,
               common::PLMRQuoteCallBacker,
               common::IMessageCallbacker,
               common::StatusCallBacker {
    static constexpr int c_message = -1, c_allReady = -2;

    int Count(int id) {
        std::lock_guard lock(mutex);
        return counts[id];
    }
    bool Gets(int id, int count = 1) {
        return Becomes([&] { return Count(id) >= count; });
    }
    template <class Value>
    void Keep(int id, const Result& outcome, Value& kept, const Value& value) {
        std::lock_guard lock(mutex);
        result = outcome;
        kept = value;
        ++counts[id];
    }

    void onDistributionOfFluctuations(int id, const Result& r, const common::DistributionOfFluctuations& v) override {
        Keep(id, r, distribution, v);
    }
    void onHistoryTrendOfFluctuations(int id, const Result& r,
                                      const std::vector<common::TrendOfFluctuations>& v) override {
        Keep(id, r, trend, v);
    }
    void onHistoryStrengthAnalysis(int id, const Result& r, const std::vector<common::StrengthAnalysis>& v) override {
        Keep(id, r, strength, v);
    }
    void onRealTimeStrengthAnalysis(int id, const Result& r, const common::StrengthAnalysis& v) override {
        Keep(id, r, pushedStrength, v);
    }
    void onPLMRQuoteData(int id, const Result& r, const std::vector<int>& v) override { Keep(id, r, dates, v); }
    void OnMessage(const common::MessageItem& item) override { Keep(c_message, {}, message, item); }
    void onStatus(common::StatusType status, const Result&, int) override {
        std::lock_guard lock(mutex);
        counts[c_allReady] += status == common::StatusType_AllReady;
    }

    std::mutex mutex;
    std::map<int, int> counts;
    Result result;
    common::DistributionOfFluctuations distribution;
    std::vector<common::TrendOfFluctuations> trend;
    std::vector<common::StrengthAnalysis> strength;
    common::StrengthAnalysis pushedStrength;
    std::vector<int> dates;
    common::MessageItem message;
};

}  // namespace

// The real information services against the played servers. The message server is down at the start.
class Information : public testing::Test {
protected:
    static void SetUpTestSuite() {
        s_installation = new TemporaryInstallation;
        setenv("XDG_CONFIG_HOME", s_installation->Folder().c_str(), 1);
        std::filesystem::copy(VELMORA_SOURCE_DIR "/install/system", s_installation->Folder() + "/system",
                              std::filesystem::copy_options::recursive);
        s_peers = new RunningPeers;
        ASSERT_TRUE(peers::WriteAddresses(s_installation->Folder(), s_peers->Ports()));
        TimeLimits::Get().socketRetry = 10;
        TimeLimits::Get().httpSilence = 30000;
        ASSERT_TRUE(IModulePluginMgr::getInstance()->GetServiceObject("Settara.QuoteConfig", nullptr));
        constexpr int byPassword = 1;
        LoginAccountInfo account;
        ASSERT_TRUE(ILoginAccount::instance()->Login("13800000000", "velmora", &byPassword, &account).ok);
        const auto heard = std::make_shared<Heard>();
        EXPECT_EQ(IMarketAnalysis::instance()->subscribeStrengthAnalysis(1, heard).message, "无可用市场分析服务器");
        Command("message close");
        IConnectServer::instance()->registerStatusCallBacker(heard);
        CQuovault::init();
        EXPECT_TRUE(heard->Gets(Heard::c_allReady)) << "a dead message server holds the pages back";
        Command("message open");
        ASSERT_TRUE(Becomes([&] { return IMarketAnalysis::instance()->subscribeStrengthAnalysis(0, heard).ok; }));
        IMarketAnalysis::instance()->unsubscribeStrengthAnalysis(0);
    }
    static void TearDownTestSuite() {
        CQuovault::release();
        CQuovault::release();
        delete s_peers;
        delete s_installation;
    }
    void TearDown() override { Command("well"); }
    static std::string Command(const std::string& line) { return s_peers->Command(line); }

    static inline TemporaryInstallation* s_installation;
    static inline RunningPeers* s_peers;
    IMarketAnalysis& analysis = *IMarketAnalysis::instance();
    const std::shared_ptr<Heard> heard = std::make_shared<Heard>();
};

TEST_F(Information, APushedMessageReachesTheBusInGbk) {
    CLocalMessageServer::instance()->subscribe(500, heard);
    Command("message compress 1");
    ASSERT_TRUE(Becomes([&] { return Command("notice 29") == "ok"; }));
    ASSERT_TRUE(heard->Gets(Heard::c_message));
    CLocalMessageServer::instance()->unsubscribe(500);
    EXPECT_EQ(heard->message.columnName, "个股异动");
    EXPECT_EQ(heard->message.stockExchangeCode, "000001.SZ");
    EXPECT_EQ(heard->message.titleType, 100088);
}

TEST_F(Information, TheFiguresOfAnAnalysedDayAgree) {
    const int distribution = analysis.generateRequestID(), trend = analysis.generateRequestID();
    ASSERT_TRUE(analysis.requestDistributionOfFluctuation(distribution, c_yesterday, heard).ok);
    ASSERT_TRUE(analysis.requestTrendOfFluctuations(trend, c_yesterday, heard).ok);
    ASSERT_TRUE(heard->Gets(distribution) && heard->Gets(trend));
    const std::vector<int>& bands = heard->distribution.bands;
    ASSERT_EQ(bands.size(), 21u);
    ASSERT_EQ(heard->trend.size(), 241u);
    EXPECT_GT(bands[0], 0);
    EXPECT_EQ(heard->trend.back().limitUpCount, bands[0]);
    EXPECT_EQ(heard->distribution.riseTotal, std::accumulate(bands.begin(), bands.begin() + 10, 0));
}

TEST_F(Information, ARefusedAnalysisTellsTheServersText) {
    Command("analysis refuse-requests 500");
    const int id = analysis.generateRequestID();
    EXPECT_EQ(analysis.requestStrengthAnalysis(id, c_today, c_yesterday, heard).message, "参数错误");
    ASSERT_TRUE(analysis.requestTrendOfFluctuations(id, c_today, heard).ok);
    ASSERT_TRUE(heard->Gets(id));
    EXPECT_EQ(heard->result.message, "服务暂不可用");
}

// Without a question it looks like a quiet market, and its page shows old figures as today's.
TEST_F(Information, AnAnalysisServerThatStopsPushingIsLeft) {
    const int subscription = analysis.generateRequestID();
    ASSERT_TRUE(analysis.subscribeStrengthAnalysis(subscription, heard).ok);
    ASSERT_TRUE(heard->Gets(subscription));
    const int line = analysis.getLineNumber(), limit = TimeLimits::Get().serverAnswer.exchange(500);
    Command("analysis silent 1");
    EXPECT_TRUE(Becomes([&] { return analysis.getLineNumber() != line; }));
    TimeLimits::Get().serverAnswer = limit;
    const int before = heard->Count(subscription);
    Command("analysis well");
    Command("analysis drop");
    EXPECT_TRUE(heard->Gets(subscription, before + 1));
    analysis.unsubscribeStrengthAnalysis(subscription);
}

TEST_F(Information, WhatIsOpenWhenTheConnectionEndsIsAnsweredUnderItsOldId) {
    const int request = analysis.generateRequestID(), subscription = analysis.generateRequestID();
    ASSERT_TRUE(analysis.subscribeStrengthAnalysis(subscription, heard).ok);
    ASSERT_TRUE(heard->Gets(subscription));
    const int line = analysis.getLineNumber();
    Command("analysis copies 0");
    Command("analysis close");
    ASSERT_TRUE(analysis.requestStrengthAnalysis(request, 20240617 * c_day, c_today, heard).ok);
    Command("analysis drop");
    const int before = heard->Count(subscription);
    Command("analysis well");
    Command("analysis open");
    ASSERT_TRUE(heard->Gets(request) && heard->Gets(subscription, before + 1));
    EXPECT_GT(analysis.getLineNumber(), line);
    analysis.unsubscribeStrengthAnalysis(subscription);
    std::lock_guard lock(heard->mutex);
    ASSERT_EQ(heard->strength.size(), 3u);
    EXPECT_EQ(heard->strength.back().time, heard->pushedStrength.time) << "a second today";
}

TEST_F(Information, FundFlowComesInSortedPagesAndAFailureChangesNothing) {
    IFundFlowMgr& flow = *IFundFlowMgr::instance();
    const FundFlowQuery byMainFlow{.date_type = 2, .field = 4, .order = 2};
    IFundFlowMgr::List blocks, members;
    int total = 0;
    ASSERT_TRUE(flow.queryBlockFundFlow(3, byMainFlow, blocks, total).ok);
    ASSERT_GT(total, 1);
    EXPECT_EQ(blocks[0].code.type, common::TYPE_BLOCK);
    EXPECT_TRUE(std::ranges::is_sorted(blocks, std::greater(), &FundFlowItem::main_flow));
    ASSERT_TRUE(flow.queryBlockComponentFundFlow(blocks[0].code.toString(), "000010", byMainFlow, members, total).ok);
    ASSERT_FALSE(members.empty());
    EXPECT_TRUE(std::ranges::none_of(members, [](const auto& row) { return row.code.code.starts_with("300"); }));

    Command("web refuse-requests 500");
    total = -1;
    EXPECT_EQ(flow.queryStockFundFlow("000000", byMainFlow, members, total).message, "暂时无法获取，请稍后再试！");
    EXPECT_EQ(total, -1);
}

TEST_F(Information, IndicatorsHaveTheirValuesForEachDayOfTheRange) {
    IIndicators& indicators = *IIndicators::instance();
    const IIndicators::Range range{20240614 * c_day + 93000000, c_yesterday};
    std::vector<IndicatorRecord> records;
    ASSERT_TRUE(indicators.getMoneyFlowData(c_bank, range, records).ok);
    ASSERT_TRUE(indicators.getValuationData(c_bank, range, records).ok);
    ASSERT_TRUE(indicators.getProfitRatioData(c_bank, range, 1, records).ok);
    ASSERT_EQ(records.size(), 9u);
    EXPECT_EQ(records[0].time, 20240614 * c_day);
    for (const auto& [record, values] : {std::pair{0, 8u}, {3, 4u}, {6, 1u}}) {
        EXPECT_EQ(records[record].values.size(), values);
        EXPECT_LT(std::ranges::max(records[record].values), 1e12);
    }
    EXPECT_EQ(indicators.getValuationData({common::TYPE_INDEX, common::MARKET_SH, "000001"}, range, records).message,
              "个股估值接口仅支持沪深个股");
}

TEST_F(Information, SignalsAreToldToASubscriber) {
    IPLMRQuote* signals = IPLMRQuote::create();
    const int id = signals->generateRequestID();
    ASSERT_TRUE(signals->subscribe(id, {c_bank, heard}).ok);
    EXPECT_EQ(signals->subscribe(id, {c_bank, heard}).message, "subscribe id 已经存在");
    EXPECT_TRUE(heard->Gets(id));
    signals->release();
    EXPECT_FALSE(heard->dates.empty());
}

TEST_F(Information, NewsOfTheOwnStocksFollowTheGroups) {
    std::vector<common::NewsItem> items;
    ASSERT_TRUE(Becomes([&] { return INews::instance()->getSelfGroupNews(items).ok; }));
    EXPECT_TRUE(std::ranges::any_of(items, [](const auto& item) { return item.secCode == "600000.SH"; }));
    ASSERT_TRUE(Becomes([&] { return INews::instance()->getHotspotInformation(items).ok; }));
    EXPECT_EQ(items.size(), 50u);
    EXPECT_TRUE(std::ranges::is_sorted(items, std::greater(), &common::NewsItem::releaseTime));
}
