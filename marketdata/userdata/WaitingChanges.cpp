#include "marketdata/userdata/WaitingChanges.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "marketdata/userdata/UnsentChanges.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/TimeLimits.h"
#include "platform/text/Language.h"

constexpr uint64_t c_quickAnswer = 1000;  // who takes longer holds up only his own group

uint64_t pauseAfter(int failures) {
    constexpr uint64_t pauses[] = {5000, 10000, 20000, 60000};
    return pauses[std::min(failures, 3)];
}

common::Result WaitingChanges::noAnswer() {
    return {false, text::InUsersCharacters("自选股服务器没有响应，请稍后再试！").Str()};
}

WaitingChanges::Reply WaitingChanges::ask(const std::shared_ptr<Signal>& signal,
                                          std::function<ServiceReply()> question) {
    const auto reply = std::make_shared<std::optional<ServiceReply>>();
    CThreadPool::instance()->addTask([signal, reply, question = std::move(question)] {
        ServiceReply spoken = question();
        const std::lock_guard lock(signal->mutex);
        *reply = std::move(spoken);
        signal->wake.notify_all();
    });
    return reply;
}

// What the user has seen as done outlives the program. Who waits for an answer hears of a failure instead.
void WaitingChanges::keep() {
    const std::lock_guard writing(m_writing);
    std::map<std::string, std::vector<GroupChange>> kept;
    {
        const std::lock_guard lock(m_signal->mutex);
        for (const std::string& user : std::exchange(m_unkept, {})) {
            kept[user];
            for (const ItemPtr& item : m_items) {
                if (item->user == user && !item->waited)
                    kept[user].push_back(item->change);
            }
        }
    }
    for (const auto& [user, changes] : kept)
        saveUnsentChanges(user, changes);
}

void WaitingChanges::resume(const std::string& user) {
    if (!m_resumed.insert(user).second)
        return;
    for (GroupChange& change : loadUnsentChanges(user))
        m_items.push_back(std::make_shared<Item>(std::move(change), user));
}

WaitingChanges::ItemPtr WaitingChanges::add(const std::string& user, GroupChange change, bool waited) {
    m_items.push_back(std::make_shared<Item>(std::move(change), user, waited));
    if (!waited)
        m_unkept.insert(user);
    m_signal->wake.notify_all();
    return m_items.back();
}

void WaitingChanges::retryNow() {
    for (const ItemPtr& item : m_items)
        item->retryAt = 0;
}

void WaitingChanges::retryBefore(const Item& item) {
    for (const ItemPtr& earlier : m_items) {
        if (mustFollow(item, *earlier))
            earlier->retryAt = 0;
    }
}

// One that is under way stays until its answer: what the server has made of it shows in the list.
void WaitingChanges::abandon(const ItemPtr& item) {
    item->abandoned = true;
    if (!item->sentAt)
        std::erase(m_items, item);
}

void WaitingChanges::send(Item& item) {
    item.sentAt = SteadyClock::Now();
    item.reply = ask(m_signal, [change = item.change, user = item.user] { return sendGroupChange(change, user); });
}

static bool concernSameGroup(const Json::Value& one, const Json::Value& other) {
    constexpr const char* c_names[] = {"group", "from", "to", "name"};
    return std::ranges::any_of(c_names, [&](const char* name) {
        return one.isMember(name) && std::ranges::any_of(c_names, [&](const char* otherName) {
                   return JsonMember(other, otherName) == JsonMember(one, name);
               });
    });
}

// The end of a group waits for no change that it makes void.
bool WaitingChanges::mustFollow(const Item& later, const Item& earlier) {
    const bool isVoid =
        later.change.kind == GroupChange::DeleteGroup && earlier.change.body.isMember("group") && !earlier.sentAt;
    return later.user == earlier.user && !isVoid && concernSameGroup(later.change.body, earlier.change.body);
}

uint64_t WaitingChanges::sendDue() {
    const uint64_t now = SteadyClock::Now();
    uint64_t next = UINT64_MAX;
    for (const ItemPtr& item : m_items) {
        if (item->sentAt && now < item->sentAt + c_quickAnswer)
            return item->sentAt + c_quickAnswer;
    }
    for (auto at = m_items.begin(); at != m_items.end(); ++at) {
        Item& item = **at;
        const auto isFirst = [&](const ItemPtr& earlier) { return !mustFollow(item, *earlier); };
        if (item.sentAt || !std::all_of(m_items.begin(), at, isFirst))
            continue;
        if (now >= item.retryAt) {
            send(item);
            return now + c_quickAnswer;
        }
        next = std::min(next, item.retryAt);
    }
    return next;
}

bool WaitingChanges::isUnderWay() const {
    return std::ranges::any_of(m_items, [](const ItemPtr& item) { return item->sentAt > 0; });
}

std::optional<WaitingChanges::Answer> WaitingChanges::takeAnswer() {
    const auto found = std::ranges::find_if(m_items, [](const ItemPtr& item) { return item->reply && *item->reply; });
    if (found == m_items.end())
        return {};
    Answer answer{*found, **std::exchange((*found)->reply, nullptr)};
    Item& item = *answer.item;
    item.sentAt = 0;
    if (!answer.reply.answered && !item.waited) {
        answer.over = false;
        answer.beginsOutage = std::ranges::none_of(m_items, [](const ItemPtr& one) { return one->failures > 0; });
        item.retryAt = SteadyClock::Now() + pauseAfter(item.failures++);
        failWaited(item);
        return answer;
    }
    m_items.erase(found);
    if (!item.waited)
        m_unkept.insert(item.user);
    if (answer.reply.result.ok && item.change.kind == GroupChange::DeleteGroup)
        dropVoid(item);
    if (answer.reply.answered)
        retryNow();
    return answer;
}

// Who waits hears at once that what has to come before has failed, not when his patience ends.
void WaitingChanges::failWaited(const Item& failed) {
    std::erase_if(m_items, [&](const ItemPtr& item) {
        const bool fails = item->waited && !item->sentAt && mustFollow(*item, failed);
        if (fails)
            item->answer = noAnswer();
        return fails;
    });
}

// What still waits for a group that has gone.
void WaitingChanges::dropVoid(const Item& end) {
    const auto isVoid = [&](const ItemPtr& item) {
        return item->user == end.user && JsonMember(item->change.body, "group") == JsonMember(end.change.body, "name");
    };
    if (std::erase_if(m_items, isVoid) > 0)
        m_unkept.insert(end.user);
}

void WaitingChanges::makeIn(Json::Value& groups, const std::string& user) const {
    for (const ItemPtr& item : m_items) {
        if (item->user == user && !item->waited)
            makeGroupChange(groups, item->change);
    }
}
