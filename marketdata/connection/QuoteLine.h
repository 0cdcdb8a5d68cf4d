#pragma once

#include <atomic>
#include <map>
#include <mutex>

#include "common/Connection.h"
#include "marketdata/IQuoteLine.h"

// Follows the states of the quote sites: the line is as good as the best of them.
class QuoteLine final : public IQuoteLine {
public:
    static QuoteLine& shared();

    Line get() override;
    void setSeen(bool isSeen) override { m_isSeen = isSeen; }
    bool isSeen() const { return m_isSeen; }
    void follow(common::StatusType status, bool ok, int serverId);
    void set(int serverId, State state);

private:
    void change(int serverId, State state);  // with the lock held

    std::atomic<bool> m_isSeen{true};
    std::mutex m_mutex;
    std::map<int, State> m_sites;
    Line m_line;
};
