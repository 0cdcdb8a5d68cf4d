#pragma once

#include <cmath>
#include <initializer_list>

// A price times 1000, from the single precision in which servers send it: the whole hundredth, else the thousandth,
// that has this very float. 129.99 is 129990 then, whoever sent it. A finer one, as an average, stays as it is.
inline double storedPrice(float price) {
    for (const double steps : {100.0, 1000.0}) {
        const double whole = std::round(price * steps);
        if (static_cast<float>(whole / steps) == price)
            return whole * (1000 / steps);
    }
    return price * 1000.0;
}
