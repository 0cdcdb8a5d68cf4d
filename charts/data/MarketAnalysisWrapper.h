#pragma once

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "marketdata/IMarketAnalysis.h"

// How the market-analysis views ask for their data: history and live records of one request come under one id of the
// view's, in order. One object serves all views, so ids are unique among them. Times are YYYYMMDDHHMMSSmmm.
class IMarketAnalysisWrapper {
public:
    using CallBacker = IMarketAnalysis::CallBacker;
    // With any, the records of a request are not complete. A history that stays out for long counts as refused.
    enum class Trouble { none, unanswered, refused, lineBroken };

    static std::shared_ptr<IMarketAnalysisWrapper> instance();
    virtual ~IMarketAnalysisWrapper() = default;
    virtual void cancelAll() = 0;
    virtual int newRequestID() = 0;
    virtual Trouble getTrouble(int id) = 0;
    virtual common::Result requestDistributionOfFluctuations(int id, uint64_t time, CallBacker callback) = 0;
    virtual common::Result cancelDistributionOfFluctuations(int id) = 0;
    virtual common::Result requestTrendOfFluctuations(int id, uint64_t time, CallBacker callback) = 0;
    virtual common::Result cancelTrendOfFluctuations(int id) = 0;
    virtual common::Result requestStrengthAnalysis(int id, uint64_t first, uint64_t second, CallBacker callback) = 0;
    virtual common::Result cancelStrengthAnalysis(int id) = 0;
};

// The service is called, and callbacks are, without the lock.
class MarketAnalysisWrapper : public IMarketAnalysisWrapper,
                              public common::MarketAnalysisCallBacker,
                              public std::enable_shared_from_this<MarketAnalysisWrapper> {
public:
    explicit MarketAnalysisWrapper(IMarketAnalysis* (*service)() = &IMarketAnalysis::instance) : m_service(service) {}

    void cancelAll() override;
    int newRequestID() override;
    Trouble getTrouble(int id) override;
    common::Result requestDistributionOfFluctuations(int id, uint64_t time, CallBacker callback) override;
    common::Result cancelDistributionOfFluctuations(int id) override { return Cancel(id); }
    common::Result requestTrendOfFluctuations(int id, uint64_t time, CallBacker callback) override;
    common::Result cancelTrendOfFluctuations(int id) override { return Cancel(id); }
    common::Result requestStrengthAnalysis(int id, uint64_t first, uint64_t second, CallBacker callback) override;
    common::Result cancelStrengthAnalysis(int id) override { return Cancel(id); }

    void onDistributionOfFluctuations(int id, const common::Result& result,
                                      const common::DistributionOfFluctuations& data) override;
    void onHistoryTrendOfFluctuations(int id, const common::Result& result,
                                      const std::vector<common::TrendOfFluctuations>& data) override;
    void onHistoryStrengthAnalysis(int id, const common::Result& result,
                                   const std::vector<common::StrengthAnalysis>& data) override;
    void onRealTimeTrendOfFluctuations(int id, const common::Result& result,
                                       const common::TrendOfFluctuations& data) override;
    void onRealTimeStrengthAnalysis(int id, const common::Result& result,
                                    const common::StrengthAnalysis& data) override;

private:
    using Stop = common::Result (IMarketAnalysis::*)(int);
    using Start = std::function<common::Result(IMarketAnalysis&, int, CallBacker)>;
    struct Request {
        CallBacker callback;
        int live = -1;  // ids at the service
        int history = -1;
        Stop unsubscribe = nullptr;
        Stop cancel = nullptr;
        int line = 0;  // its number when the request was made
        uint64_t askedAt = 0;
        bool refused = false;
        bool waiting = false;  // for history: live records are kept until then
        std::vector<common::TrendOfFluctuations> trends;
        std::vector<common::StrengthAnalysis> strengths;
    };

    static bool NeedHistory(uint64_t time);
    common::Result Ask(int id, uint64_t first, uint64_t last, Request request, const Start& subscribe,
                       const Start& askHistory);
    common::Result Cancel(int id);
    void StopAll(const Request& request);
    Request* Find(int serviceId, const common::Result& result, int& id);  // notes a refusal
    template <class Record>
    void Deliver(int serviceId, const common::Result& result, std::vector<Record> history,
                 std::vector<Record> Request::*kept,
                 void (common::MarketAnalysisCallBacker::*forward)(int, const common::Result&,
                                                                   const std::vector<Record>&));
    template <class Record>
    void Push(int serviceId, const common::Result& result, const Record& record, std::vector<Record> Request::*kept,
              void (common::MarketAnalysisCallBacker::*forward)(int, const common::Result&, const Record&));

    IMarketAnalysis* (*const m_service)();
    std::mutex m_lock;
    int m_lastId = 0;
    std::map<int, Request> m_requests;  // by the view's id
    std::map<int, int> m_owners;        // the view's id by the service's
};
