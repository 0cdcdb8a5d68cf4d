#pragma once

#include "platform/text/CString.h"

// The gateway's "exchange_type" for the type of a quote code: class in bits 12-15, exchange in 8-11, kind in 0-3.
inline CString ExchangeTypeOfMarket(unsigned market) {
    const unsigned kind = market & 0xF;
    switch (market & 0xFF00) {
        case 0x1100:
            return kind == 2 ? "D" : "1";
        case 0x1200:
            return kind == 2 ? "H" : kind == 5 ? "9" : "2";
        default:
            return "1";
    }
}
