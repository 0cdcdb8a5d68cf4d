#pragma once

#include "outside/journa/LogScope.h"

inline constinit CQXLoggerWrapper valtriLog("Valtri");

class CLogScope : public LogScope {
public:
    template <class... Values>
    explicit CLogScope(const char* name, const char* format = "", const Values&... values)
        : LogScope(valtriLog, name, format, values...) {}
};

// A step of the start, with the time it began.
template <class... Values>
void Trace(const char* format, const Values&... values) {
    valtriLog.FormatLog(0, "%d ", format, valtriLog.GetTickCount(), values...);
}
