/*
 * Downloads one file by trying its addresses in order. Each attempt writes to a part file and
 * hashes the same bytes on the way; only when the sum matches is the part moved to the final name.
 * Run drives this on its own thread, while Cancel and AwaitCallback come from others. m_publishing
 * sets cancelling against the move, and m_calling is held while the progress callback runs.
 */
#include "outside/wirelux/Download.h"

#include <cryptopp/sha.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <memory>

#include "outside/sharedon/Url.h"
#include "outside/sharedon/WebRequest.h"
#include "outside/wirelux/Log.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/system/Thread.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"

namespace {

constexpr std::string_view c_sumMark = "#sha256=";
constexpr uint64_t c_pauseBetweenReports = 100;
constexpr long c_mostRedirects = 5;
constexpr int64_t c_largestFile = int64_t(2) << 30;  // the sum is known only at the end, and the disk must last

// Plain http is accepted only for this machine itself.
bool IsSafeRoad(const CUrl& address) {
    const std::string scheme = address.getScheme(), host = address.getHost();
    return scheme == "https" || (scheme == "http" && (host == "127.0.0.1" || host == "localhost" || host == "::1"));
}

std::string HexOf(CryptoPP::SHA256& sum) {
    CryptoPP::byte digest[CryptoPP::SHA256::DIGESTSIZE];
    // Final also restarts the hash, so a sum can be read just once.
    sum.Final(digest);
    CString hex;
    for (const int byte : digest)
        hex.AppendFormat("%02x", byte);
    return hex.Str();
}

}  // namespace

struct CDownload::Part {
    const std::unique_ptr<FILE, int (*)(FILE*)> file;
    CryptoPP::SHA256 sum;

    bool Write(std::string_view bytes) {
        sum.Update(reinterpret_cast<const CryptoPP::byte*>(bytes.data()), bytes.size());
        return fwrite(bytes.data(), 1, bytes.size(), file.get()) == bytes.size();
    }
};

void CDownload::Run() {
    // The thread id keeps parts apart: a cancelled download of the same file may still be writing
    // while its successor starts.
    const std::string part = m_file + ".part" + std::to_string(GetCurrentThreadId());
    DownloadFailure worst = DownloadFailure_Network;
    for (const std::string& address : m_addresses) {
        const DownloadFailure failure = Fetch(address, part);
        files::Delete(part);
        if (failure == DownloadFailure_None)
            return Tell(100, failure);
        if (m_cancelled)
            return;
        wireluxLog.Error("download from %s failed: reason %d", CUrl(address).getHost(), int(failure));
        // Relies on the order of the enum values: a network failure (1) followed by a wrong sum
        // (2) reports 2. With no addresses the result is a network failure.
        worst = std::max(worst, failure);
    }
    Tell(0, worst);
}

DownloadFailure CDownload::Fetch(const std::string& address, const std::string& part) {
    const size_t mark = address.find(c_sumMark);
    const std::string plain = text::GbkToUtf8(address.substr(0, mark));
    // An address without a sum is refused before anything is requested.
    if (mark == address.npos || !IsSafeRoad(CUrl(plain)))
        return DownloadFailure_Untrusted;
    files::MakeFolders(paths::Folder(part));
    {
        Part begun{{fopen(paths::Native(part).c_str(), "we"), fclose}, {}};
        FILE* const file = begun.file.get();
        if (!file)
            return DownloadFailure_Disk;
        const bool isWhole = Receive(plain, begun);
        // Disk errors are checked first, because a failed write also makes Receive return false
        // and would otherwise pass for a network failure. The fsync puts the data on disk before
        // the move gives it its final name.
        if (ferror(file) || fflush(file) != 0 || (isWhole && fsync(fileno(file)) != 0))
            return DownloadFailure_Disk;
        if (!isWhole)
            return DownloadFailure_Network;
        // This block ends before Publish, so the part is closed when it is moved.
        if (!text::EqualNoCase(HexOf(begun.sum), address.substr(mark + c_sumMark.size())))
            return DownloadFailure_Untrusted;
    }
    return Publish(part) ? DownloadFailure_None : DownloadFailure_Disk;
}

bool CDownload::Receive(const std::string& address, Part& part) {
    m_received = 0;
    WebRequest request{.address = address, .redirects = c_mostRedirects, .redirectSchemes = "https"};
    request.wantsErrorPages = false;
    request.silentMilliseconds *= 3;  // a large file gets more patience than a question to a service
    request.take = [&](std::string_view bytes) { return part.Write(bytes); };
    request.goesOn = [this](int64_t total, int64_t received) { return GoesOn(total, received); };
    return Send(request).error == 0;
}

bool CDownload::GoesOn(int64_t total, int64_t received) {
    if (received != m_received) {
        m_received = received;
        // Stops at 99, since 100 is told only after the file is in place: 50 of 200 bytes gives
        // 25, and an unknown total gives 0.
        if (SteadyClock::Now() - m_lastTold >= c_pauseBetweenReports)
            Tell(total > 0 ? static_cast<int>(std::min<int64_t>(received * 100 / total, 99)) : 0, DownloadFailure_None);
    }
    return !m_cancelled && received <= c_largestFile;
}

bool CDownload::Publish(const std::string& part) {
    const std::lock_guard lock(m_publishing);
    // A cancelled download returns false here and so counts as a disk failure, but Run sees
    // m_cancelled first and tells nobody.
    return !m_cancelled && files::Move(part, m_file);
}

void CDownload::Tell(int percent, DownloadFailure failure) {
    const CSingleLock lock(&m_calling, TRUE);
    m_lastTold = SteadyClock::Now();
    if (m_progress && !m_cancelled)
        m_progress(percent, static_cast<double>(m_received), failure);
}

void CDownload::Cancel() {
    // Waits for a move under way, so the file is either complete under its name by now or will not
    // appear.
    const std::lock_guard lock(m_publishing);
    m_cancelled = true;
}

void CDownload::AwaitCallback() {
    const CSingleLock lock(&m_calling, TRUE);
}
