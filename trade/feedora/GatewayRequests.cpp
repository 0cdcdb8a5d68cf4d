#include "trade/feedora/GatewayRequests.h"

#include <optional>
#include <vector>

#include "outside/kzrjycommd/GatewayMessage.h"
#include "outside/sharedon/TimeLimits.h"

namespace {

constexpr int c_stockPushFunction = 60000;
constexpr int c_futuresPushFunction = 60005;

std::optional<int> FunctionOf(std::string_view bytes) {
    CGatewayMessage message;
    return message.Parse(bytes) ? std::optional(message.Get(CGatewayMessage::Function)) : std::nullopt;
}

}  // namespace

// A frame does not say which line it came from, so each request is its own receiver.
struct CGatewayRequests::Request final : IChannelReceiver {
    // Both may end the request: they touch nothing of it afterwards.
    void OnFrame(uint32_t, const char* bytes, int length) override { owner->OnFrame(id, {bytes, size_t(length)}); }
    void OnLost(int) override {
        owner->End([id = id](const Request& request) { return request.id == id; }, WithNoAnswer);
    }

    bool IsSubscription() const {
        return function == c_stockPushFunction || function == c_futuresPushFunction ||
               function == c_futuresQuoteFunction;
    }

    CGatewayRequests* owner = nullptr;
    int id = 0;
    int channel = 0;
    int sink = 0;
    std::optional<int> function;
    uint32_t number = 0;
    uint64_t dueAt = 0;
    bool answered = false;
};

bool CGatewayRequests::Send(int channel, int sink, std::string_view bytes) {
    if (!m_channels || !m_sinks.Has(sink))
        return false;
    End([sink](const Request& request) { return request.sink == sink && request.IsSubscription(); }, Silently);
    const auto request = std::make_shared<Request>();
    request->owner = this;
    request->channel = channel;
    request->sink = sink;
    request->function = FunctionOf(bytes);
    request->dueAt = SteadyClock::Now() + TimeLimits::Get().gatewayAnswer;

    const std::lock_guard lock(m_lock);  // the answer may be here before Send is back
    if (m_closed)
        return false;
    request->id = ++m_lastId;
    request->number = m_channels->Send(channel, bytes.data(), int(bytes.size()), request.get());
    if (request->number)
        m_requests[request->id] = request;
    return request->number != 0;
}

// What cannot be read is the answer all the same: the sink finds that it does not know what became of its request.
void CGatewayRequests::OnFrame(int id, std::string_view bytes) {
    const std::optional<int> function = FunctionOf(bytes);
    {
        const std::lock_guard lock(m_lock);
        const auto found = m_requests.find(id);
        if (found == m_requests.end())
            return;
        Request& request = *found->second;
        if (request.answered && bytes.empty())
            return;
        m_sinks.PostData(request.sink, std::string(bytes));
        if (function && function != request.function)
            return;
        request.answered = true;
        if (request.IsSubscription())
            return;
    }
    End([id](const Request& request) { return request.id == id; }, Silently);
}

void CGatewayRequests::End(const Choice& chosen, Telling telling) {
    std::vector<std::shared_ptr<Request>> ended;
    {
        const std::lock_guard lock(m_lock);
        for (const auto& [id, request] : m_requests) {
            if (chosen(*request))
                ended.push_back(request);
        }
        for (const auto& request : ended) {
            m_requests.erase(request->id);
            // The engine's own wish for quotes must hear of its end, to turn to another line.
            if (telling == WithNoAnswer && (!request->answered || request->function == c_futuresQuoteFunction))
                m_sinks.PostData(request->sink, {});
        }
    }
    for (const auto& request : ended)
        m_channels->Forget(request->channel, request->number);
}

void CGatewayRequests::Drop(int sink) {
    End([sink](const Request& request) { return request.sink == sink; }, Silently);
}

void CGatewayRequests::EndOverdue() {
    const uint64_t now = SteadyClock::Now();
    End([now](const Request& request) { return !request.answered && request.dueAt <= now; }, WithNoAnswer);
}

void CGatewayRequests::Close() {
    {
        const std::lock_guard lock(m_lock);
        m_closed = true;
    }
    End([](const Request&) { return true; }, WithNoAnswer);
}
