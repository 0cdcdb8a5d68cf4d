#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "outside/packmill/Packmill.h"
#include "trade/Account.h"

// The binary records inside gateway messages: a header, then rows.

// Both are empty when a name or value holds the separator: it would shift all fields behind it.
std::string MakeRequestRecord(int branch, int function, const TradeFields& fields);
std::string MakeSubscriptionRecord(const TradeFields& fields);

// Through the module that is bound at the start: the core does not link Packmill.
struct PackerRelease {
    void operator()(IRowReader* reader) const;
};
using RowReader = std::unique_ptr<IRowReader, PackerRelease>;

RowReader ReadRows(std::string_view bytes);  // null: unreadable

struct AnswerRecord {
    RowReader rows;      // null: none
    int packetType = 0;  // these two of a push only
    int pushFunction = 0;
};

// Nothing when the record is cut short or its length lies.
std::optional<AnswerRecord> ReadAnswerRecord(std::string_view bytes, bool isPush);
