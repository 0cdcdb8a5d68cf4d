// The operations that are no more than a request number and a text of success.
#include "trade/channel/Texts.h"
#include "trade/logic/stock/StockBusinessLogic.h"
#include "trade/model/RequestNumbers.h"
#include "trade/model/StockRequests.h"

namespace {

// Given to DoOrder as a function, so the field is read when DoOrder asks for it and not when the
// request is handed over. The scheme operations use it in the place where ordinary orders use
// EntrustNoOf.
CString SchemeNoOf(IBaseParam& request) {
    return request.GetString("scheme_no");
}

// Stands in the same place for 60091 and 60092, which have an amount to tell instead of an order's
// number.
CString ReturnAmountOf(IBaseParam& request) {
    return request.GetString("enable_return_amount");
}

}  // namespace

// The general form of the orders below: the caller picks the number, while text, reader and Always
// are the same as in Entrust20200. DoOrder gets the request, its number, the text of success, the
// function that reads the value to tell, and either Always or IfConfirmed.
int CStockBusinessLogic::EntrustByNumber(IReqParam* request, int requestNo) {
    return DoOrder(request, requestNo, c_textAccepted, EntrustNoOf, Always);
}

// The number is read from the request, so null has to be caught here; it gives 0 and nothing is
// sent. This one passes IfConfirmed where EntrustByNumber passes Always, so the two are not
// interchangeable even for the same number.
int CStockBusinessLogic::EntrustByRequestNo(IReqParam* request) {
    return request ? DoOrder(request, request->GetRequestNo(), c_textAccepted, EntrustNoOf, IfConfirmed) : 0;
}

int CStockBusinessLogic::DirectEntrust60068(IReqStockEntrust* request) {
    // Overwrites whatever the caller had put in direct_type, and must come before DoOrder so that
    // the request goes out with it. The test protects only SetString: a null request is still
    // passed on to DoOrder, as in the other methods.
    if (request)
        request->SetString("direct_type", "0");
    return DoOrder(request, 60068, 12009, DirectNoOf, Always);
}

int CStockBusinessLogic::SetCostPrice(IReqSetStockCostPrice* request) {
    return DoOrder(request, Request_SetCostPrice, 10017, EntrustNoOf, Always);
}

int CStockBusinessLogic::Entrust20200(IReqStockEntrust* request) {
    return DoOrder(request, 20200, c_textAccepted, EntrustNoOf, Always);
}

// Withdrawals like this one go through DoRequest with AsOrder. No text of success and no reader
// are named here, so the caller has just the returned int and the request to go by.
int CStockBusinessLogic::WithDraw20202(IReqStockWithDraw* request) {
    return DoRequest(request, 20202, AsOrder);
}

int CStockBusinessLogic::WithDraw30303(IReqStockWithDraw* request) {
    return DoRequest(request, 30303, AsOrder);
}

int CStockBusinessLogic::Entrust20400(IReqStockEntrust* request) {
    return DoOrder(request, 20400, c_textAccepted, EntrustNoOf, Always);
}

// The one operation here that tells a serial number, so its text 10016 and SerialNoOf belong
// together. StockZJHQ, next to it, uses the ordinary text and the order's number.
int CStockBusinessLogic::StockZJHK(IReqStockZJHK* request) {
    return DoOrder(request, 20401, 10016, SerialNoOf, Always);
}

int CStockBusinessLogic::StockZJHQ(IReqStockZJHQ* request) {
    return DoOrder(request, 20402, c_textAccepted, EntrustNoOf, Always);
}

int CStockBusinessLogic::Entrust20300(IReqStockEntrust* request) {
    return DoOrder(request, 20300, c_textAccepted, EntrustNoOf, Always);
}

int CStockBusinessLogic::Entrust20301(IReqStockEntrust* request) {
    return DoOrder(request, 20301, c_textAccepted, EntrustNoOf, Always);
}

int CStockBusinessLogic::WithDraw20514(IReqStockWithDraw* request) {
    return DoRequest(request, 20514, AsOrder);
}

// Named like an order, but sent the way the withdrawals are, without a text of success. Moving it
// to DoOrder would change what the caller gets to see.
int CStockBusinessLogic::Entrust20515(IReqStockEntrust* request) {
    return DoRequest(request, 20515, AsOrder);
}

// 20700 and 20701 pass IfConfirmed, whereas 20200, 20300, 20301 and 20400 pass Always. Keep the
// difference when copying one of them for a new number.
int CStockBusinessLogic::Entrust20700(IReqStockEntrust* request) {
    return DoOrder(request, 20700, c_textAccepted, EntrustNoOf, IfConfirmed);
}

int CStockBusinessLogic::Entrust20701(IReqStockEntrust* request) {
    return DoOrder(request, 20701, c_textAccepted, EntrustNoOf, IfConfirmed);
}

int CStockBusinessLogic::WithDraw20702(IReqStockWithDraw* request) {
    return DoRequest(request, 20702, AsOrder);
}

int CStockBusinessLogic::WithDraw20801(IReqStockWithDraw* request) {
    return DoRequest(request, 20801, AsOrder);
}

// The four scheme operations share SchemeNoOf and IfConfirmed and differ in number and text:
// 60000, 60001, 60003 and 60004 go with 12004, 12005, 12006 and 12007 in that order.
int CStockBusinessLogic::SchemeEntrust(IReqStockEntrust* request) {
    return DoOrder(request, 60000, 12004, SchemeNoOf, IfConfirmed);
}

int CStockBusinessLogic::SchemeWithDraw(IReqStockWithDraw* request) {
    return DoOrder(request, 60001, 12005, SchemeNoOf, IfConfirmed);
}

int CStockBusinessLogic::SchemeWithDraw60003(IReqStockWithDraw* request) {
    return DoOrder(request, 60003, 12006, SchemeNoOf, IfConfirmed);
}

int CStockBusinessLogic::SchemeWithDraw60004(IReqStockWithDraw* request) {
    return DoOrder(request, 60004, 12007, SchemeNoOf, IfConfirmed);
}

// 60005 to 60007 follow the scheme numbers but use neither their texts nor SchemeNoOf.
int CStockBusinessLogic::WithDraw60005(IReqStockWithDraw* request) {
    return DoRequest(request, 60005, AsOrder);
}

int CStockBusinessLogic::WithDraw60006(IReqStockWithDraw* request) {
    return DoRequest(request, 60006, AsOrder);
}

int CStockBusinessLogic::WithDraw60007(IReqStockWithDraw* request) {
    return DoRequest(request, 60007, AsOrder);
}

// The texts 12001 to 12003 serve two sets of numbers: 60051 to 60053 here, and 60064 to 60066
// below in the same order. A changed text therefore shows up in both sets. DirectEntrust60068
// stands apart with 12009 and Always.
int CStockBusinessLogic::DirectEntrust(IReqStockEntrust* request) {
    return DoOrder(request, 60051, 12001, DirectNoOf, IfConfirmed);
}

int CStockBusinessLogic::DirectWithDraw(IReqStockWithDraw* request) {
    return DoOrder(request, 60052, 12002, DirectNoOf, IfConfirmed);
}

int CStockBusinessLogic::DirectWithDraw60053(IReqStockWithDraw* request) {
    return DoOrder(request, 60053, 12003, DirectNoOf, IfConfirmed);
}

int CStockBusinessLogic::DirectEntrust60064(IReqStockEntrust* request) {
    return DoOrder(request, 60064, 12001, DirectNoOf, IfConfirmed);
}

int CStockBusinessLogic::DirectWithDraw60065(IReqStockWithDraw* request) {
    return DoOrder(request, 60065, 12002, DirectNoOf, IfConfirmed);
}

int CStockBusinessLogic::DirectWithDraw60066(IReqStockWithDraw* request) {
    return DoOrder(request, 60066, 12003, DirectNoOf, IfConfirmed);
}

int CStockBusinessLogic::Entrust60074(IReqStockEntrust* request) {
    return DoOrder(request, 60074, c_textAccepted, EntrustNoOf, Always);
}

int CStockBusinessLogic::WithDraw60076(IReqStockWithDraw* request) {
    return DoRequest(request, 60076, AsOrder);
}

int CStockBusinessLogic::Entrust60082(IReqStockEntrust* request) {
    return DoOrder(request, 60082, c_textAccepted, EntrustNoOf, Always);
}

int CStockBusinessLogic::Entrust60090(IReqStockEntrust* request) {
    return DoOrder(request, 60090, c_textAccepted, EntrustNoOf, Always);
}

// Tells enable_return_amount instead of an order's number, as does 60092. A reader that fetched
// the entrust number here would leave the caller without that amount.
int CStockBusinessLogic::Entrust60091(IReqStockEntrust* request) {
    return DoOrder(request, 60091, c_textAccepted, ReturnAmountOf, Always);
}

int CStockBusinessLogic::Entrust60092(IReqStockEntrust* request) {
    return DoOrder(request, 60092, c_textAccepted, ReturnAmountOf, Always);
}

// From here to the end the requests go out with AsQuery, also those that change something, such as
// CombineAdd and CombineDelete. None of them passes through DoOrder, so the caller has to tell the
// user about success.
int CStockBusinessLogic::CombineWithDraw(IBaseParam* request) {
    return DoRequest(request, Request_CombineWithDraw, AsQuery);
}

int CStockBusinessLogic::QueryCombineInfo(IBaseParam* request) {
    return DoRequest(request, Request_QueryCombineInfo, AsQuery);
}

int CStockBusinessLogic::CombineQuery(IBaseParam* request) {
    return DoRequest(request, Request_CombineQuery, AsQuery);
}

int CStockBusinessLogic::CombineAdd(IBaseParam* request) {
    return DoRequest(request, Request_CombineAdd, AsQuery);
}

int CStockBusinessLogic::CombineDelete(IBaseParam* request) {
    return DoRequest(request, Request_CombineDelete, AsQuery);
}

int CStockBusinessLogic::CombineUpdate(IBaseParam* request) {
    return DoRequest(request, Request_CombineUpdate, AsQuery);
}

int CStockBusinessLogic::CombineDetailQuery(IBaseParam* request) {
    return DoRequest(request, Request_CombineDetailQuery, AsQuery);
}

int CStockBusinessLogic::CombineDetailAdd(IBaseParam* request) {
    return DoRequest(request, Request_CombineDetailAdd, AsQuery);
}

int CStockBusinessLogic::CombineDetailDelete(IBaseParam* request) {
    return DoRequest(request, Request_CombineDetailDelete, AsQuery);
}

int CStockBusinessLogic::CombineDetailUpdate(IBaseParam* request) {
    return DoRequest(request, Request_CombineDetailUpdate, AsQuery);
}

// 20620 and 20621 are written out as numbers, while the other Combine requests take theirs from
// RequestNumbers.h.
int CStockBusinessLogic::CombineDetailBatchOp(IBaseParam* request) {
    return DoRequest(request, 20620, AsQuery);
}

int CStockBusinessLogic::CombineDetailBatchOp20621(IBaseParam* request) {
    return DoRequest(request, 20621, AsQuery);
}

int CStockBusinessLogic::CombineProcessQuery(IBaseParam* request) {
    return DoRequest(request, Request_CombineProcessQuery, AsQuery);
}

int CStockBusinessLogic::CombineProcessDetailQuery(IBaseParam* request) {
    return DoRequest(request, Request_CombineProcessDetailQuery, AsQuery);
}
