#include "trade/channel/Exchange.h"

#include "outside/wirelux/Wirelux.h"
#include "trade/channel/Services.h"

Exchange SendAndWait(int channel, std::string_view bytes, int milliseconds) {
    IChannels* channels = Services().channels;
    if (!channels || bytes.empty())
        return {};
    char* answer = nullptr;
    int length = 0;
    const int result = channels->SendAndWait(channel, bytes.data(), int(bytes.size()), milliseconds, &answer, &length);
    Exchange exchange{.sent = result != IChannels::c_notSent};
    if (result == IChannels::c_answered && answer && length > 0)
        exchange.answer.assign(answer, length);
    else
        exchange.error = channels->GetLastErrorText(channel);
    if (answer)
        channels->FreeAnswer(channel, answer);
    return exchange;
}
