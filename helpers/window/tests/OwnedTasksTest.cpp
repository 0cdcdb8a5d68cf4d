#include <gtest/gtest.h>

#include <future>

#include "helpers/window/OwnedTasks.h"
#include "platform/system/WaitedWork.h"

TEST(OwnedTasks, EndingDoesNotSitOutATaskThatWaitsForData) {
    const auto tasks = std::make_shared<COwnedTasks>("TEST");
    std::promise<void> begun;
    bool givenUp = false;
    tasks->Post([&] {
        begun.set_value();
        givenUp = waits::Until(waits::WaitedWork::IsGivenUp);
    });
    begun.get_future().wait();
    tasks->Detach();
    EXPECT_TRUE(givenUp);
}
