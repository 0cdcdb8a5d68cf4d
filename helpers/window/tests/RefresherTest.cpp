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
