#pragma once

#include "platform/text/CString.h"

// What the user last chose when selecting stocks by formula.
class IQxFormualCfg {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual void GetSelectTime(CString* out) = 0;
    virtual void GetSelectStockRange(CString* out) = 0;
    virtual int GetSelectOption() = 0;
    virtual int SetSelectTime(const CString& value) = 0;
    virtual int SetSelectStockRange(const CString& value) = 0;
    virtual int SetSelectOption(int value) = 0;

protected:
    ~IQxFormualCfg() = default;
};
