/*
 * Declares the fakes and helpers that let tests run sessions without the real services.
 * TestAccount holds program-wide switches that the fake account reads, and FakeCodeTable answers
 * lookups from a fixed set of securities. A Receiver turns callbacks, on whatever thread they
 * come, into a queue: they append a Delivery, and the test takes them one by one with wait or
 * checks with quiet that none is left. becomes serves for states that no callback reports.
 */
#pragma once

#include <atomic>
#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>
#include <vector>

#include "common/QuoteDataCallBacker.h"
#include "marketdata/ICodePropertyMng.h"

// The account that the tests are logged in with.
struct TestAccount {
    // Runs on over the whole program, so compare it with its value before the step under test.
    static std::atomic<int> refreshes;  // fresh quote tokens that were asked for
    static std::atomic<int> tokenLength;
    static std::atomic<bool> isSlow;  // no token comes until it is false again
};

// Code tables with the securities of tests/frames. While one lives, the sessions use it.
class FakeCodeTable : public ICodePropertyMng {
public:
    FakeCodeTable();
    ~FakeCodeTable() override;
    common::CodeProperty& property(const std::string& fullText);

    common::Result init() override { return {}; }
    common::Result getCodeProperty(const common::CodeID& code, std::shared_ptr<common::CodeProperty>& out) override;
    common::Result getCodeIDByCode(const std::string& text, common::CodeID& out) override;
    // These report success and leave their outputs as they were, so a caller finds its list
    // unchanged.
    common::Result getStockCodeProperty(List&) override { return {}; }
    common::Result getIndexCodeProperty(List&) override { return {}; }
    common::Result getFundCodeProperty(List&) override { return {}; }
    common::Result getBondCodeProperty(List&) override { return {}; }
    common::Result getSysBlockCodeProperty(List&) override { return {}; }
    common::Result getStockFinanceData(const common::CodeID&, std::shared_ptr<common::FinanceData>&) override {
        return {};
    }
    common::Result getExitRightInfo(const common::CodeID&, std::vector<common::ExcludeRightInfo>&) override {
        return {};
    }
    common::Result getDepthData(const common::CodeID&, common::DepthData&) override { return {}; }

private:
    // Shared pointers let a property outlive the table with those who still hold it.
    std::map<common::CodeID, std::shared_ptr<common::CodeProperty>> m_properties;
};

common::CodeID codeOf(const std::string& fullText);

// Keeps all that a subscriber gets.
struct Receiver : common::QuoteDataCallBacker {
    // A callback fills just the members it has data for, and the rest stay empty. Ids given by
    // subscribers should not be -1, which marks a wait that ran out.
    struct Delivery {
        int id = -1;
        common::Result result;
        std::vector<common::KlineBar> bars;
        std::vector<common::TimeSharePoint> points;
        std::vector<common::DealTick> ticks;
        std::vector<common::CallAuctionItem> steps;
        std::vector<common::ShortTermItem> events;
        std::vector<common::TableQuote> rows;
        std::vector<common::AfterHoursQuote> afterHours;
        common::CostDistribution cost;
        IndicatorMap indicators;
    };

    Delivery wait();                     // the next one; id -1 after twenty seconds without
    bool quiet(int milliseconds = 100);  // nothing more comes
    // Counts what has arrived, taken or not.
    size_t count();

    void onHistoryKline(int id, const common::Result& result, std::vector<common::KlineBar>& bars,
                        IndicatorMap& indicators) override {
        // The vectors come as references the caller keeps, so they are copied and left unchanged.
        add({.id = id, .result = result, .bars = bars, .indicators = indicators});
    }
    void onHistoryTimeShare(int id, const common::Result& result, std::vector<common::TimeSharePoint>& points,
                            IndicatorMap& indicators) override {
        add({.id = id, .result = result, .points = points, .indicators = indicators});
    }
    void onHistoryDealTick(int id, const common::Result& result, std::vector<common::DealTick>& ticks) override {
        add({.id = id, .result = result, .ticks = ticks});
    }
    void onHistoryCallaction(int id, const common::Result& result,
                             std::vector<common::CallAuctionItem>& steps) override {
        add({.id = id, .result = result, .steps = steps});
    }
    void onHistoryShortTerm(int id, const common::Result& result, std::vector<common::ShortTermItem>& events) override {
        add({.id = id, .result = result, .events = events});
    }
    void onHistoryCostDistribution(int id, const common::Result& result,
                                   const common::CostDistribution& cost) override {
        add({.id = id, .result = result, .cost = cost});
    }
    void onRealTimeKline(int id, const common::Result& result, const common::KlineBar& bar,
                         const RealTimeIndicatorMap&) override {
        // A pushed bar becomes a list of one, so history and pushes are read alike through bars.
        // The indicators of a push are not kept.
        add({.id = id, .result = result, .bars = {bar}});
    }
    void onRealTimeTimeShare(int id, const common::Result& result, const common::TimeSharePoint& point,
                             const RealTimeIndicatorMap&) override {
        add({.id = id, .result = result, .points = {point}});
    }
    void onRealTimeQuoteTable(int id, const common::Result& result,
                              const std::vector<common::TableQuote>& rows) override {
        add({.id = id, .result = result, .rows = rows});
    }
    void onRealTimeDealTick(int id, const common::Result& result, const common::DealTick& tick) override {
        add({.id = id, .result = result, .ticks = {tick}});
    }
    void onRealTimeAfterHours(int id, const common::Result& result,
                              const std::vector<common::AfterHoursQuote>& rows) override {
        add({.id = id, .result = result, .afterHours = rows});
    }
    void onRealTimeShortTerm(int id, const common::Result& result, const common::ShortTermItem& event) override {
        add({.id = id, .result = result, .events = {event}});
    }

private:
    void add(Delivery delivery);

    // Guards the deliveries and the mark, since callbacks and test may run on different threads.
    std::mutex m_mutex;
    std::condition_variable m_arrived;
    std::vector<Delivery> m_deliveries;
    // Index of the next delivery to hand out; it stays at or below the size of m_deliveries.
    size_t m_taken = 0;
};

// Asks every few milliseconds, for twenty seconds.
template <class Condition>
bool becomes(Condition condition) {
    // 4000 pauses of 5 ms make the twenty seconds, and the condition's own time comes on top: one
    // that blocks for 10 ms stretches this to a minute. It may run many times, so repeating it
    // must do no harm.
    for (int i = 0; i < 4000; ++i) {
        if (condition())
            return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return false;
}
