/*
 * Loads data periodically in the background, shows it on the owner's thread and words a notice
 * when it has grown old. Tick calls the owner's function, Run carries the load out, and its answer
 * comes back through the mailbox. An empty answer leads to TryAgainSoon, which shortens the wait
 * for the next try.
 */
#include "helpers/window/Refresher.h"

#include <utility>

#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/LastTradingDay.h"
#include "outside/sharedon/TimeHelper.h"
#include "platform/text/Language.h"

constexpr int c_firstRetry = 5000;
constexpr uint64_t c_lateAfter = 120000;

// How far the market had come: the last day that it had traded on, and the minutes of that day.
static std::pair<int, int> MarketTime(uint64_t time) {
    constexpr int c_wholeDay = 240;
    const int date = static_cast<int>(time / china::DATE_UNIT), minutes = TimeHelper::getOpenMinute(time);
    // Before the opening, or on a day without trading, the last trading day before counts as
    // complete. Sunday and early Monday both give Friday and 240, if Friday was traded.
    if (minutes > 0 && LastTradingDay(date) == date)
        return {date, minutes};
    return {LastTradingDay(static_cast<int>(TimeHelper::getDayBeforeServerTime(date, 1))), c_wholeDay};
}

void CRefresher::Start(int delay, int period) {
    m_period = period;
    m_retry = 0;
    m_ticker.Start(delay);
}

void CRefresher::Stop() {
    m_ticker.Stop();
    m_period = 0;
    // This drops the answer that would have cleared m_isLoading, so the flag is cleared here.
    m_mailbox.Renew();
    m_isLoading = false;
}

void CRefresher::Run(Load load) {
    m_mailbox.Renew();
    m_isLoading = true;
    InBackground(m_mailbox.GetAddress(), [this, load = std::move(load)] {
        return [this, show = load()] {
            m_isLoading = m_isFailing = false;
            // Success is assumed at first; the old pause and time are kept for TryAgainSoon, which
            // doubles the one and restores the other.
            m_lastRetry = std::exchange(m_retry, 0);
            m_lastFoundAt = std::exchange(m_foundAt, TimeHelper::getServerDateTime());
            if (show)
                show();
            else
                TryAgainSoon();
        };
    });
}

void CRefresher::TryAgainSoon() {
    m_foundAt = m_lastFoundAt;
    m_isFailing = true;
    // With a period of 60000 the pauses are 5000, 10000, 20000 and 40000; 80000 is too long, so
    // the regular period goes on.
    const int pause = m_lastRetry ? 2 * m_lastRetry : c_firstRetry;
    m_retry = pause < m_period ? pause : m_lastRetry;
    if (m_retry == pause)
        m_ticker.Start(pause);
}

void CRefresher::ForgetFound() {
    m_foundAt = m_lastFoundAt = 0;
}

// Of one load a minute, a single one may fail.
CString CRefresher::AsOf() const {
    const uint64_t now = TimeHelper::getServerDateTime();
    const bool isLate = m_isFailing && m_foundAt &&
                        TimeHelper::getMillisecondTime(now) >= TimeHelper::getMillisecondTime(m_foundAt) + c_lateAfter;
    if (!isLate || MarketTime(m_foundAt) == MarketTime(now))
        return {};
    // A remainder of 93015000 gives 930, shown as 09:30.
    const int time = static_cast<int>(m_foundAt % china::DATE_UNIT / 100000),
              date = static_cast<int>(m_foundAt / china::DATE_UNIT);
    const CString clock = text::FormatText("%02d:%02d", {time / 100, time % 100});
    if (date == static_cast<int>(now / china::DATE_UNIT))
        return text::InUsersCharacters("数据截至%s", clock);
    return text::InUsersCharacters("数据截至%02d-%02d %s", date / 100 % 100, date % 100, clock);
}

void CRefresher::Tick() {
    m_ticker.Start(m_period);
    // A second load would make Run drop the answer of the one still under way.
    if (!m_isLoading)
        m_onDue();
}
