#pragma once

#include "config/DatcCacheCfg.h"
#include "config/core/ConfigBase.h"

class CQXDatcCacheCfg final : public IQXDatcCacheCfg {
public:
    explicit CQXDatcCacheCfg(CConfigBase* file) : m_file(file) {}

    int GetKLineIndexCount(int period) override { return KLineValue(period, "indexcount", 0); }
    int GetKLineIndexCapability(int period) override { return KLineValue(period, "indexcapability", -1); }
    int GetKLinePageCapability(int period) override { return KLineValue(period, "PageCapability", -1); }
    int GetCellWidth(const CString& cellType, int defaultWidth) override;
    int GetTickColRate(CArray<double>* rates, const CString& tableName, int columnCount) override;

private:
    int KLineValue(int period, const char* attribute, int absent);

    CConfigBase* m_file;
};
