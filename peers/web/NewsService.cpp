#include "peers/web/NewsService.h"

#include <algorithm>
#include <cstdio>
#include <span>

#include "peers/market/Calendar.h"
#include "peers/market/Dice.h"

namespace peers {

namespace {

constexpr int c_minutesOfWholeDay = 24 * 60, c_firstMinute = 7 * 60, c_lastMinute = 22 * 60;
constexpr size_t c_listLength = 50;

// Each headline follows the name of a block or a stock.
constexpr const char* c_hotspots[] = {
    u8"板块盘中异动，多只个股成交放大", u8"行业景气度回升，机构看好下半年表现", u8"板块获资金关注，龙头股交投活跃",
    u8"迎来政策支持，产业链有望受益",   u8"板块估值处于历史低位，配置价值显现", u8"行业半年报前瞻：业绩分化或将延续",
    u8"板块轮动加快，短线注意追高风险", u8"行业峰会召开，新技术路线受到关注",   u8"板块成交占比上升，市场分歧加大",
    u8"行业数据出炉，需求端边际改善",   u8"龙头加快海外布局，出口订单增长"};
constexpr const char* c_briefs[] = {
    u8"：签订日常经营重大合同",       u8"：拟以自有资金回购股份", u8"：控股股东计划增持公司股份",
    u8"：新建生产线进入试运行阶段",   u8"：获得多项发明专利授权", u8"：今日接待多家机构调研",
    u8"：子公司取得高新技术企业认定", u8"：目前生产经营情况正常", u8"：拟与合作方共同设立产业基金"};
constexpr const char* c_companyNews[] = {u8"发布年度权益分派实施公告",
                                         u8"召开业绩说明会，回应投资者关切",
                                         u8"获机构首次覆盖，给予“增持”评级",
                                         u8"融资余额连续三日变动居前",
                                         u8"董事会审议通过对外投资议案",
                                         u8"披露最新股东户数",
                                         u8"发布投资者关系活动记录",
                                         u8"一季报点评：主业稳健，费用率下降",
                                         u8"公布股份回购进展",
                                         u8"将于下周召开临时股东大会",
                                         u8"发布可持续发展报告"};
constexpr const char* c_notices[] = {
    u8"：董事会决议公告", u8"：关于召开股东大会的通知", u8"：权益分派实施公告",          u8"：关于股份回购进展的公告",
    u8"：季度报告",       u8"：关于对外投资的公告",     u8"：关于续聘会计师事务所的公告"};
constexpr const char* c_reports[] = {u8"：业绩符合预期，维持“增持”评级", u8"：主业稳健，新业务打开空间",
                                     u8"：盈利能力持续改善", u8"：行业需求回暖，份额稳步提升", u8"：深度报告"};

// A row of items, one in every so many minutes of the day. An item is a plain function of its row and its number.
struct Feed {
    std::string name;  // "hotspot", "brief", the code of a stock, or that behind "notice-" or "report-"
    int pause;
    std::span<const char* const> headlines;
    std::vector<int> subjects;
};

struct Item {
    int64_t minute;  // since 1970
    std::string feed;
    int64_t number;
    std::string code, title;
};

Feed FeedOf(const Securities& securities, const std::string& name) {
    if (name == "hotspot")
        return {name, 25, c_hotspots, securities.Category(101003)};
    if (name == "brief")
        return {name, 4, c_briefs, *securities.List(999001)};
    const int stock = securities.Find(name.substr(name.find('-') + 1));
    if (stock < 0 || securities[stock].kind != Kind::Stock)
        return {};
    if (name.starts_with("notice-"))
        return {name, 4300, c_notices, {stock}};
    if (name.starts_with("report-"))
        return {name, 9700, c_reports, {stock}};
    return {name, 420, c_companyNews, {stock}};
}

Item ItemOf(const Securities& securities, const Feed& feed, int64_t number) {
    Dice dice(SeedOf(feed.name), static_cast<uint64_t>(number));
    const Security& subject = securities[feed.subjects[dice.Next() % feed.subjects.size()]];
    const char* headline = feed.headlines[(static_cast<uint64_t>(number) + SeedOf(feed.name)) % feed.headlines.size()];
    return {number * feed.pause + dice.Below(feed.pause), feed.name, number,
            subject.kind == Kind::Stock ? subject.Text() : "", subject.name + headline};
}

std::string TimeText(const Item& item) {
    const int date = DateOfDay(item.minute / c_minutesOfWholeDay),
              minute = static_cast<int>(item.minute % c_minutesOfWholeDay);
    char text[48];
    snprintf(text, sizeof text, "%04d-%02d-%02d %02d:%02d:00", date / 10000, date / 100 % 100, date % 100, minute / 60,
             minute % 60);
    return text;
}

void AddNewest(Market& market, const Feed& feed, std::vector<Item>& items) {
    if (feed.subjects.empty())
        return;
    const Moment now = market.clock.Now();
    const int64_t minute = DayNumber(now.date) * c_minutesOfWholeDay + now.second / 60;
    const size_t enough = items.size() + c_listLength;
    for (int64_t number = minute / feed.pause; items.size() < enough; --number) {
        Item item = ItemOf(market.securities, feed, number);
        const int64_t ofDay = item.minute % c_minutesOfWholeDay;
        if (item.minute <= minute && ofDay >= c_firstMinute && ofDay <= c_lastMinute)
            items.push_back(std::move(item));
    }
}

WebReply ListOf(Market& market, const std::vector<std::string>& feeds, const std::string& articles) {
    std::vector<Item> items;
    for (const std::string& name : feeds)
        AddNewest(market, FeedOf(market.securities, name), items);
    std::ranges::stable_sort(items, std::greater(), &Item::minute);
    items.resize(std::min(items.size(), c_listLength));
    Json::Value data(Json::arrayValue);
    for (const Item& item : items) {
        Json::Value& row = data.append(Json::objectValue);
        row["secCode"] = item.code;
        row["informationTitle"] = item.title;
        row["sourceAddress"] = articles + "?feed=" + item.feed + "&number=" + std::to_string(item.number);
        row["releaseTime"] = TimeText(item);
    }
    return Success(data);
}

// Type 1 news, 2 announcements, 3 reports. This service has its list beside "code", not in "data".
WebReply StockListOf(Market& market, const Json::Value& body, const std::string& articles) {
    const std::string code = body["stockCode"].asString(), type = body["type"].asString();
    std::vector<Item> items;
    AddNewest(market,
              FeedOf(market.securities, (type == "2"   ? "notice-"
                                         : type == "3" ? "report-"
                                                       : "") +
                                            code),
              items);
    Json::Value reply;
    reply["code"] = 0;
    reply["stockCode"] = code;
    reply["result"] = Json::arrayValue;
    for (const Item& item : items) {
        Json::Value& row = reply["result"].append(Json::objectValue);
        row["title"] = item.title;
        row["info_publ_date"] = TimeText(item);
        row["media"] = type == "2" ? u8"公司公告" : u8"演示研究所";
        row["url"] = articles + "?feed=" + item.feed + "&number=" + std::to_string(item.number);
    }
    return {WriteJson(reply)};
}

WebReply Article(const Securities& securities, const WebRequest& request) {
    constexpr char type[] = "text/html; charset=utf-8";
    const Feed feed = FeedOf(securities, request.Text("feed"));
    if (feed.subjects.empty())
        return {"<!doctype html><title>404</title>404", type, 404};
    const Item item = ItemOf(securities, feed, request.Number("number"));
    return {"<!doctype html><html><head><meta charset=\"utf-8\"><title>" + item.title +
                "</title></head><body style=\"max-width:46em;margin:2em auto;padding:0 1em;line-height:1.8\"><h2>" +
                item.title + "</h2><p style=\"color:#888\">" + TimeText(item) + "</p><p>" + item.title +
                u8"。业内人士表示，相关影响仍有待后续数据验证，投资者宜结合基本面与估值水平理性判断。</p>"
                u8"<p style=\"color:#888\">演示资讯，内容为虚构，不构成投资建议。</p></body></html>",
            type};
}

}  // namespace

void AddNewsService(WebServer& server, const std::string& base, Market& market) {
    const std::string articles = "http://127.0.0.1:" + std::to_string(server.Port()) + base + "/article";
    for (const std::string name : {"hotspot", "brief"})
        server.Add(base + "/" + name,
                   [&market, name, articles](const WebRequest&) { return ListOf(market, {name}, articles); });
    server.Add(base + "/stocks", [&market, articles](const WebRequest& request) {
        const Json::Value body = request.Json();
        std::vector<std::string> codes;
        for (const Json::Value& code : body["codes"])
            codes.push_back(code.asString());
        return ListOf(market, codes, articles);
    });
    server.Add("/stockNewsNoticeReport/list", [&market, articles](const WebRequest& request) {
        return StockListOf(market, request.Json(), articles);
    });
    server.Add(base + "/article", [&market](const WebRequest& request) { return Article(market.securities, request); });
}

}  // namespace peers
