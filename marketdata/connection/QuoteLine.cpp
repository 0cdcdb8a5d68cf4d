#include "marketdata/connection/QuoteLine.h"

#include <algorithm>

#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"

IQuoteLine* IQuoteLine::instance() {
    return &QuoteLine::shared();
}

QuoteLine& QuoteLine::shared() {
    static auto* const line = new QuoteLine;  // never destroyed: sessions still report at the end
    return *line;
}

IQuoteLine::Line QuoteLine::get() {
    const std::lock_guard lock(m_mutex);
    return m_line;
}

void QuoteLine::follow(common::StatusType status, bool ok, int serverId) {
    const std::lock_guard lock(m_mutex);
    switch (status) {
        case common::StatusType_Ready:
            return change(serverId, Ready);
        case common::StatusType_AutoReconnect:
            return change(serverId, Connecting);
        case common::StatusType_Lost:
        case common::StatusType_Disconnect:
            return change(serverId, Away);
        case common::StatusType_Connect:
        case common::StatusType_Reconnect:
            // A quick login is reported before the connection that it came through.
            if (!ok || m_sites[serverId] != Ready)
                change(serverId, ok ? Connecting : Away);
            return;
        default:
            return;
    }
}

void QuoteLine::set(int serverId, State state) {
    const std::lock_guard lock(m_mutex);
    change(serverId, state);
}

void QuoteLine::change(int serverId, State state) {
    m_sites[serverId] = state;
    State best = Away;
    for (const auto& [id, site] : m_sites)
        best = std::max(best, site);
    if (best == Ready && m_line.state != Ready)
        m_line.cameAt = SteadyClock::Now();
    if (best == Ready)
        m_line.goodUntil = 0;
    else if (m_line.state == Ready)
        m_line.goodUntil = TimeHelper::getServerDateTime();
    m_line.broken = best == Away || (best == Connecting && (m_line.broken || m_line.state == Ready));
    m_line.state = best;
}
