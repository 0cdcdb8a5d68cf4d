#include "login/CDoLogin.h"

#include <chrono>
#include <future>
#include <memory>

#include "config/QuoteSys.h"
#include "config/SettingsFiles.h"
#include "login/DlgLoginSorvane.h"
#include "login/DlgLoginTESMIR.h"
#include "login/Exchanges.h"
#include "login/Services.h"
#include "outside/hostora/FindService.h"
#include "outside/identra/LoginAccount.h"
#include "outside/promptix/DlgAnnouncePageMgr.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/system/Process.h"
#include "platform/text/Language.h"

namespace {

constexpr int LOGGED_IN = 2;
constexpr int NOBODY = 1;

int Run(CDlgLogin&& dialog, LoginResult* out) {
    dialog.DoModal();
    if (!dialog.HasLoggedIn())
        return NOBODY;
    std::string account;
    ILoginAccount::instance()->GetAccountKey(account);
    auto* settings = FindService<ISettingsFiles>("Settara.SettingsFiles");
    if (settings && !settings->TakeUpAccount(account)) {
        ::MessageBox(nullptr,
                     text::InUsersCharacters("无法为此账号保存设置，程序将退出。\r\n请检查磁盘空间和文件夹的写入权限，"
                                             "然后重新登录。"),
                     "提示", MB_ICONWARNING);
        return NOBODY;
    }
    if (out)
        *out = dialog.GetResult();
    return LOGGED_IN;
}

}  // namespace

int CDoLogin::DoLogin(int, int mode, LoginResult* out) {
    if (mode != START_LOGIN || ShowAnnouncement())
        return NOBODY;
    process::KeepMemoryOutOfDumps();
    if (IVersionDefine::instance()->IsTesmirEdition())
        return Run(CDlgLoginTESMIR(), out);
    if (IVersionDefine::instance()->IsSorvaneEdition())
        return Run(CDlgLoginSorvane(), out);
    return NOBODY;
}

// True: the operator shows a page instead of the login.
bool CDoLogin::ShowAnnouncement() {
    IQxQuoteSys* settings = services::QuoteSys();
    if (!settings)
        return false;
    const auto answer = std::make_shared<std::promise<common::AnnouncePage>>();
    std::future<common::AnnouncePage> answered = answer->get_future();
    CThreadPool::instance()->addTask([answer, url = settings->GetAnnouncePageUrl()] {
        answer->set_value(exchanges::AskAnnouncement(url, IVersionDefine::instance()->GetAnnounceClientType()));
    });
    const auto patience = std::chrono::milliseconds(TimeLimits::Get().announcement);
    if (answered.wait_for(patience) != std::future_status::ready)
        return false;
    const common::AnnouncePage page = answered.get();
    if (page.isDistributing != 1)
        return false;
    CDlgAnnouncePageMgr::ShowDlg(page);
    return true;
}
