/*
 * Builds the packages that open and cancel a subscription on the block server, filling the same
 * fields from the key for both.
 */
#include "marketdata/services/BlockSubscriptions.h"

#include "marketdata/proto/block.pb.h"

using namespace blockhqtcp;

template <class Message>
static DataPackage packageOf(int message, const SubscribeMessage& key) {
    // The period for this server travels in the key's `adjust`.
    Message body;
    body.set_code(key.code);
    body.set_type(static_cast<SUBSCRIBE_TYPE>(key.nType));
    body.set_period(static_cast<PERIOD>(key.adjust));
    return buildPackage(static_cast<uint16_t>(message), key.serverRequestId, body);
}

// Opening and cancelling must choose by this same test: a KLINE opened with the index message has
// to be cancelled with the index message too.
static bool hasIndicators(const SubscribeMessage& key) {
    return key.nType == KLINE || key.nType == TREND;
}

DataPackage subscribeBlockPackage(const SubscribeMessage& key) {
    return hasIndicators(key) ? packageOf<SubscribeIndexReq>(MSGID_SUBSCRIBE_INDEX_REQ, key)
                              : packageOf<SubscribeReq>(MSGID_SUBSCRIBE_REQ, key);
}

DataPackage cancelBlockPackage(const SubscribeMessage& key) {
    return hasIndicators(key) ? packageOf<CancelSubscribeIndexReq>(MSGID_CANCEL_SUBSCRIBE_INDEX_REQ, key)
                              : packageOf<CancelSubscribeReq>(MSGID_CANCEL_SUBSCRIBE_REQ, key);
}
