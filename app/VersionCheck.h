#pragma once

#include "platform/text/CString.h"

class IUpdateObj;

// The release that the service offers; all empty when it offers none or did not answer.
struct VersionReply {
    CString announcement;
    CString downloadUrl;
    CString versionName;
    bool isGray = false;
    bool isReleased = false;
    bool isForced = false;

    static VersionReply FromJson(const CString& reply);
};

VersionReply getVersionInfoNew();

enum class VersionDecision { GoOn, Update, End };
VersionDecision DecideOnVersion(const VersionReply& offered, IUpdateObj* update, HWND owner);
