/*
 * Checks that the parser turns signal groups into series that match the bars one to one, and that
 * a push is reduced to its latest values. addLine and addText fill the protobuf groups; lines hold
 * values by position, while texts are keyed by minute.
 */
#include "marketdata/connection/IndicatorParser.h"

#include <gtest/gtest.h>

#include "common/Kline.h"
#include "marketdata/proto/indicators.pb.h"

static hqtcp::Line* addLine(hqtcp::SignalGroupMap& group, const char* name, std::initializer_list<double> values) {
    hqtcp::Line* line = group.mutable_signalgroup()->add_lines();
    line->set_name(name);
    for (const double value : values)
        line->add_data(value);
    return line;
}

// Keys are minutes: 202301050931 belongs to the bar stamped 20230105093100000. A second text for
// the same minute joins the first.
static void addText(hqtcp::SignalGroupMap& group, uint64_t time, const char* text) {
    (*group.mutable_signalgroup()->mutable_signals())[time].add_texts()->set_content(text);
}

TEST(IndicatorParser, KeepsEverySeriesInStepWithItsBars) {
    google::protobuf::RepeatedPtrField<hqtcp::SignalGroupMap> groups;
    // The field holds pointers, so this reference survives the later Add calls.
    hqtcp::SignalGroupMap& group = *groups.Add();
    group.set_indexname(hqtcp::IndexName_3);
    addLine(group, "a", {1, 2, 3});
    // Two values can't cover three bars, so this line must be dropped.
    addLine(group, "short", {1, 2});
    addText(group, 202301050931, "x");
    // No bar has this minute, so the text must vanish.
    addText(group, 202301050999, "nowhere");
    hqtcp::SignalGroupMap& again = *groups.Add();  // the same indicator, in a group of its own
    again.set_indexname(hqtcp::IndexName_3);
    addLine(again, "b", {4, 5, 6});
    groups.Add()->set_indexname(hqtcp::IndexName_5);

    const std::vector<common::KlineBar> bars = {
        {.time = 20230105093000000}, {.time = 20230105093100000}, {.time = 20230105093200000}};
    IndicatorMap indicators;
    util::parseIndicatorsData(groups, indicators, bars);
    // Checked first, because operator[] below would add a missing indicator.
    ASSERT_EQ(indicators.size(), 2u);
    EXPECT_EQ(indicators[5].bars.size(), 3u);
    const IndicatorSeries& series = indicators[3];
    ASSERT_EQ(series.bars.size(), 3u);
    EXPECT_EQ(series.lines.size(), 2u);
    for (int i = 0; i < 3; ++i) {
        ASSERT_EQ(series.bars[i].values.size(), 2u);
        EXPECT_EQ(series.bars[i].values[0].value, 1 + i);
        EXPECT_EQ(series.bars[i].values[1].value, 4 + i);
        // Just the bar with a signal gets its time; the others keep 0.
        EXPECT_EQ(series.bars[i].time, i == 1 ? bars[1].time : 0);
        EXPECT_EQ(series.bars[i].signals.texts.size(), i == 1 ? 1u : 0u);
    }
}

TEST(IndicatorParser, TakesTheLastValuesOfAPush) {
    google::protobuf::RepeatedPtrField<hqtcp::SignalGroupMap> groups;
    hqtcp::SignalGroupMap& group = *groups.Add();
    addLine(group, "a", {1, 2, 3});
    addLine(group, "empty", {});
    addText(group, 202301050930, "old");
    addText(group, 202301050931, "x");
    RealTimeIndicatorMap indicators;
    util::parseRealTimeIndicatorsData(groups, indicators, 20230105093100000);
    // No index name was set, so the group is found under 0.
    const IndicatorBar& bar = indicators.at(0);
    ASSERT_EQ(bar.values.size(), 1u);
    EXPECT_EQ(bar.values[0].value, 3);
    ASSERT_EQ(bar.signals.texts.size(), 1u);
    EXPECT_EQ(bar.signals.texts.front().text, "x");
    EXPECT_EQ(bar.time, 20230105093100000u);
}
