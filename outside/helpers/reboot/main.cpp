#include "outside/helpers/reboot/Restart.h"
#include "outside/sharedon/FilePath.h"
#include "platform/display/Application.h"
#include "platform/system/Sync.h"
#include "platform/text/Convert.h"
#include "platform/user/Dialog.h"

// Ends the client beside it, tells the user why, and starts it again when asked to.
int main(int argc, char** argv) {
    std::vector<std::string> arguments;
    for (int i = 1; i < argc; ++i)
        arguments.push_back(text::Utf8ToGbk(argv[i]));
    const RestartOrder order = RestartOrder::FromArguments(arguments);

    CreateMutex(nullptr, FALSE, "Velmora.Reboot");
    if (GetLastError() == ERROR_ALREADY_EXISTS)  // one that waits for the user is enough
        return 0;
    const CString client = IFilePath::instance()->GetFolderString(0);
    IFilePath::instance()->EndProgram(client, 1);
    if (!order.text.empty()) {
        display::RunApplication(
            argc, argv, [&] { return MessageBox(nullptr, order.text.c_str(), "提示", MB_OK | MB_ICONINFORMATION); });
    }
    if (!order.restart)
        return 0;
    return IFilePath::instance()->StartProgram(client, "", 1) ? 0 : 1;
}
