#include <gtest/gtest.h>

#include "platform/testing/PrintGbk.h"
#include "trade/feedora/Feedora.h"
#include "trade/logic/monitor/ProfitMonitorTask.h"
#include "trade/logic/monitor/StoredTask.h"
#include "trade/model/StockLists.h"

namespace {

const CodeInfo c_stock = CodeInfo::FromText(0x1201, "000001");

MonitorLimit Limit(int kind, double value, int entrustKind = MonitorPrice_Last, double entrustOffset = 0) {
    return {.enabled = 1,
            .offsetKind = kind,
            .offset = value,
            .triggerKind = MonitorPrice_Last,
            .entrustKind = entrustKind,
            .entrustOffset = entrustOffset};
}

MonitorSettings Settings(int direction, MonitorLimit loss, MonitorLimit profit = {}) {
    return {.exchangeType = "2",
            .entrustNo = "7",
            .code = c_stock,
            .direction = direction,
            .stopLoss = loss,
            .takeProfit = profit};
}

CStockEntrustItem Row(const char* status, const char* price = "10.00", const char* exchange = "2", int dealt = 300) {
    CStockEntrustItem row;
    row.SetString("entrust_no", "7");
    row.SetString("exchange_type", exchange);
    row.SetEntrustStatus(status);
    row.SetBusinessPrice(price);
    row.SetBusinessAmount(dealt);
    return row;
}

// The price of the order that the quote brings about; 0: none.
double Judge(const CProfitMonitorTask& task, int last, int bestBuy = 0, const CodeInfo& key = c_stock,
             const StockUserInfo& security = {}) {
    StockQuoteBody body;
    body.block.last = last;
    body.block.buy[0].price = bestBuy;
    const std::string bytes = MakeQuoteRecord(key, body);
    const auto crossing = task.Execute(QuoteReplyRecord{key, bytes.data()}, security);
    return crossing ? crossing->price : 0;
}

TEST(MonitorTask, FiresAtItsLimitAndNotBefore) {
    const struct {
        MonitorSettings settings;
        int scale, last, bestBuy;
        double order;
    } cases[] = {
        {Settings(1, Limit(2, 5)), 1000, 9500, 0, 9.5},
        {Settings(1, Limit(2, 5)), 1000, 9501, 0, 0},
        {Settings(1, Limit(2, 5)), 1000, 0, 9000, 0},
        {Settings(1, Limit(2, 5)), 100, 990, 0, 0},
        {Settings(1, Limit(2, 5)), 100, 950, 0, 9.5},
        {Settings(1, Limit(3, 1.005)), 1000, 1005, 0, 1.005},
        {Settings(1, Limit(1, 1, 6, 0.02)), 1000, 9000, 8990, 8.97},
        {Settings(1, Limit(1, 1, 6, 0.02)), 1000, 9000, 0, 8.98},  // no buyers
        {Settings(1, Limit(1, 1, 5, 20)), 1000, 9000, 0, 9},
        {Settings(1, Limit(1, 1, -1)), 1000, 9000, 0, 0},
        {Settings(1, Limit(2, 5), Limit(2, 10)), 1000, 11000, 0, 11},
        {Settings(1, Limit(2, 5), Limit(2, 10)), 1000, 10999, 0, 0},
        {Settings(2, Limit(1, 0.5, 5, 0.01)), 1000, 10500, 0, 10.51},
        {Settings(2, Limit(1, 0.5), Limit(1, 0.5)), 1000, 10499, 0, 0},
        {Settings(2, {}, Limit(1, 0.5)), 1000, 9500, 0, 9.5},
        {Settings(2, {}, Limit(1, 0.5)), 1000, 0, 0, 0},
        {Settings(0, Limit(3, 9), Limit(3, 9)), 1000, 9000, 0, 0},
    };
    for (const auto& one : cases) {
        CProfitMonitorTask task(1, one.settings);
        const StockUserInfo info{.priceScale = one.scale};
        task.Init(&info);
        ASSERT_EQ(task.Execute(Row("8")), 1);
        EXPECT_NEAR(Judge(task, one.last, one.bestBuy), one.order, 1e-9) << "case " << &one - cases;
    }
}

TEST(MonitorTask, OrdersAtAPriceThatTheExchangeTakes) {
    const struct {
        int direction, decimals, last;
        double offset, order;
    } cases[] = {
        {1, 2, 9500, 0.005, 9.49}, {1, 3, 9500, 0.005, 9.495},  {1, 2, 9500, 0.07, 9.43}, {1, 2, 9050, 0.06, 9},
        {1, 2, 9500, -2, 11},      {2, 2, 10500, 0.005, 10.51}, {2, 2, 10950, 0.06, 11},
    };
    for (const auto& one : cases) {
        CProfitMonitorTask task(1, Settings(one.direction, Limit(2, 5, MonitorPrice_Last, one.offset)));
        const StockUserInfo info{.upperLimit = 11000, .lowerLimit = 9000, .priceScale = 1000, .decimals = one.decimals};
        task.Init(&info);
        task.Execute(Row("8"));
        EXPECT_NEAR(Judge(task, one.last, 0, c_stock, info), one.order, 1e-9) << "case " << &one - cases;
    }
}

TEST(MonitorTask, KnowsItsSecurityAndItsScaleBeforeItJudges) {
    CProfitMonitorTask task(1, Settings(1, Limit(2, 5)));
    task.Init(nullptr);
    task.Execute(Row("8"));
    EXPECT_EQ(Judge(task, 990), 0);
    const StockUserInfo info{.priceScale = 100};
    task.UpdateStockInfo(&info);
    EXPECT_EQ(Judge(task, 990), 0);
    EXPECT_EQ(Judge(task, 900, 0, CodeInfo::FromText(0x1100, "000001")), 0);
    EXPECT_EQ(Judge(task, 900), 9);
}

TEST(MonitorTask, FollowsItsOwnOrderOnly) {
    const struct {
        CStockEntrustItem row;
        int result, state;
    } cases[] = {{Row("7"), 0, 0x1002}, {Row("8", "0"), -1, 0x1002}, {Row("8", "10", "1"), -1, 0x1002},
                 {Row("5"), 1, 0x1003}, {Row("6"), 1, 0x1003},       {Row("6", "0", "2", 0), 1, 4},
                 {Row("9"), 1, 4}};
    for (const auto& one : cases) {
        CProfitMonitorTask task(1, Settings(1, Limit(2, 5)));
        task.SetStopped(true);
        EXPECT_EQ(task.Execute(one.row), one.result) << "case " << &one - cases;
        EXPECT_EQ(task.Values().state, one.state) << "case " << &one - cases;
    }
}

TEST(MonitorTask, ALongTextIsStoredCutBetweenTwoLetters) {
    MonitorValues values;
    for (int i = 0; i < 16; ++i)
        values.stockName += "债";
    EXPECT_EQ(FromStoredRecord(ToStoredRecord(values)).stockName, values.stockName.Left(30));
}

}  // namespace
