#pragma once

#include "common/CodeInfo.h"

// Price unit and smallest price step of the security selected last; 1 when it is unknown.
class IQxUnitAdapter {
public:
    virtual double GetMinPriceMargin() = 0;
    virtual int GetPriceUnit() = 0;
    virtual bool SelectCode(CodeInfo code) = 0;

protected:
    ~IQxUnitAdapter() = default;
};
