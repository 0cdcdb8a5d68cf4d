#include "outside/journa/LogFile.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <ctime>
#include <filesystem>

namespace {

constexpr int OLD_FILES = 3;
constexpr int PAUSE_AFTER_FAILURE = 10;  // seconds

int64_t Seconds() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return now.tv_sec;
}

}  // namespace

LogFile::~LogFile() {
    Close();
}

void LogFile::Add(const std::string& line) {
    std::lock_guard guard(m_lock);
    if (m_handle < 0)
        Open();
    struct stat state;
    if (m_handle >= 0 && fstat(m_handle, &state) == 0 && state.st_size >= m_limit)
        Rotate();
    // One call for the whole line: the system keeps it together with those of other programs.
    if (m_handle >= 0 && write(m_handle, line.data(), line.size()) < 0)
        Close();
}

void LogFile::Open() {
    if (Seconds() < m_nextTry)
        return;
    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(m_path).parent_path(), ignored);
    m_handle = open(m_path.c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0600);
    if (m_handle < 0)
        m_nextTry = Seconds() + PAUSE_AFTER_FAILURE;
}

void LogFile::Close() {
    if (m_handle >= 0)
        close(m_handle);
    m_handle = -1;
}

// Another program may have renamed the file that we still write to.
bool LogFile::IsStillThere() const {
    struct stat ours, named;
    return fstat(m_handle, &ours) == 0 && stat(m_path.c_str(), &named) == 0 && ours.st_ino == named.st_ino;
}

void LogFile::Rotate() {
    flock(m_handle, LOCK_EX);
    if (IsStillThere()) {
        const std::string stem = m_path.substr(0, m_path.rfind('.'));
        const std::string extension = m_path.substr(stem.size());
        const auto old = [&](int number) { return stem + "." + std::to_string(number) + extension; };
        for (int number = OLD_FILES; number > 1; --number)
            rename(old(number - 1).c_str(), old(number).c_str());
        rename(m_path.c_str(), old(1).c_str());
    }
    Close();  // gives the lock back
    Open();
}
