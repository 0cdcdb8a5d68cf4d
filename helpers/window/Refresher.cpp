#include "helpers/window/Refresher.h"

void CRefresher::Start(int delay, int period) {
    m_period = period;
    m_ticker.Start(delay);
}

void CRefresher::Stop() {
    m_ticker.Stop();
    m_mailbox.Renew();
    m_isLoading = false;
}

void CRefresher::Run(Load load) {
    m_mailbox.Renew();
    m_isLoading = true;
    InBackground(m_mailbox.GetAddress(), [this, load = std::move(load)] {
        return [this, show = load()] {
            m_isLoading = false;
            if (show)
                show();
        };
    });
}

void CRefresher::Tick() {
    m_ticker.Start(m_period);
    if (!m_isLoading)
        m_onDue();
}
