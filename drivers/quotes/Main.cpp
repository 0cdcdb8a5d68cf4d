// quotes [--play | --server HOST:PORT] COMMAND
// Asks the quote servers without the client: lists, history, live tables.
#include <chrono>
#include <cstdio>
#include <map>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include "drivers/quotes/Answers.h"
#include "drivers/quotes/Market.h"
#include "marketdata/ICodePropertyMng.h"
#include "marketdata/IHistoryQuote.h"
#include "marketdata/IRealTimeQuote.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TradeCalendar.h"
#include "platform/text/Convert.h"

namespace {

constexpr char c_usage[] =
    "usage: quotes [--play | --server HOST:PORT] COMMAND\n"
    "  list                              all securities\n"
    "  bars 600000.SH day 300            time, open, high, low, close, volume, amount; oldest first\n"
    "                                    minute1, 5, 15, 30, 60, 120, day, week, month, quarter, year\n"
    "  minutes 600000.SH                 of the trading day: time, price, average, volume, amount\n"
    "  ticks 600000.SH                   of today: time, price, volume, direction\n"
    "  watch SECONDS 600000.SH ...       live rows: code, name, price, change, volume, amount\n"
    "  blocks regions|concepts|industries [SECONDS]  ranking by change, with the leading stock";

using Words = std::vector<std::string>;

int number(const std::string& text) {
    char* end = nullptr;
    const long value = strtol(text.c_str(), &end, 10);
    if (text.empty() || *end || value <= 0 || value > 1000000)
        throw std::runtime_error("no number: " + text);
    return static_cast<int>(value);
}

void list() {
    ICodePropertyMng* codes = ICodePropertyMng::instance();
    for (const auto get : {&ICodePropertyMng::getStockCodeProperty, &ICodePropertyMng::getFundCodeProperty,
                           &ICodePropertyMng::getIndexCodeProperty, &ICodePropertyMng::getBondCodeProperty,
                           &ICodePropertyMng::getSysBlockCodeProperty}) {
        ICodePropertyMng::List securities;
        (codes->*get)(securities);
        for (const auto& security : securities)
            std::printf("%s\t%s\t%.3f\n", security->code.toFullString().c_str(),
                        text::GbkToUtf8(security->name).c_str(), double(security->preClose) / security->priceUnit);
    }
}

int termOf(const std::string& name) {
    static const std::map<std::string, int> terms{
        {"minute1", common::TermType_Minute1},   {"minute5", common::TermType_Minute5},
        {"minute15", common::TermType_Minute15}, {"minute30", common::TermType_Minute30},
        {"minute60", common::TermType_Minute60}, {"minute120", common::TermType_Minute120},
        {"day", common::TermType_Day},           {"week", common::TermType_Week},
        {"month", common::TermType_Month},       {"quarter", common::TermType_Quarter},
        {"year", common::TermType_Year}};
    const auto found = terms.find(name);
    if (found == terms.end())
        throw std::runtime_error("unknown period: " + name);
    return found->second;
}

void expect(const common::Result& result) {
    if (!result.ok)
        throw std::runtime_error(text::GbkToUtf8(result.message));
}

void bars(const common::CodeProperty& security, const std::string& period, int count) {
    const auto answers = std::make_shared<Answers>(security);
    common::KlineRequest request;
    request.code = security.code;
    request.period.type = termOf(period);
    request.count = count;
    request.end = TimeHelper::getServerDateTime();
    request.callback = answers;
    const auto history = IHistoryQuote::instance();
    expect(history->requestKlineData(history->generateRequestID(), request));
    answers->wait();
}

void ofOneDay(const common::CodeProperty& security,
              common::Result (IHistoryQuote::*ask)(int, const common::TimeShareRequest&), int date) {
    const auto answers = std::make_shared<Answers>(security);
    const auto history = IHistoryQuote::instance();
    expect((history.get()->*ask)(history->generateRequestID(), {security.code, date, answers}));
    answers->wait();
}

void watch(common::RTableQuoteSubscribe table, int seconds) {
    const auto answers = std::make_shared<Answers>(common::CodeProperty());
    table.callback = answers;
    const auto live = IRealTimeQuote::instance();
    const int id = live->generateRequestID();
    expect(live->subscribeRTableQuoteBatch(id, table));
    answers->wait();
    std::this_thread::sleep_for(std::chrono::seconds(seconds));
    live->unsubscribeRTableQuoteBatch(id);
}

void blocks(const std::string& category, int seconds) {
    static const std::map<std::string, std::string> codes{
        {"regions", "101001"}, {"concepts", "101002"}, {"industries", "101003"}};
    const auto found = codes.find(category);
    if (found == codes.end())
        throw std::runtime_error("unknown category: " + category);
    common::RTableQuoteSubscribe table;
    table.codes = {{common::TYPE_BLOCK, common::MARKET_BK, found->second}};
    table.field = common::FieldType_ChangeRate;
    table.direction = common::SORT_DESCENDING;
    table.pageSize = 50;
    watch(std::move(table), seconds);
}

void run(const Market& market, const Words& words) {
    const std::string& command = words[0];
    const size_t count = words.size();
    if (command == "list" && count == 1) {
        list();
    } else if (command == "bars" && count == 4) {
        bars(market.find(words[1]), words[2], number(words[3]));
    } else if (command == "minutes" && count == 2) {
        ofOneDay(market.find(words[1]), &IHistoryQuote::requestTimeShareData,
                 common::ITradeCalendar::instance()->getTradingDate(3));
    } else if (command == "ticks" && count == 2) {
        ofOneDay(market.find(words[1]), &IHistoryQuote::requestDealTickData, TimeHelper::getServerDate());
    } else if (command == "watch" && count > 2) {
        common::RTableQuoteSubscribe table;
        for (size_t i = 2; i < count; ++i)
            table.codes.push_back(market.find(words[i]).code);
        table.pageSize = static_cast<int>(table.codes.size());
        watch(std::move(table), number(words[1]));
    } else if (command == "blocks" && (count == 2 || count == 3)) {
        blocks(words[1], count == 3 ? number(words[2]) : 0);
    } else {
        throw std::runtime_error(c_usage);
    }
}

}  // namespace

int main(int count, char** arguments) {
    try {
        Words words(arguments + 1, arguments + count);
        std::string server;
        bool play = false;
        if (!words.empty() && words[0] == "--play") {
            play = true;
            words.erase(words.begin());
        } else if (words.size() > 1 && words[0] == "--server") {
            server = words[1];
            words.erase(words.begin(), words.begin() + 2);
        }
        if (words.empty() || words[0].starts_with("-"))
            throw std::runtime_error(c_usage);
        run(Market(server, play), words);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
