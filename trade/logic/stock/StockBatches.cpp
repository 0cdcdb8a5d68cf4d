// Many orders in one request: batches and combinations.
#include <algorithm>
#include <set>

#include "trade/TradeData.h"
#include "trade/channel/Core.h"
#include "trade/logic/base/OrderMark.h"
#include "trade/logic/stock/StockBusinessLogic.h"
#include "trade/model/BatchRequests.h"
#include "trade/model/CombineRequests.h"
#include "trade/model/RequestNumbers.h"

namespace {

constexpr int64_t c_largestOrder = 1000000;
constexpr int64_t c_secondPiece = 999900;
constexpr int c_mismatchText = 10043;
constexpr int c_splitNotSent = 2;

IStockBatchEntrustItem* PieceOf(const IStockBatchEntrustList& rows, const IStockBatchEntrustItem& row, int64_t amount) {
    IStockBatchEntrustItem* piece = rows.NewItem();
    piece->SetExchangeType(row.GetExchangeType());
    piece->SetStockAccount(row.GetStockAccount());
    piece->SetStockCode(row.GetStockCode());
    piece->SetStockName(row.GetStockName());
    piece->SetEntrustPrice(row.GetEntrustPrice());
    piece->SetEntrustBs(row.GetEntrustBs());
    piece->SetEntrustProp(row.GetEntrustProp());
    piece->SetEntrustAmount(amount);
    return piece;
}

bool SplitBatchEntrust(IStockBatchEntrustList& rows) {  // true: a row was split
    bool split = false;
    for (int i = rows.GetCount() - 1; i >= 0; --i) {
        IStockBatchEntrustItem* row = rows.GetAt(i);
        if (!row || row->GetEntrustProp() != "0" || row->GetEntrustAmount() <= c_largestOrder)
            continue;
        split = true;
        int64_t rest = row->GetEntrustAmount() - c_largestOrder;
        row->SetEntrustAmount(c_largestOrder);
        for (int place = i + 1; rest > 0; ++place) {
            const int64_t amount = std::min(rest, place == i + 1 ? c_secondPiece : c_largestOrder);
            rows.InsertAt(place, PieceOf(rows, *row, amount));
            rest -= amount;
        }
    }
    return split;
}

void SetOutcome(IStockBatchEntrustItem& row, const CString& entrustNo, const CString& error, const CString& text) {
    row.SetEntrustNo(entrustNo);
    row.SetErrorNo(error);
    row.SetErrorInfo(text);
}

// Those that can be sent. Their places among these are in their marks, and the answer's rows have them too.
std::vector<IStockBatchEntrustItem*> SendableRows(IStockBatchEntrustList& rows, const CString& mark) {
    std::vector<IStockBatchEntrustItem*> sendable;
    for (int i = 0; i < rows.GetCount(); ++i) {
        IStockBatchEntrustItem* row = rows.GetAt(i);
        if (!row)
            continue;
        const bool canBeSent = !row->GetRowText().IsEmpty();
        row->SetString(c_orderMarkField, canBeSent ? BatchRowMark(mark, static_cast<int>(sendable.size())) : CString());
        SetOutcome(*row, "", "-1",
                   canBeSent ? "前一批委托结果未知，本笔未发送！" : "委托内容含有逗号或分号，本笔未发送！");
        if (canBeSent)
            sendable.push_back(row);
    }
    return sendable;
}

bool IsAccepted(const IDataItem& row) {
    return row.GetInt64("entrust_no") > 0;
}

void TakeAnswer(IStockBatchEntrustItem& row, const IDataItem& answer) {
    SetOutcome(row, answer.GetEntrustNo(), answer.GetString("error_no"), answer.GetString("entrust_result"));
    row.SetBatchNo(answer.GetString("batch_no"));
    row.SetString("init_date", answer.GetString("init_date"));
    if (IsAccepted(row))
        row.SetEntrustTime(answer.GetString("report_time"));
}

// Rows belong together by their places, checked by the code.
const IDataItem* AnswerOf(const IStockBatchEntrustItem& row, const IDataList* answers, int place) {
    const IDataItem* answer = answers ? answers->GetAt(place) : nullptr;
    if (!answer || !answer->GetString("stock_code").CompareNoCase(row.GetStockCode()))
        return answer;
    orderixLog.Error(TradeText(c_mismatchText).GetString(), answer->GetString("stock_code"));
    return nullptr;
}

}  // namespace

struct CStockBusinessLogic::BatchOutcome {
    int accepted = 0;
    bool inDoubt = false;
    CString code, text;  // of the last chunk that failed
};

int CStockBusinessLogic::BatchEntrust(IReqStockBatchEntrust* request) {
    IStockBatchEntrustList* rows = request ? request->GetEntrustList() : nullptr;
    if (!rows)
        return 0;
    if (request->GetSeperate() && SplitBatchEntrust(*rows) && request->GetChangeNotify())
        return c_splitNotSent;

    const CString mark = TakeOrderMark(*request);
    const std::vector<IStockBatchEntrustItem*> sendable = SendableRows(*rows, mark);
    const int count = static_cast<int>(sendable.size());
    BatchOutcome outcome;
    for (int first = 0; first < count && !outcome.inDoubt; first += c_batchChunkRows) {
        const std::span chunk(&sendable[first], std::min(c_batchChunkRows, count - first));
        DoBatchEntrust1731(chunk, BatchChunkMark(mark, first), outcome);
    }

    if (outcome.accepted) {
        AddBatchRowsToEntrustList(*rows);
        if (IsOnline())
            ReloadOrderLists();  // the answers tell neither status nor what is left of money and shares
    }
    request->SetSuccessNum(outcome.accepted);
    request->SetResult(outcome.accepted > 0);
    request->SetResultCode(outcome.inDoubt ? CString(c_inDoubtCode) : outcome.code);
    request->SetResultText(outcome.inDoubt ? CString(c_orderInDoubtText) : outcome.text);
    return outcome.accepted > 0;
}

void CStockBusinessLogic::DoBatchEntrust1731(std::span<IStockBatchEntrustItem* const> rows, const CString& mark,
                                             BatchOutcome& outcome) {
    CString text;
    for (const IStockBatchEntrustItem* row : rows)
        text += row->GetRowText();
    CReqBatchEntrust1731 chunk;
    chunk.SetCommBatchEntrustInfo(text);
    chunk.SetString(c_orderMarkField, mark);
    if (!DoRequest(&chunk, Request_BatchChunk, AsQuery)) {
        outcome.code = chunk.GetResultCode();
        outcome.text = chunk.GetResultText();
    }
    // Not sent, or refused as a whole with one row.
    const IDataList* answers = chunk.GetAnswerList();
    const bool noneTaken = !chunk.GetResult() && chunk.GetResultCode() != c_inDoubtCode;
    for (int place = 0; IStockBatchEntrustItem * row : rows) {
        if (const IDataItem* answer = AnswerOf(*row, answers, place++)) {
            TakeAnswer(*row, *answer);
            outcome.accepted += IsAccepted(*row);
        } else if (noneTaken) {
            SetOutcome(*row, "", outcome.code.IsEmpty() ? CString("-1") : outcome.code, outcome.text);
        } else {
            SetOutcome(*row, c_inDoubtPrefix + row->GetString(c_orderMarkField), c_inDoubtCode, c_orderInDoubtText);
            outcome.inDoubt = true;
        }
    }
    if (outcome.inDoubt && chunk.GetResult())
        NoteDoubt();
}

void CStockBusinessLogic::AddBatchRowsToEntrustList(const IStockBatchEntrustList& rows) {
    static constexpr const char* c_fields[] = {
        "stock_account",   "entrust_no",      "entrust_date",   "report_time",  "report_no",      "stock_code",
        "stock_name",      "exchange_type",   "entrust_bs",     "position_str", "entrust_status", "entrust_amount",
        "entrust_price",   "business_amount", "business_price", "entrust_prop", "change_flag",    "init_date",
        "direct_no",       "direct_type",     "strategy_no",    "audit_status", "enable_amount",  "audit_flag",
        "pt_entrust_prop", c_orderMarkField};
    IStockEntrustList* orders = Data().GetStockEntrustList();
    if (!orders)
        return;
    // No message was served since the batch went out, so the list cannot have heard of its orders yet; but a batch
    // that is sent again under its mark gets the numbers of the first time.
    std::set<CString> marks;
    for (int i = 0; i < orders->GetCount(); ++i) {
        if (const IDataItem* order = orders->GetAt(i))
            marks.insert(order->GetString(c_orderMarkField));
    }
    for (int i = 0; i < rows.GetCount(); ++i) {
        const IStockBatchEntrustItem* row = rows.GetAt(i);
        if (!row || !IsAccepted(*row) || marks.contains(row->GetString(c_orderMarkField)))
            continue;
        IStockEntrustItem* order = orders->AddNew();
        order->SetString("trade_unit", TradeUnitOf(row->GetStockAccount()));
        for (const char* field : c_fields)
            order->SetString(field, row->GetString(field));
    }
}

int CStockBusinessLogic::BatchWithDraw(IReqStockBatchWithDraw* request) {
    if (!request || !request->GetList() || !request->GetList()->GetCount())
        return 0;
    request->BuildBatchInfo();
    return DoRequest(request, Request_BatchWithDraw, AsQuery);
}

int CStockBusinessLogic::CombineEntrust(IReqCombineEntrust* request, int& batchNo) {
    ICombineEntrustItem* holder = request ? request->GetCombineEntrustItem() : nullptr;
    if (!holder || !holder->GetSecuClobList() || !holder->GetFutuClobList())
        return 0;
    if (request->GetSeperate() && request->GetChangeNotify())
        return c_splitNotSent;
    const bool waits = request->IsSync();
    const int result = DoRequest(request, Request_CombineEntrust, AsQuery);
    const IDataList* answers = waits ? request->GetAnswerList() : nullptr;
    for (int i = 0; answers && i < answers->GetCount(); ++i) {
        const IDataItem& answer = *answers->GetAt(i);
        batchNo = answer.GetInt("batch_no");
        if (ISecuClobEntrustItem* leg = holder->GetSecuClobList()->GetAt(i)) {
            leg->SetEntrustNo(answer.GetEntrustNo());
            leg->SetErrorInfo(answer.GetErrorInfo());
        }
    }
    if (result && waits && IsOnline())
        ReloadOrderLists();  // no push tells of an order that has only been taken
    return result;
}
