#include "platform/system/WaitedWork.h"

#include <utility>

namespace waits {
namespace {

thread_local const WaitedWork* g_current = nullptr;

}  // namespace

WaitedWork::WaitedWork(std::function<bool()> isGivenUp)
    : m_isGivenUp(std::move(isGivenUp)), m_outer(std::exchange(g_current, this)) {}

WaitedWork::~WaitedWork() {
    g_current = m_outer;
}

bool WaitedWork::IsGivenUp() {
    return g_current && g_current->m_isGivenUp();
}

}  // namespace waits
