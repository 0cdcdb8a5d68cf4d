#include "helpers/window/Refresher.h"

#include <gtest/gtest.h>

#include "platform/testing/Hand.h"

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
