/*
 * Turns packed snapshot records into table rows. The two reply decoders read the header, and
 * appendRow checks the length, adds a row and passes one record to the decoder of its kind. That
 * decoder reads field after field through shared helpers, so the order of the calls is the layout
 * of the record. At its end it gives the previous close, and for stocks and funds the limits, to
 * the code table where that has none.
 */
#include "marketdata/connection/TableQuoteDecoder.h"

#include <algorithm>

#include "marketdata/Log.h"
#include "marketdata/connection/CodeTable.h"
#include "marketdata/connection/StoredPrice.h"
#include "outside/sharedon/Convert.h"

using common::TableQuote;

// For the fields that are prices; ratios and rates are read as plain floats and must not go
// through storedPrice.
static double price(WireReader& record) {
    return storedPrice(record.f32());
}

// The four groups follow one another, not level by level. The row's arrays set how much is read:
// five levels of four 4-byte values make 80 bytes, and another array length would shift all fields
// behind them.
static void readBook(TableQuote& row, WireReader& record) {
    for (double& value : row.buyPrice)
        value = price(record);
    for (uint32_t& value : row.buyVolume)
        value = record.u32();
    for (double& value : row.sellPrice)
        value = price(record);
    for (uint32_t& value : row.sellVolume)
        value = record.u32();
}

static void readOrders(TableQuote& row, WireReader& record) {
    row.totalBuyVolume = record.u64();
    row.totalSellVolume = record.u64();
    row.orderRatio = record.f32();
    row.orderDiff = record.i32();
}

// These 32 bytes are common to the four kinds, though they begin at different places.
static void readRange(TableQuote& row, WireReader& record) {
    row.open = price(record);
    row.high = price(record);
    row.low = price(record);
    row.latest = price(record);
    row.volume = record.u64();
    row.amount = record.f64();
}

// What stocks and funds begin with.
static void readTrading(TableQuote& row, WireReader& record) {
    row.preClose = price(record);
    row.limitUpPrice = price(record);
    row.limitDownPrice = price(record);
    row.lastVolume = record.u32();
    row.outerVolume = record.u64();
    row.innerVolume = record.u64();
    readRange(row, record);
}

static void readCode(TableQuote& row, WireReader& record, common::SecurityType type) {
    const std::string text = record.text(9);
    // The code table's entry carries its own type; the type passed in serves only codes that it
    // does not know.
    if (codeTable().getCodeIDByCode(text, row.code).ok)
        return;
    row.code.fromString(text);  // nothing but the code's own text is known
    if (row.code.code.empty())
        row.code.code = text;
    // Set last, so that it stands over whatever type fromString chose.
    row.code.type = type;
}

// Zero stands for unknown. A known value is not overwritten, and a snapshot that brings 0 leaves
// the place open for a later one.
static void writeIfUnknown(common::SharedPrice& known, double value) {
    if (Caculate::isEqualToZero(known))
        known = value;
}

static void tellCodeTable(const TableQuote& row, bool hasLimits) {
    std::shared_ptr<common::CodeProperty> property;
    if (!codeTable().getCodeProperty(row.code, property).ok || !property)
        return;
    writeIfUnknown(property->preClose, row.preClose);
    // Index and bond records carry no limits, so those fields of the row were not read.
    if (!hasLimits)
        return;
    writeIfUnknown(property->limitUpPrice, row.limitUpPrice);
    writeIfUnknown(property->limitDownPrice, row.limitDownPrice);
}

// The reader comes by value, so the caller's own position does not move.
void decodeIndexQuote(TableQuote& row, WireReader record) {
    readCode(row, record, common::TYPE_INDEX);
    row.preClose = price(record);
    readRange(row, record);
    row.change = price(record);
    row.changeRate = record.f32();
    row.indexWord = record.u16();
    row.upCount = record.u32();
    row.downCount = record.u32();
    row.flatCount = record.u32();
    record.skip(46);
    row.outerVolume = record.u64();
    row.innerVolume = record.u64();
    readOrders(row, record);
    row.turnoverRate = record.f32();
    row.volumeRatio = record.f32();
    row.totalMarketValue = record.f64();
    row.floatMarketValue = record.f64();
    // The full record of 185 bytes has 8 left here. The short one of 181 has only 4, and its time
    // becomes 0.
    row.quoteTime = record.left() >= 8 ? record.u64() : 0;
    // The index record has no amplitude of its own. High 3060, low 3000 and previous close 3000
    // give 2 percent; without a previous close it is 0.
    row.amplitude = row.preClose != 0 ? (row.high - row.low) / row.preClose * 100 : 0;
    tellCodeTable(row, false);
}

// The fields add up to c_stockSnapshotSize: 9 for the code, 64 for trading, 8 for the change, 80
// for the book, 24 for the orders and 52 for the rest. A field added or dropped here must change
// that constant too.
void decodeStockQuote(TableQuote& row, WireReader record) {
    readCode(row, record, common::TYPE_STOCK);
    readTrading(row, record);
    row.change = price(record);
    row.changeRate = record.f32();
    readBook(row, record);
    readOrders(row, record);
    row.volumeRatio = record.f32();
    row.averagePrice = price(record);
    row.turnoverRate = record.f32();
    row.riseSpeed = record.f32();
    row.pbRatio = record.f32();
    row.peRatio = record.f32();
    row.amplitude = record.f32();
    row.totalMarketValue = record.f64();
    row.floatMarketValue = record.f64();
    row.quoteTime = record.u64();
    tellCodeTable(row, true);
}

void decodeFundQuote(TableQuote& row, WireReader record) {
    readCode(row, record, common::TYPE_FUND);
    readTrading(row, record);
    // The only field that funds have between the trading block and the change; it is a plain
    // float.
    row.iopv = record.f32();
    row.change = price(record);
    row.changeRate = record.f32();
    readBook(row, record);
    readOrders(row, record);
    row.volumeRatio = record.f32();
    row.averagePrice = price(record);
    row.riseSpeed = record.f32();
    row.amplitude = record.f32();
    row.quoteTime = record.u64();
    tellCodeTable(row, true);
}

void decodeBondQuote(TableQuote& row, WireReader record) {
    readCode(row, record, common::TYPE_BOND);
    row.preClose = price(record);
    row.lastVolume = record.u32();
    row.outerVolume = record.u64();
    row.innerVolume = record.u64();
    readRange(row, record);
    row.change = price(record);
    row.changeRate = record.f32();
    readBook(row, record);
    readOrders(row, record);
    row.volumeRatio = record.f32();
    row.averagePrice = price(record);
    row.amplitude = record.f32();
    row.quoteTime = record.u64();
    tellCodeTable(row, false);
}

size_t snapshotSize(uint16_t kind) {
    // Indexed by SnapshotKind, so the order must be that of the enum.
    constexpr size_t sizes[] = {c_indexSnapshotSize, c_stockSnapshotSize, c_fundSnapshotSize, c_bondSnapshotSize};
    return kind < std::size(sizes) ? sizes[kind] : 0;
}

bool decodeSnapshot(uint16_t kind, TableQuote& row, WireReader record) {
    switch (kind) {
        case SNAPSHOT_INDEX:
            decodeIndexQuote(row, record);
            return true;
        case SNAPSHOT_STOCK:
            decodeStockQuote(row, record);
            return true;
        case SNAPSHOT_FUND:
            decodeFundQuote(row, record);
            return true;
        case SNAPSHOT_BOND:
            decodeBondQuote(row, record);
            return true;
        default:
            return false;
    }
}

static bool appendRow(uint16_t kind, WireReader& reader, std::vector<TableQuote>& rows) {
    const size_t size = snapshotSize(kind);
    // Checked before the row is added, so a failure leaves no blank row behind. Without a size the
    // start of the next record cannot be found either, which is why reading ends.
    if (size == 0 || reader.left() < size)
        return false;
    decodeSnapshot(kind, rows.emplace_back(), reader.part(size));
    return true;
}

static void logUnreadable(std::string_view body) {
    theLog.Error("无法识别的数据类型！buf[%p],nLen[%d]", static_cast<const void*>(body.data()), body.size());
}

void decodeTableQuote(std::string_view body, std::vector<TableQuote>& rows) {
    WireReader reader(body.data(), body.size());
    const int count = reader.u16();
    // The count is only a claim of the header. The index record is the smallest, so a body of 1000
    // bytes reserves at most 5 more rows, even for a count of 65535.
    rows.reserve(rows.size() + std::min<size_t>(count, body.size() / c_indexSnapshotSize));
    for (int i = 0; i < count; ++i) {
        // The kind is read before appendRow looks at what is left, so the length check covers the
        // record alone.
        if (!appendRow(reader.u16(), reader, rows))
            return logUnreadable(body);
    }
}

void decodeTableQuoteSort(std::string_view body, std::vector<TableQuote>& rows) {
    WireReader reader(body.data(), body.size());
    // Here the kind stands once, before the count. Three stocks take 4 + 3 * 237 = 715 bytes,
    // against 719 when each names its kind.
    const uint16_t kind = reader.u16();
    const int count = reader.u16();
    rows.reserve(rows.size() + std::min<size_t>(count, body.size() / c_indexSnapshotSize));
    for (int i = 0; i < count; ++i) {
        if (!appendRow(kind, reader, rows))
            return logUnreadable(body);
    }
}
