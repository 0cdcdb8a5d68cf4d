#include "marketdata/services/ExtendService.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "marketdata/connection/CodeTable.h"
#include "marketdata/connection/QuoteLine.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/FilePath.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/ServiceReply.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/text/Format.h"

using common::Result;

constexpr int c_attempts = 3;
constexpr uint64_t c_minute = 100000;  // HHMM × this = HHMMSSmmm
constexpr uint32_t c_firstDate = 19900101;

void ExtendService::readPaths() {
    XmlHelper xml;
    const CString file = IFilePath::instance()->GetFolderString(1) + "\\system\\lmrconfig\\ServerConfig.xml";
    if (!xml.LoadFromFile(file, false) && !xml.LoadFromFile(file, true))
        return;
    if (TiXmlElement* node = xml.GetNode("ExtendMarket")) {
        for (Path& path : m_paths)
            path.path = xml.GetNodeAttrString(node, path.attribute, path.path.c_str());
    }
}

// The service's own words reach the caller, whether it grants or refuses.
static Result checkReply(const CString& text, Json::Value& reply) {
    const ServiceReply answer = readServiceReply(text);
    reply = answer.reply;
    if (!reply.isObject())
        return answer.result;
    const Json::Value& code = JsonMember(reply, "code");
    if (!code.isInt())
        return {false, "找不到返回码！\r\n respond----" + JsonText(Json::Value(text.Str()))};
    return {code.asInt() == 0,
            text::FormatText("服务器返回代码[%d]，错误信息[%s]。", {code.asInt(), answer.message()})};
}

template <class Data, class Read>
Result ExtendService::ask(Question question, const Json::Value& body, Data& data, Read read) const {
    const CString address = m_address + m_paths[question].path;
    Result result;
    for (int attempt = 0; attempt < c_attempts; ++attempt) {
        CString text;
        const auto http = HttpHelper::getInstance();
        const bool answered = body.isNull() ? http->get(address, text) : http->post(address, WriteJson(body), text);
        Json::Value reply;
        result = answered ? checkReply(text, reply)
                          : Result{false, text::FormatText("发送http请求失败！Respond[%s]", {text})};
        if (result.ok && !(reply.isMember("data") && read(reply["data"], data)))
            result = {false, "找不到数据内容！"};
        QuoteLine::shared().noteAnswer(QuoteLine::Trend, result.ok);
        if (result.ok)
            break;
        data = Data();
    }
    return result;
}

// Members may be missing: then the record keeps what the element before it had.
static bool readText(const Json::Value& item, const char* name, double scale, double& value) {
    const Json::Value& member = JsonMember(item, name);
    if (!member.isString())
        return true;
    const std::string text = member.asString();
    char* end = nullptr;
    const double number = strtod(text.c_str(), &end);
    value = number * scale;
    return end != text.c_str() && std::isfinite(number);
}

static uint64_t rounded(double value) {
    return value > 0 ? static_cast<uint64_t>(std::llround(value)) : 0;
}

static uint64_t readDate(const Json::Value& item, const char* name) {
    unsigned year = 0, month = 0, day = 0;
    const Json::Value& member = JsonMember(item, name);
    if (member.isString())
        sscanf(member.asCString(), "%u-%u-%u", &year, &month, &day);
    return year * 10000ull + month * 100 + day;
}

static void readTime(const Json::Value& item, uint64_t date, uint64_t& time) {
    const Json::Value& member = JsonMember(item, "time");
    unsigned hour = 0, minute = 0;
    if (member.isString() && sscanf(member.asCString(), "%2u:%2u", &hour, &minute) == 2)
        time = date * china::DATE_UNIT + (hour * 100 + minute) * c_minute;
}

static std::string dashed(uint32_t date) {
    return text::FormatText("%04u-%02u-%02u", {date / 10000, date / 100 % 100, date % 100});
}

static const char* periodText(int termType) {
    constexpr const char* texts[] = {"1", "2", "3", "4", "5", "6", "7", "8", "11", "9", "10"};
    const int place = termType - common::TermType_Minute1;
    return place >= 0 && place < static_cast<int>(std::size(texts)) ? texts[place] : "";
}

// The service lists bars newest first.
static bool readBars(const Json::Value& data, std::vector<common::KlineBar>& bars) {
    if (!data.isArray())
        return false;
    common::KlineBar bar;
    double volume = 0;
    for (const Json::Value& item : data) {
        if (JsonMember(item, "mlDate").isString() && JsonMember(item, "time").isString()) {
            const uint64_t date = readDate(item, "mlDate");
            bar.time = date * china::DATE_UNIT;  // the time of a day's bar may be empty
            readTime(item, date, bar.time);
        }
        if (!readText(item, "mlOpenPrice", 1000, bar.open) || !readText(item, "mlMaxPrice", 1000, bar.high) ||
            !readText(item, "mlMinPrice", 1000, bar.low) || !readText(item, "mlClosePrice", 1000, bar.close) ||
            !readText(item, "mlMoney", 1, bar.amount) || !readText(item, "mlTotal", 1, volume))
            return false;
        bar.volume = rounded(volume);
        bars.push_back(bar);
    }
    std::reverse(bars.begin(), bars.end());
    return true;
}

Result ExtendService::queryKline(const common::KlineRequest& request, std::vector<common::KlineBar>& bars) const {
    const auto begin = static_cast<uint32_t>(request.begin / china::DATE_UNIT);
    Json::Value body;
    body["classiCode"] = JsonFromGbk(request.code.code);
    body["periodType"] = periodText(request.period.type);
    body["limit"] = static_cast<Json::UInt64>(request.count);
    body["startTime"] = dashed(std::max(begin, c_firstDate));
    body["endTime"] = dashed(static_cast<uint32_t>(request.end / china::DATE_UNIT));
    return ask(Kline, body, bars, readBars);
}

static bool readPoints(const Json::Value& data, std::vector<common::TimeSharePoint>& points) {
    const Json::Value& items = JsonMember(data, "dataEx");
    if (!items.isArray())
        return false;
    const uint64_t date = readDate(data, "mlDate");
    common::TimeSharePoint point;
    double volume = 0;
    for (const Json::Value& item : items) {
        readTime(item, date, point.time);
        if (!readText(item, "vol", 1, volume) || !readText(item, "mlMoney", 1, point.amount) ||
            !readText(item, "mfAvgPrice", 1000, point.avgPrice) || !readText(item, "mlatestIndex", 1000, point.price) ||
            !readText(item, "chgRatio", 1, point.changeRatio) || !readText(item, "mlPrevClose", 1000, point.preClose))
            return false;
        point.volume = rounded(volume) / 100;
        points.push_back(point);
    }
    return true;
}

Result ExtendService::queryTimeShare(const common::TimeShareRequest& request,
                                     std::vector<common::TimeSharePoint>& points) const {
    Json::Value body;
    body["mCiCode"] = JsonFromGbk(request.code.code);
    body["mlDate"] = std::to_string(request.date);
    return ask(TimeShare, body, points, readPoints);
}

static void readNumber(const Json::Value& item, const char* name, double scale, double& value) {
    const Json::Value& member = JsonMember(item, name);
    if (member.isNumeric())
        value = member.asDouble() * scale;
}

static bool readTicks(const Json::Value& data, std::vector<common::DealTick>& ticks) {
    if (!data.isArray())
        return false;
    common::DealTick tick;
    tick.tradeCount = 1;
    tick.direction = 2;
    for (const Json::Value& item : data) {
        const Json::Value& time = JsonMember(item, "td_datetime");
        if (time.isString())
            tick.time = strtoull(time.asCString(), nullptr, 10);
        readNumber(item, "vol", 0.01, tick.volume);
        readNumber(item, "amt", 1000, tick.price);
        tick.sequence = static_cast<int32_t>(ticks.size());
        ticks.push_back(tick);
    }
    return true;
}

Result ExtendService::queryDealTick(std::vector<common::DealTick>& ticks) const {
    return ask(DealTick, {}, ticks, readTicks);
}

static void readCount(const Json::Value& data, const char* name, uint32_t& value) {
    const Json::Value& member = JsonMember(data, name);
    if (member.isUInt())
        value = member.asUInt();
}

// Without a price it is no quote, and its zeros would stand in the place of good figures.
static bool readRow(const Json::Value& data, common::TableQuote& row) {
    if (!JsonMember(data, "latest_index").isNumeric())
        return false;
    const Json::Value& time = JsonMember(data, "date_time");
    unsigned year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
    if (time.isString() &&
        sscanf(time.asCString(), "%u-%u-%u %u:%u:%u", &year, &month, &day, &hour, &minute, &second) == 6)
        row.quoteTime =
            (year * 10000ull + month * 100 + day) * china::DATE_UNIT + (hour * 10000ull + minute * 100 + second) * 1000;
    row.code = codeFromWire(JsonText(data, "index_code"));
    const struct {
        const char* name;
        double& value;
    } members[] = {
        {"open_index", row.open},     {"high_index", row.high},           {"low_index", row.low},
        {"latest_index", row.latest}, {"last_close", row.preClose},       {"trans_amt", row.amount},
        {"chg", row.change},          {"chg_ratio", row.changeRate},      {"turnover_ratio", row.turnoverRate},
        {"rangepct", row.amplitude},  {"total_mv", row.totalMarketValue}, {"float_market_value", row.floatMarketValue}};
    for (const auto& member : members)
        readNumber(data, member.name, 1, member.value);
    double volume = 0;
    readNumber(data, "vol", 1, volume);
    row.volume = rounded(volume / 100);
    readCount(data, "rising_number_households", row.upCount);
    readCount(data, "drop_number", row.downCount);
    readCount(data, "ping_family_number", row.flatCount);
    return true;
}

Result ExtendService::queryTableQuote(common::TableQuote& row) const {
    return ask(TableQuote, {}, row, readRow);
}
