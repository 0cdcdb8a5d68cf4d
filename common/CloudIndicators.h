#pragma once

#include <cstdint>
#include <list>
#include <map>
#include <string>
#include <vector>

// The output of indicators that the quote servers compute, placed on the bars of the same reply. Texts are GBK.

// The value of one indicator line on one bar.
struct IndicatorValue {
    std::string name;
    double value = 0;
};

struct IndicatorLineInfo {
    std::string name;
    std::string color;
    bool isShowTitle = false;
    uint32_t type = 0;
    bool draw = false;
    uint32_t width = 0;
};

struct SignalTextItem {
    double value = 0;
    std::string text;
    std::string color;
};

struct SignalIconItem {
    double pos = 0;
    uint32_t type = 0;
};

struct SignalLineItem {
    double pos = 0;
    double endPos = 0;
    uint64_t endTime = 0;
    std::string color;
    int32_t expand = 0;  // 0 none, 1 right, 2 left, 3 both
};

struct SignalStickItem {
    double pos = 0;
    double endPos = 0;
    std::string color;
    bool isHollow = false;
    uint32_t width = 0;
};

struct SignalBGItem {
    std::string color;
    uint64_t endTime = 0;
    std::string stopColor;
    uint32_t direction = 0;
};

struct SignalKColorItem {
    std::string color;
    uint64_t endTime = 0;
};

// What is drawn at one bar.
struct SignalRecord {
    std::list<SignalTextItem> texts;
    std::list<SignalIconItem> icons;
    std::list<SignalLineItem> lines;
    std::list<SignalStickItem> sticks;
    std::list<SignalBGItem> backgrounds;
    std::list<SignalKColorItem> kColors;
};

struct IndicatorBar {
    std::vector<IndicatorValue> values;  // one per line of the indicator
    SignalRecord signals;
    uint64_t time = 0;  // the bar's time when it has a signal, else 0
};

struct IndicatorSeries {
    int32_t indexName = 0;
    std::vector<IndicatorBar> bars;  // exactly one per bar of the reply
    std::list<IndicatorLineInfo> lines;
};

using IndicatorMap = std::map<int32_t, IndicatorSeries>;       // by the indicator's number
using RealTimeIndicatorMap = std::map<int32_t, IndicatorBar>;  // the same for one pushed bar
