#pragma once

#include "common/Kline.h"
#include "common/TableQuote.h"
#include "common/TimeShare.h"
#include "marketdata/connection/StoredPrice.h"
#include "marketdata/connection/WireReader.h"
#include "outside/sharedon/ChinaTime.h"

// The records of bars, minutes, trades and events as the servers send them, packed or in messages.

constexpr size_t c_dealTickSize = 24;
constexpr size_t c_minuteSize = 28;
constexpr size_t c_klineSize = 48;
constexpr size_t c_callAuctionSize = 40;
constexpr size_t c_afterHoursSize = 65;
constexpr size_t c_shortTermSize = 35;  // 4 bytes longer for the types that carry a value

// The time of bars and minutes, from a date YYYYMMDD and a time HHMM.
constexpr uint64_t barTime(uint64_t date, uint64_t minute) {
    return date * china::DATE_UNIT + minute * 100000;
}

// The records of both families of messages, hqtcp and blockhqtcp, whose fields have the same names.
template <class KlineRecord>
common::KlineBar barOf(const KlineRecord& record, float turnover) {
    common::KlineBar bar;
    bar.time = barTime(record.date(), record.time());
    bar.open = storedPrice(record.open());
    bar.high = storedPrice(record.high());
    bar.low = storedPrice(record.low());
    bar.close = storedPrice(record.close());
    bar.volume = record.vol();
    bar.amount = record.amt() * 10000.0;
    bar.turnover = turnover;
    return bar;
}

template <class TrendRecord>
common::TimeSharePoint pointOf(const TrendRecord& record) {
    common::TimeSharePoint point;
    point.time = barTime(record.date(), record.time());
    point.price = storedPrice(record.price());
    point.volume = record.vol();
    point.avgPrice = storedPrice(record.avgprice());
    point.amount = record.amt();
    point.preClose = storedPrice(record.preclose());
    return point;
}

// The packed ones of the quote server. Check the reader's ok() afterwards.
common::DealTick decodeDealTick(WireReader& reader);
common::TimeSharePoint decodeTimeSharePoint(WireReader& reader, uint64_t date, double preClose);
common::KlineBar decodeKline(WireReader& reader);
common::CallAuctionItem decodeCallAuction(WireReader& reader);
common::AfterHoursQuote decodeAfterHours(WireReader& reader);
common::ShortTermItem decodeShortTerm(WireReader& reader);
