/*
 * Finds out whether a newer release is offered and whether the user takes it. AskForVersion
 * fetches the service's reply on a pool thread, and a CUpdateOffer made from it starts the update
 * service's own check. WaitForAnswer has to return true before IsAccepted is called, which
 * compares both answers and asks or informs the user. StartUpdater then launches the separate
 * updater program.
 */
#include "app/VersionCheck.h"

#include "app/Log.h"
#include "app/MainFrame.h"
#include "config/QuoteSys.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/FilePath.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/HttpTransfer.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/Url.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/text/Language.h"
#include "platform/user/User.h"
#include "update/UpdateObj.h"
#include "update/files/Places.h"
#include "update/files/Version.h"

// Only members of the right kind count.
VersionReply VersionReply::FromJson(const CString& reply) {
    // A reply that cannot be parsed gives the empty version, which counts as not released.
    Json::Value root;
    VersionReply version;
    if (!ParseJson(reply, root))
        return version;
    const Json::Value& data = JsonMember(root, "data");
    const auto flag = [&](const char* name) {
        const Json::Value& value = JsonMember(data, name);
        // Only a number other than 0 sets a flag: 1 does, while the string "1" or a missing member
        // leaves it false.
        return value.isInt() && value.asInt() != 0;
    };
    version.announcement = TextMember(data, "announcement");
    version.downloadUrl = TextMember(data, "downloadUrl");
    version.versionName = TextMember(data, "versionName");
    version.isGray = flag("isGrayOpen");
    version.isReleased = flag("releaseState");
    version.isForced = flag("updateType");
    return version;
}

// Blocks its thread until the reply or the time limit. Without settings or a base address nothing
// is sent, and a failed request gives the same empty reply.
VersionReply getVersionInfoNew() {
    constexpr int c_patience = 5000;
    IQxQuoteSys* settings = CMainFrame::GetQuoteSys();
    const CString base = settings ? settings->GetBaseUrl() : "";
    if (base.IsEmpty())
        return {};
    const CString address = base + "/bussuser/version/getVersionInfoNew";
    CString body, reply;
    body.Format("{ \"platform\" : \"2\" , \"productType\" : \"%d\" }", IVersionDefine::instance()->GetProductType());
    const bool answered = HttpHelper::getInstance()->post(address, body, reply, c_patience);
    valtriLog.Debug("strUrl=%s", address);
    valtriLog.Debug("strPost=%s", body);
    valtriLog.Debug("strRespond=%s", reply);
    return answered ? VersionReply::FromJson(reply) : VersionReply();
}

std::future<VersionReply> AskForVersion() {
    // The task shares the promise, which keeps it alive until the value is set. A future from a
    // promise, unlike one from std::async, does not wait in its destructor, so the caller may drop
    // it early.
    const auto answer = std::make_shared<std::promise<VersionReply>>();
    CThreadPool::instance()->addTask([answer] { answer->set_value(getVersionInfoNew()); });
    return answer->get_future();
}

CUpdateOffer::CUpdateOffer(const VersionReply& offered, IUpdateObj* update) : m_offered(offered), m_update(update) {
    // m_isAsked stays false here and for a foreign host; the other methods then leave m_update
    // alone, which may be null.
    if (!offered.isReleased || !update)
        return;
    // Program code comes from there.
    m_isForeign = !IsHostOfInstallation(CUrl(offered.downloadUrl.Str()).getHost());
    if (m_isForeign) {
        valtriLog.Error("an update is offered from a foreign host: %s", offered.downloadUrl);
        return;
    }
    // Type, text and address are in place before the two requests start.
    update->SetUpdateType(offered.isForced ? UPDATE_TYPE_FORCE : UPDATE_TYPE_ASK);
    update->SetUpdateText(offered.versionName, offered.announcement);
    update->SetUpdateServerAddress(offered.downloadUrl, 80);
    update->LoadLog();
    update->CheckVersion();
    m_isAsked = true;
}

bool CUpdateOffer::IsAnswered() const {
    constexpr int WANTED = UPDATE_STATE_CHECKED | UPDATE_STATE_LOG_LOADED;
    // Both bits are needed: with the log loaded but the version unchecked, the masked state is not
    // yet WANTED.
    return !m_isAsked || (m_update->GetUpdateState() & WANTED) == WANTED;
}

// With 0 milliseconds this tests once and returns without sleeping.
bool CUpdateOffer::WaitForAnswer(int milliseconds) const {
    const uint64_t end = SteadyClock::Now() + milliseconds;
    while (!IsAnswered()) {
        if (SteadyClock::Now() >= end)
            return false;
        MSG message;
        // Only paint messages are taken out, so clicks and keys stay queued until the wait is
        // over.
        while (PeekMessage(&message, nullptr, WM_PAINT, WM_PAINT, PM_REMOVE))
            DispatchMessage(&message);
        Sleep(10);
    }
    return true;
}

bool CUpdateOffer::IsAccepted(HWND owner, const CString& obstacle) const {
    const bool isInstalled = update::IsSameVersion(IVersionDefine::instance()->GetVersion(), m_offered.versionName);
    const CString foreign = "升级服务器不在本程序的服务地址之中。";
    // A foreign offer is reported unless that version is already installed. An optional one is
    // told once per version, a mandatory one each time.
    if (m_isForeign && !isInstalled && (m_offered.isForced || !update::IsObstacleKnown(m_offered.versionName, foreign)))
        TellObstacle(owner, foreign);
    if (!m_isAsked)
        return false;
    // The service and the update server have to name the same version, or the user would be asked
    // about one release and get another.
    if (!update::IsSameVersion(m_update->GetServerVersion(), m_offered.versionName)) {
        valtriLog.Debug("后台配置版本号和服务器包版本号不匹配");
        return false;
    }
    // The gray flag belongs to the offered release, so it is taken over only by a client that
    // already runs it.
    if (isInstalled)
        ILoginAccount::instance()->SetGray(m_offered.isGray);
    Trace("CheckUpdate");
    const EUpdateType type = m_update->CheckVersionResult();
    // An optional update that was once blocked is not raised again for this version, even if the
    // obstacle is gone; a mandatory one goes on.
    if (type == UPDATE_TYPE_ASK && update::IsObstacleKnown(m_offered.versionName))
        return false;
    if (obstacle.IsEmpty())
        return m_update->AskUserUpdate(owner, 0);
    if (type != UPDATE_TYPE_NONE)
        TellObstacle(owner, obstacle);
    return false;
}

void CUpdateOffer::TellObstacle(HWND owner, const CString& obstacle) const {
    TellWhyNotUpdated(owner, text::InUsersCharacters("检测到新版本 %s，但%s", m_offered.versionName, obstacle));
    // Noted after the message box has closed, so that it counts as known only once the user has
    // seen it.
    update::NoteObstacle(m_offered.versionName, obstacle);
}

void TellWhyNotUpdated(HWND owner, const CString& obstacle) {
    valtriLog.Error("no update: %s", obstacle);
    ::MessageBox(owner, text::InUsersCharacters("%s\r\n将继续使用当前版本。", obstacle), "提示", MB_ICONWARNING);
}

bool StartUpdater(HWND owner, bool inItsPlace) {
    const CString program = IFilePath::instance()->GetFolderString(1) + "\\Updater.exe";
    // True means that the updater was started, not that it has updated anything. Only with
    // -restart does it bring a client back by itself.
    if (IFilePath::instance()->StartProgram(program, inItsPlace ? "-mod fromvaltri -restart" : "-mod fromvaltri", 1))
        return true;
    TellWhyNotUpdated(owner, text::InUsersCharacters("升级程序无法启动，请重新安装。"));
    return false;
}
