#pragma once

#include <memory>

#include "platform/system/Clock.h"
#include "platform/text/CString.h"

class CTechKLineMgr;
class CTimeStatisticsWindow;

// What an interval of bars amounts to. Ratios are fractions, prices in currency.
struct IntervalStatistics {
    double open = 0, high = 0, low = 0, close = 0;
    double average = 0;     // amount by volume; 0: not known
    double meanOfBars = 0;  // of the bars' own averages; 0: not known
    double change = 0, changeRatio = 0, amplitude = 0;
    double volume = 0, amount = 0;  // shares, currency
    int bars = 0;
};

CString FormatBigNumber(double value);  // such as 1,234.50 or 10万
CString FormatLots(double shares, int lotSize);

// Shows them for a chart: bars and the whole day of an index in a window that stays, other minutes in a dialog that
// also analyses their trades.
class CDialogTimeStatistics {
public:
    explicit CDialogTimeStatistics(CTechKLineMgr* owner);
    ~CDialogTimeStatistics();

    bool Show(const CTime& begin, const CTime& end, const IntervalStatistics& values);  // false: nothing stays open
    void Hide();
    void TakeBars();

private:
    CTechKLineMgr* m_pOwner;
    std::unique_ptr<CTimeStatisticsWindow> m_window;
};
