#include "peers/web/ReferenceService.h"

#include <cmath>
#include <cstdio>
#include <utility>

#include "peers/market/Calendar.h"
#include "peers/market/Dice.h"

namespace peers {

static std::string DateText(int date) {
    char text[32];
    snprintf(text, sizeof text, "%04d-%02d-%02d", date / 10000, date / 100 % 100, date % 100);
    return text;
}

static const char* SectorOf(const Security& stock) {
    switch (stock.board) {
        case Board::ChiNext:
            return "216003";
        case Board::Star:
            return "216011";
        case Board::Beijing:
            return "216013";
        case Board::Main:
            break;
    }
    return "216001";
}

static Json::Value StockItem(const Securities& securities, const Security& stock) {
    const Security& industry = securities[securities.Category(101003)[static_cast<size_t>(stock.industry)]];
    Json::Value item;
    item["sec_name"] = stock.name;
    item["chispelling"] = stock.initials;
    item["listedsector"] = SectorOf(stock);
    item["td_mkt"] = stock.market;
    item["shdt"] = DateText(stock.listed);
    item["listedstate"] = "213001";
    item["secucategory"] = stock.code[0] == '9' || stock.code[0] == '2' ? "202002" : "202001";
    item["sec_type_code1"] = "212999";
    item["ke_chuang_plate"] = stock.board == Board::Star;
    item["registration_system"] = stock.board != Board::Main;
    item["margin_trading"] = stock.seed % 3 == 0 ? 1 : 0;
    item["profit"] = stock.earnings > 0;
    item["suspension"] = stock.suspended;
    item["up_down_close"] = 1;
    item["conceptual_classi_code"] = industry.code;
    item["conceptual_classi_name"] = industry.name;
    // Flags are the numbers 0 and 1.
    for (Json::Value& member : item) {
        if (member.isBool())
            member = member.asBool() ? 1 : 0;
    }
    return item;
}

static Json::Value FundItem(const Security& fund) {
    Json::Value item;
    item["sec_short_name_cn"] = fund.name;
    item["phonetic_short_name"] = fund.initials;
    item["is_listing"] = 1;
    item["is_delistez"] = 0;
    item["listed_date"] = "2015-01-05";
    item["listed_status_code"] = "109001,109002";
    item["sec_type_code"] = "203001";
    item["fund_invest_type"] = fund.name.find("ETF") != std::string::npos ? "10014" : "10011";
    return item;
}

static Json::Value BondItem(const Security& bond) {
    Json::Value item;
    item["sec_full_name"] = item["sec_short_name_cn"] = bond.name;
    item["phonetic_short_name"] = bond.initials;
    item["is_listing"] = "1";
    item["listed_status_code"] = "213001";
    item["listed_date"] = "2020-01-06";
    item["sec_type"] = bond.limit > 0 ? "204003" : "204001";
    return item;
}

static Json::Value IndexItem(const Security& index) {
    Json::Value item;
    item["index_short_name"] = item["index_name"] = index.name;
    item["phonetic_short_name"] = index.initials;
    item["enable_date"] = "2010-01-04";
    item["index_type_name"] = "1";
    return item;
}

static Json::Value BlockItem(const Security& block, int category) {
    Json::Value item;
    item["conceptual_classi_name"] = block.name;
    item["chispelling"] = block.initials;
    item["list_date"] = "2015-01-05";
    item["category_code"] = std::to_string(category == 101004 ? 102001 : category);  // 102001: the own index family
    return item;
}

static Json::Value BasicData(const Securities& securities) {
    Json::Value data;
    for (const Security& one : securities.All()) {
        const std::string code = one.Text();
        if (securities.Find(code) < 0)
            continue;
        switch (one.kind) {
            case Kind::Stock:
                data["stock"][code] = StockItem(securities, one);
                break;
            case Kind::Fund:
                data["fund"][code] = FundItem(one);
                break;
            case Kind::Bond:
                data["bond"][code] = BondItem(one);
                break;
            case Kind::Index:
                data["index"][code] = IndexItem(one);
                break;
            case Kind::Block:
                break;
        }
    }
    for (const int category : {101001, 101002, 101003, 101004}) {
        for (const int block : securities.Category(category))
            data["block"][securities[block].code] = BlockItem(securities[block], category);
    }
    return data;
}

static Json::Value BlockData(const Securities& securities) {
    Json::Value data(Json::arrayValue);
    const auto add = [&](const std::string& code, const char* type, const std::vector<int>& members) {
        Json::Value item;
        item["code"] = code;
        item["type"] = type;
        item["stocks"] = Json::arrayValue;
        for (const int member : members)
            item["stocks"].append(securities[member].Text());
        data.append(item);
    };
    for (const int category : {101001, 101002, 101003, 101004})
        add(std::to_string(category) + ".BK", "1", securities.Category(category));
    for (const Security& one : securities.All()) {
        if (!one.members.empty())
            add(one.Text(), one.kind == Kind::Block ? "1" : "2", one.members);
    }
    for (const auto& [number, members] : securities.Lists()) {
        if (number > 999000)
            add(std::to_string(number), "3", members);
    }
    return data;
}

static Json::Value Finance(const Security& stock) {
    Dice dice(stock.seed, 9);
    const double profit = stock.earnings * stock.shares, sales = std::abs(profit) * (4 + 8 * dice.Unit());
    const double equity = stock.bookValue * stock.shares, assets = equity * (1.3 + 1.5 * dice.Unit());
    const std::pair<const char*, double> members[] = {{"total_shares", stock.shares},
                                                      {"float_shares_A", stock.floatShares},
                                                      {"float_shares_B", 0},
                                                      {"float_shares_H", 0},
                                                      {"country_shares", std::floor(stock.shares * 0.1)},
                                                      {"sponsor_shares", 0},
                                                      {"legal_person_shares", std::floor(stock.shares * 0.15)},
                                                      {"staff_shares", 0},
                                                      {"total_assets", assets},
                                                      {"total_current_assets", assets * 0.55},
                                                      {"fixed_asset", assets * 0.25},
                                                      {"intangible_assets", assets * 0.05},
                                                      {"total_current_liab", (assets - equity) * 0.7},
                                                      {"total_noncurrent_liab", (assets - equity) * 0.3},
                                                      {"total_quity_atsopc", equity},
                                                      {"capital_reserve", equity * 0.4},
                                                      {"total_revenue", sales},
                                                      {"op", profit * 1.2},
                                                      {"invest_income", profit * 0.04},
                                                      {"non_operating_income_payout", profit * 0.01},
                                                      {"profit_total_amt", profit * 1.21},
                                                      {"net_profit", profit},
                                                      {"profit_after_tax", profit},
                                                      {"f001n", stock.earnings},
                                                      {"np_per_share", stock.bookValue},
                                                      {"roe", stock.earnings / stock.bookValue},
                                                      {"f005n", stock.bookValue * 0.4},
                                                      {"f006n", stock.bookValue * 0.35},
                                                      {"shareholder_equity_ratio", equity / assets}};
    Json::Value data;
    data["report_num"] = u8"2024年一季报";
    for (const auto& [name, value] : members)
        data[name] = value;
    return data;
}

static Json::Value Depth(const Security& stock, const Quote& quote) {
    Dice dice(stock.seed, 10);
    const double profit = stock.earnings * stock.shares;
    Json::Value data = Finance(stock);
    data["report_num"] = u8"一";  // the quarter alone: it stands in a narrow label
    const std::pair<const char*, double> members[] = {
        {"asset_liab_ratio", 1 - data["shareholder_equity_ratio"].asDouble()},
        {"operating_income_yoy", 0.4 * dice.Unit() - 0.1},
        {"total_shares_z", stock.shares * quote.latest},
        {"net_selling_rate", profit / data["total_revenue"].asDouble()},
        {"gross_selling_rate", 0.2 + 0.4 * dice.Unit()},
        {"float_shares", stock.floatShares},
        {"pb", quote.pb},
        {"pe", quote.pe},
        {"float_shares_z", stock.floatShares * quote.latest},
        {"np_growth", 0.5 * dice.Unit() - 0.15}};
    for (const auto& [name, value] : members)
        data[name] = value;
    return data;
}

static Json::Value ExRights(const std::vector<ExRight>& events) {
    Json::Value data(Json::arrayValue);
    for (const ExRight& event : events) {
        Json::Value item;
        item["date"] = event.date;
        item["bonus"] = event.bonus;
        item["rights"] = item["rightsPrice"] = 0;
        item["dividend"] = event.dividend;
        data.append(item);
    }
    return data;
}

void AddReferenceService(WebServer& server, const std::string& base, Market& market) {
    // The two large replies are the same for everybody, until a security changes.
    const auto addLarge = [&](const char* path, Json::Value (*make)(const Securities&)) {
        server.Add(base + path, [&market, make, reply = Success(make(market.securities)),
                                 changes = market.securities.Changes()](const WebRequest&) mutable {
            if (std::exchange(changes, market.securities.Changes()) != market.securities.Changes())
                reply = Success(make(market.securities));
            return reply;
        });
    };
    addLarge("/getBasicData", BasicData);
    addLarge("/getBlockData", BlockData);
    server.Add(base + "/getServerTime", [&market](const WebRequest&) {
        return Success(static_cast<Json::UInt64>(market.clock.UnixMilliseconds()));
    });
    server.Add(base + "/getTradeDays", [](const WebRequest&) {
        Json::Value days(Json::arrayValue);
        for (const int day : TradingDays())
            days.append(day);
        return Success(days);
    });
    const auto add = [&](const char* path, auto&& answer) {
        server.Add(base + path, [&market, answer](const WebRequest& request) {
            const auto code = request.query.find("code");
            const int security = code == request.query.end() ? -1 : market.securities.Find(code->second);
            if (security < 0 || market.securities[security].kind != Kind::Stock)
                return Refusal(404, u8"没有这个股票代码");
            market.Update();
            return Success(answer(security));
        });
    };
    add("/getStockFinance", [&market](int stock) { return Finance(market.securities[stock]); });
    add("/getDeepData", [&market](int stock) { return Depth(market.securities[stock], market.quotes.Of(stock)); });
    add("/getExitRight", [&market](int stock) {
        std::vector<ExRight> events = market.prices.ExRightsOf(stock);
        std::erase_if(events, [&market](const ExRight& event) { return event.date > market.quotes.Now().date; });
        return ExRights(events);
    });
}

}  // namespace peers
