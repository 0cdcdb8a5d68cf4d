#pragma once

#include "trade/model/FuturesLists.h"

// What a pushed row means for the rows of orders and deals. Pushes may come twice, late and in any order.

CString ExchangeOfPush(const CFuturesAutoPushItem& push);
bool IsDealPush(const CFuturesAutoPushItem& push);

// Whether the first row tells of a later moment in the order's life than the second.
bool IsFurther(const IFuturesEntrustItem& row, const IFuturesEntrustItem& other);

// Whether the order is being cancelled no push tells for sure, for an exchange can refuse that: its row must be
// fetched.
bool IsOfCancellation(const IFuturesEntrustItem& order, const CFuturesAutoPushItem& push);

// The order only moves forward. False: it has not changed. `isNewDeal`: no earlier push had this deal number.
bool AdvanceEntrust(IFuturesEntrustItem& order, const CFuturesAutoPushItem& push, bool isNewDeal);

void FillDeal(IFuturesDealItem& deal, const CFuturesAutoPushItem& push);
