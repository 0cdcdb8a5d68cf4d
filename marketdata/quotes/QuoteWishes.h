#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "common/QuoteRecord.h"
#include "marketdata/quotes/QuoteSites.h"

// What the callers of one service want. A wish is kept until it is taken back or answered, and goes out whenever a
// session is ready for it. A session knows it by another id than the caller does, a new one for each sending. Sessions
// and callbacks are called without the lock.
class QuoteWishes {
public:
    using Callback = std::shared_ptr<common::QuoteDataCallBacker>;

    struct Wish {
        common::CodeID code;  // decides which session can serve it
        common::QuoteDataType type = common::QuoteDataType_History;
        Callback callback;
        std::function<common::Result(IQuoteServer&, int id, const Callback& relay)> send;
        common::Result (IQuoteServer::*cancel)(int) = nullptr;
        // The answer to a refusal for good. Live wishes have none: they stay, for a newer code table.
        std::function<common::QuoteRecord()> noData;
    };
    struct Receiver {
        int id = -1;  // of the caller
        Callback callback;

        void Give(const common::Result& result, common::QuoteRecord& record) const {
            if (callback)
                common::HandOn(*callback, id, result, record);
        }
    };

    // The ids for sessions are firstId + 2, firstId + 4 ...
    explicit QuoteWishes(int firstId) : m_lastId(firstId) {}

    // Both return at once. The relay, which gets what the sessions send, owns this object.
    common::Result Open(int id, Wish wish, const Callback& relay);  // refused: no site of the list has such data
    common::Result Close(int id);
    Receiver Find(int sessionRequestId);
    Receiver Take(int sessionRequestId);  // ends the wish
    std::vector<Receiver> All();
    // As posted work: sends what waits and what its session has forgotten. Returns whom pushes may have missed.
    std::vector<Receiver> Renew(const Callback& relay);
    // As posted work: asks again for what has had no good answer for some seconds, whatever else comes. Not of live
    // wishes.
    void AskAgain(const Callback& relay);
    void Clear();
    int NextId() { return m_lastId += 2; }

private:
    struct Route {
        int id = 0;
        Wish wish;
        // Written by posted work only.
        sites::Login login;
        int sessionRequestId = -1;  // -1: waits
        uint64_t askAgainAt = 0;
    };
    using RoutePtr = std::shared_ptr<Route>;

    std::map<int, RoutePtr> Routes();
    bool Send(const RoutePtr& route, const Callback& relay);  // true: it has gone out now
    bool Enter(const RoutePtr& route, IQuoteServer& session);
    void Withdraw(Route& route);
    void Refuse(const RoutePtr& route, const common::Result& refusal);
    bool IsOpen(const RoutePtr& route) const;  // with the lock held
    static void End(const RoutePtr& route);

    std::atomic<int> m_lastId;
    std::mutex m_lock;                 // of both below
    std::map<int, RoutePtr> m_routes;  // by the caller's id
    std::map<int, RoutePtr> m_sent;    // by the session's
};
