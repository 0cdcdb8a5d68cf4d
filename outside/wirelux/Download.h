#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>
#include <vector>

#include "outside/wirelux/DownloadFailure.h"
#include "outside/wirelux/Wirelux.h"
#include "platform/system/Sync.h"

// One file, from the first of its addresses that delivers what the address's "#sha256=" promises.
class CDownload {
public:
    CDownload(std::vector<std::string> addresses, std::string file, DownloadProgress progress)
        : m_addresses(std::move(addresses)), m_file(std::move(file)), m_progress(progress) {}

    void Run();            // on a thread of its own
    void Cancel();         // from then on no file appears and no callback begins
    void AwaitCallback();  // serves sent messages meanwhile

private:
    struct Part;

    DownloadFailure Fetch(const std::string& address, const std::string& part);
    bool Receive(const std::string& address, Part& part);
    bool GoesOn(int64_t total, int64_t received);
    bool Publish(const std::string& part);
    void Tell(int percent, DownloadFailure failure);

    const std::vector<std::string> m_addresses;
    const std::string m_file;
    const DownloadProgress m_progress;
    int64_t m_received = 0;
    uint64_t m_lastTold = 0;
    std::atomic<bool> m_cancelled = false;
    std::mutex m_publishing;
    CMutex m_calling;
};
