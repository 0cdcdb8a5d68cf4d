#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "platform/testing/PrintGbk.h"
#include "trade/testing/PlayedServers.h"
#include "trade/testing/Pump.h"
#include "trade/testing/TradeHost.h"

// Base of tests that need the played servers and the modules, in a program with windows. The data center starts once
// in a process, so all tests share them, from the first one that asks to the program's end. No other test of that
// program may have an installation of its own or load modules before.
class PlayedTradingTest : public testing::Test {
public:
    static CPlayedServers& Servers() { return Started().servers; }
    static CTradeHost& Host() { return Started().host; }
    static std::string Command(const std::string& line) { return Servers().Command(line); }

protected:
    PlayedTradingTest() { Started(); }
    ~PlayedTradingTest() override { Command("well"); }

private:
    struct Played {
        CPlayedServers servers;
        CTradeHost host;
    };
    struct Keeper : testing::Environment {
        void TearDown() override { played.reset(); }
        std::unique_ptr<Played> played;
    };

    static Played& Started() {
        if (!s_keeper->played) {
            s_keeper->played = std::make_unique<Played>();
            EXPECT_TRUE(s_keeper->played->host.WaitForCodes());
        }
        return *s_keeper->played;
    }

    static inline Keeper* const s_keeper = static_cast<Keeper*>(testing::AddGlobalTestEnvironment(new Keeper));
};
