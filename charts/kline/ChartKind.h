#pragma once

#include "charts/data/ManagerBase.h"

class CDrawBox;
class IDataToFileMng;
struct IntervalStatistics;

// What differs between a chart of bars and one of minutes. It has no state, so every chart host can use it.
class IChartKind {
public:
    static const IChartKind& Bars();
    static const IChartKind& Minutes();
    static const IChartKind& Of(short chartType) { return chartType == CHART_KLINE ? Bars() : Minutes(); }

    virtual short Code(short period) const = 0;  // as layouts and settings name kind and period
    virtual int CountPoints(CManagerBase& host) const = 0;
    virtual int TimeToIndex(CManagerBase& host, const CTime& time) const = 0;  // at or after it
    virtual CTime TimeOf(CManagerBase& host, int index) const = 0;
    virtual CString TipText(CManagerBase& host, int index, short period, int x) const = 0;
    virtual int DateMark(CManagerBase& host, int first, CString* text, short period) const = 0;
    virtual void FillBox(CManagerBase& host, CDrawBox& box) const = 0;  // with what is under the cross cursor
    virtual int FirstOfVisibleInterval(CManagerBase& host) const = 0;
    virtual void Sum(CManagerBase& host, int first, int last, IntervalStatistics& out) const = 0;
    virtual void WriteRows(CManagerBase& host, IDataToFileMng* file, int first, int last) const = 0;

protected:
    ~IChartKind() = default;
};
