#include "peers/broker/Instruments.h"

#include <cmath>

#include "peers/broker/Rows.h"
#include "platform/text/Convert.h"

namespace peers::broker {

constexpr double c_contractLimit = 0.1;

Instruments::Instruments(Market& market)
    : m_market(market),
      m_contracts{{"IF2409", "沪深300指数2409", "F4", 0.2, 1, 300, 3500, 0.12},
                  {"IC2409", "中证500指数2409", "F4", 0.2, 1, 200, 5100, 0.12},
                  {"rb2410", "螺纹钢2410", "F3", 1, 0, 10, 3600, 0.1},
                  {"au2412", "黄金2412", "F3", 0.02, 2, 1000, 550, 0.1},
                  {"m2409", "豆粕2409", "F2", 1, 0, 10, 3400, 0.08},
                  {"SR409", "白糖409", "F1", 1, 0, 10, 6100, 0.08}} {}

static Instrument InstrumentOf(const Security& security, int index) {
    const bool isBond = security.kind == Kind::Bond;
    const bool isStar = security.kind == Kind::Stock && security.board == Board::Star;
    const int lot = isBond ? 10 : 100;
    return {.code = security.code,
            .name = text::Utf8ToGbk(security.name),
            .exchange = security.market == "SH" ? "1" : "2",
            .step = std::pow(10, -security.decimals),
            .decimals = security.decimals,
            .lot = isStar ? 1 : lot,
            .least = isStar ? 200 : lot,
            .most = 1000000,
            .isSoldSameDay = isBond,
            .security = index};
}

const Instrument* Instruments::FindSecurity(const std::string& code, const std::string& exchange) {
    if (exchange.empty()) {
        const Instrument* inShanghai = FindSecurity(code, "1");
        return inShanghai ? inShanghai : FindSecurity(code, "2");
    }
    if (exchange != "1" && exchange != "2")
        return nullptr;
    const int index = m_market.securities.Find(code + (exchange == "1" ? ".SH" : ".SZ"));
    if (index < 0 || m_market.securities[index].kind == Kind::Index)
        return nullptr;
    if (!m_securities.contains(index))
        m_securities[index] = InstrumentOf(m_market.securities[index], index);
    return &m_securities[index];
}

const Instrument* Instruments::FindContract(const std::string& code) const {
    for (const Instrument& contract : m_contracts) {
        if (Lower(contract.code) == Lower(code))
            return &contract;
    }
    return nullptr;
}

Prices Instruments::PricesOf(const Instrument& instrument) {
    m_market.Update();
    if (!instrument.IsContract()) {
        const Quote& quote = m_market.quotes.Of(instrument.security);
        return {quote.latest, quote.limitDown, quote.limitUp};
    }
    const auto moved = [&](double part) {
        return std::round(instrument.settlement * (1 + part) / instrument.step) * instrument.step;
    };
    // Two waves, so that a contract ticks every few seconds and drifts through the day.
    const double time = m_market.quotes.Now().second + instrument.settlement;
    const auto held = m_heldPrices.find(&instrument);
    return {
        held != m_heldPrices.end() ? held->second : moved(0.006 * std::sin(time / 900) + 0.001 * std::sin(time / 3)),
        moved(-c_contractLimit), moved(c_contractLimit)};
}

bool Instruments::HoldPrice(const std::string& code, double price) {
    if (const Instrument* contract = FindContract(code)) {
        if (price > 0)
            m_heldPrices[contract] = price;
        else
            m_heldPrices.erase(contract);
        return true;
    }
    const Instrument* traded = FindSecurity(code);
    int security = traded ? traded->security : m_market.securities.Find(code);
    for (const char* ending : {".SH", ".SZ", ".BJ"}) {
        if (security < 0)
            security = m_market.securities.Find(code + ending);
    }
    if (security >= 0)
        m_market.quotes.Hold(security, price);
    return security >= 0;
}

}  // namespace peers::broker
