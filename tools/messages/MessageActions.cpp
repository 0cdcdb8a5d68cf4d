#include "tools/messages/MessageActions.h"

#include "helpers/text/Programs.h"
#include "outside/sharedon/FilePath.h"
#include "platform/system/Process.h"
#include "platform/system/Sync.h"

void StartRestarter(const std::vector<std::string>& arguments) {
    CloseHandle(process::Start(IFilePath::instance()->GetFolderString(1).Str() + "\\Reboot.exe", arguments));
}

void PlayMessageSound() {
    PlaySoundAsync(2, "message.wav");
}
