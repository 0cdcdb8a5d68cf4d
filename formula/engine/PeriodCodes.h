#pragma once

#include <cstdint>

#include "common/Kline.h"
#include "platform/text/CString.h"

class CCalcDataSource;

// The charts' numbers of the periods.
enum PeriodCode : short {
    PERIOD_TICK = 0,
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
    PERIOD_CUSTOM = -1,
};

short PeriodCodeFromName(const CString& name);  // "WEEK"; -1 for a name that formulas do not have
bool TermTypeFromPeriod(short code, common::TermInfo& term);  // false: bars of that period have no fixed length
short PeriodIndexFromCode(short code);                        // what PERIOD gives
bool HasTimeOfDay(short code);

// Whether a bar of `other` holds the time. The cursor stops at that bar and only moves forward, so that times asked in
// order cost one pass.
bool MatchBarTime(uint64_t time, const CCalcDataSource& other, int& cursor);
