#pragma once

#include <atomic>

#include "marketdata/IRealTimeQuote.h"
#include "marketdata/quotes/QuoteWishes.h"
#include "marketdata/quotes/TableShares.h"

// Subscribes each security on a session that can serve it and hands the pushes to who asked. A list of securities is
// spread over the sessions and its tables are put together here.
class RealTimeQuote : public IRealTimeQuote,
                      public common::QuoteReceiver,
                      public IMaintainTask,
                      public common::StatusCallBacker,
                      public std::enable_shared_from_this<RealTimeQuote> {
public:
    static std::shared_ptr<RealTimeQuote> instance();
    common::Result init();
    common::Result release();
    void beginDay();  // every subscriber hears that his history is due

    int generateRequestID() override;
    common::Result subscribeKline(int id, const common::KlineSubscribe& subscription) override;
    common::Result unsubscribeKline(int id) override { return m_wishes.Close(id); }
    common::Result subscribeTimeShare(int id, const common::TimeShareSubscribe& subscription) override;
    common::Result unsubscribeTimeShare(int id) override { return m_wishes.Close(id); }
    common::Result subscribeRTableQuoteBatch(int id, const common::RTableQuoteSubscribe& subscription) override;
    common::Result unsubscribeRTableQuoteBatch(int id) override;
    common::Result subscribeDealTick(int id, const common::TimeShareSubscribe& subscription) override;
    common::Result unsubscribeDealTick(int id) override { return m_wishes.Close(id); }
    common::Result subscribeCallAuction(int id, const common::TimeShareSubscribe& subscription) override;
    common::Result unsubscribeCallAuction(int id) override { return m_wishes.Close(id); }
    common::Result subscribeAfterHoursQuote(int id, const common::AfterHoursQuoteSubscribe& subscription) override;
    common::Result unsubscribeAfterHoursQuote(int id) override { return unsubscribeRTableQuoteBatch(id); }
    common::Result subscribeShortTerm(int id, const common::TimeShareSubscribe& subscription) override;
    common::Result unsubscribeShortTerm(int id) override { return m_wishes.Close(id); }

    void onQuote(int id, const common::Result& result, common::QuoteRecord& record) override;
    void doMaintainTask() override;
    void onStatus(common::StatusType status, const common::Result& result, int serverId) override;

private:
    // A list of securities: of its live table or of their trading after the close.
    struct Batch {
        explicit Batch(common::RTableQuoteSubscribe subscription, bool afterHours)
            : shares(std::move(subscription)), afterHours(afterHours) {}
        TableShares shares;
        bool afterHours;
        // Of posted work only.
        std::vector<sites::Login> logins;  // of the shares
        bool complete = false;             // every security that can have a session has one
    };
    using BatchPtr = std::shared_ptr<Batch>;

    template <class Subscription>
    common::Result Subscribe(int id, const Subscription& subscription,
                             common::Result (IQuoteServer::*subscribe)(int, const Subscription&),
                             common::Result (IQuoteServer::*unsubscribe)(int),
                             common::QuoteDataType type = common::QuoteDataType_RealTime);
    common::Result OpenBatch(int id, const BatchPtr& batch);
    QuoteWishes::Receiver JoinShare(int sessionId, common::Result& result, common::QuoteRecord& record);

    // Posted work.
    void Renew();
    void RenewBatch(int id, const BatchPtr& batch);
    void SubscribeBatch(int id, const BatchPtr& batch);
    common::Result OpenShare(int id, const BatchPtr& batch, IQuoteServer& session,
                             const std::vector<common::CodeID>& codes);
    common::Result SendShare(IQuoteServer& session, int sessionId, const Batch& batch,
                             const std::vector<common::CodeID>& codes);
    bool IsOpen(int id, const BatchPtr& batch);  // with the lock held; one that was closed does not change any more
    BatchPtr Exchange(int id, const BatchPtr& batch);  // with the lock held; null for none, before and after
    static void CancelBatch(const Batch& batch);

    std::atomic<int> m_nextId{1};
    QuoteWishes m_wishes{1};
    std::atomic<long> m_date{0};  // of the last day that has begun
    std::atomic<int> m_tradingDate{0}, m_lastTradingDay{0};
    std::atomic<uint64_t> m_lastRound{0}, m_awakeAt{0};  // of the maintenance; after a sleep
    std::mutex m_batchLock;                              // of all below
    std::map<int, BatchPtr> m_batches;                   // by the caller's id
    std::map<int, int> m_batchCallers;                   // the caller's id by the session's
    // Of the tables that were closed last. A list that loses a member is closed and asked for anew, and its securities
    // answer from several servers, one of which may take its time.
    std::map<common::CodeID, common::TableQuote> m_closedRows;
    uint64_t m_closedAt = 0;
};
