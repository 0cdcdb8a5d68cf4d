#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <tuple>
#include <variant>
#include <vector>

#include "common/QuoteDataCallBacker.h"

// What a subscription delivers. 0 to 3 are the kinds of snapshots (TableQuoteDecoder.h), 6 to 15 the bars of the
// common::TermType of the same number.
enum SubscribeType : uint16_t {
    SUBSCRIBE_TIME_SHARE = 4,
    SUBSCRIBE_DEAL_TICK = 5,
    SUBSCRIBE_FIRST_KLINE = 6,
    SUBSCRIBE_LAST_KLINE = 15,
    SUBSCRIBE_AFTER_HOURS = 16,
    SUBSCRIBE_SHORT_TERM = 17,
    SUBSCRIBE_CALL_AUCTION = 18,
    SUBSCRIBE_KLINE_120 = 19,
    SUBSCRIBE_UNKNOWN = 20,
};

// Short-term events belong to no security: the code field of their subscription is blank.
constexpr char c_wholeMarket[] = "         ";

// One subscription on the server, shared by all its subscribers.
struct SubscribeMessage {
    std::string code;          // as it goes on the wire
    uint16_t nType = 0;        // a SubscribeType; the block server has its own
    int adjust = 0;            // bars only: 1 forward, 2 backward; the block server's period
    int serverRequestId = -1;  // given with the first subscriber, no part of the key

    bool operator<(const SubscribeMessage& other) const {
        return std::tie(code, nType, adjust) < std::tie(other.code, other.nType, other.adjust);
    }
};

struct Subscriber {
    int id = 0;  // the caller's
    std::shared_ptr<common::QuoteDataCallBacker> callback;
};

// The last data pushed for one subscription, for those who join later.
using LastPushRecord =
    std::variant<std::monostate, common::TableQuote, common::TimeSharePoint, common::DealTick, common::KlineBar,
                 common::AfterHoursQuote, common::ShortTermItem, common::CallAuctionItem>;

class SubscriptionTable {
public:
    using Subscribers = std::shared_ptr<const std::vector<Subscriber>>;  // null when there are none

    // Adds a subscriber and writes the server request id into the key. True when it is the first one, who takes
    // `newRequestId`, or the server has refused the others: it has to be told.
    bool insertSubscribe(const Subscriber& subscriber, SubscribeMessage& key, int newRequestId);

    // Takes the subscriber out everywhere; returns the subscriptions that the server has and nobody wants any more.
    std::vector<SubscribeMessage> eraseSubscribe(int id);

    // A subscription that the server refused rests, longer after each refusal. Returns who has it.
    Subscribers refuse(int serverRequestId);
    // Those that have rested enough. They count as standing again: the server has to be told.
    std::vector<std::pair<SubscribeMessage, Subscribers>> takeRested();

    // Who gets a push. The record, when given, becomes the last one.
    Subscribers push(const SubscribeMessage& key, LastPushRecord record = {}, int* serverRequestId = nullptr);
    Subscribers push(int serverRequestId, LastPushRecord record = {});

    LastPushRecord lastPush(int serverRequestId) const;
    size_t size() const;
    std::vector<SubscribeMessage> clear();  // returns what was subscribed

private:
    struct Entry {
        int serverRequestId = -1;
        Subscribers subscribers;
        LastPushRecord last;
        uint64_t pause = 0;                  // after the last refusal
        std::optional<uint64_t> restsUntil;  // empty: the server has it
    };
    using Entries = std::map<SubscribeMessage, Entry>;
    static Subscribers record(Entry& entry, LastPushRecord&& record);

    mutable std::mutex m_mutex;
    Entries m_entries;
    std::map<int, Entries::iterator> m_byRequest;
};
