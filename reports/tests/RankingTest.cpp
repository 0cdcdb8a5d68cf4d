// The ranking page, its small unit, and the data of the pages beside them.
#include "reports/funds/FilterSetting.h"
#include "reports/holders/MajorityShareholder.h"
#include "reports/ranking/GeneralSort.h"
#include "reports/ranking/GeneralSortUnit.h"
#include "reports/tests/Fixture.h"

namespace {

using GeneralSort = TableTest<CDrawQuoteGeneralSort>;
using SortUnit = TableTest<CDrawQuoteGeneralSortUnit>;

// Two stocks bear the same name here, so only a lookup by code opens the right one from the second
// row.
TEST_F(GeneralSort, AClickOpensTheCodeOfItsRow) {
    Open({});
    Tell(10006, {{"type", "144"}});
    // Belongs to the market shown first. Its answer comes below, after the switch, and must not
    // fill a ranking of the second market.
    const int ofOtherMarket = *market.open.begin();
    Tell(10006, {{"type", "151"}});
    ASSERT_EQ(market.open.size(), 9u);
    EXPECT_EQ(market.Last().codes.at(0).code, "999001");
    EXPECT_EQ(Text(1, 1), "5分钟涨幅排名") << "servers know no other span";
    Answer({9}, ofOtherMarket);
    // Six rows lie between two titles. An answer of seven leaves the ranking blank, down to its
    // first row.
    Answer({1, 2, 3, 4, 5, 6, 7}, *market.open.begin());
    EXPECT_EQ(Text(0, 2), "");
    market.properties[StandInMarket::Stock(6)]->name = "股票5";
    Answer({5, 6}, *market.open.begin());
    hand::Click(host, Place(0, 3));
    EXPECT_EQ(host.said[10003], std::vector<std::string>{"600006"});
}

// The nine rankings fill the columns downwards, three to each, with titles in rows 1, 8 and 15.
// The fifth, counted as 4, stands in column 4 / 3 = 1 under the title in row 1 + 4 % 3 * 7 = 8.
// Ascending ids give the order in which they were asked for.
TEST_F(GeneralSort, EachRankingShowsWhatItRanksBy) {
    Open({});
    Tell(10006, {{"type", "271"}});
    std::string all;
    int ranking = 0;
    // Loops over a copy, since answering may change the set of open requests.
    for (const int id : std::set(market.open)) {
        market.Answer(id, {DifferentFigures(StandInMarket::Stock(5))});
        hand::Settle();
        const int column = ranking / 3, title = 1 + ranking++ % 3 * 7;
        const auto& asked = market.asked.at(id);
        all += Text(column, title) + Text(column, title + 1, 2) + std::to_string(asked.field) +
               (asked.direction == common::SORT_DESCENDING ? " down, " : " up, ");
    }
    EXPECT_EQ(Gbk(all),
              "今日涨幅排名 3.20% 12 down, 今日跌幅排名 3.20% 12 up, 今日振幅排名 9.30% 24 down, "
              "快速涨幅排名 0.60% 21 down, 快速跌幅排名 0.60% 21 up, 今日量比排名 1.40 18 down, "
              "今日委比前几名 -17.90% 16 down, 今日委比后几名 -17.90% 16 up, 今日总金额排名 3.90万 11 down, ");
}

// Only the previous close is known. The rise then reads 0.00%, while the volume ratio (column 1)
// and the amount (column 2), both under the titles in row 15, have no figure at all.
TEST_F(GeneralSort, BeforeTheFirstTradeNothingCostsZero) {
    Open({});
    Tell(10006, {{"type", "271"}});
    for (const int id : std::set(market.open))
        market.Answer(id, {{.code = StandInMarket::Stock(5), .preClose = 10000}});
    hand::Settle();
    for (const auto& [column, row, measure] : {std::tuple(0, 2, " 0.00% "), {1, 16, " - "}, {2, 16, " - "}})
        EXPECT_EQ(std::tuple(Text(column, row, 1), Text(column, row, 2)), std::tuple(" -", measure)) << column;
}

// Without the two speeds seven of nine rankings remain and the later ones move up: the volume
// ratio is fourth and heads column 1, the seventh and last heads column 2, and the place below it
// stays empty.
TEST_F(GeneralSort, BondsAreNotRankedBySpeedsThatNobodySends) {
    Open({});
    Tell(10006, {{"type", "250"}});
    EXPECT_EQ(market.open.size(), 7u);
    for (const int id : market.open)
        EXPECT_NE(market.asked.at(id).field, common::FieldType_RiseSpeed);
    EXPECT_EQ(Text(1, 1), "今日量比排名");
    EXPECT_EQ(Text(2, 8), "");
    Answer({5}, market.lastId);
    EXPECT_EQ(Text(2, 2), "股票5");
}

TEST_F(GeneralSort, ArrowsPassTheTitles) {
    Open({});
    // One walk, each step starting where the last ended. Up from the first cell wraps to the last,
    // row 21 of column 2. Right from there leads to column 0 at the same depth below its title,
    // row 7. Down skips the title in row 8, and left from row 9 reaches the ranking before it, in
    // column 2. The cells can be selected although no answer has come.
    const struct {
        UINT key;
        int column, row;
    } steps[] = {{VK_DOWN, 0, 2}, {VK_UP, 2, 21}, {VK_RIGHT, 0, 7}, {VK_DOWN, 0, 9}, {VK_LEFT, 2, 2}};
    for (const auto& step : steps) {
        table->OnKey(step.key, 1, 0);
        EXPECT_TRUE(table->GetCell(CPoint(step.column, step.row))->flags & CELL_HIGHLIGHT) << step.row;
    }
}

TEST_F(GeneralSort, AKeyForTheMainViewIsAboutWhatIsSelectedHere) {
    Open({});
    Tell(10006, {{"type", "271"}});
    Answer({5, 6, 7}, *market.open.begin());
    // Two steps down select the second security, 600006. F10 and F8 then send one message 10003
    // and two messages 1008 between them.
    for (const UINT key : {VK_DOWN, VK_DOWN, VK_F10, VK_F8})
        table->OnKey(key, 1, 0);
    EXPECT_EQ(host.said[10003], std::vector<std::string>{"600006"});
    EXPECT_EQ(host.said[1008].size(), 2u);
    table->OnKey(VK_F5, 1, 0);
    EXPECT_EQ(host.said[1008].back(), "600006");
    EXPECT_EQ(host.said[10003].size(), 1u) << "else the chart would be opened before the key swaps it";
}

// The click opens 600006 and Return opens it again from row 2, where the new order has put it.
// Once an answer lacks it, Return sends nothing, so the count stays at 2.
TEST_F(GeneralSort, TheSelectionFollowsItsSecurityUntilThatIsNotRanked) {
    Open({});
    Tell(10006, {{"type", "271"}});
    const int ranking = *market.open.begin();
    Answer({5, 6, 7}, ranking);
    hand::Click(host, Place(0, 3));
    Answer({6, 7, 5}, ranking);
    table->OnKey(VK_RETURN, 1, 0);
    EXPECT_EQ(host.said[10003], (std::vector<std::string>{"600006", "600006"}));
    EXPECT_TRUE(table->GetCell(CPoint(0, 2))->flags & CELL_HIGHLIGHT);
    Answer({5, 7, 8}, ranking);
    table->OnKey(VK_RETURN, 1, 0);
    EXPECT_EQ(host.said[10003].size(), 2u);
}

// Rows count from 0 here, as there is no title row. The click only selects: the single message
// comes from Return.
TEST_F(SortUnit, TheSelectionFollowsItsSecurityUntilThatIsNotRanked) {
    Open({{"code", "999006.OTHER.block"}});
    Answer({5, 6, 7});
    hand::Click(host, Place(0, 1));
    Answer({6, 7, 5});
    EXPECT_EQ(table->GetLastActiveRow(), 0);
    table->OnKey(VK_RETURN, 1, 0);
    EXPECT_EQ(host.said[10003], std::vector<std::string>{"600006"});
    Answer({5, 7, 8});
    table->OnKey(VK_RETURN, 1, 0);
    EXPECT_EQ(host.said[10003].size(), 1u);
}

// The weaker half is answered first and must begin at row 7 although the rows above it are still
// blank. Later an answer for that half alone must leave the stronger one's stock in row 0.
TEST_F(SortUnit, EachHalfKeepsItsSide) {
    Open({{"code", "999006.OTHER.block"}, {"title", "沪A涨跌榜"}});
    const int weakest = *market.open.begin(), strongest = market.lastId;
    table->SetRect(CRect(0, 0, 200, 28 + 15 * 18));
    Answer({8, 9}, weakest);
    EXPECT_EQ(Text(0, 7), "股票8");
    Answer({5}, strongest);
    EXPECT_EQ(Text(0, 0, 2), "+5.00% ");
    table->GetRequestData(nullptr, nullptr, TRUE);
    Answer({7}, weakest);
    EXPECT_EQ(Text(0, 0), "股票5");
    EXPECT_EQ(TitleKeyboardCommand({common::TYPE_BLOCK, common::MARKET_SZ, "STAR"}, 12), 188);
}

TEST(Holders, AMissingFigureIsNotTheLastHolders) {
    // The second entry lacks type and ratio and has a negative count; the third is no object at
    // all. Both still yield a holder, and neither may inherit the 1.5 and 70 of the first.
    const auto holders =
        ParseMajorityShareholderData(
            R"({"data": [{"typesSecuritiesType": "SHEBAO", "heldRatio": 1.5, "numberSharesHeld": 70}, {"numberSharesHeld": -1}, 3]})")
            .value();
    ASSERT_EQ(holders.size(), 3u);
    EXPECT_EQ(std::tuple(holders[0].type, *holders[0].ratio, *holders[0].shares), std::tuple(3, 1.5, 70u));
    EXPECT_EQ(holders[1].type, 4);
    EXPECT_FALSE(holders[1].ratio || holders[1].shares);
}

// An ill service is asked again; no holders are an answer, and holders are one whatever the code.
TEST(Holders, AreUnknownOnlyAfterAFailure) {
    // Three kinds of failure: a reply that is no JSON, an error code beside an empty list, and an
    // error without any list.
    for (const char* reply : {"<html>", R"({"code":503,"msg":"busy","data":[]})", R"({"status":500,"error":"x"})"})
        EXPECT_FALSE(ParseMajorityShareholderData(reply)) << reply;
    for (const char* reply : {R"({"code":0,"data":null})", R"({"data":[]})", R"({"code":200,"data":[{}]})"})
        EXPECT_TRUE(ParseMajorityShareholderData(reply)) << reply;
}

TEST(FundFilters, AreStoredAlsoWithoutTheirFile) {
    UseTestInstallation();
    // 6 is toggled twice and so ends as it began, and 7 leaves no entry in the loaded map either.
    for (const int number : {3, 1, 7, 6, 6})
        EXPECT_TRUE(ToggleFilterSetting(number));
    EXPECT_EQ(LoadFilterSetting(), (std::map<std::string, bool>{{"ST股", true}, {"新股", true}}));
    // The installation serves the whole process, so both filters are switched back for the tests
    // that follow.
    ToggleFilterSetting(3);
    ToggleFilterSetting(1);
}

}  // namespace
