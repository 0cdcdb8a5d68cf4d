/*
 * Builds the packages that open and close a subscription. The subscription type picks one of three
 * forms: a trend message for the time share, a bar message with level and adjustment for klines,
 * and a plain record of code and type for the rest. Opening and closing must choose alike, so both
 * test the types in the same order.
 */
#include "marketdata/connection/IndicatorMessages.h"

#include "common/Kline.h"
#include "marketdata/connection/WireWriter.h"

hqtcp::KLineLevel levelOfTerm(int termType) {
    switch (termType) {
        case common::TermType_Minute1:
            return hqtcp::MINIUTE1;
        case common::TermType_Minute5:
            return hqtcp::MINIUTE5;
        case common::TermType_Minute15:
            return hqtcp::MINIUTE15;
        case common::TermType_Minute30:
            return hqtcp::MINIUTE30;
        case common::TermType_Minute60:
            return hqtcp::MINIUTE60;
        case common::TermType_Day:
            return hqtcp::DAY;
        case common::TermType_Week:
            return hqtcp::WEEK;
        case common::TermType_Month:
            return hqtcp::MONTH;
        case common::TermType_Quarter:
            return hqtcp::QUARTER;
        case common::TermType_Year:
            return hqtcp::YEAR;
        case common::TermType_Minute120:
            return hqtcp::MINIUTE120;
        default:
            // An unknown term is not refused here; it travels on as the undefined level.
            return hqtcp::KlineLevel_UNDEFINED;
    }
}

hqtcp::FqType fqTypeOfAdjust(int adjust) {
    // Any adjustment other than 1 and 2, 0 and negative numbers included, counts as unadjusted.
    return adjust == 1 ? hqtcp::QFQ : adjust == 2 ? hqtcp::HFQ : hqtcp::BFQ;
}

static hqtcp::KLineLevel levelOfSubscription(uint16_t nType) {
    // Up to SUBSCRIBE_LAST_KLINE a subscription type is read directly as a term type, so the two
    // numberings must stay equal there. The 120 minutes lie outside that range and need their own
    // case.
    if (nType == SUBSCRIBE_KLINE_120)
        return hqtcp::MINIUTE120;
    return nType <= SUBSCRIBE_LAST_KLINE ? levelOfTerm(nType) : hqtcp::KlineLevel_UNDEFINED;
}

// Serves both the subscribe and the unsubscribe message, which have the same setters; the closing
// message thus names the same code, level and adjustment as the opening one.
template <class Message>
static Message klineMessage(const SubscribeMessage& key) {
    Message message;
    message.set_code(key.code);
    message.set_level(levelOfSubscription(key.nType));
    message.set_fqtype(fqTypeOfAdjust(key.adjust));
    return message;
}

template <class Message>
static Message trendMessage(const SubscribeMessage& key) {
    Message message;
    message.set_code(key.code);
    return message;
}

static std::string plainBody(const SubscribeMessage& key) {
    return WireWriter().text(key.code, 9).u16(key.nType).bytes();
}

DataPackage subscribePackage(const SubscribeMessage& key) {
    const int id = key.serverRequestId;
    if (key.nType == SUBSCRIBE_TIME_SHARE)
        return buildPackage(2050, id, trendMessage<hqtcp::SubscribeTrendIndexReq>(key));
    // A key with SUBSCRIBE_KLINE_120 and adjust 1 leaves as 2020 with MINIUTE120 and QFQ; its
    // closing counterpart is 2030 with the same two values.
    if (isKlineSubscription(key.nType))
        return buildPackage(2020, id, klineMessage<hqtcp::SubscribeKlineIndexReq>(key));
    return buildPackage(1060, id, plainBody(key));
}

DataPackage unsubscribePackage(const SubscribeMessage& key, int requestId) {
    if (key.nType == SUBSCRIBE_TIME_SHARE)
        return buildPackage(2060, requestId, trendMessage<hqtcp::UnsubscribeTrendIndexReq>(key));
    if (isKlineSubscription(key.nType))
        return buildPackage(2030, requestId, klineMessage<hqtcp::UnsubscribeKlineIndexReq>(key));
    return buildPackage(1070, requestId, plainBody(key));
}
