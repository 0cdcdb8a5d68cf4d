#pragma once

#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

// Sizes of history downloads, widths of cells, column shares of tick tables.
class IQXDatcCacheCfg {
public:
    virtual int GetKLineIndexCount(int period) = 0;  // periods: 16 day, 48 five minutes, 192 one minute
    virtual int GetKLineIndexCapability(int period) = 0;
    virtual int GetKLinePageCapability(int period) = 0;
    virtual int GetCellWidth(const CString& cellType, int defaultWidth) = 0;
    virtual int GetTickColRate(CArray<double>* rates, const CString& tableName, int columnCount) = 0;

protected:
    ~IQXDatcCacheCfg() = default;
};
