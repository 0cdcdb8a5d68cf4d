#include "outside/helpers/reboot/Restart.h"
#include "outside/sharedon/FilePath.h"
#include "platform/display/Application.h"
#include "platform/system/Process.h"
#include "platform/system/Sync.h"
#include "platform/text/Convert.h"
#include "platform/user/Dialog.h"

// Ends the client beside it, tells the user why, and starts it again when asked to.
int main(int argc, char** argv) {
    std::vector<std::string> arguments;
    for (int i = 1; i < argc; ++i)
        arguments.push_back(text::Utf8ToGbk(argv[i]));
    const RestartOrder order = RestartOrder::FromArguments(arguments);

    const CString client = IFilePath::instance()->GetFolderString(0);
    IFilePath::instance()->EndProgram(client, 1);
    CreateMutex(nullptr, FALSE, "Velmora.Reboot");
    const bool isTold = GetLastError() == ERROR_ALREADY_EXISTS;  // one box that waits for the user is enough
    if (!order.text.empty() && !isTold) {
        display::RunApplication(
            argc, argv, [&] { return MessageBox(nullptr, order.text.c_str(), "提示", MB_OK | MB_ICONINFORMATION); });
    }
    // While the box stood, the user or another order may have started it.
    if (!order.restart || !process::FindByPath(client.Str()).empty())
        return 0;
    return IFilePath::instance()->StartProgram(client, "", 1) ? 0 : 1;
}
