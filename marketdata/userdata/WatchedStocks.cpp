#include "marketdata/userdata/WatchedStocks.h"

#include "marketdata/reference/ServiceRequest.h"
#include "outside/sharedon/Convert.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/ThreadPool.h"

using common::CodeID;
using common::Result;

static DingPanData readData(const Json::Value& item) {
    return {JsonText(item, "upPrice"), JsonText(item, "downPrice"), JsonText(item, "upRange"),
            JsonText(item, "downRange")};
}

WatchedStocks::~WatchedStocks() {
    std::unique_lock lock(m_mutex);
    m_refreshed.wait(lock, [this] { return m_queued.empty(); });
}

Result WatchedStocks::get(const CodeID& code, DingPanData& out) {
    std::lock_guard lock(m_mutex);
    const auto found = m_stocks.find(code);
    if (found == m_stocks.end())
        return {false, "找不到数据内容！"};
    out = found->second;
    return {};
}

Result WatchedStocks::states(const std::vector<CodeID>& codes, std::vector<int>& states) {
    states.clear();
    std::lock_guard lock(m_mutex);
    if (!m_known)
        return {false, "找不到数据内容！"};
    for (const CodeID& code : codes)
        states.push_back(m_stocks.contains(code));
    return {};
}

void WatchedStocks::clear() {
    std::lock_guard lock(m_mutex);
    m_known = false;
    m_stocks.clear();
}

bool WatchedStocks::take(const Json::Value& all) {
    std::map<CodeID, DingPanData> stocks;
    for (const Json::Value& item : all) {
        CodeID code;
        if (code.fromString(JsonText(item, "code")))
            stocks[code] = readData(item);
    }
    std::lock_guard lock(m_mutex);
    const bool isNew = !std::exchange(m_known, true) || m_stocks != stocks;
    m_stocks = std::move(stocks);
    return isNew;
}

Result WatchedStocks::refresh(const std::string& user, const CodeID& code, int& state) {
    Json::Value body;
    body["code"] = code.toString();
    const ServiceReply reply = askUserData("watch/get", user, std::move(body));
    std::lock_guard lock(m_mutex);
    if (reply.result.ok) {
        if (reply.data().isObject())
            m_stocks[code] = readData(reply.data());
        else
            m_stocks.erase(code);
    }
    state = m_stocks.contains(code);
    return reply.result;
}

Result WatchedStocks::remove(const std::string& user, const std::string& group, const CodeID& code) {
    Json::Value body;
    body["group"] = JsonFromGbk(group);
    body["code"] = code.toString();
    const ServiceReply reply = askUserData("watch/delete", user, std::move(body));
    if (reply.result.ok) {
        std::lock_guard lock(m_mutex);
        m_stocks.erase(code);
    }
    return reply.result;
}

void WatchedStocks::refreshLater(const std::string& user, const CodeID& code) {
    {
        std::lock_guard lock(m_mutex);
        if (!m_queued.insert(code).second)
            return;
    }
    CThreadPool::instance()->addTask([this, user, code] {
        int state = 0;
        refresh(user, code, state);
        std::lock_guard lock(m_mutex);
        m_queued.erase(code);
        m_refreshed.notify_all();
    });
}
