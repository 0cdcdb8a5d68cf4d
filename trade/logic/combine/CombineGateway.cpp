#include "trade/logic/combine/CombineGateway.h"

#include "trade/Account.h"
#include "trade/StockBiz.h"
#include "trade/data/PagedAnswer.h"
#include "trade/data/QueryLine.h"
#include "trade/logic/base/Amounts.h"
#include "trade/logic/portfolio/Neighbours.h"
#include "trade/model/Catalogue.h"
#include "trade/model/CombineRequests.h"
#include "trade/model/RequestNumbers.h"

namespace {

template <class Take>
bool ForEachRow(const Held<IDataList>& rows, Take take) {
    for (int i = 0; rows && i < rows->GetCount(); ++i) {
        if (const IDataItem* row = rows->GetAt(i))
            take(*row);
    }
    return rows != nullptr;
}

// Some brokers accept a change without a row.
bool IsDone(const Held<IDataList>& rows) {
    return rows != nullptr;
}

void FillModel(IReqCombineModel& request, const ICombineItem& combination) {
    request.SetModelName(combination.GetModelName());
    request.SetEnOperatorNo(combination.GetEnOperatorNo());
    request.SetRemark(combination.GetRemark());
}

void FillDetail(IReqCombineDetail& request, const ICombineDetailItem& detail) {
    request.SetModelCode(detail.GetModelCode());
    request.SetExchangeType(detail.GetExchangeTypeText());
    request.SetStockCode(detail.GetStockCode());
}

// Of a constituent or a line. Name and market stay empty for what the quotes do not know.
template <class Record>
void SetSecurity(Record& record, const CString& code, const CString& exchangeType) {
    record.SetStockCode(code);
    record.SetExchangeTypeText(exchangeType);
    if (StockUserInfo security; LookupSecurity(code, exchangeType, security)) {
        record.SetStockName(security.name);
        record.SetExchangeType(security.key.type);
    }
}

}  // namespace

void SetWeightedAmount(ICombineDetailItem& detail, int powerType, int64_t amount) {
    detail.SetAmount(amount);
    if (powerType == PowerType_Amount)
        detail.SetEntrustAmount(amount);
    else if (powerType == PowerType_Weight)
        detail.SetRatio(static_cast<int>(std::clamp<int64_t>(amount, INT32_MIN, INT32_MAX)));
}

template <class Face, class Fill>
Held<IDataList> CCombineGateway::Ask(int requestNo, Operation operation, Fill fill) {
    IStockBiz* stocks = StockBizOf(m_account);
    const Held<Face> request = RequestAs<Face>(stocks ? stocks->CreateRequest(requestNo) : nullptr);
    if (!request)
        return nullptr;
    fill(*request);
    return (stocks->*operation)(request.get()) ? request->TakeAnswerList() : nullptr;
}

// All pages or nothing: a part of the constituents would pass for the whole, with wrong shares.
template <class Face, class Fill>
Held<IDataList> CCombineGateway::AskAll(int requestNo, Operation operation, Fill fill) {
    CPagedAnswer answer(QueryLineOf(&m_account)->GetPageSize());
    while (answer.HasNext()) {
        Held<IDataList> page = Ask<Face>(requestNo, operation, [&](auto& request) {
            fill(request);
            answer.AskNext(request);
        });
        if (!page)
            return nullptr;
        answer.Take(std::move(page));
    }
    return answer.IsWhole() ? answer.TakeRows() : nullptr;
}

bool CCombineGateway::QueryCombines(ICombineList& combinations) {
    const auto rows = AskAll<IReqCombineQuery>(Request_CombineQuery, &IStockBiz::CombineQuery, [&](auto& request) {
        request.SetOperatorNo(m_account.GetFundAccount());
    });
    return ForEachRow(rows, [&](const IDataItem& row) {
        ICombineItem& combination = *combinations.AddCopy({});
        combination.SetModelCode(row.GetString("model_code"));
        combination.SetModelName(row.GetString("model_name"));
        combination.SetPowerType(row.GetInt("power_type"));
        combination.SetRemark(row.GetString("Remark"));
        combination.SetEnOperatorNo(row.GetString("en_operator_no"));
        combination.SetCombineID(++m_lastCombineId);
    });
}

bool CCombineGateway::AddCombine(ICombineItem& combination) {
    const auto rows = Ask<IReqCombineAdd>(Request_CombineAdd, &IStockBiz::CombineAdd, [&](auto& request) {
        FillModel(request, combination);
        request.SetPowerType(combination.GetPowerType());
    });
    if (!rows || !rows->GetAt(0))
        return false;
    combination.SetModelCode(rows->GetAt(0)->GetString("model_code"));
    combination.SetCombineID(++m_lastCombineId);
    return !combination.GetModelCode().IsEmpty();
}

bool CCombineGateway::UpdateCombine(const ICombineItem& combination) {
    return IsDone(Ask<IReqCombineUpdate>(Request_CombineUpdate, &IStockBiz::CombineUpdate, [&](auto& request) {
        request.SetModelCode(combination.GetModelCode());
        FillModel(request, combination);
    }));
}

bool CCombineGateway::DeleteCombine(const CString& modelCode) {
    return IsDone(Ask<IReqCombineDelete>(Request_CombineDelete, &IStockBiz::CombineDelete,
                                         [&](auto& request) { request.SetModelCode(modelCode); }));
}

bool CCombineGateway::QueryDetails(const ICombineItem& combination, ICombineDetailList& details) {
    const auto rows =
        AskAll<IReqCombineDetailQuery>(Request_CombineDetailQuery, &IStockBiz::CombineDetailQuery,
                                       [&](auto& request) { request.SetModelCode(combination.GetModelCode()); });
    return ForEachRow(rows, [&](const IDataItem& row) {
        ICombineDetailItem& detail = *details.AddCopy({});
        detail.SetModelCode(combination.GetModelCode());
        detail.SetCombineID(combination.GetCombineID());
        detail.SetCombineDetailID(++m_lastDetailId);
        SetSecurity(detail, row.GetString("stock_code"), row.GetString("exchange_type"));
        SetWeightedAmount(detail, row.GetInt("power_type"), row.GetInt64("amount"));
    });
}

bool CCombineGateway::AddDetail(ICombineDetailItem& detail) {
    const bool added =
        IsDone(Ask<IReqCombineDetailAdd>(Request_CombineDetailAdd, &IStockBiz::CombineDetailAdd, [&](auto& request) {
            FillDetail(request, detail);
            request.SetAmount(detail.GetAmount());
        }));
    detail.SetCombineDetailID(added ? ++m_lastDetailId : 0);
    return added;
}

bool CCombineGateway::UpdateDetail(const ICombineDetailItem& detail) {
    return IsDone(
        Ask<IReqCombineDetailUpdate>(Request_CombineDetailUpdate, &IStockBiz::CombineDetailUpdate, [&](auto& request) {
            FillDetail(request, detail);
            request.SetAmount(detail.GetAmount());
        }));
}

bool CCombineGateway::DeleteDetail(const ICombineDetailItem& detail) {
    return IsDone(Ask<IReqCombineDetailDelete>(Request_CombineDetailDelete, &IStockBiz::CombineDetailDelete,
                                               [&](auto& request) { FillDetail(request, detail); }));
}

bool CCombineGateway::QueryProcess(const CString& combiNo, int batchNo, ICombineProcessList& trades) {
    const auto rows = AskAll<IReqCombineProcessQuery>(Request_CombineProcessQuery, &IStockBiz::CombineProcessQuery,
                                                      [&](auto& request) {
                                                          request.SetCombiNo(combiNo);
                                                          if (batchNo > 0)
                                                              request.SetBatchNo(batchNo);
                                                      });
    return ForEachRow(rows, [&](const IDataItem& row) {
        if (row.GetInt("batch_no") <= 0)  // it would pass for a prepared trade
            return;
        ICombineProcessItem& trade = *trades.AddCopy({});
        trade.SetTradeID(row.GetInt("batch_no"));
        trade.SetCombiNo(row.GetString("combi_no"));
        trade.SetEntrustCount(row.GetInt("sum_count"));
        trade.SetValueProgress(row.GetInt("business_count"));
        trade.SetBusinessBalance(row.GetDouble("business_balance"));
        trade.SetTradeDate(YmdOf(row.GetInt64("entrust_time")));
        trade.SetTradeTime(HmsOf(row.GetInt64("entrust_time")));
    });
}

bool CCombineGateway::QueryProcessDetails(int batchNo, ICombineProcessDetailList& lines) {
    const auto rows =
        AskAll<IReqCombineProcessDetailQuery>(Request_CombineProcessDetailQuery, &IStockBiz::CombineProcessDetailQuery,
                                              [&](auto& request) { request.SetBatchNo(batchNo); });
    return ForEachRow(rows, [&](const IDataItem& row) {
        ICombineProcessDetailItem& line = *lines.AddCopy({});
        SetSecurity(line, row.GetString("stock_code_reset"), row.GetString("exchange_type"));
        const int64_t target = row.GetInt64("target_amount"), ordered = row.GetInt64("entrust_amount");
        const int64_t missing = std::max<int64_t>(std::min(row.GetInt64("short_amount"), target - ordered), 0);
        line.SetTradeID(batchNo);
        line.SetTradeUnit(row.GetString("trade_unit"));
        line.SetEntrustBS(row.GetInt("entrust_bs"));
        line.SetNeedEntrustAmount(target);
        line.SetTotalNeedEntrustAmount(target);
        line.SetWaitEntrustAmount(RoundBuyAmount(missing, HandOf(line.GetStockCode(), line.GetExchangeType())));
        line.SetBusinessAmount(row.GetInt64("business_amount"));
        line.SetBusinessBalance(row.GetDouble("business_balance"));
        line.SetHangAmount(ordered - line.GetBusinessAmount());
    });
}
