#include "helpers/window/Background.h"

#include <gtest/gtest.h>

#include <future>
#include <optional>
#include <thread>

#include "platform/testing/Hand.h"

// Work whose window has gone, or that newer work has replaced, is never shown, whether it still asks or waits already.
TEST(InBackground, ShowsOnlyWhatIsStillWanted) {
    std::optional<CMailbox> gone(std::in_place);
    CMailbox mailbox;
    std::string shown;
    std::promise<void> opener;
    const std::shared_future<void> gate = opener.get_future();
    std::atomic<int> answered = 0;
    const auto ask = [&](const CMailbox& target, const char* name) {
        InBackground(target.GetAddress(), [&, name] {
            gate.wait();
            ++answered;
            return [&, name, asked = std::this_thread::get_id()] {
                EXPECT_NE(asked, std::this_thread::get_id());
                shown += name;
            };
        });
    };
    ask(*gone, "gone ");
    ask(mailbox, "old ");
    mailbox.GetAddress().Post([&] { shown += "waiting "; });
    mailbox.Renew();
    gone.reset();
    ask(mailbox, "new ");
    opener.set_value();
    EXPECT_TRUE(hand::WaitUntil([&] { return answered == 3 && !shown.empty(); }));
    hand::WaitUntil([] { return false; }, 50);
    EXPECT_EQ(shown, "new ");
}
