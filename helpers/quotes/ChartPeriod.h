#pragma once

#include <cstdint>

#include "common/Kline.h"

// The charts' numbers of the periods.
enum PeriodCode : short {
    PERIOD_TICK = 0,  // the intraday chart
    PERIOD_DAY = 16,
    PERIOD_MINUTE5 = 48,
    PERIOD_MINUTE15 = 64,
    PERIOD_MINUTE30 = 80,
    PERIOD_MINUTE60 = 96,
    PERIOD_WEEK = 128,
    PERIOD_MONTH = 144,
    PERIOD_MINUTE120 = 176,
    PERIOD_MINUTE1 = 192,
    PERIOD_QUARTER = 208,
    PERIOD_YEAR = 224,
    PERIOD_CUSTOM = -1,  // so many days or minutes: CustomPeriod
};

struct CustomPeriod {
    enum Unit { days = 1, minutes = 2 };
    int unit = days;
    int count = 1;
};

bool IsMinutePeriod(short period);  // the custom one is none
bool IsDayPeriod(short period, bool withLonger = false);
bool IsMultiDayPeriod(short period);  // week, month, quarter, year

// "tech_type" in layout parameters: the period in the bits above the lowest four, which hold the kind of chart
// (1 intraday, 2 K-line). Its numbers are others than the period codes.
short TechTypeToPeriod(int techType);
int PeriodToTechType(short period);

common::TermInfo PeriodToKlineType(short period);  // of a custom period: the day
common::TermInfo PeriodToKlineType(short period, const CustomPeriod& custom);

// The period to ask for when no bars of `period` can be had, and how many of them `count` bars take (at most 65535).
short GetRequestPeriod(short period, int count, const CustomPeriod* custom, int& requestCount);
int64_t GetPeriodMilliseconds(short period);  // minute periods and the week

// The minute of a trading day, 0 at 09:30 to 240 at 15:00; 11:30 and 13:00 are the same one. -1 outside.
int MinutePointIndex(uint64_t time17);
inline constexpr int POINTS_PER_DAY = 241;
