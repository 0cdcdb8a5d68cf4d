#pragma once

#include <atomic>
#include <condition_variable>
#include <future>
#include <mutex>
#include <optional>
#include <set>
#include <shared_mutex>

#include "marketdata/reference/CodePropertyRecord.h"
#include "marketdata/reference/ReferenceTables.h"

struct ServiceReply;

// Fills the code tables from the files of the last start, from the reference service and from the quote server's
// table, and keeps them fresh. Held by a shared_ptr: a slow refresh may outlive the service that asked for it.
class ReferenceData : public std::enable_shared_from_this<ReferenceData> {
public:
    // Calls `look` with the tables. Never waits for a refresh.
    template <class Look>
    auto read(const Look& look) const {
        std::shared_lock lock(m_tableMutex);
        return look(*m_tables);
    }

    void readAhead();  // the files, beside the caller; init takes them over
    common::Result init();
    void initProperty(const std::vector<CodePropertyRecord>& records, common::SecurityType type);
    void setReady();
    void checkSchedule();   // begins the refresh that is due; quick
    void waitForRefresh();  // until none is running
    int countRenewals() const { return m_renewals; }

private:
    void change(const std::function<void(ReferenceTables&)>& edit);
    void loadFiles();
    void startRefresh();
    void runRefreshes();
    void refresh();
    bool refreshBasicData();
    bool refreshBlockData(const ServiceReply& reply);
    void noteTold(const std::vector<common::CodeID>& codes);
    void dropPricesBefore(long date);

    std::future<void> m_ahead;
    mutable std::shared_mutex m_tableMutex;
    std::shared_ptr<const ReferenceTables> m_tables = std::make_shared<ReferenceTables>();
    std::mutex m_changeMutex;  // held from the copy of the tables to their exchange
    std::atomic<int> m_renewals{0};

    std::mutex m_mutex;
    std::condition_variable m_changed;
    bool m_ready = false;
    bool m_refreshing = false;
    bool m_refreshAgain = false;
    std::optional<uint64_t> m_failedAt;  // when the refresh began, if it did
    std::set<common::CodeID> m_told;     // whose prices stood in the quote server's table
    long m_toldOn = 0;                   // the date of that table

    long m_pricesOf = 0;  // the date whose opening was seen; the maintenance thread's own
};
