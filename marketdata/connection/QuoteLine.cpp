#include "marketdata/connection/QuoteLine.h"

#include <algorithm>

#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "platform/text/Language.h"

// A server that is left for another one, or a single answer that is late, is not worth a word. Where only warnings ask,
// a minute lies between two failures.
constexpr uint64_t c_patience = 10000, c_memory = 90000;

IQuoteLine* IQuoteLine::instance() {
    return &QuoteLine::shared();
}

QuoteLine& QuoteLine::shared() {
    static auto* const line = new QuoteLine;  // never destroyed: sessions still report at the end
    return *line;
}

IQuoteLine::Line QuoteLine::get() {
    const std::lock_guard lock(m_mutex);
    return m_kinds[Quotes].line;
}

// A service that is asked may be well again since its last failure: only what lies before that counts.
bool QuoteLine::failsForLong(const Kept& kept) {
    const uint64_t now = SteadyClock::Now(), known = kept.answeredAt ? kept.answeredAt : now;
    return kept.failsSince != 0 && known >= kept.failsSince + c_patience && now < known + c_memory;
}

CString QuoteLine::getTrouble() {
    constexpr std::pair<int, const char*> c_names[] = {
        {Blocks, "板块行情"}, {Trend, "趋势转折行情"}, {Indicators, "指标服务"}, {Messages, "消息服务"}};
    const std::lock_guard lock(m_mutex);
    if (m_kinds[Quotes].line.broken)
        return text::InUsersCharacters(c_lineBrokenText);
    std::string names;
    for (const auto& [kind, name] : c_names) {
        if (failsForLong(m_kinds[kind]))
            names += (names.empty() ? "" : "、") + std::string(name);
    }
    return names.empty() ? CString() : text::InUsersCharacters(names + "已断开");
}

void QuoteLine::follow(common::StatusType status, bool ok, int serverId, int kind) {
    const std::lock_guard lock(m_mutex);
    switch (status) {
        case common::StatusType_Ready:
            return change(serverId, Ready, kind);
        case common::StatusType_AutoReconnect:
            return change(serverId, Connecting, kind);
        case common::StatusType_Lost:
        case common::StatusType_Disconnect:
            return change(serverId, Away, kind);
        case common::StatusType_Connect:
        case common::StatusType_Reconnect:
            // A quick login is reported before the connection that it came through.
            if (!ok || m_kinds[kind].sites[serverId] != Ready)
                change(serverId, ok ? Connecting : Away, kind);
            return;
        default:
            return;
    }
}

void QuoteLine::set(int serverId, State state, int kind) {
    const std::lock_guard lock(m_mutex);
    change(serverId, state, kind);
}

void QuoteLine::noteAnswer(Kind kind, bool ok) {
    const std::lock_guard lock(m_mutex);
    Kept& kept = m_kinds[kind];
    const uint64_t now = SteadyClock::Now();
    if (ok)
        kept.failsSince = 0;
    else if (kept.failsSince == 0 || now >= kept.answeredAt + c_memory)
        kept.failsSince = now;
    kept.answeredAt = now;
}

void QuoteLine::change(int serverId, State state, int kind) {
    auto& [sites, line, failsSince, answeredAt] = m_kinds[kind];
    sites[serverId] = state;
    State best = Away;
    for (const auto& [id, site] : sites)
        best = std::max(best, site);
    if (best == Ready && line.state != Ready)
        line.cameAt = SteadyClock::Now();
    if (best == Ready)
        line.goodUntil = 0;
    else if (line.state == Ready)
        line.goodUntil = TimeHelper::getServerDateTime();
    line.broken = best == Away || (best == Connecting && (line.broken || line.state == Ready));
    line.state = best;
    failsSince = !line.broken ? 0 : failsSince ? failsSince : SteadyClock::Now();
}
