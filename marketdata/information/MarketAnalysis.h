#pragma once

#include <json/value.h>

#include <atomic>
#include <map>
#include <mutex>
#include <string>

#include "marketdata/IMarketAnalysis.h"

class InfoSession;

// The table of all open requests and subscriptions. Nobody else renews them, so they stay when a connection ends and
// go to the next session that is ready, under their old ids.
class MarketAnalysis final : public IMarketAnalysis {
public:
    using Result = common::Result;

    static MarketAnalysis* instance();
    void release();

    int generateRequestID() override { return ++m_lastId; }
    int getLineNumber() override;
    Result subscribeDistributionOfFluctuations(int id, CallBacker callback) override;
    Result unsubscribeDistributionOfFluctuations(int id) override { return cancel(id); }
    Result requestDistributionOfFluctuation(int id, uint64_t time, CallBacker callback) override;
    Result cancelDistributionOfFluctuationsRequest(int id) override { return cancel(id); }
    Result subscribeTrendOfFluctuations(int id, CallBacker callback) override;
    Result unsubscribeTrendOfFluctuations(int id) override { return cancel(id); }
    Result requestTrendOfFluctuations(int id, uint64_t time, CallBacker callback) override;
    Result cancelTrendOfFluctuationsRequest(int id) override { return cancel(id); }
    Result subscribeStrengthAnalysis(int id, CallBacker callback) override;
    Result unsubscribeStrengthAnalysis(int id) override { return cancel(id); }
    Result requestStrengthAnalysis(int id, uint64_t first, uint64_t second, CallBacker callback) override;
    Result cancelStrengthAnalysisRequest(int id) override { return cancel(id); }

    // What the sessions tell.
    void onAnswer(int message, int id, const Json::Value& body);
    void takeBackFrom(int serverId);
    void sendWaiting();
    void probe(InfoSession& session);  // asks one that has subscriptions something that nobody waits for

private:
    // The number of the request; the other messages of a kind follow it.
    enum Kind : uint16_t { Distribution = 1000, Trend = 1010, Strength = 1020 };
    static constexpr int c_notSent = -1;

    struct Entry {
        Kind kind = Distribution;
        bool isSubscription = false;
        std::string body;
        CallBacker callback;
        int serverId = c_notSent;

        uint16_t message() const { return static_cast<uint16_t>(kind + (isSubscription ? 2 : 0)); }
    };

    Result enter(int id, Entry entry);
    Result cancel(int id);
    Result send(int id, InfoSession& session);
    static void deliver(int id, const Entry& entry, const Result& result, const Json::Value& data);

    std::atomic<int> m_lastId{0};
    std::atomic<int> m_lineNumber{1};
    std::mutex m_mutex;
    std::map<int, Entry> m_entries;
};
