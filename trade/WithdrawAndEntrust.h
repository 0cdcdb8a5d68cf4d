#pragma once

#include "trade/model/Request.h"

// An order to cancel, named by the entrust number, and the order to take its place. The caller makes and keeps it.
// With a notify target only the cancellation is sent. The business logic writes the result code and text, and the
// fields "handle" (1 once the broker has shown the cancellation), "new_entrust_no" and "new_entrust_amount".
class IWithdrawAndEntrust : public virtual IBaseParam {
public:
    virtual CString GetExchangeType() const = 0;
    virtual CString GetStockAccount() const = 0;  // or the futures account
    virtual CString GetStockCode() const = 0;     // or the contract code
    virtual int GetEntrustBs() const = 0;
    virtual int GetFuturesDirection() const = 0;
    virtual CString GetEntrustProp() const = 0;
    virtual int GetEntrustAmount() const = 0;
    virtual CString GetEntrustPrice() const = 0;
    virtual CString GetHedgeType() const = 0;
    virtual int GetDelay() const = 0;  // milliseconds from the cancellation to the new order, at least
};

// One that reads the fields of the same names.
class CWithdrawAndEntrust : public CBaseParam, public IWithdrawAndEntrust {
public:
    CString GetExchangeType() const override { return GetString("exchange_type"); }
    CString GetStockAccount() const override { return GetString("stock_account"); }
    CString GetStockCode() const override { return GetString("stock_code"); }
    int GetEntrustBs() const override { return GetInt("entrust_bs"); }
    int GetFuturesDirection() const override { return GetInt("futures_direction"); }
    CString GetEntrustProp() const override { return GetString("entrust_prop"); }
    int GetEntrustAmount() const override { return GetInt("entrust_amount"); }
    CString GetEntrustPrice() const override { return GetString("entrust_price"); }
    CString GetHedgeType() const override { return GetString("hedge_type"); }
    int GetDelay() const override { return GetInt("delay"); }
};
