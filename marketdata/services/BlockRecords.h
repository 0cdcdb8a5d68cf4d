#pragma once

#include <google/protobuf/repeated_field.h>

#include <vector>

#include "common/Kline.h"
#include "common/TableQuote.h"
#include "common/TimeShare.h"
#include "marketdata/proto/block.pb.h"

// The block server's records as ours. Prices are × 1000.
common::KlineBar toBar(const blockhqtcp::KlineRecord& record);
common::KlineBar toPlainBar(const blockhqtcp::KlineRecord& record);  // of the reply without indicators
common::TimeSharePoint toPoint(const blockhqtcp::TrendRecord& record);
common::TableQuote toMemberRow(const blockhqtcp::ConstituentStockRecord& record);
common::DealTick toTick(const blockhqtcp::TickRecord& record);

// Tells the code table each block's previous close when it does not know it yet.
std::vector<common::TableQuote> parsePKData(const google::protobuf::RepeatedPtrField<blockhqtcp::PKRecord>& records);

template <class Records, class Convert>
auto convertAll(const Records& records, Convert convert) {
    std::vector<decltype(convert(*records.begin()))> converted;
    converted.reserve(records.size());
    for (const auto& record : records)
        converted.push_back(convert(record));
    return converted;
}
