#include "helpers/window/Refresher.h"

#include <gtest/gtest.h>

#include "outside/sharedon/TimeHelper.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"

// As when the network is away for an hour.
TEST(Refresher, GoesOnHoweverOftenNothingWasFound) {
    int loads = 0;
    CRefresher refresher([&] {
        ++loads;
        refresher.Run([] { return CRefresher::Show(); });
    });
    refresher.Start(1, 1);
    EXPECT_TRUE(hand::WaitUntil([&] { return loads > 40; })) << loads;
}

// The window says that its service is ill, and must not say so for a minute.
TEST(Refresher, AFailureThatIsShownIsFollowedByAnotherTrySoon) {
    int loads = 0, shown = 0;
    CRefresher refresher([&] {
        ++loads;
        refresher.Run([&] {
            return [&] {
                ++shown;
                refresher.TryAgainSoon();
            };
        });
    });
    hand::StepTimers(0);
    refresher.Start(100, 60000);
    const std::pair<int, int> steps[] = {{100, 1}, {4900, 1}, {100, 2}, {9900, 2}, {100, 3}};
    for (const auto& [milliseconds, expected] : steps) {
        hand::StepTimers(milliseconds);
        EXPECT_EQ(loads, expected) << milliseconds;
        EXPECT_TRUE(hand::WaitUntil([&] { return shown == loads; }));
    }
    hand::ReleaseTimers();
}

// 2024-06-20 was a Thursday.
TEST(Refresher, FiguresNameTheirTimeOnceTheMarketHasLeftThem) {
    const struct {
        uint64_t found, now;
        const char* told;
    } cases[] = {{20240620100000000, 20240620100100000, ""},  // one answer late
                 {20240620100000000, 20240620103000000, "数据截至10:00"},
                 {20240620113005000, 20240620125900000, ""},
                 {20240620113005000, 20240620130100000, "数据截至11:30"},
                 {20240620145900000, 20240620200000000, "数据截至14:59"},  // without the closing auction
                 {20240621150010000, 20240624092900000, ""},               // over a weekend
                 {20240621150010000, 20240624093100000, "数据截至06-21 15:00"}};
    for (const auto& [found, now, told] : cases) {
        CRefresher refresher([] {});
        bool isWell = true, isShown = false;
        const auto load = [&](uint64_t time) {
            TimeHelper::initServerTime(TimeHelper::getMillisecondTime(time));
            isShown = false;
            refresher.Run([&] {
                return [&] {
                    isShown = true;
                    if (!isWell)
                        refresher.TryAgainSoon();
                };
            });
            ASSERT_TRUE(hand::WaitUntil([&] { return isShown; }));
        };
        load(found);
        isWell = false;
        load(now);
        load(now);
        EXPECT_EQ(Gbk(refresher.AsOf().Str()), told) << now;
        isWell = true;
        load(now);
        EXPECT_EQ(refresher.AsOf(), "");
    }
    TimeHelper::initServerTime(static_cast<uint64_t>(time(nullptr)) * 1000);
}
