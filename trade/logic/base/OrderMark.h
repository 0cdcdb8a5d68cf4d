#pragma once

#include "platform/text/CString.h"

class IDataItem;

// The broker takes a mark once, and its rows and pushes of the order carry it (c_orderMarkField).

CString NewOrderMark();  // date, time and ten random letters
// The mark that the caller has set, which leaves the request with this; else a new one.
CString TakeOrderMark(IDataItem& request);

inline constexpr char c_orderInDoubtText[] = "委托结果未知，请核对当日委托，切勿重复下单！";

inline constexpr int c_batchChunkRows = 250;

// What the chunk, and what the row, at this index of a batch is known by: "MARK-2" and "MARK-2.0" for index 250.
CString BatchChunkMark(const CString& mark, int row);
CString BatchRowMark(const CString& mark, int row);
