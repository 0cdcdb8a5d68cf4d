#pragma once

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string_view>

#include "outside/wirelux/Wirelux.h"
#include "trade/feedora/Sinks.h"

constexpr int c_futuresQuoteFunction = 60006;

// The requests that are under way at gateways. Each ends once for its sink, and none is ever sent again.
class CGatewayRequests {
public:
    CGatewayRequests(IChannels* channels, CSinks& sinks) : m_channels(channels), m_sinks(sinks) {}

    bool Send(int channel, int sink, std::string_view bytes);  // false: nothing left
    void Drop(int sink);                                       // the sink is gone
    void EndOverdue();
    void Close();  // ends all and takes no more

private:
    struct Request;
    using Choice = std::function<bool(const Request&)>;
    enum Telling { Silently, WithNoAnswer };

    void OnFrame(int id, std::string_view bytes);
    void End(const Choice& chosen, Telling telling);

    IChannels* const m_channels;
    CSinks& m_sinks;
    std::mutex m_lock;  // never held while a line forgets: that waits for frames, which take it
    std::map<int, std::shared_ptr<Request>> m_requests;
    int m_lastId = 0;
    bool m_closed = false;
};
