/*
 * Asks the server for the user's notices, shows them, and reports those that were read.
 * ShowAdvertisements does the request and the picture download in the background and returns the
 * showing as a separate piece of work, because the dialogs wait for the user. Ask reports failures
 * of the request and CheckReply those of the answer, both as a result with a message. The new
 * user's picture needs no notice from the server: it is made from the account information and a
 * picture in the program's folder.
 */
#include "diagram/holder/AdService.h"

#include "config/QuoteSys.h"
#include "diagram/holder/Advertisements.h"
#include "diagram/holder/Services.h"
#include "helpers/text/Paths.h"
#include "helpers/window/Background.h"
#include "outside/identra/LoginAccount.h"
#include "outside/identra/UserLog.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/ImageHelper.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/VersionDefine.h"

namespace {

// Empty if there are no settings or no address in them; Ask takes that as a failure and sends
// nothing. The slash is added here, so the configured address should end without one.
CString ServiceAddress(const char* operation) {
    IQxQuoteSys* system = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    const CString base = system ? system->GetAdPopUrl() : CString();
    return base.IsEmpty() ? base : base + "/MessageReferenceApi/" + operation;
}

// Success means only that the request went through. What the server thinks of it is in the reply,
// which still has to pass CheckReply.
common::Result Ask(const char* operation, const Json::Value& question, CString& reply) {
    const CString address = ServiceAddress(operation);
    if (address.IsEmpty() || !HttpHelper::getInstance()->post(address, WriteJson(question), reply))
        return {false, "发送广告弹框HTTP请求失败！"};
    return {true, "成功"};
}

// A member that is not an object gives a notice with present = false, which is how "no such
// notice" is told. The keys for title and image differ between the two kinds, so the caller names
// them.
AdDialogInfo ReadNotice(const Json::Value& notice, const char* title, const char* image) {
    AdDialogInfo info;
    info.present = notice.isObject();
    info.serialNo = JsonText(notice, "serialNo");
    info.title = JsonText(notice, title);
    info.image = JsonText(notice, image);
    info.jumpType = JsonInt(notice, "jumpType");
    info.jumpUrl = JsonText(notice, "jumpUrl");
    return info;
}

void NoteShown(const AdDialogInfo& info) {
    IUserLog::instance()->LogAction("显示广告", {info.serialNo, info.title}, 1, "");
}

// One after the other: DoModal returns only when the picture is closed, and the text comes after
// that.
void ShowNotices(const AdNotices& notices, const CString& pictureFile) {
    if (notices.picture.present) {
        NoteShown(notices.picture);
        CDlgAdPicture(notices.picture, pictureFile).DoModal();
    }
    if (notices.text.present) {
        NoteShown(notices.text);
        CDlgAdPop(notices.text).DoModal();
    }
}

}  // namespace

// Three things can fail in turn: the text is no JSON, "success" is missing or no boolean (a 1 or
// "true" is not enough), or it is false. Only in the last case are the server's own code and
// message passed on.
common::Result CheckReply(const CString& reply, Json::Value& value) {
    if (!ParseJson(reply, value))
        return {false, "json解析失败！\r\n respond----" + reply.Str()};
    const Json::Value& success = JsonMember(value, "success");
    if (!success.isBool())
        return {false, "解析返回码code失败！"};
    if (success.asBool())
        return {true, "成功"};
    CString message;
    message.Format("服务器返回失败，错误代码[%d]，错误信息[%s]。", JsonInt(value, "errorCode"),
                   JsonText(value, "message"));
    return {false, message.Str()};
}

// On failure out stays as it was. A reply without one of the two dialogs is still a success, with
// that notice marked as not present.
common::Result parselgAdPop(const CString& reply, AdNotices& out) {
    Json::Value value;
    const common::Result result = CheckReply(reply, value);
    if (!result.ok)
        return result;
    const Json::Value& body = JsonMember(value, "body");
    out.picture = ReadNotice(JsonMember(body, "imgDialog"), "imgDialogTitle", "imgDialogImg");
    out.text = ReadNotice(JsonMember(body, "textDialog"), "textDialogTitle", "textDialogImg");
    return result;
}

common::Result FetchNotices(AdNotices& out) {
    Json::Value question;
    question["devicePlatform"] = std::to_string(IVersionDefine::instance()->GetDevicePlatform());
    question["position"] = "1";
    CString reply;
    const common::Result asked = Ask("appAllTypeDialog", question, reply);
    return asked.ok ? parselgAdPop(reply, out) : asked;
}

void SendReadRecord(int dialogType, const CString& serialNo) {
    // The task may run after the caller has gone, so type and number are captured by value. A
    // failure is only logged; nothing is sent again.
    CThreadPool::instance()->addTask([dialogType, serialNo] {
        Json::Value record;
        record["dialogType"] = std::to_string(dialogType);
        record["type"] = "1";
        record["dialogSerialNo"] = JsonFromGbk(serialNo.Str());
        CString reply;
        common::Result result = Ask("insertDialogRecord", record, reply);
        Json::Value value;
        if (result.ok)
            result = CheckReply(reply, value);
        const Json::Value& body = JsonMember(value, "body");
        // A body counts against the request only if it is the boolean false; one of another type
        // is accepted.
        if (!result.ok || (body.isBool() && !body.asBool()))
            theLog.Info("广告弹框删除请求失败");
    });
}

void ShowAdvertisements() {
    InBackground([]() -> CMailbox::Work {
        AdNotices notices;
        // Any failure ends here without a word to the user, as there is no work to hand on.
        if (!FetchNotices(notices).ok)
            return nullptr;
        const CString file = GetModulePath() + "skin\\KZRSkins\\Login\\Picturebanner.png";
        // A picture that can't be loaded is struck off, so that no empty dialog opens; the text
        // notice is shown regardless.
        if (notices.picture.present && CImageHelper::LoadImageFromUrl(notices.picture.image.Str(), file.Str()))
            theLog.Info("下载广告图片成功");
        else
            notices.picture.present = false;
        // Captured by value, since the notices and the path are locals of a function that has
        // returned by the time this runs.
        return [notices, file] { ShowNotices(notices, file); };
    });
}

void ShowNewUserPicture() {
    LoginAccountInfo account;
    if (!ILoginAccount::instance()->GetAccountInfo(account).ok || !account.isNewUser)
        return;
    // The dialog doesn't look at present, so only the link needs filling in. If the picture file
    // is missing, the dialog closes itself at once.
    AdDialogInfo info;
    info.jumpUrl = account.newUserUrl;
    CDlgAdPicture(info, GetModulePath() + "skin\\Diagram\\new_user_popup.png").DoModal();
}
