#pragma once

#include "outside/journa/QXLoggerWrapper.h"

// Writes when the scope it stands in begins and how long it took.
class LogScope {
public:
    template <class... Values>
    explicit LogScope(CQXLoggerWrapper& log, const char* name, const char* format = "", const Values&... values)
        : m_log(log), m_name(name), m_enabled(log.IsEnabledFor(LEVEL)) {
        if (!m_enabled)
            return;
        m_start = log.GetTickCount();
        m_text.Format(format, values...);
        log.FormatLog(LEVEL, "%s ", "%s BEGIN:", m_name, m_text);
    }
    ~LogScope() {
        if (m_enabled)
            m_log.FormatLog(LEVEL, "%s ", "%s END:%d", m_name, m_text, m_log.GetTickCount() - m_start);
    }
    LogScope(const LogScope&) = delete;

private:
    static constexpr int LEVEL = 5000;

    CQXLoggerWrapper& m_log;
    const char* m_name;  // a literal
    const int m_enabled;
    unsigned m_start = 0;
    CString m_text;
};
