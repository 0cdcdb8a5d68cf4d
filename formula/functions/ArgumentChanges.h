#pragma once

#include <array>

#include "formula/engine/CalcSeries.h"

// Functions that compute the whole line at once do so for every new set of arguments: once when they are constants.
// start(bar) answers false while it cannot begin with the arguments of that bar.
template <size_t size, class Start>
void ForEachChange(const std::array<const CCalcSeries*, size>& arguments, Start start) {
    std::array<double, size> inForce;
    inForce.fill(NO_VALUE);
    for (int i = 0; i < arguments[0]->Count(); ++i) {
        std::array<double, size> here;
        bool complete = true;
        for (size_t k = 0; k < size; ++k) {
            here[k] = (*arguments[k])[i];
            complete = complete && here[k] != NO_VALUE;
        }
        if (complete && here != inForce && start(i))
            inForce = here;
    }
}
