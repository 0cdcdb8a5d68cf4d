#pragma once

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <vector>

#include "common/QuoteDataCallBacker.h"
#include "common/Server.h"

// Which session serves which request of a caller. A session knows a request by another id than the caller does.
// Sessions and callbacks are called without the lock.
class QuoteRoutes {
public:
    using Callback = std::shared_ptr<common::QuoteDataCallBacker>;

    // What a caller wants, so that it can be asked for again on another session.
    struct Wish {
        common::CodeID code;  // decides which session can serve it
        common::QuoteDataType type = common::QuoteDataType_History;
        Callback callback;
        std::function<common::Result(IQuoteServer&, int id, const Callback& relay)> send;
        common::Result (IQuoteServer::*cancel)(int) = nullptr;
        bool triesOthers = false;  // a refusal is not the last word
    };
    struct Receiver {
        int id = -1;  // of the caller
        Callback callback;
    };

    // The ids for sessions are firstId + 2, firstId + 4 ...
    explicit QuoteRoutes(int firstId) : m_lastId(firstId) {}

    common::Result Open(int id, const Wish& wish, const Callback& relay) { return Place(id, wish, relay, false); }
    common::Result Close(int id);
    Receiver Find(int sessionRequestId);
    Receiver Take(int sessionRequestId);  // for what is answered once: the first answer ends the request
    // A session forgets everything when its connection is lost. True once it can be asked again.
    bool IsReadyAgain(common::StatusType status, const common::Result& result, int serverId);
    // Asks again for what that session has forgotten, and for what hangs on sessions that are gone.
    void Renew(int serverId, const Callback& relay);
    void Clear();

    static std::vector<std::shared_ptr<IQuoteServer>> Sessions();
    static std::shared_ptr<IQuoteServer> Session(int serverId);
    int NextId();

private:
    struct Route {
        Wish wish;
        int serverId = -1;
        int sessionRequestId = -1;
    };
    common::Result Place(int id, const Wish& wish, const Callback& relay, bool again);
    bool IsKnown(int sessionRequestId);
    static void Cancel(const Route& route);
    void Restore(int id, int failedRequestId, const Route* before);

    std::mutex m_renewal;  // of two at once each would leave the other's requests behind
    std::mutex m_lock;     // of all below
    int m_lastId;
    std::map<int, Route> m_routes;   // by the caller's id
    std::map<int, int> m_callerIds;  // by the session's
    std::set<int> m_forgetful;       // servers that logged in and did not report themselves ready since
};
