#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <string>

#include "marketdata/userdata/GroupChange.h"

// The changes on their way to the users' server, in the order in which they were made.
// - One goes at a time, as long as the server answers quickly. What takes longer or gets no answer holds up only later
//   changes of the same group.
// - What gets no answer is sent again, after longer and longer pauses, and at once when the server has answered
//   something else. Who waits for his change hears of it instead, also when something that has to come before fails.
// - What nobody waits for is on disk until the server has answered, and is sent after the next start.
// - An answer ends a change, be it a refusal. The end of a group ends what still waits for that group, too.
class WaitingChanges {
public:
    struct Signal {
        std::mutex mutex;  // never held while a server, a listener or the disk works
        std::condition_variable wake;
    };
    using Reply = std::shared_ptr<std::optional<ServiceReply>>;  // empty until it comes

    struct Item {
        GroupChange change;
        std::string user;     // whose groups it changes
        bool waited = false;  // its caller waits for the answer and hears a refusal himself
        bool abandoned = false;
        uint64_t sentAt = 0;  // 0: it is not under way
        int failures = 0;
        uint64_t retryAt = 0;
        Reply reply;
        std::optional<common::Result> answer;  // for the caller who waits
    };
    using ItemPtr = std::shared_ptr<Item>;

    struct Answer {
        ItemPtr item;
        ServiceReply reply;
        bool over = true;           // else the change is sent again
        bool beginsOutage = false;  // nothing else was to be sent again
    };

    explicit WaitingChanges(std::shared_ptr<Signal> signal) : m_signal(std::move(signal)) {}

    // Asks on a thread of its own, which nobody waits for: some questions are never answered.
    static Reply ask(const std::shared_ptr<Signal>& signal, std::function<ServiceReply()> question);
    static common::Result noAnswer();

    // Returns when all that was changed before is on disk. Called without the lock.
    void keep();

    // All others are called with the signal's lock.
    void resume(const std::string& user);  // what an earlier run has left
    ItemPtr add(const std::string& user, GroupChange change, bool waited = false);
    void retryNow();
    void retryBefore(const Item& item);  // what has to come before it
    void abandon(const ItemPtr& item);   // its caller waits no longer
    uint64_t sendDue();                  // sends what may go now, and returns when the next may
    bool isUnderWay() const;
    std::optional<Answer> takeAnswer();
    void makeIn(Json::Value& groups, const std::string& user) const;  // the server's list, which does not have them yet

private:
    static bool mustFollow(const Item& later, const Item& earlier);
    void send(Item& item);
    void failWaited(const Item& failed);
    void dropVoid(const Item& end);

    const std::shared_ptr<Signal> m_signal;  // questions may outlive this object
    std::deque<ItemPtr> m_items;
    std::set<std::string> m_resumed;  // users whose changes are all here
    std::set<std::string> m_unkept;   // users whose changes differ from those on disk
    std::mutex m_writing;             // taken before the lock: the newest state is written last
};

uint64_t pauseAfter(int failures);  // until the server is asked again
