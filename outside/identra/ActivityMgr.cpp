#include "outside/identra/ActivityMgr.h"

#include <utility>

#include "outside/identra/AccountService.h"
#include "outside/identra/AccountSettings.h"
#include "outside/identra/Activities.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/ThreadPool.h"

namespace {
constexpr int STOCK_CONTEST = 1;
}

Activities& Activities::Get() {
    static Activities& instance = *new Activities;
    return instance;
}

IActivityMgr* IActivityMgr::instance() {
    return &Activities::Get();
}

void Activities::BeginLogin(const std::string& user) {
    {
        std::lock_guard guard(m_lock);
        m_user = user;
        m_activities.clear();
        m_awaited = true;
        m_askAgain = m_asking;  // the running request asks for the last user, and then once more
        if (m_askAgain)
            return;
    }
    RefreshActivity();
}

void Activities::RefreshActivity() {
    {
        std::lock_guard guard(m_lock);
        if (m_asking || m_user.empty())
            return;
        m_asking = true;
    }
    CThreadPool::instance()->addTask([this] { Ask(); });
}

bool Activities::IsAsking() {
    std::lock_guard guard(m_lock);
    return m_asking;
}

void Activities::Ask() {
    Json::Value body, data;
    {
        std::lock_guard guard(m_lock);
        body["userId"] = JsonFromGbk(m_user);
    }
    const std::string address = AccountSettings::Get().GetAddresses().events;
    const bool answered = AskAccountService(address, body, data).ok && data.isArray();
    std::map<int, Activity> activities;
    for (const Json::Value& one : data)
        activities[JsonInt(one, "id")] = {JsonInt(one, "open") != 0, JsonInt(one, "joined") != 0};

    std::lock_guard guard(m_lock);
    if (std::exchange(m_askAgain, false)) {
        CThreadPool::instance()->addTask([this] { Ask(); });
        return;
    }
    m_asking = false;
    if (answered)
        m_activities = std::move(activities);
    if (answered || address.empty())  // silence is not the end of a campaign
        m_awaited = false;
}

bool Activities::IsAwaited() {
    std::lock_guard guard(m_lock);
    return m_awaited;
}

Activities::Activity Activities::Find(int id) {
    std::lock_guard guard(m_lock);
    const auto found = m_activities.find(id);
    return found == m_activities.end() ? Activity() : found->second;
}

bool Activities::IsActivityOpen(int id) {
    return Find(id).open;
}

bool Activities::IsActivityJoined(int id) {
    return Find(id).joined;
}

CString Activities::GetActivityUrl(int id) {
    return id == STOCK_CONTEST ? AccountSettings::Get().GetAddresses().contest : CString();
}
