#pragma once

#include <map>
#include <string>
#include <vector>

#include "peers/market/Market.h"

namespace peers::broker {

// What can be ordered: a security of the played market, or a futures contract.
struct Instrument {
    std::string code, name;
    std::string exchange;  // "1" Shanghai, "2" Shenzhen, "F1" to "F4" futures
    double step = 0.01;
    int decimals = 2;
    int multiplier = 1;  // of a contract: the value of a hand is its price times this
    double settlement = 0;
    double bail = 1;  // the part of the value that opening costs
    int lot = 1, least = 1, most = 500;
    bool isSoldSameDay = true;
    int security = -1;

    bool IsContract() const { return security < 0; }
};

struct Prices {
    double last = 0;              // 0: no trade today
    double lower = 0, upper = 0;  // 0: no limit
};

// Instruments live as long as this, and are compared by their addresses.
class Instruments {
public:
    explicit Instruments(Market& market);

    // Null when unknown. Without an exchange: Shanghai first.
    const Instrument* FindSecurity(const std::string& code, const std::string& exchange = "");
    const Instrument* FindContract(const std::string& code) const;
    const std::vector<Instrument>& Contracts() const { return m_contracts; }

    Prices PricesOf(const Instrument& instrument);
    // "600000", "000001.SH" or "IF2409"; 0 lets the price go. False: unknown.
    bool HoldPrice(const std::string& code, double price);

private:
    Market& m_market;
    std::map<int, Instrument> m_securities;
    std::vector<Instrument> m_contracts;
    std::map<const Instrument*, double> m_heldPrices;
};

}  // namespace peers::broker
