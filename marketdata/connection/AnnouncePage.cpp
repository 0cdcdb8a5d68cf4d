/*
 * Asks the operator's service for an announcement and opens the dialog only when the parsed answer
 * has isDistributing equal to 1; without settings, or after a failed request, the task ends
 * silently.
 */
#include "marketdata/connection/AnnouncePage.h"

#include "marketdata/connection/Settings.h"
#include "outside/promptix/DlgAnnouncePageMgr.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/VersionDefine.h"

common::AnnouncePage parseAnnouncePage(const CString& reply) {
    common::AnnouncePage page;
    Json::Value answer;
    if (!ParseJson(reply, answer))
        return page;
    const Json::Value& data = JsonMember(answer, "data");
    const Json::Value& isDistributing = JsonMember(data, "isDistributing");
    const Json::Value& canClose = JsonMember(data, "canClose");
    const Json::Value& picture = JsonMember(data, "pcImgUrl");
    // Each member is converted only after its kind is checked, so a flag sent as the text "1"
    // instead of a number keeps its default.
    if (isDistributing.isInt())
        page.isDistributing = isDistributing.asInt();
    if (canClose.isInt())
        page.canClose = canClose.asInt();
    if (picture.isString())
        page.pcImgUrl = JsonText(picture);
    return page;
}

void doAnnouncePageTask::doTask() {
    // Held until the task is over, the dialog call included: Detach takes the same lock and so
    // returns only when no doTask is running.
    std::lock_guard lock(m_mutex);
    IQxQuoteSys* settings = quoteSettings();
    if (!settings)
        return;
    CString body, reply;
    body.Format("{\"clientType\":\"%d\",\"systemType\":\"pc\"}", IVersionDefine::instance()->GetAnnounceClientType());
    if (!HttpHelper::getInstance()->post(settings->GetAnnouncePageUrl(), body, reply))
        return;
    const common::AnnouncePage page = parseAnnouncePage(reply);
    if (page.isDistributing == 1)
        CDlgAnnouncePageMgr::ShowDlg(page);
}
