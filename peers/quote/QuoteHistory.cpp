#include <algorithm>
#include <map>

#include "peers/market/Calendar.h"
#include "peers/market/Indicators.h"
#include "peers/quote/Messages.h"
#include "peers/quote/QuoteServer.h"
#include "peers/quote/Records.h"

namespace peers {

void QuoteClient::SendBars(const Frame& frame) {
    hqtcp::KlineIndexReq asked;
    if (!Parse(frame, asked))
        return;
    hqtcp::KlineIndexRsp reply;
    const int security = m_market.securities.Find(asked.code());
    if (security < 0 || asked.level() < hqtcp::MINIUTE1 || asked.level() > hqtcp::MINIUTE120) {
        reply.set_code(404);
        reply.set_msg(u8"没有这个代码或周期");
        return ReplyMessage(frame, reply);
    }
    const Prices::Range range{static_cast<int>(asked.startdate()), static_cast<int>(asked.enddate()), asked.count()};
    const std::vector<Bar> bars =
        m_market.prices.Bars(security, static_cast<Period>(asked.level()), static_cast<Adjust>(asked.fqtype()), range,
                             m_market.quotes.Now());
    for (const Bar& bar : bars)
        WriteBar(bar, m_market.securities[security].floatShares, *reply.add_kline());
    if (asked.attachindex())
        WriteIndicators(IndicatorsOf(bars), bars, false, reply);
    ReplyMessage(frame, reply);
}

void QuoteClient::SendMinutes(const Frame& frame) {
    hqtcp::TrendIndexReq asked;
    if (!Parse(frame, asked))
        return;
    hqtcp::TrendIndexRsp reply;
    const int security = m_market.securities.Find(asked.code()), date = static_cast<int>(asked.date());
    if (security < 0) {
        reply.set_code(404);
        reply.set_msg(u8"没有这个代码");
        return ReplyMessage(frame, reply);
    }
    // Minutes are never adjusted: they agree with the plain bar of their day.
    const Prices& prices = m_market.prices;
    const Bar before{.date = date, .close = prices.PlanOf(security, date).before};
    const double preClose = prices.Paid(security, {before}).front().close;
    const std::vector<Bar> points = prices.Paid(security, prices.ChartPoints(security, date, m_market.quotes.Now()));
    for (const Bar& point : points)
        WriteMinute(point, preClose, *reply.add_trends());
    if (asked.attachindex())
        WriteIndicators(IndicatorsOfDay(points), points, false, reply);
    ReplyMessage(frame, reply);
}

void QuoteClient::SendTrades(const Frame& frame) {
    const std::string code = BytesIn(frame.body).Text(9);
    const int security = m_market.securities.Find(code);
    if (security < 0)
        return ReplyError(frame, 404, "unknown code");
    const std::vector<Trade> trades = m_market.quotes.TradesOf(security);
    BytesOut body;
    body.Text(code, 9).U16(trades.size());
    for (const Trade& trade : trades)
        WriteTick(body, m_market.quotes.Now().date, trade);
    Reply(frame, body.Take());
}

void QuoteClient::SendAuction(const Frame& frame) {
    const std::string code = BytesIn(frame.body).Text(9);
    const int security = m_market.securities.Find(code);
    if (security < 0)
        return ReplyError(frame, 404, "unknown code");
    const std::vector<AuctionStep> steps = m_market.quotes.AuctionOf(security);
    BytesOut body;
    body.Text(code, 9).U16(steps.size());
    for (const AuctionStep& step : steps)
        WriteAuction(body, step);
    Reply(frame, body.Take());
}

void QuoteClient::SendEvents(const Frame& frame) {
    const std::vector<ShortTermEvent> events = m_market.quotes.EventsUntilNow();
    BytesOut body;
    body.U16(events.size());
    for (const ShortTermEvent& event : events)
        WriteEvent(body, m_market.securities[event.security], event);
    Reply(frame, body.Take());
}

// Shares that changed hands at each price and were not traded since.
static std::map<double, double> CostsOf(const std::vector<Bar>& bars, double floatShares) {
    std::map<double, double> costs;
    for (const Bar& bar : bars) {
        const double share = std::min(1.0, static_cast<double>(bar.volume) / floatShares);
        for (auto& [price, volume] : costs)
            volume *= 1 - share;
        constexpr int levels = 5;
        for (int i = 0; i < levels; ++i) {
            const double price = bar.low + (bar.high - bar.low) * i / (levels - 1);
            costs[std::round(price * 100) / 100] += floatShares * share / levels;
        }
    }
    return costs;
}

// A bar is asked for by the day on which its period begins.
static int LastDayOf(Period period, int begin) {
    if (period < Period::Week || period == Period::Minute120)
        return begin;
    int last = begin;
    for (auto i = static_cast<size_t>(TradingDayIndex(begin) + 1); i < TradingDays().size(); ++i) {
        Bar day{.date = TradingDays()[i]};
        MoveToPeriod(period, day);
        if (day.date > begin)
            break;
        last = TradingDays()[i];
    }
    return last;
}

void QuoteClient::SendCosts(const Frame& frame) {
    hqtcp::CmfbByDateReq asked;
    if (!Parse(frame, asked))
        return;
    hqtcp::CmfbByDateRsp reply;
    const int security = m_market.securities.Find(asked.code());
    if (security < 0 || m_market.securities[security].floatShares <= 0) {
        reply.set_code(404);
        reply.set_msg(u8"没有这个代码");
        return ReplyMessage(frame, reply);
    }
    const int end = LastDayOf(static_cast<Period>(asked.level()), static_cast<int>(asked.date()));
    const std::vector<Bar> bars = m_market.prices.Bars(security, Period::Day, static_cast<Adjust>(asked.fqtype()),
                                                       {.end = end, .count = 250}, m_market.quotes.Now());
    const std::map<double, double> costs = CostsOf(bars, m_market.securities[security].floatShares);
    hqtcp::HqtcpChoumaRst& result = *reply.mutable_chouma();
    result.set_date(asked.date());
    result.set_time(asked.time());
    double all = 0, value = 0, below = 0;
    for (const auto& [price, volume] : costs) {
        all += volume;
        value += price * volume;
    }
    const double close = bars.empty() ? 0 : bars.back().close;
    // Prices below which a part of all shares was bought.
    const auto priceAt = [&costs, all](double part) {
        double sum = 0;
        for (const auto& [price, volume] : costs) {
            if ((sum += volume) >= all * part)
                return price;
        }
        return 0.0;
    };
    // Ratios travel as percentages.
    for (const auto& [price, volume] : costs) {
        if (price <= close)
            below += volume;
        hqtcp::HqtcpChouma& item = *result.add_list();
        item.set_price(price);
        item.set_vol(volume);
        item.set_huoliratio(all > 0 ? below / all * 100 : 0);
    }
    const auto spread = [](double down, double up) { return up + down > 0 ? (up - down) / (up + down) * 100 : 0; };
    result.set_closeprice(close);
    result.set_closehuoliratio(all > 0 ? below / all * 100 : 0);
    result.set_avgcost(all > 0 ? value / all : 0);
    result.set_percent90downcost(priceAt(0.05));
    result.set_percent90upcost(priceAt(0.95));
    result.set_percent70downcost(priceAt(0.15));
    result.set_percent70upcost(priceAt(0.85));
    result.set_concentration90(spread(result.percent90downcost(), result.percent90upcost()));
    result.set_concentration70(spread(result.percent70downcost(), result.percent70upcost()));
    ReplyMessage(frame, reply);
}

}  // namespace peers
