#include "outside/kzrpush/PushLine.h"

#include <chrono>

#include "outside/sharedon/ProgramEnd.h"

constexpr int c_pushService = 19;
constexpr size_t c_mostWaiting = 100;

void CPushLine::Run(const std::string& address, const std::string& greeting, int pauseSeconds) {
    while (!ProgramEnd::HasBegun()) {
        if (const int channel = m_manager.CreateChannel(c_pushService, address.c_str(), nullptr)) {
            Listen(channel, greeting);
            m_manager.DestroyChannel(channel);
        }
        std::unique_lock lock(m_lock);
        if (m_changed.wait_for(lock, std::chrono::seconds(pauseSeconds), [this] { return m_closed; }))
            return;
    }
}

// The messages carry the greeting's number.
void CPushLine::Listen(int channel, const std::string& greeting) {
    std::unique_lock lock(m_lock);
    const uint32_t number = m_closed ? 0 : m_channels.Send(channel, greeting.data(), int(greeting.size()), this);
    if (!number)
        return;
    m_changed.wait(lock, [&] { return m_closed || m_lostChannel == channel; });
    lock.unlock();
    m_channels.Forget(channel, number);
}

void CPushLine::Close() {
    const std::lock_guard lock(m_lock);
    m_closed = true;
    m_changed.notify_all();
}

int CPushLine::Read(char* buffer, int& length) {
    const std::lock_guard lock(m_lock);
    const int size = m_messages.empty() ? 0 : int(m_messages.front().size());
    if (buffer && length < size)
        return -1;
    length = size;
    if (buffer && size) {
        m_messages.front().copy(buffer, size);
        m_messages.pop_front();
    }
    return 0;
}

void CPushLine::OnFrame(uint32_t, const char* bytes, int length) {
    const std::lock_guard lock(m_lock);
    if (length > 0)
        m_messages.emplace_back(bytes, length);
    if (m_messages.size() > c_mostWaiting)
        m_messages.pop_front();
}

void CPushLine::OnLost(int handle) {
    const std::lock_guard lock(m_lock);
    m_lostChannel = handle;
    m_changed.notify_all();
}
