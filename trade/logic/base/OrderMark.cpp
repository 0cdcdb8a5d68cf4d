/*
 * Makes the marks by which an order is recognised again, and derives from the mark of a batch
 * those of its chunks and rows.
 */
#include "trade/logic/base/OrderMark.h"

#include <random>

#include "platform/system/Clock.h"
#include "trade/BusinessLogic.h"
#include "trade/model/DataItem.h"

CString NewOrderMark() {
    std::random_device source;
    std::uniform_int_distribution<int> letter('A', 'Z');
    CString mark = CTime::GetCurrentTime().Format("%Y%m%d%H%M%S");
    for (int i = 0; i < 10; ++i)
        mark += static_cast<char>(letter(source));
    return mark;
}

CString TakeOrderMark(IDataItem& request) {
    const CString mark = request.GetString(c_orderMarkField);
    request.RemoveField(c_orderMarkField);
    return mark.IsEmpty() ? NewOrderMark() : mark;
}

CString BatchChunkMark(const CString& mark, int row) {
    return mark + "-" + std::to_string(row / c_batchChunkRows + 1).c_str();
}

// Chunks count from 1 and the rows within one from 0: row 251 gives 251 / 250 + 1 = 2 and 251 %
// 250 = 1, hence "MARK-2.1".
CString BatchRowMark(const CString& mark, int row) {
    return BatchChunkMark(mark, row) + "." + std::to_string(row % c_batchChunkRows).c_str();
}
