#pragma once

#include "common/Kline.h"
#include "common/TableQuote.h"
#include "common/TimeShare.h"
#include "marketdata/connection/WireReader.h"

// The packed records of the quote server, apart from the snapshots. Check the reader's ok() afterwards.

constexpr size_t kDealTickSize = 24;
constexpr size_t kMinuteSize = 28;
constexpr size_t kKlineSize = 48;
constexpr size_t kCallAuctionSize = 40;
constexpr size_t kAfterHoursSize = 65;
constexpr size_t kShortTermSize = 35;  // 4 bytes longer for the types that carry a value

// The time of bars and minutes, from a date YYYYMMDD and a time HHMM.
constexpr uint64_t barTime(uint64_t date, uint64_t minute) {
    return date * 1000000000 + minute * 100000;
}

common::DealTick decodeDealTick(WireReader& reader);
common::TimeSharePoint decodeTimeSharePoint(WireReader& reader, uint64_t date, double preClose);
common::KlineBar decodeKline(WireReader& reader);
common::CallAuctionItem decodeCallAuction(WireReader& reader);
common::AfterHoursQuote decodeAfterHours(WireReader& reader);
common::ShortTermItem decodeShortTerm(WireReader& reader);
