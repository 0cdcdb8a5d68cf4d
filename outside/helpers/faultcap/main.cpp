#include "outside/helpers/faultcap/FaultReport.h"
#include "platform/display/Application.h"
#include "platform/text/Convert.h"
#include "platform/user/Dialog.h"

// Sends the traces of a crash to the log server.
int main(int argc, char** argv) {
    std::vector<std::string> arguments;
    for (int i = 1; i < argc; ++i)
        arguments.push_back(text::Utf8ToGbk(argv[i]));
    const FaultReport report = FaultReport::FromArguments(arguments);
    if (report.files.empty() || report.address.empty())
        return 1;
    int answer = IDYES;
    if (report.ask)
        answer = display::RunApplication(argc, argv, [&] {
            return MessageBox(nullptr, report.Question().c_str(), "提示", MB_YESNO | MB_ICONQUESTION);
        });
    return answer == IDYES && report.Send() ? 0 : 1;
}
