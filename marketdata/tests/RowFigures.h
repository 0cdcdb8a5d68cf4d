/*
 * Turns a table row into a map from the names of its figures to their values, so that a test can
 * compare a whole row in one step. A figure that landed in the wrong field then shows up twice, as
 * one that is missing and one that is too many.
 */
#pragma once

#include <map>
#include <string>

#include "common/TableQuote.h"

// What a row holds, by name; zeros are left out.
using Figures = std::map<std::string, double>;

// Whole numbers become doubles too, which is exact up to 2^53 and ample for the small values of
// the tests.
inline Figures FiguresOf(const common::TableQuote& row) {
    Figures figures = {{"preClose", row.preClose},
                       {"limitUpPrice", row.limitUpPrice},
                       {"limitDownPrice", row.limitDownPrice},
                       {"lastVolume", row.lastVolume},
                       {"outerVolume", row.outerVolume},
                       {"innerVolume", row.innerVolume},
                       {"open", row.open},
                       {"high", row.high},
                       {"low", row.low},
                       {"latest", row.latest},
                       {"volume", row.volume},
                       {"amount", row.amount},
                       {"change", row.change},
                       {"changeRate", row.changeRate},
                       {"totalBuyVolume", row.totalBuyVolume},
                       {"totalSellVolume", row.totalSellVolume},
                       {"orderRatio", row.orderRatio},
                       {"orderDiff", row.orderDiff},
                       {"volumeRatio", row.volumeRatio},
                       {"averagePrice", row.averagePrice},
                       {"turnoverRate", row.turnoverRate},
                       {"riseSpeed", row.riseSpeed},
                       {"pbRatio", row.pbRatio},
                       {"peRatio", row.peRatio},
                       {"amplitude", row.amplitude},
                       {"totalMarketValue", row.totalMarketValue},
                       {"floatMarketValue", row.floatMarketValue},
                       {"quoteTime", row.quoteTime},
                       {"indexWord", row.indexWord},
                       {"upCount", row.upCount},
                       {"downCount", row.downCount},
                       {"flatCount", row.flatCount},
                       {"iopv", row.iopv},
                       {"leadingChangeRate", row.leadingChangeRate},
                       {"laggingChangeRate", row.laggingChangeRate},
                       {"limitUpCount", row.limitUpCount},
                       {"limitDownCount", row.limitDownCount}};
    // Levels count from 0 in the row and from 1 in the names: buyPrice[0] is "buyPrice1",
    // sellVolume[4] is "sellVolume5".
    for (int level = 0; level < 5; ++level) {
        const std::string number = std::to_string(level + 1);
        figures["buyPrice" + number] = row.buyPrice[level];
        figures["buyVolume" + number] = row.buyVolume[level];
        figures["sellPrice" + number] = row.sellPrice[level];
        figures["sellVolume" + number] = row.sellVolume[level];
    }
    // Expected maps need to list just what was sent. The price is that a figure sent as zero looks
    // like one that was not sent, so test values must differ from zero.
    std::erase_if(figures, [](const auto& figure) { return figure.second == 0; });
    return figures;
}
