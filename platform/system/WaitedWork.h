#pragma once

#include <functional>

namespace waits {

// Marks what the calling thread does while this lives as work that its owner may give up, so that a wait deep inside,
// in whatever module, need not run to its time limit. Whoever gives up wakes the thread afterwards.
class WaitedWork {
public:
    explicit WaitedWork(std::function<bool()> isGivenUp);
    ~WaitedWork();
    WaitedWork(const WaitedWork&) = delete;
    WaitedWork& operator=(const WaitedWork&) = delete;

    static bool IsGivenUp();  // the calling thread's; false outside such work

private:
    const std::function<bool()> m_isGivenUp;
    const WaitedWork* const m_outer;
};

}  // namespace waits
