/*
 * Runs the channel manager against played servers in the same test program. Each test has its own
 * manager, while the servers, their faults, the site settings and the time limits are shared and
 * must be put back. Faults are switched on by text commands. What happens on a line's thread is
 * seen through the noted statuses and the receiver's counters, for which the tests wait with
 * PumpUntil.
 */
#include <gmock/gmock.h>

#include <future>

#include "BuildFolders.h"
#include "config/Communication.h"
#include "config/FindSettings.h"
#include "outside/kzrjycommd/GatewayMessage.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/tests/StandIn.h"
#include "outside/wirelux/ChannelManager.h"
#include "platform/system/Files.h"
#include "platform/testing/PrintGbk.h"
#include "platform/text/Gbk.h"
#include "trade/testing/PlayedServers.h"
#include "trade/testing/Pump.h"

namespace {

constexpr int c_gateway = 1001, c_level2 = 18, c_synchronise = 60003, c_long = 60000;
constexpr char c_trusted[] = "public/credentials/servers.pem";

std::mutex g_lock;
std::string g_statuses;

// Runs on a thread of Wirelux while the test reads, hence the lock. A lost line of kind 1001 adds
// "1001:2 ", so a second report would show in the text.
int NoteStatus(const ChannelStatus* status) {
    const std::lock_guard lock(g_lock);
    g_statuses += std::to_string(status->kind) + ":" + std::to_string(status->status) + " ";
    return 0;
}

std::string Statuses() {
    const std::lock_guard lock(g_lock);
    return g_statuses;
}

std::string Message(int serial = 0, const std::string& load = "") {
    CGatewayMessage message;
    message.Set(message.Function, c_synchronise);
    message.Set(message.Serial, serial);
    message.AddText("load", load);
    return message.Compose();
}

// A test that holds `gate` stops the line's thread inside OnFrame. The frame is counted before
// that, so the test can see that the thread has arrived there.
struct Receiver : IChannelReceiver {
    void OnFrame(uint32_t, const char*, int) override {
        ++frames;
        const std::lock_guard held(gate);
    }
    void OnLost(int) override { ++losses; }

    std::atomic<int> frames = 0, losses = 0;
    std::mutex gate;
};

class Lines : public testing::Test {
protected:
    static void SetUpTestSuite() { s_servers = new CPlayedServers; }
    static void TearDownTestSuite() {
        // The modules go while the servers are still there.
        IModulePluginMgr::getInstance()->UnloadAllModules();
        delete s_servers;
    }
    Lines() {
        // The limits outlive a test, and the last one below raises this to an hour, so each test
        // sets it again.
        TimeLimits::Get().socketConnect = c_long;
        g_statuses.clear();
        lines.SetStatusCallback(NoteStatus);
    }
    ~Lines() override {
        // The servers and settings serve the next test too, which must find neither faults nor
        // foreign sites.
        Command("well");
        SetUserSites({});
    }

    static std::string Command(const std::string& line) { return s_servers->Command(line); }
    static std::string Gateway(const std::string& host) {
        return host + ":" + std::to_string(s_servers->Ports().gateway);
    }

    // The first one is selected.
    static void SetUserSites(const std::vector<ConnectInfo>& sites) {
        // Sized at once, because the list keeps pointers into it that growing would invalidate.
        std::vector<CommInfo> records(sites.size());
        CArray<CommInfo*> list, system;
        for (size_t i = 0; i < sites.size(); ++i) {
            records[i] = {.type = c_gateway, .selected = i == 0, .port = uint16_t(sites[i].port)};
            text::Copy(records[i].name, sites[i].name.Str());
            text::Copy(records[i].ip, sites[i].address.Str());
            list.Add(&records[i]);
        }
        IQxCommunication* settings = FindSettings(&IQXInterfaceMng::GetCommunication);
        settings->SetUserSiteList(c_gateway, &list);
        settings->SetDefaultSite(c_gateway, &system, &list);
    }

    int Open(const std::string& address = "") { return lines.CreateChannel(c_gateway, address.c_str(), nullptr); }
    int Ask(int line, int milliseconds = c_long, const std::string& bytes = Message(), CGatewayMessage* to = nullptr) {
        char* answer = nullptr;
        int length = 0;
        const int result = lines.SendAndWait(line, bytes.data(), int(bytes.size()), milliseconds, &answer, &length);
        // An answer is handed out exactly when the result says so.
        EXPECT_EQ(answer != nullptr, result == IChannels::c_answered);
        if (to)
            to->Parse({answer, size_t(length)});
        lines.FreeAnswer(line, answer);
        return result;
    }
    uint32_t Send(int line, Receiver& receiver) {
        const std::string bytes = Message();
        return lines.Send(line, bytes.data(), int(bytes.size()), &receiver);
    }

    static inline CPlayedServers* s_servers;
    // Declared before the manager and therefore destroyed after it.
    Receiver receiver;
    CChannelManager lines;
};

// Four threads share one line for 200 requests. Each thread's first carries 6 MiB, far more than
// fits into one TLS record, so it travels in many pieces beside the small ones. Every answer must
// bear the serial of its own request; one left over or meant for another thread would not.
TEST_F(Lines, EachThreadGetsItsOwnAnswerOnce) {
    const int line = Open();
    Command("gateway copies 2");
    std::vector<std::jthread> threads;
    for (int thread = 0; thread < 4; ++thread) {
        threads.emplace_back([&] {
            for (int i = 0; i < 50; ++i) {
                const int serial = int(lines.NextSerial(line));
                CGatewayMessage answer;
                ASSERT_EQ(Ask(line, c_long, Message(serial, std::string(i ? 1 : 6 << 20, 'x')), &answer), 0);
                ASSERT_EQ(answer.Get(answer.Serial), serial);
            }
        });
    }
}

TEST_F(Lines, NoLineToAServerThatCannotBeTrusted) {
    const std::string own = files::Read(c_trusted);
    // OpenSSL takes the list of trusted makers from this variable by default. The right list is
    // put there, so the connections below would succeed if anything but the installation's own
    // list were asked.
    files::Write("system.pem", own);
    setenv("SSL_CERT_FILE", paths::Native("system.pem").c_str(), 1);
    files::Write(c_trusted, files::Read(VELMORA_SOURCE_DIR "/outside/wirelux/tests/stranger.pem"));
    EXPECT_EQ(Open(), 0) << "a certificate of another maker";
    files::Write(c_trusted, "");
    EXPECT_EQ(Open(), 0) << "an empty list";
    files::Delete(c_trusted);
    EXPECT_EQ(Open(), 0) << "no list";
    // The last failure belongs to the calling thread, so it can be read although no handle came
    // back.
    EXPECT_EQ(lines.GetLastErrorText(0), "服务器连接失败！");
    // Needed again at once: "named" must succeed below.
    files::Write(c_trusted, own);

    // Answers without encryption, with what would pass for an empty frame.
    StandInServer plain([](int socket) { send(socket, "\0\0\0\0\0\0\0\0", 8, MSG_NOSIGNAL); });
    const int port = s_servers->Ports().gateway;
    // "other" and "named" share the port and differ in the host alone, so only the name in the
    // certificate decides between them.
    SetUserSites(
        {{"plain", "127.0.0.1", plain.Port()}, {"other", "other.localhost", port}, {"named", "localhost", port}});
    EXPECT_EQ(Open("plain"), 0);
    EXPECT_EQ(Open("other"), 0) << "a host that the certificate does not name";
    EXPECT_NE(Open("named"), 0);
}

TEST_F(Lines, TheSelectedSiteIsTriedFirstAndAnAddressMustBeASite) {
    std::atomic<int> visits = 0;
    StandInServer dead([&](int) { ++visits; });
    SetUserSites({{"dead", "127.0.0.1", dead.Port()}});
    // Asking on this thread also takes over the new settings, which the other thread below cannot
    // read for itself.
    EXPECT_EQ(lines.GetConnectInfos(c_gateway).at(0).name, "dead");
    // Neither file exists, which must not prevent a line without a client certificate.
    const SecureConnectParams missing{.certificate = "none.pem", .key = "none.pem"};
    EXPECT_NE(std::async([&] { return lines.CreateChannel(c_gateway, nullptr, &missing); }).get(), 0);
    // The dead site was visited once, and the line then came from another one.
    EXPECT_EQ(visits, 1);
    // The gateway can be reached under this name too, but the list does not have it.
    EXPECT_EQ(Open(Gateway("localhost")), 0);
    const int line = Open(Gateway("127.0.0.1"));
    // May be empty, since the loopback interface has no hardware address.
    EXPECT_THAT(lines.GetMacAddress(line).Str(), testing::MatchesRegex("([0-9A-F]{2}(-[0-9A-F]{2})+)?"));

    for (const char* address : {"", "localhost", "localhost:0", "localhost:70000", "a@localhost:1", "localhost:1/x"})
        EXPECT_FALSE(lines.Redirect(line, address)) << address;
    ASSERT_TRUE(lines.Redirect(line, Gateway("localhost").c_str()));
    // A redirection may name a host outside the list, unlike the address of a new line. It is
    // tried before the selected site, so the dead one gets no further visit.
    EXPECT_NE(Open(), 0);
    EXPECT_EQ(visits, 1);
}

TEST_F(Lines, ALossEndsAllWaitsIsToldOnceAndIsForGood) {
    for (const char* fault : {"gateway damage 1", "gateway cut 1"}) {
        g_statuses.clear();
        Receiver listening;
        const int line = Open();
        // Two numbers for one receiver, which must still hear of the loss only once. Both answers
        // are awaited first, so that the fault strikes the request that follows.
        ASSERT_TRUE(Send(line, listening) && Send(line, listening));
        ASSERT_TRUE(PumpUntil([&] { return listening.frames == 2; }));
        Command(fault);
        EXPECT_EQ(Ask(line), IChannels::c_unanswered) << fault;
        ASSERT_TRUE(PumpUntil([] { return !Statuses().empty(); }));
        Command("well");
        // The server works again, but the ended line does not come back.
        EXPECT_EQ(Ask(line), IChannels::c_notSent);
        EXPECT_EQ(Send(line, listening), 0u);
        EXPECT_EQ(Statuses(), "1001:2 ");
        EXPECT_EQ(listening.losses, 1);
    }
}

TEST_F(Lines, ASilentServerIsLostAfterTwoHeartbeats) {
    const int line = Open();
    Command("gateway silent 1");
    ASSERT_NE(Send(line, receiver), 0u);
    // Moves the clock one millisecond past two heartbeats instead of waiting for them.
    SteadyClock::Advance(2 * FindSettings(&IQXInterfaceMng::GetCommunication)->GetHeartBeat(c_gateway) + 1);
    EXPECT_TRUE(PumpUntil([] { return Statuses() == "1001:2 "; }));
}

TEST_F(Lines, WhatWasGivenUpBeforeItLeftNeverLeaves) {
    const int line = Open();
    {
        // While the gate is held, the line's thread is stuck in OnFrame and can write nothing. The
        // request of 10 ms therefore runs out in the queue and is withdrawn there. The block must
        // end before the next request, which needs the thread.
        const std::lock_guard held(receiver.gate);
        ASSERT_TRUE(Send(line, receiver) && PumpUntil([&] { return receiver.frames == 1; }));
        EXPECT_EQ(Ask(line, 10), IChannels::c_notSent);
    }
    // Had the withdrawn request left after all, it would have used up the mark, and the answer
    // below would carry the usual function.
    Command("broker other 1");  // marks the next request that arrives
    CGatewayMessage answer;
    ASSERT_EQ(Ask(line, c_long, Message(), &answer), 0);
    EXPECT_NE(answer.Get(answer.Function), c_synchronise);
}

TEST_F(Lines, AnotherLoginTakesTheLineOver) {
    const int line = lines.CreateChannel(c_level2, "", nullptr);
    EXPECT_FALSE(lines.Authenticate(line, "velmora", "wrong"));
    EXPECT_FALSE(lines.Authenticate(line, "velmora", "123456\x01"));
    ASSERT_TRUE(lines.Authenticate(line, "velmora", "123456"));
    ASSERT_EQ(Command("broker offline velmora"), "ok");
    ASSERT_TRUE(PumpUntil([] { return !Statuses().empty(); }));
    // Ending the lines first gives a wrongly added loss its chance to be noted before the
    // comparison.
    lines.End();
    EXPECT_EQ(Statuses(), "18:4 ");
}

TEST_F(Lines, DestroyingAndClosingEndWaitsAndTellNoStatus) {
    const int destroyed = Open(), closed = Open();
    Command("gateway silent 1");
    ASSERT_NE(Send(destroyed, receiver), 0u);
    // The receiver hears of the loss although no status is told.
    lines.DestroyChannel(destroyed);
    EXPECT_TRUE(PumpUntil([&] { return receiver.losses == 1; }));

    std::atomic<bool> greeted = false;
    // Takes the connection and reads but never answers, so a handshake hangs. The first byte
    // received shows that the client is in the middle of it.
    StandInServer mute([&](int socket) {
        for (char byte; recv(socket, &byte, 1, 0) > 0;)
            greeted = true;
    });
    SetUserSites({{"mute", "127.0.0.1", mute.Port()}});
    // Called for its effect: the connecting thread then finds the mute site as the selected one.
    lines.GetConnectInfos(c_gateway);
    constexpr int c_hour = 3600000;
    TimeLimits::Get().socketConnect = c_hour;
    // With limits of an hour, only NotifyClosing can end the two calls in time.
    auto waiting = std::async([&] { return Ask(closed, c_hour); });
    auto connecting = std::async([&] { return Open(); });
    ASSERT_TRUE(PumpUntil([&] { return greeted.load(); }));
    lines.NotifyClosing();
    // Either failure is right, depending on whether the request had left by then.
    EXPECT_LT(waiting.get(), 0);
    EXPECT_EQ(connecting.get(), 0);
    EXPECT_EQ(Ask(closed), IChannels::c_notSent);
    lines.End();
    EXPECT_EQ(Statuses(), "");
}

}  // namespace
