/*
 * Orders table rows by one field, in the figures that tables show. sortTableQuotes picks one of
 * two strict comparisons, and both rest on compareRows, which chooses the member for the field and
 * returns a sign. The direction reaches compareRows only to keep values that are no numbers at the
 * end; the reversal itself lies in asking for above 0 or below 0. TableBatch sorts with it when
 * the rows of a page do not come from a single server ranking.
 */
#include "marketdata/connection/TableQuoteSort.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "marketdata/reference/ReferenceTables.h"

using common::TableQuote;

// Below 0, 0 or above 0. What is no number equals its like and lies behind all numbers in both orders.
template <class T>
static int compareValues(T a, T b, bool descending) {
    // Integers skip this at compile time.
    if constexpr (std::is_floating_point_v<T>) {
        // Plain comparisons would make NaN equal to every number, which is no valid order for
        // std::stable_sort. With a NaN and b 5 the result is 1 ascending and -1 descending, and in
        // both cases b comes first.
        if (std::isnan(a) || std::isnan(b))
            return (int(std::isnan(a)) - int(std::isnan(b))) * (descending ? -1 : 1);
    }
    // Not a difference, which would wrap around for unsigned counts and volumes.
    return a < b ? -1 : a > b ? 1 : 0;
}

// A security without a limit comes with an impossible one, and tables show none.
static double shownLimitUp(const TableQuote& row) {
    constexpr double c_noLimit = 999999990e3;
    // A limit that is NaN also fails this test and counts as 0.
    return row.limitUpPrice < c_noLimit ? row.limitUpPrice : 0;
}

// Rows are compared by what tables show of them.
static int compareRows(const TableQuote& a, const TableQuote& b, int field, bool descending) {
    const auto by = [&](auto member) { return compareValues(a.*member, b.*member, descending); };
    // Volumes are compared in lots, whose size depends on the security: 1000 at a lot size of 100
    // is 10 lots and ranks below 1000 at a lot size of 10, which is 100 lots. The division is done
    // in double, so parts of a lot still count.
    const auto byLots = [&](auto member) {
        const auto lotsOf = [&](const TableQuote& row) {
            return static_cast<double>(row.*member) / lotSizeOf(row.code);
        };
        return compareValues(lotsOf(a), lotsOf(b), descending);
    };
    switch (field) {
        case common::FieldType_PreClose:
            return by(&TableQuote::preClose);
        case common::FieldType_LimitUpPrice:
            // Descending, a security without a limit therefore comes after those that have one.
            return compareValues(shownLimitUp(a), shownLimitUp(b), descending);
        case common::FieldType_LimitDownPrice:
            return by(&TableQuote::limitDownPrice);
        case common::FieldType_LastVolume:
            return byLots(&TableQuote::lastVolume);
        case common::FieldType_OuterVolume:
            return byLots(&TableQuote::outerVolume);
        case common::FieldType_InnerVolume:
            return byLots(&TableQuote::innerVolume);
        case common::FieldType_Open:
            return by(&TableQuote::open);
        case common::FieldType_High:
            return by(&TableQuote::high);
        case common::FieldType_Low:
            return by(&TableQuote::low);
        case common::FieldType_Latest:
            return by(&TableQuote::latest);
        case common::FieldType_Volume:
            return byLots(&TableQuote::volume);
        case common::FieldType_Amount:
            return by(&TableQuote::amount);
        case common::FieldType_ChangeRate:
            return by(&TableQuote::changeRate);
        case common::FieldType_Change:
            return by(&TableQuote::change);
        // The total of all levels, not buyVolume[0]. This is one of the figures for which
        // TableBatch keeps short stock lists away from the server's ranking.
        case common::FieldType_BuyVolume:
            return byLots(&TableQuote::totalBuyVolume);
        case common::FieldType_SellVolume:
            return byLots(&TableQuote::totalSellVolume);
        case common::FieldType_OrderRatio:
            return by(&TableQuote::orderRatio);
        case common::FieldType_OrderDiff:
            return by(&TableQuote::orderDiff);
        case common::FieldType_VolumeRatio:
            return by(&TableQuote::volumeRatio);
        case common::FieldType_AveragePrice:
            return by(&TableQuote::averagePrice);
        case common::FieldType_TurnoverRate:
            return by(&TableQuote::turnoverRate);
        case common::FieldType_RiseSpeed:
            return by(&TableQuote::riseSpeed);
        case common::FieldType_PeRatio:
            return by(&TableQuote::peRatio);
        case common::FieldType_PbRatio:
            return by(&TableQuote::pbRatio);
        case common::FieldType_Amplitude:
            return by(&TableQuote::amplitude);
        case common::FieldType_TotalMarketValue:
            return by(&TableQuote::totalMarketValue);
        case common::FieldType_FloatMarketValue:
            return by(&TableQuote::floatMarketValue);
        case common::FieldType_Iopv:
            return by(&TableQuote::iopv);
        case common::FieldType_LeadingChangeRate:
            return by(&TableQuote::leadingChangeRate);
        case common::FieldType_LaggingChangeRate:
            return by(&TableQuote::laggingChangeRate);
        case common::FieldType_UpCount:
            return by(&TableQuote::upCount);
        case common::FieldType_DownCount:
            return by(&TableQuote::downCount);
        case common::FieldType_LimitUpCount:
            return by(&TableQuote::limitUpCount);
        case common::FieldType_LimitDownCount:
            return by(&TableQuote::limitDownCount);
        case common::FieldType_BuyPrice:
            // Only the best level counts, unlike the order volumes above.
            return compareValues(a.buyPrice[0], b.buyPrice[0], descending);
        case common::FieldType_SellPrice:
            return compareValues(a.sellPrice[0], b.sellPrice[0], descending);
        case common::FieldType_LaggingName:
            // Bounded by the array, so a name that fills it without an end mark is not read past.
            // The order is that of the bytes.
            return strncmp(a.laggingName, b.laggingName, sizeof a.laggingName);
        case common::FieldType_LeadingName:
            return strncmp(a.leadingName, b.leadingName, sizeof a.leadingName);
        default:
            // A field that has no case here sorts by the text of the code, so a new column needs
            // its own case.
            return a.code.code.compare(b.code.code);
    }
}

// Strict, as std::stable_sort requires: equal rows give false here and in tableQuoteLess, so
// neither can be written as the negation of the other.
bool tableQuoteGreater(const TableQuote& a, const TableQuote& b, int field) {
    return compareRows(a, b, field, true) > 0;
}

bool tableQuoteLess(const TableQuote& a, const TableQuote& b, int field) {
    return compareRows(a, b, field, false) < 0;
}

void sortTableQuotes(int field, int direction, std::vector<TableQuote>& rows) {
    if (field == common::FieldType_Unsorted || direction == common::SORT_KEEP)
        return;
    // Rows are large: their places are sorted, and each row moves once.
    std::vector<uint32_t> order(rows.size());
    for (uint32_t i = 0; i < order.size(); ++i)
        order[i] = i;
    // Any direction but SORT_DESCENDING sorts ascending, SORT_KEEP having returned above.
    const auto before = direction == common::SORT_DESCENDING ? tableQuoteGreater : tableQuoteLess;
    // Rows that compare equal keep the order they came in, in both directions, so they do not
    // change places from one refresh to the next while their input order stays.
    std::stable_sort(order.begin(), order.end(),
                     [&](uint32_t a, uint32_t b) { return before(rows[a], rows[b], field); });
    std::vector<TableQuote> sorted;
    sorted.reserve(rows.size());
    // Moving begins only after the last comparison, for a row that has been moved from can no
    // longer be compared. Places 2, 0, 1 put the third row first, then the first and the second;
    // no place occurs twice.
    for (const uint32_t place : order)
        sorted.push_back(std::move(rows[place]));
    rows = std::move(sorted);
}
