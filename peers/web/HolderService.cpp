/*
 * Answers a stock code with ten fixed holder names, whose shares are worked out from the stock's
 * seed and so stay the same at each request. The client sends the code without its exchange, so
 * the handler tries the endings in turn.
 */
#include "peers/web/HolderService.h"

#include <cmath>

namespace peers {

static Json::Value HoldersOf(const Security& stock) {
    constexpr struct {
        const char* name;
        const char* type;
    } holders[] = {
        {u8"恒远控股集团有限公司", "QT"}, {u8"华川成长混合基金", "519001"}, {u8"社保基金一零八组合", "SHEBAO"},
        {u8"安和人寿保险公司", "519002"}, {u8"北辰环球资产管理", "519003"}, {u8"嘉禾价值精选基金", "519001"},
        {u8"南湖产业投资有限公司", "QT"}, {u8"天成稳健配置基金", "519001"}, {u8"云峰财产保险公司", "519002"},
        {u8"长河资本管理有限公司", "QT"},
    };
    Json::Value list(Json::arrayValue);
    // A remainder of 800 gives the first holder 20 percent, the second 11 and the third 6.05. Even
    // from the highest start, 35.99, the ten stay below 80 percent together.
    double ratio = 12 + stock.seed % 2400 / 100.0;
    for (const auto& holder : holders) {
        Json::Value item;
        item["holderId"] = std::to_string(70001 + list.size());
        item["holderName"] = holder.name;
        item["typesSecuritiesType"] = holder.type;
        item["heldRatio"] = std::round(ratio * 100) / 100;
        item["numberSharesHeld"] = static_cast<Json::UInt64>(stock.floatShares * ratio / 100);
        item["shareCtgry"] = u8"流通A股";
        list.append(item);
        ratio *= 0.55;
    }
    return list;
}

void AddHolderService(WebServer& server, Market& market) {
    server.Add("/bussmacd/hlzz/kline/detailForFlowGd", [&market](const WebRequest& request) {
        const Json::Value body = request.Json();
        const std::string code = body.isObject() && body["secCode"].isString() ? body["secCode"].asString() : "";
        // The kind is checked too, because an index on one exchange can have the same number as a
        // stock on another, as 000001 does.
        for (const char* exchange : {".SH", ".SZ", ".BJ"}) {
            const int found = market.securities.Find(code + exchange);
            if (found >= 0 && market.securities[found].kind == Kind::Stock)
                return Success(HoldersOf(market.securities[found]));
        }
        // An unknown code is answered with an empty list, not refused.
        return Success(Json::Value(Json::arrayValue));
    });
}

}  // namespace peers
