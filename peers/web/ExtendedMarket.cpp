/*
 * Serves one index in four views: bars, the minutes of a day, trades and the current quote.
 * AddExtendedMarket looks the index up once and wraps each answer so that the market is updated
 * before it is read. The views take the time from the quotes' clock, so the figures of one answer
 * belong to the same moment.
 */
#include "peers/web/ExtendedMarket.h"

#include <cstdio>

namespace peers {

constexpr char c_index[] = "KSV002";
constexpr uint64_t c_volumeUnit = 100;  // bars tell shares, everything else hundredths of them

template <class... Numbers>
static std::string Text(const char* format, Numbers... numbers) {
    // Room for 63 characters and the ending zero; snprintf cuts a longer result. The format must
    // agree with the types of the numbers, or the behaviour is undefined.
    char text[64];
    snprintf(text, sizeof text, format, numbers...);
    return text;
}

// Splits a number such as 20230105 into 2023, 1 and 5 and gives "2023-01-05".
static std::string DateText(int date) {
    return Text("%04d-%02d-%02d", date / 10000, date / 100 % 100, date % 100);
}

// Hours and minutes are the digits of one number: 935 gives "09:35".
static std::string TimeText(int time) {
    return Text("%02d:%02d", time / 100, time % 100);
}

// The way back from DateText. Text after the day is ignored, so a date with a time behind it can
// be read too; text without all three numbers gives 0.
static int ReadDate(const std::string& text) {
    int year = 0, month = 0, day = 0;
    return sscanf(text.c_str(), "%d-%d-%d", &year, &month, &day) == 3 ? year * 10000 + month * 100 + day : 0;
}

// The client's number is the place in the table, so entries must not be moved: 1 is one minute, 6
// a day, 11 a quarter. Text without digits, negative numbers and those from 12 up give None, which
// Bars refuses.
static Period PeriodOf(const std::string& type) {
    constexpr Period periods[] = {Period::None,     Period::Minute1,  Period::Minute5,   Period::Minute15,
                                  Period::Minute30, Period::Minute60, Period::Day,       Period::Week,
                                  Period::Month,    Period::Year,     Period::Minute120, Period::Quarter};
    const int number = std::atoi(type.c_str());
    return number > 0 && number < static_cast<int>(std::size(periods)) ? periods[number] : Period::None;
}

static WebReply Bars(Market& market, int index, const Json::Value& asked) {
    const Period period = PeriodOf(asked["periodType"].asString());
    if (asked["classiCode"] != c_index || period == Period::None)
        return Refusal(404, u8"没有这个指数或周期");
    const size_t limit = std::strtoul(asked["limit"].asString().c_str(), nullptr, 10);
    // 1990 is how a client says that it has no begin.
    const int start = ReadDate(asked["startTime"].asString());
    const Prices::Range range{start > 19900101 ? start : 0, ReadDate(asked["endTime"].asString()), limit};
    const std::vector<Bar> bars = market.prices.Bars(index, period, Adjust::None, range, market.quotes.Now());
    Json::Value data(Json::arrayValue);
    for (auto bar = bars.rbegin(); bar != bars.rend(); ++bar) {  // newest first
        Json::Value item;
        item["mlDate"] = DateText(bar->date);
        item["time"] = TimeText(bar->time);
        item["mlOpenPrice"] = Text("%.2f", bar->open);
        item["mlMaxPrice"] = Text("%.2f", bar->high);
        item["mlMinPrice"] = Text("%.2f", bar->low);
        item["mlClosePrice"] = Text("%.2f", bar->close);
        item["mlMoney"] = Text("%.2f", bar->amount);
        // Not multiplied by c_volumeUnit, since a bar's volume is in shares already. The other
        // views have to multiply theirs.
        item["mlTotal"] = std::to_string(bar->volume);
        data.append(item);
    }
    return Success(data);
}

static WebReply Minutes(Market& market, int index, const Json::Value& asked) {
    // The date is asked for as plain digits, 20230105, but goes back with dashes; ReadDate would
    // not read this form.
    const int date = std::atoi(asked["mlDate"].asString().c_str());
    if (asked["mCiCode"] != c_index)
        return Refusal(404, u8"没有这个指数");
    // The close before the asked day, not before today, so that the changes of a past day are
    // measured from the right price.
    const double preClose = market.prices.PlanOf(index, date).before;
    Json::Value data;
    data["mlDate"] = DateText(date);
    data["dataEx"] = Json::arrayValue;
    for (const Bar& minute : market.prices.ChartPoints(index, date, market.quotes.Now())) {
        Json::Value item;
        item["time"] = TimeText(minute.time);
        item["vol"] = std::to_string(minute.volume * c_volumeUnit);
        item["mlMoney"] = Text("%.2f", minute.amount);
        item["mfAvgPrice"] = Text("%.2f", minute.average);
        item["mlatestIndex"] = Text("%.2f", minute.close);
        // A close of 102 after 100 gives "2.00".
        item["chgRatio"] = Text("%.2f", (minute.close / preClose - 1) * 100);
        item["mlPrevClose"] = Text("%.2f", preClose);
        data["dataEx"].append(item);
    }
    return Success(data);
}

static WebReply Trades(Market& market, int index) {
    Json::Value data(Json::arrayValue);
    for (const Trade& trade : market.quotes.TradesOf(index)) {
        Json::Value item;
        // A trade knows only its second within the day, so the date comes from the quotes' clock.
        item["td_datetime"] = std::to_string(Stamp(market.quotes.Now().date, trade.second));
        // Volume and price go out as numbers here, while Minutes sends text.
        item["vol"] = static_cast<Json::UInt64>(trade.volume * c_volumeUnit);
        item["amt"] = trade.price;
        data.append(item);
    }
    return Success(data);
}

static WebReply Price(Market& market, int index) {
    const Quote& quote = market.quotes.Of(index);
    const Moment& now = market.quotes.Now();
    Json::Value data;
    // The seconds count from midnight: 34215 gives 9 hours, 30 minutes and 15 seconds.
    data["date_time"] =
        DateText(now.date) + Text(" %02d:%02d:%02d", now.second / 3600, now.second / 60 % 60, now.second % 60);
    data["index_code"] = c_index;
    data["open_index"] = quote.open;
    data["high_index"] = quote.high;
    data["low_index"] = quote.low;
    data["latest_index"] = quote.latest;
    data["last_close"] = quote.preClose;
    data["vol"] = static_cast<Json::UInt64>(quote.volume * c_volumeUnit);
    data["trans_amt"] = quote.amount;
    data["chg"] = quote.change;
    data["chg_ratio"] = quote.changeRate;
    data["turnover_ratio"] = quote.turnover;
    data["rangepct"] = quote.amplitude;
    data["total_mv"] = quote.totalValue;
    data["float_market_value"] = quote.floatValue;
    data["rising_number_households"] = quote.up;
    data["drop_number"] = quote.down;
    data["ping_family_number"] = quote.flat;
    return Success(data);
}

void AddExtendedMarket(WebServer& server, Market& market) {
    const int index = market.securities.Find(std::string(c_index) + ".EX");
    // Each route is added through this lambda, so none can answer without the update. The handler
    // keeps a copy of `answer`, because the lambdas passed in end with this call, and refers to
    // the market, which has to live on.
    const auto add = [&](const char* kind, const char* path, auto&& answer) {
        server.Name(path, kind);
        server.Add(path, [&market, answer](const WebRequest& request) {
            market.Update();
            return answer(request);
        });
    };
    add("bars", "/getKsvValue",
        [&market, index](const WebRequest& request) { return Bars(market, index, request.Json()); });
    add("minutes", "/getKsvValueTime",
        [&market, index](const WebRequest& request) { return Minutes(market, index, request.Json()); });
    add("trades", "/getKsvTransDetail", [&market, index](const WebRequest&) { return Trades(market, index); });
    add("tables", "/getKsvValuePrice", [&market, index](const WebRequest&) { return Price(market, index); });
}

}  // namespace peers
