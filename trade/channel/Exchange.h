#pragma once

#include <string>
#include <string_view>

#include "platform/text/CString.h"

// What came of sending bytes on a channel and waiting.
struct Exchange {
    bool sent = false;  // false: surely nothing left this machine
    std::string answer;
    CString error;  // the channel's reason when there is no answer
};

Exchange SendAndWait(int channel, std::string_view bytes, int milliseconds);
