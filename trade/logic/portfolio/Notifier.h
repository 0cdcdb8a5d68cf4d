/*
 * Wraps the callback registry so that the listeners of one object get a single kind of event,
 * whose code tells what happened and whose number is a count, an id or a record's address.
 */
#pragma once

#include "app/NotifyMng.h"
#include "trade/PortfolioTrade.h"

// The listeners of a manager, a tracking or a trade.
class CPortfolioNotifier {
public:
    int Add(IVQNotify* listener, int parameter) {
        return m_registry.AddCallback(listener, c_portfolioEvent, parameter);
    }
    void Remove(IVQNotify* listener) { m_registry.RemoveCallback(listener); }
    bool HasListeners() { return m_registry.GetEventCount() > 0; }

    void NotifyListeners(PortfolioCode code, const void* record) { Fire({code, reinterpret_cast<LPARAM>(record)}); }
    void NotifyListeners(PortfolioCode code, int number) { Fire({code, number}); }

private:
    // The event lies on the stack, so its address is good only until FireEvent returns.
    void Fire(PortfolioEvent event) { m_registry.FireEvent(c_portfolioEvent, reinterpret_cast<LPARAM>(&event)); }

    CNotifyMng m_registry;
};
