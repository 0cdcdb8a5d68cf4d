#pragma once

#include "trade/model/Request.h"

// The price steps of the Hong Kong market, one row for each band of prices.

class IReqQueryHKPriceStep : public virtual ICommQuery {
public:
    void SetSpreadType(const CString& value) { SetString("spread_type", value); }
};
using CReqQueryHKPriceStep = CTyped<CCommQuery, IReqQueryHKPriceStep>;

class IHKPriceStepItem : public virtual IDataItem {
public:
    double GetBeginPrice() const { return GetDouble("begin_price"); }
    double GetEndPrice() const { return GetDouble("end_price"); }
    double GetStepPrice() const { return GetDouble("step_price"); }
    double GetLowerLimitPrice() const { return GetDouble("lower_limit_price"); }
    double GetUpperLimitPrice() const { return GetDouble("upper_limit_price"); }
    CString GetSpreadType() const { return GetString("spread_type"); }
};
using CHKPriceStepItem = CTyped<CDataItem, IHKPriceStepItem>;

class IHKPriceStepList : public ITypedList<IHKPriceStepItem> {
public:
    // A price on the border of two bands belongs to the upper one when `upwards`, else to the lower one.
    double GetPriceStep(double price, bool upwards) const {
        const IHKPriceStepItem* band = FindIf([&](const IHKPriceStepItem& item) {
            const double begin = item.GetBeginPrice(), end = item.GetEndPrice();
            return upwards ? begin <= price && price < end : begin < price && price <= end;
        });
        return band ? band->GetStepPrice() : 0.001;
    }
};
using CHKPriceStepList = CTypedList<IHKPriceStepList, CHKPriceStepItem>;
