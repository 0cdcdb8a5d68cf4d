/*
 * Chains each thread's marks: a new one hides the outer until its destructor restores it, so they
 * must end in reverse order.
 */
#include "platform/system/WaitedWork.h"

#include <utility>

namespace waits {
namespace {

thread_local const WaitedWork* t_current = nullptr;

}  // namespace

WaitedWork::WaitedWork(std::function<bool()> isGivenUp)
    : m_isGivenUp(std::move(isGivenUp)), m_outer(std::exchange(t_current, this)) {}

WaitedWork::~WaitedWork() {
    t_current = m_outer;
}

bool WaitedWork::IsGivenUp() {
    return t_current && t_current->m_isGivenUp();
}

}  // namespace waits
