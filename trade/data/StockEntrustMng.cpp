#include "trade/data/StockEntrustMng.h"

#include "trade/model/Catalogue.h"
#include "trade/model/RequestNumbers.h"
#include "trade/model/StockLists.h"

namespace {

constexpr int c_byNumber = 1;
constexpr int c_byLocate = 2;

}  // namespace

int CTradeStockEntrustMng::QueryEntrust(const CString& entrustNo, const CString& exchangeType,
                                        const CString& tradeUnit) {
    return Query(c_byNumber, {{"entrust_no", entrustNo},
                              {"locate_entrust_no", entrustNo},
                              {"trade_unit", tradeUnit},
                              {"exchange_type", exchangeType}});
}

int CTradeStockEntrustMng::QueryEntrustByLocate(const CString& locateEntrustNo, const CString& tradeUnit) {
    return Query(c_byLocate, {{"query_kind", "2"}, {"locate_entrust_no", locateEntrustNo}, {"trade_unit", tradeUnit}});
}

int CTradeStockEntrustMng::Query(int type, std::initializer_list<CNVData> fields) {
    Held<ICommQuery> query = RequestAs<ICommQuery>(NewRequest(Request_QueryStockEntrust));
    for (const CNVData& field : fields)
        query->SetString(field.name, field.value);
    return Send(std::move(query), type);
}

void CTradeStockEntrustMng::OnVQNotify(int type, LPARAM request) {
    if (type != c_byNumber && type != c_byLocate)
        return CTradeDataMng::OnVQNotify(type, request);
    const Held<ICommQuery> query = RequestAs<ICommQuery>(RequestOfNotify(request));
    const IDataList* rows = query && query->GetResult() ? query->GetAnswerList() : nullptr;
    for (int i = 0; rows && i < rows->GetCount(); ++i) {
        if (const IDataItem* row = rows->GetAt(i))
            Join(*row);
    }
}

void CTradeStockEntrustMng::Join(const IDataItem& row) {
    auto* orders = dynamic_cast<IStockEntrustList*>(GetList());
    if (!orders)
        return;
    IStockEntrustItem* known = orders->FindEntrust(row.GetEntrustNo(), row.GetString("trade_unit"));
    IStockEntrustItem* order = known ? known : orders->AddNew();
    row.CopyTo(order);
    Core().NotifyItem(order, known != nullptr, Kind());
}
