#pragma once

#include <gtest/gtest.h>

#include "marketdata/connection/QuoteServer.h"
#include "marketdata/tests/FakeServices.h"
#include "marketdata/tests/Frames.h"
#include "marketdata/tests/ServerStandIn.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"

// Keeps the states that a session or the server list reports: "0 3 ", with "!" behind a failure.
struct StatusRecorder : common::StatusCallBacker {
    void onStatus(common::StatusType status, const common::Result& result, int) override {
        std::lock_guard lock(mutex);
        statuses += std::to_string(status) + (result.ok ? " " : "! ");
        if (!result.ok)
            lastFailure = result.message;
        changed.notify_all();
    }
    // Waits until the statuses end with these.
    bool waitFor(const std::string& end) {
        std::unique_lock lock(mutex);
        // An ending that is already there returns at once, so call forget before waiting for the
        // same statuses again. False after five seconds.
        return changed.wait_for(lock, std::chrono::seconds(5), [&] { return statuses.ends_with(end); });
    }
    void forget() {
        std::lock_guard lock(mutex);
        statuses.clear();
    }

    std::mutex mutex;
    std::condition_variable changed;
    std::string statuses;
    std::string lastFailure;
};

// One session with a stand-in of its server.
class QuoteServerTest : public testing::Test {
protected:
    QuoteServerTest() {
        // This setting outlives the fixture; it keeps the pause before a new connection short.
        TimeLimits::Get().socketRetry = 10;
        common::QuoteServerInfo info;
        info.ip = "127.0.0.1";
        info.port = server.port();
        info.serverId = 3;
        session = std::make_shared<QuoteServer>(info);
        session->registerStatusCallBacker(status);
        session->init();
    }
    ~QuoteServerTest() override {
        // Members are destroyed only after this body, so server, status and receiver still exist
        // while the session closes.
        session->disconnect();
        session->release();
    }
    void connect() {
        ASSERT_TRUE(session->connect().ok);
        ASSERT_TRUE(status->waitFor("0 3 "));
    }

    common::TimeShareRequest ofToday(const char* code = "600000.SH.stock") {
        // The session refuses deal ticks of any day but the current one by server time.
        long date = 0, time = 0;
        TimeHelper::getServerTime(date, time);
        return {codeOf(code), int(date), receiver};
    }

    FakeCodeTable codes;
    ServerStandIn server;
    std::shared_ptr<StatusRecorder> status = std::make_shared<StatusRecorder>();
    std::shared_ptr<Receiver> receiver = std::make_shared<Receiver>();
    std::shared_ptr<QuoteServer> session;
};
