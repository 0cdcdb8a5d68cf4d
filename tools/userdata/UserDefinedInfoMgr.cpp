/*
 * Runs the dialog that sends the checked kinds of user data to the center server or fetches them.
 * Both buttons end in Transfer, told apart by a Direction; it asks Refusal whether it may begin,
 * calls TransferKind for each checked kind and reports everything in one message. Colours and
 * marks travel as whole settings files through TransferFile, groups entry by entry through the
 * blocks functions. The controls stay disabled meanwhile, so neither button can start a second
 * transfer.
 */
#include "tools/userdata/UserDefinedInfoMgr.h"

#include <algorithm>

#include "config/Color.h"
#include "config/Communication.h"
#include "config/UserDataCfg.h"
#include "helpers/text/Paths.h"
#include "outside/sharedon/PackedText.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/Language.h"
#include "tools/core/Services.h"
#include "tools/core/UtilaneObj.h"
#include "tools/userdata/BlockTransfer.h"
#include "tools/userdata/CenterClient.h"

// The first three texts are refusals shown before anything is sent; the last two follow the names
// of the kinds in the final message.
struct CUserDefinedInfoMgr::Direction {
    bool isUpload;
    const char *noKind, *noLine, *noLogin, *failed, *succeeded;
};

namespace {

using Dlg = CUserDefinedInfoMgr;

constexpr int c_centerConnection = 4;
// In bytes: a file of 65535 still goes, one of 65536 fails in UploadFile before any request.
constexpr size_t c_largestFile = 0xFFFF;
constexpr char c_colorFile[] = "ColorFont\\KZRColorUser.xml", c_markFile[] = "KZRCodeMarkUser.xml";

constexpr DialogItem c_items[] = {
    {"Static", "     您可以将自己的自定义设置上传至服务器，异地登陆时可以用相同的账号下载已上传的设置到本地", -1, 4, 6,
     202, 19, SS_LEFT},
    {"Button", "数据类型", -1, 4, 28, 202, 72, BS_GROUPBOX},
    {"Button", "自选板块", Dlg::c_blocksId, 33, 52, 48, 10, BS_AUTOCHECKBOX | WS_TABSTOP},
    {"Button", "配色方案", Dlg::c_colorsId, 116, 52, 48, 10, BS_AUTOCHECKBOX | WS_TABSTOP},
    {"Button", "代码标记", Dlg::c_marksId, 33, 70, 48, 10, BS_AUTOCHECKBOX | WS_TABSTOP},
    {"Button", "上传数据至服务器", Dlg::c_uploadId, 15, 109, 77, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
    item::Button("下载数据并同步", Dlg::c_downloadId, 115, 109, 77),
    {"Static", "", Dlg::c_statusId, 8, 124, 198, 8, SS_LEFT},
};
constexpr DialogTemplate c_template{"自定义信息管理", 0, 0, 212, 132, item::c_dialog, c_items};
const DialogResource c_resource(ThisModule(), Dlg::IDD, c_template);

struct Kind {
    int id;
    const char* name;
};
// Transfers run in this order, and the message names the kinds in it too. The space at the end of
// each name separates it from what follows.
constexpr Kind c_kinds[] = {
    {Dlg::c_colorsId, "颜色字体 "}, {Dlg::c_marksId, "代码标记 "}, {Dlg::c_blocksId, "自选板块 "}};

// The name goes in two parts, the extension without its dot: KZRCodeMarkUser and xml. An empty
// file extension would make substr throw, so the path must have one.
bool UploadFile(CCenterClient& center, const std::string& path) {
    std::string bytes;
    return files::Read(path, bytes) && bytes.size() <= c_largestFile &&
           center.SendFileUpload(paths::Stem(path), paths::Extension(path).substr(1), bytes);
}

// Takes a copy because unpacking writes back into the same string. Parsing alone is not enough:
// there must be a root element.
bool IsSettingsDocument(std::string content) {
    packed::Unpack(content, content);  // a plain one is read too
    TiXmlDocument document;
    return XmlHelper::Parse(content, document) && document.RootElement();
}

// The old file goes in one step, and only for a new one that can be read.
bool DownloadFile(CCenterClient& center, const std::string& path) {
    // The new file arrives in the folder of the old one under a longer name, so the old one stays
    // intact until the move. If the check or the move fails, the new file is deleted again.
    const auto fresh = center.DownloadFile(paths::Folder(path), paths::Stem(path), paths::Extension(path).substr(1));
    if (!fresh)
        return false;
    if (IsSettingsDocument(files::Read(fresh->Str())) && files::Move(fresh->Str(), path))
        return true;
    files::Delete(fresh->Str());
    return false;
}

template <class Settings>
bool TransferFile(Settings* settings, const char* file, bool isUpload, CCenterClient& center) {
    const std::string path = GetFolderByKind(FOLDER_CONFIG).Str() + file;
    if (!settings)
        return false;
    // Saving first brings the file up to date with the settings in memory, since the upload reads
    // the file.
    if (isUpload)
        return settings->Save() && UploadFile(center, path);
    if (!DownloadFile(center, path))
        return false;
    // The file was replaced behind the settings object, which has to read it again to use it.
    settings->Reload();
    return true;
}

bool TransferColors(bool isUpload, CCenterClient& center) {
    // May be null; TransferFile then reports a failure.
    IQxColor* colors = FindSettings(&IQXInterfaceMng::GetColor);
    // Who never changed a colour has no file. Naming the scheme in use gives him one.
    if (colors && isUpload && !files::Exists(GetFolderByKind(FOLDER_CONFIG).Str() + c_colorFile)) {
        CString scheme;
        colors->GetCurrentSchemeName(&scheme);
        colors->SetCurrentScheme(scheme);
    }
    return TransferFile(colors, c_colorFile, isUpload, center);
}

}  // namespace

BEGIN_MESSAGE_MAP(CUserDefinedInfoMgr, CPlainDialog)
ON_BN_CLICKED(c_uploadId, UploadUserData)
ON_BN_CLICKED(c_downloadId, DownloadUserData)
END_MESSAGE_MAP()

void CUserDefinedInfoMgr::UploadUserData() {
    Transfer({true, " 未选择上传数据类型！ ", " 中心服务器连接未建立，无法上传数据！ ", " 未登录交易，无法上传数据！",
              "上传失败! ", "上传成功"});
}

void CUserDefinedInfoMgr::DownloadUserData() {
    Transfer({false, " 未选择下载数据类型！ ", " 中心服务器连接未建立，无法下载数据！ ", " 未登录交易，无法下载数据！",
              "下载失败！", "下载成功！"});
}

// The first obstacle found decides the text. The order matters for the core as well: the last line
// uses it unchecked, because the test for a connection has already ruled out null.
const char* CUserDefinedInfoMgr::Refusal(const Direction& direction, IInformationCore* core) const {
    if (std::ranges::none_of(c_kinds, [this](const Kind& kind) { return IsDlgButtonChecked(kind.id); }))
        return direction.noKind;
    IQxCommunication* communication = FindSettings(&IQXInterfaceMng::GetCommunication);
    if (!communication || communication->GetInfoConnType() != c_centerConnection)
        return " 通讯设置出现错误，无法使用该功能！";
    if (!core || !core->IsConnected())
        return direction.noLine;
    return core->IsTradeLoggedIn() && !core->GetCustomerNo().IsEmpty() ? nullptr : direction.noLogin;
}

void CUserDefinedInfoMgr::Transfer(const Direction& direction) {
    auto* core = FindService<IInformationCore>("Newsarbor.InformationCore");
    if (const char* refusal = Refusal(direction, core)) {
        CUtilaneObj::Get().MsgBox(refusal, "提示", MB_OK | MB_ICONWARNING);
        return;
    }
    // Disabling the controls takes the focus away from the pressed button, so it is remembered and
    // given back at the end.
    const HWND focused = ::GetFocus();
    SetDlgItemText(c_statusId, "");
    SetControlsEnabled(false);
    // Paints the disabled controls at once, as the requests that follow keep this handler busy.
    RedrawWindow(nullptr, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);

    CCenterClient center(*core, core->GetCustomerNo());
    CString failed, succeeded;
    bool hasNewSettings = false;
    for (const Kind& kind : c_kinds) {
        if (!IsDlgButtonChecked(kind.id))
            continue;
        // A kind that fails does not stop the others; its name just lands in the other list.
        const bool isDone = TransferKind(kind.id, direction, center);
        (isDone ? succeeded : failed) += kind.name;
        // Only downloaded colours or marks call for the announcement, which is made once after the
        // loop.
        hasNewSettings |= isDone && !direction.isUpload && kind.id != c_blocksId;
    }
    if (hasNewSettings)
        TellSettingsChanged();

    // An empty list adds nothing. If colours fail and groups succeed on upload, the text is "颜色字体
    // 上传失败! 自选板块 上传成功".
    const CString result = (failed.IsEmpty() ? failed : failed + direction.failed) +
                           (succeeded.IsEmpty() ? succeeded : succeeded + direction.succeeded);
    CUtilaneObj::Get().MsgBox(result, "提示", MB_OK);
    // The window can be gone by the time the message box closes, and its controls with it.
    if (!m_hWnd)
        return;
    SetControlsEnabled(true);
    ::SetFocus(focused);
}

bool CUserDefinedInfoMgr::TransferKind(int kind, const Direction& direction, CCenterClient& center) {
    if (kind == c_colorsId)
        return TransferColors(direction.isUpload, center);
    if (kind == c_marksId)
        return TransferFile(FindSettings(&IQXInterfaceMng::GetUserDataCfg), c_markFile, direction.isUpload, center);
    // Only groups need the server's list, and both directions start from a fresh one.
    const std::optional<CCenterClient::Blocks> server = center.QueryServerBlocks();
    if (!server) {
        SetDlgItemText(c_statusId, text::InUsersCharacters("查询板块信息失败，服务端不支持"));
        return false;
    }
    return direction.isUpload ? blocks::Upload(center, *server) : blocks::Download(center, *server);
}

// Covers the check boxes too: Transfer reads them again for each kind, so a click in between would
// change what is transferred.
void CUserDefinedInfoMgr::SetControlsEnabled(bool enabled) {
    for (const int id : {c_blocksId, c_colorsId, c_marksId, c_uploadId, c_downloadId})
        GetDlgItem(id)->EnableWindow(enabled);
}
