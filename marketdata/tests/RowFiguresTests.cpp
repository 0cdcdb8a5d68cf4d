// Every figure that a server sends for a row has a value of its own here: two that change places are noticed.
#include <gtest/gtest.h>

#include "marketdata/connection/QuoteRecords.h"
#include "marketdata/connection/TableQuoteDecoder.h"
#include "marketdata/services/BlockRecords.h"
#include "marketdata/tests/FakeServices.h"
#include "marketdata/tests/RowFigures.h"

namespace {

// As a packed record holds them: p a price, f and d floats of 4 and 8 bytes, w, u, i and l whole numbers of 2, 4, 4 and
// 8 bytes, - bytes that nobody reads.
struct Field {
    // The key in Figures; a field of several levels gets the number of the level behind it.
    const char* name;
    char type;
    // For '-' the number of bytes to skip, otherwise the number of values in a row: "buyPrice"
    // with 5 stands for buyPrice1 to buyPrice5.
    int count = 1;
};

// One kind of record with its fields in the order in which they are packed. An entry in the wrong
// place shifts what is expected of the fields behind it.
struct Snapshot {
    SnapshotKind kind;
    std::vector<Field> fields;
    // Percent of the range from low to high against preClose. For the index the test packs
    // preClose 1, high 3 and low 4, so (3 - 4) / 1 * 100 is -100. 0 means that the record carries
    // the amplitude itself or has none.
    double amplitude = 0;  // worked out from others
};

// Highest byte first: 1 in two bytes is 00 01.
void AppendNumber(std::string& record, uint64_t value, int size) {
    for (int shift = 8 * (size - 1); shift >= 0; shift -= 8)
        record += static_cast<char>(value >> shift);
}

// Copies the bytes as they lie in memory, so floats have the byte order of the machine, unlike the
// whole numbers above.
template <class Float>
void AppendFloat(std::string& record, Float value) {
    record.append(reinterpret_cast<const char*>(&value), sizeof value);
}

// This stretch and the two below it are shared by several kinds of record, in the same order in
// each.
const std::vector<Field> c_book = {{"buyPrice", 'p', 5},   {"buyVolume", 'u', 5},  {"sellPrice", 'p', 5},
                                   {"sellVolume", 'u', 5}, {"totalBuyVolume", 'l'}, {"totalSellVolume", 'l'},
                                   {"orderRatio", 'f'},    {"orderDiff", 'i'},      {"volumeRatio", 'f'},
                                   {"averagePrice", 'p'}};
const std::vector<Field> c_range = {{"open", 'p'},   {"high", 'p'},   {"low", 'p'},
                                    {"latest", 'p'}, {"volume", 'l'}, {"amount", 'd'}};
const std::vector<Field> c_limits = {{"preClose", 'p'},   {"limitUpPrice", 'p'}, {"limitDownPrice", 'p'},
                                     {"lastVolume", 'u'}, {"outerVolume", 'l'},  {"innerVolume", 'l'}};

// Strings the parts together in the order given; that order is the layout of the record.
std::vector<Field> Joined(std::initializer_list<std::vector<Field>> parts) {
    std::vector<Field> fields;
    for (const std::vector<Field>& part : parts)
        fields.insert(fields.end(), part.begin(), part.end());
    return fields;
}

TEST(RowFigures, OfThePackedRecordsStandInTheirPlaces) {
    const FakeCodeTable codes;
    const Snapshot snapshots[] = {
        {SNAPSHOT_INDEX,
         Joined({{{"preClose", 'p'}},
                 c_range,
                 {{"change", 'p'},
                  {"changeRate", 'f'},
                  {"indexWord", 'w'},
                  {"upCount", 'u'},
                  {"downCount", 'u'},
                  {"flatCount", 'u'},
                  {"", '-', 46},
                  {"outerVolume", 'l'},
                  {"innerVolume", 'l'},
                  {"totalBuyVolume", 'l'},
                  {"totalSellVolume", 'l'},
                  {"orderRatio", 'f'},
                  {"orderDiff", 'i'},
                  {"turnoverRate", 'f'},
                  {"volumeRatio", 'f'},
                  {"totalMarketValue", 'd'},
                  {"floatMarketValue", 'd'},
                  {"quoteTime", 'l'}}}),
         -100},
        {SNAPSHOT_STOCK, Joined({c_limits,
                                 c_range,
                                 {{"change", 'p'}, {"changeRate", 'f'}},
                                 c_book,
                                 {{"turnoverRate", 'f'},
                                  {"riseSpeed", 'f'},
                                  {"pbRatio", 'f'},
                                  {"peRatio", 'f'},
                                  {"amplitude", 'f'},
                                  {"totalMarketValue", 'd'},
                                  {"floatMarketValue", 'd'},
                                  {"quoteTime", 'l'}}})},
        {SNAPSHOT_FUND, Joined({c_limits,
                                c_range,
                                {{"iopv", 'f'}, {"change", 'p'}, {"changeRate", 'f'}},
                                c_book,
                                {{"riseSpeed", 'f'}, {"amplitude", 'f'}, {"quoteTime", 'l'}}})},
        {SNAPSHOT_BOND,
         Joined({{{"preClose", 'p'}, {"lastVolume", 'u'}, {"outerVolume", 'l'}, {"innerVolume", 'l'}},
                 c_range,
                 {{"change", 'p'}, {"changeRate", 'f'}},
                 c_book,
                 {{"amplitude", 'f'}, {"quoteTime", 'l'}}})}};
    for (const Snapshot& snapshot : snapshots) {
        // The packed record opens with its code, and the figures follow directly behind it.
        std::string body, record = "600000.SH";
        Figures expected;
        if (snapshot.amplitude != 0)
            expected["amplitude"] = snapshot.amplitude;
        int value = 0;
        for (const Field& field : snapshot.fields) {
            for (int i = 0; i < field.count; ++i) {
                // Filler that is not zero: a decoder that reads it by mistake produces a figure
                // that `expected` does not have. It uses up no value.
                if (field.type == '-') {
                    record += '\x7f';
                    continue;
                }
                // Counts on through the whole record, so no two figures share a value. Prices are
                // expected in thousandths: in a stock's record preClose is 1 and becomes 1000,
                // lastVolume is the fourth and stays 4.
                ++value;
                expected[field.count == 1 ? field.name : field.name + std::to_string(i + 1)] =
                    field.type == 'p' ? value * 1000 : value;
                if (field.type == 'p' || field.type == 'f')
                    AppendFloat(record, static_cast<float>(value));
                else if (field.type == 'd')
                    AppendFloat(record, static_cast<double>(value));
                else
                    AppendNumber(record, static_cast<uint64_t>(value),
                                 field.type == 'w' ? 2 : field.type == 'l' ? 8 : 4);
            }
        }
        // Two numbers of two bytes stand ahead of the record, the second being the kind, by which
        // the layout is told.
        AppendNumber(body, 1, 2);
        AppendNumber(body, snapshot.kind, 2);
        std::vector<common::TableQuote> rows;
        decodeTableQuote(body + record, rows);
        // An assertion, as rows[0] below must exist.
        ASSERT_EQ(rows.size(), 1u) << snapshot.kind;
        // Equal maps mean more than that the sent figures arrived: nothing else in the row may be
        // filled either.
        EXPECT_EQ(FiguresOf(rows[0]), expected) << snapshot.kind;
    }
}

TEST(RowFigures, OfBlocksStandInTheirPlaces) {
    const FakeCodeTable codes;
    google::protobuf::RepeatedPtrField<blockhqtcp::PKRecord> records;
    blockhqtcp::PKRecord& record = *records.Add();
    // The setters up to lowstockpxchangerate take 1 to 9 from here, and those after it go on from
    // 10, so again no value comes twice.
    float value = 0;
    record.set_preclose(++value);
    record.set_high(++value);
    record.set_low(++value);
    record.set_open(++value);
    record.set_close(++value);
    record.set_pxchange(++value);
    record.set_pxchangerate(++value);
    record.set_topstockpxchangerate(++value);
    record.set_lowstockpxchangerate(++value);
    record.set_totalamt(10);
    record.set_totalvol(11);
    record.set_turnoverratio(12);
    record.set_circulationvalue(13);
    record.set_marketvalue(14);
    record.set_entrustrate(15);
    record.set_perate(16);
    record.set_pbrate(17);
    record.set_upcount(18);
    record.set_downcount(19);
    record.set_flatecount(20);
    record.set_topcount(21);
    record.set_lowcount(22);
    // Prices and the change come out in thousandths, rates and counts as sent. The amplitude is
    // worked out: high 2 less low 3, against preClose 1, gives -100. at(0) throws when there is no
    // row, which fails the test cleanly.
    EXPECT_EQ(FiguresOf(parsePKData(records).at(0)),
              (Figures{{"preClose", 1000},       {"high", 2000},           {"low", 3000},
                       {"open", 4000},           {"latest", 5000},         {"change", 6000},
                       {"changeRate", 7},        {"leadingChangeRate", 8}, {"laggingChangeRate", 9},
                       {"amount", 10},           {"volume", 11},           {"turnoverRate", 12},
                       {"floatMarketValue", 13}, {"totalMarketValue", 14}, {"orderRatio", 15},
                       {"peRatio", 16},          {"pbRatio", 17},          {"upCount", 18},
                       {"downCount", 19},        {"flatCount", 20},        {"limitUpCount", 21},
                       {"limitDownCount", 22},   {"amplitude", -100}}));
}

// Single precision has no 129.99, and bars, minutes and rows are compared with each other.
TEST(Prices, AreThoseOfTheExchangeWhicheverWayTheyCome) {
    const FakeCodeTable codes;
    // Prices that single precision holds inexactly. 16500.37 becomes about 16500.3701, in
    // thousandths 16500370.1, and has to be stored as 16500370.
    for (const double price : {1.004, 8.19, 38.4, 129.99, 1999.99, 16500.37}) {
        const auto sent = static_cast<float>(price);
        // In a trade eight bytes come ahead of the price; zeros will do, as just the price is
        // looked at.
        std::string record = "600000.SH", trade(8, '\0');
        AppendFloat(record, sent);
        AppendFloat(trade, sent);
        common::TableQuote row;
        // The record ends after its first figure, preClose, the one compared below.
        decodeIndexQuote(row, WireReader(record.data(), record.size()));
        blockhqtcp::KlineRecord bar;
        bar.set_close(sent);
        blockhqtcp::TrendRecord minute;
        minute.set_preclose(sent);
        WireReader reader(trade.data(), trade.size());
        // The same price by four ways: a row, a bar, a minute and a single trade. They must agree
        // exactly, hence the comparison without tolerance.
        for (const double stored :
             {row.preClose, toBar(bar).close, toPoint(minute).preClose, decodeDealTick(reader).price})
            EXPECT_EQ(stored, std::round(price * 1000)) << price;
    }
    blockhqtcp::TrendRecord minute;
    // An average is not a step of the exchange: 12.34567 stays about 12345.67 in thousandths and
    // is not rounded to 12346.
    minute.set_avgprice(12.34567f);
    EXPECT_EQ(toPoint(minute).avgPrice, 12.34567f * 1000.0) << "finer than a price";
}

}  // namespace
