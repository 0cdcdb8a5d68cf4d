#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <string>

#include "outside/wirelux/Wirelux.h"

// Keeps a line to the push server, again and again, and collects its messages.
class CPushLine final : private IChannelReceiver {
public:
    CPushLine(IChannelManager& manager, IChannels& channels) : m_manager(manager), m_channels(channels) {}

    void Run(const std::string& address, const std::string& greeting, int pauseSeconds);  // until Close
    void Close();                                                                         // waits for nothing
    int Read(char* buffer, int& length);

private:
    void Listen(int channel, const std::string& greeting);
    void OnFrame(uint32_t number, const char* bytes, int length) override;
    void OnLost(int handle) override;

    IChannelManager& m_manager;
    IChannels& m_channels;
    std::mutex m_lock;
    std::condition_variable m_changed;
    std::deque<std::string> m_messages;
    int m_lostChannel = 0;
    bool m_closed = false;
};
