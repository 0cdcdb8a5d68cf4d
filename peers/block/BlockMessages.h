/*
 * Turns the market's bars and trades into the records that the block server sends, narrowing
 * prices from double to float on the way.
 */
#pragma once

#include "marketdata/proto/block.pb.h"
#include "peers/market/Prices.h"

namespace peers {

inline void WriteBar(const Bar& bar, blockhqtcp::KlineRecord& record) {
    record.set_date(static_cast<uint32_t>(bar.date));
    record.set_time(static_cast<uint32_t>(bar.time));
    record.set_open(static_cast<float>(bar.open));
    record.set_high(static_cast<float>(bar.high));
    record.set_low(static_cast<float>(bar.low));
    record.set_close(static_cast<float>(bar.close));
    // The record counts money in units of ten thousand, so 50000 becomes 5, while the volume goes
    // unscaled.
    record.set_amt(bar.amount / 10000);
    record.set_vol(bar.volume);
}

inline void WriteTrade(const std::string& code, int date, const Trade& trade, blockhqtcp::TickRecord& record) {
    record.set_code(code);
    record.set_newprice(static_cast<float>(trade.price));
    record.set_vol(static_cast<int64_t>(trade.volume));
    record.set_count(trade.count);
    // The trade tells just its second, so the caller's date completes the stamp.
    record.set_time(Stamp(date, trade.second));
    record.set_buyorsell(trade.direction == 1 ? 0 : 1);  // 0 buy, 1 sell: not as on the quote server
}

}  // namespace peers
