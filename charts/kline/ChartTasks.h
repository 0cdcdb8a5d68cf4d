#pragma once

#include <functional>
#include <memory>
#include <mutex>

// The work of one diagram on the thread "KLINE", which all charts share: in the order posted. After Detach nothing of
// it runs any more.
class CChartTasks : public std::enable_shared_from_this<CChartTasks> {
public:
    void Post(std::function<void()> work);
    void Detach();  // waits for what is running; not from the thread itself

private:
    std::mutex m_running;
    bool m_detached = false;
};
