/*
 * Builds filtered and sorted pages of money flow for blocks, one block's members, all stocks and
 * the user's own. Each handler only chooses a list of securities; PageOf updates the market, drops
 * what the condition excludes, gets a Row for each one left from a Span, sorts the rows and cuts
 * out a page. A Span lives for one request and remembers the sums of each security, so a stock
 * that belongs to several blocks is worked out once.
 */
#include "peers/web/FundFlowService.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "peers/market/Calendar.h"
#include "peers/market/MoneyFlow.h"

namespace peers {

namespace {

constexpr int c_aShares = 999001;

// By their numbers in "field", which begin at 1.
enum Field { Price, Turnover, Change, MainFlow, MainShare, RetailFlow, RetailShare, FieldCount };
// In the order of Field, because JsonOf pairs names and values by index. A new field needs its
// name here and its value at the same place in RowOf.
constexpr const char* c_fieldNames[] = {"price",    "turnover_rate", "px_change_rate", "main_flow",
                                        "main_zjc", "retail_flow",   "retail_zjc"};

struct Row {
    int security;
    std::array<double, FieldCount> fields;
};

// Dashes may be there or not: "2023-01-05" and "20230105" both give 20230105. The text is taken by
// value because it is changed.
int DateOf(std::string text) {
    std::erase(text, '-');
    return std::atoi(text.c_str());
}

// The figures of securities over the span that a request names.
class Span {
public:
    Span(Market& market, const WebRequest& request) : m_market(market) {
        // Types 0 and 1 both begin as one day, 2 to 4 are 3, 5 and 10 days up to today. If today
        // is day 100, type 3 covers days 96 to 100. Only type 0 with a begin date goes on to read
        // its own dates.
        constexpr int lengths[] = {1, 1, 3, 5, 10};
        const int type = std::clamp(request.Number("date_type"), 0, 4);
        m_today = m_last = std::max(0, TradingDayIndex(market.quotes.Now().date));
        m_first = std::max(0, m_last + 1 - lengths[type]);
        if (type != 0 || request.Text("begin_date").empty())
            return;
        const int begin = DateOf(request.Text("begin_date"));
        // The end is settled first because it bounds the begin. It goes no further than today, and
        // a begin after the end gives a span of one day.
        m_last = std::clamp(TradingDayIndex(DateOf(request.Text("end_date"))), 0, m_today);
        // For a day without trading the index is that of the trading day before, so one is added:
        // a begin on a Saturday moves on to the next trading day instead of back to Friday.
        m_first = std::clamp(TradingDayIndex(begin) + !IsTradingDay(begin), 0, m_last);
    }

    Row RowOf(int security) {
        const Security& one = m_market.securities[security];
        // This reference stays good while SumsOf adds the members below, because unordered_map
        // does not move its elements when it grows. Another container might break it.
        const Sums& own = SumsOf(security);
        // A block's volume, value and flow are the sums of its members, while its price and change
        // are its own. Anything without members uses its own sums.
        Sums sums = one.members.empty() ? own : Sums();
        for (const int member : one.members)
            sums.Add(SumsOf(member));
        const Quote& quote = m_market.quotes.Of(security);
        // At least 1, so that a security or block without traded shares does not divide by zero.
        const double floatValue = std::max(1.0, sums.floatValue), shares = std::max(1.0, sums.floatShares);
        // The values stand in the order of Field. Turnover and change are percents; the two flow
        // shares are plain fractions of the traded value.
        return {security,
                {quote.latest > 0 ? quote.latest : quote.preClose, sums.volume / shares * 100,
                 (own.close / own.before - 1) * 100, std::round(sums.main), sums.main / floatValue,
                 std::round(sums.retail), sums.retail / floatValue}};
    }

private:
    struct Sums {
        double volume = 0, floatShares = 0, floatValue = 0, main = 0, retail = 0;
        double before = 0, close = 0;

        // Leaves `before` and `close` alone, since prices cannot be added up.
        void Add(const Sums& other) {
            volume += other.volume;
            floatShares += other.floatShares;
            floatValue += other.floatValue;
            main += other.main;
            retail += other.retail;
        }
    };

    const Sums& SumsOf(int security) {
        const auto [entry, isNew] = m_sums.try_emplace(security);
        Sums& sums = entry->second;
        if (!isNew)
            return sums;
        const Security& one = m_market.securities[security];
        sums.floatShares = one.floatShares;
        sums.floatValue = one.floatShares * one.close;
        int index = m_first;
        // Each day is a copy, because today's is changed below.
        for (Prices::Day day : m_market.prices.PlansOf(security, m_first, m_last)) {
            // The day's amount is worked out from a mean price that counts the close twice: an
            // open of 10 and a close of 13 give 12.
            double amount = day.volume * (day.open + 2 * day.close) / 3;
            // Today is taken from the quote, so that the figures go no further than the present
            // moment. Without a latest price the day counts as unchanged.
            if (index == m_today) {
                const Quote& quote = m_market.quotes.Of(security);
                day.close = quote.latest > 0 ? quote.latest : day.before;
                day.volume = static_cast<double>(quote.volume);
                amount = quote.amount;
            }
            // The span's change runs from the price before its first day to the close of its last.
            if (index == m_first)
                sums.before = day.before;
            sums.close = day.close;
            const int date = TradingDays()[static_cast<size_t>(index++)];
            const MoneyFlow flow = MoneyFlowOf(one, date, amount, day.close / day.before - 1);
            // A day without trading adds no volume or flow, but its prices and its index have been
            // counted above.
            if (day.traded)
                sums.Add({.volume = day.volume, .main = flow.Main(), .retail = flow.Retail()});
        }
        return sums;
    }

    Market& m_market;
    int m_first, m_last, m_today;  // numbers of trading days
    std::unordered_map<int, Sums> m_sums;
};

bool IsLeftOut(const Security& stock, const std::string& condition, int today) {
    const int64_t age = DayNumber(today) - DayNumber(stock.listed);
    // The places are those of the flags in `condition`: "001" leaves out what was listed less than
    // 30 calendar days ago. A shorter text leaves the other kinds in, and flags beyond the sixth
    // are ignored.
    const bool kinds[] = {stock.name.find("ST") != std::string::npos,
                          age >= 30 && age < 365,
                          age < 30,
                          stock.earnings <= 0,
                          stock.board == Board::ChiNext,
                          stock.board == Board::Star};
    for (size_t i = 0; i < std::min(condition.size(), std::size(kinds)); ++i) {
        if (condition[i] == '1' && kinds[i])
            return true;
    }
    return false;
}

Json::Value JsonOf(Market& market, const Row& row) {
    Json::Value item;
    item["code"] = market.securities[row.security].Text();
    item["name"] = market.securities[row.security].name;
    // Today's change whatever the span, while "px_change_rate" is the change over the span.
    item["current_rate"] = market.quotes.Of(row.security).changeRate;
    for (size_t field = 0; field < FieldCount; ++field)
        item[c_fieldNames[field]] = row.fields[field];
    return item;
}

WebReply PageOf(Market& market, const std::vector<int>& securities, const WebRequest& request) {
    // Has to come before the Span, which reads today's date as it is made.
    market.Update();
    Span span(market, request);
    const std::string condition = request.Text("condition");
    std::vector<Row> rows;
    for (const int security : securities) {
        if (!IsLeftOut(market.securities[security], condition, market.quotes.Now().date))
            rows.push_back(span.RowOf(security));
    }
    const int field = request.Number("field"), order = request.Number("order");
    // Order 1 sorts upwards and any other number but 0 downwards, by turning the sign. The sort is
    // stable, so equal rows keep the order of the list; an unknown field leaves all as it was.
    if (field >= 1 && field <= FieldCount && order != 0) {
        std::ranges::stable_sort(rows, {}, [=](const Row& row) {
            return row.fields[static_cast<size_t>(field - 1)] * (order == 1 ? 1 : -1);
        });
    }
    const auto size = static_cast<size_t>(std::clamp(request.Number("page_size"), 1, 200));
    // Page 3 of 20 begins at row 40; pages 0 and 1 are both the first. A page past the end has an
    // empty list, but "total" still counts all rows.
    const size_t first = static_cast<size_t>(std::max(request.Number("page_index") - 1, 0)) * size;
    Json::Value reply;
    reply["code"] = 200;
    reply["msg"] = "";
    reply["data"]["total"] = static_cast<int>(rows.size());
    Json::Value& list = reply["data"]["list"] = Json::arrayValue;
    for (size_t i = first; i < std::min(first + size, rows.size()); ++i)
        list.append(JsonOf(market, rows[i]));
    return {WriteJson(reply)};
}

// Type 0 gives the blocks of all three categories, 1 to 3 those of one, and another number none.
std::vector<int> BlocksOfType(const Securities& securities, int type) {
    constexpr int categories[] = {101003, 101002, 101001};  // industry, concept, region
    std::vector<int> blocks;
    for (int i = 0; i < 3; ++i) {
        if (type == 0 || type == i + 1)
            std::ranges::copy(securities.Category(categories[i]), std::back_inserter(blocks));
    }
    return blocks;
}

}  // namespace

void AddFundFlowService(WebServer& server, const std::string& base, Market& market,
                        std::function<std::set<std::string>()> ownCodes) {
    server.Add(base + "/capital_flow/block", [&market](const WebRequest& request) {
        return PageOf(market, BlocksOfType(market.securities, request.Number("block_type")), request);
    });
    server.Add(base + "/capital_flow/stock", [&market](const WebRequest& request) {
        return PageOf(market, *market.securities.List(c_aShares), request);
    });
    server.Add(base + "/capital_flow/block/component", [&market](const WebRequest& request) {
        const int block = market.securities.Find(request.Text("block_code"));
        // A code that is found but has no members gives an empty page, not a refusal.
        return block < 0 ? Refusal(404, u8"没有这个板块") : PageOf(market, market.securities[block].members, request);
    });
    server.Add(base + "/capital_flow/stock/optional", [&market, ownCodes](const WebRequest& request) {
        std::vector<int> stocks;
        // The codes are asked for at each request, so a change of the user's list shows at once.
        // Unknown codes and those of other kinds are passed over.
        for (const std::string& code : ownCodes()) {
            const int security = market.securities.Find(code);
            if (security >= 0 && market.securities[security].kind == Kind::Stock)
                stocks.push_back(security);
        }
        return PageOf(market, stocks, request);
    });
}

}  // namespace peers
