#pragma once

#include <cstdint>
#include <optional>

#include "helpers/quotes/ChartPeriod.h"
#include "platform/text/CString.h"

class CCalcDataSource;

short PeriodCodeFromName(const CString& name);  // "WEEK"; -1 for a name that formulas do not have
// Of a line of another formula: "DEFAULT" is the period in which it is asked for. None: there is no such name.
std::optional<short> PeriodOfReference(const CString& name, short present);
bool TermTypeFromPeriod(short code, common::TermInfo& term);  // false: bars of that period have no fixed length
short PeriodIndexFromCode(short code);                        // what PERIOD gives
bool HasTimeOfDay(short code);
// So long before the time that averages over bars of that period are steady when it comes. Both have 17 digits.
uint64_t LeadBegin(uint64_t time, short code);

// Up to when bars that end with the one of that time are to be asked for. It bears the time at which it begins and goes
// on, so that is now; but minutes beside minutes of long ago end with their day, or there would be far too many.
uint64_t RequestEnd(uint64_t time, bool isOfMinutes);
// When the minute began that a point of the minute chart ends.
uint64_t BeginOfPoint(uint64_t time);

// Whether `other` has bars for the time of one of ours: the one that holds it, or several shorter ones. The cursor
// stops at the last of these and only moves forward, so that bars asked in order cost one pass.
bool MatchBarTime(const CCalcDataSource& own, int bar, const CCalcDataSource& other, int& cursor);
