/*
 * Turns the packed records of the quote server into the common types. Each decoder reads its
 * fields one after another from the caller's reader, so the order of the statements is the wire
 * format, and a field left out or swapped would shift all that follow. Prices pass through
 * storedPrice, while amounts and direction codes are brought to the program's own scale and
 * numbering.
 */
#include "marketdata/connection/QuoteRecords.h"

#include <cstdio>

#include "marketdata/connection/CodeTable.h"
#include "outside/sharedon/Convert.h"

static double price(WireReader& reader) {
    return storedPrice(reader.f32());
}

common::DealTick decodeDealTick(WireReader& reader) {
    common::DealTick tick;
    tick.time = reader.u64();
    tick.price = price(reader);
    tick.volume = reader.u32();
    tick.tradeCount = reader.u32();
    const uint32_t direction = reader.u32();
    // The wire's 0 and 1 change places, and any other value becomes 2.
    tick.direction = direction == 0 ? 1 : direction == 1 ? 0 : 2;
    return tick;
}

// The record holds only the minute, so the date and the previous close come from the caller.
common::TimeSharePoint decodeTimeSharePoint(WireReader& reader, uint64_t date, double preClose) {
    common::TimeSharePoint point;
    point.time = barTime(date, reader.u32());
    point.volume = reader.u64();
    point.amount = reader.f64() * 1000.0;
    point.avgPrice = price(reader);
    point.price = price(reader);
    point.preClose = preClose;
    return point;
}

common::KlineBar decodeKline(WireReader& reader) {
    common::KlineBar bar;
    const uint64_t date = reader.u64();
    // The date is read in a statement of its own, because two reads within one call's arguments
    // would have no fixed order.
    bar.time = barTime(date, reader.u32());
    bar.open = price(reader);
    bar.high = price(reader);
    bar.low = price(reader);
    bar.close = price(reader);
    bar.volume = reader.u64();
    bar.amount = reader.f64() * 10000.0;
    bar.turnover = reader.f32();
    return bar;
}

common::CallAuctionItem decodeCallAuction(WireReader& reader) {
    common::CallAuctionItem item;
    item.price = price(reader);
    item.matchedVolume = reader.u64();
    item.unmatchedVolume = reader.u64();
    item.amount = reader.f64() * 10000.0;
    const uint32_t direction = reader.u32();
    // Here the codes start at 1, unlike those of the trades: 1 becomes 0, 2 becomes 1 and the rest
    // 2.
    item.direction = direction == 1 ? 0 : direction == 2 ? 1 : 2;
    item.time = reader.u64();
    return item;
}

common::AfterHoursQuote decodeAfterHours(WireReader& reader) {
    common::AfterHoursQuote row;
    row.code = codeFromWire(reader.text(9));
    row.field1 = reader.u32();
    row.field2 = reader.u64();
    row.field3 = reader.u64();
    row.price = price(reader);
    row.volume = reader.u64();
    // This amount is taken as it comes, without the factor that bars and auctions need.
    row.amount = reader.f64();
    row.field7 = reader.u32();
    row.field8 = reader.u32();
    row.field9 = reader.u64();
    return row;
}

// The event's text can end inside a character of UTF-8: what is left of it would show as a question mark.
static std::string wholeUtf8(std::string text) {
    // Steps back over the continuation bytes to the lead byte of the last character, whose value
    // tells the full length. For the bytes E4 B8 the lead E4 asks for three, only two are there,
    // and both are cut off.
    size_t last = text.size();
    while (last > 0 && (text[last - 1] & 0xC0) == 0x80)
        --last;
    if (last == 0)
        return text;
    const unsigned char lead = text[last - 1];
    const size_t length = lead < 0x80 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    if (text.size() - (last - 1) < length)
        text.resize(last - 1);
    return text;
}

common::ShortTermItem decodeShortTerm(WireReader& reader) {
    common::ShortTermItem item;
    unsigned hours = 0, minutes = 0, seconds = 0;
    // "09:30:05" gives (9 * 100 + 30) * 100 + 5 = 93005. Text that does not yield three numbers
    // leaves the time as it was constructed.
    if (sscanf(reader.text(8).c_str(), "%2u:%2u:%2u", &hours, &minutes, &seconds) == 3)
        item.time = (hours * 100 + minutes) * 100 + seconds;
    item.code = codeFromWire(reader.text(9));
    // The cut must come before the conversion, while the bytes are still UTF-8.
    item.text = Convert::utf8_2_gbk(wholeUtf8(reader.text(16)));
    item.type = reader.u16();
    // Only types 1 to 8 have four more bytes, so reading a value for another type would eat into
    // the next record.
    if (item.type == 1 || item.type == 2)
        item.intValue = reader.i32();
    else if (item.type >= 3 && item.type <= 8)
        item.doubleValue = reader.f32();
    return item;
}
