#pragma once

#include "platform/Types.h"
#include "platform/text/CString.h"

struct OptionIndicatorItem {
    int id = 0;
    int group = 0;  // class of a T-quote indicator
    CString name;
    CString display_text;
    int precision = 0;
    CString unit;
    int width = 0;
    CString remark;
};

struct OptionClassifyItem {
    int id = 0;
    int group_id = 0;
    CString name;
    CString display_text;
};

struct OptionReportParam {
    int UnderlyingPriceSelector = 0;  // 0 last price, 1 bid, 2 ask, 3 mid price
    int DateCalcSelector = 1;         // 0 calendar days, 1 trading days
    int ImpliedVolatility = 0;
    CString Volatility = "0.3";
    CString Interest = "0.04";
    CString Dividend = "0.0";

    bool operator==(const OptionReportParam&) const = default;
};

// Columns and pricing parameters of the option monitor. Changes live in memory until Save.
class IQXOptionMonitorCfg {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual int GetIndicatorCount() = 0;
    virtual OptionIndicatorItem* GetIndicator(int index) = 0;
    virtual OptionIndicatorItem* FindIndicator(int id) = 0;
    virtual int GetColumnCount() = 0;
    virtual int GetColumnId(int index) = 0;
    virtual int AddColumn(int id) = 0;
    virtual int RemoveColumn(int id) = 0;
    virtual int GetTIndicatorCount() = 0;
    virtual OptionIndicatorItem* GetTIndicator(int index) = 0;
    virtual OptionIndicatorItem* FindTIndicator(int id) = 0;
    virtual int GetTColumnCount() = 0;
    virtual int GetTColumnId(int index) = 0;
    virtual int GetClassifyCount() = 0;
    virtual OptionClassifyItem* GetClassify(int index) = 0;
    virtual int AddTColumn(int id) = 0;
    virtual int RemoveTColumn(int id) = 0;
    virtual int ClearTColumns() = 0;
    virtual OptionReportParam* GetReportParams(BOOL left) = 0;  // change the fields in place, then Save
    virtual ~IQXOptionMonitorCfg() = default;
};
