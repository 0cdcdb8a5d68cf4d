/*
 * Answers three questions about one security: today's money flow by size, the main force over 3, 5
 * and 10 days, and a description of the company. One lambda registers the routes, finds the
 * security by its code and passes its index to the answering function. Both flow answers rest on
 * FlowOfLastDays.
 */
#include "peers/web/CompanyService.h"

#include <cmath>

#include "peers/market/MoneyFlow.h"

namespace peers {

// The sum over the last trading days, today among them.
static MoneyFlow FlowOfLastDays(Market& market, int security, size_t days) {
    // One bar more than the days is asked for, because a day's change needs the close before it:
    // for 3 days, bars 1 to 3 are summed and bar 0 gives only its close. Forward adjustment keeps
    // a split or dividend from looking like a fall. With one bar or none the loop adds nothing.
    const auto bars =
        market.prices.Bars(security, Period::Day, Adjust::Forward, {.count = days + 1}, market.clock.Now());
    MoneyFlow sum;
    for (size_t i = 1; i < bars.size(); ++i) {
        const MoneyFlow day = MoneyFlowOf(market.securities[security], bars[i].date, bars[i].amount,
                                          bars[i].close / bars[i - 1].close - 1);
        for (int size = 0; size < 4; ++size) {
            sum.buy[size] += day.buy[size];
            sum.sell[size] += day.sell[size];
        }
    }
    return sum;
}

static WebReply TodaysFlow(Market& market, int security) {
    constexpr double unit = 10000;
    const MoneyFlow flow = FlowOfLastDays(market, security, 1);
    Json::Value day;
    double all = 0;
    int size = 0;
    // The names follow the indexes of `buy` and `sell`, so their order is fixed; the first two
    // together are the main force.
    for (const std::string name : {"sp", "large", "medium", "little"}) {
        day[name + "_in"] = flow.buy[size] / unit;
        day[name + "_out"] = flow.sell[size] / unit;
        all += flow.buy[size] + flow.sell[size];
        ++size;
    }
    day["main_in"] = (flow.buy[0] + flow.buy[1]) / unit;
    day["main_out"] = (flow.sell[0] + flow.sell[1]) / unit;
    day["main_sub"] = flow.Main() / unit;
    // Four bought shares, then four sold ones, in whole percents of all that moved. Each is
    // rounded by itself, so they need not add up to 100: eight equal parts of 12.5 become 13 each,
    // 104 in all.
    for (const double* side : {flow.buy, flow.sell}) {
        for (size = 0; size < 4; ++size)
            day["percent"].append(std::to_string(all > 0 ? std::lround(100 * side[size] / all) : 0));
    }
    Json::Value reply;
    reply["code"] = 0;
    reply["datas"].append(day);
    return {WriteJson(reply)};
}

static WebReply MainForce(Market& market, int security) {
    Json::Value data;
    for (const size_t days : {3, 5, 10}) {
        const MoneyFlow flow = FlowOfLastDays(market, security, days);
        const std::string ending = std::to_string(days);
        data["capital_inflow_" + ending] = flow.buy[0] + flow.buy[1];
        data["capital_outflow_" + ending] = flow.sell[0] + flow.sell[1];
        data["capital_net_inflow_" + ending] = flow.Main();
        int size = 0;
        // The same four indexes as in TodaysFlow under other names: "large" is index 0 here and
        // index 1 there. These amounts are not divided by ten thousand either.
        for (const std::string name : {"large", "big", "middle", "small"}) {
            data[name + "_buy_amt_" + ending] = flow.buy[size];
            data[name + "_sell_amt_" + ending] = flow.sell[size++];
        }
    }
    return Success(data);
}

static WebReply Particulars(Market& market, int security) {
    const Securities& all = market.securities;
    const Security& stock = all[security];
    Json::Value data;
    data["secu_code"] = stock.code;
    if (stock.kind != Kind::Stock)
        return Success(data);
    // A stock holds its place within a category's list, not an index into all securities, so the
    // lookup takes two steps.
    const auto block = [&all](int category, int position) {
        return all[all.Category(category)[static_cast<size_t>(position)]].name;
    };
    const std::string industry = block(101003, stock.industry), region = block(101001, stock.region);
    std::string blocks = industry + u8"、" + region;
    for (const int position : stock.concepts)
        blocks += u8"、" + block(101002, position);
    data["data"] = blocks;
    data["main_operation_business"] =
        industry + u8"领域相关产品与服务的研发、经营和销售，并为客户提供配套的咨询与技术支持。";
    data["chiname"] = stock.name + u8"股份有限公司";
    // The region's name is cut before the word for block; a name without that word stays whole.
    data["office_address_cn"] =
        region.substr(0, region.find(u8"板块")) + u8"高新区创业大道" + std::to_string(1 + stock.seed % 800) + u8"号";
    return Success(data);
}

void AddCompanyService(WebServer& server, const std::string& flowPath, const std::string& referenceBase,
                       Market& market) {
    const auto add = [&](const std::string& path, const char* key, WebReply (*answer)(Market&, int)) {
        // The handler outlives this call, so it copies `key` and `answer`. It holds the market by
        // reference, so the market must outlive the server.
        server.Add(path, [&market, key, answer](const WebRequest& request) {
            const int security = market.securities.Find(request.Text(key));
            return security < 0 ? Refusal(404, u8"没有这个证券代码") : answer(market, security);
        });
    };
    add(flowPath, "stockCode", TodaysFlow);
    add(referenceBase + "/getMainInformation", "code", MainForce);
    add(referenceBase + "/getModuleInformation", "code", Particulars);
}

}  // namespace peers
