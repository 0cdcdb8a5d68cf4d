/*
 * Asks the services over HTTP and names the picture files the bars use. Base addresses come from
 * the settings, and replies that are read pass through CheckReplyEnvelope, which turns a refusal
 * into null, so that callers end up with a false flag or an empty text. The requests block and are
 * meant to run off the window's thread.
 */
#include "bars/toolbar/Requests.h"

#include "config/FindSettings.h"
#include "config/QuoteSys.h"
#include "helpers/text/Paths.h"
#include "outside/identra/LoginAccount.h"
#include "outside/journa/QXLoggerWrapper.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/ImageHelper.h"
#include "outside/sharedon/ServiceReply.h"
#include "platform/system/Files.h"
#include "platform/system/OwnFolder.h"
#include "platform/system/Paths.h"

namespace {

constinit CQXLoggerWrapper g_log("Navrail");

// The state is appended by the caller: "0" asks for it, "1" reports that it has been seen.
constexpr char c_mainForceState[] = "/hlzz/getZlzzState?zlzzType=3&zlzzState=";

// Takes the getter as a member pointer, so one null check serves all addresses. Without settings
// the result is empty, which SendUserInfoReq tests before it posts.
CString Address(CString (IQxQuoteSys::*get)()) {
    IQxQuoteSys* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    return settings ? (settings->*get)() : CString();
}

// The data of a reply; null for a refusal and for what cannot be read.
Json::Value CheckReplyEnvelope(const CString& reply) {
    const ServiceReply answer = readServiceReply(reply);
    if (answer.result.ok)
        return answer.data();
    // The message is an argument and not the format, so a percent sign in it does no harm.
    g_log.Error("%s", answer.result.message);
    return {};
}

// Only an integer other than 0 counts. Null, as after a refusal, the text "1" and a JSON true all
// give false.
bool IsSet(const Json::Value& flag) {
    return flag.isInt() && flag.asInt() != 0;
}

}  // namespace

CString ToolBarPicture(const CString& name) {
    return GetFolderByKind(1) + "ToolBar/" + name;
}

CString HeadPicture() {
    std::string account;
    ILoginAccount::instance()->GetAccountKey(account);
    return GetFolderByKind(FOLDER_USER) + "head" + paths::FolderNameOf(account) + ".png";
}

CToolBarButton PicturedButton(const CString& stem) {
    CToolBarButton button;
    button.img = stem + "_normal.png";
    button.imgOver = stem + "_over.png";
    button.imgDown = stem + "_down.png";
    return button;
}

// The second question is sent only when the first got a reply; otherwise both marks stay unset. A
// reply that came but was refused gives the main force mark false, not unset.
NewMarks AskNewMarks() {
    const CString base = Address(&IQxQuoteSys::GetBussMacdUrl);
    NewMarks marks;
    CString reply;
    if (!HttpHelper::getInstance()->post(base + "/report-analyze/checkResearcherRankingIsRemind", R"({"addType":"1"})",
                                         reply))
        return marks;
    marks.reports = IsSet(JsonMember(CheckReplyEnvelope(reply), "hasNewReport"));
    // Here the data is the flag itself, while the reports flag is a member of the data.
    if (HttpHelper::getInstance()->get(base + c_mainForceState + "0", reply))
        marks.mainForce = IsSet(CheckReplyEnvelope(reply));
    return marks;
}

void TellMainForceSeen() {
    CString reply;
    HttpHelper::getInstance()->get(Address(&IQxQuoteSys::GetBussMacdUrl) + c_mainForceState + "1", reply);
}

CString SendUserInfoReq() {
    const CString address = Address(&IQxQuoteSys::GetUserInfoUrl);
    // Named before the request, so the picture goes to the account that was logged in when the
    // question was asked.
    const std::string file = HeadPicture().Str();
    CString reply;
    if (address.IsEmpty() || !HttpHelper::getInstance()->post(address, "", reply)) {
        g_log.Error("get user info error:%s", address);
        return "";
    }
    const Json::Value user = CheckReplyEnvelope(reply);
    const std::string picture = TextMember(user, "headPic");
    // An object without a picture means the user has none, so the old file goes. After a refusal
    // the data is null and the old file is kept.
    if (picture.empty() && user.isObject())
        files::Delete(file);
    else if (!picture.empty() && !CImageHelper::LoadImageFromUrl(picture, file))
        g_log.Error("URLDownloadToFile ERROR");
    const std::string nickName = TextMember(user, "nickName");
    // The phone number stands in for a missing nickname. With neither, the result is empty.
    return nickName.empty() ? TextMember(user, "mphone") : nickName;
}

void DownloadToolBarPictures(const std::vector<std::string>& addresses) {
    for (const std::string& address : addresses) {
        // "pics/icon.png" gives "icon.png". Without a slash rfind returns npos, and npos + 1 is 0,
        // so the whole address is taken as the name.
        const std::string name = address.substr(address.rfind('/') + 1);
        // Other names are skipped, and a failed download does not stop the rest.
        if (paths::IsPlainName(name))
            CImageHelper::LoadImageFromUrl(address, ToolBarPicture(name).Str());
    }
}
