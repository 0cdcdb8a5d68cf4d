#pragma once

#include <vector>

#include "peers/market/Prices.h"

namespace peers {

// An indicator that the servers compute: lines with a value for each bar, and signs at single bars.
struct CloudIndicator {
    struct Line {
        const char* name;
        std::vector<double> values;  // infinite: none
        const char* color = "";      // empty: the client chooses
        unsigned width = 1;
        bool dots = false;
    };
    struct Sign {
        enum Kind { Text, Icon, Stick, Background, BarColor };

        Kind kind;
        size_t bar;
        const char* color = "";
        double from = 0, to = 0;
        const char* text = "";  // of a background: its second colour
        unsigned number = 0;    // of an icon; else a width
    };

    int number = 0;
    std::vector<Line> lines;
    std::vector<Sign> signs;
};

// No figure needs more than the bars of c_indicatorBars, so that a push tells the same as a history.
constexpr size_t c_indicatorBars = 40;
std::vector<CloudIndicator> IndicatorsOf(const std::vector<Bar>& bars);
// Those of intraday charts, from all points of a day.
std::vector<CloudIndicator> IndicatorsOfDay(const std::vector<Bar>& points);

// For either server's schema. `lastOnly`: as pushes have them.
template <class Reply>
void WriteIndicators(const std::vector<CloudIndicator>& indicators, const std::vector<Bar>& bars, bool lastOnly,
                     Reply& reply) {
    const size_t first = lastOnly && !bars.empty() ? bars.size() - 1 : 0;
    for (const CloudIndicator& indicator : indicators) {
        auto& map = *reply.add_signalgroupmap();
        map.set_indexname(static_cast<decltype(map.indexname())>(indicator.number));
        auto& group = *map.mutable_signalgroup();
        for (const CloudIndicator::Line& from : indicator.lines) {
            auto& line = *group.add_lines();
            line.set_name(from.name);
            line.set_color(from.color);
            line.set_isshowtitle(true);
            line.set_draw(true);
            line.set_width(from.width);
            line.set_type(from.dots ? 3 : 0);
            for (size_t at = first; at < bars.size(); ++at)
                line.add_data(from.values[at]);
        }
        for (const CloudIndicator::Sign& from : indicator.signs) {
            if (from.bar < first)
                continue;
            const Bar& bar = bars[from.bar];
            auto& signs =
                (*group.mutable_signals())[static_cast<uint64_t>(bar.date) * 10000 + static_cast<uint64_t>(bar.time)];
            const auto place = [&from](auto& sign) {
                sign.set_pos(static_cast<float>(from.from));
                return &sign;
            };
            switch (from.kind) {
                case CloudIndicator::Sign::Text: {
                    auto& text = *place(*signs.add_texts());
                    text.set_content(from.text);
                    text.set_color(from.color);
                    break;
                }
                case CloudIndicator::Sign::Icon:
                    place(*signs.add_icons())->set_type(from.number);
                    break;
                case CloudIndicator::Sign::Stick: {
                    auto& stick = *place(*signs.add_sticks());
                    stick.set_endpos(static_cast<float>(from.to));
                    stick.set_color(from.color);
                    stick.set_width(from.number);
                    break;
                }
                case CloudIndicator::Sign::Background: {
                    auto& band = *signs.add_bgs();
                    band.set_color(from.color);
                    band.mutable_gradient()->set_stopcolor(from.text);
                    break;
                }
                case CloudIndicator::Sign::BarColor:
                    signs.add_kcolors()->set_color(from.color);
                    break;
            }
        }
    }
}

}  // namespace peers
