#include "config/FindSettings.h"
#include "config/QuoteSys.h"
#include "platform/text/Gbk.h"
#include "tools/tests/played/Fixture.h"

namespace {

using testing::UnorderedElementsAre;

IQxQuoteSys& Settings() {
    return *FindSettings(&IQXInterfaceMng::GetQuoteSys);
}

void StoreWarnings(const std::map<std::string, std::string>& conditions) {
    std::vector<AlterItem> items;
    for (const auto& [name, condition] : conditions) {
        AlterItem& item = items.emplace_back();
        item.name = name;
        item.category = common::TYPE_STOCK;
        item.exchange = common::MARKET_SZ;
        item.code = "000568";
        item.status = 1;
        item.conditions.Add(condition);
    }
    CPtrArray records;
    for (AlterItem& item : items)
        records.Add(&item);
    Settings().SetAlterItems(records);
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
TEST_F(Transfers, WarningsOnIndicatorsFollowTheLinesOfTheChart) {
    StoreWarnings({{"adjusted", "10305,10393,200,MA,MA60"},
                   {"stored without a statement", "10305,10393,1,MA,MA5"},
                   {"another parameter", "10305,10393,1,MA,MA33,MA2"},
                   {"gone", "10305,10393,1,MA,MA33"}});
    hand::StepTimers(0);
    Tools().ShowWarningSystem(0);
    for (int i = 0; i < 3; ++i)  // finds the lines, then calculates them
        hand::StepTimers(5000);
    Await([] { return Alerts().size() >= 3; });
    hand::ReleaseTimers();
    EXPECT_THAT(Alerts(), UnorderedElementsAre("stored without a statement: MA.MA5 大于等于 1",
                                               "another parameter: MA.MA10 大于等于 1",
                                               "gone: MA.MA33 大于等于 1，指标线已不存在，预警已停止"));
}
