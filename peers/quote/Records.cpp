/*
 * Writes market data as packed records, appending to a buffer that the caller owns, so that
 * several can follow one another. The records carry no field names, so order, width and padding
 * are the whole format, and a change to any of them moves everything behind it. WriteSnapshot
 * starts with the code and chooses the layout by kind. PropertyTable joins the properties of all
 * kinds into one string, each section with its count in front.
 */
#include "peers/quote/Records.h"

#include <cstdio>

#include "peers/market/Calendar.h"

namespace peers {

// Blocks are written in the layout of an index, so they must also be announced as one.
int RecordKind(const Security& security) {
    return security.kind == Kind::Block ? static_cast<int>(Kind::Index) : static_cast<int>(security.kind);
}

static void WritePrices(BytesOut& out, std::initializer_list<double> prices) {
    for (const double price : prices)
        out.F32(price);
}

// All buy prices come first, then all buy volumes, then the same for the sell side, not price and
// volume in pairs.
static void WriteOrders(BytesOut& out, const Quote& quote) {
    for (const double price : quote.buyPrice)
        out.F32(price);
    for (const uint32_t volume : quote.buyVolume)
        out.U32(volume);
    for (const double price : quote.sellPrice)
        out.F32(price);
    for (const uint32_t volume : quote.sellVolume)
        out.U32(volume);
    out.U64(quote.totalBuy).U64(quote.totalSell).F32(quote.orderRatio).U32(static_cast<uint32_t>(quote.orderDiff));
}

static void WriteIndex(BytesOut& out, const Quote& quote) {
    WritePrices(out, {quote.preClose, quote.open, quote.high, quote.low, quote.latest});
    out.U64(quote.volume).F64(quote.amount).F32(quote.change).F32(quote.changeRate);
    // The zeros keep the places of fields that are not filled, so that the volumes behind them
    // stay at their offset.
    out.U16(0).U32(quote.up).U32(quote.down).U32(quote.flat).Zeros(46);
    out.U64(quote.outer).U64(quote.inner).U64(quote.totalBuy).U64(quote.totalSell);
    out.F32(quote.orderRatio).U32(static_cast<uint32_t>(quote.orderDiff)).F32(quote.turnover).F32(quote.volumeRatio);
    out.F64(quote.totalValue).F64(quote.floatValue).U64(quote.time);
}

// This run of fields is the same for stocks, funds and bonds; a change here alters all three
// records.
static void WriteTradedPart(BytesOut& out, const Quote& quote) {
    out.U32(quote.lastVolume).U64(quote.outer).U64(quote.inner);
    WritePrices(out, {quote.open, quote.high, quote.low, quote.latest});
    out.U64(quote.volume).F64(quote.amount);
}

static void WriteStock(BytesOut& out, const Quote& quote) {
    WritePrices(out, {quote.preClose, quote.limitUp, quote.limitDown});
    WriteTradedPart(out, quote);
    out.F32(quote.change).F32(quote.changeRate);
    WriteOrders(out, quote);
    // Here pb stands before pe, while the numbers of the sort columns have them the other way
    // round.
    WritePrices(
        out, {quote.volumeRatio, quote.average, quote.turnover, quote.riseSpeed, quote.pb, quote.pe, quote.amplitude});
    out.F64(quote.totalValue).F64(quote.floatValue).U64(quote.time);
}

static void WriteFund(BytesOut& out, const Quote& quote) {
    WritePrices(out, {quote.preClose, quote.limitUp, quote.limitDown});
    WriteTradedPart(out, quote);
    // Funds have their iopv between the amount and the change, where a stock has nothing.
    WritePrices(out, {quote.iopv, quote.change, quote.changeRate});
    WriteOrders(out, quote);
    WritePrices(out, {quote.volumeRatio, quote.average, quote.riseSpeed, quote.amplitude});
    out.U64(quote.time);
}

static void WriteBond(BytesOut& out, const Quote& quote) {
    // Unlike stocks and funds, bonds carry no limit prices between the previous close and the
    // traded part.
    out.F32(quote.preClose);
    WriteTradedPart(out, quote);
    out.F32(quote.change).F32(quote.changeRate);
    WriteOrders(out, quote);
    WritePrices(out, {quote.volumeRatio, quote.average, quote.amplitude});
    out.U64(quote.time);
}

void WriteSnapshot(BytesOut& out, const Security& security, const Quote& quote) {
    out.Text(security.Text(), 9);
    // There is no default, so a new kind needs a case here; without one only its code would be
    // written.
    switch (security.kind) {
        case Kind::Stock:
            return WriteStock(out, quote);
        case Kind::Fund:
            return WriteFund(out, quote);
        case Kind::Bond:
            return WriteBond(out, quote);
        case Kind::Index:
        case Kind::Block:
            return WriteIndex(out, quote);
    }
}

// Each tick takes 24 bytes whatever its values, which PushRecords needs to cut a run of them
// apart.
void WriteTick(BytesOut& out, int date, const Trade& trade) {
    out.U64(Stamp(date, trade.second)).F32(trade.price).U32(trade.volume);
    // On the wire 1 is a buy and 0 a sell; clients turn them round.
    out.U32(static_cast<uint32_t>(trade.count)).U32(static_cast<uint32_t>(trade.direction));
}

void WriteMinute(BytesOut& out, const Bar& bar) {
    // The amount goes out in thousands, so 2500000 becomes 2500; bars and auction steps use ten
    // thousands instead.
    out.U32(static_cast<uint32_t>(bar.time)).U64(bar.volume).F64(bar.amount / 1000).F32(bar.average).F32(bar.close);
}

void WriteBar(BytesOut& out, const Bar& bar, double floatShares) {
    out.U64(static_cast<uint64_t>(bar.date)).U32(static_cast<uint32_t>(bar.time));
    WritePrices(out, {bar.open, bar.high, bar.low, bar.close});
    out.U64(bar.volume).F64(bar.amount / 10000);
    // The share of the floating shares that was traded, in percent: 5000000 of 200000000 gives
    // 2.5. Without a known number of shares it is 0 rather than a division by zero.
    out.F32(floatShares > 0 ? static_cast<double>(bar.volume) / floatShares * 100 : 0);
}

void WriteAuction(BytesOut& out, const AuctionStep& step) {
    out.F32(step.price).U64(step.matched).U64(step.unmatched).F64(step.amount / 10000);
    out.U32(static_cast<uint32_t>(step.direction)).U64(step.time);
}

void WriteAfterHours(BytesOut& out, const Security& security, const AfterHours& traded, uint64_t time) {
    // The zeros before and after the traded figures fill places in the record and must keep their
    // widths.
    out.Text(security.Text(), 9).U32(0).U64(0).U64(0);
    out.F32(traded.price).U64(traded.volume).F64(traded.amount).U32(0).U32(0).U64(time);
}

void WriteEvent(BytesOut& out, const Security& security, const ShortTermEvent& event) {
    char time[16];
    // Second 36061 becomes 10:01:01. The remainders keep each part at two digits, so the text has
    // the 8 characters written below.
    snprintf(time, sizeof time, "%02d:%02d:%02d", event.second / 3600 % 24, event.second / 60 % 60, event.second % 60);
    out.Text(time, 8).Text(security.Text(), 9).Text(security.name, 16).U16(static_cast<unsigned>(event.type));
    // Types up to 2 have a whole number as value and the others a fraction; both take four bytes,
    // so the record keeps its length.
    if (event.type <= 2)
        out.U32(static_cast<uint32_t>(event.value));
    else
        out.F32(event.value);
}

static void WriteIndexProperty(BytesOut& out, const Security& one) {
    out.Text(one.Text(), 16).Text(one.name, 64).F32(one.close).Text(one.initials, 32).U64(20100104);
    out.Text(one.name, 200).Zeros(16).U32(0).U32(0).Zeros(64);
}

static void WriteStockProperty(BytesOut& out, const Security& one) {
    // Any market other than SH and SZ gets the third number.
    const unsigned market = one.market == "SH" ? 0x33839 : one.market == "SZ" ? 0x3383A : 0x33846;
    // The limits follow from the close before the day: 10 with a limit of 0.1 gives about 11 and
    // 9.
    out.Text(one.Text(), 9).Text(one.name, 16).F32(one.close).F32(one.close * (1 + one.limit));
    out.F32(one.close * (1 - one.limit)).Zeros(4 + 500 + 500 + 1);
    out.U64(static_cast<uint64_t>(one.listed)).U64(0).Text(one.initials, 200);
    out.U32(213001).U32(market).U32(0).U32(0).U8(one.suspended).U32(0);
}

static void WriteFundProperty(BytesOut& out, const Security& one) {
    out.Text(one.Text(), 9).Text(one.name, 64).F32(one.close).F32(one.close * (1 + one.limit));
    out.F32(one.close * (1 - one.limit)).F32(one.close).U32(0).Text(one.name, 200).U64(20150105).Zeros(200);
    out.U32(213001).U32(0).Text(one.initials, 64).Zeros(2);
}

static void WriteBondProperty(BytesOut& out, const Security& one) {
    out.Text(one.Text(), 20).Text(one.name, 40).Text(one.name, 200).Zeros(400).F32(one.close);
    out.U32(213001).U32(0).U64(20200106).U64(0).Text(one.initials, 32).U32(0).Zeros(2);
}

static void WriteBlockProperty(BytesOut& out, const Security& one) {
    out.Text(one.Text(), 40).Text(one.name, 200).Text(one.initials, 200).F32(one.close).U32(0).U64(20150105).U64(0);
}

std::string PropertyTable(const Securities& securities, const Prices& prices, int date) {
    // The order of these entries is the order of the sections on the wire.
    constexpr struct {
        Kind kind;
        void (*write)(BytesOut&, const Security&);
    } sections[] = {{Kind::Index, WriteIndexProperty},
                    {Kind::Stock, WriteStockProperty},
                    {Kind::Fund, WriteFundProperty},
                    {Kind::Bond, WriteBondProperty},
                    {Kind::Block, WriteBlockProperty}};
    std::string table;
    for (const auto& section : sections) {
        BytesOut records;
        unsigned count = 0;
        for (size_t i = 0; i < securities.All().size(); ++i) {
            // A copy, because its close is replaced below and the list itself must stay as it is.
            Security one = securities.All()[i];
            // A security in the list that Find does not return for its own text is left out of the
            // table.
            if (one.kind != section.kind || securities.Find(one.Text()) < 0)
                continue;
            // The index in the list also serves as the number of the security in the prices.
            one.close = prices.PlanOf(static_cast<int>(i), date).before;
            section.write(records, one);
            ++count;
        }
        // A section without records still writes its count of 0, so that a reader finds the next
        // one.
        table += BytesOut().U32(count).Take() + records.Take();
    }
    return table;
}

}  // namespace peers
