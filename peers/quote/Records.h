#pragma once

#include <string>

#include "peers/market/Quotes.h"
#include "peers/net/Bytes.h"

namespace peers {

// The packed records of the quote server.

// The kind of record that tells of a security; blocks have none here.
int RecordKind(const Security& security);
void WriteSnapshot(BytesOut& out, const Security& security, const Quote& quote);
void WriteTick(BytesOut& out, int date, const Trade& trade);
void WriteMinute(BytesOut& out, const Bar& bar);
void WriteBar(BytesOut& out, const Bar& bar, double floatShares);
void WriteAuction(BytesOut& out, const AuctionStep& step);
void WriteAfterHours(BytesOut& out, const Security& security, const AfterHours& traded, uint64_t time);
void WriteEvent(BytesOut& out, const Security& security, const ShortTermEvent& event);

// The table of all securities, with the closes before this day.
std::string PropertyTable(const Securities& securities, const Prices& prices, int date);

}  // namespace peers
