/*
 * Offers the fund queries and fund orders of an account on top of the common business logic. A
 * query leaves its list in one of three caches, and the orders take their fund accounts from the
 * second.
 */
#pragma once

#include "trade/FundBiz.h"
#include "trade/logic/base/BusinessLogicBase.h"
#include "trade/model/FundLists.h"

// The business logic for the open-ended funds of a stock account.
class CFundBusinessLogic final : public CBusinessLogic, public IFundBiz {
public:
    int QueryFundInfo(ICommQuery* query) override;
    int QueryFundStockAccount(ICommQuery* query) override;
    int QueryFundCompany(ICommQuery* query) override;

    int FundEntrust30000(IReqFundEntrust* request) override;
    int FundEntrust30001(IReqFundEntrust* request) override;
    int FundEntrust30002(IReqFundEntrust* request) override;
    int FundEntrust30003(IReqFundEntrust* request) override;
    int FundEntrust30005(IReqFundEntrust* request) override;
    int FundEntrust30008(IReqFundEntrust* request) override;
    int FundEntrust30009(IReqFundEntrust* request) override;
    int FundEntrust30202(IReqFundEntrust* request) override;

    int SendFund30004(IReqFundEntrust* request) override;
    int SendFund30006(IReqFundEntrust* request) override;
    int SendFund30007(IReqFundEntrust* request) override;
    int SendFund30203(IReqFundEntrust* request) override;

private:
    // A template can be defined in the source file because its uses are there too; a use elsewhere
    // would not link.
    template <class List>
    int Query(ICommQuery* query, int requestNo, Held<List>& cache);
    IReqFundEntrust* WithAccounts(IReqFundEntrust* request);
    int Order(IReqFundEntrust* request, int requestNo, int textId);
    int AfterOrder(int result);
    // An acceptance reported through this call refreshes the money just as a successful result
    // does, which the 1 stands for.
    void OnOrderAccepted(int, IBaseParam&) override { AfterOrder(1); }

    Held<IFundInfoList> m_funds;
    // Besides a refresh, SendFund30007 empties this one.
    Held<IFundStockAccountList> m_fundAccounts;
    Held<IFundCompanyList> m_companies;
};
