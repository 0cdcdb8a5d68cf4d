#include "outside/journa/QXLoggerWrapper.h"

#include <sys/syscall.h>
#include <unistd.h>

#include <chrono>
#include <ctime>
#include <map>
#include <mutex>

#include "outside/journa/LogFile.h"
#include "platform/system/Ini.h"
#include "platform/system/Paths.h"
#include "platform/text/Convert.h"

namespace {

constexpr int USUAL_LEVEL = 20000;
constexpr int64_t FILE_LIMIT = 20 * 1024 * 1024;

constinit std::atomic<int> lowestLevel{-1};  // -1: not read yet

bool IsWritten(int level) {
    int lowest = lowestLevel.load(std::memory_order_relaxed);
    if (lowest < 0) {
        lowest = std::max(ini::GetInt("system\\lmrsetting\\log.ini", "Log", "Level", USUAL_LEVEL), 0);
        lowestLevel = lowest;
    }
    return level >= lowest;
}

LogFile& TheFile() {
    static LogFile& file = *new LogFile(paths::Native("bin\\log\\corvalen.log"), FILE_LIMIT);
    return file;
}

// 2024-01-05 09:30:00.123, in China time.
std::string Timestamp() {
    using namespace std::chrono;
    const auto now = duration_cast<milliseconds>((system_clock::now() + 8h).time_since_epoch()).count();
    const time_t seconds = now / 1000;
    tm parts;
    gmtime_r(&seconds, &parts);
    char text[32];
    const size_t length = strftime(text, sizeof text, "%F %T", &parts);
    snprintf(text + length, sizeof text - length, ".%03d", static_cast<int>(now % 1000));
    return text;
}

class Logger : public IQXLogger {
public:
    explicit Logger(std::string module) : m_module(std::move(module)) {}

    int IsEnabledFor(int level) override { return IsWritten(level); }

    void Write(int level, const char* text) override {
        if (!IsWritten(level))
            return;
        std::string message = text::GbkToUtf8(text ? text : "");
        while (!message.empty() && (message.back() == '\n' || message.back() == '\r'))
            message.pop_back();
        for (char& c : message) {
            if (c == '\n' || c == '\r')  // a text from outside must not look like lines of ours
                c = ' ';
        }
        static thread_local const long thread = syscall(SYS_gettid);
        TheFile().Add(Timestamp() + " [" + std::to_string(thread) + "] " + std::to_string(level) + " " + m_module +
                      " " + message + "\n");
    }

private:
    const std::string m_module;
};

}  // namespace

int CQXLoggerWrapper::IsEnabledFor(int level) {
    return IsWritten(level);
}

void CQXLoggerWrapper::Write(int level, const char* prefix, const char* format,
                             std::initializer_list<text::FormatValue> values) {
    IQXLogger* logger = m_logger.load(std::memory_order_acquire);
    if (!logger) {
        logger = GetQxLogger(m_module);
        m_logger.store(logger, std::memory_order_release);
    }
    const std::string pattern = std::string(prefix ? prefix : "") + (format ? format : "");
    logger->Write(level, text::FormatText(pattern.c_str(), values).c_str());
}

std::string CQXLoggerWrapper::ShortName(const char* function) {
    const std::string_view whole = function;
    const std::string_view name = whole.substr(0, whole.find('('));
    return std::string(name.substr(name.rfind(' ') + 1));
}

unsigned CQXLoggerWrapper::GetTickCount() {
    using namespace std::chrono;
    return static_cast<unsigned>(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}

IQXLogger* GetQxLogger(const char* module) {
    static std::mutex& lock = *new std::mutex;
    static auto& loggers = *new std::map<std::string, Logger*>;
    std::lock_guard guard(lock);
    Logger*& logger = loggers[module ? module : ""];
    if (!logger)
        logger = new Logger(module ? module : "");
    return logger;
}
