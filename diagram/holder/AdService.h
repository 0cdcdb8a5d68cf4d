#pragma once

#include <json/value.h>

#include "common/Result.h"
#include "diagram/holder/AdDialogs.h"

// The advisory platform's messages. Whoever asks waits for the server, so nobody asks on a thread with windows.

struct AdNotices {
    AdDialogInfo picture;
    AdDialogInfo text;
};

// The reply {"success": true, "body": ...} as a whole; else why it is none.
common::Result CheckReply(const CString& reply, Json::Value& value);
common::Result parselgAdPop(const CString& reply, AdNotices& out);
common::Result FetchNotices(AdNotices& out);

void SendReadRecord(int dialogType, const CString& serialNo);  // returns at once
