#pragma once

#include <map>
#include <vector>

#include "peers/market/Prices.h"

namespace peers {

// The live snapshot of one security. Prices in yuan, volumes in shares, rates in percent.
struct Quote {
    uint64_t time = 0;  // YYYYMMDDHHMMSSmmm
    double preClose = 0, limitUp = 0, limitDown = 0;
    double open = 0, high = 0, low = 0, latest = 0;  // 0: not traded yet
    uint32_t lastVolume = 0;
    uint64_t volume = 0, outer = 0, inner = 0;
    double amount = 0, average = 0;
    double change = 0, changeRate = 0, amplitude = 0;
    double buyPrice[5] = {}, sellPrice[5] = {};
    uint32_t buyVolume[5] = {}, sellVolume[5] = {};
    uint64_t totalBuy = 0, totalSell = 0;
    double orderRatio = 0;
    int orderDiff = 0;  // lots
    double volumeRatio = 0, turnover = 0, riseSpeed = 0;
    double pe = 0, pb = 0, totalValue = 0, floatValue = 0, iopv = 0;
    unsigned up = 0, down = 0, flat = 0, limitUps = 0, limitDowns = 0;  // members
    int leader = -1, lagger = -1;
};

struct AuctionStep {
    uint64_t time;
    double price;
    uint64_t matched, unmatched;
    double amount;
    int direction;  // 1 buyers wait, 2 sellers
};

// Fixed-price trading after the close, of the boards that have it.
struct AfterHours {
    double price = 0;
    uint64_t volume = 0;
    double amount = 0;
};

struct ShortTermEvent {
    int second;
    int security;
    int type;  // 1 and 2: large orders in lots; 7 and 8: quick moves as fractions
    double value;
};

// The market at one moment. Each snapshot is made when first asked for.
class Quotes {
public:
    Quotes(const Securities& securities, const Prices& prices);

    void MoveTo(Moment now);
    const Moment& Now() const { return m_now; }
    const Quote& Of(int security);  // without outer and inner
    // These take all trades of the day to count: only for what is sent.
    const Quote& WithSides(int security);
    void Hold(int security, double price);  // as its latest one; 0 lets it go
    // Trades since the opening up to now, oldest first.
    std::vector<Trade> TradesOf(int security);
    std::vector<AuctionStep> AuctionOf(int security);
    AfterHours AfterHoursOf(int security);
    std::vector<ShortTermEvent> EventsUntilNow() const;

private:
    // What has happened before the running minute.
    struct Past {
        int date = 0;
        int minute = -2;
        Prices::Day day;
        Bar running;
        double high = 0, low = 0, fiveMinutesAgo = 0;
        uint64_t volume = 0;
        double amount = 0, value = 0;  // value: volume at the security's own price
        int countedMinutes = 0;        // whose trades are in `outer`
        uint64_t outer = 0;
    };
    const Past& PastOf(int security);
    uint64_t BoughtIn(int security, const Bar& minute) const;  // until now
    void Fill(int security, Quote& quote);
    void FillOrders(const Security& security, double usualVolume, bool bought, Quote& quote) const;
    void FillMembers(const Security& security, Quote& quote);

    const Securities& m_securities;
    const Prices& m_prices;
    Moment m_now;
    std::vector<Past> m_past;
    std::vector<Quote> m_quotes;
    std::vector<uint64_t> m_made;  // for which second
    std::map<int, double> m_heldPrices;
};

}  // namespace peers
