// trade [--play | --installation FOLDER] [--yes]
// Trades without the client: reads commands, one a line, from its input.
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <stdexcept>
#include <thread>

#include "drivers/NoDisplay.h"
#include "drivers/trade/Command.h"
#include "drivers/trade/Console.h"
#include "drivers/trade/Session.h"
#include "outside/hostora/FindService.h"
#include "outside/wirelux/Wirelux.h"
#include "platform/display/Application.h"
#include "platform/system/Clock.h"
#include "platform/system/Paths.h"
#include "platform/system/Thread.h"
#include "platform/user/Message.h"
#include "trade/Account.h"
#include "trade/Orderix.h"
#include "trade/testing/PlayedServers.h"
#include "trade/testing/TradeHost.h"

namespace {

struct Options {
    bool play = false;
    bool yes = false;
    std::string installation;
};

// The two modes exclude each other in either order, because each branch checks that the other was
// not chosen before. A second mode, an unknown word or a missing folder name falls through to the
// usage error.
Options ReadOptions(const std::vector<std::string>& words) {
    Options options;
    for (size_t i = 0; i < words.size(); ++i) {
        if (words[i] == "--yes")
            options.yes = true;
        else if (words[i] == "--play" && options.installation.empty())
            options.play = true;
        else if (words[i] == "--installation" && i + 1 < words.size() && !options.play)
            options.installation = std::filesystem::canonical(words[++i]);
        else
            throw std::runtime_error("usage: trade [--play | --installation FOLDER] [--yes]\n" + CommandsHelp());
    }
    return options;
}

int RunCommands(Session& session) {
    // Ends when ReadLine has no more lines to give. A runtime_error costs only the command that
    // threw it, and the next line is still read; an exception of another type leaves the loop and
    // reaches main.
    while (const std::optional<CString> line = console::ReadLine()) {
        try {
            RunCommand(session, *line);
        } catch (const std::runtime_error& error) {
            console::PrintError(error.what());
            session.NoteFailure();
        }
    }
    return session.ExitCode();
}

// What becomes of an account without a command.
class Notices final : public IAccountChange {
public:
    // Registration lasts exactly as long as the object, so the account manager must outlive it.
    explicit Notices(IAccountMng& accounts) : m_accounts(accounts) { m_accounts.AddAccountListener(this); }
    ~Notices() { m_accounts.RemoveAccountListener(this); }

private:
    void OnAccountChanged(IAccount*, int) override {}
    void OnAccountStatus(IAccount* account) override {
        if (account->GetStatus() == AccountStatus_ForcedOffline)
            console::PrintError(
                "account " + account->GetFundAccount() +
                " is offline: another terminal has taken over, or the password was changed; log in again");
    }

    IAccountMng& m_accounts;
};

// A request that waits for its answer holds the UI thread: when the program is told to end, another one ends the wait.
// A replacement serves messages while it waits, and ends with the quit message.
std::jthread EndWaitsWithProgram() {
    // Both the service and the thread id are taken before the new thread starts; asked for inside
    // the lambda, GetCurrentThreadId would name the new thread instead of the UI thread.
    IChannelManager* lines = FindService<IChannelManager>("Wirelux.ChannelManager");
    return std::jthread([lines, uiThread = GetCurrentThreadId()](std::stop_token stop) {
        while (!stop.stop_requested() && !console::IsEnding())
            Sleep(20);
        // A stop request alone means that Run is returning by itself, and then no quit message may
        // be posted.
        if (!console::IsEnding())
            return;
        if (lines)
            lines->NotifyClosing();
        PostThreadMessage(uiThread, WM_QUIT, 0, 0);
    });
}

// The order of the locals matters, since they are destroyed in reverse. The ender goes first: its
// destructor requests a stop and joins, so it cannot act on a session that is half gone. The
// played servers are there before the host and outlast the session, whose steer function refers to
// them.
int Run(const Options& options) {
    const auto servers = options.play ? std::make_unique<CPlayedServers>() : nullptr;
    if (!options.installation.empty())
        paths::SetInstallationFolder(options.installation);
    const CTradeHost host;
    auto* core = FindService<IOrderixObj>("Orderix.OrderixObj");
    if (!core)
        throw std::runtime_error("the trading core cannot be loaded");
    Session::Steer steer;
    if (servers)
        steer = [&](const std::string& line) { return servers->Command(line); };
    Session session(*core, steer, options.yes);
    const Notices notices(*core->GetAccountMng());
    const std::jthread ender = EndWaitsWithProgram();
    return RunCommands(session);
}

}  // namespace

int main(int count, char** arguments) {
    DoWithoutDisplay();
    const std::vector<std::string> words(arguments + 1, arguments + count);
    return display::RunApplication(count, arguments, [&] {
        // The handler has no captures because std::signal takes a plain function pointer. It only
        // marks the end; the thread from EndWaitsWithProgram sees that within about 20 ms and
        // breaks off the waits.
        for (const int signal : {SIGINT, SIGTERM})
            std::signal(signal, [](int) { console::End(); });
        // Catches what a single command could not, such as wrong options, a folder that does not
        // exist or a core that fails to load.
        try {
            return Run(ReadOptions(words));
        } catch (const std::exception& error) {
            std::fprintf(stderr, "%s\n", error.what());
            return 1;
        }
    });
}
