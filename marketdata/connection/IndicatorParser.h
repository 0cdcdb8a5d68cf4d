#pragma once

#include <algorithm>
#include <unordered_map>

#include "common/CloudIndicators.h"
#include "marketdata/Log.h"
#include "outside/sharedon/Convert.h"

// Turns the indicators that a server attaches to its bars into records in step with these bars. Written for both
// families of messages, hqtcp and blockhqtcp, whose signal messages have the same fields.
namespace util {

constexpr uint64_t c_signalKeyToBarTime = 100000;  // YYYYMMDDHHMM to YYYYMMDDHHMMSSmmm

template <class Signal>
SignalRecord toSignalRecord(const Signal& signal) {
    SignalRecord record;
    for (const auto& text : signal.texts())
        record.texts.push_back({text.pos(), Convert::utf8_2_gbk(text.content()), text.color()});
    for (const auto& icon : signal.icons())
        record.icons.push_back({icon.pos(), icon.type()});
    for (const auto& line : signal.lines())
        record.lines.push_back({line.pos(), line.endpos(), line.endtime(), line.color(), line.expand()});
    for (const auto& stick : signal.sticks())
        record.sticks.push_back({stick.pos(), stick.endpos(), stick.color(), stick.ishollow(), stick.width()});
    for (const auto& background : signal.bgs())
        record.backgrounds.push_back({background.color(), background.endtime(), background.gradient().stopcolor(),
                                      background.gradient().direction()});
    for (const auto& color : signal.kcolors())
        record.kColors.push_back({color.color(), color.endtime()});
    return record;
}

template <class SignalGroup>
void parseSignalGroup(const SignalGroup& group, const std::unordered_map<uint64_t, size_t>& barByTime,
                      IndicatorSeries& series) {
    for (const auto& line : group.lines()) {
        std::string name = Convert::utf8_2_gbk(line.name());
        if (line.data_size() != static_cast<int>(series.bars.size())) {
            theLog.Debug("线数量与指标线中线条值数组的大小不一致!!! [%d]+[%s]", series.indexName, name);
            continue;
        }
        for (int i = 0; i < line.data_size(); ++i)
            series.bars[i].values.push_back({name, line.data(i)});
        series.lines.push_back(
            {std::move(name), line.color(), line.isshowtitle(), line.type(), line.draw(), line.width()});
    }
    for (const auto& [key, signal] : group.signals()) {
        const uint64_t time = key * c_signalKeyToBarTime;
        const auto found = barByTime.find(time);
        if (found == barByTime.end())
            continue;
        series.bars[found->second].signals = toSignalRecord(signal);
        series.bars[found->second].time = time;
    }
}

// `bars` are those of the same reply, in its order; each series gets exactly one entry for each of them. One
// indicator is one step of a parallel loop.
template <class SignalGroupMaps, class Bar>
void parseIndicatorsData(const SignalGroupMaps& groups, IndicatorMap& indicators, const std::vector<Bar>& bars) {
    using Group = std::decay_t<decltype(*groups.begin())>;
    std::map<int32_t, std::vector<const Group*>> groupsByName;  // a number that comes twice stays in one step
    for (const Group& group : groups)
        groupsByName[group.indexname()].push_back(&group);
    if (groupsByName.empty())
        return;

    std::unordered_map<uint64_t, size_t> barByTime;
    for (size_t i = 0; i < bars.size(); ++i)
        barByTime.try_emplace(bars[i].time, i);

    std::vector<std::pair<IndicatorSeries*, const std::vector<const Group*>*>> steps;
    for (const auto& [name, sameName] : groupsByName) {
        IndicatorSeries& series = indicators[name];
        series.indexName = name;
        series.bars.resize(bars.size());
        steps.emplace_back(&series, &sameName);
    }
#pragma omp parallel for schedule(static) if (steps.size() > 1)
    for (size_t i = 0; i < steps.size(); ++i) {
        for (const Group* group : *steps[i].second)
            parseSignalGroup(group->signalgroup(), barByTime, *steps[i].first);
    }
}

// The same for a push: the values and signals of its last bar alone.
template <class SignalGroupMaps>
void parseRealTimeIndicatorsData(const SignalGroupMaps& groups, RealTimeIndicatorMap& indicators, uint64_t barTime) {
    for (const auto& group : groups) {
        IndicatorBar& bar = indicators[group.indexname()];
        for (const auto& line : group.signalgroup().lines()) {
            std::string name = Convert::utf8_2_gbk(line.name());
            if (line.data_size() == 0)
                theLog.Debug("线数量为空 [%d]+[%s]", int(group.indexname()), name);
            else
                bar.values.push_back({std::move(name), line.data(line.data_size() - 1)});
        }
        const auto& signals = group.signalgroup().signals();
        const auto found = signals.find(barTime / c_signalKeyToBarTime);
        if (found == signals.end() || barTime % c_signalKeyToBarTime != 0)
            continue;
        bar.signals = toSignalRecord(found->second);
        bar.time = barTime;
    }
}

}  // namespace util
