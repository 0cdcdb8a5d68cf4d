#pragma once

#include <cstdint>

#include "marketdata/connection/Package.h"
#include "marketdata/connection/SubscriptionTable.h"
#include "marketdata/proto/indicators.pb.h"

// The numbers of the quote server's protocol buffers for those of our records.
hqtcp::KLineLevel levelOfTerm(int termType);  // common::TermType
hqtcp::FqType fqTypeOfAdjust(int adjust);

constexpr bool isKlineSubscription(uint16_t nType) {
    return (nType >= SUBSCRIBE_FIRST_KLINE && nType <= SUBSCRIBE_LAST_KLINE) || nType >= SUBSCRIBE_KLINE_120;
}

// Bars and minutes come with the indicators that the server computes.
constexpr bool hasIndicators(uint16_t nType) {
    return nType == SUBSCRIBE_TIME_SHARE || isKlineSubscription(nType);
}

// Opens a subscription under the key's server request id, and closes it under a new one.
DataPackage subscribePackage(const SubscribeMessage& key);
DataPackage unsubscribePackage(const SubscribeMessage& key, int requestId);
