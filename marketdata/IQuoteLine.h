#pragma once

#include <cstdint>

#include "marketdata/Quovault.h"
#include "platform/text/CString.h"

constexpr char c_lineBrokenText[] = "连接已断开";

// The state of the line to the quote servers. Nobody is told of a change: who paints, asks.
class QUOVAULT_API IQuoteLine {
public:
    enum State { Away, Connecting, Ready };
    struct Line {
        State state = Connecting;
        // While not ready, what is shown is older than this server time (YYYYMMDDHHMMSSmmm). 0: ready, or never was.
        uint64_t goodUntil = 0;
        bool broken = false;  // away, or connecting after that: until the line is back
        uint64_t cameAt = 0;  // by SteadyClock, the last time that it became ready
    };

    static IQuoteLine* instance();
    virtual Line get() = 0;  // cheap, any thread
    // For the caption: whose figures do not come, be it the quotes' or another server's alone. Empty: all is well.
    virtual CString getTrouble() { return get().broken ? c_lineBrokenText : ""; }
    // What was asked of any server at that time, by SteadyClock, may have failed or be old, and goes well now. It is no
    // notice: that would come too early for a question that is under way, and fails only later.
    static bool isBackSince(uint64_t asked) { return instance()->get().cameAt > asked; }
    // While nobody sees the windows, what stands in them is not asked for again; afterwards it is at once.
    virtual void setSeen(bool isSeen) = 0;

protected:
    ~IQuoteLine() = default;
};
