#include "trade/model/BatchRequests.h"

#include <algorithm>

#include "trade/model/RowText.h"

namespace {

constexpr char c_rowTextField[] = "_inner_batch_info_";

bool IsOrderOf(const IStockBatchEntrustItem& row, const CString& code, int64_t amount) {
    return row.GetStockCode().CompareNoCase(code) == 0 && row.GetEntrustAmount() == amount;
}

}  // namespace

CString CStockBatchEntrustItem::GetRowText() const {
    return RowText({GetExchangeType(), GetStockAccount(), GetStockCode(), Formatted("%d", GetEntrustBs()),
                    PriceText(GetEntrustPrice()), Formatted("%I64d", GetEntrustAmount()), GetEntrustProp(),
                    GetEntrustType()});
}

IStockBatchEntrustItem* CStockBatchEntrustList::FindByCodeAmount(const CString& code, int64_t amount) const {
    return FindIf([&](const IStockBatchEntrustItem& row) { return IsOrderOf(row, code, amount); });
}

IStockBatchEntrustItem* CStockBatchEntrustList::FindByCodeAmountNo(const CString& code, int64_t amount,
                                                                   const CString& entrustNo) const {
    return FindIf([&](const IStockBatchEntrustItem& row) {
        return IsOrderOf(row, code, amount) && row.GetEntrustNo().CompareNoCase(entrustNo) == 0;
    });
}

void CStockBatchEntrustList::SortByExchangeType() {
    std::vector<IStockBatchEntrustItem*> rows;
    for (int i = 0; i < GetCount(); ++i) {
        if (IStockBatchEntrustItem* row = GetAt(i))
            rows.push_back(row);
        else
            SetAt(i, nullptr);
    }
    std::stable_sort(rows.begin(), rows.end(), [](const auto* a, const auto* b) {
        return a->GetExchangeType().CompareNoCase(b->GetExchangeType()) < 0;
    });
    DetachAll();
    for (IStockBatchEntrustItem* row : rows)
        Add(row);
}

CReqStockBatchEntrust::CReqStockBatchEntrust() : m_rows(new CStockBatchEntrustList) {}

CReqStockBatchWithDraw::CReqStockBatchWithDraw() : m_rows(new CStockBatchWithDrawList) {}

IStockBatchWithDrawItem* CReqStockBatchWithDraw::AddOrderRow(const CString& exchangeType, const CString& code,
                                                             const CString& price, const CString& amount,
                                                             const CString& type, const CString& entrustNo) {
    return AddRow({{"exchange_type", exchangeType},
                   {"code", code},
                   {"price", price},
                   {"amount", amount},
                   {"type", type},
                   {"entrust_no", entrustNo}},
                  RowText({exchangeType, code, price, amount, type, entrustNo}));
}

IStockBatchWithDrawItem* CReqStockBatchWithDraw::AddWithdrawRow(const CString& exchangeType, const CString& account,
                                                                const CString& entrustNo) {
    return AddRow({{"exchange_type", exchangeType}, {"account", account}, {"entrust_no", entrustNo}},
                  RowText({exchangeType, account, entrustNo}));
}

IStockBatchWithDrawItem* CReqStockBatchWithDraw::AddRow(std::initializer_list<CNVData> fields, const CString& rowText) {
    if (rowText.IsEmpty())
        return nullptr;
    IStockBatchWithDrawItem* row = m_rows->AddNew();
    for (const CNVData& field : fields)
        row->SetString(field.name, field.value);
    row->SetString(c_rowTextField, rowText);
    return row;
}

CString CReqStockBatchWithDraw::BuildBatchInfo() {
    CString rows;
    for (int i = 0; i < m_rows->GetCount(); ++i) {
        if (const IDataItem* row = m_rows->GetAt(i))
            rows += row->GetString(c_rowTextField);
    }
    SetString("commbatchentrustinfo", rows);
    return rows;
}
