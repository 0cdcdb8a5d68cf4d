#pragma once

#include <string_view>
#include <vector>

#include "common/TableQuote.h"
#include "marketdata/connection/WireReader.h"

// The kinds of packed snapshots. They are also the kinds of subscriptions that push them.
enum SnapshotKind : uint16_t { SNAPSHOT_INDEX, SNAPSHOT_STOCK, SNAPSHOT_FUND, SNAPSHOT_BOND };

constexpr size_t c_indexSnapshotSize = 185;
constexpr size_t c_shortIndexSnapshotSize = 181;  // some servers push it without its last bytes
constexpr size_t c_stockSnapshotSize = 237;
constexpr size_t c_fundSnapshotSize = 213;
constexpr size_t c_bondSnapshotSize = 197;

size_t snapshotSize(uint16_t kind);  // 0 for an unknown kind

// Each fills one row from one packed record and tells the code table the previous close and the limits when it does
// not know them yet.
void decodeIndexQuote(common::TableQuote& row, WireReader record);
void decodeStockQuote(common::TableQuote& row, WireReader record);
void decodeFundQuote(common::TableQuote& row, WireReader record);
void decodeBondQuote(common::TableQuote& row, WireReader record);
bool decodeSnapshot(uint16_t kind, common::TableQuote& row, WireReader record);  // false for an unknown kind

// Appends the rows of a reply: each with its own kind, or all of one kind. Reading stops where the body is cut or an
// unknown kind follows; the rows before it are kept.
void decodeTableQuote(std::string_view body, std::vector<common::TableQuote>& rows);
void decodeTableQuoteSort(std::string_view body, std::vector<common::TableQuote>& rows);
