#include "helpers/window/Refresher.h"

#include <utility>

constexpr int c_firstRetry = 5000;

void CRefresher::Start(int delay, int period) {
    m_period = period;
    m_retry = 0;
    m_ticker.Start(delay);
}

void CRefresher::Stop() {
    m_ticker.Stop();
    m_period = 0;
    m_mailbox.Renew();
    m_isLoading = false;
}

void CRefresher::Run(Load load) {
    m_mailbox.Renew();
    m_isLoading = true;
    InBackground(m_mailbox.GetAddress(), [this, load = std::move(load)] {
        return [this, show = load()] {
            m_isLoading = false;
            m_lastRetry = std::exchange(m_retry, 0);
            if (show)
                show();
            else
                TryAgainSoon();
        };
    });
}

void CRefresher::TryAgainSoon() {
    const int pause = m_lastRetry ? 2 * m_lastRetry : c_firstRetry;
    m_retry = pause < m_period ? pause : m_lastRetry;
    if (m_retry == pause)
        m_ticker.Start(pause);
}

void CRefresher::Tick() {
    m_ticker.Start(m_period);
    if (!m_isLoading)
        m_onDue();
}
