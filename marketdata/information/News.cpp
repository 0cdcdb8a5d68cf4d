#include "marketdata/information/News.h"

#include <algorithm>
#include <set>

#include "marketdata/IQuoteLine.h"
#include "marketdata/ISelfBlockManager.h"
#include "marketdata/connection/MaintainThread.h"
#include "marketdata/connection/Settings.h"
#include "marketdata/reference/ServiceRequest.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/TimeLimits.h"

constexpr uint64_t c_usualPause = 60000, c_pauseAfterFailure = 30000, c_pauseWithoutGroups = 2000;
constexpr uint64_t c_interest = 5000;  // who looks at a list asks each second
constexpr size_t c_longestList = 50;

INews* INews::instance() {
    return News::instance();
}

News& News::unstarted() {
    static News& news = *new News;
    return news;
}

News* News::instance() {
    static std::once_flag started;
    std::call_once(started, [] { unstarted().start(); });
    return &unstarted();
}

void News::start() {
    MaintainThread::instance()->addMaintainTask(this);
}

void News::release() {
    News& news = unstarted();
    MaintainThread::instance()->removeMaintainTask(&news);
    std::lock_guard lock(news.m_mutex);
    news.m_released = true;
}

common::Result News::copy(Kind kind, List& out) {
    {
        std::lock_guard lock(m_mutex);
        m_lists[kind].wantedUntil = SteadyClock::Now() + c_interest;
    }
    doMaintainTask();  // a list that nobody has looked at for long is fetched now
    std::lock_guard lock(m_mutex);
    if (m_released || !m_lists[kind].items) {
        out.clear();
        return {false, "暂无信息"};
    }
    out = *m_lists[kind].items;
    return {};
}

void News::doMaintainTask() {
    std::lock_guard lock(m_mutex);
    if (m_released || m_refreshing || std::ranges::none_of(m_lists, isDue))
        return;
    m_refreshing = true;
    CThreadPool::instance()->addTask([this] { refresh(); });
}

bool News::isDue(const Kept& list) {
    const uint64_t now = SteadyClock::Now();
    const bool isOld = list.dueAt <= now || IQuoteLine::isBackSince(list.askedAt);
    return isOld && now < list.wantedUntil;
}

void News::refresh() {
    for (const Kind kind : {Hotspot, Brief, AllGroups, DefaultGroup}) {
        {
            std::lock_guard lock(m_mutex);
            if (m_released || !isDue(m_lists[kind]))
                continue;
            m_lists[kind].askedAt = SteadyClock::Now();
        }
        std::optional<List> items;
        const uint64_t pause = fetch(kind, items);
        std::lock_guard lock(m_mutex);
        m_lists[kind].dueAt = SteadyClock::Now() + pause;
        if (items)
            m_lists[kind].items = std::move(items);
    }
    std::lock_guard lock(m_mutex);
    m_refreshing = false;
}

// False: the groups have not come yet.
static bool collectOwnCodes(bool allGroups, Json::Value& codes) {
    ISelfBlockManager* groups = ISelfBlockManager::instance();
    std::vector<std::string> names;
    std::vector<common::CodeID> stocks;
    if (!groups->getGroupNames(names).ok)
        return false;
    groups->getGroupStocks("", stocks);
    for (size_t i = 0; allGroups && i < names.size(); ++i)
        groups->getGroupStocks(names[i], stocks);
    std::set<common::CodeID> seen;
    for (const common::CodeID& stock : stocks) {
        if (seen.insert(stock).second)
            codes.append(JsonFromGbk(stock.toString()));
    }
    return true;
}

static News::List readNews(const Json::Value& data) {
    News::List items;
    for (const Json::Value& row : data) {
        common::NewsItem item{JsonText(row, "secCode"), JsonText(row, "informationTitle"),
                              JsonText(row, "sourceAddress"), JsonText(row, "releaseTime")};
        if (!item.informationTitle.empty() && items.size() < c_longestList)
            items.push_back(std::move(item));
    }
    return items;
}

uint64_t News::fetch(Kind kind, std::optional<List>& items) {
    IQxQuoteSys* settings = quoteSettings();
    const std::string base = settings ? settings->GetNewsUrl().Str() : "";
    ServiceReply answer;
    if (kind == Hotspot || kind == Brief) {
        answer = getFromService(base, kind == Hotspot ? "/hotspot" : "/brief");
    } else {
        Json::Value body;
        if (!collectOwnCodes(kind == AllGroups, body["codes"]))
            return c_pauseWithoutGroups;
        if (!body["codes"].empty())
            answer = postToService(base, "/stocks", body);
    }
    if (!answer.result.ok)
        return c_pauseAfterFailure;
    items = readNews(answer.data());
    return c_usualPause;
}
