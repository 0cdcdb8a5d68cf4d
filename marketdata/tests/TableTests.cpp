/*
 * Checks how rows of quotes are ranked, and how TableBatch turns one page of a table into server
 * requests and their answers back into that page. The ranking tests sort small hand-made rows and
 * compare the order of the codes. The tests that need answers build a batch, let plan give each
 * request an id, pass rows to update under those ids and read page. That is why plan is called
 * before update even where its text is not used.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "marketdata/connection/TableBatch.h"
#include "marketdata/connection/TableQuoteSort.h"
#include "marketdata/tests/FakeServices.h"

using common::TableQuote;

static TableQuote row(const std::string& code, double latest) {
    TableQuote row;
    row.code = codeOf(code);
    row.latest = latest;
    return row;
}

static std::string codesOf(const std::vector<TableQuote>& rows) {
    std::string codes;
    for (const TableQuote& row : rows)
        codes += row.code.code + " ";
    return codes;
}

TEST(TableQuoteSort, PutsWhatIsNoNumberLast) {
    const std::vector<TableQuote> rows = {row("1.SH", 5), row("2.SH", NAN), row("3.SH", 9), row("4.SH", 1)};
    std::vector<TableQuote> sorted = rows;
    sortTableQuotes(common::FieldType_Latest, common::SORT_DESCENDING, sorted);
    EXPECT_EQ(codesOf(sorted), "3 1 4 2 ");
    sortTableQuotes(common::FieldType_Latest, common::SORT_ASCENDING, sorted);
    EXPECT_EQ(codesOf(sorted), "4 1 3 2 ");
    sortTableQuotes(common::FieldType_Code, common::SORT_ASCENDING, sorted);
    EXPECT_EQ(codesOf(sorted), "1 2 3 4 ");
    sortTableQuotes(common::FieldType_Latest, common::SORT_KEEP, sorted);
    sortTableQuotes(common::FieldType_Unsorted, common::SORT_DESCENDING, sorted);
    EXPECT_EQ(codesOf(sorted), "1 2 3 4 ");
}

// Bonds are traded in lots of 10.
TEST(TableQuoteSort, ComparesWhatTablesShow) {
    // The raw figures favour the stock, 500 against 400, but 400 in lots of 10 shows as 40. The
    // bond must come first even in descending order, so ranking goes by the shown figure and not
    // by the stored one.
    TableQuote stock = row("1.SH.stock", 0), bond = row("2.SH.bond", 0);
    for (const auto figure : {&TableQuote::volume, &TableQuote::outerVolume, &TableQuote::innerVolume,
                              &TableQuote::totalBuyVolume, &TableQuote::totalSellVolume}) {
        stock.*figure = 500;
        bond.*figure = 400;
    }
    stock.lastVolume = 500;
    bond.lastVolume = 400;
    // Only the stock gets a first level here, and a large one. The bond still has to lead for
    // FieldType_BuyVolume and FieldType_SellVolume, so these fields may not be ranked by that
    // level.
    stock.buyVolume[0] = stock.sellVolume[0] = 100000;
    stock.limitUpPrice = 999999999000;
    bond.limitUpPrice = 11000;
    for (const int field : {common::FieldType_Volume, common::FieldType_OuterVolume, common::FieldType_InnerVolume,
                            common::FieldType_LastVolume, common::FieldType_BuyVolume, common::FieldType_SellVolume,
                            common::FieldType_LimitUpPrice}) {
        std::vector<TableQuote> sorted = {stock, bond};
        sortTableQuotes(field, common::SORT_DESCENDING, sorted);
        EXPECT_EQ(codesOf(sorted), "2 1 ") << field;
    }
}

// Gives the requests of a batch the ids 0, 1, 2 ... and names them: kind, then page x rows.
static std::string plan(TableBatch& batch) {
    std::string plan;
    int id = 0;
    for (TableBatch::Query& query : batch.queries()) {
        // The kind is used as an index, so its first four values have to keep the order of these
        // letters.
        plan += "BSMO"[query.kind];
        for (TableBatch::Request& request : query.requests) {
            request.serverRequestId = id++;
            plan += std::to_string(request.pageIndex) + "x" + std::to_string(request.pageSize) + " ";
        }
    }
    return plan;
}

static std::vector<common::CodeID> stocks(int count) {
    std::vector<common::CodeID> codes;
    for (int i = 0; i < count; ++i)
        codes.push_back(codeOf(std::to_string(600000 + i) + ".SH.stock"));
    return codes;
}

TEST(TableBatch, AsksForThePageInRequestsOfAtMostTwoHundredRows) {
    const common::CodeID block = codeOf("999006.OTHER.block");
    struct {
        std::vector<common::CodeID> codes;
        int pageSize, pageIndex;
        // Pages count from 0. Page 1 of 500 rows is rows 500 to 999; requests of 200 rows begin at
        // multiples of 200, so pages 2, 3 and 4 are asked for, which cover 400 to 999. For 250
        // stocks two requests are enough, though the page could hold 1000.
        const char* plan;
        int direction = common::SORT_DESCENDING;
        int field = common::FieldType_Latest;
    } cases[] = {
        {{block}, 50, 3, "B3x50 "},
        {{block}, 500, 1, "B2x200 3x200 4x200 "},
        {{block, block}, 50, 1, "B0x100 B0x100 "},  // merged here: all rows up to the page's end
        {stocks(250), 1000, 0, "S0x200 1x200 "},
        {stocks(1), 50, 0, "O0x0 "},
        {stocks(450), 450, 0, "S0x200 S0x200 S0x200 ", common::SORT_KEEP},  // each names only its own
        {{codeOf("1.SH.stock"), codeOf("2.SH.index")}, 50, 0, "M0x0 "},
        {stocks(200), 50, 1, "M0x0 ", common::SORT_DESCENDING, common::FieldType_BuyVolume},  // ranked here
        {stocks(201), 50, 1, "S1x50 ", common::SORT_DESCENDING, common::FieldType_BuyVolume},
        {stocks(2), 50, 0, "S0x50 ", common::SORT_KEEP, common::FieldType_BuyVolume},
    };
    // The cases with 200 and 201 stocks mark the limit for FieldType_BuyVolume: 200 are fetched
    // whole and ranked by the batch, while for 201 the server is asked for the one ranked page.
    for (const auto& test : cases) {
        TableBatch batch({test.direction, test.field, test.codes, test.pageSize, test.pageIndex});
        EXPECT_EQ(plan(batch), test.plan);
    }
}

TEST(TableBatch, CutsExactlyTheAskedPage) {
    const std::vector<common::CodeID> codes = {codeOf("1.SH.stock"), codeOf("2.SH.index"), codeOf("3.SH.fund")};
    struct {
        int direction, pageSize, pageIndex;
        const char* page;
    } cases[] = {
        {common::SORT_KEEP, 2, 0, "1 2 "},     {common::SORT_KEEP, 2, 1, "3 "},
        {common::SORT_KEEP, 2, 2, ""},         {common::SORT_DESCENDING, 2, 0, "2 1 "},
        {common::SORT_DESCENDING, 2, 1, "3 "}, {common::SORT_ASCENDING, 5, 0, "3 1 2 "},
    };
    for (const auto& test : cases) {
        TableBatch batch({test.direction, common::FieldType_Latest, codes, test.pageSize, test.pageIndex});
        plan(batch);
        EXPECT_EQ(codesOf(batch.page()), "") << "nothing has been answered";
        // The fund still takes its place on the page. Ascending puts it before 5 and 9, descending
        // after them, so its missing price ranks as a small number and not like NAN, which would
        // be last both ways.
        ASSERT_TRUE(batch.update(0, {row("1.SH.stock", 5), row("2.SH.index", 9)}));  // the fund has no answer
        EXPECT_EQ(codesOf(batch.page()), test.page) << test.direction << " " << test.pageIndex;
    }
}

TEST(TableBatch, MergesTheAnswersOfSeveralQueries) {
    const std::vector<common::CodeID> codes = {codeOf("3.SH"), codeOf("999006.OTHER.block"), codeOf("1.SH")};
    TableBatch sorted({common::SORT_DESCENDING, common::FieldType_Latest, codes, 2, 1});
    TableBatch kept({common::SORT_KEEP, common::FieldType_Latest, codes, 10, 0});
    for (TableBatch* batch : {&sorted, &kept}) {
        // The block's query comes first, so id 0 is its request and id 1 that of the two single
        // codes. Id 2 belongs to nothing, and update has to say so.
        EXPECT_EQ(plan(*batch).substr(0, 1), "B");
        batch->update(0, {row("7.SH", 7), row("8.SH", 8)});
        batch->update(1, {row("1.SH", 1), row("3.SH", 9)});
        EXPECT_FALSE(batch->update(2, {}));
    }
    EXPECT_EQ(codesOf(sorted.page()), "7 1 ");
    EXPECT_EQ(codesOf(kept.page()), "3 7 8 1 ") << "a block stands for its members";
}

TEST(TableBatch, KeepsAWholeTableTogetherThatIsAskedForInParts) {
    TableBatch batch({common::SORT_KEEP, common::FieldType_Unsorted, stocks(250), 250, 0});
    plan(batch);
    // Request 0 holds the first 200 stocks and request 1 the other 50. The later part arrives
    // first and is shown alone; when the earlier one comes, its rows go in front.
    batch.update(1, {row("600201.SH.stock", 1)});
    EXPECT_EQ(codesOf(batch.page()), "600201 ");
    batch.update(0, {row("600000.SH.stock", 1), row("600199.SH.stock", 1)});
    EXPECT_EQ(codesOf(batch.page()), "600000 600199 600201 ");
}

TEST(TableBatch, ShowsASecurityOnceThatMovedBetweenTwoAnswers) {
    TableBatch batch({common::SORT_DESCENDING, common::FieldType_Latest, stocks(400), 400, 0});
    plan(batch);
    // 2.SH ends the first answer and, fallen from 8 to 7, begins the second.
    batch.update(0, {row("1.SH", 9), row("2.SH", 8)});
    batch.update(1, {row("2.SH", 7), row("3.SH", 6)});
    EXPECT_EQ(codesOf(batch.page()), "1 2 3 ");
}
