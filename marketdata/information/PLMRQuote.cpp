#include "marketdata/IPLMRQuote.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include <optional>

#include "marketdata/connection/MaintainThread.h"
#include "marketdata/connection/Settings.h"
#include "marketdata/reference/ServiceRequest.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/TimeLimits.h"
#include "platform/text/Format.h"

using common::Result;

namespace {

constexpr uint64_t c_usualPause = 60000, c_pauseAfterFailure = 10000;

std::optional<std::vector<int>> fetchDates(const common::CodeID& code) {
    IQxQuoteSys* settings = quoteSettings();
    const std::string base = settings ? settings->GetPLMRUrl().Str() : "";
    const ServiceReply answer = getFromService(base, "/signalDates", {{"code", code.toString()}});
    if (!answer.result.ok)
        return {};
    std::vector<int> dates;
    for (const Json::Value& date : answer.data()) {
        if (JsonInt(date) > 0)
            dates.push_back(JsonInt(date));
    }
    std::ranges::sort(dates);
    return dates;
}

// The subscriptions of one service object. The one pool task that serves them holds them, so they may outlive it.
class SignalWatch : public std::enable_shared_from_this<SignalWatch> {
public:
    bool add(int id, const PLMRQuoteRequest& request) {
        std::lock_guard lock(m_mutex);
        return m_entries.try_emplace(id, std::make_shared<Entry>(request)).second;
    }

    bool remove(int id) {
        Entries::node_type dropped;  // its callback ends outside the lock
        std::lock_guard lock(m_mutex);
        dropped = m_entries.extract(id);
        return !dropped.empty();
    }

    void clear() {
        Entries dropped;
        std::lock_guard lock(m_mutex);
        dropped.swap(m_entries);
    }

    void askWhenDue() {
        std::lock_guard lock(m_mutex);
        if (m_asking || findDue() == m_entries.end())
            return;
        m_asking = true;
        CThreadPool::instance()->addTask([self = shared_from_this()] {
            while (self->askNext()) {
            }
        });
    }

private:
    struct Entry {
        PLMRQuoteRequest request;
        uint64_t dueAt = 0;
        int newestTold = -1;  // 0: told that there is none
    };
    using Entries = std::map<int, std::shared_ptr<Entry>>;

    Entries::iterator findDue() {
        const uint64_t now = SteadyClock::Now();
        return std::ranges::find_if(m_entries, [now](const auto& entry) { return entry.second->dueAt <= now; });
    }

    bool askNext() {
        std::unique_lock lock(m_mutex);
        const auto due = findDue();
        if (due == m_entries.end())
            return m_asking = false;
        const auto [id, entry] = *due;
        lock.unlock();
        const auto dates = fetchDates(entry->request.code);
        if (noteAnswer(id, *entry, dates))
            entry->request.callback->onPLMRQuoteData(id, {}, *dates);
        return true;
    }

    // True: the subscriber is still there, and has not heard of the newest date.
    bool noteAnswer(int id, Entry& entry, const std::optional<std::vector<int>>& dates) {
        std::lock_guard lock(m_mutex);
        entry.dueAt = SteadyClock::Now() + (dates ? c_usualPause : c_pauseAfterFailure);
        const auto found = m_entries.find(id);
        if (!dates || found == m_entries.end() || found->second.get() != &entry)
            return false;
        const int newest = dates->empty() ? 0 : dates->back();
        if (newest <= entry.newestTold)
            return false;
        entry.newestTold = newest;
        return true;
    }

    std::mutex m_mutex;
    Entries m_entries;
    bool m_asking = false;
};

class CPLMRQuote final : public IPLMRQuote, public IMaintainTask {
public:
    CPLMRQuote() { MaintainThread::instance()->addMaintainTask(this); }

    void release() override {
        MaintainThread::instance()->removeMaintainTask(this);
        m_watch->clear();
        delete this;
    }

    int generateRequestID() override { return ++m_lastId; }

    Result subscribe(int id, const PLMRQuoteRequest& request) override {
        if (!request.callback || request.code.code.empty())
            return {false, "参数错误"};
        if (!m_watch->add(id, request))
            return {false, "subscribe id 已经存在"};
        m_watch->askWhenDue();
        return {};
    }

    Result unsubscribe(int id) override {
        if (!m_watch->remove(id))
            return {false, text::FormatText("没找到请求id[%d]！", {id})};
        return {};
    }

    void doMaintainTask() override { m_watch->askWhenDue(); }

private:
    const std::shared_ptr<SignalWatch> m_watch = std::make_shared<SignalWatch>();
    std::atomic<int> m_lastId{0};
};

}  // namespace

IPLMRQuote* IPLMRQuote::create() {
    return new CPLMRQuote;
}
