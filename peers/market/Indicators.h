#pragma once

#include <vector>

#include "peers/market/Prices.h"

namespace peers {

// The cloud indicators that come with bars, for either server's schema: two averages and a mark where they cross.
template <class GroupMap>
void WriteIndicators(const std::vector<Bar>& bars, bool lastOnly, GroupMap& map) {
    map.set_indexname(static_cast<decltype(map.indexname())>(1));
    auto& group = *map.mutable_signalgroup();
    constexpr struct {
        const char* name;
        const char* color;
        double weight;
    } averages[] = {{u8"快线", "255,180,0", 2.0 / 6}, {u8"慢线", "0,180,255", 2.0 / 21}};
    std::vector<double> values[2];
    for (int i = 0; i < 2; ++i) {
        double value = bars.empty() ? 0 : bars.front().close;
        for (const Bar& bar : bars)
            values[i].push_back(value += (bar.close - value) * averages[i].weight);
        auto& line = *group.add_lines();
        line.set_name(averages[i].name);
        line.set_color(averages[i].color);
        line.set_isshowtitle(true);
        line.set_draw(true);
        line.set_width(1);
        for (size_t at = lastOnly && !bars.empty() ? bars.size() - 1 : 0; at < bars.size(); ++at)
            line.add_data(values[i][at]);
    }
    for (size_t at = 1; at < bars.size(); ++at) {
        const bool above = values[0][at] > values[1][at], wasAbove = values[0][at - 1] > values[1][at - 1];
        if (above == wasAbove || (lastOnly && at + 1 < bars.size()))
            continue;
        const uint64_t key = static_cast<uint64_t>(bars[at].date) * 10000 + static_cast<uint64_t>(bars[at].time);
        auto& text = *(*group.mutable_signals())[key].add_texts();
        text.set_pos(static_cast<float>(above ? bars[at].low : bars[at].high));
        text.set_content(above ? u8"多" : u8"空");
        text.set_color(above ? "255,60,60" : "0,200,0");
    }
}

}  // namespace peers
