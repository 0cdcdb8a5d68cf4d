#include "config/FindSettings.h"
#include "config/QuoteSys.h"
#include "outside/sharedon/TimeHelper.h"
#include "platform/text/Gbk.h"
#include "tools/tests/played/Fixture.h"
#include "tools/warnings/WarningWnd.h"

namespace {

using testing::UnorderedElementsAre;

IQxQuoteSys& Settings() {
    return *FindSettings(&IQXInterfaceMng::GetQuoteSys);
}

AlterItem Warning(const std::string& name, const std::string& condition,
                  const common::CodeID& code = {common::TYPE_STOCK, common::MARKET_SZ, "000568"}) {
    AlterItem item;
    item.name = name;
    item.category = code.type;
    item.exchange = code.market;
    item.code = code.code;
    item.status = 1;
    item.conditions.Add(condition);
    return item;
}

void StoreWarnings(std::vector<AlterItem>& items) {
    CPtrArray records;
    for (AlterItem& item : items)
        records.Add(&item);
    Settings().SetAlterItems(records);
}

// Ten securities whose bars stay out.
void AddLateOnes(std::vector<AlterItem>& items) {
    for (int block = 801001; block <= 801010; ++block)
        items.push_back(Warning("late", "10305,10393,1,MA,MA5,MA1",
                                {common::TYPE_BLOCK, common::MARKET_BK, std::to_string(block)}));
    PlayedTradingTest::Command("block swallow-next bars 1000");
}

// "name: condition" of each.
std::vector<std::string> Alerts() {
    CStringArray lines;
    Settings().GetAlterResults(&lines);
    std::vector<std::string> alerts;
    for (const CString& line : lines) {
        const std::vector<std::string> parts = text::Split(line.Str(), "\t");
        alerts.push_back(parts.at(1) + ": " + parts.at(3));
    }
    return alerts;
}

}  // namespace

// Its shares have just had a dividend: the unadjusted average of 60 days is above 200, that on the chart is not.
// The alerts do not wait for the other securities, whose bars stay out.
TEST_F(Transfers, WarningsOnIndicatorsFollowTheLinesOfTheChart) {
    std::vector<AlterItem> warnings = {
        Warning("adjusted", "10305,10393,200,MA,MA60"), Warning("stored without a statement", "10305,10393,1,MA,MA5"),
        Warning("another parameter", "10305,10393,1,MA,MA33,MA2"), Warning("gone", "10305,10393,1,MA,MA33")};
    AddLateOnes(warnings);
    StoreWarnings(warnings);
    hand::StepTimers(0);
    Tools().WatchWarnings();
    for (int i = 0; i < 3; ++i)  // finds the lines, then calculates them
        hand::StepTimers(5000);
    Await([] { return Alerts().size() >= 3; });
    hand::ReleaseTimers();
    EXPECT_THAT(Alerts(), UnorderedElementsAre("stored without a statement: MA.MA5 大于等于 1",
                                               "another parameter: MA.MA10 大于等于 1",
                                               "gone: MA.MA33 大于等于 1，指标线已不存在，预警已停止"));
}

// Only the client's clock goes on to the next morning and back: there the servers still tell these figures. What a
// round finds that began before the sleep gives no alert then, and the new day's round does not wait for the old one's
// end.
TEST_F(Transfers, WarningsOnIndicatorsAreNotSpentByYesterdaysFigures) {
    constexpr uint64_t c_atTen = 1718762400000, c_nextMorning = 1718844600000;  // 2024-06-19, 08:50 on the 20th
    std::vector<AlterItem> warnings = {Warning("slept over", "10305,10393,1,MA,MA5,MA1")};
    AddLateOnes(warnings);
    StoreWarnings(warnings);
    Command("quote late 3000");
    Command("quote2 late 3000");
    Tools().ShowWarningSystem(1);
    SendDlgItemMessage(Window("预警"), CWarningWnd::c_startId, BM_CLICK, 0, 0);  // takes the stored ones
    hand::StepTimers(5000);
    TimeHelper::initServerTime(c_nextMorning);
    const auto isAlerted = [] {
        const std::vector<std::string> alerts = Alerts();
        return !alerts.empty() && alerts.front().starts_with("slept over");
    };
    EXPECT_FALSE(hand::WaitUntil(isAlerted, 5000));
    TimeHelper::initServerTime(c_atTen);
    EXPECT_TRUE(Await([&] {
        hand::StepTimers(5000);
        return isAlerted();
    }));
    hand::ReleaseTimers();
}

// The computer may sleep from one close until after the next.
TEST_F(Transfers, WarningsOnIndicatorsAreJudgedAtEachClose) {
    constexpr uint64_t c_afterClose = 1718782200000, c_day = 86400000;  // 2024-06-19 15:30
    std::vector<AlterItem> warnings = {Warning("today", "10305,10394,154,MA,MA5,MA1"),
                                       Warning("tomorrow", "10305,10394,153,MA,MA5,MA1")};
    StoreWarnings(warnings);
    Tools().ShowWarningSystem(1);
    SendDlgItemMessage(Window("预警"), CWarningWnd::c_startId, BM_CLICK, 0, 0);  // takes the stored ones
    const auto closeBrings = [](const char* skip, uint64_t time, const std::string& alert) {
        Command(skip);
        TimeHelper::initServerTime(time);
        return Await([&] {
            hand::StepTimers(5000);
            const std::vector<std::string> alerts = Alerts();
            return !alerts.empty() && alerts.front().starts_with(alert);
        });
    };
    EXPECT_TRUE(closeBrings("skip 330", c_afterClose, "today"));
    EXPECT_TRUE(closeBrings("skip 1440", c_afterClose + c_day, "tomorrow"));
    hand::ReleaseTimers();
}
