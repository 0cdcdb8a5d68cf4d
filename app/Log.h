#pragma once

#include <source_location>

#include "outside/journa/QXLoggerWrapper.h"

inline constinit CQXLoggerWrapper valtriLog("Valtri");

// Writes when the scope it stands in begins and how long it took.
class CLogScope {
public:
    template <class... Values>
    explicit CLogScope(const char* name, const char* format = "", const Values&... values)
        : m_name(name), m_enabled(valtriLog.IsEnabledFor(SCOPE)) {
        if (!m_enabled)
            return;
        m_start = valtriLog.GetTickCount();
        m_text.Format(format, values...);
        valtriLog.FormatLog(SCOPE, "%s ", "%s BEGIN:", m_name, m_text);
    }
    ~CLogScope() {
        if (m_enabled)
            valtriLog.FormatLog(SCOPE, "%s ", "%s END:%d", m_name, m_text, valtriLog.GetTickCount() - m_start);
    }
    CLogScope(const CLogScope&) = delete;

private:
    static constexpr int SCOPE = 5000;

    const char* m_name;  // a literal
    const int m_enabled;
    unsigned m_start = 0;
    CString m_text;
};

// A step of the start, with the time it began.
template <class... Values>
void Trace(const char* format, const Values&... values) {
    valtriLog.FormatLog(0, "%d ", format, valtriLog.GetTickCount(), values...);
}
