#pragma once

#include <future>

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

// Asks the update server about an offered release, on a thread of its own, and then the user.
class CUpdateOffer {
public:
    CUpdateOffer(const VersionReply& offered, IUpdateObj* update);

    bool WaitForAnswer(int milliseconds) const;  // the windows go on painting meanwhile
    // After the answer. With an obstacle the user is told it, and goes on with the version he has.
    VersionDecision Decide(HWND owner, const CString& obstacle) const;

private:
    bool IsAnswered() const;

    const VersionReply m_offered;
    IUpdateObj* const m_update;
    std::future<void> m_check;  // none: nothing to ask about
};

void TellWhyNotUpdated(HWND owner, const CString& obstacle);
bool StartUpdater(HWND owner);  // a failure is told
