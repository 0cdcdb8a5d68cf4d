#pragma once

#include "common/Records.h"
#include "platform/text/CString.h"

// Which report page a command opens.
class IChangeTabItemInfo {
public:
    virtual int GetKind() = 0;  // 0 market, 1 block, 2 parameter, -1 none
    virtual CString GetValue() = 0;
    virtual CString GetId() = 0;
    virtual const common::CodeID* GetMarket() = 0;  // GetParamCount records; null when there are none
    virtual common::CodeID GetParam(unsigned index) = 0;
    virtual int GetParamCount() = 0;

protected:
    ~IChangeTabItemInfo() = default;
};

class IQuoteReportConfig {
public:
    virtual int GetItemCount() = 0;
    virtual IChangeTabItemInfo* GetItem(int index) = 0;

protected:
    ~IQuoteReportConfig() = default;
};
