#pragma once

#include "peers/market/Clock.h"
#include "peers/market/Quotes.h"

namespace peers {

// Everything that the servers tell, shared by all of them.
struct Market {
    explicit Market(Moment start, MarketSize size = MarketSize::Small) : clock(start), securities(size) {}
    // Sets the snapshots to the present second.
    void Update() { quotes.MoveTo(clock.Now()); }

    Clock clock;
    Securities securities;
    Prices prices{securities};
    Quotes quotes{securities, prices};
};

}  // namespace peers
