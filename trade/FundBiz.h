#pragma once

#include "trade/BusinessLogic.h"

class IReqFundEntrust;

// The business logic for open-ended funds. A number in a name is the request number that the operation runs.
class IFundBiz : public virtual IBusinessLogic {
public:
    // Cached.
    virtual int QueryFundInfo(ICommQuery* query) = 0;
    virtual int QueryFundStockAccount(ICommQuery* query) = 0;
    virtual int QueryFundCompany(ICommQuery* query) = 0;

    // These fill in the customer's accounts at the order's fund company.
    virtual int FundEntrust30000(IReqFundEntrust* request) = 0;  // subscribes to a new fund
    virtual int FundEntrust30001(IReqFundEntrust* request) = 0;  // buys
    virtual int FundEntrust30002(IReqFundEntrust* request) = 0;  // redeems
    virtual int FundEntrust30003(IReqFundEntrust* request) = 0;  // converts
    virtual int FundEntrust30005(IReqFundEntrust* request) = 0;
    virtual int FundEntrust30008(IReqFundEntrust* request) = 0;
    virtual int FundEntrust30009(IReqFundEntrust* request) = 0;
    virtual int FundEntrust30202(IReqFundEntrust* request) = 0;

    virtual int SendFund30004(IReqFundEntrust* request) = 0;  // cancels
    virtual int SendFund30006(IReqFundEntrust* request) = 0;  // sets how dividends are paid
    virtual int SendFund30007(IReqFundEntrust* request) = 0;  // opens an account at a fund company
    virtual int SendFund30203(IReqFundEntrust* request) = 0;
};
