/*
 * Defines the rows of quote tables and the subscriptions that ask for them. A caller lists codes
 * in RTableQuoteSubscribe, with sorting, page and callback, and receives vectors of TableQuote
 * through onRealTimeQuoteTable. AfterHoursQuoteSubscribe works likewise, without sorting or pages,
 * and is answered with AfterHoursQuote rows through onRealTimeAfterHours.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "common/CodeID.h"
#include "common/Urgency.h"

namespace common {

// Declared, not included: the header of the callbacks includes this one, and a shared_ptr member
// is content with an incomplete type.
struct QuoteDataCallBacker;

// What a table is sorted by.
enum FieldType : int32_t {
    FieldType_PreClose = 0,
    FieldType_LimitUpPrice = 1,
    FieldType_LimitDownPrice = 2,
    FieldType_LastVolume = 3,
    FieldType_OuterVolume = 4,
    FieldType_InnerVolume = 5,
    FieldType_Open = 6,
    FieldType_High = 7,
    FieldType_Low = 8,
    FieldType_Latest = 9,
    FieldType_Volume = 10,
    FieldType_Amount = 11,
    // The numbers do not follow the members of TableQuote, where change stands before changeRate,
    // so they cannot serve as an index into the struct.
    FieldType_ChangeRate = 12,
    FieldType_Change = 13,
    FieldType_BuyVolume = 14,
    FieldType_SellVolume = 15,
    FieldType_OrderRatio = 16,
    FieldType_OrderDiff = 17,
    FieldType_VolumeRatio = 18,
    FieldType_AveragePrice = 19,
    FieldType_TurnoverRate = 20,
    FieldType_RiseSpeed = 21,
    FieldType_PeRatio = 22,
    FieldType_PbRatio = 23,
    FieldType_Amplitude = 24,
    FieldType_TotalMarketValue = 25,
    FieldType_FloatMarketValue = 26,
    FieldType_Iopv = 27,
    FieldType_LeadingChangeRate = 28,
    FieldType_LaggingChangeRate = 29,
    FieldType_Code = 30,
    FieldType_UpCount = 31,
    FieldType_DownCount = 32,
    FieldType_LimitUpCount = 33,
    FieldType_LimitDownCount = 34,
    FieldType_BuyPrice = 35,
    FieldType_SellPrice = 36,
    FieldType_LaggingName = 37,
    FieldType_LeadingName = 39,
    // The numbering has gaps, at 38 and from 40 to 43, so do not loop over it or size an array by
    // counting the names.
    FieldType_Unsorted = 44,
};

enum SortDirection : int32_t { SORT_ASCENDING, SORT_DESCENDING, SORT_KEEP };

// The live snapshot of one security, a row of every quote table. Prices are × 1000, rates are percentages.
struct TableQuote {
    CodeID code;
    // A price of 12.34 is held as 12340, but a rate of 2.5 % as 2.5: divide prices by 1000 for
    // display, not rates.
    double preClose = 0;
    double limitUpPrice = 0;
    double limitDownPrice = 0;
    uint32_t lastVolume = 0;
    uint64_t outerVolume = 0;
    uint64_t innerVolume = 0;
    double open = 0;
    double high = 0;
    double low = 0;
    double latest = 0;
    uint64_t volume = 0;
    double amount = 0;
    double change = 0;
    double changeRate = 0;
    double buyPrice[5] = {};
    uint32_t buyVolume[5] = {};
    double sellPrice[5] = {};
    uint32_t sellVolume[5] = {};
    uint64_t totalBuyVolume = 0;
    uint64_t totalSellVolume = 0;
    double orderRatio = 0;
    // Signed, as a difference can be negative. The total volumes are unsigned: subtracting the
    // larger from the smaller would wrap round.
    int32_t orderDiff = 0;
    double volumeRatio = 0;
    double averagePrice = 0;
    double turnoverRate = 0;
    double riseSpeed = 0;
    double pbRatio = 0;
    double peRatio = 0;
    double amplitude = 0;
    double totalMarketValue = 0;
    double floatMarketValue = 0;
    // For example, 20240102093005250 is 09:30:05.250 on 2 January 2024. Values compare in order of
    // time, but differences are not durations, and 17 digits exceed what a double holds exactly.
    uint64_t quoteTime = 0;  // YYYYMMDDHHMMSSmmm
    uint16_t indexWord = 0;
    uint32_t upCount = 0;
    uint32_t downCount = 0;
    uint32_t flatCount = 0;
    double iopv = 0;
    CodeID leadingCode;
    uint64_t leadingReserved = 0;
    double leadingChangeRate = 0;
    CodeID laggingCode;
    uint64_t laggingReserved = 0;
    double laggingChangeRate = 0;
    uint32_t limitUpCount = 0;
    uint32_t limitDownCount = 0;
    char leadingName[32] = {};  // GBK
    char laggingName[32] = {};
};

// A subscription of a table of codes, sorted and paged.
struct RTableQuoteSubscribe {
    // Takes a SortDirection, and the next member a FieldType. Both are plain integers, so the
    // compiler does not notice if they are swapped.
    int32_t direction = SORT_KEEP;
    int32_t field = FieldType_Unsorted;
    std::vector<CodeID> codes;
    int32_t pageSize = 0;
    int32_t pageIndex = 0;
    // Keeps the receiver alive as long as a copy of the subscription exists; a receiver that
    // stores its own subscription would never be freed.
    std::shared_ptr<QuoteDataCallBacker> callback;
    Urgency urgency = Urgency::Awaited;  // of the first rows; later ones are asked for as Shown at most
};

struct AfterHoursQuoteSubscribe {
    std::vector<CodeID> codes;
    std::shared_ptr<QuoteDataCallBacker> callback;
};

// One row of fixed-price trading after the close; the numbered fields are carried as the server sends them.
struct AfterHoursQuote {
    CodeID code;
    uint32_t field1 = 0;
    uint64_t field2 = 0;
    uint64_t field3 = 0;
    double price = 0;  // × 1000
    uint64_t volume = 0;
    double amount = 0;
    uint64_t field7 = 0;
    uint64_t field8 = 0;
    uint64_t field9 = 0;
};

}  // namespace common
