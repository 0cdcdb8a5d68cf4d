/*
 * Works out figures of one security day by day: money flow, a valuation band and a profit ratio,
 * and also the days of signals. AddOfSecurity finds the security and wraps what the chosen
 * function returns. The first three functions pass a lambda to AskedDays, which fetches the asked
 * days with those before them and calls it once for each asked day; SignalDates goes through all
 * days up to yesterday by itself.
 */
#include "peers/web/IndicatorService.h"

#include <cmath>
#include <span>

#include "peers/market/Calendar.h"
#include "peers/market/MoneyFlow.h"

namespace peers {

constexpr int c_lookBack = 60;  // trading days that valuation and profit ratio are worked out from

static double Cents(double value) {
    return std::round(value * 100) / 100;
}

// The days that a request asks for, and those before them that their figures need.
class AskedDays {
public:
    AskedDays(Market& market, int security, const WebRequest& request, Adjust adjust)
        : m_begin(request.Number("begin")) {
        // Starting 60 trading days early gives the first asked day its history too. Near the
        // beginning of the calendar there are fewer.
        const int first = TradingDays()[static_cast<size_t>(std::max(0, TradingDayIndex(m_begin) - c_lookBack))];
        m_bars = market.prices.Bars(security, Period::Day, adjust, {first, request.Number("end")}, market.clock.Now());
    }

    // `fill` gets a day's row and the bars that end with that day.
    template <class Fill>
    Json::Value Rows(Fill fill) const {
        Json::Value rows(Json::arrayValue);
        for (size_t i = 0; i < m_bars.size(); ++i) {
            // Earlier bars get no row; they only serve the windows of later days.
            if (m_bars[i].date < m_begin)
                continue;
            Json::Value& row = rows.append(Json::objectValue);
            row["date"] = m_bars[i].date;
            // The window is at most 60 bars with this day as the last: for i = 100 it is bars 41
            // to 100, for i = 9 all ten so far.
            fill(row, std::span(m_bars).first(i + 1).last(std::min<size_t>(i + 1, c_lookBack)));
        }
        return rows;
    }

private:
    int m_begin;
    std::vector<Bar> m_bars;
};

static Json::Value MoneyFlowRows(Market& market, int security, const WebRequest& request) {
    return AskedDays(market, security, request, Adjust::Forward).Rows([&](Json::Value& row, std::span<const Bar> bars) {
        const Bar& day = bars.back();
        // The very first bar has no close before it, so its own open stands in.
        const double before = bars.size() > 1 ? bars[bars.size() - 2].close : day.open;
        const MoneyFlow flow = MoneyFlowOf(market.securities[security], day.date, day.amount, day.close / before - 1);
        int size = 0;
        for (const std::string name : {"large", "big", "middle", "small"}) {
            row[name + "_buy_amt"] = std::round(flow.buy[size]);
            row[name + "_sell_amt"] = std::round(flow.sell[size++]);
        }
    });
}

// A band around the mean close; for prices as they were paid it is moved as the day's close is.
static Json::Value ValuationRows(Market& market, int security, const WebRequest& request) {
    std::map<int, double> paid;
    // This pass is run only to fill `paid`; its rows are dropped. Both passes must ask for the
    // same days, since a date missing from the map would read as 0 and flatten the band.
    AskedDays(market, security, request, Adjust::None).Rows([&](Json::Value&, std::span<const Bar> bars) {
        paid[bars.back().date] = bars.back().close;
    });
    return AskedDays(market, security, request, Adjust::Forward).Rows([&](Json::Value& row, std::span<const Bar> bars) {
        double mean = 0;
        for (const Bar& bar : bars)
            mean += bar.close / static_cast<double>(bars.size());
        // With a mean of 10, an adjusted close of 11 and a paid close of 22 the scale is 2, so
        // "upper" is 22.4 and "upperForward" 11.2.
        const double scale = paid[bars.back().date] / bars.back().close;
        row["upper"] = Cents(mean * 1.12 * scale);
        row["lower"] = Cents(mean * 0.88 * scale);
        row["upperForward"] = Cents(mean * 1.12);
        row["lowerForward"] = Cents(mean * 0.88);
    });
}

// The share of what was bought lately that cost less than the day's close.
static Json::Value ProfitRatioRows(Market& market, int security, const WebRequest& request) {
    // Clamped before the cast, so that a request cannot name an adjustment outside 0 to 2.
    const auto adjust = static_cast<Adjust>(std::clamp(request.Number("adjust"), 0, 2));
    return AskedDays(market, security, request, adjust).Rows([](Json::Value& row, std::span<const Bar> bars) {
        double all = 0, cheaper = 0;
        for (const Bar& bar : bars) {
            // The part of the day's range that lies under the last close: from 10 to 12 with a
            // close of 11.5 it is 0.75. The small minimum avoids a division by zero on a day with
            // a single price.
            const double below = (bars.back().close - bar.low) / std::max(bar.high - bar.low, 0.001);
            // Older volume fades by 4 percent a bar, so that of ten bars ago counts about two
            // thirds. Both sums must fade alike for the ratio to hold.
            all = all * 0.96 + static_cast<double>(bar.volume);
            cheaper = cheaper * 0.96 + static_cast<double>(bar.volume) * std::clamp(below, 0.0, 1.0);
        }
        row["ratio"] = Cents(all > 0 ? 100 * cheaper / all : 0);
    });
}

// A signal is a day that rises well after a fall of some weeks.
static Json::Value SignalDates(Market& market, int security, const WebRequest&) {
    constexpr int span = 15;
    Json::Value dates(Json::arrayValue);
    // Today is left out because its close is not settled yet.
    const int yesterday = TradingDayIndex(market.clock.Now().date) - 1;
    if (market.securities[security].kind != Kind::Stock || yesterday < 0)
        return dates;
    const std::vector<Prices::Day> days = market.prices.PlansOf(security, 0, yesterday);
    for (size_t i = span; i < days.size(); ++i) {
        // A close of 100 fifteen days back, 94 the day before and 96 now is a signal: 94 is below
        // 95, and 96 is above 95.88.
        if (days[i].traded && days[i].close > days[i].before * 1.02 && days[i].before < days[i - span].close * 0.95) {
            // The plans begin at day 0, so `i` is also the number of the trading day.
            dates.append(TradingDays()[i]);
            // With the loop's own step the next day looked at is 16 days on, so one fall does not
            // give a row of signals.
            i += span;
        }
    }
    return dates;
}

static void AddOfSecurity(WebServer& server, const std::string& path, Market& market,
                          Json::Value (*answer)(Market&, int, const WebRequest&)) {
    server.Add(path, [&market, answer](const WebRequest& request) {
        const int security = market.securities.Find(request.Text("code"));
        return security < 0 ? Refusal(404, u8"没有这个证券代码") : Success(answer(market, security, request));
    });
}

void AddIndicatorService(WebServer& server, const std::string& base, Market& market) {
    AddOfSecurity(server, base + "/moneyFlow", market, MoneyFlowRows);
    AddOfSecurity(server, base + "/valuation", market, ValuationRows);
    AddOfSecurity(server, base + "/profitRatio", market, ProfitRatioRows);
}

void AddSignalService(WebServer& server, const std::string& base, Market& market) {
    AddOfSecurity(server, base + "/signalDates", market, SignalDates);
}

}  // namespace peers
