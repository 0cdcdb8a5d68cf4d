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
#include "outside/sharedon/TimeLimits.h"
#include "platform/text/Language.h"

using common::CodeID;
using common::Result;

constexpr uint64_t c_accountPause = 5000;
constexpr uint64_t c_lastSending = 3000;
constexpr int c_selfGroupMessage = -2;  // common::MessageItem::type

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
    return {false, text::InUsersCharacters("自选股管理模块尚未初始化！")};
}

static Result noSuchGroup() {
    return {false, text::InUsersCharacters("找不到指定分组！")};
}

static Result noAnswer() {
    return {false, text::InUsersCharacters("自选股服务器没有响应，请稍后再试！")};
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
    else
        m_retryAt = 0;
    ++m_version;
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
    ++m_version;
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

Result SelfBlockManager::addGroup(const CString& name) {
    std::lock_guard groupLock(m_groupMutex);
    const bool systemName = isSystemBlock(name.Str());
    Lock lock(m_mutex);
    if (!m_initialised)
        return notInitialised();
    Result result = m_store.checkNewName(name.Str());
    if (result.ok && systemName)
        result = {false, text::InUsersCharacters("该名称与系统板块名称重复，请重新输入。")};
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
    const auto patience = std::chrono::milliseconds(TimeLimits::Get().selfGroups);
    m_done.wait_for(lock, patience, [&] { return request->answer || m_ending; });
    if (request->answer)
        return *request->answer;
    // The worker drops one that was sent: what the server has made of it shows in the list.
    request->abandoned = true;
    if (!request->sent)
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
    m_listAt = m_retryAt = 0;
    m_wake.notify_all();
}

void SelfBlockManager::setUser(const std::string& user) {
    if (user == m_user)
        return;
    m_user = user;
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
        const uint64_t now = SteadyClock::Now();
        const uint64_t sendAt = m_requests.empty() ? UINT64_MAX : m_retryAt;
        const uint64_t listAt = m_requests.empty() && m_listWanted ? m_listAt : UINT64_MAX;
        if (m_changed)
            tellListeners(lock);
        else if (now >= sendAt)
            sendFirst(lock);
        else if (now >= listAt)
            fetchList(lock);
        else if (std::min(sendAt, listAt) == UINT64_MAX)
            m_wake.wait(lock);
        else
            m_wake.wait_for(lock, std::chrono::milliseconds(std::min(sendAt, listAt) - now));
    }
    const uint64_t end = SteadyClock::Now() + c_lastSending;
    while (!m_requests.empty() && SteadyClock::Now() < end && sendFirst(lock)) {
    }
}

// A window may stand still while its thread waits: it hears of the failure at once.
void SelfBlockManager::tellWaiting() {
    for (const RequestPtr& request : m_requests) {
        if (request->waited)
            request->answer = noAnswer();
    }
    if (std::erase_if(m_requests, [](const RequestPtr& request) { return request->waited; }))
        m_listWanted = true;  // the server may have done it all the same
    m_done.notify_all();
}

// False when no answer came: the request stays the first one, unless somebody waits for it.
bool SelfBlockManager::sendFirst(Lock& lock) {
    const RequestPtr request = m_requests.front();
    if (request->abandoned) {
        m_requests.pop_front();
        return true;
    }
    request->sent = true;
    lock.unlock();
    const ServiceReply reply = sendGroupChange(request->path, request->user, request->body);
    lock.lock();
    if (!reply.answered && !request->abandoned) {
        tellWaiting();
        if (m_requests.empty())
            return false;
        m_retryAt = SteadyClock::Now() + pauseAfter(m_failures++);
        if (!request->waited && !std::exchange(m_outageTold, true))
            notify(lock, noAnswer().message);
        return false;
    }
    if (reply.answered) {
        if (m_failures > 0)
            m_listWanted = true;  // other machines may have changed the groups meanwhile
        m_failures = 0;
        m_retryAt = 0;
        m_outageTold = false;
    }
    m_requests.pop_front();
    if (!request->waited)
        keepUnsent(request->user);
    request->answer = reply.result;
    m_done.notify_all();
    // An order may have met what we have not seen yet.
    if (!reply.result.ok || request->abandoned || request->path == "group/setStocks")
        m_listWanted = true;
    if (!reply.result.ok && !request->waited)
        notify(lock, JsonText(reply.reply, "msg"));
    return reply.answered;
}

void SelfBlockManager::notify(Lock& lock, const std::string& text) {
    if (m_ending)
        return;
    lock.unlock();
    pushNotice(text);
    lock.lock();
}

void SelfBlockManager::fetchList(Lock& lock) {
    m_listWanted = false;
    std::string user = m_givenUser;
    uint64_t version = m_version;
    lock.unlock();
    if (user.empty()) {
        LoginAccountInfo info;
        if (ILoginAccount::instance()->GetAccountInfo(info).ok)
            user = info.userId.Str();
    }
    lock.lock();
    if (user.empty()) {
        m_listWanted = true;
        m_listAt = SteadyClock::Now() + c_accountPause;
        return;
    }
    if (version != m_version) {
        m_listWanted = true;
        return;
    }
    setUser(user);
    if (!m_requests.empty()) {  // of an earlier run: the list would lack them
        m_listWanted = true;
        return;
    }
    version = m_version;
    lock.unlock();
    const ServiceReply reply = askUserData("group/list", user, Json::objectValue);
    lock.lock();
    if (!reply.result.ok || !reply.data().isObject()) {
        m_listWanted = true;
        m_listAt = SteadyClock::Now() + pauseAfter(m_listFailures++);
        return;
    }
    m_listFailures = 0;
    if (version != m_version || user != m_user) {  // overtaken by a change of the user's
        m_listWanted = true;
        return;
    }
    takeList(reply.data());
    if (m_changed)
        tellListeners(lock);
    lock.unlock();
    m_watched.fetchAll(user);
    lock.lock();
}

void SelfBlockManager::takeList(const Json::Value& data) {
    std::vector<SelfGroup> groups;
    for (const Json::Value& item : JsonMember(data, "groups")) {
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
