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

VersionReply getVersionInfoNew();           // waits for the service
std::future<VersionReply> AskForVersion();  // does not, nor does its end

// Asks the update server about an offered release, meanwhile going on, and then the user. The update service ends what
// is still under way when it is released.
class CUpdateOffer {
public:
    CUpdateOffer(const VersionReply& offered, IUpdateObj* update);

    bool WaitForAnswer(int milliseconds) const;  // the windows go on painting meanwhile
    // After the answer: whether the user wants the update. With an obstacle he is told it instead; once, unless the
    // update is mandatory. Who does not want or cannot have it goes on with the version he has, also then.
    bool IsAccepted(HWND owner, const CString& obstacle) const;

private:
    bool IsAnswered() const;
    void TellObstacle(HWND owner, const CString& obstacle) const;

    const VersionReply m_offered;
    IUpdateObj* const m_update;
    bool m_isForeign = false;  // it would come from a host that is none of the installation's
    bool m_isAsked = false;    // else there is nothing to ask about
};

void TellWhyNotUpdated(HWND owner, const CString& obstacle);
// Beside this client, or in its place: then the updater starts a client again when it brings no new one. A failure is
// told.
bool StartUpdater(HWND owner, bool inItsPlace);
