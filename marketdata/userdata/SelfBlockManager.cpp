#include "marketdata/userdata/SelfBlockManager.h"

#include <algorithm>
#include <atomic>
#include <utility>

#include "marketdata/LocalMessageServer.h"
#include "marketdata/connection/CodeTable.h"
#include "marketdata/userdata/GroupChange.h"
#include "marketdata/userdata/UnsentChanges.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/TimeLimits.h"
#include "platform/text/Format.h"
#include "platform/text/Language.h"

using common::CodeID;
using common::Result;

constexpr uint64_t c_accountPause = 5000;
constexpr uint64_t c_quickAnswer = 1000;  // who takes longer holds up only his own group
constexpr int c_selfGroupMessage = -2;    // common::MessageItem::type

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

void SelfBlockManager::releaseInstance() {
    if (SelfBlockManager* manager = s_instance)
        manager->release();
}

SelfBlockManager::SelfBlockManager() {
    Lock lock(m_mutex);
    m_worker = std::thread([this] { run(); });
    m_workerId = m_worker.get_id();
}

void SelfBlockManager::release() {
    {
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

static Result noAnswer() {
    return {false, text::InUsersCharacters("自选股服务器没有响应，请稍后再试！").Str()};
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

static std::string nameOf(const std::string& fullCode) {
    CodeID code;
    std::shared_ptr<common::CodeProperty> property;
    const bool isKnown = code.fromString(fullCode) && codeTable().getCodeProperty(code, property).ok && property;
    return isKnown && !property->name.empty() ? property->name : fullCode;
}

// "未能将浦发银行、平安银行等5只证券全部加入“长线”：…"
static std::string refusalOf(const std::string& path, const Json::Value& body, const std::string& reason) {
    constexpr Json::ArrayIndex c_mostNamed = 2;
    const Json::Value& codes = JsonMember(body, "codes");
    std::string stocks;
    for (Json::ArrayIndex i = 0; i < std::min(codes.size(), c_mostNamed); ++i)
        stocks += (i > 0 ? "、" : "") + nameOf(JsonText(codes[i]));
    if (codes.size() > c_mostNamed)
        stocks += text::InUsersCharacters("等%u只证券", codes.size()).Str();
    if (codes.size() > 1)
        stocks += "全部";  // the first ones may have found room
    const auto told = [&](const char* pattern, const std::string& first, const std::string& second = "") {
        return text::InUsersCharacters(pattern, first, second).Str();
    };
    const std::string group = JsonText(body, "group");
    const std::string change = path == "group/addStocks"      ? told("未能将%s加入“%s”", stocks, group)
                               : path == "group/deleteStocks" ? told("未能将%s移出“%s”", stocks, group)
                               : path == "group/moveStocks" ? told("未能将%s移到“%s”", stocks, JsonText(body, "to"))
                               : path == "group/setStocks" ? told("未能保存“%s”的新顺序", group)
                               : path == "group/delete"    ? told("未能删除“%s”", JsonText(body, "name"))
                                                           : told("未能新建“%s”", JsonText(body, "name"));
    return change + (reason.empty() ? text::InUsersCharacters("，服务器拒绝了这次修改。").Str() : "：" + reason);
}

static void pushNotice(const std::string& text) {
    common::MessageItem item;
    item.type = c_selfGroupMessage;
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
    m_listeners.erase(who);
    if (std::this_thread::get_id() != m_workerId)
        m_done.wait(lock, [&] { return m_called != who || !who; });
}

void SelfBlockManager::tellListeners(Lock& lock) {
    m_changed = false;
    const std::set<ISelfBlockCallBacker*> listeners = m_listeners;
    for (ISelfBlockCallBacker* listener : listeners) {
        if (m_ending || !m_listeners.contains(listener))
            continue;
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

SelfBlockManager::RequestPtr SelfBlockManager::queue(const std::string& path, Json::Value body, bool waited) {
    const auto request = std::make_shared<Request>();
    request->path = path;
    request->user = m_user;
    request->body = std::move(body);
    request->waited = waited;
    m_requests.push_back(request);
    if (!waited)
        keepUnsent(m_user);
    m_wake.notify_all();
    return request;
}

// What the user has seen as done outlives the program. Who waits for an answer hears of a failure instead.
void SelfBlockManager::keepUnsent(const std::string& user) {
    std::vector<UnsentChange> changes;
    for (const RequestPtr& request : m_requests) {
        if (request->user == user && !request->waited)
            changes.push_back({request->path, request->body});
    }
    saveUnsentChanges(user, changes);
}

void SelfBlockManager::resumeUnsent() {
    if (std::ranges::any_of(m_requests, [&](const RequestPtr& request) { return request->user == m_user; }))
        return;  // left from this run: the file holds the same
    for (UnsentChange& change : loadUnsentChanges(m_user))
        m_requests.push_back(std::make_shared<Request>(std::move(change.path), m_user, std::move(change.body)));
}

void SelfBlockManager::changed() {
    m_changed = true;
    m_wake.notify_all();
}

Result SelfBlockManager::addCodes(const std::string& group, const std::vector<CodeID>& codes) {
    if (!m_initialised)
        return notInitialised();
    std::vector<CodeID> added;
    const Result result = m_store.addCodes(group, codes, added);
    if (!added.empty()) {
        queue("group/addStocks", groupBody(m_store.find(group)->name, added));
        changed();
    }
    return result;
}

Result SelfBlockManager::addStockToGroup(const CString& group, const CodeID& code) {
    Lock lock(m_mutex);
    return addCodes(group.Str(), {code});
}

Result SelfBlockManager::addStocksToGroup(const CString& group, const CArray<CodeID>& codes) {
    Lock lock(m_mutex);
    return addCodes(group.Str(), {codes.begin(), codes.end()});
}

Result SelfBlockManager::removeCodes(const std::string& group, const std::vector<CodeID>& codes) {
    if (!m_initialised)
        return notInitialised();
    std::vector<CodeID> removed;
    const Result result = m_store.removeCodes(group, codes, removed);
    if (!removed.empty()) {
        queue("group/deleteStocks", groupBody(m_store.find(group)->name, removed));
        changed();
    }
    return result;
}

Result SelfBlockManager::deleteStockFromGroup(const CString& group, const CodeID& code) {
    Lock lock(m_mutex);
    return removeCodes(group.Str(), {code});
}

Result SelfBlockManager::deleteStocksFromGroup(const CString& group, const CArray<CodeID>& codes) {
    Lock lock(m_mutex);
    return removeCodes(group.Str(), {codes.begin(), codes.end()});
}

Result SelfBlockManager::deleteStockFromAllGroups(const CodeID& code) {
    Lock lock(m_mutex);
    if (!m_initialised)
        return notInitialised();
    for (size_t i = 0; i < m_store.groups().size(); ++i)
        removeCodes(m_store.groups()[i].name, {code});
    return {};
}

Result SelfBlockManager::editGroupStocks(const CString& group, const CArray<CodeID>& codes, int mode) {
    if (mode != 0)
        return {false, "参数错误"};
    Lock lock(m_mutex);
    if (!m_initialised)
        return notInitialised();
    std::vector<CodeID> moved;
    const Result result = m_store.orderCodes(group.Str(), {codes.begin(), codes.end()}, moved);
    if (!moved.empty()) {
        const SelfGroup* edited = m_store.find(group.Str());
        Json::Value body = groupBody(edited->name, edited->codes);
        body["moved"] = codeList(moved);
        queue("group/setStocks", std::move(body));
        changed();
    }
    return result;
}

void SelfBlockManager::switchCodeGroup(const std::string& from, const std::string& to, std::list<CodeID> codes) {
    Lock lock(m_mutex);
    std::vector<CodeID> moved;
    const bool someStay = m_store.moveCodes(from, to, codes, moved);
    if (!moved.empty()) {
        Json::Value body;
        body["from"] = JsonFromGbk(m_store.find(from)->name);
        body["to"] = JsonFromGbk(m_store.find(to)->name);
        body["codes"] = codeList(moved);
        queue("group/moveStocks", std::move(body));
        changed();
    }
    lock.unlock();
    if (someStay)
        pushNotice(groupIsFull().message);
}

static bool isSystemBlock(const std::string& name) {
    ICodePropertyMng::List blocks;
    codeTable().getSysBlockCodeProperty(blocks);
    return std::any_of(blocks.begin(), blocks.end(), [&](const auto& block) { return block->name == name; });
}

Result SelfBlockManager::addGroup(const CString& typed) {
    const CString name = GroupNameOf(typed);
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
    Json::Value body;
    body["name"] = JsonFromGbk(name.Str());
    result = askAndWait(lock, queue("group/add", std::move(body), true));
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
    const std::string realName = m_store.find(name.Str())->name;
    Json::Value body;
    body["name"] = JsonFromGbk(realName);
    result = askAndWait(lock, queue("group/delete", std::move(body), true));
    if (result.ok) {
        m_store.remove(realName);
        changed();
    }
    return result;
}

Result SelfBlockManager::askAndWait(Lock& lock, const RequestPtr& request) {
    for (const RequestPtr& earlier : m_requests) {
        if (mustFollow(*request, *earlier))
            earlier->retryAt = 0;
    }
    const auto patience = std::chrono::milliseconds(TimeLimits::Get().selfGroups);
    m_done.wait_for(lock, patience, [&] { return request->answer || m_ending; });
    if (request->answer)
        return *request->answer;
    // The worker drops one that is under way: what the server has made of it shows in the list.
    request->abandoned = true;
    if (!request->sentAt)
        std::erase(m_requests, request);
    m_listWanted = true;
    m_wake.notify_all();
    return noAnswer();
}

// Keeping in step with the server

void SelfBlockManager::updateSelfBlockFromServer(const CString& user) {
    Lock lock(m_mutex);
    if (!user.IsEmpty()) {
        m_givenUser = user.Str();
        setUser(m_givenUser);
    }
    m_listWanted = true;
    m_listAt = 0;
    retryNow();
    m_wake.notify_all();
}

void SelfBlockManager::retryNow() {
    for (const RequestPtr& request : m_requests)
        request->retryAt = 0;
}

void SelfBlockManager::setUser(const std::string& user) {
    if (user == m_user)
        return;
    m_user = user;
    m_list = m_watchList = nullptr;
    m_watched.clear();
    m_store = SelfBlockStore();
    if (m_initialised)
        changed();
    m_initialised = false;
    resumeUnsent();
}

static uint64_t pauseAfter(int failures) {
    constexpr uint64_t pauses[] = {5000, 10000, 20000, 60000};
    return pauses[std::min(failures, 3)];
}

void SelfBlockManager::run() {
    Lock lock(m_mutex);
    while (!m_ending) {
        if (m_changed) {
            tellListeners(lock);
        } else if (const RequestPtr change = answeredChange()) {
            finish(lock, change);
        } else if (m_list && m_list->reply) {
            takeList();
        } else if (m_watchList && m_watchList->reply) {
            m_watched.take(*std::exchange(m_watchList, nullptr)->reply);
        } else if (m_listWanted && !m_list && SteadyClock::Now() >= m_listAt) {
            askForList(lock);
        } else {
            const uint64_t next = std::min(sendDue(), m_listWanted && !m_list ? m_listAt : UINT64_MAX);
            waitUntil(lock, next);
        }
    }
    sendLast(lock);
}

void SelfBlockManager::waitUntil(Lock& lock, uint64_t time) {
    if (time == UINT64_MAX)
        return m_wake.wait(lock);
    const uint64_t now = SteadyClock::Now();
    m_wake.wait_for(lock, std::chrono::milliseconds(time - std::min(now, time)));
}

// What stays is on disk: no need to wait for it.
void SelfBlockManager::sendLast(Lock& lock) {
    const uint64_t end = SteadyClock::Now() + TimeLimits::Get().poolExit;
    retryNow();
    while (SteadyClock::Now() < end) {
        const uint64_t next = sendDue();
        if (const RequestPtr change = answeredChange())
            finish(lock, change);
        else if (std::ranges::any_of(m_requests, [](const RequestPtr& one) { return one->sentAt > 0; }))
            waitUntil(lock, std::min(next, end));
        else
            return;
    }
}

SelfBlockManager::RequestPtr SelfBlockManager::answeredChange() const {
    const auto found =
        std::ranges::find_if(m_requests, [](const RequestPtr& change) { return change->reply.has_value(); });
    return found == m_requests.end() ? nullptr : *found;
}

// On a thread of its own, which nobody waits for: some questions are never answered.
void SelfBlockManager::send(const RequestPtr& request) {
    request->sentAt = SteadyClock::Now();
    CThreadPool::instance()->addTask([signal = m_signal, request] {
        ServiceReply reply = sendGroupChange(request->path, request->user, request->body);
        const std::lock_guard lock(signal->mutex);
        request->reply = std::move(reply);
        signal->wake.notify_all();
    });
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
bool SelfBlockManager::mustFollow(const Request& later, const Request& earlier) {
    const bool isVoid = later.path == "group/delete" && earlier.body.isMember("group") && !earlier.sentAt;
    return later.user == earlier.user && !isVoid && concernSameGroup(later.body, earlier.body);
}

// Sends what may go now, and returns when the next may. One at a time, as long as the server answers quickly.
uint64_t SelfBlockManager::sendDue() {
    const uint64_t now = SteadyClock::Now();
    uint64_t next = UINT64_MAX;
    for (const RequestPtr& change : m_requests) {
        if (change->sentAt && now < change->sentAt + c_quickAnswer)
            return change->sentAt + c_quickAnswer;
    }
    for (auto at = m_requests.begin(); at != m_requests.end(); ++at) {
        const Request& change = **at;
        const auto isFirst = [&](const RequestPtr& earlier) { return !mustFollow(change, *earlier); };
        if (change.sentAt || !std::all_of(m_requests.begin(), at, isFirst))
            continue;
        if (now >= change.retryAt) {
            send(*at);
            return now + c_quickAnswer;
        }
        next = std::min(next, change.retryAt);
    }
    return next;
}

// Who waits hears at once that what has to come before has failed, not when his patience ends.
void SelfBlockManager::failWaiting(const Request& failed) {
    std::erase_if(m_requests, [&](const RequestPtr& request) {
        const bool fails = request->waited && !request->sentAt && mustFollow(*request, failed);
        if (fails)
            request->answer = noAnswer();
        return fails;
    });
    m_done.notify_all();
}

// What still waits for a group that has gone.
void SelfBlockManager::dropVoid(const Request& end) {
    const auto isVoid = [&](const RequestPtr& request) {
        return request->user == end.user && JsonMember(request->body, "group") == JsonMember(end.body, "name");
    };
    if (std::erase_if(m_requests, isVoid) > 0)
        keepUnsent(end.user);
}

void SelfBlockManager::finish(Lock& lock, const RequestPtr& change) {
    const ServiceReply reply = *std::exchange(change->reply, std::nullopt);
    change->sentAt = 0;
    if (!reply.answered && !change->waited) {
        const bool isOutageTold =
            std::ranges::any_of(m_requests, [](const RequestPtr& one) { return one->failures > 0; });
        change->retryAt = SteadyClock::Now() + pauseAfter(change->failures++);
        failWaiting(*change);
        if (!isOutageTold)
            notify(lock, [] { return text::InUsersCharacters("自选股服务器没有响应，修改已保存，稍后会自动同步。").Str(); });
        return;
    }
    std::erase(m_requests, change);
    if (reply.result.ok && change->path == "group/delete")
        dropVoid(*change);
    ++m_version;
    if (reply.answered)
        retryNow();
    // Other machines may have changed the groups during an outage, and an order may have met what we have not seen yet.
    // A user without a group gets one: when that is refused, the next list would only have us ask for it again.
    const bool isRefused = !reply.result.ok && (change->waited || change->path != "group/add");
    if (isRefused || change->failures > 0 || change->abandoned || change->path == "group/setStocks")
        m_listWanted = true;
    if (change->waited) {
        change->answer = reply.answered ? reply.result : noAnswer();
        if (reply.answered && !reply.result.ok)
            change->answer->message = refusalOf(change->path, change->body, JsonText(reply.reply, "msg"));
        m_done.notify_all();
        return;
    }
    keepUnsent(change->user);
    if (!reply.result.ok)
        notify(lock, [&] { return refusalOf(change->path, change->body, JsonText(reply.reply, "msg")); });
}

void SelfBlockManager::notify(Lock& lock, const std::function<std::string()>& text) {
    if (m_ending)
        return;
    lock.unlock();
    pushNotice(text());
    lock.lock();
}

void SelfBlockManager::askForList(Lock& lock) {
    m_listWanted = false;
    std::string user = m_givenUser;
    if (user.empty()) {
        lock.unlock();
        LoginAccountInfo info;
        if (ILoginAccount::instance()->GetAccountInfo(info).ok)
            user = info.userId.Str();
        lock.lock();
        if (!m_givenUser.empty())
            user = m_givenUser;
    }
    if (user.empty()) {
        m_listWanted = true;
        m_listAt = SteadyClock::Now() + c_accountPause;
        return;
    }
    setUser(user);
    m_list = std::make_shared<Request>("group/list", user, Json::objectValue);
    m_versionOfList = m_version;
    send(m_list);
}

void SelfBlockManager::takeList() {
    const ServiceReply reply = *std::exchange(m_list, nullptr)->reply;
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
    m_watchList = std::make_shared<Request>("watch/list", m_user, Json::objectValue);
    send(m_watchList);
}

void SelfBlockManager::showList(const Json::Value& data) {
    Json::Value list = JsonMember(data, "groups");
    if (!list.isArray())
        list = Json::arrayValue;
    for (const RequestPtr& request : m_requests) {
        if (request->user == m_user && !request->waited)
            makeGroupChange(list, request->path, request->body);
    }
    std::vector<SelfGroup> groups;
    for (const Json::Value& item : list) {
        SelfGroup& group = groups.emplace_back();
        group.name = JsonText(item, "name");
        for (const Json::Value& text : JsonMember(item, "codes")) {
            CodeID code;
            if (code.fromString(JsonText(text)))
                group.codes.push_back(std::move(code));
        }
    }
    const bool needsGroup = groups.empty();
    if (needsGroup)
        groups.push_back({c_defaultGroup, {}});
    if (m_store.replace(std::move(groups), JsonInt(data, "limit")) || !m_initialised)
        m_changed = true;
    m_initialised = true;
    if (!needsGroup)
        return;
    Json::Value body;
    body["name"] = JsonFromGbk(c_defaultGroup);
    queue("group/add", std::move(body));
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
        Lock lock(m_mutex);
        if (const SelfGroup* found = m_store.find(name))
            name = found->name;
        user = m_user;
    }
    return m_watched.remove(user, name, code);
}
