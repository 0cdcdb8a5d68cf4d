#pragma once

#include <json/value.h>

#include <map>
#include <set>

#include "peers/market/Market.h"

namespace peers {

// How the A shares as a whole have moved, up to the market's present second. Days without trading have no figures.
class Breadth {
public:
    explicit Breadth(Market& market) : m_market(market) {}

    Json::Value Distribution(int date);
    Json::Value Trend(int date);
    Json::Value Strength(int begin, int end);

private:
    static constexpr int c_bands = 21;

    struct Tally {
        int bands[c_bands] = {};
        std::set<int> limitUps, limitDowns;
        void Add(int stock, const Security& security, double before, double price);
    };
    struct Day {
        Tally atClose;
        std::map<int, double> nearLimit;  // the close before, of the stocks that may touch a limit on their way
    };

    void Prepare(int first, int last);
    Tally TallyOf(int index);
    bool HasBegun(int date) const;

    Market& m_market;
    std::map<int, Day> m_days;  // by the number of the trading day
};

}  // namespace peers
