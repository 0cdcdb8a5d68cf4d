/*
 * Queries the funds, fund accounts and fund companies of an account and sends its fund orders. The
 * three lists are read page by page and kept, so that later queries can be answered without the
 * broker. Most orders run through one path: the accounts for the fund's company are filled in from
 * the kept list, the order is sent, and on success the money is asked for again. Some requests
 * leave out one or more of these steps.
 */
#include "trade/logic/fund/FundBusinessLogic.h"

#include "helpers/text/StringTableRef.h"
#include "trade/TradeData.h"
#include "trade/channel/Texts.h"
#include "trade/data/PagedAnswer.h"
#include "trade/data/QueryLine.h"
#include "trade/model/FundRequests.h"

namespace {

constexpr int c_queryFunds = 30102;
constexpr int c_queryFundAccounts = 30103;
constexpr int c_queryCompanies = 30104;

constexpr int c_subscribedText = 10025;
constexpr int c_boughtText = 10026;
constexpr int c_redeemedText = 10027;
constexpr int c_contractText = 10028;
constexpr int c_setText = 10123;  // of the section "system"

}  // namespace

// Returns 1 when the query ends with a list of the wanted type in the cache. A refresh or an
// asynchronous query drops the old list first. A page that fails gives 0 and leaves the cache
// empty, so a part of the list is not kept as the whole.
template <class List>
int CFundBusinessLogic::Query(ICommQuery* query, int requestNo, Held<List>& cache) {
    if (!query)
        return 0;
    if (query->GetRefresh() || !query->IsSync())
        cache.reset();
    if (cache || !query->IsSync())
        return CachedQuery(*query, requestNo, true, cache);

    // There are more funds than a page holds. From a broker that knows no pages, what it sends is better than none.
    CPagedAnswer answer(QueryLineOf(&Account())->GetPageSize());
    while (answer.HasNext()) {
        answer.AskNext(*query);
        if (!DoRequest(query, requestNo, AsQuery))
            return 0;
        // The rows are taken out of the query before it is used again for the next page.
        answer.Take(query->TakeAnswerList());
    }
    Held<IDataList> all = answer.TakeRows();
    // The cache takes its share first, and the query then gets the list itself. If the list is of
    // another type, the cache stays empty and the result is 0, but the query still has the rows.
    cache = Share(dynamic_cast<List*>(all.get()));
    query->SetAnswerList(all.release());
    return cache != nullptr;
}

int CFundBusinessLogic::QueryFundInfo(ICommQuery* query) {
    return Query(query, c_queryFunds, m_funds);
}

int CFundBusinessLogic::QueryFundStockAccount(ICommQuery* query) {
    return Query(query, c_queryFundAccounts, m_fundAccounts);
}

int CFundBusinessLogic::QueryFundCompany(ICommQuery* query) {
    return Query(query, c_queryCompanies, m_companies);
}

// Accounts that are not known go out empty: the broker then says what is missing.
IReqFundEntrust* CFundBusinessLogic::WithAccounts(IReqFundEntrust* request) {
    if (!request)
        return nullptr;
    // Fills the cache if need be. What counts is the cache afterwards, so the result of the query
    // is not looked at.
    QueryFundStockAccount(MakeRequest<IReqQueryFundStockAccount>(c_queryFundAccounts).get());
    const auto* row = m_fundAccounts ? m_fundAccounts->FindByFundCompany(request->GetFundCompany()) : nullptr;
    // Whatever the caller has put in these two fields is replaced, even by nothing.
    request->SetStockAccount(row ? row->GetStockAccount() : CString());
    request->SetTransAccount(row ? row->GetTransAccount() : CString());
    return request;
}

int CFundBusinessLogic::Order(IReqFundEntrust* request, int requestNo, int textId) {
    return AfterOrder(DoOrder(WithAccounts(request), requestNo, textId, SerialNoOf, Always));
}

// The money is the stock account's, and no push tells that it was taken or given back.
int CFundBusinessLogic::AfterOrder(int result) {
    if (result && IsOnline())
        Data().RequestData(TradeData_Fund, 0);
    return result;
}

int CFundBusinessLogic::FundEntrust30000(IReqFundEntrust* request) {
    return Order(request, 30000, c_subscribedText);
}

int CFundBusinessLogic::FundEntrust30001(IReqFundEntrust* request) {
    return Order(request, 30001, c_boughtText);
}

int CFundBusinessLogic::FundEntrust30002(IReqFundEntrust* request) {
    return Order(request, 30002, c_redeemedText);
}

int CFundBusinessLogic::FundEntrust30003(IReqFundEntrust* request) {
    return Order(request, 30003, c_textAccepted);
}

int CFundBusinessLogic::FundEntrust30005(IReqFundEntrust* request) {
    return Order(request, 30005, c_contractText);
}

int CFundBusinessLogic::FundEntrust30008(IReqFundEntrust* request) {
    return Order(request, 30008, c_textAccepted);
}

// Gets the accounts like the others, but goes out as a plain request, after which the money is not
// asked for again.
int CFundBusinessLogic::FundEntrust30009(IReqFundEntrust* request) {
    return DoRequest(WithAccounts(request), 30009, AsOrder);
}

int CFundBusinessLogic::FundEntrust30202(IReqFundEntrust* request) {
    return Order(request, 30202, c_textAccepted);
}

// The accounts go out as the caller has set them; only the money is refreshed.
int CFundBusinessLogic::SendFund30004(IReqFundEntrust* request) {
    return AfterOrder(DoRequest(request, 30004, AsOrder));
}

int CFundBusinessLogic::SendFund30006(IReqFundEntrust* request) {
    return DoOrder(request, 30006, SystemText(c_setText), SerialNoOf, Always);
}

// The list is dropped before the outcome is known, so a request that fails costs no more than
// another query.
int CFundBusinessLogic::SendFund30007(IReqFundEntrust* request) {
    m_fundAccounts.reset();  // the next order needs the new one
    return DoRequest(request, 30007, AsOrder);
}

int CFundBusinessLogic::SendFund30203(IReqFundEntrust* request) {
    return DoRequest(request, 30203, AsOrder);
}
