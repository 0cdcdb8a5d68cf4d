#pragma once

#include <map>

#include "trade/ProfitMonitor.h"

// Who hears of the tasks. Listeners may come and go while they are told.
struct MonitorListeners {
    std::map<int, IProfitMonitorListener*> byId;

    template <class Call>
    void Tell(Call call) const {
        for (const auto& [id, listener] : std::map(byId)) {
            if (byId.contains(id))
                call(*listener);
        }
    }
};
