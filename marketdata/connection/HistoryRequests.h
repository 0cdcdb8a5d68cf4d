#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "common/QuoteDataCallBacker.h"

enum class HistoryKind { Kline, TimeShare, DealTick, Callauction, ShortTerm, CostDistribution };

struct HistoryRequest {
    int id = 0;  // the caller's
    std::shared_ptr<common::QuoteDataCallBacker> callback;
};

// The history requests of one session that wait for their answer. Each is answered once.
class HistoryRequests {
public:
    void add(HistoryKind kind, int serverRequestId, HistoryRequest request);
    std::optional<HistoryRequest> take(HistoryKind kind, int serverRequestId);
    bool cancel(HistoryKind kind, int id);                  // false when there was none
    std::vector<int> find(HistoryKind kind, int id) const;  // the server request ids
    bool isOpen(int serverRequestId) const;                 // of whatever kind
    void clear();

    // Answers with a failure and no data; false when nobody waits.
    bool fail(HistoryKind kind, int serverRequestId, const common::Result& result);
    bool fail(int serverRequestId, const common::Result& result);  // of whatever kind

private:
    mutable std::mutex m_mutex;
    std::map<std::pair<HistoryKind, int>, HistoryRequest> m_requests;  // by kind and server request id
};
