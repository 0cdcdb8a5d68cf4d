#pragma once

#include "marketdata/proto/indicators.pb.h"
#include "peers/market/Prices.h"

namespace peers {

// Amounts of bars travel in ten thousands.
inline void WriteBar(const Bar& bar, double floatShares, hqtcp::KlineRecord& record) {
    record.set_date(static_cast<uint32_t>(bar.date));
    record.set_time(static_cast<uint32_t>(bar.time));
    record.set_open(static_cast<float>(bar.open));
    record.set_high(static_cast<float>(bar.high));
    record.set_low(static_cast<float>(bar.low));
    record.set_close(static_cast<float>(bar.close));
    record.set_vol(bar.volume);
    record.set_amt(bar.amount / 10000);
    record.set_turnoverrate(floatShares > 0 ? static_cast<float>(static_cast<double>(bar.volume) / floatShares * 100)
                                            : 0);
}

template <class TrendRecord>
void WriteMinute(const Bar& bar, double preClose, TrendRecord& record) {
    record.set_vol(bar.volume);
    record.set_amt(bar.amount);
    record.set_price(static_cast<float>(bar.close));
    record.set_avgprice(static_cast<float>(bar.average));
    record.set_date(static_cast<uint32_t>(bar.date));
    record.set_time(static_cast<uint32_t>(bar.time));
    record.set_preclose(static_cast<float>(preClose));
}

}  // namespace peers
