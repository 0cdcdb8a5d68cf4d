/*
 * Converts the block server's protobuf records into the common types that the rest of the program
 * uses. Bars and minutes go through the shared barOf and pointOf, while ticks and table rows are
 * filled field by field here. Prices pass through storedPrice; rates, counts and amounts are taken
 * as they are sent. parsePKData is the one function with an effect beyond its result, as it also
 * fills gaps in the code table.
 */
#include "marketdata/services/BlockRecords.h"

#include "marketdata/connection/CodeTable.h"
#include "marketdata/connection/QuoteRecords.h"
#include "outside/sharedon/Convert.h"
#include "platform/text/Gbk.h"

// A price below this counts as not known, so 0 is unknown and 0.001 itself is known.
constexpr double c_unknownPrice = 0.001;

common::KlineBar toBar(const blockhqtcp::KlineRecord& record) {
    return barOf(record, record.turnoverratio());
}

// There the amount is in yuan.
common::KlineBar toPlainBar(const blockhqtcp::KlineRecord& record) {
    common::KlineBar bar = toBar(record);
    // Must follow toBar, because it replaces the amount that barOf has set with the record's own
    // number.
    bar.amount = record.amt();
    return bar;
}

common::TimeSharePoint toPoint(const blockhqtcp::TrendRecord& record) {
    return pointOf(record);
}

common::DealTick toTick(const blockhqtcp::TickRecord& record) {
    common::DealTick tick;
    tick.time = record.time();
    tick.price = storedPrice(record.newprice());
    tick.volume = static_cast<double>(record.vol());
    tick.tradeCount = static_cast<uint32_t>(record.count());
    tick.direction = record.buyorsell();
    return tick;
}

// A code that the tables do not know keeps its own text.
static common::CodeID codeOf(const std::string& text, common::SecurityType type) {
    // The code table has the first word. Only when it yields no code is the text itself parsed,
    // and then the type comes from the caller, who knows which kind of security the field holds.
    common::CodeID code = codeFromWire(text);
    if (code.code.empty() && code.fromString(text))
        code.type = type;
    return code;
}

// Only these four fields are in use for a member; the rest of the row keeps its defaults.
common::TableQuote toMemberRow(const blockhqtcp::ConstituentStockRecord& record) {
    common::TableQuote row;
    row.code = codeOf(record.code(), common::TYPE_STOCK);
    row.latest = storedPrice(record.price());
    row.changeRate = record.pxchangerate();
    row.turnoverRate = record.turnoverratio();
    return row;
}

static common::TableQuote toRow(const blockhqtcp::PKRecord& record) {
    common::TableQuote row;
    row.code = codeOf(record.code(), common::TYPE_BLOCK);
    row.preClose = storedPrice(record.preclose());
    row.open = storedPrice(record.open());
    row.high = storedPrice(record.high());
    row.low = storedPrice(record.low());
    row.latest = storedPrice(record.close());
    row.change = storedPrice(record.pxchange());
    row.changeRate = record.pxchangerate();
    // Without a previous close there is nothing to divide by, and the amplitude keeps its default.
    // All three prices are raw and share one scale, which cancels out.
    if (record.preclose() > 0)
        row.amplitude = (record.high() - record.low()) / record.preclose() * 100.0f;
    row.leadingCode = codeOf(record.topstockcode(), common::TYPE_STOCK);
    row.leadingChangeRate = record.topstockpxchangerate();
    // The server's names are UTF-8 and the row holds GBK, so they are converted before they are
    // copied.
    text::Copy(row.leadingName, Convert::utf8_2_gbk(record.topstockname()));
    row.laggingCode = codeOf(record.lowstockcode(), common::TYPE_STOCK);
    row.laggingChangeRate = record.lowstockpxchangerate();
    text::Copy(row.laggingName, Convert::utf8_2_gbk(record.lowstockname()));
    row.upCount = record.upcount();
    row.downCount = record.downcount();
    row.flatCount = record.flatecount();
    row.limitUpCount = record.topcount();
    row.limitDownCount = record.lowcount();
    row.volume = record.totalvol();
    row.amount = record.totalamt();
    row.turnoverRate = record.turnoverratio();
    row.floatMarketValue = record.circulationvalue();
    row.totalMarketValue = record.marketvalue();
    row.orderRatio = record.entrustrate();
    row.peRatio = record.perate();
    row.pbRatio = record.pbrate();
    return row;
}

std::vector<common::TableQuote> parsePKData(const google::protobuf::RepeatedPtrField<blockhqtcp::PKRecord>& records) {
    std::vector<common::TableQuote> rows = convertAll(records, toRow);
    for (const common::TableQuote& row : rows) {
        std::shared_ptr<common::CodeProperty> property;
        // The write goes through the shared pointer. A close that is already known stays; one of 0
        // takes the row's value, which storedPrice has converted. If the row has 0 as well, the
        // next reply gets another chance.
        if (codeTable().getCodeProperty(row.code, property).ok && property && property->preClose < c_unknownPrice)
            property->preClose = row.preClose;
    }
    return rows;
}
