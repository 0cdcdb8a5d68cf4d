#pragma once

#include <atomic>
#include <initializer_list>
#include <source_location>

#include "platform/text/CString.h"

// Levels: 0 start-up trace, 5000 entry and exit, 10000 debug, 20000 information, 40000 error.
class IQXLogger {
public:
    virtual int IsEnabledFor(int level) = 0;
    virtual void Write(int level, const char* text) = 0;

protected:
    ~IQXLogger() = default;
};

// A message format that knows where it is written.
struct LogFormat {
    LogFormat(const char* text, std::source_location at = std::source_location::current()) : text(text), at(at) {}
    const char* text;
    std::source_location at;
};

// One static object per module writes the module's lines into the common log. It needs no construction at run time
// and no destruction, so that static objects of the module may use it at any time.
class CQXLoggerWrapper {
public:
    constexpr explicit CQXLoggerWrapper(const char* module) : m_module(module) {}  // a literal

    int IsEnabledFor(int level);  // costs next to nothing; callers ask first

    // `prefix` and `format` are joined and the arguments serve both in order. Text from outside is an argument,
    // never the format.
    template <class... Values>
    void FormatLog(int level, const char* prefix, const char* format, const Values&... values) {
        if (IsEnabledFor(level))
            Write(level, prefix, format, {text::FormatValue(values)...});
    }

    // The usual line: source line and function, then the message.
    template <class... Values>
    void Error(LogFormat format, const Values&... values) {
        Line(40000, format, values...);
    }
    template <class... Values>
    void Info(LogFormat format, const Values&... values) {
        Line(20000, format, values...);
    }
    template <class... Values>
    void Debug(LogFormat format, const Values&... values) {
        Line(10000, format, values...);
    }

    unsigned GetTickCount();  // milliseconds

private:
    template <class... Values>
    void Line(int level, const LogFormat& format, const Values&... values) {
        if (IsEnabledFor(level))
            Write(level, "%d>%s ", format.text, {format.at.line(), ShortName(format.at.function_name()), values...});
    }
    static std::string ShortName(const char* function);  // Class::Function of a whole signature
    void Write(int level, const char* prefix, const char* format, std::initializer_list<text::FormatValue> values);

    const char* m_module;
    std::atomic<IQXLogger*> m_logger{nullptr};
};

extern "C" {
// The logger of that module, for those who bind it by name. It is never freed.
__attribute__((visibility("default"))) IQXLogger* GetQxLogger(const char* module);
}
