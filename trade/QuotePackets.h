#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <cstring>
#include <string>
#include <vector>

#include "common/CodeInfo.h"

// The quote requests that go to Feedora and the replies that come back. Prices are whole numbers in units of
// 1 / StockUserInfo::priceScale; 0 is none.

constexpr uint16_t c_quoteSnapshot = 0x020F;  // replaces the sink's codes; one reply follows
constexpr uint16_t c_quotePush = 0x0A0F;      // from then on the rows that change
constexpr int c_quoteEndFlag = 512;           // flags of a request without bytes: no more quotes

constexpr uint16_t c_stockMarket = 0x1000;  // the top four bits of a code key's type
constexpr uint16_t c_futuresMarket = 0x4000;

struct QuoteHeader {  // of a request, before its code keys, and of a reply, before its records
    uint16_t type = 0;
    char reserved[14] = {};
    int32_t count = 0;
};
static_assert(sizeof(QuoteHeader) == 20);

struct QuoteRecordHead {
    int32_t reserved1 = 0;
    CodeInfo key;
    char reserved2[24] = {};
};
static_assert(sizeof(QuoteRecordHead) == 36);

struct QuoteLevel {
    int32_t price = 0;
    int32_t reserved = 0;
};

struct QuoteBlock {
    int32_t reserved1[3] = {};
    int32_t last = 0;
    int32_t reserved2[2] = {};
    QuoteLevel buy[5];  // the best first
    QuoteLevel sell[5];
    int32_t reserved3[2] = {};
};
static_assert(sizeof(QuoteBlock) == 112 && offsetof(QuoteBlock, buy) == 24 && offsetof(QuoteBlock, sell) == 64);

struct StockQuoteBody {
    int32_t reserved1 = 0;
    QuoteBlock block;
    int32_t reserved2 = 0;
    int32_t suspended = 0;  // 1: suspended
    int32_t reserved3[3] = {};
};
static_assert(sizeof(StockQuoteBody) == 136 && offsetof(StockQuoteBody, suspended) == 156 - sizeof(QuoteRecordHead));

struct FuturesQuoteBody {
    int32_t reserved1[3] = {};
    int32_t last = 0;
    int32_t reserved2[2] = {};
    QuoteLevel buy;
    QuoteLevel sell;
    int32_t preSettlement = 0;
    int32_t reserved3[4] = {};
    int32_t upperLimit = 0;
    int32_t lowerLimit = 0;
    int32_t reserved4[7] = {};
};
static_assert(sizeof(FuturesQuoteBody) == 96 && offsetof(FuturesQuoteBody, upperLimit) == 60);

// 0 for a market that is not known.
inline size_t QuoteBodyLength(uint16_t keyType) {
    constexpr size_t c_lengths[16] = {0, 136, 128, 136, 96, 96, 136, 132, 0, 88, 136};
    return c_lengths[keyType >> 12];
}

// One record of a reply. It points into the reply's bytes.
struct QuoteReplyRecord {
    CodeInfo key;
    const char* bytes = nullptr;  // head and body

    size_t Length() const { return sizeof(QuoteRecordHead) + QuoteBodyLength(key.type); }
    bool IsStock() const { return (key.type & 0xF000) == c_stockMarket; }
    bool IsFutures() const { return (key.type & 0xF000) == c_futuresMarket; }
    StockQuoteBody Stock() const { return Body<StockQuoteBody>(); }
    FuturesQuoteBody Futures() const { return Body<FuturesQuoteBody>(); }

private:
    template <class Layout>
    Layout Body() const {
        Layout body;
        std::memcpy(&body, bytes + sizeof(QuoteRecordHead), std::min(sizeof body, QuoteBodyLength(key.type)));
        return body;
    }
};

// Reads the record at `at` and moves on. False at a record that is cut short or of a market that is not known.
inline bool NextQuoteRecord(const char*& at, const char* end, QuoteReplyRecord& record) {
    if (end - at < ptrdiff_t(sizeof(QuoteRecordHead)))
        return false;
    std::memcpy(&record.key, at + offsetof(QuoteRecordHead, key), sizeof record.key);
    if (!QuoteBodyLength(record.key.type) || end - at < ptrdiff_t(record.Length()))
        return false;
    record.bytes = at;
    at += record.Length();
    return true;
}

// Type 0 when the bytes are no request or reply about quotes.
inline QuoteHeader ReadQuoteHeader(const char* bytes, int length) {
    QuoteHeader header;
    if (bytes && length >= int(sizeof header))
        std::memcpy(&header, bytes, sizeof header);
    return header.type == c_quoteSnapshot || header.type == c_quotePush ? header : QuoteHeader();
}

// The records of a snapshot or push, as far as they can be read.
inline std::vector<QuoteReplyRecord> ReadQuoteRecords(const char* bytes, int length) {
    std::vector<QuoteReplyRecord> records;
    const QuoteHeader header = ReadQuoteHeader(bytes, length);
    if (!header.type)
        return records;
    const char* at = bytes + sizeof header;
    QuoteReplyRecord record;
    while (int(records.size()) < header.count && NextQuoteRecord(at, bytes + length, record))
        records.push_back(record);
    return records;
}

inline std::string MakeQuoteHeader(uint16_t type, size_t count) {
    const QuoteHeader header{.type = type, .count = int32_t(count)};
    return std::string(reinterpret_cast<const char*>(&header), sizeof header);
}

inline std::string MakeQuoteRequest(uint16_t type, const std::vector<CodeInfo>& keys) {
    std::string request = MakeQuoteHeader(type, keys.size());
    for (const CodeInfo& key : keys)
        request.append(reinterpret_cast<const char*>(&key), sizeof key);
    return request;
}

template <class Body>
std::string MakeQuoteRecord(const CodeInfo& key, const Body& body) {
    const QuoteRecordHead head{.key = key};
    return std::string(reinterpret_cast<const char*>(&head), sizeof head)
        .append(reinterpret_cast<const char*>(&body), sizeof body);
}

// "600000", "IF2106", "10003456"; an option contract as "IO2106C5000".
inline std::string FormatCodeKey(const CodeInfo& key) {
    if (!codeinfo::IsContract(key.type))
        return key.ToText();
    uint32_t packed;
    std::memcpy(&packed, key.code + 2, sizeof packed);
    char numbers[24];
    std::snprintf(numbers, sizeof numbers, "%02u%02u%c%u", packed >> 25, packed >> 21 & 15,
                  packed >> 20 & 1 ? 'P' : 'C', packed & 0xFFFFF);
    return std::string(key.code, strnlen(key.code, 2)) + numbers;
}
