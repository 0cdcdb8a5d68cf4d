#pragma once

#include "platform/text/CString.h"

// The "entrust_status" of an order. Rows bear it as a digit.
enum EntrustStatus {
    EntrustStatus_None = -1,
    EntrustStatus_NotReported = 0,
    EntrustStatus_ToReport = 1,
    EntrustStatus_Reported = 2,
    EntrustStatus_Cancelling = 3,
    EntrustStatus_CancellingRest = 4,  // of a partly dealt one
    EntrustStatus_PartlyCancelled = 5,
    EntrustStatus_Cancelled = 6,
    EntrustStatus_PartlyDealt = 7,
    EntrustStatus_Dealt = 8,
    EntrustStatus_Rejected = 9
};

inline int EntrustStatusOf(const CString& digit) {
    return digit.GetLength() == 1 && digit[0] >= '0' && digit[0] <= '9' ? digit[0] - '0' : EntrustStatus_None;
}

inline bool IsCancelled(int status) {
    return status == EntrustStatus_PartlyCancelled || status == EntrustStatus_Cancelled;
}

inline bool HasEnded(int status) {
    return IsCancelled(status) || status == EntrustStatus_Dealt || status == EntrustStatus_Rejected;
}

// An exchange may refuse the cancellation: then the order is open again.
inline bool IsCancelling(int status) {
    return status == EntrustStatus_Cancelling || status == EntrustStatus_CancellingRest;
}
