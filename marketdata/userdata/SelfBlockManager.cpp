/*
 * Keeps the user's stock groups in memory and in step with the server. Callers read or change
 * m_store under m_mutex; changed codes show at once and are queued in m_changes for sending, while
 * adding or deleting a group waits for the server first. One worker thread, in run, takes in the
 * answers, fetches the group and watch lists and calls the listeners, with the lock open while a
 * listener runs or a notice is pushed. A new user starts from an empty store, and m_initialised
 * stays false until his first list has been shown.
 */
#include "marketdata/userdata/SelfBlockManager.h"

#include <algorithm>
#include <atomic>
#include <utility>

#include "marketdata/LocalMessageServer.h"
#include "marketdata/connection/CodeTable.h"
#include "marketdata/userdata/GroupRefusal.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/TimeLimits.h"
#include "platform/text/Language.h"

using common::CodeID;
using common::Result;

constexpr uint64_t c_accountPause = 5000;

static std::atomic<SelfBlockManager*> s_instance{nullptr};

ISelfBlockManager* ISelfBlockManager::instance() {
    return SelfBlockManager::instance();
}

SelfBlockManager* SelfBlockManager::instance() {
    static auto* const manager = [] {  // never destroyed: threads ask until the very end
        s_instance = new SelfBlockManager;
        return s_instance.load();
    }();
    return manager;
}

// Does not create the manager just to end it: without one, nothing happens.
void SelfBlockManager::releaseInstance() {
    if (SelfBlockManager* manager = s_instance)
        manager->release();
}

SelfBlockManager::SelfBlockManager() {
    // Held until m_workerId is set: run starts by taking the same lock, so no listener can be
    // called, and unregister from there, before the id is known.
    Lock lock(m_mutex);
    m_worker = std::thread([this] { run(); });
    m_workerId = m_worker.get_id();
}

void SelfBlockManager::release() {
    {
        // Set under the lock, so that a thread about to wait cannot miss it. The lock is free
        // again before the join, as the worker needs it for sendLast.
        Lock lock(m_mutex);
        m_ending = true;
    }
    m_wake.notify_all();
    m_done.notify_all();
    if (m_worker.joinable())
        m_worker.join();
}

static Result notInitialised() {
    return {false, text::InUsersCharacters("暂时无法获取自选股，请稍后再试！").Str()};
}

static Result noSuchGroup() {
    return {false, text::InUsersCharacters("找不到指定分组！").Str()};
}

static Json::Value codeList(const std::vector<CodeID>& codes) {
    Json::Value list(Json::arrayValue);
    for (const CodeID& code : codes)
        list.append(JsonFromGbk(code.toFullString()));
    return list;
}

static Json::Value groupBody(const std::string& group, const std::vector<CodeID>& codes) {
    Json::Value body;
    body["group"] = JsonFromGbk(group);
    body["codes"] = codeList(codes);
    return body;
}

static void pushNotice(const std::string& text) {
    common::MessageItem item;
    item.type = common::MessageColumn_SelfGroups;
    item.title = "自选股";
    item.content = text;
    CLocalMessageServer::instance()->pushMsg(item);
}

// Listeners

void SelfBlockManager::registerCallBacker(ISelfBlockCallBacker* who) {
    Lock lock(m_mutex);
    if (who)
        m_listeners.insert(who);
}

void SelfBlockManager::unregisterCallBacker(ISelfBlockCallBacker* who) {
    Lock lock(m_mutex);
    // From here no new call to the listener begins, and other threads wait for one under way, so
    // they may destroy it afterwards. The worker, inside that very call, would wait for itself,
    // hence the check. With a null pointer the first comparison stays false while no call runs, so
    // !who ends the wait.
    m_listeners.erase(who);
    if (std::this_thread::get_id() != m_workerId)
        m_done.wait(lock, [&] { return m_called != who || !who; });
}

void SelfBlockManager::tellListeners(Lock& lock) {
    // Reset before the calls, so a change made during one leads to another round. The set is
    // copied because listeners can come and go while the lock is open; the check in the loop skips
    // those that have gone.
    m_changed = false;
    const std::set<ISelfBlockCallBacker*> listeners = m_listeners;
    for (ISelfBlockCallBacker* listener : listeners) {
        if (m_ending || !m_listeners.contains(listener))
            continue;
        // Has to be set before the lock opens: unregisterCallBacker looks at it to know whom to
        // wait for.
        m_called = listener;
        lock.unlock();
        listener->onSelfBlockChanged();
        lock.lock();
        m_called = nullptr;
        m_done.notify_all();
    }
}

// Reading

Result SelfBlockManager::getGroupNames(std::vector<std::string>& out) {
    Lock lock(m_mutex);
    if (!m_initialised)
        return notInitialised();
    for (const SelfGroup& group : m_store.groups())
        out.push_back(group.name);
    return {};
}

std::vector<SelfGroupInfo> SelfBlockManager::getGroupList() {
    Lock lock(m_mutex);
    std::vector<SelfGroupInfo> list;
    for (const SelfGroup& group : m_store.groups())
        list.push_back({group.name, static_cast<int>(group.codes.size())});
    return list;
}

Result SelfBlockManager::getGroupStocks(const CString& group, std::vector<CodeID>& out) {
    Lock lock(m_mutex);
    if (!m_initialised)
        return notInitialised();
    const SelfGroup* found = m_store.find(group.Str());
    if (!found)
        return noSuchGroup();
    out.insert(out.end(), found->codes.begin(), found->codes.end());
    return {};
}

int SelfBlockManager::getGroupStockCount(const std::string& group) {
    Lock lock(m_mutex);
    const SelfGroup* found = m_store.find(group);
    return found ? static_cast<int>(found->codes.size()) : -1;
}

int SelfBlockManager::getGroupUpperLimit() {
    Lock lock(m_mutex);
    return m_store.limit();
}

bool SelfBlockManager::isGroupExist(const char* name) {
    Lock lock(m_mutex);
    return name && m_store.isReal(name);
}

bool SelfBlockManager::isSelfStock(const CodeID& code) {
    Lock lock(m_mutex);
    const auto& groups = m_store.groups();
    return std::any_of(groups.begin(), groups.end(), [&](const SelfGroup& group) { return group.contains(code); });
}

bool SelfBlockManager::isStockInGroup(const CodeID& code, const CString& group) {
    Lock lock(m_mutex);
    const SelfGroup* found = m_store.find(group.Str());
    return found && found->contains(code);
}

// Changing

Result SelfBlockManager::change(const std::function<Result()>& make) {
    Result result;
    {
        const Lock lock(m_mutex);
        result = make();
    }
    // Outside the lock, as in keepChanges, so that other threads need not wait for it.
    m_changes.keep();
    return result;
}

void SelfBlockManager::queue(GroupChange::Kind kind, Json::Value body) {
    // Needs the lock. The change is bound to the user of this moment, who may be another one by
    // the time it is sent.
    m_changes.add(m_user, {kind, std::move(body)});
}

void SelfBlockManager::changed() {
    // Only leaves word for the worker, so listeners run on its thread and not on the caller's,
    // which holds the lock here.
    m_changed = true;
    m_wake.notify_all();
}

Result SelfBlockManager::addCodes(const std::string& group, const std::vector<CodeID>& codes) {
    if (!m_initialised)
        return notInitialised();
    std::vector<CodeID> added;
    const Result result = m_store.addCodes(group, codes, added);
    // What the store took is sent even if the result is a failure, since the two are reported
    // apart. The name comes from the store, not from the caller.
    if (!added.empty()) {
        queue(GroupChange::AddStocks, groupBody(m_store.find(group)->name, added));
        changed();
    }
    return result;
}

Result SelfBlockManager::addStockToGroup(const CString& group, const CodeID& code) {
    return change([&] { return addCodes(group.Str(), {code}); });
}

Result SelfBlockManager::addStocksToGroup(const CString& group, const CArray<CodeID>& codes) {
    return change([&] { return addCodes(group.Str(), {codes.begin(), codes.end()}); });
}

Result SelfBlockManager::removeCodes(const std::string& group, const std::vector<CodeID>& codes) {
    if (!m_initialised)
        return notInitialised();
    std::vector<CodeID> removed;
    const Result result = m_store.removeCodes(group, codes, removed);
    if (!removed.empty()) {
        queue(GroupChange::DeleteStocks, groupBody(m_store.find(group)->name, removed));
        changed();
    }
    return result;
}

Result SelfBlockManager::deleteStockFromGroup(const CString& group, const CodeID& code) {
    return change([&] { return removeCodes(group.Str(), {code}); });
}

Result SelfBlockManager::deleteStocksFromGroup(const CString& group, const CArray<CodeID>& codes) {
    return change([&] { return removeCodes(group.Str(), {codes.begin(), codes.end()}); });
}

Result SelfBlockManager::deleteStockFromAllGroups(const CodeID& code) {
    return change([&] {
        if (!m_initialised)
            return notInitialised();
        // Groups without the code cost no request, as removeCodes queues only what was removed.
        // Its results are dropped: the call succeeds even when no group had the code.
        for (size_t i = 0; i < m_store.groups().size(); ++i)
            removeCodes(m_store.groups()[i].name, {code});
        return Result();
    });
}

Result SelfBlockManager::editGroupStocks(const CString& group, const CArray<CodeID>& codes, int mode) {
    if (mode != 0)
        return {false, "参数错误"};
    return change([&] {
        if (!m_initialised)
            return notInitialised();
        std::vector<CodeID> moved;
        const Result result = m_store.orderCodes(group.Str(), {codes.begin(), codes.end()}, moved);
        if (!moved.empty()) {
            // The list as it stands after the move, with the moved codes beside it, lets sendOrder
            // repeat the move on whatever list the server has by then.
            const SelfGroup* edited = m_store.find(group.Str());
            Json::Value body = groupBody(edited->name, edited->codes);
            body["moved"] = codeList(moved);
            queue(GroupChange::OrderStocks, std::move(body));
            changed();
        }
        return result;
    });
}

void SelfBlockManager::switchCodeGroup(const std::string& from, const std::string& to, std::list<CodeID> codes) {
    const Result result = change([&] {
        std::vector<CodeID> moved;
        const bool someStay = m_store.moveCodes(from, to, codes, moved);
        // The names below are read without a check, which relies on moveCodes reporting codes only
        // when both groups exist. As there is no return value, a full target is told to the user
        // as a notice, once the lock is free.
        if (!moved.empty()) {
            Json::Value body;
            body["from"] = JsonFromGbk(m_store.find(from)->name);
            body["to"] = JsonFromGbk(m_store.find(to)->name);
            body["codes"] = codeList(moved);
            queue(GroupChange::MoveStocks, std::move(body));
            changed();
        }
        return someStay ? groupIsFull() : Result();
    });
    if (!result.ok)
        pushNotice(result.message);
}

static bool isSystemBlock(const std::string& name) {
    ICodePropertyMng::List blocks;
    codeTable().getSysBlockCodeProperty(blocks);
    return std::any_of(blocks.begin(), blocks.end(), [&](const auto& block) { return block->name == name; });
}

Result SelfBlockManager::addGroup(const CString& typed) {
    const CString name = GroupNameOf(typed);
    // Taken before m_mutex, as in deleteGroup; mixing the orders could leave two threads waiting
    // for each other. askAndWait opens m_mutex while it waits, and this one keeps a second
    // addGroup or deleteGroup out until the first is done.
    std::lock_guard groupLock(m_groupMutex);
    const bool systemName = isSystemBlock(name.Str());
    Lock lock(m_mutex);
    if (!m_initialised)
        return notInitialised();
    Result result = m_store.checkNewName(name.Str());
    if (result.ok && systemName)
        result = {false, text::InUsersCharacters("该名称与系统板块名称重复，请重新输入。").Str()};
    if (!result.ok)
        return result;
    result = askAndWait(lock, GroupChange::AddGroup, name.Str());
    // Only the server's yes puts the group into the store, unlike codes, which are shown first and
    // sent afterwards.
    if (result.ok) {
        m_store.add(name.Str());
        changed();
    }
    return result;
}

Result SelfBlockManager::deleteGroup(const CString& name) {
    std::lock_guard groupLock(m_groupMutex);
    Lock lock(m_mutex);
    if (!m_initialised)
        return notInitialised();
    Result result = m_store.checkDelete(name.Str());
    if (!result.ok)
        return result;
    // A copy: the store may be replaced by a new list while askAndWait has the lock open.
    const std::string realName = m_store.find(name.Str())->name;
    result = askAndWait(lock, GroupChange::DeleteGroup, realName);
    if (result.ok) {
        m_store.remove(realName);
        changed();
    }
    return result;
}

Result SelfBlockManager::askAndWait(Lock& lock, GroupChange::Kind kind, const std::string& name) {
    Json::Value body;
    body["name"] = JsonFromGbk(name);
    const WaitingChanges::ItemPtr item = m_changes.add(m_user, {kind, std::move(body)}, true);
    m_changes.retryBefore(*item);
    const auto patience = std::chrono::milliseconds(TimeLimits::Get().selfGroups);
    // Opens the lock, so that finish can put the answer into the shared item.
    m_done.wait_for(lock, patience, [&] { return item->answer || m_ending; });
    if (item->answer)
        return *item->answer;
    // The server may still carry out what nobody waits for any more, so a fresh list is fetched to
    // see which it was.
    m_changes.abandon(item);
    m_listWanted = true;
    m_wake.notify_all();
    return WaitingChanges::noAnswer();
}

// Keeping in step with the server

void SelfBlockManager::updateSelfBlockFromServer(const CString& user) {
    Lock lock(m_mutex);
    if (!user.IsEmpty()) {
        m_givenUser = user.Str();
        setUser(m_givenUser);
    }
    // A time of 0 cuts short any pause after a failure. Without a name the present user stays, and
    // the list is still fetched anew.
    m_listWanted = true;
    m_listAt = 0;
    m_changes.retryNow();
    m_wake.notify_all();
}

void SelfBlockManager::setUser(const std::string& user) {
    if (user == m_user)
        return;
    // Lists under way for the former user are dropped, or they would be shown to the new one.
    // Listeners hear of the emptied store only if it had been filled.
    m_user = user;
    m_list = m_watchList = nullptr;
    m_watchAt = UINT64_MAX;
    m_watched.clear();
    m_store = SelfBlockStore();
    if (m_initialised)
        changed();
    m_initialised = false;
    m_changes.resume(user);
}

void SelfBlockManager::run() {
    Lock lock(m_mutex);
    // One step per round, as a step may open the lock and so alter what the others look at.
    // Answers to changes come before a list: finish raises m_version, by which takeList sees that
    // the list is too old.
    while (!m_ending) {
        if (m_changed) {
            tellListeners(lock);
        } else if (const auto answer = m_changes.takeAnswer()) {
            finish(lock, *answer);
        } else if (m_list && *m_list) {
            takeList();
            keepChanges(lock);
        } else if (m_watchList && *m_watchList) {
            takeWatchList();
        } else if (SteadyClock::Now() >= m_watchAt) {
            askForWatchList();
        } else if (m_listWanted && !m_list && SteadyClock::Now() >= m_listAt) {
            askForList(lock);
        } else {
            // UINT64_MAX stands for no time at all; a wish for a list counts only while none is
            // under way.
            const uint64_t next = std::min(m_changes.sendDue(), m_listWanted && !m_list ? m_listAt : UINT64_MAX);
            waitUntil(lock, std::min(next, m_watchAt));
        }
    }
    sendLast(lock);
}

void SelfBlockManager::waitUntil(Lock& lock, uint64_t time) {
    if (time == UINT64_MAX)
        return m_wake.wait(lock);
    // A time already past gives a wait of 0 instead of a wrapped difference: with time 1000 and
    // now 1200 it is 1000 - 1000.
    const uint64_t now = SteadyClock::Now();
    m_wake.wait_for(lock, std::chrono::milliseconds(time - std::min(now, time)));
}

// What stays is on disk: no need to wait for it.
void SelfBlockManager::sendLast(Lock& lock) {
    const uint64_t end = SteadyClock::Now() + TimeLimits::Get().poolExit;
    m_changes.retryNow();
    while (SteadyClock::Now() < end) {
        const uint64_t next = m_changes.sendDue();
        if (const auto answer = m_changes.takeAnswer())
            finish(lock, *answer);
        else if (m_changes.isUnderWay())
            waitUntil(lock, std::min(next, end));
        else
            return;
    }
}

void SelfBlockManager::keepChanges(Lock& lock) {
    lock.unlock();
    m_changes.keep();
    lock.lock();
}

void SelfBlockManager::finish(Lock& lock, const WaitingChanges::Answer& answer) {
    const auto& [item, reply, over, beginsOutage] = answer;
    m_done.notify_all();  // a failure has answered those, too, whose changes wait for this one
    if (!over) {
        if (beginsOutage)
            notify(lock,
                   [] { return text::InUsersCharacters("自选股服务器没有响应，修改已保存，稍后会自动同步。").Str(); });
        return;
    }
    ++m_version;
    // Other machines may have changed the groups during an outage, and an order may have met what we have not seen yet.
    // A user without a group gets one: when that is refused, the next list would only have us ask for it again.
    const GroupChange& change = item->change;
    const bool isRefused = !reply.result.ok && (item->waited || change.kind != GroupChange::AddGroup);
    if (isRefused || item->failures > 0 || item->abandoned || change.kind == GroupChange::OrderStocks)
        m_listWanted = true;
    keepChanges(lock);
    if (item->waited) {
        // Set under the lock, where askAndWait reads it after waking. A reply that the server did
        // not give is not passed on as its refusal.
        item->answer = reply.answered ? reply.result : WaitingChanges::noAnswer();
        if (reply.answered && !reply.result.ok)
            item->answer->message = refusalOf(change, reply);
        m_done.notify_all();
    } else if (!reply.result.ok) {
        notify(lock, [&] { return refusalOf(change, reply); });
    }
}

void SelfBlockManager::notify(Lock& lock, const std::function<std::string()>& text) {
    if (m_ending)
        return;
    // The text may need names from the code table, so it, too, is made with the lock open.
    lock.unlock();
    pushNotice(text());
    lock.lock();
}

void SelfBlockManager::askForList(Lock& lock) {
    // Cleared before the lock opens, so that a wish that comes meanwhile is not lost.
    m_listWanted = false;
    std::string user = m_givenUser;
    if (user.empty()) {
        lock.unlock();
        LoginAccountInfo info;
        if (ILoginAccount::instance()->GetAccountInfo(info).ok)
            user = info.userId.Str();
        lock.lock();
        // A user given while the lock was open goes before the one logged in.
        if (!m_givenUser.empty())
            user = m_givenUser;
    }
    if (user.empty()) {
        m_listWanted = true;
        m_listAt = SteadyClock::Now() + c_accountPause;
        return;
    }
    setUser(user);
    m_list = WaitingChanges::ask(m_signal, [user] { return askUserData("group/list", user, Json::objectValue); });
    // For takeList: a list asked for at version 4 and taken at 5 is dropped and asked for anew.
    m_versionOfList = m_version;
}

void SelfBlockManager::takeList() {
    const ServiceReply reply = **std::exchange(m_list, nullptr);
    if (!reply.result.ok || !reply.data().isObject()) {
        m_listWanted = true;
        m_listAt = SteadyClock::Now() + pauseAfter(m_listFailures++);
        return;
    }
    m_listFailures = 0;
    if (m_versionOfList != m_version) {  // it may lack a change that has gone through meanwhile
        m_listWanted = true;
        return;
    }
    showList(reply.data());
    m_watchFailures = 0;
    askForWatchList();
}

void SelfBlockManager::askForWatchList() {
    m_watchAt = UINT64_MAX;
    m_watchList =
        WaitingChanges::ask(m_signal, [user = m_user] { return askUserData("watch/list", user, Json::objectValue); });
}

// Without an answer it is asked for again, for about an hour. The next list of the groups brings the question anew.
void SelfBlockManager::takeWatchList() {
    constexpr int mostFailures = 60;
    const ServiceReply reply = **std::exchange(m_watchList, nullptr);
    // A refusal is an answer and ends the matter; only silence is followed by another try.
    if (reply.result.ok && reply.data().isArray())
        m_changed |= m_watched.take(reply.data());
    else if (!reply.answered && m_watchFailures < mostFailures)
        m_watchAt = SteadyClock::Now() + pauseAfter(m_watchFailures++);
}

void SelfBlockManager::showList(const Json::Value& data) {
    Json::Value list = JsonMember(data, "groups");
    if (!list.isArray())
        list = Json::arrayValue;
    // The server's list lacks what is still waiting to be sent; without this the user's latest
    // edits would vanish from view until they had gone through.
    m_changes.makeIn(list, m_user);
    std::vector<SelfGroup> groups;
    for (const Json::Value& item : list) {
        SelfGroup& group = groups.emplace_back();
        group.name = JsonText(item, "name");
        for (const Json::Value& text : JsonMember(item, "codes")) {
            CodeID code;
            // Unreadable codes are just not shown; an order leaves them on the server, since
            // sendOrder works on the list from there.
            if (code.fromString(JsonText(text)))
                group.codes.push_back(std::move(code));
        }
    }
    const bool needsGroup = groups.empty();
    if (needsGroup)
        groups.push_back({c_defaultGroup, {}});
    // replace stands first, as it has to run in either case. The first list counts as a change
    // even if it brings nothing new.
    if (m_store.replace(std::move(groups), JsonInt(data, "limit")) || !m_initialised)
        m_changed = true;
    m_initialised = true;
    if (!needsGroup)
        return;
    Json::Value body;
    body["name"] = JsonFromGbk(c_defaultGroup);
    queue(GroupChange::AddGroup, std::move(body));
}

// Watched stocks

std::string SelfBlockManager::presentUser() {
    Lock lock(m_mutex);
    return m_user;
}

Result SelfBlockManager::getStockDingPanData(const CodeID& code, DingPanData& out) {
    return m_watched.get(code, out);
}

void SelfBlockManager::updateStockDingPanData(const CodeID& code) {
    if (code.type == common::TYPE_STOCK)
        m_watched.refreshLater(presentUser(), code);
}

Result SelfBlockManager::getStocksDingPanStateCache(const std::vector<CodeID>& codes, std::vector<int>& states) {
    return m_watched.states(codes, states);
}

Result SelfBlockManager::refreshStockDingPanState(const CodeID& code, int& state) {
    return m_watched.refresh(presentUser(), code, state);
}

Result SelfBlockManager::deleteFocusStock(const CString& group, const CodeID& code) {
    std::string name = group.Str(), user;
    {
        // Takes the store's own name for the group if there is one, and frees the lock before
        // m_watched is asked.
        Lock lock(m_mutex);
        if (const SelfGroup* found = m_store.find(name))
            name = found->name;
        user = m_user;
    }
    return m_watched.remove(user, name, code);
}
