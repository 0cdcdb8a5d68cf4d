// Orders, cancellations and instructions of a futures account.
#include <algorithm>
#include <string>

#include "trade/WithdrawAndEntrust.h"
#include "trade/logic/futures/FuturesAutoPushLogic.h"
#include "trade/logic/futures/FuturesBusinessLogic.h"
#include "trade/model/FuturesRequests.h"
#include "trade/model/RequestNumbers.h"

namespace {

constexpr int c_instruction = 60070;
constexpr int c_passInstruction = 60071;
constexpr int c_withdrawInstruction = 60072;
constexpr int c_advice = 60079;

int Refuse(FuturesOrder& order, const char* why) {
    order.resultCode.Empty();
    order.resultText = why;
    return 0;
}

int Pass(int result, const IBaseParam& request, FuturesOrder& order) {
    order.resultCode = request.GetResultCode();
    order.resultText = request.GetResultText();
    return result;
}

// The broker's spelling, unless the row stands for all months of a product.
CString CodeToSend(const IFuturesContractInfoItem& contract, const CString& typed) {
    return contract.GetContractCode().CompareNoCase(typed) == 0 ? contract.GetContractCode() : typed;
}

void SetTerms(IReqFuturesEntrust& request, const FuturesOrder& order) {
    request.SetEntrustBs(std::to_string(order.bs));
    request.SetFuturesDirection(std::to_string(order.direction));
    request.SetFutuEntrustPrice(order.price);
    request.SetEntrustAmount(std::to_string(order.amount));
    request.SetHedgeType(std::to_string(order.hedgeType));
    if (order.entrustProp)
        request.SetPtEntrustProp(*order.entrustProp);
    if (order.timeCondition)
        request.SetTimeCondition(*order.timeCondition);
    if (order.volumeCondition)
        request.SetVolumeCondition(*order.volumeCondition);
    if (order.springPrice > 0.00001)
        request.SetSpringPrice(order.springPrice);
    if (order.minVolume > 0)
        request.SetFexMinVolume(order.minVolume);
}

std::optional<int64_t> CancelledAmount(const IFuturesEntrustItem* order) {
    const int status = order ? order->GetEntrustStatus() : EntrustStatus_None;
    if (!HasEnded(status))
        return std::nullopt;
    if (!IsCancelled(status))
        return 0;
    // The push of a last fill may be later than that of the cancellation.
    const int rest = order->GetEntrustAmount() - order->GetBusinessAmount();
    return order->GetCancelAmount() > 0 ? std::min(rest, order->GetCancelAmount()) : rest;
}

}  // namespace

const IFuturesContractInfoItem* CFuturesBusinessLogic::ContractOf(FuturesOrder& order) const {
    const IFuturesContractInfoItem* contract = m_pushLogic ? m_pushLogic->FindContract(order.code) : nullptr;
    if (!contract)
        Refuse(order, "找不到该合约，委托未发送！");
    return contract;
}

Held<IReqFuturesEntrust> CFuturesBusinessLogic::NewOrder(int requestNo, FuturesOrder& order) {
    const IFuturesContractInfoItem* contract = ContractOf(order);
    if (!contract)
        return nullptr;
    auto request = MakeRequest<IReqFuturesEntrust>(requestNo);
    request->SetString(requestNo == c_advice ? "exchange_type" : "futu_exch_type", contract->GetFutuExchType());
    request->SetString(requestNo == c_advice ? "futu_code" : "contract_code", CodeToSend(*contract, order.code));
    SetTerms(*request, order);
    return request;
}

int CFuturesBusinessLogic::Entrust(FuturesOrder& order) {
    const auto request = NewOrder(Request_FuturesEntrust, order);
    if (!request)
        return 0;
    const IStockAccountItem* tradeCode = m_pushLogic->FindTradeCode(request->GetFutuExchType(), order.hedgeType);
    if (!tradeCode)
        return Refuse(order, "没有该交易所的交易编码，委托未发送！");
    request->SetFuturesAccount(tradeCode->GetFuturesAccount());
    request->SetDouble("entrust_price", order.price);
    return Pass(SendEntrust(request.get()), *request, order);
}

int CFuturesBusinessLogic::EntrustInUnit(FuturesOrder& order) {
    const auto request = NewOrder(Request_FuturesEntrust, order);
    if (!request)
        return 0;
    request->SetString("trade_unit", order.tradeUnit);
    return Pass(SendEntrust(request.get()), *request, order);
}

int CFuturesBusinessLogic::EntrustDirectNo(FuturesOrder& order) {
    const auto request = NewOrder(Request_FuturesEntrust, order);
    if (!request)
        return 0;
    request->SetString("trade_unit", order.tradeUnit);
    request->SetString("direct_no", order.directNo);
    return Pass(SendEntrust(request.get()), *request, order);
}

int CFuturesBusinessLogic::SendEntrust(IReqFuturesEntrust* request) {
    const bool waits = request && request->IsSync();
    const int result = DoOrder(request, Request_FuturesEntrust, "委托成功，委托编号：%s", EntrustNoOf, IfConfirmed);
    if (result && waits && !request->GetEntrustNo().IsEmpty()) {
        NoteAccepted(*request);
        m_handle.Post(c_futuresOrder, Held<IReqFuturesEntrust>(request->Clone()));
    }
    return result;
}

int CFuturesBusinessLogic::WithdrawEntrust(IFuturesEntrustItem* order, CString& resultText) {
    if (!order)
        return 0;
    if (m_day.IsPast(*order)) {  // its number is another order's today
        resultText = "不是当日委托，未撤单！";
        return 0;
    }
    const auto request = MakeRequest<IReqFuturesWithDraw>(Request_FuturesWithDraw);
    const CString exchange = order->GetFutuExchType();
    const IStockAccountItem* tradeCode =
        m_pushLogic ? m_pushLogic->FindTradeCode(exchange, order->GetHedgeType()) : nullptr;
    if (const CString unit = order->GetString("trade_unit"); !unit.IsEmpty())
        request->SetString("trade_unit", unit);
    else if (tradeCode && !tradeCode->GetSeatNo().IsEmpty())
        request->SetSeatNo(tradeCode->GetSeatNo());
    request->SetEntrustNoField(order->GetEntrustNo());
    request->SetFutuExchType(exchange);
    if (const CString seat = order->GetString("entrust_seat_no"); !seat.IsEmpty())
        request->SetEntrustSeatNo(seat);
    const int result = SendWithdraw(request.get());
    resultText = request->GetResultText();
    return result;
}

int CFuturesBusinessLogic::SendWithdraw(IReqFuturesWithDraw* request) {
    return DoOrder(request, Request_FuturesWithDraw, "撤单成功，委托编号：%s", EntrustNoOf, Always);
}

int CFuturesBusinessLogic::WithdrawAndEntrust(IWithdrawAndEntrust* record) {
    if (!record)
        return 0;
    const CString number = record->GetEntrustNo(), exchange = record->GetExchangeType();
    const CString date = record->GetString("init_date");
    const auto cancel = [&](IBaseParam& result) {
        const auto request = MakeRequest<IReqFuturesWithDraw>(Request_FuturesWithDraw);
        request->SetEntrustNoField(number);
        request->SetFutuExchType(exchange);  // two exchanges can give the same number
        return PassResult(SendWithdraw(request.get()), *request, result);
    };
    return CancelAndReplace(
        *record,
        {.cancel = cancel,
         .askForOrder = [&] { PushLogic().TrackEntrust(number, exchange); },
         .cancelledAmount = [&] { return CancelledAmount(PushLogic().FindEntrust(number, exchange, date)); },
         .order = [&](int64_t amount, IBaseParam& result) { return EntrustAfterWithdraw(*record, amount, result); }});
}

int CFuturesBusinessLogic::EntrustAfterWithdraw(const IWithdrawAndEntrust& record, int64_t amount, IBaseParam& result) {
    const auto request = MakeRequest<IReqFuturesEntrust>(Request_FuturesEntrust);
    request->SetFuturesAccount(record.GetStockAccount());
    request->SetFutuExchType(record.GetExchangeType());
    request->SetContractCode(record.GetStockCode());
    request->SetString("futu_entrust_price", record.GetEntrustPrice());
    request->SetFutuEntrustPrice(request->GetDouble("futu_entrust_price"));  // read with a point whatever the locale
    request->SetEntrustAmount(std::to_string(amount));
    request->SetEntrustBs(std::to_string(record.GetEntrustBs()));
    request->SetHedgeType(record.GetHedgeType());
    request->SetFuturesDirection(std::to_string(record.GetFuturesDirection()));
    const int accepted = SendEntrust(request.get());
    result.SetString("new_entrust_no", request->GetEntrustNo());
    return PassResult(accepted, *request, result);
}

int CFuturesBusinessLogic::PreWithdrawal(IReqFuturesPreWithdrawals* request) {
    return DoOrder(request, Request_FuturesPreWithdrawal, "预约取款成功", EntrustNoOf, Always);
}

int CFuturesBusinessLogic::EntrustExt(FuturesOrder& order) {
    const auto request = NewOrder(c_instruction, order);
    if (!request)
        return 0;
    request->SetString("trade_unit", order.tradeUnit);
    return Pass(SendEntrustExt(request.get()), *request, order);
}

int CFuturesBusinessLogic::SendEntrustExt(IReqFuturesEntrust* request) {
    return DoOrder(request, c_instruction, 12001, DirectNoOf, IfConfirmed);
}

int CFuturesBusinessLogic::SendWithdrawExt(IReqFuturesWithDraw* request) {
    return DoOrder(request, c_passInstruction, 12002, DirectNoOf, IfConfirmed);
}

int CFuturesBusinessLogic::SendWithdrawExt2(IReqFuturesWithDraw* request) {
    return DoOrder(request, c_withdrawInstruction, 12003, DirectNoOf, IfConfirmed);
}

int CFuturesBusinessLogic::DirectEntrust(FuturesOrder& order) {
    const auto request = NewOrder(c_advice, order);
    if (!request)
        return 0;
    request->SetString("trade_unit", order.tradeUnit);
    request->SetString("entrust_prop", "0");
    request->SetString("direct_type", "2");
    if (!order.directNo.IsEmpty())
        request->SetString("direct_no", order.directNo);
    return Pass(DoOrder(request.get(), c_advice, 12009, DirectNoOf, Always), *request, order);
}
