#pragma once

#include <cstdint>

#include "helpers/quotes/ChartPeriod.h"
#include "platform/text/CString.h"

class CCalcDataSource;

short PeriodCodeFromName(const CString& name);                // "WEEK"; -1 for a name that formulas do not have
bool TermTypeFromPeriod(short code, common::TermInfo& term);  // false: bars of that period have no fixed length
short PeriodIndexFromCode(short code);                        // what PERIOD gives
bool HasTimeOfDay(short code);
// So long before the time that averages over bars of that period are steady when it comes. Both have 17 digits.
uint64_t LeadBegin(uint64_t time, short code);

// Up to when bars that end with the one of that time are to be asked for. It bears the time at which it begins and goes
// on, so that is now; but minutes of long ago end with their day, or there would be far too many.
uint64_t RequestEnd(uint64_t time, short code);
// When the minute began that a point of the minute chart ends.
uint64_t BeginOfPoint(uint64_t time);

// Whether a bar of `other` holds the time. The cursor stops at that bar and only moves forward, so that times asked in
// order cost one pass.
bool MatchBarTime(uint64_t time, const CCalcDataSource& other, int& cursor);
