#include "app/VersionCheck.h"

#include "app/Log.h"
#include "app/MainFrame.h"
#include "config/QuoteSys.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/HttpTransfer.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/Url.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/user/User.h"
#include "update/UpdateObj.h"
#include "update/files/Version.h"

// Only members of the right kind count.
VersionReply VersionReply::FromJson(const CString& reply) {
    Json::Value root;
    VersionReply version;
    if (!ParseJson(reply, root))
        return version;
    const Json::Value& data = JsonMember(root, "data");
    const auto text = [&](const char* name) {
        const Json::Value& value = JsonMember(data, name);
        return CString(value.isString() ? JsonText(value) : "");
    };
    const auto flag = [&](const char* name) {
        const Json::Value& value = JsonMember(data, name);
        return value.isInt() && value.asInt() != 0;
    };
    version.announcement = text("announcement");
    version.downloadUrl = text("downloadUrl");
    version.versionName = text("versionName");
    version.isGray = flag("isGrayOpen");
    version.isReleased = flag("releaseState");
    version.isForced = flag("updateType");
    return version;
}

VersionReply getVersionInfoNew() {
    IQxQuoteSys* settings = CMainFrame::GetQuoteSys();
    const CString base = settings ? settings->GetBaseUrl() : "";
    if (base.IsEmpty())
        return {};
    const CString address = base + "/bussuser/version/getVersionInfoNew";
    CString body, reply;
    body.Format("{ \"platform\" : \"2\" , \"productType\" : \"%d\" }", IVersionDefine::instance()->GetProductType());
    const bool answered = HttpHelper::getInstance()->post(address, body, reply);
    valtriLog.Debug("strUrl=%s", address);
    valtriLog.Debug("strPost=%s", body);
    valtriLog.Debug("strRespond=%s", reply);
    return answered ? VersionReply::FromJson(reply) : VersionReply();
}

// The update library works on threads of its own; the windows go on painting meanwhile.
static bool WaitForCheck(IUpdateObj& update) {
    constexpr int WANTED = UPDATE_STATE_CHECKED | UPDATE_STATE_LOG_LOADED;
    constexpr uint64_t LIMIT = 15000;
    const uint64_t end = SteadyClock::Now() + LIMIT;
    while ((update.GetUpdateState() & WANTED) != WANTED) {
        if (SteadyClock::Now() >= end)
            return false;
        MSG message;
        while (PeekMessage(&message, nullptr, WM_PAINT, WM_PAINT, PM_REMOVE))
            DispatchMessage(&message);
        Sleep(10);
    }
    return true;
}

VersionDecision DecideOnVersion(const VersionReply& offered, IUpdateObj* update, HWND owner) {
    if (!offered.isReleased || !update)
        return VersionDecision::GoOn;
    // Program code comes from there.
    if (!IsHostOfInstallation(CUrl(offered.downloadUrl.Str()).getHost())) {
        valtriLog.Error("an update is offered from a foreign host: %s", offered.downloadUrl);
        return VersionDecision::GoOn;
    }
    update->SetUpdateType(offered.isForced ? UPDATE_TYPE_FORCE : UPDATE_TYPE_ASK);
    update->SetUpdateText(offered.versionName, offered.announcement);
    update->SetUpdateServerAddress(offered.downloadUrl, 80);
    update->CheckVersionImpl(0);
    if (!update::IsSameVersion(update->GetServerVersion(), offered.versionName)) {
        valtriLog.Debug("后台配置版本号和服务器包版本号不匹配");
        return VersionDecision::GoOn;
    }
    if (update::IsSameVersion(IVersionDefine::instance()->GetVersion(), offered.versionName))
        ILoginAccount::instance()->SetGray(offered.isGray);
    Trace("CheckUpdate");
    if (!WaitForCheck(*update)) {
        valtriLog.Error("the update check takes too long");
        return VersionDecision::GoOn;
    }
    if (update->AskUserUpdate(owner, 0))
        return VersionDecision::Update;
    return update->CheckVersionResult() == UPDATE_TYPE_FORCE ? VersionDecision::End : VersionDecision::GoOn;
}
