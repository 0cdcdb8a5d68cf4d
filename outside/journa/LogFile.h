#pragma once

#include <cstdint>
#include <mutex>
#include <string>

// The log on disk. Lines of several threads and programs are never mixed. At its limit the file NAME.log becomes
// NAME.1.log, that one NAME.2.log, up to 3. What cannot be written is lost in silence.
class LogFile {
public:
    LogFile(std::string path, int64_t limit) : m_path(std::move(path)), m_limit(limit) {}  // a native path
    ~LogFile();
    void Add(const std::string& line);

private:
    LogFile(const LogFile&) = delete;
    void Open();
    void Close();
    void Rotate();
    bool IsStillThere() const;

    const std::string m_path;
    const int64_t m_limit;
    std::mutex m_lock;
    int m_handle = -1;
    int64_t m_nextTry = 0;  // after a failure to open
};
