/*
 * Tests how ConnectServer chooses, changes and restores its sites, using sites that need no
 * network. start() writes a server list, and the factory given to ConnectServer makes a Site for
 * each entry it supports. What a site is asked to do gathers in notes, as +name for an attempt to
 * connect and -name for a disconnect; what ConnectServer reports gathers in the Listener. Both may
 * be written from other threads, so tests wait for the text they expect, and move SteadyClock on
 * instead of waiting for long delays.
 */
#include "marketdata/connection/ConnectServer.h"

#include <gtest/gtest.h>

#include "marketdata/IQuoteLine.h"
#include "marketdata/tests/FakeServices.h"
#include "outside/sharedon/TimeLimits.h"
#include "platform/system/Files.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"

using common::Result;

namespace {

// A session without a network that writes down what is asked of it.
class Site : public IServer, public std::enable_shared_from_this<Site> {
public:
    Site(const common::QuoteServerInfo& info, std::function<void(const std::string&)> note)
        : m_info(info), m_note(std::move(note)) {}
    const common::QuoteServerInfo& getServerInfo() override { return m_info; }
    common::ServerLabel getServerLabel() const override {
        // Type 3 is a message server here; every other type counts as a quote server.
        return m_info.type == 3 ? common::ServerLabel_Message : common::ServerLabel_Quote;
    }
    // Kept as a weak pointer, so a site does not keep its listener alive.
    void registerStatusCallBacker(std::shared_ptr<common::StatusCallBacker> who) override { m_listener = who; }
    void unregisterStatusCallBacker(std::shared_ptr<common::StatusCallBacker>) override { m_listener.reset(); }
    Result init() override { return {}; }
    Result release() override { return {}; }
    // The attempt is noted whether it succeeds or not. The state is set before the note, so a test
    // woken by the note already finds isConnect() right.
    Result connect() override {
        const bool ok = alive;
        m_info.connected = ok;
        m_note("+" + m_info.name);
        return {ok};
    }
    Result disconnect() override {
        // Only a site that was connected notes its disconnect, and only once. That is why no -dead
        // ever shows up in the expected texts.
        if (m_info.connected.exchange(false))
            m_note("-" + m_info.name);
        return {};
    }
    bool isConnect() override { return m_info.connected; }

    // Plays a status coming from the server. Nothing happens if the listener is gone.
    void report(common::StatusType status, bool ok) {
        if (const auto listener = m_listener.lock())
            listener->onStatus(status, {ok}, m_info.serverId);
    }

    // Atomic because a test changes it while connect() may run on another thread.
    std::atomic<bool> alive{true};

private:
    common::QuoteServerInfo m_info;
    std::function<void(const std::string&)> m_note;
    std::weak_ptr<common::StatusCallBacker> m_listener;
};

// Writes each status as number, slash and site, with an exclamation mark for a failure: 2/0 is
// status 2 succeeding for site 0, 2!/0 the same status failing.
struct Listener : common::StatusCallBacker {
    void onStatus(common::StatusType status, const Result& result, int id) override {
        std::lock_guard lock(mutex);
        heard += std::to_string(status) + (result.ok ? "/" : "!/") + std::to_string(id) + " ";
    }
    std::mutex mutex;
    std::string heard;
};

class ConnectServerTest : public testing::Test {
protected:
    void start(const std::string& xml) {
        files::Write("system\\lmrconfig\\ServerConfig.xml", xml);
        list = std::make_shared<ConnectServer>([this](const common::QuoteServerInfo& info) -> std::shared_ptr<IServer> {
            // Stands for a type that can't be served. No Site is added for it, so positions in
            // sites match the server numbers only in lists without type 9.
            if (info.type == 9)
                return nullptr;
            const auto site = std::make_shared<Site>(info, [this](const std::string& what) { note(what); });
            site->alive = info.name.find("dead") == std::string::npos;
            sites.push_back(site);
            return site;
        });
        // Registered before init(), which already connects the default sites, so that their
        // statuses are heard too.
        list->registerStatusCallBacker(listener);
        result = list->init();
    }
    // Releases the list while the other members still exist. The sites write to mutex, changed and
    // notes, which are declared after the list and so would be destroyed before it.
    ~ConnectServerTest() override {
        if (list)
            list->release();
    }
    void note(const std::string& what) {
        std::lock_guard lock(mutex);
        notes += what + " ";
        changed.notify_all();
    }
    // What the sites were asked to do since the last call, as soon as it ends with this.
    std::string waitFor(const std::string& end) {
        // Gives up after five seconds and returns what there is, so a missing call shows up as a
        // wrong text. Taking the notes empties them for the next wait. An empty end is met at once
        // and just reads what has come so far.
        std::unique_lock lock(mutex);
        changed.wait_for(lock, std::chrono::seconds(5), [&] { return notes.ends_with(end); });
        return std::exchange(notes, "");
    }
    // Unlike the notes, this text is not emptied, so it covers the whole test.
    std::string heard() {
        std::lock_guard lock(listener->mutex);
        return listener->heard;
    }

    TemporaryInstallation installation;
    std::shared_ptr<ConnectServer> list;
    std::vector<std::shared_ptr<Site>> sites;
    std::shared_ptr<Listener> listener = std::make_shared<Listener>();
    Result result;
    std::mutex mutex;
    std::condition_variable changed;
    std::string notes;
};

}  // namespace

// Numbers run through the quote section first, although the message section comes first in the
// text: a is 0, x is 1, b is 2 and m is 3. The unsupported x keeps its number and sets the error
// message but does not stop the sites after it. The list is grouped by type, hence the keys 0, 1
// and 3.
TEST_F(ConnectServerTest, NumbersTheSitesOverTheSections) {
    start(
        "<Servers><Message><site name='m' IP='10.0.0.3' port='90' Type='3'/></Message>"
        "<Quote><site name='a'/><site name='x' Type='9'/><site name='b' Type='1'/></Quote></Servers>");
    EXPECT_EQ(Gbk(result.message), "不支持的服务器类型！");
    std::map<int, std::vector<common::QuoteServerInfo>> infos;
    list->getQuoteServerList(infos);
    ASSERT_EQ(infos.size(), 3u);
    EXPECT_EQ(infos[0][0].name, "a");
    EXPECT_EQ(infos[0][0].port, 80);
    EXPECT_EQ(infos[0][0].heartBeat, 3000);
    EXPECT_FALSE(infos[0][0].defaultConnect);
    EXPECT_EQ(infos[1][0].serverId, 2);
    EXPECT_EQ(infos[3][0].serverId, 3);
    EXPECT_EQ(infos[3][0].ip, "10.0.0.3");
    EXPECT_TRUE(list->getServer(0, common::ServerLabel_Quote));
    EXPECT_FALSE(list->getServer(0, common::ServerLabel_Message));
}

// No list is written, so init() finds none in the new installation.
TEST_F(ConnectServerTest, TellsThatTheListIsMissing) {
    list = std::make_shared<ConnectServer>();
    EXPECT_EQ(Gbk(list->init().message), "加载Server.xml失败！");
}

// After a fails, the search goes down the list: dead is tried in vain, other is passed over for
// its different type, and c, number 3, is connected.
TEST_F(ConnectServerTest, GoesOnToTheNextSiteOfTheSameKind) {
    start(
        "<S><Quote><site name='a' DefaultConnect='1'/><site name='dead'/><site name='other' Type='1'/>"
        "<site name='c'/></Quote></S>");
    EXPECT_EQ(waitFor("+a "), "+a ");
    sites[0]->alive = false;
    sites[0]->report(common::StatusType_Connect, false);
    EXPECT_EQ(waitFor("+c "), "-a +dead +c ");
    std::set<std::shared_ptr<IServer>> connected;
    list->getConnectServerList(connected, common::ServerLabel_Quote);
    EXPECT_EQ(connected, std::set<std::shared_ptr<IServer>>{sites[3]});
}

TEST_F(ConnectServerTest, ConnectsOneSiteInsteadOfTheOthers) {
    start("<S><Quote><site name='a' DefaultConnect='1'/><site name='b'/></Quote></S>");
    waitFor("+a ");
    EXPECT_TRUE(list->connect(1).ok);
    EXPECT_EQ(waitFor("+b "), "-a +b ");
    // Number 7 is not in the list, while site 0 is, but was disconnected in favour of b.
    EXPECT_EQ(Gbk(list->connect(7).message), "找不到对应服务器！");
    EXPECT_EQ(Gbk(list->disconnect(0).message), "服务器不存在或未连接！");
}

TEST_F(ConnectServerTest, BringsTheDefaultSiteBack) {
    start("<S><Quote><site name='a' DefaultConnect='1'/><site name='b'/></Quote></S>");
    waitFor("+a ");
    // The note +a is written while connect() is still running; the status shows that the attempt
    // is over.
    ASSERT_TRUE(becomes([this] { return heard().find("2/0") != std::string::npos; }));
    list->disconnect(0);
    EXPECT_EQ(waitFor("-a "), "-a ");
    EXPECT_TRUE(becomes([this] {  // a check while the site is still being disconnected does nothing
        SteadyClock::Advance(5000);
        list->doMaintainTask();
        return heard().find("7/0") != std::string::npos;
    }));
    EXPECT_EQ(waitFor("+a "), "+a ");
    list->reconnect();
    EXPECT_EQ(waitFor("+a "), "-a +a ") << "a timed reset waits for no check";
}

// Five failed attempts are allowed. The sixth reports a failure like the others but never reaches
// the site, so there are six statuses and only five notes. A ready status lifts the limit, and the
// site is tried again even though it is still dead.
TEST_F(ConnectServerTest, LimitsAttemptsUntilASiteIsReady) {
    start("<S><Quote><site name='dead'/></Quote></S>");
    for (int attempt = 0; attempt < 5; ++attempt) {
        list->connect(0);
        ASSERT_EQ(waitFor("+dead "), "+dead ");
    }
    list->connect(0);
    ASSERT_TRUE(becomes([this] { return heard() == "2!/0 2!/0 2!/0 2!/0 2!/0 2!/0 "; }));
    EXPECT_EQ(waitFor(""), "") << "the sixth attempt is refused";
    sites[0]->report(common::StatusType_Ready, true);
    EXPECT_TRUE(heard().ends_with("3/0 4/-1 "));
    list->connect(0);
    EXPECT_EQ(waitFor("+dead "), "+dead ");
}

// Site b, of type 1, is the block server. Its loss is named only after the clock has moved on by
// 10000, and once a is lost too, the general text for a broken line takes its place. Readiness of
// both clears it.
TEST_F(ConnectServerTest, TheCaptionNamesTheBlockServerWhenItAloneStaysAway) {
    start("<S><Quote><site name='a' DefaultConnect='1'/><site name='b' Type='1' DefaultConnect='1'/></Quote></S>");
    ASSERT_TRUE(becomes(
        [this] { return heard().find("2/0") != std::string::npos && heard().find("2/1") != std::string::npos; }));
    for (const auto& site : sites)
        site->report(common::StatusType_Ready, true);
    const auto trouble = [] { return IQuoteLine::instance()->getTrouble().Str(); };
    const auto blocks = [&] { return trouble().find("板块行情") != std::string::npos; };
    sites[1]->report(common::StatusType_Lost, true);
    EXPECT_FALSE(blocks()) << "it may come back at once";
    SteadyClock::Advance(10000);
    EXPECT_TRUE(blocks());
    sites[0]->report(common::StatusType_Lost, true);
    EXPECT_EQ(Gbk(trouble()), c_lineBrokenText);
    for (const auto& site : sites)
        site->report(common::StatusType_Ready, true);
    EXPECT_FALSE(blocks());
}
