#pragma once

#include "trade/Combine.h"
#include "trade/model/DataList.h"

class IAccount;
class IBaseParam;
class IStockBiz;

// The requests about an account's combinations and their batches. All wait for the answer; false: refused, or none
// came.
class CCombineGateway {
public:
    explicit CCombineGateway(IAccount& account) : m_account(account) {}

    // Queries append to the list. What is read or added gets its id here.
    bool QueryCombines(ICombineList& combinations);
    bool AddCombine(ICombineItem& combination);  // and its model code
    bool UpdateCombine(const ICombineItem& combination);
    bool DeleteCombine(const CString& modelCode);

    bool QueryDetails(const ICombineItem& combination, ICombineDetailList& details);
    bool AddDetail(ICombineDetailItem& detail);
    bool UpdateDetail(const ICombineDetailItem& detail);
    bool DeleteDetail(const ICombineDetailItem& detail);

    bool QueryProcess(const CString& combiNo, int batchNo, ICombineProcessList& trades);  // batchNo 0: all
    bool QueryProcessDetails(int batchNo, ICombineProcessDetailList& lines);              // these come without ids
    int NextProcessId() { return ++m_lastProcessId; }

private:
    using Operation = int (IStockBiz::*)(IBaseParam*);

    template <class Face, class Fill>
    Held<IDataList> Ask(int requestNo, Operation operation, Fill fill);  // null: failed
    template <class Face, class Fill>
    Held<IDataList> AskAll(int requestNo, Operation operation, Fill fill);  // the same, page by page

    IAccount& m_account;
    int m_lastCombineId = 0;
    int m_lastDetailId = 0;
    int m_lastProcessId = 0;
};

// Gives the constituent its Amount, and with it the amount or weight that the combination means by it.
void SetWeightedAmount(ICombineDetailItem& detail, int powerType, int64_t amount);
