#include "formula/engine/PeriodCodes.h"

#include "formula/engine/CalcDataSource.h"
#include "outside/sharedon/KLineSlice.h"

namespace {

struct PeriodRow {
    short code;
    const char* name;
    int term;   // 0: none
    int index;  // the value of PERIOD
    bool hasTime;
};

constexpr PeriodRow PERIODS[] = {
    {PERIOD_MINUTE1, "MINUTE1", common::TermType_Minute1, 0, true},
    {PERIOD_MINUTE5, "MINUTE5", common::TermType_Minute5, 1, true},
    {PERIOD_MINUTE15, "MINUTE15", common::TermType_Minute15, 2, true},
    {PERIOD_MINUTE30, "MINUTE30", common::TermType_Minute30, 3, true},
    {PERIOD_MINUTE60, "MINUTE60", common::TermType_Minute60, 4, true},
    {PERIOD_DAY, "DAY", common::TermType_Day, 5, false},
    {PERIOD_WEEK, "WEEK", common::TermType_Week, 6, false},
    {PERIOD_MONTH, "MONTH", common::TermType_Month, 7, false},
    {PERIOD_MINUTE120, "MINUTE120", common::TermType_Minute120, 8, true},
    {PERIOD_CUSTOM, "", 0, 9, true},
    {PERIOD_QUARTER, "SEASON", common::TermType_Quarter, 10, false},
    {PERIOD_YEAR, "YEAR", common::TermType_Year, 11, false},
    {PERIOD_TICK, "MINUTE0", 0, 12, true},
};

const PeriodRow* FindPeriod(short code) {
    for (const PeriodRow& row : PERIODS) {
        if (row.code == code)
            return &row;
    }
    return nullptr;
}

}  // namespace

short PeriodCodeFromName(const CString& name) {
    for (const PeriodRow& row : PERIODS) {
        if (name == row.name)
            return row.code;
    }
    return -1;
}

bool TermTypeFromPeriod(short code, common::TermInfo& term) {
    const PeriodRow* row = FindPeriod(code);
    if (!row || row->term == 0)
        return false;
    term = {1, row->term};
    return true;
}

short PeriodIndexFromCode(short code) {
    const PeriodRow* row = FindPeriod(code);
    return static_cast<short>(row ? row->index : 5);
}

bool HasTimeOfDay(short code) {
    const PeriodRow* row = FindPeriod(code);
    return row && row->hasTime;
}

bool MatchBarTime(uint64_t time, const CCalcDataSource& other, int& cursor) {
    common::TermInfo term;
    if (!TermTypeFromPeriod(other.GetPeriod(), term))
        return false;
    const uint64_t wanted = CKLineSlice::convert2KlineTime(time, term);
    for (; cursor < other.GetBarCount(); ++cursor) {
        const uint64_t found = CKLineSlice::convert2KlineTime(other.GetBarTime(cursor), term);
        if (found >= wanted)
            return found == wanted;
    }
    return false;
}
