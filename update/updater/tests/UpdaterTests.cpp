#include <gmock/gmock.h>
#include <sys/stat.h>

#include "peers/web/UpdateService.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "platform/testing/TemporaryInstallation.h"
#include "update/files/Places.h"
#include "update/files/Signature.h"
#include "update/release/UpdateReleaseBase.h"
#include "update/service/UpdateService.h"
#include "update/updater/UpdaterApp.h"

using namespace std::literals;

namespace {

constexpr int c_patience = 60000;

enum class Then { Nothing, Client, Installer };

struct UpdaterCase {
    const char* name;
    std::vector<std::string> arguments;
    const char* serverVersion;        // empty: no server
    std::vector<const char*> clicks;  // on what the user sees, in this order
    Then then;
    bool isClientRunning = false;
};
class Updater : public testing::TestWithParam<UpdaterCase> {
protected:
    Updater() {
        for (const char* program : {"Velmora", "Mendora"}) {
            const std::string file = std::string("bin/") + program;
            // When run, the script leaves an empty file such as Velmora-started, which is what the
            // test looks for.
            files::Write(file, std::string("#!/bin/sh\n: > ") + program + "-started\n");
            chmod(paths::Native(file).c_str(), 0755);
        }
        // In two pieces because \0 directly before the 3 would be read as the octal escape \03.
        // The suffix s keeps the zero bytes in the text.
        files::Write("bin/Verstamp.so",
                     "VELMORA\1VERSION\0Velmora\0"
                     "3.1.9.0\0"s);
        files::Write(update::c_installedManifest, "<files/>");
        update::MakeKeys(m_key, update::c_publicKey);
        files::Write(m_outside.Folder() + "/source/new.txt", "new");
    }
    // The thread is joined when m_server is destroyed, after this body: without Stop the join
    // would wait for Run.
    ~Updater() override { m_loop.Stop(); }

    void Offer(const char* version) {
        const std::string release = m_outside.Folder() + "/release";
        RELEASE_PARAM param{release, m_outside.Folder() + "/source", version, "Velmora.exe"};
        param.extension = "zip";
        param.keyFile = m_key;
        UpdateReleaseBase packer;
        packer.setReleaseParam(param);
        ASSERT_EQ(packer.doRelease().code, 1);
        peers::AddUpdateService(m_web, release);
        CUpdateObj::SaveServerConfig({{"http://127.0.0.1:" + std::to_string(m_web.Port()) + "/update", 80}});
        m_server = std::jthread([this] { m_loop.Run(); });
    }

    // The order counts: m_key is built from m_outside, and m_server, declared last, is joined
    // while m_web and m_loop still exist.
    TemporaryInstallation m_outside, m_installation;
    const std::string m_key = m_outside.Folder() + "/key";
    peers::Loop m_loop;
    peers::WebServer m_web{m_loop, 0};
    std::jthread m_server;
};

}  // namespace

TEST_P(Updater, AsksOnceAndLeavesARunningClient) {
    const UpdaterCase& sample = GetParam();
    if (*sample.serverVersion)
        Offer(sample.serverVersion);
    update::NamedLock client;
    ASSERT_TRUE(!sample.isClientRunning || client.TryTake(update::NamedLock::OfClient()));
    hand::Meanwhile([&] {
        for (const char* text : sample.clicks) {
            // The updater takes its steps by a timer: none while the user clicks.
            HWND window = nullptr;
            // The comma drops the result of StepTimers: each look first moves the timers on, then
            // searches for the text.
            hand::WaitUntil([&] { return hand::StepTimers(500), window = hand::FindText(text); }, c_patience);
            // A message is answered by its OK button; where there is none, the window found by the
            // text is clicked itself.
            const HWND button = hand::FindText("确定");
            hand::Click(button ? button : window);
        }
        hand::ReleaseTimers();
    });
    CUpdaterApp updater;
    updater.m_arguments = sample.arguments;
    EXPECT_FALSE(updater.InitInstance());
    hand::Settle();
    const auto hasStarted = [](const char* program) { return files::Exists(std::string(program) + "-started"); };
    // A case that expects no program waits out the 300, since no file ends the wait; the others go
    // on once either file exists.
    hand::WaitUntil([&] { return hasStarted("Velmora") || hasStarted("Mendora"); },
                    sample.then == Then::Nothing ? 300 : c_patience);
    EXPECT_EQ(hasStarted("Velmora"), sample.then == Then::Client);
    EXPECT_EQ(hasStarted("Mendora"), sample.then == Then::Installer);
}

const std::vector<std::string> c_agreed = {"-mod", "fromvaltri", "-restart"}, c_menu = {"-mod", "fromvaltri"};
INSTANTIATE_TEST_SUITE_P(
    , Updater,
    testing::Values(UpdaterCase{"Agreed", c_agreed, "3.1.10.0", {"即将为您安装新版本"}, Then::Installer},
                    UpdaterCase{"Cancelled", c_agreed, "3.1.10.0", {"取消"}, Then::Client},
                    UpdaterCase{"NoServer", c_agreed, "", {"无法连接升级服务器，请稍后再试。"}, Then::Client},
                    UpdaterCase{"Older", c_menu, "3.1.8.0", {"当前已是最新版本。"}, Then::Nothing, true},
                    UpdaterCase{"Refused", {}, "3.1.10.0", {"暂不升级"}, Then::Client}),
    [](const auto& info) { return std::string(info.param.name); });
