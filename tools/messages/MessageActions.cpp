#include "tools/messages/MessageActions.h"

#include "app/MainWnd.h"
#include "helpers/text/Programs.h"
#include "outside/sharedon/FilePath.h"
#include "outside/sharedon/LinkageParam.h"
#include "platform/system/Process.h"
#include "platform/system/Sync.h"

constexpr int c_toolBarLinkage = 1004;

void StartRestarter(const std::vector<std::string>& arguments) {
    CloseHandle(process::Start(IFilePath::instance()->GetFolderString(1).Str() + "\\Reboot.exe", arguments));
}

void OpenInQuoteBrowser(IMainWnd& mainWnd, const std::string& page) {
    CLinkageParam bag(c_toolBarLinkage, 1);
    bag.AddParam("toolbar_id", "openQuoteBrowser");
    bag.AddParam("toolbar_option", page);
    mainWnd.SendLinkageMsg(c_toolBarLinkage, &bag, 0, 1);
}

void PlayMessageSound() {
    PlaySoundAsync(2, "message.wav");
}
